/*
 * Turns the album's tree of contents into numbered book pages and keeps the book's size,
 * backgrounds and file names in step with it. Walk stores a first page and a page count in each
 * content; GetContent, GetPage and GetPageNoOfContent read them, so the numbers must be computed
 * again when the tree, the widths or the direction change. A resize sets the geometry first, then
 * the numbers, then the backgrounds. Changes for the views pass through the document's guard, and
 * BroadcastToViews renumbers before it tells them. Renames are followed in thumbnails, contents
 * and album, and remembered for undoRenames.
 */
#include "content/cflipdoc.h"

#include "album/icontentprovider.h"
#include "album/iopffile.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cimagecache.h"
#include "dialogs/messages.h"

#include <QFile>
#include <QFileInfo>

#include <algorithm>
#include <ranges>
#include <utility>

namespace
{

// Calls visit for a content and everything below it, in book order, until it returns true.
template<class Visitor> bool visitTree(IContent *content, const Visitor &visit)
{
    // A content comes before its children, and a true from any depth ends the whole walk.
    if (visit(content))
        return true;
    for (int i = 0; i < content->getContentCount(); ++i) {
        if (visitTree(content->getContent(i), visit))
            return true;
    }
    return false;
}

} // namespace

CFlipdoc::CFlipdoc(CCustomOpf *document)
    : m_document(document)
{
}

void CFlipdoc::markModified()
{
    const IContentProvider *const provider = m_document->contentProvider();
    if (IOpfFile *const album = provider ? provider->getOpfFile() : nullptr)
        album->SetModified(true);
}

void CFlipdoc::AddView(ICustomOpfListener *view)
{
    if (m_views.contains(view))
        return;
    m_views.append(view);
    if (m_views.size() > 1)
        return;
    // Only a view that enters an empty list becomes the activating one; its rectangle gives the
    // book its size.
    m_activatingView = view;
    const QRect client = view->GetClientRectangle();
    ResizeByBookFrame(client.width(), client.height());
}

void CFlipdoc::RemoveView(ICustomOpfListener *view)
{
    if (m_activatingView == view)
        m_activatingView = nullptr;
    m_views.removeOne(view);
}

void CFlipdoc::BroadcastToViews(int changes)
{
    ComputePageIndex();
    // The loop runs over a copy, so a view may add or remove itself while it is told.
    for (ICustomOpfListener *view : QList(m_views)) {
        // A view gets one call, for the first flag that matches in this order: 16 + 2, released
        // and added, gives OL_ReleaseContents alone. Added, removed or no flag at all ends in
        // OL_ResetContents.
        if (changes & CCustomOpf::ViewChanged)
            view->OL_ViewdocChanged();
        else if (changes & CCustomOpf::ContentsReleased)
            view->OL_ReleaseContents(m_document);
        else if (changes & CCustomOpf::NewMainContent)
            view->OL_NewContents(m_document);
        else
            view->OL_ResetContents(m_document);
    }
}

int CFlipdoc::ComputePageIndex()
{
    const int extent = Walk(0, m_document->rootContent());
    // An odd extent gets an empty page at the end: 5 pages make a count of 6, thus 3 leaves.
    m_pageCount = extent + extent % 2;
    return m_pageCount / 2;
}

// Numbers a content and its children from that page on; returns how many pages they take,
// with the empty one that may come first.
int CFlipdoc::Walk(int first, IContent *content)
{
    const int side = content->getPreferredSide();
    const bool isCenterfold = content->getCenterfold();
    // A side below 0 wants the left, one above 0 the right, and 0 takes either. A centerfold must
    // start on an odd page so that its halves face each other: with first at 4 it moves to 5 and
    // leaves page 4 empty.
    const bool isMisplaced =
        isCenterfold ? first % 2 == 0 : side != 0 && liesLeft(first) != (side < 0);
    int position = first + isMisplaced;
    content->setAuxData(position);

    int pages = 0;
    if (content->GetPageFactory())
        pages = content->AsObject()->GetNumPhysicalPages(m_geometry.widgetWidth(isCenterfold),
                                                         m_geometry.contentHeight);
    content->SetComputedPageNo(pages);
    position += pages;
    for (int i = 0; i < content->getContentCount(); ++i)
        position += Walk(position, content->getContent(i));
    // The empty page is counted too: a centerfold of 2 pages moved from 4 to 5 returns 3, so the
    // next content starts from 7.
    return position - first;
}

