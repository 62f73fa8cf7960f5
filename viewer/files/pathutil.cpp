/*
 * Works on the text of paths and addresses: it cleans, splits and joins them, names cache files
 * and describes sizes. NormalizePath usually comes first, then IsUrl or rootLength decides between
 * address and local path. One static record holds the open album's path, files folder and cache
 * folder. The cache folder's name is derived from the album's path, so SetBookPath must run before
 * SetBookCacheFolder.
 */
#include "viewer/files/pathutil.h"

#include "album/packagefolder.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"
#include "System/pictures.h"
#include "viewer/files/userfolders.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QUrl>

#include <algorithm>

namespace
{

struct OpenAlbum {
    QString path; // as it was given
    QString filesFolder;
    QString cacheFolder; // copies of its files, when it lies on a web server
};

OpenAlbum &openAlbum()
{
    static OpenAlbum album;
    return album;
}

// Where the path of an address begins, such as 13 in "http://host/a"; 0 for a local path.
qsizetype rootLength(const QString &location)
{
    const qsizetype colon = location.indexOf(QStringLiteral("://"));
    if (colon < 1)
        return 0;
    const qsizetype root = location.indexOf(u'/', colon + 3);
    return root < 0 ? location.size() : root;
}

// What a cache name is made from: a CD that lies in the same place as the last one may hold
// another file under the same name.
QString cacheKey(const QString &location)
{
    const QString path = TPathUtil::NormalizePath(location);
    const QFileInfo file(FindFile(path));
    // There is no size or date to add here, so the path alone makes the name.
    if (TPathUtil::IsUrl(path) || !file.exists())
        return path;
    return path + u'?' + QString::number(file.size()) + u'?'
        + QString::number(file.lastModified().toMSecsSinceEpoch());
}

QString cropCacheFileName(const QString &location, const QString &suffix)
{
    // The crop of a remote picture is named after its downloaded copy, so a new download with
    // another size or date gets a new crop.
    const QString source =
        TPathUtil::IsUrl(location) ? TPathUtil::GetCacheFileName(location) : location;
    return GetCacheFolder() + u'/'
        + TPathUtil::GetMD5Text(cacheKey(TPathUtil::CanonicalizePath(source))) + suffix
        + QStringLiteral(".png");
}

} // namespace

QString TPathUtil::NormalizePath(const QString &location)
{
    const auto isBlank = [](QChar c) { return c <= u' '; };
    const auto first = std::find_if_not(location.cbegin(), location.cend(), isBlank);
    auto last = location.cend();
    // Stopping at the first kept character makes a text of blanks alone come out empty.
    while (last != first && isBlank(*(last - 1)))
        --last;
    return QString(first, last - first).replace(u'\\', u'/');
}

QString TPathUtil::GetScheme(const QString &location)
{
    const QString text = NormalizePath(location).toLower();
    const QString scheme = text.left(std::max<qsizetype>(text.indexOf(u':'), 0));
    // One refused character means there is no scheme: the slash rules out "/tmp/a:b", but "c:/a"
    // still yields "c".
    constexpr QStringView Refused = u"~!@#$%^&*()_+-={}|[]\\:\";'<>?,./`\u201C\r\f";
    const bool isScheme =
        std::none_of(scheme.cbegin(), scheme.cend(), [&](QChar c) { return Refused.contains(c); });
    return isScheme ? scheme : QString();
}

bool TPathUtil::IsUrl(const QString &location)
{
    const QString scheme = GetScheme(location);
    // A drive letter passes as a scheme, so only these names make an address.
    return scheme == u"http" || scheme == u"https" || scheme == u"ftp" || scheme == u"mailto";
}

bool TPathUtil::IsRelativePath(const QString &path)
{
    const QString text = NormalizePath(path);
    const bool hasDrive = text.size() > 2 && text.at(0).isLetter() && text.mid(1, 2) == u":/";
    // A leading ":/" marks a Qt resource. "c:/a" has a drive and is absolute, while "c:a" stays
    // relative.
    return !text.startsWith(u'/') && !text.startsWith(QStringLiteral(":/")) && !hasDrive
        && rootLength(text) == 0;
}

