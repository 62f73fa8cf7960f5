#include "Kernel/files.h"

#include "Kernel/guarded.h"
#include "platform/filecopy.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <QMutex>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStandardPaths>
#include <QStringDecoder>

#include <algorithm>
#include <array>
#include <filesystem>

namespace
{

// Names that some disks take for the same: they differ in case, or in how accents are written.
QString folded(const QString &name)
{
    return name.normalized(QString::NormalizationForm_C).toCaseFolded();
}

// The same for paths, whose folders some systems part by "\".
QString foldedPath(const QString &path)
{
    return folded(QDir::cleanPath(QString(path).replace(u'\\', u'/')));
}

QString &appFolder()
{
    static QString folder;
    return folder;
}

Guarded<DecipherHook> decipherHook; // load threads read while the GUI thread opens an album

// The names in a folder, listed again when the folder has changed.
class FolderNames
{
public:
    // The entry with this name, or else one that differs in case only; empty when there is none.
    QString find(const QString &folder, const QString &name)
    {
        const QMutexLocker lock(&m_mutex);
        Listing &listing = m_listings[folder];
        const QDateTime changed = QFileInfo(folder).lastModified();
        // File systems date changes coarsely: a listing made right after a change may lack the
        // next.
        if (listing.names.isEmpty() || listing.changed != changed
            || changed.msecsTo(listing.listed) < 1000)
            listing = list(folder, changed);
        return listing.names.value(folded(name));
    }

private:
    struct Listing {
        QDateTime changed;
        QDateTime listed;
        QHash<QString, QString> names; // by folded name
    };

    static Listing list(const QString &folder, const QDateTime &changed)
    {
        Listing listing {changed, QDateTime::currentDateTime(), {}};
        const QStringList names = QDir(folder).entryList(
            QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot, QDir::Name);
        for (const QString &name : names) {
            if (const QString key = folded(name); !listing.names.contains(key))
                listing.names.insert(key, name);
        }
        return listing;
    }

    QMutex m_mutex;
    QHash<QString, Listing> m_listings;
};

// Windows-1252 differs from Latin-1 in these 32 characters; 0 marks a byte without a meaning.
constexpr std::array<char16_t, 32> Windows1252 = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0,      0x017D, 0,      0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};

bool endsWithSeparator(const QString &path)
{
    return path.endsWith(u'/') || path.endsWith(u'\\');
}

} // namespace

QString AppFolder()
{
    return appFolder().isEmpty() ? QCoreApplication::applicationDirPath() : appFolder();
}

void setAppFolder(const QString &folder)
{
    appFolder() = folder;
}

QString DocumentsFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    QDir().mkpath(folder);
    return folder;
}

bool isSameFile(const QString &first, const QString &second)
{
    std::error_code error;
    if (std::filesystem::equivalent(first.toStdString(), second.toStdString(), error))
        return true;
    // Some disks that ignore letter case number the file anew for each spelling.
    const QFileInfo one(first);
    const QFileInfo other(second);
    const QString name = one.fileName();
    if (folded(name) != folded(other.fileName()) || !one.exists() || !other.exists()
        || !isSameFile(one.path(), other.path())) // absolutePath() takes "link/.." away
        return false;
    const QStringList names = one.dir().entryList(QDir::AllEntries | QDir::Hidden | QDir::System);
    return name == other.fileName() || !names.contains(name) || !names.contains(other.fileName());
}

bool isInFolder(const QString &path, const QString &folder)
{
    std::error_code error;
    auto place = std::filesystem::weakly_canonical(path.toStdString(), error);
    while (place.has_relative_path() && !isSameFile(QString::fromStdString(place), folder))
        place = place.parent_path();
    return place.has_relative_path();
}

