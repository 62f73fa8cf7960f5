// The page editor: the item menus and their commands.

#include "pageeditor/cflppgwidget.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/cp.h"
#include "content/crepmenu.h"
#include "content/ibookview.h"
#include "content/imainframe.h"
#include "dialogs/busywork.h"
#include "dialogs/messages.h"
#include "flp/cflpclipboard.h"
#include "flp/cimageitem.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"
#include "platform/trash.h"
#include "rtf/richtext.h"
#include "rtf/rtfeditfield.h"

#include <QClipboard>
#include <QColorDialog>
#include <QContextMenuEvent>
#include <QFileInfo>

#include <algorithm>
#include <utility>

void CFlpPgWidget::contextMenuEvent(QContextMenuEvent *event)
{
    CItem *const item = GetCurrentSelectedItem(event->pos());
    QMenu *const menu = popupMenu();
    if (!item || !menu || !IMainFrame::mainFrame) {
        event->ignore(); // the page's own menu opens
        return;
    }
    select(item);
    menu->clear();
    // clear() leaves last time's submenus behind as children of the menu, where they would pile
    // up.
    qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
    if (const CImageItem *picture = selectedPicture())
        CreateImagePopupMenu(menu, *picture);
    else if (const CAnnoItem *annotation = selectedAnnotation())
        CreateAnnoPopupMenu(menu, *annotation);
    menu->popup(event->globalPos());
}

void CFlpPgWidget::CreateImagePopupMenu(QMenu *menu, const CImageItem &item)
{
    const QString file = item.file();
    if (file.isEmpty())
        return;
    const bool exists = QFileInfo(file).isFile();
    IMainFrame *const frame = IMainFrame::mainFrame;
    // Commands of the main window take the file by its name, copied into the action, so the item
    // may be gone by the time one is chosen.
    const auto onFile = [this, frame, file](QMenu *to, const QString &text, auto command) {
        return to->addAction(text, this, [frame, file, command] { (frame->*command)(file); });
    };

    onFile(menu, tr("Preview/Play..."), &IMainFrame::SelectedFilePreview)->setEnabled(exists);
    onFile(menu, tr("Information..."), &IMainFrame::SelectedFileInformation)->setEnabled(exists);
    menu->addSeparator();
    if (exists) {
        QMenu *const edit = menu->addMenu(tr("Edit"));
        addEditCommands(edit);
        edit->addSeparator();
        onFile(edit, tr("Save Picture As..."), &IMainFrame::SelectedFileSaveAs);
        edit->addAction(tr("Move Picture File..."), this, &CFlpPgWidget::slotMovePictureFile);
        edit->addAction(tr("Rename Picture File..."), this, &CFlpPgWidget::slotRenamePictureFile);
        edit->addAction(tr("Delete Picture File..."), this, &CFlpPgWidget::slotDeletePictureFile);

        QMenu *const rotate = menu->addMenu(tr("Rotate"));
        // Angles count clockwise, so a quarter to the left is 270.
        rotate->addAction(tr("Left by 90°"), this, [this] { SelectedImageRotate(270); });
        rotate->addAction(tr("Right by 90°"), this, [this] { SelectedImageRotate(90); });
        rotate->addAction(tr("By 180°"), this, [this] { SelectedImageRotate(180); });
        rotate->addAction(tr("By Other Angles"), this, [this] { SelectedImageRotate(OtherAngle); });
        menu->addAction(tr("Size Change..."), this, &CFlpPgWidget::slotSizeChange);
        menu->addSeparator();
    } else {
        // With the file missing there is nothing to turn, resize or rename; the item itself can
        // still be taken off the page or restacked.
        menu->addAction(tr("Delete Selection"), this, &CFlpPgWidget::slotDeleteSelection);
    }
    addStackingCommands(menu, item);
    menu->addSeparator();
    onFile(menu, tr("Print..."), &IMainFrame::SelectedImageFilePrint)->setEnabled(exists);
}

