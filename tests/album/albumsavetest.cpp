/*
 * Saves, opens and locks album packages on real files in a temporary folder, then compares the
 * package text, the folders and the open album with what is expected. Before a test runs, init()
 * gives it an empty folder and resets the global service hooks, which some tests then replace to
 * stop a save or to look into it. Source packages are mostly written by makeAlbum, past the
 * provider under test, and hrefs reads a package back from disk the same way. main sends the Trash
 * to a temporary data folder. Started with --save, the same program becomes the endless saver that
 * aKilledSaveLeavesOneWholeAlbum starts and kills.
 */
#include "../support/limitedfilesize.h"
#include "album/albumservices.h"
#include "album/packagefolder.h"
#include "album/replacedalbum.h"
#include "albumfixture.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

#include <filesystem>

namespace
{

// makeAlbum gives this type to plain pictures too. A page of type text/html is what
// foreignPagesAreKept uses for a page that the editor cannot show.
const QString PageFile = QStringLiteral("application/x-flp");

// Page files of these tests hold one picture reference and nothing else.
std::optional<PageFiles> filesOfTestPage(const QString &page)
{
    // The text of the page file is a path relative to the page's own folder: "pics/8.11 sea.jpg"
    // in C/p.flp means C/pics/8.11 sea.jpg. The other two lists stay empty.
    return PageFiles {{MakeFullPath(readFile(page), QFileInfo(page).path())}, {}, {}};
}

// Writes the page anew instead of copying its bytes: the reference is resolved to a full path, and
// newName answers with the text that has to stand in the copy. The unnamed last parameter is for
// links from page to page, which test pages do not have.
bool copyTestPage(const QString &source, const QString &target, const NewReference &newName,
                  const NewReference &)
{
    // The optional needs no check, as filesOfTestPage returns a value with exactly one file in
    // every case.
    const QString picture = filesOfTestPage(source)->files.first();
    QFile file(target);
    // write() returns -1 on failure and otherwise the number of bytes, so 0 for an empty reference
    // still counts as written.
    return file.open(QIODevice::WriteOnly) && file.write(newName(picture).toUtf8()) >= 0;
}

// A complete save under the same name, of two albums whose files share their names. The test
// kills this process while it is at it.
void saveForEver(const QString &folder)
{
    // Round 0 saves album B, round 1 album A, and so on. Each save therefore replaces an album
    // with other contents and another number of pages, and a mixture of the two would be noticed.
    for (int round = 0;; ++round) {
        const QString letter = round % 2 ? "A" : "B";
        // A new album for each round reads source.opf again, so a round does not depend on what
        // the one before left in memory.
        TestAlbum album;
        album.provider.OpenOpfFile(folder + '/' + letter + "/source.opf");
        album.bind();
        // The complete save is followed by a save in place, so the kill can hit either. Results
        // are not looked at here: the parent process judges by what is on the disk.
        album.provider.SaveOpfFile(folder + "/Trip.opf", true);
        album.provider.Save(folder + "/Trip.opf");
    }
}

} // namespace

// Qt Test runs the private slots as tests, calls init() before each one, and takes the rows for a
// test from the slot of the same name with _data added. New helpers must stay outside the slots
// section, or they would be run as tests.
class AlbumSaveTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    // Takes relative names: QTemporaryDir::filePath returns an empty string for an absolute path.
    QString file(const QString &name) const { return m_folder->filePath(name); }

    // Where a trashed file arrives under the data folder that main sets. That folder lives as long
    // as the test program, so files trashed by earlier tests are still there; a test needs a name
    // that is new to the Trash or has to clear it first.
    static QString inTrash(const QString &name)
    {
        return qEnvironmentVariable("XDG_DATA_HOME") + "/Trash/files/" + name;
    }

    // An album package at path with these picture files as pages between two covers.
    void makeAlbum(const QString &path, const QStringList &pages) const
    {
        // The covers get no href, so hrefs leaves them out although they count as items: an album
        // made with one page has three items, and its page is item 1.
        CopfBook book;
        book.newOpfPage(-1)->setAttribute("media-type", PageFile);
        for (const QString &page : pages) {
            CopfPage *written = book.newOpfPage(-1);
            written->setAttribute("media-type", PageFile);
            written->setAttribute("href", page);
        }
        book.newOpfPage(-1)->setAttribute("media-type", PageFile);
        // Lets callers name a package in a folder that does not exist yet, such as D/Al/S.opf.
        QDir().mkpath(QFileInfo(path).path());
        // A failure marks the test as failed but returns from this helper alone, so the calling
        // test runs on.
        QVERIFY(CopfFile(&book).SaveToOpf(path));
    }

    static QStringList hrefs(const QString &path)
    {
        // Parsed into a book of its own, so the answer comes from the disk and not from the album
        // that is open. The references are returned as written, which lets tests tell relative
        // from full paths.
        CopfBook book;
        CopfFile(&book).Parse(path);
        QStringList hrefs;
        for (const auto &page : book.pages) {
            // Skips the covers of makeAlbum. Positions in this list are therefore not item numbers
            // of the package.
            if (!page->getHref().isEmpty())
                hrefs << page->getHref();
        }
        return hrefs;
    }

