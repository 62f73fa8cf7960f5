/*
 * Turns a package file, a picture folder or a set of folders into the one album held in memory,
 * and writes that album back to disk. A package file is parsed and judged in a separate document
 * first, and only then does it take the place of the open package. The path of the package and a
 * hash of its content are set together, so that a later comparison shows whether the file has
 * changed since. Saves run through one private method, which settles the mode, refuses a second
 * save while one is running, and takes over the new path only after the saver has succeeded.
 */
#include "album/copffilecp.h"

#include "album/albumservices.h"
#include "album/cbooksettings.h"
#include "album/icontent.h"
#include "album/mediatypes.h"
#include "album/packagefolder.h"
#include "album/settingsnames.h"
#include "Kernel/files.h"
#include "Kernel/pagetext.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDomDocument>
#include <QFileInfo>
#include <QRegularExpression>
#include <QScopedValueRollback>

#include <algorithm>

namespace
{

QString withSeparator(const QString &folder)
{
    return folder.endsWith('/') || folder.endsWith('\\') ? folder : folder + '/';
}

QString applicationFile(const QString &name)
{
    return withSeparator(AppFolder()) + name;
}

// The cover page that the commands have written beside the package, or the user's own.
QString coverPageFile(const QString &packageFolder)
{
    const QString file = packageFolder + '/' + CoverPageFile;
    return QFileInfo::exists(file) ? file : CoverPageElsewhere(packageFolder);
}

// The picture files of a folder by name. Patterns hold their case: "x.Jpg" is none.
QStringList pictureFiles(const QString &folder, const QStringList &extensions)
{
    QStringList patterns;
    // Each extension gives two patterns, "jpg" for example "*.jpg" and "*.JPG", so callers must
    // pass it in lower case.
    for (const QString &extension : extensions)
        patterns << "*." + extension << "*." + extension.toUpper();
    return QDir(folder).entryList(patterns, QDir::Files | QDir::Readable | QDir::CaseSensitive,
                                  QDir::Name | QDir::IgnoreCase);
}

// Tells whether a file is still the one that was read or written; empty without a file.
QByteArray stateOf(const QString &path)
{
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha1);
    // The hash covers the content, not the time stamp, so a file rewritten with the same bytes
    // counts as unchanged. An empty file still has a hash and thus differs from a missing one.
    return openToRead(file) && hash.addData(&file) ? hash.result() : QByteArray();
}

// A colour as the package writes it; values that are no opaque colour stay as they are.
QString colourText(int colour)
{
    const auto rgb = QRgb(colour);
    // QRgb has red in the high byte, the package has it in the low one. Opaque 0xFF102030 becomes
    // 16 + 256 * 32 + 65536 * 48, which is written as "color:3153936".
    return "color:"
        + QString::number(qAlpha(rgb) == 0xFF ? qRed(rgb) + 256 * qGreen(rgb) + 65536 * qBlue(rgb)
                                              : colour);
}

// Other programs have packages, too, an electronic book for example. They would open as an empty
// album, and be lost with the first save.
bool isAlbum(const QDomDocument &document)
{
    static const QStringList pageTypes {PageMediaType, OverviewMediaType, TocMediaType,
                                        IndexMediaType};
    static const QStringList extensions {"flp", "bmp", "jpg", "jpeg", "png"};
    CopfBook book;
    // The document is read into a book of its own, so the open album is not touched by the test.
    CopfFile(&book).ReadBook(document);
    CBook newAlbum;
    // The attribute names that a fresh album writes serve as the list of known settings, so a
    // setting added there is recognised here without further work.
    newAlbum.WriteAttributes();
    const auto isSetting = [&](const auto &attribute) {
        return newAlbum.attributes.contains(attribute.first);
    };
    const auto isAlbumPage = [&](const auto &page) {
        return pageTypes.contains(page->getMediaType())
            || extensions.contains(QFileInfo(page->getHref()).suffix().toLower());
    };
    // One known setting or one page of a fitting type is enough. An album without pages is
    // therefore still accepted by its settings.
    return std::any_of(book.attributes.begin(), book.attributes.end(), isSetting)
        || std::any_of(book.pages.begin(), book.pages.end(), isAlbumPage);
}

