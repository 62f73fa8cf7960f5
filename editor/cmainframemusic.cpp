/*
 * Switches the open album's background music and brings the toolbar button, the menu and the
 * player in line with the switch. The switch itself lives in the album's settings: slotAudio flips
 * it there, and setAudioEnabled derives the rest from it. Playback is rebuilt on each such pass,
 * since starting first stops the player that is there.
 */
#include "editor/cmainframe.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/messages.h"
#include "editor/cprocmenu.h"
#include "editor/settings/cmoreoptions.h"
#include "Kernel/capplication.h"
#include "platform/backgroundmusic.h"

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
    // Only a switch that is off with no files leads to the question. Switched on without files, it
    // can still be turned off below.
    if (!music->backgroundMusic && music->musicFiles.isEmpty()) {
        if (askYesNo(this, g_sCaption,
                     tr("No book background music is defined, do you want to select one now?"),
                     true))
            m_pageCommands->MoreOptions(CMoreOptions::Audio);
        return;
    }
    music->backgroundMusic = !music->backgroundMusic;
    setModified(true);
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
    // m_music is null before the player's destructor runs, and a second call deletes null, which
    // does nothing.
    delete std::exchange(m_music, nullptr);
}
