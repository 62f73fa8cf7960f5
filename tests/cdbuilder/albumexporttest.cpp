/*
 * Exports small albums from a temporary folder to a CD folder and checks the packages, copied
 * files and overview pictures that come out. The usual path is writeAlbum for the source package,
 * CopfFileCP to open it, save to export it and hrefs to read the sealed result back. The test
 * functions share one folder, and Qt runs them in the order of their declaration. The pictures
 * from initTestCase serve the later ones, and the Trip.opx exported by the first test is needed
 * again where an update is stopped and where an album is enciphered.
 */
#include "album/albumcipher.h"
#include "album/copffile.h"
#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "cdbuilder/export/albumfiles.h"
#include "cdbuilder/export/albumupdate.h"
#include "cdbuilder/export/cdcopier.h"
#include "cdbuilder/export/copffilecp.h"
#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cindralinfo.h"
#include "dialogs/frmfileoperation.h"
#include "flp/flpcopying.h"
#include "Kernel/files.h"
#include "tests/support/answers.h"
#include "tests/support/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QImage>
#include <QMessageBox>
#include <QTemporaryDir>
#include <QTest>

using cdbuilder::AlbumUpdate;
using cdbuilder::CopfFileCP;
using cdbuilder::updateAlbum;

class AlbumExportTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_root;
    QString file(const QString &name) const { return m_root.filePath(name); }
    QString onCd(const QString &name) const { return file("CD/Albums/" + name); }

    void write(const QString &name, const QByteArray &bytes) const { writeFile(file(name), bytes); }

    // A see-through GIF of one pixel, whose hidden colour is red.
    static QByteArray gif()
    {
        return QByteArray::fromHex("47494638396101000100800000ff0000ffffff21f90401000000002c0000000"
                                   "0010001000002024401003b");
    }

    // Lists the pages in the order given, with the page media type even for pictures and web
    // pages. The files themselves are not made here, so a test can name missing ones. An href may
    // be absolute or relative to the folder of the package.
    QString writeAlbum(const QStringList &pages, const QString &name = "Trip.opf") const
    {
        CopfBook book;
        for (const QString &page : pages) {
            CopfPage *entry = book.newOpfPage(-1);
            entry->setAttribute("href", page);
            entry->setAttribute("media-type", "application/x-flp");
        }
        QDir().mkpath(QFileInfo(file(name)).path());
        CopfFile(&book).SaveToOpf(file(name));
        return file(name);
    }

    // Gives the number of pages in the new album, with pages whose files are missing counted too,
    // 0 after Cancel and -1 after a failure.
    static int save(CopfFileCP &album, const QString &path)
    {
        cdbuilder::CCDAlbum options;
        return album.SaveOpfFile(path, options, {}, nullptr);
    }

    // Gives the links of the pages in package order. The seal of the text and of the files is
    // checked first, and a broken one gives a single text that no expected list matches, so a
    // comparison with hrefs tests the seal as well.
    QStringList hrefs(const QString &package) const
    {
        QStringList result;
        const QByteArray text = readFile(package);
        if (!HasIntactText(text) || FindChangedFile(text, QFileInfo(package).path()))
            return {"broken seal"};
        for (const QByteArray &line : TextLines(text)) {
            if (const auto href = GetURL(line); href && line.contains("\"application/x-flp\""))
                result.append(href->path);
        }
        return result;
    }

