#pragma once

#include <QImage>

// How the user wants a picture file turned.
struct PictureTurn {
    double degrees = 0; // clockwise
    bool enlarge = true; // to hold the whole turned picture; else its corners are cut off
    QRgb background = 0xFFFFFFFF;

    bool isWhole() const; // it leads back to the picture as it is
    bool isQuarter() const; // by right angles, with all of the picture kept
};

// Both write the changed picture over its file and return it; null: the file is as it was. The
// original stays beside it as ".bak", a resized one only when it is asked for, or when the
// file has further pages. Any thread.
QImage TurnPictureFile(const QString &file, const PictureTurn &turn);
QImage ResizePictureFile(const QString &file, QSize size, bool keepOriginal);
