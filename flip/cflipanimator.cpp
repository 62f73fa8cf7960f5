/*
 * Moves the turning leaves frame by frame and hands what can be seen of them to the renderer. A
 * leaf from NewFlip waits in the queue until ActivateNewActorsIfAny lifts it into the list; from
 * there FrameAdvanced moves it with time, or MoveFlipsTo with the mouse. Both then call settle,
 * which merges and lands leaves under the mutex, and report, which tells the stage on the GUI
 * thread once the mutex is free. PaintFrameChanged draws when a step has set m_mustPaint. Commands
 * from the GUI thread reach the leaves through InteractiveListener.
 */
#include "flip/cflipanimator.h"

#include "flip/cpagewarp.h"
#include "flip/iflipstage.h"

#include <QRandomGenerator>

#include <algorithm>
#include <chrono>
#include <utility>

namespace
{

constexpr qint64 FirstStep = 20'000; // microseconds that the first frame counts
constexpr int FramesBeforeSleep = 300; // with a held leaf that nobody moves

} // namespace

qint64 CFlipAnimator::nowMicroseconds()
{
    using namespace std::chrono;
    // A steady clock does not jump when the system time is set, so the difference between two
    // frames stays meaningful.
    return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

// A leaf always shows the position just before its end, however long the step.
void CFlip::advance(qint64 microseconds, int range)
{
    // With 800 ms for a range of 1000, whole is 800,000. A frame of 16,667 microseconds gives a
    // way of 16,667,000, so 20 positions, and 667,000 is kept for the next frame. Without the
    // remainder a slow leaf would lag, or stand still when its steps stay below one position.
    const qint64 whole = qint64(duration) * 1000;
    const qint64 way = microseconds * range + remainder;
    const int step = int(std::clamp<qint64>(way / whole, 0, range));
    remainder = way % whole;
    // With a range of 1000, a step of 25 from 990 stops at 998, and the next call goes to 1000.
    // DeleteLandedFlips takes leaves out from 999 on, so the stop at 998 is still drawn.
    if (direction == FD_ToRight)
        position = position >= range - 2 ? range : std::min(position + step, range - 2);
    else
        position = position <= 1 ? 0 : std::max(position - step, 1);
}

CFlipAnimator::CFlipAnimator(IFlipStage &stage, CPagewarp &renderer)
    : m_stage(stage)
    , m_renderer(renderer)
{
    // The renderer keeps both callbacks, which refer to this object, so it must not call them once
    // the animator is gone. A press is posted as a command because leaves change on the animation
    // thread.
    m_renderer.onFrameShown = [this] { refreshPages(); };
    m_renderer.onCanvasPressed = [this] { PostInteractiveCommand(DropCommand); };
}

void CFlipAnimator::ReSize()
{
    // At least 2, so that the stops at 1 and range - 2 in CFlip::advance stay within the
    // positions.
    m_range = std::max(m_renderer.book().range(), 2);
}

int CFlipAnimator::normalDuration(int duration) const
{
    // CFlip::advance divides by the duration, so even a default speed of 0 has to give 1.
    return std::max(duration < 1 ? m_stage.getDefaultSpeed() : duration, 1);
}

std::unique_ptr<CFlip> CFlipAnimator::NewFlip(bool held, _EFlipDir direction, int extraLeaves,
                                              int duration)
{
    auto leaf = std::make_unique<CFlip>();
    // The start lies a random 10 to just under 25 positions in from the edge. Turning left over a
    // range of 1000, an offset of 12.5 gives 987. A held leaf right on the edge would count as
    // landed at the next settle.
    const double offset = 10 + QRandomGenerator::global()->bounded(15.0);
    leaf->position = int(direction == FD_ToRight ? offset : m_range - offset);
    leaf->extraLeaves = std::clamp(extraLeaves, 0, CFlip::MaxExtraLeaves);
    leaf->direction = direction;
    leaf->duration = normalDuration(duration);
    leaf->held = held;
    // Set before the leaf is queued, so that IsHoldingFlip is already true while the caller fills
    // its pages.
    if (held)
        m_holding = true;
    return leaf;
}

void CFlipAnimator::EnqueueNewActor(std::unique_ptr<CFlip> leaf)
{
    const QMutexLocker lock(&m_mutex);
    m_queue.push_back(std::move(leaf));
}

void CFlipAnimator::dropWaitingLeaves()
{
    // Declared before the lock and so destroyed after it: the leaves are deleted when the mutex is
    // free again.
    std::deque<std::unique_ptr<CFlip>> dropped;
    const QMutexLocker lock(&m_mutex);
    dropped.swap(m_queue);
    updateHolding();
}

bool CFlipAnimator::NewActorsWaiting() const
{
    const QMutexLocker lock(&m_mutex);
    return !m_queue.empty();
}

int CFlipAnimator::GetNumberFlips() const
{
    const QMutexLocker lock(&m_mutex);
    return int(m_leaves.size());
}

bool CFlipAnimator::isOnLeaf(const CP *page) const
{
    const auto holdsPage = [page](const auto &leaf) {
        return leaf->front.agent == page || leaf->back.agent == page;
    };
    const QMutexLocker lock(&m_mutex);
    return std::any_of(m_leaves.begin(), m_leaves.end(), holdsPage)
        || std::any_of(m_queue.begin(), m_queue.end(), holdsPage);
}

std::optional<_EFlipDir> CFlipAnimator::DetermineAllFlipDir() const
{
    const QMutexLocker lock(&m_mutex);
    if (m_leaves.empty())
        return {};
    const _EFlipDir direction = m_leaves.front()->direction;
    const bool allAlike =
        std::all_of(m_leaves.begin(), m_leaves.end(),
                    [direction](const auto &leaf) { return leaf->direction == direction; });
    return allAlike ? std::optional(direction) : std::nullopt;
}

int CFlipAnimator::cornerX(const CFlip &leaf) const
{
    // Negative left of the spine. A corner right on the spine gives 0, which isRight counts as
    // left.
    return FlipTipPosition(m_renderer.book(), leaf.position).x() - m_renderer.book().spineX;
}

// Lifts at most one leaf for each call, from the head of the queue, and puts it at the outer end
// of its side, where its start position belongs.
void CFlipAnimator::ActivateNewActorsIfAny()
{
    CFlip *leaf = nullptr;
    _ESide side = SIDE_Left;
    {
        const QMutexLocker lock(&m_mutex);
        if (m_queue.empty())
            return;
        leaf = m_queue.front().get();
        side = isRight(*leaf) ? SIDE_Right : SIDE_Left;
        // A settle between NewFlip and EnqueueNewActor may have cleared the flag, as the leaf was
        // in neither list then.
        if (leaf->held)
            m_holding = true;
        const CFlip *ahead = nullptr; // the leaf that lifted there before
        if (side == SIDE_Left && m_leftCount > 0)
            ahead = m_leaves.front().get();
        else if (side == SIDE_Right && m_leftCount < m_leaves.size())
            ahead = m_leaves.back().get();
        // With a range of 1600 the leaf ahead must be more than 100 positions away, or the new one
        // stays queued for a later call; leaves that close could soon be merged. While a leaf is
        // held the gap is waived, since the held one may not move away.
        if (ahead && !m_holding && std::abs(ahead->position - leaf->position) <= m_range / 16)
            return; // not yet

        const auto place = side == SIDE_Left ? m_leaves.begin() : m_leaves.end();
        m_leaves.insert(place, std::move(m_queue.front()));
        m_queue.pop_front();
        // The count is also the index at which the right side begins, so it has to grow with an
        // insert at the front.
        if (side == SIDE_Left)
            ++m_leftCount;
    }
    // Outside the lock, since the GUI thread may want the mutex while this thread waits for it.
    // The pointer still holds, as moving the unique_ptr left the leaf itself in place.
    onGuiThread([this, leaf, side] { m_stage.NotifyFlipLifting(*leaf, side); });
    m_mustPaint = true;
}

bool CFlipAnimator::FrameAdvanced()
{
    const qint64 now = clock();
    // PaintEnd sets m_lastFrame to 0, so the first frame after a pause counts 20 ms. Counting the
    // pause itself would make the leaves jump.
    const qint64 elapsed = m_lastFrame == 0 ? FirstStep : now - m_lastFrame;
    m_lastFrame = now;

    Finished finished;
    bool moved = false;
    bool remain = false;
    {
        const QMutexLocker lock(&m_mutex);
        for (const auto &leaf : m_leaves) {
            if (leaf->held)
                continue;
            leaf->advance(elapsed, m_range);
            moved = true;
        }
        finished = settle();
        // Read after settle, so the frame that lands the last leaf returns false.
        remain = !m_leaves.empty();
    }
    report(std::move(finished));
    m_idleFrames = moved ? 0 : m_idleFrames + 1;
    m_mustPaint |= moved;
    return remain;
}

// The caller holds the mutex. Merging comes first, because landing looks at the two ends of the
// list and changeSides at the leaves next to the spine, and both rely on rising positions. The
// held flag comes last, from the leaves that remain: a held leaf moved to an edge lands like any
// other.
CFlipAnimator::Finished CFlipAnimator::settle()
{
    Finished finished;
    CheckForCrossedFlips(finished);
    DeleteLandedFlips(finished);
    changeSides();
    updateHolding();
    return finished;
}

void CFlipAnimator::updateHolding()
{
    const auto isHeld = [](const auto &leaf) { return leaf->held; };
    m_holding = std::any_of(m_leaves.begin(), m_leaves.end(), isHeld)
        || std::any_of(m_queue.begin(), m_queue.end(), isHeld);
}

// Leaves that have caught up with each other turn on as one.
void CFlipAnimator::CheckForCrossedFlips(Finished &finished)
{
    for (size_t i = 0; i + 1 < m_leaves.size(); ++i) {
        // Repeats for the same leaf, so three or more that have met become one in a single pass.
        while (i + 1 < m_leaves.size() && m_leaves[i + 1]->position <= m_leaves[i]->position) {
            CFlip &leaf = *m_leaves[i];
            CFlip &next = *m_leaves[i + 1];
            // Leaves that meet head-on go on to the side on which the first of them lies.
            if (leaf.direction != next.direction)
                leaf.direction = i < m_leftCount ? FD_ToLeft : FD_ToRight;
            // A held leaf has to stay under the mouse, so its position wins. Otherwise they meet
            // halfway: 100 and 90 give 95.
            if (!leaf.held)
                leaf.position = next.held ? next.position : (leaf.position + next.position) / 2;
            // Leaves with pages 1/2 and 3/4 become one with 1/4. The leaf given up then carries 3
            // and 2, whose listeners report removes.
            std::swap(leaf.back, next.back); // the two pages between them are seen no more
            leaf.held = leaf.held || next.held;
            leaf.duration = (leaf.duration + next.duration) / 2;
            // Two single leaves give 0 + 0 + 1 = 1 extra leaf. Sums above 8 are cut off, so the
            // number is no exact count for a thick stack.
            leaf.extraLeaves =
                std::min(leaf.extraLeaves + next.extraLeaves + 1, CFlip::MaxExtraLeaves);
            finished.merged.push_back(std::move(m_leaves[i + 1]));
            m_leaves.erase(m_leaves.begin() + ptrdiff_t(i) + 1);
            // If the leaf taken in was on the right, the count stays: the merged leaf keeps the
            // side of the first.
            if (i + 1 < m_leftCount)
                --m_leftCount;
        }
    }
    // One move of the mouse can carry a leaf from its side to the far edge. DeleteLandedFlips
    // looks for landed leaves on their own side, so the border is shifted here first. For a single
    // leaf dragged from the left to the right end the count goes from 1 to 0, and it lands in this
    // pass, not in a later one.
    if (m_leftCount > 0 && m_leaves[m_leftCount - 1]->position >= m_range - 1)
        --m_leftCount;
    else if (m_leftCount < m_leaves.size() && m_leaves[m_leftCount]->position <= 0)
        ++m_leftCount;
}

void CFlipAnimator::DeleteLandedFlips(Finished &finished)
{
    while (m_leftCount > 0 && m_leaves.front()->position <= 0) {
        finished.onLeft.push_back(std::move(m_leaves.front()));
        m_leaves.erase(m_leaves.begin());
        --m_leftCount;
    }
    while (m_leftCount < m_leaves.size() && m_leaves.back()->position >= m_range - 1) {
        finished.onRight.push_back(std::move(m_leaves.back()));
        m_leaves.pop_back();
    }
}

// Leaves whose corner has crossed the spine.
void CFlipAnimator::changeSides()
{
    // Works outwards from the spine. The new direction lets a held leaf, once dropped, go on to
    // the side it has reached.
    while (m_leftCount > 0 && isRight(*m_leaves[m_leftCount - 1]))
        m_leaves[--m_leftCount]->direction = FD_ToRight;
    while (m_leftCount < m_leaves.size() && !isRight(*m_leaves[m_leftCount]))
        m_leaves[m_leftCount++]->direction = FD_ToLeft;
}

void CFlipAnimator::report(Finished finished)
{
    const bool landed = !finished.onLeft.empty() || !finished.onRight.empty();
    if (!landed && finished.merged.empty())
        return;
    m_mustPaint = true;
    // The lambda borrows finished, so this thread has to wait until it has run. GetNumberFlips
    // locks the mutex on the GUI thread; if the caller still held it, both threads would wait for
    // good.
    onGuiThread([this, &finished, landed] {
        for (const auto &leaf : finished.merged) {
            m_stage.RemoveImageListener(leaf->front.agent);
            m_stage.RemoveImageListener(leaf->back.agent);
        }
        for (const auto &leaf : finished.onLeft)
            m_stage.NotifyFlipLanding(*leaf, SIDE_Left);
        for (const auto &leaf : finished.onRight)
            m_stage.NotifyFlipLanding(*leaf, SIDE_Right);
        finished = {}; // pages are let go on this thread
        if (landed && GetNumberFlips() > 0) // else the whole book is drawn at once
            m_stage.RedrawBase();
    });
}

void CFlipAnimator::PaintFrameChanged()
{
    // Cleared before the drawing, so a change noted meanwhile leads to another painted frame.
    if (std::exchange(m_mustPaint, false)) {
        std::vector<CPagewarp::Leaf> shown;
        const auto show = [&](const CFlip &leaf, CPageParameters &page, CPageParameters &hidden) {
            // Gives up the picture of the side turned away and asks for the visible one if it is
            // missing. A leaf that still has none is left out of this frame.
            hidden.picture = {};
            if (page.picture.page.isNull() && !page.size.isEmpty())
                onGuiThread([&] { m_stage.RefreshLeafPage(page); });
            if (!page.picture.page.isNull())
                shown.push_back({&page.picture, leaf.position, leaf.extraLeaves});
        };
        // Both sides are listed from the outer edge inwards, so a leaf comes after those further
        // out.
        for (size_t i = 0; i < m_leftCount; ++i)
            show(*m_leaves[i], m_leaves[i]->back, m_leaves[i]->front);
        for (size_t i = m_leaves.size(); i > m_leftCount; --i)
            show(*m_leaves[i - 1], m_leaves[i - 1]->front, m_leaves[i - 1]->back);
        m_renderer.DrawFrame(shown);
    }
    m_renderer.ShowFrame();
}

void CFlipAnimator::refreshPages()
{
    for (const auto &leaf : m_leaves) {
        // Pictures not made yet are left to PaintFrameChanged, which asks for them when they are
        // to be seen.
        for (CPageParameters *page : {&leaf->front, &leaf->back})
            m_mustPaint |= !page->picture.page.isNull() && m_stage.RefreshLeafPage(*page);
    }
}

bool CFlipAnimator::SuspendAnimation()
{
    if (!m_holding || m_mustPaint)
        return false;
    // With the pointer inside, sleep comes at the 301st idle frame; outside, at the first.
    return m_idleFrames > (pointerInside() ? FramesBeforeSleep : 0);
}

void CFlipAnimator::PaintEnd()
{
    m_lastFrame = 0;
    m_idleFrames = 0;
}

void CFlipAnimator::setStopped(bool stopped)
{
    m_renderer.setStopped(stopped);
}

void CFlipAnimator::removeActors()
{
    for (const auto &leaf : m_leaves) {
        m_stage.RemoveImageListener(leaf->front.agent);
        m_stage.RemoveImageListener(leaf->back.agent);
    }
    const QMutexLocker lock(&m_mutex);
    m_leaves.clear();
    m_queue.clear();
    m_leftCount = 0;
    m_holding = false;
    m_mustPaint = true;
    m_lastFrame = 0;
}

void CFlipAnimator::InteractiveListener(int command, int first, int second)
{
    switch (command) {
    case RefreshCommand:
        onGuiThread([this] { m_stage.RedrawBase(); });
        m_mustPaint = true;
        break;
    case MoveCommand:
        // Position 0 is the outer edge of the left page. With the spine at 500 and pages 400 wide,
        // x = 300 gives position 200.
        if (m_holding)
            MoveFlipsTo(first - (m_renderer.book().spineX - m_renderer.book().pageWidth));
        break;
    case DropCommand:
    case CloseCommand:
        DropFlip();
        break;
    case SplitCommand:
        SplitFlips(first);
        break;
    case CatchCommand:
        CatchFlip(first);
        break;
    case SeparateCommand:
        SeparateFlip(first == 0 ? FD_ToLeft : FD_ToRight, second);
        break;
    default:
        break;
    }
}

void CFlipAnimator::MoveFlipsTo(int position)
{
    Finished finished;
    {
        const QMutexLocker lock(&m_mutex);
        const auto held = std::find_if(m_leaves.begin(), m_leaves.end(),
                                       [](const auto &leaf) { return leaf->held; });
        if (held == m_leaves.end())
            return;
        (*held)->position = std::clamp(position, 0, m_range);
        (*held)->direction = size_t(held - m_leaves.begin()) < m_leftCount ? FD_ToLeft : FD_ToRight;
        // The direction above comes from the side before this move; changeSides turns it if the
        // move has crossed the spine.
        finished = settle();
    }
    m_mustPaint = true;
    m_idleFrames = 0;
    report(std::move(finished));
}

// Holds the leaf nearest to x on that side; leaves further out go on to that side's edge, all
// others to the other.
void CFlipAnimator::CatchFlip(int x)
{
    const QMutexLocker lock(&m_mutex);
    const bool onLeft = x < 0;
    CFlip *caught = nullptr;
    for (size_t i = 0; i < m_leaves.size(); ++i) {
        CFlip &leaf = *m_leaves[i];
        // For x = -100 and corners at -300, -150 and 50, the first two go left, the third goes
        // right, and the one at -150 is caught. On the left the last leaf beyond x is the nearest,
        // on the right the first. Directions change even when no leaf is caught.
        const bool isBeyond =
            onLeft ? i < m_leftCount && cornerX(leaf) < x : i >= m_leftCount && cornerX(leaf) > x;
        leaf.direction = isBeyond == onLeft ? FD_ToLeft : FD_ToRight;
        if (isBeyond && (onLeft || !caught))
            caught = &leaf;
    }
    if (!caught)
        return;
    caught->held = true;
    m_holding = true;
}

void CFlipAnimator::SplitFlips(int x)
{
    const QMutexLocker lock(&m_mutex);
    // With no leaf left of x, all go the same way: x = 50 with corners at 80 and 120 sends both
    // left, while an x left of the spine sends them right.
    const bool anyBefore = std::any_of(m_leaves.begin(), m_leaves.end(),
                                       [this, x](const auto &leaf) { return cornerX(*leaf) < x; });
    for (const auto &leaf : m_leaves) {
        const bool toLeft = anyBefore ? cornerX(*leaf) < x : x >= 0;
        leaf->direction = toLeft ? FD_ToLeft : FD_ToRight;
    }
}

void CFlipAnimator::DropFlip()
{
    const QMutexLocker lock(&m_mutex);
    if (!m_holding)
        return;
    // Applies to all leaves, moving or queued, so those that were not held change to the drop
    // duration too.
    const auto drop = [](const auto &leaf) {
        leaf->held = false;
        leaf->duration = DropDuration;
    };
    std::for_each(m_leaves.begin(), m_leaves.end(), drop);
    std::for_each(m_queue.begin(), m_queue.end(), drop);
    m_holding = false;
}

void CFlipAnimator::SeparateFlip(_EFlipDir direction, int duration)
{
    if (m_leaves.empty())
        return;
    auto held =
        std::find_if(m_leaves.begin(), m_leaves.end(), [](const auto &leaf) { return leaf->held; });
    // The list is not empty here, so there is a last leaf to take when none is held.
    if (held == m_leaves.end())
        --held;
    const size_t index = size_t(held - m_leaves.begin());
    onGuiThread([=, this] { separate(index, direction, normalDuration(duration)); });
}

void CFlipAnimator::separate(size_t index, _EFlipDir direction, int duration)
{
    CFlip &stack = *m_leaves[index];
    // A single leaf has nothing to give off and is let go itself.
    if (stack.extraLeaves == 0) {
        stack.held = false;
        stack.direction = direction;
        stack.duration = duration;
        m_holding = false;
        return;
    }

    // Three leaves with pages 1 to 6 have front 1 and back 6. The difference of 5 gives 5 / 2 - 1
    // = 1 extra leaf for the two that stay. Page numbers serve here because extraLeaves may have
    // been cut off.
    const int pages = stack.back.pageNo - stack.front.pageNo;
    const int onwards = pages > 0 ? 1 : -1; // books may run from right to left
    stack.extraLeaves = std::clamp(std::abs(pages) / 2 - 1, 0, CFlip::MaxExtraLeaves);
    auto leaf = std::make_unique<CFlip>();
    leaf->direction = direction;
    leaf->duration = duration;
    const bool toRight = direction == FD_ToRight;
    CPageParameters &outer = toRight ? stack.back : stack.front;
    CPageParameters &newOuter = toRight ? leaf->back : leaf->front;
    CPageParameters &newInner = toRight ? leaf->front : leaf->back;
    // From pages 1 to 6, a leaf to the right takes 6 and 5, and the stack's back becomes 4. A leaf
    // to the left takes 1 and 2, and the stack's front becomes 3.
    const int step = toRight ? -onwards : onwards;
    const int page = outer.pageNo;
    // outer refers into the stack, so its page has to move out before it is filled anew.
    newOuter = std::move(outer);
    m_stage.PreparePageParam(newInner, page + step, true);
    m_stage.PreparePageParam(outer, page + 2 * step, true);
    m_stage.AddImageListener(newInner);
    m_stage.AddImageListener(outer);
    // One position apart, as equal positions would be merged again by the next settle.
    leaf->position = stack.position + (toRight ? 1 : -1);

    const QMutexLocker lock(&m_mutex);
    m_leaves.insert(m_leaves.begin() + ptrdiff_t(toRight ? index + 1 : index), std::move(leaf));
    if (index < m_leftCount)
        ++m_leftCount;
    m_mustPaint = true;
}
