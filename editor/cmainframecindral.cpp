/*
 * Hands the open album to the CD builder and brings the window back when that program has ended.
 * The album is written as a package into an emptied work folder, whose path goes into the launch
 * text. A refusal or error returns before the music stops and the window is minimized.
 */
#include "editor/cmainframe.h"

#include "album/copffilecp.h"
#include "dialogs/messages.h"
#include "editor/cdhandoff.h"
#include "editor/cmainframeimp.h"
#include "editor/frmcreatealbumcd.h"
#include "Kernel/capplication.h"
#include "Kernel/launch.h"
#include "pageeditor/cpwflp.h"

#include <utility>

void CMainFrame::slotCreateAlbumCD()
{
    const auto refuse = [this](const QString &reason) { showMessage(this, reason); };
    if (!AppInstalled(appevents::CdBuilderCode)) {
        refuse(tr("Album CDs are made by the program Cindral, which is not installed."));
        return;
    }
    const auto choice = frmCreateAlbumCD(this, isOpen()).CNDLanuch();
    if (!choice)
        return;

    QString package; // stays empty without an album
    if (isOpen()) {
        HideAnnotation(); // its text belongs to the album
        // Checked before the work folder is made, so a failure here leaves an earlier package in
        // place.
        if (!CpwFlp::SaveAllPages()) {
            refuse(tr("Some pages of the album cannot be saved."));
            return;
        }
        package = HandedOverPackage(MakeCdWorkFolder(), m_albumPath);
        if (!m_provider->SaveOpfFile(package, false, false)) {
            m_commands->tellAlbumError();
            return;
        }
    }

    const QByteArray text =
        CdLaunchText(appevents::currentProcess(), choice->mode, choice->path, package);
    switch (LaunchApp(appevents::CdBuilderCode, text)) {
    case 0:
        break;
    case LaunchTextTooLong:
        refuse(tr("The folder names are too long for the CD builder."));
        return;
    default:
        refuse(tr("The CD builder cannot be started."));
        return;
    }
    // A plain assignment would forget the first pause, since a second hand-off finds no music
    // playing.
    m_isMusicPaused |= m_music != nullptr; // an earlier hand-off may still be unanswered
    StopAudioPlay();
    showMinimized();
}

void CMainFrame::slotCindralExit()
{
    showMaximized();
    activateWindow();
    // The exchange clears the mark even if music plays again already, so one pause brings at most
    // one restart.
    if (std::exchange(m_isMusicPaused, false) && !m_music)
        StartAudioPlay();
}
