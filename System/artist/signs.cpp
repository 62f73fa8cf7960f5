/*
 * Paints the program's small pictures and collects them in a map from name to image. A sign is a
 * function that draws in a fixed square; drawn fits it to the wanted size on a clear ground, and
 * onWhite puts the result on white. Cursors are painted pixel for pixel instead, and a few
 * pictures come from rows of letters. builtInPictures hands one map to a series of functions that
 * add to it, and the dialog pictures need the tool pictures to be there already.
 */
#include "signs.h"

#include "motifs.h"
#include "scenes.h"

namespace
{
using Sign = std::function<void(QPainter &)>; // draws in a square of 40

// A spread whose two leaves carry the same thing: its halves are the buttons for left and right.
Sign pair(const std::function<void(QPainter &, const QRectF &)> &onLeaf)
{
    // Keeps its own copy of onLeaf, because the sign outlives the argument.
    return [onLeaf](QPainter &p) {
        openBook(p, {3, 8, 34, 25});
        // The two rectangles mirror each other about x = 20, where the spread is later cut, so
        // each half gets a complete leaf.
        onLeaf(p, {7, 12, 10.5, 14.5});
        onLeaf(p, {22.5, 12, 10.5, 14.5});
    };
}

// The second sheet is drawn over the first, 3 to the right and 3.2 down. Together they take up
// 10.2 by 13, which stays within the leaf that pair hands over.
void twoSheets(QPainter &p, const QRectF &r)
{
    for (const QPointF &shift : {QPointF(0, 0), QPointF(3, 3.2)}) {
        const QRectF leaf(r.topLeft() + shift + QPointF(0.2, 0.2), QSizeF(7, 9.6));
        shape(p, box(leaf, 0.5), shift.isNull() ? CoverLight : GoldLight, 1.2);
    }
}

// Works from back to front: body with its cut corner at the upper right, metal slide, label, then
// the writing on the label.
void diskette(QPainter &p)
{
    QPainterPath path;
    path.addPolygon(QPolygonF({{6, 6}, {30, 6}, {34, 10}, {34, 34}, {6, 34}}));
    path.closeSubpath();
    shape(p, path, fall({6, 6, 28, 28}, CoverLight, Cover));
    shape(p, box({12, 6, 15, 9.5}, 0.6), LeafShade, 1.2);
    p.fillRect(QRectF(21.5, 8, 3, 5.5), Ink);
    shape(p, box({10.5, 20, 19, 14}, 0.6), Leaf, 1.2);
    p.setPen(line(CoverLight, 1.4));
    for (const qreal y : {24.0, 27.2, 30.4})
        p.drawLine(QPointF(13.5, y), QPointF(26.5, y));
}

void albumOptions(QPainter &p)
{
    closedBook(p, {5, 4, 22, 27});
    spanner(p, {17.5, 18.5}, 21);
}

// The list is built at the first call and kept. Its names become the first part of the keys in the
// map, so renaming one changes what can be looked up.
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
             // The inner drawing holds the painter by reference, so it may run only while this
             // sign is being drawn.
             folder(p, {4, 8, 32, 26}, [&p] { photo(p, {13, 5, 17, 16}); });
         }},
        {"CopyFrom",
         [](QPainter &p) {
             photo(p, {4, 4, 17, 14});
             openBook(p, {9, 19, 28, 18});
             QPainterPath way;
             way.moveTo(24, 9);
             // The last control point lies straight above the end, so the curve arrives vertically
             // and the head points down at the book.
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
             // Lies 0.7 inside the white box on every side, which leaves a narrow border around
             // the picture.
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
                 // The remainder gives the column and the whole division the row: number 5 is
                 // column 2 of row 1, at 24.9, 16.7, in red.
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
             clockFace(p, {29.5, 28.5}, 7.5);
         }},
        {"Select",
         [](QPainter &p) {
             photo(p, {9, 9, 20, 17}, false);
             QPen dashes = line(Ink, 1.6);
             // Dash lengths count in pen widths: 3.2 drawn and about 2.6 left open. Round or
             // square caps would lengthen each dash by 0.8 at both ends and nearly close the gaps.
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
        {"FileNew",
         [](QPainter &p) {
             bookshelf(p, {5, 9, 25, 27});
             star(p, {30, 11}, 8);
         }},
        {"FileOpen",
         [](QPainter &p) {
             folder(p, {3, 8, 34, 28}, [&p] { bookshelf(p, {11, 4, 19, 22}); });
         }},
        {"FileSave", diskette},
        {"Bookshelf",
         [](QPainter &p) {
             bookshelf(p, {5, 4, 30, 32});
         }},
        {"Option", albumOptions},
        {"View",
         [](QPainter &p) {
             bookshelf(p, {4, 4, 25, 28});
             magnifier(p, {24, 23.5}, 7);
         }},
    };
    return signs;
}

