/*
 * Keeps the page widgets that rest on the two sides of the book, and passes them on as leaves lift
 * and land. OnBeforeUnPresenting moves what is shown to old, and a landing leaf leaves its visible
 * page in pending. OnBeforePresenting then shows the present spread, from pending where it fits,
 * and puts away old pages that are no longer shown. Widgets and images given up go to two caches,
 * which ClearAllCache empties.
 */
#include "flip/cflipobserver.h"

#include "content/cflipdoc.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/ipluginpagefactory.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/coverlay.h"
#include "flip/cprestreamer.h"

#include <utility>

CFlipObserver::CFlipObserver(CCustomFlipview &view, QList<QObject *> *cacheOwners)
    : m_view(view)
    , m_flipCache(cacheOwners, 6, "Observer.FlipCache")
    , m_widgetCache(cacheOwners, 4, "Observer.WidgetCache")
{
}

CPageWidget *CFlipObserver::widgetOf(const CWidgetHold &hold)
{
    return hold ? hold.agent()->widget() : nullptr;
}

void CFlipObserver::takeOffScreen(Side &side, _ESide which, _ECausedBy cause)
{
    m_widgetCache.Dispose(std::move(side.pending)); // landed, but never shown
    side.old.reset();
    if (!side.shown)
        return;
    CP *const agent = side.shown.agent();
    m_view.RemoveImageListener(agent);
    agent->OnUnpresenting(cause, which);
    if (CPgWidget *editor = agent->widget()->host())
        editor->hide();
    // Kept for OnBeforePresenting, which compares it with the new page before it gives the hold
    // away.
    side.old = std::move(side.shown);
}

bool CFlipObserver::OnBeforeUnPresenting(_ECausedBy cause)
{
    // Read first, since takeOffScreen moves the pages out of shown.
    const bool wasShown = m_left.shown || m_right.shown;
    takeOffScreen(m_left, SIDE_Left, cause);
    takeOffScreen(m_right, SIDE_Right, cause);
    m_view.overlay().Activate(false);
    return wasShown;
}

// Takes the page of the present spread, from the leaf that has brought it if there is one, and
// lays its editing widget over it. Returns its agent, or null for an empty side.
CP *CFlipObserver::SetupWidget(Side &side, _ESide which, bool editable)
{
    CFlipdoc &document = *m_view.GetFlipdoc();
    const int page = m_view.spread().page(which);
    CP *const agent = m_view.InPageRange(page) ? document.GetPage(page) : nullptr;
    // A leaf may have brought a page that is not the one of the present spread; its hold goes to
    // the cache, not onto the screen.
    if (side.pending && side.pending.agent() != agent)
        m_widgetCache.Dispose(std::move(side.pending));
    if (!agent || (agent->isCenterfold() && page % 2 == 0))
        return nullptr; // the odd page of a centerfold shows both
    side.shown = side.pending ? std::move(side.pending) : CWidgetHold(agent);
    if (!side.shown)
        return nullptr;
    m_widgetCache.Prune(agent);
    m_view.listenTo(agent);

    CPageWidget *const widget = agent->widget();
    // Made when first needed. takeOffScreen just hides an editor, so a widget that still has its
    // own is not given a second one.
    if (editable && !widget->host() && widget->PageFactory())
        widget->PageFactory()->CreatePgWidget(widget);
    CPgWidget *const editor = widget->host();
    if (!editable || !editor)
        return agent;
    const CGeometry &book = m_view.bookGeometry();
    const bool isCenterfold = agent->isCenterfold();
    // A centerfold starts at the left content even when it belongs to the right side, as it spans
    // both.
    const QRect &content =
        which == SIDE_Left || isCenterfold ? book.leftContent : book.rightContent;
    editor->setParent(&m_view);
    editor->setGeometry(content.x(), content.y(), document.geometry().widgetWidth(isCenterfold),
                        book.contentHeight);
    editor->setMouseTracking(true);
    editor->show();
    return agent;
}

