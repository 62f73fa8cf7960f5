// The page editor: selection, dragging and painting.

#include "pageeditor/cflppgwidget.h"

#include "album/icontent.h"
#include "content/imainframe.h"
#include "flp/cimageitem.h"
#include "Kernel/events.h"
#include "pageeditor/cpwflp.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <utility>

namespace
{

constexpr int HandleSize = 7;

bool isContextClick(const QMouseEvent &event)
{
    // A modifier counts only when it is held alone: a left click with Ctrl is a context click, one
    // with Ctrl and Shift is not.
    return event.button() == Qt::RightButton || event.modifiers() == Qt::ControlModifier
        || event.modifiers() == Qt::MetaModifier;
}

bool selectsObjects()
{
    return IMainFrame::mainFrame && IMainFrame::mainFrame->selectObjects();
}

} // namespace

CFlpPgWidget::CFlpPgWidget(CpwFlp *page)
    : CPgWidget(page)
{
}

CpwFlp *CFlpPgWidget::page() const
{
    return static_cast<CpwFlp *>(pageWidget());
}

void CFlpPgWidget::ForgetItem(const CItem *item)
{
    // Comes before the end of the edit: setAnnoEditing(false) takes an annotation off the page
    // that is still marked as new, and this one is leaving already.
    if (!item || item == m_newAnnotation)
        m_newAnnotation = nullptr;
    if (m_editedAnnotation && (!item || item == m_editedAnnotation)) {
        // The pointer is cleared only afterwards, since saveModifiedText finds through it the item
        // that gets the text.
        endAnnotationEdit();
        m_editedAnnotation = nullptr;
    }
    if (!item || item == m_selection) {
        // A drag that goes on finds the null selection in dragTo and ends there.
        m_selection = nullptr;
        update();
    }
}

void CFlpPgWidget::endAnnotationEdit()
{
    if (m_annoEditing && IMainFrame::mainFrame)
        IMainFrame::mainFrame->HideAnnotation(); // which hands over the text
}

CFlpPgWidget *CFlpPgWidget::GetSiblingPage() const
{
    _ESide side = SIDE_Left;
    if (!pageWidget()->isShown(side))
        return nullptr;
    const CPageWidget *facing =
        side == SIDE_Left ? pageWidget()->getRightWidget() : pageWidget()->getLeftWidget();
    return facing ? qobject_cast<CFlpPgWidget *>(facing->host()) : nullptr;
}

bool CFlpPgWidget::hasSelection() const
{
    const CFlpPgWidget *const sibling = GetSiblingPage();
    return m_selection || (sibling && sibling->m_selection);
}

void CFlpPgWidget::ReleaseSelection(bool both)
{
    select(nullptr);
    CFlpPgWidget *const sibling = both ? GetSiblingPage() : nullptr;
    if (sibling)
        sibling->select(nullptr);
}

void CFlpPgWidget::select(CItem *item)
{
    if (item == m_selection)
        return;
    m_selection = item;
    update();
    if (IMainFrame::mainFrame)
        IMainFrame::mainFrame->setMenuToolBarState();
}

CItem *CFlpPgWidget::GetCurrentSelectedItem(QPoint point) const
{
    // From the end of the list, where the top-most item is, so the first hit is the one the user
    // sees.
    for (int index = page()->itemCount() - 1; index >= 0; --index) {
        if (page()->item(index)->hit(point))
            return page()->item(index);
    }
    return nullptr;
}

// The selected item's handle is drawn above everything; any other one can be covered.
CItem *CFlpPgWidget::itemWithHandleAt(QPoint point) const
{
    if (m_selection && m_selection->inResizeArea(point))
        return m_selection;
    for (int index = page()->itemCount() - 1; index >= 0; --index) {
        CItem *const item = page()->item(index);
        if (item->inResizeArea(point))
            return item;
        if (item->hit(point))
            return nullptr;
    }
    return nullptr;
}

