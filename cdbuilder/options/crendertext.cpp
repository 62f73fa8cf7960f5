/*
 * Draws a text and reduces it to its dark and light edges by walking the picture along its
 * diagonals, which start in the left column and the top row.
 */
#include "cdbuilder/options/crendertext.h"

#include <QFontMetrics>
#include <QPainter>

#include <algorithm>

namespace cdbuilder
{

QImage CRenderText::GenerateTextPixmap(const QString &text, const QFont &font)
{
    QImage image(QFontMetrics(font).boundingRect(text).size() + QSize(8, 2), QImage::Format_RGB32);
    if (image.isNull()) // too long
        return image;
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setFont(font);
    painter.drawText(image.rect(), Qt::AlignCenter, text);
    painter.end();

    const QRgb ground = image.pixel(0, 0);
    const auto pixel = [&image](int x, int y) -> QRgb & {
        return reinterpret_cast<QRgb *>(image.scanLine(y))[x];
    };
    // Where a letter covers steps 5 to 7 of a diagonal, dark goes to step 4 and light to step 7.
    // Writing one step behind the walk keeps new edges from being read as letters.
    const auto walk = [&](int x, int y) {
        bool isInside = false;
        for (; x < image.width() && y < image.height(); ++x, ++y) {
            const bool isLetter = pixel(x, y) != ground;
            if (isLetter)
                pixel(x, y) = ground;
            // Row 0 and column 0 stay plain ground, so createMark and Mark can take pixel (0, 0)
            // as the ground colour.
            if (isLetter != isInside && x > 1 && y > 1)
                pixel(x - 1, y - 1) = isLetter ? qRgb(15, 15, 15) : qRgb(240, 240, 240);
            isInside = isLetter;
        }
    };
    for (int y = 0; y < image.height(); ++y)
        walk(0, y);
    for (int x = 1; x < image.width(); ++x)
        walk(x, 0);
    return image;
}

} // namespace cdbuilder
