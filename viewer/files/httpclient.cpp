#include "viewer/files/httpclient.h"

#include "viewer/files/logindlg.h"

#include <QAuthenticator>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QHash>
#include <QMutex>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSemaphore>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <memory>
#include <mutex>
#include <optional>

namespace
{

constexpr qint64 LargestAnswer = 1 << 30; // bytes; it is kept in memory
constexpr int Pause = 200; // ms between looks whether the viewer ends
constexpr int ShortWait = 10'000; // ms, for a server that was silent
constexpr int LongSearch = 1000; // ms; without any network a name fails at once

// What all requests share, and the lock that guards it.
struct Session {
    QMutex mutex;
    QByteArray headerName;
    QByteArray headerValue;
    QHash<QString, QElapsedTimer> lastSigns; // by server: something came from it
    QHash<QString, QElapsedTimer> silentServers; // since one was last waited for, or tried again
};

Session &session()
{
    static Session session;
    return session;
}

bool isEnding()
{
    return QThread::currentThread()->isInterruptionRequested();
}

void noteSign(const QString &server)
{
    const QMutexLocker lock(&session().mutex);
    session().lastSigns[server].start();
    session().silentServers.remove(server);
}

// One request has waited in vain. Others may go on well.
void noteSilence(const QString &server, int duration)
{
    const QMutexLocker lock(&session().mutex);
    const QElapsedTimer lastSign = session().lastSigns.value(server);
    if (!lastSign.isValid() || lastSign.elapsed() >= duration)
        session().silentServers[server].start();
}

// The user's answer, however long it takes. Without a name: none was given, or the viewer ends.
Login askOnGuiThread(const QString &server, const Login &refused)
{
    struct Question {
        QSemaphore answered;
        Login login;
    };
    const auto question = std::make_shared<Question>();
    const auto ask = [=, waiting = std::weak_ptr(question), thread = QThread::currentThread()] {
        const std::shared_ptr<Question> asked = waiting.lock();
        if (!asked || thread->isInterruptionRequested())
            return;
        asked->login = askLogin(server, refused);
        asked->answered.release();
    };
    QMetaObject::invokeMethod(qApp, ask);
    while (!question->answered.tryAcquire(1, Pause)) {
        if (isEnding())
            return {};
    }
    return question->login;
}

// What the server may accept after it has refused another login, or none. The user answers once
// for all threads, also by cancelling.
Login loginFor(const QString &server, const std::optional<Login> &refused)
{
    static QMutex asking; // guards the answers, too
    static QHash<QString, Login> answers; // by server
    while (!asking.tryLock(Pause)) {
        if (isEnding())
            return {};
    }
    const std::lock_guard lock(asking, std::adopt_lock);
    if (answers.contains(server) && answers.value(server) != refused)
        return answers.value(server);
    const Login login = askOnGuiThread(server, refused.value_or(Login()));
    if (!isEnding())
        answers.insert(server, login);
    return login;
}

} // namespace

void THttpClient::SetDefaultHeader(const QByteArray &name, const QByteArray &value)
{
    const QMutexLocker lock(&session().mutex);
    session().headerName = name;
    session().headerValue = value;
}

int THttpClient::GrantWait(const QString &url, int pause)
{
    const QMutexLocker lock(&session().mutex);
    const auto silence = session().silentServers.find(QUrl(url).authority());
    if (silence == session().silentServers.end())
        return LongestSilence;
    if (silence->elapsed() < pause)
        return 0;
    silence->start(); // the others go on without it
    return ShortWait;
}

THttpClient::Answer THttpClient::Get(const QString &url, int longestSilence)
{
    if (isEnding())
        return {};
    QNetworkRequest request {QUrl(url)};
    const QString server = request.url().authority();
    {
        const QMutexLocker lock(&session().mutex);
        if (!session().headerName.isEmpty())
            request.setRawHeader(session().headerName, session().headerValue);
    }
    QNetworkAccessManager network;
    QEventLoop loop;
    QTimer limit;
    std::optional<Login> login;
    QObject::connect(&network, &QNetworkAccessManager::authenticationRequired, &loop,
                     [&](QNetworkReply *reply, QAuthenticator *authenticator) {
                         limit.stop(); // the user takes part now
                         login = loginFor(reply->url().host(), login);
                         if (!login->name.isEmpty()) {
                             authenticator->setUser({}); // else Qt does not try the same one again
                             authenticator->setUser(login->name);
                             authenticator->setPassword(login->password);
                         }
                         limit.start();
                     });
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    QObject::connect(reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
    limit.setSingleShot(true);
    limit.setTimerType(Qt::PreciseTimer); // others come too early
    limit.start(longestSilence);
    QElapsedTimer sinceStart;
    sinceStart.start();
    QObject::connect(&limit, &QTimer::timeout, reply.get(), [&] {
        noteSilence(server, longestSilence);
        reply->abort();
    });
    QObject::connect(reply.get(), &QNetworkReply::metaDataChanged, &limit,
                     [&] { noteSign(server); }); // an answer may have no body
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &limit, [&] {
        const qint64 whole = reply->header(QNetworkRequest::ContentLengthHeader).toLongLong();
        if (std::max(whole, reply->bytesAvailable()) > LargestAnswer) {
            reply->abort();
            return;
        }
        noteSign(server);
        limit.start();
    });
    QTimer end; // a closed viewer does not wait for it
    QObject::connect(&end, &QTimer::timeout, reply.get(), [&reply] {
        if (isEnding())
            reply->abort();
    });
    end.start(Pause);
    if (!reply->isFinished())
        loop.exec();
    if (reply->error() == QNetworkReply::TimeoutError) // Qt waits shorter for a connection
        noteSilence(server, longestSilence);
    // Behind a dead connection each search for the server's name takes seconds.
    if (reply->error() == QNetworkReply::HostNotFoundError && sinceStart.hasExpired(LongSearch))
        noteSilence(server, int(sinceStart.elapsed()));
    if (!reply->isFinished() || reply->error() != QNetworkReply::NoError) // part of it may be there
        return {};
    return {reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll()};
}
