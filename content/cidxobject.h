#pragma once

#include <QRect>
#include <QString>

class CIdxWidget;
class IContent;
class QContextMenuEvent;
class QMouseEvent;
class QPainter;

// Where the entries of a generated page are drawn.
enum class DrawnFor {
    Screen, // with the marks of selection and hovering
    Picture, // the page as it turns
    Paper
};

// One entry of an overview, contents or index page: stands for a page of the album and leads to
// it. Not a window of its own; its page's editing widget owns it, draws it and hands it the
// mouse events. Holds a reference on its content.
class CIdxObject
{
public:
    CIdxObject(CIdxWidget *host, IContent *content, const QRect &place);
    virtual ~CIdxObject();
    CIdxObject(const CIdxObject &) = delete;
    CIdxObject &operator=(const CIdxObject &) = delete;

    IContent *content() const { return m_content; }
    QRect place() const { return m_place; } // in the host
    bool isMouseIn(QPoint position) const; // not on the border
    void repaint();

    QString getUrl() const;
    QString getName() const; // the file name without its extension
    int GetPageNo() const;
    bool getBatchSelected() const;
    bool getCutMode() const;
    void HandleOnBatchClick(); // selects it
    void HandleOnDeBatchClick();

    virtual void DrawToCanvas(QPainter &painter, DrawnFor target) const = 0;
    virtual QRect nameField() const = 0; // where the name is edited
    virtual QRect dropMarker() const = 0; // after this entry
    virtual void Rename() { } // the content's file has a new name
    virtual void Rotate() { } // the content's file has changed

    // All return whether the event has been dealt with.
    virtual bool HandleMouseMove(QMouseEvent *event) = 0;
    bool HandleMouseDown(QMouseEvent *event);
    virtual bool HandleMouseClick(QMouseEvent *event) = 0;
    virtual void HandleMouseLeave() = 0;

protected:
    CIdxWidget *host() const { return m_host; }
    void flipToPage() const;

private:
    CIdxWidget *m_host;
    IContent *m_content;
    QRect m_place;
};
