/*
 * Gives an album on the CD another package text while holding its package lock. The old text is
 * read first, because the comparison of old and new decides between two ways: rewriting the
 * package alone, or gathering the files in a new folder which replaceAlbum then puts in place
 * together with the text.
 */
#include "cdbuilder/export/albumupdate.h"

#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "cdbuilder/export/albumfiles.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "Kernel/files.h"

#include <QDir>
#include <QFileInfo>

namespace cdbuilder
{

AlbumUpdate updateAlbum(const QString &path, const QByteArrayList &lines,
                        const QHash<QString, QByteArray> &changedFiles, QWidget *parent)
{
    const PackageLock lock(path);
    if (!lock.refusal().isEmpty())
        return AlbumUpdate::Failed;
    const auto oldLines = ReadPackageLines(path);
    if (!oldLines)
        return AlbumUpdate::Failed;
    CindralInfo from;
    CindralInfo to;
    GetCindralInfo(*oldLines, from);
    GetCindralInfo(lines, to);

    if (AlbumFiles::isEnciphered(from) == AlbumFiles::isEnciphered(to) && changedFiles.isEmpty()) {
        if (lines == *oldLines)
            return AlbumUpdate::Done;
        // The last line needs its own line end, since join sets one only between lines.
        const auto text = CKeyMaker(path).AddKey(lines.join("\r\n") + "\r\n");
        return text && ReplaceOwnFile(path, *text) ? AlbumUpdate::Done : AlbumUpdate::Failed;
    }

    const QString folder = MakeNewPackageFolder(path);
    if (folder.isEmpty())
        return AlbumUpdate::Failed;
    const QFileInfo album(path);
    AlbumFiles files(album.absolutePath() + '/' + PackageFolderName(path) + '/', folder, from, to,
                     changedFiles);
    frmFileOperation window(OperationCopy, files.files(), files.bytes(),
                            album.absoluteDir().dirName(), parent);
    const AlbumUpdate result = replaceAlbum(path, lines, files, window);
    // A stop by the user ends here as well as a failure, so the half-filled folder does not stay
    // behind.
    if (result != AlbumUpdate::Done)
        workBehindBusyCursor([&] { DiscardNewPackageFolder(path); });
    return result;
}

} // namespace cdbuilder
