/*
 * Runs page-turn animations on a thread of their own, while navigation begins and ends on the GUI
 * thread. start begins a navigation if none is on, creates the thread at need and wakes it. When
 * no frame and no new actor is left, the thread has the GUI thread end the navigation and then
 * sleeps. Commands reach it as numbered messages that it reads before each frame.
 */
#include "flip/ccustomanimator.h"

#include "flip/ccustomstagectrl.h"
#include "Kernel/cxthread.h"
#include "Kernel/files.h"
#include "platform/soundplayer.h"

#include <QCoreApplication>

namespace
{
constexpr int LastCommand = 100;
}

// Moves the actors and paints them, frame by frame; sleeps between animations.
class CAnimationThread final : public CXThread
{
public:
    explicit CAnimationThread(CCustomAnimator &animator)
        : m_animator(animator)
    {
    }

    using CXThread::Synchonize;

    void ProcessInteractiveCommands()
    {
        tagWMSG message;
        while (PeekMessage(&message, true))
            m_animator.InteractiveListener(message.message - FirstThreadMessage, int(message.first),
                                           int(message.second));
    }

    void discardCommands() // GUI thread, while this thread waits for it
    {
        tagWMSG message;
        while (PeekMessage(&message, true)) { }
    }

protected:
    void run() override
    {
        while (!isInterruptionRequested()) {
            if (m_animator.m_running)
                advance();
            else
                Wait();
        }
    }

private:
    void advance()
    {
        // New actors come first, so that commands read in this frame find them active.
        m_animator.ActivateNewActorsIfAny();
        ProcessInteractiveCommands();
        if (m_animator.SuspendAnimation()) {
            Wait();
            m_animator.PaintEnd();
        } else if (m_animator.FrameAdvanced()) {
            m_animator.PaintFrameChanged();
        } else if (!m_animator.NewActorsWaiting()) {
            m_animator.PaintEnd();
            Synchonize([this] { m_animator.EndInteractiveAnimation(); });
        }
    }

    CCustomAnimator &m_animator;
};

CCustomAnimator::CCustomAnimator() = default;

CCustomAnimator::~CCustomAnimator()
{
    // TerminateAnimatorThread must have run before, since the thread keeps a reference to this
    // object.
    Q_ASSERT(!m_thread);
}

void CCustomAnimator::Run()
{
    start(false);
    // EndInteractiveAnimation runs on this same thread, so a plain block would never see
    // m_navigating cleared. Other events are handled here too, and state may change before Run
    // returns.
    while (m_navigating)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

void CCustomAnimator::RunInteractive()
{
    start(true);
}

void CCustomAnimator::start(bool interactive)
{
    // A call in the middle of a navigation joins it and keeps the interactive setting it began
    // with.
    if (!m_navigating)
        BeginNavigation(interactive);
    if (!m_thread) {
        setStopped(false);
        m_thread = std::make_unique<CAnimationThread>(*this);
        m_thread->start();
    }
    // Set before the wake-up, or the thread could find it false and go back to sleep.
    m_running = true;
    m_thread->WakeUp();
}

void CCustomAnimator::BeginNavigation(bool interactive)
{
    m_navigating = true;
    m_stage->setInteractive(interactive);
    m_stage->OnBeforeNavigation();
}

void CCustomAnimator::EndNavigation()
{
    // Cleared before the stage is told, so that a start from OnAfterNavigation begins a navigation
    // of its own.
    m_navigating = false;
    m_stage->setInteractive(false);
    m_stage->OnAfterNavigation();
}

// Actors may have arrived since the thread found none: the animation then goes on.
void CCustomAnimator::EndInteractiveAnimation()
{
    if (NewActorsWaiting())
        return;
    // Commands left over would otherwise reach the next animation. m_running is cleared before
    // EndNavigation, so that a start made from there is not undone.
    m_thread->discardCommands();
    m_running = false;
    EndNavigation();
}

void CCustomAnimator::PostInteractiveCommand(int command, int first, int second)
{
    if (command < 0 || command > LastCommand || !m_navigating || !m_thread)
        return;
    // The offset is taken off again by ProcessInteractiveCommands: command 5 travels as
    // FirstThreadMessage + 5. The wake-up lets a suspended animation read it.
    m_thread->PostThreadEvent(FirstThreadMessage + command, first, second);
    m_thread->WakeUp();
}

bool CCustomAnimator::Suspended() const
{
    return !m_navigating || !m_thread || m_thread->IsSuspended();
}

void CCustomAnimator::Resume()
{
    if (m_thread)
        m_thread->WakeUp();
}

void CCustomAnimator::TerminateAnimatorThread()
{
    if (!m_thread)
        return;
    m_thread->requestInterruption(); // first: it may not go on to another frame
    setStopped(true);
    m_thread->Finish();
    m_thread.reset();
    m_running = false;
    // The actors go only after the thread has been finished. EndNavigation then clears
    // m_navigating, which lets a waiting Run return.
    removeActors();
    if (m_navigating) // in the middle of a turn
        EndNavigation();
}

void CCustomAnimator::onGuiThread(const std::function<void()> &step)
{
    // Needs a live thread, as m_thread is not tested here.
    m_thread->Synchonize(step);
}

bool CCustomAnimator::pointerInside() const
{
    return m_stage->pointerInside();
}

void CCustomAnimator::playFlipSound()
{
    // The player is made at the first sound and kept; if the file does not open, the leaf turns
    // silently.
    if (!m_flipSound)
        m_flipSound = SoundPlayer::create();
    if (m_flipSound->open(AppFolder() + "/System/FlipSnd.WAV"))
        m_flipSound->playFromStart();
}
