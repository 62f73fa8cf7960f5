/*
 * Drives CAnnoTool and its RtfEditField with made-up mouse and key events, while Page and Window
 * stand in for the book. Before each test init() opens an annotation of two bold paragraphs, "one"
 * and "two", in a field that lies over the page. The tests then look at the field, at what the
 * page was given to save and at whether the window still notes clicks. Editing may end only after
 * a turn of the event loop, which is why some checks wait for it.
 */
#include "rtf/cannotool.h"
#include "Kernel/events.h"
#include "rtf/iannotation.h"
#include "rtf/richtext.h"
#include "rtf/rtfeditfield.h"

#include <QAbstractItemView>
#include <QAction>
#include <QClipboard>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QTest>
#include <QWindow>

namespace
{

// Keeps the last text, the last rectangle and the number of saves that it was given, for the tests
// to compare.
class Page final : public QWidget, public IAnnoPage
{
public:
    using QWidget::QWidget;
    void setAnnoEditing(bool on) override { isEditing = on; }
    void MoveItemToEditPos(const QRect &rect) override { itemRect = rect; }
    void saveModifiedText(RtfEditField *field) override
    {
        richText = field->text();
        ++saves;
    }

    QString richText = RichTextFromRtf("{\\b one\\par two}");
    QRect itemRect;
    // Starts as true, so that a false seen by a test must have come through setAnnoEditing().
    bool isEditing = true;
    int saves = 0;
};

// A main window whose book view only notes clicks while it is told to.
class Window final : public QWidget, public IAnnoClicks
{
public:
    void setNoteClicksOnly(bool on) override
    {
        notesOnly = on;
        // Switching off also forgets a click that was noted; switching on keeps it.
        noted = noted && on;
    }
    bool isClickNoted() const override { return noted; }
    // A click on the page arrives here too, because a plain QWidget ignores mouse presses and Qt
    // then offers them to the parent.
    void mousePressEvent(QMouseEvent *) override { noted = notesOnly; }

    bool notesOnly = false;
    bool noted = false;
};

} // namespace

class CAnnoToolTest : public QObject
{
    Q_OBJECT
    std::unique_ptr<Window> window;
    // The page and the field are children of the window and are deleted with it, unless a test or
    // cleanup() does so earlier.
    Page *page = nullptr;
    RtfEditField *field = nullptr;
    CAnnoTool *tool = nullptr;

    // Presses at a point of the field and moves to a point of the window. The button stays down,
    // so the caller can check the geometry, move on and has to release it.
    void drag(const QPoint &from, const QPoint &windowPos)
    {
        QTest::mousePress(field->viewport(), Qt::LeftButton, {}, from);
        moveTo(windowPos);
    }
    void moveTo(const QPoint &windowPos)
    {
        // The field itself moves or grows during a drag, so the place in the window is converted
        // anew for each event.
        const QPoint pos = field->mapFromParent(windowPos);
        QMouseEvent event(QEvent::MouseMove, pos, field->mapToGlobal(pos), Qt::NoButton,
                          Qt::LeftButton, {});
        QApplication::sendEvent(field->viewport(), &event);
    }

private slots:
    void init()
    {
        window = std::make_unique<Window>();
        window->resize(800, 600);
        page = new Page(window.get());
        page->setGeometry(100, 50, 400, 500);
        field = new RtfEditField(window.get());
        field->hide();
        tool = new CAnnoTool(window.get(), window.get());
        tool->doConnections(field);
        window->show();
        // Focus and shortcuts depend on the window being active.
        QVERIFY(QTest::qWaitForWindowActive(window.get()));
        // The rectangle is in the window's coordinates, like the geometry of the field that
        // dragsStayOnThePage() compares.
        tool->EditAnnotation(page, page->richText, {150, 100, 200, 80}, {});
        QVERIFY(field->isVisible() && tool->isVisible() && window->notesOnly);
    }
    void cleanup()
    {
        delete field; // before the book, as the main window does
        window.reset();
    }

    void clickElsewhereSavesTheText()
    {
        // The cursor is at the start of the text, so this turns "one" into "new one" within the
        // same bold span.
        QTest::keyClicks(field, "new ");
        QTest::mouseClick(field->viewport(), Qt::RightButton, {}, {50, 40});
        QVERIFY(!window->noted); // clicks in the field are its own
        QTest::mouseClick(page, Qt::LeftButton, {}, {5, 5});
        QTRY_VERIFY_WITH_TIMEOUT(!tool->isEditing(), 1000);
        QCOMPARE(page->saves, 1);
        QVERIFY(page->richText.contains(">new one</span>"));
        QVERIFY(!page->isEditing && !window->notesOnly);
    }

