#include "Kernel/pictures.h"

#include "Kernel/files.h"
#include "tests/support/cameranotes.h"
#include "tests/support/files.h"

#include <QDateTime>
#include <QFile>
#include <QImageWriter>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>
#include <QTransform>

#include <algorithm>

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
    void photographTakenSidewaysStandsUpright()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("photo.jpg");
        QImage seen(60, 100, QImage::Format_RGB32);
        seen.fill(Qt::blue);
        QPainter(&seen).fillRect(0, 0, 60, 30, Qt::white); // the sky
        QImageWriter writer(path);
        writer.setTransformation(QImageIOHandler::TransformationRotate90);
        QVERIFY(writer.write(seen.transformed(QTransform().rotate(-90))));

        QCOMPARE(PictureSize(path), seen.size());
        for (const QSize size : {seen.size(), QSize(30, 50)}) {
            const QImage picture = ReadPicture(path, size);
            QCOMPARE(picture.size(), size);
            QVERIFY(qBlue(picture.pixel(3, 3)) > 200 && qRed(picture.pixel(3, 3)) > 200);
            QVERIFY(qRed(picture.pixel(3, size.height() - 3)) < 50);
            QVERIFY(qRed(picture.pixel(size.width() - 3, 3)) > 200);
        }
    }

    void timeTaken()
    {
        const auto number = [](quint32 value, int bytes) {
            QByteArray text;
            for (; bytes > 0; --bytes, value >>= 8)
                text += char(value & 0xFF);
            return text;
        };
        const auto entry = [&](int tag, int type, int count, int value) {
            return number(tag, 2) + number(type, 2) + number(count, 4) + number(value, 4);
        };
        const QByteArray changed("2012:01:02 03:04:05", 20);
        const QByteArray taken("2005:08:01 10:30:00", 20);
        const QByteArray notes = "II*" + number(0, 1) + number(8, 4) + number(2, 2)
            + entry(0x0132, 2, 20, 56) + entry(0x8769, 4, 1, 38) + number(0, 4) + number(1, 2)
            + entry(0x9003, 2, 20, 76) + number(0, 4) + changed + taken;
        const QTemporaryDir folder;
        const auto read = [&folder](const QByteArray &bytes) {
            WriteWholeFile(folder.filePath("a"), bytes);
            return PictureTakenTime(folder.filePath("a")).toString("yyyy-MM-dd hh:mm");
        };
        QCOMPARE(read(notes), "2005-08-01 10:30");
        const QByteArray length("\0\x68", 2); // with itself and "Exif"
        QCOMPARE(read("\xFF\xD8\xFF\xE1" + length + QByteArray("Exif\0\0", 6) + notes),
                 "2005-08-01 10:30");
        QCOMPARE(read(notes.left(96 - 20)), "2012-01-02 03:04"); // cut off
        QCOMPARE(read("\xFF\xD8\xFF\xDA"), "");
    }

    void cameraPreview_data()
    {
        QTest::addColumn<int>("orientation");
        QTest::addColumn<QSize>("preview");
        QTest::addColumn<QSize>("expected");
        QTest::newRow("as it is") << 1 << QSize(120, 80) << QSize(120, 80);
        QTest::newRow("turned with the picture") << 6 << QSize(120, 80) << QSize(80, 120);
        QTest::newRow("black bars") << 1 << QSize(160, 120) << QSize(0, 0);
        QTest::newRow("too small") << 1 << QSize(60, 40) << QSize(0, 0);
    }
    void cameraPreview()
    {
        QFETCH(int, orientation);
        QFETCH(QSize, preview);
        const QTemporaryDir folder;
        const QString path = folder.filePath("a.jpg");
        const auto marked = [](QSize size) { // dark in one corner
            QImage picture(size, QImage::Format_RGB32);
            picture.fill(Qt::white);
            QPainter(&picture).fillRect(0, 0, size.width() / 2, size.height() / 2, Qt::black);
            return picture;
        };
        QVERIFY(marked({600, 400}).save(path));
        WriteWholeFile(path, withCameraNotes(readFile(path), orientation, marked(preview)));
        const QImage read = ReadPreview(path, PictureSize(path), {70, 70});
        QTEST(read.size(), "expected");
        if (read.isNull())
            return;
        const QImage whole = ReadPicture(path, read.size());
        for (const QPoint point : {QPoint(5, 5), QPoint(read.width() - 6, 5)})
            QVERIFY(std::abs(qRed(read.pixel(point)) - qRed(whole.pixel(point))) < 20);
    }

    void encipheredPictureShows()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("photo.png");
        QVERIFY(picture(20, 10).save(path));
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadWrite));
        QByteArray bytes = file.readAll();
        const auto cipher = [path](const QString &read, QByteArray &content) {
            if (read == path)
                std::for_each(content.begin(), content.end(), [](char &c) { c = char(c ^ 0x55); });
        };
        cipher(path, bytes);
        QVERIFY(file.seek(0) && file.write(bytes) == bytes.size());
        file.close();

        QVERIFY(ReadPicture(path).isNull());
        setDecipherHook(cipher);
        const QSize size = PictureSize(path);
        const QImage read = ReadPicture(path);
        setDecipherHook({});
        QCOMPARE(size, QSize(20, 10));
        QCOMPARE(read, picture(20, 10));
    }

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

    // An Exif part with an orientation, a date and a preview, in both byte orders.
    void photosKeepTheirDate_data()
    {
        QTest::addColumn<QByteArray>("notes");
        QTest::addColumn<QByteArray>("expected");
        const QByteArray date = "2004:07:01 12:00:00";
        const auto little = [&](const char *orientation, const char *preview) {
            return QByteArray::fromHex("49492a0008000000"
                                       "0200"
                                       "1201030001000000")
                + QByteArray::fromHex(orientation) + QByteArray::fromHex("320102001400000026000000")
                + QByteArray::fromHex(preview) + date + '\0';
        };
        const auto big = [&](const char *orientation, const char *preview) {
            return QByteArray::fromHex("4d4d002a00000008"
                                       "0002"
                                       "0112000300000001")
                + QByteArray::fromHex(orientation) + QByteArray::fromHex("013200020000001400000026")
                + QByteArray::fromHex(preview) + date + '\0';
        };
        QTest::newRow("little") << little("06000000", "3a000000") << little("01000000", "00000000");
        QTest::newRow("big") << big("00060000", "0000003a") << big("00010000", "00000000");
        QTest::newRow("damaged") << QByteArray::fromHex("49492a00ffffff7f0200") << QByteArray();
    }
    void photosKeepTheirDate()
    {
        QFETCH(QByteArray, notes);
        QFETCH(QByteArray, expected);
        QTemporaryDir folder;
        const QString path = folder.filePath("a.jpg");
        QVERIFY(picture(40, 20).save(path));
        QFile file(path);
        QVERIFY(file.open(QFile::ReadWrite));
        QByteArray bytes = file.readAll();
        const auto segment = [](const QByteArray &notes) {
            return "\xFF\xE1" + QByteArray(1, 0) + char(notes.size() + 8) + "Exif"
                + QByteArray(2, 0) + notes;
        };
        bytes.insert(2, segment(notes));
        file.seek(0);
        file.write(bytes);
        file.close();

        QVERIFY(WritePicture(path, picture(20, 40)));
        QCOMPARE(QImage(path).size(), QSize(20, 40));
        QVERIFY(file.open(QFile::ReadOnly));
        const QByteArray written = file.readAll();
        QCOMPARE(written.contains("Exif"), !expected.isEmpty());
        QVERIFY(expected.isEmpty() || written.contains(segment(expected)));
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
