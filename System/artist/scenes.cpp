/*
 * Paints the program's larger pictures in code and returns each as a QImage. morningHills makes a
 * landscape of whatever size it is asked for, and discInSleeve draws a disc with that landscape on
 * it through a painter its caller has already scaled by two. The about, logo and splash pictures
 * are laid out in final units on an image of twice the size, and their painter is ended before
 * that image is scaled down. The remaining pictures are painted at their final size, except the
 * portrait, which just halves a large landscape.
 */
#include "scenes.h"

#include "materials.h"
#include "motifs.h"

#include <cmath>

namespace
{
// Ridge behind ridge in the mist, under a low sun.
QImage morningHills(int width, int height)
{
    // The image starts with undefined pixels and needs no fill, because the sky covers it whole;
    // below the last stop at 0.7 its colour simply goes on.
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
    // The steep drop between 0.075 and 0.095 is the rim of the sun. At a width of 960 the glow
    // reaches 403 pixels and the rim lies 30 to 38 pixels from the centre. The last stop is fully
    // clear, so no edge shows where the glow ends.
    QRadialGradient glow(sun, 0.42 * width);
    glow.setColorAt(0, QColor(255, 246, 220, 255));
    glow.setColorAt(0.075, QColor(255, 244, 214, 250));
    glow.setColorAt(0.095, QColor(255, 232, 184, 150));
    glow.setColorAt(0.4, QColor(255, 220, 160, 55));
    glow.setColorAt(1, QColor(255, 220, 160, 0));
    p.fillRect(image.rect(), glow);
    constexpr int Ridges = 6;
    for (int ridge = 0; ridge < Ridges; ++ridge) {
        // Runs from 0 for the farthest ridge to 1 for the nearest. Far ridges are painted first so
        // that nearer ones cover their feet.
        const float near = float(ridge) / (Ridges - 1);
        const Field big = cloud(width, 2, 5 + ridge, 1, 500 + quint32(ridge));
        const Field small = cloud(width, 2, 21 + 9 * ridge, 1, 520 + quint32(ridge));
        const Field trees = cloud(width, 2, 150, 1, 540 + quint32(ridge));
        QPainterPath hill;
        hill.moveTo(0, height);
        for (int x = 0; x < width; ++x) {
            // A share of the height, measured from the top: about 0.52 for the farthest ridge and
            // 0.88 for the nearest. Subtracting raises the outline. The trees count by their
            // absolute value, so they just add height, and near removes them from the farthest
            // ridge.
            const float crest = 0.52f + 0.36f * near - 0.085f * big.at(x, 0)
                - 0.022f * small.at(x, 0) - near * 0.012f * std::abs(trees.at(x, 0));
            hill.lineTo(x, double(crest) * height);
        }
        hill.lineTo(width, height);
        // Mixes a colour part between the farthest and the nearest ridge: 196 to 34 at a near of
        // 0.6 gives 98, the fraction being cut off.
        const auto towards = [near](int far, int close) {
            return int(float(far) + near * float(close - far));
        };
        const QColor colour(towards(196, 34), towards(178, 58), towards(168, 66));
        // Starts 0.06 of the height above the mean crest and ends 0.2 below it, so each ridge
        // fades into paler mist towards its foot. For the nearest ridge that end lies below the
        // picture.
        QLinearGradient mist(0, (0.46 + 0.36 * double(near)) * height, 0,
                             (0.72 + 0.36 * double(near)) * height);
        mist.setColorAt(0, colour);
        mist.setColorAt(1, QColor(towards(244, 92), towards(212, 112), towards(172, 108)));
        p.fillPath(hill, mist);
    }
    return image;
}

// A disc with a picture printed on it, half out of its cloth sleeve.
void discInSleeve(QPainter &p, const QRectF &sleeve)
{
    // A sleeve 200 high gives a radius of 90 and a centre 9 to the right of the sleeve, so the
    // disc sticks out by 99. Callers must leave that room, and a little more for the shadow.
    const qreal radius = 0.45 * sleeve.height();
    const QPointF centre(sleeve.right() + 0.1 * radius, sleeve.center().y());
    // Radii are shares of the disc's radius. The default odd-even fill leaves the inner circle
    // open; an inner radius of 0 gives the full disc.
    const auto ring = [&](qreal outer, qreal inner) {
        QPainterPath path;
        path.addEllipse(centre, outer * radius, outer * radius);
        path.addEllipse(centre, inner * radius, inner * radius);
        return path;
    };
    // Six faint layers reach 6 down to 1 units beyond the shifted shape. Inside they add up to an
    // alpha of about 49, at the outer rim a single 9 remains, which makes the edge soft.
    const auto shadow = [&p](QPainterPath path) {
        for (int i = 6; i > 0; --i) {
            QPainterPathStroker edge;
            edge.setWidth(2 * i);
            p.fillPath(path.translated(1.5, 3).united(edge.createStroke(path.translated(1.5, 3))),
                       QColor(60, 45, 25, 9));
        }
    };
    shadow(ring(1, 0));
    p.fillPath(ring(1, 0.13), QColor("#dfe6ec"));
    const QRectF print(centre - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius));
    p.save();
    // The clip keeps picture and shine on the printed ring, away from the rim and the hub. The
    // restore below lifts it, or the outlines would be cut off too.
    p.setClipPath(ring(0.97, 0.3));
    // Four radii of pixels for two radii of units: one image pixel for each device pixel under the
    // callers' scale of two.
    p.drawImage(print, morningHills(int(4 * radius), int(4 * radius)));
    QConicalGradient shine(centre, 20);
    for (const qreal at : {0.0, 0.25, 0.5, 0.75, 1.0})
        shine.setColorAt(at, QColor(255, 255, 255, 0));
    // These two stops are half a turn apart and lie between clear ones, which gives two opposite
    // beams of light.
    shine.setColorAt(0.12, QColor(255, 255, 255, 110));
    shine.setColorAt(0.62, QColor(255, 255, 255, 110));
    p.fillRect(print, shine);
    p.restore();
    p.setPen(QPen(QColor(47, 69, 96, 150), 0.8));
    p.setBrush(Qt::NoBrush);
    for (const qreal edge : {1.0, 0.97, 0.3, 0.13})
        p.drawEllipse(centre, edge * radius, edge * radius);