void CFlpPgWidget::CreateAnnoPopupMenu(QMenu *menu, const CAnnoItem &item)
{
    const auto addTick = [this, menu](const QString &text, auto command, bool on) {
        QAction *const action = menu->addAction(text, this, command);
        action->setCheckable(true);
        action->setChecked(on);
        return action;
    };
    addTick(tr("Transparent"), &CFlpPgWidget::slotAnnoTransparent, item.transparent);
    // A transparent annotation keeps its translucent flag, but the entry shows no tick and is grey
    // until it is no longer transparent.
    addTick(tr("Translucent"), &CFlpPgWidget::slotAnnoTranslucent,
            !item.transparent && item.translucent)
        ->setEnabled(!item.transparent);
    menu->addAction(tr("Background Color..."), this, &CFlpPgWidget::slotAnnoBgColor)
        ->setEnabled(!item.transparent);
    menu->addSeparator();
    addEditCommands(menu->addMenu(tr("Edit")));
    menu->addAction(tr("Edit Annotation"), this, &CFlpPgWidget::slotEditAnnotation);

    QMenu *const align = menu->addMenu(tr("Align"));
    const auto addAlignment = [this, align](const QString &text, CAnnoItem::AnnoAlign to) {
        align->addAction(text, this, [this, to] { AnnotationAlign(to); });
    };
    addAlignment(tr("Left"), CAnnoItem::Left);
    addAlignment(tr("Center"), CAnnoItem::Center);
    addAlignment(tr("Right"), CAnnoItem::Right);
    align->addSeparator();
    addAlignment(tr("Top"), CAnnoItem::Top);
    addAlignment(tr("Middle"), CAnnoItem::Middle);
    addAlignment(tr("Bottom"), CAnnoItem::Bottom);
    addStackingCommands(menu, item);
}

void CFlpPgWidget::addEditCommands(QMenu *menu)
{
    // Paste serves pages that were cut or copied as well as a copied item, so any of the three
    // enables it.
    const bool canPaste = !CBatch::m_CutList.isEmpty() || !CBatch::m_CopyList.isEmpty()
        || (g_pFlpClipBoard && g_pFlpClipBoard->copiedItem());
    menu->addAction(tr("Cut Selection"), this, &CFlpPgWidget::Cut);
    menu->addAction(tr("Copy Selection"), this, &CFlpPgWidget::Copy);
    menu->addAction(tr("Paste"), this, &CFlpPgWidget::slotPasteSelection)->setEnabled(canPaste);
    menu->addAction(tr("Delete Selection"), this, &CFlpPgWidget::slotDeleteSelection);
}

void CFlpPgWidget::addStackingCommands(QMenu *menu, const CItem &item)
{
    // The last index is the front and 0 the back; an only item has index 0 of 1, and both entries
    // are grey.
    const int index = page()->indexOf(&item);
    menu->addAction(tr("Bring To Front"), this, &CFlpPgWidget::SetToFront)
        ->setEnabled(index < page()->itemCount() - 1);
    menu->addAction(tr("Send To Back"), this, &CFlpPgWidget::SetToBack)->setEnabled(index > 0);
}

void CFlpPgWidget::Copy()
{
    if (!m_selection || !g_pFlpClipBoard)
        return;
    m_selection->Copy();
    // The mark on the system clipboard lets Paste tell later whether anything else has been copied
    // since.
    QApplication::clipboard()->setText(FlpItemCopied);
    if (IMainFrame::mainFrame)
        IMainFrame::mainFrame->setMenuToolBarState();
}

void CFlpPgWidget::Cut()
{
    // The same test as in Copy, so that nothing is deleted that has not been copied.
    if (!m_selection || !g_pFlpClipBoard)
        return;
    Copy();
    // Makes Paste give up the copied item after it has been put down once.
    g_pFlpClipBoard->cut = true;
    slotDeleteSelection();
}

