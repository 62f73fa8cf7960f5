#pragma once

#include <QImage>

namespace cdbuilder
{

// Where a watermark goes. The numbers are those of the watermark set text.
enum _MarkPos {
    TopLeft,
    TopCenter,
    TopRight,
    CenterLeft,
    Center,
    CenterRight,
    BottomLeft,
    BottomCenter,
    BottomRight,
    Tiled // over the whole page
};

// A small picture that is laid over pictures, half see-through, as the viewer on the CD does it.
struct CWatermark {
    QImage picture;
    _MarkPos position = TopLeft;
    int depth = 128; // what the page keeps of its colours, out of 128
    bool transparent = false; // what has the colour of the mark's first pixel is not drawn

    void Mark(QImage &page) const;
};

} // namespace cdbuilder
