#pragma once

#include <QMultiHash>
#include <QString>

#include <functional>
#include <optional>

class QFile;

// The folder of the programs' own files, such as "System/". Ends without a separator. It is the
// program's folder unless setAppFolder has named another one.
QString AppFolder();
void setAppFolder(const QString &folder); // before the first thread starts

QString DocumentsFolder(); // the user's, made when it is missing

// Finds a file whose name was written on another system: the path itself when it exists, else the
// one that differs in case only, or in "/" and "\", else the path unchanged. Any thread.
QString FindFile(const QString &path);

// The same existing file, also by way of links. Any thread.
bool isSameFile(const QString &first, const QString &second);

// Whether a path really leads into that folder or one below it, by way of links or not. The file
// itself need not exist. Any thread.
bool isInFolder(const QString &path, const QString &folder);

// Characters that no file name may hold, as Rename and the rename field see it.
inline constexpr QStringView RefusedInFileNames = u"\\/:*?\"<>|";

// The name with "_" for each character that some disks refuse.
QString StorableName(QString name);

// Where a copy of this name lies in the folder: under its own name, or on a USB stick that refuses
// it, under the storable one.
QString PathOfCopy(const QString &folder, const QString &name);

// Opens a file that comes with an album for reading. False for a named pipe or a device, which may
// never answer, or never end.
bool openToRead(QFile &file);

// The content of an album's file, readable even where the album is enciphered: what shows albums
// reads their files through this, by way of ReadLocalText and ReadPicture as a rule. Nothing when
// the file cannot be read. Any thread.
std::optional<QByteArray> ReadFileBytes(const QString &path);

// Deciphers, in place, the bytes of those files that are enciphered; the path tells which. Called
// on any thread.
using DecipherHook = std::function<void(const QString &path, QByteArray &bytes)>;
void setDecipherHook(DecipherHook hook); // none: files are read as they lie on the disk
bool hasDecipherHook();

// Text of albums and settings: UTF-8, or Windows-1252 when it is not valid UTF-8.
QString DecodeLocalText(const QByteArray &bytes);
// The other way: Latin-1 when DecodeLocalText gives the same text back, else UTF-8. For files whose
// readers know Latin-1 only.
QByteArray EncodeLocalText(const QString &text);
std::optional<QString> ReadLocalText(const QString &path); // nothing when the file cannot be read
// Replaces the file as a whole, or leaves it as it was and returns false. To be used in place of
// a QSaveFile of one's own: in Qt 6.4 that one reports success when the disk is full and leaves a
// truncated file, unless it is opened unbuffered and every write is checked.
bool WriteWholeFile(const QString &path, const QByteArray &bytes);

// For files that belong to the program: what it writes beside an album without being asked, and all
// that lies in a CD folder. One from elsewhere may have a link in that place, to any file of the
// user's: this takes the link away first.
bool ReplaceOwnFile(const QString &path, const QByteArray &bytes);

// Removes a folder of the program's with all that is in it. Of links, also one in the folder's own
// place, only the link goes: never use QDir::removeRecursively, which empties what that one leads
// to. False when something of it is left. Any thread.
bool removeFolder(const QString &path);

// Writes UTF-8. False on any error; the old file then stays as it was.
bool WriteLocalText(const QString &path, const QString &text);

// Keeps a copy of the file beside it, as ".bak". One that is there stays: the new one then becomes
// ".bak1" and so on. Returns the path of the copy; empty when there is none.
QString keepBackup(const QString &path);

// Whether a reference stored in an album leads to the web, or names its file in another way that
// no folder goes before.
bool isAddress(const QString &reference);

// A reference stored in an album, against the album's folder. Addresses and absolute paths come
// back unchanged, and whether the file exists does not matter.
QString MakeFullPath(const QString &path, const QString &base);
// The reference for a path below the album's folder. "./" goes before one that would be read as
// something else, such as "www.family/a.jpg" or ":-).jpg".
QString RelativeReference(const QString &path);

// Gives a file another name in its folder; the extension stays. Returns the new path, or nothing
// when the name is refused, or taken by another file, also in other letter case.
QString RenameFile(const QString &path, const QString &newName);
QString RenameProblem(const QString &path, const QString &newName); // for the user, when it is not

struct MovedFile {
    QString from;
    QString to;
};

// Files that have got other names, or lie in other folders now. Full paths.
class MovedFiles
{
public:
    MovedFiles() = default;
    MovedFiles(const QString &from, const QString &to) { add(from, to); }

    void add(const QString &from, const QString &to);
    const MovedFile *find(const QString &path) const; // null when that file is where it was
    bool isEmpty() const { return m_files.isEmpty(); }
    auto begin() const { return m_files.begin(); }
    auto end() const { return m_files.end(); }

private:
    QMultiHash<QString, MovedFile> m_files; // by path, without regard to case and kind of slash
};

// What a stored reference becomes when files have moved: with another name in place of the old one,
// or the full path when the file lies in another folder. References to other files come back
// unchanged.
QString MovedReference(const QString &reference, const QString &base, const MovedFiles &moved);

// 0 on success, -1 on failure; the old target then stays as it was. A file that is copied onto
// itself stays as it is, also under another name.
int copyfile(const QString &source, const QString &target);

// Deletes a file, or a folder with all but the hidden files in it. Links are removed, not
// followed. -1 when nothing exists at the path, else 0, even when something was left over.
int deletedir(const QString &path);
