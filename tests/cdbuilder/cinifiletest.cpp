/*
 * Gives small ini files to CIniFile and checks what it reads and the exact bytes it saves. init()
 * clears the one shared path before each test and each data row. The rows of read_data() go
 * through read(), which tells three outcomes apart: a value, "missing" when ReadString returns
 * false, and "unchanged" when it returns true but leaves the variable alone.
 */
#include "cdbuilder/format/cinifile.h"

#include "tests/support/files.h"

#include <QTemporaryDir>
#include <QTest>

using cdbuilder::CIniFile;

class IniFileTest : public QObject
{
    Q_OBJECT
private:
    // Declared before m_path, whose initialiser asks it for the file name.
    QTemporaryDir m_folder;
    const QString m_path = m_folder.filePath("project.mcd");

private slots:
    void init() { QFile::remove(m_path); }

    void read_data()
    {
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, QByteArray text, auto key, auto expected) {
            QTest::newRow(rule) << text << QString(key) << QString::fromUtf8(expected);
        };
        row("any case, blanks around", "[alBUM]\r\n page =  7 \r\n", "Page", "7");
        row("key inside a value", "[Album]\nCover=page.jpg\nPage=7\n", "Page", "7");
        row("key inside a key", "[Album]\nAlbumCD10=ten\nAlbumCD1=one\n", "AlbumCD1", "one");
        row("brackets in a value", "[Album]\nname=[old].opx\nPage=7\n", "Page", "7");
        row("next section", "[Album]\n[Other]\nPage=7\n", "Page", "missing");
        // Page stands under a second [Album], which is not searched.
        row("only the first section", "[Album]\n[Other]\n[Album]\nPage=7", "Page", "missing");
        row("no value", "[Album]\nPage=\n", "Page", "unchanged");
        row("no equals sign", "[Album]\nPage\n", "Page", "unchanged");
        row("lone CR ends a line", "[Album]\rPage=7\rSize=8", "Page", "7");
        row("Latin-1", "[Album]\nname=Caf\xE9", "name", "Café");
        // The other value is not valid UTF-8, so one encoding cannot be chosen for the whole file.
        row("UTF-8", "[Album]\nname=\xD0\x9D\nold=Caf\xE9", "name", "Н");
    }
    void read()
    {
        QFETCH(QByteArray, text);
        QFETCH(QString, key);
        writeFile(m_path, text);
        QString value = "unchanged";
        if (!CIniFile(m_path).ReadString("Album", key, value))
            value = "missing";
        QTEST(value, "expected");
    }

    void write()
    {
        writeFile(m_path, "free text\n[A]\nold=1\n\n[B]\nx=[2]\n");
        CIniFile ini(m_path);
        ini.WriteInt("a", "OLD", -2);
        ini.WriteString("A", "new", "yes");
        ini.WriteString("B", "name", QString::fromUtf8("é"));
        ini.WriteString("C", "name", QString::fromUtf8("Н"));
        QVERIFY(ini.save());
        // Line ends become CRLF, a replaced key takes the new spelling, and new=yes goes to the
        // end of its section, behind the blank line. é fits into Latin-1 and takes one byte; Н
        // does not and is written as UTF-8.
        QCOMPARE(readFile(m_path),
                 "free text\r\n[A]\r\nOLD=-2\r\n\r\nnew=yes\r\n[B]\r\nx=[2]\r\nname=\xE9\r\n"
                 "[C]\r\nname=\xD0\x9D\r\n");
    }

    void unreadableFileStays()
    {
        QVERIFY(QDir().mkpath(m_path)); // a folder: even root cannot read it as a file
        CIniFile ini(m_path);
        QVERIFY(!ini.isReadable());
        QVERIFY(!ini.save());
        // init() removes only files, so the folder has to go here.
        QVERIFY(QDir().rmdir(m_path));
    }
};
QTEST_APPLESS_MAIN(IniFileTest)
#include "cinifiletest.moc"
