#include "album/albumsaver.h"

#include "album/albumcopier.h"
#include "album/albumservices.h"
#include "album/cbook.h"
#include "album/cbooksettings.h"
#include "album/copffile.h"
#include "album/icontent.h"
#include "album/mediatypes.h"
#include "album/packagefolder.h"
#include "Kernel/files.h"

#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QThread>
#include <QTimer>

#include <algorithm>

namespace
{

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

} // namespace

AlbumSaver::AlbumSaver(CBook *book, IContent *root, const KeptPages &keptPages,
                       const QString &basePath)
    : m_book(book)
    , m_basePath(basePath)
{
    m_files = book->settings()->files();
    m_settingsFiles = m_files.size();

    if (!root)
        return;
    QSet<IContent *> contents;
    collectContents(root, contents);
    const auto keptPlaces = keptPages.places(contents);
    addKeptPages(keptPlaces.value(nullptr));
    addContents(root, keptPlaces, false);
}

AlbumSaver::~AlbumSaver() = default;

int AlbumSaver::addFile(const QString &path)
{
    m_files.append(path);
    return m_files.size() - 1;
}

// Covers and generated pages have other defaults than the album's pages. Only what differs from
// them is written, and "no" for what the index does not list.
AttributeMap AlbumSaver::attributesOf(const IContent *content, bool isAlbumPage) const
{
    AttributeMap attributes;
    const QMap<QString, QString> others = content->otherAttributes();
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
        m_pages.push_back({referenceTo(content), nullptr, attributesOf(content, isAlbumPage),
                           addFile(contentUrl(content)),
                           addFile(texture.isEmpty() ? texture : MakeFullPath(texture, m_basePath)),
                           addFile(content->getMusic())});
        addKeptPages(keptPages.value(content));
        addContents(content, keptPages, true);
    }
}

void AlbumSaver::addKeptPages(const QList<KeptPage *> &pages)
{
    for (KeptPage *kept : pages) {
        m_pages.push_back({nullptr, kept, kept->attributes, addFile(kept->file),
                           addFile(kept->texture), addFile(kept->music)});
    }
}

int AlbumSaver::fileCount() const
{
    return int(std::count_if(m_files.begin(), m_files.end(),
                             [](const QString &file) { return !file.isEmpty(); }));
}

qint64 AlbumSaver::fileSize() const
{
    qint64 size = 0;
    for (const QString &file : m_files)
        size += file.isEmpty() ? 0 : QFileInfo(file).size();
    return size;
}

bool AlbumSaver::save(const QString &path, Mode mode)
{
    m_path = path;
    m_mode = mode;
    const PackageLock lock(path);
    m_error = lock.refusal();
    if (!m_error.isEmpty())
        return false;
    DiscardNewPackageFolder(path);
    if (mode != Mode::Complete) {
        buildPackage(mode == Mode::InPlace);
        CopfFile file(&m_package);
        const bool isSaved = file.SaveToOpf(path);
        m_error = file.error();
        return isSaved;
    }
    if (!copyFiles()) {
        DiscardNewPackageFolder(path);
        return false;
    }
    buildPackage(false);
    if (!ReplacePackage(path, CopfFile(&m_package).packageText(folderOf(path)),
                        LinkedPackage::Follow)) {
        DiscardNewPackageFolder(path);
        m_error = tr("Cannot write file %1").arg(path);
        return false;
    }
    if (const QStringList missing = m_copier->missingFiles(); !missing.isEmpty()) {
        constexpr int Shown = 15;
        m_error = tr("These files could not be copied. The album still looks for them at their "
                     "old places.")
            + "\n\n" + missing.first(std::min<int>(missing.size(), Shown)).join('\n')
            + (missing.size() > Shown ? "\n..." : "");
    }
    return true;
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

    std::unique_ptr<ISaveProgress> window;
    if (const auto &create = albumServices().createSaveProgress)
        window = create(fileCount(), fileSize(), QDir(folderOf(m_path)).dirName());
    const auto showProgress = [&] {
        const AlbumCopier::Progress progress = m_copier->progress();
        window->setOperation(progress.files, progress.bytes, progress.lastFile);
        if (window->stopPressed())
            m_copier->stop();
    };

    auto result = AlbumCopier::Result::Stopped;
    const std::unique_ptr<QThread> thread(QThread::create([&] { result = m_copier->run(); }));
    QEventLoop loop;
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
    thread->wait();
    window.reset();

    if (result == AlbumCopier::Result::CannotWrite)
        m_error = tr("The files of the album could not be copied. Perhaps the disk is full. The "
                     "album was not saved.");
    if (result != AlbumCopier::Result::Done)
        return false;

    // What could not be copied out of the old folder would go with it. The disk may ignore case.
    const QString oldFolder = folderOf(m_path) + PackageFolderName(m_path) + '/';
    for (const QString &file : m_copier->missingFiles()) {
        if (FindFile(file).startsWith(oldFolder, Qt::CaseInsensitive)
            && QFileInfo::exists(FindFile(file))) {
            m_error = tr("Cannot open file %1").arg(file);
            return false;
        }
    }
    return true;
}

