#include "viewer/files/slowwork.h"

#include <QCoreApplication>

void TSlowWork::start(const std::function<void()> &work, const std::function<void()> &done)
{
    while (m_thread) // its end lets events through, which may start another one
        stop();
    m_thread.reset(QThread::create(work));
    QThread *const thread = m_thread.get();
    QObject::connect(thread, &QThread::finished, thread, [this, thread, done] {
        if (m_thread.get() != thread) // stopped meanwhile
            return;
        m_thread.release()->deleteLater();
        done();
    });
    thread->start();
}

void TSlowWork::stop()
{
    const std::unique_ptr<QThread> thread = std::move(m_thread);
    if (!thread)
        return;
    thread->requestInterruption();
    while (!thread->wait(10))
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
