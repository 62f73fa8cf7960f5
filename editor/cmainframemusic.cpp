#include "editor/cmainframe.h"

void CMainFrame::slotAudio() { }
void CMainFrame::StartAudioPlay() { }
void CMainFrame::StopAudioPlay() { }
void CMainFrame::setAudioEnabled() { }
