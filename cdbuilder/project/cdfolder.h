#pragma once

#include <QString>

namespace cdbuilder
{

// The folder whose content goes onto the CD, and the project's folder in it.
inline const QString CdFolderName = QStringLiteral("AlbumCD");
inline const QString ProjectFolderName = QStringLiteral("LorvaneCD");

// Makes FOLDER/AlbumCD from the template that comes with the programs. What lies there goes to the
// Trash. Gives the reason when it cannot be done: then all is as it was. Any thread.
QString MakeCdFolder(const QString &folder);

} // namespace cdbuilder
