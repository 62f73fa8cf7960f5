#include "Kernel/pictures.h"

#include <QPainter>
#include <QTest>
#include <QTransform>

class PicturesTest : public QObject
{
    Q_OBJECT
private:
    static QImage picture(int width, int height)
    {
        QImage image(width, height, QImage::Format_RGB32);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x)
                image.setPixel(x, y, qRgb(x * 2, y * 4, (x ^ y) & 0xFF));
        }
        return image;
    }

private slots:
    void turnedSize_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<double>("degrees");
        QTest::addColumn<bool>("enlarge");
        QTest::addColumn<QSize>("expected");
        QTest::newRow("30 degrees") << QSize(4000, 3000) << 30.0 << true << QSize(4964, 4598);
        QTest::newRow("45 degrees") << QSize(100, 60) << 45.0 << true << QSize(112, 112);
        QTest::newRow("same size") << QSize(100, 60) << 30.0 << false << QSize(100, 60);
        QTest::newRow("odd size") << QSize(101, 75) << 0.0 << false << QSize(100, 74);
        QTest::newRow("never empty") << QSize(1, 50) << 0.0 << true << QSize(1, 50);
    }
    void turnedSize()
    {
        QFETCH(QSize, size);
        QFETCH(double, degrees);
        QFETCH(bool, enlarge);
        QImage source(size, QImage::Format_RGB32);
        source.fill(Qt::red);
        QTEST(rotateimage(source, degrees, enlarge, qRgb(0, 0, 0)).size(), "expected");
    }

    void quarterTurnsKeepEveryPixel()
    {
        const QImage source = picture(100, 60);
        for (const int degrees : {90, 180, 270, -90})
            QCOMPARE(rotateimage(source, degrees, true, qRgb(1, 2, 3)),
                     source.transformed(QTransform().rotate(degrees)));
    }

    void cornersShowTheGround()
    {
        const QImage turned = rotateimage(picture(100, 60), 30, true, qRgb(1, 2, 3));
        QCOMPARE(turned.pixel(0, 0), qRgb(1, 2, 3));
    }

    void printsInTheBox_data()
    {
        QTest::addColumn<QSize>("box");
        QTest::addColumn<QRect>("rect");
        QTest::newRow("one piece") << QSize(600, 600) << QRect(5, 7, 600, 450);
        QTest::newRow("several pieces") << QSize(2400, 2400) << QRect(5, 7, 2400, 1800);
    }
    void printsInTheBox()
    {
        QFETCH(QSize, box);
        QFETCH(QRect, rect);
        QImage source(400, 300, QImage::Format_RGB32);
        source.fill(Qt::black);
        QImage page(2600, 2600, QImage::Format_Mono);
        page.fill(1);
        QPainter painter(&page);
        PrintImageToPrinter({5, 7}, source, &painter, box);
        painter.end();
        QImage expected(page.size(), QImage::Format_Mono);
        expected.fill(1);
        painter.begin(&expected);
        painter.fillRect(rect, Qt::black);
        painter.end();
        QCOMPARE(page, expected);
    }

    void whiteBecomesTransparent()
    {
        QImage drawing(3, 1, QImage::Format_RGB32);
        drawing.fill(Qt::white);
        drawing.setPixel(1, 0, qRgb(0, 0, 0));
        QImage image(3, 1, QImage::Format_RGB32);
        image.fill(qRgb(9, 8, 7));
        ProcessTransparentImage(drawing, image);
        QCOMPARE(image.pixel(0, 0), 0x00FFFFFFu);
        QCOMPARE(image.pixel(1, 0), qRgb(9, 8, 7));
        QCOMPARE(image.pixel(2, 0), 0x00FFFFFFu);
    }
};
QTEST_GUILESS_MAIN(PicturesTest)
#include "picturestest.moc"
