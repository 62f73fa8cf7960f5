/*
 * Works out the shape of a turning leaf and draws its page into a frame. A position from 0 to
 * range() gives the path of the corner and a bulge, both from quadratic B-splines; leafShape()
 * makes the curved top edge of them, as one row for each column. warpPicture() then narrows the
 * picture's rows to the width of the leaf and moves every column down or up by its row, leaving
 * out what the leaf above covers. drawCurve() adds smooth lines along such edges.
 */
#include "flip/pagecurl.h"

#include "flip/columnfilter.h"

#include <QImage>
#include <QSemaphore>
#include <QThreadPool>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <memory>
#include <span>

namespace
{

constexpr int Order = 3; // quadratic
constexpr int CurveSteps = 10; // at least, and one for so many columns:
constexpr int ColumnsPerStep = 20; // longer ones show as corners
constexpr int CornerLift = 120; // of the control point; the corner rises half as high
constexpr std::array<float, 6> LeafKnots = {0, 0, 0, 1, 1, 1};
// Twelve knots go with nine control points. The double knot at 0.5 makes the curve touch the
// middle control point, which is 0, and the symmetry makes both halves of a turn alike.
constexpr std::array<float, 12> ProfileKnots = {0,    0,     0,     0.15F, 0.43F, 0.5F,
                                                0.5F, 0.57F, 0.85F, 1,     1,     1};
constexpr std::array<float, 9> Profile = {0, 35, 60, 150, 0, 150, 60, 35, 0};
constexpr float ProfileScale = 0.0029F;

int rounded(float value)
{
    return int(std::lround(value));
}

// Weights of the control points at t, by the recursion of Cox and de Boor.
template<size_t Knots>
std::array<float, Knots> NURBSbasis(float t, const std::array<float, Knots> &x)
{
    // At first a weight is 1 for the span that holds t. Going up in i, the next weight is still
    // that of the order before, so one array is enough. With LeafKnots and t = 0.5 the first three
    // end as 0.25, 0.5 and 0.25.
    std::array<float, Knots> weights {};
    for (size_t i = 0; i + 1 < Knots; ++i)
        weights[i] = x[i] <= t && t < x[i + 1] ? 1 : 0;
    for (size_t order = 2; order <= Order; ++order) {
        for (size_t i = 0; i + order < Knots; ++i) {
            // Repeated knots make spans of no length. Their weights are 0, and testing for that
            // avoids dividing 0 by 0.
            const float rising =
                weights[i] == 0 ? 0 : (t - x[i]) * weights[i] / (x[i + order - 1] - x[i]);
            const float falling = weights[i + 1] == 0
                ? 0
                : (x[i + order] - t) * weights[i + 1] / (x[i + order] - x[i + 1]);
            weights[i] = rising + falling;
        }
    }
    // The spans exclude their upper end, so at the last knot no weight was set; the curve has to
    // end in its last control point.
    if (t == x.back())
        weights[Knots - Order - 1] = 1;
    return weights;
}

// The curve starts in the first point and ends in the last; the middle one only pulls it. t must
// be from 0 to 1: outside, all weights are 0 and the result is (0, 0).
QPointF leafPoint(float t, const std::array<QPoint, 3> &points)
{
    const auto weights = NURBSbasis(t, LeafKnots);
    float x = 0;
    float y = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        x += weights[i] * float(points[i].x());
        y += weights[i] * float(points[i].y());
    }
    return {x, y};
}

// Neighbouring columns that are shifted alike and show the same rows of the picture: those before
// hiddenFrom and those from hiddenTo on.
struct Run {
    int first; // column of the leaf
    int end;
    // Added to a row of the picture, this gives the row of the target.
    int shift;
    // This and the next three are rows of the picture, with from <= hiddenFrom <= hiddenTo <= to.
    int from;
    int hiddenFrom;
    int hiddenTo;
    int to;
};

