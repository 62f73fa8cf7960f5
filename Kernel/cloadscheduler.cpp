#include "Kernel/cloadscheduler.h"

#include "Kernel/cloadthread.h"

#include <algorithm>
#include <utility>

CLoadScheduler::CLoadScheduler(CIdlingServer *server)
    : CIdlingClient(server)
    , m_thread(std::make_unique<CLoadThread>(this))
{
}

CLoadScheduler::~CLoadScheduler()
{
    Destroy();
}

void CLoadScheduler::StartThread()
{
    if (m_thread)
        m_thread->start();
}

void CLoadScheduler::Destroy()
{
    // Taken out of the member first: events are served while the thread ends.
    if (const std::unique_ptr<CLoadThread> thread = std::move(m_thread))
        thread->Finish();
    m_isLoading = false;
    m_current = nullptr;
    while (!m_queue.isEmpty())
        TakeOut(qsizetype(0), false);
}

void CLoadScheduler::Enqueue(ILoadAgent *agent)
{
    const auto isAwaited = [](ILoadAgent *queued) { return queued->IsImageListening(); };
    const auto place = isAwaited(agent)
        ? std::find_if_not(m_queue.cbegin(), m_queue.cend(), isAwaited)
        : m_queue.cend();
    m_queue.insert(place, agent);
    agent->NotifyQueued();
    if (!m_thread) // nobody will load it any more
        TakeOut(agent, false);
}

void CLoadScheduler::Dequeue(ILoadAgent *agent)
{
    if (!m_isLoading || agent != m_current)
        TakeOut(agent, false);
}

void CLoadScheduler::DefinetlyDequeue(ILoadAgent *agent)
{
    if (!m_isLoading || agent != m_current)
        TakeOut(agent, true);
}

void CLoadScheduler::TakeOut(ILoadAgent *agent, bool definitely)
{
    if (const qsizetype index = m_queue.indexOf(agent); index >= 0)
        TakeOut(index, definitely);
}

void CLoadScheduler::TakeOut(qsizetype index, bool definitely)
{
    ILoadAgent *const agent = m_queue.takeAt(index);
    if (agent == m_current)
        m_current = nullptr;
    agent->NotifyDeQueued(definitely); // last: this may delete the agent
}

// Drops what nobody needs, from the tail. When nothing queued is needed, the front agent stays and
// is loaded: this is how pages that are fetched ahead of need get their load.
void CLoadScheduler::Prune()
{
    bool anyNeeded = false;
    for (qsizetype i = m_queue.size() - 1; i >= 0; i = std::min(i, m_queue.size()) - 1) {
        if (m_queue.size() == 1 && !anyNeeded)
            return;
        if (m_queue.at(i)->NoLongerNeedToLoad())
            TakeOut(i, false);
        else
            anyNeeded = true;
    }
}

void CLoadScheduler::WakeUp()
{
    if (m_isLoading || !m_thread)
        return;
    Prune();
    if (!m_current && !m_queue.isEmpty())
        m_current = m_queue.first();
    if (m_current) {
        m_isLoading = true;
        m_thread->Load(m_current);
        return;
    }
    if (const IdleHandler handler = ChooseOneIdleHandler(); handler && handler())
        m_server->WakeupMainThread();
}

void CLoadScheduler::LoadEnded(_ELoadStatus status)
{
    m_current->SynAfterThreadedLoad();
    m_current->NotifyLoadEnded(status != LS_Unloaded, status);
    m_isLoading = false;
    if (status != LS_Partial)
        TakeOut(std::exchange(m_current, nullptr), false);
    if (!m_queue.isEmpty())
        m_server->WakeupMainThread();
}

int CLoadScheduler::RegisterIdleHandler(IdleHandler handler)
{
    m_idleHandlers.append({m_nextHandlerId, std::move(handler), true});
    return m_nextHandlerId++;
}

void CLoadScheduler::UnRegisterIdleHandler(int id)
{
    m_idleHandlers.removeIf([id](const HandlerRecord &record) { return record.id == id; });
}

void CLoadScheduler::ActivateIdleLoad(int id, bool on)
{
    for (HandlerRecord &record : m_idleHandlers) {
        if (record.id == id)
            record.isActive = on;
    }
}

CLoadScheduler::IdleHandler CLoadScheduler::ChooseOneIdleHandler()
{
    m_handlerOffset = (m_handlerOffset + 1) % 256;
    const qsizetype count = m_idleHandlers.size();
    for (qsizetype i = 0; i < count; ++i) {
        const HandlerRecord &record = m_idleHandlers.at((i + m_handlerOffset) % count);
        if (record.isActive)
            return record.handler;
    }
    return {};
}
