// The book view: mouse, keys, drags and the pop-up menu.

#include "content/cbatch.h"
#include "content/cidxeditwidget.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/crepmenu.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cflipobserver.h"
#include "flip/coverlay.h"
#include "Kernel/capplication.h"
#include "Kernel/cmaccursor.h"

#include <QContextMenuEvent>
#include <QDropEvent>
#include <QMenu>

#include <cmath>

// Switching in either direction clears the earlier note, so m_clickNoted has to be read before the
// next call. While the mode is on, both mouse-down handlers only set that flag and return, so a
// press turns no leaf.
void CCustomFlipview::setNoteClicksOnly(bool on)
{
    m_noteClicksOnly = on;
    m_clickNoted = false;
}

// In the bands at the outer ends of the book's lower edge, where a leaf can be taken.
bool CCustomFlipview::inCorner(QPoint point) const
{
    const QRect &book = m_geometry.bothPages;
    // The band is a tenth of the page height in both directions: with pages 800 high, it is 80
    // wide and 80 high. Points below or beside the book pass this test too, so callers ask
    // pageAt() first.
    const int band = int(std::lround(m_geometry.pageHeight * 0.1));
    return point.y() > book.bottom() - band
        && (point.x() < book.left() + band || point.x() > book.right() - band);
}

// A side counts only if its page number exists, so a point on the empty half beside a closed
// book's cover gives nullopt and no leaf can be taken there.
std::optional<_ESide> CCustomFlipview::pageAt(QPoint point) const
{
    if (m_geometry.leftPage.contains(point) && InPageRange(m_spread.left()))
        return SIDE_Left;
    if (m_geometry.rightPage.contains(point) && InPageRange(m_spread.right()))
        return SIDE_Right;
    return std::nullopt;
}

// A centerfold covers both sides.
CPageWidget *CCustomFlipview::pageWidgetAt(QPoint point) const
{
    // The left widget is tested first. If it holds a centerfold, a point on the right half is
    // answered with the left widget as well.
    const auto covers = [&](const CPageWidget *page, const QRect &side) {
        return page
            && (page->agent()->isCenterfold() ? m_geometry.bothPages : side).contains(point);
    };
    if (covers(m_observer->leftWidget(), m_geometry.leftPage))
        return m_observer->leftWidget();
    if (covers(m_observer->rightWidget(), m_geometry.rightPage))
        return m_observer->rightWidget();
    return nullptr;
}

void CCustomFlipview::HandleMouseDown(QMouseEvent *event)
{
    if (m_noteClicksOnly) {
        m_clickNoted = true;
        return;
    }
    const QPoint position = event->position().toPoint();
    const std::optional<_ESide> side = pageAt(position);
    if (!side)
        return;
    // This comes before the test of button and modifiers, so a right click or a Shift click ends
    // an edit too. When it did, the same press must not turn a leaf as well.
    const CPageWidget *const page = pageWidgetAt(position);
    if (page && page->host() && page->host()->ProcessDeactive())
        return; // the click ended an edit there
    constexpr auto Modifiers =
        Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    if (event->button() != Qt::LeftButton || event->modifiers() & Modifiers)
        return;
    if (!inCorner(position)) {
        FlipOnePage(*side);
        return;
    }
    // With hold set, the leaf stays with the mouse instead of turning by itself. False means that
    // no leaf was queued, and then the mouse must be neither grabbed nor moved.
    if (!FlipOnePage(*side, true))
        return;
    grabMouse(); // the editing widget that was pressed is hidden now and would keep the moves
    // The pointer jumps a third of a page towards the spine: with pages 600 wide, 200 to the right
    // from the left page and 200 to the left from the right one.
    const int towardSpine = m_geometry.pageWidth / 3 * (*side == SIDE_Left ? 1 : -1);
    QCursor::setPos(mapToGlobal(position + QPoint(towardSpine, 0)));
}

void CCustomFlipview::mouseReleaseEvent(QMouseEvent *event)
{
    // The grab lasts until the last button is up, so letting go of one of two pressed buttons
    // keeps it. OnAfterNavigation() also releases it, in case the animation ends first.
    if (mouseGrabber() == this && event->buttons() == Qt::NoButton)
        releaseMouse();
}

