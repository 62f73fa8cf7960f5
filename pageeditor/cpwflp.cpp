/*
 * Takes a page from its file into memory, draws it on screen and paper, and writes it back.
 * BeforeLoading() notes what to read, ThreadedLoad() reads it into a result of its own, and
 * AfterLoaded() or FastLoad() hands a page to adopt(), which replaces m_page and empties the
 * cached m_pageImage. Items change between BeginEdit() and EndEdit(); the latter sets m_modified,
 * which keeps a late load from overwriting the edits until SaveFlpFile() clears it. Pictures shown
 * larger than they were read are fetched in the thread pool and put in place by
 * takeSharperPictures().
 */
#include "pageeditor/cpwflp.h"

#include "album/icontent.h"
#include "album/packagefolder.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/cflipimage.h"
#include "content/cp.h"
#include "content/imainframe.h"
#include "dialogs/messages.h"
#include "flp/cutil.h"
#include "flp/flpcopying.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "pageeditor/cflppgwidget.h"

#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QPointer>
#include <QPromise>
#include <QThreadPool>

#include <algorithm>

namespace
{

constexpr int MostPrintedDpi = 300;

// The folder for the page files of the open album; empty without an album.
QString albumPageFolder()
{
    return IMainFrame::mainFrame ? AlbumFilesFolder(IMainFrame::mainFrame->albumPath()) : QString();
}

// The same folder, made when it is missing; empty when the album is not there.
QString makeAlbumPageFolder()
{
    return IMainFrame::mainFrame ? MakeAlbumFilesFolder(IMainFrame::mainFrame->albumPath())
                                 : QString();
}

// Not larger than its own pixels on a page of that size, in its proportions and centred.
QRect printedPicture(QSize picture, QSize page)
{
    // On a page of 800 x 600, a picture of 400 x 300 keeps its size and lies at (200, 150); one of
    // 1600 x 600 shrinks to 800 x 300 at (0, 150).
    const QSize size = picture.width() <= page.width() && picture.height() <= page.height()
        ? picture
        : picture.scaled(page, Qt::KeepAspectRatio);
    const QSize room = page - size;
    return {QPoint(room.width() / 2, room.height() / 2), size};
}

} // namespace

CpwFlp::CpwFlp(CP *agent)
    : CPageWidget(agent)
{
    livePages().append(this);
}

CpwFlp::~CpwFlp()
{
    setHost(nullptr); // it may still ask for its page
    // The last chance to write the edits. What cannot be written is handed on, so that
    // adoptUnsavedPage() can bring it back when the page is loaded again.
    if (m_modified && !SaveFlpFile())
        keepUnsavedPage();
    livePages().removeOne(this);
}

CFlpPgWidget *CpwFlp::editor() const
{
    return static_cast<CFlpPgWidget *>(host());
}

void CpwFlp::BeforeLoading()
{
    if (!host())
        new CFlpPgWidget(this); // registers itself here
    // adopt() and a successful save clear this again, and a result that the load thread delivers
    // afterwards is thrown away.
    m_awaitsPage = true;
    m_loadUrl = ContentUrl().trimmed();
    m_loadSize = {width(), height()};
    m_loadDensity = density();
}

// Works on the three copied values and on a local page, and touches no other member but
// m_loadedPage, since the widget may be in use meanwhile.
_ELoadStatus CpwFlp::ThreadedLoad(ILoadThread *)
{
    CFlpPage page;
    page.OpenFlpFile(m_loadUrl, m_loadSize, m_loadDensity);
    m_loadedPage = std::move(page);
    return LS_Loaded;
}

// Edits are never replaced by what the file says, or has said before they were saved.
void CpwFlp::AfterLoaded()
{
    std::optional<CFlpPage> page = std::exchange(m_loadedPage, std::nullopt);
    if (page && !m_modified && !adoptUnsavedPage() && m_awaitsPage)
        adopt(std::move(*page));
}

