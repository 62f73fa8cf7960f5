#pragma once

#include "Kernel/events.h"

#include <QMutex>
#include <QQueue>
#include <QThread>
#include <QWaitCondition>

#include <functional>

// A message as the worker reads it.
struct tagWMSG {
    int message = 0;
    long first = 0;
    long second = 0;
};

// Base of the worker threads: a message queue of its own, sleep and wake-up, and steps that run on
// the GUI thread. Created, ended and deleted on the GUI thread; a subclass implements run(), which
// returns soon after isInterruptionRequested() has become true.
class CXThread : public QThread
{
    Q_OBJECT
public:
    using QThread::QThread;

    // Any thread. Messages lie between FirstThreadMessage and LastThreadMessage.
    void PostThreadEvent(int message, long first = 0, long second = 0);

    // Any thread. Ends the current Wait(), or the next one when the worker does not sleep yet, so
    // that no wake-up is ever lost.
    void WakeUp();
    bool IsSuspended() const; // sleeps in Wait()

    // GUI thread. Asks the worker to end and returns when it has, serving its Synchonize calls
    // meanwhile. Does nothing for a thread that does not run.
    void Finish();

protected:
    // Worker only. The oldest message; false when there is none.
    bool PeekMessage(tagWMSG *message, bool remove);

    // Worker only. Sleeps until WakeUp() or Finish(). Check after it what there is to do: an
    // earlier wake-up may end it at once.
    void Wait();

    // Worker only. Runs the call on the GUI thread and waits for its end. Hold no lock.
    void Synchonize(const std::function<void()> &call);

private:
    QMutex m_messageMutex; // guards m_messages
    QQueue<tagWMSG> m_messages;

    mutable QMutex m_waitMutex; // guards the two flags
    QWaitCondition m_waitCondition;
    bool m_isSuspended = false;
    bool m_isWoken = false;
};
