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

// A turning leaf, or several that turn as one. Made and deleted on the GUI thread.
class CFlip
{
public:
    static constexpr int MaxExtraLeaves = 8;

    CPageParameters front; // seen while the corner is on the right
    CPageParameters back; // seen while it is on the left

    int position = 0; // of the free corner: 0 flat on the left, two page widths flat on the right
    int extraLeaves = 0; // that turn with it
    _EFlipDir direction = FD_ToLeft;
    int duration = 1; // ms for the whole way, at least 1
    bool held = false; // follows the mouse, not the clock
    qint64 remainder = 0; // of a position, in microseconds times the range

    void advance(qint64 microseconds, int range); // as far as it turns in that time
};

// Turns the leaves of the book view: moves them with time or the mouse, merges those that catch up
// with each other, and has the renderer draw them. GUI thread, except for the overrides.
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

    CFlipAnimator(IFlipStage &stage, CPagewarp &renderer); // both borrowed

    void ReSize(); // after the renderer's ChangeSize, at rest

    // A leaf at the start of its way. Fill its pages and hand it back with EnqueueNewActor.
    // A duration below 1 stands for the view's default.
    std::unique_ptr<CFlip> NewFlip(bool held, _EFlipDir direction, int extraLeaves, int duration);
    void EnqueueNewActor(std::unique_ptr<CFlip> leaf);

    bool NewActorsWaiting() const override; // leaves that have not lifted yet
    void dropWaitingLeaves();

    bool IsHoldingFlip() const { return m_holding; }
    int GetNumberFlips() const; // that move; not those still queued
    bool isOnLeaf(const CP *page) const; // moving or queued
    // Where all leaves travel to; nothing when they differ or there is none.
    std::optional<_EFlipDir> DetermineAllFlipDir() const;

    // What the leaves move by. Asked once for each frame, on the animation thread.
    static qint64 nowMicroseconds();
    qint64 (*clock)() = nowMicroseconds; // tests set their own

protected:
    void ActivateNewActorsIfAny() override;
    bool FrameAdvanced() override;
    void PaintFrameChanged() override;
    bool SuspendAnimation() override;
    void PaintEnd() override;
    void InteractiveListener(int command, int first, int second) override;
    void setStopped(bool stopped) override;
    void removeActors() override;

private:
    using Leaves = std::vector<std::unique_ptr<CFlip>>;

    // Leaves that have left the animation.
    struct Finished {
        Leaves onLeft; // have landed there
        Leaves onRight;
        Leaves merged; // into a neighbour
    };

    int normalDuration(int duration) const;
    int cornerX(const CFlip &leaf) const; // from the spine
    bool isRight(const CFlip &leaf) const { return cornerX(leaf) > 0; }
    void CheckForCrossedFlips(Finished &finished);
    void DeleteLandedFlips(Finished &finished);
    void changeSides();
    Finished settle(); // after leaves have moved
    void updateHolding(); // locked
    void report(Finished finished); // holding no lock
    void MoveFlipsTo(int position);
    void CatchFlip(int x);
    void SplitFlips(int x);
    void DropFlip();
    void SeparateFlip(_EFlipDir direction, int duration);
    void separate(size_t index, _EFlipDir direction, int duration); // GUI thread
    void refreshPages(); // GUI thread, between two frames

    IFlipStage &m_stage;
    CPagewarp &m_renderer;
    int m_range = 2; // of positions

    // Guards the queue and the list of leaves. Leaves themselves change on the animation thread, or
    // while it waits for the GUI thread.
    mutable QMutex m_mutex;
    std::deque<std::unique_ptr<CFlip>> m_queue;
    Leaves m_leaves; // by rising position
    size_t m_leftCount = 0; // so many of them have their corner on the left
    std::atomic<bool> m_holding = false; // a leaf is held, or about to be

    qint64 m_lastFrame = 0; // microseconds; 0: none yet
    int m_idleFrames = 0; // in which no leaf moved by itself
    bool m_mustPaint = true;
};
