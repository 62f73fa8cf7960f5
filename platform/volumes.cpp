/*
 * Finds the folder where removable disks appear, and names a disk by the entry under
 * /dev/disk/by-uuid that leads to its device.
 */
#include "platform/volumes.h"

#include <QDir>
#include <QFileInfo>
#include <QStorageInfo>

QString VolumesFolder()
{
    const QString ofUser = "/media/" + QFileInfo(QDir::homePath()).fileName();
    return QFileInfo(ofUser).isDir() ? ofUser : QStringLiteral("/media");
}

QString VolumeId(const QString &path)
{
    const auto device = [](const QString &file) { return QFileInfo(file).canonicalFilePath(); };
    const QString wanted = device(QFile::decodeName(QStorageInfo(path).device()));
    const QDir disks("/dev/disk/by-uuid");
    for (const QString &id : disks.entryList(QDir::AllEntries | QDir::System)) {
        // An unknown device gives an empty path, which would otherwise equal that of a dangling
        // link.
        if (!wanted.isEmpty() && device(disks.filePath(id)) == wanted)
            return id;
    }
    return {};
}
