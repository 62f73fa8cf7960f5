#include "Kernel/cxthread.h"

#include <QCoreApplication>

#include <utility>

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

void CXThread::Synchonize(const std::function<void()> &call)
{
    QMetaObject::invokeMethod(this, call, Qt::BlockingQueuedConnection);
}

void CXThread::Finish()
{
    requestInterruption();
    WakeUp();
    // A plain wait would hang when the worker waits for a step on the GUI thread.
    while (!wait(10))
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
