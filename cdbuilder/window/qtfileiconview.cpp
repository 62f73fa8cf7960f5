/*
 * Shows the shelf's albums as icons and lets the user add, rename and preview them. The items are
 * a copy: changes go to the shelf by album name, and Refresh rebuilds the list from it. New albums
 * pass through AddOpfFile, whether dropped or added by a caller, and new names come from the
 * in-place editor or a question. Drops and finished edits are queued for the event loop, so that
 * messages appear after the drag or edit has ended; endRename delivers that queue at once.
 */
#include "cdbuilder/window/qtfileiconview.h"

#include "album/packagefolder.h"
#include "cdbuilder/project/cimplcindral.h"
#include "cdbuilder/window/frmalbumname.h"
#include "dialogs/forms.h"
#include "dialogs/frmfileoperation.h"
#include "dialogs/messages.h"
#include "System/pictures.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QFileInfo>
#include <QInputDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QPushButton>
#include <QStyledItemDelegate>

#include <algorithm>
#include <utility>

namespace cdbuilder
{

namespace
{

constexpr QSize Cell(85, 70);

// Edits an album's name in its place. What is entered goes to the view, which renames the album.
class NameDelegate final : public QStyledItemDelegate
{
public:
    using Rename = std::function<void(const QString &oldName, const QString &text)>;

    NameDelegate(Rename rename, QObject *parent)
        : QStyledItemDelegate(parent)
        , m_rename(std::move(rename))
    {
    }

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &,
                          const QModelIndex &index) const override
    {
        auto *edit = new QLineEdit(parent);
        edit->setMaxLength(longestNewName(index.data().toString()));
        return edit;
    }
    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option,
                              const QModelIndex &) const override
    {
        const int height = editor->sizeHint().height();
        // The field is as wide as a cell, centred on the item and flush with its bottom: with a
        // centre at 42 it covers 0 to 84, and with height 21 and bottom 69 it starts at 49.
        editor->setGeometry(option.rect.center().x() - Cell.width() / 2,
                            option.rect.bottom() - height + 1, Cell.width(), height);
    }
    // From the event loop: the edit field would stay open behind a message.
    void setModelData(QWidget *editor, QAbstractItemModel *,
                      const QModelIndex &index) const override
    {
        // The texts are copied, since the field and the item may be gone when the call runs. It is
        // posted to the parent, which is the view, and endRename relies on that.
        const auto *edit = qobject_cast<QLineEdit *>(editor);
        QMetaObject::invokeMethod(
            parent(),
            [this, oldName = index.data().toString(), text = edit->text()] {
                m_rename(oldName, text);
            },
            Qt::QueuedConnection);
    }

private:
    Rename m_rename;
};

} // namespace

QtFileIconView::QtFileIconView(CImplCindral *shelf, QWidget *parent)
    : QListWidget(parent)
    , m_shelf(shelf)
{
    setViewMode(IconMode);
    setMovement(Static);
    setResizeMode(Adjust);
    setIconSize({32, 32});
    setGridSize(Cell);
    setTextElideMode(Qt::ElideRight);
    setWordWrap(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setEditTriggers(DoubleClicked);
    setDragEnabled(false);
    // This has to come after setMovement, which switches drops off for Static.
    viewport()->setAcceptDrops(true);
    setItemDelegate(new NameDelegate(
        [this](const QString &oldName, const QString &text) { rename(oldName, text); }, this));
    frmFileOperationParent = this;
}

void QtFileIconView::Refresh()
{
    // clear() loses the selection, so it is kept by name and set again at the end. If that album
    // is gone, nothing is selected.
    const QString selected = getCurrentSelectedItem();
    clear();
    const QIcon icon(BuiltInPicture("AlbumIcon"));
    for (const auto &album : m_shelf->albums()) {
        auto *item = new QListWidgetItem(icon, album->baseName(), this);
        item->setFlags(item->flags() | Qt::ItemIsEditable);
        item->setToolTip(plainToolTip(album->baseName()));
    }
    select(selected);
}

QString QtFileIconView::getCurrentSelectedItem() const
{
    const QList<QListWidgetItem *> items = selectedItems();
    return items.isEmpty() ? QString() : items.first()->text();
}

void QtFileIconView::select(const QString &name)
{
    const QList<QListWidgetItem *> items = findItems(name, Qt::MatchFixedString);
    if (!name.isEmpty() && !items.isEmpty())
        setCurrentItem(items.first());
}

// Case is ignored, so trip is found when the shelf holds Trip.
bool QtFileIconView::isOnShelf(const QString &name) const
{
    const auto &albums = m_shelf->albums();
    return std::any_of(albums.begin(), albums.end(), [&](const auto &album) {
        return album->baseName().compare(name, Qt::CaseInsensitive) == 0;
    });
}

// Asks until the name can be used; an empty result means that the user cancelled.
QString QtFileIconView::askNewName()
{
    for (;;) {
        bool isAccepted = false;
        const QString answer = QInputDialog::getText(
            window(), "Rename", "New File Name (less then 48 characters):", QLineEdit::Normal, {},
            &isAccepted);
        if (!isAccepted)
            return {};
        // The input box sets no limit, so the answer is cut to 48 characters here. One that comes
        // out empty is asked for again without a message.
        const QString name = CImplCindral::albumName(answer.left(LongestAlbumName));
        if (name.isEmpty())
            continue;
        if (isOnShelf(name))
            showWarning(window(), "The Album is already in the bookshelf.", "warning");
        else if (checkAlbumName(window(), name))
            return name;
    }
}

// Returns what the shelf gives back, or an empty string if the path is no file or the user
// cancels.
QString QtFileIconView::AddOpfFile(const QString &path)
{
    if (!QFileInfo(path).isFile())
        return {};
    QString name = CImplCindral::albumName(AlbumName(path));
    if (name.isEmpty() || !checkAlbumName(window(), name)) {
        name = askNewName();
    } else if (isOnShelf(name)) {
        QMessageBox box(QMessageBox::Warning, tr("Conformation"),
                        tr("The Album is already in the bookshelf."), QMessageBox::NoButton,
                        window());
        // Both buttons have the same role, so the choice is told by the button itself and not by a
        // result code.
        auto *overwrite = box.addButton(tr("Overwrite"), QMessageBox::AcceptRole);
        auto *rename = box.addButton(tr("Rename"), QMessageBox::AcceptRole);
        box.setEscapeButton(box.addButton(tr("Cancel"), QMessageBox::RejectRole));
        box.setDefaultButton(overwrite);
        box.exec();
        // Overwrite leaves the name as it is, and the shelf is then called with a name it already
        // holds.
        if (box.clickedButton() == rename)
            name = askNewName();
        else if (box.clickedButton() != overwrite)
            return {};
    }
    return name.isEmpty() ? QString() : m_shelf->AddAlbumToShelf(path, name);
}

void QtFileIconView::rename(const QString &oldName, const QString &text)
{
    const QString name = CImplCindral::albumName(text);
    // The old name is sorted out before isOnShelf, which would find it and warn though nothing was
    // changed. A change of case alone is dropped too.
    if (name.isEmpty() || name.compare(oldName, Qt::CaseInsensitive) == 0
        || !checkAlbumName(window(), name))
        return;
    if (isOnShelf(name))
        showWarning(window(),
                    "You can't change to this name. Because it is already existed in the shelf",
                    "Album Existed");
    else if (m_shelf->OpfRename(name, oldName))
        select(name);
}

// Finishes an open edit and carries out its rename before returning. This may replace the items,
// so pointers to them must be fetched afterwards.
void QtFileIconView::endRename()
{
    auto *const edit = viewport()->findChild<QLineEdit *>();
    if (state() == EditingState && edit) {
        // Closing the editor alone would discard the text.
        commitData(edit);
        closeEditor(edit, QAbstractItemDelegate::NoHint);
    }
    // Also delivers a rename left in the queue by an edit that had already ended, and other calls
    // posted to this view, such as a drop.
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
}

void QtFileIconView::keyPressEvent(QKeyEvent *event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isReturn && state() != EditingState && !selectedItems().isEmpty())
        editItem(selectedItems().first());
    else
        QListWidget::keyPressEvent(event);
}

