#include "editor/cdhandoff.h"

#include "platform/trash.h"

#include <QDir>
#include <QFileInfo>

QString HandedOverPackage(const QString &workFolder, const QString &albumPath)
{
    const QFileInfo album(QDir::cleanPath(albumPath));
    QString name = QStringLiteral("Cindral.opf");
    if (!albumPath.isEmpty() && album.isDir() && !album.completeBaseName().isEmpty())
        name = album.completeBaseName() + ".opf";
    else if (!albumPath.isEmpty() && album.isFile())
        name = album.fileName();
    return workFolder + '/' + name;
}

QString MakeCdWorkFolder()
{
    const QString folder = QDir::homePath() + "/Tmp/Cindral";
    if (QFileInfo::exists(folder))
        MoveToTrash(folder);
    QDir().mkpath(folder);
    return folder;
}