    void eventEndsEditing()
    {
        // The event queue takes ownership of a posted event and deletes it.
        QApplication::postEvent(tool, new CMsgEvent(EndAnnotationEvent));
        QTRY_VERIFY_WITH_TIMEOUT(!tool->isEditing(), 1000);
        QCOMPARE(page->saves, 0); // nothing was changed
    }

    void deletedPageEndsEditing()
    {
        QTest::keyClicks(field, "lost");
        // The field still holds changed text, but the page that would save it is gone, so editing
        // has to end without it.
        delete page;
        QTRY_VERIFY_WITH_TIMEOUT(!tool->isEditing(), 1000);
    }

    void dragsStayOnThePage()
    {
        // Two pixels from the corner of a field of 200 by 80, which is near enough to size it. The
        // corner then goes to the pointer: 400 - 150 = 250 wide and 260 - 100 = 160 high.
        drag({198, 78}, {400, 260});
        QCOMPARE(field->geometry(), QRect(150, 100, 250, 160));
        // The page spans x from 100 to 499, so 500 is just outside. Such a move is ignored as a
        // whole and the last good size stays.
        moveTo({500, 260});
        QTest::mouseRelease(field->viewport(), Qt::LeftButton);
        QCOMPARE(field->geometry(), QRect(150, 100, 250, 160));
        QCOMPARE(page->itemRect, field->geometry());

        field->setGeometry(150, 100, 200, 80);
        // The upper border moves the field instead of sizing it. The press was at (250, 101) in
        // the window, so the way is 10 to the right and 5 down.
        drag({100, 1}, {260, 106});
        QCOMPARE(field->geometry(), QRect(160, 105, 200, 80));
        // This would put the left edge at 195 - 100 = 95, outside the page that begins at 100. The
        // field stays where it was and is not pushed against the edge.
        moveTo({195, 101});
        QTest::mouseRelease(field->viewport(), Qt::LeftButton);
        QCOMPARE(field->geometry(), QRect(160, 105, 200, 80));
        QCOMPARE(page->itemRect, field->geometry());
        QVERIFY(field->hasFocus());
    }

    void shortcutsFormatTheText()
    {
        QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(field, Qt::Key_B, Qt::ControlModifier); // was bold
        QTest::keyClick(field, Qt::Key_E, Qt::ControlModifier);
        QTest::keyClick(field, Qt::Key_B, Qt::ControlModifier | Qt::ShiftModifier);
        // The span has no font weight, so Ctrl+B took the bold away; the other two shortcuts made
        // the centred list item.
        QVERIFY(field->text().contains("<li align=\"center\"><span style=\"font-size:12pt;"
                                       "font-family:System\">one</span></li>"));
        QVERIFY(tool->findChild<QAction *>("textBullet")->isChecked());
        QTest::keyClick(field, Qt::Key_B, Qt::ControlModifier | Qt::ShiftModifier);
        QVERIFY(!field->text().contains("<li"));
    }

    void keepsTheFormatWhenAListEnds()
    {
        field->selectAll();
        field->setFontPointSize(24);
        field->textCursor().createList(QTextListFormat::ListDisc);
        field->moveCursor(QTextCursor::End);
        QTest::keyClick(field, Qt::Key_Return);
        // The first Return adds an empty item, and Return in an empty item ends the list. The
        // paragraph that comes out of it must still have 24 points, though it has no text to carry
        // them.
        QTest::keyClick(field, Qt::Key_Return);
        QTest::keyClicks(field, "after");
        QVERIFY2(field->text().contains("</ul><p><span style=\"font-size:24pt"),
                 qPrintable(field->text()));
    }

    void takesSizesThatAreTyped()
    {
        field->selectAll();
        // The box for the size is the last one in the tool; the first is the one for the font's
        // name.
        auto *size = tool->findChildren<QComboBox *>().last();
        for (const char *text : {"31", "3", "0"}) {
            size->lineEdit()->selectAll();
            QTest::keyClicks(size->lineEdit(), text);
            QTest::keyClick(size->lineEdit(), Qt::Key_Return);
            // Zero is no size, so the 3 from the round before has to remain.
            QCOMPARE(field->fontPointSize(), *text == '0' ? 3 : QString(text).toInt());
        }
        size->lineEdit()->selectAll();
        QTest::keyClicks(size->lineEdit(), "24");
        // Opens the list while the 24 is typed but not yet taken; closing it with Escape must not
        // lose the number.
        QTest::keyClick(size, Qt::Key_Down);
        QTest::keyClick(size->view(), Qt::Key_Escape); // back from the list
        QTest::keyClick(size->lineEdit(), Qt::Key_Return);
        QCOMPARE(field->fontPointSize(), 24);
    }