void QtFileIconView::mousePressEvent(QMouseEvent *event)
{
    // A click beside the albums would otherwise leave the selection as it was.
    if (!itemAt(event->pos()))
        clearSelection();
    QListWidget::mousePressEvent(event);
}

void QtFileIconView::contextMenuEvent(QContextMenuEvent *event)
{
    endRename(); // or it would replace the items while the menu is open
    QListWidgetItem *item = itemAt(event->pos());
    if (!item)
        return;
    // optionsRequested names no album: its receiver reads the selection, so the item is selected
    // first.
    setCurrentItem(item);
    QMenu menu;
    const QAction *preview = menu.addAction(tr("Preview"));
    menu.addSeparator();
    const QAction *rename = menu.addAction(tr("Rename"));
    menu.addSeparator();
    const QAction *options = menu.addAction(tr("Option"));
    // Null when the menu is dismissed, which matches none of the actions.
    const QAction *chosen = menu.exec(event->globalPos());
    if (chosen == preview)
        m_shelf->OpfPreview();
    else if (chosen == rename)
        editItem(item);
    else if (chosen == options)
        emit optionsRequested();
}

// A file manager that is told "moved" would delete the album.
void QtFileIconView::dragEnterEvent(QDragEnterEvent *event)
{
    // Not while another album is being copied, which keeps other input away.
    if (event->mimeData()->hasUrls() && !QApplication::activeModalWidget()) {
        event->setDropAction(Qt::CopyAction);
        event->accept();
    }
}

void QtFileIconView::dragMoveEvent(QDragMoveEvent *event)
{
    // Every place in the list will do, as dragEnterEvent has already turned away what does not
    // fit.
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

void QtFileIconView::dropEvent(QDropEvent *event)
{
    event->setDropAction(Qt::CopyAction);
    event->accept();
    // From the event loop: the drag lasts until we return, and the user may be asked something.
    QMetaObject::invokeMethod(
        this, [this, urls = event->mimeData()->urls()] { addDropped(urls); }, Qt::QueuedConnection);
}

void QtFileIconView::addDropped(const QList<QUrl> &urls)
{
    window()->activateWindow();
    if (urls.size() > 1) {
        showMessage(this,
                    tr("You can't add more then one Album to the Shelf one time,\n"
                       "The album should be added one by one! "),
                    tr("Error!"));
        return;
    }
    // An empty list or a URL that is not local gives an empty path, which neither is a file nor
    // exists, so nothing happens. A folder named x.opf gets the message.
    const QFileInfo file(urls.value(0).toLocalFile());
    if (file.isFile() && file.suffix().compare("opf", Qt::CaseInsensitive) == 0)
        AddOpfFile(file.filePath());
    else if (file.exists())
        showMessage(this,
                    tr("You can only add Opf files to the Shelf. \n"
                       "No other format is accepted! "),
                    tr("Error!"));
}

} // namespace cdbuilder
