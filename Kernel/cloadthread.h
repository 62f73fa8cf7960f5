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

    void Load(ILoadAgent *agent); // GUI thread, only while nothing is being loaded

    bool AnyRequestWaiting() const override { return true; }

protected:
    void run() override;

private:
    void LoadNow(ILoadAgent *agent);

    CLoadScheduler *m_scheduler;
    std::atomic<ILoadAgent *> m_handedOver = nullptr;
};
