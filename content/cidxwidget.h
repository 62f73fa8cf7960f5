#pragma once

#include "content/cidxobject.h"
#include "content/cpgwidget.h"

#include <QLineEdit>
#include <QPointer>
#include <QRegion>

#include <memory>
#include <optional>
#include <vector>

// The field in which an entry's name is edited. Refuses characters that no file name may hold,
// and hides when it loses the focus, unless a click on its own page is about to end the edit.
class CLineEdit final : public QLineEdit
{
    Q_OBJECT
public:
    explicit CLineEdit(CIdxWidget *page);

protected:
    void focusOutEvent(QFocusEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *) override { } // none

private:
    void tellRefused();

    CIdxWidget *m_page;
};

// Shows where dragged pages or files would go.
class CIdxDragEnterWidget final : public QWidget
{
    Q_OBJECT
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent *event) override;
};

// The editing widget of a generated page: hands the mouse to the entries, edits their names,
// offers the page menu, lets pages be dragged to another place, also on the facing page, and
// takes picture files that are dropped as new pages.
class CIdxWidget : public CPgWidget
{
    Q_OBJECT
public:
    CIdxWidget(CPageWidget *pageWidget, bool acceptsDrops);
    ~CIdxWidget() override;

    const std::vector<std::unique_ptr<CIdxObject>> &entries() const { return m_entries; }
    CIdxObject *getObjFromPos(QPoint position) const;
    CIdxObject *getObjFromContent(const IContent *content) const; // also on the facing page
    void FullDraw(QPainter &painter, DrawnFor target) const;

    static void hideDropMarker(); // when a drag leaves the book

    QRect tip(QPoint position) override;
    void DropEvent(QPoint position) override;
    void DragMove(QPoint position) override;
    void DragEnterEvent(QDragEnterEvent *event) override;
    void DragMoveEvent(QDragMoveEvent *event) override;
    void DragDropEvent(QDropEvent *event) override;
    bool ProcessDeactive() override;

public slots:
    void EditRename(); // of the entry whose menu was opened

protected:
    void addEntry(std::unique_ptr<CIdxObject> entry) { m_entries.push_back(std::move(entry)); }

    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    bool isMenuOpen() const;
    void CreatePopupMenu(QMenu *menu);
    bool endRename(); // false when no name is being edited

    bool startDrag();
    CPgWidget *dropTarget(QPoint position) const;
    void ResortChildList(const CIdxObject *target);
    void tellView(int eventNumber);

    bool m_acceptsDrops;
    std::vector<std::unique_ptr<CIdxObject>> m_entries;
    CIdxObject *m_menuEntry = nullptr;
    CIdxObject *m_renamedEntry = nullptr;
    CLineEdit *m_renameField;
    QRegion m_painted; // while it is being painted

    std::optional<QPoint> m_press; // may become a click or a drag
    bool m_isClick = false;
    bool m_isDragging = false;
    bool m_hasJustRenamed = false;

    static QPointer<CIdxDragEnterWidget> m_IdxDragEnterWidget; // a child of the page it is on
};