// For printing. A load thread may be reading the same page: its values stay untouched.
_ELoadStatus CpwFlp::FastLoad()
{
    if (!host())
        new CFlpPgWidget(this);
    if (!m_loaded && !adoptUnsavedPage()) {
        CFlpPage page;
        page.OpenFlpFile(ContentUrl().trimmed(), {width(), height()}, density());
        adopt(std::move(page));
    }
    return LS_Loaded;
}

void CpwFlp::adopt(CFlpPage page)
{
    // The editor must let go of the items first: the assignment below destroys them.
    if (editor())
        editor()->ForgetItem(nullptr);
    m_page = std::move(page);
    m_page.convertAllAnnotation();
    m_content = Content() ? Content()->AsObject() : nullptr;
    m_url = ContentUrl().trimmed();
    m_loaded = true;
    m_awaitsPage = false;
    m_modified = false;
    m_pageImage = {};
    if (host())
        host()->update();
}

bool CpwFlp::DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter)
{
    if (!CPageWidget::DrawOnTo(target, origin, painter) || !m_loaded || width() < 1 || height() < 1)
        return false;
    const QSize size(width(), height());
    if (target && !(host() && host()->isVisible())) {
        m_pageImage = {};
        layOut(size);
        loadMissingPixels();
        QPainter pagePainter(target->GetImage());
        pagePainter.setClipRect(QRect(origin, size));
        pagePainter.translate(origin);
        m_page.Draw(pagePainter);
        return true;
    }
    // An emptied picture has no size and therefore differs too, which is how adopt() and
    // RefreshBackground() force a new drawing.
    if (m_pageImage.size() != size * density())
        renderPage();
    if (target)
        target->Paste(m_pageImage, origin.x(), origin.y());
    else if (painter)
        painter->drawImage(0, 0, m_pageImage);
    return target || painter;
}

void CpwFlp::layOut(QSize size)
{
    if (m_page.shownSize() != size)
        m_page.HandleObjectResize(size);
}

void CpwFlp::renderPage()
{
    const QSize size(width(), height());
    layOut(size);
    if (m_pageImage.size() != size * density()) {
        loadMissingPixels();
        m_pageImage = newPagePicture(size * density());
    }
    if (m_pageImage.isNull())
        return;
    // With this ratio a page of 400 x 300 at density 2 is painted in its own coordinates onto 800
    // x 600 pixels.
    m_pageImage.setDevicePixelRatio(density());
    m_pageImage.fill(Qt::white);
    QPainter painter(&m_pageImage);
    DrawBackground(nullptr, &painter);
    m_page.Draw(painter);
}

void CpwFlp::DrawPage()
{
    if (!m_loaded || width() < 1 || height() < 1)
        return;
    renderPage();
    if (host())
        host()->update();
}

// Pictures that are now shown larger than they were read come sharp a moment later.
void CpwFlp::loadMissingPixels()
{
    if (m_sharperPictures.isRunning())
        return;
    struct Wanted {
        QSize size;
        bool exact = false;
    };
    QMap<QString, Wanted> files;
    for (const auto &item : m_page.items) {
        const auto *const picture = dynamic_cast<CImageItem *>(item.get());
        const QSize size = picture ? picture->missingPixels(density()) : QSize();
        if (size.isEmpty())
            continue;
        Wanted &wanted = files[picture->file()];
        // Each file is read once, large enough for all items that show it: 300 x 200 and 200 x 250
        // make 300 x 250.
        wanted.size = wanted.size.expandedTo(size);
        wanted.exact |= picture->transparent;
    }
    if (files.isEmpty())
        return;

    auto promise = std::make_shared<QPromise<PagePictures>>();
    m_sharperPictures.disconnect(this);
    connect(&m_sharperPictures, &QFutureWatcherBase::finished, this, &CpwFlp::takeSharperPictures);
    // Started before the watcher gets the future, so that isRunning() holds at once and a second
    // call turns back.
    promise->start();
    m_sharperPictures.setFuture(promise->future());
    // The lambda captures no pointer to the page, which may be destroyed while the files are read.
    // It shares the promise because a QPromise cannot be copied, as the pool's function object
    // must be.
    QThreadPool::globalInstance()->start([promise, files] {
        PagePictures pictures;
        for (auto file = files.cbegin(); file != files.cend(); ++file)
            pictures[file.key()] = LoadPagePicture(file.key(), file->size, file->exact);
        promise->addResult(std::move(pictures));
        promise->finish();
    });
}

