/*
 * Runs the editing of one annotation text in a field laid over the page, with a floating window to
 * format it. doConnections has to tie the buttons to the field before EditAnnotation can load a
 * text and start the timer that watches for clicks. Choices made here act on the field and hand
 * the keys back to it; its signals return through fontChanged and paragraphChanged, which only
 * show the format. HideAnnotation ends the editing and gives a changed text to its page.
 */
#include "rtf/cannotool.h"

#include "Kernel/events.h"
#include "rtf/iannotation.h"
#include "rtf/richtext.h"
#include "rtf/rtfeditfield.h"
#include "System/pictures.h"

#include <QAbstractItemView>
#include <QActionGroup>
#include <QApplication>
#include <QClipboard>
#include <QColorDialog>
#include <QComboBox>
#include <QFontDatabase>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QTextBlock>
#include <QTextList>
#include <QToolBar>
#include <QToolButton>
#include <QWheelEvent>

#include <algorithm>
#include <functional>

namespace
{

constexpr QRgb swatches[] = {
    0xAA0000, 0x55AA00, 0xAAAA00, 0x00007F, 0xAA007F, 0x55AA7F, 0xD4D0CA, 0x827F7A,
    0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x55FFFF, 0xFFFFFF,
};

QToolBar *addFixedToolBar(QMainWindow *window, const QString &title)
{
    auto *bar = new QToolBar(title, window);
    bar->setMovable(false);
    bar->setIconSize({22, 22});
    window->addToolBar(bar);
    return bar;
}

// The shortcut is shown in the tip and served by actionForKey: as a shortcut of a window it would
// clash with the main window's.
QAction *addSign(QToolBar *bar, const QString &name, const QString &text,
                 const QKeySequence &shortcut)
{
    QAction *action = bar->addAction(BuiltInPicture(name), text);
    action->setObjectName(name);
    action->setShortcut(shortcut);
    action->setShortcutContext(Qt::WidgetShortcut);
    action->setToolTip(QStringLiteral("%1 (%2)").arg(action->iconText(),
                                                     shortcut.toString(QKeySequence::NativeText)));
    return action;
}

// Qt's list closes on Return before the key itself arrives, which would then go to the text and
// replace what is selected there. So the key is used up first.
class ReturnInList final : public QObject
{
public:
    explicit ReturnInList(QComboBox *box)
        : QObject(box)
    {
        // The filter installed last runs first, so the key is seen here before the list's own
        // frame, which filters the view as well, can act on it.
        box->view()->installEventFilter(this);
    }

protected:
    // The key comes as ShortcutOverride and then as KeyPress. The first is stopped here, so the
    // list stays open; the second sends the list an override of its own, on which Qt chooses the
    // entry and closes the list.
    bool eventFilter(QObject *list, QEvent *event) override
    {
        const bool isOverride = event->type() == QEvent::ShortcutOverride;
        // m_isChoosing lets the event sent below pass on to Qt; without it this filter would
        // swallow its own event and nothing would be chosen.
        if (m_isChoosing || (!isOverride && event->type() != QEvent::KeyPress))
            return false;
        const auto *const keys = static_cast<QKeyEvent *>(event);
        if (keys->key() != Qt::Key_Return && keys->key() != Qt::Key_Enter)
            return false;
        event->accept();
        if (!isOverride) {
            m_isChoosing = true;
            QKeyEvent choose(QEvent::ShortcutOverride, keys->key(), keys->modifiers());
            QCoreApplication::sendEvent(list, &choose);
            m_isChoosing = false;
        }
        return true;
    }

private:
    bool m_isChoosing = false;
};

// Its list opens at that entry.
void showInBox(QComboBox *box, const QString &text)
{
    // MatchFixedString ignores case: a typed "arial" finds "Arial" and is shown in that spelling.
    const int index = box->findText(text, Qt::MatchFixedString);
    // Index -1 empties the line, so the text is set afterwards. That also clears the line edit's
    // modified flag, by which takeTypedSize tells a typed size from a shown one.
    box->setCurrentIndex(index);
    box->setEditText(index < 0 ? text : box->itemText(index)); // another spelling counts as typed
}

// Each step through a closed list is a choice, after which the keys go to the text again: the
// Return that was to end the steps would replace what is selected there. So the keys open the list.
class FormatBox final : public QComboBox
{
protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        const int key = event->key();
        if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp
            || key == Qt::Key_PageDown) {
            showInBox(this, currentText()); // it may have been typed
            showPopup();
        } else {
            QComboBox::keyPressEvent(event);
        }
    }
    void wheelEvent(QWheelEvent *event) override
    {
        // With the focus in the box, the first notch would be a choice that sends the focus back
        // to the field, so the wheel does nothing then.
        if (!hasFocus())
            QComboBox::wheelEvent(event);
    }
};

