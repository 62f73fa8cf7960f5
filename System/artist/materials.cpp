/*
 * Builds sheets of material, each as a Surface that holds colours and a relief side by side. Most
 * start from one flat colour, make fields of noise, threads or strands, and add the same field to
 * both the tint and the relief, so that light and dark agree with high and low. Marbling and wood
 * compute the colour of each pixel, while flowers, damask and circuits are drawn with a painter.
 * Seeds are offset by small numbers within a sheet to keep its layers from repeating each other,
 * and the same arguments lead to the same sequence of draws.
 */
#include "materials.h"

#include <QPainter>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float Pi = std::numbers::pi_v<float>;

// Angles that drift with a cloud of noise.
Field drifting(int width, int height, int cell, float mean, float sway, quint32 seed)
{
    // Each angle is the mean plus sway times the noise, in radians. The cell is a size in pixels:
    // a 600 pixel wide sheet with cells of 100 asks for 6 of them across, so a cell must not be
    // larger than the sheet.
    Field angle(width, height, mean);
    return angle.add(cloud(width, height, width / cell, height / cell, seed), sway);
}

// Gives a at t = 0 and b at t = 1, and runs on beyond them for other t.
float mixed(float a, float b, float t)
{
    return a + (b - a) * t;
}

// Clamps t, so callers may pass values outside 0 to 1; marbled() relies on this to keep most of a
// band in one plain ink.
QRgb mixed(const QColor &a, const QColor &b, float t)
{
    t = std::clamp(t, 0.0f, 1.0f);
    return qRgb(int(mixed(float(a.red()), float(b.red()), t)),
                int(mixed(float(a.green()), float(b.green()), t)),
                int(mixed(float(a.blue()), float(b.blue()), t)));
}

// Draws a motif at its place and again wherever it hangs over an edge of the sheet.
void stamp(QPainter &painter, const QSize &sheet, const QPointF &place, qreal reach,
           const std::function<void()> &motif)
{
    // Tries the place itself and its eight neighbours one sheet away. On a sheet 100 wide with a
    // reach of 20, a motif at x = 10 is also drawn at 110, while -90 is skipped. The reach must
    // cover the whole motif, or a part would be missing at the opposite edge. The motif may run
    // several times, so random values have to be drawn before the call for its copies to match.
    for (const int i : {-1, 0, 1}) {
        for (const int j : {-1, 0, 1}) {
            const QPointF at = place + QPointF(i * sheet.width(), j * sheet.height());
            if (at.x() < -reach || at.y() < -reach || at.x() > sheet.width() + reach
                || at.y() > sheet.height() + reach)
                continue;
            painter.save();
            painter.translate(at);
            motif();
            painter.restore();
        }
    }
}

// Grows from the origin along the x axis. The width sets control points, not the outline: the leaf
// extends only about two thirds of it to each side.
QPainterPath leafShape(qreal length, qreal width)
{
    QPainterPath path;
    path.cubicTo(length * 0.25, -width, length * 0.75, -width * 0.8, length, 0);
    path.cubicTo(length * 0.75, width * 0.8, length * 0.25, width, 0, 0);
    return path;
}

