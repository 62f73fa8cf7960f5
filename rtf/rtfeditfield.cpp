/*
 * Runs a text field that lies over a page and can be moved and resized by its edges. Rich text
 * enters through load; it leaves by walking the document into an RtfWriter, and text derives rich
 * text from that RTF again. A mouse press is sorted by zone: inside it goes to QTextEdit, at an
 * edge it opens a drag that passes from mousePressEvent through dragTo to endDrag, with m_drag and
 * the start values as shared state. Keys are offered to the tool window first, and moves are
 * reported to it. The page and the tool are guarded pointers, so each use checks them for null.
 */
#include "rtf/rtfeditfield.h"

#include "rtf/cannotool.h"
#include "rtf/richtext.h"
#include "rtf/rtfexport.h"
#include "rtf/rtfwriter.h"

#include <QAction>
#include <QContextMenuEvent>
#include <QMenu>
#include <QMimeData>
#include <QMouseEvent>
#include <QTextDocumentFragment>

#include <algorithm>

namespace
{

// Text that was copied in the field, with its formatting.
const auto ownMimeType = QStringLiteral("application/x-maclvpro-annotation");

enum class Zone { Inside, Border, Corner };

// Sorts a position by its distance to the edges. The corner is tested first, since its points
// would pass as border too. In a field of 100 by 50, (97, 46) leaves dx 3 and dy 4 and is the
// corner, (97, 20) leaves dx 3 and dy 30 and is border, and (96, 46) leaves 4 and 4 and is inside.
Zone zoneAt(const QPoint &pos, const QSize &size)
{
    const int dx = size.width() - pos.x();
    const int dy = size.height() - pos.y();
    if (dx >= 0 && dy >= 0 && ((dx <= 3 && dy <= 5) || (dx <= 5 && dy <= 3)))
        return Zone::Corner;
    return pos.x() <= 2 || pos.y() <= 2 || dx <= 3 || dy <= 3 ? Zone::Border : Zone::Inside;
}

} // namespace

RtfEditField::RtfEditField(QWidget *parent)
    : QTextEdit(parent)
{
    setFrameShape(NoFrame);
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere); // as the page does
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setPaper(AnnotationColor({}));
    // Without tracking, moves arrive only while a button is down, and the cursor shape could not
    // follow the zones.
    viewport()->setMouseTracking(true);
    load({});
}

void RtfEditField::load(const QString &richText)
{
    LoadRichText(document(), richText);
    moveCursor(QTextCursor::Start);
    // Cleared last, so that nothing the load does to the document counts as an edit.
    setModified(false);
}

QString RtfEditField::saveText() const
{
    RtfWriter writer;
    Export(&writer);
    return writer.output();
}

// Takes the way through RTF instead of the HTML of QTextEdit, so that whatever the export changes,
// such as line breaks that become paragraphs, shows in the result.
QString RtfEditField::text() const
{
    return RichTextFromRtf(saveText());
}

bool RtfEditField::isModified() const
{
    return document()->isModified();
}

void RtfEditField::setModified(bool modified)
{
    document()->setModified(modified);
}

void RtfEditField::setPaper(const QColor &color)
{
    QPalette colors = palette();
    colors.setColor(QPalette::Base, color);
    // Set along with the paper, so that text without a colour of its own does not follow a light
    // text colour of the desktop theme.
    colors.setColor(QPalette::Text, Qt::black);
    setPalette(colors);
}

void RtfEditField::setPageWidget(QWidget *page)
{
    m_page = page;
}

void RtfEditField::setToolWindow(CAnnoTool *tool)
{
    m_tool = tool;
}

void RtfEditField::Export(RtfTarget *target) const
{
    ExportDocument(*document(), target);
}

bool RtfEditField::event(QEvent *event)
{
    // The tool's shortcuts work while the field has the focus, before those of the main window.
    if (event->type() == QEvent::ShortcutOverride && m_tool
        && m_tool->actionForKey(static_cast<QKeyEvent *>(event))) {
        // An accepted override makes Qt deliver the key as an ordinary press, which keyPressEvent
        // turns into the action.
        event->accept();
        return true;
    }
    return QTextEdit::event(event);
}

