/*
 * Keeps one picture of the resting book and two frames for turning leaves, and paints either the
 * book or the shown frame into the view. Clear, the cover and stack drawing and DrawBookPage build
 * the book picture in that order; SwapBackBuffer then marks the redrawn part as stale in both
 * frames. During a turn, DrawFrame lays the leaves over the book in the hidden frame, and
 * ShowFrame swaps the frames and waits until customEvent has shown the new one. The pictures have
 * a band of rows above the view, which the canvas shows, for leaves that rise beyond it.
 */
#include "flip/cpagewarp.h"

#include "content/cgeometry.h"
#include "content/cimagecache.h"
#include "flip/cflipform.h"
#include "flip/cpageparameters.h"
#include "flip/iflipstage.h"
#include "Kernel/events.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QPainter>
#include <QPaintEvent>
#include <QScreen>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <numbers>

namespace
{

constexpr int TextureKind = 2;
constexpr int BandMargin = 20; // rows above the highest corner

constexpr QRgb Black = 0xFF000000;
constexpr QRgb White = 0xFFFFFFFF;
constexpr QRgb TopOutline = 0xFF202020;
constexpr QRgb SpineLine = 0xFF7D7D7D;
constexpr QRgb CoverGrey = 0xFF888888;
constexpr QRgb CoverHighlight = 0xFFCCCCCC;
constexpr QRgb LightEdge = 0xFFDDDDDD;
constexpr QRgb DarkEdge = 0xFF222222;
constexpr QRgb BetweenEdges = 0xFFAAAAAA;

constexpr auto Pi = std::numbers::pi_v<float>;

int rounded(float value)
{
    return int(std::lround(value));
}

qint64 now() // ns
{
    return std::chrono::steady_clock::now().time_since_epoch().count();
}

void copyPixels(QImage &target, const QImage &source, const QRegion &region)
{
    // One offset serves both images, so they must agree in size, stride and four-byte pixels. The
    // region is not clipped here and must lie inside them.
    uchar *const to = target.bits();
    const uchar *const from = source.constBits();
    const qsizetype stride = target.bytesPerLine();
    for (const QRect &rect : region) {
        const qsizetype start = rect.top() * stride + rect.left() * qsizetype(sizeof(QRgb));
        if (rect.width() == target.width()) {
            std::memcpy(to + start, from + start, size_t(rect.height() * stride));
            continue;
        }
        const size_t length = size_t(rect.width()) * sizeof(QRgb);
        for (int row = 0; row < rect.height(); ++row)
            std::memcpy(to + start + row * stride, from + start + row * stride, length);
    }
}

void fill(QImage &target, const QRect &rect, QRgb colour)
{
    // Clipped here, so callers may pass rectangles that reach beyond the picture; one wholly
    // outside paints nothing.
    const QRect inside = rect & target.rect();
    for (int y = inside.top(); y <= inside.bottom(); ++y)
        std::fill_n(reinterpret_cast<QRgb *>(target.scanLine(y)) + inside.left(), inside.width(),
                    colour);
}

// All pixels that a leaf's picture surely covers.
QRect coveredBy(const LeafShape &shape, int pageHeight)
{
    if (shape.top.empty())
        return {};
    // Highest means the smallest y. With tops from 10.2 to 14.7 and a page height of 100, rows 15
    // to 109 are covered in each column. A bend greater than the page's height leaves no rows.
    const auto [highest, lowest] = std::minmax_element(shape.top.begin(), shape.top.end());
    const int first = int(*lowest) + 1;
    const int end = int(*highest) + pageHeight;
    return {shape.left, first, int(shape.top.size()), std::max(end - first, 0)};
}

// Horizontal offset of a leaf's edge from the page: the stack under a page is bent a little.
int CalcCurveAmt(int leaf, int leaves, float step)
{
    const auto count = float(leaves - 1);
    // The first and last leaf keep their straight places and those between are drawn in. Of 5
    // leaves at step 1.5, leaf 2 lies at 3 - 4 = -1 and leaf 4 at 6. Up to two leaves there is
    // nothing to bend, and count could be zero.
    const float bend = leaves <= 2 ? 0 : std::min(count, 5.F) * std::sin(Pi * float(leaf) / count);
    return rounded(float(leaf) * step - bend);
}

} // namespace

