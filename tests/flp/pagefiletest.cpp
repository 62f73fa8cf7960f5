/*
 * Checks how page files are read, written back and copied together with their pictures, and how
 * picture files are changed on disk. Most tests write a small page into a temporary folder, let
 * the real classes work on it and compare the resulting text, items or bytes. Pages from other
 * programs, odd names, unreadable pictures and randomly damaged text are covered too. Each test
 * function starts with an empty folder, so none depends on files of another.
 */
#include "flp/cannoitem.h"
#include "flp/cflppage.h"
#include "flp/cimageitem.h"
#include "flp/cutil.h"
#include "flp/flpcopying.h"
#include "flp/picturefiles.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"

#include <QApplication>
#include <QDir>
#include <QPainter>
#include <QTemporaryDir>
#include <QtEndian>
#include <QTest>

// Reading, writing and copying page files.
class PageFileTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;

    QString path(const QString &name) const { return m_folder->filePath(name); }
    // Creates missing folders on the way and returns an empty name if saving fails. Pictures of
    // one colour and size have the same bytes, which the copying tests make use of.
    QString makePicture(const QString &name, QColor colour, QSize size = {40, 30}) const
    {
        QDir().mkpath(QFileInfo(path(name)).path());
        QImage image(size, QImage::Format_RGB32);
        image.fill(colour);
        return image.save(path(name)) ? path(name) : QString();
    }
    // Uses the same file name each time, so a second call within a test replaces the page of the
    // first. Relative pictures are looked up beside it.
    CFlpPage read(const QByteArray &text, QSize shown = {}) const
    {
        WriteWholeFile(path("page.flp"), text);
        CFlpPage page;
        page.OpenFlpFile(path("page.flp"), shown);
        return page;
    }
    // A file that cannot be opened gives a text that no picture has, so comparing it with a real
    // picture fails.
    static QByteArray bytes(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "(missing)";
    }
    // Finds a reference only where SRC= begins a line, which is why the pages of the copying test
    // are broken that way. The added bracket turns the line into a tag that GetLink() can take
    // apart.
    static QString srcOf(const QString &page)
    {
        QStringList found;
        for (const QString &line : CUtil::LoadFromFile(page).value_or(QStringList())) {
            if (line.startsWith("SRC="))
                found += CUtil::GetLink("<" + line);
        }
        return found.join(' ');
    }

