/*
 * Paints the covers, pages and table of an album book, and swatches of material. For a cover,
 * binding() turns the theme's name into materials and colours, and bound() works leather, grooves
 * and metal leaf into a Surface. Its lit() then makes a plain QImage of it, so all relief must be
 * in place before that call, while the shade of the edges is painted over the result. Pages take a
 * shorter way: paper is lit, then shadeFold darkens it towards the fold.
 */
#include "bookpictures.h"

#include "materials.h"

#include <QPainter>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
// Pages are about as wide as high on today's screens; the book stretches the pictures to fit.
constexpr int Side = 960;

// Where the fold lies in the picture, not which page it is: a left page has its spine at the
// right.
enum class Spine { Left, Right, Middle };

// Darkens the picture towards the spine, where a leaf bends down into the fold.
void shadeFold(QImage &picture, Spine spine, float strength)
{
    const int width = picture.width();
    for (int x = 0; x < width; ++x) {
        // Measured in parts of Side, so a double page gets a shadow as wide as a single one. In
        // the middle of 1920 columns, the integer division gives 0 for both 959 and 960, and the
        // shadow is symmetrical.
        const float distance = float(spine == Spine::Left        ? x
                                         : spine == Spine::Right ? width - 1 - x
                                                                 : std::abs(2 * x - width + 1) / 2)
            / Side;
        // A narrow dark crease and a wider soft shadow add up to the full strength at the spine:
        // 0.30 leaves light at about 0.70, and a grey of 200 becomes 140, 134, 128. The last term
        // is a faint swell some 182 pixels away, where light may pass 1. Hence the limit of 255
        // below, without which a bright channel would wrap round to dark.
        const float light = 1
            - strength
                * (0.62f * std::exp(-distance / 0.016f) + 0.38f * std::exp(-distance / 0.075f))
            + 0.012f * std::exp(-std::pow((distance - 0.19f) / 0.08f, 2.0f));
        // Pixels are accessed as QRgb, so the picture must have 32 bits per pixel.
        for (int y = 0; y < picture.height(); ++y) {
            QRgb &pixel = reinterpret_cast<QRgb *>(picture.scanLine(y))[x];
            // The shade of warm paper is warm: blue goes first.
            pixel = qRgb(std::min(255, int(float(qRed(pixel)) * light)),
                         std::min(255, int(float(qGreen(pixel)) * (light - (1 - light) * 0.09f))),
                         std::min(255, int(float(qBlue(pixel)) * (light - (1 - light) * 0.2f))));
        }
    }
}

// Makes an area of a line, because foil() fills its path and would otherwise fill the whole inside
// of a frame.
QPainterPath strokeOf(const QPainterPath &path, qreal width)
{
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setJoinStyle(Qt::MiterJoin);
    return stroker.createStroke(path);
}

QPainterPath rectangle(const QRectF &rect, qreal radius = 0)
{
    QPainterPath path;
    path.addRoundedRect(rect, radius, radius);
    return path;
}

// Presses a line or figure of metal leaf into the cover.
void foil(Surface &cover, const QPainterPath &path, const QColor &colour)
{
    // The sheen is laid out in the coordinates of the cover, not of the path, so separate pieces
    // of leaf shine as if under one light.
    QPainter painter(&cover.colours);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient sheen(0, 0, Side * 0.4, Side * 0.55);
    sheen.setSpread(QGradient::ReflectSpread);
    sheen.setColorAt(0, colour.darker(112));
    sheen.setColorAt(0.45, colour);
    sheen.setColorAt(0.6, colour.lighter(125));
    sheen.setColorAt(1, colour.darker(105));
    painter.fillPath(path, sheen);
    painter.end();
    cover.emboss(path, -0.8f, 1);
}