// A tulip in a pointed frame, as on old silk.
QPainterPath damaskMotif(qreal width, qreal height)
{
    // The motif is centred on the origin, and only the right petal and leaf are drawn by hand.
    // Flipping x supplies the left ones.
    const auto mirrored = [](const QPainterPath &path) {
        return QTransform::fromScale(-1, 1).map(path);
    };
    const auto frame = [&](qreal size) {
        QPainterPath path;
        const qreal w = size * width, h = size * height;
        path.moveTo(0, -h);
        path.cubicTo(0.06 * w, -0.62 * h, w, -0.52 * h, w, 0);
        path.cubicTo(w, 0.52 * h, 0.06 * w, 0.62 * h, 0, h);
        path.cubicTo(-0.06 * w, 0.62 * h, -w, 0.52 * h, -w, 0);
        path.cubicTo(-w, -0.52 * h, -0.06 * w, -0.62 * h, 0, -h);
        return path;
    };
    // Subtracting a smaller frame from a larger one leaves just the border line.
    QPainterPath motif = frame(0.96).subtracted(frame(0.84));
    // The tulip is measured by the width alone, so it keeps its proportions when the frame is
    // stretched in height.
    const qreal u = width;
    QPainterPath petal;
    petal.moveTo(0, 0.22 * u);
    petal.cubicTo(0.42 * u, 0.16 * u, 0.42 * u, -0.22 * u, 0.30 * u, -0.52 * u);
    petal.cubicTo(0.27 * u, -0.30 * u, 0.16 * u, -0.16 * u, 0.07 * u, -0.10 * u);
    petal.cubicTo(0.05 * u, 0.02 * u, 0.03 * u, 0.1 * u, 0, 0.22 * u);
    QPainterPath leaf;
    leaf.moveTo(0.03 * u, 0.78 * u);
    leaf.cubicTo(0.10 * u, 0.55 * u, 0.34 * u, 0.50 * u, 0.50 * u, 0.26 * u);
    leaf.cubicTo(0.56 * u, 0.56 * u, 0.34 * u, 0.72 * u, 0.03 * u, 0.78 * u);
    QPainterPath heart;
    heart.moveTo(0, -0.72 * u);
    heart.cubicTo(0.17 * u, -0.46 * u, 0.13 * u, -0.24 * u, 0, -0.12 * u);
    heart.cubicTo(-0.13 * u, -0.24 * u, -0.17 * u, -0.46 * u, 0, -0.72 * u);
    QPainterPath stem;
    stem.addRect(-0.022 * u, 0.2 * u, 0.044 * u, 0.66 * u);
    // United rather than added, because overlapping parts of one path would cancel out under the
    // default fill rule and leave holes. Heart and stem are symmetrical already and need no
    // mirrored twin.
    for (const QPainterPath &part : {petal, mirrored(petal), leaf, mirrored(leaf), heart, stem})
        motif = motif.united(part);
    return motif;
}
} // namespace

Surface cloth(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    // Two sets of threads cross each other, with different seeds so that they do not show the same
    // irregularities. Their sum shapes both the relief and the tint.
    Field weave = threads(width, height, 9, seed, Qt::Horizontal);
    weave.add(threads(width, height, 9, seed + 1, Qt::Vertical));
    sheet.relief.add(weave, 0.5f);
    sheet.tint(weave, 0.07f);
    sheet.tint(cloud(width, height, 5, 5, seed + 2), 0.035f);
    return sheet;
}

Surface leather(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    Field grains = pebbles(width, height, 9, seed);
    // Softened before it is used, so that the relief and the tint get the same rounded grains.
    grains.blur(1);
    sheet.relief.add(grains, 0.75f);
    // Counts derived from the size keep these bumps near 24 pixels on any sheet. The 4 by 4 cloud
    // below instead spreads a few large patches over the whole of it.
    sheet.relief.add(cloud(width, height, width / 24, height / 24, seed + 2), 0.5f);
    sheet.tint(grains, 0.16f);
    sheet.tint(cloud(width, height, 4, 4, seed + 3), 0.07f);
    return sheet;
}

Surface fur(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    // Cells of about 14 by 44 pixels make the tufts longer downwards than across, which follows
    // the lie of the hair.
    Field tufts = cloud(width, height, width / 14, height / 44, seed + 1);
    tufts.add(cloud(width, height, width / 30, height / 90, seed + 2), 0.8f);
    // The hair runs along a mean angle of a quarter turn, that is vertically, and sways around it
    // in large patches about a sixth of the width across.
    const Field hair =
        strands(18, seed + 3, drifting(width, height, width / 6, 0.5f * Pi, 0.75f, seed));
    sheet.tint(tufts, 0.20f);
    sheet.tint(hair, 0.26f);
    sheet.relief.add(hair, 0.5f);
    // Tufts weigh more than three times as much as single hairs in the relief, so the clumps
    // rather than the hairs dominate its shape.
    sheet.relief.add(tufts, 1.6f);
    return sheet;
}

