#include "album/albumcopier.h"

#include "album/webpage.h"
#include "Kernel/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QMimeDatabase>

#include <algorithm>
#include <numeric>
#include <tuple>

namespace
{

// The name with a number before its last dot. A long name gives way: disks take 255 bytes.
QString numberedName(QString name, int number)
{
    constexpr qsizetype LongestName = 255;
    const QString digits = QString::number(number);
    qsizetype place = name.lastIndexOf('.');
    if (place < 0)
        place = name.size();
    while (place > 1 && name.toUtf8().size() + digits.size() > LongestName) {
        const int units = name[place - 1].isLowSurrogate() ? 2 : 1;
        place -= units;
        name.remove(place, units);
    }
    return name.insert(place, digits);
}

bool isPageFile(const QString &path)
{
    return path.endsWith(".flp", Qt::CaseInsensitive);
}

// By its name alone: web pages, pictures, sounds and videos.
bool isMedia(const QString &path)
{
    static const QMimeDatabase types;
    const QString type = types.mimeTypeForFile(path, QMimeDatabase::MatchExtension).name();
    return isWebPage(path) || type.startsWith("image/") || type.startsWith("audio/")
        || type.startsWith("video/");
}

// The same for all ways that lead to a file.
QString keyOf(const QString &file)
{
    const QString path = QFileInfo(file).canonicalFilePath();
    return path.isEmpty() ? file : path;
}

// Web pages are small, and are changed on the way.
FileCopy copyWebPage(const QString &source, const QString &target, const NewReference &newName)
{
    const std::optional<QByteArray> page = ReadFileBytes(source);
    if (!page)
        return FileCopy::CannotRead;
    QByteArray copy;
    qsizetype copied = 0;
    for (const WebReference &reference :
         ReferencesOfWebPage(*page, QFileInfo(source).absolutePath())) {
        const QString name = newName(reference.file);
        if (name.isEmpty())
            continue;
        copy += page->sliced(copied, reference.start - copied) + WebReferenceTo(name);
        copied = reference.start + reference.length;
    }
    copy += page->sliced(copied);
    QFile file(target);
    const bool isWritten =
        file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && file.write(copy) == copy.size();
    return isWritten ? FileCopy::Done : FileCopy::CannotWrite;
}

} // namespace

AlbumCopier::AlbumCopier(const QString &folder, const QStringList &files,
                         const QString &albumFolder)
    : m_folder(folder)
    , m_files(files)
{
    if (const QFileInfo album(albumFolder); album.isDir())
        m_albumFolders.insert(album.canonicalFilePath());
}

AlbumCopier::Result AlbumCopier::run()
{
    chooseNames();
    // Pages come last: they name only what was copied.
    for (const bool isPage : {false, true}) {
        for (const Copy &copy : m_copies) {
            if (m_stopped)
                return Result::Stopped;
            if (isPage != (isPageFile(copy.source) || isWebPage(copy.source)))
                continue;
            if (!copyTo(copy.source, m_folder + copy.name)) {
                m_missing.append(copy.given);
                m_nameOf[keyOf(copy.source)].clear();
                if (copy.place >= 0)
                    m_names[copy.place].clear();
            }
            if (m_cannotWrite)
                return Result::CannotWrite;
            showProgress(copy);
        }
    }
    if (m_stopped)
        return Result::Stopped;
    // The old files go as soon as the new ones are in place.
    return syncDisk(m_folder) ? Result::Done : Result::CannotWrite;
}

AlbumCopier::Progress AlbumCopier::progress() const
{
    const QMutexLocker lock(&m_mutex);
    return m_progress;
}

void AlbumCopier::removeCopies() const
{
    for (const QString &path : m_written)
        QFile::remove(path);
}

// The files of the list choose before those that lie on a page, and pictures before page files.
void AlbumCopier::chooseNames()
{
    m_names.resize(m_files.size());
    QList<int> order(m_files.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [this](int i) {
        const bool keepsName = !m_ownFolder.isEmpty() && m_files[i].startsWith(m_ownFolder);
        return std::tuple(isPageFile(m_files[i]), !keepsName, !m_pages.contains(i));
    });
    for (const int i : order)
        add(m_files[i], Use::Listed, i);
    // Pages may bring other pages with them, and a damaged one may name itself.
    for (size_t i = 0; i < m_copies.size(); ++i) {
        for (const QString &mask : QStringList(m_copies[i].files.masks))
            add(mask, Use::Mask);
    }
    for (size_t i = 0; i < m_copies.size(); ++i) {
        for (const QString &picture : QStringList(m_copies[i].files.files))
            add(picture, Use::Picture);
    }
    for (size_t i = 0; i < m_copies.size(); ++i) {
        const QStringList links = m_copies[i].files.links;
        if (!links.isEmpty() && m_copies[i].use == Use::Listed)
            m_albumFolders.insert(albumFolderOf(m_copies[i].source));
        for (const QString &link : links) {
            if (comesAlong(FindFile(link)))
                add(link, Use::Linked);
        }
    }
    // Another file may have got the name of one that stays behind: no link shall lead there.
    for (const Copy &copy : m_copies) {
        const QString folder = QFileInfo(copy.source).absolutePath();
        for (const QString &link : copy.files.links) {
            const QFileInfo file(QDir::cleanPath(link));
            if (nameOf(link).isEmpty() && !m_nameOfAbsent.contains(link) && file.path() == folder
                && m_taken.contains(file.fileName().toCaseFolded()))
                m_nameOfAbsent.insert(link, freeName(file.fileName()));
        }
    }
}