private slots:
    void init()
    {
        // Replacing the pointer also deletes the folder of the previous test with everything in
        // it.
        m_folder = std::make_unique<QTemporaryDir>();
        // Hooks set by an earlier test hold references to its local variables, which are gone by
        // now, so they have to be dropped before anything is saved again.
        albumServices() = {};
        albumServices().filesOfPage = filesOfTestPage;
        albumServices().copyPageFile = copyTestPage;
        // Undoes the folder that newAlbumByteForByte sets, as this setting outlives a test too.
        setAppFolder("");
    }

    void newAlbumByteForByte()
    {
        // A fixed folder, because the whole package text is compared below and must not depend on
        // where the program lies.
        setAppFolder("/opt/lv");
        writeFile(file("Trip_opf_files/_fdname.flp"), "");
        TestAlbum album;
        album.create(file("Trip.opf"));
        QVERIFY(album.provider.SaveOpfFile(file("Trip.opf"), false));
        // The temporary folder has another name in each run. Putting a fixed path in its place
        // makes size and checksum repeatable.
        const QByteArray text =
            readFile(file("Trip.opf")).replace(m_folder->path().toUtf8(), "/home/u");
        // The size is compared first because it says more than a checksum when it fails. An
        // intended change to what a new album contains needs both values renewed.
        QCOMPARE(text.size(), 2531);
        QCOMPARE(md5(text), "b4c7aa538b9e2072496ff588224f8abe");
    }

    void referencesOfASaveInPlace()
    {
        // The folder of the album decides how a page is written: D/Al/x.jpg becomes x.jpg, while
        // D/O/z.jpg lies outside and keeps its full path.
        makeAlbum(file("D/Al/S.opf"), {});
        TestAlbum album;
        QVERIFY(album.open(file("D/Al/S.opf")));
        TestContent *main = album.root.add({}, {});
        // Of the seven names added below, this is the one that exists on disk. Its "&amp;" is part
        // of the file name and must not be turned into "&" by the save.
        writeFile(file("D/Al/Tom &amp; Jerry.jpg"), ""); // as browsers name it
        for (const char *name :
             {"D/Al/x.jpg", "D/Al/S_opf_files/y.jpg", "D/O/z.jpg", "D/al/x.jpg", "D/Al/www.a.jpg",
              "D/Al/Salt & <1> \"x\".jpg", "D/Al/Tom &amp; Jerry.jpg"})
            main->add(PageFile, file(name));
        QVERIFY(album.provider.Save(file("D/Al/S.opf")));
        QCOMPARE(hrefs(file("D/Al/S.opf")),
                 (QStringList {"x.jpg", "S_opf_files/y.jpg", file("D/O/z.jpg"), file("D/al/x.jpg"),
                               "./www.a.jpg", "Salt & <1> \"x\".jpg", "Tom &amp; Jerry.jpg"}));
    }

    void completeSaveWithClashingNames()
    {
        // Three different pictures share one name, and the letter inside tells which of them a
        // copy came from. The first dot in "8.11" checks that a number is put before the
        // extension: "8.11 sea1.jpg", not "81.11 sea.jpg".
        writeFile(file("A/8.11 sea.jpg"), "A");
        writeFile(file("B/8.11 sea.jpg"), "B");
        writeFile(file("C/pics/8.11 sea.jpg"), "C");
        writeFile(file("C/p.flp"), "pics/8.11 sea.jpg");
        writeFile(file("C/q.flp"), "pics/8.11 sea.jpg");
        makeAlbum(
            file("source.opf"),
            {file("A/8.11 sea.jpg"), file("B/8.11 sea.jpg"), file("C/p.flp"), file("C/q.flp")});
        TestAlbum album;
        QVERIFY(album.open(file("source.opf")));
        album.settings.bookBackground->texture = file("B/8.11 sea.jpg"); // lets the pages choose
        QVERIFY(album.provider.SaveOpfFile(file("new/T.opf"), true));
        // The page from A takes the plain name and the page from B gets 1. The book background,
        // the same file as the page from B, gets a copy of its own with 2, after the pages. The
        // picture from C gets 3 once, and both p.flp and q.flp refer to that one copy.
        QCOMPARE(filesBelow(file("new/T_opf_files")),
                 (QMap<QString, QByteArray> {{"8.11 sea.jpg", "A"},
                                             {"8.11 sea1.jpg", "B"},
                                             {"8.11 sea2.jpg", "B"},
                                             {"8.11 sea3.jpg", "C"},
                                             {"p.flp", "8.11 sea3.jpg"},
                                             {"q.flp", "8.11 sea3.jpg"}}));
        QCOMPARE(hrefs(file("new/T.opf")),
                 (QStringList {"T_opf_files/8.11 sea.jpg", "T_opf_files/8.11 sea1.jpg",
                               "T_opf_files/p.flp", "T_opf_files/q.flp"}));
    }

    // Albums go onto disks that refuse some characters, and names longer than 255 bytes.
    void completeSaveWithAwkwardNames()
    {
        // 251 letters and ".jpg" make exactly 255 bytes, so the name fits as it is but leaves no
        // room for a number.
        const QString longName = QString(251, 'n') + ".jpg";
        makeAlbum(file("s.opf"),
                  {"Rome 12:30?.jpg", "a/" + longName, "b/" + longName, " Oma.jpg "});
        // The files are created under the names that the package gives back, so each reference
        // leads to a file however its blanks were written.
        for (const QString &name : hrefs(file("s.opf")))
            writeFile(file(name), "1");
        TestAlbum album;
        QVERIFY(album.open(file("s.opf")));
        QVERIFY(album.provider.SaveOpfFile(file("T.opf"), true));
        // Changing a name is no error and is not reported as one.
        QCOMPARE(album.provider.error(), "");
        // The second long name loses one letter for its number: 250 letters, "1" and ".jpg" are
        // 255 bytes again. Characters that some disks refuse become "_", and the blanks around "
        // Oma.jpg " go. The list is in the sorted order of the map's keys.
        QCOMPARE(filesBelow(file("T_opf_files")).keys(),
                 (QStringList {"Oma.jpg", "Rome 12_30_.jpg", longName.sliced(1).replace(".", "1."),
                               longName}));
    }

    // What they link to comes along; a missing picture is not replaced by another of its name. The
    // second save replaces the folder that the files lie in.
    void completeSaveOfWebPages()
    {
        // "../b.jpg" exists, but "b.jpg" beside the page does not. In one folder both would be
        // called b.jpg, so the missing one has to become b1.jpg, or the page would suddenly show
        // the other picture.
        writeFile(file("s_opf_files/site/a.html"),
                  "<img src=../b.jpg><img src=b.jpg><a href=c.html#d><a href=f.flp>");
        // This page links back to a.html, so following the links must notice files that it has
        // already met, or it would not end.
        writeFile(file("s_opf_files/site/c.html"), "<a href=a.html><a href=e.pdf>");
        writeFile(file("s_opf_files/site/e.pdf"), "2");
        writeFile(file("s_opf_files/site/f.flp"), "g.jpg");
        writeFile(file("s_opf_files/site/g.jpg"), "3");
        writeFile(file("s_opf_files/b.jpg"), "1");
        // The first round starts from the files in site/, the second from the flat copy that the
        // first one made. Both must give the same result, so saving again changes no names.
        for (const char *page : {"s_opf_files/site/a.html", "s_opf_files/a.html"}) {
            makeAlbum(file("links.opf"), {page});
            TestAlbum album;
            QVERIFY(album.open(file("links.opf")));
            QVERIFY(album.provider.SaveOpfFile(file("s.opf"), true));
            QCOMPARE(
                filesBelow(file("s_opf_files")),
                (QMap<QString, QByteArray> {
                    {"a.html", "<img src=b.jpg><img src=b1.jpg><a href=c.html#d><a href=f.flp>"},
                    {"b.jpg", "1"},
                    {"c.html", "<a href=a.html><a href=e.pdf>"},
                    {"e.pdf", "2"},
                    {"f.flp", "g.jpg"},
                    {"g.jpg", "3"}}));
        }
    }

    // What the file does not say of a page is the album's default.
    void whatDiffersFromTheDefaultIsKept()
    {
        CopfBook book;
        book.setAttribute("centerfold", QString("yes"));
        // None of these pages says anything about centerfold or index, so what they have after
        // opening comes from defaults.
        for (const char *page : {"front.flp", "a.jpg", "b.jpg", "back.flp"}) {
            CopfPage *written = book.newOpfPage(-1);
            written->setAttribute("media-type", PageFile);
            written->setAttribute("href", page);
        }
        QVERIFY(CopfFile(&book).SaveToOpf(file("A.opf")));
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        // The covers are not among children of pages(), so children[0] is a.jpg, which is item 1
        // of the package.
        album.pages()->children[0]->centerfold = true;
        album.root.children[0]->index = true; // a cover that the index lists
        QVERIFY(album.provider.Save(file("A.opf")));
        // Gives an empty string for an attribute that is not there, so "" below means that the
        // package is silent on it. The album is captured by reference, and after the next open the
        // values come from the file just saved.
        const auto value = [&](int page, const char *name) {
            const CItemAttr *attribute = album.provider.GetItem(page)->getAttribute(name);
            return attribute ? attribute->value : QString();
        };
        QVERIFY(album.open(file("A.opf")));
        QCOMPARE(value(0, "centerfold"), "");
        QCOMPARE(value(0, "index"), "yes");
        // The album says "yes", yet a.jpg has it written out and b.jpg gets "no". For index, the
        // cover that was changed is the one that gets an entry, and b.jpg has none.
        QCOMPARE(value(1, "centerfold"), "yes");
        QCOMPARE(value(2, "centerfold"), "no");
        QCOMPARE(value(2, "index"), "");
    }

    void aDamagedPageMayNameItself()
    {
        // The one reference in the page resolves to s/p.flp, the page itself. A save that followed
        // it without remembering where it had been would never come back.
        writeFile(file("s/p.flp"), "p.flp");
        makeAlbum(file("s/s.opf"), {"p.flp"});
        TestAlbum album;
        QVERIFY(album.open(file("s/s.opf")));
        QVERIFY(album.provider.SaveOpfFile(file("T.opf"), true));
        QCOMPARE(hrefs(file("T.opf")), QStringList {"T_opf_files/p.flp"});
    }

    void theSavedCopyStandsAlone()
    {
        writeFile(file("A/A_opf_files/one.jpg"), "1");
        writeFile(file("A/A_opf_files/paper.jpg"), "2");
        writeFile(file("A/A_opf_files/song.mp3"), "3");
        makeAlbum(file("A/A.opf"), {"A_opf_files/one.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A/A.opf")));
        TestContent *page = album.pages()->children[0];
        // The page now uses three files of A's folder: picture, paper and sound. The sound is used
        // a second time as music of the whole album.
        page->texture = file("A/A_opf_files/paper.jpg");
        page->music = file("A/A_opf_files/song.mp3");
        album.settings.miscellaneous->backgroundMusic = true;
        album.settings.miscellaneous->musicFiles = QStringList {file("A/A_opf_files/song.mp3")};
        const auto before = filesBelow(file("A"));

        QVERIFY(album.provider.SaveOpfFile(file("B/B.opf"), true));
        // After the save the open album works with the copies. The edit below goes through
        // page->url, so it would land in A if this reference still led there.
        QCOMPARE(page->url, file("B/B_opf_files/one.jpg"));
        QCOMPARE(album.root.flushed, 1);
        writeFile(page->url, "edited");
        QVERIFY(album.provider.Save(file("B/B.opf")));
        QCOMPARE(filesBelow(file("A")), before);
        // With no full path in the package, the album can be moved as a whole, which the rename
        // below does.
        QVERIFY(!readFile(file("B/B.opf")).contains(m_folder->path().toUtf8()));

        QVERIFY(QDir().rename(file("B"), file("C")));
        // Opened as a new album from C, so a reference that still led to B would find nothing.
        TestAlbum moved;
        QVERIFY(moved.open(file("C/B.opf")));
        page = moved.pages()->children[0];
        QCOMPARE(readFile(page->url), "edited");
        QCOMPARE(readFile(page->texture), "2");
        QCOMPARE(readFile(page->music), "3");
        QCOMPARE(readFile(moved.settings.miscellaneous->musicFiles.value(0)), "3");
    }

    // The album takes its pictures from the very folder that the save replaces.
    void completeSaveOverItsOwnSources()
    {
        writeFile(file("A_opf_files/one.jpg"), "1");
        makeAlbum(file("A.opf"), {"A_opf_files/one.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        // Saving as links makes the open album B.opf while its picture stays in A_opf_files.
        // Without this step the next save would be one onto the album's own name, which is another
        // case.
        QVERIFY(album.provider.SaveOpfFile(file("B.opf"), false));
        // The picture has to be copied before its folder makes way for the new one.
        QVERIFY(album.provider.SaveOpfFile(file("A.opf"), true));
        QCOMPARE(readFile(file("A_opf_files/one.jpg")), "1");
        QCOMPARE(hrefs(file("A.opf")), QStringList {"A_opf_files/one.jpg"});
    }

    void stopKeepsTheOldAlbum()
    {
        // A progress window whose Stop button is pressed once the third file is being copied. It
        // refers to variables of the test, so it must not live longer than the test function.
        class Window final : public ISaveProgress
        {
        public:
            void setOperation(int, qint64, const QString &) override { }
            bool stopPressed() const override
            {
                // Adding the bool counts just the questions that were answered with yes; earlier
                // ones leave the counter at 0.
                asked += m_thirdFile;
                return m_thirdFile;
            }
            std::atomic<int> &asked;
            std::atomic<bool> &m_thirdFile;
            Window(std::atomic<int> &asked, std::atomic<bool> &thirdFile)
                : asked(asked)
                , m_thirdFile(thirdFile)
            {
            }
        };
        std::atomic<int> asked = 0;
        std::atomic<bool> thirdFile = false;
        albumServices().createSaveProgress = [&](int, qint64, const QString &) {
            return std::make_unique<Window>(asked, thirdFile);
        };
        // Called for 3.flp, the one page file among the sources. It waits until Stop has been
        // asked about, so the question must come from another thread than the copying, or the test
        // would hang here.
        albumServices().copyPageFile = [&](const QString &, const QString &target,
                                           const auto &...) {
            writeFile(target, "");
            thirdFile = true;
            while (asked == 0)
                QThread::msleep(1);
            QThread::msleep(20); // until the answer has arrived
            // The copy itself reports success, so the save can fail only because of Stop.
            return true;
        };

        writeFile(file("T_opf_files/old.jpg"), "old");
        makeAlbum(file("T.opf"), {"T_opf_files/old.jpg"});
        for (const char *name : {"s/1.jpg", "s/2.jpg", "s/3.flp", "s/4.jpg"})
            writeFile(file(name), name);
        makeAlbum(file("s/s.opf"), {"1.jpg", "2.jpg", "3.flp", "4.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("s/s.opf")));
        // Marked as changed so that the check further down can see whether a save that was stopped
        // clears the mark.
        album.provider.getOpfFile()->SetModified(true);
        const auto before = filesBelow(m_folder->path());

        QVERIFY(!album.provider.SaveOpfFile(file("T.opf"), true));
        QCOMPARE(filesBelow(m_folder->path()), before);
        // filesBelow lists files and would miss an empty folder. This list has the hidden entries
        // too, so a leftover .T_opf_files.new would show. "s" comes first because QDir sorts names
        // without regard to case.
        QCOMPARE(QDir(m_folder->path())
                     .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 (QStringList {"s", "T.opf", "T_opf_files"}));
        QVERIFY(album.provider.getOpfFile()->IsModified());
        // The pages must still lead to their sources after the stop, not to copies that were
        // cleared away.
        QVERIFY(album.provider.Save(file("s/s.opf")));
        QCOMPARE(hrefs(file("s/s.opf")), (QStringList {"1.jpg", "2.jpg", "3.flp", "4.jpg"}));
    }

    void fullDiskKeepsTheOldAlbum()
    {
        writeFile(file("T_opf_files/old.jpg"), "old");
        makeAlbum(file("T.opf"), {"T_opf_files/old.jpg"});
        writeFile(file("s/one.jpg"), "1");
        makeAlbum(file("s/s.opf"), {"one.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("s/s.opf")));
        album.provider.getOpfFile()->SetModified(true);
        const auto before = filesBelow(m_folder->path());
        // This hook runs when the new folder exists but its pictures are not yet copied. The link
        // takes the name of the coming copy and leads to /dev/full, where each write fails for
        // lack of space. Returning nullptr means a save without a progress window.
        albumServices().createSaveProgress = [this](int, qint64, const QString &) {
            QFile::link("/dev/full", file(".T_opf_files.new/one.jpg"));
            return nullptr;
        };
        QVERIFY(!album.provider.SaveOpfFile(file("T.opf"), true));
        QVERIFY(album.provider.error().contains("disk is full"));
        {
            // Now the package itself cannot be written, neither under a new name nor in place. The
            // braces end the limit before the checks that follow.
            const LimitedFileSize packageDoesNotFit(100);
            QVERIFY(!album.provider.SaveOpfFile(file("T.opf"), false));
            QVERIFY(!album.provider.Save(file("s/s.opf")));
            QCOMPARE(album.provider.error(), "Cannot write file " + file("s/s.opf"));
        }
        QCOMPARE(filesBelow(m_folder->path()), before);
        QVERIFY(album.provider.getOpfFile()->IsModified());
        // The failed saves went to T.opf too, and the open album must still belong to s/.
        QCOMPARE(album.provider.getBasePath(), file("s/"));
    }

    void missingFilesKeepTheirPlace()
    {
        writeFile(file("here.jpg"), "1");
        writeFile(file("huge.jpg"), QByteArray(50000, 'x'));
        // Three fates in one album: a file that is not there, one that can be copied, and one that
        // is too large for the limit set below.
        makeAlbum(file("s.opf"), {"/unplugged/disk.jpg", "here.jpg", "huge.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("s.opf")));
        // The "//" inside the query must survive, so the address may not be tidied up like a file
        // path.
        const QString song = "https://example.org/a.mp3?from=//b";
        album.settings.miscellaneous->musicFiles = QStringList {song};
        album.settings.miscellaneous->backgroundMusic = true;
        TestContent *page = album.pages()->children[1];
        page->texture = "papers/lost.jpg"; // as opening has left it
        QVERIFY(album.provider.Save(file("s.opf")));
        // Item 2 is here.jpg, after the front cover and the unplugged page. Saving in place leaves
        // the lost paper as it was, relative to the same folder.
        QCOMPARE(album.provider.GetItem(2)->getResourceFile(), "papers/lost.jpg");
        {
            const LimitedFileSize largestOnThatDisk(40000);
            // Files that cannot be copied do not make the save fail: it returns true and names
            // them in error().
            QVERIFY(album.provider.SaveOpfFile(file("new/T.opf"), true));
        }
        const QString error = album.provider.error();
        for (const QString &missing :
             {QString("/unplugged/disk.jpg"), file("huge.jpg"), file("papers/lost.jpg")})
            QVERIFY2(error.contains(missing), qPrintable(missing));
        // Pages without a copy stay in their order and get their full path, as the package now
        // lies in another folder.
        QCOMPARE(hrefs(file("new/T.opf")),
                 (QStringList {"/unplugged/disk.jpg", "T_opf_files/here.jpg", file("huge.jpg")}));
        // The album has moved to new/, where "papers/lost.jpg" would mean another file, so the
        // reference has become a full path.
        QCOMPARE(page->texture, file("papers/lost.jpg"));
        QVERIFY(readFile(file("new/T.opf")).contains("<item href = \"" + song.toUtf8() + "\"/>"));
    }

    void aDamagedPackageChangesNothing()
    {
        makeAlbum(file("A.opf"), {"one.jpg"});
        writeFile(file("x.opf"), "Dear diary");
        // A well-formed package whose one page is XHTML, the kind that an e-book has. Being
        // readable is not enough to be opened here.
        const QByteArray book = "<package><manifest><item id='a' href='a.xhtml' "
                                "media-type='application/xhtml+xml'/></manifest>"
                                "<spine><itemref idref='a'/></spine></package>";
        writeFile(file("book.opf"), book);
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(!album.provider.CanOpen(file("x.opf")));
        QVERIFY(!album.provider.OpenOpfFile(file("x.opf")));
        QCOMPARE(album.provider.error(), "Parsing error for file " + file("x.opf"));
        QVERIFY(!album.provider.OpenOpfFile(file("book.opf"))); // it would be saved as an album
        QVERIFY(!album.provider.OpenOpfFile(file("missing.opf")));
        // A missing file gives no message, and the one about x.opf is no longer there.
        QCOMPARE(album.provider.error(), "");
        // Two covers and one page: the album opened first is still complete after three failed
        // attempts and can be saved below.
        QCOMPARE(album.provider.Count(), 3);
        QVERIFY(album.provider.Save(file("A.opf")));
        QCOMPARE(hrefs(file("A.opf")), QStringList {"one.jpg"});
        QCOMPARE(readFile(file("x.opf")), "Dear diary");
    }

    // Pages that the editor cannot show stay in the album, at their places.
    void foreignPagesAreKept()
    {
        CopfBook book;
        // Returns the page so that a caller can set further attributes on it.
        const auto add = [&](const QString &href, const QString &mediaType) {
            CopfPage *page = book.newOpfPage(-1);
            page->setAttribute("href", href);
            page->setAttribute("media-type", mediaType);
            return page;
        };
        // The covers have names here, unlike those of makeAlbum, so hrefs shows the whole order.
        add("front.flp", PageFile);
        add("a.jpg", PageFile);
        add("b.jpg", PageFile);
        add("web.html", "text/html")->setAttribute("bookmark", "me");
        add("www.example.org", "text/html");
        add("c.jpg", PageFile);
        add("back.flp", PageFile);
        QVERIFY(CopfFile(&book).SaveToOpf(file("A.opf")));

        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        // The second save starts from what the first one made of the package, so pages that were
        // lost or moved by it would show up now.
        for (int save = 0; save < 2; ++save) {
            QVERIFY(album.provider.Save(file("A.opf")));
            QCOMPARE(hrefs(file("A.opf")),
                     (QStringList {"front.flp", "a.jpg", "b.jpg", "web.html", "www.example.org",
                                   "c.jpg", "back.flp"}));
        }
        QVERIFY(readFile(file("A.opf")).contains("bookmark = \"me\""));
        album.bind(); // builds the tree from the saved package
        TestContent *main = album.pages();
        // The tree holds just a.jpg, b.jpg and c.jpg, so children[1] is b.jpg. The two web pages
        // followed it in the package and must now stand between a.jpg and c.jpg.
        main->RemoveContent(main->children[1], false);
        QVERIFY(album.provider.Save(file("A.opf")));
        QCOMPARE(hrefs(file("A.opf")),
                 (QStringList {"front.flp", "a.jpg", "web.html", "www.example.org", "c.jpg",
                               "back.flp"}));
    }

    void theHandOffLeavesTheOpenAlbumAlone()
    {
        makeAlbum(file("A/A.opf"), {"one.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A/A.opf")));
        album.provider.getOpfFile()->SetModified(true);
        // The last argument makes this a copy for somebody else: the package is written, but the
        // open album keeps its folder and stays marked as changed.
        QVERIFY(album.provider.SaveOpfFile(file("work.opf"), false, false));
        // work.opf lies outside A/, so the reference that was "one.jpg" is written as a full path.
        QCOMPARE(hrefs(file("work.opf")), QStringList {file("A/one.jpg")});
        QVERIFY(album.provider.getOpfFile()->IsModified());
        QCOMPARE(album.provider.getBasePath(), file("A/"));
        QVERIFY(album.provider.Save(file("A/A.opf")));
        QVERIFY(readFile(file("A/A.opf")).contains("meta name = \"unique-identifier\""));
    }

    void pictureFolders()
    {
        for (const char *name :
             {"A.jpg", "b.JPG", "c.png", "d.gif", "e.jpeg", "f.Jpg", "notes.txt", "www.g.jpg"})
            writeFile(file(name), "");
        const auto names = [](const TestAlbum &album) {
            QStringList names;
            for (int i = 0; i < album.provider.Count(); ++i)
                names << album.provider.GetItem(i)->getHref();
            // Cuts off the three items before the pictures and the two after them: with four
            // pictures there are 9 items, and mid(3, 4) returns the four.
            return names.mid(3, names.size() - 5).join(' ');
        };
        TestAlbum album;
        QVERIFY(album.openFolder(m_folder->path()));
        // The extension counts in small or in capital letters, but f.Jpg mixes them and is left
        // out, like the gif, the jpeg and the text file.
        QCOMPARE(names(album), "A.jpg b.JPG c.png ./www.g.jpg");
        QCOMPARE(album.provider.getBasePath(), m_folder->path() + "/");
        // Opening the folder finds a package of this name and takes the album from it instead of
        // building a new one.
        QVERIFY(album.provider.Save(file("lorvaln.opf")));

        writeFile(file("Z.bmp"), "");
        writeFile(file("a2.jpg"), "");
        QVERIFY(album.openFolder(m_folder->path())); // no list: nobody knows what is new
        QCOMPARE(names(album), "A.jpg b.JPG c.png ./www.g.jpg");
        QVERIFY(!album.provider.getOpfFile()->IsModified());
        // The list names the pictures known so far, with Windows line ends. a2.jpg and Z.bmp are
        // neither in it nor in the album, so they are new. c.png is not in the list either, but it
        // has a page and must not be added again.
        writeFile(file("lorvaln_opf_files/fileList.lst"), "A.jpg\r\nb.JPG\r\n");
        QVERIFY(QFile::rename(file("c.png"), file("C.png"))); // its page finds it all the same
        QVERIFY(album.openFolder(m_folder->path() + "/"));
        // New pictures go to the end in their own order, without regard to case. The page of the
        // renamed file keeps the name "c.png".
        QCOMPARE(names(album), "A.jpg b.JPG c.png ./www.g.jpg a2.jpg Z.bmp");
        QVERIFY(album.provider.getOpfFile()->IsModified());
        // A second name for the file, as on a disk that ignores case.
        std::filesystem::create_hard_link(file("b.JPG").toStdString(), file("B.jpg").toStdString());
        QVERIFY(album.openFolder(m_folder->path()));
        QCOMPARE(names(album), "A.jpg b.JPG c.png ./www.g.jpg a2.jpg Z.bmp");
        QVERIFY(QFile::remove(file("B.jpg")));

        // The program ended after A.jpg had been edited.
        writeFile(file("A.flp"), "<IMG STYLE=\"top:0\"\r\nSRC=\"A.jpg\">");
        // A.flp refers to A.jpg, so it takes over that picture's place instead of being added as a
        // new page.
        QVERIFY(album.openFolder(m_folder->path()));
        QCOMPARE(names(album), "A.flp b.JPG c.png ./www.g.jpg a2.jpg Z.bmp");
        QVERIFY(QFile::remove(file("lorvaln.opf"))); // or before the album was ever saved
        QVERIFY(album.openFolder(m_folder->path()));
        // Without a package the order comes from the names alone, regardless of case and of the
        // "./" prefix. C.png has its present name now, and A.jpg is still represented by A.flp.
        QCOMPARE(names(album), "A.flp a2.jpg b.JPG C.png ./www.g.jpg Z.bmp");
    }

    // A save had put the old folder aside, and could not put it back when it failed.
    void theOldFolderComesBack()
    {
        // A_opf_files itself is not there, so opening has to bring this folder back before the
        // page can find its picture.
        writeFile(file(".A_opf_files.old/one.jpg"), "1");
        makeAlbum(file("A.opf"), {"A_opf_files/one.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QCOMPARE(readFile(album.pages()->children[0]->url), "1");
    }

    void anAbandonedSaveIsClearedAway()
    {
        makeAlbum(file("A.opf"), {"one.jpg"});
        writeFile(file(".A_opf_files.new/one.jpg"), "1");
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(QFileInfo::exists(file(".A_opf_files.new"))); // another editor may be at it
        // Both the file and the folder are made two hours old. The first opening kept them while
        // they were fresh, so age is what tells an abandoned save from one that is going on.
        for (const char *old : {".A_opf_files.new/one.jpg", ".A_opf_files.new"})
            std::filesystem::last_write_time(file(old).toStdString(),
                                             std::filesystem::file_time_type::clock::now()
                                                 - std::chrono::hours(2));
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(!QFileInfo::exists(file(".A_opf_files.new")));
    }

    // All else of the album stays where it is.
    void albumsWithLinksShareNoPages()
    {
        // Saving as links treats the two pages differently: the picture stays in photos/, while
        // the page file is copied, since editing a shared one would change both albums.
        writeFile(file("photos/a.jpg"), "a");
        writeFile(file("photos/a.flp"), "a.jpg");
        writeFile(file("New_opf_files/a.flp"), "another album's");
        makeAlbum(file("Old.opf"), {"photos/a.flp", "photos/a.jpg"});
        makeAlbum(file("New.opf"), {"New_opf_files/a.flp"});
        const QByteArray replaced = readFile(file("New.opf"));
        TestAlbum album;
        QVERIFY(album.open(file("Old.opf")));
        QString link; // from page to page
        // Asks for the link to the page being copied, which shows what another page would have to
        // write to reach it: the new name a1.flp, without a folder.
        albumServices().copyPageFile = [&](const QString &source, const QString &target,
                                           const NewReference &newName,
                                           const NewReference &newLink) {
            link = newLink(source);
            return copyTestPage(source, target, newName, newLink);
        };
        QVERIFY(album.provider.SaveOpfFile(file("New.opf"), false));
        // a.flp is taken by the album being replaced, whose folder stays in a save as links, so
        // the copy is numbered.
        const QString own = file("New_opf_files/a1.flp");
        QCOMPARE(album.pages()->children[0]->url, own);
        QCOMPARE(link, "a1.flp");
        QCOMPARE(hrefs(file("New.opf")),
                 QStringList({"New_opf_files/a1.flp", file("photos/a.jpg")}));
        // The copy lies in another folder than its source, so "a.jpg" had to become the full path.
        QCOMPARE(readFile(own), file("photos/a.jpg").toUtf8());
        QCOMPARE(readFile(file("New_opf_files/a.flp")), "another album's");
        QCOMPARE(readFile(inTrash("New.opf")), replaced);

        QVERIFY(album.provider.SaveOpfFile(file("New.opf"), false)); // its own name now
        // Still a.flp and a1.flp: a page that already belongs to this album is not copied once
        // more.
        QCOMPARE(filesBelow(file("New_opf_files")).size(), 2);
    }

    void aReplacedAlbumGoesToTheTrash()
    {
        writeFile(file("Trip_opf_files/only.jpg"), "only");
        makeAlbum(file("Trip.opf"), {"Trip_opf_files/only.jpg"});
        const QByteArray replaced = readFile(file("Trip.opf"));
        writeFile(file("a.jpg"), "a");
        // This album also uses a picture from the folder that it is about to replace.
        makeAlbum(file("A.opf"), {"a.jpg", "Trip_opf_files/only.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        const auto before = filesBelow(m_folder->path());

        const QByteArray trash = qgetenv("XDG_DATA_HOME");
        QVERIFY(QDir(trash).removeRecursively());
        // An ordinary file where the data folder should be makes it impossible to create a Trash.
        writeFile(trash, "no folder");
        QVERIFY(!album.provider.SaveOpfFile(file("Trip.opf"), true));
        QVERIFY(album.provider.error().contains("could not be moved to the Trash"));
        // With no Trash the save has to give up before it touches the old album, and it must leave
        // nothing of its own behind.
        QCOMPARE(filesBelow(m_folder->path()), before);
        QVERIFY(QFile::remove(trash));

        QVERIFY(album.provider.SaveOpfFile(file("Trip.opf"), true));
        QCOMPARE(readFile(inTrash("Trip.opf")), replaced);
        QCOMPARE(readFile(inTrash("Trip_opf_files/only.jpg")), "only");
        // only.jpg is now in the Trash and in the new folder: the picture was taken over from the
        // album that was replaced.
        QCOMPARE(filesBelow(file("Trip_opf_files")).keys(), QStringList({"a.jpg", "only.jpg"}));

        // Whenever a program is stopped, there is an album of that name.
        {
            // Hides the outer album on purpose of this block alone. After moveToTrash the files
            // are in their old places as before, so a program stopped right then leaves the album
            // usable.
            ReplacedAlbum album(file("Trip.opf"));
            const auto whole = filesBelow(m_folder->path());
            QVERIFY(album.moveToTrash(false));
            QCOMPARE(filesBelow(m_folder->path()), whole);
        }
    }

    void ontoItsOwnNameAllFilesStay_data()
    {
        // path is the name to save to. Where hasPackage is false, Trip.opf is deleted after
        // opening, and the album can be recognised by its folder alone.
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("hasPackage");
        QTest::newRow("as it was opened") << "Trip.opf" << true;
        QTest::newRow("by way of a link") << "link/Trip.opf" << true;
        QTest::newRow("in other letters, where the disk ignores case") << "trip.opf" << true;
        QTest::newRow("by way of a link, before it was ever saved") << "link/Trip.opf" << false;
    }
    void ontoItsOwnNameAllFilesStay()
    {
        QFETCH(QString, path);
        QFETCH(bool, hasPackage);
        // No page uses .hidden.jpg, and sub/a.jpg has the same name as another picture. A save
        // that rebuilt the folder would drop the one and rename the other.
        for (const char *name : {"Trip_opf_files/a.jpg", "Trip_opf_files/sub/a.jpg",
                                 "Trip_opf_files/.hidden.jpg", "b.jpg"})
            writeFile(file(name), name);
        QVERIFY(QFile::link(m_folder->path(), file("link")));
        makeAlbum(file("Trip.opf"), {"Trip_opf_files/a.jpg", "Trip_opf_files/sub/a.jpg", "b.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("Trip.opf")));
        if (!hasPackage)
            QVERIFY(QFile::remove(file("Trip.opf")));
        else if (!QFileInfo::exists(file(path))) // both names lead to the same file
            std::filesystem::create_hard_link(file("Trip.opf").toStdString(),
                                              file(path).toStdString());
        const auto filesBefore = filesBelow(file("Trip_opf_files"));
        // Other tests have left files in the Trash, so it is compared with its earlier state
        // instead of being expected empty.
        const auto trashBefore = filesBelow(qEnvironmentVariable("XDG_DATA_HOME"));
        QVERIFY(album.provider.SaveOpfFile(file(path), true));
        QCOMPARE(filesBelow(file("Trip_opf_files")), filesBefore);
        QCOMPARE(filesBelow(qEnvironmentVariable("XDG_DATA_HOME")), trashBefore);
        // Although the save is complete, b.jpg is not copied into the folder: onto its own name an
        // album keeps its references.
        QCOMPARE(hrefs(file("Trip.opf")),
                 QStringList({"Trip_opf_files/a.jpg", "Trip_opf_files/sub/a.jpg", "b.jpg"}));
    }

    void openedThroughALinkItsFolderStays()
    {
        writeFile(file("Trip_opf_files/a.jpg"), "a");
        makeAlbum(file("Trip.opf"), {"Trip_opf_files/a.jpg"});
        QDir().mkpath(file("desk"));
        QVERIFY(QFile::link(file("Trip.opf"), file("desk/My trip.opf")));
        TestAlbum album; // which looks for its pictures beside the link
        QVERIFY(album.open(file("desk/My trip.opf")));
        // The album expects its picture in desk/Trip_opf_files, which does not exist. The target
        // must be recognised as the file behind the link, or its folder would be replaced by one
        // without the picture.
        QVERIFY(album.provider.SaveOpfFile(file("Trip.opf"), true));
        QCOMPARE(readFile(file("Trip_opf_files/a.jpg")), "a");
        QCOMPARE(hrefs(file("Trip.opf")), QStringList("Trip_opf_files/a.jpg"));
    }

    // Only its pictures are on the other disk, and a link leads there.
    void renamedFolderOfTheOpenAlbumIsKept_data()
    {
        QTest::addColumn<bool>("complete");
        QTest::newRow("complete") << true;
        QTest::newRow("links only") << false;
    }
    void renamedFolderOfTheOpenAlbumIsKept()
    {
        QFETCH(bool, complete);
        writeFile(file("Trip/Trip_opf_files/a.jpg"), "photo");
        makeAlbum(file("Trip/Trip.opf"), {"Trip_opf_files/a.jpg"});
        TestAlbum album;
        QVERIFY(album.provider.OpenOpfFile(file("Trip/Trip.opf")));
        album.bind();
        // The open album still refers to Trip/, so its picture looks missing although it lies in
        // Voyage/ beside the target.
        QVERIFY(QDir().rename(file("Trip"), file("Voyage")));
        const QByteArray package = readFile(file("Voyage/Trip.opf"));
        // Refused in both ways of saving, as the target's folder holds the picture that the album
        // cannot find. Under another name, below, nothing is replaced and the save goes through.
        QVERIFY(!album.provider.SaveOpfFile(file("Voyage/Trip.opf"), complete));
        QVERIFY(!album.provider.error().isEmpty());
        QCOMPARE(readFile(file("Voyage/Trip.opf")), package);
        QCOMPARE(readFile(file("Voyage/Trip_opf_files/a.jpg")), "photo");
        QVERIFY(album.provider.SaveOpfFile(file("Voyage/Other.opf"), complete));
    }

    void lostPaperIsNoReasonToRefuse()
    {
        writeFile(file("Copy_opf_files/paper.jpg"), "old copy");
        makeAlbum(file("Copy.opf"), {});
        makeAlbum(file("Trip.opf"), {});
        TestAlbum album;
        QVERIFY(album.provider.OpenOpfFile(file("Trip.opf")));
        album.bind();
        // The replaced folder has a file of the same name, as in the test above, but here it is a
        // background that is missing and not a page, and the save goes on.
        album.settings.bookBackground->texture = "/gone/paper.jpg";
        QVERIFY(album.provider.SaveOpfFile(file("Copy.opf"), true));
    }

    void anotherAlbumMaySharePictures()
    {
        writeFile(file("disk/Trip_opf_files/a.jpg"), "a");
        QVERIFY(QFile::link(file("disk/Trip_opf_files"), file("Trip_opf_files")));
        makeAlbum(file("Trip.opf"), {"Trip_opf_files/a.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("Trip.opf")));
        // The folder to be replaced is the one that the open album reaches through its link.
        // isOpenAlbum is false below, so it is not taken for a save onto the album's own name.
        QVERIFY(!album.provider.SaveOpfFile(file("disk/Trip.opf"), true));
        QCOMPARE(readFile(file("disk/Trip_opf_files/a.jpg")), "a");
        QVERIFY(!album.provider.isOpenAlbum(file("disk/Trip.opf")));
        QVERIFY(album.provider.SaveOpfFile(file("disk/Trip.opf"), false));
        // Saving as links leaves the pictures alone, and the reference keeps the path by which the
        // album knows the file, through the link.
        QCOMPARE(hrefs(file("disk/Trip.opf")), QStringList(file("Trip_opf_files/a.jpg")));
    }

    // Albums that were saved as links show them there.
    void picturesInTheAlbumsFolderKeepTheirNames()
    {
        writeFile(file("a.jpg"), "added");
        writeFile(file("Trip_opf_files/a.jpg"), "own");
        // The added picture comes first, so numbering in page order would give it the name a.jpg.
        // The picture that already lies in the target's folder has to win.
        makeAlbum(file("A.opf"), {"a.jpg", "Trip_opf_files/a.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(album.provider.SaveOpfFile(file("Trip.opf"), true));
        QCOMPARE(readFile(file("Trip_opf_files/a.jpg")), "own");
        QCOMPARE(readFile(file("Trip_opf_files/a1.jpg")), "added");
    }

    // Its picture may lie on a stick that is not there now. The open album finds it another way.
    void aLinkInTheReplacedFolderIsNotLost()
    {
        QDir().mkpath(file("Trip_opf_files"));
        // The link leads nowhere, as stick/ does not exist. There is nothing to copy, and
        // replacing the folder would throw away the one hint of where the picture is.
        QVERIFY(QFile::link(file("stick/a.jpg"), file("Trip_opf_files/a.jpg")));
        QVERIFY(QFile::link(m_folder->path(), file("link")));
        makeAlbum(file("A.opf"), {"link/Trip_opf_files/a.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(!album.provider.SaveOpfFile(file("Trip.opf"), true));
        // isSymLink looks at the link itself, so it is true even though the target is missing.
        QVERIFY(QFileInfo(file("Trip_opf_files/a.jpg")).isSymLink());
    }

    void theAlbumBehindAReplacedLinkStays_data()
    {
        QTest::addColumn<bool>("complete");
        QTest::newRow("links only") << false;
        QTest::newRow("complete") << true;
    }
    void theAlbumBehindAReplacedLinkStays()
    {
        QFETCH(bool, complete);
        writeFile(file("a.jpg"), "a");
        makeAlbum(file("A.opf"), {"a.jpg"});
        makeAlbum(file("far/Real.opf"), {"b.jpg"});
        const QByteArray real = readFile(file("far/Real.opf"));
        // The new package must take the place of the link. Writing through it would overwrite
        // far/Real.opf.
        QVERIFY(QFile::link(file("far/Real.opf"), file("Link.opf")));
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        QVERIFY(album.provider.SaveOpfFile(file("Link.opf"), complete));
        QCOMPARE(readFile(file("far/Real.opf")), real);
        QVERIFY(readFile(file("Link.opf")).contains("a.jpg"));
    }

    void backgroundsFollowTheirPictures()
    {
        makePicture(file("b & c.jpg"));
        // The reference is written with "&amp;" while the file has a plain "&"; opening has to
        // bring the two together.
        makeAlbum(file("A.opf"), {"b &amp; c.jpg"});
        TestAlbum album;
        QVERIFY(album.open(file("A.opf")));
        album.settings.bookBackground->texture = file("b & c.jpg");
        QVERIFY(album.provider.Save(file("A.opf")));
        QDir().mkpath(file("papers"));
        QVERIFY(QFile::rename(file("b & c.jpg"), file("papers/d.jpg")));
        // The list holds the old name followed by the new one. The package on disk is changed, not
        // the open album, hence the opening afterwards.
        QVERIFY(CopfFile::FollowMoves(file("A.opf"), {file("b & c.jpg"), file("papers/d.jpg")}));
        QVERIFY(album.open(file("A.opf")));
        QCOMPARE(album.settings.bookBackground->texture, file("papers/d.jpg"));
    }

    void anotherProgramIsAtWork()
    {
        makeAlbum(file("source.opf"), {});
        TestAlbum album;
        QVERIFY(album.open(file("source.opf")));
        {
            // Held for the length of the block, as by another program. An empty refusal means that
            // the lock was obtained.
            const PackageLock lock(file("Trip.opf"));
            QVERIFY(lock.refusal().isEmpty());
            writeFile(file(".Trip_opf_files.old/one.jpg"), "1"); // the other one is half-way
            for (const bool complete : {false, true})
                QVERIFY(!album.provider.SaveOpfFile(file("Trip.opf"), complete));
            QVERIFY(
                album.provider.error().startsWith("Another window of albumsavetest is working on"));
            QVERIFY(!album.provider.CanOpen(file("Trip.opf")));
            // Without the lock, opening would bring this folder back, as in theOldFolderComesBack.
            // While another program is saving, that would disturb its work.
            QVERIFY(QFileInfo::exists(file(".Trip_opf_files.old/one.jpg")));
        }
        QVERIFY(album.provider.SaveOpfFile(file("Trip.opf"), true));

        // Killed on another computer, before the stick came here.
        const QString left = file(".Trip_opf_files.lock");
        // The file names a process on another computer, and whether that still runs cannot be
        // found out from here. A fresh lock is therefore respected, and one that is two hours old
        // is taken over.
        writeFile(left, "1\nmacLVPro\nelsewhere\n\n\n");
        QVERIFY(!album.provider.Save(file("Trip.opf")));
        std::filesystem::last_write_time(left.toStdString(),
                                         std::filesystem::file_time_type::clock::now()
                                             - std::chrono::hours(2));
        QVERIFY(album.provider.Save(file("Trip.opf")));
        QVERIFY(!QFileInfo::exists(left));
    }

    // An album from elsewhere may look like an interrupted save and lead to any file.
    void finishingASaveFollowsNoLink()
    {
        writeFile(file("mine"), "mine");
        makeAlbum(file("source.opf"), {"a.jpg"});
        // A .package inside the folder looks like a save that was stopped before its package was
        // put in place, so opening completes it.
        writeFile(file("A_opf_files/.package"), readFile(file("source.opf")));
        QVERIFY(QFile::link(file("mine"), file("A.opf")));
        TestAlbum album;
        // "mine" is no package, so opening can succeed only with the waiting one. That has to
        // replace the link A.opf instead of being written through it.
        QVERIFY(album.open(file("A.opf")));
        QCOMPARE(readFile(file("mine")), "mine");

        writeFile(file("other/.package"), "mine");
        // Here the folders themselves are links. Finishing must not take .package out of the
        // folder behind them, and discarding must not delete what is in there.
        for (const char *name : {"B_opf_files", ".B_opf_files.new"})
            QVERIFY(QFile::link(file("other"), file(name)));
        FinishInterruptedSave(file("B.opf"));
        DiscardNewPackageFolder(file("B.opf"));
        QCOMPARE(readFile(file("other/.package")), "mine");
    }

    void aKilledSaveLeavesOneWholeAlbum()
    {
        for (const char *letter : {"A", "B"}) {
            QStringList pages;
            // Album A has five pictures and B has eight, with the same names from 0.jpg on. The
            // letter inside each file shows which album it came from.
            for (int i = 0; i < (*letter == 'A' ? 5 : 8); ++i) {
                pages << QString::number(i) + ".jpg";
                writeFile(file(letter) + '/' + pages.last(), letter);
            }
            makeAlbum(file(letter) + "/source.opf", pages);
        }
        QRandomGenerator random(QRandomGenerator::global()->generate());
        for (int round = 0; round < 40; ++round) {
            QProcess saver;
            saver.start(QCoreApplication::applicationFilePath(), {"--save", m_folder->path()});
            // Matters in the first round, when there is no album yet. Later the file is there from
            // the round before, so the kill may come before the saver has done anything.
            QTRY_VERIFY(QFileInfo::exists(file("Trip.opf")));
            // Up to 60 milliseconds, so that over the rounds the kill hits different steps of a
            // save.
            QThread::usleep(random.bounded(60000));
            saver.kill();
            // The process has to be gone before the album is opened, or its lock could still count
            // as that of a running program.
            saver.waitForFinished();

            TestAlbum album;
            QVERIFY(album.open(file("Trip.opf")));
            const QList<TestContent *> pages = album.pages()->children;
            // Either album is a valid result. The first picture decides which one it is, and the
            // number of pages and the other pictures must agree with it.
            const QByteArray letter = readFile(pages[0]->url);
            QCOMPARE(pages.size(), letter == "A" ? 5 : 8);
            for (const TestContent *page : pages)
                QCOMPARE(readFile(page->url), letter);
            // Finds files left over from the other album, for instance 5.jpg to 7.jpg of B beside
            // the five pages of A.
            QCOMPARE(filesBelow(file("Trip_opf_files")).size(), pages.size());
        }
    }
};

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    // Comes before the environment is set: the child inherits HOME and XDG_DATA_HOME from the test
    // that started it, so it uses the same temporary Trash. saveForEver does not return.
    if (argc == 3 && !qstrcmp(argv[1], "--save"))
        saveForEver(argv[2]);
    const QTemporaryDir data; // on its own disk files go to the user's Trash
    qputenv("HOME", data.path().toUtf8());
    // Has to be set before the tests run, since saves move replaced albums to the Trash and
    // inTrash reads this variable.
    qputenv("XDG_DATA_HOME", data.filePath("data").toUtf8());
    AlbumSaveTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "albumsavetest.moc"