void CFlpPgWidget::slotDeleteSelection()
{
    if (!m_selection)
        return;
    page()->BeginEdit();
    page()->TakeItem(m_selection);
    // The widget's own EndEdit: besides ending the page's edit it posts a save, for instance for a
    // page without a page file.
    EndEdit();
    page()->RefreshImage(false);
}

// The page commands know whether an item or pages were copied last.
void CFlpPgWidget::slotPasteSelection()
{
    CRepMenu *const commands = CApplication::m_RepMenu;
    if (!commands)
        return;
    // Paste() takes no arguments: the book, the widget and the content it is to work on are set
    // first.
    commands->m_Flipview = bookViewOf(this);
    commands->m_ActiveWidget = this;
    CBatch::m_CurSelectedContent = page()->Content();
    commands->Paste();
}

void CFlpPgWidget::Paste()
{
    if (!g_pFlpClipBoard || !g_pFlpClipBoard->copiedItem() || !page()->isEditable())
        return;
    // A clone, so that a copied item can be pasted again and again.
    std::unique_ptr<CItem> item = g_pFlpClipBoard->copiedItem()->Clone();
    item->AdoptLayout();
    item->setCurrentBound({QPoint(0, 0), item->getCurrentBound().size()});
    item->AdoptLayout();
    addItem(std::move(item), true);
    if (!g_pFlpClipBoard->cut)
        return;
    g_pFlpClipBoard->setCopiedItem(nullptr);
    // Whatever another program has put on the clipboard meanwhile stays.
    if (QApplication::clipboard()->text() == FlpItemCopied)
        QApplication::clipboard()->clear();
    if (IMainFrame::mainFrame)
        IMainFrame::mainFrame->setMenuToolBarState();
}

void CFlpPgWidget::SetToFront()
{
    moveInStack(page()->itemCount() - 1);
}

void CFlpPgWidget::SetToBack()
{
    moveInStack(0);
}

void CFlpPgWidget::moveInStack(int to)
{
    const int from = page()->indexOf(m_selection);
    if (from < 0 || from == to)
        return;
    page()->BeginEdit();
    page()->MoveItem(from, to);
    EndEdit();
    page()->RefreshImage(false);
}

void CFlpPgWidget::slotMovePictureFile()
{
    const CImageItem *const item = selectedPicture();
    if (!item)
        return;
    // The widget can be deleted while the user is being asked, so self is tested before any member
    // is read.
    const QPointer<CFlpPgWidget> self(this);
    const QString moved = IMainFrame::mainFrame->SelectedFileMoveTo(item->file());
    // The old item is compared by address only, since it may have been deleted; an item whose file
    // has moved elsewhere is taken off the page.
    if (self && !moved.isEmpty() && m_selection == item)
        slotDeleteSelection();
}

void CFlpPgWidget::slotRenamePictureFile()
{
    CImageItem *const item = selectedPicture();
    if (!item)
        return;
    const QPointer<CFlpPgWidget> self(this);
    const QString file = IMainFrame::mainFrame->SelectedFileRename(item->file());
    // The order matters: item->file() is read only once the item is known to be still selected.
    if (!self || file.isEmpty() || m_selection != item || file == item->file())
        return;
    page()->BeginEdit();
    item->setImgURL(file);
    EndEdit();
}

void CFlpPgWidget::slotDeletePictureFile()
{
    const CImageItem *const item = selectedPicture();
    if (!item)
        return;
    // Copied, because the item may not outlive the question.
    const QString file = item->file();
    const QPointer<CFlpPgWidget> self(this);
    const bool isSure = askYesNo(window(), tr("Confirm"),
                                 tr("Are you sure you want to delete\n '%1'?").arg(file), false);
    if (!self || !isSure)
        return;
    // A file that is already missing is no failure: then just the item goes.
    if (QFileInfo(file).isFile() && !MoveToTrash(file)) {
        showFailure(tr("The file '%1' cannot be deleted.").arg(file) + WhyNoTrash(file));
        return;
    }
    if (m_selection == item)
        slotDeleteSelection();
}

