#pragma once

#include <QString>

namespace cdbuilder
{

// One album on the shelf of a CD project: its place in the project file, and the options that the
// viewer on the CD applies to it. These travel in the album's sealed package.
struct CCDAlbum {
    CCDAlbum(); // with the user's company and web address, and the owner identity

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
    QString info3; // the owner's identity, from which the album key comes
    QString uniqueId; // read from the package
};

} // namespace cdbuilder
