#include "cdbuilder/format/interruptedwork.h"

#include "album/packagefolder.h"
#include "Kernel/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

namespace cdbuilder
{

namespace
{

// The packages that have such a hidden folder, which is given as for "*.opx".
QStringList packagesWith(const QString &hiddenFolder)
{
    const QFileInfo pattern(hiddenFolder);
    const qsizetype begin = pattern.fileName().indexOf('*');
    const qsizetype rest = pattern.fileName().size() - begin - 1;
    QStringList packages;
    for (const QString &name :
         pattern.dir().entryList({pattern.fileName()}, QDir::AllEntries | QDir::Hidden))
        packages.append(pattern.path() + '/' + name.sliced(begin).chopped(rest) + ".opx");
    return packages;
}

} // namespace

QString OverviewFolder(const QString &packagePath)
{
    return QDir::cleanPath(QFileInfo(packagePath).absolutePath() + "/../Overview/") + '/'
        + PackageFolderName(packagePath);
}

void FinishOverview(const QString &packagePath)
{
    const QString pictures = AlbumFilesFolder(packagePath) + '/' + WaitingOverview;
    if (!QFileInfo::exists(pictures))
        return;
    removeFolder(OverviewFolder(packagePath));
    QDir().mkpath(QFileInfo(OverviewFolder(packagePath)).path());
    QDir().rename(pictures, OverviewFolder(packagePath));
}

QString RemovedFolder(const QString &packagePath)
{
    return QFileInfo(packagePath).path() + "/." + PackageFolderName(packagePath) + ".removed";
}

void FinishInterruptedWork(const QString &projectFolder)
{
    const QString albums = projectFolder + "Albums/*.opx";
    for (const QString &package : packagesWith(RemovedFolder(albums))) {
        // An album of that name may have been added since.
        if (!QFileInfo::exists(AlbumFilesFolder(package))) {
            QFile::remove(package);
            removeFolder(OverviewFolder(package));
        }
        removeFolder(RemovedFolder(package));
    }
    for (const QString &package : packagesWith(NewPackageFolder(albums))) {
        if (const PackageLock lock(package); lock.refusal().isEmpty()) // nobody is filling it
            DiscardNewPackageFolder(package);
    }
    for (const QString &package : packagesWith(RemovedFolder(projectFolder + "Overview/*.opx")))
        removeFolder(RemovedFolder(package));
}

} // namespace cdbuilder
