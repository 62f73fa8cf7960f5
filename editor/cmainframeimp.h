#pragma once

#include "content/flipenums.h"
#include "editor/recentfiles.h"
#include "flip/autoflipping.h"
#include "pageeditor/cpwflp.h"

#include <QCoreApplication>
#include <QTimer>

#include <functional>
#include <memory>

class CMainFrame;
class frmFileOperation;
class IContent;

// The album commands behind the main window's menus: each shows its own dialogs and messages. One
// per main window, which owns it. GUI thread only.
//
// cmainframeimp.cpp        recent files; new, open, save; automatic flipping
// cmainframeimpfolder.cpp  picture folders as albums; copying files with progress
// cmainframeimpfiles.cpp   files of pages and pictures
class CMainFrameImp final : public ICopyDialogs
{
    Q_DECLARE_TR_FUNCTIONS(CMainFrameImp)
public:
    explicit CMainFrameImp(CMainFrame *mainFrame);
    ~CMainFrameImp() override;
    Q_DISABLE_COPY_MOVE(CMainFrameImp)

    RecentFiles &recentFiles() { return m_recentFiles; }
    void impClearHistory();

    void impFileNew();
    void impFileOpen();
    void impFileSave(); // of an album file; impFolderSave for a folder album
    void impFileSaveAs();
    static QString savePath(const QString &chosen);
    // The recent file at that position or, unless it is empty, the path.
    void OpenExistedFile(int position, const QString &path);

    void impFolderNew();
    void impFolderOpen(bool ask, const QString &path, bool addToRecentFiles);
    void impFolderSave();
    void impFolderDelete();
    void impFolderCopyFrom();
    QStringList copyToAlbum(const QStringList &files);

    // Files of the pages on screen, of the selected pages, and of pictures on a page.
    void impPageInformation(_ESide side);
    void impFileInformation(const QString &path);
    void impShownPageSaveAs(_ESide side);
    void impPageSaveAs(const QString &path);
    void impShownPageMoveTo(_ESide side);
    // Returns the new path; empty: nothing was moved. The page, if it is one's file, goes as well.
    QString impPageMoveTo(const QString &path, IContent *page);
    void impShownPageRename(_ESide side);
    QString impPageRename(const QString &path); // returns the new path; empty: it has none
    void impShownPageDelete(_ESide side);
    void impBatchCopyFiles();
    void impBatchMoveFiles();
    void impBatchDeleteFiles();
    bool savePages(); // edits on the pages, so that their files hold what the user sees

    void tellAlbumError() const; // the provider's, if its last work has left one

    // Before a modified album is replaced or closed. False: the user wants to keep it open.
    bool CheckSavingBook();
    void AfterOpenBook(); // what the album's settings want to happen once it has been opened

    // Automatic flipping. The switch and its button are the window's.
    void impExecAutoFlip();
    void StopAutoFlip();
    QObject *autoFlipDriver() const; // gets RestartAutoFlipEvent after each turn; null when off

    // ICopyDialogs
    void CopyFilesInit(int files, qint64 bytes, const QString &folderName) override;
    bool CopyFilesUpdate(int index, qint64 bytes, const QString &source) override;
    void CopyFilesFinish() override;
    Answer askReplace(const QString &target, bool several, bool &applyToAll) override;

private:
    void installDialogs();
    void removeDialogs();

    void settleAlbum();
    bool leaveAlbum();
    bool replaceAlbum(const QString &path, bool isFolder, const std::function<bool()> &load);
    bool openAlbum(const QString &path);
    void tellMissing(const QString &path);
    void beginShow();
    bool isFolderThere();
    bool mayReplaceChanged(const QString &path);
    bool saveFile();
    bool saveInPlace(); // the open album, also a picture folder
    void tellUnsavedPages();
    void tellFilesElsewhere();
    bool saveFileAs();
    bool saveFolder();

    QString startFolder() const;
    void impImageSaveAs(const QString &path);
    bool mayReplace(const QString &path);
    QString chooseTarget(const QString &start);
    void tellSameFolder(const QString &path);
    void tellFailed(const QString &text, const QStringList &files, const QString &folder);
    void tellNotMoved(const QStringList &files, const QString &folder);
    void removePages(const QList<IContent *> &pages);
    bool deleteFiles(const QList<IContent *> &pages);

    void CreateCoverFlpFile(const QString &folder, const QString &name, bool folderAlbum);
    void impAddPagesToAlbum(const QStringList &files);

    CMainFrame *m_MainFrame;
    RecentFiles m_recentFiles;
    QTimer m_afterOpening;
    std::unique_ptr<frmFileOperation> m_FileOperation; // while files are being copied
    std::unique_ptr<TAutoFlipProc> m_AutoFlipProc; // stopped or running
};
