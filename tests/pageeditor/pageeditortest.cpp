/*
 * Drives the page editor in an open book through mouse, key and drop events, and checks the items
 * on the pages and the text of their files. Before each test init() writes two pages and opens
 * them side by side, a.flp on the left and b.flp on the right. These two give no page size, so
 * they are as large as they are shown, and window pixels are also the numbers in the file. An edit
 * gets there by a save, by turning the leaf or, after a drag to the other page, without being
 * asked for.
 */
#include "editorwindow.h"
#include "flp/cimageitem.h"
#include "Kernel/capp.h"
#include "Kernel/files.h"
#include "tests/support/limitedfilesize.h"

#include <QClipboard>
#include <QDir>
#include <QDropEvent>
#include <QMimeData>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

// Edits pages of an open album as the user does, and looks at what their files say afterwards.
class PageEditorTest final : public QObject
{
    Q_OBJECT
private:
    QString path(const QString &name) const { return m_folder->filePath(name); }

    // When QVERIFY fails it leaves just this helper: the test goes on, but counts as failed.
    void writePicture(const QString &name, QSize size) const
    {
        QImage picture(size, QImage::Format_RGB32);
        picture.fill(Qt::darkGreen);
        QVERIFY(picture.save(path(name)));
    }

    // A page with a picture and an annotation, as large as it is shown when the size is empty.
    void writePage(const QString &name, const QString &picture, QSize size) const
    {
        const QString head = size.isEmpty()
            ? QString()
            : QStringLiteral("{width:%1;height:%2}").arg(size.width()).arg(size.height());
        QVERIFY(WriteLocalText(
            path(name),
            QStringLiteral("<!-- Version 1.0 -->\r\n<FLP>\r\n<HEAD>\r\n%1\r\n</HEAD>\r\n<BODY>\r\n"
                           "<IMG STYLE=\"top:10;left:20;width:60;height:40\"\r\nSRC=\"%2\">\r\n"
                           "<DIV STYLE=\"top:100;left:40;width:100;height:40\">\r\n<RTF>\r\n"
                           "{\\rtf1 {\\fs24 Summer}}\r\n</RTF>\r\n</DIV>\r\n</BODY>\r\n</FLP>\r\n")
                .arg(head, picture)));
    }

    QString pageText(const QString &name) const
    {
        return ReadLocalText(path(name)).value_or(QString());
    }
    // A file that cannot be read counts as one without pictures.
    int pictures(const QString &name) const { return int(pageText(name).count("<IMG")); }

    CFlpPgWidget *left() const { return m_window->editor(SIDE_Left); }
    CFlpPgWidget *right() const { return m_window->editor(SIDE_Right); }

    // Sends the moves with the left button held. The points are in the coordinates of the pressed
    // widget, which gets the moves until the release, so they may lie outside it, as on the facing
    // page.
    void drag(QWidget *from, const QList<QPoint> &points)
    {
        QTest::mousePress(from, Qt::LeftButton, {}, points.first());
        for (const QPoint point : points.mid(1)) {
            QMouseEvent move(QEvent::MouseMove, point, from->mapToGlobal(point), Qt::NoButton,
                             Qt::LeftButton, {});
            QCoreApplication::sendEvent(from, &move);
        }
        QTest::mouseRelease(from, Qt::LeftButton, {}, points.last());
        QCoreApplication::processEvents();
    }
    // A point of the right page in the coordinates of the left one, as a drag needs it that began
    // on the left. The way leads through the view, which contains both.
    QPoint facing(QPoint point) const
    {
        return right()->mapTo(m_window->view, point) - left()->pos();
    }
    static QPoint middle(const CItem *item) { return item->displayBounds().center(); }

