#include "album/albumcopier.h"

#include "album/albumservices.h"
#include "Kernel/files.h"

#include <QFile>
#include <QFileInfo>

namespace
{

// A file name that a package can hold: its readers take "\" for "/", and no XML file may hold
// control characters.
QString storableName(QString name)
{
    for (QChar &c : name) {
        if (c == '\\' || c < ' ')
            c = '_';
    }
    return name;
}

} // namespace

AlbumCopier::AlbumCopier(const QString &folder, const QStringList &files)
    : m_folder(folder)
    , m_files(files)
{
}

AlbumCopier::Result AlbumCopier::run()
{
    for (const QString &file : m_files) {
        m_names.append(copy(file));
        if (m_cannotWrite)
            return Result::CannotWrite;
        if (m_stopped)
            return Result::Stopped;
    }
    // The old files go as soon as the new ones are in place.
    return syncDisk(m_folder) ? Result::Done : Result::CannotWrite;
}

AlbumCopier::Progress AlbumCopier::progress() const
{
    const QMutexLocker lock(&m_mutex);
    return m_progress;
}

QString AlbumCopier::copy(const QString &source)
{
    if (!source.startsWith('/') && !QFileInfo(source).isFile())
        return {};
    const QString file = FindFile(source);
    QString name;
    if (QFileInfo(file).isFile()) {
        name = newName(file);
        if (!copyTo(file, name))
            name.clear();
    }
    if (name.isEmpty())
        m_missing.append(source);
    else if (!m_copies.contains(file))
        m_copies.insert(file, name);

    const QMutexLocker lock(&m_mutex);
    ++m_progress.files;
    m_progress.bytes += QFileInfo(file).size();
    m_progress.lastFile = QFileInfo(file).fileName();
    return name;
}

// A picture on a page keeps one copy, however many pages show it.
QString AlbumCopier::copyPicture(const QString &source)
{
    const QString file = FindFile(source);
    if (const auto copied = m_copies.constFind(file); copied != m_copies.constEnd())
        return *copied;
    if (QFileInfo(file).isFile()) {
        const QString name = newName(file);
        m_copies.insert(file, name); // before the copying: a damaged page may name itself
        if (copyTo(file, name))
            return name;
    }
    m_missing.append(source);
    m_copies.insert(file, source);
    return source;
}

QString AlbumCopier::newName(const QString &source)
{
    return freeName(QFileInfo(source).fileName());
}

FileCopy AlbumCopier::copyFile(const QString &source, const QString &target)
{
    return copyFileFast(source, target);
}

bool AlbumCopier::copyPageFile(const QString &source, const QString &target,
                               const PictureName &pictureName)
{
    const auto &copy = albumServices().copyPageFile;
    return copy && copy(source, target, pictureName);
}

QString AlbumCopier::freeName(const QString &wanted)
{
    const QString name = storableName(wanted);
    QString candidate = name;
    int &number = m_lastNumber[name.toCaseFolded()];
    while (m_taken.contains(candidate.toCaseFolded())) {
        const qsizetype dot = name.indexOf('.');
        candidate = name;
        candidate.insert(dot < 0 ? name.size() : dot, QString::number(++number));
    }
    m_taken.insert(candidate.toCaseFolded());
    return candidate;
}

// A file that cannot be read stays where it is; a disk that takes no more ends the save.
bool AlbumCopier::copyTo(const QString &source, const QString &name)
{
    const QString target = m_folder + name;
    FileCopy result = FileCopy::Done;
    if (source.endsWith(".flp", Qt::CaseInsensitive)) {
        if (!copyPageFile(source, target,
                          [this](const QString &file) { return copyPicture(file); }))
            result = QFile(source).open(QIODevice::ReadOnly) ? FileCopy::CannotWrite
                                                             : FileCopy::CannotRead;
    } else {
        result = copyFile(source, target);
    }
    if (result != FileCopy::Done)
        QFile::remove(target);
    if (result == FileCopy::CannotWrite)
        m_cannotWrite = true;
    return result == FileCopy::Done;
}
