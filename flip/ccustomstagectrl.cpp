/*
 * Routes mouse input, menu signals and the end of the animation between Qt, the subclass and the
 * animator. The value of m_interactive at each event picks the handlers, so a press and the moves
 * after it can go to different ones. Stage and animator refer to each other through
 * SetCustomAnimator(); until it is called, OnDestroy() does nothing.
 */
#include "flip/ccustomstagectrl.h"

#include "flip/ccustomanimator.h"

#include <QApplication>
#include <QMenu>
#include <QMouseEvent>

#include <utility>

CCustomStageCtrl::CCustomStageCtrl(QWidget *parent)
    : QWidget(parent)
    , m_popupMenu(new QMenu(this))
{
    // Qt no longer clears the background, so a subclass must paint its whole area.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_NoSystemBackground);
    setMouseTracking(true);
    connect(m_popupMenu, &QMenu::aboutToShow, this, [this] { AboutToShow(); });
    connect(m_popupMenu, &QMenu::aboutToHide, this, [this] { AboutToHide(); });
}

void CCustomStageCtrl::SetCustomAnimator(CCustomAnimator *animator)
{
    m_animator = animator;
    if (m_animator)
        m_animator->SetStageCtrl(this);
}

void CCustomStageCtrl::OnDestroy()
{
    if (m_animator)
        m_animator->TerminateAnimatorThread();
}

void CCustomStageCtrl::mousePressEvent(QMouseEvent *event)
{
    // A double-click that began on an entry or a link of a page has done its work: what lies under
    // its second press came with the first.
    const quint64 lastPress = std::exchange(m_lastPress, event->timestamp());
    // With an interval of 400, a last press at 1000 and a double-click at 1600, the first press
    // went to another widget, and this one is dropped.
    if (event->type() == QEvent::MouseButtonDblClick
        && event->timestamp() > lastPress + quint64(QApplication::doubleClickInterval()))
        return;
    if (m_interactive)
        InteractiveMouseDown(event);
    else
        HandleMouseDown(event);
}

void CCustomStageCtrl::mouseMoveEvent(QMouseEvent *event)
{
    m_pointerInside = rect().contains(event->position().toPoint()); // a grab reports all moves
    if (m_interactive)
        InteractiveMouseMove(event);
    else
        HandleMouseMove(event);
}

void CCustomStageCtrl::enterEvent(QEnterEvent *event)
{
    m_pointerInside = true;
    QWidget::enterEvent(event);
}

void CCustomStageCtrl::leaveEvent(QEvent *event)
{
    m_pointerInside = false;
    QWidget::leaveEvent(event);
}