// How the package refers to a file.
QString AlbumSaver::reference(int file) const
{
    const QString &path = m_files[file];
    const bool isNoFile = !path.startsWith('/') && !QFileInfo::exists(path);
    if (path.isEmpty() || isNoFile || m_mode == Mode::LinksOnly)
        return path;
    if (m_mode == Mode::Complete) {
        const QString name = m_copier->name(file);
        return name.isEmpty() ? path : RelativeReference(PackageFolderName(m_path) + '/' + name);
    }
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
    return name.isEmpty() ? m_files[file]
                          : folderOf(m_path) + PackageFolderName(m_path) + '/' + name;
}

void AlbumSaver::buildPackage(bool keepForeignAttributes)
{
    // The settings hold the package's references while they are written, then their own again.
    QStringList references;
    for (int i = 0; i < m_settingsFiles; ++i)
        references.append(reference(i));
    AttributeMap openAttributes = m_book->attributes;
    if (!keepForeignAttributes)
        m_book->attributes.clear();
    m_book->settings()->setFiles(references);
    m_book->WriteAttributes();
    m_book->settings()->setFiles(m_files.first(m_settingsFiles));
    m_package.attributes = std::exchange(m_book->attributes, std::move(openAttributes));

    QHash<QString, CResourceItem *> resources;
    const auto resource = [&](int file) -> CResourceItem * {
        if (m_files[file].isEmpty())
            return nullptr;
        // Looked up by the path it has now: a file that gets a new reference is listed again.
        if (CResourceItem *listed = resources.value(m_files[file]))
            return listed;
        const QString href = reference(file);
        return resources[href] = m_package.setResource("", href, ResourceMediaType);
    };
    for (const Page &page : m_pages) {
        CopfPage *written = m_package.newOpfPage(-1);
        written->attributes = page.attributes;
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
            page.kept->page = m_package.pages[i].get();
            page.kept->file = savedPath(page.file);
            page.kept->texture = savedPath(page.texture);
            page.kept->music = savedPath(page.music);
            continue;
        }
        page.content->setResourceFile(savedPath(page.texture));
        if (m_mode == Mode::Complete) {
            if (auto *url = dynamic_cast<IContentUrl *>(page.content.get()))
                url->setUrl(savedPath(page.file));
            page.content->setMusic(savedPath(page.music));
        }
    }
    QStringList settingsFiles;
    for (int i = 0; i < m_settingsFiles; ++i)
        settingsFiles.append(savedPath(i));
    m_book->settings()->setFiles(settingsFiles);

    m_book->attributes = std::move(m_package.attributes);
    // Groups of pages are no pages in the file either, except that it needs a first one.
    const auto isGroup = [](const auto &page) { return page->getMediaType().isEmpty(); };
    auto &pages = m_package.pages;
    if (!pages.empty())
        pages.erase(std::remove_if(pages.begin() + 1, pages.end(), isGroup), pages.end());
    m_book->pages = std::move(pages);
    m_book->resources = std::move(m_package.resources);
}
