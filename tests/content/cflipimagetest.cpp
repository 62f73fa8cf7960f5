/*
 * Checks the drawing operations of CFlipImage pixel by pixel. Each row of drawing_data() pairs a
 * function that draws with five strings that picture the result. drawing() makes a new raster with
 * a red brush, runs the function on it and compares the text from rows() with the expected
 * strings. Scaling has a test of its own, as it needs other sizes.
 */
#include "content/cflipimage.h"

#include <QTest>

#include <functional>

using Drawing = std::function<void(CFlipImage &)>;
// Lets a QVariant carry the function, which addColumn and QFETCH need. The macro has to stand
// outside any namespace, so the alias does too.
Q_DECLARE_METATYPE(Drawing)

namespace
{

// A 5 by 5 raster as text: a letter for each colour that the tests use.
QStringList rows(const CFlipImage &raster)
{
    // Any other colour becomes '?', which no expected picture contains, so a wrong shade fails the
    // comparison as well as a wrong place.
    QStringList result;
    for (int y = 0; y < raster.height(); ++y) {
        QString row;
        for (int x = 0; x < raster.width(); ++x) {
            // The cast reads four bytes for each pixel and holds as long as the raster keeps a
            // 32-bit format.
            switch (reinterpret_cast<const QRgb *>(raster.GetImage()->constScanLine(y))[x]) {
            case 0xFFFFFFFF:
                row += '.';
                break;
            case 0xFFFF0000:
                row += 'r';
                break;
            case 0xFF0000FF:
                row += 'b';
                break;
            default:
                row += '?';
            }
        }
        result += row;
    }
    return result;
}

QImage checks() // red and blue in turn
{
    QImage picture(2, 2, QImage::Format_RGB32);
    // Blue goes everywhere first, then red on the diagonal, which gives "rb" over "br". The two
    // rows differ, so a case can tell which one was copied.
    picture.fill(0xFF0000FF);
    picture.setPixel(0, 0, 0xFFFF0000);
    picture.setPixel(1, 1, 0xFFFF0000);
    return picture;
}

} // namespace

class FlipImageTest : public QObject
{
    Q_OBJECT
private slots:
    void drawing_data()
    {
        QTest::addColumn<Drawing>("draw");
        QTest::addColumn<QStringList>("expected");
        const auto row = [](const char *rule, const Drawing &draw, const QStringList &expected) {
            QTest::newRow(rule) << draw << expected;
        };
        // The returned function runs later, in drawing(), so it must capture the four numbers by
        // value.
        const auto line = [](int x, int y, int toX, int toY) {
            return [=](CFlipImage &raster) {
                raster.MoveTo(x, y);
                raster.LineTo(toX, toY);
            };
        };
        // The line starts at row 3 and goes up to row 1. Rows 1 and 2 are painted and row 3 is
        // not, although drawing began there.
        row("vertical line without its lower end", line(2, 3, 2, 1),
            {".....", "..r..", "..r..", ".....", "....."});
        row("horizontal line without its right end", line(1, 0, 9, 0),
            {".rrrr", ".....", ".....", ".....", "....."});
        row("sloped line with both ends", line(0, 0, 4, 2),
            {"rrr..", "..rrr", "....r", ".....", "....."});
        // The left edge moves from -3 to 0 and the width stays 2, so columns 0 and 1 are painted.
        // Plain clipping would leave nothing, as -3 + 2 is still negative. The height of 9 is cut
        // to rows 3 and 4.
        row("rectangle off the left edge keeps its width",
            [](CFlipImage &raster) { raster.FillRect(-3, 3, 2, 9); },
            {".....", ".....", ".....", "rr...", "rr..."});
        // Raster pixel (1, 1) takes tile pixel (1, 1), red, and (2, 1) takes tile pixel (0, 1),
        // blue.
        row("tiles start in the corner of the raster",
            [](CFlipImage &raster) {
                raster.SetBrush(checks());
                raster.FillRect(1, 1, 3, 2);
            },
            {".....", ".rbr.", ".brb.", ".....", "....."});
        row("colour after tiles",
            [](CFlipImage &raster) {
                raster.SetBrush(checks());
                raster.SetBrush(QImage());
                raster.FillRect(QRect(0, 0, 1, 1));
            },
            {"r....", ".....", ".....", ".....", "....."});
        row("pasted part, cut at the edge",
            [](CFlipImage &raster) { raster.Paste(checks(), 4, 0, 0, 1); },
            {".....", ".....", ".....", ".....", "....."});
        // Of the four pixels just the top left one, red, falls inside the raster.
        row("pasted picture, cut at the edge",
            [](CFlipImage &raster) { raster.Paste(checks(), 4, 4); },
            {".....", ".....", ".....", ".....", "....r"});
        // The last four numbers choose the source: from (0, 1), 2 wide and 1 high, which is blue
        // then red.
        row("one row of a picture",
            [](CFlipImage &raster) { raster.Paste(checks(), 1, 1, 0, 1, 2, 1); },
            {".....", ".br..", ".....", ".....", "....."});
        // The key has alpha 0 and the blue pixels have alpha 0xFF, yet they count as equal and are
        // left out. The two red ones land on (3, 0) and (4, 1).
        row("see-through colour, whatever the alpha",
            [](CFlipImage &raster) { raster.PasteTransparent(checks(), 3, 0, 0x000000FF); },
            {"...r.", "....r", ".....", ".....", "....."});
        row("beyond the edge", [](CFlipImage &raster) { raster.Paste(checks(), 6, 0); },
            {".....", ".....", ".....", ".....", "....."});
    }
    void drawing()
    {
        QFETCH(Drawing, draw);
        // Nothing clears the raster here, so the dots in the expected text also require a new
        // raster to start out white.
        CFlipImage raster(3, 5); // at least 5 pixels wide
        raster.SetBrush(0xFFFF0000);
        draw(raster);
        QTEST(rows(raster), "expected");
    }

    void scaledResizeKeepsThePicture()
    {
        CFlipImage raster(10, 10);
        raster.SetBrush(0xFFFF0000);
        raster.FillRect(0, 0, 10, 10);
        raster.Resize(40, 20, true);
        QCOMPARE(raster.GetImage()->format(), QImage::Format_RGB32);
        // The last pixel lies outside the old 10 by 10 area, so it is red if the picture was
        // stretched and not if the raster merely grew.
        QCOMPARE(raster.GetImage()->pixel(39, 19), 0xFFFF0000);
    }
};
QTEST_APPLESS_MAIN(FlipImageTest)
#include "cflipimagetest.moc"