void CpwFlp::takeSharperPictures()
{
    const PagePictures pictures = m_sharperPictures.result();
    bool changed = false;
    for (const auto &item : m_page.items) {
        auto *const picture = dynamic_cast<CImageItem *>(item.get());
        if (!picture || picture->missingPixels(density()).isEmpty())
            continue;
        const PagePicture sharper = pictures.value(picture->file());
        if (sharper.image.isNull())
            continue;
        picture->setPicture(sharper);
        changed = true;
    }
    // Ends the round when nothing came of it; otherwise a file that cannot be read would be
    // requested without end.
    if (!changed)
        return;
    DrawPage();
    RefreshImage(false);
    loadMissingPixels(); // the window may have grown on
}

void CpwFlp::RefreshBackground()
{
    CPageWidget::RefreshBackground();
    m_pageImage = {};
    if (host())
        host()->update();
}

// Background and items go to the paper as one picture: printers cannot tint what lies beneath,
// and take lines of one pixel for hairlines.
void CpwFlp::PrintOnTo(QPainter *painter, const QRect &page, const QRect &content)
{
    if (m_modified)
        SaveFlpFile();
    if (!m_loaded)
        FastLoad();
    // At 600 dpi the density is 0.5, and a page of 4800 x 6400 becomes a sheet of 2400 x 3200; at
    // 300 dpi or less it stays 1.
    const double density =
        std::min(1.0, double(MostPrintedDpi) / std::max(1, painter->device()->logicalDpiX()));
    QImage sheet((QSizeF(page.size()) * density).toSize(), QImage::Format_RGB32);
    if (m_page.items.empty() || width() < 1 || height() < 1 || sheet.isNull()) {
        CPageWidget::PrintOnTo(painter, page, content);
        return;
    }
    sheet.fill(Qt::white);
    QPainter sheetPainter(&sheet);
    sheetPainter.setRenderHint(QPainter::SmoothPixmapTransform);
    sheetPainter.scale(density, density);
    // Set after the scale, so it counts in printer units: the page's corner falls on the sheet's,
    // and both drawings below can use the printer's coordinates.
    sheetPainter.translate(-page.topLeft());
    CPageWidget::PrintOnTo(&sheetPainter, page, content);

    QRectF target = content;
    if (m_page.picturePage) {
        const QSizeF shown(width(), height());
        // A picture of 400 x 300 on a page shown at 800 x 600 has its place at (200, 150). With a
        // content of 1600 x 1200 both factors are 2, so it goes to (400, 300) from the content's
        // corner, at 800 x 600.
        const QRectF picture = printedPicture(m_page.size, shown.toSize());
        const double across = content.width() / shown.width();
        const double down = content.height() / shown.height();
        target = {content.left() + picture.left() * across, content.top() + picture.top() * down,
                  picture.width() * across, picture.height() * down};
    }
    m_page.DrawScaled(sheetPainter, target);
    sheetPainter.end();
    painter->drawImage(page, sheet);
}

bool CpwFlp::isEditable() const
{
    return m_loaded && !m_page.isUnreadable();
}

CItem *CpwFlp::item(int index) const
{
    return index >= 0 && index < itemCount() ? m_page.items[index].get() : nullptr;
}

int CpwFlp::indexOf(const CItem *item) const
{
    const auto found = std::find_if(m_page.items.cbegin(), m_page.items.cend(),
                                    [item](const auto &other) { return other.get() == item; });
    return found == m_page.items.cend() ? -1 : int(found - m_page.items.cbegin());
}

CItem *CpwFlp::AddItem(std::unique_ptr<CItem> item)
{
    m_page.items.push_back(std::move(item));
    return m_page.items.back().get();
}

