#include "signs.h"

#include "materials.h"

#include <QFont>
#include <QPainter>
#include <QPainterPath>

#include <cmath>
#include <functional>
#include <numbers>

namespace
{
// One set of colours for all signs.
const QColor Ink("#2f4560");
const QColor Cover("#3f73a8");
const QColor CoverLight("#6fa0d0");
const QColor Leaf("#ffffff");
const QColor LeafShade("#dfe5ea");
const QColor Gold("#e9a93c");
const QColor GoldLight("#f8d489");
const QColor Red("#d25b41");
const QColor Green("#6da35b");
const QColor Sky("#a9d0ec");

using Sign = std::function<void(QPainter &)>; // draws in a square of 40

QPen line(const QColor &colour, qreal width = 1.5)
{
    return QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}

void shape(QPainter &p, const QPainterPath &path, const QBrush &fill, qreal width = 1.5)
{
    p.setPen(line(Ink, width));
    p.setBrush(fill);
    p.drawPath(path);
}

QLinearGradient fall(const QRectF &rect, const QColor &top, const QColor &bottom)
{
    QLinearGradient gradient(rect.topLeft(), rect.bottomLeft());
    gradient.setColorAt(0, top);
    gradient.setColorAt(1, bottom);
    return gradient;
}

QPainterPath box(const QRectF &rect, qreal radius = 1.5)
{
    QPainterPath path;
    path.addRoundedRect(rect, radius, radius);
    return path;
}

void sheet(QPainter &p, const QRectF &r, qreal fold = 5)
{
    QPainterPath path;
    path.moveTo(r.topLeft());
    path.lineTo(r.right() - fold, r.top());
    path.lineTo(r.right(), r.top() + fold);
    path.lineTo(r.bottomRight());
    path.lineTo(r.bottomLeft());
    path.closeSubpath();
    shape(p, path, fall(r, Leaf, LeafShade));
    if (fold > 0) {
        QPainterPath corner;
        corner.moveTo(r.right() - fold, r.top());
        corner.lineTo(r.right() - fold, r.top() + fold);
        corner.lineTo(r.right(), r.top() + fold);
        p.setBrush(Qt::NoBrush);
        p.drawPath(corner);
    }
}

// A photograph: hills under a sun.
void photo(QPainter &p, const QRectF &r, bool hasBorder = true)
{
    const QRectF picture = hasBorder ? r.adjusted(2, 2, -2, -2) : r;
    if (hasBorder)
        shape(p, box(r, 1), Leaf);
    p.save();
    p.setClipRect(picture);
    p.setPen(Qt::NoPen);
    p.fillRect(picture, fall(picture, "#8dc0e6", "#d9ecf6"));
    p.setBrush(Gold);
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

struct Spread {
    QPainterPath cover, left, right;
};

Spread spread(const QRectF &r)
{
    const qreal c = r.center().x(), h = r.height();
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
    Spread book;
    book.left = leaf(r.left() + 2);
    book.right = leaf(r.right() - 2);
    book.cover = box(QRectF(r.left(), r.top() + 0.16 * h, r.width(), 0.84 * h), 1.5);
    return book;
}

void openBook(QPainter &p, const QRectF &r)
{
    const Spread book = spread(r);
    shape(p, book.cover, fall(r, CoverLight, Cover));
    QLinearGradient fold(r.topLeft(), r.topRight());
    fold.setColorAt(0, Leaf);
    fold.setColorAt(0.38, Leaf);
    fold.setColorAt(0.5, "#c3ced8");
    fold.setColorAt(0.62, Leaf);
    fold.setColorAt(1, Leaf);
    shape(p, book.left, fold);
    shape(p, book.right, fold);
}

void closedBook(QPainter &p, const QRectF &r)
{
    const qreal edge = 0.13 * r.height();
    shape(p, box(r, 2), fall(r, CoverLight, Cover)); // the back board, seen below the leaves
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

void folder(QPainter &p, const QRectF &r, const std::function<void()> &inside = {})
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

// An arrow along a curve; the head points the way the curve ends.
void arrow(QPainter &p, const QPainterPath &way, const QColor &colour, qreal width = 3,
           qreal head = 5.5)
{
    const QPointF tip = way.pointAtPercent(1);
    const qreal angle = -way.angleAtPercent(1) * std::numbers::pi / 180;
    const QPointF ahead(std::cos(angle), std::sin(angle)), aside(-ahead.y(), ahead.x());
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(Qt::FlatCap);
    QPainterPath path = stroker.createStroke(way);
    QPainterPath point;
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

void letter(QPainter &p, const QRectF &r, const QString &text, const QColor &colour,
            bool isBold = true, bool isItalic = false)
{
    QFont font("DejaVu Serif");
    font.setPixelSize(100);
    font.setBold(isBold);
    font.setItalic(isItalic);
    QPainterPath path;
    path.addText(0, 0, font, text);
    const QRectF size = path.boundingRect();
    const qreal scale = std::min(r.width() / size.width(), r.height() / size.height());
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
        oval.addEllipse(QPointF(), 4.9, 3.7);
        QTransform place;
        place.translate(head.x(), head.y());
        place.rotate(-18);
        path = path.united(place.map(oval));
    }
    shape(p, path.simplified(), fall({0, 4, 40, 32}, CoverLight, Cover), 1.3);
}

void clock(QPainter &p, const QPointF &centre, qreal radius)
{
    QPainterPath path;
    path.addEllipse(centre, radius, radius);
    shape(p, path, GoldLight, 1.4);
    p.setPen(line(Ink, 1.4));
    p.drawLine(centre, centre + QPointF(0, -radius * 0.62));
    p.drawLine(centre, centre + QPointF(radius * 0.48, radius * 0.1));
}

void turningLeaf(QPainter &p, const QRectF &r)
{
    openBook(p, r);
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

// A spread whose two leaves carry the same thing: its halves are the buttons for left and right.
Sign pair(const std::function<void(QPainter &, const QRectF &)> &onLeaf)
{
    return [onLeaf](QPainter &p) {
        openBook(p, {3, 8, 34, 25});
        onLeaf(p, {7, 12, 10.5, 14.5});
        onLeaf(p, {22.5, 12, 10.5, 14.5});
    };
}

void twoSheets(QPainter &p, const QRectF &r)
{
    for (const QPointF &shift : {QPointF(0, 0), QPointF(3, 3.2)}) {
        const QRectF leaf(r.topLeft() + shift + QPointF(0.2, 0.2), QSizeF(7, 9.6));
        shape(p, box(leaf, 0.5), shift.isNull() ? CoverLight : GoldLight, 1.2);
    }
}

const QList<std::pair<QString, Sign>> &toolSigns()
{
    static const QList<std::pair<QString, Sign>> signs {
        {"New",
         [](QPainter &p) {
             closedBook(p, {7, 8, 22, 27});
             star(p, {29, 11}, 8);
         }},
        {"Open",
         [](QPainter &p) {
             openBook(p, {3, 13, 34, 23});
             QPainterPath way;
             way.moveTo(20, 22);
             way.lineTo(20, 11);
             arrow(p, way, Gold, 4.4, 6);
         }},
        {"Folder",
         [](QPainter &p) {
             folder(p, {4, 8, 32, 26}, [&p] { photo(p, {13, 5, 17, 16}); });
         }},
        {"CopyFrom",
         [](QPainter &p) {
             photo(p, {4, 4, 17, 14});
             openBook(p, {9, 19, 28, 18});
             QPainterPath way;
             way.moveTo(24, 9);
             way.cubicTo(29, 9, 30.5, 11, 30.5, 17);
             arrow(p, way, Gold, 3.6, 5.4);
         }},
        {"Copy", pair(twoSheets)},
        {"Paste",
         [](QPainter &p) {
             shape(p, box({6, 7, 23, 28}, 2), fall({6, 7, 23, 28}, "#c99a63", "#a87642"));
             p.setPen(Qt::NoPen);
             p.setBrush(Leaf);
             p.drawRect(QRectF(9, 11, 17, 21));
             shape(p, box({12, 4.5, 11, 6}, 1.5), LeafShade);
             sheet(p, {16, 16, 18, 20}, 5);
             p.setPen(line(CoverLight, 1.5));
             for (const qreal y : {24.5, 28.0, 31.5})
                 p.drawLine(QPointF(19.5, y), QPointF(30.5, y));
         }},
        {"Insert", pair([](QPainter &p, const QRectF &r) {
             shape(p, box(r.adjusted(0, 2, 0, -2.5), 0.5), Leaf, 1.2);
             photo(p, r.adjusted(0.7, 2.7, -0.7, -3.2), false);
         })},
        {"Annotate",
         pair([](QPainter &p, const QRectF &r) { letter(p, r.adjusted(0, 1, 0, -3), "A", Red); })},
        {"Overview",
         [](QPainter &p) {
             shape(p, box({5, 5, 30, 30}, 2), fall({5, 5, 30, 30}, Leaf, LeafShade));
             const QList<QColor> colours {CoverLight, Gold, Green, Green, Sky,
                                          Red,        Gold, Cover, Sky};
             for (int i = 0; i < 9; ++i) {
                 const QRectF thumb(8.5 + i % 3 * 8.2, 8.5 + i / 3 * 8.2, 6.6, 6.6);
                 p.setPen(Qt::NoPen);
                 p.setBrush(colours.at(i));
                 p.drawRoundedRect(thumb, 0.8, 0.8);
             }
         }},
        {"Audio", notes},
        {"Autoflip",
         [](QPainter &p) {
             turningLeaf(p, {3, 11, 34, 23});
             clock(p, {29.5, 28.5}, 7.5);
         }},
        {"Select",
         [](QPainter &p) {
             photo(p, {9, 9, 20, 17}, false);
             QPen dashes = line(Ink, 1.6);
             dashes.setCapStyle(Qt::FlatCap);
             dashes.setDashPattern({2, 1.6});
             p.setPen(dashes);
             p.setBrush(Qt::NoBrush);
             p.drawRect(QRectF(5.5, 5.5, 27, 24));
             pointer(p, {20, 17}, 17);
         }},
        {"Burn",
         [](QPainter &p) {
             disc(p, {18, 18.5}, 14);
             flame(p, {28.5, 36.5}, 13.5);
         }},
    };
    return signs;
}

QImage blank(const QSize &size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

QImage drawn(const Sign &sign, const QSize &size = {40, 40})
{
    QImage image = blank(size);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const qreal scale = std::min(size.width(), size.height()) / 40.0;
    painter.translate((size.width() - 40 * scale) / 2, (size.height() - 40 * scale) / 2);
    painter.scale(scale, scale);
    sign(painter);
    painter.end();
    return image;
}

QImage greyed(const QImage &image)
{
    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        auto *pixels = reinterpret_cast<QRgb *>(result.scanLine(y));
        for (int x = 0; x < result.width(); ++x) {
            const int grey = 70 + qGray(pixels[x]) * 6 / 10;
            pixels[x] = qRgba(grey, grey, grey, qAlpha(pixels[x]) * 4 / 10);
        }
    }
    return result;
}

// The sign one pixel deeper, on a button that is held down.
QImage pressed(const QImage &image, const QRectF &button)
{
    QImage result = blank(image.size());
    QPainter painter(&result);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(40, 62, 88, 120), 1));
    painter.setBrush(fall(button, QColor(62, 98, 138, 105), QColor(96, 140, 186, 70)));
    painter.drawRoundedRect(button, 4, 4);
    painter.drawImage(1, 1, image);
    return result;
}

void addToolPictures(QMap<QString, QImage> &pictures)
{
    for (const auto &[name, sign] : toolSigns()) {
        const QImage active = drawn(sign);
        const bool isPair = name == u"Copy" || name == u"Insert" || name == u"Annotate";
        const auto add = [&, &name = name](const QString &side, const QRect &part,
                                           const QRectF &button) {
            const QImage half = active.copy(part);
            pictures[name + side + "_Active"] = half;
            pictures[name + side + "_Inactive"] = greyed(half);
            pictures[name + side + "_Clicked"] = pressed(half, button);
        };
        if (isPair) { // each half is a button of its own
            add("L", {0, 0, 20, 40}, {0.5, 0.5, 19, 39});
            add("R", {20, 0, 20, 40}, {0.5, 0.5, 19, 39});
        } else {
            add("", active.rect(), {0.5, 0.5, 39, 39});
        }
    }
}

// Pictures given pixel by pixel; a blank is see-through.
QImage fromRows(const QStringList &rows, const QMap<QChar, QColor> &colours)
{
    QImage image(int(rows.first().size()), int(rows.size()), QImage::Format_ARGB32);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixelColor(x, y, colours.value(rows.at(y).at(x), Qt::transparent));
    return image;
}

void addFlippingControl(QMap<QString, QImage> &pictures)
{
    const QStringList next {
        "                 ", "                 ", "     #           ", "     ##          ",
        "     #+#         ", "     #++#        ", "     #+++#       ", "     #++++#      ",
        "     #+++++#     ", "     #++++#      ", "     #+++#       ", "     #++#        ",
        "     #+#         ", "     ##          ", "     #           ", "                 ",
    };
    const QStringList last {
        "                 ", "                 ", "                 ", "  #    #     ### ",
        "  ##   ##    #+# ", "  #+#  #+#   #+# ", "  #++# #++#  #+# ", "  #+++##+++# #+# ",
        "  #++++#++++##+# ", "  #+++##+++# #+# ", "  #++# #++#  #+# ", "  #+#  #+#   #+# ",
        "  ##   ##    #+# ", "  #    #     ### ", "                 ", "                 ",
    };
    const QMap<QChar, QColor> bright {{'#', "#000080"}, {'+', "#008000"}, {' ', "#d4d0c8"}};
    const QMap<QChar, QColor> grey {{'#', "#808080"}, {'+', "#c0c0c0"}, {' ', "#d4d0c8"}};
    for (const auto &[suffix, colours] :
         {std::pair(QString(), bright), std::pair(QString("2"), grey)}) {
        const QImage ahead = fromRows(next, colours), toEnd = fromRows(last, colours);
        pictures["image_Next" + suffix] = ahead;
        pictures["image_Previous" + suffix] = ahead.mirrored(true, false);
        pictures["image_Last" + suffix] = toEnd;
        pictures["image_First" + suffix] = toEnd.mirrored(true, false);
    }
}

// Line signs for the small buttons of the text tool, in a square of 22.
void addTextTool(QMap<QString, QImage> &pictures)
{
    const auto add = [&pictures](const QString &name, const Sign &sign) {
        pictures[name] = drawn(
            [&sign](QPainter &p) {
                p.scale(40 / 22.0, 40 / 22.0);
                sign(p);
            },
            {22, 22});
    };
    const auto turned = [](QPainter &p) {
        QPainterPath way;
        way.moveTo(17.5, 17);
        way.cubicTo(19, 9.5, 13, 7, 7.6, 8.4);
        p.setPen(line(Cover, 2.2));
        p.setBrush(Qt::NoBrush);
        p.drawPath(way);
        p.setPen(Qt::NoPen);
        p.setBrush(Cover);
        p.drawPolygon(QPolygonF({{2.6, 9.8}, {8.6, 4.4}, {9.8, 12}}));
    };
    add("editUndo", turned);
    add("editRedo", [turned](QPainter &p) {
        p.translate(22, 0);
        p.scale(-1, 1);
        turned(p);
    });
    add("editCopy", [](QPainter &p) {
        shape(p, box({3.5, 2.5, 10, 13}, 1), LeafShade, 1.2);
        shape(p, box({8.5, 6.5, 10, 13}, 1), Leaf, 1.2);
        p.setPen(line(CoverLight, 1.2));
        for (const qreal y : {10.5, 13.0, 15.5})
            p.drawLine(QPointF(11, y), QPointF(16, y));
    });
    add("editCut", [](QPainter &p) {
        p.setPen(line(Ink, 1.8));
        p.drawLine(QPointF(7.2, 2.8), QPointF(13.6, 14.4));
        p.drawLine(QPointF(14.8, 2.8), QPointF(8.4, 14.4));
        p.setPen(line(Red, 1.9));
        p.setBrush(Qt::NoBrush);
        p.drawEllipse(QPointF(6.6, 16.6), 2.6, 2.6);
        p.drawEllipse(QPointF(15.4, 16.6), 2.6, 2.6);
    });
    add("editPaste", [](QPainter &p) {
        shape(p, box({3.5, 3.5, 12, 15}, 1.5), QColor("#c08f58"), 1.2);
        shape(p, box({6.5, 1.8, 6, 3.6}, 1), LeafShade, 1.1);
        shape(p, box({8.5, 8.5, 10, 11}, 0.8), Leaf, 1.2);
        p.setPen(line(CoverLight, 1.2));
        for (const qreal y : {12.0, 14.5, 17.0})
            p.drawLine(QPointF(11, y), QPointF(16, y));
    });
    add("textBold", [](QPainter &p) { letter(p, {4, 4.5, 14, 13}, "B", Ink); });
    add("textItalic", [](QPainter &p) { letter(p, {4, 4.5, 14, 13}, "I", Ink, false, true); });
    add("textUnderline", [](QPainter &p) {
        letter(p, {4, 3, 14, 12.5}, "U", Ink, false);
        p.fillRect(QRectF(4, 18, 14, 1.6), Ink);
    });
    const auto lines = [&add](const QString &name, const QList<std::pair<qreal, qreal>> &spans) {
        add(name, [spans](QPainter &p) {
            for (int i = 0; i < spans.size(); ++i)
                p.fillRect(QRectF(spans.at(i).first, 4 + 3 * i, spans.at(i).second, 2), Ink);
        });
    };
    lines("textLeft", {{3, 16}, {3, 10}, {3, 14}, {3, 8}, {3, 12}});
    lines("textCenter", {{3, 16}, {6, 10}, {4, 14}, {7, 8}, {5, 12}});
    lines("textRight", {{3, 16}, {9, 10}, {5, 14}, {11, 8}, {7, 12}});
    lines("textjustify", {{3, 16}, {3, 16}, {3, 16}, {3, 16}, {3, 16}});
    add("textBullet", [](QPainter &p) {
        for (const int y : {5, 11, 17}) {
            p.setPen(Qt::NoPen);
            p.setBrush(Red);
            p.drawEllipse(QPointF(5, y), 1.9, 1.9);
            p.fillRect(QRectF(9, y - 1, 10, 2), Ink);
        }
    });
}

// Hands and the magnifier, 32 by 32, black on white so that they show on every page.
enum class Point { Up, Left, Right };

QPainterPath hand()
{
    QPainterPath path = box({11, 2, 4.6, 17}, 2.3); // the forefinger, its tip at 13.3, 2
    path = path.united(box({15.2, 9.6, 4.4, 11}, 2.2));
    path = path.united(box({19.2, 10.6, 4.2, 10}, 2.1));
    path = path.united(box({23, 12, 3.8, 9}, 1.9));
    path = path.united(box({11, 15, 15.8, 11.5}, 4.5));
    path = path.united(box({13, 21, 11.6, 8}, 1.5));
    QPainterPath thumb = box({0, 0, 4.4, 12}, 2.2);
    QTransform place;
    place.translate(5.2, 14.6);
    place.rotate(-38);
    return path.united(place.map(thumb)).simplified();
}

QImage cursor(const Sign &sign, const QPoint &hotSpot)
{
    QImage image = blank({32, 32});
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    sign(painter);
    painter.end();
    image.setOffset(hotSpot);
    return image;
}

void drawHand(QPainter &p, Point way)
{
    p.save();
    if (way != Point::Up) {
        p.translate(way == Point::Left ? 0 : 32, way == Point::Left ? 29 : 29);
        p.scale(way == Point::Left ? 1 : -1, 1);
        p.rotate(-90);
    }
    p.setPen(line(Qt::black, 1.5));
    p.setBrush(Qt::white);
    p.drawPath(hand());
    p.setPen(line(Qt::black, 1.1));
    for (const qreal x : {15.5, 19.4, 23.1})
        p.drawLine(QPointF(x, 14.5), QPointF(x, 18.5));
    p.restore();
}

void addCursors(QMap<QString, QImage> &pictures)
{
    const auto smallArrow = [](QPainter &p, bool toLeft, const QPointF &at) {
        const qreal way = toLeft ? -1 : 1;
        QPainterPath path;
        path.addPolygon(
            QPolygonF({at + QPointF(way * 5, 0), at + QPointF(0, -4.4), at + QPointF(0, -1.6),
                       at + QPointF(-way * 4, -1.6), at + QPointF(-way * 4, 1.6),
                       at + QPointF(0, 1.6), at + QPointF(0, 4.4)}));
        path.closeSubpath();
        p.setPen(line(Qt::black, 1.1));
        p.setBrush(Gold);
        p.drawPath(path);
    };
    pictures["CursorTurnPage"] = cursor(
        [](QPainter &p) {
            QPainterPath leaf; // a leaf curling away above the finger
            leaf.moveTo(17.5, 9);
            leaf.lineTo(17.5, 1.5);
            leaf.lineTo(30.5, 1.5);
            leaf.cubicTo(30.5, 6, 28, 9, 23.5, 9);
            leaf.closeSubpath();
            p.setPen(line(Qt::black, 1.1));
            p.setBrush(GoldLight);
            p.drawPath(leaf);
            QPainterPath curl;
            curl.moveTo(30.5, 1.5);
            curl.cubicTo(27.5, 3.5, 24.5, 3.5, 23, 3);
            curl.cubicTo(24.5, 5, 24.5, 7, 23.5, 9);
            curl.cubicTo(28, 9, 30.5, 6, 30.5, 1.5);
            p.setBrush(Qt::white);
            p.drawPath(curl);
            drawHand(p, Point::Up);
        },
        {13, 2});
    pictures["CursorHoldCorner"] = cursor(
        [](QPainter &p) {
            drawHand(p, Point::Up);
            QPainterPath corner;
            corner.moveTo(1.2, 1.2);
            corner.lineTo(10, 1.2);
            corner.lineTo(1.2, 10);
            corner.closeSubpath();
            p.setPen(line(Qt::black, 1.1));
            p.setBrush(GoldLight);
            p.drawPath(corner);
        },
        {13, 2});
    pictures["CursorStackLeft"] = cursor([](QPainter &p) { drawHand(p, Point::Left); }, {2, 15});
    pictures["CursorStackRight"] = cursor([](QPainter &p) { drawHand(p, Point::Right); }, {29, 15});
    pictures["CursorGoToLeft"] = cursor(
        [&](QPainter &p) {
            drawHand(p, Point::Up);
            smallArrow(p, true, {6, 6});
        },
        {13, 2});
    pictures["CursorGoToRight"] = cursor(
        [&](QPainter &p) {
            drawHand(p, Point::Up);
            smallArrow(p, false, {23, 5.5});
        },
        {13, 2});
    pictures["CursorZoomIn"] = cursor(
        [](QPainter &p) {
            p.setPen(line(Qt::black, 6));
            p.drawLine(QPointF(20, 20), QPointF(27.5, 27.5));
            p.setPen(line(Gold, 3.2));
            p.drawLine(QPointF(20.5, 20.5), QPointF(27.5, 27.5));
            p.setPen(line(Qt::black, 4.2));
            p.setBrush(QColor(255, 255, 255, 150));
            p.drawEllipse(QPointF(12.5, 12.5), 9, 9);
            p.setPen(line(Qt::white, 1.6));
            p.setBrush(Qt::NoBrush);
            p.drawEllipse(QPointF(12.5, 12.5), 9, 9);
            p.setPen(line(Qt::black, 2));
            p.drawLine(QPointF(8.5, 12.5), QPointF(16.5, 12.5));
            p.drawLine(QPointF(12.5, 8.5), QPointF(12.5, 16.5));
        },
        {12, 12});
}

void addDialogPictures(QMap<QString, QImage> &pictures)
{
    const auto sign = [](const QString &name) {
        for (const auto &[key, value] : toolSigns())
            if (key == name)
                return value;
        return Sign();
    };
    const Sign album = [](QPainter &p) {
        openBook(p, {2, 8, 36, 26});
        photo(p, {6.5, 13, 11, 11}, false);
        p.setPen(line(CoverLight, 1.5));
        for (const qreal y : {15.0, 18.5, 22.0})
            p.drawLine(QPointF(23, y), QPointF(33, y - 0.5));
    };
    pictures["Application"] = drawn(album, {80, 80});
    pictures["PictureFolder"] = drawn(sign("Folder"));
    pictures["Album"] = drawn(album);
    pictures["NewDisc"] = drawn([](QPainter &p) {
        disc(p, {18.5, 21}, 15);
        star(p, {30.5, 9.5}, 8.5);
    });
    pictures["ExistingDisc"] = drawn([](QPainter &p) {
        disc(p, {16, 16}, 13.5);
        openBook(p, {11, 20, 27, 17});
    });
    pictures["ReplacedFile"] = drawn(
        [](QPainter &p) {
            sheet(p, {7, 3, 26, 34}, 8);
            photo(p, {11, 15, 18, 15}, false);
        },
        {37, 35});
    pictures["Preview"] = drawn(
        [](QPainter &p) {
            p.scale(40 / 15.0, 40 / 15.0);
            p.setPen(line(Ink, 2.6));
            p.drawLine(QPointF(9.4, 9.4), QPointF(12.8, 12.8));
            p.setPen(line(Ink, 1.5));
            p.setBrush(Sky);
            p.drawEllipse(QPointF(6, 6), 4.2, 4.2);
        },
        {15, 15});
    QImage rotate = blank({16, 13});
    {
        QPainter p(&rotate);
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(line(Qt::black, 1.8));
        p.drawArc(QRectF(3, 2, 9.5, 9.5), 50 * 16, 270 * 16);
        p.setPen(Qt::NoPen);
        p.setBrush(Qt::black);
        p.drawPolygon(QPolygonF({{8.2, 0.2}, {14.4, 0.8}, {11.6, 6.2}}));
    }
    pictures["Rotate"] = rotate;
    pictures["BatchMark"] = fromRows(
        {
            "................",
            "..bbbbbbbb......",
            "..bwwwwwwbb.....",
            "..bwwwwwwbsb....",
            "..bwsssswbbbb...",
            "..bwwwwwwwwwb...",
            "..bwssssssswb...",
            "..bwwwwwwrwwb...",
            "..bwssssrrwwb...",
            "..bwwwwrrrrrrrr.",
            "..bwsswrrrrrrrr.",
            "..bwwwwwrrwwb...",
            "..bwwwwwwrwwb...",
            "..bgggggggggb...",
            "..bbbbbbbbbbb...",
            "................",
        },
        {{'b', Ink}, {'w', Leaf}, {'s', "#a9bccd"}, {'r', Red}, {'g', LeafShade}});
}

// Ridge behind ridge in the mist, under a low sun.
QImage morningHills(int width, int height)
{
    QImage image(width, height, QImage::Format_RGB32);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    QLinearGradient sky(0, 0, 0, height);
    sky.setColorAt(0, "#5d86ac");
    sky.setColorAt(0.35, "#b9cdd6");
    sky.setColorAt(0.58, "#f6dcb4");
    sky.setColorAt(0.7, "#f7c88f");
    p.fillRect(image.rect(), sky);
    const QPointF sun(0.68 * width, 0.47 * height);
    QRadialGradient glow(sun, 0.42 * width);
    glow.setColorAt(0, QColor(255, 246, 220, 255));
    glow.setColorAt(0.075, QColor(255, 244, 214, 250));
    glow.setColorAt(0.095, QColor(255, 232, 184, 150));
    glow.setColorAt(0.4, QColor(255, 220, 160, 55));
    glow.setColorAt(1, QColor(255, 220, 160, 0));
    p.fillRect(image.rect(), glow);
    constexpr int Ridges = 6;
    for (int ridge = 0; ridge < Ridges; ++ridge) {
        const float near = float(ridge) / (Ridges - 1);
        const Field big = cloud(width, 2, 5 + ridge, 1, 500 + quint32(ridge));
        const Field small = cloud(width, 2, 21 + 9 * ridge, 1, 520 + quint32(ridge));
        const Field trees = cloud(width, 2, 150, 1, 540 + quint32(ridge));
        QPainterPath hill;
        hill.moveTo(0, height);
        for (int x = 0; x < width; ++x) {
            const float crest = 0.52f + 0.36f * near - 0.085f * big.at(x, 0)
                - 0.022f * small.at(x, 0) - near * 0.012f * std::abs(trees.at(x, 0));
            hill.lineTo(x, double(crest) * height);
        }
        hill.lineTo(width, height);
        const auto towards = [near](int far, int close) {
            return int(float(far) + near * float(close - far));
        };
        const QColor colour(towards(196, 34), towards(178, 58), towards(168, 66));
        QLinearGradient mist(0, (0.46 + 0.36 * double(near)) * height, 0,
                             (0.72 + 0.36 * double(near)) * height);
        mist.setColorAt(0, colour);
        mist.setColorAt(1, QColor(towards(244, 92), towards(212, 112), towards(172, 108)));
        p.fillPath(hill, mist);
    }
    return image;
}
} // namespace

QMap<QString, QImage> builtInPictures()
{
    QMap<QString, QImage> pictures;
    addToolPictures(pictures);
    addTextTool(pictures);
    addFlippingControl(pictures);
    addDialogPictures(pictures);
    addCursors(pictures);
    return pictures;
}

// Their ground is one flat colour up to the edges: the program makes it see-through from there.
QImage unreadablePage()
{
    QImage image(150, 150, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.scale(150 / 40.0, 150 / 40.0);
    QPainterPath leaf; // a leaf torn in two
    leaf.addPolygon(QPolygonF({{9, 4},
                               {25, 4},
                               {31, 10},
                               {31, 19},
                               {27, 22},
                               {24, 18.5},
                               {20, 22},
                               {16, 18.5},
                               {12.5, 22},
                               {9, 19}}));
    leaf.closeSubpath();
    shape(p, leaf, fall({0, 4, 40, 18}, "#fbf7ee", "#eee7d8"), 0.8);
    p.setBrush(QColor("#d9cfba"));
    p.drawPolygon(QPolygonF({{25, 4}, {25, 10}, {31, 10}}));
    QPainterPath rest;
    rest.addPolygon(QPolygonF({{9, 22.5},
                               {12.5, 25.5},
                               {16, 22},
                               {20, 25.5},
                               {24, 22},
                               {27, 25.5},
                               {31, 22.5},
                               {31, 36},
                               {9, 36}}));
    rest.closeSubpath();
    shape(p, rest, fall({0, 22, 40, 14}, "#eee7d8", "#e2d9c5"), 0.8);
    p.setPen(line("#b5a98f", 0.9));
    for (const qreal y : {9.0, 12.0})
        p.drawLine(QPointF(12.5, y), QPointF(22, y));
    p.drawLine(QPointF(12.5, 15), QPointF(27.5, 15));
    for (const qreal y : {29.5, 32.5})
        p.drawLine(QPointF(12.5, y), QPointF(27.5, y));
    return image;
}

QImage missingPicture()
{
    QImage image(120, 100, QImage::Format_RGB32);
    image.fill("#f1ede3");
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(QPen(QColor("#b5a98f"), 1));
    p.drawRect(QRectF(0.5, 0.5, 119, 99));
    p.setPen(line("#a89b80", 2));
    p.setBrush(QColor("#fbf8f1"));
    p.drawRoundedRect(QRectF(30, 24, 60, 46), 3, 3);
    QPainterPath hills;
    hills.addPolygon(QPolygonF({{33, 66}, {50, 44}, {62, 59}, {70, 51}, {87, 66}}));
    hills.closeSubpath();
    p.fillPath(hills, QColor("#d3c8af"));
    p.setPen(Qt::NoPen);
    p.setBrush(QColor("#d3c8af"));
    p.drawEllipse(QPointF(75, 37), 5, 5);
    p.setPen(line("#f1ede3", 9));
    p.drawLine(QPointF(34, 80), QPointF(86, 14));
    p.setPen(line(Red, 3.4));
    p.drawLine(QPointF(34, 80), QPointF(86, 14));
    return image;
}

QImage aboutPicture()
{
    constexpr int Width = 355, Height = 350;
    QImage image = paper(2 * Width, 2 * Height, "#fbf7ee", 401).lit(0.3f);
    QPainter p(&image);
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    p.scale(2, 2); // drawn at double size and reduced at the end: finer letters and lines

    // The program writes its build number at 170, 70: nothing else is drawn there.
    p.save();
    p.translate(30, -2);
    p.scale(2.85, 2.85);
    openBook(p, {2, 8, 36, 26});
    photo(p, {6.5, 13, 11, 11}, false);
    p.setPen(line(CoverLight, 1.2));
    for (const qreal y : {15.0, 18.5, 22.0})
        p.drawLine(QPointF(23, y), QPointF(33, y - 0.5));
    p.restore();
    letter(p, {170, 27, 150, 22}, "Lorvane Pro", Ink);

    const QRectF print(24, 116, 307, 206);
    for (int i = 6; i > 0; --i)
        p.fillRect(print.adjusted(-i + 2, -i + 4, i + 1, i + 3), QColor(60, 45, 25, 9));
    p.fillRect(print, "#fffdf8");
    p.drawImage(print.adjusted(9, 9, -9, -9), morningHills(2 * 289, 2 * 188));
    p.end();
    return image.scaled(Width, Height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage postageStamp()
{
    constexpr int Width = 300, Height = 372, Tooth = 24;
    QImage image(Width, Height, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    const QRectF edge(6, 6, Width - 12, Height - 12);
    QPainterPath paperShape = box(edge, 0), holes;
    for (int x = 0; x <= int(edge.width()); x += Tooth)
        for (const qreal y : {edge.top(), edge.bottom()})
            holes.addEllipse(QPointF(edge.left() + x, y), 7, 7);
    for (int y = Tooth; y < int(edge.height()); y += Tooth)
        for (const qreal x : {edge.left(), edge.right()})
            holes.addEllipse(QPointF(x, edge.top() + y), 7, 7);
    holes.setFillRule(Qt::WindingFill);
    paperShape = paperShape.subtracted(holes);
    p.fillPath(paperShape, QColor("#f4ecd9")); // hard edges: half-white pixels would stay as a rim
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const QRectF scene(30, 30, Width - 60, Height - 100);
    p.drawImage(scene, morningHills(2 * int(scene.width()), 2 * int(scene.height())));
    p.setPen(QPen(Ink, 1.5));
    p.setBrush(Qt::NoBrush);
    p.drawRect(scene);
    letter(p, {34, Height - 60.0, 160, 20}, "Vad Uziride", Ink);
    letter(p, {Width - 78.0, Height - 62.0, 44, 25}, "25", Red);
    return image;
}