std::vector<Run> visibleRuns(const LeafShape &leaf, const LeafShape *above, int pictureHeight,
                             const QSize &target)
{
    std::vector<Run> runs;
    const int first = std::max(0, -leaf.left);
    const int end = std::min(int(leaf.top.size()), target.width() - leaf.left);
    int lastCover = 0;
    for (int column = first; column < end; ++column) {
        const int shift = int(leaf.top[size_t(column)]);
        const int x = leaf.left + column;
        const bool isCovered = above && x >= above->left && x < above->right();
        // First target row that the leaf above covers. Without one the bottom of the target
        // serves, which makes hiddenFrom and hiddenTo both equal to to: nothing is hidden.
        const int cover =
            isCovered ? int(above->top[size_t(x - above->left)]) + 1 : target.height();
        if (!runs.empty() && runs.back().shift == shift && lastCover == cover) {
            ++runs.back().end;
            continue;
        }
        const int from = std::max(1, -shift); // the first row belongs to the edge
        const int to = std::max(from, std::min(pictureHeight, target.height() - shift));
        // The leaf above is taken to be as high as this one and shows all but its first row. With
        // height 600, shift 20 and the other leaf's top at 5, cover is 6 and rows 1 to 584 are
        // hidden; 585 to 599 show below it, if the target reaches that far.
        const int hiddenFrom = std::clamp(cover - shift, from, to);
        const int hiddenTo = std::clamp(cover - shift + pictureHeight - 1, from, to);
        runs.push_back({column, column + 1, shift, from, hiddenFrom, hiddenTo, to});
        lastCover = cover;
    }
    return runs;
}

void copyRun(QRgb *target, const QRgb *source, int first, int end)
{
    int i = first;
    for (; i + 4 <= end; i += 4) // runs are short: a call would take longer
        std::memcpy(target + i, source + i, 4 * sizeof(QRgb));
    for (; i < end; ++i)
        target[i] = source[i];
}

// Draws parts of the rows at the same time, with helpers that are free just now. Columns only move
// up or down: the parts never meet.
template<typename Draw> void inBands(int rows, const Draw &draw)
{
    constexpr int Bands = 6;
    constexpr int Helpers = 2;
    struct Work {
        std::atomic<int> next = 0; // band that nobody has begun
        QSemaphore done;
    };
    // The global pool may be busy with photographs. Never deleted: when the screen goes away the
    // program ends in the middle of a turn.
    static auto &helpers = *new QThreadPool;
    // A helper that starts after the return finds no band left and touches just this shared
    // counter, never draw, which is gone by then.
    const auto work = std::make_shared<Work>(); // a helper may come too late
    const auto drawSome = [work, rows, &draw] {
        for (int band = work->next++; band < Bands; band = work->next++) {
            draw(rows * band / Bands, rows * (band + 1) / Bands);
            work->done.release();
        }
    };
    for (int i = 0; i < Helpers; ++i)
        helpers.tryStart(drawSome);
    // The caller takes bands too, so the work gets done even if no helper is free. Waiting for all
    // six permits ensures that no one still uses draw afterwards.
    drawSome();
    work->done.acquire(Bands);
}

QRgb blended(QRgb below, QRgb colour, int alpha) // alpha 0 to 256
{
    // Red and blue are calculated in one go, with a free byte above each. Since the weights add up
    // to 256, neither runs into the other or out of 32 bits.
    const QRgb redBlue = 0x00FF00FF;
    const QRgb green = 0x0000FF00;
    const QRgb keep = QRgb(256 - alpha);
    const QRgb take = QRgb(alpha);
    return 0xFF000000 | ((((below & redBlue) * keep + (colour & redBlue) * take) >> 8) & redBlue)
        | ((((below & green) * keep + (colour & green) * take) >> 8) & green);
}

} // namespace

// Position 0 is the left end and range() the right one. With the spine at 500, a page width of
// 400, the bottom at 700 and density 1, halfway gives (500, 640).
QPoint FlipTipPosition(const CurlBook &book, int position)
{
    const std::array<QPoint, 3> path = {
        QPoint(book.spineX - book.pageWidth, book.pageBottom),
        QPoint(book.spineX, book.pageBottom - CornerLift * book.density),
        QPoint(book.spineX + book.pageWidth, book.pageBottom)};
    const QPointF corner = leafPoint(float(position) / float(std::max(book.range(), 1)), path);
    return {rounded(float(corner.x())), rounded(float(corner.y()))};
}

// The result is 0 at both ends and halfway, where the leaf is straight, and stays below 0.0029 *
// 150 = 0.435 between them.
float FlipCurvHeight(const CurlBook &book, int position)
{
    const auto weights =
        NURBSbasis(float(position) / float(std::max(book.range(), 1)), ProfileKnots);
    float sum = 0;
    for (size_t i = 0; i < Profile.size(); ++i)
        sum += weights[i] * Profile[i];
    return ProfileScale * sum;
}

