/*
 * Checks the style file that holds the pictures of a shelf, the widget that draws them, and the
 * two dialogs for the size and the style. Styles are built from pictures of one colour, so a
 * single pixel of the drawn shelf tells which part came from which style. The tests depend on
 * their order: project.tmb is written by the background test and opened again by the one about the
 * number of albums.
 */
#include "cdbuilder/shelf/cselectbookshelf.h"
#include "cdbuilder/shelf/cshelf.h"
#include "cdbuilder/shelf/cshelfoption.h"
#include "Kernel/files.h"
#include "tests/support/answers.h"
#include "tests/support/files.h"

#include <QAbstractButton>
#include <QBuffer>
#include <QScrollBar>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

class ShelfTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }
    // PNG keeps colours exactly, which the pixel comparisons rely on.
    static QByteArray picture(const QColor &colour, const char *format = "PNG")
    {
        QImage image(4, 4, QImage::Format_RGB32);
        image.fill(colour);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, format);
        return bytes;
    }
    // Grabbing draws the widget into a picture, so the shelf need not be shown on a screen.
    static QColor shownAt(CShelf &shelf, const QPoint &place)
    {
        return shelf.grab().toImage().pixelColor(place);
    }

private slots:
    void brokenStyleFile()
    {
        // A part begins with two little-endian numbers of four bytes: the length, here 10, and a
        // kind, here 2, which is read as "no bitmap". The size 8 is given because the text
        // contains zero bytes.
        const QByteArray one = QByteArray("\x0A\0\0\0\x02\0\0\0", 8) + "0123456789";
        // The second part claims FF FF FF FF bytes where three follow. It must come out empty
        // without spoiling the first part.
        writeFile(path("a.tmb"), one + "\xFF\xFF\xFF\xFF" + QByteArray(4, 0) + "abc");
        const auto style = ExtractShelf(path("a.tmb"));
        QVERIFY(style);
        QCOMPARE(style->part(ShelfPart::Vertical).file, "0123456789");
        QVERIFY(!style->part(ShelfPart::Vertical).isBitmap);
        QVERIFY(style->part(ShelfPart::Layer).file.isEmpty());
        QVERIFY(!ExtractShelf(path("gone.tmb")));
    }

    void missingPartsKeepTheirPlace()
    {
        ShelfStyle style;
        style.setPart(ShelfPart::Layer, {"board", true});
        QVERIFY(CompressShelf(style, path("b.tmb")));
        // The absent Vertical part still gets a header with length 0, since parts are known by
        // their position. Layer follows with length 5 and kind 0, a bitmap. Nothing is written
        // after the last part present.
        QCOMPARE(readFile(path("b.tmb")),
                 QByteArray("\0\0\0\0\1\0\0\0\5\0\0\0\0\0\0\0", 16) + "board");
    }

    void onlyTheUsersBackgroundStaysWithANewStyle()
    {
        ShelfStyle red, blue;
        for (const ShelfPart part : {ShelfPart::Vertical, ShelfPart::Layer, ShelfPart::ShelfBack}) {
            red.setPart(part, {picture(Qt::red)});
            blue.setPart(part, {picture(Qt::blue)});
        }
        QVERIFY(CompressShelf(red, path("project.tmb")));
        QVERIFY(CompressShelf(blue, path("blue.tmb")));
        CShelf shelf;
        shelf.SetShelfStyle(path("project.tmb"));
        shelf.init(4, 1);
        shelf.resize(116, 75);
        // In a shelf of 116 by 75 the first point is the middle, where the back shows, and the
        // second lies on the post at the left edge.
        const QPoint back(58, 38), post(4, 38);
        QCOMPARE(shownAt(shelf, back), QColor(Qt::red));

        setAppFolder(m_folder.path());
        QVERIFY(QDir().mkpath(path("System")));
        // The style that the default button in the dialog falls back to. By then project.tmb holds
        // blue and green, so red can come from here alone.
        QVERIFY(CompressShelf(red, path("System/Shelf1.tmb")));
        QVERIFY(shelf.ChangeShelfStyle(path("blue.tmb")));
        QCOMPARE(shownAt(shelf, back), QColor(Qt::blue));

        writeFile(path("green.png"), picture(Qt::green));
        QVERIFY(shelf.SetShelfBackground(path("green.png")));
        // Blue is applied once more after the user's green background. The back must stay green
        // while the post is blue, and the unreadable picture below must change neither.
        QVERIFY(shelf.ChangeShelfStyle(path("blue.tmb")));
        writeFile(path("broken.png"), "no picture");
        QVERIFY(!shelf.SetShelfBackground(path("broken.png")));
        CShelf again; // what is shown is what the file says
        again.SetShelfStyle(path("project.tmb"));
        again.init(4, 1);
        again.resize(shelf.size());
        for (CShelf *shown : {&shelf, &again}) {
            QCOMPARE(shownAt(*shown, back), QColor(Qt::green));
            QCOMPARE(shownAt(*shown, post), QColor(Qt::blue));
        }

        CShelfOption dialog(path("project.tmb"), 0, nullptr);
        dialog.findChild<QAbstractButton *>("pushButtonDefault")->click();
        again.SetShelfStyle(path("project.tmb"));
        QCOMPARE(shownAt(again, back), QColor(Qt::red));
    }

    void shelfHoldsItsAlbums()
    {
        CShelfOption dialog(path("project.tmb"), 9, nullptr);
        // The books per layer are limited to 10, however many are asked for.
        dialog.SetShelfLayerandBooksPerLayer(5, 1'000'000);
        QCOMPARE(dialog.booksPerLayer(), 10);
        dialog.findChild<QSpinBox *>("spinBoxNumofLevel")->setValue(2);
        dialog.findChild<QSpinBox *>("spinBoxNumperLevel")->setValue(4);
        QString message;
        // Has to exist before the click, since the message blocks until it is answered.
        const Answers answers({readMessage(message)});
        auto *ok = dialog.findChild<QAbstractButton *>("pushButtonOK");
        // Two layers of 4 hold 8 books, too few for 9 albums, so the dialog stays open with result
        // 0. With 5 per layer there is room for 10 and it is accepted.
        ok->click();
        QVERIFY(message.contains("9 albums"));
        QCOMPARE(dialog.result(), 0);
        dialog.findChild<QSpinBox *>("spinBoxNumperLevel")->setValue(5);
        ok->click();
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(dialog.layers(), 2);
        QCOMPARE(dialog.booksPerLayer(), 5);
    }

    void chosenStyleStaysOutOfSight()
    {
        CSelectBookShelf selector(nullptr);
        auto *left = selector.findChild<QAbstractButton *>("radioButton1");
        auto *right = selector.findChild<QAbstractButton *>("radioButton1_2");
        auto *scrollBar = selector.findChild<QScrollBar *>();
        QVERIFY(left->isChecked());
        // The left button shows the style of the scroll position and the right one the next. At 2
        // the right one is style 3, at 3 the left one is, and at 1 the buttons show 1 and 2, so
        // neither is checked although 3 stays chosen.
        scrollBar->setValue(2);
        right->click();
        right->click(); // cannot be cleared
        QVERIFY(right->isChecked() && !left->isChecked());
        scrollBar->setValue(3);
        QVERIFY(left->isChecked() && !right->isChecked());
        scrollBar->setValue(1);
        QVERIFY(!left->isChecked() && !right->isChecked());
        QCOMPARE(selector.selectedStyle(), 3);
    }
};
QTEST_MAIN(ShelfTest)
#include "shelftest.moc"