CPagewarp::CPagewarp(QWidget *view, const IFlipStage &stage)
    : m_view(view)
    , m_stage(stage)
    , m_canvas(new CFlipForm(view))
{
    connect(m_canvas, &CFlipForm::pressed, this, [this] {
        if (onCanvasPressed)
            onCanvasPressed();
    });
    // Each resize starts the wait anew, so the frames are sized once the size has stayed the same
    // for 200 ms.
    m_getReady.setSingleShot(true);
    m_getReady.setInterval(200);
    connect(&m_getReady, &QTimer::timeout, this, &CPagewarp::sizeFrames);
}

CPagewarp::~CPagewarp()
{
    delete m_canvas;
}

void CPagewarp::ChangeSize(QSize view, const CGeometry &book, int minBand)
{
    m_book = {book.spineX, book.pagesBottom, book.pageWidth, book.pageHeight};
    // The upper corner of a leaf in the middle of its turn, still counted from the view's top: it
    // must be worked out before the band is added to pageBottom.
    const int highest = FlipTipPosition(m_book, m_book.range() / 2).y() - m_book.pageHeight;
    // A corner at -35 needs a band of 20 + 35 = 55 rows; one at 30 needs none, unless minBand asks
    // for some.
    m_band = std::max({0, BandMargin - highest, minBand});
    // From here on, rows in m_book and the pictures count from the top of the band; row m_band is
    // the view's first.
    m_book.pageBottom += m_band;
    m_size = {std::max(view.width(), 5), std::max(view.height(), 5) + m_band};
    m_density = book.density;
    // The same book in dots, in which the leaves are calculated and drawn.
    m_curl = {m_book.spineX * m_density, m_book.pageBottom * m_density,
              m_book.pageWidth * m_density, m_book.pageHeight * m_density, m_density};
    m_bookPicture.setDensity(m_density);
    m_background.setDensity(m_density);
    m_bookPicture.Resize(m_size.width(), m_size.height(), false);
    m_backgroundReady = false;
    m_getReady.start(); // dragging the window's border needs only the book
}

void CPagewarp::SetBookBackground(const QString &file, int kindOrColour, bool tiled)
{
    if (file == m_backgroundFile && kindOrColour == m_backgroundKind && tiled == m_backgroundTiled)
        return;
    m_backgroundFile = file;
    m_backgroundKind = kindOrColour;
    m_backgroundTiled = tiled;
    // Only marks the background; the next Clear renders it.
    m_backgroundReady = false;
}

