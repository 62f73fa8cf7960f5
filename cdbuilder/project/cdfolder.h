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

// The program that shows what will be on the CD. No program starts from a USB stick: then it is a
// copy in a folder of the user's, with links to all else that the CD folder holds.
QString PreviewProgram(const QString &cdFolder);

} // namespace cdbuilder
