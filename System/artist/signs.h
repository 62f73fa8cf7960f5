#pragma once

#include <QImage>
#include <QMap>
#include <QString>

// The pictures built into the programs, by file name without ".png": tool buttons, dialog
// pictures, mouse cursors (their hot spot is the picture's offset()).
QMap<QString, QImage> builtInPictures();

// A picture for a page whose file cannot be read, and for a picture whose file is missing.
QImage unreadablePage();
QImage missingPicture();
QImage aboutPicture();
// A postage stamp on a pure white ground, for the sample album.
QImage postageStamp();
