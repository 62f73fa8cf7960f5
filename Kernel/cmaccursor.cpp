#include "Kernel/cmaccursor.h"

#include "System/pictures.h"

#include <optional>

namespace
{

std::optional<QCursor> cursorOf(int id)
{
    switch (id) {
    case CMacCursor::Arrow:
        return QCursor(Qt::ArrowCursor);
    case CMacCursor::Page:
        return BuiltInCursor("CursorTurnPage");
    case CMacCursor::PageCorner:
        return BuiltInCursor("CursorHoldCorner");
    case CMacCursor::EntryPicture:
        return BuiltInCursor("CursorZoomIn");
    case CMacCursor::EntryName:
        return BuiltInCursor("CursorGoToRight");
    case CMacCursor::EntryLine:
        return BuiltInCursor("CursorGoToLeft");
    case CMacCursor::LeftPageEdge:
        return BuiltInCursor("CursorStackLeft");
    case CMacCursor::RightPageEdge:
        return BuiltInCursor("CursorStackRight");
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