LeafShape leafShape(const CurlBook &book, int position)
{
    LeafShape leaf;
    leaf.corner = FlipTipPosition(book, position);
    const int lift = book.pageBottom - leaf.corner.y();
    const int dx = leaf.corner.x() - book.spineX;
    const float bulge = FlipCurvHeight(book, position);
    const QPoint spine(book.spineX, book.pageTop());
    const int cornerRow = book.pageTop() - lift;
    leaf.onRight = dx > 0;

    // The middle control point is the corner's way from the spine, turned and scaled by the bulge.
    const float along = float(dx) * bulge;
    const float across = float(lift) * bulge;
    // The points must run from left to right for curveRows(). With dx 300, lift 40 and bulge 0.25,
    // the middle point lies 65 to the right of the spine and 85 above it. On the left dx is
    // negative, hence the other signs.
    if (leaf.onRight)
        leaf.topEdge = {spine, spine + QPoint(rounded(along - across), -rounded(across + along)),
                        QPoint(leaf.corner.x() - 1, cornerRow)};
    else
        leaf.topEdge = {QPoint(leaf.corner.x() + 1, cornerRow),
                        spine + QPoint(rounded(along + across), -rounded(across - along)), spine};

    leaf.left = leaf.topEdge.front().x();
    // A leaf seen edge-on keeps an empty top, and warpPicture() then draws nothing. Otherwise
    // there are |dx| columns, the spine's included: 500 to 799 for a spine at 500 and a corner at
    // 800.
    if (std::abs(dx) > 1) {
        leaf.top = curveRows(leaf.topEdge);
        leaf.top.resize(size_t(std::abs(dx)), leaf.top.back());
    }
    return leaf;
}

std::vector<float> curveRows(const std::array<QPoint, 3> &points)
{
    constexpr float Unset = -1e9F;
    const int left = points.front().x();
    std::vector<float> rows(size_t(std::max(points.back().x() - left + 1, 1)), Unset);
    // 600 columns take 30 steps, 100 columns the minimum of 10.
    const int steps = std::max(CurveSteps, int(rows.size()) / ColumnsPerStep);
    QPointF before = points.front();
    for (int step = 0; step <= steps; ++step) {
        const QPointF point = leafPoint(float(step) / float(steps), points);
        const int start = int(before.x());
        const int span = int(point.x()) - start + 1;
        for (int i = 0; i < span; ++i) {
            const float way = float(i) + float(start) - float(before.x());
            const float row = float(before.y()) + way * float(point.y() - before.y()) / float(span);
            const auto column = size_t(std::max(start - left + i, 0));
            if (column < rows.size())
                rows[column] = std::max(rows[column], row);
        }
        before = point;
    }
    return rows;
}

std::vector<float> columnMap(int pictureWidth, int columns)
{
    std::vector<float> map(size_t(std::max(columns, 0)));
    // Spreads the columns evenly from the first to the last pixel: 201 columns over 401 pixels are
    // 2 apart and end at 400. A single column gets 0, which also avoids a division by 0.
    const float step = columns > 1 ? float(pictureWidth - 1) / float(columns - 1) : 0;
    for (size_t i = 0; i < map.size(); ++i)
        map[i] = float(i) * step;
    return map;
}

// Strips with labels replace the page's own rows, and the first strip that holds y wins. The
// pointer leads into the picture's images, so it is valid only while they stay unchanged.
const QRgb *LeafPicture::row(int y) const
{
    for (const Rows &rows : labelled) {
        if (y >= rows.first && y < rows.first + rows.pixels.height())
            return reinterpret_cast<const QRgb *>(rows.pixels.constScanLine(y - rows.first));
    }
    return reinterpret_cast<const QRgb *>(page.constScanLine(y));
}

