#include "Kernel/capplication.h"

#include "Kernel/capp.h"
#include "Kernel/cloadscheduler.h"
#include "Kernel/events.h"

#include <QTimerEvent>

#include <utility>

QString g_sCaption;

namespace
{
constexpr int TickInterval = 100; // ms
}

CApplication::CApplication(int &argc, char **argv)
    : QApplication(argc, argv)
    , m_kernel(std::make_unique<CApp>(this))
{
    m_app = m_kernel.get();
    m_app->StartLoadScheduler();
    m_tick.start(TickInterval, Qt::PreciseTimer, this);
}

CApplication::~CApplication()
{
    m_app->EndLoadScheduler(); // while the kernel object can still be reached
    m_kernel.reset();
    m_app = nullptr;
}

void CApplication::SetOnIdle(std::function<void()> handler)
{
    m_onIdle = std::move(handler);
}

void CApplication::idleSoon()
{
    if (m_tick.isActive())
        m_quiet.start(0, this);
}

bool CApplication::notify(QObject *receiver, QEvent *event)
{
    const bool isMainWidgetClosing = event->type() == QEvent::Close && receiver == s_mainWidget;
    const bool result = QApplication::notify(receiver, event);
    if (isMainWidgetClosing && event->isAccepted())
        exit(0);
    return result;
}

void CApplication::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_tick.timerId()) {
        m_quiet.start(0, this);
    } else if (event->timerId() == m_quiet.timerId()) {
        m_quiet.stop();
        if (m_onIdle)
            m_onIdle();
    } else {
        QApplication::timerEvent(event);
    }
}

void CApplication::customEvent(QEvent *event)
{
    switch (int(event->type())) {
    case StartTickEvent:
        m_tick.start(TickInterval, Qt::PreciseTimer, this);
        if (m_app->loadScheduler()->queuedCount() > 0)
            idleSoon();
        break;
    case StopTickEvent:
        m_tick.stop();
        m_quiet.stop();
        break;
    }
}
