#pragma once

#include <QPointer>
#include <QWidget>

// The mouse cursor over the book, chosen by number. Page widgets have none of their own and show
// the book view's. GUI thread only.
class CMacCursor
{
public:
    enum Id {
        Arrow = 0,
        Page = -19687,
        PageCorner = -19689,
        EntryPicture = -19692,
        EntryName = -19693,
        EntryLine = -19694,
        LeftPageEdge = -19695,
        RightPageEdge = -19696,
        DragEntry = -19697,
        Busy = -19698,
    };

    static void setView(QWidget *view); // the book view, which shows the cursor

    static void SetCursor(int id); // an unknown number changes nothing
    static void UnsetCursor(); // back to the arrow

private:
    inline static QPointer<QWidget> s_view;
    inline static int s_current = Arrow;
};
