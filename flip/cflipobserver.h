#pragma once

#include "content/flipenums.h"
#include "flip/ccache.h"

class CCustomFlipview;
class CFlip;
class CPageWidget;

// Knows which pages the book view shows, lays their editing widgets over them, and re-seats them
// as leaves lift and land. Owned by its view. GUI thread only: the animator calls the two notices
// as steps on the GUI thread, holding no lock.
class CFlipObserver
{
public:
    CFlipObserver(CCustomFlipview &view, QList<QObject *> *cacheOwners);

    // Around every change of the shown spread: take it off the screen, show the present one.
    bool OnBeforeUnPresenting(_ECausedBy cause); // true when a page was shown
    void OnBeforePresenting(_ECausedBy cause, bool editable);

    // A leaf has begun to turn, or has come to rest and is about to be deleted. The side is where
    // it lifts from or has landed. Lifting also redraws the base under the leaves; for a landing
    // the animator asks for that itself.
    void NotifyFlipLifting(CFlip &leaf, _ESide side);
    void NotifyFlipLanding(CFlip &leaf, _ESide side);

    void ClearAllCache(); // gives back everything

    CPageWidget *leftWidget() const { return widgetOf(m_left.shown); }
    CPageWidget *rightWidget() const { return widgetOf(m_right.shown); }

    // Landed leaves hand their page images to the first.
    CCacheImage &flipCache() { return m_flipCache; }
    CCacheWidget &widgetCache() { return m_widgetCache; }
    QStringList CachePeek() const; // for the developer monitor

private:
    struct Side {
        CWidgetHold shown;
        CWidgetHold pending; // of a landed leaf, until the spread is shown
        CWidgetHold old; // off the screen since the last unpresenting
    };

    static CPageWidget *widgetOf(const CWidgetHold &hold);
    void takeOffScreen(Side &side, _ESide which, _ECausedBy cause);
    CP *SetupWidget(Side &side, _ESide which, bool editable);

    CCustomFlipview &m_view;
    CCacheImage m_flipCache;
    CCacheWidget m_widgetCache;
    Side m_left;
    Side m_right;
    _ESide m_landingSide = SIDE_Left;
};
