#pragma once

#include "content/cflipimage.h"
#include "content/cgeometry.h"
#include "content/flipenums.h"

#include <QMutex>
#include <QObject>
#include <QRegion>
#include <QWaitCondition>

#include <array>
#include <functional>
#include <memory>
#include <vector>

class CFlipForm;
class IFlipStage;
class QPaintEvent;
class QWidget;
struct CPageParameters;

// The book view's software renderer. Draws the resting book into the book picture and the turning
// leaves into frames over a saved copy of it, and paints both. All pictures are as wide as the view
// and have a band of rows above it, for leaves that rise higher than the view.
//
// GUI thread, except for the operations of the animation thread. Sizes change only at rest.
class CPagewarp final : public QObject
{
    Q_OBJECT
public:
    CPagewarp(QWidget *view, const IFlipStage &stage); // both borrowed
    ~CPagewarp() override;

    // The view's new size, and where the book lies in it. The band is at least minBand high.
    void ChangeSize(QSize view, const CGeometry &book, int minBand);
    // Kind 2: the picture file, stretched or tiled; else a colour. Read when next drawn.
    void SetBookBackground(const QString &file, int kindOrColour, bool tiled);

    // The resting book, in this order: Clear, the stacked edges, DrawBookPage. Positions are the
    // view's.
    void Clear();
    void DrawLeftCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                               int innerX, int outerX, int top, int bottom);
    void DrawRightCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                                int innerX, int outerX, int top, int bottom);
    void DrawOverlay(int leaves, float step, int overhang, int innerX, int outerX, int top,
                     int bottom, _ESide side, bool curved);
    static int CalcCurveAmt(int leaf, bool curved, int leaves, float step);
    void DrawBookPage(const CPageParameters &left, const CPageParameters &right);

    // Makes the book picture the base of the next frames. Only at rest or in a step of the
    // animation thread on the GUI thread.
    void SwapBackBuffer();

    // Paints the view: the book at rest, the last frame while leaves turn. Only in its paintEvent.
    void OnDraw(QPaintEvent *event);

    void EnableFlipCanvas(); // before a navigation: also shows what rises above the view
    void RestoreCanvas(); // after it: the view shows the book picture again
    void DisableFlipCanvas();

    // Runs on the GUI thread when a frame has been shown, before the next one begins.
    std::function<void()> onFrameShown;

    // What of the book picture is on the screen at rest: without the band.
    QImage bookPicture() const;

    // The rest belongs to the animation thread.

    struct Leaf {
        const QImage *picture; // of the visible page
        int position; // 0 to range()
        int extraLeaves;
    };
    int range() const { return 2 * m_pageWidth; }
    int spineX() const { return m_spineX; }
    QPoint FlipTipPosition(int position) const; // a leaf's free bottom corner

    void DrawFrame(const std::vector<Leaf> &leaves); // the lowest first
    void ShowFrame(); // waits until it is on the screen and the next one is due
    void StopWaiting(bool stop); // any thread: ShowFrame returns at once
};