private slots:
    // Qt Test calls this before each test function and each data row. Replacing the pointer also
    // deletes the previous folder with its files.
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", m_folder->filePath("data").toUtf8()); // with a Trash of its own
    }

    // The text of a page with everything on it, as old albums have it.
    void keepsEveryByte()
    {
        // The folder has a capital letter on disk but a small one in the page below: the picture
        // must be found all the same, and the reference written as it was.
        makePicture("Images/Beach.JPG", Qt::blue);
        const QByteArray rtf = "{\\rtf1\\ansi\\ansicpg1252\\deff0\\deftab720\\deflang1033 A walk}";
        const auto text = [&](const QByteArray &around) {
            return QByteArray("<!-- Version 1.0 -->\r\n"
                              "<FLP>\r\n"
                              "<HEAD>\r\n"
                              "{width:400;height:560;background-image: url<bg.jpg>}\r\n"
                              "</HEAD>\r\n"
                              "<BODY>\r\n"
                              "<A HREF=\"notes.html\"><IMG STYLE=\"top:30;left:20;width:200;"
                              "height:150;transparent-color:#ffffff\" 3D-WIDTH=\"4\" "
                              "SHADOW-WIDTH=\"6\"\r\n"
                              "\r\n"
                              "SRC=\"images/Beach.JPG\" \r\n"
                              "FRAME=\"frmstyle:gradient;frmcorner:round;frmwidth:12;frmradius:10;"
                              "frmcolor:#c0c0c0;shwcolor:#404040;topscolor:#ffffff;"
                              "bottomscolor:#808080\"></A>\r\n"
                              "\r\n"
                              "<DIV STYLE=\"top:220;left:40;width:300;height:80;"
                              "background-color:#80ff\">\r\n"
                              "<RTF>\r\n")
                + around + rtf + around
                + "\r\n</RTF>\r\n"
                  "</DIV>\r\n"
                  "\r\n"
                  "</BODY>\r\n"
                  "</FLP>\r\n";
        };
        const QByteArray saved = read(text("")).toText().toUtf8();
        QCOMPARE(saved, text("\n")); // an annotation keeps the line ends that it was read with
        // A second round must not add line ends again: what the program has written itself comes
        // back unchanged.
        QCOMPARE(read(saved).toText().toUtf8(), saved);
    }

    void readsForeignForms_data()
    {
        QTest::addColumn<QByteArray>("text");
        // Kind 0 is a picture and 1 an annotation. The bounds have left before top although the
        // styles mostly name top first, so "top:1;left:2" is expected as 2,1. Several items would
        // be joined by a bar.
        QTest::addColumn<QString>("items"); // kind, bounds, text or file
        const auto row = [](const char *rule, const QByteArray &text, const char *items) {
            QTest::newRow(rule) << text << items;
        };
        row("small letters, one line",
            "<img style=\"top:1;left:2;width:3;height:4\" src=\"a.jpg\">", "0 2,1 3x4 a.jpg");
        row("spread over lines",
            "<IMG STYLE=\"top:1;left:2;\rwidth:3;height:4\"\n\nSRC=\"a.jpg\"\n>",
            "0 2,1 3x4 a.jpg");
        row("no place", "<IMG STYLE=\"width:3;height:4\" SRC=\"a.jpg\">", "0 0,0 3x4 a.jpg");
        // A missing and an empty source are treated alike: neither makes an item.
        row("no picture", "<IMG STYLE=\"width:3;height:4\">\n<IMG STYLE=\"left:1\" SRC=\"\">", "");
        // Left and width are parts of the page's width, top and height of its height: 25% and 10%
        // of 400 are 100 and 40, 50% and 5% of 200 are 100 and 10.
        row("percentages of the page",
            "<HEAD>{width:400;height:200}</HEAD>\n"
            "<DIV STYLE=\"top:50%;left:25%;width:10%;height:5%\">\n<RTF>x</RTF>\n</div>",
            "1 100,100 40x10 x");
        row("pictures in percentages",
            "<HEAD>{width:400;height:200}</HEAD>\n"
            "<IMG STYLE=\"top:50%;left:25%;width:10%;height:5%\" SRC=\"a.jpg\">",
            "0 100,100 40x10 a.jpg");
        row("attributes behind the style",
            "<DIV STYLE=\"top:1;left:2;width:3;height:4\" ID=\"text1\">\n<RTF>x</RTF></DIV>",
            "1 2,1 3x4 x");
        // The outer element is never closed. It must not swallow the annotation inside it or
        // become an item itself.
        row("the body is no annotation",
            "<DIV ID=\"IDBODY\">\n<DIV STYLE=\"left:1;width:3;height:4\"><RTF>x</RTF></DIV>",
            "1 1,0 3x4 x");
        row("link in the middle of a line",
            "text <A HREF=\"x\"><IMG STYLE=\"left:5;width:3;height:4\" SRC=\"a.jpg\"></A>",
            "0 5,0 3x4 a.jpg");
        // The annotation survives with its bounds but without text, hence the space at the end of
        // the expected string.
        row("nothing closes", "<DIV STYLE=\"left:1;width:3;height:4\"><RTF>x", "1 1,0 3x4 ");
        row("a text file", "<DIV RTFSRC=\"note.rtf\" STYLE=\"left:1;width:3;height:4\"></DIV>",
            "1 1,0 3x4 kept apart");
    }
    void readsForeignForms()
    {
        QFETCH(QByteArray, text);
        // The last row refers to this file, so it must exist before the page is read.
        WriteWholeFile(path("note.rtf"), "kept apart");
        QStringList items;
        const CFlpPage page = read(text);
        for (const auto &item : page.items) {
            const QRect bounds = item->pageBounds();
            const auto *const note = dynamic_cast<CAnnoItem *>(item.get());
            const auto *const picture = dynamic_cast<CImageItem *>(item.get());
            items += QString("%1 %2,%3 %4x%5 %6")
                         .arg(item->kind())
                         .arg(bounds.left())
                         .arg(bounds.top())
                         .arg(bounds.width())
                         .arg(bounds.height())
                         .arg(note ? note->rtf() : QFileInfo(picture->file()).fileName());
        }
        QTEST(items.join('|'), "items");
    }

    // What this program does not draw must not get lost with an edit either.
    void keepsFrameAndMask()
    {
        const QString saved = read("<IMG FRAME=\"frmstyle:Flat;frmcorner:round;frmwidth:5\" "
                                   "CROP-FILE=\"Cut/m.emf\" STYLE=\"width:9;height:9\" "
                                   "SRC=\"a.jpg\">\n")
                                  .toText();
        // Values come back in small letters, and the mask is written behind the source although it
        // stood before it.
        QVERIFY(saved.contains("frmstyle:flat;frmcorner:round;frmwidth:5;"));
        QVERIFY(saved.contains("SRC=\"a.jpg\" CROP-FILE=\"cut/m.emf\""));
    }

    // What would end an element early, or cannot be read back.
    void keepsAwkwardTexts()
    {
        CFlpPage page = read("<HEAD>{width:100;height:100}</HEAD>\n"
                             "<IMG STYLE=\"width:9;height:9\" SRC=\"a.jpg\">\n");
        // The quotation marks would end the attribute and the bracket the tag, so they must be
        // written as %22 and %3E.
        page.items.front()->link = "http://a.b/?q=\"1>0\"";
        // Inside the text a closing tag would end the annotation. Its bracket is written as the
        // RTF character 60, with 3c, the same number in hexadecimal, as the substitute for readers
        // that do not know the first form.
        page.items.push_back(
            std::make_unique<CAnnoItem>("80ff", "{\\rtf1 a </div> b}", QRect(0, 0, 50, 20)));
        page.items.push_back(std::make_unique<CImageItem>(path("b.jpg"), QRect(0, 0, 5, 5)));
        const QString text = page.toText();
        QVERIFY(text.contains("HREF=\"http://a.b/?q=%221%3E0%22\""));
        QVERIFY(text.contains("a \\u60\\'3c/div> b"));
        // Three items went in, one read and two added, and three must come out again.
        QCOMPARE(read(text.toUtf8()).items.size(), 3U);

        // A text whose file is missing keeps its reference.
        const QByteArray apart = "<DIV RTFSRC=\"gone.rtf\" STYLE=\"top:1;left:2;width:3;height:4;"
                                 "background-color:#A8FFFF;transparent\">\r\n</DIV>\r\n";
        QVERIFY(read(apart).toText().toUtf8().contains(apart));
    }

    void writesTrueCaseWhereItMatters()
    {
        // Two folders that differ only in case, with different pictures: small letters would lead
        // from one to the other, so the true case must be kept. The folder Other has no such
        // double and is written small. This needs a file system that tells the two apart.
        makePicture("Images/a.png", Qt::red);
        makePicture("images/a.png", Qt::green);
        makePicture("Other/b.png", Qt::green);
        const auto reference = [this](const QString &name) {
            return CImageItem(path(name), {}).reference(m_folder->path());
        };
        QCOMPARE(reference("Images/a.png"), "Images/a.png");
        QCOMPARE(reference("images/a.png"), "images/a.png");
        QCOMPARE(reference("Other/b.png"), "other/b.png");
        QCOMPARE(reference("www.b.png"), "./www.b.png"); // no address
        // This path contains the page's folder, but not at its beginning. It must stay complete;
        // cutting the folder out wherever it occurs would leave a wrong name.
        const QString outside = "/backup" + m_folder->path() + "/a.png";
        QCOMPARE(CImageItem(outside, {}).reference(m_folder->path()), outside);
    }

    // Two different pictures of one name stay two.
    void copiesPagesWithTheirPictures()
    {
        makePicture("s/a/IMG_1.png", Qt::red);
        makePicture("s/b/IMG_1.png", Qt::green);
        QDir().mkpath(path("t"));
        const QString source = path("s/p.flp");
        WriteWholeFile(source,
                       "<A HREF=\"a/IMG_1.png\"><IMG STYLE=\"left:1\"\r\n\r\n"
                       "SRC=\"a/IMG_1.png\"></A>\r\n<IMG STYLE=\"left:2\"\r\n"
                       "SRC=\"b/IMG_1.png\">\r\n<IMG\r\nSRC=\"gone.png\">\r\n"
                       "<DIV STYLE=\"left:3\">\r\n<RTF>write <img src=\"x\"></RTF>\r\n</DIV>\r\n");

        const QStringList copy {path("t/p.flp")};
        QCOMPARE(CpwFlp::CopyFiles({source}, path("t"), false, false), copy);
        // The second picture has the name of the first but other contents, so it gets a 1 before
        // the dot. The missing one cannot be copied and is referred to by its full path in the
        // source folder.
        QCOMPARE(srcOf(path("t/p.flp")), "IMG_1.png IMG_11.png " + path("s/gone.png"));
        // The link has the same target as the picture but is no picture reference, so it stays as
        // it was.
        QVERIFY(bytes(path("t/p.flp")).startsWith("<A HREF=\"a/IMG_1.png\">"));
        QVERIFY(bytes(path("t/p.flp")).contains("write <img src=\"x\">")); // a text
        QCOMPARE(bytes(path("t/IMG_1.png")), bytes(path("s/a/IMG_1.png")));
        QCOMPARE(bytes(path("t/IMG_11.png")), bytes(path("s/b/IMG_1.png")));
        // Once more: the same pictures are there already.
        QVERIFY(QFile::remove(path("t/p.flp")));
        QCOMPARE(CpwFlp::CopyFiles({source}, path("t"), false, false), copy);
        QCOMPARE(srcOf(path("t/p.flp")), "IMG_1.png IMG_11.png " + path("s/gone.png"));
        // The page and two pictures; count() also counts the entries "." and "..". A third picture
        // would mean that the second run had not recognised the first two.
        QCOMPARE(QDir(path("t")).count(), 3U + 2U);

        // Tells the copier that each picture stays where it is. As the page itself goes to another
        // folder, its references have to become full paths.
        const auto sameFile = [](const QString &file) { return file; };
        QVERIFY(CopyPageText(source, path("t/far.flp"), sameFile));
        QCOMPARE(srcOf(path("t/far.flp")),
                 path("s/a/IMG_1.png") + ' ' + path("s/b/IMG_1.png") + ' ' + path("s/gone.png"));

        makePicture("s/a/:-).png", Qt::red); // the bare name would be read as a full path
        QVERIFY(QDir().mkpath(path("u")));
        WriteWholeFile(source, "<IMG STYLE=\"left:1\"\r\nSRC=\"a/:-).png\">\r\n");
        CpwFlp::CopyFiles({source}, path("u"), false, false);
        QCOMPARE(srcOf(path("u/p.flp")), "./:-).png");
        QVERIFY(QFile::exists(path("u/:-).png")));

        // A copy without one of its pictures would look complete.
        QVERIFY(QFile::link("/proc/self/mem", path("s/broken.png"))); // it cannot be read
        WriteWholeFile(source, "<IMG STYLE=\"left:1\"\r\nSRC=\"broken.png\">\r\n");
        QStringList failed;
        CpwFlp::CopyFiles({source}, path("u"), false, false, &failed);
        // The page is reported and not the picture, since it is the page that could not be copied
        // as a whole.
        QCOMPARE(failed, QStringList(source));
    }

    void oldPageFollowsMovesInItsLetters()
    {
        // The page is stored with one byte for each Russian letter. The new name must be put in
        // and the rest of the text read correctly, as the last two letters show.
        const QByteArray russian = "<IMG SRC=\"\xCB\xE5\xF2\xEE.jpg\">\r\n\xCC\xFB";
        QVERIFY(WriteWholeFile(path("page.flp"), russian));
        const MovedFiles moved(path("Лето.jpg"), path("Зима.jpg"));
        QCOMPARE(PageAfterMoves(path("page.flp"), moved), u"<IMG SRC=\"Зима.jpg\">\r\nМы");
    }

    // Nothing writes GIF. Each attempt left a copy of the photograph behind.
    void unchangedPictureHasNoBackup()
    {
        const QByteArray gif =
            QByteArray::fromBase64("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7");
        WriteWholeFile(path("photo.gif"), gif);
        // Makes sure that the file can be read, so that the failure below comes from writing and
        // not from reading.
        QVERIFY(!ReadPicture(path("photo.gif")).isNull());
        QVERIFY(TurnPictureFile(path("photo.gif"), {.degrees = 90}).isNull());
        // An empty name gives the folder itself. A forgotten backup would appear here as a second
        // file.
        QCOMPARE(QDir(path({})).entryList(QDir::Files), QStringList("photo.gif"));
        QCOMPARE(bytes(path("photo.gif")), gif);
    }

    // Builds a TIFF file with two pages by hand. A page is described by a directory: two bytes
    // with the number of entries, 12 bytes for each entry and four bytes with the place of the
    // next directory, zero at the end. The second directory is a copy of the first, so both pages
    // share the same pixels.
    void scanWithFurtherPagesIsKept()
    {
        const QString scan = path("scan.tif");
        QImage picture(40, 20, QImage::Format_Grayscale8);
        picture.fill(99);
        QVERIFY(picture.save(scan));
        QByteArray pages = bytes(scan);
        const auto number = [&pages](qsizetype place) {
            return qFromLittleEndian<quint32>(pages.constData() + place);
        };
        // The header holds the place of the first directory at byte 4.
        const qsizetype first = number(4);
        // The number of entries takes two of the four bytes read, hence the mask. Ten entries
        // would give 2 + 120 = 122 bytes, and the link to the next directory follows right behind
        // them.
        const qsizetype length = 2 + 12 * (number(first) & 0xFFFF);
        // Copied before the link is set below, so the copy still ends the chain. Taken later, it
        // would point to itself.
        const QByteArray page = pages.mid(first, length + 4);
        // A directory has to begin at an even place, so a file of odd length gets one more byte.
        pages.append(pages.size() % 2, '\0');
        qToLittleEndian(quint32(pages.size()), pages.data() + first + length);
        pages += page;
        WriteWholeFile(scan, pages);
        QCOMPARE(ResizePictureFile(scan, {20, 10}, false).size(), QSize(20, 10));
        // Resizing leaves a single page, so the backup must hold the whole former file with both.
        QCOMPARE(bytes(scan + ".bak"), pages);
    }

    void asksBeforeItReplaces()
    {
        // Answers in place of the user and counts the questions. It always ticks "apply to all",
        // so one run of CopyFiles() should ask at most once.
        struct Dialogs final : ICopyDialogs {
            void CopyFilesInit(int, qint64, const QString &) override { }
            bool CopyFilesUpdate(int, qint64, const QString &) override { return true; }
            void CopyFilesFinish() override { ++finished; }
            Answer askReplace(const QString &, bool, bool &applyToAll) override
            {
                ++questions;
                applyToAll = true;
                return answer;
            }
            Answer answer = DontReplace;
            int questions = 0;
            int finished = 0;
        } dialogs;
        CpwFlp::copyDialogs = &dialogs;
        const QStringList files = {makePicture("1.png", Qt::red), makePicture("2.png", Qt::red),
                                   makePicture("3.png", Qt::red)};
        makePicture("t/1.png", Qt::blue);
        makePicture("t/2.png", Qt::blue);

        // "Apply to all" skips the files that are there, not the third one.
        QCOMPARE(CpwFlp::CopyFiles(files, path("t"), true, true), QStringList(path("t/3.png")));
        // Two files were in the way, but the first answer also served for the second.
        QCOMPARE(dialogs.questions, 1);
        QVERIFY(bytes(path("t/2.png")) != bytes(files[1]));
        // By now the first run has put the third picture there as well, so each file has a
        // counterpart. Stopping at the first question must leave nothing copied.
        dialogs.answer = ICopyDialogs::Stop;
        QCOMPARE(CpwFlp::CopyFiles(files, path("t"), true, true), QStringList());
        dialogs.answer = ICopyDialogs::Replace;
        QCOMPARE(CpwFlp::CopyFiles(files, path("t"), true, true).size(), 3);
        QCOMPARE(bytes(path("t/2.png")), bytes(files[1]));
        // Three runs, three times finished: a run that was stopped has to close its dialog too.
        QCOMPARE(dialogs.finished, 3);
        // The dialogs live on the stack of this function, so the pointer must not outlast them.
        CpwFlp::copyDialogs = nullptr;
    }

    // Damaged and hostile pages: every file cut and stirred at random still makes a page.
    void survivesDamage()
    {
        makePicture("a.png", Qt::red);
        const QByteArray whole =
            "<!-- Version 1.0 -->\n<HEAD>\n{width:40;height:50;background-color: "
            "#ffffff}\n</HEAD>\n"
            "<A HREF=\"x\"><IMG STYLE=\"top:1;left:2;width:30;height:40;transparent-color:#ff\" "
            "3D-WIDTH=\"4\" SHADOW-WIDTH=\"6\"\n\nSRC=\"a.png\" \nFRAME=\"frmstyle:flat;"
            "frmcorner:round;frmwidth:5;frmradius:90;frmcolor:#c0c0c0\"></A>\n"
            "<DIV STYLE=\"top:10%;left:4;width:30;height:20;translucent\">\n<RTF>\n{\\rtf1\\fs24 "
            "x}\n"
            "</RTF>\n</DIV>\n";
        // Pieces that open or close tags and attributes at the wrong place, and numbers that do
        // not fit an int or are not finite.
        const QList<QByteArray> parts = {"<",          ">",      "\"",   "=",     "%",    ":",
                                         "9999999999", "-99999", "0",    "<RTF>", "</A>", "STYLE",
                                         "\n",         "1e38%",  "nan%", "{"};
        // An unset variable counts as 0, and fewer than 200 rounds are never made; a larger number
        // allows a longer search.
        const int rounds = qEnvironmentVariableIntValue("FUZZ_ROUNDS");
        // A fixed start makes a failure repeatable. The multiplication wraps around as intended
        // for unsigned numbers, and the lowest 8 bits are dropped because they repeat too soon in
        // such a generator.
        quint32 seed = 1;
        const auto random = [&seed](qsizetype below) {
            seed = seed * 1664525 + 1013904223;
            return qsizetype(seed >> 8) % below;
        };
        for (int round = 0; round < std::max(rounds, 200); ++round) {
            QByteArray text = whole;
            // Makes one to four changes. Each puts one of the parts in place of zero to five
            // bytes, so the text stays far from empty and random() never gets zero.
            for (qsizetype change = random(4); change >= 0; --change)
                text.replace(random(text.size()), random(6), parts[random(parts.size())]);
            // Takes the damaged page through its whole life: reading, converting, resizing,
            // drawing in two ways and writing. No result is compared; a crash or an endless loop
            // is what would fail here.
            CFlpPage page = read(text, {60, 70});
            page.convertAllAnnotation();
            page.HandleObjectResize({90, 50});
            QImage image(90, 50, QImage::Format_RGB32);
            QPainter painter(&image);
            page.Draw(painter);
            page.DrawScaled(painter, image.rect());
            page.toText();
        }
        // Names repeated without end must not take time without end.
        QByteArray names = "<IMG ";
        // About two million characters of attribute names in a tag that never closes. A search to
        // the end of the text from each name would take billions of steps.
        for (int i = 0; i < 200'000; ++i)
            names += "STYLE SRC ";
        QVERIFY(read(names).items.empty());
    }
};

int main(int argc, char **argv)
{
    // Must be set before the application object is made, since Qt reads it at the start; hence a
    // main function of our own. At 72 dots per inch a point is a pixel, so text sizes do not
    // depend on the screen.
    qputenv("QT_FONT_DPI", "72");
    QApplication app(argc, argv);
    PageFileTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "pagefiletest.moc"
