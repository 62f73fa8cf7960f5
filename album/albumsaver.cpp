/*
 * Saves an open album, either with references to its files where they are or with copies of them
 * in the package folder. The constructor flattens the tree of contents and the kept pages into one
 * list, whose pages hold places in m_files instead of paths. save() locks the package, copies what
 * the mode asks for, builds a second package in memory from that list and writes it. The open
 * album keeps its own data until adopt() moves the saved package and the new paths into it, which
 * makes sense only after a successful save().
 */
#include "album/albumsaver.h"

#include "album/albumservices.h"
#include "album/cbook.h"
#include "album/cbooksettings.h"
#include "album/copffile.h"
#include "album/icontent.h"
#include "album/mediatypes.h"
#include "album/packagefolder.h"
#include "album/replacedalbum.h"
#include "Kernel/files.h"

#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QRegularExpression>
#include <QThread>
#include <QTimer>

#include <algorithm>

namespace
{

// The parent itself is not put into the set, only what lies below it at any depth.
void collectContents(IContent *parent, QSet<IContent *> &contents)
{
    for (int i = 0; i < parent->getContentCount(); ++i) {
        contents.insert(parent->getContent(i));
        collectContents(parent->getContent(i), contents);
    }
}

// A folder's absolute path with "/" at its end.
QString folderOf(const QString &path)
{
    const QString folder = QDir::cleanPath(QFileInfo(path).absolutePath());
    return folder.endsWith('/') ? folder : folder + '/';
}

// For page files of pictures that stay where they are. The folder may hold files already.
class PageFileCopier final : public AlbumCopier
{
public:
    // Without an album folder nothing that is merely linked can come along.
    PageFileCopier(const QString &folder, const QStringList &files)
        : AlbumCopier(folder, files, {})
        , m_folder(folder)
    {
    }

private:
    QString newName(const QString &source, Use use) override
    {
        // The inherited method marks each name it gives as taken, so asking again yields the next
        // number: when a.flp lies in the folder, a1.flp follows. A link that leads nowhere does
        // not count as existing, hence the second test.
        QString name;
        do
            name = AlbumCopier::newName(source, use);
        while (QFileInfo::exists(m_folder + name) || QFileInfo(m_folder + name).isSymLink());
        return name;
    }
    // Only what no page can refer to by its full path, which would end there, comes along.
    std::optional<PageFiles> filesOfPage(const QString &page) override
    {
        // filter() keeps the paths that contain one of these characters. A picture left out here
        // gets no new name, and the copier then hands its path on unchanged.
        static const QRegularExpression unstorable("[\">\r\n]");
        std::optional<PageFiles> files = AlbumCopier::filesOfPage(page);
        if (files) {
            files->files = files->files.filter(unstorable);
            files->masks = files->masks.filter(unstorable);
            files->links.clear();
        }
        return files;
    }
    bool copyPageFile(const QString &source, const QString &target, const NewReference &newName,
                      const NewReference &newLink) override
    {
        // Links are not copied along, so newLink has no name for most of them. Those whose file
        // exists get its full path, because a relative one would no longer fit from the new
        // folder.
        return AlbumCopier::copyPageFile(source, target, newName, [&newLink](const QString &file) {
            const QString copy = newLink(file);
            return copy.isEmpty() && QFileInfo::exists(FindFile(file)) ? FindFile(file) : copy;
        });
    }

    const QString m_folder;
};

// Lists of files have empty entries to keep their places, and these are not to be counted.
int countOf(const QStringList &files)
{
    return int(std::count_if(files.begin(), files.end(),
                             [](const QString &file) { return !file.isEmpty(); }));
}

qint64 sizeOf(const QStringList &files)
{
    qint64 size = 0;
    for (const QString &file : files)
        size += file.isEmpty() ? 0 : QFileInfo(file).size();
    return size;
}

} // namespace

AlbumSaver::AlbumSaver(CBook *book, IContent *root, const KeptPages &keptPages,
                       const QString &basePath)
    : m_book(book)
    , m_basePath(basePath)
{
    // The settings' files take the first places, so every index below m_settingsFiles is one of
    // theirs. With 3 of them, the first page has its file at 3, its texture at 4 and its music at
    // 5.
    m_files = book->settings()->files();
    m_settingsFiles = m_files.size();

    if (!root)
        return;
    QSet<IContent *> contents;
    collectContents(root, contents);
    const auto keptPlaces = keptPages.places(contents);
    // Kept pages without a content before them are filed under null and open the list.
    addKeptPages(keptPlaces.value(nullptr));
    addContents(root, keptPlaces, false);
}

