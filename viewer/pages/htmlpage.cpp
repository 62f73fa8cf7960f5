#include "viewer/pages/htmlpage.h"

#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/cflipimage.h"
#include "dialogs/messages.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "printing/printjob.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/albumpage.h"
#include "viewer/pages/ipagelistener.h"

#include <QAbstractTextDocumentLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QPrinter>
#include <QScrollBar>
#include <QThread>
#include <QUrl>

#include <algorithm>
#include <utility>

namespace
{

constexpr double BrowserDpi = 96; // of the pixels that web pages name
constexpr int ClickDistance = 9;

// Where a reference on a web page leads: full path or address.
QString resolve(const QString &page, const QString &reference)
{
    const QString text = reference.trimmed();
    if (text.startsWith(QStringLiteral("file:"), Qt::CaseInsensitive))
        return QUrl(text).toLocalFile();
    if (TPathUtil::IsUrl(text))
        return text;
    if (TPathUtil::IsUrl(page)) {
        const QString address = QUrl(TPathUtil::AddressOf(page)).resolved(QUrl(text)).toString();
        if (TPathUtil::IsOutsideBook(address))
            return address;
    }
    const QString path = text.section(u'#', 0, 0).section(u'?', 0, 0);
    return TPathUtil::CombinePath(TPathUtil::ExtractPath(page),
                                  QUrl::fromPercentEncoding(path.toUtf8()));
}

HtmlPage readPage(const QString &location, QSize room)
{
    HtmlPage page;
    const QString file = LocalFileOf(location);
    const std::optional<QByteArray> bytes = file.isEmpty() ? std::nullopt : ReadFileBytes(file);
    if (!bytes) {
        page.text.html = QStringLiteral("<img src=\"0\">");
        page.pictures = {QImage(TPathUtil::GetPageNotFoundPicture())
                             .scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation)};
        return page;
    }
    page.text = HtmlForBrowser(*bytes);
    for (const HtmlText::Picture &wanted : std::as_const(page.text.pictures)) {
        if (QThread::currentThread()->isInterruptionRequested()) // the viewer closes
            break;
        const QString path = LocalFileOf(resolve(location, wanted.name));
        const QSize whole = path.isEmpty() ? QSize() : PictureSize(path);
        QImage picture;
        if (wanted.isBackground && !whole.isEmpty()) {
            picture = ReadPicture(path).copy(QRect(QPoint(), whole.boundedTo(room)));
        } else if (!whole.isEmpty()) {
            const QSize size = fittedSize(whole, room);
            picture = ReadPicture(path, size == whole ? QSize() : size);
            // Its place on the page stays as large as the picture is.
            picture.setDevicePixelRatio(double(picture.width()) / whole.width());
            page.hasSmallerPictures |= size != whole;
        }
        page.pictures.append(picture);
    }
    return page;
}

// The address in "javascript:launchwin('address');", by which pages open others. Empty: none.
QString launchedAddress(const QString &script)
{
    const qsizetype call = script.indexOf(QStringLiteral("launchwin"), 0, Qt::CaseInsensitive);
    if (call < 0)
        return {};
    const auto isQuote = [](QChar c) { return c == u'\'' || c == u'"'; };
    const auto start = std::find_if(script.cbegin() + call, script.cend(), isQuote);
    if (start == script.cend())
        return {};
    const auto end = std::find(start + 1, script.cend(), *start);
    return QString(start + 1, end - start - 1);
}

} // namespace

TCustomWebBrowser::TCustomWebBrowser(QWidget *host, THtmlPage &page)
    : QTextBrowser(host)
    , m_page(page)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus); // the book turns its leaves with the keys
    setOpenLinks(false);
    QPalette colours;
    colours.setColor(QPalette::Base, Qt::white);
    colours.setColor(QPalette::Text, Qt::black);
    colours.setColor(QPalette::Link, Qt::blue);
    setPalette(colours);
    QFont font(QStringLiteral("serif"));
    font.setPixelSize(16);
    document()->setDefaultFont(font);
    hide(); // until there is a page: the paper shows
}

void TCustomWebBrowser::setPage(HtmlPage page)
{
    m_shown = std::move(page);
    const int scrolled = verticalScrollBar()->value();
    document()->setDefaultStyleSheet(m_shown.text.styleSheet);
    setHtml(m_shown.text.html);
    verticalScrollBar()->setValue(scrolled);
    show();
}

QVariant TCustomWebBrowser::loadResource(int type, const QUrl &name)
{
    bool isNumber = false;
    const int place = name.toString().toInt(&isNumber);
    return type == QTextDocument::ImageResource && isNumber
        ? m_shown.pictures.value(place) // none for a number that the page itself has made up
        : QVariant();
}