// An opened book between two twigs, the mark on all covers.
QPainterPath emblem(const QPointF &centre, qreal size)
{
    // Drawn about the origin in units of the size. At size 84 a page reaches 0.42 * 84 = 35 pixels
    // to the side, and the twigs follow a circle of 59 pixels, well inside the ring of 94 on the
    // back cover.
    QPainterPath mark;
    for (const int side : {-1, 1}) {
        QPainterPath page;
        page.moveTo(side * 0.03, -0.10);
        page.cubicTo(side * 0.14, -0.22, side * 0.32, -0.21, side * 0.42, -0.15);
        page.lineTo(side * 0.42, 0.17);
        page.cubicTo(side * 0.32, 0.11, side * 0.14, 0.10, side * 0.03, 0.22);
        page.closeSubpath();
        mark.addPath(page);
        for (int leaf = 0; leaf < 8; ++leaf) {
            // With y pointing down, the eight places run from 80 degrees, almost at the bottom, up
            // to -39 degrees, above the middle.
            const qreal angle =
                (80 - leaf * 17) * std::numbers::pi / 180; // a twig around the book, from below
            // Two leaves grow from each place, one to either side of the twig's direction.
            for (const qreal spread : {-26, 30}) {
                // Points meet these steps in reverse: the leaf is turned, moved to its place, and
                // mirrored last. Mirroring earlier would not give a left twig that matches the
                // right one.
                QTransform place;
                place.scale(side, 1);
                place.translate(0.70 * std::cos(angle), 0.02 + 0.70 * std::sin(angle));
                place.rotate(angle * 180 / std::numbers::pi - 90 + spread);
                QPainterPath shape;
                shape.cubicTo(0.06, -0.06, 0.14, -0.05, 0.21, 0);
                shape.cubicTo(0.14, 0.05, 0.06, 0.06, 0, 0);
                mark.addPath(place.map(shape));
            }
        }
    }
    // The two leaves of a pair overlap at their base, which the default odd-even rule would leave
    // as a hole.
    mark.setFillRule(Qt::WindingFill);
    QTransform place;
    place.translate(centre.x(), centre.y());
    place.scale(size, size);
    return place.map(mark);
}

// What sets one theme apart. binding() names just the fields that differ from the defaults, and
// its designated initialisers must follow the order of declaration here.
struct Binding {
    Surface cover;
    QColor plate; // leather behind the title, dark enough for white letters
    QColor leaf; // metal of lines and mark
    // Asked for the front cover only; the back has its medal regardless.
    bool hasPlate = true;
    // Frames both covers, and on the back it also replaces the leather medal behind the mark.
    bool hasFrame = false;
    bool hasLeatherSpine = false;
    float depth = 0.35f;
    float gloss = 0;
};