Surface metal(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    const Field brushed = threads(width, height, 70, seed, Qt::Horizontal);
    sheet.tint(brushed, 0.07f);
    Field sheen(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // Adding a share of y tilts the bands of sheen. The two waves differ in length, so the
            // bright bands are unevenly spaced.
            const float t = float(x) / float(width) + 0.35f * float(y) / float(height);
            sheen.at(x, y) =
                std::sin(2 * Pi * 1.15f * t + 0.4f) + 0.35f * std::sin(2 * Pi * 2.7f * t);
        }
    }
    sheet.tint(sheen, 0.13f);
    return sheet;
}

Surface felt(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    // The large sway over cells of 7 pixels turns the angles so far that the fibres have no common
    // direction.
    const Field fibres = strands(3, seed + 1, drifting(width, height, 7, 0, 4 * Pi, seed));
    sheet.relief.add(fibres, 0.13f);
    sheet.tint(fibres, 0.025f);
    return sheet;
}

Surface wood(int width, int height, const QColor &light, const QColor &dark, quint32 seed)
{
    Surface sheet(width, height, light);
    const Field bend = cloud(width, height, 2, 5, seed);
    const Field waver = cloud(width, height, 5, 18, seed + 1);
    const Field pores = threads(width, height, 26, seed + 2, Qt::Horizontal);
    Field rings(width, height);
    for (int y = 0; y < height; ++y) {
        // Writes pixels directly, which requires colours to be an image with 32 bits per pixel.
        auto *line = reinterpret_cast<QRgb *>(sheet.colours.scanLine(y));
        for (int x = 0; x < width; ++x) {
            // Fifteen rings from top to bottom, bent by the two clouds. The number has to stay
            // whole: one sheet further down, the depth has grown by 15 and its fraction is the
            // same, so the rings join.
            const float depth =
                15 * float(y) / float(height) + 1.9f * bend.at(x, y) + 0.16f * waver.at(x, y);
            const float ring = depth - std::floor(depth);
            // Darkens slowly through a ring and drops quickly at its end. The value is about 0.22
            // at half of the ring, 0.65 at nine tenths and 0 at the very end, where the next ring
            // begins light.
            const float late = std::pow(ring, 2.2f) * (1 - std::pow(ring, 16.0f));
            rings.at(x, y) = late;
            line[x] = mixed(light, dark, 0.12f + 0.62f * late);
        }
    }
    sheet.tint(pores, 0.07f);
    sheet.relief.add(pores, 0.35f);
    return sheet;
}

// Needs at least one ink, as the first fills the sheet and the count divides the band numbers.
Surface marbled(int width, int height, const QList<QColor> &inks, quint32 seed)
{
    // Inks dropped on water and combed: bands bent by waves and by slow currents.
    Surface sheet(width, height, inks.first());
    const Field current = cloud(width, height, 4, 3, seed);
    const Field eddy = cloud(width, height, 13, 9, seed + 1);
    // Each ink comes up eight times. The total is a multiple of the number of inks, so the band
    // after the last one has the first ink again and the lower edge meets the upper.
    const int bands = 8 * int(inks.size());
    for (int y = 0; y < height; ++y) {
        auto *line = reinterpret_cast<QRgb *>(sheet.colours.scanLine(y));
        for (int x = 0; x < width; ++x) {
            const float u = float(x) / float(width), v = float(y) / float(height);
            const float sway = 0.11f * current.at(x, y) + 0.022f * eddy.at(x, y);
            // Eight whole waves across the sheet, so the comb marks meet at the sides.
            const float comb = std::cos(2 * Pi * (8 * u + 1.6f * sway));
            const float depth =
                float(bands) * (v + 0.022f * comb * (1 + 0.5f * eddy.at(x, y)) + sway);
            const float place = depth - std::floor(depth);
            const int band = int(std::floor(depth));
            // The sway can push the depth below zero, where % gives a negative result. With 3
            // inks, band -1 becomes (-1 + 3) % 3 = 2, the last ink.
            const auto ink = [&inks](int number) {
                const int count = int(inks.size());
                return inks.at((number % count + count) % count);
            };
            // Keeps the plain ink up to 0.86 of the band and blends into the next one over the
            // rest; at 0.93 the two are mixed half and half.
            line[x] = mixed(ink(band), ink(band + 1), (place - 0.86f) / 0.14f);
        }
    }
    sheet.tint(cloud(width, height, width / 6, height / 6, seed + 2), 0.05f);
    sheet.relief.add(grain(width, height, seed + 3), 0.05f);
    return sheet;
}

