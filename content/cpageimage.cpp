/*
 * Keeps a page's picture in step with the page widget that draws its content. CopyImage() either
 * lays the picture out anew on its paper or, when the widget has at least as much to show,
 * repaints only the paper under the content; then the widget draws on top. The status, progress
 * and sizes noted on the way decide what the next call has to do.
 */
#include "content/cpageimage.h"

#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpagewidget.h"

CPageImage::CPageImage(CP *agent)
    : m_agent(agent)
{
}

QSize CPageImage::neededSize() const
{
    const CGeometry &geometry = m_agent->FlipdocGeometry();
    return {geometry.widgetWidth(m_agent->isCenterfold()), geometry.contentHeight};
}

bool CPageImage::needsFullRedraw() const
{
    // A default QSize is -1 by -1, so a new picture differs from any real size and is laid out in
    // full the first time.
    return m_backgroundDirty || m_drawnSize != neededSize()
        || density() != m_agent->FlipdocGeometry().density
        || m_pictureWidth != m_agent->FlipdocGeometry().pictureWidth(m_agent->isCenterfold());
}

void CPageImage::CopyImage()
{
    if (!m_agent->content())
        return;
    CWidgetHold hold; // not when there is one: its last release may have called
    if (!m_agent->widget())
        hold = CWidgetHold(m_agent);
    CPageWidget *const widget = m_agent->widget();
    if (!widget)
        return;

    if (needsFullRedraw()) {
        const CGeometry &geometry = m_agent->FlipdocGeometry();
        m_drawnSize = neededSize();
        m_pictureWidth = geometry.pictureWidth(m_agent->isCenterfold());
        m_backgroundDirty = false;
        // The old drawing is gone, and with this status isBehind() holds for a widget in any
        // status.
        m_state = LS_Unloaded;
        m_progress = 0;
        widget->UpdateSize();
        const std::shared_ptr<CPageBackground> background = m_agent->GetBackground();
        const QImage &paper = *background->PrepareImage()->GetImage();
        Lock();
        setDensity(geometry.density);
        Resize(m_pictureWidth, geometry.pageHeight, false);
        // Paper smaller than the picture would leave a strip that Paste() does not cover, so the
        // whole is made white first.
        if (paper.width() < GetImage()->width() || paper.height() < GetImage()->height())
            GetImage()->fill(Qt::white);
        Paste(paper, 0, 0);
        UnLock();
        m_agent->SetBackgroundChanged();
    } else if (isBehind(*widget)) {
        Lock();
        widget->DrawBackground(this, nullptr); // nothing may be drawn over itself
        UnLock();
    } else {
        return;
    }

    m_drawnOrigin = m_agent->FlipdocGeometry().contentOrigin(m_agent->liesLeft());
    Lock();
    widget->DrawOnTo(this, m_drawnOrigin, nullptr);
    UnLock();
    m_state = widget->status();
    m_progress = widget->progress();
    m_copiedRefresh = m_refreshCount;
}

bool CPageImage::isBehind(const CPageWidget &widget) const
{
    // A picture never steps back to a lesser drawing of the same layout: one copied at progress 40
    // accepts a partial widget at 40 but not at 39, and a loaded one accepts only a loaded widget.
    // A reserved one stays until a full redraw.
    switch (m_state) {
    case LS_Unloaded:
        return true;
    case LS_Loaded:
        return widget.status() == LS_Loaded;
    case LS_Partial:
        return widget.status() != LS_Unloaded
            && (widget.status() != LS_Partial || widget.progress() >= m_progress);
    case LS_Reserved:
        break;
    }
    return false;
}
