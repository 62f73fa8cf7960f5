/*
 * Checks the file helpers on a real temporary folder: building paths, copying, deleting, finding
 * files by inexact names, updating references after a move, and decoding text. Much of it guards
 * the user's own files, so tests plant links and then look at what lies behind them. All tests
 * share one folder and nothing is cleared in between, so a new test needs names that the others
 * neither create nor expect to be missing.
 */
#include "Kernel/files.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class FilesTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    // Creates parent folders as needed and empties an existing file. The result is an empty string
    // if opening or writing fails.
    QString make(const QString &name, const QByteArray &bytes = {})
    {
        const QString path = m_folder.filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() ? path
                                                                                    : QString();
    }
    static QByteArray bytesOf(const QString &path)
    {
        QFile file(path);
        // The marker keeps a file that cannot be opened distinct from an empty one.
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("(unreadable)");
    }

private slots:
    void fullPath_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("base");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto path, auto base, auto expected) {
            QTest::newRow(rule) << path << base << expected;
        };
        row("separator added", "pic.jpg", "/Albums/A", "/Albums/A/pic.jpg");
        row("separator there", "pic.jpg", "/Albums/A/", "/Albums/A/pic.jpg");
        row("empty base", "pic.jpg", "", "/pic.jpg");
        row("address", "http://x/y.jpg", "/A", "http://x/y.jpg");
        row("address of another kind", "https://x/y?a//b", "/A", "https://x/y?a//b");
        // Four characters are too few for an address, so this counts as a file name.
        row("too short for an address", "www.", "/A", "/A/www.");
        row("absolute", "/B/pic.jpg", "/A", "/B/pic.jpg");
        row("drive letter is relative", "C:\\x.jpg", "/A", "/A/C:\\x.jpg");
        row("parent folder stays", "../pic.jpg", "/A", "/A/../pic.jpg");
    }
    void fullPath()
    {
        QFETCH(QString, path);
        QFETCH(QString, base);
        QTEST(MakeFullPath(path, base), "expected");
    }

    // Folders from elsewhere hold links to the user's photographs.
    void sparesWhatLinksLeadTo()
    {
        const QString photograph = make("photographs/a.jpg", "photograph");
        const QString folder = QFileInfo(photograph).path();
        make("own/file");
        QVERIFY(QFile::link(folder, m_folder.filePath("own/inside")));
        const QString link = m_folder.filePath("link");
        QVERIFY(QFile::link(folder, link));
        // With a slash at its end the path leads through the link into the photographs, yet only
        // the link may go. cleanPath drops the slash again so that the check looks at the link
        // itself.
        for (const QString &gone : {link + '/', m_folder.filePath("own")})
            QVERIFY(removeFolder(gone) && !QFileInfo(QDir::cleanPath(gone)).isSymLink());
        QVERIFY(!QFileInfo::exists(m_folder.filePath("own")));

        QVERIFY(QFile::link(photograph, link));
        // The link must give way to a new file; writing through it would overwrite the photograph.
        QVERIFY(ReplaceOwnFile(link, "new"));
        QCOMPARE(bytesOf(link), "new");
        QCOMPARE(bytesOf(photograph), "photograph");
    }

    // Qt takes it for a full path.
    void takesPhotographsThatBeginWithAColon()
    {
        const QString folder = QFileInfo(make("smile/a")).path();
        const QString photograph = PathOfCopy(folder, ":-).jpg");
        QCOMPARE(photograph, folder + "/:-).jpg");
        QVERIFY(QFile::rename(folder + "/a", photograph));
        // The new name comes without an extension; the old one is carried over.
        QCOMPARE(RenameFile(photograph, "Oma"), folder + "/Oma.jpg");
        QVERIFY(QFile::exists(folder + "/Oma.jpg"));
    }

    void copies()
    {
        const QByteArray bytes(40000, 'x'); // more than two blocks
        const QString source = make("source", bytes);
        const QString target = make("target", "old");
        QCOMPARE(copyfile(source, target), 0);
        QCOMPARE(bytesOf(target), bytes);

        // The second path opens without trouble but is a device, not a regular file, so opening
        // alone is no sufficient test.
        for (const QString &unreadable : {m_folder.filePath("missing"), QString("/dev/null")})
            QCOMPARE(copyfile(unreadable, target), -1);
        QCOMPARE(bytesOf(target), bytes); // a failed copy keeps the old file

        // Another spelling of the same path. Emptying the target before reading would destroy the
        // source.
        const QString otherName = m_folder.filePath("./source");
        QCOMPARE(copyfile(source, otherName), 0);
        QCOMPARE(bytesOf(source), bytes);
    }

    void deletesNothingOutside()
    {
        const QString kept = make("outside/kept", "x");
        make("tree/sub/file");
        make("tree/file");
        // One link leads to a real folder outside, the next to nothing. Both must be removed as
        // links, or the tree could not be deleted.
        QVERIFY(QFile::link(m_folder.filePath("outside"), m_folder.filePath("tree/link")));
        QVERIFY(QFile::link(m_folder.filePath("nowhere"), m_folder.filePath("tree/dangling")));
        QCOMPARE(deletedir(m_folder.filePath("tree")), 0);
        QVERIFY(!QFile::exists(m_folder.filePath("tree")));
        QVERIFY(QFile::exists(kept));

        QCOMPARE(deletedir("."), -1);
        QCOMPARE(deletedir(m_folder.filePath("tree")), -1);
    }

    // The call reports success although the hidden file, and so its folder, is still there.
    void hiddenFilesSurvive()
    {
        const QString hidden = make("hidden/.DS_Store");
        make("hidden/file");
        QCOMPARE(deletedir(m_folder.filePath("hidden")), 0);
        QVERIFY(QFile::exists(hidden));
        QVERIFY(!QFile::exists(m_folder.filePath("hidden/file")));
    }

    void findsWithoutCase()
    {
        const QString photo = make("Album_files/Photo.JPG");
        QCOMPARE(FindFile(m_folder.filePath("album_FILES/photo.jpg")), photo);
        QCOMPARE(FindFile(photo), photo);
        const QString missing = m_folder.filePath("album_files/late.jpg");
        // A path that matches nothing comes back unchanged, so a result does not prove that the
        // file exists.
        QCOMPARE(FindFile(missing), missing);
        const QString late = make("Album_files/Late.jpg"); // the folder was listed before
        QCOMPARE(FindFile(missing), late);
        // An accent written as a letter of its own, as some disks store it.
        const QString accent = make(QString::fromUtf8("Album_files/Cafe\u0301.jpg"));
        QCOMPARE(FindFile(m_folder.filePath(QString::fromUtf8("Album_files/caf\u00e9.jpg"))),
                 accent);
        // Other systems part folders by "\".
        const QString sea = make("A\\b/Sea/Beach.JPG");
        // The first backslash belongs to a real folder name, the second parts folders; both
        // readings must work in one path.
        QCOMPARE(FindFile(m_folder.filePath("A\\b/sea\\beach.jpg")), sea);
        // Created only now, because an exact name wins over any other reading and would have
        // hidden the match above.
        const QString odd = make("A\\b/sea\\beach.jpg");
        QCOMPARE(FindFile(odd), odd);
        const QString name = make("x\\Y.jpg");
        QCOMPARE(FindFile(m_folder.filePath("x/y.jpg")), name);
    }

    void referencesFollowMoves()
    {
        const QString folder = m_folder.path();
        const MovedFiles moved(folder + "/Sea/Beach.JPG", folder + "/Sea/Dune.JPG");
        const QString odd = make("Sea\\BEACH.JPG");
        // While a file with exactly this name exists, the reference means that file and not the
        // moved one. Once it is gone, the backslash is read as a separator.
        QCOMPARE(MovedReference("Sea\\BEACH.JPG", folder, moved), "Sea\\BEACH.JPG");
        QVERIFY(QFile::remove(odd));
        QCOMPARE(MovedReference("Sea\\BEACH.JPG", folder, moved), "Sea\\Dune.JPG");
        // Only the file name is replaced; the folder keeps the spelling and separator of the
        // reference.
        QCOMPARE(MovedReference("sea/beach.jpg", folder, moved), "sea/Dune.JPG");
        const MovedFiles renamed(folder + "/a.jpg", folder + "/www.a.jpg"); // no address
        QCOMPARE(MovedReference("a.jpg", folder, renamed), "./www.a.jpg");
    }

    void tellsFilesBehindLinksApart()
    {
        const QString near = make("near/a.jpg");
        make("far/a.jpg");
        QVERIFY(QDir(m_folder.path()).mkdir("far/sub"));
        QVERIFY(QFile::link(m_folder.filePath("far/sub"), m_folder.filePath("near/link")));
        // The system follows the link first, so ".." leads to far and the path means far/a.jpg.
        // Shortening it as text would give near/a.jpg.
        QVERIFY(!isSameFile(m_folder.filePath("near/link/../a.jpg"), near));
    }

    void oldAndNewTexts()
    {
        QCOMPARE(DecodeLocalText("caf\xC3\xA9"), QString::fromUtf8("café"));
        // E9 followed by a blank is not valid UTF-8, so the bytes are read as Windows-1252, where
        // 80 is the euro sign.
        QCOMPARE(DecodeLocalText("caf\xE9 \x80 \x9F"), QString::fromUtf8("café € Ÿ"));
        // Here the text ends inside a UTF-8 sequence, which must count as invalid too.
        QCOMPARE(DecodeLocalText("caf\xE9"), QString::fromUtf8("café"));
        QCOMPARE(EncodeLocalText(QString::fromUtf8("café")), "caf\xE9");
        // As Latin-1 these would be the bytes C3 A9, which decode to é, so UTF-8 is used instead.
        QCOMPARE(EncodeLocalText(QString::fromUtf8("Ã©")), "\xC3\x83\xC2\xA9"); // Latin-1 reads é
        const QString path = m_folder.filePath("text");
        QVERIFY(WriteLocalText(path, QString::fromUtf8("café")));
        QCOMPARE(bytesOf(path), "caf\xC3\xA9");
        QVERIFY(!ReadLocalText(m_folder.filePath("missing")));
        QVERIFY(!WriteLocalText(m_folder.filePath("missing/text"), "x"));
    }
};
QTEST_APPLESS_MAIN(FilesTest)
#include "filestest.moc"
