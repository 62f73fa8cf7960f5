#pragma once

#include "platform/appevents.h"

#include <QByteArray>
#include <QString>

#include <optional>

// What the CD builder is asked to do. The numbers are part of the launch text.
enum class CdMode {
    AddToProject = 1,
    OpenProject = 2,
    NewSingleAlbum = 6,
    NewMultiAlbum = 7,
    NewSingleWithoutAlbum = 8, // makes no sense: the dialog never gives it
    NewMultiWithoutAlbum = 9
};

// What the editor tells the CD builder when it launches it: four fields between marks (the byte
// 9D), in Latin-1. A path that Latin-1 cannot say goes as a file:// address.
QByteArray CdLaunchText(appevents::ProcessSerialNumber editor, CdMode mode, const QString &path,
                        const QString &package);

struct CdLaunch {
    static constexpr int NoMode = -1; // the text has no mode: show the window as for any start

    appevents::ProcessSerialNumber editor;
    int mode = NoMode; // a CdMode, or a number of nobody's
    QString path; // of the CD project, or of the folder for a new CD
    QString package; // of the album; may be empty
};

// Missing fields are empty. Nothing for the answer of the album viewer, which is no request.
std::optional<CdLaunch> ReadCdLaunchText(const QByteArray &text);
