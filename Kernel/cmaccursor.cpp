#include "Kernel/cmaccursor.h"

#include <QCursor>
#include <QPainter>
#include <QPainterPath>

#include <optional>

namespace
{

// A drawing in black with a white rim, so that it shows on any page.
QCursor drawnCursor(const QPainterPath &path, QPoint hotSpot)
{
    QPixmap picture(32, 32);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const Qt::PenStyle line = Qt::SolidLine;
    painter.strokePath(path, QPen(Qt::white, 5, line, Qt::RoundCap, Qt::RoundJoin));
    painter.strokePath(path, QPen(Qt::black, 2, line, Qt::RoundCap, Qt::RoundJoin));
    painter.end();
    return QCursor(picture, hotSpot.x(), hotSpot.y());
}

QCursor magnifier()
{
    QPainterPath path;
    path.addEllipse(QPointF(12, 12), 8, 8);
    path.moveTo(18, 18);
    path.lineTo(27, 27);
    path.moveTo(8, 12);
    path.lineTo(16, 12);
    path.moveTo(12, 8);
    path.lineTo(12, 16);
    return drawnCursor(path, {12, 12});
}

// An arrow that points along the turn of a leaf.
QCursor turnArrow(bool toLeft)
{
    const auto x = [toLeft](int value) { return toLeft ? value : 31 - value; };
    QPainterPath path;
    path.moveTo(x(27), 16);
    path.lineTo(x(5), 16);
    path.moveTo(x(12), 9);
    path.lineTo(x(5), 16);
    path.lineTo(x(12), 23);
    return drawnCursor(path, {x(5), 16});
}

std::optional<QCursor> cursorOf(int id)
{
    switch (id) {
    case CMacCursor::Arrow:
        return QCursor(Qt::ArrowCursor);
    case CMacCursor::Page:
        return QCursor(Qt::OpenHandCursor);
    case CMacCursor::PageCorner:
    case CMacCursor::EntryName:
    case CMacCursor::EntryLine:
        return QCursor(Qt::PointingHandCursor);
    case CMacCursor::EntryPicture:
        return magnifier();
    case CMacCursor::LeftPageEdge:
        return turnArrow(true);
    case CMacCursor::RightPageEdge:
        return turnArrow(false);
    case CMacCursor::DragEntry:
        return QCursor(Qt::ClosedHandCursor);
    case CMacCursor::Busy:
        return QCursor(Qt::WaitCursor);
    default:
        return std::nullopt;
    }
}

} // namespace

void CMacCursor::setView(QWidget *view)
{
    s_view = view;
    s_current = Arrow;
}

void CMacCursor::SetCursor(int id)
{
    if (id == s_current || !s_view)
        return;
    if (const std::optional<QCursor> cursor = cursorOf(id)) {
        s_view->setCursor(*cursor);
        s_current = id;
    }
}

void CMacCursor::UnsetCursor()
{
    SetCursor(Arrow);
}