// For an empty page this is the content before it.
IContent *CFlipdoc::GetContent(int page) const
{
    if (page < 0 || page >= m_pageCount)
        return nullptr;
    // With contents on page 1 and on pages 3 to 4, page 2 is empty: the walk stops at the content
    // on 3, and last is the one on page 1.
    IContent *last = nullptr;
    const bool isFollowed = visitTree(m_document->rootContent(), [&](IContent *content) {
        if (content->getAuxData() > page)
            return true;
        if (content->GetComputedPageNo() > 0)
            last = content;
        return false;
    });
    // When no content follows, only the last one's own pages count, so the page added to make the
    // count even gives null.
    const bool isInside = last && page < last->getAuxData() + last->GetComputedPageNo();
    return isFollowed || isInside ? last : nullptr;
}

CP *CFlipdoc::GetPage(int page)
{
    // In an empty book this becomes -1, for which GetContent returns null.
    if (page == LastPage)
        page = m_pageCount - 1;
    IContent *content = GetContent(page);
    // On an empty page the index lies beyond the content's pages: page 2 after a content that
    // takes only page 1 has index 1 of 1.
    int index = content ? page - content->getAuxData() : 0;
    if (!content || index >= content->GetComputedPageNo())
        return nullptr;
    if (content->getCenterfold() && index % 2 != 0) { // both halves have one agent
        --index;
        --page;
    }
    return content->GetPage(this, page, index);
}

IContent *CFlipdoc::GetContentByUrl(const QString &url, int &page) const
{
    IContent *found = nullptr;
    visitTree(m_document->rootContent(), [&](IContent *content) {
        // Not every content has a file, hence the cast. The first match in book order wins;
        // without one, page keeps its value.
        const auto *withUrl = dynamic_cast<const IContentUrl *>(content);
        if (withUrl && withUrl->getUrl() == url)
            found = content;
        return found != nullptr;
    });
    if (found)
        page = found->getAuxData();
    return found;
}

int CFlipdoc::GetPageNoOfContent(const IContent *content) const
{
    return content->getAuxData();
}

bool CFlipdoc::RenameFile(const QString &path, const QString &newName)
{
    const QString newPath = ::RenameFile(path, newName);
    if (newPath.isEmpty() || newPath == path)
        return false;
    followMoves({path, newPath});
    // A file renamed from a to b and then to c leaves two entries, which undoRenames needs to go
    // back step by step.
    m_renames.append({path, newPath});
    return true;
}

void CFlipdoc::undoRenames()
{
    // The list is emptied first, because followMoves edits m_renames as well. The way back runs in
    // reverse: c to b has to come before b to a.
    const QList<MovedFile> renames = std::exchange(m_renames, {});
    for (const MovedFile &rename : std::views::reverse(renames)) {
        if (QFile::rename(rename.to, rename.from))
            followMoves({rename.to, rename.from});
    }
}

void CFlipdoc::followMoves(const MovedFiles &files)
{
    for (const MovedFile &file : files) {
        CThumbnailCache::remove(file.from); // another file may get the name
        CThumbnailCache::remove(file.to);
    }
    // What has left its folder after its rename does not go back.
    m_renames.removeIf([&files](const MovedFile &rename) {
        const MovedFile *const file = files.find(rename.to);
        return file && QFileInfo(file->to).path() != QFileInfo(file->from).path();
    });
    visitTree(m_document->rootContent(), [&files](IContent *content) {
        auto *const withUrl = dynamic_cast<IContentUrl *>(content);
        if (const MovedFile *const file = withUrl ? files.find(withUrl->getUrl()) : nullptr)
            withUrl->setUrl(file->to);
        // Several contents may show the same file, so the walk goes on after a match.
        return false;
    });
    if (IContentProvider *album = m_document->contentProvider())
        m_unwrittenFiles += album->filesMoved(files);
}

