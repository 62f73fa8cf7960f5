/*
 * Shows one picture or album page fitted to the whole screen, in a single window that is made on
 * first use. setUrl or setContent names what to show, and LoadAll then loads and shows it. Loading
 * works in dots of the album's screen and uses the request up, so a later LoadAll without a new
 * one shows the same picture again. A click or Escape only hides the window; the pixmap stays.
 */
#include "content/cfullscreen.h"

#include "album/icontent.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/crepmenu.h"
#include "content/ibookview.h"
#include "content/ipluginpagefactory.h"
#include "flp/cflppage.h"
#include "Kernel/capplication.h"
#include "Kernel/pictures.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScreen>

#include <utility>

namespace
{

const IBookView *currentView()
{
    return CApplication::m_RepMenu ? CApplication::m_RepMenu->m_Flipview : nullptr;
}

// The screen that the album is on.
const QScreen &albumScreen()
{
    const IBookView *const view = currentView();
    return view ? *const_cast<IBookView *>(view)->viewWidget()->screen()
                : *QApplication::primaryScreen();
}

// As large as it is shown on a screen of that many dots, which are density for each pixel.
QImage loadFitted(const QString &path, const QImage &background, QSize screen, double density)
{
    // A readable page file with a size is scaled to the screen, up as well as down. Others start
    // from their size times the density: 800 pixels ask for 1600 dots at density 2, so they look
    // as large as on a plain screen.
    if (isPageFile(path)) {
        CFlpPage page;
        page.readFile(path);
        const bool fills = !page.isUnreadable() && !page.size.isEmpty();
        return CFlpPage::GetFlpImage(path, background,
                                     fills ? page.size.scaled(screen, Qt::KeepAspectRatio)
                                           : fittedSize(page.size * density, screen));
    }
    const QSize whole = PictureSize(path);
    const QSize size = fittedSize(whole * density, screen);
    // Reading at the smaller size spares decoding all pixels into memory; a picture to be enlarged
    // is read whole and scaled below.
    const QImage picture = ReadPicture(path, size.width() < whole.width() ? size : QSize());
    return picture.size() == size || !size.isValid()
        ? picture
        : picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

} // namespace

CFullScreen::CFullScreen()
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
{
    setObjectName("FullScreen");
    setAttribute(Qt::WA_OpaquePaintEvent);
}

CFullScreen &CFullScreen::window()
{
    if (!m_FullScreen)
        m_FullScreen.reset(new CFullScreen);
    return *m_FullScreen;
}

QImage CFullScreen::PageBackground(const IContent *content, QSize screen)
{
    CFlipdoc *const document = currentView() ? currentView()->GetFlipdoc() : nullptr;
    // The aux data is the content's first page number, as the document last computed it.
    CP *const agent = document ? document->GetPage(content->getAuxData()) : nullptr;
    if (!agent)
        return {};
    CPageBackgroundMgr::Sizes &sizes = document->backgrounds().sizes;
    // The background is drawn at the size set in the manager, which the book shares. The screen's
    // size is therefore lent only for this drawing, and the copy keeps the result apart from the
    // raster.
    const CPageBackgroundMgr::Sizes bookSizes =
        std::exchange(sizes, {screen.width(), screen.width(), screen.height()});
    const QImage background = agent->GetBackground()->PrepareImage()->GetImage()->copy();
    sizes = bookSizes;
    return background;
}

void CFullScreen::setUrl(const QString &path)
{
    window().m_url = path;
    // Each setter clears the other's request, so the last one called counts.
    window().m_content = nullptr;
}

void CFullScreen::setContent(IContent *content)
{
    window().m_url.clear();
    window().m_content = content;
}

void CFullScreen::LoadAll()
{
    CFullScreen &window = CFullScreen::window();
    if (!window.m_url.isEmpty() || window.m_content)
        window.load(); // else the last picture shows again
    // Loading clears the old pixmap first, so a failure ends here and does not bring up the
    // previous picture.
    if (window.m_pixmap.isNull())
        return;
    // The geometry comes before showFullScreen, so that the window fills the album's screen.
    window.setGeometry(albumScreen().geometry());
    window.showFullScreen();
    window.raise();
    window.activateWindow();
    window.setFocus();
}

void CFullScreen::load()
{
    const double density = albumScreen().devicePixelRatio();
    // In dots: 1440 by 900 pixels at density 2 are 2880 by 1800.
    const QSize screen = (QSizeF(albumScreen().size()) * density).toSize();
    // Both requests are taken out, so no pointer to a content is kept after loading. One of them
    // must be set, since an empty path leads to the content.
    const IContent *const content = std::exchange(m_content, nullptr);
    QString path = std::exchange(m_url, {});
    QImage background;
    if (path.isEmpty()) {
        path = contentUrl(content);
        if (!path.isEmpty())
            background = PageBackground(content, screen);
    }
    m_pixmap = {};
    if (path.isEmpty())
        return;

    IPluginPageFactory *const type = content ? content->GetPageFactory() : nullptr;
    // The page type draws first; a null picture from it falls back to the file.
    QImage picture = type ? type->DrawFitted(content, background, screen) : QImage();
    if (picture.isNull())
        picture = loadFitted(path, background, screen, density);
    if (picture.isNull())
        return;
    // With a background the pixmap fills the screen and the picture goes in its middle. Without
    // one it is just the picture, and paintEvent adds the black around it.
    m_pixmap = QPixmap::fromImage(background.isNull() ? OnWhite(picture) : background);
    if (!background.isNull())
        QPainter(&m_pixmap).drawImage((screen.width() - picture.width()) / 2,
                                      (screen.height() - picture.height()) / 2, picture);
    // From here on the pixmap measures in pixels: 2880 dots at density 2 are painted 1440 wide.
    m_pixmap.setDevicePixelRatio(density);
}

void CFullScreen::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // The widget is marked as opaque, so Qt does not clear it and the paint has to cover every
    // pixel.
    painter.fillRect(rect(), Qt::black);
    const QSize size = m_pixmap.deviceIndependentSize().toSize();
    painter.drawPixmap((width() - size.width()) / 2, (height() - size.height()) / 2, m_pixmap);
}

void CFullScreen::mousePressEvent(QMouseEvent *event)
{
    // QWidget hands a double click on to this handler, so it arrives here as well.
    if (event->type() != QEvent::MouseButtonDblClick) // whose first press has opened it
        hide();
}

void CFullScreen::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        hide();
}