QImage blank(const QSize &size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds undefined pixels, so it must be cleared before anything is painted with
    // transparency.
    image.fill(Qt::transparent);
    return image;
}

QImage drawn(const Sign &sign, const QSize &size = {40, 40})
{
    QImage image = blank(size);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // The shorter side sets the scale and the square is centred along the longer one. A size of
    // 240 by 200 gives a scale of 5 and a shift of 20 to the right, so nothing is distorted.
    const qreal scale = std::min(size.width(), size.height()) / 40.0;
    painter.translate((size.width() - 40 * scale) / 2, (size.height() - 40 * scale) / 2);
    painter.scale(scale, scale);
    sign(painter);
    painter.end();
    return image;
}

QImage greyed(const QImage &image)
{
    // Makes a copy whose colours are not multiplied by their alpha. In the premultiplied form of
    // the source, alpha could not be lowered without changing the colours as well.
    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        auto *pixels = reinterpret_cast<QRgb *>(result.scanLine(y));
        for (int x = 0; x < result.width(); ++x) {
            // Squeezes brightness into 70 to 223, so black turns dark grey and white light grey:
            // Ink has a grey of 65 and becomes 109. Alpha falls to 40 percent, from 255 to 102.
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
    // The button goes beneath the sign. Moved by one pixel, the sign loses its last row and column
    // at the image's edge.
    painter.drawRoundedRect(button, 4, 4);
    painter.drawImage(1, 1, image);
    return result;
}

void addToolPictures(QMap<QString, QImage> &pictures)
{
    for (const auto &[name, sign] : toolSigns()) {
        const QImage active = drawn(sign);
        // These have to be the signs made with pair above. A further one must be named here too,
        // or it stays a single button.
        const bool isPair = name == u"Copy" || name == u"Insert" || name == u"Annotate";
        // The name is captured by an alias, since C++17 lets no lambda capture a structured
        // binding directly.
        const auto add = [&, &name = name](const QString &side, const QRect &part,
                                           const QRectF &button) {
            // The cut half starts at 0, 0 again, which is why the left and right sides pass the
            // same button rectangle. The keys come out as CopyL_Active or CopyR_Clicked, for
            // instance.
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
    // The first row sets the width, so there must be at least one row and none may be shorter. A
    // letter that has no colour in the map turns out clear.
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
    // The space has a colour of its own in both maps, so these pictures are opaque right up to
    // their edges.
    const QMap<QChar, QColor> bright {{'#', "#000080"}, {'+', "#008000"}, {' ', "#d4d0c8"}};
    const QMap<QChar, QColor> grey {{'#', "#808080"}, {'+', "#c0c0c0"}, {' ', "#d4d0c8"}};
    // The bright set is stored under the plain names and the grey one with a 2 at the end, such as
    // image_Next2.
    for (const auto &[suffix, colours] :
         {std::pair(QString(), bright), std::pair(QString("2"), grey)}) {
        const QImage ahead = fromRows(next, colours), toEnd = fromRows(last, colours);
        pictures["image_Next" + suffix] = ahead;
        // Only the forward pictures are written out; the backward ones are their mirror images, so
        // the two cannot drift apart.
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
                // drawn shrinks by 22/40 and this enlarges by 40/22, so one unit of these signs is
                // exactly one pixel.
                p.scale(40 / 22.0, 40 / 22.0);
                sign(p);
            },
            {22, 22});
    };
    const auto turned = [](QPainter &p) {
        QPainterPath way;
        way.moveTo(17.5, 17);
        // The curve ends at 7.6, 8.4, inside the arrowhead drawn afterwards, which hides its blunt
        // end.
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
        // Maps x to 22 - x, so the tip at 2.6 comes to lie at 19.4 and redo is the exact mirror of
        // undo.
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
    // Each pair is the left end and the length of a bar. The bars are 2 high and begin at 4, 7,
    // 10, 13 and 16, which leaves one clear row between them.
    const auto lines = [&add](const QString &name, const QList<std::pair<qreal, qreal>> &spans) {
        add(name, [spans](QPainter &p) {
            for (int i = 0; i < spans.size(); ++i)
                p.fillRect(QRectF(spans.at(i).first, 4 + 3 * i, spans.at(i).second, 2), Ink);
        });
    };
    lines("textLeft", {{3, 16}, {3, 10}, {3, 14}, {3, 8}, {3, 12}});
    // Start plus half the length is 11 in each pair, the middle of the square.
    lines("textCenter", {{3, 16}, {6, 10}, {4, 14}, {7, 8}, {5, 12}});
    // Start plus length is 19 in each pair, which lines up the right ends.
    lines("textRight", {{3, 16}, {9, 10}, {5, 14}, {11, 8}, {7, 12}});
    // Spelled with a small j, unlike its neighbours. Keys are compared by case, so a lookup has to
    // use the same spelling.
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
QPainterPath hand()
{
    QPainterPath path = box({11, 2, 4.6, 17}, 2.3); // the forefinger, its tip at 13.3, 2
    path = path.united(box({15.2, 9.6, 4.4, 11}, 2.2));
    path = path.united(box({19.2, 10.6, 4.2, 10}, 2.1));
    path = path.united(box({23, 12, 3.8, 9}, 1.9));
    path = path.united(box({11, 15, 15.8, 11.5}, 4.5));
    path = path.united(box({13, 21, 11.6, 8}, 1.5));
    // The thumb is made upright at the origin, then turned and moved. Its tip lands near 5.2,
    // 14.6, and its lower end near 12.6, 24 disappears in the palm.
    QPainterPath thumb = box({0, 0, 4.4, 12}, 2.2);
    QTransform place;
    place.translate(5.2, 14.6);
    place.rotate(-38);
    // Joined into a single outline, so that the pen draws around the whole hand and not along the
    // seams between its parts.
    return path.united(place.map(thumb)).simplified();
}

// Signs are drawn unscaled here, one unit to a pixel, in a square of 32 and not 40. The hot spot
// travels with the picture as the image's offset, so a user of the cursor has to read it from
// there.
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

void drawHand(QPainter &p)
{
    p.setPen(line(Qt::black, 1.5));
    p.setBrush(Qt::white);
    p.drawPath(hand());
    p.setPen(line(Qt::black, 1.1));
    // The joined outline has no lines between the fingers, so they are drawn in here, where the
    // finger boxes overlap.
    for (const qreal x : {15.5, 19.4, 23.1})
        p.drawLine(QPointF(x, 14.5), QPointF(x, 18.5));
}

void addCursors(QMap<QString, QImage> &pictures)
{
    // The point is the middle of the head's base: the tip lies 5 ahead of it and the shaft reaches
    // 4 back. The sign of way turns the whole arrow round.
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
            // The hand is drawn last, so the finger lies over the leaf. The hot spot 13, 2 is the
            // tip of the forefinger.
            drawHand(p);
        },
        {13, 2});
    pictures["CursorHoldCorner"] = cursor(
        [](QPainter &p) {
            drawHand(p);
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
    const QImage toLeft = cursor(
        [](QPainter &p) {
            // Together these take a point x, y to y, 29 - x. The fingertip at 13.3, 2 thus moves
            // to 2, 15.7, which gives the hot spot below.
            p.translate(0, 29);
            p.rotate(-90);
            drawHand(p);
        },
        {2, 15});
    pictures["CursorStackLeft"] = toLeft;
    pictures["CursorStackRight"] = toLeft.mirrored(true, false);
    // The hot spot has to be mirrored by hand as well: in a width of 32, column 2 becomes 31 - 2 =
    // 29.
    pictures["CursorStackRight"].setOffset({29, 15});
    pictures["CursorGoToLeft"] = cursor(
        [&](QPainter &p) {
            drawHand(p);
            smallArrow(p, true, {6, 6});
        },
        {13, 2});
    pictures["CursorGoToRight"] = cursor(
        [&](QPainter &p) {
            drawHand(p);
            smallArrow(p, false, {23, 5.5});
        },
        {13, 2});
    pictures["CursorZoomIn"] = cursor(
        [](QPainter &p) {
            // Handle and ring are each stroked twice, dark and wide first, then light and narrow.
            // That leaves a dark rim of 1.4 around the gold and 1.3 on both sides of the white.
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
    pictures["Application"] = drawn(album, {80, 80});
    // Needs addToolPictures to have run before. Without that entry, the lookup would add an empty
    // picture and copy it.
    pictures["PictureFolder"] = pictures["Folder_Active"];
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
            // Undoes the scale that drawn applies for 15 pixels, as in the text tool, so these
            // numbers are pixels too.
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
        // Qt counts arcs in sixteenths of a degree, anticlockwise from three o'clock: from 50
        // degrees on through 270. The arrowhead below sits over the starting point.
        p.drawArc(QRectF(3, 2, 9.5, 9.5), 50 * 16, 270 * 16);
        p.setPen(Qt::NoPen);
        p.setBrush(Qt::black);
        p.drawPolygon(QPolygonF({{8.2, 0.2}, {14.4, 0.8}, {11.6, 6.2}}));
    }
    pictures["Rotate"] = rotate.mirrored(true, false); // to the left
    // The dots have no entry in the colour map, so the surroundings of the page stay clear.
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

// What the CD builder shows of folders and albums, and the steps of its wizard.
void addCdBuilderPictures(QMap<QString, QImage> &pictures)
{
    // The same sign as the Option tool, so a change to it shows in both places.
    pictures["SetAlbumOptions"] = drawn(albumOptions, {64, 64});
    pictures["SetAlbumTitle"] = drawn(
        [](QPainter &p) {
            shape(p, box({5, 4, 25, 31}, 2), fall({5, 4, 25, 31}, CoverLight, Cover));
            p.setPen(line(Ink, 1.1));
            p.drawLine(QPointF(9, 4.5), QPointF(9, 34.5));
            shape(p, box({12, 9, 15, 11}, 1), GoldLight, 1.2);
            letter(p, {15, 11, 9, 7}, "Aa", Ink);
            pencil(p, {17, 31}, 18);
        },
        {64, 64});
    pictures["PreviewAlbum"] = drawn(
        [](QPainter &p) {
            album(p);
            magnifier(p, {24, 23}, 7);
        },
        {64, 64});
    pictures["Disc"] = drawn([](QPainter &p) { disc(p, {20, 20}, 18); });
    pictures["AlbumIcon"] = drawn(album, {32, 32});

    const auto add = [&pictures](const QString &name, const Sign &sign) {
        pictures[name] = drawn(
            [&sign](QPainter &p) {
                // 2.5 times the 16/40 of drawn is 1, so the small signs below are laid out in
                // whole and half pixels of a square of 16.
                p.scale(2.5, 2.5);
                sign(p);
            },
            {16, 16});
    };
    add("SmallFolder", [](QPainter &p) {
        shape(p, box({1.5, 2.5, 6, 5}, 1), Gold, 1);
        shape(p, box({1.5, 4.5, 13, 9}, 1), fall({1, 4, 13, 9}, GoldLight, Gold), 1);
    });
    add("SmallAlbum", [](QPainter &p) {
        shape(p, box({2.5, 1.5, 11, 13}, 1), fall({2, 1, 11, 13}, CoverLight, Cover), 1);
        p.fillRect(QRectF(4, 12, 9, 1.6), Leaf);
        p.fillRect(QRectF(6, 4, 5, 3), GoldLight);
    });
    add("Desktop", [](QPainter &p) {
        // The foot comes first; the screen reaches one unit further down than the foot's top and
        // covers the joint.
        shape(p, box({5.5, 10.5, 5, 3.5}, 0.5), LeafShade, 1);
        shape(p, box({1.5, 2.5, 13, 9}, 1), fall({1, 2, 13, 9}, Sky, CoverLight), 1);
    });
    add("Home", [](QPainter &p) {
        shape(p, box({3.5, 6.5, 9, 8}, 0.3), Leaf, 1);
        p.fillRect(QRectF(7, 10, 3, 4), Cover);
        // The roof is drawn last and overlaps the top of the walls by 1.5, so their upper edge
        // does not show.
        QPainterPath roof;
        roof.addPolygon(QPolygonF({{1, 8}, {8, 1.5}, {15, 8}}));
        roof.closeSubpath();
        shape(p, roof, Red, 1);
    });
    add("Documents", [](QPainter &p) {
        shape(p, box({3.5, 1.5, 9, 13}, 0.8), Leaf, 1);
        for (const qreal y : {4.0, 6.5, 9.0, 11.5})
            p.fillRect(QRectF(5.5, y, 5, 1), CoverLight);
    });
}

// A sign on white ground, in the middle.
QImage onWhite(const Sign &sign, const QSize &size)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    // The unnamed painter is gone at the end of this statement, so the image is finished when it
    // is returned.
    QPainter(&image).drawImage(0, 0, drawn(sign, size));
    return image;
}

// A strip of film with a picture in it.
void film(QPainter &p)
{
    shape(p, box({4, 7, 32, 26}, 2), Ink);
    p.setPen(Qt::NoPen);
    p.setBrush(Leaf);
    for (int i = 0; i < 6; ++i) {
        // Six holes in steps of 4.9 run from 6.2 to 33.7, inside the strip from 4 to 36. The
        // picture lies between the two rows, from 13 to 27.
        for (const qreal y : {9.0, 28.5})
            p.drawRoundedRect(QRectF(6.2 + i * 4.9, y, 3, 2.5), 0.6, 0.6);
    }
    photo(p, {8, 13, 24, 14}, false);
}

void strikeOut(QPainter &p)
{
    // The white stroke keeps the red one apart from what it crosses, by 1.4 on each side. For this
    // the call has to come after the rest of the sign.
    p.setPen(line(Leaf, 5));
    p.drawLine(QPointF(8, 33), QPointF(32, 7));
    p.setPen(line(Red, 2.2));
    p.drawLine(QPointF(8, 33), QPointF(32, 7));
}

// What the viewer shows in place of pages, pictures, sounds and videos.
void addStandIns(QMap<QString, QImage> &pictures)
{
    pictures["ErrorImage"] = missingPicture();
    pictures["InvalidPage"] = unreadablePage();
    pictures["ImageNotFound"] = onWhite(
        [](QPainter &p) {
            photo(p, {6, 9, 28, 22});
            strikeOut(p);
        },
        {150, 150});
    pictures["PageNotFound"] = onWhite(
        [](QPainter &p) {
            sheet(p, {9, 4, 22, 32}, 7);
            strikeOut(p);
        },
        {150, 150});
    pictures["Sound"] = onWhite(notes, {71, 71});
    pictures["Video"] = onWhite(film, {200, 200});
    // Wider than high, so the film is scaled by 5 and a white margin of 20 stays at the left and
    // right.
    pictures["ErrorFrame"] = onWhite(
        [](QPainter &p) {
            film(p);
            strikeOut(p);
        },
        {240, 200});
    pictures["WebPage"] = onWhite(
        [](QPainter &p) {
            sheet(p, {7, 4, 26, 32}, 5);
            p.setPen(QPen(QColor("#2f6db5"), 1.5)); // a globe
            // Filled white, so the globe covers the part of the sheet behind it.
            p.setBrush(Qt::white);
            p.drawEllipse(QPointF(24, 25), 8, 8);
            p.drawEllipse(QPointF(24, 25), 3.5, 8);
            p.drawLine(QPointF(16, 25), QPointF(32, 25));
        },
        {72, 70});
    QImage paper(72, 70, QImage::Format_RGB32);
    paper.fill("#fbf8f1");
    {
        QPainter p(&paper);
        p.setPen(QColor("#d3c8af"));
        // A one-pixel pen draws one pixel further than width and height say, so 71 and 69 reach
        // the last column and row of 72 by 70.
        p.drawRect(0, 0, 71, 69);
    }
    pictures["ThumbBackground"] = paper;
}
} // namespace

// Each call paints the full set again, and just the list of tool signs is kept between calls, so a
// caller that needs the pictures often should hold on to the map.
QMap<QString, QImage> builtInPictures()
{
    QMap<QString, QImage> pictures;
    addToolPictures(pictures);
    addTextTool(pictures);
    addFlippingControl(pictures);
    // Must stay behind addToolPictures, whose folder it reuses. The other calls do not read from
    // the map what an earlier one has stored.
    addDialogPictures(pictures);
    addCdBuilderPictures(pictures);
    addCursors(pictures);
    addStandIns(pictures);
    return pictures;
}
