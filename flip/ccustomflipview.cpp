/*
 * Ties the book view to its album: it opens and closes the document, shows a spread at once and
 * follows changes of the contents. Resets come directly or as posted events through customEvent
 * and end in presentAgain, which swaps the shown pages around a change of m_spread and m_base.
 * While leaves turn, a reset is only noted and the animator told to drop them. Before contents are
 * moved or removed, the place to return to is stored in m_returnPlace, and OL_ResetContents uses
 * it up afterwards. CloseView releases the caches, and several methods test m_observer to see
 * whether that has happened.
 */
#include "flip/ccustomflipview.h"

#include "content/cbatch.h"
#include "content/ccontent.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "flip/cflipanimator.h"
#include "flip/cflipobserver.h"
#include "flip/coverlay.h"
#include "flip/cpagewarp.h"
#include "flip/cprestreamer.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cidlingserver.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/events.h"

#include <algorithm>

namespace
{

// Searches depth first and only compares the address of the content, never follows it, so a
// pointer to a content that has since been deleted may be passed. The root is followed and must
// exist.
bool isInTree(const IContent *root, const IContent *content)
{
    if (root == content)
        return true;
    for (int i = 0; i < root->getContentCount(); ++i) {
        if (isInTree(root->getContent(i), content))
            return true;
    }
    return false;
}

} // namespace

// The members are built in the order of their declaration, which matters here: the animator takes
// a reference to the renderer, and the caches, the observer and the prestreamer need the owner
// list that RegisterCacheOwner returns.
CCustomFlipview::CCustomFlipview(QWidget *parent)
    : CCustomStageCtrl(parent)
    , m_listenerHandle(CApplication::m_app->imageListeningMgr()->RegisterListener(this))
    , m_cacheOwners(CApplication::m_app->RegisterCacheOwner())
    , m_renderer(std::make_unique<CPagewarp>(this, *this))
    , m_animator(std::make_unique<CFlipAnimator>(*this, *m_renderer))
    , m_drawbookCache(std::make_unique<CCacheImage>(m_cacheOwners, 6, "CacheDrawbook"))
    , m_observer(std::make_unique<CFlipObserver>(*this, m_cacheOwners))
    , m_prestreamer(std::make_unique<CPrestreamer>(*this, m_cacheOwners))
    , m_overlay(std::make_unique<COverlay>(*this))
{
    SetCustomAnimator(m_animator.get());
    setAcceptDrops(true);
    setFocusPolicy(Qt::StrongFocus);
    CMacCursor::setView(this);
    qobject_cast<CApplication *>(qApp)->setPopupMenu(popupMenu());
    CApplication::m_app->idlingServer()->SetEnabled(true);
}

CCustomFlipview::~CCustomFlipview()
{
    CloseView();
}

// May run twice, by a caller and again from the destructor; the null m_cacheOwners ends the second
// run early. The album goes first because SetOpf still clears the caches, and the caches go before
// the list they were created with is unregistered.
void CCustomFlipview::CloseView()
{
    SetOpf(nullptr);
    if (!m_cacheOwners)
        return;
    CApplication::m_app->imageListeningMgr()->UnRegisterListener(m_listenerHandle);
    m_prestreamer.reset();
    m_observer.reset();
    m_drawbookCache.reset();
    CApplication::m_app->UnregisterCacheOwner(m_cacheOwners);
    m_cacheOwners = nullptr;
}

void CCustomFlipview::SetOpf(CCustomOpf *document)
{
    if (m_document && document != m_document) {
        // A page number asked for in the old album means nothing in the new one.
        m_requestedPage.reset();
        OnDestroy(); // leaves that turn hold pages of the old album
        m_document->flipdoc()->RemoveView(this);
        ClearAllCache();
    }
    m_document = document;
    // The stored place points to a content of the previous album.
    m_returnPlace = {};
    if (!document) {
        SetCurrentPage(0);
        update();
        return;
    }
    document->flipdoc()->AddView(this);
    // Must be set before DoResize, which uses it up to open at page 0. If the view has no size
    // yet, DoResize returns early and the flag waits for the first resize that counts.
    m_resetAfterResize = true;
    DoResize();
    OL_ViewdocChanged();
}

CFlipdoc *CCustomFlipview::GetFlipdoc() const
{
    return m_document ? m_document->flipdoc() : nullptr;
}