void CFlpPgWidget::SelectedImageRotate(int degrees)
{
    CImageItem *const item = selectedPicture();
    if (!item)
        return;
    const QString file = item->file();
    const QPointer<CFlpPgWidget> self(this);
    PictureTurn turn;
    turn.degrees = degrees;
    if (degrees == OtherAngle) {
        const auto chosen = IMainFrame::mainFrame->askPictureTurn(file);
        // A whole turn, such as 360 degrees, changes nothing, so the file is left alone.
        if (!self || !chosen || chosen->isWhole())
            return;
        turn = *chosen;
    }
    bool done = false;
    // The result comes back through the captured reference, so the work must be over when the call
    // returns; the file name is a local copy, as the item may go.
    workBehindBusyCursor([&] { done = !TurnPictureFile(file, turn).isNull(); });
    if (!self)
        return;
    if (!done) {
        showFailure(tr("The picture '%1' cannot be changed.").arg(file));
        return;
    }
    // The turn is passed on to the document, not just to this page, since other pages can show the
    // same file; the list names those that did not follow.
    const QStringList unfitted = CpwFlp::FollowTurn(page()->agent()->document(), file, turn);
    if (!unfitted.isEmpty())
        showFileList(this, tr("These pages could not be fitted to the turned picture:"), unfitted);
}

void CFlpPgWidget::slotSizeChange()
{
    CImageItem *const item = selectedPicture();
    if (!item || item->pictureSize().isEmpty())
        return;
    const QString file = item->file();
    const QPointer<CFlpPgWidget> self(this);
    const auto change = IMainFrame::mainFrame->askPictureSize(item->pictureSize());
    if (!self || !change || change->size.isEmpty())
        return;
    bool done = false;
    workBehindBusyCursor(
        [&] { done = !ResizePictureFile(file, change->size, change->keepOriginal).isNull(); });
    if (!self)
        return;
    if (!done) {
        showFailure(tr("The picture '%1' cannot be changed.").arg(file));
        return;
    }
    CpwFlp::RefreshPicture(page()->agent()->document(), file);
    if (m_selection != item) // a picture page that shows its whole file again
        return;
    // A picture larger than the page is shown smaller: on a page of 400 by 600 a new size of 800
    // by 600 appears as 400 by 300. The file keeps 800 by 600.
    QSize shown = change->size;
    if (shown.width() > width() || shown.height() > height())
        shown.scale(size(), Qt::KeepAspectRatio);
    const QPoint present = item->displayBounds().topLeft();
    // The item stays where it is as far as it fits: 300 wide at 150 on a page 400 wide, it moves
    // to 100. The shown size does not exceed the page here, so the upper bound is not below 0,
    // which std::clamp requires.
    const QPoint place(std::clamp(present.x(), 0, width() - shown.width()),
                       std::clamp(present.y(), 0, height() - shown.height()));
    page()->BeginEdit();
    item->setDisplayBounds({place, shown});
    page()->EndEdit();
    page()->RefreshImage(false);
}

void CFlpPgWidget::showFailure(const QString &text)
{
    showWarning(window(), text);
}

void CFlpPgWidget::slotAnnoTransparent()
{
    changeAnnotation([](CAnnoItem &item) { item.transparent = !item.transparent; });
}

void CFlpPgWidget::slotAnnoTranslucent()
{
    changeAnnotation([](CAnnoItem &item) { item.translucent = !item.translucent; });
}

