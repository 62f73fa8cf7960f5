/*
 * Checks the geometry of a turning leaf and the warping of its picture, without any window. Nearly
 * everything is measured on one book whose spine is at x 500 and whose pages, 400 wide and 500
 * high, end at row 600. Positions run from 0, flat on the left, over 400, upright at the spine, to
 * 800, flat on the right. leafShape() turns a position into the leaf's upper edge, and
 * warpPicture() draws a page along that edge; two rasters drawn in different ways are then
 * compared.
 */
#include "flip/pagecurl.h"
#include "flip/columnfilter.h"

#include <QImage>
#include <QPainter>
#include <QTest>

class PageCurlTest : public QObject
{
    Q_OBJECT
private slots:
    // The outer corner moves one pixel sideways with each step, from x 100 to 900, and is 60 rows
    // higher over the spine than at either end.
    void cornerRisesOverTheSpine()
    {
        QCOMPARE(FlipTipPosition(Book, 0), QPoint(100, 600));
        QCOMPARE(FlipTipPosition(Book, 200), QPoint(300, 555));
        QCOMPARE(FlipTipPosition(Book, 400), QPoint(500, 540));
        QCOMPARE(FlipTipPosition(Book, 600), QPoint(700, 555));
        QCOMPARE(FlipTipPosition(Book, 800), QPoint(900, 600));
    }

    // The curve is flat at both ends and in the middle, and the same on both sides: 600 must give
    // the value of 200, because 800 - 600 = 200. The tolerance allows for the four decimals of the
    // table.
    void leafBulgesMostBesideTheMiddle_data()
    {
        QTest::addColumn<int>("position");
        QTest::addColumn<float>("expected");
        QTest::newRow("start") << 0 << 0.F;
        QTest::newRow("tenth") << 80 << 0.1015F;
        QTest::newRow("quarter") << 200 << 0.1811F;
        QTest::newRow("peak") << 344 << 0.3828F;
        QTest::newRow("middle") << 400 << 0.F;
        QTest::newRow("mirrored") << 600 << 0.1811F;
        QTest::newRow("end") << 800 << 0.F;
    }
    void leafBulgesMostBesideTheMiddle()
    {
        QFETCH(int, position);
        QFETCH(float, expected);
        QVERIFY(std::abs(FlipCurvHeight(Book, position) - expected) < 0.0001F);
    }

    // The edge starts at the spine in row 100, which is 600 - 500, and ends at the corner in row
    // 55, which is 555 - 500. The middle point is not on the edge but bends it, as in a quadratic
    // Bézier curve: column 50 is still in row 70. Columns count from the left end of the leaf, so
    // on the left side the last one is beside the spine.
    void topEdge()
    {
        const LeafShape right = leafShape(Book, 600);
        QCOMPARE(right.topEdge[0], QPoint(500, 100));
        QCOMPARE(right.topEdge[1], QPoint(528, 56));
        QCOMPARE(right.topEdge[2], QPoint(699, 55));
        QCOMPARE(rowsAt(right, {0, 50, 100, 150, 199}), QList<int>({100, 70, 60, 56, 55}));
        QCOMPARE(right.left, 500);
        QCOMPARE(right.right(), 700);

        const LeafShape left = leafShape(Book, 200);
        QCOMPARE(left.topEdge[0], QPoint(301, 55));
        QCOMPARE(left.topEdge[1], QPoint(472, 56));
        QCOMPARE(left.topEdge[2], QPoint(500, 100));
        QCOMPARE(rowsAt(left, {0, 100, 199}), QList<int>({55, 60, 98}));
    }

    // The first and last columns must meet the ends of the page exactly, so the step is 399 / 199,
    // about 2.005, and not 2.
    void columnsAreSpreadEvenly()
    {
        const std::vector<float> map = columnMap(400, 200);
        QCOMPARE(map[0], 0.F);
        QCOMPARE(map[199], 399.F);
        for (size_t i = 1; i < map.size(); ++i)
            QVERIFY(std::abs(map[i] - map[i - 1] - 399 / 199.F) < 0.001F);
    }

    void pictureFollowsTheLeaf()
    {
        QImage frame(1000, 700, QImage::Format_RGB32);
        frame.fill(Qt::white);
        QImage page(400, 500, QImage::Format_RGB32);
        page.fill(Qt::black);
        QPainter painter(&page);
        painter.fillRect(195, 245, 12, 10, Qt::green);
        for (int x = 0; x < 400; x += 2)
            painter.fillRect(x, 300, 1, 200, Qt::white);
        painter.end();
        warpPicture(frame, {page, {}}, leafShape(Book, 600), nullptr);
        // Column 100 of the leaf takes its colour from page column 100 * 2.005 = 200, and row 310
        // lies 250 below the edge at 60. That is the middle of the green patch.
        QCOMPARE(frame.pixel(600, 310), 0xFF00FF00);
        // Two page columns, one white and one black, share a pixel here, so the mean is near 128.
        // Taking just the nearest column would give pure black or white.
        for (int x = 530; x < 670; ++x) // of thin lines none is lost
            QVERIFY(std::abs(qGray(frame.pixel(x, 420)) - 128) < 8);
    }

