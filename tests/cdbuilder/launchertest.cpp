/*
 * Writes small CDs into a temporary folder and tries on them what happens before an album opens:
 * reading the CD, asking for the password, judging the expiry and choosing from the shelf.
 * makeCd() saves a project file with its albums and returns what ReadAlbumCd() makes of them, or
 * nothing on failure. Dialogs are answered by functions that must be queued in Answers before the
 * call that opens them, in the order in which the dialogs come.
 */
#include "album/packageseal.h"
#include "cdbuilder/format/cinifile.h"
#include "cdbuilder/launcher/albumcd.h"
#include "cdbuilder/launcher/cdshelfwindow.h"
#include "tests/support/answers.h"
#include "tests/support/files.h"

#include <QLineEdit>
#include <QSettings>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

class LauncherTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }

    // A CD whose albums have this owner. Its records are those of the owner in the settings.
    std::optional<AlbumCd> makeCd(CShelfInfo settings, const QStringList &names,
                                  const QString &owner = "--")
    {
        CIniFile ini(path("LorvaneCD.mcd"));
        // The tests share this path, so the entries of an earlier CD must not stay among the new
        // ones.
        ini.lines().clear();
        settings.SaveShelfInfo(ini);
        for (int i = 0; i < names.size(); ++i) {
            CCDAlbum album;
            album.name = names[i] + ".opx";
            album.info3 = owner;
            album.SaveCDAlbum(ini, i);
            QByteArrayList lines {"<package>", "<x-metadata>", "</x-metadata>", "</package>"};
            if (!album.SaveAlbumOption(lines))
                return std::nullopt;
            // The options are already in the lines when AddKey() gets them; the key is the last
            // thing added before the file is written.
            writeFile(path("Albums/" + album.name),
                      CKeyMaker(path("Albums/" + album.name)).AddKey(lines.join("\r\n")).value());
        }
        ini.WriteInt("MultiAlbum", "count", int(names.size()));
        // Also the last step before saving, when all albums and their count are entered.
        CShelfInfo::AddKeyToMCD(ini);
        return ini.save() ? ReadAlbumCd(path("LorvaneCD.mcd")) : std::nullopt;
    }

private slots:
    void initTestCase()
    {
        // Keeps the notes of first plays out of the settings of whoever runs the test.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
    }

    void password()
    {
        CShelfInfo settings;
        settings.m_CDInfo.m_bPassword = true;
        settings.m_CDInfo.m_strPassword = "über\n"; // pasted with the end of its line
        const auto cd = makeCd(settings, {"A"});
        QVERIFY(cd);
        const auto type = [](const QString &text) {
            // The text is captured by value, because the answer runs only after type() has
            // returned.
            return [text](QWidget *dialog) {
                dialog->findChild<QLineEdit *>()->setText(text);
                press("OK")(dialog);
            };
        };
        QString message;
        // The first three answers belong to the first call: a wrong password, the message about
        // it, the right one. The second call asks afresh and gets an empty password, OK for its
        // message, and Cancel, which refuses entry.
        const Answers answers({type("uber"), readMessage(message), type("über"), type(""),
                               press("OK"), press("Cancel")});
        QVERIFY(AdmitToAlbumCd(*cd, {}));
        QVERIFY(!message.isEmpty());
        QVERIFY(!AdmitToAlbumCd(*cd, {}));
        QVERIFY(answers.allAnswered());
    }

    // Nobody can tell then whether there is a password.
    void recordsOfAnotherOwner() { QVERIFY(!makeCd({}, {"A"}, "1-2-3")); }

    void expiry_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("days"); // from today, or from the first play
        QTest::addColumn<int>("firstPlay"); // days ago
        QTest::addColumn<bool>("expected");
        QTest::newRow("last day") << 1 << 0 << 0 << true;
        QTest::newRow("day after") << 1 << -1 << 0 << false;
        QTest::newRow("first play") << 2 << 1 << 0 << true;
        // The day of the first play counts as the first day: played two days ago, today is the
        // third of three.
        QTest::newRow("last of three days") << 2 << 3 << 2 << true;
        QTest::newRow("after three days") << 2 << 3 << 3 << false;
        // A first play 6000 days ago would lie long before the CD was saved, so it must not use up
        // the three days.
        QTest::newRow("clock years behind at the first play") << 2 << 3 << 6000 << true;
    }
    void expiry()
    {
        QFETCH(int, type);
        QFETCH(int, days);
        QFETCH(int, firstPlay);
        const QDate today = QDate::currentDate();
        CShelfInfo settings;
        settings.m_CDInfo.m_nExpiryType = type;
        settings.m_CDInfo.m_dateExpiry = today.addDays(days);
        // Both fields are filled from the same number, and the type decides which one counts. For
        // type 1, days = -1 makes yesterday the last day.
        settings.m_CDInfo.m_nExpiryDays = days;
        auto cd = makeCd(settings, {"A"});
        QVERIFY(cd);
        QCOMPARE(cd->settings.m_CDInfo.m_dateSaved, today);
        // The first plays of 2 and 3 days ago must lie after the day of saving to be believed, and
        // the one of 6000 days ago before it. With today's date all three would lie before it.
        cd->settings.m_CDInfo.m_dateSaved = today.addDays(-30);
        // No answers are queued, since neither admission nor refusal needs one here.
        const Answers answers({});
        if (firstPlay > 0) {
            QVERIFY(AdmitToAlbumCd(*cd, {})); // notes the day
            QSettings user(QSettings::IniFormat, QSettings::UserScope, "LorvanePro", "LorvaneCD");
            const QString key = "FirstPlay/" + cd->settings.m_CDInfo.m_strGuid;
            QCOMPARE(user.value(key).toString(), today.toString(Qt::ISODate));
            // Moves the noted day back, so that the next call sees a CD first played that long
            // ago.
            user.setValue(key, today.addDays(-firstPlay).toString(Qt::ISODate));
        }
        QTEST(AdmitToAlbumCd(*cd, {}), "expected");
    }

    void shelfOpensAlbums()
    {
        const auto cd = makeCd({}, {"One", "Нева", "3", "4", "5"});
        QVERIFY(cd);
        QCOMPARE(cd->albums.size(), size_t(5));
        CdShelfWindow window(*cd, {});
        window.show();
        const QSignalSpy chosen(&window, &CdShelfWindow::albumChosen);
        const auto books = window.findChildren<QAbstractButton *>();
        QTest::mouseClick(books[4], Qt::LeftButton);
        QVERIFY(chosen.isEmpty()); // or the album would get the rest of a double-click
        QTest::mouseDClick(books[4], Qt::LeftButton);
        QTRY_COMPARE(chosen.size(), 1);
        window.select(1);
        // The keyboard opens the selected book too, here the one with index 1.
        QTest::keyClick(books[1], Qt::Key_Space);
        QTRY_COMPARE(chosen.size(), 2);
        QCOMPARE(chosen[0][0].toInt(), 4);
        QCOMPARE(chosen[1][0].toInt(), 1);
        // Four books fill the first level, so the fifth begins the next one, straight below the
        // first.
        QVERIFY(books[4]->y() > books[3]->geometry().bottom() - 2); // on the second level
        QCOMPARE(books[4]->x(), books[0]->x());
    }
};
QTEST_MAIN(LauncherTest)
#include "launchertest.moc"
