/*
 * Paints the parts of a bookshelf and packs them into one byte array. make picks the material, the
 * wall behind and the light for a style; post, board, moulding and corner cut pieces from that
 * material and lay gradients over them to give them form. shelfStyle calls these in a fixed order
 * and puts each encoded picture behind a head of eight bytes. The entries carry no names, so their
 * order is what tells them apart.
 */
#include "shelves.h"

#include "materials.h"
#include "motifs.h"

#include <QBuffer>
#include <QtEndian>

namespace
{
constexpr int Scale = 3; // the shelf's parts are drawn finer than the shelf is shown
constexpr int Post = 9 * Scale, Board = 16 * Scale;

// Holds recipes, not pictures: material is run anew for each part with its own seed. make fills
// the fields by position, so their order matters.
struct Make {
    std::function<Surface(int width, int height, quint32 seed)> material;
    std::function<QImage()> back;
    bool isTiled = false; // the background, in small sheets
    float depth = 0.2f;
    float gloss = 0;
};

// The wall behind the books, darker where posts and boards keep the light away.
QImage wall(const Surface &surface)
{
    QImage image = surface.lit(0.2f);
    QPainter p(&image);
    // Shades from side to side alone, and evenly on both sides; the light stays the same from top
    // to bottom.
    QLinearGradient sides(0, 0, image.width(), 0);
    sides.setColorAt(0, QColor(0, 0, 0, 120));
    sides.setColorAt(0.16, QColor(0, 0, 0, 30));
    sides.setColorAt(0.5, QColor(255, 255, 255, 14));
    sides.setColorAt(0.84, QColor(0, 0, 0, 30));
    sides.setColorAt(1, QColor(0, 0, 0, 120));
    p.fillRect(image.rect(), sides);
    return image;
}

// A number without a case of its own, 1 included, gives oak.
Make make(int number)
{
    const auto timber = [](const char *light, const char *dark) {
        return [=](int width, int height, quint32 seed) {
            return wood(width, height, light, dark, seed);
        };
    };
    switch (number) {
    case 2: // walnut
        return {timber("#86603f", "#4b3120"),
                [] { return wall(wood(400, 400, "#5d4430", "#3d2a1c", 712)); }};
    case 3: // painted white
        return {timber("#f5f2ea", "#e4ddcf"), [] { return wall(cloth(400, 400, "#a9bac4", 713)); }};
    // This small tile does not go through wall, whose dark sides would show up as stripes wherever
    // the tile repeats.
    case 4: // mahogany before green felt
        return {timber("#a3573a", "#6b2f1d"), [] { return felt(64, 64, "#4a6350", 714).lit(0.3f); },
                true, 0.2f, 0.12f};
    case 5: // steel
        return {[](int width, int height, quint32 seed) {
                    return metal(width, height, "#b4bbc1", seed);
                },
                [] { return wall(cloth(400, 400, "#3d4650", 715)); }, false, 0.2f, 0.1f};
    default: // oak
        return {timber("#cfa873", "#94683c"),
                [] { return wall(wood(400, 400, "#b08a5c", "#8a683f", 711)); }};
    }
}

// Top and bottom are signed strengths from -255 to 255: negative ones darken with black, positive
// ones lighten with white. So 30 to -60 goes from a faint gleam to a light shadow.
void shade(QPainter &p, const QRectF &r, int top, int bottom)
{
    const auto tone = [](int value) {
        return value < 0 ? QColor(0, 0, 0, -value) : QColor(255, 255, 255, value);
    };
    p.fillRect(r, fall(r, tone(top), tone(bottom)));
}

QImage post(const Make &make, quint32 seed)
{
    constexpr int Height = 256 * Scale;
    // The plank is made lying down, 768 by 27, and then turned upright. The gradient is laid on
    // after the turn, so it runs across the finished post.
    const Surface plank = make.material(Height, Post, seed);
    QImage image = plank.lit(make.depth, make.gloss).transformed(QTransform().rotate(90));
    QPainter p(&image);
    QLinearGradient round(0, 0, Post, 0);
    round.setColorAt(0, QColor(0, 0, 0, 130));
    round.setColorAt(0.12, QColor(255, 255, 255, 20));
    round.setColorAt(0.35, QColor(255, 255, 255, 70));
    round.setColorAt(0.75, QColor(0, 0, 0, 20));
    round.setColorAt(1, QColor(0, 0, 0, 140));
    p.fillRect(image.rect(), round);
    return image;
}

// Seen a little from above: its top, its front edge, and its shadow on the wall.
QImage board(const Make &make, quint32 seed)
{
    // Rows 0 to 12 are the top, 13 to 35 the front with its bright and dark edges, and the last 12
    // rows the shadow.
    constexpr int Width = 100 * Scale, Edge = 13, Shadow = 36;
    QImage image(Width, Board, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter p(&image);
    // Just the upper 36 rows take the material. The rest stays clear, so the shadow falls on
    // whatever wall is behind.
    p.drawImage(0, 0, make.material(Width, Board, seed).lit(make.depth, make.gloss), 0, 0, Width,
                Shadow);
    shade(p, {0, 0, Width, Edge}, -150, -50);
    shade(p, {0, Edge, Width, 2}, 130, 90);
    shade(p, {0, Edge + 2, Width, Shadow - Edge - 4}, 30, -60);
    shade(p, {0, Shadow - 2, Width, 2}, -150, -170);
    p.fillRect(QRectF(0, Shadow, Width, Board - Shadow),
               fall({0, Shadow, Width, Board - Shadow}, QColor(0, 0, 0, 120), QColor(0, 0, 0, 0)));
    return image;
}

// The top and the foot of the shelf: a moulding, without a shadow.
QImage moulding(const Make &make, int width, quint32 seed)
{
    QImage image = make.material(width, Board, seed).lit(make.depth, make.gloss);
    QPainter p(&image);
    // The six bands add up to 48 rows, the height of Board. They are plain pixels and do not
    // follow a change of Scale.
    shade(p, {0, 0, qreal(width), 3}, 120, 60);
    shade(p, {0, 3, qreal(width), 11}, 40, -50);
    shade(p, {0, 14, qreal(width), 2}, -150, -120);
    shade(p, {0, 16, qreal(width), 20}, 60, -30);
    shade(p, {0, 36, qreal(width), 9}, -60, -20);
    shade(p, {0, 45, qreal(width), 3}, -160, -190);
    return image;
}

// Built on a moulding as wide as a post, so its bands meet those of the long piece beside it.
QImage corner(const Make &make, quint32 seed)
{
    QImage image = moulding(make, Post, seed);
    QPainter p(&image);
    p.setPen(QPen(QColor(0, 0, 0, 110), 2));
    p.drawRect(QRectF(1, 1, Post - 2, Board - 2));
    return image;
}
} // namespace

QByteArray shelfStyle(int number)
{
    const Make parts = make(number);
    // Styles lie 20 apart and use at most seed + 8, so no two share a seed: style 1 has 740 to
    // 748, style 2 has 760 to 768.
    const auto seed = quint32(720 + 20 * number);
    QByteArray file;
    const auto add = [&file](const QImage &image, const char *format = "PNG") {
        QByteArray picture;
        QBuffer buffer(&picture);
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, format, qstrcmp(format, "JPEG") == 0 ? 90 : -1);
        // The length counts the picture without this head, and the type is 0 for BMP and 1 for the
        // others. Both are little-endian on every machine: 1000 bytes of PNG begin with E8 03 00
        // 00 01 00 00 00.
        const quint32 head[] = {qToLittleEndian(quint32(picture.size())),
                                qToLittleEndian(quint32(qstrcmp(format, "BMP") == 0 ? 0 : 1))};
        file.append(reinterpret_cast<const char *>(head), sizeof head).append(picture);
    };
    add(post(parts, seed));
    add(board(parts, seed + 1));
    add(parts.back(), parts.isTiled ? "BMP" : "JPEG");
    add(corner(parts, seed + 2));
    add(moulding(parts, 100 * Scale, seed + 3));
    add(corner(parts, seed + 4));
    add(corner(parts, seed + 5));
    add(moulding(parts, 100 * Scale, seed + 6));
    add(corner(parts, seed + 7));
    add(post(parts, seed + 8));
    return file;
}

QImage shelfPanel()
{
    return wall(cloth(256, 256, "#8d8574", 701));
}
