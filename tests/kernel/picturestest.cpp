/*
 * Checks reading, writing, turning, scaling and printing of pictures, and what is read from and
 * kept of the notes in photographs. Most tests build a picture in memory, save it in a temporary
 * folder, pass it through the functions under test and compare sizes, colours or bytes. Some make
 * the file's bytes by hand, to get headers, byte orders and damage that saving would not produce.
 * WritePicture is tested over an existing file, since it carries notes of the old file into the
 * new one. The hook for enciphered files is shared by the process and has to be taken out again.
 */
#include "Kernel/pictures.h"

#include "Kernel/files.h"
#include "tests/support/cameranotes.h"
#include "tests/support/files.h"

#include <QColorSpace>
#include <QDateTime>
#include <QFile>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>
#include <QTransform>

#include <algorithm>

class PicturesTest : public QObject
{
    Q_OBJECT
private:
    // Up to 128 by 64 pixels no two colours are alike, as 2x and 4y stay below 256. A pixel in the
    // wrong place therefore shows in a comparison.
    static QImage picture(int width, int height)
    {
        QImage image(width, height, QImage::Format_RGB32);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x)
                image.setPixel(x, y, qRgb(x * 2, y * 4, (x ^ y) & 0xFF));
        }
        return image;
    }

    // Two colours side by side, which scaling may mix, but none of the others in the palette, nor
    // the one that is hidden in the transparent part.
    static constexpr QSize Size {42, 21};
    static QImage twoColours(QImage::Format format, QRgb left, QRgb right)
    {
        QImage image(Size, format);
        // Grayscale8 has 8 bits as well but no palette. In the others the unused entries are
        // green: if scaling mixed the indexes 0 and 255 instead of their colours, it would land on
        // about 127 and show green.
        if (image.depth() <= 8 && format != QImage::Format_Grayscale8) {
            QList<QRgb> palette(image.depth() == 1 ? 2 : 256, qRgb(0, 255, 0));
            palette.front() = left;
            palette.back() = right;
            image.setColorTable(palette);
        }
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                const bool isLeft = x < Size.width() / 2;
                if (image.colorCount() > 0)
                    image.setPixel(x, y, isLeft ? 0 : image.colorCount() - 1);
                else
                    image.setPixelColor(x, y, QColor::fromRgba(isLeft ? left : right));
            }
        }
        // Different values across and down, so that a quarter turn which forgets to swap them is
        // noticed.
        image.setDotsPerMeterX(4000);
        image.setDotsPerMeterY(2000);
        return image;
    }
    // Where the first colour is fully transparent its red, green and blue don't count, since
    // nobody sees them.
    static bool isNear(const QColor &first, const QColor &second, int most)
    {
        return std::abs(first.alpha() - second.alpha()) <= most
            && (first.alpha() == 0
                || (std::abs(first.red() - second.red()) <= most
                    && std::abs(first.green() - second.green()) <= most
                    && std::abs(first.blue() - second.blue()) <= most));
    }
    // Whether the colours lie left and right, with at most one column of both between them.
    static bool showsBoth(const QImage &image, QRgb left, QRgb right, int most)
    {
        bool isRight = true;
        // For a width of 13 the middle is 6: columns 0 to 4 must be left, 7 to 12 right, and 5 and
        // 6 may be mixed.
        const int middle = image.width() / 2;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                const QColor colour = image.pixelColor(x, y);
                if (x < middle - 1 || x > middle)
                    isRight &= isNear(colour, QColor::fromRgba(x < middle ? left : right), most);
                else
                    isRight &= colour.green() <= 60 + most || colour.alpha() == 0;
            }
        }
        return isRight;
    }

