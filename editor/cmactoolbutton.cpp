/*
 * Lets a click on the toolbar or the status bar stop a book that turns by itself. The buttons wait
 * for the release to do so, while the bar and the status widget act on the press. The flipping
 * state itself is kept by the main frame.
 */
#include "editor/cmactoolbutton.h"

#include "editor/cmainframe.h"
#include "System/pictures.h"

#include <QMouseEvent>
#include <QPainter>

CMacToolButton::CMacToolButton(CMainFrame *owner, const QString &name, const QString &label,
                               bool feedback)
    : PictureButton(name, label, feedback)
    , m_owner(owner)
{
}

// While the book turns by itself the press is swallowed: the bar below must not see it.
void CMacToolButton::mousePressEvent(QMouseEvent *event)
{
    if (m_owner->isAutoFlipping())
        return;
    m_owner->HideAnnotation(); // the button may open another one
    PictureButton::mousePressEvent(event);
}

// The press has left the flipping on, so the release ends it in place of the button's own action.
void CMacToolButton::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_owner->isAutoFlipping())
        m_owner->stopAutoFlip();
    else
        PictureButton::mouseReleaseEvent(event);
}

CToolBar::CToolBar(CMainFrame *owner)
    : QToolBar(owner)
    , m_owner(owner)
{
    setMovable(false);
    setFloatable(false);
}

void CToolBar::mousePressEvent(QMouseEvent *)
{
    m_owner->stopAutoFlip();
}

CStatusWidget::CStatusWidget(CMainFrame *owner, QWidget *parent)
    : QWidget(parent)
    , m_owner(owner)
    , m_mark(BuiltInPicture("BatchMark"))
{
    // The marks are drawn from the top edge, and a lower widget would cut them off.
    setMinimumHeight(m_mark.height());
}

void CStatusWidget::setMarks(bool left, bool right)
{
    m_left = left;
    m_right = right;
    update();
}

void CStatusWidget::mousePressEvent(QMouseEvent *)
{
    m_owner->stopAutoFlip();
}

void CStatusWidget::paintEvent(QPaintEvent *)
{
    // At width 400 the left mark starts at 100. A right mark 16 wide starts at 300 - 16 - 4 = 280.
    const int quarter = width() / 4;
    QPainter painter(this);
    if (m_left)
        painter.drawPixmap(quarter, 0, m_mark);
    if (m_right)
        painter.drawPixmap(3 * quarter - m_mark.width() - 4, 0, m_mark);
}