    void takesTypedSizesOnceTheTextIsClicked()
    {
        auto *const size = tool->findChildren<QComboBox *>().last()->lineEdit();
        const auto type = [size](const char *text) {
            size->selectAll();
            QTest::keyClicks(size, text);
        };
        const auto clickText = [this] {
            QTest::mouseClick(field->viewport(), Qt::LeftButton, {}, {100, 50});
        };
        field->selectAll();
        // No Return follows. The click takes the size, and it must go to the text that was
        // selected before the click moved the cursor, which is both paragraphs.
        type("33");
        clickText();
        QCOMPARE(field->text().count("font-size:33pt"), 2);
        // Selects from the clicked place back to the start of its line, so only one paragraph is
        // touched.
        field->moveCursor(QTextCursor::StartOfLine, QTextCursor::KeepAnchor);
        type("31");
        // The shortcut has to take the 31 at once for that one line. Were it still waiting after
        // selectAll(), the next click would give it to both paragraphs and the counts below would
        // be 2 and 0.
        QTest::keyClick(size, Qt::Key_I, Qt::ControlModifier);
        field->selectAll();
        QTest::mouseClick(size, Qt::LeftButton); // nothing is typed
        clickText();
        QCOMPARE(field->text().count("font-size:31pt"), 1);
        QCOMPARE(field->text().count("font-size:33pt"), 1);
        field->selectAll();
        tool->activateWindow();
        QTRY_COMPARE(QApplication::activeWindow(), tool);
        size->setFocus();
        type("35");
        // Leaving the size for another box of the tool takes the 35 as well, but the focus must
        // not jump to the text.
        tool->findChild<QComboBox *>()->setFocus();
        // Lets a focus change that was put off happen before the check.
        QCoreApplication::processEvents();
        QVERIFY(!field->hasFocus()); // it would take the name that is typed next
        tool->HideAnnotation();
        QCOMPARE(page->richText.count("font-size:35pt"), 2);
    }

    void returnInAListKeepsTheText()
    {
        field->selectAll();
        // All the text is selected, so a Return that slipped through to the field would replace it
        // with an empty paragraph.
        const QString text = field->toPlainText();
        auto *const size = tool->findChildren<QComboBox *>().last();
        const int present = size->currentIndex();
        QTest::keyClick(size, Qt::Key_Down);
        QVERIFY(size->view()->isVisible());
        // The keys go to the window of the open list, so Qt passes them on to its widgets as it
        // does with real ones.
        QWindow *const list = size->view()->window()->windowHandle();
        QTest::keyClick(list, Qt::Key_Down);
        QTest::keyClick(list, Qt::Key_Return);
        QTRY_VERIFY(!size->view()->isVisible());
        QCOMPARE(field->toPlainText(), text);
        QCOMPARE(size->currentIndex(), present + 1);
        QCOMPARE(field->fontPointSize(), size->currentText().toInt());
    }

    void takesKeysAfterTheMenuOfTheBorder()
    {
        const QPoint border(50, 1);
        QTest::mousePress(field->viewport(), Qt::RightButton, {}, border);
        // A press made by the test brings no context menu event of its own, so one is sent.
        QContextMenuEvent event(QContextMenuEvent::Mouse, border, field->mapToGlobal(border));
        QApplication::sendEvent(field->viewport(), &event);
        // This line is reached only if the menu opens without blocking; a nested event loop would
        // hold up sendEvent().
        QVERIFY(QApplication::activePopupWidget());
        QApplication::activePopupWidget()->close();
        QVERIFY(field->hasFocus());
    }

    void takesKeysAfterTheToolsWereMoved()
    {
        tool->activateWindow();
        tool->setFocus();
        field->selectAll();
        // The tool has the focus but hands the key on, and the "x" replaces the selected text.
        QTest::keyClicks(tool, "x");
        QCOMPARE(field->toPlainText(), "x");
        QVERIFY(field->hasFocus());
    }

    void takesNoForeignFormatting()
    {
        auto *data = new QMimeData;
        data->setText("plain");
        data->setHtml("<h1>plain</h1><img src='file:///etc/passwd'>");
        // The clipboard owns the data from here on.
        QApplication::clipboard()->setMimeData(data);
        field->selectAll();
        field->paste();
        // A picture would show up here as an extra character, so equality also proves that it was
        // left out.
        QCOMPARE(field->toPlainText(), "plain");

        field->load(RichTextFromRtf("{\\i slanted}"));
        field->selectAll();
        field->copy();
        field->load({});
        field->insertPlainText("x"); // nothing is left of the annotation before
        QVERIFY(!field->text().contains("italic"));
        // The field's own text keeps its formatting on the way through the clipboard, unlike that
        // of others.
        field->paste();
        QVERIFY(field->text().contains("font-style:italic\">slanted<"));
    }
};
QTEST_MAIN(CAnnoToolTest)
#include "cannotooltest.moc"
