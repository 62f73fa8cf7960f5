#pragma once

#include <QObject>

#include <atomic>
#include <functional>
#include <memory>

class CAnimationThread;
class CCustomStageCtrl;
class SoundPlayer;

// Runs actors over a stage: drives the one animation thread that moves and paints them, carries
// commands to it, and brackets every animation with notices to the stage. Lives on the GUI thread;
// the protected operations run on the animation thread, but where said.
class CCustomAnimator : public QObject
{
    Q_OBJECT
public:
    CCustomAnimator();
    ~CCustomAnimator() override; // call TerminateAnimatorThread before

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

    void playFlipSound(); // returns at once

protected:
    friend class CAnimationThread;

    virtual bool NewActorsWaiting() const = 0; // any thread
    virtual void ActivateNewActorsIfAny() = 0;
    virtual bool FrameAdvanced() = 0; // false when no actor is left
    virtual void PaintFrameChanged() = 0; // returns when the frame has been shown
    virtual bool SuspendAnimation() = 0; // true: sleep until the mouse moves
    virtual void PaintEnd() = 0; // forget when the last frame was: a pause follows
    virtual void InteractiveListener(int command, int first, int second) = 0;
    virtual void setStopped(bool stopped) = 0; // GUI thread: wait for no frame any more
    virtual void removeActors() = 0; // GUI thread, without an animation thread

    void onGuiThread(const std::function<void()> &step); // and waits for its end; hold no lock
    bool pointerInside() const; // the stage; any thread

private:
    void start(bool interactive);
    void BeginNavigation(bool interactive);
    void EndNavigation();
    void EndInteractiveAnimation();

    CCustomStageCtrl *m_stage = nullptr;
    std::unique_ptr<CAnimationThread> m_thread;
    std::unique_ptr<SoundPlayer> m_flipSound; // null before the first one
    bool m_navigating = false;
    std::atomic<bool> m_running = false; // the thread has actors to move
};
