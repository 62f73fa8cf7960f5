// CpwFlp: what concerns all pages in memory, and page files that are not in it.

#include "pageeditor/cpwflp.h"

#include "album/icontent.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "flp/flpcopying.h"
#include "Kernel/files.h"
#include "pageeditor/cflppgwidget.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>

#include <algorithm>

namespace
{

// Pages whose edits could not be written before their widget had to go.
struct UnsavedPage {
    // Turns null by itself when the content is deleted. Such entries are skipped in searches and
    // dropped at the next keepUnsavedPage().
    QPointer<CContent> content;
    CFlipdoc *document;
    CFlpPage page;
};
// An entry enters with keepUnsavedPage() and leaves with adoptUnsavedPage(). Until then its edits
// are in no file, so FollowMoves() has to update these pages as well.
std::vector<UnsavedPage> &unsavedPages()
{
    static std::vector<UnsavedPage> pages;
    return pages;
}

// Compares paths as cleaned text, so "a/./b.jpg" finds "a/b.jpg", but a link to the same file does
// not match. The pointers belong to the page and last no longer than its items.
QList<CImageItem *> picturesOf(const CFlpPage &page, const QString &file)
{
    QList<CImageItem *> pictures;
    for (const auto &item : page.items) {
        auto *const picture = dynamic_cast<CImageItem *>(item.get());
        if (picture && QDir::cleanPath(picture->file()) == QDir::cleanPath(file))
            pictures.append(picture);
    }
    return pictures;
}

// For a page that is not in memory. False: it does not show the picture.
bool fitStoredPictures(const QString &pageFile, const QString &file, QSize shown,
                       const PictureTurn &turn, QStringList &unwritten)
{
    CFlpPage page;
    // Set before reading, so the page has the album's size unless readFile() puts another there.
    // HandleObjectResize() below gets whichever remains.
    page.size = shown;
    page.readFile(pageFile);
    const QList<CImageItem *> pictures = picturesOf(page, file);
    if (pictures.isEmpty())
        return false;
    page.HandleObjectResize(page.size);
    bool changed = false;
    for (CImageItem *picture : pictures) {
        // The page file is written only if a picture's bounds really differ after the turn.
        const QRect before = picture->displayBounds();
        picture->Load();
        picture->FollowTurn(turn);
        changed |= picture->displayBounds() != before;
    }
    // A failed write is reported through the list alone. The result stays true, since the page
    // shows the picture and its content must be marked as changed either way.
    if (const QString path = FindFile(pageFile); changed && !WriteLocalText(path, page.toText()))
        unwritten.append(path);
    return true;
}

void visitContents(IContent *content, const std::function<void(IContent *)> &visit)
{
    visit(content);
    for (int i = 0; i < content->getContentCount(); ++i)
        visitContents(content->getContent(i), visit);
}

} // namespace

QList<CpwFlp *> &CpwFlp::livePages()
{
    static QList<CpwFlp *> pages;
    return pages;
}

void CpwFlp::keepUnsavedPage()
{
    std::vector<UnsavedPage> &pages = unsavedPages();
    // Entries whose content has gone can never be adopted again, so they are cleared out here.
    std::erase_if(pages, [](const UnsavedPage &unsaved) { return !unsaved.content; });
    // The page is moved, not copied: afterwards this widget's m_page must not be used as a page
    // any more. Without a content there is nobody to give the edits back to, and nothing is kept.
    if (m_content)
        pages.push_back({m_content, agent()->document(), std::move(m_page)});
}

bool CpwFlp::adoptUnsavedPage()
{
    std::vector<UnsavedPage> &pages = unsavedPages();
    const auto found = std::find_if(pages.begin(), pages.end(), [this](const auto &unsaved) {
        return unsaved.content && unsaved.content == Content();
    });
    if (found == pages.end())
        return false;
    // Taken out first, because erase() destroys the entry and makes the iterator invalid.
    CFlpPage page = std::move(found->page);
    pages.erase(found);
    adopt(std::move(page));
    useOwnPictures();
    // The edits are still not in the file, so the page must count as modified or they would not be
    // saved. The failure that put them aside counts as shown already.
    m_modified = true;
    m_saveFailureShown = true;
    return true;
}

