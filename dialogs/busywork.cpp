#include "dialogs/busywork.h"

#include <QApplication>
#include <QEventLoop>
#include <QThread>

#include <memory>

void workBehindBusyCursor(const std::function<void()> &work)
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const std::unique_ptr<QThread> thread(QThread::create(work));
    QEventLoop loop;
    QObject::connect(thread.get(), &QThread::finished, &loop, &QEventLoop::quit);
    thread->start();
    loop.exec(QEventLoop::ExcludeUserInputEvents);
    thread->wait();
    QApplication::restoreOverrideCursor();
}
