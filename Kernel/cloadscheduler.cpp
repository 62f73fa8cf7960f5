#include "Kernel/cloadscheduler.h"

#include "Kernel/cloadthread.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr int MostThreads = 4;
}

CLoadScheduler::CLoadScheduler(CIdlingServer *server)
    : CIdlingClient(server)
{
    // Reading a photograph keeps one core busy; the others turn the leaves.
    const int threads = std::clamp(QThread::idealThreadCount() / 2, 2, MostThreads);
    for (int i = 0; i < threads; ++i)
        m_threads.push_back(std::make_unique<CLoadThread>(this));
}

CLoadScheduler::~CLoadScheduler()
{
    Destroy();
}

void CLoadScheduler::StartThreads()
{
    for (const auto &thread : m_threads)
        thread->start();
}

void CLoadScheduler::Destroy()
{
    if (std::exchange(m_hasEnded, true)) // also during the next lines, which let events through
        return;
    for (const auto &thread : m_threads)
        thread->requestInterruption(); // of all first: one may wait long
    for (const auto &thread : m_threads)
        thread->Finish();
    m_threads.clear();
    while (!m_queue.isEmpty())
        TakeOut(qsizetype(0), false);
}

bool CLoadScheduler::IsLoading() const
{
    return std::any_of(m_threads.begin(), m_threads.end(),
                       [](const auto &thread) { return thread->agent(); });
}

bool CLoadScheduler::isBeingLoaded(const ILoadAgent *agent) const
{
    return std::any_of(m_threads.begin(), m_threads.end(),
                       [agent](const auto &thread) { return thread->agent() == agent; });
}

bool CLoadScheduler::isAnyAwaited() const
{
    return std::any_of(m_queue.begin(), m_queue.end(),
                       [](auto *agent) { return agent->IsImageListening(); });
}

ILoadAgent *CLoadScheduler::nextAgent() const
{
    const bool anyAwaited = isAnyAwaited();
    const auto next = std::find_if(m_queue.begin(), m_queue.end(), [&](auto *agent) {
        return !isBeingLoaded(agent) && (!anyAwaited || agent->IsImageListening());
    });
    return next == m_queue.end() ? nullptr : *next;
}

void CLoadScheduler::Enqueue(ILoadAgent *agent)
{
    const auto isAwaited = [](ILoadAgent *queued) { return queued->IsImageListening(); };
    const auto place = isAwaited(agent)
        ? std::find_if_not(m_queue.cbegin(), m_queue.cend(), isAwaited)
        : m_queue.cend();
    m_queue.insert(place, agent);
    agent->NotifyQueued();
    if (m_hasEnded) // nobody will load it any more
        TakeOut(agent, false);
    else
        m_server->WakeupMainThread();
}

void CLoadScheduler::Dequeue(ILoadAgent *agent)
{
    if (!isBeingLoaded(agent))
        TakeOut(agent, false);
}

void CLoadScheduler::DefinetlyDequeue(ILoadAgent *agent)
{
    if (!isBeingLoaded(agent))
        TakeOut(agent, true);
}

void CLoadScheduler::TakeOut(ILoadAgent *agent, bool definitely)
{
    if (const qsizetype index = m_queue.indexOf(agent); index >= 0)
        TakeOut(index, definitely);
}

void CLoadScheduler::TakeOut(qsizetype index, bool definitely)
{
    m_queue.takeAt(index)->NotifyDeQueued(definitely); // last: this may delete the agent
}

// Drops what nobody needs, from the tail. When nothing that waits is needed, the front agent stays
// and is loaded: this is how pages that are fetched ahead of need get their load.
void CLoadScheduler::Prune()
{
    const auto isNeeded = [this](ILoadAgent *agent) {
        return !isBeingLoaded(agent) && !agent->NoLongerNeedToLoad();
    };
    const bool anyNeeded = std::any_of(m_queue.begin(), m_queue.end(), isNeeded);
    const ILoadAgent *const ahead = anyNeeded ? nullptr : nextAgent();
    for (qsizetype i = m_queue.size() - 1; i >= 0; i = std::min(i, m_queue.size()) - 1) {
        ILoadAgent *const agent = m_queue.at(i);
        if (agent != ahead && !isBeingLoaded(agent) && agent->NoLongerNeedToLoad())
            TakeOut(i, false);
    }
}

void CLoadScheduler::WakeUp()
{
    if (m_hasEnded)
        return;
    Prune();
    for (const auto &thread : m_threads) {
        if (thread->agent())
            continue;
        if (ILoadAgent *const agent = nextAgent()) {
            thread->Load(agent);
            continue;
        }
        if (isAnyAwaited())
            return;
        // One page ahead of need, the next in another quiet moment: preparing it takes time, too.
        const IdleHandler handler = ChooseOneIdleHandler();
        if (!handler || !handler())
            return;
        if (ILoadAgent *const agent = nextAgent())
            thread->Load(agent);
        m_server->WakeupMainThread();
        return;
    }
}

void CLoadScheduler::LoadEnded(CLoadThread &thread, _ELoadStatus status)
{
    ILoadAgent *const agent = thread.agent();
    agent->SynAfterThreadedLoad();
    agent->NotifyLoadEnded(status != LS_Unloaded, status);
    thread.release();
    if (status != LS_Partial)
        TakeOut(agent, false);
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
