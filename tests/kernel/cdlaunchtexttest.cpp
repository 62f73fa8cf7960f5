/*
 * Checks the message that starts a CD task, both as written and as read back. It is a row of
 * fields parted by the byte 9D and found by position: process in field 1, mode in 3, folder in 5,
 * package in 7, with fillers between. Text is Latin-1, and a folder that does not fit is written
 * as a percent-encoded file address.
 */
#include "Kernel/cdlaunchtext.h"

#include <QTest>

class CdLaunchTextTest : public QObject
{
    Q_OBJECT
private slots:
    void write()
    {
        const auto text = [](const QString &folder) {
            return CdLaunchText({0, 4711}, CdMode::NewSingleAlbum, folder,
                                "/home/ann/Tmp/Cindral/Trip.opf");
        };
        const QByteArray plain = text("/home/ann/CDs");
        QCOMPARE(plain,
                 "\x9D"
                 "0:4711\x9D \x9D"
                 "6 \x9D \x9D/home/ann/CDs\x9D \x9D"
                 "/home/ann/Tmp/Cindral/Trip.opf\x9D");
        const QByteArray cyrillic = text(QString::fromUtf8("/home/ann/Нева"));
        QCOMPARE(cyrillic.split('\x9D').at(5), "file:///home/ann/%D0%9D%D0%B5%D0%B2%D0%B0");
        QCOMPARE(text(QString::fromUtf8("/ä b")).split('\x9D').at(5), "/\xE4 b");
    }
    void read_data()
    {
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<int>("process");
        QTest::addColumn<int>("mode");
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("package");
        const auto row = [](auto rule, QByteArray text, int process, int mode, auto path,
                            auto package) {
            // The bar stands in for the separator byte to keep the rows readable.
            QTest::newRow(rule) << text.replace('|', '\x9D') << process << mode
                                << QString::fromUtf8(path) << QString::fromUtf8(package);
        };
        row("an address is a path", "|0:4711| |7 | |file:///cd/%D0%9D| ||", 4711, 7, "/cd/Н", "");
        row("fields count by place", "|| |2 | || |/a.opf|", 0, 2, "", "/a.opf");
        row("bytes are Latin-1", "|0:1||06||/\xE4 b||/c|", 1, 6, "/ä b", "/c");
        // A mode field that is absent gives NoMode; one that is there but is no number gives 0, as
        // the next row shows.
        row("no mode", "|x|", 0, CdLaunch::NoMode, "", "");
        row("an unknown mode", "|0:1| |x|", 1, 0, "", "");
        row("no field", "x|", 0, CdLaunch::NoMode, "", "");
    }
    void read()
    {
        QFETCH(QByteArray, text);
        const auto launch = ReadCdLaunchText(text);
        QVERIFY(launch);
        QTEST(int(launch->editor.low), "process");
        QTEST(launch->mode, "mode");
        QTEST(launch->path, "path");
        QTEST(launch->package, "package");
    }
    // Without any separator byte there is no launch at all, whereas "x|" above still gives one
    // with default values.
    void viewerAnswerIsNoRequest() { QVERIFY(!ReadCdLaunchText("sorethopened")); }
};
QTEST_APPLESS_MAIN(CdLaunchTextTest)
#include "cdlaunchtexttest.moc"
