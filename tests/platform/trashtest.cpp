/*
 * Moves real files with MoveToTrash and reads them back from a Trash inside a temporary directory.
 * XDG_DATA_HOME leads there, and each test sets it before its first move, because the directory of
 * the test before is gone by then.
 */
#include "platform/trash.h"
#include "tests/support/files.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QTest>

class TrashTest : public QObject
{
    Q_OBJECT
private slots:
    void takesFiles_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<bool>("expected");
        QTest::newRow("any name") << "a.jpg" << true;
        // Qt takes a path that begins with a colon for one of its resources, so joining this name
        // to a folder with Qt's functions could lose the folder.
        QTest::newRow("a full path for Qt") << ":-).jpg" << true;
        // The 250 letters fit the usual limit of 255 bytes for a name, but with the 10 of
        // ".trashinfo" they make 260.
        QTest::newRow("no room for the Trash's own ending") << QString(250, 'x') << false;
    }
    void takesFiles()
    {
        QFETCH(QString, name);
        QFETCH(bool, expected);
        const QTemporaryDir home; // on its own disk files go to this user's Trash
        qputenv("HOME", home.path().toUtf8());
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        const QString file = home.path() + '/' + name;
        writeFile(file, "photograph");
        QCOMPARE(MoveToTrash(file), expected);
        const QString trash = home.filePath("data/Trash");
        // A refused move has to leave the file where it was, with its text.
        QCOMPARE(readFile(expected ? trash + "/files/" + name : file), "photograph");
        QVERIFY(!(QFileInfo(trash).permissions() & (QFile::ReadGroup | QFile::ReadOther)));
    }

    void findsFilesAboveLinkedFolders()
    {
        const QTemporaryDir home;
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        writeFile(home.filePath("a.jpg"), "another");
        writeFile(home.filePath("disk/a.jpg"), "wanted");
        QDir().mkpath(home.filePath("disk/album"));
        QVERIFY(QFile::link(home.filePath("disk/album"), home.filePath("album")));
        // The link leads to disk/album, whose parent is disk, so this is disk/a.jpg; cutting
        // "album/.." out of the text would give the other a.jpg.
        QVERIFY(MoveToTrash(home.filePath("album/../a.jpg")));
        QCOMPARE(readFile(home.filePath("data/Trash/files/a.jpg")), "wanted");
    }

    void tellsTheOldPlaces()
    {
        const QTemporaryDir home;
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        const QString file = home.filePath("50% \u00fc.jpg");
        for (const char *text : {"first", "second"}) {
            writeFile(file, text);
            QVERIFY(MoveToTrash(file));
        }
        const QString trash = home.filePath("data/Trash");
        QCOMPARE(readFile(trash + "/files/50% \u00fc.2.jpg"), "second");
        for (const char *name : {"50% \u00fc.jpg", "50% \u00fc.2.jpg"}) {
            const QByteArray note = readFile(trash + "/info/" + name + ".trashinfo");
            // Both notes tell the same old path, without the ".2"; the percent sign becomes %25,
            // the blank %20 and the umlaut its two UTF-8 bytes.
            QVERIFY2(note.startsWith("[Trash Info]\nPath=" + home.path().toUtf8()
                                     + "/50%25%20%C3%BC.jpg\nDeletionDate="),
                     note.constData());
        }
    }
};
QTEST_GUILESS_MAIN(TrashTest)
#include "trashtest.moc"
