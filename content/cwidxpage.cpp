/*
 * Draws pages whose titles and entries are generated, and for overviews reads the thumbnails in
 * passes. entryWidget() makes the widget that holds the entries on first use, and draw() paints
 * titles and entries for screen, turning page and paper alike. A load pass of an overview shares
 * m_loading: BeforeLoading() lists what needs a picture, ThreadedLoad() reads on other threads,
 * and AfterLoaded() hands the results to the thumbnails. They must run in that order, as only the
 * first and last may touch a thumbnail.
 */
#include "content/cwidxpage.h"

#include "content/cflipimage.h"
#include "content/cp.h"
#include "content/idxcontents.h"
#include "content/ipluginpagefactory.h"

#include <QDeadlineTimer>
#include <QPainter>
#include <QSemaphore>
#include <QThreadPool>

#include <algorithm>
#include <utility>

namespace
{

constexpr int PassTime = 150; // ms, after which no more pictures are begun

// Reads pictures beside each other, for all pages that load. The global pool may be busy otherwise.
template<typename Item, typename Read> void readBeside(std::vector<Item> &items, const Read &read)
{
    // A static in a template exists once per instantiation, so loading and printing have a pool
    // each.
    static auto &readers = *new QThreadPool; // never deleted: some may read when the program ends
    QSemaphore done;
    for (Item &item : items) {
        readers.start([&] {
            read(item);
            done.release();
        });
    }
    // The tasks hold references to the items, to read and to the semaphore, so nothing may return
    // or resize the vector before each has released once. An empty vector asks for 0 and passes at
    // once.
    done.acquire(int(items.size()));
}

} // namespace

bool CwIdxPage::DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter)
{
    if (!CPageWidget::DrawOnTo(target, origin, painter))
        return false;
    if (painter) {
        draw(*painter, DrawnFor::Screen);
        return true;
    }
    // Only this painter is moved by origin; one that the caller gave is used with the transform it
    // has.
    QPainter targetPainter(target->GetImage());
    targetPainter.translate(origin);
    draw(targetPainter, DrawnFor::Picture);
    return true;
}

void CwIdxPage::PrintOnTo(QPainter *painter, const QRect &page, const QRect &content)
{
    CPageWidget::PrintOnTo(painter, page, content);
    if (!entryWidget() || width() < 1 || height() < 1)
        return;
    painter->save();
    painter->translate(content.topLeft());
    // The smaller ratio keeps the whole page inside: 400 x 600 into 1000 x 1200 gives min(2.5, 2)
    // = 2, so 800 x 1200 from the top left corner.
    const double scale =
        std::min(double(content.width()) / width(), double(content.height()) / height());
    painter->scale(scale, scale);
    print(*painter, scale);
    painter->restore();
}

CIdxWidget *CwIdxPage::entryWidget()
{
    // The factory's result is dropped and host() asked again, so making the widget must also make
    // it the page's host. Without a factory the result is null.
    if (!host() && PageFactory())
        PageFactory()->CreatePgWidget(this);
    return static_cast<CIdxWidget *>(host());
}

QFont CwIdxPage::font() const
{
    return PageTexts::font();
}

QFont CwIdxPage::titleFont() const
{
    return PageTexts::titleFont();
}

void CwIdxPage::draw(QPainter &painter, DrawnFor target)
{
    painter.setPen(Qt::black);
    painter.setFont(titleFont());
    drawTitles(painter);
    painter.setFont(font());
    if (const CIdxWidget *entries = entryWidget()) // also before the page has been loaded
        entries->FullDraw(painter, target);
}

void CwOverview::BeforeLoading()
{
    m_loading.clear();
    CIdxWidget *widget = entryWidget();
    if (!widget)
        return;
    for (const auto &entry : widget->entries()) {
        auto *thumbnail = static_cast<CThumbnail *>(entry.get());
        if (thumbnail->needsPicture())
            m_loading.push_back({thumbnail, thumbnail->source(agent()->document()), {}, false});
    }
}

_ELoadStatus CwOverview::ThreadedLoad(ILoadThread *)
{
    const QDeadlineTimer end(PassTime);
    readBeside(m_loading, [&](Loading &loading) {
        // The first picture is read however late it starts, so every pass with work gets on.
        // Readings already begun are finished, so a pass can outlast PassTime.
        if (end.hasExpired() && &loading != &m_loading.front())
            return; // in the next pass
        loading.picture = loading.source.thumbnail();
        loading.isRead = true;
    });
    // Partial even when all were read: Loaded comes only from a pass that found nothing to read.
    return m_loading.empty() ? LS_Loaded : LS_Partial;
}

void CwOverview::AfterLoaded()
{
    // Emptying m_loading first leaves no thumbnail pointers behind for a later pass.
    for (const Loading &loaded : std::exchange(m_loading, {})) {
        if (!loaded.isRead || loaded.thumbnail->getUrl() != loaded.source.path)
            continue; // renamed meanwhile: read again
        loaded.thumbnail->setPicture(loaded.source, loaded.picture);
        ++m_progress;
    }
}

void CwOverview::OnPresenting(_ECausedBy, QWidget *, bool, _ESide)
{
    const CIdxWidget *widget = entryWidget();
    if (!widget)
        return;
    bool isChanged = false;
    for (const auto &entry : widget->entries()) {
        if (!static_cast<const CThumbnail *>(entry.get())->isFileChanged())
            continue;
        // This mark is what QueueItAgain() looks for.
        entry->content()->SetContentChange(true);
        isChanged = true;
    }
    if (!isChanged)
        return;
    agent()->Invalidate(true);
    agent()->LoadWhenPossible();
}

bool CwOverview::QueueItAgain() const
{
    // Asks host() rather than entryWidget(), so that a mere question makes no widget.
    const auto *entries = static_cast<const CIdxWidget *>(host());
    return entries && std::ranges::any_of(entries->entries(), [](const auto &entry) {
               return entry->content()->GetContentChange();
           });
}

// The pictures are read again for the paper, in all their quality.
void CwOverview::print(QPainter &painter, double scale)
{
    struct Printed {
        const CThumbnail *thumbnail;
        ThumbnailSource source;
        ThumbnailSource::Fitted picture;
    };
    std::vector<Printed> entries;
    for (const auto &entry : entryWidget()->entries()) {
        const auto *thumbnail = static_cast<const CThumbnail *>(entry.get());
        // Sources are taken here and painting follows on this thread; only the fitting runs
        // beside. PrintOnTo() has already checked that the widget exists.
        entries.push_back({thumbnail, thumbnail->source(nullptr), {}});
    }
    readBeside(entries, [scale](Printed &entry) { entry.picture = entry.source.fitted(scale); });

    painter.setFont(font());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (const Printed &entry : entries)
        entry.thumbnail->PrintToPrinter(painter, entry.picture);
}
