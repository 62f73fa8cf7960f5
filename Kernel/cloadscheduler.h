#pragma once

#include "Kernel/cidlingserver.h"
#include "Kernel/iloadagent.h"

#include <QList>
#include <QMutex>

#include <functional>
#include <memory>
#include <vector>

class CLoadThread;

// Queues page agents and hands them to a few load threads in quiet moments. Pages that a view waits
// for have the whole machine until they are there, also between the parts of their load. When
// nothing waits, idle handlers may queue pages ahead of need, one at a time. GUI thread only. Does
// not own the agents.
class CLoadScheduler final : public CIdlingClient
{
public:
    explicit CLoadScheduler(CIdlingServer *server);
    ~CLoadScheduler() override; // ends the load threads when Destroy() has not

    void StartThreads();
    // Ends the load threads, after the loads that they may be busy with, and empties the queue.
    // Nothing is loaded afterwards. May be called again.
    void Destroy();

    void Enqueue(ILoadAgent *agent); // also an agent that is queued already
    // Both leave an agent alone that is not queued, or is being loaded: it then leaves the queue
    // by itself after its load.
    void Dequeue(ILoadAgent *agent);
    void DefinetlyDequeue(ILoadAgent *agent);
    qsizetype queuedCount() const { return m_queue.size(); }

    bool IsLoading() const;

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

    void LoadEnded(CLoadThread &thread, _ELoadStatus status); // called for the load thread
    bool isBeingLoaded(const ILoadAgent *agent) const;
    bool isAnyAwaited() const; // by a view, also one that is being loaded
    ILoadAgent *nextAgent() const; // to be loaded; null: none waits
    void Prune();
    void TakeOut(qsizetype index, bool definitely);
    void TakeOut(ILoadAgent *agent, bool definitely);
    IdleHandler ChooseOneIdleHandler();

    // Of a load thread that reports its end: loads that end together would keep turning leaves
    // waiting until all are drawn.
    QMutex m_reporting;
    std::vector<std::unique_ptr<CLoadThread>> m_threads;
    bool m_hasEnded = false;
    QList<ILoadAgent *> m_queue; // also those that are being loaded

    QList<HandlerRecord> m_idleHandlers;
    int m_nextHandlerId = 0;
    int m_handlerOffset = 0; // 0 to 255, makes the handlers take turns
};
