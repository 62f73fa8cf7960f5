/*
 * Drives CImplCindral against real folders in a temporary directory and compares what it leaves on
 * disk: the project file, the Albums folder with a package and a picture folder for an album, and
 * the Overview folder. One shelf object and one temporary directory serve the tests in turn, so a
 * test starts with makeProject, which moves the shelf to another project. Several tests build the
 * state that a stopped program would leave, with plain file operations, and then let OpenShelf
 * repair it. Message boxes are closed by a timer that records their text, so a test can demand a
 * certain message or none. initTestCase has to run first, because it redirects settings and cache
 * and writes the picture that the albums refer to.
 */
#include "album/copfbook.h"
#include "album/copffile.h"
#include "album/copfpage.h"
#include "album/packageseal.h"
#include "cdbuilder/format/cinifile.h"
#include "cdbuilder/launcher/albumcd.h"
#include "cdbuilder/project/cdfolder.h"
#include "cdbuilder/project/cimplcindral.h"
#include "cdbuilder/shelf/shelfstyle.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"
#include "tests/support/files.h"

#include <QApplication>
#include <QMessageBox>
#include <QSettings>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

using namespace cdbuilder;

class ShelfControllerTest : public QObject
{
    Q_OBJECT
private:
    // Declared before the shelf and therefore destroyed after it, so the project folder still
    // exists while the shelf is being destroyed.
    QTemporaryDir m_folder;
    CImplCindral m_shelf {nullptr};
    QStringList m_messages; // shown since the test began
    // A message box runs its own event loop and blocks the call that opened it; this timer still
    // fires inside that loop and closes the box.
    QTimer m_answer;

    QString path(const QString &name) const { return m_folder.filePath(name); }
    // Hidden entries are listed too, so a forgotten working folder such as ".Sea_opf_files.new"
    // makes a comparison fail. Subfolders are not entered, and a folder that does not exist gives
    // an empty list just as an empty one does.
    static QStringList files(const QString &folder)
    {
        return QDir(folder).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }
    QStringList names() const
    {
        QStringList names;
        for (const auto &album : m_shelf.albums())
            names << album->baseName();
        return names;
    }
    // The href is relative, so beach.jpg must lie beside the .opf file. The same name written
    // again overwrites the earlier file.
    QString writeAlbum(const QString &name) const
    {
        CopfBook book;
        CopfPage *page = book.newOpfPage(-1);
        page->setAttribute("href", "beach.jpg");
        page->setAttribute("media-type", "application/x-flp");
        CopfFile(&book).SaveToOpf(path(name + ".opf"));
        return path(name + ".opf");
    }
    // The shelf gets one layer, so bookPerLayer is also the number of albums it can hold. The
    // folder is made beforehand because NewShelf fails for one that is missing, as brokenProjects
    // shows.
    bool makeProject(const QString &name, int bookPerLayer = 4)
    {
        QDir().mkpath(path(name + "/LorvaneCD"));
        return m_shelf.NewShelf(path(name + "/LorvaneCD"), bookPerLayer, 1);
    }
    // A file of the album on the CD, whether it is enciphered.
    bool isPlain(const QString &album) const
    {
        // Compares bytes with the source picture. A difference counts as enciphered, so this does
        // not show that the file could be deciphered again.
        return readFile(m_shelf.projectFolder() + "Albums/" + album + "_opf_files/beach.jpg")
            == readFile(path("beach.jpg"));
    }

private slots:
    void initTestCase()
    {
        // The settings and the cache go into the temporary folder, so that a run neither reads nor
        // changes those of the user. This has to happen before the code under test opens its
        // settings.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
        qputenv("XDG_CACHE_HOME", path("cache").toUtf8());
        makePicture(path("beach.jpg"));
        connect(&m_answer, &QTimer::timeout, this, [this] {
            // The modal widget is looked up at each tick, as the box does not exist yet when the
            // timer starts. Other modal dialogs are left alone.
            if (auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                m_messages << box->text();
                box->accept();
            }
        });
        m_answer.start(5);
    }
    // Runs before each test function and each data row, so a message from one test cannot satisfy
    // or spoil the next.
    void init() { m_messages.clear(); }

