#include "Kernel/files.h"
#include "tests/support/answers.h"
#include "viewer/files/util.h"

#include <QElapsedTimer>
#include <QStandardPaths>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

// Answers each request with the status that its path names, such as "/404"; never to "/silence".
class Server : public QTcpServer
{
public:
    Server()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *const socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
                const QByteArray path = socket->readAll().split(' ').value(1);
                ++requests;
                if (path == "/silence")
                    return;
                socket->write("HTTP/1.1 " + path.mid(1, 3)
                              + " X\r\nContent-Length: 4\r\nConnection: close\r\n\r\nbody");
                socket->disconnectFromHost();
            });
        });
    }
    QString url(const QString &path) const
    {
        return QStringLiteral("http://127.0.0.1:%1/").arg(serverPort()) + path;
    }
    int requests = 0;
};

class DownloadTest : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase() { QStandardPaths::setTestModeEnabled(true); }

    void onlyGoodAnswersAreKept()
    {
        Server server;
        const QTemporaryDir folder;
        const QString target = folder.filePath("new/a.jpg");
        QVERIFY(!TUtil::DownloadFile(server.url("404.jpg"), target));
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
        QVERIFY(!TUtil::GetCachedCopy(server.url("200.jpg"), second));
        QCOMPARE(first, second);
        QCOMPARE(server.requests, 1);
        QFile::remove(first);
    }

    void savedFileKeepsItsExtension()
    {
        const QTemporaryDir folder;
        QVERIFY(WriteWholeFile(folder.filePath("a.jpg"), "picture"));
        const Answers answers({choose({folder.filePath("beach")})});
        TUtil::SaveUrlAs(nullptr, folder.filePath("a.jpg"));
        QVERIFY(answers.allAnswered());
        QCOMPARE(ReadLocalText(folder.filePath("beach.jpg")), "picture");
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
        QVERIFY(clock.elapsed() >= 280);
        QVERIFY(ticks > 2); // windows go on drawing
    }
};
QTEST_MAIN(DownloadTest)
#include "downloadtest.moc"
