#pragma once

#include "content/cidxwidget.h"

#include <QLineEdit>
#include <QPointer>

class CIdxEditWidget;

// The field in which an entry's name is edited. Refuses characters that no file name may hold.
// Return, Tab and whatever else takes the keys away keep the name, Esc drops it.
class CLineEdit final : public QLineEdit
{
    Q_OBJECT
public:
    explicit CLineEdit(CIdxEditWidget *page);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *) override { } // none

private:
    void tellRefused();

    CIdxEditWidget *m_page;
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

// The page of an editor: edits the names of the entries, offers their menu, lets pages be dragged
// to another place, also on the facing page, and takes picture files that are dropped as new pages.
class CIdxEditWidget : public CIdxWidget
{
    Q_OBJECT
public:
    CIdxEditWidget(CPageWidget *pageWidget, bool acceptsDrops);

    bool Save() override; // keeps the name that is being typed
    void setVisible(bool visible) override; // ends what was begun here
    bool acceptsDrops() const { return m_acceptsDrops; } // of files, and of pages from the menu
    static void hideDropMarker(); // when a drag leaves the book

    void DropEvent(QPoint position) override;
    void DragMove(QPoint position) override;
    void DragEnterEvent(QDragEnterEvent *event) override;
    void DragMoveEvent(QDragMoveEvent *event) override;
    void DragDropEvent(QDropEvent *event) override;
    bool ProcessDeactive() override;

public slots:
    void EditRename(); // of the entry whose menu was opened

protected:
    bool eventFilter(QObject *target, QEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    bool endRename(); // false when no name is being edited
    void endDrag();

    bool startDrag();
    void cancelDrag();
    CPgWidget *dropTarget(QPoint position) const;
    void ResortChildList(const CIdxObject *target);
    void tellView(int eventNumber);

    bool m_acceptsDrops;
    CIdxObject *m_menuEntry = nullptr;
    CIdxObject *m_renamedEntry = nullptr;
    CLineEdit *m_renameField;
    bool m_isDragging = false;
    const CIdxObject *m_dragStart = nullptr; // the entry that was pressed, or null
    qsizetype m_cutBefore = 0; // pages in the cut list without the dragged ones
    bool m_isClickSpent = false; // its press has ended the renaming

    static QPointer<CIdxDragEnterWidget> m_IdxDragEnterWidget; // a child of the page it is on
};
