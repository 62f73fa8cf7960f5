/*
 * Checks printing from the placing of a picture in the preview to the page that comes out. Two
 * tests give TPImage a paper and a picture, one of them labels too, and compare the boxes it works
 * out. The third runs the whole dialog with prepared answers, prints into a PDF and looks at
 * colours in it. main() sets the environment before the application exists, because Qt reads parts
 * of it at the start.
 */
#include "tests/support/answers.h"
#include "tests/support/files.h"
#include "viewer/window/printimgdlg.h"

#include <QComboBox>
#include <QLabel>
#include <QPainter>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

class ViewerPrintingTest : public QObject
{
    Q_OBJECT
private slots:
    void picturesAreFittedButNotEnlarged()
    {
        const QPageLayout paper(QPageSize(QSizeF(200, 260), QPageSize::Point),
                                QPageLayout::Portrait, {});
        TPImage preview(nullptr);
        // Paper and area have the same numbers, so one pixel stands for one point.
        preview.setPaper(paper, {0, 0, 200, 260});
        // The second size is that of the full picture and decides whether it has to shrink. 3 to 4
        // at a height of 260 gives a width of 195.
        preview.setPicture(QImage(60, 80, QImage::Format_RGB32), {1200, 1600});
        QCOMPARE(preview.pictureBox(), QRect(0, 0, 195, 260));
        preview.Rotate();
        QCOMPARE(preview.pictureBox(), QRect(0, 0, 200, 150));
        preview.setPicture(QImage(60, 80, QImage::Format_RGB32), {60, 80});
        // A picture smaller than the paper keeps its size. It is upright, so setting a picture has
        // undone the turn.
        QCOMPARE(preview.pictureBox(), QRect(0, 0, 60, 80));
    }

    void pictureOnALabel()
    {
        const QPageLayout paper(QPageSize(QSizeF(576, 720), QPageSize::Point),
                                QPageLayout::Portrait, {36, 36, 36, 36});
        TPImage preview(nullptr);
        preview.setPaper(paper, {0, 0, 160, 200}); // 20 pixels an inch
        preview.setPicture(QImage(60, 80, QImage::Format_RGB32), {1200, 1600});
        LabelSheet sheet;
        sheet.across = sheet.down = 1;
        sheet.topMargin = sheet.sideMargin = 1;
        sheet.labelWidth = 4;
        sheet.labelHeight = 3;
        preview.setLabelSheet(sheet);
        // The label begins one inch in and measures 4 by 3 inches, which is 80 by 60 pixels. The
        // upright picture fills it after a quarter turn.
        QCOMPARE(preview.shownBox(), QRectF(20, 20, 80, 60)); // turned
        sheet.labelWidth = 12; // more than the paper
        preview.setLabelSheet(sheet);
        // The label is cut at the printable edge, 7.5 inches or 150 pixels. From 20 to there are
        // 130, and the picture's 80 are centred in them: 20 + 25 is 45.
        QCOMPARE(preview.shownBox(), QRectF(45, 20, 80, 60));
    }

    // Without a printer "Print" asks where to. The page is drawn anew, turned and placed as the
    // user wants it.
    void turnedPageGoesToAFile()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("page.pdf");
        const auto turnAndPrint = [](QWidget *dialog) {
            QCOMPARE(dialog->findChild<QLabel *>("LPaperWidth")->text(), "8.27 inch (210 mm)");
            dialog->findChild<QAbstractButton *>("RotateBtn")->click();
            press("Center")(dialog);
            press("Print")(dialog);
        };
        const auto chooseFile = [&file](QWidget *dialog) {
            auto *const printers = dialog->findChild<QComboBox *>("printers");
            // The last entry of the list is the one that prints into a file.
            printers->setCurrentIndex(printers->count() - 1);
            dialog->findChild<QLineEdit *>("filename")->setText(file);
            press("OK")(dialog);
        };
        // The answers have to be ready before Execute(), which returns after the dialogs are done.
        const Answers answers({turnAndPrint, chooseFile});
        QSize drawn;
        QVERIFY(TPrintImgDlg(nullptr).Execute(QSizeF(100, 200), [&](QPainter &painter, QSize size) {
            painter.fillRect(QRect(QPoint(), size), Qt::yellow);
            painter.fillRect(QRect(QPoint(), size / 2), Qt::red);
            drawn = size;
        }));
        QVERIFY(answers.allAnswered());
        QVERIFY(drawn.height() > 2000); // in the printer's pixels, not in those of the preview

        // At 72 dots an inch one pixel is one point of the paper, so A4 gives about 595 by 842.
        QCOMPARE(QProcess::execute("pdftoppm", {"-r", "72", "-png", file, folder.filePath("page")}),
                 0);
        const QImage sheet(folder.filePath("page-1.png"));
        // The turned page is twice as wide as high and lies around the middle, 421. So 240 is
        // still above it, 310 in its upper half and 510 in its lower one.
        QCOMPARE(sheet.pixelColor(40, 240), QColor(Qt::white));
        QCOMPARE(sheet.pixelColor(40, 310), QColor(Qt::yellow));
        QCOMPARE(sheet.pixelColor(40, 510), QColor(Qt::red)); // what was at the upper left
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    qputenv("HOME", home.path().toUtf8());
    qputenv("CUPS_SERVER", "/nonexistent"); // not on the developer's own printer
    qputenv("QT_FONT_DPI", "72");
    QApplication app(argc, argv);
    ViewerPrintingTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "viewerprintingtest.moc"
