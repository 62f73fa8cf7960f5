#include "platform/openfile.h"

#include <QDesktopServices>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QStorageInfo>
#include <QTemporaryFile>
#include <QUrl>

#include <sys/stat.h>
#include <unistd.h>

namespace
{

// Where QFile::moveToTrash goes with the file: other disks than the user's have their own Trash.
QString trashFor(const QString &path)
{
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString home = data + "/Trash";
    QDir().mkpath(data); // also so that a new user's folder tells its disk
    mkdir(QFile::encodeName(home).constData(), 0700); // what lies there is the user's alone
    const QStorageInfo disk(path);
    if (disk == QStorageInfo(QDir::homePath()))
        return home;
    const QString user = QString::number(getuid());
    for (const QString &name : {"/.Trash/" + user, "/.Trash-" + user}) {
        if (const QString trash = disk.rootPath() + name; QFileInfo(trash).isDir())
            return trash;
    }
    const QString own = disk.rootPath() + "/.Trash-" + user;
    return mkdir(QFile::encodeName(own).constData(), 0700) == 0 ? own : home;
}

// For one whose name begins so.
bool hasRoomForFile(const QString &folder, const QString &name = {})
{
    QTemporaryFile file(folder + '/' + name + "XXXXXX");
    // It has a place in the folder only once it has been asked for its name.
    return QDir().mkpath(folder) && file.open() && !file.fileName().isEmpty();
}

} // namespace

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

bool MoveToTrash(const QString &path, QString *placeInTrash)
{
    // Without a Trash Qt takes the working folder for one, where nobody would look for the file.
    // Where it can make no file, on a locked memory card or a full disk, it tries for ever.
    if (!QFileInfo::exists(path))
        return false;
    const QString trash = trashFor(path);
    const QString note = QDir(path).dirName() + ".trashinfo"; // may be too long for a file's name
    return hasRoomForFile(trash + "/files") && hasRoomForFile(trash + "/info", note)
        && QFile::moveToTrash(path, placeInTrash);
}

bool TakeFromTrash(const QString &placeInTrash, const QString &path)
{
    const QFileInfo item(placeInTrash);
    if (!QDir().rename(placeInTrash, path))
        return false;
    QFile::remove(item.path() + "/../info/" + item.fileName() + ".trashinfo");
    return true;
}
