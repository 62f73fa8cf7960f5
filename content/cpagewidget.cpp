/*
 * Draws what all pages have in common, the paper, and lends the page's picture to the screen while
 * the widget itself has less to show. Drawing into the picture and drawing on the screen both go
 * through DrawOnTo(), whose result tells a page type whether its own content is still to be drawn.
 * Sizes and paper are asked of the agent each time.
 */
#include "content/cpagewidget.h"

#include "album/icontent.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpageimage.h"
#include "content/cpgwidget.h"
#include "content/ibookview.h"
#include "Kernel/pictures.h"

#include <QPainter>

CPageWidget::CPageWidget(CP *agent)
    : m_agent(agent)
{
}

CPageWidget::~CPageWidget()
{
    // The pointer is a QPointer: if the host has already gone with its parent window it is null
    // here, and nothing is deleted twice.
    delete m_host;
}

CPgWidget *CPageWidget::host() const
{
    return static_cast<CPgWidget *>(m_host.data());
}

void CPageWidget::setHost(CPgWidget *host)
{
    // Setting the present host again must not delete it; a different one replaces and deletes the
    // old.
    if (host != m_host)
        delete m_host;
    m_host = host;
}

void CPageWidget::markAlbumModified()
{
    if (CFlipdoc *const document = m_agent->document())
        document->markModified();
}

int CPageWidget::density() const
{
    return m_agent->FlipdocGeometry().density;
}

void CPageWidget::UpdateSize()
{
    const CGeometry &geometry = m_agent->FlipdocGeometry();
    setGeometry(5, 2, geometry.widgetWidth(m_agent->isCenterfold()), geometry.contentHeight);
}

_ELoadStatus CPageWidget::ThreadedLoad(ILoadThread *)
{
    return LS_Unloaded;
}

bool CPageWidget::DrawOnTo(CFlipImage *, QPoint, QPainter *painter)
{
    // CPageImage::CopyImage() has already put the paper into the picture, so only the page type's
    // content is left to draw.
    if (!painter)
        return true;
    const CPageImage *const image = m_agent->image();
    // This widget has at least as much as the picture, or there is no picture: lay the paper and
    // let the page type draw over it.
    if (!image || image->isBehind(*this)) {
        DrawBackground(nullptr, painter);
        return true;
    }
    if (image->state() == LS_Reserved)
        return true;
    // The picture shows more than this widget has loaded yet.
    painter->drawImage(QPoint(), *image->GetImage(), inDots(contentRect(), image->density()));
    return false;
}

// Of the content, within the page's picture.
QRect CPageWidget::contentRect() const
{
    // Only the size comes from m_rect. Its position is that within the view and says nothing about
    // the place in the picture.
    return {m_agent->FlipdocGeometry().contentOrigin(m_agent->liesLeft()), m_rect.size()};
}

void CPageWidget::DrawBackground(CFlipImage *target, QPainter *painter)
{
    const CFlipImage &paper = *m_agent->GetBackground()->PrepareImage();
    // Limits the copy to what the paper has: content of 500 by 700 at (10, 10) on paper of 400 by
    // 600 gives 390 by 590. The target position stays in pixels, while the part read from the
    // paper is in dots.
    const QRect rect = contentRect() & QRect(0, 0, paper.width(), paper.height());
    const QRect part = inDots(rect, paper.density());
    if (target)
        target->Paste(*paper.GetImage(), rect.x(), rect.y(), part.x(), part.y(), part.width(),
                      part.height());
    else
        painter->drawImage(QPoint(), *paper.GetImage(), part);
}

void CPageWidget::PrintOnTo(QPainter *painter, const QRect &page, const QRect &)
{
    const QImage &paper = *m_agent->GetBackground()->PrepareImage()->GetImage();
    PrintImageToPrinter(page.topLeft(), paper, painter, page.size());
}

// Only marks the picture. The new paper appears with the next CopyImage(), which clears the mark.
void CPageWidget::RefreshBackground()
{
    if (CPageImage *image = m_agent->image())
        image->m_backgroundDirty = true;
}

void CPageWidget::RefreshImage(bool redrawBackground)
{
    if (CPageImage *image = m_agent->image()) {
        ++image->m_refreshCount;
        // Or-ed in, so that a mark left by RefreshBackground() is not lost when this call asks for
        // no new background.
        image->m_backgroundDirty |= redrawBackground;
        image->CopyImage();
    }
    // Comes after the copy, so that listeners find the new drawing, and also when there is no
    // picture.
    m_agent->BroadcastImageListeners();
}

IContent *CPageWidget::Content() const
{
    return m_agent->content();
}

QString CPageWidget::ContentUrl() const
{
    return contentUrl(Content());
}

IPluginPageFactory *CPageWidget::PageFactory() const
{
    return Content() ? Content()->GetPageFactory() : nullptr;
}

int CPageWidget::RelativePageNum() const
{
    return m_agent->index();
}

CPageWidget *CPageWidget::getLeftWidget() const
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    if (const IBookView *view = bookViewOf(host()))
        view->GetFaceWidgets(left, right);
    return left;
}

CPageWidget *CPageWidget::getRightWidget() const
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    if (const IBookView *view = bookViewOf(host()))
        view->GetFaceWidgets(left, right);
    return right;
}

bool CPageWidget::isShown(_ESide &side) const
{
    // The side is written only when the result is true; otherwise the caller's value stays as it
    // was.
    if (getLeftWidget() == this)
        side = SIDE_Left;
    else if (getRightWidget() == this)
        side = SIDE_Right;
    else
        return false;
    return true;
}
