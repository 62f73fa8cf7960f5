/*
 * Keeps a page's widget and picture alive by counted holds and brings what the widget shows into
 * the picture. HoldImage decides how: it copies when the widget has more to show, and otherwise
 * starts a load. A load is prepared on the GUI thread, carried out by ThreadedLoad and adopted on
 * the GUI thread, with m_loading and m_loadResult passing between the steps. Holds on the widget,
 * on the picture and by the content add up in m_holds; at zero the agent deletes itself, so a
 * release has to be the last thing a method does with its members.
 */
#include "content/cp.h"

#include "content/cbatch.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/crepmenu.h"
#include "content/ibookview.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/cloadscheduler.h"

#include <QFileInfo>
#include <QPainter>

#include <bit>

namespace
{

bool isGenerated(const IContent *content)
{
    return content && content->Supported("CIdxContent");
}

// A label as it is pasted onto the page. White is see-through in a transparent one, so white
// text is drawn a shade darker.
QImage labelPicture(const QString &text, const CTextType &style, int density)
{
    const QFont font = style.font.value_or(QFont());
    const QSize size = QFontMetrics(font).boundingRect(text).size() + QSize(2, 2);
    // Letters have soft edges: only by their alpha they look well on any paper.
    QImage label(size * density, QImage::Format_ARGB32_Premultiplied);
    // From here on the painter counts in pixels, not dots: at density 2 a label of 40 x 14 pixels
    // has 80 x 28 dots.
    label.setDevicePixelRatio(density);
    label.fill(style.transparent ? QColor(Qt::transparent) : QColor::fromRgb(style.backColour));

    QPainter painter(&label);
    // drawRect with a thin pen reaches one pixel beyond the rectangle at the right and bottom, so
    // the frame is one smaller than the label.
    const QRect frame(0, 0, size.width() - 1, size.height() - 1);
    if (style.border)
        painter.drawRect(frame);
    QColor colour = QColor::fromRgb(style.fontColour);
    if (style.transparent && colour == QColor(Qt::white))
        colour = QColor(254, 254, 254);
    painter.setPen(colour);
    painter.setFont(font);
    painter.drawText(QRect({0, 0}, size), Qt::AlignCenter | Qt::TextDontClip, text);
    painter.end();
    return label.convertToFormat(style.transparent ? QImage::Format_ARGB32 : QImage::Format_RGB32);
}

} // namespace

CP::CP(IContent *content, CFlipdoc *document, int pageNo, int index)
    : m_pageNo(pageNo)
    , m_index(index)
    , m_content(content)
    , m_document(document)
{
}

CP::~CP() = default;

bool CP::isCenterfold() const
{
    // Without content the answer is the one ReleaseThruContent saved, so geometry and side still
    // work for a page that is only held.
    return m_content ? m_content->getCenterfold() : m_centerfold;
}

bool CP::liesLeft() const
{
    return isCenterfold() || m_document->liesLeft(m_pageNo);
}

const CGeometry &CP::FlipdocGeometry() const
{
    return m_document->geometry();
}

bool CP::getImageLoaded() const
{
    return (m_image && m_image->state() != LS_Unloaded) || isGenerated(m_content);
}

// Makes the widget on first demand, from the content's factory if that supplies one, else a plain
// CPageWidget. A non-null result has raised two counts and needs one ReleaseWidget; null has
// raised none and must not be released.
CPageWidget *CP::HoldWidget()
{
    if (!m_widget && m_content) {
        const int width = FlipdocGeometry().widgetWidth(isCenterfold());
        const int height = FlipdocGeometry().contentHeight;
        if (IPluginPageFactory *factory = m_content->GetPageFactory())
            m_widget.reset(factory->CreateWidget(this, m_index, width, height));
        if (!m_widget)
            m_widget = std::make_unique<CPageWidget>(this);
        m_widget->setGeometry(0, 0, width, height);
    }
    if (!m_widget)
        return nullptr;
    ++m_widget->m_holds;
    ++m_holds;
    return m_widget.get();
}

void CP::ReleaseWidget()
{
    if (m_widget && --m_widget->m_holds == 0) {
        // The last holder is leaving. If the widget got further than the picture, its state is
        // copied now, since it is lost with the widget. Equal refresh counts mean the picture has
        // that state already.
        const bool isAhead = m_image && m_image->m_state != LS_Loaded
            && (m_widget->status() == LS_Loaded || m_widget->progress() > m_image->m_progress);
        if (isAhead && m_image->m_copiedRefresh != m_image->m_refreshCount)
            m_image->CopyImage();
        m_widget->setHost(nullptr); // while the whole page widget still exists
        m_widget.reset();
        releaseBackground();
    }
    // Stays last, as it may delete the agent.
    releaseAgent();
}

