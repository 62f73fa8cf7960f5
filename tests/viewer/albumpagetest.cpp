/*
 * Checks how album files become pages: which factory takes a file, where the items of a layout
 * land, what a page draws, and how watermarks and crop masks change pixels. Layout tests go
 * through parse, which wraps a fragment in head and body and hands it to the layout manager
 * without touching the disk. Drawing tests write files into one temporary folder, which lives as
 * long as the test object, and read them back through the viewer's own functions. The page kinds
 * have to be registered before the tests ask for them, which main does.
 */
#include "viewer/pages/albumpage.h"
#include "content/ipluginpagefactory.h"
#include "flp/cannoitem.h"
#include "flp/cimageitem.h"
#include "Kernel/capplication.h"
#include "tests/support/files.h"
#include "tests/support/metafile.h"
#include "viewer/album/content.h"
#include "viewer/pages/cropmask.h"
#include "viewer/pages/flplayout.h"
#include "viewer/pages/pageablecontentfactory.h"

#include <QPainter>
#include <QTemporaryDir>
#include <QtEndian>
#include <QTest>

#include <variant>

// What the viewer makes of the files that an album's pages come from.
class AlbumPageTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    // The manager gets 300 x 200 while the default head says 600 x 400, so a result tells which of
    // the two was used. The closing body tag follows the fragment directly, so a fragment may stop
    // in the middle of an element.
    static TLayoutPage parse(const QString &body, const QString &head = "{width:600;height:400}")
    {
        return TFLPLayoutManager({300, 200})
            .Parse("<HEAD>\r\n" + head + "\r\n</HEAD>\r\n<BODY>\r\n" + body + "</BODY>");
    }

    // The white ground stays where the page paints nothing, so a red centre comes from the picture
    // itself.
    QColor centreOf(const QString &file) const
    {
        AlbumPage read = ReadAlbumPage(m_folder.filePath(file), {100, 100}, nullptr);
        read.page.loadItems({100, 100});
        QImage image(100, 100, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        read.page.Draw(painter);
        return image.pixelColor(50, 50);
    }

private slots:
    void kindsOfPages_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("kind");
        const auto row = [](auto rule, auto type, auto file, auto kind) {
            QTest::newRow(rule) << type << file << kind;
        };
        row("the type decides", "application/x-flp", "x.html", "application/x-flp");
        row("without one the extension", "", "x.JPG", "application/x-flp");
        row("pictures of other types", "image/png", "x.png", "application/x-flp");
        row("pictures that web pages show", "text/html", "x.gif", "application/x-flp");
        row("no extension", "", "x", "application/x-flp");
        row("generated pages", "application/x-tmb", "", "application/x-tmb");
        row("unknown type", "application/x-other", "x.zip", "");
    }
    void kindsOfPages()
    {
        QFETCH(QString, type);
        QFETCH(QString, file);
        QFETCH(QString, kind);
        IPluginPageFactory *const found =
            TPageableContentFactory::KindOfPage(TContent({}, "/album/", file, type));
        // An empty kind means that no factory takes the file, and the pointer has to be null.
        QCOMPARE(found != nullptr, !kind.isEmpty());
        QVERIFY(!found || found->GetSupportedMime().startsWith(kind));
    }

    void placesOfItems_data()
    {
        QTest::addColumn<QString>("style");
        QTest::addColumn<QRect>("rect");
        const auto row = [](auto rule, auto style, QRect rect) {
            QTest::newRow(rule) << style << rect;
        };
        row("as written", "left:10;top:20;width:30;height:40", {10, 20, 30, 40});
        // 10% of 600 is 60, 50% of 400 is 200, 33.3% of 600 is 199.8 and rounds to 200, 25% of 400
        // is 100.
        row("percentages", "left:10%;top:50%;width:33.3%;height:25%", {60, 200, 200, 100});
        row("negative: mirrored", "left:-20;top:20;width:30;height:40", {20, 20, 30, 40});
        // Without left and top the item goes to the far edges: 600 - 30 = 570 and 400 - 40 = 360.
        row("missing: at the edge", "width:30;height:40", {570, 360, 30, 40});
        // The width is cut to 600, and the left of 10 gives way to 0 so that the item fits.
        row("too large: cut", "left:10;top:0;width:900;height:40", {0, 0, 600, 40});
        row("no size: a third", "left:10;top:20;width:0;height:0", {10, 20, 200, 133});
        row("all zero: the page", "left:0;top:0;width:0;height:0", {0, 0, 600, 400});
        // 9999999999 exceeds 32 bits, and left plus width would overflow an int. The item still
        // lands inside the page: a width of 600 forces left to 0, a height of 40 puts top at 400 -
        // 40 = 360.
        row("far too large", "left:2147483647;top:9999999999;width:2147483647;height:40",
            {0, 360, 600, 40});
    }
    void placesOfItems()
    {
        QFETCH(QString, style);
        // The tag runs over several lines, one of them empty, so it has to be read up to its
        // bracket and not line by line.
        const TLayoutPage page = parse("<IMG STYLE=\"" + style + "\"\r\n\r\nSRC=\"a.jpg\">\r\n");
        QCOMPARE(page.size, QSize(600, 400));
        QCOMPARE(page.items.size(), 1U);
        QTEST(std::get<TImageItem>(page.items[0]).rect, "rect");
    }

    void picturesAndTexts()
    {
        const TLayoutPage page = parse(
            "<A HREF=\"b.flp\"><IMG STYLE=\"left:0;top:0;width:9;height:9;transparent-color:#ff\" "
            "3D-WIDTH=\"x\" CROP-FILE=\"m.emf\" SRC=\"a b.jpg\" FRAME=\"frmstyle:Flat;frmwidth:x;"
            "frmradius:7;frmcolor:#FDFBF5\" SHADOW-WIDTH=\"5\">\r\n</A>\r\n<IMG "
            "STYLE=\"left:0\">\r\n"
            "<DIV STYLE=\"left:1;top:2;width:90;height:0;background-color:#102030;translucent\">"
            "\r\n<RTF>\r\n {\\rtf1\\fs18\\fs15\\fs21.5\\fswiss One\\par "
            "Two}\r\n</RTF>\r\n</DIV>\r\n"
            "<DIV STYLE=\"left:1\" RTFSRC=\"t.rtf\">",
            "{background-image: url<p.bmp>}");
        QCOMPARE(page.size, QSize(300, 200)); // as given
        QCOMPARE(page.backgroundImage, "p.bmp");
        QCOMPARE(page.items.size(), 3U); // one picture without a file

        const auto &picture = std::get<TImageItem>(page.items[0]);
        QCOMPARE(picture.source, "a b.jpg");
        QCOMPARE(picture.link, "b.flp");
        QCOMPARE(picture.cropFile, "m.emf");
        // The short #ff is read as the number 0x0000FF, which is blue.
        QCOMPARE(picture.transparentColor, QColor(0, 0, 255));
        QCOMPARE(picture.edgeWidth, 0);
        QCOMPARE(picture.shadowWidth, 5);
        QCOMPARE(picture.frame.style, int(CFrameImage::Flat));
        QCOMPARE(picture.frame.radius, 7);
        QCOMPARE(picture.frame.frmcolor, "#fdfbf5");

        const auto &text = std::get<TAnnoItem>(page.items[1]);
        QCOMPARE(text.backColor, "102030");
        QVERIFY(text.translucent && !text.transparent);
        // Font sizes grow by a third, 18 to 24 and 15 to 20, and 21.5 ends as 30. \fswiss begins
        // with the same letters but stays as it is. The blank before the brace is dropped, the
        // carriage return behind it is kept.
        QCOMPARE(text.rtf, "{\\rtf1\\fs24\\fs20\\fs30\\fswiss One\\par Two}\r");
        // The style gives a height of 0, so the height comes from the text as it wraps within the
        // width of 90.
        QVERIFY(text.rect.height() > 20 && text.rect.height() < 60); // two lines
        QCOMPARE(std::get<TAnnoItem>(page.items[2]).rtfFile, "t.rtf");
    }

    void damagedFiles()
    {
        QVERIFY(parse("<!-- version 1.2 -->\r\n").isNewer);
        QVERIFY(!parse("<!-- version 1.1 -->\r\n").isNewer);
        QCOMPARE(parse("<DIV STYLE=\"left:0\">\r\n<RTF>{\\rtf1 a").items.size(), 1U);
        const QString picture =
            "<IMG STYLE=\"left:0;top:0;width:600;height:400\" SRC=\"a.jpg\">\r\n";
        QVERIFY(parse(picture.repeated(10'000)).items.size() < 100); // each takes memory
    }

    // Sounds, missing and foreign files have a sign; a picture is shown as it is.
    void signsAndPictures()
    {
        makePicture(m_folder.filePath("red.png"), {50, 50}, Qt::red);
        writeFile(m_folder.filePath("a.html"), "<html>");
        writeFile(m_folder.filePath("a.mp3"), "");
        // The layout says RED.png and the file is red.png: the picture has to be found in spite of
        // the capitals.
        writeFile(m_folder.filePath("a.flp"),
                  "<IMG STYLE=\"left:0;top:0;width:100;height:100\" SRC=\"RED.png\">\r\n");
        QCOMPARE(centreOf("red.png"), QColor(Qt::red));
        QCOMPARE(centreOf("a.flp"), QColor(Qt::red));
        for (const char *file : {"a.html", "a.mp3", "none.flp", "none.jpg"}) {
            const AlbumPage read = ReadAlbumPage(m_folder.filePath(file), {100, 100}, nullptr);
            QVERIFY2(read.page.size.width() > 20, file);
        }
        QVERIFY(
            ReadAlbumPage(m_folder.filePath("none.flp"), {100, 100}, nullptr).page.isUnreadable());
    }

    void watermarkIsBlended()
    {
        QImage mark(2, 2, QImage::Format_RGB32);
        mark.fill(Qt::white);
        mark.setPixelColor(0, 0, QColor(200, 0, 0));
        const auto marked = [&](int position, int deepness, bool transparent) {
            QImage picture(5, 5, QImage::Format_RGB32);
            picture.fill(QColor(200, 200, 200));
            TWatermark(mark, position, deepness, transparent).ApplyToBitmap(picture, 1, 0);
            return picture;
        };
        // Page 70 and mark 58 of 128: 64 + 4 + 2 and 32 + 16 + 8 + 2 parts, each rounded down.
        const int page = 100 + 6 + 3;
        QImage picture = marked(9, 30, true);
        // The page gives 109 to each colour. The mark adds 50 + 25 + 12 + 3 = 90 to red, 199 in
        // all, and nothing to green and blue. The mark of 2 x 2 is repeated over the picture, so
        // 4,2 falls on its pixel 0,0.
        QCOMPARE(picture.pixelColor(4, 2), QColor(page + 50 + 25 + 12 + 3, page, page));
        QCOMPARE(picture.pixelColor(1, 0), QColor(200, 200, 200)); // the colour of its corner
        picture = marked(8, 100, false); // lower right; replaces the picture
        // The mark covers 3,3 to 4,4, so its pixel 0,0 lies at 3,3 and 2,2 is outside.
        QCOMPARE(picture.pixelColor(3, 3), QColor(200, 0, 0));
        QCOMPARE(picture.pixelColor(2, 2), QColor(200, 200, 200));

        QImage onPaper(5, 5, QImage::Format_RGB32); // a scaled mark would need 160 GB
        onPaper.fill(Qt::black);
        // Enlarged 100,000 times, the mark is 200,000 pixels wide and high, at 4 bytes each. The
        // whole paper then lies within the mark's pixel 0,0, even the point 4,4.
        TWatermark(mark, 0, 100, false).ApplyToBitmap(onPaper, 100'000, 1);
        QCOMPARE(onPaper.pixelColor(4, 4), QColor(200, 0, 0));
    }

    void masksKeepWhatIsDrawn()
    {
        const QByteArray metafile = makeMetafile();
        // A metafile finishes with its end record, here the last 20 bytes, so an added record goes
        // in before it.
        const qsizetype end = metafile.size() - 20;
        writeFile(m_folder.filePath("mask.emf"), metafile);
        // A picture over the shape; damaged ones kept the viewer busy for minutes.
        QByteArray picture(100, '\0');
        for (const auto &[place, value] :
             {std::pair(0, 76), {4, 100}, {32, 100}, {36, 100}, {40, 0xF00021}})
            qToLittleEndian(quint32(value), picture.data() + place);
        writeFile(m_folder.filePath("picture.emf"), QByteArray(metafile).insert(end, picture));
        QByteArray endless = metafile;
        // The upper 16 bits become 32767, the largest signed 16-bit value, and the lower ones 0. A
        // mask that reaches so far is refused and comes back null.
        qToLittleEndian(quint32(32767) << 16, endless.data() + end - 8); // its lowest corner
        writeFile(m_folder.filePath("endless.emf"), endless);
        QImage drawing(100, 100, QImage::Format_RGB32);
        drawing.fill(Qt::white);
        // The painter is a temporary that ends with this statement, so the drawing is finished
        // before it is saved.
        QPainter(&drawing).fillRect(0, 0, 50, 100, Qt::black);
        drawing.save(m_folder.filePath("mask.png"));
        for (const char *file : {"mask.emf", "picture.emf", "mask.png"}) {
            // Scaling makes the two points independent of the size of the mask. What is drawn
            // becomes white and the rest black, the reverse of the black shape on white paper.
            const QImage mask = ReadCropMask(m_folder.filePath(file)).scaled(100, 100);
            QCOMPARE(mask.pixelColor(10, 10), QColor(Qt::white));
            QCOMPARE(mask.pixelColor(80, 80), QColor(Qt::black));
        }
        for (const char *file : {"none.emf", "endless.emf"})
            QVERIFY(ReadCropMask(m_folder.filePath(file)).isNull());
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    // This has to come before the application is made, so that what it looks up under HOME lies in
    // the temporary folder. The folder is declared first and so outlives the application.
    qputenv("HOME", home.path().toUtf8());
    CApplication app(argc, argv);
    TPageableContentFactory::RegisterPageKinds();
    AlbumPageTest test;
    const int result = QTest::qExec(&test, argc, argv);
    UnRegisterPageFactory();
    return result;
}
#include "albumpagetest.moc"