AlbumSaver::~AlbumSaver() = default;

int AlbumSaver::addFile(const QString &path)
{
    // Empty paths and duplicates get a place too: callers rely on the index, and an empty entry
    // means that the page has no such file.
    m_files.append(path);
    return m_files.size() - 1;
}

// Covers and generated pages have other defaults than the album's pages. Only what differs from
// them is written, and "no" for what the index does not list.
AttributeMap AlbumSaver::attributesOf(const IContent *content, bool isAlbumPage) const
{
    AttributeMap attributes;
    const QMap<QString, QString> others = content->otherAttributes();
    // The other attributes go in first, so that those known here replace them, or erase them when
    // the default holds.
    for (auto other = others.begin(); other != others.end(); ++other)
        attributes[other.key()].value = other.value();
    const auto set = [&](const char *name, const QString &value) {
        if (value.isEmpty())
            attributes.erase(name);
        else
            attributes[name].value = value;
    };
    const int side = content->getPreferredSide();
    set("media-type", content->GetSupportedMime());
    set("pageside", side < 0 ? "left" : side > 0 ? "right" : "");
    set("page_background", content->getPageBackground());
    set("index", !content->getIndex() ? "no" : isAlbumPage ? "" : "yes");
    set("music", content->getMusic());
    // The album's centerfold setting does not apply to a cover. When it is on, an ordinary page
    // without a centerfold gets "no", but a cover gets no attribute.
    const bool isCover = !isAlbumPage && content->GetSupportedMime() == PageMediaType;
    const bool isCenterfoldByDefault = m_book->settings()->centerfold && !isCover;
    set("centerfold", content->getCenterfold() ? "yes" : isCenterfoldByDefault ? "no" : "");
    return attributes;
}

void AlbumSaver::addContents(IContent *parent,
                             const QHash<IContent *, QList<KeptPage *>> &keptPages,
                             bool isAlbumPage)
{
    for (int i = 0; i < parent->getContentCount(); ++i) {
        IContent *content = parent->getContent(i);
        const QString texture = content->getResourceFile();
        // Braces are evaluated from left to right, which puts file, texture and music next to each
        // other in m_files. The texture is made a full path here, since the saved package may lie
        // in another folder than m_basePath.
        m_pages.push_back({referenceTo(content), nullptr, attributesOf(content, isAlbumPage),
                           addFile(contentUrl(content)),
                           addFile(texture.isEmpty() ? texture : MakeFullPath(texture, m_basePath)),
                           addFile(content->getMusic())});
        // Kept pages follow the content they are filed under, before its own children. What lies
        // below the top level counts as a page of the album.
        addKeptPages(keptPages.value(content));
        addContents(content, keptPages, true);
    }
}

void AlbumSaver::addKeptPages(const QList<KeptPage *> &pages)
{
    for (KeptPage *kept : pages) {
        // Only the pointer is stored, and adopt() writes through it, so a kept page must live as
        // long as the saver uses it.
        m_pages.push_back({nullptr, kept, kept->attributes, addFile(kept->file),
                           addFile(kept->texture), addFile(kept->music)});
    }
}

bool AlbumSaver::save(const QString &path, Mode mode, bool isOtherName)
{
    m_path = path;
    m_mode = mode;
    // Held until save() returns, so that the checks, the copying and the writing all happen under
    // one lock. When it is refused, nothing has been touched yet.
    const PackageLock lock(path);
    m_error = lock.refusal();
    if (m_error.isEmpty() && isOtherName && holdsLostFiles())
        m_error =
            tr("The album %1 has files that the open one misses. Perhaps it is the same album, "
               "and its folder has got another name. Please choose another name for this one.")
                .arg(path);
    if (!m_error.isEmpty())
        return false;
    DiscardNewPackageFolder(path);
    if (mode != Mode::Complete)
        return linkAlbum(isOtherName);
    if (replaceAlbum())
        return true;
    // This also removes the files copied so far, so copyFiles() can simply return when it fails.
    DiscardNewPackageFolder(path);
    return false;
}