CImageItem *CFlpPgWidget::selectedPicture() const
{
    return dynamic_cast<CImageItem *>(m_selection);
}

CAnnoItem *CFlpPgWidget::selectedAnnotation() const
{
    return dynamic_cast<CAnnoItem *>(m_selection);
}

void CFlpPgWidget::EndEdit()
{
    page()->EndEdit();
    // An annotation that is still new holds back the save, so that dropNewAnnotation can bring the
    // page back from its file.
    if (!m_newAnnotation
        && (page()->isPicturePage() || page()->ContentUrl().isEmpty() || page()->overviewBeside()))
        saveSoon();
}

void CFlpPgWidget::saveSoon()
{
    // Posted, so the save waits until the running handler has returned; Qt deletes the event and
    // drops it if the widget goes first.
    QCoreApplication::postEvent(this, new CMsgEvent(SavePageEvent));
}

bool CFlpPgWidget::Save()
{
    // First, because the text still in the editor may be what modifies the page.
    endAnnotationEdit();
    return !page()->isModified() || page()->SaveFlpFile();
}

void CFlpPgWidget::customEvent(QEvent *event)
{
    if (event->type() == QEvent::Type(SavePageEvent) && page()->isModified())
        page()->SaveFlpFile();
}

void CFlpPgWidget::setVisible(bool visible)
{
    CPgWidget::setVisible(visible);
    if (visible)
        return;
    // The drag has to end its edit before the page is saved; without a drag the call changes
    // nothing.
    endDrag();
    Save();
}

bool CFlpPgWidget::ProcessDeactive()
{
    // The mark is used up here: one context click keeps the selection, the next call drops it.
    if (std::exchange(m_contextClick, false))
        return true;
    if (!hasSelection())
        return false;
    ReleaseSelection(true);
    return true;
}

void CFlpPgWidget::resizeEvent(QResizeEvent *event)
{
    if (m_annoEditing && IMainFrame::mainFrame)
        IMainFrame::mainFrame->HideAnnotationByEvent();
    CPgWidget::resizeEvent(event);
    page()->DrawPage();
}

// The selection is no part of the page's picture, which also turns with the leaf.
void CFlpPgWidget::paintEvent(QPaintEvent *event)
{
    CPgWidget::paintEvent(event);
    QPainter painter(this);
    if (m_selection && !m_annoEditing) {
        m_selection->DrawSelectionFrame(painter);
        QRect handle(0, 0, HandleSize, HandleSize);
        handle.moveCenter(m_selection->displayBounds().bottomRight());
        // Pulls the handle in at the page's edge: on a page 400 wide an item ending at 399 would
        // have it at 396 to 402, and gets it at 393 to 399.
        handle.moveRight(std::min(handle.right(), width() - 1));
        handle.moveBottom(std::min(handle.bottom(), height() - 1));
        painter.fillRect(handle, QColor(48, 48, 48));
        painter.fillRect(handle.adjusted(1, 1, -1, -1), Qt::white);
    }
    if (m_dropMark) {
        painter.setPen(QPen(palette().color(QPalette::Highlight), 3, Qt::SolidLine, Qt::SquareCap,
                            Qt::MiterJoin));
        // The outline runs one pixel beyond the rectangle's last one, and the pen reaches one
        // further on each side: these margins keep its whole width inside the widget.
        painter.drawRect(rect().adjusted(1, 1, -2, -2));
    }
}

