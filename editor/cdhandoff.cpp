/*
 * Names the package file of a CD hand-off and empties the folder it goes into.
 */
#include "editor/cdhandoff.h"

#include "album/packagefolder.h"
#include "platform/trash.h"

#include <QDir>
#include <QFileInfo>

QString HandedOverPackage(const QString &workFolder, const QString &albumPath)
{
    // An album path that is empty or no longer exists gives no name, and the package becomes
    // Cindral.opf.
    const QString name = QFileInfo::exists(albumPath) ? AlbumName(albumPath) : QString();
    return workFolder + '/' + (name.isEmpty() ? QStringLiteral("Cindral") : name) + ".opf";
}

QString MakeCdWorkFolder()
{
    const QString folder = QDir::homePath() + "/Tmp/Cindral";
    if (QFileInfo::exists(folder))
        MoveToTrash(folder);
    QDir().mkpath(folder);
    return folder;
}
