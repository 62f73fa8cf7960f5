#include "editor/cmactoolbutton.h"

#include "editor/cmainframe.h"
#include "System/pictures.h"

#include <QMouseEvent>
#include <QPainter>

CMacToolButton::CMacToolButton(CMainFrame *owner, const QString &name, const QString &label,
                               bool feedback)
    : m_owner(owner)
    , m_feedback(feedback)
    , m_pictures {BuiltInPicture(name + "_Inactive"), BuiltInPicture(name + "_Active"),
                  BuiltInPicture(name + "_Clicked")}
{
    setObjectName(name);
    setToolTip(label);
    setStatusTip(label);
    setAccessibleName(label);
    setFixedSize(m_pictures[Active].size());
    setFocusPolicy(Qt::NoFocus); // the keys belong to the book
}

void CMacToolButton::setToolButton(State state)
{
    m_state = state;
    update();
}

void CMacToolButton::setAvailable(bool on)
{
    setToolButton(on ? Active : Inactive);
    setEnabled(on);
}

// While the book turns by itself the press is swallowed: the bar below must not see it.
void CMacToolButton::mousePressEvent(QMouseEvent *event)
{
    if (m_owner->isAutoFlipping())
        return;
    m_owner->HideAnnotationByEvent(); // the command runs after the release
    if (m_feedback && event->button() == Qt::LeftButton) {
        m_stateBeforePress = m_state;
        setToolButton(Clicked);
    }
    QToolButton::mousePressEvent(event);
}

void CMacToolButton::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_owner->isAutoFlipping()) {
        m_owner->stopAutoFlip();
        return;
    }
    if (m_feedback && event->button() == Qt::LeftButton)
        setToolButton(m_stateBeforePress);
    QToolButton::mouseReleaseEvent(event);
}

void CMacToolButton::paintEvent(QPaintEvent *)
{
    QPainter(this).drawPixmap(0, 0, m_pictures[m_state]);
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
    const int quarter = width() / 4;
    QPainter painter(this);
    if (m_left)
        painter.drawPixmap(quarter, 0, m_mark);
    if (m_right)
        painter.drawPixmap(3 * quarter - m_mark.width() - 4, 0, m_mark);
}