private slots:
    void initTestCase()
    {
        QVERIFY(QDir().mkpath(onCd("")));
        // Three pictures whose names differ at most in folder and letter case. In the one folder
        // of an exported album they would overwrite each other on a disk that ignores case.
        makePicture(file("A/beach.jpg"), {90, 60}, Qt::blue);
        makePicture(file("B/Beach.JPG"), {90, 60}, Qt::green);
        makePicture(file("C/pics/beach.jpg"), {90, 60}, Qt::yellow);
        write("C/pics/mask.gif", gif());
        write("C/anim.gif", gif());
        write("C/photo.2004.GIF", gif());
        write("C/my.page.FLP",
              "<FLP>\n<HEAD>\n{width:9;height:9;background-image: url<pics/beach.jpg>}\n"
              "</HEAD>\n\n<IMG STYLE=\"left:0;top:0;width:9;height:9\"\n"
              "SRC=\"pics/beach.jpg\" CROP-FILE=\"pics/mask.gif\">\n<DIV "
              "STYLE=\"left:0\">\n<RTF>{\\rtf1\\fs24 a\\fs9 "
              "b\\fs0\\fswiss}</RTF>\n</DIV>\n</FLP>\n");
    }

    void namesAndConversions()
    {
        CopfFileCP album;
        QVERIFY(album.OpenOpfFile(writeAlbum(
            {"C/my.page.FLP", "A/beach.jpg", "B/Beach.JPG", "C/anim.gif", "C/photo.2004.GIF"})));
        QCOMPARE(save(album, onCd("Trip.opx")), 5);
        const QString folder = "Trip_opf_files/";
        // Names are compared without regard to case, so Beach.JPG becomes Beach1.JPG after
        // beach.jpg. GIF pages turn into JPEG, and just the last suffix is replaced, as in
        // photo.2004.jpg.
        QCOMPARE(hrefs(onCd("Trip.opx")),
                 (QStringList {folder + "my.page.FLP", folder + "beach.jpg", folder + "Beach1.JPG",
                               folder + "anim.jpg", folder + "photo.2004.jpg"}));
        // Pages get their names before the files used inside them: my.page.FLP comes first in the
        // album, yet its own picture is numbered 2. Both uses in the page lead to one copy.
        QCOMPARE(FilesOfPage(onCd(folder + "my.page.FLP")),
                 (QStringList {onCd(folder + "beach2.jpg"), onCd(folder + "beach2.jpg"),
                               onCd(folder + "mask.gif")}));
        QCOMPARE(readFile(onCd(folder + "mask.gif")), gif());
        const QString page = ReadLocalText(onCd(folder + "my.page.FLP")).value();
        // Font sizes shrink to three quarters and are rounded down: 24 gives 18, and 9 gives 6.75
        // and so 6. Zero stays zero, and fswiss is not taken for a size.
        QVERIFY2(page.contains("\\fs18 a\\fs6 b\\fs0\\fswiss"), qPrintable(page));
        QCOMPARE(QImage(onCd(folder + "beach2.jpg")), QImage(file("C/pics/beach.jpg")));
        QCOMPARE(QImage(onCd(folder + "anim.jpg")).pixelColor(0, 0), QColor(Qt::white));

        QCOMPARE(QImage(onCd(folder + CoverPicture)).size(), QSize(72, 70)); // no paper named
        const QString overview = file("CD/Overview/Trip_opf_files/");
        QCOMPARE(QDir(overview).entryList(QDir::Files).size(), 4);
        const QImage picture(overview + OverviewPictureName(onCd(folder + "Beach1.JPG")));
        QCOMPARE(picture.size(), QSize(72, 70));
        // A picture of 90 by 60 that keeps its shape in 72 by 70 is 72 by 48 and leaves strips of
        // 11 above and below. The corner therefore shows the paper and the middle the green page,
        // with some room for JPEG losses.
        QCOMPARE(picture.pixelColor(0, 0), QColor(0x66, 0x66, 0));
        QVERIFY(picture.pixelColor(36, 35).green() > 200);
        const QImage seeThrough(overview + OverviewPictureName(onCd(folder + "anim.jpg")));
        QCOMPARE(seeThrough.pixelColor(36, 35), QColor(0x66, 0x66, 0)); // no sign of damage
        QCOMPARE(QDir(onCd("")).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 (QStringList {"Trip.opx", "Trip_opf_files"}));
        QVERIFY(album.getAlbumGUID() != CopfFile::EditorIdentifier);
    }

    void troublesomeFiles()
    {
        makePicture(file("D/ .beach.jpg")); // hidden files are not burned, nor such blanks read
        write("D/damaged.gif", "GIF89a");
        // Copied off another CD
        const QString path = writeAlbum({"D/ .beach.jpg", "D/damaged.gif"});
        // The source package says that its files are enciphered. This mark must not pass into the
        // export, which is read back as not encrypted.
        const QByteArray seal = "<meta name=\"cindral_encrypted\" content=\"yes ^key^ 1\"/>\n";
        writeFile(path, readFile(path).replace("</x-metadata>", seal + "</x-metadata>"));
        CopfFileCP album;
        QVERIFY(album.OpenOpfFile(path));
        QCOMPARE(save(album, onCd("Odd.opx")), 2);
        QCOMPARE(hrefs(onCd("Odd.opx")),
                 (QStringList {"Odd_opf_files/_beach.jpg", "Odd_opf_files/damaged.jpg"}));
        cdbuilder::CCDAlbum options;
        QVERIFY(options.GetAlbumOption(onCd("Odd.opx")) && !options.encrypted);
    }

    // The overview shows its paper where a page has the colour that stands for "nothing drawn".
    void softEdgesInTheOverview()
    {
        // Ten times the size of an overview picture in both directions, so one overview pixel
        // stands for a block of 10 by 10.
        QImage picture(720, 700, QImage::Format_ARGB32);
        picture.fill(QColor(0, 0, 255, 128));
        for (int x = 0; x < 360; ++x) {
            for (int y = 0; y < picture.height(); ++y)
                picture.setPixel(x, y, 0);
        }
        QVERIFY(picture.save(file("soft.png")));
        CopfFileCP album;
        QVERIFY(album.OpenOpfFile(writeAlbum({"A/beach.jpg", "soft.png"})));
        QCOMPARE(save(album, onCd("Soft.opx")), 2);
        const QImage drawn(file("CD/Overview/Soft_opf_files/")
                           + OverviewPictureName(onCd("Soft_opf_files/soft.png")));
        QCOMPARE(drawn.pixelColor(10, 35), QColor(0x66, 0x66, 0));
        // Pixel 60 lies at 600 of the source, in the blue half. Blue with an alpha of 128 over
        // white leaves 127 of 255 in red and the full 255 in blue.
        const QColor half = drawn.pixelColor(60, 35); // over white
        QVERIFY2(half.blue() > 250 && qAbs(half.red() - 127) < 3, qPrintable(half.name()));
    }

    // The editor stretches papers that are not said to be tiled; the viewer tiles bitmaps then.
    void papersStayStretched()
    {
        makePicture(file("paper.bmp"));
        const QString path = writeAlbum({"A/beach.jpg", "B/Beach.JPG"});
        QByteArray text = readFile(path);
        const QByteArray metas =
            "<meta name=\"page_background\" content=\"texture: paper.bmp\"/>\n"
            "<meta name=\"book_background\" content=\"tiled: yes texture: paper.bmp\"/>\n";
        text.replace("</x-metadata>", metas + "</x-metadata>");
        text.replace(
            "</manifest>",
            "<item id=\"paper\" href=\"paper.bmp\" media-type=\"application/x-resource\"/>\n"
            "</manifest>");
        // This matches the exact spacing that CopfFile writes. With other spacing nothing would be
        // replaced, and the last check of this test would fail.
        text.replace("<itemref idref = \"item1\"",
                     "<itemref idref = \"item1\" page_background = \"texture:paper\"");
        writeFile(path, text);
        CopfFileCP album;
        QVERIFY(album.OpenOpfFile(path));
        QCOMPARE(save(album, onCd("Paper.opx")), 2);
        text = readFile(onCd("Paper.opx"));
        QVERIFY2(text.contains("\"tiled: no texture: Paper_opf_files/paper"), text);
        QVERIFY2(text.contains("\"tiled: yes texture: Paper_opf_files/paper"), text);
        // The spine names a resource by its id. The export gives the paper a new id, so the
        // reference has to follow.
        QVERIFY2(text.contains("page_background = \"tiled: no texture:resource1_0_0\""), text);
    }

    void missingFiles()
    {
        // Two pages are missing. The page that exists names a missing picture and A, which is a
        // folder and counts as a missing file too.
        const QString path = writeAlbum({"A/beach.jpg", "gone.jpg", "C/gone.flp", "page.flp"});
        write("page.flp", "<FLP>\n<IMG SRC=\"lost.jpg\">\n<IMG SRC=\"A\">\n</FLP>\n");
        const auto text = [this](const QString &name) {
            return "File \"" + file(name)
                + "\" \ndoes not exist. Click Ignore to proceed and Cancel to End.\n\n\n\n";
        };
        // Exports the same album afresh, presses the given button in each box and compares the
        // texts in their order. The answers are set up before the export, because they have to be
        // ready when a box opens.
        const auto export_ = [&](const QString &answer, int expected, const QStringList &texts) {
            QStringList boxes;
            const auto answerBox = [&](QWidget *box) {
                boxes.append(qobject_cast<QMessageBox *>(box)->text());
                press(answer)(box);
            };
            const Answers answers(QList<Answers::Answer>(texts.size(), answerBox));
            CopfFileCP album;
            QVERIFY(album.OpenOpfFile(path));
            QCOMPARE(save(album, onCd("Gaps.opx")), expected);
            QCOMPARE(boxes, texts);
            QVERIFY(answers.allAnswered());
        };
        export_("Cancel", 0, {text("gone.jpg")});
        QVERIFY(!QFileInfo::exists(onCd("Gaps.opx")) && !QFileInfo::exists(onCd("Gaps_opf_files")));
        export_("Ignore All", 4, {text("gone.jpg")});
        // Missing pages are asked about first, then the files named inside pages. Both missing
        // pages stay in the album and keep links to their source paths.
        export_("Ignore", 4, {text("gone.jpg"), text("C/gone.flp"), text("lost.jpg"), text("A")});
        QCOMPARE(hrefs(onCd("Gaps.opx")),
                 (QStringList {"Gaps_opf_files/beach.jpg", file("gone.jpg"), file("C/gone.flp"),
                               "Gaps_opf_files/page.flp"}));
    }

    // All links lead where they led, but nothing comes from elsewhere.
    void linksAndWebPages()
    {
        // The first link leads to a file of the album and is rewritten. The others stay as they
        // are, though more.htm from the script is exported as well. The byte E9 is no valid UTF-8
        // here and must pass through unchanged.
        const QByteArray links = "<a href=\"../next%20page.html#top\">\xE9</a>"
                                 "<a href='../../secret.jpg'><a href=http://a.org/x.jpg>"
                                 "<a href=notes.txt><a href=\"javascript:launchwin('more.htm')\">";
        write("web/album/site/index.html",
              "<body background='paper.gif'><img SRC=\"pics/a%20b.jpg\"><img src=stolen.jpg>"
                  + links);
        write("web/album/next page.html", "<a href=site/index.html><a href=site/my.page.FLP>");
        write("web/album/site/more.htm", "<img src=../site/pics/Beach.jpg>");
        write("web/album/site/my.page.FLP",
              "<A HREF=\"../next page.html#top\"><IMG SRC=\"pics/beach.jpg\"></A>\n"
              "<A HREF=\"anim.gif\"><DIV STYLE=\"left:0\">\n<RTF>{<A HREF=\"anim.gif\">}</RTF>\n"
              "</DIV>\n</A>\n<A HREF=\"song.mp3\"><IMG SRC=\"pics/beach.jpg\"></A>\n");
        write("web/album/site/notes.txt", "private");
        write("web/album/site/song.mp3", "song");
        write("web/album/site/anim.gif", gif());
        write("web/album/site/paper.gif", gif());
        write("web/album/site/pics/a b.jpg", "picture");
        write("web/album/site/pics/beach.jpg", "beach");
        write("web/album/album.opf", "");
        write("web/secret.jpg", "secret");
        // The link lies inside the album but leads to a file outside it, so its target must not be
        // copied.
        QVERIFY(QFile::link(file("web/secret.jpg"), file("web/album/site/stolen.jpg")));
        CopfFileCP album;
        // As the editor hands an album over: the package lies elsewhere.
        const QString site = file("web/album/site/");
        QVERIFY(album.OpenOpfFile(writeAlbum(
            {file("A/beach.jpg"), site + "index.html", site + "my.page.FLP", site + "anim.gif"},
            "work/Web.opf")));
        QCOMPARE(save(album, onCd("Web.opx")), 4);
        // Files that have been compared are taken out of the map, so the last comparison shows
        // that nothing else was exported.
        auto files = filesBelow(onCd("Web_opf_files"));
        files.remove(CoverPicture);
        const QByteArray page = files.take("index.html");
        QCOMPARE(page,
                 "<body background='paper.gif'><img SRC=\"a%20b.jpg\"><img src=stolen.jpg>"
                     + QByteArray(links).replace("../next", "next"));
        // The first page already has the name beach.jpg, so this picture becomes beach1.jpg. The
        // link to the page anim.gif follows it to anim.jpg, but the same tag inside the RTF text
        // is left alone. Line ends become CRLF.
        QCOMPARE(files.take("my.page.FLP"),
                 "<A HREF=\"next page.html#top\"><IMG SRC=\"beach1.jpg\"></A>\r\n"
                 "<A HREF=\"anim.jpg\"><DIV STYLE=\"left:0\">\r\n<RTF>{<A HREF=\"anim.gif\">}</RTF>"
                 "\r\n</DIV>\r\n</A>\r\n<A HREF=\"song.mp3\"><IMG SRC=\"beach1.jpg\"></A>\r\n");
        QCOMPARE(files.take("next page.html"), "<a href=index.html><a href=my.page.FLP>");
        QCOMPARE(files.take("more.htm"), "<img src=beach1.jpg>");
        QCOMPARE(files.keys(),
                 (QStringList {"a b.jpg", "anim.jpg", "beach.jpg", "beach1.jpg", "paper.gif",
                               "song.mp3"}));
    }

    void failureKeepsTheOldAlbum()
    {
        write("Blocked/Albums/Trip.opx", "old");
        write("Blocked/Albums/Trip_opf_files/a.jpg", "old");
        // A file where the folder for overview pictures has to be makes the export fail.
        write("Blocked/Overview", "not a folder");
        CopfFileCP album;
        QVERIFY(album.OpenOpfFile(writeAlbum({"A/beach.jpg"})));
        QCOMPARE(save(album, file("Blocked/Albums/Trip.opx")), -1);
        QVERIFY(!album.error().isEmpty());
        QCOMPARE(ReadLocalText(file("Blocked/Albums/Trip.opx")), "old");
        QCOMPARE(QDir(file("Blocked/Albums"))
                     .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)
                     .size(),
                 2);
    }

    // Also when everything has been gathered by then.
    void stopKeepsTheOldAlbum()
    {
        const QByteArray old = readFile(onCd("Trip.opx"));
        const QString folder = MakeNewPackageFolder(onCd("Trip.opx"));
        frmFileOperation window(OperationCopy, 1, 1, {}, nullptr);
        cdbuilder::AlbumFiles files(folder, folder, {}, {}, {});
        // Pressed before the exchange begins, so replaceAlbum has to notice it before it touches
        // the old album.
        window.CancelPressed();
        QCOMPARE(cdbuilder::replaceAlbum(onCd("Trip.opx"), TextLines(old), files, window),
                 AlbumUpdate::Stopped);
        QCOMPARE(readFile(onCd("Trip.opx")), old);
        QVERIFY(QFileInfo::exists(onCd("Trip_opf_files/beach.jpg")));
        DiscardNewPackageFolder(onCd("Trip.opx"));
    }

    // All files of the folder and nothing else change with the mark, and come back unchanged.
    void encipheringAndBack()
    {
        const QString path = onCd("Trip.opx");
        const QString folder = onCd("Trip_opf_files/");
        write("CD/Albums/Trip_opf_files/page1/a.html", "<img src=b.jpg>");
        write("CD/Albums/Trip_opf_files/page1/b.jpg", "picture");
        // Reads the package as it is on the disk at the time of the call and replaces its options,
        // so each update starts from the result of the one before.
        const auto lines = [&](const QString &encrypted) {
            QByteArrayList lines = CKeyMaker::OpenOpx(readFile(path));
            cdbuilder::RemoveCindralInfo(lines);
            cdbuilder::CindralInfo options;
            options["cindral_encrypted"] = encrypted;
            options["cindral_info3"] = "1-2-3";
            cdbuilder::AddOpxAttribute(lines, options);
            return lines;
        };
        cdbuilder::CindralInfo info;
        cdbuilder::GetCindralInfo(lines("no"), info);
        // The file is named after the identifier of the package. The first update writes it, and
        // the later ones pass no files and must leave it there.
        const QString mark = info.find("unique-identifier") + ".bmp";

        QCOMPARE(updateAlbum(path, lines("no"), {{mark, "mark"}}, nullptr), AlbumUpdate::Done);
        // The order counts: the first three files get enciphered, while the web page, the cover
        // and the mark stay readable. A new name belongs in the matching part, and the limit in
        // the loop below has to fit.
        const QStringList names {"beach.jpg",    "my.page.FLP", "page1/b.jpg",
                                 "page1/a.html", CoverPicture,  mark};
        QList<QByteArray> plain;
        for (const QString &name : names)
            plain.append(readFile(folder + name));

        QCOMPARE(updateAlbum(path, lines("yes"), {}, nullptr), AlbumUpdate::Done);
        QCOMPARE(hrefs(path).size(), 5); // the seal is intact
        for (int i = 0; i < names.size(); ++i) {
            QByteArray expected = plain[i];
            if (i < 3)
                CCipher("4c42e2db3fbd753f7db9c38eea0e5484").EncryptBuffer(expected);
            QCOMPARE(readFile(folder + names[i]), expected);
        }
        // A second round of the cipher would show below, where one step back has to give the plain
        // bytes.
        QCOMPARE(updateAlbum(path, lines("yes"), {}, nullptr), AlbumUpdate::Done); // only once

        QCOMPARE(updateAlbum(path, lines("no"), {}, nullptr), AlbumUpdate::Done);
        QCOMPARE(hrefs(path).size(), 5);
        for (int i = 0; i < names.size(); ++i)
            QCOMPARE(readFile(folder + names[i]), plain[i]);
        QCOMPARE(updateAlbum(onCd("none.opx"), {}, {}, nullptr), AlbumUpdate::Failed);
    }

    void copiesFolders()
    {
        write("template/sub/program", "#!");
        write("template/.hidden", "x");
        QVERIFY(QFile::setPermissions(file("template/sub/program"),
                                      QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
        QVERIFY(QDir().mkpath(file("target")));
        // The folder itself is copied, not just its contents, so the files land in
        // target/template. Programs remain executable and hidden files stay behind.
        QCOMPARE(cdbuilder::copydir(file("template"), file("target")), 0);
        QVERIFY(QFileInfo(file("target/template/sub/program")).isExecutable());
        QVERIFY(!QFileInfo::exists(file("target/template/.hidden")));
        // A folder copied into its own subfolder could go on without end, so this is refused.
        QCOMPARE(cdbuilder::copydir(file("template"), file("template/sub")), -1);
        QCOMPARE(cdbuilder::copydir(file("template/sub/program"), file("nowhere")), -1);
    }
};
QTEST_MAIN(AlbumExportTest)
#include "albumexporttest.moc"
