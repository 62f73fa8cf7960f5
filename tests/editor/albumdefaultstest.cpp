/*
 * Checks that saved defaults, damaged ones included, become valid settings, and that albums take
 * them over and keep them. HOME and the program folder both point into one temporary folder, so
 * the tests use a Config.ini of their own there. A typical test writes an entry, calls Reset() on
 * an attribute set and compares what ToString() gives back. The last two tests carry the settings
 * on into an album document and read them from it again.
 */
#include "album/albumservices.h"
#include "album/copffilecp.h"
#include "album/settingsnames.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "editor/settings/cmacattributeset.h"
#include "Kernel/cinifile.h"
#include "Kernel/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

class AlbumDefaultsTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }
    // Creates the missing folders first, as WriteLocalText() gets a path that may lie several
    // levels down. The file holds a single letter, so paper.png exists but is no readable picture;
    // the tests may depend on its presence only.
    void touch(const QString &name) const
    {
        QDir().mkpath(QFileInfo(path(name)).path());
        QVERIFY(WriteLocalText(path(name), "x"));
    }

private slots:
    void initTestCase()
    {
        // Has to come before the first use of GetConfigFile(), because Config.ini is expected
        // under this HOME.
        qputenv("HOME", m_folder.path().toLocal8Bit());
        QDir().mkpath(path("program"));
        setAppFolder(path("program"));
        touch("paper.png");
    }
    // QTest calls this before each test function and also before each data row, so no row sees the
    // Config.ini or the copied pictures of the one before. Files outside Library stay.
    void init() { QDir(path("Library")).removeRecursively(); }

    void textForms_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("expected");
        // The row's tag is more than a label: textForms() cuts the key from it at the first colon,
        // so a key may not contain one. An empty text means that no entry is written, and the row
        // then shows the built-in default.
        const auto row = [](const QString &key, const QString &text, const QString &expected) {
            QTest::addRow("%s: %s", qPrintable(key), qPrintable(text)) << text << expected;
        };
        const QString program = path("program/System/");
        // The common end of file_name and page_number. %1 is the position, %2 the font name, %3
        // its size and %4 its style; one arg() call with four strings fills them all.
        const QString stamp = " backcolor:-1 position:%1 alignment:center fontname:[%2] "
                              "fontsize:%3 fontcolor:-16777216 fontstyle:[%4]";

        row("autoflip", "", "autoflip FALSE 1 2 3000");
        // Each number out of range falls back to its own default, so 3 7 50 becomes 1 2 3000,
        // while the valid TRUE stays.
        row("autoflip", "autoflip TRUE 3 7 50", "autoflip TRUE 1 2 3000");
        row("autoflip", "autoflip TRUE 0 1 60000", "autoflip TRUE 0 1 60000");
        // Missing numbers differ from wrong ones: the first two are read as 0, which is valid for
        // them, and only the interval returns to 3000.
        row("autoflip", "autoflip TRUE", "autoflip TRUE 0 0 3000");
        row("page_inset", "", "PageInset 0.05 0.08 0.03 0.03 FALSE");
        // Insets are held between 0.02 and 0.25: 0.30 is lowered, 0.01 raised, and abc ends at the
        // lower limit. Only a wrong leading word, as in the next row, discards the whole text.
        row("page_inset", "PageInset 0.30 0.01 abc 0.10 TRUE",
            "PageInset 0.25 0.02 0.02 0.10 TRUE");
        row("page_inset", "pageinset 0.30 0.01 0.1 0.10 TRUE",
            "PageInset 0.05 0.08 0.03 0.03 FALSE");
        row("miscellaneous", "", "Miscellaneous  FALSE TRUE TRUE FALSE TRUE ");
        // The free text at the end is cut at the star.
        row("miscellaneous", "Miscellaneous TRUE FALSE TRUE TRUE FALSE my*text",
            "Miscellaneous  TRUE FALSE TRUE TRUE FALSE my");
        row("flip_speed", "", "1 50 100");
        // The second and third number are limited to 0 to 100, so 200 becomes 100 and -3 becomes
        // 0.
        row("flip_speed", "5 200 -3", "5 100 0");
        row("INSERT_NEW_PAGE", "", "FALSE");
        row("INSERT_NEW_PAGE", "TRUE", "TRUE");
        row("cover_overhang_size", "", "0");
        row("cover_overhang_size", "25", "10");
        row("book_binder", "", "numrings: 0 ringtype: None");
        row("book_binder", "numrings: 3 ringtype: Gold Ring", "numrings: 3 ringtype: Gold Ring");
        row("book_binder", "numrings: 4 type: x", "numrings: 4 ringtype: None");
        row("book_inset", "", "BookInset 0.03 0.05 0.03");
        // Whole numbers count as hundredths, 5 being 0.05. In the next row the values that are
        // absent come from the default.
        row("book_inset", "BookInset 5 8 3", "BookInset 0.05 0.08 0.03");
        row("book_inset", "BookInset 0.04", "BookInset 0.04 0.05 0.03");
        row("resize", "", "yes");
        row("resize", "YES 4 3", "yes 4 3");
        // A negative size drops both numbers but keeps the yes.
        row("resize", "yes -4 3", "yes");
        row("resize", "no 4 3", "no");
        row("max_active_pages", "", "Automatic");
        row("max_active_pages", "MaxActivePages 25", "MaxActivePages 25");
        // The leading word must be the item's own. The word of another item, or a bare number as
        // in the next row, gives Automatic.
        row("max_active_pages", "ImageNumber 30", "Automatic");
        row("image_number", "50", "Automatic");
        row("image_number", "ImageNumber 30", "ImageNumber 30");
        row("book_background", "", "");
        // The colour gets an opaque alpha byte: 255 becomes 0xFF0000FF, which is -16776961 as a
        // signed number.
        row("book_background", "color: 255", "color: -16776961");
        row("page_background", "tiled:yes texture:" + path("paper.png"),
            "tiled:yes texture:" + path("paper.png"));
        // The program folder has no picture to take its place here, so the missing one stays
        // named.
        row("right_page_background", "texture:/missing.png", "tiled:no texture:/missing.png");
        row("book_cover", "", program + "FrontCover.jpg|" + program + "BackCover.jpg|no|no|2|2");
        // Each cover is judged by itself: the front picture exists and stays, the missing back one
        // gives way to the program's. The row below shows that empty names are kept and not
        // treated as missing.
        row("book_cover", path("paper.png") + "|/missing.png|yes|no|2|-16776961",
            path("paper.png") + "|" + program + "BackCover.jpg|yes|no|2|-16776961");
        row("book_cover", "|", "||no|no|0|0");
        row("file_name", "",
            "file_name yes extension:no transparent:yes border:no"
                + stamp.arg("top", "Helvetica", "10", ""));
        row("file_name",
            "file_name yes transparent:no fontname:[Times New Roman] fontsize:14 "
            "fontstyle:[bold]",
            "file_name yes extension:no transparent:no border:no"
                + stamp.arg("top", "Times New Roman", "14", "bold"));
        // After an unknown word the valid transparent:no has no effect either, and the result
        // equals the default.
        row("file_name", "file_name yes colour:red transparent:no",
            "file_name yes extension:no transparent:yes border:no"
                + stamp.arg("top", "Helvetica", "10", ""));
        row("page_number", "page_number no", "page_number no");
        row("page_number", "file_name no",
            "page_number yes transparent:yes border:no"
                + stamp.arg("bottom", "Helvetica", "8", ""));
    }
    void textForms()
    {
        QFETCH(QString, text);
        const QString key = QString(QTest::currentDataTag()).section(':', 0, 0);
        if (!text.isEmpty())
            CIniFile::WritePrivateProfileString("Options", key, text, GetConfigFile());
        CMacAttributeSet set;
        set.Reset();
        // Also holds for rows with an empty text, where the test itself has written nothing, so
        // setting up the attributes must create the file.
        QVERIFY(QFileInfo::exists(path("Library/Preferences/LorvanePro/Config.ini")));
        QTEST(set.getValue(key)->ToString(), "expected");
    }

    // A key must match from its first letter and in the same case. A search for page_background
    // that stopped at the tail of right_page_background would find color: 1, and insert_new_page
    // must not answer for INSERT_NEW_PAGE.
    void keysAreWhole()
    {
        WriteLocalText(GetConfigFile(),
                       "[Options]\r\nright_page_background=color: 1\r\n"
                       "insert_new_page=TRUE\r\npage_background=color: 255\r\n");
        CMacAttributeSet set;
        set.Reset();
        QCOMPARE(set.getValue("page_background")->ToString(), "color: -16776961");
        QCOMPARE(set.getValue("INSERT_NEW_PAGE")->ToString(), "FALSE");
        WriteLocalText(GetConfigFile(), "[Options]\r\nright_page_background=color: 255\r\n");
        set.Reset();
        QCOMPARE(set.getValue("page_background")->ToString(), "");
    }

    void missingPictureGivesTheProgramsOwn()
    {
        touch("program/System/LeftPage.jpg");
        const QString own = "tiled:no texture:" + path("program/System/LeftPage.jpg");
        CMacAttributeSet set;
        set.Reset();
        QCOMPARE(set.getValue("page_background")->ToString(), own);
        CIniFile::WritePrivateProfileString("Options", "page_background",
                                            "tiled:yes texture:/missing.png", GetConfigFile());
        set.Reset();
        QCOMPARE(set.getValue("page_background")->ToString(), own);
        // init() clears only Library, so this picture would otherwise become the default page
        // background of later tests.
        QFile::remove(path("program/System/LeftPage.jpg"));
    }

    // What the user has chosen as defaults is what a new album is saved with; an album's own
    // settings win when it is opened.
    void newAlbumsTakeTheDefaults()
    {
        // Comes first because s_DefaultAttributeSet is dereferenced in the next line.
        installDefaultSettings();
        CMacAttributeSet &set = *s_DefaultAttributeSet;
        const PreferredSettings preferred {
            .frontCover = {_EYesNo::No, CBackground::Texture, path("paper.png"), false},
            .backCover = {_EYesNo::No, int(0xFF0000FF), path("paper.png"), false},
            .leftPage = {_EYesNo::No, int(0xFF00FF00), "", false},
            .rightPage = {_EYesNo::No, CBackground::Texture, path("paper.png"), true},
            .centerfoldPage = {_EYesNo::No, CBackground::Texture, path("paper.png"), false},
            .book = {_EYesNo::No, int(0xFFFF0000), "", false},
            .pageInset = {_EYesNo::No, 0.11, 0.12, 0.13, 0.14, false},
            .fileName = CTextType(_EYesNo::No),
            .pageNumber = *set.value<CMacPageNumber>(asnPageNumber),
            .miscellaneous = {_EYesNo::No, false, false, true, true, false, ""},
            .flippingSpeed = 77,
            .maxActivePages = 8,
            .imageNumber = 99};
        QVERIFY(SetAllAsDefault(set, preferred));
        // SetAllAsDefault() gets no autoflip values, so this item is saved by itself. Without that
        // the Reset() below would lose the changes.
        auto *autoFlip = set.value<CMacAutoFlip>(asnAutoflip);
        autoFlip->direction = CMacAutoFlip::Backward;
        autoFlip->atEnd = CMacAutoFlip::Repeat;
        autoFlip->interval = 4500;
        QVERIFY(autoFlip->SaveToIniFile("Options", asnAutoflip));

        set.Reset(); // as the next start finds them
        QCOMPARE(set.getValue(attr_MaxActivePages)->ToString(), "MaxActivePages 8");
        // The 99 given above comes back as 50.
        QCOMPARE(set.getValue(attr_ImagesNumber)->ToString(), "ImageNumber 50");
        QCOMPARE(set.getValue(asnFileName)->ToString(), "file_name no");

        CIndexOpf document(nullptr);
        CopfFileCP provider(document.flipdoc());
        provider.CreateOpfFile(path("new.opf"));
        document.SetContentProvider(&provider);
        QVERIFY(provider.SaveOpfFile(path("new.opf"), false));
        const QString package = ReadLocalText(path("new.opf")).value_or("");
        // The closing quote is left out of the search, so the value only has to be the start of
        // what the package holds. On failure the comma expression prints the whole package and
        // still yields false.
        const auto holds = [&](const QString &name, const QString &value) {
            const bool found = package.contains('"' + name + "\" content = \"" + value);
            return found || (qWarning().noquote() << name << value << package, false);
        };
        QVERIFY(holds("autoflip", "yes direction: backward atend: repeat interval: 4500ms"));
        QVERIFY(holds("flipping_speed", "77 %"));
        QVERIFY(holds("flipping_sound", "no"));
        // 16711680 is 0xFF0000, a colour without the 0xFF that the settings above carry in their
        // top byte.
        QVERIFY(package.contains("page_background = \"color:16711680\""));
        // The picture may have belonged to an album that is deleted one day.
        const QString paper = QFileInfo(GetConfigFile()).absolutePath() + "/Pictures/paper.png";
        QVERIFY(QFileInfo::exists(paper));
        QVERIFY(package.contains(paper));

        // Changes the default after the album was saved. Opening new.opf must still give its own
        // 0.11, while other.opf, created afterwards, starts with 0.2 although nobody has called
        // Reset() on the set.
        CIniFile::WritePrivateProfileString("Options", "page_inset",
                                            "PageInset 0.20 0.20 0.20 0.20 FALSE", GetConfigFile());
        document.SetContentProvider(nullptr);
        QVERIFY(provider.OpenOpfFile(path("new.opf")));
        QCOMPARE(document.flipdoc()->pageInset->top, 0.11);
        provider.CreateOpfFile(path("other.opf"));
        QCOMPARE(document.flipdoc()->pageInset->top, 0.2);
    }

    // Every item gives back from an album what it has put into it.
    void albumsKeepEveryItem()
    {
        CIndexOpf document(nullptr);
        CMacAttributeSet set;
        set.Reset();
        // The items are moved away from their defaults, so that a read which does nothing cannot
        // pass the comparison below.
        set.value<CMacAutoFlip>(asnAutoflip)->direction = CMacAutoFlip::Manual;
        set.value<CMacPageNumber>(asnPageNumber)->font->setItalic(true);
        set.value<CMacFileName>(asnFileName)->extension = true;
        set.value<CMacResize>(asnResize)->mayResize = false;
        set.value<CMacBackground>(asnPageBgCenter)->setBg(0x123456);
        set.value<CMacBookBinder>(asnBookBinder)->ringType = "Gold Ring";
        CBookSettings &album = *document.flipdoc();
        // Save() has to create these two anew, or the ring type and the extension would not come
        // back.
        album.bookBinder.reset();
        album.fileNameStamp.reset();
        album.miscellaneous.reset(); // an album without it stays without
        set.Save(&document);
        QVERIFY(!album.miscellaneous);

        CMacAttributeSet read;
        read.Reset();
        read.ResetFromOPF(&document);
        for (const QString &key :
             {asnAutoflip, asnPageNumber, asnFileName, asnResize, asnPageBgCenter, asnBookBinder}) {
            QVERIFY2(set.getValue(key)->IsEqualTo(read.getValue(key)), qPrintable(key));
            // IsEqualTo() must answer false for a null pointer and for an item of another kind;
            // page insets are not in the list, so the kinds differ in every round.
            QVERIFY(!set.getValue(key)->IsEqualTo(nullptr));
            QVERIFY(!set.getValue(key)->IsEqualTo(set.getValue(asnPageInsetMeta)));
        }
    }
};
QTEST_MAIN(AlbumDefaultsTest)
#include "albumdefaultstest.moc"