CPageImage *CP::HoldImage(_EUsageContext context)
{
    if (!m_image)
        m_image = std::make_unique<CPageImage>(this); // gets its size with its first drawing
    // Counted before the first return, so that every way out, also for an unloadable page, is
    // matched by one ReleaseImage.
    ++m_image->m_holds;
    ++m_holds;
    if (m_unloadable || !m_content)
        return m_image.get();

    // Asking also notes the new count, so the answer is true just once and has to be kept in
    // m_backgroundDirty here.
    if (GetBackgroundChanged()) {
        m_image->m_backgroundDirty = true;
        if (m_widget && m_widget->status() == LS_Loaded)
            m_widget->RefreshBackground();
    }
    // Both states are reset together: with the widget still counted as loaded, the code below
    // would copy it instead of queueing a load.
    if (m_widget && m_widget->QueueItAgain()) {
        m_image->m_state = LS_Unloaded;
        m_widget->m_status = LS_Unloaded;
    }
    const _ELoadStatus state = m_image->m_state;
    if (state == LS_Reserved || (state == LS_Loaded && !m_image->needsFullRedraw()))
        return m_image.get();

    // Keeps the widget for the rest of this method. A queued load takes its own hold in
    // LoadWhenPossible, so the widget outlives this one.
    const CWidgetHold hold(this);
    if (!hold)
        return m_image.get();
    // The widget is loaded, or further on than an unfinished picture, so copying is enough and no
    // load is started.
    if (m_widget->status() == LS_Loaded
        || (state != LS_Loaded && m_widget->progress() > m_image->m_progress)) {
        m_image->CopyImage();
        return m_image.get();
    }
    // A generated page shows what it has at once, and its load follows all the same.
    if (state != LS_Loaded && isGenerated(m_content))
        m_image->CopyImage();
    if (context == UC_Print)
        loadAtOnce();
    else
        LoadWhenPossible(); // until then a picture of another size or paper stays
    return m_image.get();
}

void CP::ReleaseImage()
{
    if (m_image && --m_image->m_holds == 0) {
        m_image.reset();
        releaseBackground();
    }
    releaseAgent();
}

void CP::HoldThruContent()
{
    ++m_holds;
}

void CP::ReleaseThruContent()
{
    // Must come before m_content is cleared, because isCenterfold still asks the content.
    m_centerfold = isCenterfold();
    m_content = nullptr;
    // A page outside the queue may still have the hold that NotifyDeQueued leaves after a partial
    // load; it is given back here.
    if (m_queued)
        CApplication::m_app->loadScheduler()->Dequeue(this); // unless it is being loaded
    else
        releaseQueueHold();
    releaseAgent();
}

void CP::releaseAgent()
{
    if (--m_holds == 0)
        delete this;
}

// Callers hold the agent once more.
void CP::releaseQueueHold()
{
    // The flag is cleared before the release, so the hold is given back once and the member is not
    // touched after it.
    if (std::exchange(m_queueHold, false))
        ReleaseWidget();
}

// The paper is kept while there is something that was drawn on it.
void CP::releaseBackground()
{
    if (m_widget || m_image)
        return;
    m_background.reset();
    // Change counts start at 0 or higher, so -1 makes the next GetBackgroundChanged report a
    // change.
    m_backgroundStamp = -1;
}

// Without reload a loaded widget keeps its status, and the next HoldImage merely copies from it.
// With reload its status is reset too, so HoldImage has to queue a load, even for a page that was
// marked unloadable.
void CP::Invalidate(bool reload)
{
    if (m_image) {
        m_image->m_backgroundDirty = true;
        m_image->m_state = LS_Unloaded;
    }
    if (!reload)
        return;
    m_unloadable = false;
    if (m_widget)
        m_widget->m_status = LS_Unloaded;
}

void CP::LoadWhenPossible()
{
    if (!m_content || !m_widget || !m_image || m_queued)
        return;
    // After a partial pass the hold is still there. Taking a second one would leave the widget
    // held for good, since releaseQueueHold gives back only one.
    if (!m_queueHold)
        m_queueHold = HoldWidget() != nullptr;
    CApplication::m_app->loadScheduler()->Enqueue(this);
}

// Used while HoldImage has its own hold on the widget. When the document is printing, the page is
// loaded within this call, so the copy that follows has the result.
void CP::loadAtOnce()
{
    if (m_document->printing)
        m_widget->m_status = m_widget->FastLoad();
    m_image->CopyImage();
}

