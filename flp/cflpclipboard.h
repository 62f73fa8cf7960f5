#pragma once

#include "flp/citem.h"

#include <utility>

// The page editor's clipboard. The desktop's clipboard only says what kind of thing was copied
// last. GUI thread only.
class CFlpClipBoard
{
public:
    CItem *copiedItem() const { return m_copied.get(); }
    void setCopiedItem(std::unique_ptr<CItem> item)
    {
        m_copied = std::move(item);
        cut = false;
    }

    // Stands in for an item on the page that it was dragged from, while it is on the facing one.
    CItem *crossPageSelection() const { return m_crossPageSelection.get(); }
    void setCrossPageSelection(std::unique_ptr<CItem> item)
    {
        m_crossPageSelection = std::move(item);
    }

    bool cut = false; // the copied item was cut and is pasted once

private:
    std::unique_ptr<CItem> m_copied;
    std::unique_ptr<CItem> m_crossPageSelection;
};

inline CFlpClipBoard *g_pFlpClipBoard = nullptr; // made by main
