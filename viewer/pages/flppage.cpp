/*
 * Shows an album page, or a picture file as a page. The function that reader() returns does the
 * slow reading with plain values of its own; adopt() takes its result into m_page, which drawing,
 * printing and the mouse lookups then use. DrawOnTo() first fits the items to the present size,
 * and pictures left with too few pixels ask for another read. The page widget turns mouse
 * positions into links, and the factory makes page and widget as a pair.
 */
#include "viewer/pages/flppage.h"

#include "content/ccontent.h"
#include "content/cflipimage.h"
#include "flp/cimageitem.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/errordlg.h"
#include "viewer/pages/ipagelistener.h"

#include <QFile>
#include <QMouseEvent>
#include <QMutex>
#include <QPainter>
#include <QThread>

#include <algorithm>
#include <utility>

namespace
{

// The viewer closes: nobody will see what a load thread still reads.
bool isEnding()
{
    return QThread::currentThread()->isInterruptionRequested();
}

// Reads a file through, one at a time: the drive of a disc loses most of its time when load threads
// make it jump between their pictures. Afterwards the computer has the file in memory.
void readAhead(const QString &path)
{
    // One lock for all load threads, held until the function returns. A thread that waited while
    // the viewer began to close still gets its turn, but then reads nothing.
    static QMutex drive;
    const QMutexLocker turn(&drive);
    QFile file(path);
    // The bytes are thrown away: only the system's file cache matters. A part of 256 KB also sets
    // how often isEnding() is asked.
    QByteArray part(1 << 18, Qt::Uninitialized);
    if (openToRead(file)) {
        while (!isEnding() && file.read(part.data(), part.size()) > 0)
            continue;
    }
}

} // namespace

QString TFlpPage::linkAt(QPoint position) const
{
    // From the top-most item down. An item without a link does not hide one below it: a plain
    // picture over a linked note still gives the note's link.
    for (auto item = m_page.items.rbegin(); item != m_page.items.rend(); ++item) {
        if ((*item)->displayBounds().contains(position) && !(*item)->link.isEmpty())
            return (*item)->link;
    }
    return {};
}

QString TFlpPage::pictureAt(QPoint position) const
{
    for (auto item = m_page.items.rbegin(); item != m_page.items.rend(); ++item) {
        const auto *const picture = dynamic_cast<const CImageItem *>(item->get());
        // Here the first picture hit decides, even when the answer is empty. A leading colon marks
        // a Qt resource, which is no file that could be given out.
        if (picture && picture->displayBounds().contains(position))
            return picture->file().startsWith(u':') ? QString() : picture->file(); // our own sign
    }
    return {};
}

std::function<AlbumPage()> TFlpPage::reader() const
{
    // Everything is captured by value and the page itself is not, so the function never touches a
    // page that the main thread is changing.
    return
        [url = ContentUrl(), size = size(), density = density(), watermark = TWatermark::Active] {
            if (TUtil::IsImageFile(url)) // it is asked for its size first
                readAhead(LocalFileOf(url));
            AlbumPage read = ReadAlbumPage(url, size, watermark);
            // The pictures are known only once the page file is read. Each is brought into memory
            // before loadItems() decodes them.
            for (const auto &item : read.page.items) {
                if (const auto *const picture = dynamic_cast<const CImageItem *>(item.get()))
                    readAhead(picture->file());
            }
            if (!isEnding())
                read.page.loadItems(size, density);
            return read;
        };
}

void TFlpPage::adopt(AlbumPage read)
{
    // Only read.page is moved away, so read.isNewer still holds its value below.
    m_page = std::move(read.page);
    m_page.convertAllAnnotation();
    adoptBackground();
    if (read.isNewer)
        AddNewerPage(ContentUrl());
    if (host())
        host()->update();
}

// That of the page file, unless the album gives the page another one.
void TFlpPage::adoptBackground()
{
    // A picture background without a file name counts as "the album gave none"; anything else
    // stays as it is.
    const CContent *const content = Content()->AsObject();
    if (content->backgroundKind() != CContent::PictureBackground
        || !content->getResourceFile().isEmpty())
        return;
    const QString &picture = m_page.backgroundPicture;
    // A colour wins over a picture. The page has it without the sign that QColor needs: "FFFFA8"
    // becomes "#FFFFA8", and rgb() adds full opacity.
    if (!m_page.backgroundColor.isEmpty())
        agent()->SetBackground({}, false, int(QColor(u'#' + m_page.backgroundColor).rgb()));
    else if (!picture.isEmpty())
        agent()->SetBackground(picture, TPathUtil::HasExtension(picture, ".bmp"),
                               CContent::PictureBackground);
}

