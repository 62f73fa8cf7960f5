#pragma once

#include "flip/bookspread.h"
#include "flip/ccache.h"

class CCustomFlipview;

// Loads the pages around the open spread in quiet moments, so that the next turn finds them
// ready. Owned by its view. GUI thread only.
class CPrestreamer
{
public:
    CPrestreamer(CCustomFlipview &view, QList<QObject *> *cacheOwners);
    ~CPrestreamer();
    Q_DISABLE_COPY_MOVE(CPrestreamer)

    bool Enabled() const;
    void ActivateIdleLoad(bool on); // also plans anew, from the spread shown then
    void ClearAllCache();

    CCacheBoth &primaryCache() { return m_primaryCache; }
    CCacheImage &secondaryCache() { return m_secondaryCache; }

private:
    bool IdleHandler(); // one step; false when there was nothing to do
    bool primaryStep();
    bool secondaryStep();
    CP *pageAt(int step) const;

    CCustomFlipview &m_view;
    CCacheBoth m_primaryCache; // the nearest pages, ready to be shown
    CCacheImage m_secondaryCache; // the next ones, ready to be turned over
    int m_handlerId;
    bool m_planned = false;
    int m_primaryCursor = 1;
    int m_secondaryCursor = 1;
    BookSpread m_spread; // that the plan was made for
};
