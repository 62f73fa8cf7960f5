#include "album/packagefolder.h"

#include "Kernel/files.h"
#include "platform/trash.h"
#include "platform/volumes.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSysInfo>

#include <chrono>

namespace
{

// So long nothing changes in what a program still works on, even on a slow stick.
constexpr std::chrono::milliseconds LongestPause = std::chrono::minutes(10);

struct Folders {
    explicit Folders(const QString &packagePath)
    {
        const QString parent = QFileInfo(packagePath).absolutePath() + '/';
        const QString name = PackageFolderName(packagePath);
        current = parent + name;
        next = parent + '.' + name + ".new";
        previous = parent + '.' + name + ".old";
        lock = parent + '.' + name + ".lock";
    }

    QString current;
    QString next;
    QString previous;
    QString lock;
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
        // The folder of another album is in the Trash already. Its package belongs there, too.
        if (isFinished && !QFileInfo::exists(folders.previous))
            CopyToTrash(packagePath);
        if (!QDir().rename(isFinished ? folders.next : folders.previous, folders.current))
            return;
    }
    // Behind a link it is not ours.
    if (QFile text(waitingText(folders.current));
        !QFileInfo(folders.current).isSymLink() && openToRead(text)) {
        if (!ReplaceOwnFile(packagePath, text.readAll()))
            return;
        text.remove();
    }
    if (QFileInfo::exists(folders.previous))
        removeFolder(folders.previous);
}

// Whether somebody may still be filling the folder.
bool hasChangedLately(const QString &folder)
{
    const QDateTime then = QDateTime::currentDateTime().addMSecs(-LongestPause.count());
    const QFileInfoList newest = QDir(folder).entryInfoList(QDir::Files | QDir::Hidden, QDir::Time);
    return QFileInfo(folder).lastModified() > then
        || (!newest.isEmpty() && newest.first().lastModified() > then);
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

QString MakeAlbumFilesFolder(const QString &albumPath)
{
    const QString folder = AlbumFilesFolder(albumPath);
    return QFileInfo::exists(albumPath) && QDir().mkpath(folder) ? folder : QString();
}

QString AlbumName(const QString &albumPath)
{
    const QFileInfo album(QDir::cleanPath(albumPath));
    if (album.fileName().compare(FolderPackage, Qt::CaseInsensitive) == 0)
        return album.absoluteDir().dirName();
    return album.isDir() ? album.fileName() : album.completeBaseName();
}

QString CoverPageElsewhere(const QString &filesFolder)
{
    const QFileInfo folder(QDir::cleanPath(filesFolder));
    const auto fileFor = [](const QString &key) {
        const QByteArray hash =
            QCryptographicHash::hash(key.toUtf8(), QCryptographicHash::Sha1).toHex();
        return DocumentsFolder() + '/' + QString(CoverPageFile).insert(7, '-' + hash.first(12));
    };
    const QString ofPlace = fileFor(folder.absoluteFilePath());
    if (QFileInfo::exists(ofPlace)) // made before cards were told apart
        return ofPlace;
    return fileFor(VolumeId(folder.absolutePath()) + folder.absoluteFilePath());
}

QString NewPackageFolder(const QString &packagePath)
{
    return Folders(packagePath).next;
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
    if (!QFileInfo(folder).isSymLink()) // first: what is half removed must not pass for finished
        QFile::remove(waitingText(folder));
    removeFolder(folder);
}

bool ReplacePackage(const QString &packagePath, const QByteArray &packageText, LinkedPackage link,
                    const std::function<bool()> &clearPlace)
{
    const Folders folders(packagePath);
    removeFolder(folders.previous);
    if (!WriteWholeFile(waitingText(folders.next), packageText) || (clearPlace && !clearPlace()))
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
    if (QFileInfo::exists(folders.next) || QFileInfo::exists(folders.previous)
        || QFileInfo::exists(waitingText(folders.current)))
        PackageLock {packagePath};
}

PackageLock::PackageLock(const QString &packagePath)
    : m_file(Folders(packagePath).lock)
{
    const Folders folders(packagePath);
    // A foreign album may have something else in that place, such as a pipe that never answers.
    const QFileInfo present(folders.lock);
    if ((present.isSymLink() || (present.exists() && !present.isFile()))
        && !QFile::remove(folders.lock))
        removeFolder(folders.lock);

    const auto isRefused = [this] {
        return !m_file.tryLock() && m_file.error() == QLockFile::LockFailedError;
    };
    m_file.setStaleLockTime(0); // a save may take hours; that its program lives is what counts
    if (isRefused()) {
        // Of a program on another computer nobody knows whether it lives. It may have been killed
        // there, and its stick be here now.
        qint64 process = 0;
        QString computer;
        QString program;
        const bool isKnown = m_file.getLockInfo(&process, &computer, &program);
        if (!isKnown || computer != QSysInfo::machineHostName())
            m_file.setStaleLockTime(int(LongestPause.count()));
        if (m_file.staleLockTime() == 0 || hasChangedLately(folders.next) || isRefused()) {
            const auto text = [](const char *source) {
                return QCoreApplication::translate("PackageLock", source);
            };
            const QString own = QFileInfo(QCoreApplication::applicationFilePath()).fileName();
            const QString worker = program.isEmpty() ? text("Another program")
                : program == own                     ? text("Another window of %1").arg(own)
                                                     : program;
            m_refusal = text("%1 is working on the album %2 now. Please try again when it has "
                             "finished.")
                            .arg(worker, packagePath);
            return;
        }
    }
    putFolderInPlace(packagePath, folders);
    if (!hasChangedLately(folders.next))
        DiscardNewPackageFolder(packagePath);
}
