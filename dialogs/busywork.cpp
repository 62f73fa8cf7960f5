/*
 * Runs work on its own thread while a local event loop keeps the windows alive. The quit signal is
 * queued to this thread, so work that ends before exec() still ends the loop.
 */
#include "dialogs/busywork.h"

#include <QApplication>
#include <QThread>
#include <QTimer>

#include <memory>

void workBehindBusyCursor(const std::function<void()> &work, QEventLoop::ProcessEventsFlags events)
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const std::unique_ptr<QThread> thread(QThread::create(work));
    QEventLoop loop;
    QObject::connect(thread.get(), &QThread::finished, &loop, &QEventLoop::quit);
    thread->start();
    loop.exec(events);
    if (thread->isRunning())
        thread->requestInterruption(); // the program ends
    // Destroying a running QThread aborts the program, and the work may still use the caller's
    // variables.
    thread->wait();
    QApplication::restoreOverrideCursor();
}

void workBehindProgress(const std::function<void()> &work, const std::function<void()> &step,
                        const std::function<void()> &stop)
{
    const std::unique_ptr<QThread> thread(QThread::create(work));
    QEventLoop loop;
    QObject::connect(thread.get(), &QThread::finished, &loop, &QEventLoop::quit);
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, &loop, step);
    timer.start(50);
    // Shows the first state without waiting 50 ms.
    step();
    thread->start();
    loop.exec();
    if (thread->isRunning())
        stop();
    thread->wait();
}