void CPagewarp::renderBackground()
{
    // The background has no band, so Clear pastes it m_band rows down.
    const QSize size(m_size.width(), m_size.height() - m_band);
    if (size != QSize(m_background.width(), m_background.height())) {
        m_background.Resize(size.width(), size.height(), false);
        m_background.GetImage()->fill(White);
    }
    // Set before the texture is fetched: one that cannot be had is not asked for again at each
    // Clear. What was there then stays, which is white after a change of size.
    m_backgroundReady = true;
    if (m_backgroundKind != TextureKind) {
        // Any other kind is the colour itself; Black adds the full alpha.
        m_background.GetImage()->fill(Black | QRgb(m_backgroundKind));
        return;
    }
    const QImage texture = CImageCache::getImage(m_backgroundFile, m_backgroundTiled);
    if (texture.isNull())
        return;
    if (m_backgroundTiled) {
        QPainter(m_background.GetImage()).fillRect(QRect({0, 0}, size), QBrush(texture));
    } else {
        m_background.Paste(
            texture.scaled(size * m_density, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                .convertToFormat(QImage::Format_RGB32),
            0, 0);
    }
}

void CPagewarp::Clear(_ESide part)
{
    QRect clip({0, 0}, m_size); // both parts have the spine
    if (part == SIDE_Left)
        clip.setRight(m_book.spineX);
    else if (part == SIDE_Right)
        clip.setLeft(m_book.spineX - 1);
    // Gathers what is redrawn until SwapBackBuffer hands it to the frames.
    m_drawnPart |= clip;
    // Stays in force for the covers, stacks and pages drawn next, so that they cannot touch the
    // other half. DrawBookPage lifts it.
    m_bookPicture.SetClip(clip);
    if (!m_backgroundReady)
        renderBackground();
    // While the canvas is in use, the band's base is the strip got when it was opened. Leaves are
    // later taken off the band by copying these rows back.
    if (!m_strip.isNull())
        m_bookPicture.Paste(m_strip, 0, canvasTop());
    m_bookPicture.Paste(*m_background.GetImage(), 0, m_band);
}

void CPagewarp::DrawLeftCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                                      int innerX, int outerX, int top, int bottom)
{
    CFlipImage &book = m_bookPicture;
    const int c = overhang;
    // Each leaf lies step further out and one row lower than the one above: with 5 leaves at step
    // 1.5 the cover moves out by 6 pixels and down by 4 rows.
    const int stack = rounded(float(leftLeaves - 1) * step);
    const int y1 = top + m_band + leftLeaves - 1;
    const int y2 = bottom + m_band + leftLeaves - 1;
    const int outer = outerX - stack;
    const int inner = innerX - stack;

    book.SetBrush(White);
    book.FillRect({{outer - c, y1}, QPoint(outer, y2 + 1)});
    book.FillRect({{outer - c, y2 + 1}, QPoint(inner + 1, y2 + c + 1)});
    book.SetBrush(Black);
    book.MoveTo(outer - c - 1, y1 - c - 1);
    book.LineTo(outer - c - 1, y2 + c + 1);
    book.LineTo(inner, y2 + c + 1);
    book.SetBrush(CoverGrey);
    book.FillRect({{outer - c - 3, y1 - c}, QPoint(outer - c - 1, y2 + c + 3)});
    book.FillRect({{outer - c - 2, y2 + c + 2}, QPoint(inner, y2 + c + 4)});
    book.SetBrush(CoverHighlight);
    for (int y : {y1, y2}) {
        book.MoveTo(outer, y);
        book.LineTo(outer - c, y == y1 ? y1 - c : y2 + c);
    }
    // The rest joins the cover to the spine and is drawn only when the other side has a stack too.
    // With an overhang of 2 its three lines start 3, 2 and 1 rows above y1.
    if (rightLeaves <= 1)
        return;
    book.SetBrush(CoverGrey);
    for (int i = 0; i <= c; ++i) {
        book.MoveTo(inner + i, y1 - c - 1 + i);
        book.LineTo(inner + i, y1);
    }
}

// Not quite the mirror image of the left one.
void CPagewarp::DrawRightCoverOverhang(int leftLeaves, int rightLeaves, float step, int overhang,
                                       int innerX, int outerX, int top, int bottom)
{
    CFlipImage &book = m_bookPicture;
    const int c = overhang;
    // Here the right stack sets the shift, and both ends move to the right by it.
    const int stack = rounded(float(rightLeaves - 1) * step);
    const int y1 = top + m_band + rightLeaves - 1;
    const int y2 = bottom + m_band + rightLeaves - 1;
    const int outer = outerX + stack;
    const int inner = innerX + stack;

    book.SetBrush(White);
    book.FillRect({{outer + 1, y1}, QPoint(outer + c + 1, y2 + 1)});
    book.FillRect({{inner, y2 + 1}, QPoint(outer + c + 1, y2 + c + 1)});
    book.SetBrush(Black);
    book.MoveTo(outer + c + 1, y1 - c - 1);
    book.LineTo(outer + c + 1, y2 + c + 1);
    book.LineTo(inner, y2 + c + 1);
    book.SetBrush(CoverGrey);
    book.FillRect({{outer + c + 2, y1 - c}, QPoint(outer + c + 4, y2 + c + 3)});
    book.FillRect({{inner, y2 + c}, QPoint(outer + c + 3, y2 + c + 3)});
    book.SetBrush(CoverHighlight);
    for (int y : {y1, y2}) {
        book.MoveTo(outer, y);
        book.LineTo(outer + c, y == y1 ? y1 - c : y2 + c);
    }
    // As on the left, but stepping from the inner end to the left.
    if (leftLeaves <= 1)
        return;
    book.SetBrush(CoverGrey);
    for (int i = 0; i <= c; ++i) {
        book.MoveTo(inner - i, y1 - c - 1 + i);
        book.LineTo(inner - i, y1);
    }
}