    // The sleeve comes after the disc, so that it and its shadow hide the disc's left part.
    const QPainterPath cover = box(sleeve, 3);
    shadow(cover);
    const QSize size = (2 * sleeve.size()).toSize();
    Surface fabric = cloth(size.width(), size.height(), "#3b6a9b", 431);
    p.save();
    p.setClipPath(cover);
    p.drawImage(sleeve, fabric.lit(0.8f));
    p.restore();
    const QRectF label(sleeve.left() + 0.16 * sleeve.width(), sleeve.top() + 0.2 * sleeve.height(),
                       0.56 * sleeve.width(), 0.24 * sleeve.height());
    p.fillRect(label, "#fbf3df");
    p.setPen(QPen(Gold, 1));
    p.drawRect(label.adjusted(2.5, 2.5, -2.5, -2.5));
    letter(p, label.adjusted(10, 0.3 * label.height(), -10, -0.3 * label.height()), "Albums", Ink);
}
} // namespace

// Their ground is one flat colour up to the edges: the program makes it see-through from there.
QImage unreadablePage()
{
    QImage image(150, 150, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.scale(150 / 40.0, 150 / 40.0);
    QPainterPath leaf; // a leaf torn in two
    // The torn edge below runs in step with the top of the other piece, 3.5 lower there, so that
    // the two seem to fit together.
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
    // Begins with the colour in which the upper piece ends, so the shading runs on across the
    // tear.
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
    // Half-pixel positions put the one-pixel pen exactly on the outermost pixels; on whole numbers
    // it would blur over two.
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
    // A wide stroke in the ground's colour goes under the red one and leaves a gap of 2.8 on
    // either side. It has to match the fill at the top.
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
    // The album's square of 40 becomes 114 units here, from 30, -2 to 144, 112, which ends just
    // above the print.
    p.translate(30, -2);
    p.scale(2.85, 2.85);
    album(p);
    p.restore();
    letter(p, {170, 27, 150, 22}, "Lorvane Pro", Ink);

    const QRectF print(24, 116, 307, 206);
    // Each round is one unit smaller on every side. The largest reaches 4 to the left and 2 up but
    // 7 to the right and 9 down, as if lit from the upper left.
    for (int i = 6; i > 0; --i)
        p.fillRect(print.adjusted(-i + 2, -i + 4, i + 1, i + 3), QColor(60, 45, 25, 9));
    p.fillRect(print, "#fffdf8");
    // 289 by 188 is the print less its border of 9 on each side. If the print changes, these
    // numbers must follow, or the hills are stretched.
    p.drawImage(print.adjusted(9, 9, -9, -9), morningHills(2 * 289, 2 * 188));
    p.end();
    return image.scaled(Width, Height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage cdBuilderAboutPicture()
{
    constexpr int Width = 355, Height = 350;
    QImage image = paper(2 * Width, 2 * Height, "#fbf7ee", 401).lit(0.3f);
    QPainter p(&image);
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    p.scale(2, 2);

    // The program writes its build number at 170, 55: nothing else is drawn there.
    p.save();
    p.translate(42, 6);
    p.scale(2.1, 2.1);
    bookshelf(p, {5, 4, 30, 32});
    p.restore();
    letter(p, {170, 14, 130, 21}, "Cindral", Ink);
    // The disc reaches to 331 and its shadow to about 339, inside the width of 355.
    discInSleeve(p, {32, 116, 200, 200});
    p.end();
    return image.scaled(Width, Height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage cdLogo()
{
    constexpr int Width = 280, Height = 220;
    QImage image(2 * Width, 2 * Height, QImage::Format_RGB32);
    image.fill("#fbf7ee");
    QPainter p(&image);
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    p.scale(2, 2);
    // Disc and shadow end near 246 of 280, so the strip at the right edge keeps the plain fill.
    discInSleeve(p, {14, 33, 150, 150});
    p.end();
    return image.scaled(Width, Height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage splashPicture()
{
    constexpr int Width = 480, Height = 360;
    QImage image = morningHills(2 * Width, 2 * Height);
    QPainter p(&image);
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    p.scale(2, 2);
    // Slightly see-through, so the hills still show. The album, 74 units high from 259, stands out
    // 3 units above and below this band.
    p.fillRect(QRectF(0, 262, Width, 68), QColor(251, 247, 238, 225));
    p.save();
    p.translate(28, 259);
    p.scale(1.85, 1.85);
    album(p);
    p.restore();
    letter(p, {122, 280, 320, 32}, "Photo Albums", Ink);
    p.end();
    return image.scaled(Width, Height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage portraitPicture()
{
    return morningHills(2 * 240, 2 * 320)
        .scaled(240, 320, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage watermarkPicture()
{
    constexpr int Size = 72;
    QImage image(Size, Size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.scale(Size / 40.0, Size / 40.0);
    album(p);
    return image;
}

QImage postageStamp()
{
    // The edge measures 288 by 360, both whole multiples of Tooth, so that a hole falls exactly on
    // each corner. A new size has to keep this.
    constexpr int Width = 300, Height = 372, Tooth = 24;
    QImage image(Width, Height, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    const QRectF edge(6, 6, Width - 12, Height - 12);
    QPainterPath paperShape = box(edge, 0), holes;
    for (int x = 0; x <= int(edge.width()); x += Tooth)
        for (const qreal y : {edge.top(), edge.bottom()})
            holes.addEllipse(QPointF(edge.left() + x, y), 7, 7);
    // Starts one step in and stops before the end, as the loop above has already made the corner
    // holes.
    for (int y = Tooth; y < int(edge.height()); y += Tooth)
        for (const qreal x : {edge.left(), edge.right()})
            holes.addEllipse(QPointF(x, edge.top() + y), 7, 7);
    holes.setFillRule(Qt::WindingFill);
    paperShape = paperShape.subtracted(holes);
    p.fillPath(paperShape, QColor("#f4ecd9")); // hard edges: half-white pixels would stay as a rim
    // Smoothing is turned on once the outline is done; what follows lies inside the paper and
    // blends with it, not with the white ground.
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
