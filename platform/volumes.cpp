#include "platform/volumes.h"

#include <QDir>
#include <QFileInfo>

QString VolumesFolder()
{
    const QString ofUser = "/media/" + QFileInfo(QDir::homePath()).fileName();
    return QFileInfo(ofUser).isDir() ? ofUser : QStringLiteral("/media");
}
