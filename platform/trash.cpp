#include "platform/trash.h"

#include "platform/filecopy.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QStorageInfo>

#include <functional>

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{

struct Trash {
    QString folder;
    QString disk; // notes name what lay on it from there; empty: they give the whole path
};

// Not one that is a link to somewhere else. What lies there is the user's alone.
bool makeFolder(const QString &path)
{
    mkdir(QFile::encodeName(path).constData(), 0700);
    const QFileInfo folder(path);
    return folder.isDir() && !folder.isSymLink();
}

// Files stay on their disk: moved to another one, a film would take minutes.
Trash trashFor(const QString &path)
{
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    QDir().mkpath(data); // also so that a new user's folder tells its disk
    const QStorageInfo disk(QFileInfo(path).path());
    if (disk == QStorageInfo(data)) {
        const QString home = data + "/Trash";
        mkdir(QFile::encodeName(home).constData(), 0700);
        return {home, {}};
    }
    const QString root = disk.rootPath();
    const QString top = root.endsWith('/') ? root : root + '/';
    const QString user = QString::number(getuid());
    // One that all users share must keep them from removing each other's folders.
    struct stat shared;
    if (lstat(QFile::encodeName(top + ".Trash").constData(), &shared) == 0
        && S_ISDIR(shared.st_mode) && (shared.st_mode & S_ISVTX)
        && makeFolder(top + ".Trash/" + user))
        return {top + ".Trash/" + user, top};
    return {makeFolder(top + ".Trash-" + user) ? top + ".Trash-" + user : QString(), top};
}

bool isThere(const Trash &trash)
{
    return !trash.folder.isEmpty() && QDir().mkpath(trash.folder + "/files")
        && QDir().mkpath(trash.folder + "/info");
}

QString noteOf(const QString &placeInTrash)
{
    const QFileInfo item(placeInTrash);
    return QFileInfo(item.path()).path() + "/info/" + item.fileName() + ".trashinfo";
}

bool writeNote(int file, const QByteArray &text)
{
    const bool isWritten = write(file, text.constData(), size_t(text.size())) == text.size();
    return close(file) == 0 && isWritten;
}

// A free name in the Trash. It is taken by writing the note first. Empty when that fails.
QString takePlace(const Trash &trash, const QString &path)
{
    if (!isThere(trash))
        return {};
    const QString noted = trash.disk.isEmpty() ? path : path.sliced(trash.disk.size());
    const QByteArray text = "[Trash Info]\nPath=" + QFile::encodeName(noted).toPercentEncoding("/")
        + "\nDeletionDate=" + QDateTime::currentDateTime().toString(Qt::ISODate).toLatin1() + '\n';
    const QFileInfo file(path);
    constexpr int MostOfOneName = 100000;
    for (int number = 1; number < MostOfOneName; ++number) {
        const QString name = number == 1 ? file.fileName()
                                         : file.completeBaseName() + '.' + QString::number(number)
                + (file.suffix().isEmpty() ? QString() : '.' + file.suffix());
        const QString place = trash.folder + "/files/" + name;
        if (QFileInfo::exists(place) || QFileInfo(place).isSymLink())
            continue;
        const QByteArray note = QFile::encodeName(noteOf(place));
        const int written = open(note.constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (written < 0 && errno == EEXIST)
            continue;
        if (written >= 0 && writeNote(written, text))
            return place;
        if (written >= 0)
            unlink(note.constData());
        return {};
    }
    return {};
}

bool putIntoTrash(const QString &path, QString *placeInTrash,
                  const std::function<bool(const QString &from, const QString &to)> &put)
{
    const QFileInfo item(path.endsWith('/') ? path.chopped(1) : path);
    if (!item.exists())
        return false;
    // Links above it may lead to another disk, and ".." behind them to another folder than it
    // seems; it may be a link itself.
    const QString folder = QFileInfo(item.path()).canonicalFilePath();
    // Joined by hand: to QDir, ":-).jpg" is a full path.
    const QString source = (folder.endsWith('/') ? folder : folder + '/') + item.fileName();
    const QString place = takePlace(trashFor(source), source);
    if (place.isEmpty())
        return false;
    if (!put(source, place)) {
        unlink(QFile::encodeName(noteOf(place)).constData());
        return false;
    }
    if (placeInTrash)
        *placeInTrash = place;
    return true;
}

bool moveFile(const QString &from, const QString &to)
{
    return rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) == 0;
}

// A second name for the same file. Folders have none, nor have files on memory cards.
bool linkFile(const QString &from, const QString &to)
{
    return link(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) == 0;
}

bool copyFile(const QString &from, const QString &to)
{
    if (linkFile(from, to))
        return true;
    QFile copy(to);
    if (QFileInfo(from).isFile() && copyFileFast(from, to) == FileCopy::Done
        && copy.open(QIODevice::ReadWrite) && syncFile(copy.handle())) {
        copy.setFileTime(QFileInfo(from).lastModified(), QFileDevice::FileModificationTime);
        return true;
    }
    copy.remove();
    return false;
}

} // namespace

bool MoveToTrash(const QString &path, QString *placeInTrash)
{
    return putIntoTrash(path, placeInTrash, moveFile);
}

bool CopyToTrash(const QString &path, QString *placeInTrash)
{
    return putIntoTrash(path, placeInTrash, copyFile);
}

bool SwapIntoTrash(const QString &path, const QString &newOne)
{
    return putIntoTrash(path, nullptr, [&](const QString &from, const QString &to) {
        if (linkFile(from, to)) {
            if (moveFile(newOne, from))
                return true;
            unlink(QFile::encodeName(to).constData());
            return false;
        }
        if (moveFile(newOne, to)) { // then both change places
            if (renameat2(AT_FDCWD, QFile::encodeName(to).constData(), AT_FDCWD,
                          QFile::encodeName(from).constData(), RENAME_EXCHANGE)
                == 0)
                return true;
            moveFile(to, newOne);
        }
        if (!moveFile(from, to))
            return false;
        if (moveFile(newOne, from))
            return true;
        moveFile(to, from);
        return false;
    });
}

QString WhyNoTrash(const QString &path)
{
    if (isThere(trashFor(path)))
        return {};
    return QCoreApplication::translate("trash",
                                       "\n\nThe disk %1 has no Trash, and none can be made there. "
                                       "Without one, nothing on it is deleted or replaced.")
        .arg(QStorageInfo(QFileInfo(path).path()).displayName());
}

bool TakeFromTrash(const QString &placeInTrash, const QString &path)
{
    if (!QDir().rename(placeInTrash, path))
        return false;
    QFile::remove(noteOf(placeInTrash));
    return true;
}

void RemoveFromTrash(const QString &placeInTrash)
{
    if (QFile::remove(placeInTrash))
        QFile::remove(noteOf(placeInTrash));
}
