/*
 * Draws lines, filled areas, tiles and pasted pictures straight into the 32-bit rows of a raster.
 * Callers speak in pixels; each drawing path cuts its area to drawable and turns it into dots
 * before it writes. Lines, single pixels and plain areas end in fill, while tiles and pasted
 * pictures have loops of their own. Pen, brush, tile and clip are kept from call to call, so the
 * result depends on what was set before. The memory comes from newPagePicture and is undefined
 * until something is drawn.
 */
#include "content/cflipimage.h"

#include "platform/memory.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace
{

constexpr int SmallestSide = 5;

QImage newPicture(int width, int height, int density)
{
    // A picture of 100 by 3 pixels at density 2 becomes 100 by 5 pixels, thus 200 by 10 dots.
    const QSize size(std::max(width, SmallestSide), std::max(height, SmallestSide));
    QImage picture = newPagePicture(size * density);
    picture.setDevicePixelRatio(density);
    return picture;
}

QRgb *row(QImage &image, int y)
{
    // Unlike constScanLine below, scanLine gives the image pixels of its own first when a copy
    // shares them.
    return reinterpret_cast<QRgb *>(image.scanLine(y));
}

const QRgb *row(const QImage &image, int y)
{
    return reinterpret_cast<const QRgb *>(image.constScanLine(y));
}

// The pictures that are pasted have 32-bit pixels already, but for a few made by others.
QImage withWords(const QImage &source)
{
    return source.depth() == 32 ? source : source.convertToFormat(QImage::Format_RGB32);
}

} // namespace

QImage newPagePicture(QSize size)
{
    // Rows have no padding: 100 by 50 dots take 400 bytes a row and 20000 in all. Without such
    // memory QImage allocates its own; otherwise giveBack runs when the last image that shares the
    // pixels is gone.
    const qsizetype line = size.width() * qsizetype(sizeof(QRgb));
    PictureMemory *const memory =
        size.isEmpty() ? nullptr : PictureMemory::take(size_t(line * size.height()));
    if (!memory)
        return QImage(size, QImage::Format_RGB32);
    return QImage(memory->pixels, size.width(), size.height(), line, QImage::Format_RGB32,
                  &PictureMemory::giveBack, memory);
}

void keepPagePicturesReady(QSize size)
{
    PictureMemory::keepReady(size_t(size.width()) * size_t(size.height()) * sizeof(QRgb));
}

CFlipImage::CFlipImage(int width, int height, int density)
    : m_image(newPicture(width, height, density))
{
    // New memory holds arbitrary pixels, and a new raster has to start out white.
    m_image.fill(Qt::white);
}

QRgb CFlipImage::SetBrush(QRgb colour)
{
    m_tiling = false;
    return std::exchange(m_brush, colour);
}

QImage CFlipImage::SetBrush(const QImage &tile)
{
    // The result is null when no tile was in use, so passing it back later restores either state.
    // Without a tile, the last colour paints again.
    QImage before = m_tiling ? m_tile : QImage();
    m_tiling = !tile.isNull();
    m_tile = withWords(tile);
    return before;
}

QRect CFlipImage::drawable() const
{
    const QRect all(0, 0, width(), height());
    return m_clip.isNull() ? all : m_clip & all;
}

void CFlipImage::fill(const QRect &pixels, QRgb colour)
{
    // At density 2 the pixels (3, 4) with size 10 by 1 become the dots (6, 8) with size 20 by 2.
    const QRect dots = inDots(pixels & drawable(), density());
    if (dots.isEmpty())
        return;
    // The step is in pixels of four bytes, not in bytes, because start is a QRgb pointer.
    const qsizetype stride = m_image.bytesPerLine() / qsizetype(sizeof(QRgb));
    QRgb *start = row(m_image, dots.top()) + dots.left();
    for (int i = 0; i < dots.height(); ++i, start += stride)
        std::fill_n(start, dots.width(), colour);
}

void CFlipImage::SetPixBPP(int x, int y, QRgb value)
{
    fill({x, y, 1, 1}, value);
}

void CFlipImage::MoveTo(int x, int y)
{
    m_pen = {x, y};
}

// Straight lines leave out their lower or right end, sloped ones do not; the outlines of the
// book are laid out for that.
void CFlipImage::LineTo(int x, int y)
{
    // The pen moves even when nothing is drawn, so a chain of lines goes on from the right place.
    const QPoint from = std::exchange(m_pen, QPoint(x, y));
    if (x == from.x()) {
        fill({x, std::min(y, from.y()), 1, std::abs(y - from.y())}, m_brush);
        return;
    }
    if (y == from.y()) {
        fill({std::min(x, from.x()), y, std::abs(x - from.x()), 1}, m_brush);
        return;
    }
    if (x < 0 || x > width())
        return;

    bool started = false;
    QPoint previous;
    const int end = std::max(x, from.x());
    for (int i = std::min(x, from.x()); i <= end; ++i) {
        // From (0, 0) to (4, 2) the columns 0 to 4 get the rows 0, 0, 1, 1, 2. The product is
        // taken in 64 bits so that long lines do not overflow.
        const qint64 rise = qint64(y - from.y()) * (i - from.x()) / (x - from.x());
        const QPoint point(i, from.y() + int(rise));
        // A row equal to the height passes here; fill cuts it off.
        if (point.y() < 0 || point.y() > height())
            continue;
        if (started)
            Processx0y0iy(previous.x(), previous.y(), point.x(), point.y());
        started = true;
        previous = point;
    }
}

