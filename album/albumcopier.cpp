#include "album/albumcopier.h"

#include "album/albumservices.h"
#include "Kernel/files.h"

#include <QFile>
#include <QFileInfo>

namespace
{

// The name with a number before its first dot. A long name gives way: disks take 255 bytes.
QString numberedName(QString name, int number)
{
    constexpr qsizetype LongestName = 255;
    const QString digits = QString::number(number);
    qsizetype place = name.indexOf('.');
    if (place < 0)
        place = name.size();
    while (place > 1 && name.toUtf8().size() + digits.size() > LongestName) {
        const int units = name[place - 1].isLowSurrogate() ? 2 : 1;
        place -= units;
        name.remove(place, units);
    }
    return name.insert(place, digits);
}

} // namespace

AlbumCopier::AlbumCopier(const QString &folder, const QStringList &files)
    : m_folder(folder)
    , m_files(files)
{
}

AlbumCopier::Result AlbumCopier::run()
{
    // A page is called like its file. So pictures that are pages choose their names before those
    // that lie on a page.
    m_names.resize(m_files.size());
    for (const bool isPageFile : {false, true}) {
        for (int i = 0; i < m_files.size(); ++i) {
            if (m_files[i].endsWith(".flp", Qt::CaseInsensitive) != isPageFile)
                continue;
            m_names[i] = copy(m_files[i]);
            if (m_cannotWrite)
                return Result::CannotWrite;
            if (m_stopped)
                return Result::Stopped;
        }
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
    if (source.isEmpty() || isAddress(source))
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
    if (isAddress(source))
        return source;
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
    const QString name = StorableName(wanted).replace("&amp;", "&"); // the package takes it for "&"
    QString candidate = name;
    int &number = m_lastNumber[name.toCaseFolded()];
    while (m_taken.contains(candidate.toCaseFolded()))
        candidate = numberedName(name, ++number);
    m_taken.insert(candidate.toCaseFolded());
    return candidate;
}

// A file that cannot be copied stays where it is; a disk that takes no more ends the save.
bool AlbumCopier::copyTo(const QString &source, const QString &name)
{
    const QString target = m_folder + name;
    FileCopy result = FileCopy::Done;
    if (source.endsWith(".flp", Qt::CaseInsensitive)) {
        if (!copyPageFile(source, target,
                          [this](const QString &file) { return copyPicture(file); }))
            result = FileCopy::CannotWrite;
    } else {
        result = copyFile(source, target);
    }
    if (result == FileCopy::CannotWrite) { // a plain copy tells whether the disk is to blame
        result = copyFileFast(source, target);
        if (result == FileCopy::Done)
            result = FileCopy::CannotWrite;
    }
    if (result != FileCopy::Done)
        QFile::remove(target);
    if (result == FileCopy::DiskFails)
        m_cannotWrite = true;
    return result == FileCopy::Done;
}
