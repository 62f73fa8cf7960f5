#pragma once

#include "content/cpagewidget.h"
#include "flp/cflppage.h"
#include "flp/cimageitem.h"

#include <QFutureWatcher>
#include <QMap>
#include <QPointer>
#include <QStringList>

#include <functional>
#include <optional>

class CContent;
class CFlipdoc;
class CFlpPgWidget;
class ICopyDialogs;
class MovedFiles;

// An album page or picture page in the book: loads, draws, prints and saves it. The page editor,
// its editing widget, works on the items kept here.
//
// Every edit has three steps: BeginEdit, the change, EndEdit. The first makes the shown layout
// the page's own, so that the last one only has to note where the items now lie.
//
// The code is in cpwflp.cpp (one page), cpwflpopenpages.cpp (all pages in memory at once) and
// cpwflpcopying.cpp (copies of page files and pictures).
class CpwFlp final : public CPageWidget
{
    Q_OBJECT
public:
    explicit CpwFlp(CP *agent);
    ~CpwFlp() override;

    void BeforeLoading() override;
    _ELoadStatus ThreadedLoad(ILoadThread *thread) override;
    void AfterLoaded() override;
    _ELoadStatus FastLoad() override;
    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override;
    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override;
    void RefreshBackground() override;

    CFlpPgWidget *editor() const;
    bool isEditable() const; // loaded and readable; before that nothing may change
    bool isPicturePage() const { return m_page.picturePage; }

    int itemCount() const { return int(m_page.items.size()); }
    CItem *item(int index) const; // bottom-most first; null outside the items
    int indexOf(const CItem *item) const; // -1: not on this page
    CItem *AddItem(std::unique_ptr<CItem> item); // on top
    std::unique_ptr<CItem> TakeItem(const CItem *item); // the editor forgets it
    void MoveItem(int from, int to); // in the stacking order

    void BeginEdit();
    void EndEdit(); // marks the page modified and its content changed, and draws it
    void DrawPage(); // draws the page's picture anew, here and on its editing widget

    bool isModified() const { return m_modified; }
    // Writes the page to its file. A page without one gets one in the album's folder, and so does a
    // page from a folder that has gone. A picture page gets one beside the picture or, when that
    // fails, in the album's folder. On failure the old file and the modified flag stay, and the
    // user is told once until a save succeeds; the album counts as modified.
    bool SaveFlpFile();
    // Writes the edits of all pages, also of those that are not on screen and could not be written
    // before. False when one still cannot be; the caller may tell it instead of the page.
    enum class Failure { IsTold, CallerTells };
    static bool SaveAllPages(Failure failure = Failure::IsTold);
    // Has the page files, and all pages in memory, follow pictures that were renamed or moved.
    // Returns the files that could not be written; pages in memory try it again when they are
    // saved.
    static QStringList FollowMoves(const QStringList &pageFiles, const MovedFiles &moved);
    // After a picture file was turned: every page of the album that shows it reads it again and
    // fits the items anew. A picture page stays one, and shows the turned picture as a whole.
    // Returns the page files that could not be written.
    static QStringList FollowTurn(CFlipdoc *album, const QString &picture, const PictureTurn &turn);
    // After a picture file has got more or fewer pixels, or other ones.
    static void RefreshPicture(CFlipdoc *album, const QString &picture);
    void ReloadFlpFile(); // drops unsaved edits
    QString pageFolder() const; // where the page's files lie, or will lie
    // A free path for a new JPEG on this page; the album's folder is made when it is missing.
    QString GetNonExistingImageFile() const;

    // The facing page, when it shows this one as it was before.
    CPageWidget *overviewBeside() const;

    // Creates an empty page file in the open album's page folder; empty when that failed.
    static QString SaveEmptyFlpFile();
    // Copies files into a folder, pages with their pictures. Returns the paths of the copies that
    // stand there. Without askReplace a file of the same name but other content stays, and the copy
    // gets a free name. failed gets the files that cannot be read or written.
    static QStringList CopyFiles(const QStringList &files, const QString &folder, bool showProgress,
                                 bool askReplace, QStringList *failed = nullptr);

    inline static ICopyDialogs *copyDialogs = nullptr; // set by the main window

private:
    static QList<CpwFlp *> &livePages(); // all there are
    void adopt(CFlpPage page);
    bool adoptUnsavedPage(); // edits of this page that could not be written before
    void useOwnPictures();
    void keepUnsavedPage();
    QList<CpwFlp *> pagesOfSameFile() const;
    bool fitPictures(const QString &file, const PictureTurn &turn);
    void layOut(QSize size);
    void renderPage();
    void loadMissingPixels();
    void takeSharperPictures();
    // A free path in the album's folder, which is made for it; empty: the album is not there.
    static QString newFilePath(const QString &name, const QString &extension = "flp");
    static bool isFileOfPage(const QString &file); // of one in memory, also when it is missing
    bool writeTo(const QString &file); // false: the page still belongs into its old folder
    bool storePicturesBesidePage(); // those whose names cannot stand in a page file
    bool keepForeignChanges(const QString &file) const;
    void tellSaveFailed();

    CFlpPage m_page;
    QPointer<CContent> m_content; // also after it has let go of this widget
    QString m_url; // the page's file when it was last read or written
    bool m_loaded = false;
    bool m_modified = false;
    bool m_saveFailureShown = false;
    QImage m_pageImage; // background and items at the shown size, while an editor shows it
    using PagePictures = QMap<QString, PagePicture>; // by file
    QFutureWatcher<PagePictures> m_sharperPictures;
    bool m_awaitsPage = false; // from the load thread; what was saved meanwhile is newer
    QString m_loadUrl; // what the load thread is to read, and for which size
    QSize m_loadSize;
    int m_loadDensity = 1;
    std::optional<CFlpPage> m_loadedPage; // the load thread's result
};

// The windows that copying files may open. Implemented by the main window.
class ICopyDialogs
{
public:
    enum Answer { Stop = -1, DontReplace = 0, Replace = 1 };

    virtual ~ICopyDialogs() = default;

    virtual void CopyFilesInit(int files, qint64 bytes, const QString &folderName) = 0;
    // After each file, with what has been copied so far; false when the user pressed Stop.
    virtual bool CopyFilesUpdate(int index, qint64 bytes, const QString &source) = 0;
    virtual void CopyFilesFinish() = 0;
    // The target exists. several: more files may follow, "Apply to all" makes sense.
    virtual Answer askReplace(const QString &target, bool several, bool &applyToAll) = 0;
};