void TCustomWebBrowser::print(QPainter &painter, const QRectF &target)
{
    const QRect seen(horizontalScrollBar()->value(), verticalScrollBar()->value(), width(),
                     height());
    painter.save();
    painter.translate(target.topLeft());
    painter.scale(target.width() / seen.width(), target.height() / seen.height());
    painter.translate(-seen.topLeft());
    painter.setClipRect(seen, Qt::IntersectClip);
    painter.fillRect(seen, Qt::white);
    document()->drawContents(&painter, seen);
    painter.restore();
}

// The whole document, on as many sheets as it needs.
void TCustomWebBrowser::PrintDocument()
{
    QPrinter printer(QPrinter::HighResolution);
    const QPointer<QWidget> self(this); // the album may be closed meanwhile
    if (!askForPrinter(printer, PrinterDialog::Sheet, window()) || !self)
        return;
    const std::unique_ptr<QTextDocument> copy(document()->clone(this)); // with our pictures
    QSizeF sheet = printer.pageLayout().paintRect(QPageLayout::Inch).size() * BrowserDpi;
    copy->setPageSize(sheet);
    const double reduction = std::max(1.0, copy->size().width() / sheet.width()); // of a wide page
    sheet *= reduction;
    copy->setPageSize(sheet);
    printer.setDocName(TPathUtil::ExtractName(m_page.ContentUrl()));
    const QString reason = runPrintJob(printer, [&](QPainter &painter) {
        const double scale = printer.resolution() / BrowserDpi / reduction;
        painter.scale(scale, scale);
        const int count = copy->pageCount();
        for (int i = 0; i < count; ++i) {
            if (i > 0)
                printer.newPage();
            const int page = isLastSheetFirst(printer) ? count - 1 - i : i;
            painter.save();
            painter.translate(0, -page * sheet.height());
            copy->drawContents(&painter, QRectF(QPointF(0, page * sheet.height()), sheet));
            painter.restore();
        }
    });
    if (!reason.isEmpty())
        showMessage(window(), tr("The page was not printed.") + u'\n' + reason);
}

QTextFormat TCustomWebBrowser::formatAt(QPoint position) const
{
    return document()->documentLayout()->formatAt(
        position + QPoint(horizontalScrollBar()->value(), verticalScrollBar()->value()));
}

// The tool tips are our own notes.
bool TCustomWebBrowser::viewportEvent(QEvent *event)
{
    return event->type() == QEvent::ToolTip || QTextBrowser::viewportEvent(event);
}

void TCustomWebBrowser::mousePressEvent(QMouseEvent *event)
{
    m_mouseDown = event->position().toPoint();
    m_isSecondPress = false;
    QTextBrowser::mousePressEvent(event);
}

void TCustomWebBrowser::mouseDoubleClickEvent(QMouseEvent *event)
{
    m_isSecondPress = true;
    QTextBrowser::mouseDoubleClickEvent(event);
}

void TCustomWebBrowser::mouseMoveEvent(QMouseEvent *event)
{
    QTextBrowser::mouseMoveEvent(event);
    const QTextCharFormat text = formatAt(event->position().toPoint()).toCharFormat();
    if (!text.anchorHref().isEmpty()) {
        viewport()->setCursor(Qt::PointingHandCursor);
    } else if (!text.toolTip().isEmpty()) {
        viewport()->setCursor(Qt::ArrowCursor);
    } else {
        viewport()->unsetCursor(); // that of the book: a click turns the leaf
        if (!event->buttons())
            static_cast<THtmlPgWidget *>(parentWidget())->forward(event);
    }
    if (IPageListener *const book = m_page.listener())
        book->ShowStatus(text.anchorHref().isEmpty() ? QString()
                                                     : m_page.resolved(text.anchorHref()));
}

void TCustomWebBrowser::mouseReleaseEvent(QMouseEvent *event)
{
    QTextBrowser::mouseReleaseEvent(event);
    const QPoint way = event->position().toPoint() - m_mouseDown;
    if (std::max(std::abs(way.x()), std::abs(way.y())) > ClickDistance) {
        if (textCursor().hasSelection())
            setFocus(); // for copying
        return;
    }
    if (event->button() != Qt::LeftButton)
        return;
    const QTextFormat format = formatAt(event->position().toPoint());
    const QTextCharFormat text = format.toCharFormat();
    if (!text.anchorHref().isEmpty()) {
        if (!m_isSecondPress) // the first one has followed it
            followLink(format);
    } else if (text.toolTip().isEmpty()) {
        clearSelection(); // of a few letters
        static_cast<THtmlPgWidget *>(parentWidget())->forward(event); // may delete this widget
    }
}

