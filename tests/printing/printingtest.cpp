/*
 * Checks how label sheets are read from text, how PaperPreview places a picture on the screen and
 * on paper, and how runPrintJob reports a failure. Nothing reaches a printer: pages are painted on
 * a QImage or sent to files that cannot be written. The program has its own main() because
 * CUPS_SERVER must be set before the application object exists.
 */
#include "printing/labelsheet.h"
#include "printing/paperpreview.h"
#include "printing/printjob.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QPrinter>
#include <QRegularExpression>
#include <QTest>

namespace
{

// Makes the section of one template; a key given as left is cut out with its whole line, which
// makes the sheet incomplete.
QString section(const QString &name, const QString &left = {})
{
    // Blanks around keys and values and the unit after 1.5 are there for the reader to cope with.
    // Positions count down the columns: with two labels in each, the third is at the top of the
    // second column, 0.5 + 2.5 = 3 inches from the left and 1 from the top.
    QString text = '[' + name + "]\nName=" + name
        + "=x\nLabel Width=2\nLabel Height=1.5 inch\n"
          "Number Across=2\nNumber Down= 2\nTop Margin=1\nSide Margin=.5\nHorizontal Pitch=2.5\n"
          "Vertical Pitch=2\n POSITION =3\n";
    return left.isEmpty() ? text : text.remove(QRegularExpression(left + "=[^\n]*\n"));
}

} // namespace