void CPagewarp::DrawOverlay(int leaves, float step, int overhang, int innerX, int outerX,
                            int bottom, _ESide side)
{
    CFlipImage &book = m_bookPicture;
    const int outwards = side == SIDE_Left ? -1 : 1;
    const auto line = [&book](QRgb colour, int x, int y) {
        book.SetBrush(colour);
        book.LineTo(x, y);
    };
    // Continues the cover's lower edge below a leaf.
    const auto coverEdge = [&](int x, int leafBottom) {
        const int top = leafBottom + overhang + 1;
        book.MoveTo(x, leafBottom + 1);
        line(White, x, top);
        line(CoverGrey, x, side == SIDE_Left ? top + 4 : top + 3);
    };

    // The column up to which the cover's lower edge has been drawn. It starts just outside the
    // lowest leaf's inner end and moves to the spine as the higher leaves are drawn.
    int coverFrom = innerX + outwards * (CalcCurveAmt(leaves - 1, leaves, step) + 1);
    // From the lowest leaf up, so that nearer leaves paint over those below. Leaf 0 is the page
    // itself, which is drawn elsewhere; a single leaf therefore draws nothing here.
    for (int i = leaves - 1; i >= 1; --i) {
        const int offset = CalcCurveAmt(i, leaves, step);
        const int x = outerX + outwards * offset;
        // A leaf ends one page width from its outer edge, but must not run across the inner end of
        // the page above it.
        const int inner = side == SIDE_Left ? std::min(x + m_book.pageWidth, innerX)
                                            : std::max(x - m_book.pageWidth, innerX);
        const int y = bottom + m_band + i;
        // Light and dark take turns so that neighbouring leaves can be told apart.
        const QRgb edge = i % 2 == 0 ? LightEdge : DarkEdge;
        book.MoveTo(x, y - m_book.pageHeight);
        line(edge, x, y);
        line(edge, inner, y);
        book.SetPixBPP(x, y, edge); // lines leave out their right end
        book.SetPixBPP(inner, y, edge);

        // Leaves further down end further from the spine.
        const int coverTo = i == 1 ? innerX : inner;
        for (; (coverFrom - coverTo) * outwards > 0; coverFrom -= outwards)
            coverEdge(coverFrom - outwards, y);

        // The gap to the next leaf.
        const int next = CalcCurveAmt(i - 1, leaves, step);
        // Fills the columns that neither edge takes: between offsets 6 and 2 these are 5, 4 and 3.
        // Where the bend brings the edges together there are none.
        for (int j = offset - 1; j > next; --j) {
            const int column = outerX + outwards * j;
            book.MoveTo(column, y - m_book.pageHeight);
            line(BetweenEdges, column, y);
        }
    }
}

void CPagewarp::DrawBookPage(const CPageParameters &left, const CPageParameters &right)
{
    if (left.draw)
        DrawContent(left, m_book.spineX - m_book.pageWidth, m_book.spineX - m_book.pageWidth);
    if (right.draw)
        DrawContent(right, m_book.spineX, m_book.spineX + m_book.pageWidth);
    // Ends the clipping that Clear began, so this belongs at the end of the drawing.
    m_bookPicture.SetClip({});
}

void CPagewarp::SwapBackBuffer()
{
    // Emptied as it is passed on, so the next drawing starts a new area. Each frame keeps its own
    // stale region because the two are brought up to date at different times.
    const QRect changed = inDots(std::exchange(m_drawnPart, {}), m_density);
    for (Frame &frame : m_frames)
        frame.stale += changed;
}

void CPagewarp::DrawContent(const CPageParameters &page, int x, int outerX)
{
    m_bookPicture.Paste(page.picture.page, x, m_book.pageTop());
    m_stage.DrawPageNumber(page, m_bookPicture, x, m_book.pageTop());
    m_stage.DrawPageFileName(page, m_bookPicture, x, m_book.pageTop());
    // The outline comes last, so that picture and texts cannot cover it.
    DrawPageOutline(outerX, page.centerfold);
}

void CPagewarp::DrawPageOutline(int outerX, bool centerfold)
{
    m_bookPicture.SetBrush(TopOutline);
    m_bookPicture.MoveTo(m_book.spineX, m_book.pageTop());
    m_bookPicture.LineTo(outerX, m_book.pageTop());
    m_bookPicture.SetBrush(Black);
    m_bookPicture.LineTo(outerX, m_book.pageBottom);
    m_bookPicture.LineTo(m_book.spineX, m_book.pageBottom);
    // A line at the spine would cut the picture that runs across both pages.
    if (centerfold)
        return;
    m_bookPicture.SetBrush(SpineLine);
    m_bookPicture.LineTo(m_book.spineX, m_book.pageTop());
}

