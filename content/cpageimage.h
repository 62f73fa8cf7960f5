#pragma once

#include "content/cflipimage.h"
#include "Kernel/iloadagent.h"

class CP;
class CPageWidget;

// A page's picture at book size, from which the book and its turning leaves are drawn, with
// the labels for page number and file name. Owned by its page agent.
class CPageImage : public CFlipImage
{
public:
    explicit CPageImage(CP *agent);

    CP *agent() const { return m_agent; }
    void CopyImage(); // takes over the page widget's drawing when it is newer

    _ELoadStatus state() const { return m_state; } // of the widget when it was last copied
    int copiedRefresh() const { return m_copiedRefresh; } // stamp of the last copy

    QImage fileNameLabel; // null when not shown
    QImage pageNoLabel;
    QImage pageNoLabel2; // for the second half of a centerfold

private:
    friend class CP;
    friend class CPageWidget;

    QSize neededSize() const; // of the page's content
    bool needsFullRedraw() const; // the paper or the layout has changed
    // Whether the widget has at least as much to show as this picture.
    bool isBehind(const CPageWidget &widget) const;

    CP *m_agent;
    int m_holds = 0;
    int m_refreshCount = 0;
    int m_copiedRefresh = 0;
    QSize m_drawnSize; // of the content when it was last laid out
    int m_pictureWidth = 0;
    QPoint m_drawnOrigin;
    _ELoadStatus m_state = LS_Unloaded;
    int m_progress = 0;
    bool m_backgroundDirty = false;
    int m_pageNumberChanges = 0;
    int m_fileNameChanges = 0;
};
