/*
 * Sets up the CD folder of a project and finds a viewer that can be started for it. MakeCdFolder
 * builds everything in a workshop folder beside the final place, then puts it where an older CD
 * folder may be, which goes by way of the Trash or by renaming. Its result is empty on success and
 * otherwise the reason to show. PreviewProgram makes a runnable copy in the cache if the viewer in
 * the CD folder may not be executed.
 */
#include "cdbuilder/project/cdfolder.h"

#include "cdbuilder/export/cdcopier.h"
#include "cdbuilder/format/cinifile.h"
#include "Kernel/files.h"
#include "platform/trash.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

namespace cdbuilder
{

namespace
{

QString tr(const char *text)
{
    return QCoreApplication::translate("cdfolder", text);
}

bool isWithin(const QString &path, const QString &folder)
{
    // The added slashes keep /x/CD2 from counting as within /x/CD, while equal paths do count.
    return (path + '/').startsWith(folder + '/');
}

// The list names files and folders of the template, with either slash. "Folder\*.*" is the folder.
// A folder is copied only where the one above it is there already.
bool copyTemplate(const QString &cdFolder)
{
    QStringList entries;
    CIniFile::Read(AppFolder() + "/System/LVCND.LST", entries);
    for (QString entry : entries) {
        entry.replace(u'\\', u'/');
        if (entry.size() > 3 && entry.endsWith("*.*"))
            entry.chop(3);
        const QFileInfo source(QDir::cleanPath(AppFolder() + '/' + CdFolderName + '/' + entry));
        const QString above = QFileInfo(QDir::cleanPath(cdFolder + '/' + entry)).path();
        if (source.isFile())
            QDir().mkpath(above);
        else if (!source.isDir() || !QFileInfo(above).isDir())
            continue;
        if (copydir(source.filePath(), above) != 0)
            return false;
    }
    return true;
}

} // namespace

QString MakeCdFolder(const QString &folder)
{
    const QString cdFolder = QDir::cleanPath(folder + '/' + CdFolderName);
    // Canonical paths see through symbolic links, so the program's own folder is recognised by
    // whatever path it is reached.
    const QString place = QFileInfo(folder).canonicalFilePath() + '/' + CdFolderName;
    const QString source = QFileInfo(AppFolder()).canonicalFilePath() + '/' + CdFolderName;
    // Tested both ways: the new folder must neither lie in the template it is copied from nor
    // replace a folder that holds the template.
    if (isWithin(place, source) || isWithin(source, place))
        return tr("This folder belongs to the program. Please choose another one.");

    // Built in full beside its place, so that a full disk costs nothing.
    const QString workshop = folder + "/.AlbumCD-new";
    const QString fresh = workshop + '/' + CdFolderName;
    // The returns below go through here, so the workshop is removed on success as well as on
    // failure, with all that still lies in it.
    const auto end = [&workshop](const QString &reason) {
        removeFolder(workshop);
        return reason;
    };
    end({}); // left by a program that was killed
    const QString project = fresh + '/' + ProjectFolderName;
    if (!QDir().mkpath(workshop) || !copyTemplate(fresh) || !QDir().mkpath(project + "/Albums")
        || !QDir().mkpath(project + "/Overview"))
        return end(tr("The files of the CD could not be written to %1.").arg(folder));
    const bool isOther = QFileInfo::exists(cdFolder);
    if (isOther && SwapIntoTrash(cdFolder, fresh))
        return end({});
    // Without a Trash, only what is a CD project for certain. It goes when the new one is there.
    const QString old = workshop + "/old";
    const bool isProject =
        QFileInfo(cdFolder + '/' + ProjectFolderName + "/LorvaneCD.mcd").isFile();
    // The old project is moved into the workshop rather than deleted, so that it can be put back
    // if the new folder cannot take its place.
    if (isOther && !(isProject && QDir().rename(cdFolder, old)))
        return end(tr("The folder %1 could not be moved to the Trash.").arg(cdFolder)
                   + WhyNoTrash(cdFolder));
    if (QDir().rename(fresh, cdFolder))
        return end({});
    // Must come before end, which would remove the old project together with the workshop.
    if (isOther)
        QDir().rename(old, cdFolder);
    return end(tr("The folder %1 could not be made.").arg(cdFolder));
}

QString PreviewProgram(const QString &cdFolder)
{
    const QString program = QStringLiteral("/Soreth.app");
    const QString viewer = QStringLiteral("/LorvaneCD/LorvaneCD/LorvaneCD"); // started by the other
    const QFileInfo onCd(cdFolder + program);
    // A missing program is returned as well; only one that is there but may not be executed needs
    // the copy.
    if (!onCd.isFile() || onCd.isExecutable())
        return onCd.filePath();

    const QString preview = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation)
        + "/LorvaneCDPreview";
    // What an earlier preview left may belong to another CD.
    removeFolder(preview);
    QDir().mkpath(QFileInfo(preview + viewer).path());
    for (const QString &file : {program, viewer}) {
        copyfile(cdFolder + file, preview + file);
        QFile::setPermissions(preview + file,
                              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    // The rest is linked instead of copied. QFile::link fails where the name exists, which keeps
    // the copied viewer and the real inner folder.
    for (const char *folder : {"/LorvaneCD/LorvaneCD/", "/LorvaneCD/"}) {
        const QDir source(cdFolder + folder);
        for (const QString &name : source.entryList(QDir::AllEntries | QDir::NoDotAndDotDot))
            QFile::link(source.absoluteFilePath(name), preview + folder + name); // not over copies
    }
    return preview + program;
}

} // namespace cdbuilder
