#include "editor/cmainframe.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/messages.h"
#include "Kernel/capplication.h"
#include "platform/backgroundmusic.h"

#include <QFileDialog>
#include <QStandardPaths>

#include <utility>

namespace
{

// The open album's music: its switch and its files. Null when it has none.
CMiscellaneous *musicOf(const CMainFrame *window)
{
    return window->isOpen() ? window->document()->flipdoc()->miscellaneous.get() : nullptr;
}

} // namespace

void CMainFrame::slotAudio()
{
    CMiscellaneous *music = musicOf(this);
    if (!music)
        return;
    if (!music->backgroundMusic && music->musicFiles.isEmpty()) {
        if (!askYesNo(this, {},
                      tr("No book background music is defined, do you want to select one now?"),
                      true))
            return;
        const QStringList files = QFileDialog::getOpenFileNames(
            this, tr("Choose background music"),
            QStandardPaths::writableLocation(QStandardPaths::MusicLocation),
            tr("Audio Files (*.mid *.MID *.wav *.WAV *.mp3 *.MP3)"));
        if (files.isEmpty())
            return;
        music->musicFiles = files;
        setModified(true);
    }
    music->backgroundMusic = !music->backgroundMusic;
    setAudioEnabled();
}

void CMainFrame::setAudioEnabled()
{
    const CMiscellaneous *music = musicOf(this);
    const bool isOn = music && music->backgroundMusic;
    if (CMacToolButton *button = toolButton(AudioTool)) {
        button->setToolButton(isOn ? CMacToolButton::Clicked : CMacToolButton::Active);
        button->setEnabled(true);
    }
    StartAudioPlay();
    InitializeMenuState();
}

void CMainFrame::StartAudioPlay()
{
    StopAudioPlay();
    const CMiscellaneous *music = musicOf(this);
    if (!music || !music->backgroundMusic || music->musicFiles.isEmpty())
        return;
    m_music = new CAudioPlay(music->musicFiles, this);
    m_music->start();
}

void CMainFrame::StopAudioPlay()
{
    delete std::exchange(m_music, nullptr);
}
