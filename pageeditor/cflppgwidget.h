#pragma once

#include "content/cpgwidget.h"
#include "flp/cannoitem.h"
#include "rtf/iannotation.h"

#include <QPointer>

#include <functional>
#include <memory>

class CImageItem;
class CpwFlp;

// The editing layer over a shown page: selects, moves and resizes its items, takes what is dropped
// or inserted, and carries out the commands on the selected item. The page widget keeps the items.
//
// Items are edited while the main window is in its object-selection mode; a context click reaches
// them at any time. Every other click belongs to the book.
class CFlpPgWidget final : public CPgWidget, public IAnnoPage
{
    Q_OBJECT
public:
    explicit CFlpPgWidget(CpwFlp *page);

    CpwFlp *page() const;

    // An item is about to leave the page (null: all of them): selection, drag and annotation
    // edit must not point to it any more.
    void ForgetItem(const CItem *item);

    bool hasSelection() const; // on this or the facing page
    bool hasOwnSelection() const { return m_selection; }
    void ReleaseSelection(bool both);

    void InsertMultiMediaObject(const QString &file); // a picture
    // A new annotation, which is then selected; both texts say the same. One without a text goes
    // again when it has been opened and nothing was typed.
    void InsertAnnotation(const QString &rtf, const QString &richText, const QRect &bounds);
    void slotEditAnnotation(); // opens the selected one in the annotation editor

    void Cut();
    void Copy() override;
    void Paste() override;
    void SetToFront();
    void SetToBack();
    void slotDeleteSelection();
    static constexpr int OtherAngle = -1; // the user chooses it
    void SelectedImageRotate(int degrees); // turns the picture file

    bool Save() override;
    bool ProcessDeactive() override;
    void Annotate() override;
    void MultiMediaObject() override;
    void DragEnterEvent(QDragEnterEvent *event) override;
    void DragMoveEvent(QDragMoveEvent *event) override;
    void DragDropEvent(QDropEvent *event) override;

    void setAnnoEditing(bool editing) override;
    void MoveItemToEditPos(const QRect &rect) override;
    void saveModifiedText(RtfEditField *field) override;

    void setVisible(bool visible) override; // a modified page is saved when it is hidden

protected:
    bool eventFilter(QObject *view, QEvent *event) override;
    void customEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    CFlpPgWidget *GetSiblingPage() const; // the facing page's, or null
    void select(CItem *item);
    CItem *GetCurrentSelectedItem(QPoint point) const; // the top-most one there
    CItem *itemWithHandleAt(QPoint point) const;
    CImageItem *selectedPicture() const;
    CAnnoItem *selectedAnnotation() const;

    void endAnnotationEdit();
    void dropNewAnnotation();
    void EndEdit(); // and saves a page that has no page file yet
    void saveSoon();

    bool SetMouseCursor(QPoint point);
    void dragTo(QPoint point);
    void ResizeObject(QPoint point);
    void drawDragged();
    void MoveObject(QPoint topLeft);
    void MoveToSiblingPage(CFlpPgWidget *target, QPoint viewPoint);
    void endDrag();

    bool canTake(const QDropEvent &event) const;
    void setDropMark(bool on);
    QRect placeFor(QSize size, QPoint point) const;
    void addItem(std::unique_ptr<CItem> item, bool selected);
    void addFiles(const QList<QUrl> &urls, QPoint point);
    void addPicture(const QString &file, QPoint point);
    void addPicture(const QImage &picture, QPoint point);
    void addTextFile(const QString &file, QPoint point);
    void AddAnnotation(const QString &dragText, QPoint point);

    void CreateImagePopupMenu(QMenu *menu, const CImageItem &item);
    void CreateAnnoPopupMenu(QMenu *menu, const CAnnoItem &item);
    void addEditCommands(QMenu *menu);
    void addStackingCommands(QMenu *menu, const CItem &item);
    void moveInStack(int to);
    void slotPasteSelection();
    void slotMovePictureFile();
    void slotRenamePictureFile();
    void slotDeletePictureFile();
    void slotSizeChange();
    void changeAnnotation(const std::function<void(CAnnoItem &)> &change);
    void slotAnnoTransparent();
    void slotAnnoTranslucent();
    void slotAnnoBgColor();
    void AnnotationAlign(CAnnoItem::AnnoAlign align);
    void showFailure(const QString &text);

    CItem *m_selection = nullptr;
    CAnnoItem *m_editedAnnotation = nullptr; // last opened in the annotation editor
    bool m_annoEditing = false; // it still is
    const CAnnoItem *m_newAnnotation = nullptr; // nothing has been done with it since it was made
    bool m_wasModified = false; // the page, before that
    bool m_contextClick = false; // the last press was one

    // A drag is driven by the page that was pressed, also while the item lies on the facing one.
    QPointer<CFlpPgWidget> m_dragPage; // whose selection is dragged, or null
    bool m_resizing = false;
    bool m_changedByDrag = false; // this page, by a drag that has not ended
    QPoint m_grip; // from the dragged point of the item to the pointer
    bool m_dropMark = false;
};
