#include "Kernel/cloadthread.h"

#include "Kernel/cloadscheduler.h"
#include "Kernel/iloadagent.h"
#include "platform/priority.h"

CLoadThread::CLoadThread(CLoadScheduler *scheduler)
    : m_scheduler(scheduler)
{
}

void CLoadThread::Load(ILoadAgent *agent)
{
    m_agent = agent;
    agent->SynBeforeThreadedLoad();
    m_handedOver = agent;
    WakeUp();
}

void CLoadThread::run()
{
    runInBackground();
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
    const _ELoadStatus status = agent->ThreadedLoad(this);
    if (status == LS_Unloaded)
        agent->NotifyUnloadable();
    const QMutexLocker turn(&m_scheduler->m_reporting); // the GUI thread never takes it
    // The agent may be gone after this.
    Synchonize([this, status] { m_scheduler->LoadEnded(*this, status); });
}
