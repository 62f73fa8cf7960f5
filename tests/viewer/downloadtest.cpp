/*
 * Checks downloads against a small local web server: what is kept on the disk, when a second
 * request is saved, how enciphered albums are read, and what happens when a server is silent or
 * asks for a login. Answers stands in for the user and handles the dialogs in the order of its
 * list, so it has to exist before the call that opens one. THttpClient remembers how a server
 * behaved beyond a single request, and GrantWait shows that memory: 0 means that the server is
 * left out for now.
 */
#include "album/albumcipher.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"
#include "tests/support/answers.h"
#include "tests/viewer/sealedalbum.h"
#include "tests/viewer/webserver.h"
#include "viewer/album/opf.h"
#include "viewer/files/util.h"
#include "viewer/pages/albumpage.h"

#include <QElapsedTimer>
#include <QLabel>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>
#include <QTimer>

#include <algorithm>

class DownloadTest : public QObject
{
    Q_OBJECT
private slots:
    // Test mode moves the standard folders, so cached copies do not mix with those of the user.
    void initTestCase() { QStandardPaths::setTestModeEnabled(true); }

    void onlyGoodAnswersAreKept()
    {
        Server server;
        const QTemporaryDir folder;
        // The folder "new" does not exist yet; the successful download has to create it.
        const QString target = folder.filePath("new/a.jpg");
        QVERIFY(!TUtil::DownloadFile(server.url("404.jpg"), target));
        QVERIFY(!TUtil::DownloadFile(server.url("200broken"), target));
        QVERIFY(!QFile::exists(target));
        QVERIFY(TUtil::DownloadFile(server.url("200.jpg"), target));
        QCOMPARE(ReadLocalText(target), "body");
    }

    void secondCopyNeedsNoRequest()
    {
        Server server;
        QString first;
        QString second;
        QVERIFY(TUtil::GetCachedCopy(server.url("200.jpg"), first));
        // False means that nothing was fetched, not that there is no copy: the path is still
        // filled in, as the comparison shows.
        QVERIFY(!TUtil::GetCachedCopy(server.url("200.jpg"), second));
        QCOMPARE(first, second);
        QCOMPARE(server.requests, 1);
        // The cache outlives the test, and a copy left there would turn the first call for this
        // address into a second one.
        QFile::remove(first);
    }

    void savedFileKeepsItsExtension()
    {
        const QTemporaryDir folder;
        QVERIFY(WriteWholeFile(folder.filePath("a.jpg"), "picture"));
        // The chosen name has no extension; the one of the source is added, which gives beach.jpg.
        const Answers answers({choose({folder.filePath("beach")})});
        TUtil::SaveUrlAs(nullptr, folder.filePath("a.jpg"));
        QVERIFY(answers.allAnswered());
        QCOMPARE(ReadLocalText(folder.filePath("beach.jpg")), "picture");
    }

    // Only while it is open, its files can be read; the copies on the disk stay enciphered.
    void readsEncipheredAlbumOfServer()
    {
        QByteArray cipher = "picture";
        CCipher(DoubledMd5(QByteArray("1-2-3"))).EncryptBuffer(cipher);
        const QTemporaryDir disc;
        const QString path = disc.filePath("My Trip.opx");
        // The name holds characters that an address must escape: the blank becomes %20, # becomes
        // %23 and % becomes %25. So %20 within the name travels as %2520 and must be decoded just
        // once.
        writeFile(disc.filePath("My Trip_opf_files/a #1%20.jpg"), cipher);
        writeAlbum(path, metaLine("cindral_encrypted", "yes") + metaLine("cindral_info3", "1-2-3"),
                   {"a #1%20.jpg"});
        Server server;
        server.files = {{"/My%20Trip.opx", readFile(path)},
                        {"/My%20Trip_opf_files/a%20%231%2520.jpg", cipher},
                        {"/other.jpg", "plain"}};
        QString copy;
        {
            // The block ends the life of the album. Inside it ReadFileBytes deciphers the album's
            // file but leaves other.jpg alone, which does not belong to the album; afterwards
            // readFile shows the bytes as they lie on the disk.
            TOpf album;
            album.Open(server.url("My%20Trip.opx"));
            QVERIFY(TUtil::GetCachedCopy(album.GetContents().front()->GetAbsoluteURL(), copy));
            QCOMPARE(ReadFileBytes(copy), QByteArray("picture"));
            QString other;
            QVERIFY(TUtil::GetCachedCopy(server.url("other.jpg"), other));
            QCOMPARE(ReadFileBytes(other), QByteArray("plain"));
            QFile::remove(other);
        }
        QCOMPARE(readFile(copy), cipher);
        QFile::remove(copy);
    }

