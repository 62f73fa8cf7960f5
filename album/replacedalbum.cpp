/*
 * Makes room for a new album under a name already in use, as a step that undoes itself.
 * moveToTrash() notes where package and folder went, and the destructor brings back whatever is
 * still noted. leaveInTrash() clears the notes, so it must be called once the new album is
 * finished.
 */
#include "album/replacedalbum.h"

#include "album/packagefolder.h"
#include "platform/trash.h"

#include <QCoreApplication>
#include <QFileInfo>

ReplacedAlbum::ReplacedAlbum(const QString &packagePath)
    : m_packagePath(packagePath)
{
}

ReplacedAlbum::~ReplacedAlbum()
{
    if (!m_folderInTrash.isEmpty())
        TakeFromTrash(m_folderInTrash, AlbumFilesFolder(m_packagePath));
    if (m_packageInTrash.isEmpty())
        return;
    // A package that was copied still lies in its place, so its copy is dropped; a link was moved
    // and has to return.
    if (QFileInfo::exists(m_packagePath))
        RemoveFromTrash(m_packageInTrash);
    else
        TakeFromTrash(m_packageInTrash, m_packagePath);
}

bool ReplacedAlbum::moveToTrash(bool withFolder)
{
    // A link does not stay, or the new package would be written over the album that it leads to.
    const QFileInfo package(m_packagePath);
    const auto put = package.isSymLink() ? MoveToTrash : CopyToTrash;
    if (package.exists() && !put(m_packagePath, &m_packageInTrash))
        return false;
    const QString folder = AlbumFilesFolder(m_packagePath);
    // When the folder fails, the package's place in the Trash stays noted, and the destructor
    // settles it.
    return !withFolder || !QFileInfo::exists(folder) || MoveToTrash(folder, &m_folderInTrash);
}

void ReplacedAlbum::leaveInTrash()
{
    m_packageInTrash.clear();
    m_folderInTrash.clear();
}

QString ReplacedAlbum::refusal() const
{
    return QCoreApplication::translate("ReplacedAlbum",
                                       "The album %1 could not be moved to the Trash. It is as it "
                                       "was, and nothing was saved.")
               .arg(m_packagePath)
        + WhyNoTrash(m_packagePath);
}
