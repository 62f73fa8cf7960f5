/*
 * Checks how CGeometry divides a frame into two pages and their contents, and what a shift does to
 * the result. bookFrame() computes the layout for each frame size and compares it with numbers
 * worked out beforehand. moved() computes once, keeps a copy, shifts the layout and checks which
 * values follow and which stay.
 */
#include "content/cgeometry.h"
#include "album/attributeitems.h"

#include <QTest>

class GeometryTest : public QObject
{
    Q_OBJECT

    const CBookInset m_book {_EYesNo::Yes, 0.025, 0.05, 0.03};
    // The expected contents take 0.05 of the page height off the top, 0.08 off the bottom and 0.03
    // of the page width off each side.
    const CPageInset m_page {_EYesNo::Yes, 0.05, 0.08, 0.03, 0.03, false};

private slots:
    void bookFrame_data()
    {
        QTest::addColumn<QSize>("frame");
        QTest::addColumn<int>("spine");
        QTest::addColumn<int>("bottom");
        QTest::addColumn<QRect>("left");
        QTest::addColumn<QRect>("right");
        QTest::addColumn<QRect>("leftContent");
        QTest::addColumn<QRect>("rightContent");
        // Book margins are rounded down and page margins up. For the page: 800 * 0.03 = 24, 600 *
        // 0.025 = 15 and 600 - 30 = 570. For its content: 377 * 0.03 = 11.31 gives 12, so x is 36,
        // and 555 * 0.05 = 27.75 gives 28, so y is 43.
        QTest::newRow("small") << QSize(800, 600) << 401 << 570 << QRect(24, 15, 377, 555)
                               << QRect(401, 15, 377, 555) << QRect(36, 43, 353, 482)
                               << QRect(413, 43, 353, 482);
        QTest::newRow("large") << QSize(2560, 1440) << 1281 << 1368 << QRect(76, 36, 1205, 1332)
                               << QRect(1281, 36, 1205, 1332) << QRect(113, 103, 1131, 1158)
                               << QRect(1318, 103, 1131, 1158);
        // The extra pixel of width changes nothing: the numbers are those of 800 by 600.
        QTest::newRow("odd width")
            << QSize(801, 600) << 401 << 570 << QRect(24, 15, 377, 555) << QRect(401, 15, 377, 555)
            << QRect(36, 43, 353, 482) << QRect(413, 43, 353, 482);
    }
    void bookFrame()
    {
        QFETCH(QSize, frame);
        CGeometry geometry;
        geometry.ComputeByBookFrame(frame.width(), frame.height(), m_book, m_page);
        QTEST(geometry.spineX, "spine");
        QTEST(geometry.pagesBottom, "bottom");
        QTEST(geometry.leftPage, "left");
        QTEST(geometry.rightPage, "right");
        QTEST(geometry.leftContent, "leftContent");
        QTEST(geometry.rightContent, "rightContent");
        // One computation counts as one change.
        QCOMPARE(geometry.changeCount, 1);
    }

    void moved()
    {
        CGeometry geometry;
        geometry.ComputeByBookFrame(800, 600, m_book, m_page);
        const CGeometry before = geometry;
        geometry.AdjustClientRelativeValues({10, 0});
        QCOMPARE(geometry.spineX, before.spineX + 10);
        QCOMPARE(geometry.bothContents, before.bothContents.translated(10, 0));
        QCOMPARE(geometry.bothContentsSpan, before.bothContentsSpan);
        QCOMPARE(geometry.leftContentOrigin, before.leftContentOrigin);
        // A shift moves positions within the window but does not count as a change of layout, so
        // the spans and the content origin stay too.
        QCOMPARE(geometry.changeCount, before.changeCount);
    }
};
QTEST_APPLESS_MAIN(GeometryTest)
#include "cgeometrytest.moc"