    void changedAlbumIsFetchedAnew()
    {
        const QTemporaryDir disc;
        const QString path = disc.filePath("Trip.opx");
        Server server;
        // Both rounds use the same addresses with different contents, so the second has to deliver
        // "newer" and not what the first one fetched.
        for (const QByteArray picture : {"old", "newer"}) {
            writeFile(disc.filePath("Trip_opf_files/a.jpg"), picture);
            writeAlbum(path, {}, {"a.jpg"});
            server.files = {{"/Trip.opx", readFile(path)}, {"/Trip_opf_files/a.jpg", picture}};
            TOpf album;
            album.Open(server.url("Trip.opx"));
            QString copy;
            TUtil::GetCachedCopy(album.GetContents().front()->GetAbsoluteURL(), copy);
            QCOMPARE(readFile(copy), picture);
            QFile::remove(copy);
        }
    }

    // The dialog goes only after that.
    void threadEndsWhileLoginIsAskedFor()
    {
        Server server;
        const std::unique_ptr<QThread> thread(
            QThread::create([&] { TUtil::DownloadFile(server.url("401"), "/nowhere/x"); }));
        bool hasEnded = false;
        const Answers answers({[&](QWidget *dialog) {
            thread->requestInterruption();
            // This wait blocks the thread that shows the dialog, so the download has to notice the
            // interruption by itself, without an answer from the dialog or its event loop.
            hasEnded = thread->wait(5000);
            dialog->close();
        }});
        thread->start();
        QTRY_VERIFY(answers.allAnswered());
        QVERIFY(thread->wait(5000));
        QVERIFY(hasEnded);
    }

    void asksForLoginUntilCancelled()
    {
        Server server;
        QList<bool> wrong;
        bool isHidden = false;
        const auto typeAgain = [&](QWidget *dialog) {
            const auto labels = dialog->findChildren<QLabel *>();
            // The first dialog has no such label and gets a name. The second one complains, and
            // its focus is then in the password field. This gives the expected list of false and
            // true.
            wrong += std::any_of(labels.cbegin(), labels.cend(), [](const QLabel *label) {
                return label->text().contains("wrong");
            });
            if (!wrong.last())
                dialog->findChild<QLineEdit *>()->setText("Ann");
            else // what is typed is hidden
                isHidden = static_cast<QLineEdit *>(dialog->focusWidget())->echoMode()
                    == QLineEdit::Password;
            static_cast<QDialog *>(dialog)->accept();
        };
        constexpr int Limit = 1000;
        const auto thinkAndCancel = [](QWidget *dialog) {
            // The user thinks for 1200 ms, longer than the limit of 1000. That time must not count
            // as silence of the server, so GrantWait stays above 0 afterwards.
            QTest::qWait(Limit + 200);
            dialog->close();
        };
        const Answers answers({typeAgain, typeAgain, thinkAndCancel});
        for (int i = 0; i < 2; ++i) // nobody is asked for the second one
            QVERIFY(!TUtil::DownloadFile(server.url("401"), "/nowhere/x", Limit));
        QVERIFY(THttpClient::GrantWait(server.url({})) > 0);
        QVERIFY(answers.allAnswered());
        QCOMPARE(wrong, QList({false, true}));
        QVERIFY(isHidden);
    }

    void silentServerEndsAtTheLimit()
    {
        Server server;
        QElapsedTimer clock;
        clock.start();
        int ticks = 0;
        QTimer timer;
        connect(&timer, &QTimer::timeout, this, [&ticks] { ++ticks; });
        timer.start(20);
        QVERIFY(!TUtil::DownloadFile(server.url("silence"), "/nowhere/x", 300));
        // The limit is 300 ms; 20 ms are allowed for inexact timers.
        QVERIFY(clock.elapsed() >= 280);
        QVERIFY(ticks > 2); // windows go on drawing
        QVERIFY(LocalFileOf(server.url("200.jpg")).isEmpty()); // no page waits for it again
        QCOMPARE(server.requests, 1);

        const auto isLeftOut = [&] { return THttpClient::GrantWait(server.url({})) == 0; };
        // With a pause of 0 the server may be tried again at once, but the permission goes to one
        // caller: the next question finds it left out again. An answer, even an empty one, lifts
        // this.
        QVERIFY(THttpClient::GrantWait(server.url({}), 0) > 0); // a pause has passed: one tries it
        QVERIFY(isLeftOut());
        server.files.insert("/empty", {});
        THttpClient::Get(server.url("empty"));
        QVERIFY(!isLeftOut());
    }

    void slowAndHugeAnswersAreNoSilence()
    {
        Server server;
        const QTemporaryDir folder;
        QVERIFY(TUtil::DownloadFile(server.url("200slow"), folder.filePath("a.jpg"), 1000));
        // The huge answer is refused, but the server did answer, so it is not left out.
        QVERIFY(!TUtil::DownloadFile(server.url("200huge"), folder.filePath("b.jpg"), 1000));
        QVERIFY(THttpClient::GrantWait(server.url({})) > 0);
    }
};
QTEST_MAIN(DownloadTest)
#include "downloadtest.moc"
