#pragma once

#include "content/cflipimage.h"
#include "content/flipenums.h"
#include "flip/pagecurl.h"

#include <QMutex>
#include <QObject>
#include <QPointer>
#include <QRegion>
#include <QTimer>
#include <QWaitCondition>

#include <array>
#include <functional>
#include <vector>

class CFlipForm;
class CGeometry;
class IFlipStage;
class QPaintEvent;
struct CPageParameters;

// The book view's software renderer. Draws the resting book into the book picture and the turning
// leaves into frames over a copy of it, and paints both. All these pictures are as wide as
// the view and have a band of rows above it, for leaves that rise higher than the view.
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
    // Kind 2: the picture file, stretched or tiled; else a colour. Rendered when next drawn.
    void SetBookBackground(const QString &file, int kindOrColour, bool tiled);

    // The resting book, in this order: Clear, the edges beside the pages, DrawBookPage. Positions
    // are the view's. What is drawn on the other side of the spine does not count.
    void Clear(_ESide part = SIDE_Both);
    void DrawLeftCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                               int innerX, int outerX, int top, int bottom);
    void DrawRightCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                                int innerX, int outerX, int top, int bottom);
    void DrawOverlay(int leaves, float step, int overhang, int innerX, int outerX, int bottom,
                     _ESide side);
    void DrawBookPage(const CPageParameters &left, const CPageParameters &right);

    // The book picture was drawn anew: the next frames take it as their base. While leaves turn it
    // may only be drawn in a step of the animation thread on the GUI thread.
    void SwapBackBuffer();

    // Paints the view: the book at rest, the last frame while leaves turn. For its paintEvent.
    void OnDraw(const QPaintEvent *event);

    // Around a navigation. From the first to the second the view shows frames, and so does a
    // canvas above it; after the second the book picture again.
    void EnableFlipCanvas();
    void RestoreCanvas();
    void DisableFlipCanvas();

    // Runs when a frame is on the screen, before the next one begins.
    std::function<void()> onFrameShown;

    std::function<void()> onCanvasPressed; // the mouse, above the view while leaves turn

    QImage bookPicture() const; // at rest, without the band; a copy

    // All that follows is for the animation thread.

    struct Leaf {
        const LeafPicture *picture; // of the page that is seen
        int position; // 0 to range
        int extraLeaves; // that turn under it
    };
    const CurlBook &book() const { return m_book; } // GUI thread, too
    int density() const { return m_density; }

    void DrawFrame(const std::vector<Leaf> &leaves); // the lowest first
    // Returns when the frame is on the screen and the next one is due. Without a new frame it only
    // keeps the time.
    void ShowFrame();
    void setStopped(bool stopped); // any thread: ShowFrame then returns at once

protected:
    void customEvent(QEvent *event) override;

private:
    struct Frame {
        QImage image;
        QRegion drawn; // where it differs from its base, in dots
        QRegion stale; // where its base has changed since it was drawn, in dots
    };

    int canvasTop() const;
    void showOnCanvas();
    void renderBackground();
    void sizeFrames();
    void DrawPageOutline(int outerX, bool centerfold);
    void DrawContent(const CPageParameters &page, int x, int outerX);
    void DrawFlip(Frame &frame, const Leaf &leaf, const LeafShape &shape, const LeafShape *above);
    void DrawThickness(Frame &frame, const LeafShape &shape, int extraLeaves);

    QWidget *m_view;
    const IFlipStage &m_stage;
    QPointer<CFlipForm> m_canvas; // the window may delete it first
    QImage m_strip; // of the window above the view, while the canvas is open
    CurlBook m_book; // in rows of the tall pictures
    CurlBook m_curl; // the same in dots: leaves are drawn in them
    int m_density = 1; // dots for each pixel
    int m_band = 0;
    QSize m_size; // of the tall pictures

    QString m_backgroundFile;
    int m_backgroundKind = 0xFFFFFF;
    bool m_backgroundTiled = false;
    bool m_backgroundReady = false;
    CFlipImage m_background;
    CFlipImage m_bookPicture; // at rest, or under the leaves
    QRect m_drawnPart; // of the book picture, since the frames took it as their base
    std::array<Frame, 2> m_frames;
    QTimer m_getReady; // gets the memory for a turn before the click: that takes long
    bool m_showsFrames = false;
    size_t m_shown = 0; // the frame that the view paints
    bool m_frameDrawn = false; // the back frame waits to be shown

    QMutex m_frameMutex; // guards the hand-over of frames
    QWaitCondition m_frameCondition;
    size_t m_front = 0; // the frame finished last
    QRect m_changed; // of the front frame, still to be painted; in dots
    bool m_isShown = true;
    bool m_isStopped = false;
    qint64 m_refreshInterval = 16'666'667; // ns
    qint64 m_nextFrame = 0; // when it is due
};