void CFlipObserver::OnBeforePresenting(_ECausedBy cause, bool editable)
{
    if (!m_view.GetFlipdoc())
        return;
    CP *const right = SetupWidget(m_right, SIDE_Right, editable);
    CP *const left = SetupWidget(m_left, SIDE_Left, editable);
    const auto present = [&](CP *agent, _ESide side) {
        if (agent)
            agent->OnPresenting(cause, &m_view, editable, side);
    };
    // The side on which the last leaf landed is presented first: after a landing on the right,
    // right and then left. Both sides are set up before either is presented.
    if (m_landingSide == SIDE_Left)
        present(left, SIDE_Left);
    present(right, SIDE_Right);
    if (m_landingSide != SIDE_Left)
        present(left, SIDE_Left);

    m_view.listenOnlyTo({left, right}); // no more to what leaves have shown
    for (Side *side : {&m_right, &m_left}) {
        // A page that is shown again is still in use, so its second hold is simply released. With
        // page 4 before and page 6 now, the hold on 4 goes to the cache.
        if (side->old.agent() == side->shown.agent())
            side->old.reset();
        else
            m_widgetCache.Dispose(std::move(side->old));
    }
    m_view.overlay().Activate(true);
    if (m_view.prestreamer().Enabled())
        m_view.prestreamer().ActivateIdleLoad(true);
    m_landingSide = SIDE_Left;
}

void CFlipObserver::NotifyFlipLifting(CFlip &leaf, _ESide which)
{
    const bool isLeft = which == SIDE_Left;
    // A leaf with front 3 and back 4 that lies on the left shows 4 and has 3 face down. Where
    // outward gives -1, page 2 is the one uncovered. This works for a stack too, whose front and
    // back are its outermost pages.
    const int inner = isLeft ? leaf.front.pageNo : leaf.back.pageNo; // the leaf's page face down
    m_view.setUncoveredPage(which, inner + m_view.spread().outward(which));
    Side &side = isLeft ? m_left : m_right;
    // What landed here earlier is no longer the page to present; the next landing on this side
    // fills pending again.
    side.pending.reset();
    m_view.AddImageListener(isLeft ? leaf.front : leaf.back);
    m_view.DrawBaseDuringFlip([&](const CPageParameters &left, const CPageParameters &right) {
        m_view.AddImageListener(isLeft ? left : right); // the page uncovered
    });
}

void CFlipObserver::NotifyFlipLanding(CFlip &leaf, _ESide which)
{
    // On the left the back is seen, on the right the front. Its widget waits in pending for the
    // next presenting, while the page now face down is let go.
    CPageParameters &visible = which == SIDE_Left ? leaf.back : leaf.front;
    m_view.setLandedPage(which, visible.pageNo);
    m_view.letGoOf((which == SIDE_Left ? leaf.front : leaf.back).agent);
    (which == SIDE_Left ? m_left : m_right).pending = std::move(visible.widget);
    m_landingSide = which;
    m_flipCache.Dispose(std::move(leaf.front.image));
    m_flipCache.Dispose(std::move(leaf.back.image));
}

void CFlipObserver::ClearAllCache()
{
    // Has to come before the rest, as it puts pending into the widget cache and the shown page
    // into old. The holds in old are then released directly, and the caches are emptied last.
    takeOffScreen(m_left, SIDE_Left, CB_ClearCache);
    takeOffScreen(m_right, SIDE_Right, CB_ClearCache);
    m_view.overlay().Activate(false);
    m_view.listenOnlyTo({});
    m_left.old.reset();
    m_right.old.reset();
    m_flipCache.ReleaseItems();
    m_widgetCache.ReleaseItems();
}

QStringList CFlipObserver::CachePeek() const
{
    const auto name = [](const Side &side) {
        return side.shown ? side.shown.agent()->Peek(0) : QStringLiteral("nil");
    };
    return {"Left Page Widget: " + name(m_left), "Right Page Widget: " + name(m_right)};
}
