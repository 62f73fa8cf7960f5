#pragma once

#include "Kernel/cidlingserver.h"
#include "Kernel/iloadagent.h"

#include <QList>

#include <functional>
#include <memory>

class CLoadThread;

// Queues page agents and hands them to the load thread in quiet moments, pages that a view waits
// for first. When nothing is queued, idle handlers may queue pages ahead of need.
// GUI thread only. Does not own the agents.
class CLoadScheduler final : public CIdlingClient
{
public:
    explicit CLoadScheduler(CIdlingServer *server);
    ~CLoadScheduler() override; // ends the load thread when Destroy() has not

    void StartThread();
    // Ends the load thread, after the load that it may be busy with, and empties the queue.
    // Nothing is loaded afterwards. May be called again.
    void Destroy();

    void Enqueue(ILoadAgent *agent); // also an agent that is queued already
    // Both leave an agent alone that is not queued, or is being loaded: it then leaves the queue
    // by itself after its load.
    void Dequeue(ILoadAgent *agent);
    void DefinetlyDequeue(ILoadAgent *agent);
    qsizetype queuedCount() const { return m_queue.size(); }

    bool IsLoading() const { return m_isLoading; }

    // Called when nothing is queued; returns whether it has queued something. The id removes it.
    using IdleHandler = std::function<bool()>;
    int RegisterIdleHandler(IdleHandler handler);
    void UnRegisterIdleHandler(int id);
    void ActivateIdleLoad(int id, bool on); // an inactive handler is passed over

    void WakeUp() override;

private:
    friend class CLoadThread;

    struct HandlerRecord {
        int id;
        IdleHandler handler;
        bool isActive;
    };

    void LoadEnded(_ELoadStatus status); // called for the load thread
    void Prune();
    void TakeOut(qsizetype index, bool definitely);
    void TakeOut(ILoadAgent *agent, bool definitely);
    IdleHandler ChooseOneIdleHandler();

    std::unique_ptr<CLoadThread> m_thread; // null once ended
    QList<ILoadAgent *> m_queue;
    ILoadAgent *m_current = nullptr; // being loaded, or kept for the next part of its load
    bool m_isLoading = false;

    QList<HandlerRecord> m_idleHandlers;
    int m_nextHandlerId = 0;
    int m_handlerOffset = 0; // 0 to 255, makes the handlers take turns
};
