#pragma once

class ILoadAgent;

// What the developer monitor offers to the load scheduler.
class IAppMonitor
{
public:
    virtual ~IAppMonitor() = default;

    virtual void UpdatePreemptionCount(int count) = 0;
    virtual void LoadEnded_BeforeDequeue(ILoadAgent *agent) = 0;
    virtual void LoadEnded_AfterDequeue() = 0;
    virtual void QueueUpdated(int count) = 0;
    virtual int LoadDelay() = 0; // milliseconds
};
