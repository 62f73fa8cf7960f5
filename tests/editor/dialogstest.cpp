/*
 * Checks what single dialogs show, accept and return, without the main window. Each test builds
 * its dialog on the stack, finds the widgets by object name or by the text of a button, and reads
 * the result from the dialog afterwards. Where an action opens a second, modal window, an Answers
 * object must exist beforehand, since the action returns only after that window has been answered.
 */
#include "editorfixture.h"

#include "dialogs/frmfileoperation.h"
#include "editor/cphotoprint.h"
#include "editor/cselectopen.h"
#include "editor/fliptodialogs.h"
#include "Kernel/events.h"

#include <QLabel>
#include <QPrinter>
#include <QPushButton>
#include <QRadioButton>

// What the dialogs show and hand back.
class DialogsTest : public QObject
{
    Q_OBJECT
private slots:
    void sizes_data()
    {
        QTest::addColumn<qint64>("bytes");
        QTest::addColumn<QString>("text");
        const auto row = [](auto name, double megabytes, auto text) {
            QTest::newRow(name) << qint64(megabytes * (1 << 20)) << QString(text);
        };
        row("nothing", 0, "0.000");
        // 500000 bytes are 0.4768 MB, and the fourth decimal is dropped without rounding.
        row("less than one", 500000. / (1 << 20), "0.476");
        // From one megabyte on, four characters are kept: 12.25 gives 12.2, and 123.4 gives 123.
        // with its point. Digits before the point are not cut, as 12345 shows.
        row("cut, not rounded", 12.25, "12.2");
        row("the point stays", 123.4, "123.");
        row("all digits before the point", 12345, "12345");
    }
    void sizes()
    {
        QFETCH(qint64, bytes);
        QTEST(frmFileOperation::sizeText(bytes), "text");
    }

    void progress()
    {
        constexpr qint64 Megabyte = 1 << 20;
        frmFileOperation window(OperationCopy, 3, 3 * Megabyte, "Pictures", nullptr);
        const auto text = [&](const char *label) {
            return window.findChild<QLabel *>(label)->text();
        };
        window.setItem("/a/photo.1.jpg");
        // The test never calls show(), so the window has to appear by itself once the operation is
        // under way.
        window.setOperation(2, 2 * Megabyte);
        QVERIFY(window.isVisible());
        QCOMPARE(text("lblNumberItems"), "Copying 2 items to \"Pictures\"");
        QCOMPARE(text("lblSize"), "2.00 MB of 3.00 MB");
        // The folder and the last suffix are left out; a dot inside the name stays.
        QCOMPARE(text("lblItem"), "photo.1");
        // Escape would close an ordinary dialog. Here it must neither hide the window nor cancel
        // the copying, which only Stop may do.
        QTest::keyClick(&window, Qt::Key_Escape);
        QVERIFY(window.isVisible() && !window.m_Cancelled);
        press("Stop")(&window);
        QVERIFY(window.m_Cancelled);
    }