void TCustomWebBrowser::clearSelection()
{
    QTextCursor cursor = textCursor();
    cursor.clearSelection();
    setTextCursor(cursor);
}

void TCustomWebBrowser::followLink(const QTextFormat &link)
{
    QString address = link.toCharFormat().anchorHref();
    if (address.startsWith(u'#')) {
        scrollToAnchor(address.mid(1));
        return;
    }
    if (address.startsWith(QStringLiteral("javascript:"), Qt::CaseInsensitive))
        address = launchedAddress(address);
    IPageListener *const book = m_page.listener();
    if (!book || address.isEmpty())
        return;
    QString location = m_page.resolved(address);
    const qsizetype place = address.indexOf(u'#');
    if (place >= 0 && !TPathUtil::IsOutsideBook(location))
        location += QUrl::fromPercentEncoding(address.mid(place).toUtf8());
    book->FollowLink(location, link.toCharFormat().toolTip());
}

void TCustomWebBrowser::contextMenuEvent(QContextMenuEvent *event)
{
    const QTextFormat format = formatAt(viewport()->mapFrom(this, event->pos()));
    const QString link = format.toCharFormat().anchorHref();
    m_link = link.isEmpty() ? QString() : m_page.resolved(link);
    const int place = format.isImageFormat() ? format.toImageFormat().name().toInt() : -1;
    m_picture = place >= 0 && place < m_shown.text.pictures.size()
        ? m_page.resolved(m_shown.text.pictures.at(place).name)
        : QString();
    event->ignore(); // the book opens the menu of the page
}

void TCustomWebBrowser::fillMenu(QMenu *menu, QAction *centerfold)
{
    const QString link = std::exchange(m_link, {});
    const QString picture = std::exchange(m_picture, {});
    const auto add = [this, menu](const QString &text, bool isEnabled, auto command) {
        QAction *const action = menu->addAction(text, this, command);
        action->setEnabled(isEnabled);
        return action;
    };
    add(tr("Open in Current Window"), !link.isEmpty(), [this, link] {
        if (IPageListener *const book = m_page.listener())
            book->OpenInPlace(link, m_page.Content());
    });
    add(tr("&Information"), true, [this, link, picture] {
        IPageListener *const book = m_page.listener();
        if (!book)
            return;
        book->ShowInformation(!link.isEmpty()          ? link
                                  : !picture.isEmpty() ? picture
                                                       : m_page.ContentUrl());
    });
    menu->addSeparator();
    if (TUtil::AllowPrint)
        add(tr("&Print"), true, [this] { m_page.PrintDocument(); });
    menu->addAction(centerfold);
    menu->addSeparator();
    add(tr("Copy Link"), !link.isEmpty(), [link] { QGuiApplication::clipboard()->setText(link); });
    if (TUtil::AllowPrint) {
        add(tr("&Save Picture As"), !picture.isEmpty(),
            [this, picture] { TUtil::SaveUrlAs(window(), picture); });
        add(tr("Save As..."), true, [this] { TUtil::SaveUrlAs(window(), m_page.ContentUrl()); });
    }
}

void TCustomWebBrowser::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right)
        event->ignore(); // turns the leaves
    else
        QTextBrowser::keyPressEvent(event);
}

// Letting go of Ctrl copies what is selected.
void TCustomWebBrowser::keyReleaseEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Control && textCursor().hasSelection())
        copy();
    QTextBrowser::keyReleaseEvent(event);
}

THtmlPage::THtmlPage(CP *agent)
    : LoadedPage(agent)
{
    m_redraw.setSingleShot(true);
    m_redraw.setInterval(200);
    connect(&m_redraw, &QTimer::timeout, this, [this] { RefreshImage(false); });
}

TCustomWebBrowser *THtmlPage::browser() const
{
    return host() ? static_cast<THtmlPgWidget *>(host())->browser() : nullptr;
}

IPageListener *THtmlPage::listener() const
{
    return host() ? dynamic_cast<IPageListener *>(host()->parentWidget()) : nullptr;
}

QString THtmlPage::resolved(const QString &reference) const
{
    return resolve(ContentUrl(), reference);
}

bool THtmlPage::FindFirst()
{
    if (!browser() || TUtil::SearchText.isEmpty())
        return false;
    m_isSought = !isRead();
    browser()->moveCursor(QTextCursor::Start);
    return FindNext();
}

bool THtmlPage::FindNext()
{
    if (!browser() || TUtil::SearchText.isEmpty())
        return false;
    if (browser()->find(TUtil::SearchText, TUtil::SearchOptions))
        return true;
    browser()->moveCursor(QTextCursor::Start);
    return false;
}

