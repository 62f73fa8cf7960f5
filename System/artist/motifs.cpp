/*
 * Draws the small pictures from which signs can be put together, each at a place that the caller
 * gives or, for the album and the notes, at fixed coordinates. Parts are painted from back to
 * front, and most closed outlines go through shape(), which fills them and draws their edge in
 * ink. The functions leave their last pen and brush in the painter, so callers must set their own
 * before drawing on. Several motifs are defined in units of their size and mapped before drawing,
 * which scales the outline but not the pen.
 */
#include "motifs.h"

#include <QFont>

#include <cmath>
#include <numbers>

QPen line(const QColor &colour, qreal width)
{
    return QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}

// Pen and brush stay set afterwards; sheet() uses this to draw its fold with the same pen.
void shape(QPainter &p, const QPainterPath &path, const QBrush &fill, qreal width)
{
    p.setPen(line(Ink, width));
    p.setBrush(fill);
    p.drawPath(path);
}

// Tied to the coordinates of the rectangle, not to the shape filled with it. Beyond the rectangle
// the end colours continue.
QLinearGradient fall(const QRectF &rect, const QColor &top, const QColor &bottom)
{
    QLinearGradient gradient(rect.topLeft(), rect.bottomLeft());
    gradient.setColorAt(0, top);
    gradient.setColorAt(1, bottom);
    return gradient;
}

QPainterPath box(const QRectF &rect, qreal radius)
{
    QPainterPath path;
    path.addRoundedRect(rect, radius, radius);
    return path;
}

// The fold is the length cut from the upper right corner along both sides; the line drawn last
// shows the flap turned down.
void sheet(QPainter &p, const QRectF &r, qreal fold)
{
    QPainterPath path;
    path.moveTo(r.topLeft());
    path.lineTo(r.right() - fold, r.top());
    path.lineTo(r.right(), r.top() + fold);
    path.lineTo(r.bottomRight());
    path.lineTo(r.bottomLeft());
    path.closeSubpath();
    shape(p, path, fall(r, Leaf, LeafShade));
    p.setBrush(Qt::NoBrush);
    p.drawPolyline(QPolygonF({{r.right() - fold, r.top()},
                              {r.right() - fold, r.top() + fold},
                              {r.right(), r.top() + fold}}));
}

// A photograph: hills under a sun.
void photo(QPainter &p, const QRectF &r, bool hasBorder)
{
    const QRectF picture = hasBorder ? r.adjusted(2, 2, -2, -2) : r;
    if (hasBorder)
        shape(p, box(r, 1), Leaf);
    // The clip keeps sun and hills inside the picture and must not outlast it, so restore() brings
    // back the state of the caller.
    p.save();
    p.setClipRect(picture);
    p.setPen(Qt::NoPen);
    p.fillRect(picture, fall(picture, "#8dc0e6", "#d9ecf6"));
    p.setBrush(Gold);
    // The radius depends on the height alone, so the sun stays round in wide pictures.
    const qreal sun = picture.height() * 0.15;
    p.drawEllipse(picture.topLeft() + QPointF(picture.width() * 0.74, picture.height() * 0.30), sun,
                  sun);
    QPainterPath hills;
    hills.moveTo(picture.bottomLeft());
    hills.lineTo(picture.left(), picture.top() + picture.height() * 0.68);
    hills.lineTo(picture.left() + picture.width() * 0.34, picture.top() + picture.height() * 0.36);
    hills.lineTo(picture.left() + picture.width() * 0.60, picture.top() + picture.height() * 0.70);
    hills.lineTo(picture.left() + picture.width() * 0.74, picture.top() + picture.height() * 0.56);
    hills.lineTo(picture.right(), picture.top() + picture.height() * 0.78);
    hills.lineTo(picture.bottomRight());
    p.setBrush(Green);
    p.drawPath(hills);
    p.restore();
}

