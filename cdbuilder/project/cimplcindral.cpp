/*
 * Loads a CD project from its folder into one settings object and one list of albums, and carries
 * changes of either back to the disk. OpenShelf or NewShelf sets the folder path that all paths
 * here are built from, and both fill the members only when nothing can fail any more. Changes of
 * the shelf end in writeProject, which numbers the albums by their order in the list. A preview is
 * ended where files that it may show are replaced, moved or removed. One timer drives the preview:
 * it sends the viewer message after message until its process is gone.
 */
#include "cdbuilder/project/cimplcindral.h"

#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "cdbuilder/export/albumupdate.h"
#include "cdbuilder/export/copffilecp.h"
#include "cdbuilder/format/cindralinfo.h"
#include "cdbuilder/format/cinifile.h"
#include "cdbuilder/format/interruptedwork.h"
#include "cdbuilder/launcher/albumcd.h"
#include "cdbuilder/options/ccindraloption.h"
#include "cdbuilder/project/cdfolder.h"
#include "cdbuilder/shelf/cshelfoption.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QBuffer>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QStorageInfo>
#include <QWidget>

#include <algorithm>
#include <utility>

namespace cdbuilder
{

namespace
{

const QString ProjectFile = QStringLiteral("LorvaneCD.mcd");
constexpr QSize SplashSize(1024, 768);
// Caps only the wait before the first message to a preview: a splash interval of 40 counts as 15.
constexpr int LongestSplash = 15; // seconds

// A project from a disk that ignores letter case may name its files in other ways than they lie
// here. They get the names that the project uses, unless it uses the present one, too. Nothing
// comes from another folder. False when a file cannot be renamed.
bool adoptName(const QString &projectFolder, const QString &name, const QStringList &usedNames)
{
    const QString wanted = projectFolder + name;
    const QString found = FindFile(wanted);
    // The folder is compared first, so that sliced() cuts a path that does begin with the project
    // folder. A name that is right already passes by the second test, as callers take it from
    // usedNames. With "Albums/Tour.opx" wanted and "Albums/tour.opx" found, the file is renamed,
    // unless the project uses "Albums/tour.opx" as well.
    return QFileInfo(found).path() != QFileInfo(wanted).path()
        || usedNames.contains(found.sliced(projectFolder.size())) || QDir().rename(found, wanted);
}

// Such a project may also have a folder twice, and albums in both. They join those in the folder
// of this name, unless that has others of their names.
void joinFolders(const QString &projectFolder, const QString &name)
{
    const QDir project(projectFolder);
    const QDir joined(project.filePath(name));
    // Without QDir::CaseSensitive the name filter ignores case, so "Albums" finds "ALBUMS", too.
    // Links are left out: nothing is moved out of the place they lead to.
    for (const QString &folder : project.entryList({name}, QDir::Dirs | QDir::NoSymLinks)) {
        if (folder == name)
            continue;
        const QDir other(project.filePath(folder));
        for (const QString &entry : other.entryList(QDir::AllEntries | QDir::Hidden | QDir::System
                                                    | QDir::NoDotAndDotDot)) {
            if (!QFileInfo::exists(FindFile(joined.filePath(entry))))
                QDir().rename(other.filePath(entry), joined.filePath(entry));
        }
        // This removes only an empty folder. One that kept an entry, because its name was taken,
        // stays with it.
        project.rmdir(folder);
    }
}

// As the options dialog shows it: an enciphered album can be printed only behind a password.
void applyCdOptions(CCDAlbum &album, const CCDInfo &cd)
{
    // Encryption is only ever added here and printing only taken away, so an album does not get
    // back what it had when the CD's option is switched off. The second line needs the result of
    // the first: a printable album on a CD that encrypts all without a password ends up encrypted
    // and not printable.
    album.encrypted = album.encrypted || cd.m_bEncryptAll;
    album.allowPrint = album.allowPrint && (!album.encrypted || cd.m_bPassword);
}

// The folder of a foreign project that leads out of it, to the user's pictures perhaps.
QString linkedFolder(const QString &projectFolder)
{
    // The project folder is resolved as well, so a link above it does not count. Only one at or
    // below the project folder makes the two paths differ.
    const QString project = QFileInfo(projectFolder).canonicalFilePath() + '/';
    for (const QString folder : {"Albums", "Overview", "LorvaneCD/System"}) {
        const QString place = QFileInfo(projectFolder + folder).canonicalFilePath();
        // A folder that does not exist has an empty canonical path and is no link.
        if (!place.isEmpty() && place != project + folder)
            return folder;
    }
    return {};
}

// A sentence when the disk has no room for a second copy of the album's files, which a change of
// its encryption takes.
QString missingRoom(const QString &package)
{
    // Explains a failure afterwards rather than checking beforehand: changeOptions appends the
    // text to its message, hence the empty line it begins with. With 300 MB of files and 500 MB
    // free it stays empty, as the reason was another one.
    qint64 needed = 0;
    QDirIterator files(AlbumFilesFolder(package), QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        needed += files.fileInfo().size();
    }
    const qint64 free = QStorageInfo(QFileInfo(package).path()).bytesAvailable();
    if (free >= needed)
        return {};
    return CImplCindral::tr("\n\nThis takes %1 MB on the disk of the CD project, which has only "
                            "%2 MB left.")
        .arg(frmFileOperation::sizeText(needed), frmFileOperation::sizeText(free));
}

} // namespace

CImplCindral::CImplCindral(QWidget *owner)
    : m_pOwner(owner)
{
    // Each message sets the timer again with its own delay, so a tick never comes while none was
    // asked for.
    m_previewTimer.setSingleShot(true);
    connect(&m_previewTimer, &QTimer::timeout, this, &CImplCindral::showAlbumsToViewer);
}

QString CImplCindral::cdFolder() const
{
    // The path ends with "/", and QFileInfo would take what is before it for the folder. Cleaned
    // first, "/x/AlbumCD/LorvaneCD/" gives "/x/AlbumCD".
    return QFileInfo(QDir::cleanPath(m_strShelfPath)).path();
}

bool CImplCindral::refuse(const QString &reason) const
{
    // The constant result lets callers report and fail in one return statement.
    showWarning(m_pOwner, reason, tr("Critical Error"));
    return false;
}

bool CImplCindral::NewShelf(const QString &folder, int bookPerLayer, int layerPerShelf)
{
    CShelfInfo settings;
    settings.m_nBookPerLayer = bookPerLayer;
    settings.m_nLayerPerShelf = layerPerShelf;
    const QString path = QDir::cleanPath(folder) + '/';
    CIniFile ini(path + ProjectFile);
    ini.lines().clear(); // albums of an old project there would come back
    settings.SaveShelfInfo(ini);
    CShelfInfo::AddKeyToMCD(ini);
    if (!ini.save())
        return refuse(tr("The CD project %1 could not be written.").arg(path + ProjectFile));
    // Has to be asked before m_strShelfPath changes. A project begun in the folder of the open one
    // drops the albums that the preview shows.
    if (isSameFile(path, m_strShelfPath))
        endPreview();
    m_ShelfInfo = settings;
    m_strShelfPath = path;
    m_AlbumList.clear();
    emit albumsChanged();
    return true;
}

// Puts the folder in order first, then reads the albums, and touches the members last. Each early
// return thus leaves the project open that was open before, though files renamed by then keep
// their new names.
bool CImplCindral::OpenShelf(const QString &mcdPath)
{
    const CIniFile ini(mcdPath);
    if (!ini.FileExisted() || !ini.isReadable())
        return refuse(tr("The CD project %1 could not be read.").arg(mcdPath));
    const QString path = QFileInfo(mcdPath).absolutePath() + '/';
    const auto adoptNames = [&](const QStringList &names) {
        // Renaming happens inside the search, which ends at the first name that cannot be had.
        const auto refused = std::find_if_not(names.begin(), names.end(), [&](const QString &name) {
            return adoptName(path, name, names);
        });
        return refused == names.end()
            || refuse(
                   tr("%1 cannot be used: it must have the name \"%2\", and could not be renamed.")
                       .arg(FindFile(path + *refused), refused->section('/', -1)));
    };
    // The two folders come before the albums, as the link check, the joining and all album paths
    // use these names.
    if (!adoptNames({"Albums", "Overview"}))
        return false;
    if (const QString link = linkedFolder(path); !link.isEmpty())
        return refuse(tr("The CD project %1 cannot be opened: its folder %2 is a link to another "
                         "place, where files would be lost.")
                          .arg(mcdPath, link));
    // Files are moved only now that no link can lead them out of the project.
    for (const char *name : {"Albums", "Overview"})
        joinFolders(path, name);
    std::vector<CCDAlbum> listed = ReadAlbumList(ini);
    // All names are gathered before the first is adopted: adoptName must know each name in use, or
    // it would take a file from an album whose name differs only in case.
    QStringList albumFiles;
    for (const CCDAlbum &album : listed) {
        const QString folder = PackageFolderName(album.name);
        albumFiles += {"Albums/" + album.name, "Albums/" + folder, "Overview/" + folder};
    }
    if (!adoptNames(albumFiles))
        return false;
    // The project may have been saved with another owner's key, since writeProject uses that of
    // the first album. So the keys of all albums are offered to GetCDInfo, besides the program's
    // own.
    QStringList owners {CCDInfo::getEncryptKey()};
    AlbumList albums;
    bool isRenamed = false;
    workBehindBusyCursor([&] { // much may be left to delete
        for (CCDAlbum &album : listed) {
            // This comes first because the next lines build their paths from album.name. When it
            // reports a change, the project file is written again at the end.
            isRenamed |= album.FinishRename(path);
            FinishInterruptedSave(path + "Albums/" + album.name);
            FinishOverview(path + "Albums/" + album.name);
        }
        FinishInterruptedWork(path);
    });
    for (CCDAlbum &album : listed) {
        const QString package = path + "Albums/" + album.name;
        const auto isRead = [&](const auto &read) {
            return isSameFile(path + "Albums/" + read->name, package);
        };
        // Entries without a package file are dropped, and so is a second entry for the same file:
        // two albums sharing one package would be changed and deleted together.
        if (!QFileInfo(package).isFile() || std::any_of(albums.begin(), albums.end(), isRead))
            continue;
        if (!album.GetAlbumOption(package)) // a save would replace its options
            return refuse(tr("The album %1 could not be read.").arg(package));
        // Read before the album is moved into the list.
        owners += album.key();
        albums.push_back(std::make_unique<CCDAlbum>(std::move(album)));
    }
    CShelfInfo settings;
    settings.GetShelfInfo(ini);
    settings.m_CDInfo.GetCDInfo(ini, owners);
    m_ShelfInfo = settings;
    m_strShelfPath = path;
    m_AlbumList = std::move(albums);
    // splashCopy() is built from m_strShelfPath, so this has to follow its assignment. With the
    // copy as the picture, copySplashPicture has nothing to do until another one is chosen.
    if (m_ShelfInfo.m_bSplashScreen && QFileInfo::exists(splashCopy()))
        m_ShelfInfo.m_strSplashPicture = splashCopy();
    if (isRenamed)
        SaveToShelf();
    emit albumsChanged();
    return true;
}

bool CImplCindral::SaveToShelf()
{
    // Without an open project it fails silently; only a failed write is reported.
    return isOpen() && (writeProject() || refuse(unwrittenProject()));
}

QString CImplCindral::unwrittenProject() const
{
    return tr("The CD project %1 could not be written.").arg(m_strShelfPath + ProjectFile);
}

bool CImplCindral::writeProject()
{
    CIniFile ini(m_strShelfPath + ProjectFile);
    // The first album's key is used, the program's own only for an empty shelf. Whatever changes
    // the front of the list must therefore save the project again.
    m_ShelfInfo.SaveShelfInfo(
        ini, m_AlbumList.empty() ? CCDInfo::getEncryptKey() : m_AlbumList.front()->key());
    for (size_t i = 0; i < m_AlbumList.size(); ++i)
        m_AlbumList[i]->SaveCDAlbum(ini, int(i));
    if (!m_AlbumList.empty())
        ini.WriteInt("MultiAlbum", "count", int(m_AlbumList.size()));
    // Names are counted from 1 while SaveCDAlbum gets the index from 0: the front of the list is
    // AlbumCD1.
    for (size_t i = 0; i < m_AlbumList.size(); ++i)
        ini.WriteString("MultiAlbum", "AlbumCD" + QString::number(i + 1), m_AlbumList[i]->name);
    CShelfInfo::AddKeyToMCD(ini);
    if (!ini.save())
        return false;
    // Goes only after the new names are in the project file. Until then the note must outlast a
    // stop of the program.
    QFile::remove(albumsFolder() + RenamingNote);
    return true;
}

CImplCindral::AlbumList::iterator CImplCindral::find(const QString &name)
{
    // The iterator holds until the list changes; end() means that no album has the name.
    return std::find_if(m_AlbumList.begin(), m_AlbumList.end(), [&](const auto &album) {
        return album->baseName().compare(name, Qt::CaseInsensitive) == 0;
    });
}

AlbumUpdate CImplCindral::storeOptions(CCDAlbum &album,
                                       const QHash<QString, QByteArray> &changedFiles)
{
    // Works on the package's lines in memory, and updateAlbum brings them to the disk. When the
    // lines cannot be read or filled in, nothing has been written. The album may be changed on the
    // way, so changeOptions hands in a copy.
    auto lines = ReadPackageLines(packagePath(album));
    return lines && album.SaveAlbumOption(*lines)
        ? updateAlbum(packagePath(album), *lines, changedFiles, m_pOwner)
        : AlbumUpdate::Failed;
}

QString CImplCindral::albumName(const QString &wanted)
{
    QString name = SealableText(wanted).trimmed();
    // Trimming within the loop also catches dots behind spaces: ". .Tour" becomes ".Tour", then
    // "Tour".
    while (name.startsWith(u'.'))
        name = name.sliced(1).trimmed();
    return name;
}

QString CImplCindral::AddAlbumToShelf(const QString &opfPath, const QString &newName)
{
    if (!isOpen())
        return {};
    const QString name = albumName(newName.isEmpty() ? AlbumName(opfPath) : newName);
    const auto present = find(name);
    // The album to be replaced does not count: on a full shelf of 20 there are 19 others, and the
    // copy is let in.
    const size_t others = m_AlbumList.size() - (present == m_AlbumList.end() ? 0 : 1);
    if (qint64(others) >= m_ShelfInfo.capacity()) {
        refuse(tr("This shelf can only have ") + QString::number(m_ShelfInfo.capacity())
               + tr("books at most!"));
        return {};
    }
    const QFileInfo source(opfPath);
    // Another name passes, so an album of the project can be copied under a new one.
    if (isSameFile(source.path(), albumsFolder())
        && source.completeBaseName().compare(name, Qt::CaseInsensitive) == 0) {
        refuse(tr("The album %1 lies in the folder of the CD project, where its copy would take "
                  "its place. Please save it in another folder first.")
                   .arg(opfPath));
        return {};
    }
    CopfFileCP copier;
    if (!copier.OpenOpfFile(opfPath)) {
        refuse(copier.error());
        return {};
    }
    // A plain pointer, because push_back below makes the iterator invalid while the album itself
    // stays where it is.
    CCDAlbum *const replaced = present == m_AlbumList.end() ? nullptr : present->get();
    CCDAlbum album = replaced ? *replaced : CCDAlbum();
    // Has to be read before the copier writes to the package, and before album.name changes, as
    // the folder follows from the name.
    const QByteArray watermark = replaced ? readWatermark(album) : QByteArray();
    album.name = name + ".opx";
    album.cover = PackageFolderName(album.name) + '/' + CoverPicture;
    album.page = QString::number(copier.Count());
    album.size = -1;
    applyCdOptions(album, m_ShelfInfo.m_CDInfo);
    // The project names an album before it is there. So, whenever the program is stopped, none is
    // burned that the shelf does not show.
    const bool isListed = replaced && replaced->name == album.name;
    // Letter case counts here, unlike in find: when "Tour" replaces "tour", both are listed until
    // the copy is complete.
    if (!isListed) {
        m_AlbumList.push_back(std::make_unique<CCDAlbum>(album));
        if (!SaveToShelf()) {
            m_AlbumList.pop_back();
            return {};
        }
    }
    const int pages = copier.SaveOpfFile(packagePath(album), album, watermark, m_pOwner);
    if (pages < 1) {
        // Takes back the entry made above. A replaced album of the same name never left the list.
        if (!isListed) {
            m_AlbumList.pop_back();
            SaveToShelf();
        }
        // Zero pages end without a message; only a negative number stands for an error.
        if (pages < 0)
            refuse(copier.error());
        return {};
    }

    if (replaced)
        endPreview();
    *(isListed ? replaced : m_AlbumList.back().get()) = album;
    if (replaced && !isListed) { // its name differs in case: some disks take both for one
        const QString old = packagePath(*replaced);
        // Where the disk takes both names for one file, removing the old album would delete the
        // copy just made.
        if (QFileInfo::exists(old) && !isSameFile(old, packagePath(album)))
            workBehindBusyCursor([&] { replaced->Remove(m_strShelfPath); });
        // Found by its address, since two entries now match the name in any case. After this,
        // replaced must not be used.
        std::erase_if(m_AlbumList, [&](const auto &entry) { return entry.get() == replaced; });
    }
    SaveToShelf(); // an album of another owner brings another key
    emit albumsChanged();
    return name;
}

QByteArray CImplCindral::readWatermark(const CCDAlbum &album) const
{
    const QString folder = albumsFolder() + PackageFolderName(album.name) + '/';
    return ReadFileBytes(folder + WatermarkFileName(album.uniqueId)).value_or(QByteArray());
}

bool CImplCindral::OpfRename(const QString &newName, const QString &oldName)
{
    const auto album = find(oldName);
    const QString name = albumName(newName);
    if (album == m_AlbumList.end() || name.isEmpty())
        return false;
    if (!(*album)->Rename(m_strShelfPath, name))
        return refuse(tr("The album %1 could not be renamed.").arg(oldName));
    endPreview();
    // A failed save is reported but does not make the renaming fail: the files bear the new name
    // already.
    SaveToShelf();
    emit albumsChanged();
    return true;
}

bool CImplCindral::OpfDelete(const QString &name)
{
    const auto album = find(name);
    if (album == m_AlbumList.end())
        return false;
    bool isRemoved = false;
    // The work gets its own copy of the album. The entry leaves the list only after the files are
    // gone; if the program stops in between, OpenShelf drops the entry for want of a package.
    workBehindBusyCursor([&, removed = **album] { isRemoved = removed.Remove(m_strShelfPath); });
    if (!isRemoved)
        return refuse(tr("The album %1 could not be removed.").arg(name));
    endPreview();
    m_AlbumList.erase(album);
    SaveToShelf();
    emit albumsChanged();
    return true;
}

void CImplCindral::OpfOption(const QString &name)
{
    const auto album = find(name);
    if (album == m_AlbumList.end())
        return;
    CCindralOption dialog(**album, m_ShelfInfo, m_pOwner);
    if (dialog.exec() == QDialog::Accepted)
        changeOptions(dialog.album(), dialog.settings(), dialog.changedFiles());
}

bool CImplCindral::changeOptions(const CCDAlbum &album, const CShelfInfo &settings,
                                 const QHash<QString, QByteArray> &changedFiles)
{
    // All albums are visited, because an option of the CD can change each of them: with "encrypt
    // all" switched on, every album not yet encrypted is rewritten. Each is taken over as soon as
    // its files are done, so a stop at the third leaves the first two changed, and protection()
    // tells the user.
    for (const auto &entry : m_AlbumList) {
        // The edited album is known by its exact name, which must be unchanged in the copy.
        const bool isEdited = entry->name == album.name;
        CCDAlbum changed = isEdited ? album : *entry;
        applyCdOptions(changed, settings.m_CDInfo);
        if (!isEdited && changed.encrypted == entry->encrypted
            && changed.allowPrint == entry->allowPrint)
            continue;
        const AlbumUpdate result =
            storeOptions(changed, isEdited ? changedFiles : QHash<QString, QByteArray>());
        if (result == AlbumUpdate::Stopped) {
            if (const QString state = protection(settings.m_CDInfo); !state.isEmpty())
                showMessage(m_pOwner, tr("You stopped the change.") + state, tr("Options"));
            return false;
        }
        if (result == AlbumUpdate::Failed)
            return refuse(tr("The options of the album %1 could not be changed. It is as it was.")
                              .arg(entry->baseName())
                          + missingRoom(packagePath(*entry)) + protection(settings.m_CDInfo));
        // Compared before the entry is overwritten, or the two would always be equal.
        if (changed.encrypted != entry->encrypted)
            endPreview();
        *entry = changed;
    }
    // The new settings go into the member first, as copySplashPicture and writeProject read them
    // there. The picture is copied before the write, so that the file names the copy.
    const CShelfInfo old = std::exchange(m_ShelfInfo, settings);
    copySplashPicture();
    if (writeProject())
        return true;
    // Must precede protection(), which takes m_ShelfInfo for what is in force.
    m_ShelfInfo = old;
    return refuse(unwrittenProject() + protection(settings.m_CDInfo));
}

QString CImplCindral::protection(const CCDInfo &wanted) const
{
    const auto isProtected = [](const CCDInfo &cd) { return cd.m_bPassword || cd.m_nExpiryType; };
    QString text;
    // Protection in force is named first. A warning comes only when there is none but some was
    // wanted, and no text when neither holds.
    if (isProtected(m_ShelfInfo.m_CDInfo))
        text = tr("\n\nThe password and the expiration of the CD are as they were.");
    else if (isProtected(wanted))
        text = tr("\n\nThe CD has no password and no expiration now: anybody can open it.");
    QStringList encrypted;
    for (const auto &album : m_AlbumList) {
        if (album->encrypted)
            encrypted += album->baseName();
    }
    if (wanted.m_bEncryptAll && !encrypted.isEmpty())
        text +=
            tr("\n\nThese albums are encrypted already and stay so: %1.").arg(encrypted.join(", "));
    return text;
}

void CImplCindral::copySplashPicture()
{
    QString &picture = m_ShelfInfo.m_strSplashPicture;
    if (!m_ShelfInfo.m_bSplashScreen || picture == splashCopy())
        return;
    // Only the dot is cut off: "./System/a.bmp" becomes the program's folder and "/System/a.bmp".
    const QString source = picture.startsWith("./") ? AppFolder() + picture.sliced(1) : picture;
    const QImage image = ReadPicture(source, fittedSize(PictureSize(source), SplashSize));
    QDir().mkdir(systemFolder()); // not a new project, when this one has another name now
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    // The bitmap is complete in memory before the old copy is replaced. On failure the settings
    // keep the path of the source, and the caller goes on.
    if (OnWhite(image).save(&bytes, "BMP") && ReplaceOwnFile(splashCopy(), bytes.data()))
        picture = splashCopy();
    else
        refuse(tr("The splash picture %1 could not be copied.").arg(source));
}

void CImplCindral::ShelfStyleOption()
{
    const CIniFile ini(m_strShelfPath + ProjectFile);
    // Gives the highest place named in the albums' sections, but at least the given one: positions
    // 1, 4 and 2 give 4. An empty shelf hands 1 and 0 to the dialog.
    const auto highest = [&](const QString &key, int place) {
        for (size_t n = 1; n <= m_AlbumList.size(); ++n) {
            int found = place;
            ini.ReadInt("AlbumCD" + QString::number(n), key, found);
            place = std::max(place, found);
        }
        return place;
    };
    CShelfOption dialog(systemFolder() + "Shelf1.tmb", int(m_AlbumList.size()), m_pOwner);
    dialog.SetShelfLayerandBooksPerLayer(m_ShelfInfo.m_nLayerPerShelf, m_ShelfInfo.m_nBookPerLayer);
    dialog.SetMaxPosLayer(highest("Position", 1), highest("Layer", 0));
    if (dialog.exec() != QDialog::Accepted)
        return;
    m_ShelfInfo.m_nLayerPerShelf = dialog.layers();
    m_ShelfInfo.m_nBookPerLayer = dialog.booksPerLayer();
    SaveToShelf();
}

void CImplCindral::OpfPreview()
{
    m_previewTimer.stop();
    endPreview(); // it shows an older shelf, and the next one may get its folder
    // Cleared in case the start fails: the process id of the old viewer must not stay behind.
    m_viewer = {};
    ForgetFirstPlay(m_ShelfInfo.m_CDInfo); // left when this program ended before the viewer
    const QString viewer = PreviewProgram(cdFolder());
    const auto started = QFileInfo(viewer).isFile() ? appevents::start(viewer) : std::nullopt;
    if (!started) {
        showMessage(m_pOwner, tr("Can not launch Mac Soreth"), tr("Mac Cindral"));
        return;
    }
    m_viewer = *started;
    m_previewMessages = 0;
    int seconds = 2;
    // The first message waits until the splash picture is over: an interval of 5 gives 7 seconds,
    // 40 gives 17, and zero or less gives none. Without a copied picture it is 2 seconds.
    if (m_ShelfInfo.m_bSplashScreen && QFileInfo::exists(splashCopy())) {
        const int splash = std::min(m_ShelfInfo.m_nSplashInterval, LongestSplash);
        seconds = splash > 0 ? splash + 2 : 0;
    }
    m_previewTimer.start(seconds * 1000);
}

void CImplCindral::endPreview()
{
    // m_viewer stays set, so that the next tick of a running timer finds the process gone and
    // clears up.
    if (appevents::isRunning(m_viewer))
        workBehindBusyCursor([viewer = m_viewer] { appevents::end(viewer); });
}

void CImplCindral::showAlbumsToViewer()
{
    if (!appevents::isRunning(m_viewer)) {
        m_viewer = {}; // another program may get its process id
        ForgetFirstPlay(m_ShelfInfo.m_CDInfo); // a preview is none
        return;
    }
    appevents::Event answer;
    answer.id = appevents::Answer;
    answer.items = {*appevents::makeTextItem("true")};
    appevents::sendEvent(m_viewer, answer);
    // The first message is followed by a pause of a second, later ones by half a second. The ticks
    // go on as long as the viewer runs, since they also notice its end.
    m_previewTimer.start(++m_previewMessages == 1 ? 1000 : 500);
}

} // namespace cdbuilder
