#include "Kernel/cloadthread.h"

#include "Kernel/cloadscheduler.h"
#include "Kernel/iloadagent.h"

#include <QCoreApplication>

CLoadThread::CLoadThread(CLoadScheduler *scheduler)
    : m_scheduler(scheduler)
{
}

void CLoadThread::Load(ILoadAgent *agent)
{
    m_handedOver = agent;
    WakeUp();
}

void CLoadThread::run()
{
    for (;;) {
        Wait();
        const bool isEnding = isInterruptionRequested(); // before the agent: none comes after it
        if (ILoadAgent *agent = m_handedOver.exchange(nullptr))
            LoadNow(agent);
        else if (isEnding)
            return;
    }
}

void CLoadThread::LoadNow(ILoadAgent *agent)
{
    Synchonize([agent] { agent->SynBeforeThreadedLoad(); });
    QCoreApplication::postEvent(qApp, new CMsgEvent(StopTickEvent));
    const _ELoadStatus status = agent->ThreadedLoad(this);
    QCoreApplication::postEvent(qApp, new CMsgEvent(StartTickEvent));
    if (status == LS_Unloaded)
        agent->NotifyUnloadable();
    // The agent may be gone after this.
    Synchonize([this, status] { m_scheduler->LoadEnded(status); });
}