// Whether a file is the page that a picture beside it became when it was edited. The album may list
// the picture still: the program has then ended before the album was saved.
bool isPageOfPicture(const QString &pageFile, const QString &picture)
{
    // Only "a.flp" beside "a.jpg" can match: same folder, same base name in the same case, and the
    // picture must not be a page file itself. The page must also mention the picture, since equal
    // names alone may be chance.
    const QFileInfo page(pageFile);
    const QFileInfo shown(picture);
    if (page.suffix().toLower() != "flp" || shown.suffix().toLower() == "flp"
        || page.path() != shown.path() || page.completeBaseName() != shown.completeBaseName())
        return false;
    const std::optional<QString> text = ReadPageText(pageFile);
    // The quotation marks belong to the search, so that "a.jpg" is not found inside "aa.jpg".
    return text
        && text->contains('"' + RelativeReference(shown.fileName()) + '"', Qt::CaseInsensitive);
}

} // namespace

CopfFileCP::CopfFileCP(CBookSettings *document)
    : m_document(document)
{
}

CopfFileCP::~CopfFileCP() = default;

int CopfFileCP::Count() const
{
    return m_package ? m_package->book.pageCount() : 0;
}

IOpfPage *CopfFileCP::GetItem(int index) const
{
    // Without a package Count() is 0, so the range test also keeps m_package from being used while
    // it is null.
    return index >= 0 && index < Count() ? m_package->book.pages[index].get() : nullptr;
}

void CopfFileCP::setRootContent(IContent *root)
{
    m_root = root;
    m_keptPages.rememberOrder(root);
}

void CopfFileCP::keepItem(int index, IContent *followed)
{
    if (index >= 0 && index < Count())
        m_keptPages.keep(m_package->book.pages[index].get(), m_basePath, followed);
}

QStringList CopfFileCP::filesMoved(const MovedFiles &files)
{
    // This must be asked before FollowMoves, which rewrites the package and so changes its hash.
    const bool isChanged = isChangedByOthers();
    QStringList unwritten;
    if (!CopfFile::FollowMoves(m_packagePath, files)) {
        // The new paths are then only in memory. The modified flag keeps the album marked as
        // unsaved until a save brings them to disk.
        unwritten.append(m_packagePath);
        m_package->SetModified(true);
    }
    // The program's own rewrite must not look like a foreign one. If the file had already been
    // changed by others, the old state stays, so that isChangedByOthers() goes on reporting it.
    if (!isChanged)
        m_packageState = stateOf(m_packagePath);

    for (CBackground *background :
         {m_document->leftPageBackground.get(), m_document->bookBackground.get(),
          m_document->centerfoldPageBackground.get(), m_document->rightPageBackground.get()}) {
        if (const MovedFile *moved = background ? files.find(background->texture) : nullptr)
            background->texture = moved->to;
    }
    QStringList pageFiles;
    // A lambda cannot call itself by name, so it is handed to itself as the first argument. One
    // walk through the whole tree both updates the resource files and collects the page files that
    // have to follow the moves.
    const auto follow = [&](const auto &self, IContent *parent) -> void {
        for (int i = 0; i < parent->getContentCount(); ++i) {
            IContent *content = parent->getContent(i);
            if (const MovedFile *moved = files.find(content->getResourceFile()))
                content->setResourceFile(moved->to);
            if (const QString url = contentUrl(content); url.endsWith(".flp", Qt::CaseInsensitive))
                pageFiles.append(url);
            self(self, content);
        }
    };
    if (m_root)
        follow(follow, m_root);
    for (const MovedFile &moved : files) { // a page that has left the album still shows others
        if (moved.to.endsWith(".flp", Qt::CaseInsensitive) && !pageFiles.contains(moved.to))
            pageFiles.append(moved.to);
    }
    // The service is optional. The files that it returns join the package in the list of those
    // that could not be written.
    if (albumServices().followMoves)
        unwritten += albumServices().followMoves(pageFiles, files);
    return unwritten;
}

bool CopfFileCP::isChangedByOthers() const
{
    // A new album that has no file yet has an empty state on both sides and counts as unchanged.
    // Once a file appears there or a known one vanishes, the two differ.
    return stateOf(m_packagePath) != m_packageState;
}

