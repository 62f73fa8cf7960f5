/*
 * Keeps the options of one album on the CD and carries them between the CD's ini file and the
 * album's package. Defaults come from the program settings, and what a package says replaces them.
 * Saving clears the old attributes from the package lines before it adds the new ones. Renaming
 * and removing act on the files themselves, in steps ordered so that a failure can be taken back;
 * a rename that was interrupted can also be finished later from a note.
 */
#include "cdbuilder/format/ccdalbum.h"

#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "cdbuilder/format/ccdinfo.h"
#include "cdbuilder/format/cindralinfo.h"
#include "cdbuilder/format/cinifile.h"
#include "cdbuilder/format/interruptedwork.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"
#include "Lib/MD5/messagedigests.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>

#include <algorithm>

namespace cdbuilder
{

namespace
{

const QString Yes = QStringLiteral("yes");

QString yesNo(bool isOn)
{
    return isOn ? Yes : QStringLiteral("no");
}

// Whether it can be an album in the folder Albums, and nowhere else.
bool isPackageName(const QString &name)
{
    // So ".opx" alone is refused, and "a/b.opx" as well. Case counts: "a.OPX" is no package name
    // here.
    return name.endsWith(".opx") && name.size() > 4 && !name.contains(u'/');
}

// What an album's package text becomes when its files lie in another folder. A reference begins
// after a quote or after "texture:".
QByteArray withFolder(const QByteArray &line, const QString &oldFolder, const QString &newFolder)
{
    // In "./Old/a.jpg" the first group is "./Old", which gets replaced, and the second is "Old",
    // which is compared. The quote before it and the slash after it stay. The lookahead keeps a
    // match from running across a later "texture:".
    static const QRegularExpression reference(
        R"re((?:"|texture: *)((?:\./)?((?:(?!texture:)[^"/\\])*))[/\\])re");
    const QByteArray replacement = RelativeReference(newFolder).toHtmlEscaped().toUtf8();
    // Thus a position in the string is also one in the line's bytes, even where these are UTF-8.
    // The cuts below rely on it.
    const QString bytes = QString::fromLatin1(line); // one character for each
    QByteArray result;
    qsizetype copied = 0;
    for (auto found = reference.globalMatch(bytes); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        // Back to the original bytes before decoding, so that escaped and plain spellings of the
        // folder compare alike.
        const QString folder = DecodeURL(DecodeLocalText(match.captured(2).toLatin1()));
        if (folder.compare(oldFolder, Qt::CaseInsensitive) != 0) // as files are found
            continue;
        result += line.sliced(copied, match.capturedStart(1) - copied) + replacement;
        copied = match.capturedEnd(1);
    }
    return result + line.sliced(copied);
}

// The overview's pictures are named after the album's folder and files.
void renameOverview(const QString &projectFolder, const QString &oldFolder,
                    const QString &newFolder)
{
    const QString overview = projectFolder + "Overview/";
    for (const QString &folder : {oldFolder, newFolder}) {
        if (QFileInfo(overview + folder).isSymLink()) // its pictures are none of the CD's
            removeFolder(overview + folder);
    }
    if (QFileInfo::exists(overview + oldFolder)) {
        // Makes room for the rename, but only while the old folder is still there: when an
        // interrupted rename is finished, the pictures already moved must survive.
        removeFolder(overview + newFolder);
        QDir().rename(overview + oldFolder, overview + newFolder);
    }
    QDir pictures(overview + newFolder);
    // Results are ignored: a picture that has its new name already, or never existed, is simply
    // passed over.
    for (const QString &file : QDir(projectFolder + "Albums/" + newFolder).entryList(QDir::Files))
        pictures.rename(OverviewPictureName(oldFolder + '/' + file),
                        OverviewPictureName(newFolder + '/' + file));
}

} // namespace

CCDAlbum::CCDAlbum()
{
    const QSettings settings = ProgramSettings();
    company = settings.value("Cindral/GeneralInformation/Company").toString();
    if (company.isEmpty())
        company = QStringLiteral("Created with Mac Lorvane 3 Pro");
    url = settings.value("Cindral/GeneralInformation/Url").toString();
    const OwnerIdentity owner = ReadOwnerIdentity();
    info1 = owner.company;
    info2 = owner.name;
    info3 = owner.identity;
}

QString CCDAlbum::key() const
{
    // Follows info3: when GetAlbumOption reads another one from a package, the key changes with
    // it.
    return QString::fromLatin1(DoubledMd5(info3));
}

void CCDAlbum::GetCDAlbum(const CIniFile &ini, const QString &section)
{
    // An album called "CD_ID" has got a seal on its lines.
    const auto read = [&](const QString &key) {
        QString text;
        ini.ReadString(section, key, text);
        return RemoveKey(text);
    };
    cover = read("Cover");
    binder = read("Binder");
    page = read("Page");
    prtScreen = read("PrtScreen").toInt();
    name = read("name");
    const QString bytes = read("Size");
    // Without an entry the size is -1, which tells an unknown size from an album of 0 bytes.
    size = bytes.isEmpty() ? -1 : bytes.toLongLong();
}

void CCDAlbum::SaveCDAlbum(CIniFile &ini, int index) const
{
    // The index counts from 0, the sections from 1, as ReadAlbumList expects: index 0 is written
    // to "AlbumCD1".
    const QString section = "AlbumCD" + QString::number(index + 1);
    if (!cover.isEmpty())
        ini.WriteString(section, "Cover", cover);
    ini.WriteString(section, "Binder", binder);
    if (!page.isEmpty())
        ini.WriteString(section, "Page", page);
    ini.WriteInt(section, "PrtScreen", prtScreen);
    ini.WriteString(section, "name", name);
    ini.WriteString(section, "Size", QString::number(size));
}

// False when the package cannot be read; the options then stay as they were.
bool CCDAlbum::GetAlbumOption(const QString &path)
{
    const auto lines = ReadPackageLines(path);
    if (lines)
        GetAlbumOption(*lines);
    return lines.has_value();
}

void CCDAlbum::GetAlbumOption(const QByteArrayList &lines)
{
    CindralInfo info;
    GetCindralInfo(lines, info);
    const auto readText = [&](const QString &key, QString &value) {
        // Null means that the attribute is absent. One that is there but empty does replace the
        // value.
        if (const QString text = info.find(key); !text.isNull())
            value = text;
    };
    const auto readSwitch = [&](const QString &key, bool &value) {
        if (const QString text = info.find(key); !text.isNull())
            value = text == Yes;
    };
    readSwitch("cindral_allow_autoflip", allowAutoFlip);
    readSwitch("cindral_allow_print", allowPrint);
    readSwitch("cindral_allow_frame", allowFrame);
    readSwitch("cindral_encrypted", encrypted);
    readSwitch("cindral_converted", converted);
    readText("cindral_watermark", watermark);
    readText("cindral_company", company);
    readText("cindral_url", url);
    readText("cindral_ver", version);
    readText("cindral_info1", info1);
    readText("cindral_info2", info2);
    readText("cindral_info3", info3);
    readText("unique-identifier", uniqueId);
    if (watermark.isEmpty())
        watermark = yesNo(false);

    CindralInfo flipping;
    GetAutoFlipInfo(lines, flipping);
    if (const QString text = flipping.find("autoflip"); !text.isNull())
        autoFlip = text == Yes;
    if (const QString text = flipping.find("direction"); !text.isNull())
        direction = text;
    if (const QString text = flipping.find("atend"); !text.isNull())
        atEnd = text;
    // Milliseconds become whole seconds: "4500ms" gives 4. Text that is no number gives 0, which
    // SaveAlbumOption replaces.
    if (QString text = flipping.find("interval"); !text.isNull())
        interval = (text.endsWith("ms") ? text.chopped(2) : text).toInt() / 1000;
    // Unlike the options around it, this one is always overwritten.
    openBook = GetStartOpen(lines);
    if (const QString side = GetFirstPagePos(lines); !side.isNull())
        firstPageSide = side;
}

bool CCDAlbum::SaveAlbumOption(QByteArrayList &lines)
{
    QString flipping = yesNo(autoFlip);
    // Direction, end and interval are written only while flipping is on; otherwise the value is a
    // bare "no".
    if (autoFlip) {
        if (interval <= 0)
            interval = 4;
        if (!direction.isEmpty())
            flipping += " direction: " + direction;
        if (!atEnd.isEmpty())
            flipping += " atend: " + atEnd;
        // Widened before the multiplication, so that a large interval does not overflow. An
        // interval of 4 ends as "interval: 4000ms".
        flipping += " interval: " + QString::number(qint64(interval) * 1000) + "ms";
    }
    CindralInfo info;
    info["autoflip"] = flipping;
    info["openbook"] = yesNo(openBook);
    info["cindral_allow_autoflip"] = yesNo(allowAutoFlip);
    info["cindral_allow_print"] = yesNo(allowPrint);
    info["cindral_allow_frame"] = yesNo(allowFrame);
    info["cindral_encrypted"] = yesNo(encrypted);
    info["cindral_watermark"] = watermark;
    info["cindral_converted"] = yesNo(converted);
    info["cindral_company"] = SealableText(company);
    info["cindral_url"] = SealableText(url);
    info["cindral_ver"] = version;
    info["cindral_info1"] = info1;
    info["cindral_info2"] = info2;
    info["cindral_info3"] = info3;
    // Old entries go first, or the lines could hold an attribute twice.
    RemoveCindralInfo(lines);
    SetFirstPagePos(lines, firstPageSide);
    return AddOpxAttribute(lines, info);
}

bool CCDAlbum::Rename(const QString &projectFolder, const QString &newName)
{
    const QDir albums(projectFolder + "Albums");
    const QString newPackage = newName + ".opx";
    const QStringList taken =
        albums.entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot);
    // Compared without regard to case, as disks may do. The album's own package is in the list
    // too, so a change of case alone is refused.
    if (taken.contains(newPackage, Qt::CaseInsensitive)
        || taken.contains(PackageFolderName(newPackage), Qt::CaseInsensitive))
        return false;
    const QString note = albums.filePath(RenamingNote);
    // The note is written before anything moves. If the program ends halfway, FinishRename learns
    // the old and the new name from it. Only a failure removes it here; after success it stays.
    const bool isDone = ReplaceOwnFile(note, (name + '\n' + newPackage).toUtf8())
        && moveTo(projectFolder, newPackage);
    if (!isDone)
        QFile::remove(note);
    return isDone;
}

bool CCDAlbum::FinishRename(const QString &projectFolder)
{
    const QStringList names =
        ReadLocalText(projectFolder + "Albums/" + RenamingNote).value_or("").split('\n');
    // The note counts only if its first line is this album's present name. An empty or missing one
    // has no second line and gives false.
    return names.size() == 2 && names[0] == name && moveTo(projectFolder, names[1]);
}

// Leaves out what was done before the program was stopped.
bool CCDAlbum::moveTo(const QString &projectFolder, const QString &newPackage)
{
    const QString albums = projectFolder + "Albums/";
    const QString oldFolder = PackageFolderName(name);
    const QString newFolder = PackageFolderName(newPackage);
    if (!isPackageName(newPackage))
        return false;
    const PackageLock lock(albums + name);
    if (!lock.refusal().isEmpty())
        return false;
    // The folder moves first. In a second run it has its new name already, and this step is
    // skipped.
    if (QFileInfo::exists(albums + oldFolder)
        && !QDir().rename(albums + oldFolder, albums + newFolder))
        return false;
    // Passed over only when the old package is gone and the new one is there: then an earlier run
    // has done this part.
    if (QFileInfo::exists(albums + name) || !QFileInfo::exists(albums + newPackage)) {
        QByteArrayList lines = ReadPackageLines(albums + name).value_or(QByteArrayList());
        for (QByteArray &line : lines)
            line = withFolder(line, oldFolder, newFolder);
        // The seal is made for the new path, so the package is sealed anew and not just renamed.
        const auto text = CKeyMaker(albums + newPackage).AddKey(lines.join("\r\n"));
        if (!text || !ReplaceOwnFile(albums + newPackage, *text) || !QFile::remove(albums + name)) {
            // Takes the steps back in reverse order, so that the old package finds its files under
            // the old folder name again.
            QFile::remove(albums + newPackage);
            QDir().rename(albums + newFolder, albums + oldFolder);
            return false;
        }
    }
    renameOverview(projectFolder, oldFolder, newFolder);
    name = newPackage;
    if (!cover.isEmpty())
        cover = newFolder + cover.sliced(std::max(cover.lastIndexOf('/'), qsizetype(0)));
    return true;
}

bool CCDAlbum::Remove(const QString &projectFolder) const
{
    // Hidden at one stroke before they are deleted: hidden files are not burned.
    const QString package = projectFolder + "Albums/" + name;
    const QString pictures = projectFolder + "Overview/" + name;
    const auto hide = [](const QString &path) {
        // What an earlier removal left behind would be in the way of the rename. An album without
        // a folder counts as hidden.
        removeFolder(RemovedFolder(path));
        return !QFileInfo::exists(AlbumFilesFolder(path))
            || QDir().rename(AlbumFilesFolder(path), RemovedFolder(path));
    };
    if (!hide(package))
        return false;
    if (!QFile::remove(package)) {
        // The package is still there, so its files must come back into sight.
        QDir().rename(RemovedFolder(package), AlbumFilesFolder(package));
        return false;
    }
    // The album is gone by now, so trouble with its pictures no longer counts as failure.
    hide(pictures);
    for (const QString &path : {pictures, package})
        removeFolder(RemovedFolder(path));
    return true;
}

std::vector<CCDAlbum> ReadAlbumList(const CIniFile &ini)
{
    int count = 0;
    ini.ReadInt("MultiAlbum", "count", count);
    std::vector<CCDAlbum> albums;
    // Each album needs at least one line in the file, so the number of lines limits a count that
    // is far too large.
    for (int n = 1; n <= std::min(count, int(ini.lines().size())); ++n) {
        CCDAlbum album;
        album.GetCDAlbum(ini, "AlbumCD" + QString::number(n));
        // Entries without a usable name are left out, so a place in the list need not match the
        // section's number.
        if (isPackageName(album.name))
            albums.push_back(std::move(album));
    }
    return albums;
}

} // namespace cdbuilder