// A list to choose from, or to type what it does not hold.
QComboBox *addBox(QToolBar *bar, const QString &tip, int width, const QStringList &entries,
                  const std::function<void(const QString &)> &choose)
{
    auto *box = new FormatBox;
    box->setFocusPolicy(Qt::StrongFocus); // not by the wheel
    // Has to precede the use of lineEdit(), which is null while the box is not editable.
    box->setEditable(true);
    box->setInsertPolicy(QComboBox::NoInsert);
    box->setFixedWidth(width);
    box->setToolTip(tip);
    box->addItems(entries);
    bar->addWidget(box);
    new ReturnInList(box);
    QObject::connect(box, &QComboBox::textActivated, box, choose);
    QObject::connect(box->lineEdit(), &QLineEdit::returnPressed, box,
                     [box, choose] { choose(box->currentText()); });
    return box;
}

QPixmap CreatePixmapByColor(const QColor &color)
{
    QPixmap swatch(26, 26);
    swatch.fill(QColor(212, 208, 200));
    QPainter(&swatch).fillRect(1, 1, 24, 24, color);
    return swatch;
}

IAnnoPage *annotationPage(QWidget *widget)
{
    return dynamic_cast<IAnnoPage *>(widget);
}

} // namespace

CAnnoTool::CAnnoTool(IAnnoClicks *book, QWidget *mainWindow)
    : QMainWindow(mainWindow, Qt::Tool | Qt::WindowStaysOnTopHint)
    , m_book(book)
{
    setWindowTitle(tr("Annotation"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setContextMenuPolicy(Qt::NoContextMenu);
    setFocusPolicy(Qt::StrongFocus);
    // The order makes the rows: edit bar, break, format bar. Both must stand before sizeHint is
    // asked for the fixed size.
    setupEditActions();
    addToolBarBreak();
    setupTextActions();
    setContentsMargins(4, 2, 4, 2);
    setFixedSize(sizeHint().expandedTo({800, 70})); // larger only where a style needs it
    m_watchTimer.setInterval(100);
    connect(&m_watchTimer, &QTimer::timeout, this, &CAnnoTool::HandleOnTimer);
}

void CAnnoTool::setupEditActions()
{
    QToolBar *bar = addFixedToolBar(this, tr("Edit Actions"));
    m_undo = addSign(bar, "editUndo", tr("&Undo"), Qt::CTRL | Qt::Key_Z);
    m_redo = addSign(bar, "editRedo", tr("&Redo"), Qt::CTRL | Qt::Key_Y);
    bar->addSeparator();
    m_copy = addSign(bar, "editCopy", tr("&Copy"), Qt::CTRL | Qt::Key_C);
    m_cut = addSign(bar, "editCut", tr("Cu&t"), Qt::CTRL | Qt::Key_X);
    m_paste = addSign(bar, "editPaste", tr("&Paste"), Qt::CTRL | Qt::Key_V);
    bar->addSeparator();
    for (const QRgb value : swatches) {
        const QColor color(value);
        QAction *action = bar->addAction(CreatePixmapByColor(color), tr("Text Color"));
        connect(action, &QAction::triggered, this, [this, color] { setTextColor(color); });
    }
    bar->addSeparator();
    auto *choose = new QPushButton(tr("Color"));
    choose->setObjectName(QStringLiteral("btnColor"));
    choose->setToolTip(tr("Choose another text color"));
    connect(choose, &QPushButton::clicked, this, &CAnnoTool::slotColor);
    bar->addWidget(choose);

    // Another program may take long to hand over its text, so ask for it only while it matters.
    connect(QApplication::clipboard(), &QClipboard::dataChanged, this, [this] {
        if (isEditing())
            m_paste->setEnabled(pasteAvailable());
    });
}

void CAnnoTool::setupTextActions()
{
    QToolBar *bar = addFixedToolBar(this, tr("Format Actions"));
    QStringList families = QFontDatabase::families();
    families.replaceInStrings(QRegularExpression(QStringLiteral(" \\[.*\\]$")), {}); // the foundry
    families.removeDuplicates();
    m_family = addBox(bar, tr("Font"), 230, families,
                      [this](const QString &family) { textFamily(family); });
    QStringList sizes;
    for (const int size : QFontDatabase::standardSizes())
        sizes += QString::number(size);
    m_size =
        addBox(bar, tr("Font size"), 64, sizes, [this](const QString &size) { textSize(size); });
    m_size->setCompleter(nullptr); // would make 36 of a 3
    bar->addSeparator();

    m_bold = addSign(bar, "textBold", tr("&Bold"), Qt::CTRL | Qt::Key_B);
    m_italic = addSign(bar, "textItalic", tr("&Italic"), Qt::CTRL | Qt::Key_I);
    m_underline = addSign(bar, "textUnderline", tr("&Underline"), Qt::CTRL | Qt::Key_U);
    bar->addSeparator();
    m_left = addSign(bar, "textLeft", tr("&Left"), Qt::CTRL | Qt::Key_L);
    m_center = addSign(bar, "textCenter", tr("C&enter"), Qt::CTRL | Qt::Key_E);
    m_right = addSign(bar, "textRight", tr("&Right"), Qt::CTRL | Qt::Key_R);
    m_justify = addSign(bar, "textjustify", tr("&Justify"), Qt::CTRL | Qt::Key_J);
    bar->addSeparator();
    m_bullet = addSign(bar, "textBullet", tr("B&ullet"), Qt::CTRL | Qt::SHIFT | Qt::Key_B);
    bar->addSeparator();

    m_currentColor = new QToolButton;
    m_currentColor->setIcon(CreatePixmapByColor(Qt::black));
    m_currentColor->setToolTip(tr("Current Text Color"));
    bar->addWidget(m_currentColor);

    // An action group is exclusive by default: checking one of the four unchecks the others, so
    // paragraphChanged only has to check the right one.
    auto *alignment = new QActionGroup(this);
    for (QAction *action : {m_left, m_center, m_right, m_justify})
        alignment->addAction(action);
    for (QAction *action :
         {m_bold, m_italic, m_underline, m_left, m_center, m_right, m_justify, m_bullet})
        action->setCheckable(true);
    m_left->setChecked(true);
}

// A second call would connect the actions again, and each choice would then act twice.
void CAnnoTool::doConnections(RtfEditField *field)
{
    m_field = field;
    field->setToolWindow(this);

    connect(field, &QTextEdit::undoAvailable, m_undo, &QAction::setEnabled);
    connect(field, &QTextEdit::redoAvailable, m_redo, &QAction::setEnabled);
    connect(field, &QTextEdit::copyAvailable, m_copy, &QAction::setEnabled);
    connect(field, &QTextEdit::copyAvailable, m_cut, &QAction::setEnabled);
    connect(field, &QTextEdit::currentCharFormatChanged, this, &CAnnoTool::fontChanged);
    connect(field, &QTextEdit::cursorPositionChanged, this, &CAnnoTool::paragraphChanged);
    // The signals above come only on a change, so the state before the first one is set here.
    // EditAnnotation sets Paste.
    for (QAction *action : {m_undo, m_redo, m_copy, m_cut})
        action->setEnabled(false);

    // The flag is the action's new check mark, of use to bold, italic and underline only. With the
    // field as context the connection ends when the field is destroyed, so its plain pointer is
    // not used afterwards.
    const auto onField = [this, field](QAction *action, auto operation) {
        connect(action, &QAction::triggered, field, [this, field, operation](bool on) {
            operation(field, on);
            returnToField();
        });
    };
    onField(m_undo, [](QTextEdit *edit, bool) { edit->undo(); });
    onField(m_redo, [](QTextEdit *edit, bool) { edit->redo(); });
    onField(m_copy, [](QTextEdit *edit, bool) { edit->copy(); });
    onField(m_cut, [](QTextEdit *edit, bool) { edit->cut(); });
    onField(m_paste, [](QTextEdit *edit, bool) { edit->paste(); });
    onField(m_bold, [](QTextEdit *edit, bool on) {
        edit->setFontWeight(on ? QFont::Bold : QFont::Normal);
    });
    onField(m_italic, [](QTextEdit *edit, bool on) { edit->setFontItalic(on); });
    onField(m_underline, [](QTextEdit *edit, bool on) { edit->setFontUnderline(on); });
    onField(m_left, [](QTextEdit *edit, bool) { edit->setAlignment(Qt::AlignLeft); });
    onField(m_center, [](QTextEdit *edit, bool) { edit->setAlignment(Qt::AlignHCenter); });
    onField(m_right, [](QTextEdit *edit, bool) { edit->setAlignment(Qt::AlignRight); });
    onField(m_justify, [](QTextEdit *edit, bool) { edit->setAlignment(Qt::AlignJustify); });
    connect(m_bullet, &QAction::triggered, this, &CAnnoTool::textBullet);
    // Qt itself takes only what is in the list.
    connect(m_size->lineEdit(), &QLineEdit::editingFinished, field, [this] { takeTypedSize(); });
}

void CAnnoTool::EditAnnotation(QWidget *page, const QString &richText, const QRect &fieldGeometry,
                               const QString &backgroundColor)
{
    if (!m_field || !page)
        return;
    // The old text has to reach its own page before m_pageWidget and the field's content change.
    if (m_pageWidget && m_pageWidget != page)
        HideAnnotation();
    m_pageWidget = page;
    m_field->setPageWidget(page);
    m_field->load(richText);
    m_field->setPaper(AnnotationColor(backgroundColor));
    m_field->setGeometry(fieldGeometry);
    m_field->raise();
    m_field->show();
    m_paste->setEnabled(pasteAvailable());
    // The field signals only changes, and the new text may begin in the format shown last; so the
    // boxes and buttons are set by hand.
    paragraphChanged();
    placeBesideField();
    show();
    returnToField();
    StartCheckEditField();
}

void CAnnoTool::HideAnnotation()
{
    if (!isEditing())
        return;
    // Has to come before the saving: the size box loses the focus, emits editingFinished, and the
    // typed size still gets into the text handed over below.
    hide(); // takes what is typed in a box, too
    m_watchTimer.stop();
    if (!m_field)
        return;
    m_book->setNoteClicksOnly(false);
    QGuiApplication::inputMethod()->commit(); // a character that is still being composed
    // Fetched before the pointer is cleared. If saveModifiedText leads back here, the field is
    // still visible and the steps run again, but without a page nothing is saved twice.
    IAnnoPage *page = annotationPage(m_pageWidget);
    m_pageWidget = nullptr; // the page may end the editing once more while it takes the text
    if (page && m_field->isModified())
        page->saveModifiedText(m_field);
    if (page)
        page->setAnnoEditing(false);
    m_field->setModified(false);
    m_field->setPageWidget(nullptr);
    // Hiding a widget that has the focus makes Qt pass it on along the tab order; so it goes to
    // the parent first.
    if (m_field->hasFocus())
        m_field->parentWidget()->setFocus();
    m_field->hide();
    m_field->lower();
}

bool CAnnoTool::isEditing() const
{
    return isVisible() || (m_field && m_field->isVisible());
}

// The book view only notes clicks while an annotation is edited; the watch ends the editing then.
void CAnnoTool::StartCheckEditField()
{
    m_book->setNoteClicksOnly(true);
    m_watchTimer.start();
}

void CAnnoTool::HandleOnTimer()
{
    // The pointer is null once the page widget is destroyed; the editing then ends with no text
    // handed over.
    if (!m_pageWidget || m_book->isClickNoted())
        HideAnnotation();
}

void CAnnoTool::setAnnoMovingState()
{
    if (IAnnoPage *page = annotationPage(m_pageWidget))
        page->MoveItemToEditPos(m_field->geometry());
}

void CAnnoTool::showToolBar()
{
    setVisible(!isVisible());
}

bool CAnnoTool::pasteAvailable()
{
    return !QApplication::clipboard()->text().isEmpty();
}

QAction *CAnnoTool::actionForKey(const QKeyEvent *event) const
{
    const QKeySequence keys(event->keyCombination());
    // The actions are children of the tool bars, so the search has to go below the window's own
    // children. Disabled ones are found too: trigger() does nothing then, yet the key is used up.
    const auto actions = findChildren<QAction *>();
    const auto match = std::find_if(actions.cbegin(), actions.cend(), [&keys](QAction *action) {
        return !action->shortcut().isEmpty() && action->shortcut() == keys;
    });
    return match == actions.cend() ? nullptr : *match;
}

bool CAnnoTool::event(QEvent *event)
{
    // Accepting the override makes Qt deliver the key as a plain key press, which keyPressEvent
    // serves; otherwise a main window shortcut with the same keys could take it.
    if (event->type() == QEvent::ShortcutOverride
        && actionForKey(static_cast<QKeyEvent *>(event))) {
        event->accept();
        return true;
    }
    return QMainWindow::event(event);
}

void CAnnoTool::keyPressEvent(QKeyEvent *event)
{
    if (QAction *action = actionForKey(event)) {
        // The size goes first, so that Ctrl+B after a typed 14 leaves the selection at 14 points
        // and bold.
        takeTypedSize();
        action->trigger();
    } else if (m_field && m_field->isVisible() && !event->text().isEmpty()
               && event->text().front().isPrint()) {
        returnToField(); // the user has moved this window and writes on
        // The new focus serves only the keys to come, so this one is handed over by hand.
        QCoreApplication::sendEvent(m_field, event);
    } else if (m_field && event->key() == Qt::Key_Escape) {
        fontChanged(); // drops what was typed in a box
    } else {
        QMainWindow::keyPressEvent(event);
    }
}

void CAnnoTool::customEvent(QEvent *event)
{
    if (event->type() == QEvent::Type(EndAnnotationEvent))
        HideAnnotation();
}

void CAnnoTool::returnToField()
{
    if (!m_field || !m_field->isVisible())
        return;
    // The field lies in another window than this one, and the focus brings it the keys only while
    // its window is active.
    m_field->activateWindow();
    m_field->setFocus();
}

// Below the annotation, or above it where the screen ends.
void CAnnoTool::placeBesideField()
{
    constexpr int gap = 12;
    const int titleHeight = std::max(frameGeometry().height() - height(), 30);
    const QRect field(m_field->mapToGlobal(QPoint()), m_field->size());
    const QRect frame(pos(), size() + QSize(0, titleHeight));
    // A window that was shown before stays where the user left it, unless it would cover the
    // field.
    if (testAttribute(Qt::WA_WState_Created) && !frame.intersects(field))
        return;
    const QRect desktop = m_field->screen()->availableGeometry();
    int top = field.bottom() + gap;
    // With the field from 400 to 600, a frame 100 high and the screen ending at 700, the top would
    // be 612 and the end 712; so it goes above, to 400 - 12 - 100 = 288.
    if (top + frame.height() > desktop.bottom())
        top = std::max(field.top() - gap - frame.height(), desktop.top());
    // Centered on the main window. On a screen from 0 to 639 a width of 800 gives an upper limit
    // of -161; the max lifts it to 0, as clamp needs limits in order.
    const int left =
        std::clamp(parentWidget()->geometry().center().x() - width() / 2, desktop.left(),
                   std::max(desktop.left(), desktop.right() - width()));
    move(left, top);
}

void CAnnoTool::textFamily(const QString &family)
{
    if (m_field && !family.isEmpty())
        m_field->setFontFamily(family);
    if (m_family->hasFocus()) // else the keys have gone elsewhere
        returnToField();
}

void CAnnoTool::textSize(const QString &size)
{
    if (!m_field)
        return;
    // "abc", "12.5" and an empty line give 0. The text then keeps its size, and fontChanged puts
    // that size back into the box.
    if (const int points = size.toInt(); points > 0)
        m_field->setFontPointSize(points);
    fontChanged();
    if (m_size->hasFocus())
        returnToField();
}

void CAnnoTool::takeTypedSize()
{
    if (m_size->lineEdit()->isModified())
        textSize(m_size->currentText());
}

void CAnnoTool::textBullet()
{
    if (!m_field)
        return;
    QTextCursor cursor = m_field->textCursor();
    if (cursor.currentList()) {
        // Makes one undo step of all the paragraphs.
        cursor.beginEditBlock();
        const QTextBlock end = m_field->document()->findBlock(cursor.selectionEnd()).next();
        for (QTextBlock block = m_field->document()->findBlock(cursor.selectionStart());
             block != end; block = block.next()) {
            QTextBlockFormat format = block.blockFormat();
            // Index -1 takes the paragraph out of its list; the indent it may have of its own goes
            // with it.
            format.setObjectIndex(-1);
            format.setIndent(0);
            QTextCursor(block).setBlockFormat(format);
        }
        cursor.endEditBlock();
    } else {
        cursor.createList(QTextListFormat::ListDisc);
    }
    // The click has switched the button's check mark, and the cursor has not moved to correct it,
    // so the real state is shown here.
    paragraphChanged();
    returnToField();
}

void CAnnoTool::slotColor()
{
    if (!m_field)
        return;
    // This window stays on top and might cover the dialog. The editing goes on, as isEditing also
    // looks at the field.
    hide();
    const QColor color = QColorDialog::getColor(m_field->textColor(), parentWidget());
    // The dialog runs an event loop of its own, in which the timer can end the editing. Then this
    // window has to stay hidden and the color is dropped.
    if (!m_field || !m_field->isVisible())
        return;
    show();
    if (color.isValid())
        setTextColor(color);
    returnToField();
}

void CAnnoTool::setTextColor(const QColor &color)
{
    if (m_field)
        m_field->setTextColor(color);
    m_currentColor->setIcon(CreatePixmapByColor(color));
    returnToField();
}

void CAnnoTool::fontChanged()
{
    // Needs the field. Neither setChecked nor showInBox emits the signals that stand for a user's
    // choice, so showing a format does not apply it again.
    const QFont font = m_field->currentFont();
    showInBox(m_family, font.family());
    showInBox(m_size, QString::number(font.pointSize()));
    m_bold->setChecked(font.bold());
    m_italic->setChecked(font.italic());
    m_underline->setChecked(font.underline());
}

void CAnnoTool::paragraphChanged()
{
    const Qt::Alignment alignment = m_field->alignment();
    if (alignment & Qt::AlignHCenter)
        m_center->setChecked(true);
    else if (alignment & Qt::AlignRight)
        m_right->setChecked(true);
    else if (alignment & Qt::AlignJustify)
        m_justify->setChecked(true);
    else
        m_left->setChecked(true);
    m_bullet->setChecked(m_field->textCursor().currentList());
    fontChanged(); // also takes back a name or size that was typed but not accepted
}
