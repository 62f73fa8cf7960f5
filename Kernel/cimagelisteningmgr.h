#pragma once

#include <QList>

class IImageListener;
class ILoadAgent;

// Numbers the views that listen for page pictures. A page agent keeps its listeners as a mask in
// which bit n stands for slot n; slots from 32 on fit into no mask. GUI thread only.
class CImageListeningMgr
{
public:
    int RegisterListener(IImageListener *listener); // returns the slot
    void UnRegisterListener(int slot);

    // Both return whether the mask has changed.
    bool AddListener(int &mask, IImageListener *listener) const;
    bool RemoveListener(int &mask, IImageListener *listener) const;

    void Broadcast(int mask, ILoadAgent *page) const; // tells every listener in the mask

    // Lets the listeners work in turn until one has done something; false when none had.
    bool DoHighPriorityIdleProcessing() const;

private:
    struct Slot {
        IImageListener *listener;
        bool isFree;
    };
    QList<Slot> m_slots;
};
