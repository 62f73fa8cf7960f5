#pragma once

#include <QImage>
#include <QString>

// The shape that cuts a picture on a page: white where its file has a drawing, black elsewhere.
// Null when the file cannot be read or shows nothing. It may be a metafile (EMF), where the library
// for those is installed. Any thread.
QImage ReadCropMask(const QString &path);
