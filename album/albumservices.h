#pragma once

#include "Kernel/pagefiles.h"

#include <QStringList>

#include <functional>
#include <memory>
#include <optional>

class CBookSettings;
class MovedFiles;

// The window that shows how far a complete save has come. It must be application-modal: the
// album may not change while it is saved.
class ISaveProgress
{
public:
    virtual ~ISaveProgress() = default;

    // The first call shows the window. Not called more often than every 50 ms.
    virtual void setOperation(int filesDone, qint64 bytesDone, const QString &lastFile) = 0;
    virtual bool stopPressed() const = 0;
};

// What the user's default settings say about the covers of a new album.
struct DefaultCovers {
    struct Cover {
        QString picture; // empty: a colour
        int colour = 0; // QRgb
    };
    Cover front;
    Cover back;
};

using NewReference = std::function<QString(const QString &file)>;

// What the album library needs of the folders above it. Each of them sets its function at
// start-up; a function that is not set counts as a service that the program does not have.
struct AlbumServices {
    // Puts the user's default settings into a new or just opened album.
    std::function<void(CBookSettings *settings)> applyDefaultSettings;

    // None: the covers get the application's pictures.
    std::function<std::optional<DefaultCovers>()> defaultCovers;

    // A progress window for copying so many files into the folder of that name.
    std::function<std::unique_ptr<ISaveProgress>(int files, qint64 bytes, const QString &folder)>
        createSaveProgress;

    // Nothing when the .flp page file cannot be read. Runs on a worker thread: no widgets.
    std::function<std::optional<PageFiles>(const QString &page)> filesOfPage;

    // Writes a copy of the .flp page file source as target. For every file that the page names
    // (full path) it asks newName for the reference to write instead: a bare file name beside
    // target, or the full path when there is no copy. newLink does the same for its links, which
    // stay as they are where it returns an empty text. Runs on a worker thread: no widgets.
    std::function<bool(const QString &source, const QString &target, const NewReference &newName,
                       const NewReference &newLink)>
        copyPageFile;

    // Has the .flp page files, shown or not, follow pictures that were renamed or moved. Returns
    // those that could not be written.
    std::function<QStringList(const QStringList &pageFiles, const MovedFiles &moved)> followMoves;
};

AlbumServices &albumServices();