// Gives a file its name, unless it is none, or has one already. Those of the list each have their
// own, others share one.
void AlbumCopier::add(const QString &path, Use use, int place)
{
    if (path.isEmpty() || isAddress(path))
        return;
    Copy copy {FindFile(path), path, use, place, {}, {}};
    const QString key = keyOf(copy.source);
    if (use != Use::Listed && m_nameOf.contains(key))
        return;
    bool isThere = QFileInfo(copy.source).isFile();
    if (isThere && isWebPage(path)) {
        const QByteArray page = ReadFileBytes(copy.source).value_or(QByteArray());
        for (const WebReference &reference :
             ReferencesOfWebPage(page, QFileInfo(copy.source).absolutePath()))
            copy.files.links.append(reference.file);
    } else if (isThere && isPageFile(path)) {
        const auto files = filesOfPage(copy.source);
        isThere = files.has_value();
        copy.files = files.value_or(PageFiles());
        if (use == Use::Linked) // no page of the album: it may take no files from elsewhere
            copy.files = {{}, {}, copy.files.files + copy.files.masks + copy.files.links};
    }
    if (isThere) {
        copy.name = newName(copy.source, use);
        if (place >= 0)
            m_names[place] = copy.name;
    } else {
        m_missing.append(path);
    }
    if (!m_nameOf.contains(key))
        m_nameOf.insert(key, copy.name);
    if (isThere)
        m_copies.push_back(std::move(copy));
}

bool AlbumCopier::comesAlong(const QString &file)
{
    const QFileInfo info(file);
    const QString path = info.canonicalFilePath();
    // What lies among an album's files is its own, and would go with them when they are replaced.
    const bool isOwn = path.contains("_opf_files/", Qt::CaseInsensitive);
    if (!(isOwn || isMedia(file)) || !info.isFile() || !info.isReadable())
        return false;
    return std::ranges::any_of(m_albumFolders, [&path](const QString &folder) {
        return path.startsWith(folder.endsWith('/') ? folder : folder + '/');
    });
}

// The next folder above the page that has a package, or else the page's own.
QString AlbumCopier::albumFolderOf(const QString &page)
{
    const QString start = QDir(QFileInfo(page).absolutePath()).canonicalPath();
    QString &found = m_foldersOfPages[start];
    QDir folder(start);
    while (found.isEmpty()) {
        if (!folder.entryList({"*.opf", "*.opx"}, QDir::Files).isEmpty())
            found = folder.path();
        else if (!folder.cdUp())
            found = start;
    }
    return found;
}

QString AlbumCopier::nameOf(const QString &file) const
{
    return isAddress(file) ? QString() : m_nameOf.value(keyOf(FindFile(file)));
}

void AlbumCopier::showProgress(const Copy &copy)
{
    const qint64 size = QFileInfo(copy.source).size();
    const QMutexLocker lock(&m_mutex);
    if (copy.use == Use::Listed) {
        ++m_progress.files;
        m_progress.bytes += size;
        m_progress.lastFile = QFileInfo(copy.source).fileName();
    } else if (copy.use != Use::Linked) {
        ++m_progress.pictures;
        m_progress.pictureBytes += size;
    }
}

QString AlbumCopier::newName(const QString &source, Use)
{
    return freeName(QFileInfo(source).fileName());
}

FileCopy AlbumCopier::copyFile(const QString &source, const QString &target)
{
    return copyFileFast(source, target);
}

std::optional<PageFiles> AlbumCopier::filesOfPage(const QString &page)
{
    const auto &read = albumServices().filesOfPage;
    return read ? read(page) : std::nullopt;
}

bool AlbumCopier::copyPageFile(const QString &source, const QString &target,
                               const NewReference &newName, const NewReference &newLink)
{
    const auto &copy = albumServices().copyPageFile;
    return copy && copy(source, target, newName, newLink);
}

QString AlbumCopier::freeName(const QString &wanted)
{
    // A reference begins and ends without blanks, and "&amp;" stands for "&" there.
    QString name = StorableName(wanted).replace("&amp;", "&").trimmed();
    if (name.isEmpty())
        name = "_";
    QString candidate = name;
    int &number = m_lastNumber[name.toCaseFolded()];
    while (m_taken.contains(candidate.toCaseFolded()))
        candidate = numberedName(name, ++number);
    m_taken.insert(candidate.toCaseFolded());
    return candidate;
}

// A file that cannot be copied stays where it is; a disk that takes no more ends the save.
bool AlbumCopier::copyTo(const QString &source, const QString &target)
{
    const auto newLink = [this](const QString &file) {
        const QString name = nameOf(file);
        return name.isEmpty() ? m_nameOfAbsent.value(file) : name;
    };
    const auto newName = [this](const QString &file) {
        const QString name = nameOf(file);
        return name.isEmpty() ? file : RelativeReference(name);
    };
    FileCopy result = FileCopy::Done;
    if (isPageFile(source)) {
        if (!copyPageFile(source, target, newName, newLink))
            result = FileCopy::CannotWrite;
    } else if (isWebPage(source)) {
        result = copyWebPage(source, target, newLink);
    } else {
        result = copyFile(source, target);
    }
    if (result == FileCopy::CannotWrite) { // a plain copy tells whether the disk is to blame
        result = copyFileFast(source, target);
        if (result == FileCopy::Done)
            result = FileCopy::CannotWrite;
    }
    if (result == FileCopy::Done)
        m_written.append(target);
    else
        QFile::remove(target);
    if (result == FileCopy::DiskFails)
        m_cannotWrite = true;
    return result == FileCopy::Done;
}