// The spread that the page lies in. It draws nothing.
void CCustomFlipview::SetCurrentPage(int page)
{
    const CFlipdoc *document = GetFlipdoc();
    m_spread = BookSpread(document ? document->pageCount() : 0,
                          !document || document->standardDirection(), page);
    // With no leaf lifted, the book underneath is the shown spread. The two differ only while
    // leaves are under way, when setUncoveredPage changes the base alone.
    m_base = m_spread;
}

// The covered page has to be looked up before m_base is overwritten. If page 4 lies on the left
// and a leaf lands there with page 6, the agent of page 4 is let go; if the leaf brings page 4
// itself, the agent stays, as it is still shown.
void CCustomFlipview::setLandedPage(_ESide side, int page)
{
    const auto covered =
        std::find_if(m_listened.begin(), m_listened.end(), [this, side](const CP *agent) {
            return agent->pageNo() == m_base.page(side);
        });
    if (covered != m_listened.end() && (*covered)->pageNo() != page)
        letGoOf(*covered);
    m_spread.setPage(side, page);
    m_base.setPage(side, page);
}

// A page can lie under one leaf and still be on another that turns. Listening keeps the page and
// its picture, so it may end only when no leaf has the page.
void CCustomFlipview::letGoOf(CP *agent)
{
    if (!m_animator->isOnLeaf(agent))
        RemoveImageListener(agent);
}

void CCustomFlipview::GetFaceWidgets(CPageWidget *&left, CPageWidget *&right) const
{
    left = m_observer ? m_observer->leftWidget() : nullptr;
    right = m_observer ? m_observer->rightWidget() : nullptr;
}

// The numbers come from m_spread, the contents from the observer's widgets. A side without a
// widget therefore has a number but a null content, and callers must be ready for two nulls.
void CCustomFlipview::GetFacePages(int &left, int &right, IContent *&leftContent,
                                   IContent *&rightContent) const
{
    CPageWidget *leftWidget = nullptr;
    CPageWidget *rightWidget = nullptr;
    GetFaceWidgets(leftWidget, rightWidget);
    left = m_spread.left();
    right = m_spread.right();
    // A page that is about to be shown anew has lost its content, but not yet its number.
    const auto contentOf = [this](const CPageWidget *widget, int page) {
        if (!widget)
            return static_cast<IContent *>(nullptr);
        return widget->Content() ? widget->Content() : GetFlipdoc()->GetContent(page);
    };
    leftContent = contentOf(leftWidget, left);
    rightContent = contentOf(rightWidget, right);
}

// Suspended is also true while a held leaf waits for the mouse, so the holding must be asked for
// separately.
bool CCustomFlipview::IsBookClosed() const
{
    return !m_navigating && !m_animator->IsHoldingFlip() && m_animator->Suspended()
        && m_spread.isAtFrontCover();
}

// Takes the shown pages off the screen, lets the caller change what is shown, and shows it.
void CCustomFlipview::presentAgain(_ECausedBy cause, const std::function<void()> &change)
{
    m_observer->OnBeforeUnPresenting(cause);
    change();
    DisplayBook();
    // Read only after the change, since a resize decides in layOut whether the pages can be
    // edited.
    m_observer->OnBeforePresenting(cause, m_activatable);
}

void CCustomFlipview::ResetToPage(int page)
{
    if (!m_observer) // the view was closed
        return;
    if (m_navigating) { // the leaves land first
        // Only the last request is kept: resets to pages 3 and 8 during one turn leave 8.
        m_pendingReset = page;
        m_requestedPage.reset(); // a later request counts again
        m_animator->PostInteractiveCommand(CFlipAnimator::DropCommand);
        return;
    }
    presentAgain(CB_Reset, [this, page] { SetCurrentPage(page); });
    postRefreshState();
}

// Of the content or, without one, of the content with that address; -1 when there is none.
int CCustomFlipview::pageOf(const QString &url, const IContent *content) const
{
    const CFlipdoc *document = GetFlipdoc();
    int page = -1;
    if (document && content)
        page = document->GetPageNoOfContent(content);
    else if (document)
        document->GetContentByUrl(url, page);
    return page;
}

// The offset counts on from the content's page: a content at page 7 with offset 2 shows the spread
// of page 9. An unknown content leaves the view as it is.
void CCustomFlipview::ResetToContent(const QString &url, const IContent *content, int offset)
{
    const int page = pageOf(url, content);
    if (page >= 0)
        ResetToPage(page + offset);
}