private slots:
    void everyKindOfPicture_data()
    {
        QTest::addColumn<QImage::Format>("format");
        QTest::addColumn<QString>("file");
        QTest::addColumn<QRgb>("left");
        QTest::addColumn<QRgb>("right");
        const auto row = [](auto name, QImage::Format format, auto file, QRgb left, QRgb right) {
            QTest::newRow(name) << format << file << left << right;
        };
        const QRgb red = qRgb(250, 0, 10);
        const QRgb blue = qRgb(10, 60, 240);
        const QRgb clear = qRgba(0, 255, 0, 0); // with a colour that must not show
        const QRgb half = qRgba(240, 40, 0, 128);
        // The two reds differ by less than the tolerance, so showsBoth can't tell them apart. The
        // exact comparison after turning there and back can.
        row("red and almost red", QImage::Format_Mono, "a.png", red, qRgb(251, 0, 10));
        row("two colours", QImage::Format_Mono, "a.bmp", red, blue);
        row("palette", QImage::Format_Indexed8, "a.png", red, blue);
        row("bitmap with a palette", QImage::Format_Indexed8, "a.bmp", red, blue);
        row("transparent logo", QImage::Format_Indexed8, "a.png", red, clear);
        row("half-transparent palette", QImage::Format_Indexed8, "a.png", blue, half);
        row("grey", QImage::Format_Grayscale8, "a.png", qRgb(9, 9, 9), qRgb(50, 50, 50));
        row("transparent", QImage::Format_ARGB32, "a.png", half, clear);
        row("48 bits", QImage::Format_RGBX64, "a.png", red, blue);
        row("bitmap", QImage::Format_RGB32, "a.bmp", red, blue);
        row("first line on top", QImage::Format_RGB32, "top.bmp", red, blue);
        row("photograph", QImage::Format_RGB32, "a.jpg", qRgb(80, 50, 60), qRgb(60, 50, 80));
        row("grey photograph", QImage::Format_Grayscale8, "a.jpg", qRgb(9, 9, 9), qRgb(50, 50, 50));
    }
    void everyKindOfPicture()
    {
        QFETCH(QImage::Format, format);
        QFETCH(QString, file);
        QFETCH(QRgb, left);
        QFETCH(QRgb, right);
        const QTemporaryDir folder;
        const QString path = folder.filePath(file);
        // JPEG changes colours a little even at quality 100, so it gets more room than the exact
        // formats, which need some only for scaling.
        const int most = file.endsWith(".jpg") ? 12 : 2;
        QVERIFY(twoColours(format, left, right).save(path, nullptr, 100));
        if (file == u"top.bmp") {
            QByteArray bytes = readFile(path);
            // Bytes 22 to 25 of a bitmap hold its height, low byte first, and a negative one means
            // that the top line is stored first. The lines themselves stay as they are, which
            // turns the picture upside down, but with colours side by side that makes no
            // difference.
            bytes.replace(22, 4, QByteArray::fromHex("ebffffff")); // a height of -21
            WriteWholeFile(path, bytes);
        }
        QCOMPARE(PictureSize(path), Size);
        QVERIFY(PictureDepth(path) > 0);
        const QSize small(21, 10);
        // The full size, about half, and one that does not divide the original evenly.
        for (const QSize size : {Size, small, QSize(13, 7)})
            QVERIFY(showsBoth(ReadPicture(path, size), left, right, most));
        QVERIFY(showsBoth(ReadPicture(path), left, right, most));

        const QImage stored = ReadStoredPicture(path);
        // A quarter turn leaves no corners to fill, so the green ground must not appear in the
        // checks below.
        QVERIFY(WritePicture(path, rotateimage(stored, 90, true, qRgb(0, 255, 0))));
        const QImage turned = ReadStoredPicture(path);
        QCOMPARE(turned.size(), Size.transposed());
        QCOMPARE(turned.depth(), stored.depth()); // a scan stays a small file
        // JPEG holds whole dots per inch or centimetre, so a value may come back rounded: 2000 per
        // metre is 50.8 per inch, and 51 would be read as 2008.
        QVERIFY(std::abs(turned.dotsPerMeterX() - 2000) < 30);
        QVERIFY(std::abs(turned.dotsPerMeterY() - 4000) < 30);
        // 90 and 270 degrees make a full circle, so the picture must be as it was. For JPEG only
        // roughly, because each writing encodes it anew.
        QVERIFY(WritePicture(path, rotateimage(turned, 270, true, qRgb(0, 255, 0))));
        QVERIFY(showsBoth(ReadPicture(path), left, right, most));
        if (most < 12)
            QCOMPARE(ReadStoredPicture(path), stored);

        QVERIFY(WritePicture(path, ScaledPicture(ReadStoredPicture(path), small)));
        QCOMPARE(PictureSize(path), small);
        QVERIFY(showsBoth(ReadPicture(path), left, right, most));
    }

    void drawingIsNoPicture()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("a.jpg");
        // A drawing under the name of a photograph. Qt can recognise a format by its content, and
        // an SVG may refer to other files, here a device, so it must be refused before it is
        // drawn.
        WriteWholeFile(path, "<svg width='9' height='9'><image href='/dev/ptmx'/></svg>");
        QVERIFY(PictureSize(path).isEmpty());
        QVERIFY(ReadPicture(path).isNull());
    }

    void hugeScan()
    {
        // 81 million pixels take about 10 MB at one bit each, but 324 MB at 32 bits.
        QImage scan(9000, 9000, QImage::Format_Mono); // its colours are looked up in parts
        scan.setColorTable({qRgb(255, 255, 255), qRgb(200, 0, 0)});
        scan.fill(0);
        for (int y = 0; y < scan.height(); ++y)
            std::fill_n(scan.scanLine(y), scan.bytesPerLine() / 2, '\xFF');
        scan.setDotsPerMeterX(1234);
        const QImage small = ScaledPicture(scan, {90, 101});
        QCOMPARE(small.size(), QSize(90, 101));
        QCOMPARE(small.dotsPerMeterX(), 1234);
        // Each column of the small picture stands for 100 of the scan: column 40 begins at 4000,
        // in the red, and column 50 at 5000, in the white. Every row is checked, so that a seam
        // between two parts would show.
        for (int y = 0; y < small.height(); ++y) {
            QCOMPARE(small.pixelColor(40, y), QColor(200, 0, 0));
            QCOMPARE(small.pixelColor(50, y), QColor(255, 255, 255));
        }
    }

    void cutOffPhotographHasNoDepth()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("cut.jpg");
        QVERIFY(picture(40, 20).save(path));
        // The file still begins like a JPEG but ends after 100 bytes; a depth of 0 is the answer
        // for a picture that can't be read.
        WriteWholeFile(path, readFile(path).first(100));
        QCOMPARE(PictureDepth(path), 0);
    }

    void photographTakenSidewaysStandsUpright()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("photo.jpg");
        QImage seen(60, 100, QImage::Format_RGB32);
        seen.fill(Qt::blue);
        QPainter(&seen).fillRect(0, 0, 60, 30, Qt::white); // the sky
        // The camera was held sideways: the upright 60 by 100 is stored as 100 by 60 with the sky
        // on the left. Orientation 6 asks for a quarter turn clockwise, which undoes this.
        QImage held = seen.transformed(QTransform().rotate(-90));
        held.setColorSpace(QColorSpace::DisplayP3);
        QVERIFY(held.save(path));
        WriteWholeFile(path, withCameraNotes(readFile(path), 6, held));

        QCOMPARE(PictureSize(path), seen.size());
        for (const QSize size : {seen.size(), QSize(30, 50)}) {
            const QImage picture = ReadPicture(path, size);
            QCOMPARE(picture.size(), size);
            QVERIFY(picture.colorSpace().isValid());
            // White at both upper corners and blue at the lower left is true only of the upright
            // picture. Turned the other way the sky would be below, and unturned it would fill the
            // left side.
            QVERIFY(qBlue(picture.pixel(3, 3)) > 200 && qRed(picture.pixel(3, 3)) > 200);
            QVERIFY(qRed(picture.pixel(3, size.height() - 3)) < 50);
            QVERIFY(qRed(picture.pixel(size.width() - 3, 3)) > 200);
        }
    }

    void cameraAndTimeTaken()
    {
        // Writes a number with its low byte first, as the mark II at the start of the notes
        // announces.
        const auto number = [](quint32 value, int bytes) {
            QByteArray text;
            for (; bytes > 0; --bytes, value >>= 8)
                text += char(value & 0xFF);
            return text;
        };
        // An entry has 12 bytes. A value of up to four bytes stands in the entry itself, a longer
        // one elsewhere, with its distance from the start of the notes in the entry.
        const auto entry = [&](int tag, int type, int count, int value) {
            return number(tag, 2) + number(type, 2) + number(count, 4) + number(value, 4);
        };
        // The lengths count the closing zero: 19 characters and one more.
        const QByteArray changed("2012:01:02 03:04:05", 20);
        const QByteArray taken("2005:08:01 10:30:00", 20);
        const QByteArray maker("Sun Inc.", 9);
        // The first directory starts at 8 and ends at 8 + 2 + 4 * 12 + 4 = 62, where the second
        // one begins. That ends at 62 + 2 + 12 + 4 = 80, so the dates lie at 80 and 100 and the
        // maker at 120, up to 129. The model has three bytes with its zero and fits into its
        // entry. Any added entry shifts all of these numbers.
        const QByteArray notes = "II*" + number(0, 1) + number(8, 4) + number(4, 2)
            + entry(0x010F, 2, 9, 120) + entry(0x0110, 2, 3, 'X' | '1' << 8)
            + entry(0x0132, 2, 20, 80) + entry(0x8769, 4, 1, 62) + number(0, 4) + number(1, 2)
            + entry(0x9003, 2, 20, 100) + number(0, 4) + changed + taken + maker;
        const QTemporaryDir folder;
        const auto read = [&folder](const QByteArray &bytes) {
            WriteWholeFile(folder.filePath("a"), bytes);
            return PictureTakenTime(folder.filePath("a")).toString("yyyy-MM-dd hh:mm");
        };
        QCOMPARE(read(notes), "2005-08-01 10:30");
        QCOMPARE(CameraName(folder.filePath("a")), "Sun Inc. X1");
        // Hex 89 is 137: 2 bytes for the length, 6 for "Exif" with two zeros and 129 for the
        // notes. Unlike the numbers in the notes, it has its high byte first.
        const QByteArray length("\0\x89", 2); // with itself and "Exif"
        QCOMPARE(read("\xFF\xD8\xFF\xE1" + length + QByteArray("Exif\0\0", 6) + notes),
                 "2005-08-01 10:30");
        // The first 100 bytes end just after the date of the change. The date taken would begin at
        // 100, so the other one has to serve.
        QCOMPARE(read(notes.left(100)), "2012-01-02 03:04"); // cut off
        QCOMPARE(read("\xFF\xD8\xFF\xDA"), "");
        // Reads the file left by the last call of read, which has no notes at all.
        QCOMPARE(CameraName(folder.filePath("a")), "");
    }

    void cameraPreview_data()
    {
        QTest::addColumn<int>("orientation");
        QTest::addColumn<QSize>("preview");
        QTest::addColumn<QSize>("expected");
        QTest::newRow("as it is") << 1 << QSize(120, 80) << QSize(120, 80);
        QTest::newRow("turned with the picture") << 6 << QSize(120, 80) << QSize(80, 120);
        // The picture is 3:2 and this preview 4:3, so it can't show the same without bars and is
        // refused. A null image has the size 0 by 0.
        QTest::newRow("black bars") << 1 << QSize(160, 120) << QSize(0, 0);
        // 60 by 40 is less than the 70 by 70 asked for below.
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
        // The dark corner is at the upper left, and after the quarter turn for orientation 6 at
        // the upper right. These two points tell the cases apart, so a preview turned differently
        // from the picture fails.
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
        // XOR with the same value undoes itself, so one function serves to encipher the file and,
        // as the hook, to decipher it. It leaves files under other paths alone.
        const auto cipher = [path](const QString &read, QByteArray &content) {
            if (read == path)
                std::for_each(content.begin(), content.end(), [](char &c) { c = char(c ^ 0x55); });
        };
        cipher(path, bytes);
        // Reading has moved the position to the end; without going back the new bytes would be
        // appended.
        QVERIFY(file.seek(0) && file.write(bytes) == bytes.size());
        file.close();

        // Shows that the file really is unreadable without the hook, else the rest would prove
        // nothing.
        QVERIFY(ReadPicture(path).isNull());
        setDecipherHook(cipher);
        const QSize size = PictureSize(path);
        const QImage read = ReadPicture(path);
        // Taken out before the comparisons, because a failing one leaves the function at once and
        // the hook would stay in place for the tests that follow.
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
        // The box around the turned picture: 4000 * cos 30 + 3000 * sin 30 = 4964 wide and 4000 *
        // sin 30 + 3000 * cos 30 = 4598 high.
        QTest::newRow("30 degrees") << QSize(4000, 3000) << 30.0 << true << QSize(4964, 4598);
        // Both sides are 160 * 0.7071 = 113.1, and the result is the even number below.
        QTest::newRow("45 degrees") << QSize(100, 60) << 45.0 << true << QSize(112, 112);
        QTest::newRow("same size") << QSize(100, 60) << 30.0 << false << QSize(100, 60);
        QTest::newRow("odd size") << QSize(101, 75) << 30.0 << false << QSize(100, 74);
        QTest::newRow("upside down") << QSize(101, 75) << 180.0 << false << QSize(101, 75);
        // Rounding a width of 1 down to an even number would leave nothing.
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
        // Compared with Qt's own lossless turn, pixel by pixel; a negative angle counts as well.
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
        // The date stands at hex 26, or 38: 8 for the header, 2 for the count, two entries of 12
        // and 4 for the link to the preview's directory. With its 20 bytes the notes end at 58,
        // hex 3a.
        const auto little = [&](const char *orientation, const char *preview) {
            return QByteArray::fromHex("49492a0008000000"
                                       "0200"
                                       "1201030001000000")
                + QByteArray::fromHex(orientation) + QByteArray::fromHex("320102001400000026000000")
                + QByteArray::fromHex(preview) + date + '\0';
        };
        // The orientation is a two-byte number in a field of four and stands in the first two, so
        // 6 is 00060000 here and 06000000 in the other order.
        const auto big = [&](const char *orientation, const char *preview) {
            return QByteArray::fromHex("4d4d002a00000008"
                                       "0002"
                                       "0112000300000001")
                + QByteArray::fromHex(orientation) + QByteArray::fromHex("013200020000001400000026")
                + QByteArray::fromHex(preview) + date + '\0';
        };
        // Expected are the same notes with orientation 1, as the written picture is already
        // upright, and without the link to the preview, which would show the old picture.
        QTest::newRow("little") << little("06000000", "3a000000") << little("01000000", "00000000");
        QTest::newRow("big") << big("00060000", "0000003a") << big("00010000", "00000000");
        // The directory is said to lie far beyond the end, so these notes are dropped and the
        // picture is written without them.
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
        // The length counts itself, "Exif" and two zeros, hence 8 more than the notes. Its high
        // byte is fixed at 0, so the sum must stay below 256.
        const auto segment = [](const QByteArray &notes) {
            return "\xFF\xE1" + QByteArray(1, 0) + char(notes.size() + 8) + "Exif"
                + QByteArray(2, 0) + notes;
        };
        // Behind the two bytes that open every JPEG.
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

    void photosKeepTheirCaptions()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("a.jpg");
        QVERIFY(picture(40, 20).save(path));
        const auto part = [](char kind, const QByteArray &notes) {
            return QByteArray("\xFF") + kind + QByteArray(1, 0) + char(notes.size() + 2) + notes;
        };
        // The orientation occurs as an attribute and as an element, and both must become 1. The 8
        // in the note and in the caption would be a valid orientation too but is none, so it has
        // to stay.
        const auto xmp = [&](const QByteArray &way) {
            return part('\xE1',
                        QByteArray("http://ns.adobe.com/xap/1.0/\0", 29) + "<x tiff:Orientation=\""
                            + way + "\" note=\"8\"><tiff:Orientation>" + way
                            + "</tiff:Orientation>Grandma, 8</x>");
        };
        // The FC is a single byte that is not valid UTF-8. It survives only if comments are copied
        // as bytes.
        const QByteArray notes = part('\xED', "Photoshop 3.0 Grandma")
            + part('\xFE', "By the sea: \xFC") + part('\xFE', "Second comment");
        const QByteArray profile = part('\xE2', QByteArray("ICC_PROFILE\0\1\1", 14) + "RGB");
        // A marker may have any number of extra FF bytes before it, so the reader has to skip
        // these two.
        WriteWholeFile(path, readFile(path).insert(2, "\xFF\xFF" + xmp("6") + notes + profile));
        // Written twice, so that notes which are added again at each writing would show up as a
        // second copy. Two quarter turns also bring back the size of 40 by 20.
        for (int turn = 0; turn < 2; ++turn)
            QVERIFY(WritePicture(path, rotateimage(ReadStoredPicture(path), 90, true, 0)));
        QCOMPARE(QImage(path).size(), QSize(40, 20));
        QVERIFY(readFile(path).contains(xmp("1") + notes + profile));
        QCOMPARE(readFile(path).count("comment"), 1);
        // It says nothing about pictures of another kind.
        QVERIFY(WritePicture(path, picture(20, 40).convertToFormat(QImage::Format_Grayscale8)));
        QVERIFY(readFile(path).contains(notes) && !readFile(path).contains(profile));
    }

    void printsInTheBox_data()
    {
        QTest::addColumn<QSize>("box");
        QTest::addColumn<QRect>("rect");
        // The 400 by 300 picture grows to fit the box and keeps its shape: by 1.5 to 600 by 450,
        // and in the next row by 6 to 2400 by 1800.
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
        // In a new one-bit image 1 is white and 0 black.
        page.fill(1);
        QPainter painter(&page);
        PrintImageToPrinter({5, 7}, source, &painter, box);
        painter.end();
        QImage expected(page.size(), QImage::Format_Mono);
        expected.fill(1);
        painter.begin(&expected);
        painter.fillRect(rect, Qt::black);
        painter.end();
        // The whole page is compared, so a white gap between two pieces or a line beyond the edge
        // fails.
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
        // For RGB32 the alpha is read as 255, so a 0 here also shows that the image has been given
        // a format with transparency.
        QCOMPARE(image.pixel(0, 0), 0x00FFFFFFu);
        QCOMPARE(image.pixel(1, 0), qRgb(9, 8, 7));
        QCOMPARE(image.pixel(2, 0), 0x00FFFFFFu);
    }
};
QTEST_GUILESS_MAIN(PicturesTest)
#include "picturestest.moc"