void THtmlPage::PrintDocument()
{
    const CWidgetHold hold(agent()); // the album may be closed meanwhile
    FastLoad();
    browser()->PrintDocument();
}

void THtmlPage::redrawSoon()
{
    m_redraw.start();
}

std::function<HtmlPage()> THtmlPage::reader() const
{
    return [url = ContentUrl(), size = size()] { return readPage(url, size); };
}

void THtmlPage::adopt(HtmlPage page)
{
    m_readFor = size();
    browser()->resize(m_readFor);
    browser()->setPage(std::move(page));
    if (m_isSought)
        FindFirst();
    showLinkedPlace();
}

void THtmlPage::showLinkedPlace()
{
    if (!isRead() || !host()->isVisible())
        return; // it is called again
    IPageListener *const book = listener();
    if (const QString place = book ? book->TakePlace(Content()) : QString(); !place.isEmpty())
        browser()->scrollToAnchor(place);
}

void THtmlPage::OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side)
{
    LoadedPage::OnPresenting(cause, view, editable, side);
    showLinkedPlace();
}

bool THtmlPage::DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter)
{
    if (!CPageWidget::DrawOnTo(target, origin, painter) || !isRead() || size().isEmpty())
        return false;
    if (browser()->hasSmallerPictures() && size().boundedTo(m_readFor) != size())
        reloadSoon();
    if (target) {
        // To render it in a hidden book Qt would lay out the whole window, and the book would draw
        // this page once more meanwhile.
        if (const QWidget *const book = host()->parentWidget(); book && !book->isVisible()) {
            redrawSoon();
            return false;
        }
        browser()->resize(size());
        QPainter pagePainter(target->GetImage());
        browser()->render(&pagePainter, origin);
    }
    return true; // on the screen the browser shows itself
}

void THtmlPage::PrintOnTo(QPainter *painter, const QRect &page, const QRect &content)
{
    FastLoad();
    CPageWidget::PrintOnTo(painter, page, content);
    browser()->print(*painter, content);
}

THtmlPgWidget::THtmlPgWidget(THtmlPage *page)
    : CPgWidget(page)
    , m_browser(new TCustomWebBrowser(this, *page))
{
    for (const QScrollBar *const bar :
         {m_browser->horizontalScrollBar(), m_browser->verticalScrollBar()})
        connect(bar, &QScrollBar::valueChanged, page, &THtmlPage::redrawSoon);
}

void THtmlPgWidget::forward(QMouseEvent *event)
{
    QMouseEvent copy(event->type() == QEvent::MouseMove ? QEvent::MouseMove
                                                        : QEvent::MouseButtonPress,
                     event->position(), event->scenePosition(), event->globalPosition(),
                     event->button(), event->button(), event->modifiers());
    copy.setTimestamp(event->timestamp());
    if (copy.type() == QEvent::MouseMove)
        mouseMoveEvent(&copy);
    else
        mousePressEvent(&copy);
}

void THtmlPgWidget::resizeEvent(QResizeEvent *event)
{
    CPgWidget::resizeEvent(event);
    m_browser->resize(event->size());
}

// The keys turn the leaves again.
void THtmlPgWidget::hideEvent(QHideEvent *event)
{
    if (m_browser->hasFocus() && parentWidget())
        parentWidget()->setFocus();
    CPgWidget::hideEvent(event);
}

QString THtmlPageType::GetSupportedMime() const
{
    return QStringLiteral("text/html;text/oeb-document");
}

QString THtmlPageType::GetSupportedExtensions() const
{
    return QStringLiteral(".html,.htm");
}

CPageWidget *THtmlPageType::CreateWidget(CP *agent, int, int, int)
{
    return new THtmlPage(agent);
}

CPgWidget *THtmlPageType::CreatePgWidget(CPageWidget *page)
{
    return new THtmlPgWidget(static_cast<THtmlPage *>(page));
}

// As it lies in the book, only larger.
QImage THtmlPageType::DrawFitted(const IContent *content, const QImage &, QSize screen)
{
    CP *const agent = static_cast<const CContent *>(content)->existingPage();
    if (!agent)
        return {};
    const CGeometry &book = agent->FlipdocGeometry();
    const QSize page(book.widgetWidth(agent->isCenterfold()), book.contentHeight);
    QImage picture(page.scaled(screen, Qt::KeepAspectRatio), QImage::Format_RGB32);
    QPainter painter(&picture);
    CApplication::m_app->waitForLoadThread();
    agent->PrintThisPage(&painter, picture.rect(), picture.rect());
    return picture;
}
