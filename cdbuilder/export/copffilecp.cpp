/*
 * Reads an album from its package, copies it with its files to the CD and draws its small
 * pictures. OpenOpfFile comes first: it locks the source and fills m_files, and from then on files
 * are known by their place in that list. SaveOpfFile looks for missing files, copies and draws
 * into a new folder, and writes package lines with the new names. Only then does replaceAlbum
 * exchange the old album for the new one. m_names runs parallel to m_files, and m_pictures to
 * m_pages.
 */
#include "cdbuilder/export/copffilecp.h"

#include "album/albumcopier.h"
#include "album/cbooksettings.h"
#include "album/copffile.h"
#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "album/webpage.h"
#include "cdbuilder/export/albumfiles.h"
#include "cdbuilder/export/cdcopier.h"
#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cindralinfo.h"
#include "cdbuilder/format/interruptedwork.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "flp/cflppage.h"
#include "flp/flpcopying.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QBuffer>
#include <QDir>
#include <QDomDocument>
#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>
#include <QSet>
#include <QThreadPool>

#include <algorithm>
#include <atomic>

namespace cdbuilder
{

namespace
{

constexpr QSize CoverSize(155, 237);
constexpr QSize OverviewSize(72, 70);

enum class Answer { Ignore, IgnoreAll, Cancel };

// No button is the one for Esc: leaving out a picture must be chosen.
Answer IgnoreError(const QString &path, QWidget *parent)
{
    QMessageBox box(QMessageBox::Warning, CopfFileCP::tr("File does not exist"),
                    CopfFileCP::tr("File \"%1\" \ndoes not exist. Click Ignore to proceed and "
                                   "Cancel to End.\n\n\n\n")
                        .arg(path),
                    QMessageBox::NoButton, parent);
    box.setTextFormat(Qt::PlainText);
    const auto addButton = [&](const QString &text) {
        // With the reject role on Cancel alone, Qt would take that button for Esc.
        return box.addButton(text, QMessageBox::ActionRole);
    };
    QPushButton *const ignore = addButton(CopfFileCP::tr("Ignore"));
    QPushButton *const ignoreAll = addButton(CopfFileCP::tr("Ignore All"));
    QPushButton *const cancel = addButton(CopfFileCP::tr("Cancel"));
    box.setDefaultButton(ignore);
    box.exec();
    return box.clickedButton() == cancel   ? Answer::Cancel
        : box.clickedButton() == ignoreAll ? Answer::IgnoreAll
                                           : Answer::Ignore;
}

} // namespace

bool CopfFileCP::OpenOpfFile(const QString &path)
{
    // Taken before the package is read and kept in the member, so that the album stays locked
    // until SaveOpfFile has copied its files.
    m_sourceLock = std::make_unique<PackageLock>(path);
    m_error = m_sourceLock->refusal();
    if (!m_error.isEmpty())
        return false;
    QDomDocument document;
    m_error = CopfFile::ReadDocument(path, document);
    if (!m_error.isEmpty())
        return false;
    CopfFile(&m_book).ReadBook(document);
    // An album that was copied off a CD still has the seals of that one, which hold no longer.
    std::erase_if(m_book.attributes, [](const auto &attribute) {
        return attribute.first.startsWith("cindral_", Qt::CaseInsensitive);
    });
    // Reads the attributes that are left, so the old seals must be gone by now.
    m_book.ReadAttributes();
    // The editor gives all its albums the same identifier, by which the viewer would take their
    // bookmarks for those of one album.
    m_identifier = document.documentElement().attribute("unique-identifier");
    // An identifier of the album's own is kept, so that it is the same on each CD made from the
    // album.
    if (m_identifier.isEmpty() || m_identifier == CopfFile::EditorIdentifier)
        m_identifier = NewGuid();

    const QString folder = QFileInfo(path).canonicalPath(); // of the album, not of a link to it
    m_albumFolder = folder;
    m_book.RestoreFullPath(folder);
    // The files of the settings must come first and in this order: packageLines hands them back by
    // the places 0 to m_settingsFiles - 1, and paperOfCover counts from their end.
    for (const QString &reference : m_book.settings()->files())
        addFile(reference, folder);
    m_settingsFiles = int(m_files.size());
    // Many pages may lie on the same paper: the CD has room for one copy.
    QHash<QString, int> shared;
    const auto addShared = [&](const QString &reference) {
        // Pages without paper or music share an entry too, the one for the empty reference.
        if (!shared.contains(reference))
            shared.insert(reference, addFile(reference, folder));
        return shared.value(reference);
    };
    // Page files are not shared: two pages that name the same file get two entries, and so each
    // page has a place of its own.
    for (const auto &page : m_book.pages)
        m_pages.push_back({page.get(), addFile(page->getHref(), folder),
                           addShared(page->getResourceFile()), addShared(page->getMusicFile())});
    return true;
}

// Returns the place of the file in m_files. What is no file of the album still gets an entry, an
// empty one, so that places and references keep matching.
int CopfFileCP::addFile(const QString &reference, const QString &folder)
{
    const QString file = reference.isEmpty() ? "" : FindFile(MakeFullPath(reference, folder));
    // Pictures of the shelf and whole folders are no files of an album.
    const bool isNone = file.endsWith(".tmb", Qt::CaseInsensitive) || QFileInfo(file).isDir();
    m_files.append(isNone ? "" : file);
    return int(m_files.size()) - 1;
}

// Counts what the copy will have to do, for the progress window, and collects what is missing.
// Entries of m_files count each time they occur, but a picture that several pages place counts
// once. Web addresses are left out. A missing file adds to the number of files, but no bytes.
CopfFileCP::Survey CopfFileCP::survey() const
{
    Survey survey;
    QSet<QString> known; // pictures that pages place
    for (const QString &file : m_files) {
        if (file.isEmpty() || isAddress(file))
            continue;
        const QFileInfo info(file);
        ++survey.files;
        survey.bytes += info.size();
        if (!info.exists())
            survey.missing.append(file);
        if (!isPageFile(file))
            continue;
        // A page that cannot be read simply adds no pictures here.
        for (const QString &picture : FilesOfPage(file).value_or(QStringList())) {
            if (isAddress(picture) || known.contains(picture))
                continue;
            known.insert(picture);
            const QFileInfo pictureInfo(FindFile(picture));
            ++survey.files;
            survey.bytes += pictureInfo.size();
            if (!pictureInfo.isFile())
                survey.missing.append(picture);
        }
    }
    return survey;
}

// The album at path stays in place until replaceAlbum is called. Before that, everything is
// gathered in m_folder, and any result but Done throws that folder away.
int CopfFileCP::SaveOpfFile(const QString &path, CCDAlbum &options, const QByteArray &watermark,
                            QWidget *parent)
{
    m_error.clear();
    if (m_pages.empty())
        return 0;
    Survey found;
    workBehindBusyCursor([&] { found = survey(); });
    for (const QString &file : found.missing) {
        const Answer answer = IgnoreError(file, parent);
        if (answer == Answer::Cancel)
            return 0;
        // The files not asked about stay in found.missing, by which copyFiles knows that they may
        // be absent.
        if (answer == Answer::IgnoreAll)
            break;
    }

    // Locks the album on the CD; the source has its own lock in m_sourceLock. Both are held while
    // files are copied.
    const PackageLock lock(path);
    m_error = lock.refusal();
    if (!m_error.isEmpty())
        return -1;
    m_folder = MakeNewPackageFolder(path);
    frmFileOperation window(OperationCopy, found.files, found.bytes,
                            QFileInfo(path).absoluteDir().dirName(), parent);
    AlbumUpdate result = AlbumUpdate::Failed;
    // Tried before the long copying, so that a folder that cannot be made is noticed at once.
    if (!m_folder.isEmpty() && QDir().mkpath(QFileInfo(OverviewFolder(path)).path()))
        result = copyFiles(path, found, window);
    // The album's own files are not needed any more: what follows works on the gathered copies.
    m_sourceLock.reset();
    if (result == AlbumUpdate::Done) {
        QByteArrayList lines = packageLines(path);
        // Must come before the watermark is named, because it takes uniqueId from the lines.
        options.GetAlbumOption(lines);
        QHash<QString, QByteArray> files;
        // Without a picture the options get the watermark text of a fresh CCDAlbum, in place of
        // one that the album brought along.
        if (watermark.isEmpty())
            options.watermark = CCDAlbum().watermark;
        else
            files.insert(WatermarkFileName(options.uniqueId), watermark);
        CindralInfo info;
        options.SaveAlbumOption(lines);
        // Read back from the finished lines, so that the files are treated as the package will
        // say.
        GetCindralInfo(lines, info);
        // Source and target are the same folder here: the copies are already where they belong,
        // and only the new options are applied to them.
        AlbumFiles newFiles(m_folder, m_folder, {}, info, files);
        result = replaceAlbum(path, lines, newFiles, window);
    }
    workBehindBusyCursor([&] {
        if (result == AlbumUpdate::Done)
            FinishOverview(path);
        else
            DiscardNewPackageFolder(path);
    });
    // A more exact message from copyFiles is kept.
    if (result == AlbumUpdate::Failed && m_error.isEmpty())
        m_error = tr("The files of the album could not be copied. Perhaps the disk is full. The "
                     "album was not put on the CD.");
    return result == AlbumUpdate::Done ? Count() : result == AlbumUpdate::Stopped ? 0 : -1;
}

// Copies the files and draws the pages at the same time, while showProgress looks in and may stop
// both. Stopped, Failed and Done are told apart only after both have ended.
AlbumUpdate CopfFileCP::copyFiles(const QString &path, const Survey &found,
                                  frmFileOperation &window)
{
    CdCopier copier(m_folder, m_files, m_albumFolder);
    QSet<int> pages;
    for (const Page &page : m_pages)
        pages.insert(page.file);
    copier.setPages(pages);
    // Atomic because it is set from the side of the progress window while the work reads it. In
    // contrast, isDone is read only after workBehindProgress has returned.
    std::atomic<bool> isStopped = false;
    bool isDone = false;
    const auto stop = [&] {
        isStopped = true;
        copier.stop();
    };
    const auto work = [&] {
        // Gets its full size before drawing begins: each task writes to its own element, and the
        // vector must not move meanwhile.
        m_pictures.assign(m_pages.size(), {});
        QThreadPool drawing;
        for (size_t i = 0; i < m_pages.size(); ++i)
            drawing.start([this, i] { m_pictures[i] = drawPage(i); });
        const bool isCopied = copier.run() == AlbumCopier::Result::Done;
        // Looks every 50 ms whether the user has stopped. Then drawings that wait in the queue are
        // dropped, but those already begun are waited for, as they write into m_pictures.
        do {
            if (!isCopied || isStopped)
                drawing.clear();
        } while (!drawing.waitForDone(50));
        // Must come before savePictures, which names the pictures after the copied files.
        for (int i = 0; i < m_files.size(); ++i)
            m_names.append(copier.name(i));
        isDone = isCopied && !isStopped && savePictures(path);
    };
    const auto showProgress = [&] {
        const AlbumCopier::Progress done = copier.progress();
        window.setItem(done.lastFile);
        // The survey counted the pictures of pages among the files, so both kinds are added up to
        // match its totals.
        window.showOperation(done.files + done.pictures, done.bytes + done.pictureBytes);
        if (window.m_Cancelled)
            stop();
    };
    workBehindProgress(work, showProgress, stop);

    // A stop counts even when the work came to its end in the meantime.
    if (isStopped)
        return AlbumUpdate::Stopped;
    // Files that the survey already found missing are passed over, since the user agreed to go on
    // without them.
    for (const QString &file : isDone ? copier.missingFiles() : QStringList()) {
        if (!found.missing.contains(file)) { // it is there, but nobody may read it
            m_error = tr("Cannot open file %1").arg(file);
            return AlbumUpdate::Failed;
        }
    }
    return isDone ? AlbumUpdate::Done : AlbumUpdate::Failed;
}

// As they lie in the package that the album has on the CD, without seals.
QByteArrayList CopfFileCP::packageLines(const QString &path)
{
    const auto reference = [&](int file) {
        const QString &name = m_names[file];
        // A file without a name in the copy keeps its entry from m_files.
        return name.isEmpty() ? m_files[file]
                              : RelativeReference(PackageFolderName(path) + '/' + name);
    };
    QStringList settingsFiles;
    for (int i = 0; i < m_settingsFiles; ++i)
        settingsFiles.append(reference(i));
    m_book.settings()->setFiles(settingsFiles);
    // After setFiles, so that the attributes carry the new references, and before the tiling is
    // written into them.
    m_book.WriteAttributes();
    // Without a word about it the editor stretches every paper, and the viewer tiles bitmaps.
    const auto writeOutTiling = [](auto &attributes) {
        for (auto &[name, attribute] : attributes) {
            // A value such as "texture: x" becomes "tiled: no texture: x". One that begins with
            // another word stays as it is.
            if (name.endsWith("background") && attribute.value.startsWith("texture"))
                attribute.value.prepend("tiled: no ");
        }
    };
    writeOutTiling(m_book.attributes);
    for (const Page &page : m_pages) {
        writeOutTiling(page.page->attributes);
        page.page->setAttribute("href", reference(page.file));
        if (page.page->texture)
            page.page->texture->href = reference(page.texture);
        if (page.page->music)
            page.page->music->href = reference(page.music);
    }
    CopfFile file(&m_book);
    file.identifier = m_identifier;
    return TextLines(file.packageText(QFileInfo(path).absolutePath()));
}

// Looks for the paper of the first page: its own texture, then the colour of its background
// attribute, then the background of left pages from the settings. The settings are asked only if
// the page has no such attribute. What cannot be read ends as white.
QImage CopfFileCP::paperOfCover() const
{
    const Page &cover = m_pages.front();
    QString texture = m_files[cover.texture];
    QString colour;
    if (texture.isEmpty()) {
        if (const CItemAttr *background = cover.page->getAttribute("page_background")) {
            colour = GetAttributeFromString(background->value, "color");
        } else if (const CBackground *pages = m_book.settings()->leftPageBackground.get()) {
            // The place of this texture, counted from the end of the settings' files. It depends
            // on the order in which files() lists them.
            texture = m_files[m_settingsFiles - 4];
            if (pages->kindOrColour != CBackground::Texture)
                colour = '#'
                    + QString::number(pages->kindOrColour & 0xFFFFFF, 16).rightJustified(6, '0');
        }
    }
    QImage paper;
    // A texture goes before a colour.
    if (!texture.isEmpty()) {
        paper = OnWhite(ReadPicture(texture, CoverSize));
    } else if (!colour.isEmpty()) {
        paper = QImage(CoverSize, QImage::Format_RGB32);
        paper.fill(GetColorFromString(colour));
    }
    if (paper.isNull()) {
        // The plain sheet has the smaller size, and drawPage makes the cover as large as its
        // paper.
        paper = QImage(OverviewSize, QImage::Format_RGB32);
        paper.fill(Qt::white);
    }
    return paper;
}

// From the album's own page: in the copy the texts are smaller.
QImage CopfFileCP::drawPage(size_t page) const
{
    // Runs in several threads at once, so it may only read the members; copyFiles stores the
    // result.
    const QString &file = m_files[m_pages[page].file];
    if (page == 0) {
        const QImage paper = paperOfCover();
        return file.isEmpty() ? paper : CFlpPage::GetFlpImage(file, paper, paper.size());
    }
    if (file.isEmpty())
        return {};
    CFlpPage content;
    content.readFile(file);
    content.convertAllAnnotation();
    // Drawn on a transparent ground first: afterwards the alpha value tells which pixels the page
    // has touched.
    QImage drawn(OverviewSize, QImage::Format_ARGB32_Premultiplied);
    drawn.fill(Qt::transparent);
    QPainter painter(&drawn);
    content.DrawScaled(painter, drawn.rect());
    painter.end();

    // The viewer shows its paper where nothing was drawn. Soft edges, as of letters, lie on white:
    // they must not have the colour that stands for it.
    QImage picture(OverviewSize, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // The painter lives only for this statement, so it is finished before the pixels are changed
    // directly.
    QPainter(&picture).drawImage(0, 0, drawn);
    for (int y = 0; y < picture.height(); ++y) {
        const auto *const source = reinterpret_cast<const QRgb *>(drawn.constScanLine(y));
        auto *const line = reinterpret_cast<QRgb *>(picture.scanLine(y));
        for (int x = 0; x < picture.width(); ++x) {
            // Only fully transparent pixels get this colour. One with an alpha of 1 already counts
            // as drawn and keeps its mixture with white.
            if (qAlpha(source[x]) == 0)
                line[x] = OutsidePicture;
        }
    }
    return picture;
}

bool CopfFileCP::savePictures(const QString &path) const
{
    const auto save = [](const QImage &picture, const QString &path) {
        QBuffer bytes;
        bytes.open(QIODevice::WriteOnly);
        QFile file(path);
        // The picture is made in memory and written unbuffered in one go, so that a full disk
        // shows in the number of bytes written.
        return picture.save(&bytes, "BMP")
            && file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)
            && file.write(bytes.data()) == bytes.size();
    };
    // The pictures for the overview wait inside the new folder, so they vanish with it if the
    // album is not finished.
    const QString folder = m_folder + WaitingOverview + '/';
    if (!save(m_pictures.front(), m_folder + CoverPicture) || !QDir().mkpath(folder))
        return false;
    // Page 0 is the cover, which was saved above.
    for (size_t i = 1; i < m_pages.size(); ++i) {
        const QString &name = m_names[m_pages[i].file];
        // Named after the place the file will have in the finished album, not after the folder
        // where it lies now.
        const QString picture = OverviewPictureName(PackageFolderName(path) + '/' + name);
        if (!name.isEmpty() && !isWebPage(name) && !save(m_pictures[i], folder + picture))
            return false;
    }
    return true;
}

} // namespace cdbuilder