// Meanwhile the album may have been saved elsewhere, with copies of the pictures.
void CpwFlp::useOwnPictures()
{
    for (const auto &item : m_page.items) {
        auto *const picture = dynamic_cast<CImageItem *>(item.get());
        if (!picture)
            continue;
        picture->moveFiles([this](const QString &file) {
            // A picture "/a/x.jpg" on a page in "/b" becomes "/b/x.jpg" if that file has the same
            // bytes. Another picture that merely has the same name is left alone.
            const QString copy = pageFolder() + u'/' + QFileInfo(file).fileName();
            return copy != file && haveSameBytes(copy, file) ? copy : file;
        });
    }
}

QList<CpwFlp *> CpwFlp::pagesOfSameFile() const
{
    QList<CpwFlp *> pages;
    const QString url = ContentUrl();
    for (CpwFlp *page : livePages()) {
        // Pages without an address would all equal each other, so an empty one matches nothing.
        if (page != this && page->m_loaded && !url.isEmpty() && page->ContentUrl() == url)
            pages.append(page);
    }
    return pages;
}

// Only the page's address is trimmed before the comparison; the caller passes the file without
// surrounding spaces.
bool CpwFlp::isFileOfPage(const QString &file)
{
    const auto isOfLive = [&](const CpwFlp *page) { return page->ContentUrl().trimmed() == file; };
    const auto isOfUnsaved = [&](const UnsavedPage &unsaved) {
        return unsaved.content && contentUrl(unsaved.content).trimmed() == file;
    };
    return std::any_of(livePages().cbegin(), livePages().cend(), isOfLive)
        || std::any_of(unsavedPages().cbegin(), unsavedPages().cend(), isOfUnsaved);
}

QStringList CpwFlp::FollowMoves(const QStringList &pageFiles, const MovedFiles &moved)
{
    for (CpwFlp *page : livePages()) {
        // Must come before the loop over the files, which finds the live pages of a file by this
        // address.
        if (const MovedFile *const file = moved.find(page->m_url))
            page->m_url = file->to;
    }
    // All are read first: after each page written, the search for pictures lists its folder anew.
    struct PageText {
        QString file;
        QDateTime time;
        // Empty when the moves change nothing in the page; then nothing is written, and that
        // counts as success.
        std::optional<QString> changed;
    };
    std::vector<PageText> pages;
    for (const QString &url : pageFiles) {
        const QString file = FindFile(url);
        // The time is taken before the text is read: a write between the two then shows up as a
        // different time below.
        const QDateTime time = QFileInfo(file).lastModified();
        pages.push_back({file, time, PageAfterMoves(file, moved)});
    }
    QStringList unwritten;
    for (auto &[file, time, changed] : pages) {
        const QDateTime before = QFileInfo(file).lastModified();
        if (before != time) // written meanwhile: by another program, or as it is in the album twice
            changed = PageAfterMoves(file, moved);
        const bool isWritten = !changed || WriteLocalText(file, *changed);
        if (!isWritten)
            unwritten.append(file);
        for (CpwFlp *page : livePages()) {
            if (FindFile(page->m_url) != file)
                continue;
            // Only a page that knew the file as it was just before this write takes the new time.
            // If the times differed already, somebody else had changed the file, and the old time
            // is kept so that this can still be noticed.
            if (page->m_page.fileTime == before)
                page->m_page.fileTime = QFileInfo(file).lastModified(); // not a foreign change
            // The page in memory gets the new references below although its file did not. As
            // modified, it is written by a later save.
            if (!isWritten && page->m_loaded)
                page->m_modified = page->m_saveFailureShown = true; // the caller tells
        }
    }
    // Rewriting the files does not reach pages in memory, whose references are changed here one by
    // one. A picture that was not moved keeps its path.
    const auto follow = [&](CFlpPage &page) {
        page.backgroundPicture = MovedReference(page.backgroundPicture, page.folder, moved);
        for (const auto &item : page.items) {
            if (auto *const picture = dynamic_cast<CImageItem *>(item.get())) {
                picture->moveFiles([&moved](const QString &file) {
                    const MovedFile *const found = moved.find(file);
                    return found ? found->to : file;
                });
            }
        }
    };
    for (CpwFlp *page : livePages())
        follow(page->m_page);
    for (UnsavedPage &unsaved : unsavedPages())
        follow(unsaved.page);
    return unwritten;
}