std::unique_ptr<CItem> CpwFlp::TakeItem(const CItem *item)
{
    const int index = indexOf(item);
    if (index < 0)
        return nullptr;
    // Told before the item leaves the list, as the caller owns it afterwards and may destroy it.
    if (editor())
        editor()->ForgetItem(item);
    std::unique_ptr<CItem> taken = std::move(m_page.items[index]);
    m_page.items.erase(m_page.items.begin() + index);
    return taken;
}

void CpwFlp::MoveItem(int from, int to)
{
    if (!item(from) || !item(to))
        return;
    // From A B C D, moving 0 to 2 gives B C A D, and moving 3 to 1 gives A D B C; what lies
    // between shifts by one place.
    const auto first = m_page.items.begin();
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
}

void CpwFlp::BeginEdit()
{
    if (!m_loaded)
        return;
    // An edit works in the coordinates in which the page is seen, so its layout is first brought
    // to the widget's size. A widget without a size leaves it as it is.
    if (const QSize size(width(), height()); m_page.shownSize() != size && !size.isEmpty())
        m_page.HandleObjectResize(size);
    m_page.beginEdit();
}

void CpwFlp::EndEdit()
{
    if (!m_loaded)
        return;
    m_page.endEdit();
    // Set before the save below, which clears it when it succeeds.
    m_modified = true;
    if (IContent *content = Content())
        content->SetContentChange(true);
    loadMissingPixels();
    DrawPage();
    if (!pagesOfSameFile().isEmpty())
        SaveFlpFile(); // before an edit of the other page gets in its way
}

bool CpwFlp::SaveFlpFile()
{
    if (!isEditable())
        return true; // nothing that could have been edited
    // The album may have closed, or the page been taken out: nothing new is made for it then.
    const bool isOrphan = !Content();
    if (isOrphan && (m_page.picturePage || !QFileInfo(m_url).isFile()))
        return false;
    BeginEdit(); // at the size in which the user has seen it
    m_page.endEdit();
    const QString url = isOrphan ? m_url : ContentUrl().trimmed();
    QString target = FindFile(url);
    // A picture page must not overwrite its picture: the page file goes beside it under the same
    // base name, holiday for holiday.jpg.
    if (m_page.picturePage)
        target = CUtil::GetNonExistingFile(QFileInfo(target).absolutePath(),
                                           QFileInfo(target).completeBaseName());
    else if (target.isEmpty())
        target = newFilePath("Page");

    bool isNewFile = m_page.picturePage || url.isEmpty();
    bool isWritten = writeTo(target);
    // Taken from the first target, since the next one replaces it. An ordinary page whose folder
    // still exists is not moved to the album: its failure is reported.
    const QString folder = QFileInfo(target).path();
    if (!isWritten && !url.isEmpty() && folder != albumPageFolder()
        && (m_page.picturePage || !QFileInfo::exists(folder))) {
        // The picture lies on a disc or in a locked folder, or the page's folder has gone.
        target = newFilePath(QFileInfo(target).completeBaseName());
        isWritten = isNewFile = writeTo(target);
    }
    if (!isWritten) {
        if (!isOrphan)
            markAlbumModified(); // so that it asks before it closes
        tellSaveFailed();
        return false;
    }

    m_url = target;
    m_awaitsPage = false;
    // The time of this very write, or the next save would take it for another editor's and make a
    // backup.
    m_page.fileTime = QFileInfo(target).lastModified();
    m_modified = false;
    m_saveFailureShown = false;
    m_page.picturePage = false;
    if (isNewFile) {
        if (auto *content = dynamic_cast<IContentUrl *>(Content()))
            content->setUrl(target);
        if (CFlipdoc *document = agent()->document())
            ++document->fileNameChanges;
        markAlbumModified();
    }
    if (IContent *content = Content())
        content->SetContentChange(true);
    if (const CPageWidget *const overview = overviewBeside())
        CImageHold {overview->agent()}; // it begins at once
    // A page that was pasted shares its file with the one that was copied.
    for (CpwFlp *page : pagesOfSameFile())
        page->ReloadFlpFile();
    return true;
}

