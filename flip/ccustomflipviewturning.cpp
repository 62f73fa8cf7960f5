// The book view: turning leaves, and what happens around every animation.

#include "content/cbatch.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cflipobserver.h"
#include "flip/cpagewarp.h"
#include "flip/cprestreamer.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"

#include <QThread>
#include <QTimer>

#include <algorithm>

namespace
{
constexpr int LongestWait = 150; // ms for pages that are not loaded yet
}

// A higher setting gives a smaller result: 0 gives 2200, 10 gives 2000 and 100 gives 200. Negative
// settings count as 10, larger ones as 100.
int CCustomFlipview::getDefaultSpeed() const
{
    const int stored = GetFlipdoc() ? GetFlipdoc()->flippingSpeed : 10;
    const int speed = stored < 0 ? 10 : std::min(stored, 100);
    return (100 - speed) * 20 + 200;
}

// Returns true only if leaves were queued; a page outside the book or already shown gives false.
// The page number may equal the page count, so a book of 8 pages accepts 8 but not 9.
bool CCustomFlipview::FlipToPage(int page, bool hold, bool wait)
{
    const auto isInBook = [this, &page] { return m_document && page >= 0 && page <= pageCount(); };
    if (page == -1)
        page = 0;
    if (!isInBook())
        return false;
    // Noted before the test for a shown page, so that a call during a turn still replaces the
    // older target. A held leaf has no target, since the mouse decides where it ends.
    m_requestedPage = hold ? std::nullopt : std::optional(BookSpread::evenPage(page));
    if (m_spread.isShown(page))
        return false;

    // Waiting handles events that may close the document, remove pages or move the spread, hence
    // the second check. The lambda reads the document and page count afresh each time.
    waitForPages(page);
    if (!isInBook() || m_spread.isShown(page)) // events were handled meanwhile
        return false;

    const BookTurn turn = m_spread.turnTo(page, hold);
    for (const BookTurn::Leaf &leaf : turn.leaves)
        enqueueLeaf(turn, leaf, hold);
    m_prestreamer->ActivateIdleLoad(true); // from the spread that the leaves turn to

    if (GetFlipdoc()->flippingSound)
        m_animator->playFlipSound();
    if (wait)
        m_animator->Run();
    else
        m_animator->RunInteractive();
    return true;
}

// The pages that the user wants to see are loaded first. A book at rest waits for them a moment:
// the leaf uncovers one at once and soon shows the other.
void CCustomFlipview::waitForPages(int page)
{
    const int even = BookSpread::evenPage(page);
    // A page that does not exist or cannot be loaded counts as ready, so covers and broken images
    // cause no delay. The document is looked up on each call because events may change it during
    // the wait.
    const auto isReady = [this](int page) {
        const CP *agent = m_document && InPageRange(page) ? GetFlipdoc()->GetPage(page) : nullptr;
        return !agent || agent->unloadable() || agent->getImageLoaded();
    };
    for (const int awaited : {even, even - 1}) {
        if (CP *const agent = InPageRange(awaited) ? GetFlipdoc()->GetPage(awaited) : nullptr)
            listenTo(agent);
    }
    QTimer deadline; // its event also ends the waiting below
    deadline.setSingleShot(true);
    deadline.start(LongestWait);
    // For page 6, pages 6 and 5 are awaited. User input is held back, so no click or key can start
    // a second turn from inside this loop. While leaves are already moving, there is no wait.
    while (!m_navigating && deadline.isActive() && !(isReady(even) && isReady(even - 1)))
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents
                                        | QEventLoop::WaitForMoreEvents);
}

void CCustomFlipview::enqueueLeaf(const BookTurn &turn, const BookTurn::Leaf &pages, bool hold)
{
    std::unique_ptr<CFlip> leaf =
        m_animator->NewFlip(hold, turn.direction, turn.extraLeaves, getDefaultSpeed());
    PreparePageParam(leaf->front, pages.front, true);
    PreparePageParam(leaf->back, pages.back, true);
    AddImageListener(leaf->front);
    AddImageListener(leaf->back);
    (turn.direction == FD_ToLeft ? leaf->front : leaf->back).widget.reset(); // not seen in the end
    // The animator owns the leaf from here on and leaf is null, so both sides must be prepared and
    // listened to before this.
    m_animator->EnqueueNewActor(std::move(leaf));
}

bool CCustomFlipview::FlipOnePage(_ESide side, bool hold)
{
    // Leaves on their way count as turned: one forward and one back end where they began.
    const BookSpread from = m_navigating && m_requestedPage
        ? BookSpread(pageCount(), m_spread.standardDirection(), *m_requestedPage)
        : m_spread;
    // Without a requested page, as with a held or split leaf, the count starts from m_spread.
    return FlipToPage(from.behindLeaf(side), hold);
}

void CCustomFlipview::FlipToContent(const QString &url, const IContent *content)
{
    const int page = pageOf(url, content);
    // The check is needed because FlipToPage() takes -1 for page 0, so content that was not found
    // would otherwise turn the book to its front.
    if (page >= 0)
        FlipToPage(page);
}

