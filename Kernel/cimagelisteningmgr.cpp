#include "Kernel/cimagelisteningmgr.h"

#include "Kernel/iimagelistener.h"

#include <algorithm>

namespace
{

constexpr int MaskBits = 32;

int bitOf(IImageListener *listener)
{
    const int slot = listener->ImageListenerHandle();
    return slot >= 0 && slot < MaskBits ? int(1u << slot) : 0;
}

} // namespace

int CImageListeningMgr::RegisterListener(IImageListener *listener)
{
    const Slot fresh {listener, listener == nullptr};
    // A listener that comes back gets another slot than before: pages may still hold its old bit.
    const auto reusable =
        std::find_if(m_slots.begin(), m_slots.end(), [listener](const Slot &slot) {
            return slot.isFree && slot.listener != listener;
        });
    if (reusable == m_slots.end()) {
        m_slots.append(fresh);
        return int(m_slots.size()) - 1;
    }
    *reusable = fresh;
    return int(reusable - m_slots.begin());
}

void CImageListeningMgr::UnRegisterListener(int slot)
{
    if (slot >= 0 && slot < m_slots.size())
        m_slots[slot].isFree = true;
}

bool CImageListeningMgr::AddListener(int &mask, IImageListener *listener) const
{
    const int before = std::exchange(mask, mask | bitOf(listener));
    return mask != before;
}

bool CImageListeningMgr::RemoveListener(int &mask, IImageListener *listener) const
{
    const int before = std::exchange(mask, mask & ~bitOf(listener));
    return mask != before;
}

void CImageListeningMgr::Broadcast(int mask, ILoadAgent *page) const
{
    // The size is asked for each time: a listener may register or free slots meanwhile.
    for (int slot = 0; slot < MaskBits && slot < m_slots.size(); ++slot) {
        if ((unsigned(mask) >> slot & 1u) && !m_slots.at(slot).isFree)
            m_slots.at(slot).listener->OnImageChange(page);
    }
}

bool CImageListeningMgr::DoHighPriorityIdleProcessing() const
{
    for (int slot = 0; slot < m_slots.size(); ++slot) {
        if (!m_slots.at(slot).isFree && m_slots.at(slot).listener->DoHighPriorityIdleProcessing())
            return true;
    }
    return false;
}
