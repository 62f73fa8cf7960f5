#pragma once

#include <QWidget>

class CPageWidget;
class QMenu;

// The editing widget of a shown page, a child of the book view while the page is on screen.
// Hands presses and moves to the view, in the view's coordinates. Owned by its page widget.
class CPgWidget : public QWidget
{
    Q_OBJECT
public:
    explicit CPgWidget(CPageWidget *pageWidget);

    CPageWidget *pageWidget() const { return m_pageWidget; }
    void PgSetCursor();

    // The view maps drags over the page to these; positions are this widget's for DropEvent
    // and DragMove (drags between pages) and the view's for the events.
    virtual void DropEvent(QPoint) { }
    virtual void DragMove(QPoint) { }
    virtual void DragEnterEvent(QDragEnterEvent *) { }
    virtual void DragMoveEvent(QDragMoveEvent *) { }
    virtual void DragDropEvent(QDropEvent *) { }

    virtual QRect tip(QPoint) { return {}; } // where a tool tip belongs, else an invalid one
    virtual void Annotate() { }
    virtual void MultiMediaObject() { }
    virtual bool Save() { return true; } // false: the page could not be written
    virtual void Paste() { }
    virtual void Copy() { }
    virtual bool ProcessDeactive() { return false; } // true: a click only ended an edit here

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

    QMenu *popupMenu() const; // the book view's, shared by all pages

private:
    void forwardToView(QMouseEvent *event);

    CPageWidget *m_pageWidget;
};
