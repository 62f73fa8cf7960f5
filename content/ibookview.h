#pragma once

class CFlipdoc;
class CPageWidget;
class QWidget;

// The book view as pages and their editing widgets see it; they find it as their parent
// widget with bookViewOf.
class IBookView
{
public:
    virtual ~IBookView() = default;

    virtual QWidget *viewWidget() = 0;
    virtual CFlipdoc *GetFlipdoc() const = 0; // null without an album
    virtual void GetFaceWidgets(CPageWidget *&left, CPageWidget *&right) const = 0;
};

// The view that hosts an editing widget, or null.
IBookView *bookViewOf(const QWidget *editingWidget);
