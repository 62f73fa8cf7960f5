#pragma once

#include <QString>
#include <QStringList>

// The viewer's rules for locations: local paths and addresses. Both kinds of slashes are accepted
// everywhere, results have "/". Folders end with it where nothing else is said.
// All functions but those about the open album may be called on any thread.
namespace TPathUtil
{

QString NormalizePath(const QString &location); // "/" as separator, no blanks at the ends

QString GetScheme(const QString &location); // lower case; "x" for "X:/a.jpg"; empty without one
bool IsUrl(const QString &location); // http, https, ftp or mailto
bool IsRelativePath(const QString &path);
bool IsLocalPath(const QString &path);
bool PathExists(const QString &location); // a file; addresses and relative paths always count
bool IsReadOnly(const QString &location); // also when it is missing or an address
bool SamePath(const QString &first, const QString &second);
// The list names extensions with their dots, one behind the other: ".htm.html".
bool HasExtension(const QString &location, const QString &extensions);
bool IsPageFile(const QString &location);

QString ExtractName(const QString &location);
QString ExtractExt(const QString &location); // with its dot, case kept
QString ExtractBaseName(const QString &location);
QString ExtractPath(const QString &location); // the folder; empty for a bare name
QString ExtractDir(const QString &location); // the same without "/" at its end

// A location that stands in a package or a page, seen from a folder or from a file.
QString CombinePath(const QString &base, const QString &relative);
QString MakeRelativePath(const QString &base, const QString &location);
QString CanonicalizePath(const QString &location); // resolves "." and ".." in addresses

// The open album. GUI thread only.
void SetBookPath(const QString &path);
QString GetBookPath();
QString GetBookFolder();
void SetBookFilesFolder(const QString &fileName, const QString &folder);
QString GetBookFilesFolder(); // an address for an album on a web server
bool IsOutsideBook(const QString &location); // an address that is none of the album's own files
QString AddressOf(const QString &location); // as it is fetched: names of files may hold "#" and "%"

QString GetSystemDir(); // of the program that shows the album, without "/" at its end
QString GetSystemPath();

qint64 GetFileSize(const QString &path); // -1 when there is no such file
QString GetFileSizeText(const QString &path, bool withBytes);
QString SizeToText(bool withBytes, qint64 size); // as the user writes numbers

// Names in the user's cache folder. A local file that has changed gets another name.
QString GetMD5Text(const QString &text);
QString GetCacheFileName(const QString &location);
// For the files of the open album, which lies on a web server: they may be enciphered, and an album
// that has changed there has none of the old ones. Gives the folder, with "/" at its end.
QString SetBookCacheFolder(const QByteArray &package);
QString GetCropCacheFileName(const QString &location, bool large);
void DeleteCacheFile(const QString &location);
void DeleteCropCacheFile(const QString &location);

// Appends "time*path?size" for each file, the time in the form of DosDateTime, and adds up the
// sizes. The filter names extensions such as "jpg;bmp"; an empty one takes all files.
void ListFiles(QStringList &list, const QString &folder, qint64 &total, bool recurse,
               const QString &filter);

// Pictures that stand in for what cannot be shown.
QString GetImageNotFoundPicture();
QString GetErrorImagePicture();
QString GetInvalidPagePicture();
QString GetMidiIconPicture();
QString GetPageNotFoundPicture();
QString GetThumbBackgroundPicture();
QString GetErrorFramePicture(); // a video without a readable frame
QString GetVideoPicture();

} // namespace TPathUtil