    void drop(CFlpPgWidget *page, QMimeData &data, QPoint point)
    {
        const QPoint inView = page->mapTo(m_window->view, point);
        QDropEvent event(inView, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        page->DragDropEvent(&event);
        // Moving is offered too, but it would tell the source to remove its picture.
        QCOMPARE(event.dropAction(), Qt::CopyAction);
    }

    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<EditorWindow> m_window;

private slots:
    void initTestCase()
    {
        g_pFlpClipBoard = new CFlpClipBoard;
        FlpInitialization();
        ImageInitialization();
    }
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        writePicture("one.png", {60, 40});
        writePicture("two.png", {60, 40});
        writePage("a.flp", "one.png", {});
        writePage("b.flp", "two.png", {});
        m_window = std::make_unique<EditorWindow>();
        m_window->resize(900, 600);
        m_window->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_window.get()));
        // c.flp and d.flp have no file; they give the book another leaf to turn to.
        m_window->open(path("album.opf"),
                       {path("a.flp"), path("b.flp"), path("c.flp"), path("d.flp")});
        QCoreApplication::processEvents();
        m_window->view->ResetToPage(1);
        // Pages are loaded in the background, and the tests need both widgets with their items.
        QTRY_VERIFY(left() && right() && left()->page()->isEditable()
                    && right()->page()->isEditable());
        QCOMPARE(left()->page()->itemCount(), 2);
    }
    void cleanup()
    {
        // The window goes first. Loading that still runs is waited for, since the next init()
        // removes the folder. The clipboard is global and would carry a cut item into the next
        // test.
        m_window.reset();
        CApplication::m_app->waitForLoadThread();
        g_pFlpClipBoard->setCopiedItem(nullptr);
    }

    // What is moved on the page is moved in its file, and a plain click there turns nothing.
    void move()
    {
        const QPoint start = middle(left()->page()->item(0));
        drag(left(), {start, start + QPoint(5, 0), start + QPoint(30, 15)});
        QCOMPARE(left()->page()->item(0)->displayBounds(), QRect(50, 25, 60, 40));
        // The picture is held at its middle, so with the pointer at (2, 2) its corner would be at
        // (-27, -17); the edge of the page stops it at (0, 0).
        drag(left(), {start + QPoint(30, 15), QPoint(2, 2)});
        QCOMPARE(left()->page()->item(0)->displayBounds().topLeft(), QPoint(0, 0));
        QVERIFY(left()->hasSelection());
        m_window->view->SavePgWidget();
        QVERIFY(pageText("a.flp").contains("top:0;left:0;width:60;height:40"));
    }

    void resize_data()
    {
        QTest::addColumn<bool>("keepRatio");
        QTest::addColumn<QSize>("expected");
        QTest::newRow("with the picture's proportions") << true << QSize(120, 80);
        QTest::newRow("freely") << false << QSize(120, 140);
    }
    // The handle is taken 2 pixels outside the corner and drawn by (60, 100). Freely, 60 by 40
    // becomes 120 by 140. With the ratio kept the width decides and the height follows: 120 * 40 /
    // 60 = 80.
    void resize()
    {
        QFETCH(bool, keepRatio);
        m_window->keepingRatio = keepRatio;
        CItem *const item = left()->page()->item(0);
        const QPoint corner = item->displayBounds().bottomRight();
        drag(left(), {corner + QPoint(2, 2), corner + QPoint(62, 102)});
        QTEST(item->displayBounds().size(), "expected");
    }

    // The picture lands with its corner at the pointer, wherever it was held, and on top of the
    // two items there as item 2. Both files are written without a call to save, hence the waiting.
    void dragToFacingPage()
    {
        const QPoint start = middle(left()->page()->item(0));
        drag(left(), {start, start + QPoint(9, 9), facing({40, 200}), facing({60, 210})});
        QCOMPARE(left()->page()->itemCount(), 1);
        QCOMPARE(right()->page()->itemCount(), 3);
        QCOMPARE(right()->page()->item(2)->displayBounds(), QRect(60, 210, 60, 40));
        QTRY_COMPARE(pictures("a.flp"), 0);
        QTRY_COMPARE(pictures("b.flp"), 2);

        // And over and back again in one drag.
        drag(right(),
             {{80, 220},
              {90, 220},
              left()->mapTo(m_window->view, QPoint(50, 50)) - right()->pos(),
              {100, 100}});
        // Back on the page it came from, the picture is neither doubled nor lost.
        QCOMPARE(left()->page()->itemCount(), 1);
        QCOMPARE(right()->page()->itemCount(), 3);
    }

    void cutAndPaste()
    {
        QTest::mouseClick(left(), Qt::LeftButton, {}, middle(left()->page()->item(0)));
        left()->Cut();
        QCOMPARE(left()->page()->itemCount(), 1);
        QVERIFY(!left()->hasSelection());
        right()->Paste();
        right()->Paste(); // a cut item is pasted once
        QCOMPARE(right()->page()->itemCount(), 3);
        QCOMPARE(right()->page()->item(2)->getCurrentBound(), QRect(0, 0, 60, 40));
        // The item travels through CFlpClipBoard and leaves no text on the system's clipboard.
        QVERIFY(QApplication::clipboard()->text().isEmpty());
    }

    // Of the four dropped paths the missing file and the folder are passed over, so 2 items become
    // 4. The last picture is on top, in its own size and with its corner at the point of the drop.
    void dropPictures()
    {
        QMimeData files;
        files.setUrls(
            {QUrl::fromLocalFile(path("one.png")), QUrl::fromLocalFile(path("missing.png")),
             QUrl::fromLocalFile(m_folder->path()), QUrl::fromLocalFile(path("two.png"))});
        drop(left(), files, {200, 200});
        QTRY_COMPARE(left()->page()->itemCount(), 4);
        const auto *top = dynamic_cast<CImageItem *>(left()->page()->item(3));
        QVERIFY(top && top->file() == path("two.png"));
        QCOMPARE(top->displayBounds(), QRect(200, 200, 60, 40));

        QMimeData data; // becomes a file beside the page
        data.setImageData(QImage(30, 20, QImage::Format_RGB32));
        drop(left(), data, {100, 200});
        QTRY_COMPARE(left()->page()->itemCount(), 5);
        QVERIFY(QFileInfo::exists(path("image.jpg")));
        QVERIFY(left()->Save());
        QVERIFY(pageText("a.flp").contains("SRC=\"image.jpg\""));
    }

    // Pages keep their edits whatever happens: the leaf turns while a text is being typed, the
    // window changes its size, the page cannot be written.
    void textSurvivesTurning()
    {
        QTest::mouseDClick(left(), Qt::LeftButton, {}, middle(left()->page()->item(1)));
        QVERIFY(m_window->isAnnoEditable());
        auto *const field = m_window->findChild<RtfEditField *>();
        field->setText("Winter");
        // The text was set and not typed, so the field is told that it has changed.
        field->setModified(true);
        m_window->resize(1000, 700);
        QCoreApplication::processEvents();
        // Turning the leaf has to end the typing and write the page, although no one closed the
        // field.
        m_window->view->FlipToPage(3);
        QTRY_VERIFY(pageText("a.flp").contains("Winter"));
    }

    // A click on Annotate that was not meant leaves nothing behind.
    void annotationWithoutText()
    {
        auto *const field = m_window->findChild<RtfEditField *>();
        m_window->InsertAnnotationInPage(left());
        QCOMPARE(left()->page()->itemCount(), 3);
        m_window->HideAnnotation();
        QCOMPARE(left()->page()->itemCount(), 2);
        QVERIFY(!left()->page()->isModified());

        m_window->InsertAnnotationInPage(left());
        QTest::keyClicks(field, "a");
        QTest::keyClick(field, Qt::Key_Backspace);
        m_window->HideAnnotation();
        QCOMPARE(left()->page()->itemCount(), 2);

        m_window->InsertAnnotationInPage(left());
        QMimeData picture; // comes from another program meanwhile, and stays
        picture.setUrls({QUrl::fromLocalFile(path("two.png"))});
        drop(left(), picture, {200, 200});
        QTRY_COMPARE(left()->page()->itemCount(), 4);
        m_window->HideAnnotation();
        // The page had 2 items, and the annotation and the picture made 4. Only the annotation
        // goes, though the picture came after it.
        QCOMPARE(left()->page()->itemCount(), 3);

        m_window->InsertAnnotationInPage(left());
        QTest::keyClicks(field, "Spring");
        QVERIFY(left()->Save()); // ends the typing
        QVERIFY(pageText("a.flp").contains("Spring"));
    }

    void cutWhileTextIsEdited()
    {
        QTest::mouseDClick(left(), Qt::LeftButton, {}, middle(left()->page()->item(1)));
        left()->Cut();
        QVERIFY(!m_window->isAnnoEditable());
        QCOMPARE(left()->page()->itemCount(), 1);
        // Nothing is being edited by now, and the call has to cope with that.
        left()->MoveItemToEditPos({10, 10, 50, 50});
    }

    void turnPicture()
    {
        writePicture("one.png", {80, 40});
        writePage("far.flp", "one.png", {300, 400}); // not in memory
        CCustomOpf *const album = left()->page()->agent()->document()->document();
        // Place 99 is beyond the last page, so this page is not shown and exists as a file only.
        album->Guarded_AddContent(album->GetMainContent(), 99, path("far.flp"));
        m_window->view->ResetToPage(1);
        QTRY_VERIFY(left() && right() && left()->page()->isEditable()
                    && right()->page()->isEditable());
        writePage("b.flp", "one.png", {}); // beside it
        right()->page()->ReloadFlpFile();
        m_window->turn = PictureTurn {90, true, 0xFFFFFFFF};
        CItem *const item = left()->page()->item(0);
        QTest::mouseClick(left(), Qt::LeftButton, {}, middle(item));
        // OtherAngle asks askPictureTurn(), which returns the turn set above.
        left()->SelectedImageRotate(CFlpPgWidget::OtherAngle);
        QCOMPARE(QImage(path("one.png")).size(), QSize(40, 80));
        // The format is named, since the suffix bak does not tell it.
        QCOMPARE(QImage(path("one.png.bak"), "PNG").size(), QSize(80, 40));
        // A picture of 80 by 40 fills 60 by 30 of its frame of 60 by 40. Turned, that is 30 by 60
        // about the middle (50, 30): left is 50 - 15 = 35 and top is 30 - 30 = 0.
        QCOMPARE(item->displayBounds(), QRect(35, 0, 30, 60)); // about its middle
        QCOMPARE(right()->page()->item(0)->displayBounds().size(), QSize(30, 60));
        QVERIFY(pageText("far.flp").contains("top:0;left:35;width:30;height:60"));
        left()->SelectedImageRotate(-90);
        QCOMPARE(QImage(path("one.png")).size(), QSize(80, 40));
        // The backup comes from the first turn and is left alone by the second, or it would now be
        // 40 by 80.
        QCOMPARE(QImage(path("one.png.bak"), "PNG").size(), QSize(80, 40)); // the untouched one

        // While this object lives, a page file is too large to be written. FollowTurn() returns
        // the files it could not change; the two open pages are not among them, as they hold the
        // turn in memory.
        const LimitedFileSize fullDisk(10);
        QCOMPARE(CpwFlp::FollowTurn(album->flipdoc(), path("one.png"), {.degrees = 90}),
                 QStringList(path("far.flp")));
    }

    // Turned back, a photograph lies on its page as before.
    void turnPicturePage()
    {
        writePicture("wide.png", {2000, 1000});
        CCustomOpf *const album = left()->page()->agent()->document()->document();
        album->Guarded_AddContent(album->GetMainContent(), 0, path("wide.png"));
        m_window->view->ResetToPage(1);
        QTRY_VERIFY(left() && left()->page()->isEditable() && left()->page()->isPicturePage());
        const QRect before = left()->page()->item(0)->displayBounds();
        // 90 and 270 degrees make a whole turn. Turning changes the picture's file and not the
        // page, so the bounds must come out the same and no wide.flp may appear beside it.
        for (const int degrees : {90, 270}) {
            QTest::mouseClick(left(), Qt::LeftButton, {}, middle(left()->page()->item(0)));
            left()->SelectedImageRotate(degrees);
            QCoreApplication::processEvents();
        }
        QCOMPARE(left()->page()->item(0)->displayBounds(), before);
        QVERIFY(!QFileInfo::exists(path("wide.flp")));
    }

    void unwritablePage()
    {
        QVERIFY(QDir(m_folder->path()).rename("a.flp", "kept.flp"));
        // A folder with something in it takes the place of the file, so the page can be neither
        // written there nor put in its stead.
        QVERIFY(QDir(m_folder->path()).mkpath("a.flp/in the way"));
        const QPoint start = middle(left()->page()->item(0));
        drag(left(), {start, start + QPoint(30, 0)});
        QVERIFY(!m_window->view->SavePgWidget());
        // The failed save leaves the edit in the page, so the same call succeeds once the way is
        // free: 20 + 30 gives left:50.
        QVERIFY(left()->page()->isModified());
        QVERIFY(QDir(path("a.flp")).removeRecursively());
        QVERIFY(m_window->view->SavePgWidget());
        QVERIFY(pageText("a.flp").contains("top:10;left:50;width:60;height:40"));
    }

    void refreshForgetsTheSelection()
    {
        QTest::mouseClick(left(), Qt::LeftButton, {}, middle(left()->page()->item(0)));
        QVERIFY(left()->hasSelection());
        // Loading anew replaces the items. A selection kept from before would point to one that is
        // gone, and the repaint below would use it.
        left()->page()->ReloadFlpFile();
        QVERIFY(!left()->hasSelection());
        left()->repaint();
    }
};

int main(int argc, char **argv)
{
    CApplication app(argc, argv);
    PageEditorTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "pageeditortest.moc"
