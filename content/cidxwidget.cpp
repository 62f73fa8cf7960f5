#include "content/cidxwidget.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/ccontent.h"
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

#include <QDir>
#include <QDragEnterEvent>
#include <QHelpEvent>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QRegularExpressionValidator>
#include <QToolTip>

#include <algorithm>

namespace
{

// Takes "jpg" and "bmp" only, as they stand, and no name with further dots.
void collectPicture(const QFileInfo &file, QStringList &files)
{
    const QString extension = file.completeSuffix();
    if (extension == "jpg" || extension == "bmp")
        files.append(file.absoluteFilePath());
}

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

} // namespace

CLineEdit::CLineEdit(CIdxWidget *page)
    : QLineEdit(page)
    , m_page(page)
{
    hide();
    const QString refused = QRegularExpression::escape(RefusedInFileNames.toString());
    setValidator(new QRegularExpressionValidator(QRegularExpression("[^" + refused + "]*"), this));
    connect(this, &QLineEdit::inputRejected, this, &CLineEdit::tellRefused);
}

void CLineEdit::tellRefused()
{
    const QPointer<CLineEdit> self(this);
    showMessage(window(), tr("\\ / : * ? \" < > | cannot appeared in file name."));
    if (!self)
        return;
    show();
    setFocus();
}

void CLineEdit::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    const CP *agent = m_page->pageWidget()->agent();
    const CGeometry &geometry = agent->FlipdocGeometry();
    const QRect page(-geometry.contentOrigin(agent->liesLeft()),
                     QSize(geometry.pictureWidth(agent->isCenterfold()), geometry.pageHeight));
    const bool isClickOnPage = event->reason() == Qt::MouseFocusReason
        && page.contains(m_page->mapFromGlobal(QCursor::pos()));
    if (!isClickOnPage)
        hide();
}

void CIdxDragEnterWidget::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), Qt::cyan);
}

QPointer<CIdxDragEnterWidget> CIdxWidget::m_IdxDragEnterWidget;

CIdxWidget::CIdxWidget(CPageWidget *pageWidget, bool acceptsDrops)
    : CPgWidget(pageWidget)
    , m_acceptsDrops(acceptsDrops)
    , m_renameField(new CLineEdit(this))
{
    setMouseTracking(true);
}

CIdxWidget::~CIdxWidget() = default;

CIdxObject *CIdxWidget::getObjFromPos(QPoint position) const
{
    const auto found = std::ranges::find_if(
        m_entries, [position](const auto &entry) { return entry->isMouseIn(position); });
    return found == m_entries.end() ? nullptr : found->get();
}

CIdxObject *CIdxWidget::getObjFromContent(const IContent *content) const
{
    for (const CPageWidget *page :
         {pageWidget()->getLeftWidget(), pageWidget()->getRightWidget()}) {
        const auto *shown = page ? qobject_cast<const CIdxWidget *>(page->host()) : nullptr;
        if (!shown)
            continue;
        for (const auto &entry : shown->m_entries) {
            if (entry->content() == content)
                return entry.get();
        }
    }
    return nullptr;
}

void CIdxWidget::FullDraw(QPainter &painter, DrawnFor target) const
{
    for (const auto &entry : m_entries) {
        const bool isNeeded = target != DrawnFor::Screen || m_painted.isEmpty()
            || m_painted.intersects(entry->place().adjusted(0, 0, 1, 1));
        if (isNeeded)
            entry->DrawToCanvas(painter, target);
    }
}

void CIdxWidget::paintEvent(QPaintEvent *event)
{
    m_painted = event->region();
    CPgWidget::paintEvent(event);
    m_painted = {};
}

bool CIdxWidget::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip)
        return CPgWidget::event(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    if (const QRect place = tip(help->pos()); place.isValid())
        QToolTip::showText(help->globalPos(), getObjFromPos(help->pos())->getUrl(), this, place);
    else
        QToolTip::hideText();
    return true;
}

QRect CIdxWidget::tip(QPoint position)
{
    const CIdxObject *entry = getObjFromPos(position);
    return entry ? entry->place() : QRect();
}

bool CIdxWidget::isMenuOpen() const
{
    return popupMenu() && popupMenu()->isVisible();
}

void CIdxWidget::mousePressEvent(QMouseEvent *event)
{
    if (isMenuOpen())
        return;
    if (endRename()) {
        m_hasJustRenamed = true;
        return;
    }
    m_press = event->position().toPoint();
    m_isClick = !event->modifiers().testFlags(Qt::ControlModifier | Qt::MetaModifier);
    if (m_isClick) {
        for (const auto &entry : m_entries) {
            if (entry->HandleMouseDown(event))
                return;
        }
    }
    CPgWidget::mousePressEvent(event);
}

