/*
 * Lays a mark over a page in place: both are brought to 32 bits, the area is worked out from the
 * position, then its pixels are blended or skipped.
 */
#include "cdbuilder/options/cwatermark.h"

#include "album/binamp.h"

#include <algorithm>

namespace cdbuilder
{

void CWatermark::Mark(QImage &page) const
{
    if (picture.isNull() || page.isNull())
        return;
    page.convertTo(QImage::Format_RGB32);
    const QImage mark = picture.convertToFormat(QImage::Format_RGB32);
    const QRgb seeThrough = mark.pixel(0, 0);

    QRect area(QPoint(), page.size());
    if (position != Tiled) {
        // The nine single places count row by row: CenterRight is 5, so column 2 and row 1.
        const int column = position % 3;
        const int row = position / 3;
        const auto start = [](int place, int room, int size) {
            const int left = place == 0 ? 0 : place == 1 ? room / 2 - size / 2 : room - size;
            // A mark larger than the page starts at 0, and the intersection below cuts off what
            // sticks out.
            return std::max(left, 0);
        };
        area &= QRect(start(column, page.width(), mark.width()),
                      start(row, page.height(), mark.height()), mark.width(), mark.height());
    }
    // The two weights add up to 128. The sum is capped because qRgb keeps only the low eight bits
    // of a channel.
    const auto blend = [this](int below, int above) {
        return std::min(binAmp(below, depth) + binAmp(above, 128 - depth), 255);
    };
    for (int y = area.top(); y <= area.bottom(); ++y) {
        auto *pixels = reinterpret_cast<QRgb *>(page.scanLine(y));
        // The remainders repeat the mark over a tiled page; at a single place the area is no
        // larger than the mark, so nothing repeats.
        const auto *marks =
            reinterpret_cast<const QRgb *>(mark.constScanLine((y - area.top()) % mark.height()));
        for (int x = area.left(); x <= area.right(); ++x) {
            const QRgb above = marks[(x - area.left()) % mark.width()];
            if (transparent && above == seeThrough)
                continue;
            const QRgb below = pixels[x];
            pixels[x] = qRgb(blend(qRed(below), qRed(above)), blend(qGreen(below), qGreen(above)),
                             blend(qBlue(below), qBlue(above)));
        }
    }
}

} // namespace cdbuilder