    // The place is an index into the four files given to the dialog in typedFileNames(), and -1
    // means no match. A file beside the album goes first: b.jpg gives 3 although Other/b.jpg
    // stands before it at 2. Only whole names count, so jpg finds nothing.
    void typedFileNames_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("place");
        QTest::newRow("without its folder") << "a.1.jpg" << 0;
        QTest::newRow("with its folder") << "Other/a.1.jpg" << 1;
        QTest::newRow("beside the album before others") << "b.jpg" << 3;
        QTest::newRow("the end of a name") << "jpg" << -1;
        QTest::newRow("nothing") << "" << -1;
    }
    void typedFileNames()
    {
        QFETCH(QString, typed);
        frmFlipToFile dialog({"Trip_files/a.1.jpg", "Other/a.1.jpg", "Other/b.jpg", "b.jpg"},
                             nullptr);
        dialog.findChild<QLineEdit *>("txtFileName")->setText(typed);
        QTEST(dialog.file(), "place");
    }

    // Without a printer the user chooses a file first.
    void photoIsPrintedWhereItLies()
    {
        const QTemporaryDir folder;
        makePicture(folder.filePath("a.jpg"));
        QPrinter printer(QPrinter::HighResolution);
        CPhotoPrint dialog(nullptr);
        dialog.InitPhotoPrintDlg(&printer, folder.filePath("a.jpg"));
        auto *const preview = dialog.findChild<CPrintingImage *>();
        const QRect place(60, 200, 90, 60);
        // Printing works with the printer's resolution, far finer than the screen's. The box must
        // be the same afterwards, so the preview does not jump.
        preview->setPictureBox(place);
        // Fills in the file name in the print setup, which Print() opens and waits for.
        Answers answers({[&](QWidget *setup) {
            setup->findChild<QLineEdit *>("filename")->setText(folder.filePath("a.pdf"));
            press("OK")(setup);
        }});
        dialog.Print();
        QVERIFY(answers.allAnswered());
        QVERIFY(QFile::exists(folder.filePath("a.pdf")));
        QCOMPARE(preview->pictureBox(), place);
    }

    // With no recent albums the last choice is already marked, and OK returns the name of the
    // sample rather than a path.
    void startWithoutAlbums()
    {
        CSelectOpen dialog({});
        QVERIFY(dialog.findChild<QRadioButton *>("radioButton4")->isChecked());
        press("OK")(&dialog);
        QCOMPARE(dialog.selection(), "Sample Book");
    }

    void startWithBrowsedAlbum()
    {
        CSelectOpen dialog({});
        dialog.show();
        // The test program itself serves as the album, being a file that is sure to exist.
        Answers answers({choose({QCoreApplication::applicationFilePath()})});
        press("Browse")(&dialog);
        QVERIFY(answers.allAnswered());
        QVERIFY(dialog.findChild<QPushButton *>("okButton")->isDefault());
        // Return must act as OK after browsing, not open the file choice once more.
        QTest::keyClick(&dialog, Qt::Key_Return);
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(dialog.selection(), QCoreApplication::applicationFilePath());
    }

    void typedPathCountsAsTyped()
    {
        CSelectOpen dialog({"/home/u/Album.opf"});
        dialog.show();
        dialog.findChild<QRadioButton *>("radioButton4")->click(); // typing is the later choice
        auto *path = dialog.findChild<QLineEdit *>();
        path->setFocus();
        path->selectAll();
        // If case is ignored, this is also the start of the offered Album.opf, so the test would
        // notice a completed path being returned instead of the typed one.
        QTest::keyClicks(path, "/home/u/a");
        press("OK")(&dialog);
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(dialog.selection(), "/home/u/a");
    }

    void anAlbumFromOutsideIsAChoice()
    {
        struct Window : QWidget {
            void customEvent(QEvent *) override { waits = QApplication::activeModalWidget(); }
            bool waits = false; // as the main window does while a dialog is open
        } window;
        CSelectOpen dialog({}, &window);
        // The outer timer runs in the dialog's event loop and presses Close, which blocks in a
        // question. The inner timer was queued before that, so it fires inside the question's own
        // loop, and the event arrives with two modal windows open. Nobody answers the question:
        // both windows must give way by themselves, or exec() would never return.
        QTimer::singleShot(0, &dialog, [&] {
            QTimer::singleShot(0, &dialog, [&] {
                CMsgEvent arrived(OpenChosenPathEvent);
                QCoreApplication::sendEvent(&window, &arrived);
            });
            press("Close")(&dialog); // asks first
        });
        QCOMPARE(dialog.exec(), int(QDialog::Rejected));
        QVERIFY(window.waits);
        QVERIFY(!QApplication::activeModalWidget());
    }

    void leavingIsAsked()
    {
        CSelectOpen dialog({});
        dialog.show();
        // Runs one attempt to leave and tells whether the question came up. The answers live for
        // this attempt only, so none is left over for the next.
        const auto leave = [&](const QString &answer, const std::function<void()> &action) {
            Answers answers({press(answer)});
            action();
            return answers.allAnswered();
        };
        // Escape and closing the window are separate ways out of a Qt dialog, so both are tried.
        // No keeps it open, and Yes ends it as rejected.
        QVERIFY(leave("No", [&] { QTest::keyClick(&dialog, Qt::Key_Escape); }));
        QVERIFY(dialog.isVisible());
        QVERIFY(leave("No", [&] { dialog.close(); }));
        QVERIFY(dialog.isVisible());
        QVERIFY(leave("Yes", [&] { dialog.close(); }));
        QVERIFY(!dialog.isVisible());
        QCOMPARE(dialog.result(), int(QDialog::Rejected));
    }
};

// The environment is set before the application starts, so that no printer is found from the
// beginning. photoIsPrintedWhereItLies() counts on that when it expects the field for a file name.
int main(int argc, char **argv)
{
    qputenv("CUPS_SERVER", "/nonexistent"); // never a real printer
    EditorApplication app(argc, argv);
    DialogsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "dialogstest.moc"