void RtfEditField::keyPressEvent(QKeyEvent *event)
{
    if (QAction *action = m_tool ? m_tool->actionForKey(event) : nullptr) {
        action->trigger();
    } else if (event->matches(QKeySequence::InsertLineSeparator)) {
        textCursor().insertBlock(); // pages know paragraphs only
        ensureCursorVisible();
    } else if (event->matches(QKeySequence::InsertParagraphSeparator)) {
        // An empty item ends its list, and Qt would end the text's format with it.
        const QTextCharFormat format = currentCharFormat();
        QTextEdit::keyPressEvent(event);
        if (currentCharFormat() != format) {
            QTextCursor cursor = textCursor();
            cursor.joinPreviousEditBlock(); // one step to undo
            // Both formats are needed: the export reads the block's for a paragraph without
            // characters, and the next typed character takes the current one.
            cursor.setBlockCharFormat(format);
            cursor.endEditBlock();
            setCurrentCharFormat(format);
        }
    } else {
        QTextEdit::keyPressEvent(event);
    }
    event->accept(); // what the text does not use must not turn the pages beneath
}

void RtfEditField::wheelEvent(QWheelEvent *event)
{
    QTextEdit::wheelEvent(event);
    // At the end of its range the base class may leave the event ignored, and it would then travel
    // on to the parent.
    event->accept();
}

void RtfEditField::mousePressEvent(QMouseEvent *event)
{
    if (m_tool)
        m_tool->takeTypedSize(); // its box may lose the keys only afterwards
    const QPoint pos = event->position().toPoint();
    // The modifiers must be Control alone. zoneAt counts x up to 2 as the left border, so a
    // context click at x 0 is looked up at 3 and reaches the text, unless another edge is near.
    const bool isContextClick =
        event->button() == Qt::RightButton || event->modifiers() == Qt::ControlModifier;
    // The left border does not take context clicks.
    const Zone zone = zoneAt({isContextClick ? std::max(pos.x(), 3) : pos.x(), pos.y()}, size());
    if (zone == Zone::Inside) {
        QTextEdit::mousePressEvent(event);
        event->accept(); // a click that reaches the book ends the editing
        return;
    }
    m_drag = zone == Zone::Corner ? Drag::Resize : Drag::Move;
    // Drag positions are kept in the parent's coordinates, because the field's own shift with each
    // step of a move.
    m_dragStartPoint = mapToParent(pos);
    m_dragStartGeometry = geometry();
    clearFocus();
}

void RtfEditField::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint pos = event->position().toPoint();
    if (m_drag != Drag::None && !event->buttons())
        endDrag(); // the release went to a menu or to another window
    if (m_drag != Drag::None) {
        dragTo(mapToParent(pos));
        return;
    }
    // While a button is held, as in selecting text, the cursor keeps its shape even over the
    // border.
    if (!event->buttons())
        SetMouseCursor(pos);
    QTextEdit::mouseMoveEvent(event);
}

void RtfEditField::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_drag != Drag::None)
        endDrag();
    else
        QTextEdit::mouseReleaseEvent(event);
}

// Computes each step from the geometry at the start of the drag, so refused steps leave no error
// behind. A step that would leave the page is dropped whole, not cut to fit. With the field's top
// left at (10, 10), a corner dragged to (150, 90) gives a size of 140 by 80.
void RtfEditField::dragTo(const QPoint &parentPos)
{
    QRect target = m_dragStartGeometry;
    const QRect area = pageArea();
    if (m_drag == Drag::Resize) {
        const QPoint extent = parentPos - target.topLeft();
        if (extent.x() <= 0 || extent.y() <= 0 || !area.contains(parentPos))
            return;
        target.setSize({extent.x(), extent.y()});
    } else {
        target.translate(parentPos - m_dragStartPoint);
        if (!area.contains(target))
            return;
    }
    if (target == geometry())
        return;
    setGeometry(target);
    // Starting again replaces a timeout that is still pending, so several steps in a row lead to
    // one report.
    m_moveTimer.start(0, this);
}

