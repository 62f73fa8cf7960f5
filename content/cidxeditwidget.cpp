/*
 * Lets the user rename the entries of a generated page, drag them elsewhere and drop picture files
 * on them. The context menu notes the entry, EditRename opens the field over it and watches the
 * whole program, and whatever keeps the name goes through endRename. A drag puts pages into the
 * cut list; the release takes them out again or hands the drop to the page under the pointer.
 * Selection, cut list and copy list are static members of CBatch, so both open pages work on the
 * same ones. The view learns of changes through posted events.
 */
#include "content/cidxeditwidget.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "content/crepmenu.h"
#include "content/ibookview.h"
#include "dialogs/messages.h"
#include "Kernel/capplication.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/events.h"
#include "Kernel/files.h"

#include <QApplication>
#include <QDir>
#include <QDragEnterEvent>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QRegularExpressionValidator>

namespace
{

// Goes by the last suffix alone, in upper or lower case; other files are left out silently.
void collectPicture(const QFileInfo &file, QStringList &files)
{
    static const QStringList pictures {"bmp", "jpg", "jpeg", "png"}; // that pages show
    if (pictures.contains(file.suffix(), Qt::CaseInsensitive))
        files.append(file.absoluteFilePath());
}

// Keeps the order of the drop. A folder gives its own pictures sorted by name, but folders inside
// it are not entered. An address that is not a local file becomes an empty path, which has no
// suffix and so adds nothing.
QStringList droppedPictures(const QMimeData *data)
{
    QStringList files;
    for (const QUrl &url : data->urls()) {
        const QFileInfo file(url.toLocalFile());
        if (!file.isDir()) {
            collectPicture(file, files);
            continue;
        }
        const QDir folder(file.absoluteFilePath());
        for (const QFileInfo &inside :
             folder.entryInfoList(QDir::Files | QDir::Readable, QDir::Name | QDir::IgnoreCase))
            collectPicture(inside, files);
    }
    return files;
}

// Never a move: the other program would delete the user's pictures.
void acceptCopy(QDropEvent *event, bool accepted)
{
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(accepted);
}

} // namespace

CLineEdit::CLineEdit(CIdxEditWidget *page)
    : QLineEdit(page)
    , m_page(page)
{
    // Hidden explicitly, or the field would appear together with its page. endRename also takes
    // the hidden state to mean that no name is being edited.
    hide();
    // Escaped, so that a character with a meaning in patterns stands for itself inside the
    // brackets.
    const QString refused = QRegularExpression::escape(RefusedInFileNames.toString());
    setValidator(new QRegularExpressionValidator(QRegularExpression("[^" + refused + "]*"), this));
    connect(this, &QLineEdit::inputRejected, this, &CLineEdit::tellRefused);
    connect(this, &QLineEdit::returnPressed, page, &CIdxEditWidget::ProcessDeactive);
}

void CLineEdit::tellRefused()
{
    // Events may be handled while the message is open, and the page may be deleted with this
    // field; the pointer is null then.
    const QPointer<CLineEdit> self(this);
    showMessage(window(), tr("\\ / : * ? \" < > | cannot appeared in file name."));
    if (!self)
        return;
    show();
    setFocus();
}

// On Esc the field is already hidden when it loses the focus, so the Save that follows finds
// nothing to end and the typed name is dropped.
void CLineEdit::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        hide();
    else
        QLineEdit::keyPressEvent(event);
}

// On a mouse press the focus leaves before eventFilter sees the press. Saving here would leave the
// filter no renaming to end, and the click would also act in the book.
void CLineEdit::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    // The page sees the press that follows. Another window gives the focus back.
    if (event->reason() != Qt::MouseFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        m_page->Save();
}

void CIdxDragEnterWidget::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), Qt::cyan);
}

QPointer<CIdxDragEnterWidget> CIdxEditWidget::m_IdxDragEnterWidget;

CIdxEditWidget::CIdxEditWidget(CPageWidget *pageWidget, bool acceptsDrops)
    : CIdxWidget(pageWidget)
    , m_acceptsDrops(acceptsDrops)
    , m_renameField(new CLineEdit(this))
{
}