Surface flowered(int width, int height, const QColor &ground, quint32 seed)
{
    Surface sheet(width, height, ground);
    Random random(seed);
    const QList<QColor> petals {"#e9b7a4", "#f3dcc0", "#d98a77", "#f0c987", "#c9d3d6"};
    const QList<QColor> greens {"#7f9a78", "#5f8068", "#a3b58d"};

    // Places that keep their distance; big flowers first, then smaller ones in the gaps.
    struct Flower {
        QPointF place;
        qreal size;
    };
    QList<Flower> flowers;
    // Measures across the edges as well: on a sheet 100 wide, x = 5 and x = 95 are 10 apart.
    // Otherwise flowers near opposite edges would collide when the sheet is repeated.
    const auto distance = [width, height](const QPointF &a, const QPointF &b) {
        const qreal dx = std::abs(a.x() - b.x()), dy = std::abs(a.y() - b.y());
        return std::hypot(std::min(dx, width - dx), std::min(dy, height - dy));
    };
    for (const qreal size : {56.0, 36.0, 21.0}) {
        // A fixed number of tries bounds the work however full the sheet is; a place that is too
        // close is simply dropped.
        for (int attempt = 0; attempt < 900; ++attempt) {
            const QPointF place(random.next() * float(width), random.next() * float(height));
            const bool isFree =
                std::all_of(flowers.cbegin(), flowers.cend(), [&](const Flower &flower) {
                    // Two of the largest flowers stay at least 1.28 * 112, or about 143 pixels,
                    // apart.
                    return distance(flower.place, place) > 1.28 * (flower.size + size);
                });
            if (isFree)
                flowers << Flower {place, size};
        }
    }

    QPainter painter(&sheet.colours);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    for (const Flower &flower : flowers) { // leaves lie beneath all flowers
        // Turn and colour are drawn outside the motif, so that the copies of a plant cut by an
        // edge look alike. Moving these draws would also change all later ones.
        const qreal turn = random.between(0, 360);
        // A factor just below the length of the list keeps the index within it, even for a draw of
        // 1.
        const QColor green = greens.at(int(random.next() * 2.99f));
        // The leaves are 1.62 times the size long, so a reach of twice the size covers them.
        stamp(painter, sheet.colours.size(), flower.place, 2 * flower.size, [&] {
            painter.rotate(turn);
            for (const int angle : {0, 38, 150, 205}) {
                painter.save();
                painter.rotate(angle);
                painter.setBrush(green);
                painter.drawPath(leafShape(1.62 * flower.size, 0.3 * flower.size));
                painter.setPen(QPen(green.lighter(122), 1.3));
                painter.drawLine(QPointF(0, 0), QPointF(1.45 * flower.size, 0));
                painter.setPen(Qt::NoPen);
                painter.restore();
            }
        });
    }
    for (const Flower &flower : flowers) {
        const qreal turn = random.between(0, 360);
        const QColor colour = petals.at(int(random.next() * 4.99f));
        // Sizes 56 and 36 get eight petals in two rings, and 21 gets five in a single ring.
        const int count = flower.size > 30 ? 8 : 5;
        stamp(painter, sheet.colours.size(), flower.place, 2 * flower.size, [&] {
            painter.rotate(turn);
            for (const qreal ring : {1.0, 0.66}) {
                if (ring < 1 && count < 8)
                    continue;
                for (int petal = 0; petal < count; ++petal) {
                    painter.save();
                    // The inner ring is turned by half a petal, 22.5 degrees with eight of them,
                    // so its petals lie over the gaps of the outer one.
                    painter.rotate((petal + (ring < 1 ? 0.5 : 0)) * 360.0 / count);
                    QRadialGradient shade(0, 0, flower.size * ring);
                    shade.setColorAt(0, colour.darker(128));
                    shade.setColorAt(0.55, colour);
                    shade.setColorAt(1, colour.lighter(112));
                    painter.setBrush(shade);
                    painter.setPen(QPen(colour.darker(118), 0.8));
                    QPainterPath shape;
                    // Five petals have to fill the circle that eight would, hence their greater
                    // width.
                    const qreal r = flower.size * ring, w = r * (count == 8 ? 0.42 : 0.62);
                    shape.cubicTo(r * 0.2, -w * 0.7, r * 0.75, -w, r * 0.97, -w * 0.32);
                    shape.quadTo(r * 0.9, 0, r * 0.97, w * 0.32);
                    shape.cubicTo(r * 0.75, w, r * 0.2, w * 0.7, 0, 0);
                    painter.drawPath(shape);
                    painter.restore();
                }
            }
            painter.setPen(Qt::NoPen);
            painter.setBrush(QColor("#8a5a3c"));
            painter.drawEllipse(QPointF(), flower.size * 0.2, flower.size * 0.2);
            painter.setBrush(QColor("#e2b25c"));
            for (int dot = 0; dot < 9; ++dot) {
                const qreal angle = dot * 2 * std::numbers::pi / 9;
                painter.drawEllipse(QPointF(std::cos(angle), std::sin(angle)) * flower.size * 0.19,
                                    flower.size * 0.05, flower.size * 0.05);
            }
        });
    }
    // Painting has to end before the sheet and its image are returned.
    painter.end();
    // Only the relief of this cloth is used, so its colour does not matter.
    const Surface weave = cloth(width, height, Qt::white, seed + 1);
    sheet.relief.add(weave.relief, 0.55f);
    return sheet;
}