void CCustomFlipview::HandleMouseMove(QMouseEvent *event)
{
    m_lastPointer = event->position().toPoint();
    SetFlipCursor(m_lastPointer);
}

void CCustomFlipview::SetFlipCursor(QPoint point)
{
    // An open menu keeps its own cursor; AboutToShow() has already unset the one for pages.
    if (popupMenu()->isVisible())
        return;
    if (pageAt(point))
        CMacCursor::SetCursor(inCorner(point) ? CMacCursor::PageCorner : CMacCursor::Page);
    else
        CMacCursor::UnsetCursor();
}

void CCustomFlipview::leaveEvent(QEvent *event)
{
    CMacCursor::UnsetCursor();
    // The base class must still see the event, because it clears the flag behind pointerInside().
    CCustomStageCtrl::leaveEvent(event);
}

void CCustomFlipview::InteractiveMouseDown(QMouseEvent *event)
{
    if (m_noteClicksOnly) {
        m_clickNoted = true;
        return;
    }
    const QPoint position = event->position().toPoint();
    if (!m_geometry.bothPages.contains(position))
        return;
    m_animator->Resume();
    const bool isRight = position.x() >= m_geometry.spineX;
    const _ESide side = isRight ? SIDE_Right : SIDE_Left;
    // Without a common direction this is nullopt, which equals neither direction in the
    // comparisons below. A held leaf then gets no follower, and a left press on moving leaves
    // becomes a split.
    const std::optional<_EFlipDir> direction = m_animator->DetermineAllFlipDir();
    const bool separates = event->modifiers() & (Qt::ControlModifier | Qt::MetaModifier);

    if (m_animator->IsHoldingFlip()) {
        if (event->button() == Qt::LeftButton && !separates) {
            // On the side that the leaves turn to: one more leaf follows them.
            if (direction == (isRight ? FD_ToRight : FD_ToLeft))
                FlipOnePage(isRight ? SIDE_Left : SIDE_Right);
        } else if (m_animator->GetNumberFlips() == 1) {
            // A page still requested would make OnAfterNavigation() start another turn to it after
            // the user has taken over by hand. The split and the moves of a held leaf clear it for
            // the same reason.
            m_requestedPage.reset();
            m_animator->PostInteractiveCommand(CFlipAnimator::SeparateCommand, isRight ? 0 : 1,
                                               position.y());
        }
        return;
    }
    if (event->button() != Qt::LeftButton)
        return;
    // The press is on the side that the leaves come from, for example on the right while they turn
    // to the left, so one more leaf is taken from there.
    if (direction == (isRight ? FD_ToLeft : FD_ToRight)) {
        FlipOnePage(side);
        return;
    }
    m_requestedPage.reset();
    // The position is relative to the spine and negative on the left: with the spine at 500, a
    // press at 420 sends -80.
    m_animator->PostInteractiveCommand(CFlipAnimator::SplitCommand,
                                       position.x() - m_geometry.spineX);
}

void CCustomFlipview::InteractiveMouseMove(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    m_lastPointer = position;
    if (m_animator->IsHoldingFlip())
        m_requestedPage.reset(); // the mouse decides now
    m_animator->PostInteractiveCommand(CFlipAnimator::MoveCommand, position.x(), position.y());
}

void CCustomFlipview::keyPressEvent(QKeyEvent *event)
{
    // Only repeats are dropped, while leaves still wait to start or a turn is already noted. A
    // fresh key press always gets through, so quick separate presses add up.
    if (event->isAutoRepeat() && (m_animator->NewActorsWaiting() || m_turnAfterwards))
        return; // the book would turn on long after the key was let go
    std::optional<_ESide> side;
    // An arrow names the way the leaf moves, so the left arrow takes the leaf on the right side.
    if (event->key() == Qt::Key_Left)
        side = SIDE_Right;
    else if (event->key() == Qt::Key_Right)
        side = SIDE_Left;

    if (m_animator->IsHoldingFlip() && (side || event->key() == Qt::Key_Escape)) {
        m_requestedPage.reset(); // it falls to the side on which it hangs
        // The next turn can start only when the held leaf has come to rest, so OnAfterNavigation()
        // carries it out. Escape stores nullopt here and thereby cancels a turn noted before.
        m_turnAfterwards = side;
        m_animator->PostInteractiveCommand(CFlipAnimator::DropCommand);
    } else if (side) {
        FlipOnePage(*side);
    } else {
        event->ignore();
    }
}