// The reset runs when control is back in the event loop, so the caller can finish its own work
// first. The queue takes ownership of the event, hence the new.
void CCustomFlipview::PostResetPages(int page)
{
    QCoreApplication::postEvent(this, new CMsgEvent(ResetPagesEvent, page));
}

void CCustomFlipview::UnparentAllPageWidgets()
{
    // The search returns a list of its own, so children may leave while the loop runs. Editors
    // that still had this view as parent would be deleted along with it.
    for (CPgWidget *editor : findChildren<CPgWidget *>(Qt::FindDirectChildrenOnly))
        editor->setParent(nullptr); // it belongs to its page widget
}

void CCustomFlipview::ClearAllCache()
{
    if (!m_observer)
        return;
    // The editors must leave the view before the caches release what they hold.
    UnparentAllPageWidgets();
    m_drawbookCache->ReleaseItems();
    m_observer->ClearAllCache();
    m_prestreamer->ClearAllCache();
}

void CCustomFlipview::OL_ReleaseContents(CCustomOpf *)
{
    ClearAllCache();
}

void CCustomFlipview::OL_NewContents(CCustomOpf *)
{
    ClearAllCache();
    ResetToPage(0);
}

void CCustomFlipview::OL_ResetContents(CCustomOpf *document)
{
    ClearAllCache();
    // Taken out and emptied in one step, so that a place serves for one reset only. The content
    // may have been removed meanwhile; until isInTree has found it, the pointer must not be
    // followed.
    const auto [content, offset] = std::exchange(m_returnPlace, {});
    if (!content || !isInTree(document->rootContent(), content)) {
        ResetToPage(0);
        return;
    }
    // The content may have fewer pages than before. With offset 4 and 3 pages left, last is 2 and
    // the third page is shown; a count of 0 gives offset 0.
    const int last = std::max(content->GetComputedPageNo() - 1, 0);
    ResetToPage(document->flipdoc()->GetPageNoOfContent(content) + std::min(offset, last));
}

void CCustomFlipview::OL_ViewdocChanged()
{
    PostResetPages(0);
}

// Has to run while the contents are still in place and the selection is still set, for it reads
// both. With a content given, that one is simply noted; with null, a neighbour that stays is
// sought.
void CCustomFlipview::setSaveContent(const IContent *content)
{
    m_returnPlace = m_spread.placeIn(content);
    if (content || !m_document)
        return;

    const QList<IContent *> &selected = CBatch::m_BatchSelected;
    IContent *const current = CBatch::m_CurSelectedContent;
    const auto next = [](const IContent *from) {
        IContent *parent = nullptr;
        const int index = from->ContentIndex(parent);
        return parent ? parent->getContent(index + 1) : nullptr;
    };
    const auto goes = [&](IContent *candidate) {
        return candidate == current || selected.contains(candidate);
    };

    // A facing page that stays, else the first page behind those that go.
    IContent *target = selected.isEmpty() ? current : selected.first();
    // With A, B, C and D in a row and B and C selected, the search starts at B, passes C and stops
    // at D. If nothing behind them stays, it ends with null.
    while (target && goes(target))
        target = next(target);
    int left = 0;
    int right = 0;
    IContent *leftContent = nullptr;
    IContent *rightContent = nullptr;
    GetFacePages(left, right, leftContent, rightContent);
    // A page already in view wins over the one found by the search, and the left one over the
    // right.
    if (leftContent && !goes(leftContent))
        target = leftContent;
    else if (rightContent && !goes(rightContent))
        target = rightContent;
    IContent *const main = m_document->GetMainContent();
    m_returnPlace = m_spread.placeIn(target && target == main ? main->getContent(0) : target);
}

void CCustomFlipview::ResetContentsFrom(const IContent *content)
{
    CFlipdoc *document = GetFlipdoc();
    if (!document)
        return;
    // Numbers must be fresh before the first page to redraw is looked up.
    document->ComputePageIndex();
    const int count = document->pageCount();
    int page = content ? std::max(document->GetPageNoOfContent(content), 0) : 0;
    for (; page < count; ++page) {
        IContent *const pageContent = document->GetContent(page);
        // Asks only for pages that exist already; the others have nothing outdated to invalidate.
        // A null or unknown content starts the loop at page 0.
        CP *agent = pageContent ? pageContent->AsObject()->existingPage() : nullptr;
        if (agent)
            agent->Invalidate();
    }
}

