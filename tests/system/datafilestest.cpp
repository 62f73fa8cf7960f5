/*
 * Reads the data files below DATA_FOLDER and checks the formats and sizes of pictures, the header
 * of a sound, the bytes of texts, and that links and references lead to files that exist. Where a
 * test has rows, the name of a row is itself the path below that folder, so renaming a row changes
 * what is read. Tool pictures and the cursor are asked from BuiltInPicture() and BuiltInCursor()
 * instead. The tests share no state and can run in any order.
 */
#include "System/pictures.h"

#include <QDomDocument>
#include <QFile>
#include <QFileInfo>
#include <QImageReader>
#include <QRegularExpression>
#include <QtTest>

// The files that lie beside the programs after a build, as the programs name and read them.
class DataFilesTest : public QObject
{
    Q_OBJECT

    static QByteArray read(const QString &name)
    {
        // The name is joined straight to DATA_FOLDER, without a separator. A file that cannot be
        // opened gives no bytes, which the callers notice by a missing header, an empty text or a
        // count of 0.
        QFile file(DATA_FOLDER + name);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

private slots:
    void picture_data()
    {
        QTest::addColumn<QByteArray>("format");
        QTest::addColumn<QSize>("size"); // empty: any size will do
        // A size left out is QSize(-1, -1), which isEmpty() counts as empty, so picture() then
        // skips the comparison.
        const auto row = [](const QString &name, const char *format, const QSize &size = {}) {
            QTest::newRow(qPrintable(name)) << QByteArray(format) << size;
        };
        for (const char *name : {"FrontCover", "BackCover", "LeftPage", "RightPage",
                                 "CenterfoldPage", "AlbumBackground"})
            row(QString("System/%1.jpg").arg(name), "jpeg");
        for (const char *theme :
             {"Default", "Beige", "Flowery", "Fur", "Metallic", "Purple", "Techno", "Wrigger"}) {
            row(QString("Template/cf%1.jpg").arg(theme), "jpeg");
            row(QString("Template/cb%1.jpg").arg(theme), "jpeg");
        }
        row("System/invpage.bmp", "bmp", {150, 150});
        row("System/errorimage.bmp", "bmp", {120, 100});
        row("System/PanelBack.bmp", "bmp");
        row("res/Splash.bmp", "bmp");
        row("res/Portrait.jpg", "jpeg", {240, 320});
        row("System/ImgWM.bmp", "bmp", {72, 72});
        row("System/MacLVPro About.jpg", "jpeg", {355, 350});
        row("res/Mac Cindral About.jpg", "jpeg", {355, 350});
        row("res/CDLogo.jpg", "jpeg", {280, 220});
    }
    void picture()
    {
        QFETCH(QSize, size);
        QImageReader reader(DATA_FOLDER + QString(QTest::currentDataTag()));
        // The reader names the format it found, so a bitmap stored under a .jpg name fails here.
        // It is asked before read(), while the file is still at its start.
        QTEST(reader.format(), "format");
        const QImage image = reader.read();
        QVERIFY2(!image.isNull(), qPrintable(reader.errorString()));
        if (!size.isEmpty())
            QCOMPARE(image.size(), size);
    }

    void unreadablePageHasAFlatEdge()
    {
        // The page editor clears this colour from the edges inward.
        const QImage image(DATA_FOLDER "System/invpage.bmp");
        const QRgb ground = image.pixel(0, 0);
        // The width bounds i, which also serves as the row for the left and right edges. That
        // works because the picture is square, 150 by 150, as picture() checks.
        for (int i = 0; i < image.width(); ++i) {
            for (const QPoint &point : {QPoint(i, 0), QPoint(i, image.height() - 1), QPoint(0, i),
                                        QPoint(image.width() - 1, i)})
                QCOMPARE(image.pixel(point), ground);
        }
    }

    void toolPictures()
    {
        const QStringList halves {"CopyL", "CopyR", "InsertL", "InsertR", "AnnotateL", "AnnotateR"};
        const QStringList names {
            "New",    "Open", "Folder",  "CopyFrom", "Paste",    "Overview",  "Audio",  "Autoflip",
            "Select", "Burn", "FileNew", "FileOpen", "FileSave", "Bookshelf", "Option", "View"};
        for (const QString &name : names + halves) {
            // Two halves side by side are as wide as one whole picture, 20 + 20 = 40. Each name is
            // tried in three states, as in "CopyL_Active".
            const QSize size(halves.contains(name) ? 20 : 40, 40);
            for (const char *state : {"_Inactive", "_Active", "_Clicked"})
                QCOMPARE(BuiltInPicture(name + state).size(), size);
        }
    }

    void cursorsKeepTheirHotSpot()
    {
        QCOMPARE(BuiltInCursor("CursorZoomIn").hotSpot(), QPoint(12, 12));
    }

    void flipSound()
    {
        const QByteArray wave = read("System/FlipSnd.WAV");
        QVERIFY(wave.startsWith("RIFF"));
        QCOMPARE(wave.mid(8, 8), "WAVEfmt ");
        // Two little-endian 16-bit numbers: format 1 at byte 20 and one channel at byte 22. The
        // length is given because the bytes contain zeros, at which a plain literal would end.
        QCOMPARE(wave.mid(20, 4), QByteArray("\1\0\1\0", 4)); // uncompressed, one channel
    }

    void textsArePlain_data()
    {
        QTest::addColumn<bool>("isShownAsText");
        QTest::newRow("System/tips.txt") << true;
        QTest::newRow("System/CreateCDTips.txt") << true;
        QTest::newRow("System/_fdname.flp") << false;
        QTest::newRow("System/printemplate.ini") << false;
    }
    void textsArePlain()
    {
        const QByteArray text = read(QTest::currentDataTag());
        QVERIFY(!text.isEmpty());
        // Where char is signed, this refuses bytes from 0x80 up as well as zero. What is left is
        // ASCII and reads the same in Latin-1 and UTF-8.
        QVERIFY(std::all_of(text.cbegin(), text.cend(), [](char c) { return c > 0; }));
        QFETCH(bool, isShownAsText);
        QVERIFY(!isShownAsText || !text.trimmed().startsWith('<')); // would be taken as rich text
    }

    void coverTemplateNamesTheFolderOnce()
    {
        // A missing file fails here too, since no bytes give a count of 0.
        QCOMPARE(read("System/_fdname.flp").count("##Folder Name##"), 1);
    }

    void helpLinksLeadSomewhere_data()
    {
        QTest::addColumn<QStringList>("opened"); // by the programs
        QTest::newRow("System/Help/") << QStringList {"Contents.htm", "Creating_A_Tessaly.htm",
                                                      "Burning_(Mac_OS_10.2.x).htm"};
        QTest::newRow("res/Help/") << QStringList {"Contents.htm", "Burning.htm"};
    }
    void helpLinksLeadSomewhere()
    {
        QFETCH(QStringList, opened);
        const QString folder = QTest::currentDataTag();
        const QStringList pages = QDir(DATA_FOLDER + folder).entryList({"*.htm"});
        for (const QString &page : opened)
            QVERIFY2(pages.contains(page), qPrintable(page));
        // Finds only lower-case href with double quotes. Each target found must be the exact name
        // of a page in the same folder, so a link with an anchor or to another place fails the
        // test.
        static const QRegularExpression link("href=\"([^\"]+)\"");
        for (const QString &page : pages) {
            const QString text = QString::fromUtf8(read(folder + page));
            for (auto it = link.globalMatch(text); it.hasNext();) {
                const QString target = it.next().captured(1);
                QVERIFY2(pages.contains(target), qPrintable(page + " -> " + target));
            }
        }
    }

    void sampleAlbumIsWhole()
    {
        const QString folder = DATA_FOLDER "Vad Uziride/";
        QDomDocument package;
        QVERIFY(package.setContent(read("Vad Uziride/vaduziride.opf")));

        // Gathered from all items first, as the page order below refers to them by id.
        QSet<QString> ids;
        const QDomNodeList items = package.elementsByTagName("item");
        for (int i = 0; i < items.size(); ++i) {
            const QDomElement item = items.at(i).toElement();
            ids << item.attribute("id");
            const QString href = item.attribute("href");
            // An item without href passes; any other must name a file beside the package.
            QVERIFY2(href.isEmpty() || QFileInfo(folder + href).isFile(), qPrintable(href));
            if (!href.endsWith(".flp"))
                continue;
            static const QRegularExpression source("SRC=\"([^\"]+)\"");
            // Latin-1 gives one character for each byte, so decoding cannot fail whatever the page
            // contains.
            const QString page = QString::fromLatin1(read("Vad Uziride/" + href));
            for (auto it = source.globalMatch(page); it.hasNext();) {
                const QString picture = it.next().captured(1);
                QVERIFY2(QFileInfo(folder + "vaduziride_opf_files/" + picture).isFile(),
                         qPrintable(href + " -> " + picture));
            }
        }
        const QDomNodeList pages = package.elementsByTagName("itemref");
        // Without pages the loop below would check nothing and pass, so a package that lost its
        // page order is caught here.
        QVERIFY(pages.size() > 5);
        for (int i = 0; i < pages.size(); ++i)
            QVERIFY(ids.contains(pages.at(i).toElement().attribute("idref")));
    }
};
QTEST_MAIN(DataFilesTest)
#include "datafilestest.moc"