// The editing widget of a shown page under a point of the view.
CPgWidget *CCustomFlipview::editorAt(QPoint point) const
{
    for (const CPageWidget *page : {m_observer->leftWidget(), m_observer->rightWidget()}) {
        CPgWidget *editor = page ? page->host() : nullptr;
        // geometry() is in the coordinates of the editor's parent, so this comparison relies on
        // the editor being a direct child of the view.
        if (editor && editor->isVisible() && editor->geometry().contains(point))
            return editor;
    }
    return nullptr;
}

void CCustomFlipview::dragEnterEvent(QDragEnterEvent *event)
{
    // The editor sees the event first, but the action and acceptance set below override its
    // answer. Whether a place takes the drag is decided anew in dragMoveEvent().
    if (CPgWidget *editor = editorAt(event->position().toPoint()))
        editor->DragEnterEvent(event);
    event->setDropAction(Qt::CopyAction); // the source must not delete what it gives
    event->accept(); // or Qt reports no moves: the drag may still reach a page that takes it
}

void CCustomFlipview::dragMoveEvent(QDragMoveEvent *event)
{
    CPgWidget *editor = editorAt(event->position().toPoint());
    // The cast also yields null when there is no editor, so the marker disappears over empty
    // places as well as over other kinds of editor.
    if (!qobject_cast<CIdxEditWidget *>(editor))
        CIdxEditWidget::hideDropMarker(); // left on the page before
    if (editor)
        editor->DragMoveEvent(event);
    else
        event->ignore();
}

void CCustomFlipview::dragLeaveEvent(QDragLeaveEvent *)
{
    CIdxEditWidget::hideDropMarker();
}

void CCustomFlipview::dropEvent(QDropEvent *event)
{
    if (CPgWidget *editor = editorAt(event->position().toPoint()))
        editor->DragDropEvent(event);
}

void CCustomFlipview::contextMenuEvent(QContextMenuEvent *event)
{
    // Cleared before the early return, so that no page from an earlier menu stays behind when none
    // is opened.
    m_PopupPageWidget = nullptr;
    const bool showsPages = m_observer->leftWidget() || m_observer->rightWidget();
    if (!showsPages || popupMenu()->isVisible())
        return;
    m_PopupPageWidget = pageWidgetAt(event->pos());
    if (m_PopupPageWidget)
        m_PopupPageWidget->agent()->CreatePopupMenu(popupMenu());
    else
        createBookMenu(popupMenu());
    // popup() returns at once, so the menu's entries run later from the event loop; AboutToShow()
    // and AboutToHide() frame the time it is open.
    popupMenu()->popup(event->globalPos());
}

void CCustomFlipview::createBookMenu(QMenu *menu)
{
    CRepMenu *const commands = CApplication::m_RepMenu;
    if (!commands)
        return;
    // The commands work on shared static state. The widget and content of an earlier page menu are
    // cleared, so that the book's entries do not act on them.
    commands->m_Flipview = this;
    commands->m_ActiveWidget = nullptr;
    CBatch::m_CurSelectedContent = nullptr;
    CRepMenu::emptyMenu(menu);
    commands->fillBookMenu(menu);
}

void CCustomFlipview::AboutToShow()
{
    CMacCursor::UnsetCursor();
    m_overlay->Activate(false);
}

void CCustomFlipview::AboutToHide()
{
    if (!m_observer) // the view was closed
        return;
    for (const CPageWidget *page : {m_observer->leftWidget(), m_observer->rightWidget()}) {
        if (page && page->host())
            page->host()->PgSetCursor();
    }
    // While leaves are turning, the overlay stays off even after the menu has closed.
    m_overlay->Activate(!m_navigating);
}