void CFlpPgWidget::slotAnnoBgColor()
{
    const CAnnoItem *const item = selectedAnnotation();
    if (!item)
        return;
    const QColor present = AnnotationColor(item->backgroundColor());
    const QPointer<CFlpPgWidget> self(this);
    const QColor color = QColorDialog::getColor(present, window());
    if (!self || m_selection != item || !color.isValid() || color.rgb() == present.rgb())
        return;
    changeAnnotation([&color](CAnnoItem &changed) {
        // Six digits at most, without the opacity and without leading zeros: 0x0080FF is kept as
        // "80ff".
        changed.setBackgroundColor(QString::number(color.rgb() & 0xFFFFFF, 16));
    });
}

void CFlpPgWidget::AnnotationAlign(CAnnoItem::AnnoAlign align)
{
    changeAnnotation([align](CAnnoItem &item) { item.AlignText(align); });
}

// The commands hand in just the change; the edit around it and the redrawing are the same for
// them.
void CFlpPgWidget::changeAnnotation(const std::function<void(CAnnoItem &)> &change)
{
    CAnnoItem *const item = selectedAnnotation();
    if (!item)
        return;
    page()->BeginEdit();
    change(*item);
    EndEdit();
    page()->RefreshImage(false);
}

void CFlpPgWidget::slotEditAnnotation()
{
    CAnnoItem *const item = selectedAnnotation();
    IBookView *const view = bookViewOf(this);
    if (!item || !view || !IMainFrame::mainFrame)
        return;
    IMainFrame::mainFrame->HideAnnotation(); // the text still under edit belongs to another one
    page()->BeginEdit(); // the text is edited at the size it is shown
    // Set only after HideAnnotation, which still needs the former one to hand its text to.
    m_editedAnnotation = item;
    setAnnoEditing(true);
    // The editor gets the bounds in the parent's coordinates; MoveItemToEditPos turns them back by
    // -pos().
    IMainFrame::mainFrame->EditAnnotation(
        this, item->richText(), item->displayBounds().translated(pos()), item->backgroundColor());
}

void CFlpPgWidget::setAnnoEditing(bool editing)
{
    m_annoEditing = editing;
    update();
    // An annotation still marked as new was left without a text. saveModifiedText clears the mark,
    // so a typed text must be handed over before editing is switched off.
    if (!editing && m_newAnnotation && m_newAnnotation == m_editedAnnotation)
        dropNewAnnotation();
}

// The page is then as if nobody had begun to write on it.
void CFlpPgWidget::dropNewAnnotation()
{
    // Reloading brings back the file's state, and is chosen only when the page had no other
    // unsaved changes, which it would lose. Otherwise the annotation alone is taken out.
    if (!m_wasModified && page()->isModified() && page()->Content()) {
        page()->ReloadFlpFile();
        return;
    }
    page()->BeginEdit();
    page()->TakeItem(m_newAnnotation);
    EndEdit();
    page()->RefreshImage(false);
}

void CFlpPgWidget::MoveItemToEditPos(const QRect &rect)
{
    if (!m_editedAnnotation || !rect.isValid())
        return;
    m_newAnnotation = nullptr; // a plate without a text may be wanted
    page()->BeginEdit();
    m_editedAnnotation->setDisplayBounds(rect.translated(-pos()));
    // The page's own EndEdit, not the widget's, so no save is posted from here while the text is
    // still being written.
    page()->EndEdit();
}

void CFlpPgWidget::saveModifiedText(RtfEditField *field)
{
    const bool isNew = m_newAnnotation && m_newAnnotation == m_editedAnnotation;
    // Blanks count as no text. A new annotation then keeps its mark, for setAnnoEditing to remove
    // it; an older one may be emptied.
    if (!field || (isNew && field->toPlainText().trimmed().isEmpty()))
        return;
    m_newAnnotation = nullptr;
    // Cleared, so that a second call finds no item and writes nothing.
    CAnnoItem *const item = std::exchange(m_editedAnnotation, nullptr);
    if (!item)
        return;
    item->setText(field->saveText(), field->text());
    page()->BeginEdit();
    EndEdit();
    page()->RefreshImage(false);
}