// Save comes before "&& saved", so the right page is written even when the left one failed. Needs
// the observer and must therefore not be called after CloseView.
bool CCustomFlipview::SavePgWidget()
{
    bool saved = true;
    for (const CPageWidget *page : {m_observer->leftWidget(), m_observer->rightWidget()}) {
        if (page && page->host())
            saved = page->host()->Save() && saved;
    }
    return saved;
}

void CCustomFlipview::customEvent(QEvent *event)
{
    // The cast to int is needed because the application's own event numbers are not enumerators of
    // QEvent::Type.
    switch (int(event->type())) {
    case ResetPagesEvent:
        ResetToPage(int(static_cast<CMsgEvent *>(event)->first));
        break;
    case ShowFirstPageEvent:
        FlipToPage(0);
        break;
    case FlipToPageEvent: {
        bool isNumber = false;
        // This event carries its page as text; anything that is not a number is dropped.
        const int page = static_cast<CCustomEvent *>(event)->text.toInt(&isNumber);
        if (isNumber)
            FlipToPage(page);
        break;
    }
    case ContentsReorderedEvent:
        ReorderedContents();
        break;
    case AddFilesEvent:
        AddFiles();
        break;
    case RemovePagesEvent:
        RemovePages();
        break;
    default:
        CCustomStageCtrl::customEvent(event);
    }
}

void CCustomFlipview::ReorderedContents()
{
    if (!m_document)
        return;
    int left = 0;
    int right = 0;
    IContent *leftContent = nullptr;
    IContent *rightContent = nullptr;
    GetFacePages(left, right, leftContent, rightContent);
    if (!leftContent && !rightContent) { // leaves turn: the book stays where they lead
        const int page = m_requestedPage.value_or(m_spread.even());
        // The inner max keeps the bounds in order for an empty book, where pageCount() - 1 would
        // be -1 and std::clamp undefined.
        rightContent = GetFlipdoc()->GetContent(std::clamp(page, 0, std::max(pageCount() - 1, 0)));
    }
    m_returnPlace = m_spread.placeIn(leftContent ? leftContent : rightContent);
    // While the document is guarded, paintEvent does not draw the book anew, so half-changed
    // contents are not drawn from there.
    m_document->Guard();
    m_document->GetMainContent()->ContentChange();
    m_document->UnGuard();
}

// The dropped files become pages behind the selected one.
void CCustomFlipview::AddFiles()
{
    // First of all, as it reads the current selection, which is cleared below.
    setSaveContent(nullptr);
    if (!m_document || !CBatch::m_CurSelectedContent)
        return;
    IContent *const main = m_document->GetMainContent();
    IContent *parent = nullptr;
    const int index = CBatch::m_CurSelectedContent->ContentIndex(parent);
    // Directly behind the selected content if that is a child of the main content, otherwise at
    // the very end.
    const int position = parent == main ? index + 1 : main->getContentCount();

    m_document->Guard();
    const QStringList files = CDragFiles::m_FileList;
    // Each file goes in at the same position and pushes the earlier ones back, so the list is
    // walked from its end: c, b, a inserted at 3 lie there as a, b, c.
    for (auto file = files.crbegin(); file != files.crend(); ++file)
        m_document->Guarded_AddContent(main, position, *file);
    main->ContentChange();
    CBatch::m_CurSelectedContent = nullptr;
    m_document->UnGuard();
}

void CCustomFlipview::RemovePages()
{
    // Must look at the selection and the neighbours before either is gone.
    setSaveContent(nullptr);
    IContent *const current = CBatch::m_CurSelectedContent;
    if (!m_document || !current)
        return;
    IContent *const main = m_document->GetMainContent();
    // The current content goes alone unless it belongs to the batch selection; then the whole
    // batch goes. The list is a copy, so clearing the selection below does not empty it.
    QList<IContent *> removed {current};
    if (CBatch::m_BatchSelected.contains(current))
        removed = CBatch::m_BatchSelected;

    m_document->Guard();
    // These lists hold pointers to contents, some of which are about to be removed.
    CBatch::m_BatchSelected.clear();
    CBatch::m_CutList.clear();
    CBatch::m_CopyList.clear();
    CBatch::m_CurSelectedContent = nullptr;
    for (IContent *content : removed)
        m_document->Guarded_RemoveContent(main, content);
    main->ContentChange();
    m_document->UnGuard();
}
