#pragma once

#include "Kernel/iqtinterface.h"

// How far a page is loaded.
enum _ELoadStatus {
    LS_Unloaded = 0, // also: the load failed
    LS_Loaded = 1,
    LS_Reserved = 2,
    LS_Partial = 3 // the load goes on in a further pass
};

// A load thread as the page sees it while it loads.
class ILoadThread : public IQtInterface
{
public:
    // Whether a partial load should give the thread back and return LS_Partial.
    virtual bool AnyRequestWaiting() const = 0;
};

// Something that the load scheduler brings through a load. ThreadedLoad and NotifyUnloadable
// run on the load thread, everything else on the GUI thread. Not owned by the scheduler.
class ILoadAgent
{
public:
    virtual ~ILoadAgent() = default;

    virtual void SynBeforeThreadedLoad() = 0;
    virtual void SynAfterThreadedLoad() = 0;
    virtual _ELoadStatus ThreadedLoad(ILoadThread *thread) = 0;
    virtual bool NoLongerNeedToLoad() = 0; // the scheduler then drops it
    virtual bool IsImageListening() = 0; // a view waits for it: it goes first
    virtual void NotifyQueued() = 0;
    virtual void NotifyDeQueued(bool definitely) = 0;
    virtual void NotifyUnloadable() = 0;
    virtual void NotifyLoadEnded(bool loaded, _ELoadStatus status) = 0;
    virtual QString Peek(int detail) = 0; // a line for the developer monitor
};
