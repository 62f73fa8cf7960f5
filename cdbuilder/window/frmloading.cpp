/*
 * Shows a small window and takes it away by itself. The constructor shows it and lets it paint,
 * then watches the events of the whole application; the first other top-level widget to show ends
 * the watch and hides this one. It is only hidden, not deleted.
 */
#include "cdbuilder/window/frmloading.h"

#include "dialogs/forms.h"

#include <QApplication>
#include <QEvent>
#include <QPainter>

namespace cdbuilder
{

frmLoading::frmLoading()
    : QWidget(nullptr, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
{
    setWindowTitle(QCoreApplication::translate("frmLoading", "Loading"));
    setFixedSize(240, 86);
    setTextSize(this, 26, QFont::Bold);
    CenterForm(this);
    show();
    // Without this it stays empty: the program is busy from here on.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    qApp->installEventFilter(this);
}

bool frmLoading::eventFilter(QObject *object, QEvent *event)
{
    // Child widgets get Show events as well, hence the test for a window. The event is only
    // watched: false lets it go on to its target.
    if (event->type() == QEvent::Show && object != this && object->isWidgetType()
        && static_cast<QWidget *>(object)->isWindow()) {
        qApp->removeEventFilter(this);
        hide();
    }
    return false;
}

void frmLoading::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Mid));
    // A thin pen draws one pixel beyond the size given, so 239 by 85 frames the full 240 by 86.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
    painter.setPen(palette().color(QPalette::WindowText));
    painter.drawText(rect(), Qt::AlignCenter,
                     QCoreApplication::translate("frmLoading", "Loading..."));
}

} // namespace cdbuilder