// Spine is Left for the front and Right for the back; Middle has no meaning here. The binding
// comes by value, since its cover is worked on.
QImage bound(Binding binding, Spine spine)
{
    Surface &cover = binding.cover;
    // The left edge of something that lies x away from the spine.
    const auto fromSpine = [spine](qreal x, qreal width) {
        // Mirrors the back: 44 wide 16 starts at 44 on the front and at 960 - 44 - 16 = 900 on the
        // back, which again ends 44 pixels from the spine.
        return spine == Spine::Left ? x : Side - x - width;
    };
    // Lays leather into the cover. It is painted already lit, so its grain is part of the colours,
    // and the cover's own relief is flattened there first. Embossing the same shape therefore
    // comes after this call.
    const auto inlay = [&cover](const QPainterPath &path, const QColor &colour, quint32 seed) {
        const Surface hide = leather(Side, Side, colour, seed);
        cover.flatten(path);
        QPainter painter(&cover.colours);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setClipPath(path);
        painter.drawImage(0, 0, hide.lit(0.35f, 0.05f));
        painter.end();
    };
    if (binding.hasLeatherSpine) {
        // The strip begins 20 pixels outside the picture, which keeps its outer edges out of sight
        // and leaves 130 pixels of leather.
        QPainterPath hide = rectangle({fromSpine(-20, 150), -20, 150, Side + 40.0});
        const qreal edge = spine == Spine::Left ? Side : 0, way = spine == Spine::Left ? -1 : 1;
        // Leather triangles protect the two corners away from the spine. On the front the upper
        // one joins (960, 0), (830, 0) and (960, 130).
        for (const int y : {0, Side}) {
            QPolygonF corner {
                {edge, double(y)}, {edge + way * 130, double(y)}, {edge, y ? Side - 130.0 : 130.0}};
            hide.addPolygon(corner);
            hide.closeSubpath();
        }
        inlay(hide, binding.plate, 71);
        cover.emboss(hide, 1.6f, 1);
        // Stroking a rectangle 2 pixels wide gives a fine double line, 7 pixels beyond the
        // leather.
        foil(cover, strokeOf(rectangle({fromSpine(137, 2), -20, 2, Side + 40.0}), 1), binding.leaf);
    }
    // Pressed after the leather spine, which it crosses: inlay() would flatten a groove made
    // earlier.
    cover.emboss(rectangle({fromSpine(44, 16), -40, 16, Side + 80.0}), -7, 7); // the hinge
    if (binding.hasFrame) {
        const QRectF frame(80, 58, Side - 160, Side - 116);
        foil(cover, strokeOf(rectangle(frame), 3.4), binding.leaf);
        foil(cover, strokeOf(rectangle(frame.adjusted(11, 11, -11, -11)), 1.5), binding.leaf);
        for (const QPointF &corner :
             {frame.topLeft(), frame.topRight(), frame.bottomLeft(), frame.bottomRight()}) {
            QPainterPath lozenge;
            // The signs lead from any corner towards the centre: from (80, 58) the lozenge gets
            // its middle at (114, 92), inside both lines.
            const QPointF inward((frame.center().x() > corner.x() ? 1 : -1) * 34.0,
                                 (frame.center().y() > corner.y() ? 1 : -1) * 34.0);
            const QPointF at = corner + inward;
            lozenge.addPolygon(
                QPolygonF({at + QPointF(0, -9), at + QPointF(9, 0), at + QPointF(0, 9),
                           at + QPointF(-9, 0), at + QPointF(0, -9)}));
            foil(cover, lozenge, binding.leaf);
        }
    }
    // A front without a plate keeps its middle free, and the mark appears on the back alone.
    if (spine == Spine::Left && binding.hasPlate) {
        const QRectF plate(0.17 * Side, 0.27 * Side, 0.66 * Side, 0.30 * Side);
        const QPainterPath shape = rectangle(plate, 5);
        inlay(shape, binding.plate, 72);
        cover.emboss(shape, -2.6f, 2);
        foil(cover, strokeOf(rectangle(plate.adjusted(13, 13, -13, -13), 2), 3), binding.leaf);
        foil(cover, strokeOf(rectangle(plate.adjusted(20, 20, -20, -20), 1), 1.2), binding.leaf);
    } else if (spine == Spine::Right) {
        const QPointF centre(0.5 * Side, 0.46 * Side);
        if (!binding.hasFrame) {
            QPainterPath medal;
            medal.addEllipse(centre, 104, 104);
            inlay(medal, binding.plate, 73);
            cover.emboss(medal, -2.6f, 2);
            QPainterPath ring;
            ring.addEllipse(centre, 94, 94);
            foil(cover, strokeOf(ring, 2.6), binding.leaf);
        }
        foil(cover, emblem(centre, 84), binding.leaf);
    }
    QImage picture = cover.lit(binding.depth, binding.gloss);

    // Boards are a little rounded at the edges and darker where less light falls.
    QPainter painter(&picture);
    // The light comes from the upper left on both covers. White fades out at 0.45 * 1008 = 454
    // pixels, and the black beyond reaches an opacity of about 58 of 255 in the lower right
    // corner.
    QRadialGradient room(QPointF(0.36, 0.3) * Side, 1.05 * Side);
    room.setColorAt(0, QColor(255, 255, 255, 22));
    room.setColorAt(0.45, QColor(0, 0, 0, 0));
    room.setColorAt(1, QColor(0, 0, 0, 70));
    painter.fillRect(picture.rect(), room);
    // Seven nested lines, fainter inwards, round the edge: light at the top, dark at the bottom
    // and the outer side. The spine side gets none, as the cover goes on there.
    for (int i = 0; i < 7; ++i) {
        painter.setPen(QColor(255, 255, 255, 42 - 6 * i));
        painter.drawLine(i, i, Side - 1 - i, i);
        painter.setPen(QColor(0, 0, 0, 64 - 9 * i));
        painter.drawLine(i, Side - 1 - i, Side - 1 - i, Side - 1 - i);
        const int outer = spine == Spine::Left ? Side - 1 - i : i;
        painter.drawLine(outer, i, outer, Side - 1 - i);
    }
    painter.end();
    return picture;
}

