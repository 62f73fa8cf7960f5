/*
 * Turns or resizes a picture file in place: the file is found and read, the changed picture is
 * made in memory, and one shared step writes it back, after a backup where one is due. A null
 * picture means failure, while a whole turn or an unchanged size returns the picture without
 * writing.
 */
#include "flp/picturefiles.h"

#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QFile>
#include <QImageReader>

#include <cmath>

namespace
{

QImage replacePicture(const QString &file, const QImage &picture, bool keepOriginal)
{
    if (picture.isNull())
        return {};
    keepOriginal |= QImageReader(file).imageCount() > 1; // the new state has but the first of them
    const QString backup = keepOriginal ? keepBackup(file) : QString();
    // Without the backup that was due, the file is not touched.
    if (keepOriginal && backup.isEmpty())
        return {};
    if (WritePicture(file, picture))
        return picture;
    QFile::remove(backup); // the file is as it was, and the disk perhaps full
    return {};
}

} // namespace

bool PictureTurn::isWhole() const
{
    // True for 0, 360 and -720 alike.
    return std::fmod(degrees, 360) == 0;
}

bool PictureTurn::isQuarter() const
{
    return enlarge && std::fmod(degrees, 90) == 0;
}

QImage TurnPictureFile(const QString &file, const PictureTurn &turn)
{
    const QString path = FindFile(file);
    const QImage picture = ReadStoredPicture(path);
    if (picture.isNull() || turn.isWhole())
        return picture;
    return replacePicture(path, rotateimage(picture, turn.degrees, turn.enlarge, turn.background),
                          true);
}

QImage ResizePictureFile(const QString &file, QSize size, bool keepOriginal)
{
    const QString path = FindFile(file);
    const QImage picture = ReadStoredPicture(path);
    if (picture.isNull() || picture.size() == size)
        return picture;
    return replacePicture(path, ScaledPicture(picture, size), keepOriginal);
}