// Leaves the page untouched, with no edit begun, when it does not show the picture.
bool CpwFlp::fitPictures(const QString &file, const PictureTurn &turn)
{
    const QList<CImageItem *> pictures = picturesOf(m_page, file);
    if (pictures.isEmpty())
        return false;
    BeginEdit();
    for (CImageItem *picture : pictures)
        picture->FollowTurn(turn);
    EndEdit();
    RefreshImage(false);
    return true;
}

// Fits the loaded pages in memory first, then the page files of the album that no loaded page
// stands for. Returns the files that could not be written.
QStringList CpwFlp::FollowTurn(CFlipdoc *album, const QString &picture, const PictureTurn &turn)
{
    QSet<QString> done; // pages may share a file: it is fitted once
    // Goes over a copy, so the loop is not disturbed if the list changes while pages reload or are
    // edited.
    for (CpwFlp *page : QList(livePages())) {
        if (!page->m_loaded || !page->Content() || done.contains(page->m_url))
            continue;
        // An unmodified picture page has nothing to lose and is simply read again. With edits it
        // takes the other branch, where they are kept and fitted.
        if (page->isPicturePage() && !page->m_modified) {
            if (isSameFile(page->m_url, picture))
                page->ReloadFlpFile();
        } else if (page->fitPictures(picture, turn)) {
            done.insert(page->m_url);
        }
    }
    // Loaded pages that were not fitted are added too: their files must not be rewritten behind
    // their back by the pass below.
    for (const CpwFlp *page : livePages()) {
        if (page->m_loaded)
            done.insert(page->m_url);
    }

    const QSize shown(album->geometry().widgetWidth(false), album->geometry().contentHeight);
    // Keeps the outcome for each address. If two contents name "p.flp", the first fits the file
    // and enters it here; the second skips the fitting but is still marked as changed.
    QSet<QString> changed {picture};
    QStringList unwritten;
    visitContents(album->document()->rootContent(), [&](IContent *content) {
        const QString url = contentUrl(content).trimmed();
        if (isPageFile(url) && !done.contains(url)) {
            done.insert(url);
            if (fitStoredPictures(url, picture, shown, turn, unwritten))
                changed.insert(url);
        }
        if (!changed.contains(url))
            return;
        content->SetContentChange(true);
        if (CP *agent = content->AsObject()->existingPage())
            agent->Invalidate();
    });
    return unwritten;
}

void CpwFlp::RefreshPicture(CFlipdoc *album, const QString &file)
{
    // Collected before anything is reloaded, as reloading may change what a page shows.
    QList<CpwFlp *> shown;
    for (CpwFlp *page : livePages()) {
        if (page->m_loaded && page->Content()
            && (page->m_url == file || !picturesOf(page->m_page, file).isEmpty()))
            shown.append(page);
    }
    for (CpwFlp *page : shown) {
        page->Content()->SetContentChange(true);
        // A page with edits is not read again, which would discard them; only its pictures are
        // reloaded.
        if ((page->isPicturePage() || page->m_url == file) && !page->m_modified) {
            page->ReloadFlpFile();
            continue;
        }
        for (CImageItem *item : picturesOf(page->m_page, file))
            item->Reload();
        page->DrawPage();
        page->RefreshImage(false);
    }
    visitContents(album->document()->rootContent(), [&](IContent *content) {
        if (contentUrl(content) != file)
            return;
        content->SetContentChange(true);
        if (CP *agent = content->AsObject()->existingPage())
            agent->Invalidate();
    });
}

bool CpwFlp::SaveAllPages(Failure failure)
{
    // Keeps the widgets held until the end of the function, so that the pages are still there when
    // the last loop saves them.
    std::vector<CWidgetHold> holds;
    for (const UnsavedPage &unsaved : unsavedPages()) {
        // Without a parent it was removed, or its album is closed.
        if (unsaved.content && unsaved.content->getParentContent())
            holds.emplace_back(unsaved.content->GetPage(unsaved.document, 1, 0));
    }
    // A loop of its own: adopting erases entries from unsavedPages(), which must not happen while
    // the loop above runs over it.
    for (const CWidgetHold &hold : holds) {
        if (hold)
            hold.agent()->widget()->FastLoad(); // adopts the edits
    }
    bool saved = true;
    for (CpwFlp *page : QList(livePages())) {
        if (!page->editor())
            continue;
        if (page->m_modified && failure == Failure::CallerTells)
            page->m_saveFailureShown = true;
        // Save() stands before "&& saved" so that the remaining pages are saved even after one has
        // failed.
        saved = page->editor()->Save() && saved;
    }
    return saved;
}