QImage CPagewarp::bookPicture() const
{
    // Leaves out the band, which is not part of the view.
    const QRect view(0, m_band, m_size.width(), m_size.height() - m_band);
    return m_bookPicture.GetImage()->copy(inDots(view, m_density));
}

void CPagewarp::OnDraw(const QPaintEvent *event)
{
    // While leaves turn, the book picture may already lack pages that are still in the air, so the
    // view is painted from the shown frame.
    const QImage &shown = m_showsFrames ? m_frames[m_shown].image : *m_bookPicture.GetImage();
    paintPicture(*m_view, *event, shown, m_band);
}

void CPagewarp::sizeFrames()
{
    // EnableFlipCanvas can come before the timer has run out; the work need not be done twice.
    m_getReady.stop();
    for (Frame &frame : m_frames) {
        // A frame of the right size keeps its memory and its content.
        if (frame.image.size() == m_size * m_density)
            continue;
        frame.image = newPagePicture(m_size * m_density);
        frame.image.setDevicePixelRatio(m_density);
        frame.image.fill(White); // has the memory at hand
    }
}

void CPagewarp::EnableFlipCanvas()
{
    // A call during a turn must not reset the frames that are being shown.
    if (m_showsFrames || m_size.isEmpty())
        return;
    // Without a strip the canvas stays hidden, and what rises above the view is not seen.
    m_strip = m_canvas ? m_canvas->open(m_band, m_density) : QImage();
    if (!m_strip.isNull())
        m_bookPicture.Paste(m_strip, 0, canvasTop());

    // The book picture is about to lose the leaves that lift: until the first frame the screen
    // shows it as it is now.
    sizeFrames();
    for (Frame &frame : m_frames) {
        // The frames still hold an earlier turn or plain white, so each must take the whole base
        // when it is next drawn on.
        frame.stale = frame.image.rect();
        frame.drawn = {}; // at another size, perhaps
    }
    // The whole of both frames is stale already; an area left from before would add nothing.
    m_drawnPart = {};
    m_shown = m_front;
    QImage &frame = m_frames[m_front].image;
    // Only the front frame is needed at once. The other takes the base in the first DrawFrame.
    copyPixels(frame, *m_bookPicture.GetImage(), frame.rect());
    m_showsFrames = true;
    if (!m_strip.isNull()) {
        // The canvas gets its picture before it is shown, so that it does not appear empty.
        showOnCanvas();
        m_canvas->show();
        m_canvas->raise();
    }

    const QScreen *const screen = m_view->screen();
    const double rate = screen ? screen->refreshRate() : 60;
    // In nanoseconds: 60 Hz gives 16666666. The limits keep an odd report from the screen from
    // stalling or racing the turn.
    m_refreshInterval = qint64(1e9 / std::clamp(rate, 30.0, 240.0));
}

// The first row of the frames that the canvas shows.
int CPagewarp::canvasTop() const
{
    // The strip is in dots and may be lower than the band: with a band of 60 and a strip of 80
    // dots at density 2, the canvas starts at row 20.
    return m_band - m_strip.height() / m_density;
}

void CPagewarp::showOnCanvas()
{
    const QRect part(0, canvasTop(), m_size.width(), m_band - canvasTop());
    // Needed again whenever m_shown changes, since the canvas is given the picture of one frame.
    m_canvas->setPicture(borrowedPixels(m_frames[m_shown].image, part));
}

void CPagewarp::RestoreCanvas()
{
    // The view's next painting takes the book picture again. The canvas stays until
    // DisableFlipCanvas.
    m_showsFrames = false;
}

void CPagewarp::DisableFlipCanvas()
{
    m_strip = {};
    if (!m_canvas)
        return;
    m_canvas->hide();
    m_canvas->setPicture({});
}