bool TPathUtil::IsLocalPath(const QString &path)
{
    const QString text = NormalizePath(path);
    return !IsUrl(text) && rootLength(text) == 0;
}

bool TPathUtil::PathExists(const QString &location)
{
    const QString path = NormalizePath(location);
    // Addresses and relative paths pass without a look at the disk. An absolute local path must be
    // a file; a folder gives false.
    return !path.isEmpty()
        && (IsUrl(path) || IsRelativePath(path) || QFileInfo(FindFile(path)).isFile());
}

bool TPathUtil::IsReadOnly(const QString &location)
{
    // A missing file is not writable and so counts as read-only.
    return IsUrl(location) || !QFileInfo(FindFile(NormalizePath(location))).isWritable();
}

bool TPathUtil::SamePath(const QString &first, const QString &second)
{
    const auto common = [](const QString &location) {
        // Addresses must match exactly, while local paths may differ in case, outer blanks and the
        // kind of slash.
        return IsUrl(location) ? location : NormalizePath(location).toLower();
    };
    return common(first) == common(second);
}

bool TPathUtil::HasExtension(const QString &location, const QString &extensions)
{
    const QString extension = ExtractExt(location).toLower();
    // The added dots make whole extensions match: ".htm." is found in ".flp.htm.html.", but ".ht."
    // is not.
    return !extension.isEmpty() && (extensions.toLower() + u'.').contains(extension + u'.');
}

bool TPathUtil::IsPageFile(const QString &location)
{
    return HasExtension(location, QStringLiteral(".flp.htm.html"));
}

QString TPathUtil::ExtractName(const QString &location)
{
    return location.mid(std::max(location.lastIndexOf(u'/'), location.lastIndexOf(u'\\')) + 1);
}

QString TPathUtil::ExtractExt(const QString &location)
{
    const QString name = ExtractName(location);
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot < 0 ? QString() : name.mid(dot);
}

QString TPathUtil::ExtractBaseName(const QString &location)
{
    return ExtractName(location).chopped(ExtractExt(location).size());
}

QString TPathUtil::ExtractPath(const QString &location)
{
    const QString path = NormalizePath(location);
    // The slash stays at the end. A bare name gives an empty path, since -1 + 1 is 0.
    return path.left(path.lastIndexOf(u'/') + 1);
}

QString TPathUtil::ExtractDir(const QString &location)
{
    const QString folder = ExtractPath(location);
    return folder.size() > 1 ? folder.chopped(1) : folder;
}

QString TPathUtil::CombinePath(const QString &base, const QString &relative)
{
    QString folder = NormalizePath(base);
    QString path = NormalizePath(relative);
    const bool isAddress = IsUrl(folder);
    if (isAddress && folder.endsWith(u':')) // such as "mailto:"
        return folder + path;
    if (folder.isEmpty() || path.isEmpty())
        return folder + path;
    const qsizetype root = rootLength(folder);
    if (isAddress && path.startsWith(u'/'))
        return folder.left(root) + path;
    // IsUrl is asked too, because "mailto:a" would otherwise pass as relative.
    if (IsUrl(path) || !IsRelativePath(path))
        return path;

    // An address is taken as a folder. A local base that is a file, or is relative, loses what
    // follows its last slash: "a/b.flp" and "c.jpg" give "a/c.jpg".
    if (!isAddress && PathExists(folder))
        folder = ExtractPath(folder);
    if (!folder.isEmpty() && !folder.endsWith(u'/'))
        folder += u'/';
    if (path.startsWith(QStringLiteral("./")))
        path.remove(0, 2);
    // Each "../" takes one folder off; searching from -2 skips the closing slash, so "d:/a/b/"
    // becomes "d:/a/". For an address it stops at the host, and further "../" stay in the result.
    while (path.startsWith(QStringLiteral("../")) && folder.size() > root + 1) {
        path.remove(0, 3);
        folder.truncate(folder.lastIndexOf(u'/', -2) + 1);
    }
    return folder + path;
}