QString FindFile(const QString &path)
{
    if (path.isEmpty() || QFileInfo::exists(path))
        return path;
    static FolderNames names;
    QStringList parts = path.split(u'/');
    QString found;
    for (qsizetype i = 0; i < parts.size(); ++i) {
        const QString part = parts.at(i);
        const QString next = i == 0 ? part : found + u'/' + part;
        if (part.isEmpty() || part == u"." || part == u".." || QFileInfo::exists(next)) {
            found = next;
            continue;
        }
        const QString folder = i == 0 ? QStringLiteral(".") : found + u'/';
        QString name = names.find(QDir(folder).absolutePath(), part);
        if (name.isEmpty() && part.contains(u'\\')) {
            parts = parts.first(i) + part.split(u'\\') + parts.sliced(i + 1);
            --i;
            continue;
        }
        if (name.isEmpty() && i + 1 < parts.size()) { // a package's reader puts "/" for each "\"
            name = names.find(QDir(folder).absolutePath(), parts.sliced(i).join(u'\\'));
            parts = parts.first(i + 1);
        }
        if (name.isEmpty())
            return path;
        found = i == 0 ? name : found + u'/' + name;
    }
    return found;
}

QString StorableName(QString name)
{
    for (QChar &c : name) {
        if (RefusedInFileNames.contains(c) || c < u' ')
            c = u'_';
    }
    return name;
}

QString PathOfCopy(const QString &folder, const QString &name)
{
    const QString start = folder.endsWith(u'/') ? folder : folder + u'/';
    const QString path = start + name; // to QDir, ":-).jpg" is a full path
    const QString storable = StorableName(name);
    if (name == storable || QFileInfo::exists(path))
        return path;
    QFile trial(path); // only the disk knows
    return trial.open(QIODevice::NewOnly) && trial.remove() ? path : start + storable;
}

bool openToRead(QFile &file)
{
    return QFileInfo(file.fileName()).isFile() && file.open(QIODevice::ReadOnly);
}

std::optional<QByteArray> ReadFileBytes(const QString &path)
{
    QFile file(path);
    if (!openToRead(file))
        return std::nullopt;
    QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        return std::nullopt;
    if (const DecipherHook hook = decipherHook.get())
        hook(path, bytes);
    return bytes;
}

void setDecipherHook(DecipherHook hook)
{
    decipherHook.set(std::move(hook));
}

bool hasDecipherHook()
{
    return bool(decipherHook.get());
}

QString DecodeLocalText(const QByteArray &bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(bytes);
    if (!utf8.hasError())
        return text;
    QString old = QString::fromLatin1(bytes);
    for (QChar &c : old) {
        if (c >= QChar(0x80) && c < QChar(0xA0) && Windows1252[c.unicode() - 0x80] != 0)
            c = Windows1252[c.unicode() - 0x80];
    }
    return old;
}

QByteArray EncodeLocalText(const QString &text)
{
    const QByteArray latin1 = text.toLatin1();
    return DecodeLocalText(latin1) == text ? latin1 : text.toUtf8();
}

std::optional<QString> ReadLocalText(const QString &path)
{
    const std::optional<QByteArray> bytes = ReadFileBytes(path);
    return bytes ? std::optional(DecodeLocalText(*bytes)) : std::nullopt;
}

bool WriteWholeFile(const QString &path, const QByteArray &bytes)
{
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)
        && file.write(bytes) == bytes.size() && syncFile(file.handle()) && file.commit();
}

bool ReplaceOwnFile(const QString &path, const QByteArray &bytes)
{
    return (!QFileInfo(path).isSymLink() || QFile::remove(path)) && WriteWholeFile(path, bytes);
}

bool removeFolder(const QString &path)
{
    const QFileInfo folder(QDir::cleanPath(path)); // with "/" at its end a link would be followed
    if (folder.isSymLink())
        return QFile::remove(folder.filePath());
    if (path.isEmpty()) // it would stand for the present folder
        return false;
    return QDir(folder.filePath()).removeRecursively();
}

bool WriteLocalText(const QString &path, const QString &text)
{
    return WriteWholeFile(path, text.toUtf8());
}

QString keepBackup(const QString &path)
{
    const QString first = path + QStringLiteral(".bak");
    QString backup = first;
    for (int number = 1; QFileInfo::exists(backup) || QFileInfo(backup).isSymLink(); ++number)
        backup = first + QString::number(number);
    return copyfile(path, backup) == 0 ? backup : QString();
}

