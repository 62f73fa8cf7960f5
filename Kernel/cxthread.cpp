#include "Kernel/cxthread.h"

#include <QCoreApplication>
#include <QSemaphore>

#include <utility>

namespace
{

// Also ends the waiting when it is deleted unserved.
struct CallEvent final : QEvent {
    CallEvent(const std::function<void()> &call, QSemaphore &served)
        : QEvent(Type(SynchronousCallEvent))
        , call(call)
        , served(served)
    {
    }
    ~CallEvent() override { served.release(); }

    const std::function<void()> &call;
    QSemaphore &served;
};

} // namespace

void CXThread::PostThreadEvent(int message, long first, long second)
{
    Q_ASSERT(message >= FirstThreadMessage && message <= LastThreadMessage);
    const QMutexLocker lock(&m_messageMutex);
    m_messages.enqueue({message, first, second});
}

bool CXThread::PeekMessage(tagWMSG *message, bool remove)
{
    const QMutexLocker lock(&m_messageMutex);
    if (m_messages.isEmpty())
        return false;
    *message = remove ? m_messages.dequeue() : m_messages.head();
    return true;
}

void CXThread::WakeUp()
{
    const QMutexLocker lock(&m_waitMutex);
    m_isWoken = true;
    m_waitCondition.wakeAll();
}

bool CXThread::IsSuspended() const
{
    const QMutexLocker lock(&m_waitMutex);
    return m_isSuspended;
}

void CXThread::Wait()
{
    const QMutexLocker lock(&m_waitMutex);
    m_isSuspended = true;
    while (!m_isWoken && !isInterruptionRequested())
        m_waitCondition.wait(&m_waitMutex);
    m_isWoken = false;
    m_isSuspended = false;
}

void CXThread::Synchonize(const std::function<void()> &call, int priority)
{
    QSemaphore served;
    QCoreApplication::postEvent(this, new CallEvent(call, served), priority);
    served.acquire();
}

void CXThread::customEvent(QEvent *event)
{
    if (event->type() == QEvent::Type(SynchronousCallEvent))
        static_cast<CallEvent *>(event)->call();
}

void CXThread::Finish()
{
    requestInterruption();
    WakeUp();
    // A plain wait would hang when the worker waits for a step on the GUI thread.
    while (!wait(10))
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