void warpPicture(QImage &target, const LeafPicture &picture, const LeafShape &leaf,
                 const LeafShape *above)
{
    const int height = picture.page.height();
    if (leaf.top.empty() || picture.page.width() < ColumnFilter::SmallestWidth)
        return;
    const ColumnFilter filter(picture.page.width(), leaf.top);
    std::vector<Run> runs = visibleRuns(leaf, above, height, target.size());
    const auto isWhole = [](const Run &run) { return run.hiddenFrom == run.hiddenTo; };
    // This changes the order of the runs, which does not matter as they share no column. The spans
    // point into the vector, so it must not change from here on.
    const auto partlyHidden = std::partition(runs.begin(), runs.end(), isWhole);
    const std::span<const Run> whole(runs.begin(), partlyHidden);
    const std::span<const Run> parts(partlyHidden, runs.end());
    int hiddenFrom = 0; // rows that show in no part
    int hiddenTo = height;
    for (const Run &run : parts) {
        hiddenFrom = std::max(hiddenFrom, run.hiddenFrom);
        hiddenTo = std::min(hiddenTo, run.hiddenTo);
    }

    const qsizetype stride = target.bytesPerLine() / qsizetype(sizeof(QRgb));
    // bits() may detach the image, so it is called once, before the helpers share the pointer.
    // With a negative left the pointer lies before the row, but the runs begin at column -left or
    // later.
    QRgb *const pixels = reinterpret_cast<QRgb *>(target.bits()) + leaf.left;
    // Row by row over the picture: it is read in one go, and the rows written stay in the cache.
    const auto drawBand = [&](int first, int end) {
        // Bands run at the same time, so they need buffers of their own.
        std::vector<QRgb> row(filter.paddedCount());
        std::vector<QRgb> before(row.size());
        std::vector<QRgb> mixed(row.size());
        const auto shrink = [&](int y) { filter.shrink(picture.row(y), row.data()); };
        const auto copy = [&](const Run &run, int y) {
            copyRun(pixels + (y + run.shift) * stride, mixed.data(), run.first, run.end);
        };
        int last = -1; // row that was shrunk
        for (int y = first; y < end; ++y) {
            const bool showsParts = !parts.empty() && (y < hiddenFrom || y >= hiddenTo);
            if (whole.empty() && !showsParts)
                continue;
            // At the start of a band or after skipped rows the row above is not at hand and has to
            // be shrunk first. Row 0 stands in for its own predecessor, but is not copied: from is
            // at least 1.
            if (last < 0 || last != y - 1)
                shrink(std::max(y - 1, 0));
            std::swap(row, before);
            shrink(y);
            last = y;
            filter.mix(before.data(), row.data(), mixed.data());
            for (const Run &run : whole) {
                if (y >= run.from && y < run.to)
                    copy(run, y);
            }
            if (!showsParts)
                continue;
            for (const Run &run : parts) {
                if ((y >= run.from && y < run.hiddenFrom) || (y >= run.hiddenTo && y < run.to))
                    copy(run, y);
            }
        }
    };
    inBands(height, drawBand);
}

void drawCurve(QImage &target, int left, const std::vector<float> &rows, int shift, QRgb colour,
               int width)
{
    const qsizetype stride = target.bytesPerLine() / qsizetype(sizeof(QRgb));
    QRgb *const pixels = reinterpret_cast<QRgb *>(target.bits());
    const int count = int(rows.size());
    for (int i = std::max(0, -left); i < std::min(count, target.width() - left); ++i) {
        // The line is as high in its column as it is steep there, but reaches no further than its
        // neighbours.
        const float row = rows[size_t(i)];
        const float before = rows[size_t(std::max(i - 1, 0))];
        const float after = rows[size_t(std::min(i + 1, count - 1))];
        // The slope is measured over two columns, at the ends over one. A lone column compares
        // with itself and gets 0.
        const float slope = (after - before) / (i > 0 && i < count - 1 ? 2 : 1);
        const float overhang = (std::sqrt(1 + slope * slope) - 1) / 2;
        const auto [highest, lowest] = std::minmax({before, row, after});
        const float top = std::max(row - overhang, highest) + float(shift);
        const float bottom = std::min(row + overhang, lowest) + float(width + shift);
        const int end = std::min(int(std::ceil(bottom)), target.height());
        for (int y = std::max(int(std::floor(top)), 0); y < end; ++y) {
            // The part of the pixel that the line covers becomes its alpha. A level line of width
            // 1 at row 10.25 gives 192 of 256 to row 10 and 64 to row 11.
            const float covered = std::min(bottom, float(y + 1)) - std::max(top, float(y));
            QRgb &pixel = pixels[y * stride + left + i];
            pixel = blended(pixel, colour, std::clamp(int(covered * 256), 0, 256));
        }
    }
}
