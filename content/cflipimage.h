#pragma once

#include <QImage>
#include <QRecursiveMutex>

// A picture of 32-bit pixels, at first undefined. Large ones are at hand much sooner than with
// QImage's own memory. Any thread.
QImage newPagePicture(QSize size);
void keepPagePicturesReady(QSize size); // gets the memory for some; takes long

// The dots that cover a rectangle of pixels.
inline QRect inDots(const QRect &rect, int density)
{
    return {rect.topLeft() * density, rect.size() * density};
}

// A raster of 32-bit pixels with a pen and a brush, drawn with plain integer loops. The lock
// is the callers': drawing does not take it. At least 5 by 5 pixels.
//
// On screens of high resolution each pixel is a square of dots. Sizes and places are in pixels; the
// pictures that are pasted, and parts of them, in dots.
class CFlipImage
{
public:
    explicit CFlipImage(int width = 5, int height = 5, int density = 1);
    virtual ~CFlipImage() = default;
    CFlipImage(const CFlipImage &) = delete;
    CFlipImage &operator=(const CFlipImage &) = delete;

    // A copy of the picture shares its pixels until the raster is next written: that copies them
    // all.
    QImage *GetImage() { return &m_image; }
    const QImage *GetImage() const { return &m_image; }
    int width() const { return m_image.width() / density(); }
    int height() const { return m_image.height() / density(); }
    int density() const { return int(m_image.devicePixelRatio()); }

    void Lock() { m_lock.lock(); }
    void UnLock() { m_lock.unlock(); }

    QRgb SetBrush(QRgb colour); // returns the colour before
    QImage SetBrush(const QImage &tile); // returns the tile before; an empty one tiles no more
    void SetClip(const QRect &clip) { m_clip = clip; } // drawing stays inside; a null one: no clip
    void MoveTo(int x, int y);
    void LineTo(int x, int y);
    void FillRect(int x, int y, int width, int height);
    void FillRect(const QRect &rect);
    void Resize(int width, int height, bool scale); // unscaled: the new pixels are undefined
    void setDensity(int density); // another one makes all pixels undefined
    void Paste(const QImage &source, int x, int y, int sx = 0, int sy = 0, int width = -1,
               int height = -1);
    void PasteTransparent(const QImage &source, int x, int y, QRgb key);
    void SetPixBPP(int x, int y, QRgb value);

private:
    QRect drawable() const; // in pixels
    void fill(const QRect &pixels, QRgb colour);
    void Processx0y0iy(int x0, int y0, int x1, int y1);

    QRecursiveMutex m_lock;
    QImage m_image; // Format_RGB32
    QRect m_clip;
    QPoint m_pen;
    QRgb m_brush = 0xFFFFFFFF;
    QImage m_tile;
    bool m_tiling = false;
};
