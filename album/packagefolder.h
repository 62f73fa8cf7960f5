#pragma once

#include <QByteArray>
#include <QLockFile>
#include <QString>

#include <functional>

// The folder beside a package that holds its files, and how a complete save replaces it.
//
// The new files are gathered in a hidden folder. When all are there, the new package text joins
// them and the folders change places; the text then goes into the package file and leaves the
// folder again. So whenever the program is stopped, the text that is still in the folder tells
// that the package file is the old one, and FinishInterruptedSave can write it.

QString PackageFolderName(const QString &packagePath); // "Trip_opf_files" for "/a/Trip.opf"

// Where the open album keeps new files: the folder beside its package, or a picture folder that is
// an album itself. Without "/" at its end; empty without an album.
QString AlbumFilesFolder(const QString &albumPath);
// The same folder, made when it is missing. Empty when it cannot be made, and when the album is not
// there: under its old name it would only get a second folder.
QString MakeAlbumFilesFolder(const QString &albumPath);

inline const QString FolderPackage = QStringLiteral("lorvaln.opf"); // of a picture folder
inline const QString CoverPageFile = QStringLiteral("_fdname.flp"); // shows the album's name

// What an album is called: as its package file, or as the picture folder that it is.
QString AlbumName(const QString &albumPath);

// Where an album that keeps its files in that folder has its cover page when the folder cannot be
// made, as on a locked memory card: in the user's documents, each album in a file of its own.
QString CoverPageElsewhere(const QString &filesFolder);

// Where the files of a new save are gathered: "/a/.Trip_opf_files.new" for "/a/Trip.opf".
QString NewPackageFolder(const QString &packagePath);
// This folder, empty, with "/" at its end. Empty when it cannot be made.
QString MakeNewPackageFolder(const QString &packagePath);
void DiscardNewPackageFolder(const QString &packagePath);

// What becomes of a package file that is a link: the user's own albums may well hold one, and the
// file behind it is written. In a CD folder, which may come from somebody else, the link goes.
enum class LinkedPackage { Follow, Replace };

// Puts folder and package in place of the old ones. On false the old ones are untouched. clearPlace
// takes them away, if given, as soon as the new ones would survive the program; false from it ends
// the work.
bool ReplacePackage(const QString &packagePath, const QByteArray &packageText, LinkedPackage link,
                    const std::function<bool()> &clearPlace = {});

// To be called before a package is read. An album that another program works on is left alone.
void FinishInterruptedSave(const QString &packagePath);

// The right to save an album, or to copy it with all its files: two programs at once would mix
// theirs. Each command holds one; a second one is refused, in the same program too. What an
// interrupted save has left is finished first.
//
// It is a hidden file beside the package. Albums on a locked disk go without.
class PackageLock
{
public:
    explicit PackageLock(const QString &packagePath);

    QString refusal() const { return m_refusal; } // says who is at work; empty: nobody else

private:
    QLockFile m_file;
    QString m_refusal;
};
