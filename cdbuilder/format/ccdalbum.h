#pragma once

#include <QByteArrayList>
#include <QString>

#include <vector>

namespace cdbuilder
{

class CIniFile;

// A hidden file in the folder Albums. It says which package is getting which other name, until the
// project file says so too.
inline const QString RenamingNote = QStringLiteral(".renaming");

// One album on the shelf of a CD project: its place in the project file, and the options that the
// viewer on the CD applies to it. These travel in the album's sealed package.
struct CCDAlbum {
    CCDAlbum(); // with the user's company and web address, and the owner identity

    void GetCDAlbum(const CIniFile &ini, const QString &section);
    void SaveCDAlbum(CIniFile &ini, int index) const; // on the shelf, from 0

    // The options in the sealed package. False when it cannot be read: nothing has changed then.
    bool GetAlbumOption(const QString &path);
    void GetAlbumOption(const QByteArrayList &lines); // without seals
    // Puts them into a package's lines without seals (see CKeyMaker). False when it is no package.
    bool SaveAlbumOption(QByteArrayList &lines);

    // Gives the album on the CD, with its files and overview, another name. The project folder ends
    // with "/". False when the name is taken or a file could not be written: all is as it was.
    // The project is to be saved next.
    bool Rename(const QString &projectFolder, const QString &newName);
    // Ends a renaming that the project does not know of, because the program was stopped. True when
    // the album has another name now.
    bool FinishRename(const QString &projectFolder);
    // Takes the album's files off the CD. False when they are all still there.
    bool Remove(const QString &projectFolder) const;

    QString baseName() const { return name.chopped(4); } // "Trip" for "Trip.opx"
    QString key() const; // key text of the album's enciphered files

    // In the project file
    QString cover; // relative to the folder Albums
    QString binder;
    QString page; // the number of pages
    int prtScreen = 0;
    QString name; // of the sealed package in the folder Albums, such as "Trip.opx"
    qint64 size = -1; // bytes on the CD; -1: not known

    // In the sealed package
    QString company;
    QString url;
    QString version = QStringLiteral("3.0 Pro");
    bool converted = false;
    bool allowAutoFlip = true;
    bool autoFlip = false;
    int interval = 3; // seconds
    QString direction; // "forward", "backward", "manual" or empty
    QString atEnd; // "stop", "repeat", "reverse", "exit" or empty
    bool openBook = true;
    QString firstPageSide = QStringLiteral("any"); // or "left", "right"
    bool allowPrint = true;
    bool allowFrame = true;
    bool encrypted = false;
    QString watermark = QStringLiteral("no"); // or the watermark set text
    QString info1; // the owner's company
    QString info2; // the owner's name
    QString info3; // the owner's identity
    QString uniqueId; // read from the package

private:
    bool moveTo(const QString &projectFolder, const QString &newPackage);
};

// The albums that a project names. Their packages may be gone, and the options are not read yet.
std::vector<CCDAlbum> ReadAlbumList(const CIniFile &ini);

} // namespace cdbuilder