class PrintingTest : public QObject
{
    Q_OBJECT
private slots:
    void labelSheets_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QStringList>("complete");
        const QString head = "[Print Template]\nPortrait Templates=%1\nLandscape Templates=1\n";
        const auto row = [](auto rule, const QString &text, const QStringList &complete) {
            QTest::newRow(rule) << text << complete;
        };
        // Portrait1 lacks its top margin and must not borrow that of Portrait10, which follows it.
        // The result is in the order of the numbers, not of the text, and the huge count must not
        // make the reader try each number.
        row("a key is not taken from the next section",
            head.arg(2000000000) + section("Portrait1", "Top Margin") + section("Portrait10")
                + section("Portrait2"),
            {"Portrait2", "Portrait10"});
        // Portrait2 is beyond the count of 1, and Landscape1 comes last although it stands first
        // in the text.
        row("no more than counted, landscape last",
            head.arg(1) + section("Landscape1") + section("Portrait1") + section("Portrait2"),
            {"Portrait1", "Landscape1"});
        row("no counts", section("Portrait1"), {});
        row("line ends of other systems",
            QString(head.arg(1) + section("Portrait1")).replace("\n", "\r\n"), {"Portrait1"});
    }
    void labelSheets()
    {
        QFETCH(QString, text);
        QStringList complete;
        for (const LabelSheet &sheet : readLabelSheets(text)) {
            if (!sheet.isComplete)
                continue;
            complete += sheet.name;
            QCOMPARE(sheet.labelsWithPicture(), (QList<QRectF> {{3, 1, 2, 1.5}}));
        }
        QTEST(complete, "complete");
    }

    // In inches from the paper's corner, whatever the printer's margins are.
    void printsOnTheLabel()
    {
        constexpr int Dpi = 100;
        const QPageLayout layout(QPageSize(QPageSize::Letter), QPageLayout::Portrait,
                                 {36, 18, 9, 27});
        // Upright at 3:4, while the label of 2 by 1.5 inches lies at 4:3, so the picture fills it
        // only after a quarter turn.
        QImage picture(300, 400, QImage::Format_RGB32);
        picture.fill(Qt::red);
        PaperPreview preview({}, nullptr);
        preview.setPaper(layout, {0, 0, 255, 330});
        preview.setPicture(picture, picture.size());
        preview.setLabelSheet(
            readLabelSheets("[Print Template]\nPortrait Templates=1\n" + section("Portrait1"))
                .value(0));

        QImage paper(850, 1100, QImage::Format_RGB32);
        paper.fill(Qt::white);
        QPainter painter(&paper);
        // On a printer the painter starts at the corner of the printable area. Margins of 36 and
        // 18 points are 50 and 25 pixels at 100 dpi, so the image gets the same start.
        painter.translate(layout.paintRectPixels(Dpi).topLeft());
        preview.print(&painter, layout, Dpi, picture);
        painter.end();
        QRect red;
        for (int y = 0; y < paper.height(); ++y) {
            for (int x = 0; x < paper.width(); ++x) {
                // The pixels unite to the smallest box around all the red, so a single stray one
                // would change the result.
                if (paper.pixelColor(x, y) == Qt::red)
                    red |= QRect(x, y, 1, 1);
            }
        }
        QCOMPARE(red, QRect(300, 100, 200, 150)); // turned, it fills the label
    }

    // What stands on the screen comes out at the same place of the printable area.
    void movesAndSizesThePicture()
    {
        // A4 is 595 by 842 points and the screen shows it at half that size. The margins of 36
        // become 18, and 595 - 72 = 523 points of printable width become 262 pixels.
        const QPageLayout layout(QPageSize(QPageSize::A4), QPageLayout::Portrait, {36, 36, 36, 72});
        PaperPreview preview({.frame = {2, 2, 2, 2}, .handle = {-2, -2, 5, 5}, .smallestSide = 4},
                             nullptr);
        preview.setPaper(layout, {0, 0, 298, 421});
        preview.setPicture(QImage(160, 120, QImage::Format_RGB32), {1600, 1200});
        preview.show();
        QCOMPARE(preview.printableArea(), QRect(18, 18, 262, 367));
        // A picture of 4:3 takes the whole width, and 262 * 3 / 4 gives the height of 196.
        QCOMPARE(preview.pictureBox(), QRect(18, 18, 262, 196));

        const auto drag = [&](QPoint from, QPoint to) {
            QTest::mousePress(&preview, Qt::LeftButton, {}, from);
            QMouseEvent move(QEvent::MouseMove, to, preview.mapToGlobal(to), Qt::NoButton,
                             Qt::LeftButton, {});
            QCoreApplication::sendEvent(&preview, &move);
            QTest::mouseRelease(&preview, Qt::LeftButton, {}, to);
        };
        drag({280, 214}, {149, 200}); // by the corner
        // The pointer's x gives the width, 149 - 18 = 131, and the shape of the picture the
        // height, 98; the pointer's y would have allowed more.
        QCOMPARE(preview.pictureBox(), QRect(18, 18, 131, 98));
        drag({50, 50}, {900, 60}); // stops at the margin
        // Ten pixels down as dragged, but to the right only until the edges meet: 18 + 262 - 131 =
        // 149.
        QCOMPARE(preview.pictureBox(), QRect(149, 28, 131, 98));
        // This area is twice the one on the screen, so the distances from its corner double: (149
        // - 18) * 2 = 262 and (28 - 18) * 2 = 20.
        QCOMPARE(preview.boxOnPrinter({524, 734}), QRectF(262, 20, 262, 196));
    }

    void tellsWhenAFileWasNotWritten()
    {
        QPrinter printer(QPrinter::HighResolution);
        // This device can be opened, but writing to it fails as on a full disk. The second name
        // fails earlier, since its folder does not exist.
        printer.setOutputFileName("/dev/full");
        const auto draw = [](QPainter &painter) { painter.drawLine(0, 0, 99, 99); };
        QVERIFY(!runPrintJob(printer, draw).isEmpty());
        printer.setOutputFileName("/nowhere/a.pdf");
        QVERIFY(!runPrintJob(printer, draw).isEmpty());
    }
};

int main(int argc, char **argv)
{
    qputenv("CUPS_SERVER", "/nonexistent"); // never a real printer
    QApplication app(argc, argv);
    PrintingTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "printingtest.moc"