// Watches the program while a name is edited. A press elsewhere keeps the name, and that click does
// nothing else in the book; commands are carried out with the new name.
bool CIdxEditWidget::eventFilter(QObject *target, QEvent *event)
{
    const auto *const widget = qobject_cast<QWidget *>(target);
    switch (event->type()) {
    // Only ends the renaming; the shortcut itself goes on to its command.
    case QEvent::Shortcut:
        endRename();
        return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        // The filter sees events of the whole program, also those sent to window objects that are
        // no widgets. Presses in the field or in another window leave the renaming alone.
        if (!widget || widget == m_renameField || widget->window() != window())
            return false;
        // endRename comes first, so a press outside the book keeps the name too, but only one
        // inside the book is swallowed.
        m_isClickSpent = endRename() && parentWidget()
            && (widget == parentWidget() || parentWidget()->isAncestorOf(widget));
        // After a swallowed press the filter stays for the release that belongs to it. The next
        // press finds nothing to end and removes the filter here, also after Esc.
        if (!m_isClickSpent)
            qApp->removeEventFilter(this);
        return m_isClickSpent;
    case QEvent::ContextMenu:
        return widget && m_isClickSpent;
    case QEvent::MouseButtonRelease:
        // The window object gets the release before the widget does. Testing widget first keeps
        // the flag until the widget's turn.
        return widget && std::exchange(m_isClickSpent, false);
    default:
        return false;
    }
}

// True even when the file could not be renamed; endRename has warned the user by then.
bool CIdxEditWidget::Save()
{
    endRename();
    return true;
}

// The book may also turn while a name is edited or a page is dragged.
void CIdxEditWidget::setVisible(bool visible)
{
    if (!visible) {
        endRename();
        // The flag is cleared here, so a release that still arrives is not taken for a drop.
        if (std::exchange(m_isDragging, false)) {
            endDrag();
            cancelDrag();
        }
    }
    CIdxWidget::setVisible(visible);
}

// Either continues a drag, begins one, or leaves the move to the base class for hovering. While
// the button is down Qt sends the moves to the pressed page only, so this page has to tell the
// facing one where the pointer is.
void CIdxEditWidget::mouseMoveEvent(QMouseEvent *event)
{
    if (isMenuOpen() || m_renameField->isVisible() || event->modifiers() != Qt::NoModifier)
        return;
    const QPoint position = event->position().toPoint();
    if (m_isDragging) {
        CPgWidget *target = dropTarget(position);
        if (!qobject_cast<CIdxEditWidget *>(target))
            hideDropMarker(); // left on this page
        target->DragMove(target->mapFrom(parentWidget(), mapToParent(position)));
        return;
    }
    if (m_press && event->buttons().testFlag(Qt::LeftButton)) {
        constexpr int DragDistanceSquared = 8;
        const QPoint way = position - *m_press;
        // A way of (2, 2) gives 4 + 4 = 8 and starts the drag, (2, 1) gives 5 and does not.
        // startDrag stands last because it already changes the cut list.
        if (QPoint::dotProduct(way, way) >= DragDistanceSquared && startDrag()) {
            m_dragStart = getObjFromPos(*m_press);
            m_press.reset();
            m_isDragging = true;
            return;
        }
    }
    CIdxWidget::mouseMoveEvent(event);
}

void CIdxEditWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (isMenuOpen())
        return;
    if (!std::exchange(m_isDragging, false)) {
        CIdxWidget::mouseReleaseEvent(event);
        return;
    }
    endDrag();
    const QPoint position = event->position().toPoint();
    // Released on the entry where it began, the drag counts as not done.
    if (m_dragStart && m_dragStart == getObjFromPos(position)) {
        cancelDrag();
        return;
    }
    // Should the drop hit no entry, the cut pages are what can be pasted, not pages copied
    // earlier.
    CBatch::m_CopyList.clear();
    CPgWidget *target = dropTarget(position);
    target->DropEvent(target->mapFrom(parentWidget(), mapToParent(position)));
}

void CIdxEditWidget::endDrag()
{
    CMacCursor::UnsetCursor();
    hideDropMarker();
}

