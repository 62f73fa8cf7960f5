#pragma once

#include <QObject>

#include <atomic>
#include <functional>
#include <memory>

class CAnimationThread;
class CCustomStageCtrl;

// Runs actors over a stage: drives the one animation thread that moves and paints them, carries
// commands to it, and brackets every animation with notices to the stage. Lives on the GUI thread;
// the protected operations run on the animation thread.
class CCustomAnimator : public QObject
{
    Q_OBJECT
public:
    CCustomAnimator();
    ~CCustomAnimator() override; // TerminateAnimatorThread comes first

    void SetStageCtrl(CCustomStageCtrl *stage) { m_stage = stage; } // borrowed

    void Run(); // returns when all actors have come to rest, and lets events through meanwhile
    void RunInteractive(); // starts the animation or goes on with it; returns at once

    // A command for the concrete animator, 0 to 100; others are ignored. Wakes the thread. What is
    // posted while nothing is under way never reaches the next animation.
    void PostInteractiveCommand(int command, int first = 0, int second = 0);

    bool isNavigating() const { return m_navigating; } // from the first lift to the last landing
    bool Suspended() const; // at rest, or a held leaf waits for the mouse
    void Resume(); // ends such a wait
    void TerminateAnimatorThread(); // before the stage closes; a later run starts a new thread

    void playFlipSound() { m_soundRequested = true; } // once, with the running animation

protected:
    friend class CAnimationThread;

    virtual bool NewActorsWaiting() const = 0; // any thread
    virtual void ActivateNewActorsIfAny() = 0;
    virtual bool FrameAdvanced() = 0; // false when no actor is left
    virtual void PaintFrameChanged() = 0; // returns when the frame has been shown
    virtual bool SuspendAnimation() = 0; // true: sleep until the mouse moves
    virtual void ResetFrameTime() = 0; // after any pause
    virtual void InteractiveListener(int command, int first, int second) = 0;
    virtual void StopWaiting() = 0; // GUI thread: the thread must end, whatever it waits for

    void onGuiThread(const std::function<void()> &step); // waits for its end; hold no lock
    bool isStopping() const;

private:
    void BeginNavigation(bool interactive);
    void EndNavigation();
    void start(bool interactive);
    bool endAnimation(); // false when new actors have arrived meanwhile

    CCustomStageCtrl *m_stage = nullptr;
    std::unique_ptr<CAnimationThread> m_thread;
    bool m_navigating = false;
    bool m_interactive = false;
    std::atomic<bool> m_soundRequested = false;
};