bool isAddress(const QString &reference)
{
    static const QRegularExpression scheme(
        QStringLiteral("^(?:[A-Za-z][A-Za-z0-9+.-]+://|www\\..|http:.|file:|ftp:.)"));
    return scheme.match(reference).hasMatch();
}

QString MakeFullPath(const QString &path, const QString &base)
{
    if (isAddress(path) || path.startsWith(u'/') || path.startsWith(u'\\') || path.startsWith(u':'))
        return path;
    return endsWithSeparator(base) ? base + path : base + u'/' + path;
}

QString RelativeReference(const QString &path)
{
    return MakeFullPath(path, QStringLiteral("/")) == path ? QStringLiteral("./") + path : path;
}

QString RenameFile(const QString &path, const QString &newName)
{
    const bool isRefused = std::ranges::any_of(
        newName, [](QChar character) { return RefusedInFileNames.contains(character); });
    if (path.isEmpty() || newName.isEmpty() || isRefused)
        return {};
    const QFileInfo file(path);
    const QString newPath = file.absoluteDir().absoluteFilePath(newName + u'.' + file.suffix());
    const QString present = FindFile(newPath);
    if (QFileInfo::exists(present) && !isSameFile(present, path))
        return {};
    return QDir().rename(path, newPath) ? newPath : QString();
}

QString RenameProblem(const QString &path, const QString &newName)
{
    const QFileInfo file(path);
    const QString other =
        FindFile(file.absoluteDir().absoluteFilePath(newName + u'.' + file.suffix()));
    const QString problem =
        QCoreApplication::translate("files", "The file '%1' could not be renamed.").arg(path);
    return QFileInfo::exists(other) && !isSameFile(other, path) ? problem + u'\n'
            + QCoreApplication::translate("files", "Another file has that name: '%1'.").arg(other)
                                                                : problem;
}

void MovedFiles::add(const QString &from, const QString &to)
{
    const QString path = QDir::cleanPath(from);
    m_files.insert(foldedPath(path), {path, QDir::cleanPath(to)});
}

const MovedFile *MovedFiles::find(const QString &path) const
{
    const QString file = QDir::cleanPath(path);
    const MovedFile *alike = nullptr;
    const auto [first, last] = m_files.equal_range(foldedPath(file));
    for (auto moved = first; moved != last; ++moved) {
        if (moved->from == file)
            return &*moved;
        alike = &*moved;
    }
    // It may have been found as FindFile does.
    return alike && !QFileInfo::exists(file) ? alike : nullptr;
}

QString MovedReference(const QString &reference, const QString &base, const MovedFiles &moved)
{
    const MovedFile *const file = moved.find(MakeFullPath(reference, base));
    if (!file)
        return reference;
    const QFileInfo target(file->to);
    if (target.path() != QFileInfo(file->from).path())
        return file->to;
    const qsizetype name = std::max(reference.lastIndexOf(u'/'), reference.lastIndexOf(u'\\')) + 1;
    return name == 0 ? RelativeReference(target.fileName())
                     : reference.first(name) + target.fileName();
}

int copyfile(const QString &source, const QString &target)
{
    if (source == target)
        return 0;
    constexpr qint64 BlockSize = 16384;
    QFile from(source);
    QSaveFile to(target);
    if (!openToRead(from) || !to.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        return -1;
    std::array<char, BlockSize> block;
    qint64 size = 0;
    while ((size = from.read(block.data(), BlockSize)) > 0) {
        if (to.write(block.data(), size) != size)
            return -1;
    }
    return size == 0 && syncFile(to.handle()) && to.commit() ? 0 : -1;
}

int deletedir(const QString &path)
{
    const QFileInfo entry(path);
    if (path == u"." || path == u".." || (!entry.exists() && !entry.isSymLink()))
        return -1;
    if (!entry.isDir() || entry.isSymLink()) {
        QFile::remove(path);
        return 0;
    }
    const QStringList names =
        QDir(path).entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot, QDir::NoSort);
    for (const QString &name : names)
        deletedir(endsWithSeparator(path) ? path + name : path + u'/' + name);
    QDir().rmdir(path);
    return 0;
}