void CFlpPgWidget::mousePressEvent(QMouseEvent *event)
{
    IMainFrame *const frame = IMainFrame::mainFrame;
    if (frame && frame->isAnnoEditable()) {
        ReleaseSelection(true);
        frame->HideAnnotation();
        return;
    }
    const QPoint point = event->position().toPoint();
    m_contextClick = isContextClick(*event);
    if (!m_contextClick && !selectsObjects()) {
        ReleaseSelection(true);
        CPgWidget::mousePressEvent(event);
        return;
    }

    CItem *const resized = itemWithHandleAt(point);
    CItem *const item = resized ? resized : GetCurrentSelectedItem(point);
    if (!item) {
        // Asked before the release. A plain click that drops a selection does no more; the next
        // one reaches the base class.
        const bool hadSelection = hasSelection();
        ReleaseSelection(true);
        if (!hadSelection || m_contextClick)
            CPgWidget::mousePressEvent(event);
        return;
    }
    if (CFlpPgWidget *const sibling = GetSiblingPage())
        sibling->ReleaseSelection(false);
    select(item);
    // A context click on an item selects it without starting a drag, and its mark is cleared so
    // that ProcessDeactive does not take the next call for part of it.
    if (std::exchange(m_contextClick, false) || event->button() != Qt::LeftButton)
        return;
    m_dragPage = this;
    m_resizing = resized;
    // Keeps the item from jumping to the pointer. With its corner at (100, 50) and the press at
    // (110, 58) the grip is (10, 8); a pointer at (130, 58) then puts the corner at (120, 50).
    m_grip = point
        - (m_resizing ? item->displayBounds().bottomRight() : item->getCurrentBound().topLeft());
}

void CFlpPgWidget::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint point = event->position().toPoint();
    if (m_dragPage && !(event->buttons() & Qt::LeftButton))
        endDrag(); // the release went to another window
    if (m_dragPage) {
        dragTo(point);
    } else if (!selectsObjects() || !SetMouseCursor(point)) {
        unsetCursor();
        CPgWidget::mouseMoveEvent(event);
    }
}

void CFlpPgWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_dragPage)
        endDrag();
    else
        CPgWidget::mouseReleaseEvent(event);
}

void CFlpPgWidget::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!selectsObjects()) {
        CPgWidget::mouseDoubleClickEvent(event);
        return;
    }
    CItem *const item = GetCurrentSelectedItem(event->position().toPoint());
    if (!item || item->kind() != CItem::Annotation)
        return;
    ReleaseSelection(true);
    select(item);
    slotEditAnnotation();
}

// False where nothing can be taken hold of.
bool CFlpPgWidget::SetMouseCursor(QPoint point)
{
    if (itemWithHandleAt(point))
        setCursor(Qt::SizeHorCursor);
    else if (GetCurrentSelectedItem(point))
        setCursor(Qt::PointingHandCursor);
    else
        return false;
    return true;
}

void CFlpPgWidget::dragTo(QPoint point)
{
    CItem *const item = m_dragPage->m_selection;
    if (!item) { // it has left its page
        endDrag();
        return;
    }
    if (m_resizing) {
        ResizeObject(point);
        return;
    }
    const QPoint viewPoint = mapToParent(point);
    if (!parentWidget()->rect().contains(viewPoint)) {
        endDrag(); // no release follows a drag between programs
        item->DragObject(this); // may delete this widget
        return;
    }
    CFlpPgWidget *const sibling = GetSiblingPage();
    // The page that does not have the item at present: after a crossing that is this one, and the
    // item can come back.
    CFlpPgWidget *const other = m_dragPage == this ? sibling : this;
    if (other && other->geometry().contains(viewPoint))
        MoveToSiblingPage(other, viewPoint);
    // Read anew, since MoveToSiblingPage changes both the page and the grip.
    m_dragPage->MoveObject(m_dragPage->mapFromParent(viewPoint) - m_grip);
}