bool CopfFileCP::isOpenAlbum(const QString &path) const
{
    if (path == m_packagePath)
        return true;
    const QFileInfo file(path);
    const QFileInfo album(m_packagePath);
    // It may have been opened through a link. A link to it is something else: that can be replaced.
    if (file.exists() && !file.isSymLink() && file.canonicalFilePath() == album.canonicalFilePath())
        return true;
    // This catches spellings such as "A.opf" for "a.opf". The name alone does not decide, because
    // a disk that tells case apart can hold both as different albums; the package or its folder of
    // files must be the same as well.
    return file.fileName().compare(album.fileName(), Qt::CaseInsensitive) == 0
        && isSameFile(file.path(), album.path())
        && (isSameFile(path, m_packagePath)
            || isSameFile(AlbumFilesFolder(path), AlbumFilesFolder(m_packagePath)));
}

void CopfFileCP::setPackagePath(const QString &path)
{
    m_packagePath = path;
    // The hash is taken from the disk at this moment, so a save must have finished writing before
    // this is called.
    m_packageState = stateOf(path);
}

void CopfFileCP::replacePackage()
{
    m_keptPages.clear();
    // The old package is destroyed before the new one is built. Assigning the new one directly
    // would let both exist for a moment with the same document.
    m_package.reset();
    m_package = std::make_unique<COpfFile>(m_document);
}

CopfPage *CopfFileCP::addPage(const QString &href, const QString &mediaType)
{
    CopfPage *page = m_package->book.newOpfPage(-1);
    page->setAttribute("href", href);
    page->setAttribute("media-type", mediaType);
    return page;
}

void CopfFileCP::addCover(const QString &href, bool front, const QString &resourceId)
{
    CopfPage *page = addPage(href, PageMediaType);
    // The program's own picture is the fallback. If the service supplies covers, its picture
    // replaces this one, even when it is empty.
    QString picture = applicationFile(front ? s_asFrontCover : s_asBackCover);
    if (albumServices().defaultCovers) {
        if (const std::optional<DefaultCovers> covers = albumServices().defaultCovers()) {
            const DefaultCovers::Cover &cover = front ? covers->front : covers->back;
            picture = cover.picture;
            page->setAttribute("page_background", colourText(cover.colour));
        }
    }
    if (!picture.isEmpty()) {
        page->texture = m_package->book.setResource(resourceId, picture, "");
        // This overwrites the colour set above, so the colour remains only for a cover without a
        // picture.
        page->setAttribute("page_background", "texture:" + resourceId);
    }
}

void CopfFileCP::CreateOpfFile(const QString &path)
{
    replacePackage();
    setPackagePath(path);
    const QString folder = QFileInfo(path).path() + '/' + PackageFolderName(path);
    addCover(coverPageFile(folder), true, "resource0_0_0");
    addPage("", OverviewMediaType);
    addPage("", TocMediaType);
    addPage("", IndexMediaType);
    addCover("", false, "resource4_0_0");
    RestoreFullPath();
}

bool CopfFileCP::CanOpen(const QString &path)
{
    const QFileInfo file(path);
    if (file.isDir()) {
        const QString package = withSeparator(path) + FolderPackage;
        // A folder without a package can be opened, because OpenFolder then builds the album from
        // its pictures.
        return !QFileInfo::exists(package) || CanOpen(package);
    }
    QDomDocument document;
    return read(path, document);
}

bool CopfFileCP::read(const QString &path, QDomDocument &document)
{
    m_error.clear();
    FinishInterruptedSave(path); // it may bring the package
    if (!QFileInfo::exists(path))
        return false;
    m_error = CopfFile::ReadDocument(path, document);
    // Well-formed XML is not enough. On failure the document may already be filled, so callers may
    // use it only when the result is true.
    if (m_error.isEmpty() && !isAlbum(document))
        m_error = CopfFile::tr("Parsing error for file %1").arg(path);
    return m_error.isEmpty();
}

bool CopfFileCP::OpenOpfFile(const QString &path)
{
    QDomDocument document;
    // Everything that can fail happens here, before the first member of the open album changes.
    if (m_saving || !read(path, document))
        return false;
    setPackagePath(path);
    m_basePath = withSeparator(QFileInfo(path).absolutePath());
    // ReadBook fills the new book, so the replacement comes first. The full paths come last, as
    // they need both the references that were read and the base path set above.
    replacePackage();
    m_package->file.ReadBook(document);
    m_package->book.ReadAttributes();
    RestoreFullPath();
    return true;
}

