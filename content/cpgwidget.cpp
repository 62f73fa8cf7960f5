/*
 * Puts a page's drawing on the screen and passes presses and moves on to the parent view. Its own
 * moves and size changes are written back to the page widget, which thus knows its place in the
 * view. The constructor hands the new object to that page widget, and any earlier host is deleted
 * there.
 */
#include "content/cpgwidget.h"

#include "content/cp.h"
#include "content/cpagewidget.h"
#include "Kernel/capplication.h"
#include "Kernel/cmaccursor.h"

#include <QMouseEvent>
#include <QPainter>

CPgWidget::CPgWidget(CPageWidget *pageWidget)
    : m_pageWidget(pageWidget)
{
    // With these two attributes Qt erases nothing before a paint, so paintEvent() has to cover the
    // whole area.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_NoSystemBackground);
    pageWidget->setHost(this);
    hide();
}

void CPgWidget::PgSetCursor()
{
    CMacCursor::SetCursor(CMacCursor::Page);
}

QMenu *CPgWidget::popupMenu() const
{
    const auto *application = qobject_cast<CApplication *>(qApp);
    return application ? application->popupMenu() : nullptr;
}

void CPgWidget::paintEvent(QPaintEvent *)
{
    m_pageWidget->agent()->DrawPageNumber();
    m_pageWidget->agent()->DrawPageFileName();
    QPainter painter(this);
    m_pageWidget->DrawOnTo(nullptr, {}, &painter);
}

void CPgWidget::mousePressEvent(QMouseEvent *event)
{
    forwardToView(event);
}

// The view hears of no releases: a press there has done all that a click does.
void CPgWidget::mouseReleaseEvent(QMouseEvent *) { }

void CPgWidget::mouseMoveEvent(QMouseEvent *event)
{
    forwardToView(event);
}

void CPgWidget::forwardToView(QMouseEvent *event)
{
    if (!parentWidget())
        return;
    // Only the local position changes: a press at (10, 20) in a widget at (300, 5) reaches the
    // view as (310, 25).
    QMouseEvent copy(event->type(), event->position() + pos(), event->scenePosition(),
                     event->globalPosition(), event->button(), event->buttons(),
                     event->modifiers());
    // The constructor does not take the time of the original event.
    copy.setTimestamp(event->timestamp());
    QCoreApplication::sendEvent(parentWidget(), &copy); // may delete this widget
}

void CPgWidget::moveEvent(QMoveEvent *)
{
    m_pageWidget->setGeometry(x(), y(), width(), height());
}

void CPgWidget::resizeEvent(QResizeEvent *)
{
    m_pageWidget->setGeometry(x(), y(), width(), height());
}