void CFlipdoc::tellUnwrittenFiles(QWidget *parent)
{
    // Taking the list out empties it, so a failure is told once.
    QStringList files = std::exchange(m_unwrittenFiles, {});
    files.removeDuplicates();
    if (!files.isEmpty()) {
        showFileList(parent,
                     tr("These files could not be written. Perhaps the disk is full. They still "
                        "look for pictures under the old names or in the old folders:"),
                     files);
    }
}

CGeometry CFlipdoc::ComputeGeometry(int width, int height) const
{
    CGeometry geometry = m_geometry; // its count of changes goes on
    geometry.ComputeByBookFrame(width, height, *bookInset, *pageInset);
    return geometry;
}

void CFlipdoc::OnViewResize(ICustomOpfListener *view, int width, int height, int density)
{
    if (view != m_activatingView)
        return;
    // The density goes in first, since ComputeGeometry starts from a copy of m_geometry.
    m_geometry.density = density;
    ResizeByBookFrame(width, height);
}

void CFlipdoc::ResizeByBookFrame(int width, int height)
{
    constexpr QSize SmallestFrame(100, 50);
    m_geometry = ComputeGeometry(std::max(width, SmallestFrame.width()),
                                 std::max(height, SmallestFrame.height()));
    // Walk takes its widths from the geometry, so the numbers come after it.
    if (!printing)
        ComputePageIndex();
    m_backgrounds.ChangeSize(m_geometry);
}

void CFlipdoc::SetStandardDirection(bool on)
{
    if (m_standardDirection == on)
        return;
    m_document->Guard();
    // The direction has to change before UnGuard, because the notice renumbers the pages and
    // liesLeft depends on it.
    m_standardDirection = on;
    m_document->SetStateChanges(CCustomOpf::ViewChanged);
    m_document->UnGuard();
}

std::shared_ptr<CPageBackground> CFlipdoc::pageBackground(const IContent *content, int page)
{
    const auto *own = static_cast<const CContent *>(content);
    const bool isPicture = own->backgroundKind() == CContent::PictureBackground;
    // A picture background without a file stands for the book's default, which depends on the side
    // the page lies on. The other kinds have no texture, and their number goes into the key in
    // place of one.
    if (isPicture && own->getResourceFile().isEmpty())
        return m_backgrounds.DefaultBkgnd(own->getCenterfold(), liesLeft(page));
    if (!isPicture)
        return m_backgrounds.background({{}, own->getCenterfold(), false, own->backgroundKind()});
    return m_backgrounds.background(
        {own->getResourceFile(), own->getCenterfold(), own->backgroundTiled()});
}

const std::shared_ptr<CPageBackground> &CFlipdoc::emptyPageBackground(int page) const
{
    return m_emptyPageBackground ? m_emptyPageBackground
                                 : m_backgrounds.DefaultBkgnd(false, liesLeft(page));
}

void CFlipdoc::setEmptyPageColour(QRgb colour)
{
    m_emptyPageBackground = m_backgrounds.background({{}, false, false, int(colour)});
}

void CFlipdoc::ResetDefaultBackground()
{
    m_backgrounds.ResetDefaultBackground();
    const CBackground left = defaultPageBackground(false, true);
    const CBackground right = defaultPageBackground(false, false);
    const CBackground centerfold = defaultPageBackground(true, false);
    // The settings take over the defaults that the manager has just restored, so both agree again.
    setPageBackgnd(&left);
    setRightPageBackgnd(&right);
    setCenterfoldPageBackgnd(&centerfold);
    m_backgrounds.ChangeSize(m_geometry);
}

CBackground CFlipdoc::defaultPageBackground(bool centerfold, bool left) const
{
    const CPageBackground::Key &key = m_backgrounds.DefaultBkgnd(centerfold, left)->key();
    return CBackground(_EYesNo::No, key.kindOrColour, key.texture, key.tiled);
}

void CFlipdoc::pageBackgroundChanged(bool centerfold, bool left)
{
    ++m_backgrounds.DefaultBkgnd(centerfold, left)->changeCount;
}

void CFlipdoc::contentFilesChanged()
{
    // The empty pair sets no flag: it only causes a notice, at once or when an outer guard ends.
    m_document->Guard();
    m_document->UnGuard();
}