bool CopfFileCP::OpenFolder(const QString &folder)
{
    const QString base = withSeparator(folder);
    if (QFileInfo::exists(base + FolderPackage)) {
        if (!OpenOpfFile(base + FolderPackage))
            return false;
        CheckFileListInOpenFolder(folder);
        return true;
    }
    // With a package in the folder, OpenOpfFile makes this test; this path has to make it itself.
    if (m_saving)
        return false;
    m_basePath = base;
    setPackagePath(base + FolderPackage);
    replacePackage();
    const QStringList files = folderAlbumFiles(folder);
    addCover(coverPageFile(base + PackageFolderName(FolderPackage)), true, "resource0_0_0");
    addPage("", OverviewMediaType);
    addPage("", TocMediaType);
    for (const QString &file : files)
        addPage(RelativeReference(file), PageMediaType);
    addPage("", IndexMediaType);
    // With 10 files the id is "resource13_0_0". The number is at least 3, so it cannot collide
    // with the front cover's id.
    addCover("", false, "resource" + QString::number(files.size() + 3) + "_0_0");
    RestoreFullPath();
    return true;
}

QStringList CopfFileCP::folderAlbumFiles(const QString &folder)
{
    QStringList files = pictureFiles(folder, {"bmp", "jpg", "png", "flp"});
    const QString base = withSeparator(folder);
    // With "a.jpg" and an "a.flp" that refers to it, only "a.flp" remains. Page files themselves
    // are never removed here.
    files.removeIf([&](const QString &file) { // an edited picture is in the album as its page
        return isPageOfPicture(base + QFileInfo(file).completeBaseName() + ".flp", base + file);
    });
    return files;
}

void CopfFileCP::CheckFileListInOpenFolder(const QString &folder)
{
    const auto list =
        ReadLocalText(folder + '/' + PackageFolderName(FolderPackage) + "/fileList.lst");
    if (!list) // without it nobody knows which pictures are new
        return;
    static const QRegularExpression lineEnd("\r\n|\r|\n");
    const QStringList lines = list->split(lineEnd, Qt::SkipEmptyParts);
    // A name from the list counts as known even if no page shows it, so a picture that was taken
    // out of the album does not come back at the next opening.
    QSet<QString> known(lines.begin(), lines.end());
    auto &pages = m_package->book.pages;
    const QString base = QDir::cleanPath(QDir(folder).absolutePath()) + '/';
    const auto fileOf = [this](const CopfPage &page) {
        return QDir::cleanPath(FindFile(MakeFullPath(page.getHref(), m_basePath)));
    };
    QHash<QString, QString> shown; // by lower case: the disk may take "a.jpg" for "A.jpg"
    for (const auto &page : pages) {
        const QString file = fileOf(*page);
        // The base ends with a slash, so files in "/x/ab" are not taken for files in "/x/a". Pages
        // from elsewhere have no name in this folder to compare.
        if (!file.startsWith(base))
            continue;
        known.insert(file.sliced(base.size()));
        shown.insert(file.sliced(base.size()).toLower(), file);
    }

    // Behind the last page of the album; the very last one is the back cover.
    const auto last =
        std::find_if(pages.rbegin() + std::min<int>(Count(), 1), pages.rend(),
                     [](const auto &page) { return page->getMediaType() == PageMediaType; });
    // In cover, overview, contents, p1, p2, index, back cover, the search skips the back cover and
    // finds p2. The distance from rend() is 5, so new pages go in before the index. The minimum
    // above keeps the search within an empty album.
    int place = last == pages.rend() ? std::max(Count() - 1, 0) : int(pages.rend() - last);
    for (const QString &file : folderAlbumFiles(folder)) {
        // If the album lists "A.jpg" and the folder has "a.jpg", the known names miss it. The
        // lookup in lower case finds the candidate, and isSameFile decides whether it is one file
        // or two.
        if (known.contains(file) || isSameFile(shown.value(file.toLower()), base + file))
            continue;
        m_package->SetModified(true);
        // If a page still shows "a.jpg" and "a.flp" was made from it, that page is pointed to
        // "a.flp" and keeps its place. Otherwise place moves on with each insertion, so new pages
        // stay in the order of the folder.
        const auto edited = std::find_if(pages.begin(), pages.end(), [&](const auto &page) {
            return isPageOfPicture(base + file, fileOf(*page));
        });
        CopfPage *page =
            edited == pages.end() ? m_package->book.newOpfPage(place++) : edited->get();
        page->setAttribute("href", RelativeReference(file));
        page->setAttribute("media-type", PageMediaType);
    }
}