void CIdxWidget::mouseMoveEvent(QMouseEvent *event)
{
    if (isMenuOpen() || m_renameField->isVisible() || event->modifiers() != Qt::NoModifier)
        return;
    const QPoint position = event->position().toPoint();
    if (m_isDragging) {
        CPgWidget *target = dropTarget(position);
        if (!qobject_cast<CIdxWidget *>(target))
            hideDropMarker(); // left on this page
        target->DragMove(target->mapFrom(parentWidget(), mapToParent(position)));
        return;
    }
    if (m_press && event->buttons().testFlag(Qt::LeftButton)) {
        constexpr int DragDistanceSquared = 8;
        const QPoint way = position - *m_press;
        if (QPoint::dotProduct(way, way) >= DragDistanceSquared && startDrag()) {
            m_isDragging = true;
            return;
        }
    }
    bool isOverEntry = false;
    for (const auto &entry : m_entries)
        isOverEntry |= entry->HandleMouseMove(event);
    if (!isOverEntry)
        CPgWidget::mouseMoveEvent(event);
}

void CIdxWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (std::exchange(m_hasJustRenamed, false) || isMenuOpen())
        return;
    const std::optional<QPoint> press = std::exchange(m_press, {});
    const bool isClick = std::exchange(m_isClick, false);
    const QPoint position = event->position().toPoint();
    if (std::exchange(m_isDragging, false)) {
        CMacCursor::UnsetCursor();
        hideDropMarker();
        CPgWidget *target = dropTarget(position);
        target->DropEvent(target->mapFrom(parentWidget(), mapToParent(position)));
        return;
    }
    constexpr int ClickTolerance = 2;
    const QPoint way = press ? position - *press : QPoint();
    if (!press || !isClick || std::abs(way.x()) > ClickTolerance
        || std::abs(way.y()) > ClickTolerance)
        return;
    for (const auto &entry : m_entries) {
        if (entry->HandleMouseClick(event))
            return;
    }
}

void CIdxWidget::leaveEvent(QEvent *event)
{
    if (!m_isDragging)
        m_press.reset();
    for (const auto &entry : m_entries)
        entry->HandleMouseLeave();
    CPgWidget::leaveEvent(event);
}

bool CIdxWidget::startDrag()
{
    if (!m_acceptsDrops)
        return false;
    const IContent *current = CBatch::m_CurSelectedContent;
    QList<IContent *> dragged = CBatch::m_BatchSelected;
    if (CBatch::m_CurSelectedContent && !dragged.contains(current))
        dragged = {CBatch::m_CurSelectedContent};
    else
        CBatch::m_CurSelectedContent = nullptr;
    if (dragged.isEmpty())
        return false;
    for (IContent *content : std::as_const(dragged)) {
        CIdxObject *entry = getObjFromContent(content);
        if (!entry)
            continue;
        CBatch::m_CopyList.clear();
        if (!CBatch::m_CutList.contains(content))
            CBatch::m_CutList.append(content);
        entry->repaint();
    }
    CMacCursor::SetCursor(CMacCursor::DragEntry);
    return true;
}

// The page under the pointer when it is the facing one, else this one.
CPgWidget *CIdxWidget::dropTarget(QPoint position) const
{
    auto *self = const_cast<CIdxWidget *>(this);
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

void CIdxWidget::DragMove(QPoint position)
{
    const CIdxObject *entry = m_acceptsDrops ? getObjFromPos(position) : nullptr;
    if (!entry) {
        hideDropMarker();
        return;
    }
    if (!m_IdxDragEnterWidget || m_IdxDragEnterWidget->parentWidget() != this) {
        hideDropMarker();
        m_IdxDragEnterWidget = new CIdxDragEnterWidget(this);
    }
    m_IdxDragEnterWidget->setGeometry(entry->dropMarker());
    m_IdxDragEnterWidget->show();
}

void CIdxWidget::hideDropMarker()
{
    delete m_IdxDragEnterWidget;
}

void CIdxWidget::DropEvent(QPoint position)
{
    hideDropMarker();
    const CIdxObject *entry = m_acceptsDrops ? getObjFromPos(position) : nullptr;
    if (!entry)
        return; // the pages stay cut and can be pasted
    ResortChildList(entry);
    CBatch::m_BatchSelected.clear();
    CBatch::m_CutList.clear();
    CBatch::m_CopyList.clear();
    CBatch::m_CurSelectedContent = nullptr;
    update();
}

void CIdxWidget::ResortChildList(const CIdxObject *target)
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

void CIdxWidget::tellView(int eventNumber)
{
    if (parentWidget())
        QCoreApplication::postEvent(parentWidget(), new CMsgEvent(EventNumber(eventNumber)));
}

void CIdxWidget::DragEnterEvent(QDragEnterEvent *event)
{
    event->setAccepted(m_acceptsDrops && event->mimeData()->hasUrls());
}

void CIdxWidget::DragMoveEvent(QDragMoveEvent *event)
{
    const QPoint position = mapFromParent(event->position().toPoint());
    DragMove(position);
    event->setAccepted(m_acceptsDrops && getObjFromPos(position));
}

void CIdxWidget::DragDropEvent(QDropEvent *event)
{
    hideDropMarker();
    CDragFiles::m_FileList.clear();
    const CIdxObject *entry = getObjFromPos(mapFromParent(event->position().toPoint()));
    if (!entry || !m_acceptsDrops || event->source() || !event->mimeData()->hasUrls())
        return;
    event->acceptProposedAction();
    CDragFiles::m_FileList = droppedPictures(event->mimeData());
    CBatch::m_CurSelectedContent = entry->content();
    if (!CDragFiles::m_FileList.isEmpty())
        pageWidget()->markAlbumModified();
    tellView(AddFilesEvent);
}

void CIdxWidget::EditRename()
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
}