void CPagewarp::customEvent(QEvent *event)
{
    if (event->type() != QEvent::Type(FrameAdvancedEvent))
        return;
    QRect changed;
    {
        const QMutexLocker lock(&m_frameMutex);
        // Taken and emptied under the lock, as ShowFrame adds to it from the other thread.
        const QRect dots = std::exchange(m_changed, {});
        if (!dots.isEmpty()) // and one pixel around them, if the screen's own lie between
            changed.setCoords(dots.left() / m_density - 1, dots.top() / m_density - 1,
                              dots.right() / m_density + 1, dots.bottom() / m_density + 1);
        m_shown = m_front;
    }
    if (m_showsFrames && !changed.isEmpty()) {
        if (!m_strip.isNull() && m_canvas) {
            showOnCanvas();
            m_canvas->update(changed.translated(0, -canvasTop()));
        }
        m_view->update(changed.translated(0, -m_band));
        // Both at once, or the part above the view would run ahead of the rest.
        QCoreApplication::sendPostedEvents(m_view->window(), QEvent::UpdateRequest);
    }
    // Called without the lock, so that it may call methods here that take it.
    if (onFrameShown)
        onFrameShown();
    const QMutexLocker lock(&m_frameMutex);
    // Set even when nothing was painted, or ShowFrame would go on waiting.
    m_isShown = true;
    m_frameCondition.wakeAll();
}

void CPagewarp::DrawFrame(const std::vector<Leaf> &leaves)
{
    // The front frame may be painted by the GUI thread at this moment, so only the other is
    // written to.
    Frame &frame = m_frames[1 - m_front];
    std::vector<LeafShape> shapes;
    for (const Leaf &leaf : leaves)
        shapes.push_back(leafShape(m_curl, leaf.position * m_density));

    // Put back the base where the last leaves were, except where the new ones will cover it.
    QRegion stale = frame.drawn + frame.stale;
    for (const LeafShape &shape : shapes)
        stale -= coveredBy(shape, m_curl.pageHeight);
    // The base has to be back before the leaves are drawn over it. Areas left out here are covered
    // by the new leaves in full.
    copyPixels(frame.image, *m_bookPicture.GetImage(), stale);
    frame.stale = {};
    frame.drawn = {};

    for (size_t i = 0; i < leaves.size(); ++i) {
        // The next leaf in the list is drawn later and so lies on top, but it hides something of
        // this one only on the same side of the spine.
        const bool isCovered = i + 1 < leaves.size() && shapes[i + 1].onRight == shapes[i].onRight;
        DrawFlip(frame, leaves[i], shapes[i], isCovered ? &shapes[i + 1] : nullptr);
    }
    const QRect spine(m_curl.spineX, m_curl.pageTop(), m_density, m_curl.pageHeight);
    // Drawn after the leaves, whose inner ends would otherwise cover it.
    fill(frame.image, spine, SpineLine);
    frame.drawn += spine;
    // Leaves can reach beyond the picture, and copyPixels, which gets this region for a later
    // frame, does not clip.
    frame.drawn &= frame.image.rect();
    m_frameDrawn = true;
}

void CPagewarp::DrawFlip(Frame &frame, const Leaf &leaf, const LeafShape &shape,
                         const LeafShape *above)
{
    // How far the leaf's outer lower corner has risen. The outer edge keeps the page's height, so
    // its top rises by the same amount.
    const int lift = m_curl.pageBottom - shape.corner.y();
    DrawThickness(frame, shape, leaf.extraLeaves);
    // A leaf too narrow to have columns shows just its outer edge.
    if (!shape.top.empty()) {
        warpPicture(frame.image, *leaf.picture, shape, above);
        drawCurve(frame.image, shape.left, shape.top, 0, Black, m_density);
        drawCurve(frame.image, shape.left, shape.top, m_curl.pageHeight, Black, m_density);
        const auto [highest, lowest] = std::minmax_element(shape.top.begin(), shape.top.end());
        // Rounded outwards, with a pixel more for the lower outline: anything drawn outside the
        // noted area would remain when the leaf moves on.
        const int first = int(std::floor(*highest));
        const int end = int(std::ceil(*lowest)) + m_curl.pageHeight + m_density;
        frame.drawn += QRect(shape.left, first, int(shape.top.size()), end - first);
    }
    const QRect edge(shape.corner.x(), m_curl.pageTop() - lift, m_density, m_curl.pageHeight);
    fill(frame.image, edge, Black);
    frame.drawn += edge;
}