QString TPathUtil::MakeRelativePath(const QString &base, const QString &location)
{
    const QString folder = NormalizePath(base);
    const QString path = NormalizePath(location);
    // The comparison heeds case, and the base needs its closing slash: "d:/a" would leave "/b" of
    // "d:/a/b". A location elsewhere comes back whole.
    return path.startsWith(folder) ? path.mid(folder.size()) : path;
}

QString TPathUtil::CanonicalizePath(const QString &location)
{
    const QString path = NormalizePath(location);
    const qsizetype root = rootLength(path);
    if (!IsUrl(path) || root == 0 || root == path.size())
        return path;
    QString folder = QDir::cleanPath(ExtractPath(path.mid(root)));
    if (!folder.endsWith(u'/'))
        folder += u'/';
    return path.left(root) + folder + ExtractName(path);
}

void TPathUtil::SetBookPath(const QString &path)
{
    openAlbum().path = path;
}

QString TPathUtil::GetBookPath()
{
    return openAlbum().path;
}

QString TPathUtil::GetBookFolder()
{
    return ExtractPath(openAlbum().path);
}

void TPathUtil::SetBookFilesFolder(const QString &fileName, const QString &folder)
{
    const QString path = NormalizePath(fileName);
    QString &files = openAlbum().filesFolder;
    // A file name with an extension decides alone, and the folder argument is ignored. Otherwise
    // that folder must end with a slash, as the fixed name is appended directly.
    if (!ExtractExt(path).isEmpty())
        files = ExtractPath(path) + PackageFolderName(path) + u'/';
    else if (!folder.isEmpty())
        files = NormalizePath(folder) + QStringLiteral("lorvaln_opf_files/");
    else
        files.clear();
}

QString TPathUtil::GetBookFilesFolder()
{
    return openAlbum().filesFolder;
}

bool TPathUtil::IsOutsideBook(const QString &location)
{
    const auto decoded = [](const QString &address) {
        return QUrl::fromPercentEncoding(address.toUtf8());
    };
    // A local path is never outside. An address is inside only if the album's files folder is an
    // address and begins it; both are decoded first, so "%20" equals a space.
    return IsUrl(location)
        && !(IsUrl(GetBookFilesFolder())
             && decoded(location).startsWith(decoded(GetBookFilesFolder())));
}

QString TPathUtil::AddressOf(const QString &location)
{
    if (!IsUrl(location) || IsOutsideBook(location))
        return location;
    const QString folder = GetBookFilesFolder();
    const QString name = location.section(u'/', int(folder.count(u'/')));
    return folder + QString::fromLatin1(QUrl::toPercentEncoding(name, "/"));
}

QString TPathUtil::GetSystemDir()
{
    return AppFolder() + QStringLiteral("/System");
}

QString TPathUtil::GetSystemPath()
{
    return GetSystemDir() + u'/';
}

qint64 TPathUtil::GetFileSize(const QString &path)
{
    const QFileInfo file(FindFile(path));
    return file.exists() ? file.size() : -1;
}

QString TPathUtil::GetFileSizeText(const QString &path, bool withBytes)
{
    return SizeToText(withBytes, GetFileSize(NormalizePath(path)));
}

QString TPathUtil::SizeToText(bool withBytes, qint64 size)
{
    const auto divided = [size](int bits, const char *unit) {
        QLocale locale;
        locale.setNumberOptions(QLocale::OmitGroupSeparator);
        return locale.toString(double(size) / double(1LL << bits), 'f', 2)
            + QCoreApplication::translate("TPathUtil", unit);
    };
    QString text;
    // The limits themselves belong to the smaller unit: 1024 gives "1024 bytes", 1536 gives "1.50
    // KB" in an English locale.
    if (size > 1LL << 30)
        text = divided(30, QT_TRANSLATE_NOOP("TPathUtil", " GB"));
    else if (size > 1LL << 20)
        text = divided(20, QT_TRANSLATE_NOOP("TPathUtil", " MB"));
    else if (size > 1LL << 10)
        text = divided(10, QT_TRANSLATE_NOOP("TPathUtil", " KB"));
    else
        text = QString::number(size) + QCoreApplication::translate("TPathUtil", " bytes");
    if (withBytes)
        text += QStringLiteral(" (") + QLocale().toString(size)
            + QCoreApplication::translate("TPathUtil", " bytes") + u')';
    return text;
}