// One step of a sloped line: two vertical runs that meet half-way.
void CFlipImage::Processx0y0iy(int x0, int y0, int x1, int y1)
{
    // Both runs include the middle row, so no gap opens between the columns: (3, 2) to (4, 5)
    // draws rows 2 to 3 in column 3 and 3 to 5 in column 4.
    const int middle = (y0 + y1) / 2;
    for (int y = std::min(y0, y1); y <= middle; ++y)
        SetPixBPP(x0, y, m_brush);
    for (int y = middle; y <= std::max(y0, y1); ++y)
        SetPixBPP(x1, y, m_brush);
}

void CFlipImage::FillRect(const QRect &rect)
{
    FillRect(rect.x(), rect.y(), rect.width(), rect.height());
}

void CFlipImage::FillRect(int x, int y, int width, int height)
{
    // A start at -3 with a width of 10 fills columns 0 to 9, not 0 to 6.
    x = std::max(x, 0); // the size stays as it is
    y = std::max(y, 0);
    width = std::min(width, this->width() - x);
    height = std::min(height, this->height() - y);
    if (!m_tiling) {
        fill({x, y, width, height}, m_brush);
        return;
    }
    const QRect dots = inDots(QRect(x, y, width, height) & drawable(), density());
    // The tiles start at the raster's own corner.
    for (int i = dots.top(); i <= dots.bottom(); ++i) {
        // Counting from the raster's corner makes tiles in neighbouring areas join without a seam.
        // The const row keeps a shared tile from being copied.
        const QRgb *const source = row(std::as_const(m_tile), i % m_tile.height());
        QRgb *const target = row(m_image, i);
        for (int j = dots.left(); j <= dots.right();) {
            const int within = j % m_tile.width();
            // A run ends at the tile's edge or the area's: with a tile of 8 dots, the dots 5 to 20
            // are copied in runs of 3, 8 and 5.
            const int run = std::min(m_tile.width() - within, dots.right() + 1 - j);
            std::copy_n(source + within, run, target + j);
            j += run;
        }
    }
}

void CFlipImage::Resize(int width, int height, bool scale)
{
    if (width == this->width() && height == this->height())
        return;
    width = std::max(width, SmallestSide);
    height = std::max(height, SmallestSide);
    if (scale)
        m_image = m_image
                      .scaled(QSize(width, height) * density(), Qt::IgnoreAspectRatio,
                              Qt::SmoothTransformation)
                      .convertToFormat(QImage::Format_RGB32);
    else
        m_image = newPicture(width, height, density());
}

void CFlipImage::setDensity(int density)
{
    // Width and height are still read with the old density, so the size in pixels stays: 100
    // pixels go from 100 to 200 dots at density 2.
    if (density != this->density())
        m_image = newPicture(width(), height(), density);
}

void CFlipImage::Paste(const QImage &source, int x, int y, int sx, int sy, int width, int height)
{
    x = std::max(x, 0) * density();
    y = std::max(y, 0) * density();
    // Here -1 takes the source's whole size. After the cut at the raster's edge the part must lie
    // inside the source, or nothing is pasted: 50 dots from column 60 of a source 100 wide do not
    // fit.
    width = std::min(width == -1 ? source.width() : width, m_image.width() - x);
    height = std::min(height == -1 ? source.height() : height, m_image.height() - y);
    const bool isInside =
        sx >= 0 && sy >= 0 && width <= source.width() - sx && height <= source.height() - sy;
    if (width <= 0 || height <= 0 || !isInside)
        return;

    const QImage words = withWords(source);
    const QRect target = QRect(x, y, width, height) & inDots(drawable(), density());
    // The clip may move the start, and the source has to move with it: for x 10, sx 4 and a target
    // that starts at 15, copying begins at source column 9.
    for (int i = target.top(); i <= target.bottom(); ++i)
        std::memcpy(row(m_image, i) + target.x(), row(words, i - y + sy) + target.x() - x + sx,
                    size_t(target.width()) * sizeof(QRgb));
}

void CFlipImage::PasteTransparent(const QImage &source, int x, int y, QRgb key)
{
    constexpr QRgb ColourMask = 0x00FFFFFF;
    x = std::max(x, 0) * density();
    y = std::max(y, 0) * density();
    const int width = std::min(source.width(), m_image.width() - x);
    const int height = std::min(source.height(), m_image.height() - y);
    // Only this format has its alpha applied; pixels of other formats cover fully.
    const bool isSoft = source.format() == QImage::Format_ARGB32;
    const QImage words = withWords(source);
    const QRect target = QRect(x, y, width, height) & inDots(drawable(), density());
    for (int i = target.top(); i <= target.bottom(); ++i) {
        // Shifted by x, so that the same j serves source and target.
        const QRgb *const from = row(words, i - y) - x;
        QRgb *const to = row(m_image, i);
        for (int j = target.left(); j <= target.right(); ++j) {
            // The key is compared by colour alone, whatever the alpha byte holds.
            if ((from[j] & ColourMask) == (key & ColourMask))
                continue;
            const int alpha = isSoft ? qAlpha(from[j]) : 255;
            const auto mixed = [alpha](int over, int under) {
                // With alpha 128, 200 over 100 gives (25600 + 12700) / 255 = 150.
                return (over * alpha + under * (255 - alpha)) / 255;
            };
            to[j] = qRgba(mixed(qRed(from[j]), qRed(to[j])), mixed(qGreen(from[j]), qGreen(to[j])),
                          mixed(qBlue(from[j]), qBlue(to[j])), 255);
        }
    }
}
