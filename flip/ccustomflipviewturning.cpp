// The book view: turning leaves, and what happens around every animation.

#include "content/cbatch.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cflipobserver.h"
#include "flip/cpagewarp.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cidlingserver.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/events.h"

#include <QThread>

#include <algorithm>

namespace
{
constexpr int PerLeafLimit = 4; // a longer jump turns as one thick leaf

// While one lives, the kernel does no idle work.
class IdlePause
{
public:
    IdlePause() { CApplication::m_app->idlingServer()->Preempt(); }
    ~IdlePause() { CApplication::m_app->idlingServer()->UPreempt(); }
    Q_DISABLE_COPY_MOVE(IdlePause)
};

int roundedUpToEven(int page)
{
    return 2 * (page - page / 2);
}
}

int CCustomFlipview::getDefaultSpeed() const
{
    const int stored = GetFlipdoc() ? GetFlipdoc()->flippingSpeed : 10;
    const int speed = stored < 0 ? 10 : std::min(stored, 100);
    return (100 - speed) * 20 + 200;
}

bool CCustomFlipview::isShown(int page) const
{
    const int target = roundedUpToEven(page);
    return target == m_left || target == m_right;
}

bool CCustomFlipview::FlipToPage(int page, int, bool hold, bool wait)
{
    const auto isInBook = [this, &page] { return m_document && page >= 0 && page <= m_pageCount; };
    if (page == -1)
        page = 0;
    if (!isInBook())
        return false;
    const int target = roundedUpToEven(page);
    m_requestedPage = hold ? std::nullopt : std::optional(target);
    if (isShown(page))
        return false;

    const IdlePause pause;
    if (!CApplication::m_app->getLoadThreadWaiting()) {
        CMacCursor::SetCursor(CMacCursor::Busy);
        CApplication::m_app->waitForLoadThread();
        CMacCursor::SetCursor(CMacCursor::Page);
        if (!isInBook() || isShown(page)) // events were handled meanwhile
            return false;
    }

    const int near = m_standardDirection ? m_right : m_left; // the even page of the spread
    const int far = m_standardDirection ? m_left : m_right;
    const bool forward = target > near;
    const int leaves = (forward ? target - near : far - target + 1) / 2;
    const bool asOne = hold || leaves > PerLeafLimit;
    const int last = asOne ? 0 : leaves - 1;
    const int duration = getDefaultSpeed();
    const _EFlipDir direction = forward == m_standardDirection ? FD_ToLeft : FD_ToRight;
    for (int i = 0; i <= last; ++i) {
        // The leaf's pages on the side of the even and of the odd pages.
        const int even = forward ? near + 2 * i : target + 2 * (last - i);
        const int odd = forward ? target - 2 * (last - i) - 1 : far - 2 * i;
        enqueueLeaf(hold, direction, asOne ? leaves - 1 : 0, duration,
                    m_standardDirection ? even : odd, m_standardDirection ? odd : even);
    }

    int &nearSide = m_standardDirection ? m_right : m_left;
    int &farSide = m_standardDirection ? m_left : m_right;
    if (forward)
        nearSide = target;
    else
        farSide = target - 1;

    if (GetFlipdoc()->flippingSound)
        m_animator->playFlipSound();
    if (wait)
        m_animator->Run();
    else
        m_animator->RunInteractive();
    return true;
}

void CCustomFlipview::enqueueLeaf(bool hold, _EFlipDir direction, int extraLeaves, int duration,
                                  int front, int back)
{
    std::unique_ptr<CFlip> leaf = m_animator->NewFlip(hold, direction, extraLeaves, duration);
    PreparePageParam(leaf->front, front, true);
    PreparePageParam(leaf->back, back, true);
    m_animator->EnqueueNewActor(std::move(leaf));
}

bool CCustomFlipview::FlipOnePage(_ESide side, int speed, bool hold)
{
    const int near = m_standardDirection ? m_right : m_left;
    const int far = m_standardDirection ? m_left : m_right;
    const bool forward = (side == SIDE_Right) == m_standardDirection;
    return FlipToPage(forward ? near + 2 : far - 2, speed, hold);
}

void CCustomFlipview::FlipToContent(const QString &url, const IContent *content, int)
{
    const int page = pageOf(url, content);
    if (page >= 0)
        FlipToPage(page);
}

bool CCustomFlipview::CloseBook()
{
    CBatch::m_BatchSelected.clear();
    CBatch::m_CutList.clear();
    CBatch::m_CopyList.clear();
    CBatch::m_CurSelectedContent = nullptr;
    while (!IsBookClosed()) {
        if (m_animator->IsHoldingFlip())
            m_animator->PostInteractiveCommand(CFlipAnimator::CloseCommand);
        else if (!m_navigating && !FlipToPage(0))
            ResetToPage(0);
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
        QThread::msleep(1);
    }
    return true;
}

void CCustomFlipview::OnBeforeNavigation()
{
    CApplication::m_app->idlingServer()->Preempt();
    m_navigating = true;
    QCoreApplication::postEvent(qApp, new CMsgEvent(StopTickEvent));
    m_observer->OnBeforeUnPresenting(CB_Navigation);
    if (drawnStamps() != m_drawnStamps) // the pages were edited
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

    const std::optional<int> reset = std::exchange(m_pendingReset, std::nullopt);
    SetCurrentPage(reset.value_or(m_standardDirection ? m_baseRight : m_baseLeft));
    std::optional<int> requested = std::exchange(m_requestedPage, std::nullopt);
    if (reset || (requested && isShown(*requested)))
        requested.reset();
    if (std::exchange(m_resizePending, false)) {
        const CFlipdoc *const document = GetFlipdoc();
        const int page = std::max(std::min(m_left, m_right), 0);
        const IContent *const content = m_keptContent = document->GetContent(page);
        const IContent *const wanted = requested ? document->GetContent(*requested) : nullptr;
        layOut();
        SetCurrentPage(renumbered(page, content));
        if (requested)
            requested = renumbered(*requested, wanted);
    }
    if (m_pageCount > 0 && std::min(m_left, m_right) >= m_pageCount)
        SetCurrentPage(m_pageCount - 1); // pages were removed meanwhile
    DisplayBook();
    m_observer->OnBeforePresenting(CB_Navigation, m_activatable);

    QCoreApplication::postEvent(qApp, new CMsgEvent(StartTickEvent));
    CApplication::m_app->idlingServer()->UPreempt();
    if (requested)
        QCoreApplication::postEvent(this,
                                    new CCustomEvent(FlipToPageEvent, QString::number(*requested)));
    if (QWidget *mainWindow = CApplication::mainWidget())
        QCoreApplication::postEvent(mainWindow, new CMsgEvent(RefreshStateEvent));
}

CP *CCustomFlipview::AddImageListener(const CPageParameters &page)
{
    if (!page.agent || !InPageRange(page.pageNo))
        return nullptr;
    listenTo(page.agent);
    return page.agent;
}

void CCustomFlipview::listenTo(CP *agent)
{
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
