#pragma once

#include "cdbuilder/options/cwatermark.h"

#include <QString>

namespace cdbuilder
{

// The picture that is the watermark until the user chooses another one.
inline const QString DefaultImgWMFile = QStringLiteral("System/ImgWM.bmp");

// What an album's option "cindral_watermark" says. The viewer on the CD reads it too.
struct WatermarkSet {
    bool isText = false;
    QString text;
    QString pictureFile = DefaultImgWMFile; // may be relative to the programs' folder
    _MarkPos position = TopLeft;
    int depth = 50; // 0 to 100, the strongest
    int angle = 0; // in degrees; of a text
    bool transparent = true;

    QString picturePath() const;

    // markSize: bytes of the picture that lies in the album.
    QString WriteWatermarkSet(qint64 markSize) const;
    // What the set does not say stays. A text such as "no" says nothing. False when it names
    // neither a picture nor a text.
    bool ReadWatermarkSet(const QString &set);
};

} // namespace cdbuilder
