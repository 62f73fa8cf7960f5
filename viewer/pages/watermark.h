#pragma once

#include <QImage>
#include <QString>

#include <array>
#include <memory>

// The mark that the open album lays over its pictures. It never changes: load threads share it.
class TWatermark
{
public:
    // Positions 0 to 8 are the nine places row by row, 9 fills the picture. Deepness 0 to 100.
    TWatermark(const QImage &mark, int position, int deepness, bool transparent);

    // From the album's setting with the name of the picture behind it. Null for an album without a
    // watermark, and when the picture cannot be read.
    static std::shared_ptr<const TWatermark> FromSpec(const QString &spec);

    // Blends the mark into a picture of 32 bits. The scale is that of the picture: pixels for each
    // one of the page. Pixels of the colour that will be see-through stay, as does what already is.
    void ApplyToBitmap(QImage &picture, double scale, QRgb seeThrough) const;

    // Of the open album; null when it has none. GUI thread only.
    inline static std::shared_ptr<const TWatermark> Active;

private:
    QRect GetPlacement(QSize picture, QSize mark) const;

    QImage m_mark;
    int m_position;
    bool m_transparent; // where the mark has the colour of its lower left corner
    std::array<uchar, 256> m_pageValues; // of the picture's colours, by their strength in it
    std::array<uchar, 256> m_markValues;
};