bool CopfFileCP::OpenCombinedFolder(const QStringList &folders)
{
    replacePackage();
    // The album comes from several folders and has no package file of its own.
    setPackagePath({});
    // Unlike addCover, this does not ask the service for default covers; the program's own
    // pictures are used.
    const auto addSystemCover = [this](const QString &href, const QString &picture,
                                       const QString &resourceId) {
        CopfPage *page = addPage(href, PageMediaType);
        page->texture = m_package->book.setResource(resourceId, applicationFile(picture), "");
        page->setAttribute("page_background", "texture:" + resourceId);
    };
    addSystemCover(QDir::homePath() + "/tmp/" + CoverPageFile, s_asFrontCover, "resource0_0_0");
    addPage("", OverviewMediaType);
    addPage("", TocMediaType);
    for (const QString &folder : folders) {
        for (const QString &file : pictureFiles(folder, {"bmp", "jpg", "jpeg", "flp"}))
            addPage(withSeparator(folder) + file, PageMediaType);
    }
    addPage("", IndexMediaType);
    addSystemCover("", s_asBackCover, "resource3_0_0");
    return true;
}

void CopfFileCP::RestoreFullPath()
{
    m_package->book.RestoreFullPath(m_basePath);
}

bool CopfFileCP::Save(const QString &path)
{
    return save(path, AlbumSaver::Mode::InPlace, true);
}

bool CopfFileCP::SaveOpfFile(const QString &path, bool complete, bool adopt)
{
    if (!save(path, complete ? AlbumSaver::Mode::Complete : AlbumSaver::Mode::LinksOnly, adopt))
        return false;
    // A copy that is only handed on leaves the flag alone, since the open album's own file still
    // lacks the changes.
    if (adopt)
        m_package->SetModified(false);
    return true;
}

bool CopfFileCP::save(const QString &path, AlbumSaver::Mode mode, bool adopt)
{
    m_error.clear();
    // A path such as "x/.opf" has no base name and is refused. These cases return false with an
    // empty error.
    if (!m_package || m_saving || QFileInfo(path).completeBaseName().isEmpty())
        return false;
    // The call repeats itself once at most, because the in-place mode does not enter this branch.
    // The known path is used instead of the spelling that was passed in.
    if (mode == AlbumSaver::Mode::Complete && isOpenAlbum(path)) // its folder is never replaced
        return save(m_packagePath, AlbumSaver::Mode::InPlace, adopt);
    const QString folder = AlbumFilesFolder(path); // the open album's may be a link to it
    // A different package name can still lead to the open album's folder of files. A complete save
    // would replace that folder while the album still needs the files in it, so it is refused. A
    // link is exempt, as it can be replaced without its target.
    if (mode == AlbumSaver::Mode::Complete && !QFileInfo(folder).isSymLink()
        && isSameFile(folder, AlbumFilesFolder(m_packagePath))) {
        m_error = CopfFile::tr("Cannot write file %1").arg(path);
        return false;
    }
    // The flag returns to its old value on every way out, including the failures below.
    const QScopedValueRollback saving(m_saving, true);
    AlbumSaver saver(&m_package->book, m_root, m_keptPages, m_basePath);
    // This has to be settled before setPackagePath, after which the path would always be that of
    // the open album.
    const bool isOtherName = adopt && mode != AlbumSaver::Mode::InPlace && !isOpenAlbum(path);
    const bool isSaved = saver.save(path, mode, isOtherName);
    // The message is fetched before the result is tested, because a successful save can have one
    // too.
    m_error = saver.error();
    if (!isSaved)
        return false;
    if (!adopt)
        return true;
    saver.adopt();
    m_document->albumSaved();
    // This also takes the hash of the file just written, so the program's own save is not reported
    // as a change by others.
    setPackagePath(path);
    m_basePath = withSeparator(QFileInfo(path).absolutePath());
    if (mode != AlbumSaver::Mode::LinksOnly)
        RestoreFullPath();
    // The album's files may now lie elsewhere, so the content drops its pages and the document is
    // told. An in-place save skips this.
    if (mode == AlbumSaver::Mode::Complete || isOtherName) {
        if (m_root)
            m_root->FlushPages();
        m_document->contentFilesChanged();
    }
    return true;
}
