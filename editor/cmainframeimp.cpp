#include "editor/cmainframeimp.h"

CMainFrameImp::CMainFrameImp(CMainFrame *mainFrame)
    : m_MainFrame(mainFrame)
{
}

CMainFrameImp::~CMainFrameImp() = default;
void CMainFrameImp::WriteConfigUrls() { }
void CMainFrameImp::impClearHistory() { }
void CMainFrameImp::impFileNew() { }
void CMainFrameImp::impFileOpen() { }
void CMainFrameImp::impFileSave() { }
void CMainFrameImp::impFileSaveAs() { }
void CMainFrameImp::OpenExistedFile(int, const QString &) { }
void CMainFrameImp::impFolderNew() { }
void CMainFrameImp::impFolderOpen(bool, const QString &, bool) { }
void CMainFrameImp::impFolderSave() { }
void CMainFrameImp::impFolderDelete() { }
void CMainFrameImp::impFolderCopyFrom() { }
bool CMainFrameImp::CheckSavingBook()
{
    return true;
}
void CMainFrameImp::AfterOpenBook() { }
void CMainFrameImp::impExecAutoFlip(int, int, int, int) { }
void CMainFrameImp::StopAutoFlip(bool) { }
bool CMainFrameImp::CheckAutoFlip()
{
    return false;
}
QObject *CMainFrameImp::autoFlipDriver() const
{
    return nullptr;
}