bool TFlpPage::missesWebFiles() const
{
    // An unreadable page has no items to ask, so its own address decides. Otherwise a file name
    // that is still a web address means that no local copy was found.
    if (m_page.isUnreadable())
        return TPathUtil::IsUrl(ContentUrl());
    return TPathUtil::IsUrl(Content()->getResourceFile())
        || std::any_of(m_page.items.cbegin(), m_page.items.cend(), [](const auto &item) {
               const auto *const picture = dynamic_cast<const CImageItem *>(item.get());
               return picture && TPathUtil::IsUrl(picture->file());
           });
}

// Whoever turns back to a page sees what can be had by now.
void TFlpPage::OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side)
{
    LoadedPage::OnPresenting(cause, view, editable, side);
    if (cause == CB_Navigation && isRead() && missesWebFiles())
        reloadSoon();
}

// Pictures that are now shown larger than they were read come sharp a moment later.
void TFlpPage::layOut()
{
    // Runs at each draw, so an unchanged size must cost nothing.
    if (m_page.shownSize() == size())
        return;
    m_page.HandleObjectResize(size());
    for (const auto &item : m_page.items) {
        const auto *const picture = dynamic_cast<const CImageItem *>(item.get());
        if (picture && !picture->missingPixels(density()).isEmpty())
            reloadSoon();
    }
}

bool TFlpPage::DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter)
{
    if (!CPageWidget::DrawOnTo(target, origin, painter) || !isRead() || size().isEmpty())
        return false;
    layOut();
    if (painter) {
        m_page.Draw(*painter);
        return true;
    }
    if (!target)
        return false;
    QPainter pagePainter(target->GetImage());
    // The clip is set before the origin moves, as it is given in the picture's own coordinates.
    // With an origin of (400, 0) the other order would clip from x = 800.
    pagePainter.setClipRect(QRect(origin, size()));
    pagePainter.translate(origin);
    m_page.Draw(pagePainter);
    return true;
}

void TFlpPage::PrintOnTo(QPainter *painter, const QRect &page, const QRect &content)
{
    FastLoad();
    CPageWidget::PrintOnTo(painter, page, content);
    m_page.DrawScaled(*painter, content);
}

QString TFlpPgWidget::linkAt(const QMouseEvent &event) const
{
    // The cast holds because TFlpPageType makes this widget only for the pages from its own
    // CreateWidget().
    return static_cast<TFlpPage *>(pageWidget())->linkAt(event.position().toPoint());
}

void TFlpPgWidget::mousePressEvent(QMouseEvent *event)
{
    // Other buttons never look for a link and go on to the base class. Qt also sends a double
    // click through here, so the second press on a link is swallowed.
    const QString link = event->button() == Qt::LeftButton ? linkAt(*event) : QString();
    auto *const book = dynamic_cast<IPageListener *>(parentWidget());
    if (link.isEmpty() || !book)
        CPgWidget::mousePressEvent(event);
    else if (event->type() != QEvent::MouseButtonDblClick) // once is enough
        book->FollowLink(link, {});
}

void TFlpPgWidget::mouseMoveEvent(QMouseEvent *event)
{
    const QString link = linkAt(*event);
    if (auto *const book = dynamic_cast<IPageListener *>(parentWidget()))
        book->ShowStatus(link);
    if (link.isEmpty()) {
        unsetCursor();
        CPgWidget::mouseMoveEvent(event);
    } else {
        setCursor(Qt::PointingHandCursor);
    }
}

QString TFlpPageType::GetSupportedMime() const
{
    return QStringLiteral("application/x-flp;image/jpeg;image/x-ms-bmp");
}

QString TFlpPageType::GetSupportedExtensions() const
{
    return QStringLiteral(".flp,.bmp,.jpg,.jpeg,.ico,.wmf,.pcx,.pcd,.psd,.tif,.tiff,.png,.avi,"
                          ".mid,.wav,.mp3");
}

CPageWidget *TFlpPageType::CreateWidget(CP *agent, int, int, int)
{
    return new TFlpPage(agent);
}

CPgWidget *TFlpPageType::CreatePgWidget(CPageWidget *page)
{
    return new TFlpPgWidget(page);
}

QImage TFlpPageType::DrawFitted(const IContent *content, const QImage &background, QSize screen)
{
    CFlpPage page = ReadAlbumPage(contentUrl(content), screen, TWatermark::Active).page;
    page.convertAllAnnotation();
    // Album pages grow to the screen in proportion: 400 x 300 on 1600 x 900 becomes 1200 x 900.
    // Picture files and unreadable pages get the size that fittedSize() allows.
    const bool fills = !page.picturePage && !page.isUnreadable();
    return page.DrawnOn(background,
                        fills ? page.size.scaled(screen, Qt::KeepAspectRatio)
                              : fittedSize(page.size, screen));
}