void openBook(QPainter &p, const QRectF &r)
{
    const qreal c = r.center().x(), h = r.height();
    // Draws either leaf: w is negative for an edge left of the middle, which mirrors the curves.
    // For a book from 2 to 38 the middle is 20, and the edges 4 and 36 give w = -16 and 16.
    const auto leaf = [&](qreal edge) {
        const qreal w = edge - c;
        QPainterPath path;
        path.moveTo(c, r.top() + 0.14 * h);
        path.cubicTo(c + 0.25 * w, r.top() - 0.02 * h, c + 0.7 * w, r.top(), edge,
                     r.top() + 0.06 * h);
        path.lineTo(edge, r.bottom() - 0.12 * h);
        path.cubicTo(c + 0.7 * w, r.bottom() - 0.18 * h, c + 0.25 * w, r.bottom() - 0.20 * h, c,
                     r.bottom() - 0.04 * h);
        path.closeSubpath();
        return path;
    };
    const QRectF cover(r.left(), r.top() + 0.16 * h, r.width(), 0.84 * h);
    shape(p, box(cover), fall(r, CoverLight, Cover));
    // The gradient spans the whole book and both leaves are filled with it, so the shadow is
    // darkest at the spine and meets there without a step.
    QLinearGradient fold(r.topLeft(), r.topRight());
    fold.setColorAt(0.38, Leaf);
    fold.setColorAt(0.5, "#c3ced8");
    fold.setColorAt(0.62, Leaf);
    shape(p, leaf(r.left() + 2), fold);
    shape(p, leaf(r.right() - 2), fold);
}

void album(QPainter &p)
{
    // The left page spans about x = 4 to 20 and holds the photograph, the right one holds three
    // lines of writing. These numbers belong to this rectangle and have to move with it.
    openBook(p, {2, 8, 36, 26});
    photo(p, {6.5, 13, 11, 11}, false);
    p.setPen(line(CoverLight));
    for (const qreal y : {15.0, 18.5, 22.0})
        p.drawLine(QPointF(23, y), QPointF(33, y - 0.5));
}

void closedBook(QPainter &p, const QRectF &r)
{
    // Depth of the visible leaves and back board. The front board ends this far above the bottom;
    // with a height of 30 that is 3.9.
    const qreal edge = 0.13 * r.height();
    shape(p, box(r, 2), fall(r, CoverLight, Cover)); // the back board, seen below the leaves
    // Begins 1 above the lower edge of the front board, which is painted later and hides the
    // overlap, and ends 2 above the bottom, where the back board shows.
    const QRectF leaves(r.left() + 3, r.bottom() - edge - 1, r.width() - 3, edge - 1);
    p.setPen(Qt::NoPen);
    p.setBrush(Leaf);
    p.drawRect(leaves);
    const QRectF front(r.left(), r.top(), r.width(), r.height() - edge);
    shape(p, box(front, 2), fall(front, CoverLight, Cover));
    p.setPen(line(Ink, 1.1));
    p.drawLine(QPointF(r.left() + 4, r.top() + 0.5), QPointF(r.left() + 4, front.bottom() - 0.5));
    const QRectF label(r.left() + 0.36 * r.width(), r.top() + 0.2 * r.height(), 0.45 * r.width(),
                       0.2 * r.height());
    p.setPen(Qt::NoPen);
    p.setBrush(GoldLight);
    p.drawRoundedRect(label, 0.8, 0.8);
}

void folder(QPainter &p, const QRectF &r, const std::function<void()> &inside)
{
    QPainterPath back;
    back.moveTo(r.left(), r.bottom());
    back.lineTo(r.left(), r.top() + 1.5);
    back.lineTo(r.left() + 1.5, r.top());
    back.lineTo(r.left() + 0.34 * r.width(), r.top());
    back.lineTo(r.left() + 0.44 * r.width(), r.top() + 3.5);
    back.lineTo(r.right() - 2, r.top() + 3.5);
    back.lineTo(r.right() - 2, r.bottom());
    back.closeSubpath();
    shape(p, back, Gold);
    // Runs between back and front, so that the front covers the lower part of the contents. It may
    // be empty, and it may change pen and brush, but must restore any transform or clip.
    if (inside)
        inside();
    QPainterPath front;
    const qreal top = r.top() + 0.42 * r.height();
    front.moveTo(r.left(), r.bottom());
    front.lineTo(r.left() + 3.5, top);
    front.lineTo(r.right() + 2, top);
    front.lineTo(r.right() - 2, r.bottom());
    front.closeSubpath();
    shape(p, front, fall(QRectF(r.left(), top, r.width(), r.bottom() - top), GoldLight, Gold));
}