Surface damask(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    const Field silk = threads(width, height, 12, seed, Qt::Horizontal);
    sheet.tint(silk, 0.045f);
    sheet.relief.add(silk, 0.25f);
    constexpr int Columns = 5, Rows = 3;
    // The motif takes half extents. On a sheet of 1000 by 600 these are 100 and 100, while the
    // columns below are 100 apart and the rows 200.
    const QPainterPath motif = damaskMotif(width / (2.0 * Columns), height / (2.0 * Rows));
    QImage pattern(width, height, QImage::Format_Grayscale8);
    pattern.fill(0);
    {
        QPainter painter(&pattern);
        painter.setRenderHint(QPainter::Antialiasing);
        for (int column = 0; column < 2 * Columns; ++column) {
            for (int row = 0; row < Rows; ++row) {
                // Odd columns sit half a row lower, so that the pointed frames fit between those
                // of their neighbours.
                const QPointF place((column + 0.5) * width / (2.0 * Columns),
                                    (row + (column % 2 ? 1 : 0.5)) * height / double(Rows));
                // The reach of 200 covers the motif on sheets up to 2000 by 1200 pixels; larger
                // ones need more.
                stamp(painter, pattern.size(), place, 200,
                      [&] { painter.fillPath(motif, Qt::white); });
            }
        }
    }
    // The drawn pattern becomes a field from 0 to 1, with the smoothed edges as values between.
    // The painter above lives in its own block to be finished before the pixels are read.
    Field woven(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            woven.at(x, y) = float(pattern.constScanLine(y)[x]) / 255;
    sheet.tint(woven, 0.2f);
    // Blurred only after the tint has used the sharp pattern: the colour keeps its clear edge
    // while the relief gets a slope.
    woven.blur(1);
    sheet.relief.add(woven, 0.8f);
    return sheet;
}

Surface circuit(int width, int height, const QColor &colour, const QColor &traces, quint32 seed)
{
    Surface sheet(width, height, colour);
    sheet.tint(grain(width, height, seed), 0.03f);
    constexpr int Step = 20;
    // Traces run on a grid of 20 pixel cells and repeat after a whole number of them. Sides that
    // are multiples of 20 therefore join without a seam, and each side must hold at least one
    // cell.
    const int columns = width / Step, rows = height / Step;
    std::vector<bool> taken(size_t(columns * rows));
    // Wraps coordinates beyond any edge, so a trace leaving on the right occupies cells on the
    // left. With 30 columns, x = -1 is cell 29.
    const auto cell = [&](int x, int y) {
        return size_t((y % rows + rows) % rows * columns + (x % columns + columns) % columns);
    };
    Random random(seed);
    QPainterPath lines, pads;
    for (int attempt = 0; attempt < 700; ++attempt) {
        int x = int(random.next() * float(columns)), y = int(random.next() * float(rows));
        int way = int(random.next() * 4) * 2; // eight directions, the even ones straight
        const int length = 4 + int(random.next() * 15);
        QList<QPoint> route;
        // Stops before a cell in use, including one of its own, so routes do not share cells. The
        // points themselves are not wrapped, which keeps the line unbroken over an edge.
        for (int step = 0; step < length && !taken[cell(x, y)]; ++step) {
            taken[cell(x, y)] = true;
            route << QPoint(x, y);
            // Every fourth step turns by 45 degrees; adding 7 modulo 8 is one step back. From way
            // 0, straight right, the trace goes on as 1 or 7, diagonally down or up.
            if (step % 4 == 3)
                way = (way + (random.next() < 0.5f ? 1 : 7)) % 8;
            constexpr int Dx[] = {1, 1, 0, -1, -1, -1, 0, 1}, Dy[] = {0, 1, 1, 1, 0, -1, -1, -1};
            x += Dx[way];
            y += Dy[way];
        }
        // Too short to draw, but its cells stay taken.
        if (route.size() < 3)
            continue;
        const auto centre = [](const QPoint &at) {
            return QPointF(at) * Step + QPointF(Step, Step) / 2;
        };
        // Repeats the whole route one sheet away in each direction, so that parts beyond an edge
        // come in at the opposite one.
        for (const int i : {-1, 0, 1}) {
            for (const int j : {-1, 0, 1}) {
                const QPointF shift(i * columns * Step, j * rows * Step);
                lines.moveTo(centre(route.first()) + shift);
                for (const QPoint &at : std::as_const(route))
                    lines.lineTo(centre(at) + shift);
                pads.addEllipse(centre(route.first()) + shift, 4.6, 4.6);
                pads.addEllipse(centre(route.last()) + shift, 4.6, 4.6);
            }
        }
    }
    QPainterPathStroker stroker;
    stroker.setWidth(2.4);
    stroker.setJoinStyle(Qt::RoundJoin);
    // Turns the lines into an outline with an area, which can both be filled and be embossed
    // below.
    const QPainterPath copper = stroker.createStroke(lines);
    {
        QPainter painter(&sheet.colours);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.fillPath(copper, traces);
        painter.fillPath(pads, traces.lighter(125));
        painter.setPen(Qt::NoPen);
        painter.setBrush(colour.darker(140));
        // Each pad is a subpath of its own, so the middle of its bounds is where the hole belongs.
        for (const QPolygonF &pad : pads.toSubpathPolygons())
            painter.drawEllipse(pad.boundingRect().center(), 1.9, 1.9);
    }
    sheet.emboss(copper, 0.7f, 1);
    return sheet;
}

Surface paper(int width, int height, const QColor &colour, quint32 seed)
{
    Surface sheet(width, height, colour);
    Field pulp = strands(4, seed + 1, drifting(width, height, 20, 0, 3 * Pi, seed));
    // The fine cloud joins the fibres before the relief is made, and the factors stay tiny, so
    // that the paper is nearly even.
    pulp.add(cloud(width, height, width / 4, height / 4, seed + 2), 1.2f);
    sheet.relief.add(pulp, 0.075f);
    sheet.tint(cloud(width, height, width / 26, height / 26, seed + 3), 0.006f);
    sheet.tint(cloud(width, height, 4, 4, seed + 4), 0.006f);
    return sheet;
}