bool CIdxWidget::endRename()
{
    if (!m_renameField->isVisible())
        return false;
    m_renameField->hide();
    CIdxObject *entry = std::exchange(m_renamedEntry, nullptr);
    CFlipdoc *document = pageWidget()->agent()->document();
    if (m_renameField->text() == entry->getName()
        || !document->RenameFile(entry->getUrl(), m_renameField->text()))
        return true;
    entry->Rename();
    tellView(ContentsReorderedEvent); // in the index the page has another place now
    pageWidget()->markAlbumModified();
    return true;
}

bool CIdxWidget::ProcessDeactive()
{
    return endRename();
}

void CIdxWidget::contextMenuEvent(QContextMenuEvent *event)
{
    if (m_hasJustRenamed)
        return; // the click has done its work
    m_menuEntry = getObjFromPos(event->pos());
    QMenu *menu = popupMenu();
    CBatch::m_CurSelectedContent = m_menuEntry ? m_menuEntry->content() : nullptr;
    if (!m_menuEntry || !menu) {
        event->ignore(); // the view has a menu for the page
        return;
    }
    CreatePopupMenu(menu);
    menu->popup(event->globalPos());
}

void CIdxWidget::CreatePopupMenu(QMenu *menu)
{
    CRepMenu *commands = CApplication::m_RepMenu;
    if (!commands)
        return;
    commands->m_ActiveWidget = this;
    commands->m_Flipview = bookViewOf(this);

    qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
    menu->clear();
    const bool isSelected = CBatch::m_BatchSelected.contains(CBatch::m_CurSelectedContent);
    const bool isOne = !isSelected || CBatch::m_BatchSelected.size() < 2;
    const auto add = [commands](QMenu *to, const QString &text, void (CRepMenu::*command)(),
                                bool isEnabled = true) {
        to->addAction(text, commands, command)->setEnabled(isEnabled);
    };

    const bool hasFileCommands = commands->hasFileCommands();

    add(menu, tr("Preview/Play"), &CRepMenu::PreviewPlay, isOne);
    add(menu, tr("Information"), &CRepMenu::Information, isOne && hasFileCommands);
    QMenu *flipTo = menu->addMenu(tr("Flip To"));
    add(flipTo, tr("Front Cover"), &CRepMenu::FlipToFrontCover);
    add(flipTo, tr("Back Cover"), &CRepMenu::FlipToBackCover);
    add(flipTo, tr("Overview"), &CRepMenu::FlipToOverview);
    add(flipTo, tr("Content"), &CRepMenu::FlipToContent);
    add(flipTo, tr("First Page"), &CRepMenu::FlipToFirstPage);
    add(flipTo, tr("Index"), &CRepMenu::FlipToIndex);
    menu->addSeparator();
    QMenu *edit = menu->addMenu(tr("Edit"));
    if (isSelected)
        add(edit, tr("Cut Selection"), &CRepMenu::CutSelection, m_acceptsDrops);
    else
        add(edit, tr("Cut Page"), &CRepMenu::CutPage, m_acceptsDrops);
    add(edit, tr("Paste"), &CRepMenu::CutPaste, m_acceptsDrops && !CBatch::m_CutList.isEmpty());
    add(edit, isSelected ? tr("Delete Selection") : tr("Delete Page"), &CRepMenu::DeletePage);
    add(edit, isSelected ? tr("Move Files to...") : tr("Move Page"), &CRepMenu::MovePage,
        hasFileCommands);
    edit->addAction(tr("Rename"), this, &CIdxWidget::EditRename)->setEnabled(isOne);
    QMenu *rotate = menu->addMenu(tr("Rotate"));
    add(rotate, tr("Left by 90\u00B0"), &CRepMenu::Left90, hasFileCommands);
    add(rotate, tr("Right by 90\u00B0"), &CRepMenu::Right90, hasFileCommands);
    add(rotate, tr("By 180\u00B0"), &CRepMenu::By180, hasFileCommands);
    add(rotate, tr("By other angles"), &CRepMenu::OtherAngle, hasFileCommands);
    add(menu, tr("Size Change"), &CRepMenu::SizeChange, hasFileCommands);
    add(menu, tr("Print Page"), &CRepMenu::PrintPage, isOne && hasFileCommands);
    QMenu *batch = menu->addMenu(tr("Batch"));
    add(batch, tr("Batch Select"), &CRepMenu::BatchSelect, !isSelected);
    add(batch, tr("Batch Deselect"), &CRepMenu::BatchDeselect, isSelected);
    add(batch, tr("Select All"), &CRepMenu::SelectAll);
    add(batch, tr("Deselect All"), &CRepMenu::DeselectAll);
}