QString TPathUtil::GetMD5Text(const QString &text)
{
    return QString::fromLatin1(DoubledMd5(text));
}

QString TPathUtil::GetCacheFileName(const QString &location)
{
    // Files of an album on a server go to its own cache folder, which already ends with a slash;
    // all others share the general one.
    const bool isOfBook = IsUrl(location) && !IsOutsideBook(location);
    return (isOfBook ? openAlbum().cacheFolder : GetCacheFolder() + u'/')
        + GetMD5Text(cacheKey(location)) + ExtractExt(location);
}

QString TPathUtil::SetBookCacheFolder(const QByteArray &package)
{
    // The package's text is part of the name, so a changed package at the same address does not
    // meet the copies of the old one.
    openAlbum().cacheFolder =
        GetCacheFolder() + u'/' + GetMD5Text(GetBookPath() + QString::fromUtf8(package)) + u'/';
    return openAlbum().cacheFolder;
}

QString TPathUtil::GetCropCacheFileName(const QString &location, bool large)
{
    return cropCacheFileName(location, large ? QStringLiteral("_Cropl") : QStringLiteral("_Crop"));
}

void TPathUtil::DeleteCacheFile(const QString &location)
{
    // A local file's cache name contains its size and date, so this must run before the file
    // changes or goes.
    QFile::remove(GetCacheFileName(location));
}

void TPathUtil::DeleteCropCacheFile(const QString &location)
{
    // For an address, call this before DeleteCacheFile: the crop's name depends on the size and
    // date of the downloaded copy.
    QFile::remove(GetCropCacheFileName(location, false));
}

void TPathUtil::ListFiles(QStringList &list, const QString &folder, qint64 &total, bool recurse,
                          const QString &filter)
{
    QString path = NormalizePath(folder);
    if (!path.endsWith(u'/'))
        path += u'/';
    // "jpg;png" becomes ".jpg.png", ready for the search below.
    const QString extensions = u'.' + filter.toLower().replace(u';', u'.');
    // Hidden files are listed. Symbolic links are left out, so the recursion cannot run in circles
    // through them.
    const QFileInfoList entries = QDir(path).entryInfoList(
        QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks);
    for (const QFileInfo &entry : entries) {
        if (entry.isDir()) {
            if (recurse)
                ListFiles(list, path + entry.fileName(), total, recurse, filter);
            continue;
        }
        // Only the dot and three letters are compared, so ".html" also passes a filter of "htm".
        // Files without an extension pass only when there is no filter.
        const QString extension = ExtractExt(entry.fileName()).toLower().left(4);
        if (!filter.isEmpty() && (extension.isEmpty() || !extensions.contains(extension)))
            continue;
        // Added to what the caller passed in, so the total must be set beforehand; the recursion
        // shares it.
        total += entry.size();
        // An entry reads date, "*", full path, "?" and size, such as "*d:/a/b.jpg?1200" behind the
        // date number.
        list.append(QString::number(DosDateTime(entry.lastModified())) + u'*' + path
                    + entry.fileName() + u'?' + QString::number(entry.size()));
    }
}

QString TPathUtil::GetImageNotFoundPicture()
{
    return BuiltInPicturePath("ImageNotFound");
}

QString TPathUtil::GetErrorImagePicture()
{
    return BuiltInPicturePath("ErrorImage");
}

QString TPathUtil::GetInvalidPagePicture()
{
    return BuiltInPicturePath("InvalidPage");
}

QString TPathUtil::GetMidiIconPicture()
{
    return BuiltInPicturePath("Sound");
}

QString TPathUtil::GetPageNotFoundPicture()
{
    return BuiltInPicturePath("PageNotFound");
}

QString TPathUtil::GetThumbBackgroundPicture()
{
    return BuiltInPicturePath("ThumbBackground");
}

QString TPathUtil::GetErrorFramePicture()
{
    return BuiltInPicturePath("ErrorFrame");
}

QString TPathUtil::GetVideoPicture()
{
    return BuiltInPicturePath("Video");
}