// Names are compared exactly, and one that matches nothing gets the blue cloth at the end, so
// there is a cover for every theme.
Binding binding(const QString &theme)
{
    const QColor gold("#d9bc7a"), silver("#cfd5da");
    if (theme == u"Beige")
        return {.cover = cloth(Side, Side, "#cdbd9f", 11),
                .plate = "#5b3a29",
                .leaf = gold,
                .hasLeatherSpine = true};
    if (theme == u"Flowery")
        return {.cover = flowered(Side, Side, "#3f5a52", 24),
                .plate = "#2c443d",
                .leaf = gold,
                .depth = 0.22f};
    if (theme == u"Fur")
        return {.cover = fur(Side, Side, "#9a7450", 31),
                .plate = "#4a2f20",
                .leaf = gold,
                .depth = 0.3f};
    if (theme == u"Metallic")
        return {.cover = metal(Side, Side, "#a3abb2", 41),
                .plate = "#2f3943",
                .leaf = silver,
                .gloss = 0.1f};
    if (theme == u"Purple")
        return {.cover = damask(Side, Side, "#573463", 51),
                .plate = "#3a2145",
                .leaf = gold,
                .gloss = 0.05f};
    if (theme == u"Techno")
        return {.cover = circuit(Side, Side, "#1d2b33", "#3d7f86", 61),
                .plate = "#162027",
                .leaf = "#7fc4c4"};
    if (theme == u"Wrigger")
        return {.cover =
                    marbled(Side, Side,
                            {"#3d5878", "#cfc0a2", "#9a6a5a", "#dccfb4", "#5d7f88", "#bfae8e"}, 67),
                .plate = "#22364f",
                .leaf = gold,
                .depth = 0.2f};
    if (theme == SampleAlbum)
        return {.cover = cloth(Side, Side, "#3d5a4c", 81),
                .plate = "#2b4337",
                .leaf = gold,
                .hasPlate = false,
                .hasFrame = true};
    return {.cover = cloth(Side, Side, "#27415f", 1),
            .plate = "#1c3049",
            .leaf = gold,
            .hasFrame = true};
}

// Shared by single and double pages, which must look like the same paper when leaves are turned.
const QColor PaperColour("#fbf7ee");
} // namespace

QImage frontCover(const QString &theme)
{
    return bound(binding(theme), Spine::Left);
}

QImage backCover(const QString &theme)
{
    return bound(binding(theme), Spine::Right);
}

QImage leftPage()
{
    QImage picture = paper(Side, Side, PaperColour, 101).lit(0.3f);
    shadeFold(picture, Spine::Right, 0.30f);
    return picture;
}

QImage rightPage()
{
    QImage picture = paper(Side, Side, PaperColour, 102).lit(0.3f);
    shadeFold(picture, Spine::Left, 0.24f);
    return picture;
}

QImage centerfoldPage()
{
    // Two pages wide in one picture, so nothing breaks at the fold, which is shaded more gently
    // than on single pages.
    QImage picture = paper(2 * Side, Side, PaperColour, 103).lit(0.3f);
    shadeFold(picture, Spine::Middle, 0.16f);
    return picture;
}

QImage tableTop()
{
    return felt(512, 512, "#5d666b", 201).lit(0.3f);
}

// Nothing is painted until a function is called, and each call paints anew. The map sorts by name,
// whatever the order here.
QMap<QString, std::function<QImage()>> textures()
{
    // As a constant expression it can be used in the lambdas without being captured.
    constexpr int Swatch = 640;
    return {
        {"Felt Grey", [] { return felt(Swatch, Swatch, "#5d666b", 307).lit(0.3f); }},
        {"Leather Brown", [] { return leather(Swatch, Swatch, "#6a4530", 303).lit(0.35f, 0.05f); }},
        {"Leather Green", [] { return leather(Swatch, Swatch, "#35513f", 304).lit(0.35f, 0.05f); }},
        {"Linen Blue", [] { return cloth(Swatch, Swatch, "#3b5a7d", 301).lit(0.35f); }},
        {"Linen Sand", [] { return cloth(Swatch, Swatch, "#d5c8ad", 302).lit(0.3f); }},
        {"Oak", [] { return wood(Swatch, Swatch, "#cfa873", "#94683c", 305).lit(0.22f); }},
        {"Paper Cream", [] { return paper(Swatch, Swatch, "#f8f0dd", 308).lit(0.3f); }},
        {"Paper Rose", [] { return paper(Swatch, Swatch, "#f6e4df", 310).lit(0.3f); }},
        {"Paper Sky", [] { return paper(Swatch, Swatch, "#e4edf3", 311).lit(0.3f); }},
        {"Paper White", [] { return paper(Swatch, Swatch, "#fdfdfb", 309).lit(0.3f); }},
        {"Walnut", [] { return wood(Swatch, Swatch, "#86603f", "#4b3120", 306).lit(0.22f); }},
    };
}
