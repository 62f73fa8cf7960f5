/*
 * Checks reading and writing of INI files by comparing whole files byte for byte, so that damage
 * to neighbouring lines shows up as well. Each writer rewrites the file in one form: trimmed
 * lines, no blank ones from before, CRLF at each end. Writers match section names without regard
 * to case, readers want them exact.
 */
#include "Kernel/cinifile.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class IniFileTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;
    // Initialised from m_folder, so it must stay declared after it.
    const QString m_path = m_folder.filePath("test.ini");

    // A failed QVERIFY leaves only this helper; the calling test goes on.
    void write(const QByteArray &bytes)
    {
        QFile file(m_path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(bytes);
    }
    QByteArray bytes() const
    {
        QFile file(m_path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("(unreadable)");
    }
    QString read(const QString &section, const QString &key) const
    {
        QString value;
        CIniFile::GetPrivateProfileString(section, key, "default", value, m_path);
        return value;
    }

private slots:
    void writersKeepTheRest()
    {
        write("\n[options]\n  autoflip=no  \n\n[Typed URLs]\nurl1=/a/one.opf\nurl2=/a/two.opf\n"
              "url3=/a/three.opf");

        QVERIFY(CIniFile::WritePrivateProfileString("Options", "resize", "yes", m_path));
        QCOMPARE(bytes(),
                 "[options]\r\nautoflip=no\r\nresize=yes\r\n[Typed URLs]\r\n"
                 "url1=/a/one.opf\r\nurl2=/a/two.opf\r\nurl3=/a/three.opf\r\n");

        // Entries are merged by key: url1 and url2 change, url3 survives, url4 is added. Only the
        // first equals sign parts key and value.
        QVERIFY(CIniFile::WritePrivateProfileSection(
            "Typed URLs", "url1=/b/new.opf;url2=/a/one.opf;url4=/a/x=y.opf", m_path));
        QCOMPARE(bytes(),
                 "[options]\r\nautoflip=no\r\nresize=yes\r\n[Typed URLs]\r\n"
                 "url1=/b/new.opf\r\nurl2=/a/one.opf\r\nurl3=/a/three.opf\r\n"
                 "url4=/a/x=y.opf\r\n");
        QCOMPARE(read("Typed URLs", "url4"), "/a/x=y.opf");
        QCOMPARE(read("Options", "resize"), "default"); // readers want the exact section name

        QString keys;
        // The count is the length of the key list: four names of 4 characters and three
        // semicolons, 19.
        QCOMPARE(CIniFile::GetPrivateProfileSection("Typed URLs", keys, m_path), 19);
        QCOMPARE(keys, "url1;url2;url3;url4");

        CIniFile::ClearSection("typed urls", m_path);
        QCOMPARE(bytes(), "[options]\r\nautoflip=no\r\nresize=yes\r\n");
    }

    void exactKeyGoesFirst()
    {
        write("[s]\nright_page_background=1\npage_background=2\nx=a=3\n");
        // "page_background=" also occurs inside the line before, so a search for the first match
        // would return 1.
        QCOMPARE(read("s", "page_background"), "2");
        QCOMPARE(read("s", "a"), "a=3"); // found inside a line when there is no better one
        QVERIFY(CIniFile::WritePrivateProfileString("s", "page_background", "5", m_path));
        // Reading accepts a match inside a line, writing does not: x=a=3 stays and a new line is
        // added.
        QVERIFY(CIniFile::WritePrivateProfileString("s", "a", "6", m_path));
        QCOMPARE(bytes(),
                 "[s]\r\nright_page_background=1\r\npage_background=5\r\nx=a=3\r\na=6\r\n");
    }

    void valueThatLooksLikeAHeader()
    {
        write("[u]\nurl1=/x/[Options]/a.opf\n[v]\n");
        QVERIFY(CIniFile::WritePrivateProfileString("Options", "k", "1", m_path));
        // The bracketed text inside the value is not taken for a header, so a new section is added
        // at the end.
        QCOMPARE(bytes(), "[u]\r\nurl1=/x/[Options]/a.opf\r\n[v]\r\n[Options]\r\nk=1\r\n");
    }

    void newSectionKeepsEmptyEntries()
    {
        write("");
        QVERIFY(CIniFile::WritePrivateProfileSection("s", "a=1;;b=2", m_path));
        QCOMPARE(bytes(), "[s]\r\na=1\r\n\r\nb=2\r\n");
    }

    void failureLosesNothing()
    {
        const QString folder = m_folder.filePath("folder.ini");
        QVERIFY(QDir().mkdir(folder)); // exists, but cannot be read as a file
        // Treating an unreadable file as empty would replace its contents with the one new entry,
        // so the writer has to fail.
        QVERIFY(!CIniFile::WritePrivateProfileString("s", "k", "v", folder));
        QVERIFY(!CIniFile::WritePrivateProfileString("s", "k", "v", ""));
    }

    void missingFile()
    {
        QFile::remove(m_path);
        QCOMPARE(read("s", "k"), "default");
        // Reading creates the missing file, while ClearSection below leaves it missing.
        QVERIFY(QFile::exists(m_path));
        QFile::remove(m_path);
        CIniFile::ClearSection("s", m_path);
        QVERIFY(!QFile::exists(m_path));
    }

    void configFileInAFreshHome()
    {
        // This stays set for the rest of the process, so tests placed after it would see the
        // temporary home.
        qputenv("HOME", m_folder.path().toLocal8Bit());
        const QString path = GetConfigFile();
        QCOMPARE(path, m_folder.filePath("Library/Preferences/LorvanePro/Config.ini"));
        // Nothing in the test creates the folders on this path, so the calls themselves have to.
        QVERIFY(CIniFile::WritePrivateProfileString("Options", "k", "v", path));
    }
};
QTEST_APPLESS_MAIN(IniFileTest)
#include "inifiletest.moc"
