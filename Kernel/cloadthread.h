#pragma once

#include "Kernel/cxthread.h"
#include "Kernel/iloadagent.h"

#include <atomic>

class CLoadScheduler;

// Runs the slow part of page loads, one agent at a time. Belongs to the load scheduler, which hands
// over the agents and hears on the GUI thread when a load has ended.
class CLoadThread final : public CXThread, public ILoadThread
{
    Q_OBJECT
public:
    explicit CLoadThread(CLoadScheduler *scheduler);

    // GUI thread.
    void Load(ILoadAgent *agent); // only while it loads nothing
    ILoadAgent *agent() const { return m_agent; } // being loaded, or null
    void release() { m_agent = nullptr; } // its load has ended

    bool AnyRequestWaiting() const override { return true; }

protected:
    void run() override;

private:
    void LoadNow(ILoadAgent *agent);

    CLoadScheduler *m_scheduler;
    ILoadAgent *m_agent = nullptr; // for the GUI thread
    std::atomic<ILoadAgent *> m_handedOver = nullptr;
};