void CP::AddImageListener(IImageListener *listener)
{
    // The picture is held only if the manager accepted the listener, and released only if it
    // removed one; this keeps the holds in step with the registrations.
    if (CApplication::m_app->imageListeningMgr()->AddListener(m_listeners, listener))
        HoldImage(UC_Listen);
}

void CP::RemoveImageListener(IImageListener *listener)
{
    if (CApplication::m_app->imageListeningMgr()->RemoveListener(m_listeners, listener))
        ReleaseImage();
}

void CP::BroadcastImageListeners()
{
    CApplication::m_app->imageListeningMgr()->Broadcast(m_listeners, this);
}

void CP::OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side)
{
    if (!m_widget)
        return;
    if (m_widget->status() != LS_Loaded)
        LoadWhenPossible();
    m_widget->OnPresenting(cause, view, editable, side);
}

// The page may have been edited: its picture gets the last state.
void CP::OnUnpresenting(_ECausedBy cause, _ESide)
{
    if (m_widget && m_widget->status() == LS_Loaded
        && (cause == CB_Navigation || cause == CB_Resize))
        m_widget->RefreshImage(false);
}

void CP::PrintThisPage(QPainter *painter, const QRect &page, const QRect &content)
{
    const CWidgetHold hold(this);
    if (!hold)
        return;
    // Both states are noted before HoldImage, which may change them by loading for the paper.
    const _ELoadStatus widgetStatus = m_widget->status();
    const _ELoadStatus pictureState = m_image ? m_image->m_state : LS_Unloaded;

    HoldImage(UC_Print);
    m_widget->PrintOnTo(painter, page, content);

    // What was loaded for the paper only does not count on the screen, where it may be blank.
    if (widgetStatus != LS_Loaded)
        m_widget->m_status = widgetStatus;
    if (pictureState != LS_Loaded) {
        m_image->m_state = pictureState;
        // Makes the next HoldImage or copy deal with the paper anew instead of trusting what was
        // drawn for printing.
        m_image->m_backgroundDirty = true;
    }
    ReleaseImage();
}

std::shared_ptr<CPageBackground> CP::GetBackground()
{
    // A page whose content has gone keeps the background it was last drawn with; only without one
    // does it fall back to the default for its side.
    if (!m_content && m_background)
        return m_background;

    const std::shared_ptr<CPageBackground> current = m_content
        ? m_document->pageBackground(m_content, m_pageNo)
        : m_document->backgrounds().DefaultBkgnd(isCenterfold(), liesLeft());
    // Two shared backgrounds may both have change count 0, so the count alone would not show the
    // switch. Resetting the stamp to -1 does. Nothing is remembered for a page without widget and
    // picture, as releaseBackground would not be called to drop it.
    if (current != m_background && (m_widget || m_image)) {
        m_background = current;
        m_backgroundStamp = -1;
    }
    return current;
}

void CP::SetBackground(const QString &path, bool tiled, int kindOrColour)
{
    if (!m_content)
        return;
    m_content->AsObject()->setBackground(path, tiled, kindOrColour);
    if (m_image)
        m_image->m_backgroundDirty = true;
}

bool CP::GetBackgroundChanged()
{
    // GetBackground goes first because it may reset the stamp. With stamp 3 and count 4 the answer
    // is true and 4 is stored; asked again, it is false.
    const int stamp = GetBackground()->changeCount;
    return std::exchange(m_backgroundStamp, stamp) != stamp;
}

void CP::SetBackgroundChanged()
{
    m_backgroundStamp = GetBackground()->changeCount;
}

void CP::DrawPageNumber()
{
    if (!m_image || m_image->m_pageNumberChanges == m_document->pageNumberChanges)
        return;
    m_image->m_pageNumberChanges = m_document->pageNumberChanges;
    // Cleared before the style is looked at, so that numbers switched off leave no old label
    // behind.
    m_image->pageNoLabel = {};
    m_image->pageNoLabel2 = {};
    const CTextType *const style = m_document->pageNumberStamp.get();
    if (!style || !style->shown)
        return;
    const int density = FlipdocGeometry().density;
    m_image->pageNoLabel = labelPicture(QString::number(m_pageNo), *style, density);
    // A centerfold covers two page numbers: one that starts at 6 gets the labels 6 and 7.
    if (isCenterfold())
        m_image->pageNoLabel2 = labelPicture(QString::number(m_pageNo + 1), *style, density);
}

void CP::DrawPageFileName()
{
    if (!m_image || m_image->m_fileNameChanges == m_document->fileNameChanges)
        return;
    m_image->m_fileNameChanges = m_document->fileNameChanges;
    m_image->fileNameLabel = {};
    const CTextType *const style = m_document->fileNameStamp.get();
    const QString url = contentUrl(m_content);
    if (!style || !style->shown || url.isEmpty())
        return;
    // Only the last suffix is split off: "trip.day1.jpg" gives "trip.day1", and ".jpg" is added if
    // the style wants it.
    const QFileInfo file(url);
    QString name = file.completeBaseName();
    if (style->extension)
        name += '.' + file.suffix();
    m_image->fileNameLabel = labelPicture(name, *style, FlipdocGeometry().density);
}