// Then it may be the open album itself, whose folder was renamed, or its only copy.
bool AlbumSaver::holdsLostFiles() const
{
    // One missing file is not enough: its whole folder must be gone, while the target's package
    // folder has a file of that name. An example is a page in /a/old/p.flp when /a/old no longer
    // exists and p.flp lies in the folder of the album to be replaced.
    return std::any_of(m_pages.begin(), m_pages.end(), [this](const Page &page) {
        const QFileInfo file(m_files[page.file]);
        return file.isAbsolute() && !file.fileName().isEmpty() && !QFileInfo(file.path()).exists()
            && QFileInfo(filesFolder() + file.fileName()).isFile();
    });
}

bool AlbumSaver::linkAlbum(bool isOtherName)
{
    ReplacedAlbum replaced(m_path);
    // Copying comes before the old album is moved, so a failure here leaves that album where it
    // was.
    if (isOtherName && !copyPageFiles())
        return false;
    // Under its own name the album has nothing to move away; the package file is just written
    // anew.
    bool isSaved = !isOtherName || replaced.moveToTrash(false);
    if (isSaved) {
        buildPackage(m_mode == Mode::InPlace);
        CopfFile file(&m_package);
        isSaved = file.SaveToOpf(m_path);
        m_error = file.error();
    } else {
        m_error = replaced.refusal();
    }
    // The old album is given up only once the new package is written. Otherwise the copied page
    // files are taken out one by one, since their folder may hold files of others.
    if (isSaved) {
        replaced.leaveInTrash();
        tellMissingFiles();
    } else if (m_copier) {
        m_copier->removeCopies();
    }
    return isSaved;
}

bool AlbumSaver::replaceAlbum()
{
    if (!copyFiles())
        return false;
    buildPackage(false);
    ReplacedAlbum replaced(m_path);
    // ReplacePackage gets this as a callback for clearing the old album out of the way. The
    // refusal is stored at once, because the caller sees only that the replacement failed.
    const auto clearPlace = [&] {
        const bool isClear = replaced.moveToTrash(true);
        if (!isClear)
            m_error = replaced.refusal();
        return isClear;
    };
    if (!ReplacePackage(m_path, CopfFile(&m_package).packageText(folderOf(m_path)),
                        LinkedPackage::Follow, clearPlace)) {
        // A reason that clearPlace has left is more exact than this general one.
        if (m_error.isEmpty())
            m_error = tr("Cannot write file %1").arg(m_path);
        return false;
    }
    replaced.leaveInTrash();
    tellMissingFiles();
    return true;
}

void AlbumSaver::tellMissingFiles()
{
    // Called only after a successful save, so a text in m_error can also be a warning next to a
    // result of true. Of 16 missing files, 15 are named and dots stand for the last.
    const QStringList missing = m_copier ? m_copier->missingFiles() : QStringList();
    if (missing.isEmpty())
        return;
    constexpr int Shown = 15;
    m_error = tr("These files could not be copied. The album still looks for them at their old "
                 "places.")
        + "\n\n" + missing.first(std::min<int>(missing.size(), Shown)).join('\n')
        + (missing.size() > Shown ? "\n..." : "");
}

QString AlbumSaver::filesFolder() const
{
    return folderOf(m_path) + PackageFolderName(m_path) + '/';
}