    void albumsOnTheShelf()
    {
        // Two books on one layer make room for two albums, which the third call to AddAlbumToShelf
        // runs into.
        QVERIFY(makeProject("A", 2));
        QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum("[Page] CD_ID 1")), "[Page] CD_ID 1");
        QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum("Trip"), "Нева"), "Нева");
        QCOMPARE(m_messages, QStringList());
        QCOMPARE(m_shelf.AddAlbumToShelf(path("Trip.opf")), "");
        QCOMPARE(m_messages, QStringList("This shelf can only have 2books at most!"));
        // The shelf is still full, yet this succeeds: the name differs from "[Page] CD_ID 1" in
        // letter case alone, so the album replaces that one and the count stays at 2. The
        // replacement goes to the end of the list, after "Нева".
        QCOMPARE(m_shelf.AddAlbumToShelf(path("Trip.opf"), "[PAGE] cd_id 1"), "[PAGE] cd_id 1");

        const QString project = m_shelf.projectFolder() + "LorvaneCD.mcd";
        const QStringList expected {"Нева", "[PAGE] cd_id 1"};
        QCOMPARE(names(), expected);
        // A second shelf knows nothing but what is on disk, so it shows that the bracketed name
        // and the page number survive the project file.
        CImplCindral again(nullptr);
        QVERIFY(again.OpenShelf(project));
        QCOMPARE(again.albums().size(), size_t(2));
        QCOMPARE(again.albums()[1]->baseName(), expected[1]);
        QCOMPARE(again.albums()[1]->page, "1");

        // The new name comes first and the old one second. The next call is refused because its
        // new name belongs to the other album, apart from letter case.
        QVERIFY(m_shelf.OpfRename("Rome", "Нева"));
        QVERIFY(!m_shelf.OpfRename("[page] CD_ID 1", "Rome"));
        QVERIFY(m_shelf.OpfDelete("Rome"));
        QVERIFY(m_shelf.OpfDelete("[PAGE] cd_id 1"));
        QCOMPARE(files(m_shelf.projectFolder() + "Albums"), QStringList());
        QCOMPARE(files(m_shelf.projectFolder() + "Overview"), QStringList());
        // Reopening the same project file shows that the deletions were written to it and did not
        // just change the shelf in memory.
        QVERIFY(again.OpenShelf(project));
        QVERIFY(again.albums().empty());
    }

    // The program was stopped when this much of it was done.
    void interruptedRename_data()
    {
        QTest::addColumn<bool>("hasMovedFolder");
        QTest::addColumn<bool>("isComplete");
        // The rows stand for later and later moments of one renaming: the note alone is written,
        // the picture folder has moved too, or the whole work is done except for the project file.
        QTest::newRow("noted") << false << false;
        QTest::newRow("folder") << true << false;
        QTest::newRow("all but the project") << false << true;
    }
    void interruptedRename()
    {
        QFETCH(bool, hasMovedFolder);
        QFETCH(bool, isComplete);
        // The row's name doubles as the project folder, so no row meets the files of another.
        const QString folder = QTest::currentDataTag();
        QVERIFY(makeProject(folder));
        // The "^" characters of the wanted name are replaced by "_", and AddAlbumToShelf returns
        // the name that was really used. The later steps need that one, since the files on disk
        // carry it.
        const QString name = "Trip _key_ 1";
        QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum("Trip"), "Trip ^key^ 1"), name);
        const QString project = m_shelf.projectFolder() + "LorvaneCD.mcd";
        const QString albums = m_shelf.projectFolder() + "Albums/";
        // The project file as it was before the renaming. It is written back below, because in
        // each row the program stopped before it could update this file.
        const QByteArray unaware = readFile(project);
        if (hasMovedFolder)
            QVERIFY(QDir(albums).rename(name + "_opf_files", "Rome_opf_files"));
        if (isComplete)
            QVERIFY(m_shelf.OpfRename("Rome", name));
        writeFile(project, unaware);
        // The note holds the old package name, a line break and the new one. It is written after
        // the optional OpfRename, so that call cannot have cleared it away.
        writeFile(albums + RenamingNote, name.toUtf8() + ".opx\nRome.opx");
        // The first opening has to finish the renaming. The second starts from what the first one
        // saved and must find the same album and no note, since the listing includes hidden files.
        for (int i = 0; i < 2; ++i) {
            QVERIFY(m_shelf.OpenShelf(project));
            QCOMPARE(names(), QStringList("Rome"));
            QCOMPARE(files(albums), QStringList({"Rome.opx", "Rome_opf_files"}));
            // The finished package must not report a changed file, although its name and that of
            // its picture folder are new.
            QVERIFY(!FindChangedFile(readFile(albums + "Rome.opx"), albums));
        }
    }

    // A project from somebody else may lead to the user's own files wherever a program writes.
    void linksInAForeignProject()
    {
        QVERIFY(makeProject("Foreign"));
        const QString project = m_shelf.projectFolder();
        const QString album = writeAlbum("Sea");
        QCOMPARE(m_shelf.AddAlbumToShelf(album), "Sea");
        // This folder plays the user's own files. Its contents are recorded in "before", and the
        // comparisons below notice a file that was added, removed or rewritten through a link.
        const QString pictures = path("Pictures");
        writeFile(pictures + "/one.jpg", "one");
        // The file bears the name an overview picture of Sea would get, so writing through a
        // linked overview folder would overwrite something and not merely add to it.
        writeFile(pictures + "/" + OverviewPictureName("Sea_opf_files/beach.jpg"), "two");
        const auto before = filesBelow(pictures);
        // Puts a link at a place in the project, to the Pictures folder or to one file in it.
        // Whatever is there goes first, whether folder, file or link, because QFile::link does not
        // overwrite. QVERIFY2 leaves only this lambda: the test is marked as failed but runs on.
        const auto link = [&](const QString &place, const QString &file = {}) {
            removeFolder(project + place);
            QFile::remove(project + place);
            QDir().mkpath(QFileInfo(project + place).path());
            QVERIFY2(QFile::link(pictures + file, project + place), qPrintable(place));
        };
        for (const char *folder : {"Albums/.Sea_opf_files.new", "Albums/.Sea_opf_files.old",
                                   "Overview/Sea_opf_files", "Overview/.Sea_opf_files.new"})
            link(folder);
        link("Albums/.Sea_opf_files.lock", "/one.jpg");
        // Adding Sea again replaces the album, with links already waiting at the working folders,
        // the lock file and the overview.
        QCOMPARE(m_shelf.AddAlbumToShelf(album), "Sea");
        QCOMPARE(filesBelow(pictures), before);

        // The album's own package, elsewhere.
        QVERIFY(QFile::copy(project + "Albums/Sea.opx", path("mine.opx")));
        QVERIFY(QFile::remove(project + "Albums/Sea.opx"));
        // The link leads to an exact copy, so the album still reads as before. A changed company
        // makes the package be rewritten, and that has to replace the link while mine.opx keeps
        // its bytes.
        QVERIFY(QFile::link(path("mine.opx"), project + "Albums/Sea.opx"));
        const QByteArray mine = readFile(path("mine.opx"));
        CCDAlbum changed = *m_shelf.albums()[0];
        changed.company = "Another";
        CShelfInfo settings = m_shelf.settings();
        settings.m_bSplashScreen = true;
        settings.m_strSplashPicture = path("beach.jpg");
        link("LorvaneCD/System/_Splash.bmp", "/one.jpg");
        link("LorvaneCD/System/Shelf1.tmb", "/one.jpg");
        // Even the project file is a link now. changeOptions works from the shelf in memory and
        // must put a real file here, which the later OpenShelf then reads.
        link("LorvaneCD.mcd", "/one.jpg");
        QVERIFY(m_shelf.changeOptions(changed, settings, {}));
        QVERIFY(CompressShelf({}, project + "LorvaneCD/System/Shelf1.tmb"));
        QCOMPARE(readFile(path("mine.opx")), mine);
        QCOMPARE(filesBelow(pictures), before);

        // Both the old and the new overview place are links now, and so is the note that a
        // renaming writes.
        link("Overview/Sea_opf_files");
        link("Overview/Lake_opf_files");
        link("Albums/.renaming", "/one.jpg");
        QVERIFY(m_shelf.OpfRename("Lake", "Sea"));
        QCOMPARE(filesBelow(pictures), before);
        link("Albums/Pond.opx", "/one.jpg"); // a renaming that seems to have been interrupted
        // The note asks for Lake to become Pond while Pond.opx is a link. Opening has to complete
        // this; otherwise OpfDelete("Pond") below would find no such album.
        writeFile(project + "Albums/.renaming", "Lake.opx\nPond.opx");
        QVERIFY(m_shelf.OpenShelf(project + "LorvaneCD.mcd"));
        QCOMPARE(filesBelow(pictures), before);

        for (const char *folder : {"Albums/.Pond_opf_files.removed", "Overview/Pond_opf_files",
                                   "Overview/.Pond_opf_files.removed"})
            link(folder);
        QVERIFY(m_shelf.OpfDelete("Pond"));
        QCOMPARE(filesBelow(pictures), before);
        QCOMPARE(m_messages, QStringList());

        // When one of the project's main folders is itself a link, opening is refused and the
        // message names the folder. The link is removed at the end of a round, so the next message
        // concerns the next folder.
        for (const char *folder : {"Albums", "Overview", "LorvaneCD/System"}) {
            link(folder);
            QVERIFY(!m_shelf.OpenShelf(project + "LorvaneCD.mcd"));
            QVERIFY(m_messages.takeLast().contains(folder));
            QVERIFY(QFile::remove(project + folder));
        }
        QCOMPARE(filesBelow(pictures), before);
    }

    // The program was stopped while it removed one album and added another.
    void interruptedRemoval()
    {
        QVERIFY(makeProject("I"));
        for (const char *name : {"One", "Two"})
            QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum(name)), name);
        const QString folder = m_shelf.projectFolder();
        const QDir albums(folder + "Albums");
        // One's picture folder is already set aside while its package is still there. That counts
        // as a removal under way, so opening must finish it and not bring the album back.
        QVERIFY(QDir(albums).rename("One_opf_files", ".One_opf_files.removed"));
        writeFile(albums.filePath(".Two_opf_files.removed/old.jpg"), {}); // it was added again
        // A half-copied album without a package; its working folder has to disappear without an
        // entry on the shelf.
        writeFile(albums.filePath(".Three_opf_files.new/new.jpg"), {});
        // Two's overview still lies inside its picture folder. Opening must move it to its final
        // place, and because the Overview folder is deleted next, must create that folder as well.
        QVERIFY(QDir().rename(folder + "Overview/Two_opf_files", // not yet in place
                              albums.filePath("Two_opf_files/.overview")));
        QVERIFY(removeFolder(folder + "Overview"));
        QVERIFY(m_shelf.OpenShelf(folder + "LorvaneCD.mcd"));
        QCOMPARE(names(), QStringList("Two"));
        QCOMPARE(files(albums.path()), QStringList({"Two.opx", "Two_opf_files"}));
        QCOMPARE(files(folder + "Overview"), QStringList("Two_opf_files"));
        QCOMPARE(m_messages, QStringList());
    }

    // Who burns the CD must know that anybody can open it.
    void passwordThatIsNotThere()
    {
        QVERIFY(makeProject("J"));
        for (const char *name : {"One", "Two"})
            QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum(name)), name);
        CShelfInfo settings = m_shelf.settings();
        settings.m_CDInfo.m_bEncryptAll = true;
        settings.m_CDInfo.m_bPassword = true;
        settings.m_CDInfo.m_strPassword = "secret";
        // Without its package Two cannot be changed, so enciphering fails after One has been done.
        QVERIFY(QFile::remove(m_shelf.projectFolder() + "Albums/Two.opx"));
        QVERIFY(!m_shelf.changeOptions(*m_shelf.albums()[0], settings, {}));
        // The password must not remain in the settings when part of the albums could not follow.
        // One keeps its enciphering nevertheless, and the message ends with its name.
        QVERIFY(!m_shelf.settings().m_CDInfo.m_bPassword);
        QCOMPARE(m_messages.size(), 1);
        QVERIFY2(m_messages[0].contains("The CD has no password and no expiration now")
                     && m_messages[0].endsWith("stay so: One."),
                 qPrintable(m_messages[0]));
    }

    // Switching enciphering on for the whole CD reaches the albums already there and one added
    // later. Switching it off deciphers just the album whose own option is cleared.
    void encryptAll()
    {
        QVERIFY(makeProject("B"));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        m_shelf.AddAlbumToShelf(writeAlbum("Two"));
        QVERIFY(isPlain("One"));
        CShelfInfo settings = m_shelf.settings();
        settings.m_CDInfo.m_bEncryptAll = true;
        settings.m_CDInfo.m_bPassword = true;
        settings.m_CDInfo.m_strPassword = "secret";
        CCDAlbum album = *m_shelf.albums()[0];
        album.company = "We";
        QVERIFY(m_shelf.changeOptions(album, settings, {}));
        m_shelf.AddAlbumToShelf(writeAlbum("Three"));
        for (const char *name : {"One", "Two", "Three"})
            QVERIFY2(!isPlain(name), name);
        // From here the album's own option decides. One is passed with encrypted set to false and
        // becomes plain; Two is not passed and stays enciphered.
        settings.m_CDInfo.m_bEncryptAll = false;
        album.encrypted = false;
        QVERIFY(m_shelf.changeOptions(album, settings, {}));
        QVERIFY(isPlain("One"));
        QVERIFY(!isPlain("Two"));
        QCOMPARE(m_messages, QStringList());

        const QString project = m_shelf.projectFolder() + "LorvaneCD.mcd";
        // Opening the project again replaces the albums in memory, so the checks below see what
        // was saved.
        QVERIFY(m_shelf.OpenShelf(project));
        QCOMPARE(m_shelf.albums()[0]->company, "We");
        QVERIFY(!m_shelf.albums()[0]->encrypted);
        QVERIFY(m_shelf.albums()[1]->encrypted);

        // Without a password, printing ends for every enciphered album: so its options show it.
        QVERIFY(m_shelf.albums()[1]->allowPrint);
        settings.m_CDInfo.m_bPassword = false;
        QVERIFY(m_shelf.changeOptions(*m_shelf.albums()[0], settings, {}));
        // One is plain and keeps its permission to print; Two is enciphered and loses it, although
        // changeOptions was given One.
        QVERIFY(m_shelf.OpenShelf(project));
        QVERIFY(m_shelf.albums()[0]->allowPrint);
        QVERIFY(!m_shelf.albums()[1]->allowPrint);

        // A new project has nothing of the last one.
        const QString guid = m_shelf.settings().m_CDInfo.m_strGuid;
        QVERIFY(makeProject("C"));
        QVERIFY(!m_shelf.settings().m_CDInfo.m_bPassword);
        // The identifier is part of the "FirstPlay/" settings key used in previewIsNoFirstPlay.
        // Two CDs with the same one would share the date of their first play.
        QVERIFY(m_shelf.settings().m_CDInfo.m_strGuid != guid);
    }

    // How an album on a CD is brought up to date.
    void replacedAlbumHandsOnItsOptions()
    {
        QVERIFY(makeProject("E"));
        QCOMPARE(m_shelf.AddAlbumToShelf(writeAlbum("Trip")), "Trip");
        CCDAlbum album = *m_shelf.albums()[0];
        album.encrypted = true;
        album.allowPrint = false;
        album.company = "We";
        album.watermark = "type: text=We position: 4 deepness: 50 angle: 0 transparent: yes size:4";
        // The watermark picture is stored under a name made from the album's unique id.
        // changeOptions receives the file name together with its contents.
        const QString mark = WatermarkFileName(album.uniqueId);
        QVERIFY(m_shelf.changeOptions(album, m_shelf.settings(), {{mark, "mark"}}));

        // The name differs from Trip in letter case alone, so this is a replacement. The listing
        // below must show the new spelling and nothing under the old one.
        QCOMPARE(m_shelf.AddAlbumToShelf(path("Trip.opf"), "TRIP"), "TRIP");
        QCOMPARE(m_messages, QStringList());
        QCOMPARE(files(m_shelf.projectFolder() + "Albums"),
                 QStringList({"TRIP.opx", "TRIP_opf_files"}));
        QVERIFY(!isPlain("TRIP"));
        CImplCindral again(nullptr);
        QVERIFY(again.OpenShelf(m_shelf.projectFolder() + "LorvaneCD.mcd"));
        const CCDAlbum &added = *again.albums().at(0);
        QVERIFY(added.encrypted && !added.allowPrint);
        QCOMPARE(added.company, album.company);
        QCOMPARE(added.watermark, album.watermark);
        // The replacement gets an id of its own, so the watermark file has to be carried over
        // under a new name. Its contents compare equal to "mark", so it stays readable as it is
        // even though the album is enciphered.
        QVERIFY(added.uniqueId != album.uniqueId);
        QCOMPARE(readFile(m_shelf.projectFolder() + "Albums/TRIP_opf_files/"
                          + WatermarkFileName(added.uniqueId)),
                 "mark");
    }

    // An .opf file inside the project's own Albums folder is refused with an empty name and one
    // message. The album already there under that name must come through unchanged.
    void albumOntoItself()
    {
        QVERIFY(makeProject("O"));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        const QString copy = m_shelf.projectFolder() + "Albums/One.opf"; // saved there by hand
        QVERIFY(QFile::copy(path("One.opf"), copy));
        QCOMPARE(m_shelf.AddAlbumToShelf(copy), "");
        QCOMPARE(m_messages.size(), 1);
        QVERIFY2(m_messages[0].contains("save it in another folder"), qPrintable(m_messages[0]));
        QVERIFY(isPlain("One"));
    }

    // Copied from a disk that ignores letter case.
    void namesInOtherCase()
    {
        QVERIFY(makeProject("I"));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        m_shelf.AddAlbumToShelf(writeAlbum("Two"));
        const QDir project(m_shelf.projectFolder());
        const QDir albums(project.filePath("Albums"));
        // These steps need a file system that tells letter case apart. In the end One lies in
        // "albums" with odd spellings, while Two lies in "Albums" with the right ones.
        QVERIFY(QFile::rename(albums.filePath("One.opx"), albums.filePath("ONE.OPX")));
        QVERIFY(QDir().rename(albums.filePath("One_opf_files"), albums.filePath("one_OPF_files")));
        QVERIFY(QDir().rename(albums.path(), project.filePath("albums")));
        QDir().mkdir(albums.path()); // as a program did that did not find the other
        for (const char *name : {"Two.opx", "Two_opf_files"})
            QVERIFY(QDir().rename(project.filePath("albums/") + name, albums.filePath(name)));

        QVERIFY(m_shelf.OpenShelf(project.filePath("LorvaneCD.mcd")));
        // The spelling comes from the project file and not from the disk. After the renaming, the
        // files of both albums must be together in "Albums".
        QCOMPARE(names(), QStringList({"One", "Two"}));
        QVERIFY(m_shelf.OpfRename("Three", "One"));
        QCOMPARE(files(albums.path()),
                 QStringList({"Three.opx", "Three_opf_files", "Two.opx", "Two_opf_files"}));
        QCOMPARE(m_messages, QStringList());
        // The launcher has its own way to read a project, so it is asked as well whether it finds
        // both albums.
        const auto cd = ReadAlbumCd(project.filePath("LorvaneCD.mcd"));
        QVERIFY(cd && cd->albums.size() == 2);
    }

    // What another album or the user has is never taken for an album's files.
    void filesOfOthers()
    {
        QVERIFY(makeProject("M"));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        const QString albums = m_shelf.projectFolder() + "Albums/";
        // Two packages that differ in letter case only, but one picture folder. Opening must not
        // take One_opf_files away from One to suit "one.opx".
        QVERIFY(QFile::copy(albums + "One.opx", albums + "one.opx"));
        QDir().mkdir(path("M/Family_opf_files"));
        const QString project = m_shelf.projectFolder() + "LorvaneCD.mcd";
        CIniFile ini(project);
        ini.WriteInt("MultiAlbum", "count", 3);
        ini.WriteString("AlbumCD2", "name", "one.opx");
        // Seen from M/LorvaneCD/Albums, two steps up lead to M, so this entry points at
        // M/Family.opx. The folder Family_opf_files made above would be its pictures, and it must
        // survive.
        ini.WriteString("AlbumCD3", "name", "..\\..\\Family.opx");
        QVERIFY(ini.save());

        QVERIFY(m_shelf.OpenShelf(project));
        QVERIFY(files(albums).contains("One_opf_files"));
        QVERIFY(QFileInfo::exists(path("M/Family_opf_files")));
    }

    // Its albums keep the key of their owner, and the disc's launcher knows no other.
    void projectOfAnotherOwner()
    {
        // Sets the identity the program runs under. It is not restored at the end, so the tests
        // after this one run with the second value.
        const auto setOwner = [](const QString &identity) {
            ProgramSettings().setValue("Cindral/Owner/Identity", identity);
        };
        setOwner("1-2-3");
        QVERIFY(makeProject("F"));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        CShelfInfo settings = m_shelf.settings();
        settings.m_CDInfo.m_bPassword = true;
        settings.m_CDInfo.m_strPassword = "secret";
        QVERIFY(m_shelf.changeOptions(*m_shelf.albums()[0], settings, {}));

        setOwner("--");
        const QString project = m_shelf.projectFolder() + "LorvaneCD.mcd";
        QVERIFY(m_shelf.OpenShelf(project));
        settings = m_shelf.settings();
        // The password was saved under "1-2-3" and must be readable under "--".
        QCOMPARE(settings.m_CDInfo.m_strPassword, "secret");
        settings.m_CDInfo.m_nExpiryType = 2;
        settings.m_CDInfo.m_nExpiryDays = 5;
        QVERIFY(m_shelf.changeOptions(*m_shelf.albums()[0], settings, {}));
        // Saving under the second identity must not switch to a new key: the launcher's reader
        // still has to get the old password along with the new number of days.
        auto cd = ReadAlbumCd(project);
        QVERIFY(cd);
        QCOMPARE(cd->settings.m_CDInfo.m_strPassword, "secret");
        QCOMPARE(cd->settings.m_CDInfo.m_nExpiryDays, 5);

        QCOMPARE(m_shelf.AddAlbumToShelf(path("One.opf")), "One"); // brought up to date
        cd = ReadAlbumCd(project);
        QVERIFY(cd);
        QCOMPARE(cd->settings.m_CDInfo.m_strPassword, "secret");
    }

    void brokenProjects()
    {
        QVERIFY(makeProject("D"));
        const QString folder = m_shelf.projectFolder();
        QVERIFY(!m_shelf.OpenShelf(path("gone.mcd")));
        QVERIFY(!m_shelf.NewShelf(path("no such folder"), 4, 4));
        QCOMPARE(m_messages.size(), 2);
        // Neither failure may close the project that was open before.
        QCOMPARE(m_shelf.projectFolder(), folder);

        // Names that lead elsewhere, and more albums than any file has.
        writeFile(path("outside.opx"), "x");
        // Three steps up from D/LorvaneCD/Albums lead to outside.opx, which exists, so the entry
        // is left out for its place and not for a missing file. The huge count must not make
        // opening fail or go on for long.
        writeFile(folder + "LorvaneCD.mcd",
                  "[AlbumCD1]\nname=../../../outside.opx\n[MultiAlbum]\n"
                  "count=2000000000\n");
        QVERIFY(m_shelf.OpenShelf(folder + "LorvaneCD.mcd"));
        QVERIFY(m_shelf.albums().empty());
    }

    // Else a CD that expires some days after its first play could soon not be previewed any more.
    void previewIsNoFirstPlay()
    {
        QVERIFY(makeProject("F"));
        const QString viewer = m_shelf.cdFolder() + "/Soreth.app";
        writeFile(viewer, "#!/bin/sh\n");
        QFile::setPermissions(viewer, QFile::ReadOwner | QFile::ExeOwner);
        QSettings user(QSettings::IniFormat, QSettings::UserScope, "LorvanePro", "LorvaneCD");
        const QString key = "FirstPlay/" + m_shelf.settings().m_CDInfo.m_strGuid;
        user.setValue(key, "2026-01-01"); // of the last preview, which outlived this program
        user.sync();
        // The old entry must be gone as soon as OpfPreview returns; otherwise the viewer would
        // start with the date of an earlier preview.
        m_shelf.OpfPreview();
        user.sync();
        QVERIFY(!user.contains(key));
        user.setValue(key, "2026-01-02"); // by the viewer
        const auto isForgotten = [&] {
            user.sync();
            return !user.contains(key);
        };
        // Whatever the viewer noted has to be removed later on. The macro lets the event loop run
        // while it waits, and isForgotten reads the settings anew at each attempt.
        QTRY_VERIFY(isForgotten());
    }

    void previewReplacesTheLastOne()
    {
        QVERIFY(makeProject("K"));
        const QString viewer = m_shelf.cdFolder() + "/Soreth.app";
        // The script appends its process number to "started" in its working folder. Because of
        // exec, sleep takes over that same number, so the test can ask whether the viewer still
        // runs.
        writeFile(viewer, "#!/bin/sh\necho $$ >> started\nexec sleep 60\n");
        QFile::setPermissions(viewer, QFile::ReadOwner | QFile::ExeOwner);
        // Reads the file of the project that is open at the moment, so K must be open whenever
        // this is called. The empty piece after the last line break converts to 0 and is skipped.
        const auto started = [&] {
            QList<appevents::ProcessSerialNumber> viewers;
            for (const QByteArray &line : readFile(m_shelf.cdFolder() + "/started").split('\n')) {
                if (const quint32 process = line.toUInt())
                    viewers.append({0, process});
            }
            return viewers;
        };
        m_shelf.OpfPreview();
        QTRY_COMPARE(started().size(), 1);
        QVERIFY(makeProject("L")); // the next one may run from the folder of the first
        QVERIFY(m_shelf.OpenShelf(path("K/LorvaneCD/LorvaneCD.mcd")));
        m_shelf.OpfPreview();
        QTRY_COMPARE(started().size(), 2);
        QVERIFY(!appevents::isRunning(started()[0]));
        m_shelf.AddAlbumToShelf(writeAlbum("One"));
        // Adding an album leaves the viewer running; renaming one has to end it.
        QVERIFY(appevents::isRunning(started()[1]));
        QVERIFY(m_shelf.OpfRename("Two", "One")); // it would miss the pictures
        QVERIFY(!appevents::isRunning(started()[1]));

        m_shelf.OpfPreview();
        QTRY_COMPARE(started().size(), 3);
        // Creating a project in the folder the viewer runs from must end it as well.
        QVERIFY(makeProject("K"));
        QVERIFY(!appevents::isRunning(started()[2]));
    }

    void previewFromAStick()
    {
        QVERIFY(makeProject("H"));
        const QString program = m_shelf.cdFolder() + "/Soreth.app";
        writeFile(program, "#!/bin/sh\n"); // nobody may run it
        writeFile(m_shelf.projectFolder() + "LorvaneCD/LorvaneCD", "viewer");
        writeFile(m_shelf.projectFolder() + "LorvaneCD/lib/a.so", "library");
        // As the program cannot be started where it is, PreviewProgram returns one at another
        // place, with the project folder beside it as on the CD.
        const QString started = PreviewProgram(m_shelf.cdFolder());
        QVERIFY(started != program && QFileInfo(started).isExecutable());
        const QString project = QFileInfo(started).path() + "/LorvaneCD";
        const QFileInfo viewer(project + "/LorvaneCD/LorvaneCD");
        QVERIFY(viewer.isExecutable() && !viewer.isSymLink()); // it looks around itself
        QCOMPARE(readFile(project + "/LorvaneCD/lib/a.so"), "library");
        QVERIFY(QFileInfo(project + "/LorvaneCD.mcd").isFile());
        // The second call clears away what the first one built. Had it followed the links there,
        // the library in the project would be gone.
        PreviewProgram(m_shelf.cdFolder()); // the next one takes only links away
        QVERIFY(QFileInfo(m_shelf.projectFolder() + "LorvaneCD/lib/a.so").isFile());
    }

    // Nothing was put at Soreth.app, so the preview must end with this one message.
    void previewWithoutViewer()
    {
        QVERIFY(makeProject("G"));
        m_shelf.OpfPreview();
        QCOMPARE(m_messages, QStringList("Can not launch Mac Soreth"));
    }
};
// Runs the private slots in the order of their declaration, within a QApplication. The .moc file
// is included below because a class with Q_OBJECT is defined in this .cpp file.
QTEST_MAIN(ShelfControllerTest)
#include "shelfcontrollertest.moc"