// The pages are back where they were taken, perhaps only clicked with a shaky hand: the album, the
// selection and what can be pasted stay as they are.
void CIdxEditWidget::cancelDrag()
{
    // startDrag appends at the end, so cutting back to the old size removes just its own
    // additions. With two pages cut before and three dragged, one of them cut already, the list
    // has four and loses two.
    while (CBatch::m_CutList.size() > m_cutBefore) {
        if (CIdxObject *entry = getObjFromContent(CBatch::m_CutList.takeLast()))
            entry->repaint();
    }
}

// A pressed entry outside the selection is dragged alone. Otherwise the whole selection goes, and
// the current content is cleared because ResortChildList would move that one alone. False when
// there is nothing to drag.
bool CIdxEditWidget::startDrag()
{
    const IContent *current = CBatch::m_CurSelectedContent;
    QList<IContent *> dragged = CBatch::m_BatchSelected;
    if (CBatch::m_CurSelectedContent && !dragged.contains(current))
        dragged = {CBatch::m_CurSelectedContent};
    else
        CBatch::m_CurSelectedContent = nullptr;
    if (dragged.isEmpty())
        return false;
    m_cutBefore = CBatch::m_CutList.size();
    for (IContent *content : std::as_const(dragged)) {
        CIdxObject *entry = getObjFromContent(content);
        if (!entry)
            continue;
        if (!CBatch::m_CutList.contains(content))
            CBatch::m_CutList.append(content);
        entry->repaint();
    }
    CMacCursor::SetCursor(CMacCursor::DragEntry);
    return true;
}

// The page under the pointer when it is the facing one, else this one.
CPgWidget *CIdxEditWidget::dropTarget(QPoint position) const
{
    auto *self = const_cast<CIdxEditWidget *>(this);
    if (rect().contains(position))
        return self;
    for (const CPageWidget *page :
         {pageWidget()->getLeftWidget(), pageWidget()->getRightWidget()}) {
        CPgWidget *facing = page ? page->host() : nullptr;
        if (facing && facing != this && facing->geometry().contains(mapToParent(position)))
            return facing;
    }
    return self;
}

void CIdxEditWidget::DragMove(QPoint position)
{
    const CIdxObject *entry = getObjFromPos(position);
    if (!entry) {
        hideDropMarker();
        return;
    }
    // One marker serves all pages. As a child it can show only on its own page, so another page
    // makes a new one.
    if (!m_IdxDragEnterWidget || m_IdxDragEnterWidget->parentWidget() != this) {
        hideDropMarker();
        m_IdxDragEnterWidget = new CIdxDragEnterWidget(this);
    }
    m_IdxDragEnterWidget->setGeometry(entry->dropMarker());
    m_IdxDragEnterWidget->show();
}

void CIdxEditWidget::hideDropMarker()
{
    // The QPointer becomes null by itself, and deleting null does nothing.
    delete m_IdxDragEnterWidget;
}

void CIdxEditWidget::DropEvent(QPoint position)
{
    hideDropMarker();
    const CIdxObject *entry = getObjFromPos(position);
    if (!entry)
        return; // the pages stay cut and can be pasted
    // Must come before the lists are cleared, since it reads from them what to move.
    ResortChildList(entry);
    CBatch::m_BatchSelected.clear();
    CBatch::m_CutList.clear();
    CBatch::m_CopyList.clear();
    CBatch::m_CurSelectedContent = nullptr;
    update();
}

void CIdxEditWidget::ResortChildList(const CIdxObject *target)
{
    QList<IContent *> moved = CBatch::m_BatchSelected;
    if (CBatch::m_CurSelectedContent)
        moved = {CBatch::m_CurSelectedContent};
    IContent *parent = target->content()->getParentContent();
    if (moved.isEmpty() || !parent)
        return;
    parent->MoveContentsTo(moved, target->content());
    tellView(ContentsReorderedEvent);
    pageWidget()->markAlbumModified();
}

// Posted, not sent: the view handles it only after the current mouse or drop handler has returned.
void CIdxEditWidget::tellView(int eventNumber)
{
    if (parentWidget())
        QCoreApplication::postEvent(parentWidget(), new CMsgEvent(EventNumber(eventNumber)));
}