void star(QPainter &p, const QPointF &centre, qreal size)
{
    QPainterPath path;
    path.moveTo(centre + QPointF(0, -size));
    // Adds an inner corner and then a point for each quarter turn. For i = 1 these lie at -45 and
    // 0 degrees, the upper right and the right; i = 4 ends at the top again, where the path began.
    for (int i = 1; i <= 4; ++i) {
        const qreal angle = (i * 90 - 90) * std::numbers::pi / 180;
        const qreal between = angle - std::numbers::pi / 4;
        path.lineTo(centre + QPointF(std::cos(between), std::sin(between)) * size * 0.32);
        path.lineTo(centre + QPointF(std::cos(angle), std::sin(angle)) * size);
    }
    p.setPen(line(Ink, 1.2));
    p.setBrush(GoldLight);
    p.drawPath(path);
}

void arrow(QPainter &p, const QPainterPath &way, const QColor &colour, qreal width, qreal head)
{
    const QPointF tip = way.pointAtPercent(1);
    // Path angles count counterclockwise while y grows downwards here, hence the minus sign.
    const qreal angle = -way.angleAtPercent(1) * std::numbers::pi / 180;
    const QPointF ahead(std::cos(angle), std::sin(angle)), aside(-ahead.y(), ahead.x());
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(Qt::FlatCap);
    QPainterPath path = stroker.createStroke(way);
    QPainterPath point;
    // The head reaches beyond the end of the way by its own length, so the way must end that much
    // short of the target. Its base lies 0.6 behind the end to overlap the shaft, and uniting both
    // leaves one outline without a line between them.
    point.addPolygon(QPolygonF(
        {tip + ahead * head, tip + aside * head - ahead * 0.6, tip - aside * head - ahead * 0.6}));
    point.closeSubpath();
    path = path.united(point);
    shape(p, path, colour, 1.2);
}

void disc(QPainter &p, const QPointF &centre, qreal radius)
{
    QConicalGradient shine(centre, 30);
    const QColor light("#f6fafd"), grey("#b9c7d3");
    // The first and last colours are the same, otherwise a hard edge would show where the circle
    // closes. Light at 0.5 puts a second shine opposite the first.
    shine.setColorAt(0, light);
    shine.setColorAt(0.12, grey);
    shine.setColorAt(0.25, "#d8cfe6");
    shine.setColorAt(0.38, grey);
    shine.setColorAt(0.5, light);
    shine.setColorAt(0.62, grey);
    shine.setColorAt(0.75, "#cfe3d8");
    shine.setColorAt(0.88, grey);
    shine.setColorAt(1, light);
    QPainterPath path;
    path.addEllipse(centre, radius, radius);
    shape(p, path, shine);
    p.setBrush(Leaf);
    p.setPen(line(Ink, 1.2));
    p.drawEllipse(centre, radius * 0.26, radius * 0.26);
}

void flame(QPainter &p, const QPointF &foot, qreal size)
{
    // Both tongues start at the foot and rise to 1.3 times their size. With size 10 the outer tip
    // is 13 above the foot, and the inner one, at 0.55 and shifted up by 0.8, about 8.
    const auto tongue = [&](qreal s) {
        QPainterPath path;
        path.moveTo(foot);
        path.cubicTo(foot + QPointF(-0.62, -0.02) * s, foot + QPointF(-0.56, -0.62) * s,
                     foot + QPointF(-0.16, -0.82) * s);
        path.cubicTo(foot + QPointF(-0.06, -0.95) * s, foot + QPointF(-0.04, -1.12) * s,
                     foot + QPointF(-0.02, -1.3) * s);
        path.cubicTo(foot + QPointF(0.34, -1.1) * s, foot + QPointF(0.64, -0.06) * s, foot);
        return path;
    };
    shape(p, tongue(size), Red, 1.2);
    p.setPen(Qt::NoPen);
    p.setBrush(GoldLight);
    p.drawPath(tongue(size * 0.55).translated(0.2, -0.8));
}

