/*
 * Paints picture and annotation items onto small in-memory pages and compares bounds, single
 * pixels and markup with values worked out by hand. Picture tests set an item up, call Load and
 * paint it through draw; most sample a few columns, so a wrong value points at one part of a
 * frame, shadow or edge. The text test scales an item and compares its markup without painting.
 * The font resolution has to be fixed before the application object exists, hence the main at the
 * end.
 */
#include "flp/cannoitem.h"
#include "flp/cimageitem.h"
#include "flp/cutil.h"

#include <QApplication>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

// How items lie and look on the page.
class PageItemsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    // Files are named after the colour alone, so a second call with another size would overwrite
    // the first. PNG is lossless, which the exact pixel comparisons need.
    QString picture(QColor colour, QSize size = {100, 80}) const
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(colour);
        const QString path = m_folder.filePath(colour.name().mid(1) + ".png");
        return image.save(path) ? path : QString();
    }
    static QImage draw(CItem &item, QSize page = {300, 200}, QColor paper = Qt::white)
    {
        QImage image(page, QImage::Format_RGB32);
        image.fill(paper);
        QPainter painter(&image);
        item.Draw(painter, page);
        return image;
    }

private slots:
    void followsThePage()
    {
        CImageItem item({}, {10, 20, 100, 50});
        // The scale is the smaller of 800/400 and 450/300, so 1.5. The page becomes 600 wide and
        // is centred, leaving 100 at the left: 100 + 10 * 1.5 = 115.
        item.HandleObjResize({800, 450}, {400, 300});
        QCOMPARE(item.displayBounds(), QRect(115, 30, 150, 75));
        CAnnoItem note({}, {}, {10, 20, 100, 50});
        note.HandleObjResize({800, 450}, {400, 300});
        QCOMPARE(note.displayBounds(), QRect(115, 30, 151, 76));
    }

    void boundsHoldDecorations()
    {
        CImageItem item({}, {100, 50, 200, 100});
        item.setShadow(true, 0); // 8 wide when the page gives no width
        item.setFrame({2, 1, 10, 0, {}, {}, {}, {}});
        item.Load();
        // The frame adds 10 on each side, the shadow 8 at the right and bottom: 200 + 20 + 8 =
        // 228.
        QCOMPARE(item.getCurrentBound(), QRect(90, 40, 228, 128));
        // Setting the outer bounds must take the decorations off again, or the item would grow
        // with each round trip.
        item.setCurrentBound(item.getCurrentBound());
        QCOMPARE(item.displayBounds(), QRect(100, 50, 200, 100));
    }

    // A flat frame of 8 around a picture at 100, 100: one line of light, one of shade.
    void squareFrame()
    {
        CImageItem item(picture(Qt::blue), {100, 100, 100, 50});
        item.setFrame({2, 1, 8, 0, "#808080", "#000000", "#ffff00", "#ff0000"});
        item.HandleObjResize({400, 300}, {400, 300});
        item.Load();
        const QImage image = draw(item, {400, 300});
        const auto at = [&image](int x) { return QColor(image.pixel(x, 125)).name(); };
        QCOMPARE(at(91), "#ffffff");
        QCOMPARE(at(92), "#ffff00");
        QCOMPARE(at(95), "#808080");
        QCOMPARE(at(99), "#ff0000");
        QCOMPARE(at(100), "#0000ff");
        QCOMPARE(at(199), "#0000ff");
        // Light is the left line on this side too, so here it touches the picture, while at column
        // 92 it was the outer one.
        QCOMPARE(at(200), "#ffff00");
        QCOMPARE(at(207), "#ff0000");
        QCOMPARE(at(208), "#ffffff");
    }

    void shadowAndEdge()
    {
        CImageItem item(picture(Qt::blue), {10, 10, 200, 100});
        item.setShadow(true, 9); // at most a fiftieth of the picture
        item.setEdge(true, 3);
        item.Load();
        const QImage image = draw(item);
        const auto at = [&image](int x, int y) { return QColor(image.pixel(x, y)).name(); };
        QCOMPARE(at(210, 13), "#ffffff");
        // 200 / 50 = 4 replaces the 9 asked for, so the shadow starts at row 10 + 4 = 14.
        QCOMPARE(at(210, 14), "#818181");
        QCOMPARE(at(214, 60), "#b3b3b3");
        QCOMPARE(at(215, 60), "#ffffff");
        QCOMPARE(at(100, 60), "#0000ff");
        // 255 * 105 / 256 gives 104, hex 68. On the lit side, channels at 0 rise to 255 - 104 =
        // 151, hex 97.
        QCOMPARE(at(209, 60), "#000068"); // 105 of 256
        QCOMPARE(at(10, 60), "#9797ff");
    }

    // The edge follows the shape that the mask leaves, over what the finish has drawn.
    void maskAndFinish()
    {
        CImageItem item(picture(Qt::blue), {0, 0, 200, 100});
        QImage mask(200, 100, QImage::Format_RGB32);
        mask.fill(Qt::white);
        QPainter(&mask).fillRect(0, 0, 50, 100, Qt::black);
        item.setMask(mask);
        item.setFinish([](QImage &picture, double) { picture.fill(Qt::green); });
        item.setEdge(true, 3);
        item.Load();
        const QImage image = draw(item, {300, 200}, Qt::red);
        const auto at = [&image](int x) { return QColor(image.pixel(x, 50)).name(); };
        QCOMPARE(at(49), "#ff0000");
        QCOMPARE(at(50), "#97ff97");
        QCOMPARE(at(100), "#00ff00");
        QCOMPARE(at(199), "#006800");
    }

    void seeThroughColourIsExact()
    {
        QImage half(100, 80, QImage::Format_RGB32);
        half.fill(QColor(254, 254, 254));
        QPainter(&half).fillRect(50, 0, 50, 80, Qt::white);
        const QString file = m_folder.filePath("half.png");
        half.save(file);
        CImageItem item(file, {0, 0, 50, 40});
        item.setTransparentColor(Qt::white);
        item.Load();
        const QImage image = draw(item, {60, 60}, Qt::red);
        // Shown at half size, file column 50 lands on 25. A colour one step from white must stay
        // opaque.
        QCOMPARE(QColor(image.pixel(24, 20)), QColor(254, 254, 254));
        QCOMPARE(QColor(image.pixel(25, 20)), QColor(Qt::red));
    }

    void annotationBackgrounds()
    {
        CAnnoItem note("f00fff", {}, {0, 0, 50, 40});
        note.translucent = true;
        // Colour and paper are joined bit by bit: F0 & 80 = 80, 0F & 80 = 00. Multiplying would
        // give 78 for the first.
        QCOMPARE(draw(note, {60, 60}, QColor(0x808080)).pixel(5, 5), 0xFF800080);
        note.translucent = false;
        QCOMPARE(draw(note, {60, 60}).pixel(5, 5), 0xFFF00FFF);
        note.transparent = true;
        QCOMPARE(draw(note, {60, 60}).pixel(5, 5), 0xFFFFFFFF);
    }

    void textFollowsTheItem()
    {
        CAnnoItem note({}, "{\\rtf1\\ansi\\fs48 a\\\\fs48\\fs12 b}", {0, 0, 200, 100});
        note.setText(note.rtf(),
                     "<body style=\"font-size:13pt\"><span style=\"font-size:24pt\">a"
                     "</span><span style=\"font-size:6pt\">b</span>");
        note.HandleObjResize({500, 250}, {1000, 500});
        // At scale 0.5, 24pt becomes 12pt; 6pt would become 3pt but stops at 4pt.
        QCOMPARE(note.GetRightSizeString(),
                 "<body style=\"font-size:13pt\"><span style=\"font-size:12pt\">a</span>"
                 "<span style=\"font-size:4pt\">b</span>");
        note.AdoptLayout();
        // RTF counts in half points. The second fs48 follows an escaped backslash, so it is text
        // and must stay. fs12 becomes fs6, without the lower limit of the shown text.
        QCOMPARE(note.rtf(), "{\\rtf1\\ansi\\fs24 a\\\\fs48\\fs6 b}");
        QCOMPARE(note.pageBounds(), QRect(0, 0, 100, 50));

        CAnnoItem plain({}, "{\\rtf1\\ansi a}", {0, 0, 100, 100}); // 12 points, though it says none
        plain.HandleObjResize({400, 400}, {200, 200});
        plain.AdoptLayout();
        QCOMPARE(plain.rtf(), "{\\rtf1\\fs48\\ansi a}");
    }

    void fitting()
    {
        QCOMPARE(CUtil::GeneralFitImageSize({400, 200}, {100, 100}, false), QSize(100, 50));
        QCOMPARE(CUtil::GeneralFitImageSize({10, 10}, {100, 100}, false), QSize(10, 10));
        QCOMPARE(CUtil::GeneralFitImageSize({10, 10}, {100, 100}, true), QSize(100, 100));
        // A tenth of height 1 would vanish, so the height is held at 2.
        QCOMPARE(CUtil::GeneralFitImageSize({1000, 1}, {100, 100}, true), QSize(100, 2));
        QCOMPARE(CUtil::AdjustBounds({550, 10, 100, 100}, {600, 400}, 0), QRect(500, 10, 100, 100));
    }
};

int main(int argc, char **argv)
{
    // At 72 dots per inch a point is one pixel on any screen.
    qputenv("QT_FONT_DPI", "72");
    QApplication app(argc, argv);
    PageItemsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "pageitemstest.moc"
