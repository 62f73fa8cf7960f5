#include "album/packagefolder.h"

#include "Kernel/files.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>

namespace
{

struct Folders {
    explicit Folders(const QString &packagePath)
    {
        const QString parent = QFileInfo(packagePath).absolutePath() + '/';
        const QString name = PackageFolderName(packagePath);
        current = parent + name;
        next = parent + '.' + name + ".new";
        previous = parent + '.' + name + ".old";
    }

    QString current;
    QString next;
    QString previous;
};

// The new package text inside a folder; only a finished folder has one.
QString waitingText(const QString &folder)
{
    return folder + "/.package";
}

// Ends what a save had begun when the program was stopped.
void putFolderInPlace(const QString &packagePath, const Folders &folders)
{
    if (!QFileInfo::exists(folders.current)) {
        const bool isFinished = QFileInfo::exists(waitingText(folders.next));
        if (!QDir().rename(isFinished ? folders.next : folders.previous, folders.current))
            return;
    }
    if (QFile text(waitingText(folders.current)); openToRead(text)) {
        if (!ReplaceOwnFile(packagePath, text.readAll()))
            return;
        text.remove();
    }
    if (QFileInfo::exists(folders.previous))
        removeFolder(folders.previous);
}

// Whether nothing has changed in a folder for an hour: until then another editor may be filling it.
bool isAbandoned(const QString &folder)
{
    const QDateTime hourAgo = QDateTime::currentDateTime().addSecs(-3600);
    const QFileInfo info(folder);
    if (!info.isDir() || info.lastModified() > hourAgo)
        return false;
    const QFileInfoList newest = QDir(folder).entryInfoList(QDir::Files | QDir::Hidden, QDir::Time);
    return newest.isEmpty() || newest.first().lastModified() < hourAgo;
}

} // namespace

QString PackageFolderName(const QString &packagePath)
{
    return QFileInfo(packagePath).completeBaseName() + "_opf_files";
}

QString AlbumFilesFolder(const QString &albumPath)
{
    const QFileInfo album(albumPath);
    if (albumPath.isEmpty() || album.isDir())
        return QDir::cleanPath(albumPath);
    return album.absolutePath() + '/' + PackageFolderName(albumPath);
}

QString RelativeReference(const QString &path)
{
    return MakeFullPath(path, "/") == path ? "./" + path : path;
}

QString MakeNewPackageFolder(const QString &packagePath)
{
    DiscardNewPackageFolder(packagePath);
    const QString folder = Folders(packagePath).next;
    return QDir().mkpath(folder) ? folder + '/' : QString();
}

void DiscardNewPackageFolder(const QString &packagePath)
{
    const QString folder = Folders(packagePath).next;
    QFile::remove(waitingText(folder)); // first: what is half removed must not pass for finished
    removeFolder(folder);
}

bool ReplacePackage(const QString &packagePath, const QByteArray &packageText, LinkedPackage link)
{
    const Folders folders(packagePath);
    removeFolder(folders.previous);
    if (!WriteWholeFile(waitingText(folders.next), packageText))
        return false;
    const bool hadFolder = QFileInfo::exists(folders.current);
    if (hadFolder && !QDir().rename(folders.current, folders.previous))
        return false;
    const bool inPlace = QDir().rename(folders.next, folders.current);
    const auto write = link == LinkedPackage::Follow ? WriteWholeFile : ReplaceOwnFile;
    if (!inPlace || !write(packagePath, packageText)) {
        if (inPlace)
            QDir().rename(folders.current, folders.next);
        if (hadFolder)
            QDir().rename(folders.previous, folders.current);
        return false;
    }
    QFile::remove(waitingText(folders.current));
    removeFolder(folders.previous);
    return true;
}

void FinishInterruptedSave(const QString &packagePath)
{
    const Folders folders(packagePath);
    putFolderInPlace(packagePath, folders);
    if (isAbandoned(folders.next))
        DiscardNewPackageFolder(packagePath);
}
