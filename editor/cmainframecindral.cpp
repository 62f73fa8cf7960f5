#include "editor/cmainframe.h"

void CMainFrame::slotCreateAlbumCD() { }

void CMainFrame::slotCindralExit()
{
    showMaximized();
    setFocus();
}