    void labelsTurnWithThePage()
    {
        QImage page = numberedPicture();
        QImage rows(page.width(), 20, QImage::Format_RGB32);
        rows.fill(Qt::red);
        std::array<QImage, 2> frames;
        frames.fill(QImage(1000, 700, QImage::Format_RGB32));
        for (QImage &frame : frames)
            frame.fill(Qt::white);
        const LeafShape leaf = leafShape(Book, 600);
        warpPicture(frames[0], {page, {{470, rows}}}, leaf, nullptr);
        // Must wait until the first frame is drawn, or both would have the strip in the page
        // itself. The temporary painter ends with this statement, before the page is used again.
        QPainter(&page).drawImage(0, 470, rows);
        warpPicture(frames[1], {page, {}}, leaf, nullptr);
        QCOMPARE(frames[0], frames[1]);
    }

    void vectorsGiveTheSamePixels()
    {
        if (!ColumnFilter::hasVectors())
            QSKIP("this processor has none");
        const QImage page = numberedPicture();
        const auto line = [&](int y) { return reinterpret_cast<const QRgb *>(page.scanLine(y)); };
        for (const int position : {1, 30, 333, 444, 700, 799, 800}) {
            const std::vector<float> top = leafShape(Book, position).top;
            QList<std::vector<QRgb>> results;
            for (const bool useVectors : {true, false}) {
                const ColumnFilter filter(page.width(), top, useVectors);
                // The filter works on a padded number of columns, which the buffers must hold; the
                // padding is cut off before the comparison.
                std::vector<QRgb> above(filter.paddedCount());
                std::vector<QRgb> row(filter.paddedCount());
                filter.shrink(line(250), above.data());
                filter.shrink(line(251), row.data());
                filter.mix(above.data(), row.data(), row.data());
                row.resize(top.size());
                // Gives the pixels one alpha value, so that just the colours are compared.
                for (QRgb &pixel : row)
                    pixel |= 0xFF000000;
                results += row;
            }
            QCOMPARE(results[0], results[1]);
        }
    }

    // Leaving out what the next leaf hides must not be seen, wherever the two are.
    void hiddenPartsLeaveNoGap()
    {
        const QImage page = numberedPicture();
        QImage other = page;
        other.invertPixels();
        for (int lower = 0; lower <= 800; lower += 37) {
            // The upper leaf is always on the same side and no farther from the middle than the
            // lower one. For lower 370 it takes 370 and 393, for lower 407 just 401.
            for (int upper = lower > 400 ? 401 : lower; upper <= (lower > 400 ? lower : 400);
                 upper += 23) {
                QImage whole(1000, 700, QImage::Format_RGB32);
                whole.fill(Qt::white);
                QImage frame = whole;
                const LeafShape below = leafShape(Book, lower);
                const LeafShape above = leafShape(Book, upper);
                warpPicture(whole, {page, {}}, below, nullptr);
                warpPicture(whole, {other, {}}, above, nullptr);
                warpPicture(frame, {page, {}}, below, &above);
                warpPicture(frame, {other, {}}, above, nullptr);
                QVERIFY2(frame == whole, qPrintable(QString("%1 under %2").arg(lower).arg(upper)));
            }
        }
    }

    // A small window, or a band too low for the corner.
    void leafOutsideTheRasterIsCut()
    {
        QImage frame(300, 200, QImage::Format_RGB32);
        const CurlBook book = {150, 190, 180, 200};
        const QImage page = numberedPicture();
        for (int position = 0; position <= book.range(); ++position) {
            const LeafShape leaf = leafShape(book, position);
            warpPicture(frame, {page, {}}, leaf, nullptr);
            drawCurve(frame, leaf.left, leaf.top, 0, 0xFF000000);
            drawCurve(frame, leaf.left, leaf.top, book.pageHeight, 0xFF000000);
        }
    }

private:
    static constexpr CurlBook Book = {500, 600, 400, 500};

    static QList<int> rowsAt(const LeafShape &leaf, const QList<int> &columns)
    {
        QList<int> rows;
        for (int column : columns)
            rows.append(int(leaf.top.at(size_t(column))));
        return rows;
    }

    static QImage numberedPicture() // every pixel has its own colour
    {
        QImage picture(400, 500, QImage::Format_RGB32);
        // The largest number is 499 * 400 + 399 = 199999, which fits below the alpha byte, so no
        // two pixels are equal.
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x)
                picture.setPixel(x, y, 0xFF000000U | QRgb(y * 400 + x));
        }
        return picture;
    }
};
QTEST_APPLESS_MAIN(PageCurlTest)
#include "pagecurltest.moc"
