/*
 * Checks how the options of an album get into its package and its project file and back, and what
 * renaming or removing an album does to its files. In the package tests writePackage lays down a
 * sealed package, CCDAlbum reads or changes it, and saveOptions writes the options with a new
 * seal. cleanup removes the project folder after each test, so each one has to build what it
 * needs.
 */
#include "album/packageseal.h"
#include "album/packagexml.h"
#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cinifile.h"
#include "tests/album/summerpackage.h"
#include "tests/support/files.h"

#include <QCryptographicHash>
#include <QDomDocument>
#include <QSettings>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

class CdAlbumTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString project() const { return m_folder.path() + "/LorvaneCD/"; }
    QString albums(const QString &name) const { return project() + "Albums/" + name; }
    void writePackage(const QString &name, const QByteArray &text) const
    {
        writeFile(albums(name), {});
        const auto package = CKeyMaker(albums(name)).AddKey(text);
        QVERIFY(package);
        writeFile(albums(name), *package);
    }
    // As the controller does it.
    void saveOptions(CCDAlbum &album) const
    {
        // OpenOpx gives the lines, SaveAlbumOption changes them and AddKey seals the joined text.
        // If sealing fails, an empty file is written and the checks that follow fail.
        const QString path = albums(album.name);
        QByteArrayList lines = CKeyMaker::OpenOpx(readFile(path));
        QVERIFY(album.SaveAlbumOption(lines));
        writeFile(path, CKeyMaker(path).AddKey(lines.join("\r\n")).value_or(QByteArray()));
    }