bool CCustomFlipview::CloseBook()
{
    // These lists are static and shared beyond this view, so closing a book also empties the
    // selection and what was cut or copied.
    CBatch::m_BatchSelected.clear();
    CBatch::m_CutList.clear();
    CBatch::m_CopyList.clear();
    CBatch::m_CurSelectedContent = nullptr;
    m_requestedPage.reset();
    m_animator->dropWaitingLeaves();
    // Each pass does what the current state allows: a held leaf is told to close, a book at rest
    // turns to page 0 or is reset there if no leaf can turn, and moving leaves are given time to
    // land.
    while (!IsBookClosed()) {
        if (m_animator->IsHoldingFlip())
            m_animator->PostInteractiveCommand(CFlipAnimator::CloseCommand);
        else if (!m_navigating && !FlipToPage(0))
            ResetToPage(0);
        // The turn ends through events, so they must be handled here. processEvents() returns
        // early when none are left, and the short sleep keeps the loop from using a whole
        // processor core.
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
        QThread::msleep(1);
    }
    return true;
}

void CCustomFlipview::OnBeforeNavigation()
{
    m_navigating = true;
    // Editing is wound up first, then the picture is compared and redrawn if needed, and only then
    // does the flip canvas take over. In another order the first frame could show the pages as
    // they were before the edit.
    m_observer->OnBeforeUnPresenting(CB_Navigation);
    if (present() != m_drawn) // the pages were edited
        DrawBook();
    m_renderer->EnableFlipCanvas(); // until the first frame the book shows as it is now
}

void CCustomFlipview::OnAfterNavigation()
{
    if (mouseGrabber() == this)
        releaseMouse();
    m_navigating = false;
    m_renderer->RestoreCanvas();
    m_renderer->DisableFlipCanvas();

    // A reset asked for during the turn wins over the spread that the leaves reached.
    // std::exchange empties each pending value as it is read, so none is acted on twice.
    const std::optional<int> reset = std::exchange(m_pendingReset, std::nullopt);
    SetCurrentPage(reset.value_or(m_base.even()));
    std::optional<int> requested = std::exchange(m_requestedPage, std::nullopt);
    if (requested && m_spread.isShown(*requested))
        requested.reset();
    if (std::exchange(m_resizePending, false)) {
        const CFlipdoc *const document = GetFlipdoc();
        // At the front of the book the odd page is -1, so page 0 is kept instead. A new layout can
        // renumber pages, so the contents of the current and the requested page are looked up
        // before layOut() and found again after it.
        const int page = std::max(m_spread.odd(), 0);
        const IContent *const content = m_keptContent = document->GetContent(page);
        const IContent *const wanted = requested ? document->GetContent(*requested) : nullptr;
        layOut();
        SetCurrentPage(renumbered(page, content));
        if (requested)
            requested = renumbered(*requested, wanted);
    }
    // If the odd page is 11 and only 10 pages are left, the book goes to page 9.
    if (pageCount() > 0 && m_spread.odd() >= pageCount())
        SetCurrentPage(pageCount() - 1); // pages were removed meanwhile
    DisplayBook();
    m_observer->OnBeforePresenting(CB_Navigation, m_activatable);

    // Further turns are queued rather than started here, because the animator is still inside its
    // call to this method.
    if (requested)
        QCoreApplication::postEvent(this,
                                    new CCustomEvent(FlipToPageEvent, QString::number(*requested)));
    if (const auto side = std::exchange(m_turnAfterwards, std::nullopt))
        QMetaObject::invokeMethod(
            this, [this, side] { FlipOnePage(*side); }, Qt::QueuedConnection);
    postRefreshState();
}

void CCustomFlipview::postRefreshState()
{
    // The event queue takes ownership of the event and deletes it after delivery.
    if (QWidget *mainWindow = CApplication::mainWidget())
        QCoreApplication::postEvent(mainWindow, new CMsgEvent(RefreshStateEvent));
}

CP *CCustomFlipview::AddImageListener(const CPageParameters &page)
{
    // Returns null for a side without a page, such as the outside of a cover, and registers
    // nothing.
    if (!page.agent || !InPageRange(page.pageNo))
        return nullptr;
    listenTo(page.agent);
    return page.agent;
}

void CCustomFlipview::listenTo(CP *agent)
{
    // The set records where the view is registered, so RemoveImageListener() unregisters only from
    // these agents and may be called for others without effect.
    m_listened.insert(agent);
    agent->AddImageListener(this);
}

void CCustomFlipview::RemoveImageListener(CP *agent)
{
    if (m_listened.remove(agent))
        agent->RemoveImageListener(this);
}

void CCustomFlipview::listenOnlyTo(const QSet<CP *> &agents)
{
    // The difference is a separate set, so removing agents from m_listened inside the loop does
    // not disturb the iteration. Agents that are not yet listened to are not added.
    for (CP *agent : m_listened - agents)
        RemoveImageListener(agent);
}

void CCustomFlipview::NotifyFlipLifting(CFlip &leaf, _ESide side)
{
    m_observer->NotifyFlipLifting(leaf, side);
}

void CCustomFlipview::NotifyFlipLanding(CFlip &leaf, _ESide side)
{
    m_observer->NotifyFlipLanding(leaf, side);
}
