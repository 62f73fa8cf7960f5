#pragma once

#include "content/flipenums.h"
#include "flip/ccustomanimator.h"
#include "flip/cpageparameters.h"

#include <QMutex>

#include <deque>
#include <memory>
#include <optional>
#include <vector>

class CPagewarp;
class IFlipStage;

// A turning leaf, or several that turn as one. Its position is that of the free bottom corner:
// 0 flat on the left, the range (two page widths) flat on the right. Made and deleted on the GUI
// thread.
class CFlip
{
public:
    static constexpr int MaxExtraLeaves = 8;

    CPageParameters front; // seen while the corner is on the right
    CPageParameters back; // seen while it is on the left

    int position = 0;
    int extraLeaves = 0; // that turn with it
    _EFlipDir direction = FD_ToLeft;
    int duration = 1; // ms for the whole way, at least 1
    bool held = false; // follows the mouse, not the clock
};

// Turns the leaves of the book view. GUI thread, except for the overrides.
class CFlipAnimator final : public CCustomAnimator
{
    Q_OBJECT
public:
    enum Command {
        RefreshCommand = 1, // a page's picture changed: redraw the book under the leaves
        MoveCommand = 2, // held leaf to this x of the view
        DropCommand = 3,
        SplitCommand = 4, // leaves left of this x turn left, others right; x from the spine
        CatchCommand = 5, // hold the leaf at this x from the spine
        SeparateCommand = 6, // one leaf off the held stack: direction, duration
        CloseCommand = 7 // drop the held leaf: the book closes
    };
    static constexpr int DropDuration = 800; // ms for a leaf that the user lets go

    CFlipAnimator(IFlipStage &stage, CPagewarp &renderer);
    ~CFlipAnimator() override;

    void ReSize(); // after the renderer's ChangeSize, at rest

    // A leaf at the start of its way. Fill its pages and hand it back with EnqueueNewActor.
    // A duration below 1 stands for the view's default.
    std::unique_ptr<CFlip> NewFlip(bool held, _EFlipDir direction, int extraLeaves, int duration);
    void EnqueueNewActor(std::unique_ptr<CFlip> leaf);

    bool IsHoldingFlip() const { return m_holding; }
    int GetNumberFlips() const; // that move; not those still queued
    // Where all leaves travel to; nothing when they differ or there is none.
    std::optional<_EFlipDir> DetermineAllFlipDir() const;

    std::function<qint64()> clock; // microseconds, for tests

protected:
    bool NewActorsWaiting() const override;
    void ActivateNewActorsIfAny() override;
    bool FrameAdvanced() override;
    void PaintFrameChanged() override;
    bool SuspendAnimation() override;
    void ResetFrameTime() override { m_lastFrame = 0; }
    void InteractiveListener(int command, int first, int second) override;
    void StopWaiting() override;

private:
    friend class FlipAnimatorTest;
    using Leaves = std::vector<std::unique_ptr<CFlip>>;

    bool isRight(const CFlip &leaf) const; // its corner is right of the spine
    int cornerX(const CFlip &leaf) const; // from the spine
    void moveByTime(CFlip &leaf, qint64 elapsed) const;
    void CheckForCrossedFlips();
    void changeSides();
    void settle(); // merges, lands and re-sorts after leaves have moved
    void MoveFlipsTo(int position);
    void CatchFlip(int x);
    void SplitFlips(int x);
    void DropFlip();
    void SeparateFlip(_EFlipDir direction, int duration);
    void updateHolding();

    IFlipStage &m_stage;
    CPagewarp &m_renderer;
    int m_range = 2;

    mutable QMutex m_mutex; // guards the queue and the lists; leaves are changed under it
    std::deque<std::unique_ptr<CFlip>> m_queue; // nearest leaf first
    // By rising position: first those with their corner on the left, then those on the right.
    Leaves m_leaves;
    size_t m_leftCount = 0;
    std::atomic<bool> m_holding = false;

    // Animation thread only.
    qint64 m_lastFrame = 0; // 0: none yet
    int m_idleFrames = 0; // in which no leaf moved by itself
    bool m_mustPaint = true;
};