private slots:
    void initTestCase()
    {
        // Keeps user settings in INI format in the temporary folder, away from those of the person
        // who runs the test.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
    }
    void cleanup() { QVERIFY(QDir(project()).removeRecursively()); }

    void optionsInThePackage()
    {
        writePackage("Summer.opx", SummerPackage({}));
        CCDAlbum album;
        album.name = "Summer.opx";
        QVERIFY(album.GetAlbumOption(albums(album.name)));
        QVERIFY(!album.openBook);
        QCOMPARE(album.firstPageSide, "right");
        for (int i = 0; i < 2; ++i) { // saving again changes nothing
            saveOptions(album);
            const QByteArray text = readFile(albums(album.name));
            // Size and hash fix each byte, also the order and spacing of the options. The second
            // round shows that saving replaces the options and does not add them again.
            QCOMPARE(text.size(), 2789);
            QCOMPARE(QCryptographicHash::hash(text, QCryptographicHash::Md5).toHex(),
                     "6e8a22bae99a66013ca1fccce8958e6f");
        }

        album.autoFlip = true;
        // An interval of 0 is written as 4000 ms and read back as 4 seconds.
        album.interval = 0;
        album.company = "R&D \"Нева\"";
        saveOptions(album);
        QVERIFY(readFile(albums(album.name)).contains("content = \"yes interval: 4000ms\""));
        CCDAlbum read;
        QVERIFY(read.GetAlbumOption(albums(album.name)));
        QVERIFY(read.autoFlip);
        QCOMPARE(read.interval, 4);
        QCOMPARE(read.company, album.company);
        // A package that cannot be read leaves the album as it was.
        QVERIFY(!read.GetAlbumOption(albums("gone.opx")));
        QCOMPARE(read.company, album.company);
    }

    // As they can be pasted into the fields. The viewer refuses an album with a broken seal.
    void textsThatCouldBreakTheSeal()
    {
        writePackage("Summer.opx", SummerPackage({}));
        CCDAlbum album;
        album.name = "Summer.opx";
        // The marker of the seal in either letter case, a line break and a tab must not reach the
        // package. They become _key_ and blanks, while the blank at the end of the address is
        // kept.
        album.company = "We ^KEY^ 1\nMain\tStreet";
        album.url = "www.we.com ^key^ ";
        saveOptions(album);
        QDomDocument package;
        QCOMPARE(ReadPackageXml(readFile(albums(album.name)), package), QString());
        const QDomNodeList metas = package.elementsByTagName("meta");
        QMap<QString, QString> values;
        for (int i = 0; i < metas.size(); ++i) {
            const QDomElement meta = metas.at(i).toElement();
            const QString name = meta.attribute("name");
            if (!name.startsWith("cindral_"))
                continue;
            const SealedValue sealed = ReadSealedValue(name, meta.attribute("content"));
            QVERIFY2(sealed.isIntact, qPrintable(name));
            values[name] = sealed.value;
        }
        QCOMPARE(values.value("cindral_company"), "We _key_ 1 Main Street");
        QCOMPARE(values.value("cindral_url"), "www.we.com _key_ ");
    }

    void projectFile()
    {
        CIniFile ini(m_folder.filePath("none.mcd"));
        CCDAlbum album;
        // Brackets and blanks in the name must not be taken for parts of the INI file. The size
        // below does not fit into 32 bits.
        album.name = "cd_id [1] page.opx";
        album.cover = "cd_id [1] page_opf_files/__cover__.bmp";
        album.page = "12";
        album.size = 5'000'000'000;
        album.SaveCDAlbum(ini, 0);
        for (QString &line : ini.lines())
            line += " ^key^0123"; // as the seal of the project may do
        // The heading of the section got the tail too and is put back, because the album is looked
        // up by the section name.
        ini.lines().first() = "[AlbumCD1]";
        CCDAlbum read;
        read.GetCDAlbum(ini, "AlbumCD1");
        QCOMPARE(read.name, album.name);
        QCOMPARE(read.cover, album.cover);
        QCOMPARE(read.page, album.page);
        QCOMPARE(read.size, album.size);
    }

    void rename()
    {
        // The name of the picture comes from the path of its page, so renaming the album has to
        // rename the picture as well.
        const QString picture = OverviewPictureName("A & B_opf_files/front.flp");
        writeFile(albums("A & B_opf_files/front.flp"), "<FLP>");
        writeFile(project() + "Overview/A & B_opf_files/" + picture, "picture");
        QByteArray text =
            SummerPackage("<meta name = \"book_background\" content = \"tiled: yes "
                          "texture: Summer_opf_files/a.jpg\"/>\r\n"
                          "<meta name = \"cindral_encrypted\" content = \"yes\"/>\r\n");
        text.replace("Summer_opf", "A &amp; B_opf");
        text.replace("texture: A", "texture: a"); // from a disk that ignores letter case
        writePackage("A & B.opx", text);

        CCDAlbum album;
        album.name = "A & B.opx";
        album.cover = "A & B_opf_files/__cover__.bmp";
        // A folder alone is enough to block the name, also when its letter case differs.
        writeFile(albums("TAKEN_opf_files/x"), {});
        QVERIFY(!album.Rename(project(), "Taken"));
        QVERIFY(!album.Rename(project(), "a/b"));
        QCOMPARE(album.name, "A & B.opx");
        QVERIFY(QFile::exists(albums("A & B_opf_files/front.flp")));

        QVERIFY(album.Rename(project(), "www.sea"));
        QCOMPARE(album.name, "www.sea.opx");
        QCOMPARE(album.cover, "www.sea_opf_files/__cover__.bmp");
        QVERIFY(!QFile::exists(albums("A & B.opx")));
        const QByteArray package = readFile(albums("www.sea.opx"));
        QVERIFY(!package.contains("B_opf_files"));
        QVERIFY(package.contains("texture: ./www.sea_opf_files/a.jpg"));
        QVERIFY(package.contains("\"cindral_encrypted\" content = \"yes ^key^"));
        QVERIFY(HasIntactText(package));
        QVERIFY(!FindChangedFile(package, albums("")));
        QVERIFY(QFile::exists(project() + "Overview/www.sea_opf_files/"
                              + OverviewPictureName("www.sea_opf_files/front.flp")));

        // Away from a name that looks like an address
        QVERIFY(album.Rename(project(), "Rome"));
        QVERIFY(!FindChangedFile(readFile(albums("Rome.opx")), albums("")));

        QVERIFY(album.Remove(project()));
        // RenamingNote stays in the folder, and so does TAKEN_opf_files, which is not part of the
        // removed album.
        QCOMPARE(QDir(albums("")).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 QStringList({RenamingNote, "TAKEN_opf_files"}));
        QVERIFY(QDir(project() + "Overview")
                    .isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot));
    }
};
// This main makes no application object, so the tests here must not need windows.
QTEST_APPLESS_MAIN(CdAlbumTest)
#include "cdalbumtest.moc"
