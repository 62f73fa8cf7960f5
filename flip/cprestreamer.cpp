/*
 * Fills two page caches one small step at a time, from an idle handler registered with the load
 * scheduler. A plan fixes the spread and a cursor for each cache; the two step functions walk
 * their cursors outward over the pages that pageAt() works out and return after one piece of work.
 * The plan holds until ActivateIdleLoad() drops it, so another spread in the view has no effect on
 * the steps before that call.
 */
#include "flip/cprestreamer.h"

#include "content/cflipdoc.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cloadscheduler.h"

CPrestreamer::CPrestreamer(CCustomFlipview &view, QList<QObject *> *cacheOwners)
    : m_view(view)
    , m_primaryCache(cacheOwners, 4, "Prestreamer.PrimaryCache")
    , m_secondaryCache(cacheOwners, 10, "Observer.SecondaryCache")
    , m_handlerId(CApplication::m_app->loadScheduler()->RegisterIdleHandler(
          [this] { return IdleHandler(); }))
{
}

CPrestreamer::~CPrestreamer()
{
    // The handler captured this, so the scheduler must let go of it before the members are
    // destroyed.
    CApplication::m_app->loadScheduler()->UnRegisterIdleHandler(m_handlerId);
}

bool CPrestreamer::Enabled() const
{
    return m_primaryCache.isEnabled() || m_secondaryCache.isEnabled();
}

void CPrestreamer::ActivateIdleLoad(bool on)
{
    CApplication::m_app->loadScheduler()->ActivateIdleLoad(m_handlerId, on);
    m_planned = false;
}

void CPrestreamer::ClearAllCache()
{
    m_primaryCache.ReleaseItems();
    m_secondaryCache.ReleaseItems();
}

bool CPrestreamer::IdleHandler()
{
    if (!m_view.GetFlipdoc())
        return false;
    if (!m_planned) {
        const int next = m_primaryCache.isEnabled() ? m_primaryCache.capacity() + 1 : 1;
        // A leaf only shows pictures: while leaves turn, the widgets can wait.
        const bool isTurning = m_view.animator().isNavigating();
        // While leaves turn, an enabled primary cache starts past its last step and finds nothing
        // to do, and the secondary one covers the nearest pages as well. At rest, a primary
        // capacity of 4 lets the secondary cache begin at step 5.
        m_primaryCursor = isTurning ? next : 1;
        m_secondaryCursor = isTurning ? 1 : next;
        m_spread = m_view.spread();
        m_planned = true;
    }
    // The secondary cache gets its turn only when the primary one has no work left.
    return (m_primaryCache.isEnabled() && primaryStep())
        || (m_secondaryCache.isEnabled() && secondaryStep());
}

// Steps count from 1 and go outward, the odd ones from the right page, the even ones from the
// left page.
CP *CPrestreamer::pageAt(int step) const
{
    // Steps 1 and 2 are one outward() away from the right and the left page, steps 3 and 4 two.
    // Beyond the book the result is null, which the callers skip.
    const _ESide side = step % 2 ? SIDE_Right : SIDE_Left;
    const int page = m_spread.page(side) + (step + 1) / 2 * m_spread.outward(side);
    return m_view.InPageRange(page) ? m_view.GetFlipdoc()->GetPage(page) : nullptr;
}

bool CPrestreamer::primaryStep()
{
    // The cursor stays where it is on return, so the next call meets the same page again: first it
    // enters the cache, then it is asked to load, and once queued or loaded it is passed over.
    for (; m_primaryCursor <= m_primaryCache.capacity(); ++m_primaryCursor) {
        CP *agent = pageAt(m_primaryCursor);
        if (!agent || agent->isQueued())
            continue;
        if (!m_primaryCache.Exists(agent)) {
            CWidgetHold widget(agent);
            m_primaryCache.Dispose(std::move(widget), CImageHold(agent));
            return true;
        }
        m_primaryCache.renew(agent); // the pages that fall out are those of earlier spreads
        if (agent->unloadable() || (agent->widget() && agent->widget()->status() == LS_Loaded))
            continue;
        agent->LoadWhenPossible();
        return true;
    }
    return false;
}

bool CPrestreamer::secondaryStep()
{
    const int first = m_primaryCache.isEnabled() ? m_primaryCache.capacity() : 0;
    for (; m_secondaryCursor <= first + m_secondaryCache.capacity(); ++m_secondaryCursor) {
        CP *agent = pageAt(m_secondaryCursor);
        if (!agent || agent->isQueued())
            continue;
        if (m_secondaryCursor <= first && agent->getImageLoaded())
            continue; // the primary cache has it
        if (!m_secondaryCache.Exists(agent)) {
            m_secondaryCache.Dispose(CImageHold(agent));
            return true;
        }
        m_secondaryCache.renew(agent);
        if (agent->unloadable() || agent->image()->state() == LS_Loaded)
            continue;
        CImageHold(agent).reset(); // brings the picture up to date, or begins the load
        return true;
    }
    return false;
}
