#pragma once

#include <QStringList>

#include <memory>

class CMainFrame;
class QObject;
class TAutoFlipProc;

// The album commands behind the main window's menus: each shows its own dialogs and messages. One
// per main window, which owns it. GUI thread only.
class CMainFrameImp
{
public:
    explicit CMainFrameImp(CMainFrame *mainFrame); // loads the recent files
    ~CMainFrameImp();

    // Recently used albums, newest first. The window changes the list and then has it written.
    QStringList m_UrlList;
    void WriteConfigUrls();
    void impClearHistory();

    void impFileNew();
    void impFileOpen();
    void impFileSave(); // of an album file; impFolderSave for a folder album
    void impFileSaveAs();
    // The recent file at that position or, unless it is empty, the path.
    void OpenExistedFile(int position, const QString &path);

    void impFolderNew();
    void impFolderOpen(bool ask, const QString &path, bool addToRecentFiles);
    void impFolderSave();
    void impFolderDelete();
    void impFolderCopyFrom();

    // Before a modified album is replaced or closed. False: the user wants to keep it open.
    bool CheckSavingBook();
    void AfterOpenBook(); // what the album's settings want to happen once it has been opened

    // Automatic flipping. The switch and its button are the window's.
    void impExecAutoFlip(int bookCenterX, int firstPage, int lastPage, int currentPage);
    void StopAutoFlip(bool deleteDriver);
    bool CheckAutoFlip(); // true when it has just ended because the user clicked into the book
    QObject *autoFlipDriver() const; // gets RestartAutoFlipEvent after each turn; null when off

private:
    CMainFrame *m_MainFrame;
};
