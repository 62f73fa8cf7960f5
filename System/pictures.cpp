#include "System/pictures.h"

#include <QImage>

// Outside any namespace, as the macro demands. Without it the linker would leave the pictures out.
static bool registerPictures()
{
    Q_INIT_RESOURCE(pictures);
    return true;
}

QString BuiltInPicturePath(const QString &name)
{
    [[maybe_unused]] static const bool isRegistered = registerPictures();
    return ":/pictures/" + name + ".png";
}

QPixmap BuiltInPicture(const QString &name)
{
    return QPixmap(BuiltInPicturePath(name));
}

QCursor BuiltInCursor(const QString &name)
{
    const QImage picture(BuiltInPicturePath(name));
    return QCursor(QPixmap::fromImage(picture), picture.offset().x(), picture.offset().y());
}