// The edges of the leaves that turn under the top one: each two pixels further out and down.
void CPagewarp::DrawThickness(Frame &frame, const LeafShape &shape, int extraLeaves)
{
    if (extraLeaves <= 0)
        return;
    const int dot = m_density; // a pixel
    const int outwards = shape.onRight ? dot : -dot;
    // The edge's three points run from left to right, so the outer one is the last on the right
    // side and the first on the left.
    const size_t outer = shape.onRight ? 2 : 0;
    // Two extra leaves share one drawn edge: 1 leaf gives 1 step, 4 or 5 give 3.
    const int steps = extraLeaves / 2 + 1;
    for (int i = steps; i >= 1; --i) { // the lowest first
        std::array<QPoint, 3> points = shape.topEdge;
        // The end at the spine stays, the middle moves by i and the outer end by about twice that,
        // so the edges fan out. Step 1 puts the outer end 3 pixels out and 2 down.
        points[1] += QPoint(outwards * i, dot * i);
        points[outer] += QPoint(outwards * (2 * i + 1), 2 * dot * i);
        const std::vector<float> rows = curveRows(points);
        const int left = points[0].x();
        for (size_t column = 0; column < rows.size(); ++column) {
            const int bottom = int(rows[column]) + m_curl.pageHeight;
            // A white rim under the curve first, so that the black outline drawn next stands out
            // from the leaf below.
            fill(frame.image, {left + int(column), bottom - 2 * dot, 1, 3 * dot}, White);
        }
        drawCurve(frame.image, left, rows, m_curl.pageHeight, Black, dot);

        const QRect edge(points[outer], QSize(dot, m_curl.pageHeight));
        fill(frame.image, edge.translated(-outwards, 0), White);
        fill(frame.image, edge, Black);
    }
    const auto [highest, lowest] =
        std::minmax({shape.topEdge[0].y(), shape.topEdge[1].y(), shape.topEdge[2].y()});
    // Step i ends 2 * i + 1 pixels beyond the corner; with 3 steps that is 7, and the 10 allowed
    // here also take in the width of the line.
    const int width = std::abs(shape.corner.x() - m_curl.spineX) + (2 * steps + 4) * dot;
    frame.drawn += QRect(shape.onRight ? m_curl.spineX : m_curl.spineX - width + 1, highest, width,
                         lowest - highest + m_curl.pageHeight + (2 * steps + 4) * dot);
}

void CPagewarp::ShowFrame()
{
    QMutexLocker lock(&m_frameMutex);
    // Without a new frame the call still keeps time, but has no change to report.
    if (m_frameDrawn) {
        const Frame &before = m_frames[m_front];
        m_front = 1 - m_front;
        const Frame &frame = m_frames[m_front];
        // One rectangle is painted much faster than a region of several.
        m_changed |= (before.drawn + frame.drawn + before.stale).boundingRect();
        m_frameDrawn = false;
    }
    // Reset under the lock that customEvent needs to set it, so its answer cannot be lost before
    // the wait begins.
    m_isShown = false;
    // Before pages that have been loaded: drawing several in a row would be seen.
    QCoreApplication::postEvent(this, new QEvent(QEvent::Type(FrameAdvancedEvent)),
                                Qt::HighEventPriority);
    // Must not run on the GUI thread, which has to deliver the event. A wait can also end without
    // cause, hence the loop.
    while (!m_isShown && !m_isStopped)
        m_frameCondition.wait(&m_frameMutex);

    // In step with the screen; a late frame does not make the next ones hurry.
    const qint64 time = now();
    // With 16 ms between frames and the last one due at 100, the next is due at 116. If it is
    // already 130, it is due at once and the following one is counted from 130.
    m_nextFrame = std::clamp(m_nextFrame + m_refreshInterval, time, time + m_refreshInterval);
    while (!m_isStopped && now() < m_nextFrame) {
        const std::chrono::nanoseconds rest(m_nextFrame - now());
        m_frameCondition.wait(&m_frameMutex, QDeadlineTimer(rest, Qt::PreciseTimer));
    }
}

void CPagewarp::setStopped(bool stopped)
{
    // An event left from an earlier turn would report the first new frame as shown before it is.
    if (!stopped)
        QCoreApplication::removePostedEvents(this, FrameAdvancedEvent); // of frames before
    const QMutexLocker lock(&m_frameMutex);
    m_isStopped = stopped;
    // Frees a ShowFrame that is waiting for the GUI thread or for its time. While stopped, later
    // calls do not wait either.
    m_frameCondition.wakeAll();
}