void letter(QPainter &p, const QRectF &r, const QString &text, const QColor &colour, bool isBold,
            bool isItalic)
{
    QFont font("DejaVu Serif");
    // Any size would do, as the outline is scaled to fit; a large one keeps it precise.
    font.setPixelSize(100);
    font.setBold(isBold);
    font.setItalic(isItalic);
    QPainterPath path;
    path.addText(0, 0, font, text);
    // Bounds of the drawn outline rather than of the line of text, so the letter is centred by
    // what is visible. The text has to leave some ink, because these sizes are divisors below.
    const QRectF size = path.boundingRect();
    // The smaller ratio fits both ways without distortion: an outline of 50 by 80 in a field of 20
    // by 20 is scaled by 0.25 to 12.5 by 20.
    const qreal scale = std::min(r.width() / size.width(), r.height() / size.height());
    // Read from the bottom up: the outline is centred on the origin, then scaled, then moved to
    // the middle of the field.
    QTransform place;
    place.translate(r.center().x(), r.center().y());
    place.scale(scale, scale);
    place.translate(-size.center().x(), -size.center().y());
    p.fillPath(place.map(path), colour);
}

void notes(QPainter &p)
{
    QPainterPath path;
    path.addRect(14.2, 8, 2.6, 22);
    path.addRect(28.4, 5.5, 2.6, 21);
    path.addPolygon(QPolygonF({{14.2, 8}, {31, 4.4}, {31, 10.4}, {14.2, 14}, {14.2, 8}}));
    for (const QPointF &head : {QPointF(12.2, 30), QPointF(26.4, 26.6)}) {
        QPainterPath oval;
        // Made around the origin, so that the rotation tilts the head in place before it is moved
        // to its stem.
        oval.addEllipse(QPointF(), 4.9, 3.7);
        QTransform place;
        place.translate(head.x(), head.y());
        place.rotate(-18);
        path = path.united(place.map(oval));
    }
    // Simplifying removes the edges inside the overlaps of stems, beam and heads, which the pen
    // would otherwise draw.
    shape(p, path.simplified(), fall({0, 4, 40, 32}, CoverLight, Cover), 1.3);
}

void clockFace(QPainter &p, const QPointF &centre, qreal radius)
{
    QPainterPath path;
    path.addEllipse(centre, radius, radius);
    shape(p, path, GoldLight, 1.4);
    p.setPen(line(Ink, 1.4));
    // The longer hand points straight up, the shorter one to the right and a little down.
    p.drawLine(centre, centre + QPointF(0, -radius * 0.62));
    p.drawLine(centre, centre + QPointF(radius * 0.48, radius * 0.1));
}

void turningLeaf(QPainter &p, const QRectF &r)
{
    openBook(p, r);
    // The same shares of the height as in openBook(), so that the leaf is fixed to the fold at its
    // upper and lower ends. Change them together. The offsets below are plain units and do not
    // grow with the book.
    const qreal c = r.center().x(), foot = r.bottom() - 0.04 * r.height(),
                top = r.top() + 0.14 * r.height();
    QPainterPath leaf;
    leaf.moveTo(c, top);
    leaf.cubicTo(c + 2, top - 7, c + 7, top - 7.5, c + 11, top - 6);
    leaf.cubicTo(c + 8.5, top + 2, c + 8.5, foot - 12, c + 9.5, foot - 6.5);
    leaf.cubicTo(c + 6, foot - 7.5, c + 2, foot - 6, c, foot);
    leaf.closeSubpath();
    QLinearGradient bend(c, 0, c + 11, 0);
    bend.setColorAt(0, "#c3ced8");
    bend.setColorAt(0.5, Leaf);
    bend.setColorAt(1, GoldLight);
    shape(p, leaf, bend);
}

void pointer(QPainter &p, const QPointF &tip, qreal size)
{
    // The tip is the origin, so the given point is exactly where the pointer points. It is 1.14
    // times the size high.
    QPolygonF outline(
        {{0, 0}, {0, 1.0}, {0.24, 0.78}, {0.4, 1.14}, {0.56, 1.07}, {0.41, 0.72}, {0.72, 0.70}});
    QTransform place;
    place.translate(tip.x(), tip.y());
    place.scale(size, size);
    QPainterPath path;
    path.addPolygon(place.map(outline));
    path.closeSubpath();
    shape(p, path, Leaf, 1.4);
}