// Copies everything into the new package folder while a progress window, or at least no user
// input, keeps the album as it is.
bool AlbumSaver::copyFiles()
{
    const QString folder = MakeNewPackageFolder(m_path);
    if (folder.isEmpty()) {
        m_error = tr("Cannot write file %1").arg(m_path);
        return false;
    }
    m_copier = std::make_unique<AlbumCopier>(folder, m_files, m_basePath);
    // Files that lie in the album's present folder choose first, so they tend to keep their names
    // from one save to the next.
    m_copier->keepNamesIn(filesFolder());
    QSet<int> pages;
    // The copier knows its files by their places in m_files, which are the very indexes that the
    // pages hold.
    for (const Page &page : m_pages)
        pages.insert(page.file);
    m_copier->setPages(pages);
    std::unique_ptr<ISaveProgress> window;
    // Without this service there is no window, and runCopier() then shuts out user input instead.
    if (const auto &create = albumServices().createSaveProgress)
        window = create(countOf(m_files), sizeOf(m_files), QDir(folderOf(m_path)).dirName());
    if (runCopier(window.get()) != AlbumCopier::Result::Done)
        return false;

    // What could not be copied out of the old folder would go with it.
    for (const QString &file : m_copier->missingFiles()) {
        // Only a file inside the old package folder stops the save. One that is missing elsewhere,
        // or gone altogether, keeps its old reference and is named in the warning afterwards.
        const QFileInfo present(FindFile(file)); // or a link to a disk that is not there now
        if ((present.exists() || present.isSymLink())
            && isInFolder(present.path(), AlbumFilesFolder(m_path))) {
            m_error = tr("Cannot open file %1").arg(file);
            return false;
        }
    }
    return true;
}

// Into the folder that the new album may have already, under free names.
bool AlbumSaver::copyPageFiles()
{
    QStringList pageFiles;
    // Other files become empty entries instead of being dropped, so that the copier's name(i)
    // still belongs to m_files[i].
    for (const QString &file : m_files)
        pageFiles.append(file.endsWith(".flp", Qt::CaseInsensitive) ? file : QString());
    if (countOf(pageFiles) == 0)
        return true;
    if (!QDir().mkpath(filesFolder())) {
        m_error = tr("Cannot write file %1").arg(m_path);
        return false;
    }
    m_copier = std::make_unique<PageFileCopier>(filesFolder(), pageFiles);
    if (runCopier(nullptr) == AlbumCopier::Result::Done)
        return true;
    // The folder may belong to an existing album, so only what was written now is removed.
    m_copier->removeCopies();
    return false;
}