bool CpwFlp::writeTo(const QString &file)
{
    if (file.isEmpty())
        return false;
    // The pictures are stored relative to this folder, so it changes first; on failure the old one
    // is put back below.
    const QString folderBefore = std::exchange(m_page.folder, QFileInfo(file).path());
    if (m_page.folder == albumPageFolder())
        makeAlbumPageFolder();
    // The order counts: toText() must already name the copied pictures, and the backup must stand
    // before the file is overwritten. One failure stops the rest.
    if (storePicturesBesidePage() && keepForeignChanges(file)
        && WriteLocalText(file, m_page.toText()))
        return true;
    m_page.folder = folderBefore;
    return false;
}

CPageWidget *CpwFlp::overviewBeside() const
{
    for (CPageWidget *const page : {getLeftWidget(), getRightWidget()}) {
        if (page && page != this && page->QueueItAgain())
            return page;
    }
    return nullptr;
}

QString CpwFlp::newFilePath(const QString &name, const QString &extension)
{
    const QString folder = makeAlbumPageFolder();
    if (folder.isEmpty())
        return {};
    QString path = CUtil::GetNonExistingFile(folder, name, extension);
    // If a page in memory holds "Page" without its file being there, "Page1" is tried, then
    // "Page2".
    for (int number = 1; isFileOfPage(path); ++number) // the folder was missing
        path = CUtil::GetNonExistingFile(folder, name + QString::number(number), extension);
    return path;
}

// Hands each picture item a function that answers a path with the one to use from now on. A failed
// copy keeps the old path, and the result false keeps writeTo() from writing the page.
bool CpwFlp::storePicturesBesidePage()
{
    bool areStored = true;
    const auto storable = [&](const QString &file) {
        const QString reference =
            CItem::relativeReference(file, m_page.folder, Qt::CaseInsensitive);
        if (!isUnstorable(reference) || !QFileInfo(file).isFile())
            return file; // without a file there is nothing left to refer to
        const QString copy =
            CUtil::GetNonExistingFile(m_page.folder, "image", QFileInfo(file).suffix());
        const bool isCopied = copyfile(file, copy) == 0;
        areStored &= isCopied;
        return isCopied ? copy : file;
    };
    for (const auto &item : m_page.items) {
        if (auto *const picture = dynamic_cast<CImageItem *>(item.get()))
            picture->moveFiles(storable);
    }
    return areStored;
}

// Another editor has written the page since it was read: that version stays as ".bak".
bool CpwFlp::keepForeignChanges(const QString &file) const
{
    const QFileInfo present(file);
    // True for a new file, for one unchanged since this page last read or wrote it, and after a
    // successful backup. False only when the backup fails, and then nothing is written.
    return !present.exists() || present.lastModified() == m_page.fileTime
        || !keepBackup(file).isEmpty();
}

// Not modal: pages are also saved while the book turns.
void CpwFlp::tellSaveFailed()
{
    if (std::exchange(m_saveFailureShown, true) || !IMainFrame::mainFrame)
        return;
    openWarning(
        IMainFrame::mainFrame->window(),
        tr("The page \"%1\" could not be saved. Its changes are kept as long as the album is open.")
            .arg(Content() ? Content()->Name() : QString()));
}

void CpwFlp::ReloadFlpFile()
{
    CFlpPage page;
    page.OpenFlpFile(ContentUrl().trimmed(), {width(), height()}, density());
    adopt(std::move(page));
    DrawPage();
    RefreshImage(false);
}

QString CpwFlp::pageFolder() const
{
    const QString url = FindFile(ContentUrl().trimmed());
    return url.isEmpty() ? albumPageFolder() : QFileInfo(url).path();
}

QString CpwFlp::GetNonExistingImageFile() const
{
    const QString folder = pageFolder();
    // pageFolder() may name a folder that is not there yet; newFilePath() makes it.
    return QFileInfo::exists(folder) ? CUtil::GetNonExistingFile(folder, "image", "jpg")
                                     : newFilePath("image", "jpg");
}

QString CpwFlp::SaveEmptyFlpFile()
{
    const QString path = newFilePath("Page");
    return !path.isEmpty() && WriteWholeFile(path, {}) ? path : QString();
}