void bookshelf(QPainter &p, const QRectF &r)
{
    const QColor oak("#c99a63"), oakShade("#a87642");
    shape(p, box(r, 1.5), oakShade);
    const qreal post = 0.075 * r.width(), board = 0.1 * r.height();
    // Three boards and two rooms fill the height: with 40, a board is 4 and a room 14.
    const qreal room = (r.height() - 3 * board) / 2;
    const QList<QList<QColor>> rows {{Cover, Red, CoverLight, Leaf, Gold},
                                     {Green, Leaf, Cover, Gold, Red}};
    for (int row = 0; row < 2; ++row) {
        const QRectF inside(r.left() + post, r.top() + board + row * (room + board),
                            r.width() - 2 * post, room);
        p.fillRect(inside, QColor("#6b4a2c"));
        const qreal width = inside.width() / 5;
        for (int i = 0; i < 5; ++i) {
            // Tall and low books alternate, starting with a tall one in the upper row and a low
            // one in the lower.
            const qreal height = room * (i % 2 == row ? 0.9 : 0.76);
            const QRectF book(inside.left() + i * width, inside.bottom() - height, width, height);
            p.setPen(line(Ink, 0.8));
            p.setBrush(rows.at(row).at(i));
            p.drawRect(book);
        }
    }
    // The boards come after the books and cover the pen lines at their feet; the outline is then
    // drawn again over everything.
    for (int i = 0; i < 3; ++i)
        p.fillRect(QRectF(r.left() + 0.6, r.top() + 0.5 + i * (room + board), r.width() - 1.2,
                          board - 0.6),
                   oak);
    p.setPen(line(Ink));
    p.setBrush(Qt::NoBrush);
    p.drawPath(box(r, 1.5));
}

void spanner(QPainter &p, const QPointF &jaw, qreal size)
{
    // Built upright in units of the size, with the middle of the head at the origin and the handle
    // downwards. The turn by -45 degrees then sends the handle to the lower right and the mouth to
    // the upper left.
    QPainterPath path;
    path.addEllipse(QPointF(), 0.27, 0.27);
    path = path.united(box({-0.11, 0.1, 0.22, 0.9}, 0.11));
    QPainterPath mouth = box({-0.1, -0.4, 0.2, 0.42}, 0.03);
    QTransform place;
    place.translate(jaw.x(), jaw.y());
    place.rotate(-45);
    place.scale(size, size);
    shape(p, place.map(path.subtracted(mouth)), fall({jaw, QSizeF(size, size)}, Leaf, "#aebccb"),
          1.3);
}

void magnifier(QPainter &p, const QPointF &centre, qreal radius)
{
    // Has length 1, so the factors below are distances in radii towards the lower right.
    const QPointF slant(std::numbers::sqrt2 / 2, std::numbers::sqrt2 / 2);
    // A wide ink line under a narrower gold one leaves an edge of (0.72 - 0.4) / 2 = 0.16 radii on
    // each side. The rim is made the same way, and being painted later it hides the start of the
    // handle.
    p.setPen(line(Ink, 0.72 * radius));
    p.drawLine(centre + slant * 1.2 * radius, centre + slant * 2.05 * radius);
    p.setPen(line(Gold, 0.4 * radius));
    p.drawLine(centre + slant * 1.25 * radius, centre + slant * 2.05 * radius);
    p.setPen(line(Ink, 0.42 * radius));
    // Partly transparent, so whatever was painted before shows through the glass.
    p.setBrush(QColor(214, 236, 250, 170));
    p.drawEllipse(centre, radius, radius);
    p.setPen(line(Leaf, 0.16 * radius));
    p.setBrush(Qt::NoBrush);
    p.drawEllipse(centre, radius, radius);
}

void pencil(QPainter &p, const QPointF &tip, qreal size)
{
    QTransform place;
    place.translate(tip.x(), tip.y());
    // The pencil is described standing on its tip, with y negative upwards; the turn leans it to
    // the upper right while the tip stays at its point.
    place.rotate(45);
    place.scale(size, size);
    // Maps the corners instead of scaling the painter, so the outline stays 1.2 wide at any size.
    const auto part = [&](const QPolygonF &outline, const QColor &colour) {
        QPainterPath path;
        path.addPolygon(place.map(outline));
        path.closeSubpath();
        shape(p, path, colour, 1.2);
    };
    part({{-0.13, -0.26}, {0.13, -0.26}, {0.13, -0.86}, {-0.13, -0.86}}, Gold);
    part({{-0.13, -0.86}, {0.13, -0.86}, {0.13, -1.02}, {-0.13, -1.02}}, Red);
    part({{0, 0}, {0.13, -0.26}, {-0.13, -0.26}}, "#f6e3c3");
}