void CP::CreatePopupMenu(QMenu *menu)
{
    CRepMenu *const commands = CApplication::m_RepMenu;
    if (!commands)
        return;
    CPgWidget *const editor = m_widget ? m_widget->host() : nullptr;
    IBookView *const view = bookViewOf(editor);
    commands->m_Flipview = view ? view : bookViewOf(menu); // the menu belongs to the view
    commands->m_ActiveWidget = editor;
    CBatch::m_CurSelectedContent = m_content;
    CRepMenu::emptyMenu(menu);
    commands->fillPageMenu(menu, *this);
}

// Puts aside on the GUI thread what ThreadedLoad works with: the widget and the picture size in
// dots, for example 1600 x 1200 for 800 x 600 at density 2. The labels are drawn here too, before
// the thread starts. Without content or widget m_loading is null and the load does nothing to the
// page.
void CP::SynBeforeThreadedLoad()
{
    m_loading = m_content ? m_widget.get() : nullptr;
    if (!m_loading)
        return;
    const CGeometry &geometry = FlipdocGeometry();
    m_pictureSize =
        QSize(geometry.pictureWidth(isCenterfold()), geometry.pageHeight) * geometry.density;
    DrawPageNumber();
    DrawPageFileName();
    m_loading->BeforeLoading();
}

_ELoadStatus CP::ThreadedLoad(ILoadThread *thread)
{
    m_loadResult = m_loading ? m_loading->ThreadedLoad(thread) : LS_Loaded;
    // The GUI thread, which draws the page now, finds the memory at hand: the turning leaves would
    // stand still meanwhile.
    keepPagePicturesReady(m_pictureSize);
    return m_loadResult;
}

void CP::SynAfterThreadedLoad()
{
    // m_loading is cleared in any case. If the content let go during the load, the result is
    // dropped.
    if (!std::exchange(m_loading, nullptr) || !m_content)
        return;
    m_widget->m_status = m_loadResult;
    m_widget->AfterLoaded();
}

void CP::NotifyLoadEnded(bool loaded, _ELoadStatus status)
{
    if (!loaded || !m_content || !m_widget)
        return;
    m_unloadable = false;
    m_widget->m_status = status;
    if (status == LS_Loaded || status == LS_Partial)
        m_widget->RefreshImage(false);
}

bool CP::NoLongerNeedToLoad()
{
    // Listeners decide, not holds: a picture that is held but has no listener is not worth a load.
    return !m_listeners || !m_content;
}

bool CP::IsImageListening()
{
    return m_listeners;
}

void CP::NotifyQueued()
{
    m_queued = true;
}

// A page that is partly loaded keeps its widget, so that it can go on from there.
void CP::NotifyDeQueued(bool definitely)
{
    // Cleared first, so that LoadWhenPossible can queue the page again. With LS_Partial the hold
    // stays and the next pass continues in the same widget; any other status gives it back.
    m_queued = false;
    if (definitely || !m_content || !m_widget || m_widget->status() != LS_Partial)
        releaseQueueHold(); // last: this may delete the agent
}

void CP::NotifyUnloadable()
{
    m_unloadable = true;
}

QString CP::Peek(int detail)
{
    const QString name = m_content ? m_content->Name() : QString();
    if (detail == 0)
        return QString("Pg %1 = %2").arg(QString::number(m_pageNo), name);
    if (detail != 1)
        return {};

    // The status number picks the letter, so the order of the letters has to follow the enum.
    const auto letter = [](_ELoadStatus status) { return QString("ULsP").mid(status, 1); };
    QString widget = "nil";
    if (m_widget)
        widget = letter(m_widget->status()) + ',' + QString::number(m_widget->m_holds);
    QString image = "nil";
    if (m_image) {
        image = letter(m_image->m_state) + ',' + QString::number(m_image->m_holds);
        // Shows the number of listeners: the bits 101 give "(2)".
        if (m_listeners)
            image += '(' + QString::number(std::popcount(unsigned(m_listeners))) + ')';
    }
    // The texts go in with one arg call, so a "%1" within the name is not taken for a place to
    // fill.
    return QString("%1Pg %2: %3, Wid=%4, Img=%5,   %6")
        .arg(m_queued ? "Q" : "", QString::number(m_pageNo), QString::number(m_holds), widget,
             image, name);
}