AlbumCopier::Result AlbumSaver::runCopier(ISaveProgress *window)
{
    // Runs on this thread, between the copier's files: the progress is read under its mutex, and
    // stop() sets an atomic flag.
    const auto showProgress = [&] {
        const AlbumCopier::Progress progress = m_copier->progress();
        window->setOperation(progress.files, progress.bytes, progress.lastFile);
        if (window->stopPressed())
            m_copier->stop();
    };

    // Written by the worker and read only after wait(). It stays Stopped if run() never gets to
    // return a result.
    auto result = AlbumCopier::Result::Stopped;
    const std::unique_ptr<QThread> thread(QThread::create([&] { result = m_copier->run(); }));
    QEventLoop loop;
    // The signal comes from the worker thread and is queued for this one, so the loop ends even
    // when the copying was over before exec() began.
    QObject::connect(thread.get(), &QThread::finished, &loop, &QEventLoop::quit);
    QTimer timer;
    if (window) {
        QObject::connect(&timer, &QTimer::timeout, &loop, showProgress);
        timer.start(50);
        showProgress();
    }
    thread->start();
    loop.exec(window ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    if (thread->isRunning()) // the program ends
        m_copier->stop();
    // The worker uses the copier and the local result, so neither may go before it has ended.
    thread->wait();

    // A stop leaves m_error empty, which lets the caller tell it from a failure.
    if (result == AlbumCopier::Result::CannotWrite)
        m_error = tr("The files of the album could not be copied. Perhaps the disk is full. The "
                     "album was not saved.");
    return result;
}

// How the package refers to a file.
QString AlbumSaver::reference(int file) const
{
    const QString &path = m_files[file];
    // Texts that are neither absolute nor the path of something that exists, such as a web
    // address, go into the package unchanged.
    const bool isNoFile = !path.startsWith('/') && !QFileInfo::exists(path);
    if (path.isEmpty() || isNoFile)
        return path;
    // A copy is named relative to the package, by its folder and its new name. A file without one
    // goes on to the rules for files that stay in place.
    if (const QString name = m_copier ? m_copier->name(file) : QString(); !name.isEmpty())
        return RelativeReference(PackageFolderName(m_path) + '/' + name);
    if (m_mode != Mode::InPlace)
        return path;
    // Only an album saved in place refers to files near it by relative paths. For /a/x.opf, the
    // file /a/pics/1.jpg becomes pics/1.jpg, while /b/1.jpg keeps its full path. The "/" at the
    // end of the base keeps /ab/ from passing as a part of /a.
    const QString base = folderOf(m_path);
    const QString folder = folderOf(path);
    if (!folder.startsWith(base))
        return path;
    return RelativeReference(folder.sliced(base.size()) + QFileInfo(path).fileName());
}

// Where the saved album has a file.
QString AlbumSaver::savedPath(int file) const
{
    const QString name = m_copier ? m_copier->name(file) : QString();
    // No name means that the file was not copied, so the album goes on using the old path.
    return name.isEmpty() ? m_files[file] : filesFolder() + name;
}

void AlbumSaver::buildPackage(bool keepForeignAttributes)
{
    // The settings hold the package's references while they are written, then their own again.
    QStringList references;
    for (int i = 0; i < m_settingsFiles; ++i)
        references.append(reference(i));
    // WriteAttributes() works on the book's own attributes, so these are set aside and put back
    // below. Without that, a save that fails later would leave the open album changed.
    AttributeMap openAttributes = m_book->attributes;
    if (!keepForeignAttributes)
        m_book->attributes.clear();
    m_book->settings()->setFiles(references);
    m_book->WriteAttributes();
    // The first m_settingsFiles entries are exactly what the constructor took from the settings.
    m_book->settings()->setFiles(m_files.first(m_settingsFiles));
    m_package.attributes = std::exchange(m_book->attributes, std::move(openAttributes));

    QHash<QString, CResourceItem *> resources;
    const auto resource = [&](int file) -> CResourceItem * {
        // Null tells that the page has no texture or music of its own.
        if (m_files[file].isEmpty())
            return nullptr;
        // Looked up by the path it has now: a file that gets a new reference is listed again.
        if (CResourceItem *listed = resources.value(m_files[file]))
            return listed;
        const QString href = reference(file);
        return resources[href] = m_package.setResource("", href, ResourceMediaType);
    };
    // Each entry of m_pages gets one package page in the same order, groups included, because
    // adopt() pairs the two lists by index.
    for (const Page &page : m_pages) {
        CopfPage *written = m_package.newOpfPage(-1);
        written->attributes = page.attributes;
        // Set after the attributes are assigned, which would otherwise wipe it out.
        written->setAttribute("href", reference(page.file));
        written->texture = resource(page.texture);
        written->music = resource(page.music);
    }
}

void AlbumSaver::adopt()
{
    for (size_t i = 0; i < m_pages.size(); ++i) {
        const Page &page = m_pages[i];
        if (page.kept) {
            // The pointer remains valid for a page that the book takes over: the vector passes on
            // the owners, and the page objects stay where they are.
            page.kept->page = m_package.pages[i].get();
            page.kept->file = savedPath(page.file);
            page.kept->texture = savedPath(page.texture);
            page.kept->music = savedPath(page.music);
            continue;
        }
        // Done without copies too, as the texture may have been relative to the old base path and
        // is a full path now. Addresses and music change only when files were copied.
        page.content->setResourceFile(savedPath(page.texture));
        if (m_copier) {
            if (auto *url = dynamic_cast<IContentUrl *>(page.content.get()))
                url->setUrl(savedPath(page.file));
            page.content->setMusic(savedPath(page.music));
        }
    }
    QStringList settingsFiles;
    for (int i = 0; i < m_settingsFiles; ++i)
        settingsFiles.append(savedPath(i));
    m_book->settings()->setFiles(settingsFiles);

    // From here on m_package is emptied bit by bit, so adopt() can follow a save only once.
    m_book->attributes = std::move(m_package.attributes);
    // Groups of pages are no pages in the file either, except that it needs a first one.
    const auto isGroup = [](const auto &page) { return page->getMediaType().isEmpty(); };
    auto &pages = m_package.pages;
    // The first page stays even when it is a group: with groups at 0 and 3 among five pages, only
    // the one at 3 goes. An empty list has no begin() + 1. This must come after the loop above,
    // which still needs the full list.
    if (!pages.empty())
        pages.erase(std::remove_if(pages.begin() + 1, pages.end(), isGroup), pages.end());
    m_book->pages = std::move(pages);
    // The pages point to these resources for texture and music, so the book must take both.
    m_book->resources = std::move(m_package.resources);
}
