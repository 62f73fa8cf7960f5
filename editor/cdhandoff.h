#pragma once

#include "platform/appevents.h"

#include <QByteArray>
#include <QString>

enum class CdMode;

// What the editor tells the CD builder when it launches it: four fields between marks (the byte
// 9D), in Latin-1. A path that Latin-1 cannot say goes as a file:// address.
QByteArray CdLaunchText(appevents::ProcessSerialNumber editor, CdMode mode, const QString &path,
                        const QString &package);

// The file in the work folder that the open album is handed over in.
QString HandedOverPackage(const QString &workFolder, const QString &albumPath);

// An empty folder for it, and its path. What an earlier hand-off has left goes to the Trash.
QString MakeCdWorkFolder();
