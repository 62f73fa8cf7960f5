#include "System/pictures.h"

#include <QImage>

// Outside any namespace, as the macro demands. Without it the linker would leave the pictures out.
static bool registerPictures()
{
    Q_INIT_RESOURCE(pictures);
    return true;
}

namespace
{
QImage image(const QString &name)
{
    [[maybe_unused]] static const bool isRegistered = registerPictures();
    return QImage(":/pictures/" + name + ".png");
}
} // namespace

QPixmap BuiltInPicture(const QString &name)
{
    return QPixmap::fromImage(image(name));
}

QCursor BuiltInCursor(const QString &name)
{
    const QImage picture = image(name);
    return QCursor(QPixmap::fromImage(picture), picture.offset().x(), picture.offset().y());
}