void RtfEditField::endDrag()
{
    m_drag = Drag::None;
    // A report that still waits for its timer is made now, before the focus returns; a press
    // without movement reports nothing.
    if (m_moveTimer.isActive()) {
        m_moveTimer.stop();
        if (m_tool)
            m_tool->setAnnoMovingState();
    }
    setFocus();
}

void RtfEditField::timerEvent(QTimerEvent *event)
{
    // The base class has timers of its own, which it must get back.
    if (event->timerId() != m_moveTimer.timerId()) {
        QTextEdit::timerEvent(event);
        return;
    }
    // A basic timer repeats until it is stopped, and this one is to fire once.
    m_moveTimer.stop();
    if (m_tool)
        m_tool->setAnnoMovingState();
}

// An empty rectangle contains no point, so without a page dragTo refuses each step. QWidget::mapTo
// needs the field's parent to be an ancestor of the page.
QRect RtfEditField::pageArea() const
{
    if (!m_page || !parentWidget())
        return {};
    return {m_page->mapTo(parentWidget(), QPoint()), m_page->size()};
}

void RtfEditField::SetMouseCursor(const QPoint &pos)
{
    switch (zoneAt(pos, size())) {
    case Zone::Corner:
        viewport()->setCursor(Qt::SizeHorCursor);
        break;
    case Zone::Border:
        viewport()->setCursor(Qt::ArrowCursor);
        break;
    case Zone::Inside:
        viewport()->setCursor(Qt::IBeamCursor);
        break;
    }
}

void RtfEditField::focusOutEvent(QFocusEvent *event)
{
    event->accept(); // the selection stays as it is while the tool window is used
}

QMenu *RtfEditField::createPopupMenu()
{
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    // What is enabled is decided once, while the menu is built, so each opening needs a new menu.
    const auto add = [this, menu](const QString &text, auto slot, bool enabled) {
        menu->addAction(text, this, slot)->setEnabled(enabled);
    };
    const bool hasSelection = textCursor().hasSelection();
    add(tr("Undo"), &QTextEdit::undo, document()->isUndoAvailable());
    add(tr("Redo"), &QTextEdit::redo, document()->isRedoAvailable());
    menu->addSeparator();
    add(tr("Cut"), &QTextEdit::cut, hasSelection);
    add(tr("Copy"), &QTextEdit::copy, hasSelection);
    add(tr("Paste"), &QTextEdit::paste, CAnnoTool::pasteAvailable());
    add(tr("Select All"), &QTextEdit::selectAll, true);
    if (m_tool) {
        menu->addSeparator();
        menu->addAction(m_tool->isVisible() ? tr("Hide Annotation Toolbar")
                                            : tr("Show Annotation Toolbar"),
                        m_tool, &CAnnoTool::showToolBar);
    }
    return menu;
}

void RtfEditField::contextMenuEvent(QContextMenuEvent *event)
{
    // A context click on the border has begun a drag, and its release may go to the menu.
    m_drag = Drag::None;
    setFocus(); // which a press on the border took
    createPopupMenu()->popup(event->globalPos());
}

bool RtfEditField::canInsertFromMimeData(const QMimeData *source) const
{
    return source->hasText() || source->hasFormat(ownMimeType);
}

void RtfEditField::insertFromMimeData(const QMimeData *source)
{
    // The field's own format goes first: its copies carry plain text as well, and taking that
    // would lose the formatting.
    if (source->hasFormat(ownMimeType))
        textCursor().insertHtml(QString::fromUtf8(source->data(ownMimeType)));
    else if (source->hasText())
        textCursor().insertText(source->text());
    ensureCursorVisible();
}

QMimeData *RtfEditField::createMimeDataFromSelection() const
{
    const QTextDocumentFragment selection = textCursor().selection();
    auto *data = new QMimeData;
    data->setText(selection.toPlainText());
    data->setData(ownMimeType, selection.toHtml().toUtf8());
    return data;
}

// The document asks here for images and style sheets that pasted HTML names; the invalid value
// leaves them unloaded.
QVariant RtfEditField::loadResource(int, const QUrl &)
{
    return {}; // annotations hold text only
}
