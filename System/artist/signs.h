#pragma once

#include <QImage>
#include <QMap>
#include <QString>

// The pictures built into the programs, by file name without ".png": tool buttons, dialog
// pictures, mouse cursors (their hot spot is the picture's offset()).
QMap<QString, QImage> builtInPictures();
