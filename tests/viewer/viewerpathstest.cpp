/*
 * Checks the viewer's helpers for locations, temporary folders, cache names, sizes and short texts
 * by calling them directly, without a window. Some tests change what the whole process shares,
 * such as the default locale, the folder of the book's files and XDG_DATA_HOME. The two tests that
 * set this variable unset it again, so that later ones find the usual surroundings.
 */
#include "Kernel/files.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/userfolders.h"
#include "viewer/files/util.h"

#include <QDir>
#include <QFontMetrics>
#include <QLockFile>
#include <QTemporaryDir>
#include <QTest>

class ViewerPathsTest : public QObject
{
    Q_OBJECT
private slots:
    void combined_data()
    {
        QTest::addColumn<QString>("base");
        QTest::addColumn<QString>("relative");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto base, auto relative, auto expected) {
            QTest::newRow(rule) << base << relative << expected;
        };
        row("parent folder", "/cd/Albums/", "../a b.jpg", "/cd/a b.jpg");
        // The base counts as a folder even without a slash at its end, and backslashes separate
        // folders too.
        row("two parents", "/cd/a/b", "..\\..\\x.jpg", "/cd/x.jpg");
        // The first parent takes away "cd"; the second has nothing left to remove and stays in the
        // result.
        row("not above the root", "/cd/", "../../x.jpg", "/../x.jpg");
        row("absolute", "/cd/Albums/", "/x/y.jpg", "/x/y.jpg");
        row("address and backslash", "http://h/al/", "p\\q.flp", "http://h/al/p/q.flp");
        // After a server's address a leading slash means the root of that server, not of the disk.
        row("root of a server", "http://h/al/", "/q.flp", "http://h/q.flp");
        row("address in an album", "/cd/", "http://h/a.htm", "http://h/a.htm");
        row("mail", "mailto:", "a@b.de", "mailto:a@b.de");
        // With nothing to add the base stays as it is and gets no slash at its end.
        row("seen from a package", "http://h/al/x.opx", "", "http://h/al/x.opx");
        row("old drive", "/cd/", "C:\\x.jpg", "C:/x.jpg");
    }
    void combined()
    {
        QFETCH(QString, base);
        QFETCH(QString, relative);
        QTEST(TPathUtil::CombinePath(base, relative), "expected");
    }

    void partsOfLocations()
    {
        // A colon is part of the name here and does not end a drive.
        QCOMPARE(TPathUtil::ExtractName("/p/10:30.jpg"), "10:30.jpg");
        // The query stays with the extension, and the dot in the folder "x.y" is passed over.
        QCOMPARE(TPathUtil::ExtractExt("http://h/x.y/a.php?id=3"), ".php?id=3");
        QCOMPARE(TPathUtil::ExtractExt("/a.b/c"), "");
        QCOMPARE(TPathUtil::ExtractBaseName("/a/b.c.jpg"), "b.c");
        QCOMPARE(TPathUtil::ExtractDir("http://host/a/b.jpg"), "http://host/a");
        QCOMPARE(TPathUtil::CanonicalizePath("http://h/a/b/../c/x.jpg"), "http://h/a/c/x.jpg");
        QCOMPARE(TPathUtil::CanonicalizePath("http://h/a/../x.jpg"), "http://h/x.jpg");
        // Capitals in the scheme do not matter, and a file: address does not count as a URL here.
        QVERIFY(TPathUtil::IsUrl("FTP://host/x") && !TPathUtil::IsUrl("file:///x"));
        QVERIFY(TPathUtil::HasExtension("a.HTML", ".flp.htm.html"));
        // A whole extension of the list has to match: ".ht" is just the start of ".htm".
        QVERIFY(!TPathUtil::HasExtension("a.ht", ".flp.htm.html"));
        TPathUtil::SetBookFilesFolder("/cd/Albums/My Trip.opx", {});
        QCOMPARE(TPathUtil::GetBookFilesFolder(), "/cd/Albums/My Trip_opf_files/");
    }

    void sizesForTheUser()
    {
        // The digits are grouped as the locale wants it, so the test has to fix one.
        QLocale::setDefault(QLocale(QLocale::English, QLocale::UnitedStates));
        QCOMPARE(TPathUtil::SizeToText(true, 3'000'000'000), "2.79 GB (3,000,000,000 bytes)");
        QCOMPARE(TPathUtil::SizeToText(false, 1024), "1024 bytes");
        // 1024 itself is still written in bytes. 1025 / 1024 is 1.001, shown with two places.
        QCOMPARE(TPathUtil::SizeToText(false, 1025), "1.00 KB");
    }

    void readableCopiesGoWithTheirViewer()
    {
        const QTemporaryDir home;
        // The data folder is found through this variable, so the test works in a folder of its
        // own.
        qputenv("XDG_DATA_HOME", home.path().toUtf8());
        const QString own = GetViewerTempFolder();
        QVERIFY(QFile::exists(own));
        const QString killed = GetTempDataFolder() + "/CNDV.killed";
        const QString running = GetTempDataFolder() + "/CNDV.running";
        QVERIFY(QDir().mkpath(killed) && QDir().mkpath(running));
        // The lock of a viewer that was killed. Its first line is a process id, here 2 less than 2
        // to the power of 31 and above what Linux gives out, so no running process can own the
        // lock.
        QVERIFY(WriteWholeFile(killed + "/lock", "2147483646\nLorvaneCD\n\n\n\n"));
        // The test itself holds this lock, so the folder counts as in use and has to stay.
        QLockFile lock(running + "/lock");
        QVERIFY(lock.lock());
        RemoveViewerTempFolder();
        // Unset before the checks, as one that fails leaves the function at once.
        qunsetenv("XDG_DATA_HOME");
        QVERIFY(!QFile::exists(own));
        QVERIFY(!QFile::exists(killed));
        QVERIFY(QFile::exists(running));
    }

    // A guest may have no folder to write into.
    void readableCopiesWithoutAHome()
    {
        // /dev/null is no folder, so nothing can be made below it, and the copies have to go
        // elsewhere.
        qputenv("XDG_DATA_HOME", "/dev/null/home");
        const QString folder = GetViewerTempFolder();
        QVERIFY(!folder.isEmpty() && WriteWholeFile(folder + "/a.mp3", "song"));
        RemoveViewerTempFolder();
        qunsetenv("XDG_DATA_HOME");
        QVERIFY(!QFile::exists(folder));
    }

    void changedFileHasAnotherCacheName()
    {
        const QTemporaryDir disc;
        const QString picture = disc.filePath("a.jpg");
        QVERIFY(WriteWholeFile(picture, "first"));
        const QString name = TPathUtil::GetCropCacheFileName(picture, true);
        QCOMPARE(TPathUtil::GetCropCacheFileName(picture, true), name);
        // The new text is longer too, so the files differ even if both are written within one tick
        // of the clock.
        QVERIFY(WriteWholeFile(picture, "another"));
        QVERIFY(TPathUtil::GetCropCacheFileName(picture, true) != name);
    }

    void pictureSizes()
    {
        QCOMPARE(FitSizeToBox({100, 50}, {400, 400}, true, false, 0), QSize(100, 50));
        // The fourth argument allows enlarging: 100 by 50 then grows by 4 until the width is used
        // up.
        QCOMPARE(FitSizeToBox({100, 50}, {400, 400}, true, true, 0), QSize(400, 200));
        // The height would be 0.1 but comes out as 2, so the picture does not vanish.
        QCOMPARE(FitSizeToBox({900, 1}, {90, 90}, true, false, 0), QSize(90, 2));
        // The rectangle is moved inside, -5 to 0 and 90 to 80, as 80 + 20 is 100. The margin of 2
        // then comes off its width and height.
        QCOMPARE(TUtil::FitRectInto({-5, 90, 50, 20}, {100, 100}, 2), QRect(0, 80, 48, 18));
        const auto boxes = TUtil::SplitImageAndCaption({300, 300}, {600, 300}, 10, {280, 40});
        // 600 by 300 shrinks to 300 by 150. With a gap of 4 and the caption's 40 that makes 194,
        // which stands about in the middle: 52 above and 54 below.
        QCOMPARE(boxes.picture, QRect(0, 52, 300, 150));
        QCOMPARE(boxes.caption, QRect(10, 206, 280, 40));
    }

    void smallTexts()
    {
        QVERIFY(CompareVersionText("2.1.0.7", "2.1") > 0);
        // Reading stops at the "x", so the 9 behind it does not count.
        QVERIFY(CompareVersionText("2.x.9", "2") == 0);
        // The colour text has blue first and red last, so the outer pairs change places. As a
        // number, pure red is therefore 255.
        QCOMPARE(TUtil::HtmlColorToColorText("#FF0080"), "$8000FF");
        QCOMPARE(TUtil::TextToColor("#FF0000"), 255);
        QCOMPARE(TUtil::ColorToHtmlColor(255), "#FF0000");
        QCOMPARE(TUtil::SecondsToTimeText(3725), "01:02:05");
        QCOMPARE(TUtil::SplitList("a;;b"), QStringList({"a", "", "b"}));
        // Empty parts between separators are kept, but an empty text has no parts at all.
        QCOMPARE(TUtil::SplitList(""), QStringList());
        // "\fswiss" begins like a font size but has no number and stays. 7 * 1.5 is 10.5, which is
        // cut to 10.
        QCOMPARE(TUtil::ScaleRtfFontSizes("\\fs20 \\fswiss x\\fs7", true, 1.5),
                 "\\fs30 \\fswiss x\\fs10");
        QCOMPARE(TUtil::GetMimeType("A.FLP"), "application/x-flp");
        QCOMPARE(TUtil::GetMimeType("http://h/x.opx"), "application/x-opf");
        QCOMPARE(TUtil::GetMimeType("a.xyz"), "text/html");
        // Scheme and host are compared without regard to capitals, and the scheme may be missing.
        // The path has to match exactly.
        QVERIFY(TUtil::SameUrl("HTTP://Host/a/B.jpg", "host/a/B.jpg", false));
        QVERIFY(!TUtil::SameUrl("http://host/a/b.jpg", "http://host/a/B.jpg", false));
        const QFontMetrics metrics {QFont()};
        const QString shortened = ShortenTextToWidth("A rather long name", metrics, 60);
        QVERIFY(shortened.endsWith("...") && metrics.horizontalAdvance(shortened) <= 60);
    }
};
QTEST_MAIN(ViewerPathsTest)
#include "viewerpathstest.moc"
