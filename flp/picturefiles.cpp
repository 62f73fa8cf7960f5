#include "flp/picturefiles.h"

#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <cmath>

namespace
{

QImage replacePicture(const QString &file, const QImage &picture, bool keepOriginal)
{
    const bool done =
        !picture.isNull() && (!keepOriginal || keepBackup(file)) && WritePicture(file, picture);
    return done ? picture : QImage();
}

} // namespace

bool PictureTurn::isWhole() const
{
    return std::fmod(degrees, 360) == 0;
}

bool PictureTurn::isQuarter() const
{
    return enlarge && std::fmod(degrees, 90) == 0;
}

QImage TurnPictureFile(const QString &file, const PictureTurn &turn)
{
    const QString path = FindFile(file);
    const QImage picture = ReadPicture(path);
    if (picture.isNull() || turn.isWhole())
        return picture;
    return replacePicture(path, rotateimage(picture, turn.degrees, turn.enlarge, turn.background),
                          true);
}

QImage ResizePictureFile(const QString &file, QSize size, bool keepOriginal)
{
    const QString path = FindFile(file);
    const QImage picture = ReadPicture(path);
    if (picture.isNull() || picture.size() == size)
        return picture;
    return replacePicture(
        path, picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), keepOriginal);
}
