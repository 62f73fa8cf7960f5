#pragma once

#include <QRect>
#include <QString>

#include <memory>

class QColor;
class QPainter;
class QTextStream;
class QWidget;

// Something placed on a page: a picture or an annotation. The page bounds are its rectangle at
// the page's own size, as the file has it; the display bounds are where it lies on the shown
// page. Made and laid out on a load thread, then used on the GUI thread. Pages own their items.
class CItem
{
public:
    enum Kind { Picture = 0, Annotation = 1 };

    virtual ~CItem() = default;
    CItem &operator=(const CItem &) = delete;

    Kind kind() const { return m_kind; }
    QRect displayBounds() const { return m_displayBounds; }
    void setDisplayBounds(const QRect &bounds) { m_displayBounds = bounds; }
    QRect pageBounds() const { return m_pageBounds; }

    bool hit(QPoint point) const { return m_displayBounds.contains(point); }
    bool inResizeArea(QPoint point) const;

    // What it covers on the shown page, with frame and shadow.
    virtual QRect getCurrentBound() const { return m_displayBounds; }
    virtual void setCurrentBound(const QRect &bound);
    // The position that a dragged handle stands for, with frame and shadow.
    virtual QPoint GetResizObjPos(QPoint point) const { return point; }

    // Lays the item out for a page of the base size that is shown at the new size.
    virtual void HandleObjResize(QSize newSize, QSize baseSize);
    // Makes the shown layout the item's own: the first step of every edit, see CpwFlp::BeginEdit.
    virtual void AdoptLayout() { m_pageBounds = m_displayBounds; }
    void movePageBounds(QPoint by) { m_pageBounds.translate(by); }
    virtual void ResetLayout() { m_displayBounds = m_pageBounds; } // back to the page's own size

    virtual void Draw(QPainter &painter, QSize page) = 0;
    // Drawn over the page by its editor, never into it.
    virtual void DrawSelectionFrame(QPainter &painter) const = 0;

    virtual std::unique_ptr<CItem> Clone() const = 0;
    virtual void Copy() const = 0; // to the editor clipboard
    // Drags a copy out of the book; returns when the drag has ended. The item may be gone then.
    virtual void DragObject(QWidget *source) const = 0;
    // At the page's own size. Files inside the page folder are written relative to it.
    virtual void WriteObject(QTextStream &stream, const QString &pageFolder) const = 0;

    // A file inside the page folder as the page refers to it, any other path unchanged. Without
    // regard to case the folder part is written in lower case, as old albums have it.
    static QString relativeReference(const QString &path, const QString &pageFolder,
                                     Qt::CaseSensitivity sensitivity);

    QString link; // a web address or a file; empty: none
    bool transparent = false; // picture: one colour is see-through; annotation: no background
    bool translucent = false; // annotation: the background only tints the page

protected:
    CItem(Kind kind, const QRect &bounds);
    CItem(const CItem &) = default;

    // Between the dots it shows the opposite tone: it can be seen on any picture.
    static void drawDottedFrame(QPainter &painter, const QRect &rect, const QColor &color);

    // The opening tag of the link, or nothing.
    QString linkTag(const QString &pageFolder, Qt::CaseSensitivity sensitivity) const;

    QRect m_displayBounds;
    QRect m_pageBounds;
    QSize m_page; // the shown page, as last given

private:
    Kind m_kind;
};