void CIdxEditWidget::DragEnterEvent(QDragEnterEvent *event)
{
    // Accepted without looking for an entry, because Qt sends no moves after a refused enter.
    acceptCopy(event, m_acceptsDrops && event->mimeData()->hasUrls());
}

void CIdxEditWidget::DragMoveEvent(QDragMoveEvent *event)
{
    // Drag events come in the parent's coordinates, unlike the positions given to DragMove and
    // DropEvent.
    const QPoint position = mapFromParent(event->position().toPoint());
    if (m_acceptsDrops)
        DragMove(position);
    acceptCopy(event, m_acceptsDrops && getObjFromPos(position));
}

void CIdxEditWidget::DragDropEvent(QDropEvent *event)
{
    hideDropMarker();
    // Emptied first, so a refused drop leaves no files of an earlier one behind.
    CDragFiles::m_FileList.clear();
    const CIdxObject *entry = getObjFromPos(mapFromParent(event->position().toPoint()));
    // A source means that the drag began in this program; such drags bring no files.
    if (!entry || !m_acceptsDrops || event->source() || !event->mimeData()->hasUrls())
        return;
    CDragFiles::m_FileList = droppedPictures(event->mimeData());
    acceptCopy(event, !CDragFiles::m_FileList.isEmpty());
    if (CDragFiles::m_FileList.isEmpty())
        return;
    // The posted event carries only its number. The files and the entry they fell on wait in
    // static members.
    CBatch::m_CurSelectedContent = entry->content();
    pageWidget()->markAlbumModified();
    tellView(AddFilesEvent);
}

void CIdxEditWidget::EditRename()
{
    if (!m_menuEntry)
        return;
    m_renamedEntry = m_menuEntry;
    CBatch::m_BatchSelected.removeOne(m_renamedEntry->content());
    m_renamedEntry->repaint();
    m_renameField->setGeometry(m_renamedEntry->nameField());
    m_renameField->setText(m_renamedEntry->getName());
    m_renameField->selectAll();
    m_renameField->show();
    m_renameField->setFocus();
    // Installing it again while it is still there does not make it run twice.
    qApp->installEventFilter(this);
}

// True whenever a renaming was open, also if the name is empty, unchanged or refused, since
// eventFilter must swallow the click in those cases too.
bool CIdxEditWidget::endRename()
{
    if (m_renameField->isHidden())
        return false;
    // Hidden before anything else: losing the focus can call Save and so this method again, which
    // then returns at the test above.
    m_renameField->hide();
    CIdxObject *entry = std::exchange(m_renamedEntry, nullptr);
    CFlipdoc *document = pageWidget()->agent()->document();
    const QString name = m_renameField->text();
    if (name.isEmpty() || name == entry->getName())
        return true;
    if (!document->RenameFile(entry->getUrl(), name)) {
        openWarning(window(), RenameProblem(entry->getUrl(), name));
        return true;
    }
    entry->Rename();
    tellView(ContentsReorderedEvent); // in the index the page has another place now
    pageWidget()->markAlbumModified();
    // Not now: the click that has ended it may also turn the page.
    QMetaObject::invokeMethod(
        document, [document] { document->tellUnwrittenFiles(QApplication::activeWindow()); },
        Qt::QueuedConnection);
    return true;
}

// Unlike Save, tells whether a name was being edited.
bool CIdxEditWidget::ProcessDeactive()
{
    return endRename();
}

void CIdxEditWidget::contextMenuEvent(QContextMenuEvent *event)
{
    m_menuEntry = getObjFromPos(event->pos());
    QMenu *menu = popupMenu();
    CBatch::m_CurSelectedContent = m_menuEntry ? m_menuEntry->content() : nullptr;
    if (!m_menuEntry || !menu) {
        event->ignore(); // the view has a menu for the page
        return;
    }
    if (CRepMenu *commands = CApplication::m_RepMenu) {
        commands->m_ActiveWidget = this;
        commands->m_Flipview = bookViewOf(this);
        CRepMenu::emptyMenu(menu);
        commands->fillEntryMenu(menu, this);
    }
    // Returns at once while the menu stays open, which is why the mouse handlers ask isMenuOpen.
    menu->popup(event->globalPos());
}