// An item cannot cross while it is resized, so the selection is this page's own.
void CFlpPgWidget::ResizeObject(QPoint point)
{
    const QRect bounds = m_selection->displayBounds();
    const QPoint corner = point - m_grip;
    const QPoint outer = m_selection->GetResizObjPos(corner);
    if (outer.x() >= width() || outer.y() >= height())
        return;
    // A corner pulled above or left of the top left one makes the rectangle invalid, and the item
    // keeps its last size.
    QRect resized(bounds.topLeft(), corner);
    const CImageItem *const picture = selectedPicture();
    if (picture && !picture->pictureSize().isEmpty() && resized.isValid()
        && IMainFrame::mainFrame->keepAspectRatio())
        resized.setSize(picture->pictureSize().scaled(resized.size(), Qt::KeepAspectRatio));
    if (!resized.isValid() || resized == bounds)
        return;
    page()->BeginEdit();
    m_selection->setDisplayBounds(resized);
    drawDragged();
}

// Moves the dragged item, which lies on this page, as far as it stays inside.
void CFlpPgWidget::MoveObject(QPoint topLeft)
{
    const QRect bound = m_selection->getCurrentBound();
    const auto inside = [](int wanted, int length, int room) {
        // Works for items larger than the page too: a length of 100 in a room of 400 may start at
        // 0 to 300, one of 500 at -100 to 0, so that it still covers the page.
        return std::clamp(wanted, std::min(0, room - length), std::max(0, room - length));
    };
    const QPoint target(inside(topLeft.x(), bound.width(), width()),
                        inside(topLeft.y(), bound.height(), height()));
    if (target == bound.topLeft())
        return;
    page()->BeginEdit();
    m_selection->setCurrentBound({target, bound.size()});
    drawDragged();
}

// The edit ends with the drag: until then nothing is saved.
void CFlpPgWidget::drawDragged()
{
    m_selection->AdoptLayout();
    page()->DrawPage();
    m_changedByDrag = true;
}

// The dragged item goes over to the facing page, or back. It hangs on the pointer by the corner
// that lets it lie inside the page.
void CFlpPgWidget::MoveToSiblingPage(CFlpPgWidget *target, QPoint viewPoint)
{
    CFlpPgWidget *const source = m_dragPage;
    const QString url = target->page()->ContentUrl();
    if (!target->page()->isEditable()
        || (!url.isEmpty() && url == source->page()->ContentUrl())) // one file, shown twice
        return;
    CItem *const item = source->m_selection;
    const QSize size = item->getCurrentBound().size();
    const QPoint point = target->mapFromParent(viewPoint);

    source->page()->BeginEdit();
    target->page()->BeginEdit();
    target->select(target->page()->AddItem(source->page()->TakeItem(item)));
    source->page()->DrawPage();
    // Set by hand, as drawDragged needs a selection and the source has given its own away.
    source->m_changedByDrag = true;
    target->drawDragged();
    target->setCursor(Qt::PointingHandCursor);
    m_dragPage = target;
    // On a page 400 wide an item 100 wide, with the pointer at 350, would reach 450: it hangs by
    // its right edge and starts at 250. With the pointer at 20 it hangs by the left edge.
    m_grip = {point.x() + size.width() > target->width() ? size.width() : 0,
              point.y() + size.height() > target->height() ? size.height() : 0};
}

void CFlpPgWidget::endDrag()
{
    const CFlpPgWidget *const holder = std::exchange(m_dragPage, nullptr);
    m_resizing = false;
    CFlpPgWidget *const sibling = GetSiblingPage();
    // Must be known before the loop clears the marks.
    const bool hasCrossed = m_changedByDrag && sibling && sibling->m_changedByDrag;
    // The page that has the item now is saved first: it must never be missing on both.
    const bool siblingFirst = sibling && holder == sibling;
    for (CFlpPgWidget *editor : {siblingFirst ? sibling : this, siblingFirst ? this : sibling}) {
        if (!editor || !std::exchange(editor->m_changedByDrag, false))
            continue;
        editor->EndEdit();
        editor->page()->RefreshImage(false);
        // A crossed item is saved on both pages, whatever EndEdit decides. Qt delivers posted
        // events in the order of posting, so the page that holds the item comes first.
        if (hasCrossed)
            editor->saveSoon();
    }
}
