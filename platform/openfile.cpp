#include "platform/openfile.h"

#include <QDesktopServices>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

bool openFile(const QString &path)
{
    const QFileInfo file(path);
    return file.exists() && QDesktopServices::openUrl(QUrl::fromLocalFile(file.absoluteFilePath()));
}

bool openUrl(const QString &url)
{
    const QUrl address = QUrl::fromUserInput(url);
    return address.isValid() && QDesktopServices::openUrl(address);
}

bool MoveToTrash(const QString &path)
{
    // Without this folder Qt makes a Trash in the working folder, where nobody would look for it.
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    return QDir().mkpath(data) && QFileInfo(data).isWritable() && QFile::moveToTrash(path);
}
