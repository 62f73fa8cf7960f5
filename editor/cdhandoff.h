#pragma once

#include <QString>

// The file in the work folder that the open album is handed over in.
QString HandedOverPackage(const QString &workFolder, const QString &albumPath);

// An empty folder for it, and its path. What an earlier hand-off has left goes to the Trash.
QString MakeCdWorkFolder();
