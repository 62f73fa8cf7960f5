/*
 * Hands files and addresses to the desktop through QDesktopServices; a path that does not exist
 * fails before the desktop is asked.
 */
#include "platform/openfile.h"

#include <QDesktopServices>
#include <QFileInfo>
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
