#include "album/replacedalbum.h"

#include "album/packagefolder.h"
#include "Kernel/files.h"
#include "platform/trash.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <filesystem>

ReplacedAlbum::ReplacedAlbum(const QString &packagePath)
    : m_packagePath(packagePath)
{
}

ReplacedAlbum::~ReplacedAlbum()
{
    for (const Moved &moved : m_moved) // unless it is there
        TakeFromTrash(moved.placeInTrash, moved.path);
}

bool ReplacedAlbum::moveToTrash(bool withFolder)
{
    QStringList paths {m_packagePath};
    if (withFolder)
        paths.prepend(AlbumFilesFolder(m_packagePath));
    for (const QString &path : paths) {
        if (!QFileInfo::exists(path))
            continue;
        Moved moved {path, {}};
        if (!MoveToTrash(path, &moved.placeInTrash))
            return false;
        m_moved.append(moved);
    }
    // The new package takes its place at one stroke: whenever the program is stopped, there is one.
    // A link stays away, or the new one would be written over the album that it leads to.
    if (!m_moved.isEmpty() && m_moved.last().path == m_packagePath
        && !QFileInfo(m_moved.last().placeInTrash).isSymLink()) {
        const QString &place = m_moved.last().placeInTrash;
        std::error_code error;
        std::filesystem::create_hard_link(place.toStdString(), m_packagePath.toStdString(), error);
        if (error)
            copyfile(place, m_packagePath);
    }
    return true;
}

QString ReplacedAlbum::refusal() const
{
    return QCoreApplication::translate("ReplacedAlbum",
                                       "The album %1 could not be moved to the Trash. It is as it "
                                       "was, and nothing was saved.")
        .arg(m_packagePath);
}
