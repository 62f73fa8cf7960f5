#pragma once

#include "flp/citem.h"

#include <utility>

// Stands in the desktop's clipboard while a page item was copied last, not pages.
inline const QString FlpItemCopied = QStringLiteral("Copy Image");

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

    bool cut = false; // the copied item was cut and is pasted once

private:
    std::unique_ptr<CItem> m_copied;
};

inline CFlpClipBoard *g_pFlpClipBoard = nullptr; // made by main
