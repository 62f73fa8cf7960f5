#include "viewer/files/httpclient.h"

#include "viewer/files/logindlg.h"

#include <QAuthenticator>
#include <QCoreApplication>
#include <QEventLoop>
#include <QHash>
#include <QMutex>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QThread>
#include <QTimer>

#include <memory>

namespace
{

constexpr int LongestSilence = 60'000; // ms

// What all requests share, and the lock that guards it.
struct Session {
    QMutex mutex;
    QByteArray headerName;
    QByteArray headerValue;
    QHash<QString, Login> logins; // by server
};

Session &session()
{
    static Session session;
    return session;
}

// A server that refuses the login that is known is asked about again.
void logIn(const QString &server, QAuthenticator *authenticator, bool isRefused)
{
    Login login;
    {
        const QMutexLocker lock(&session().mutex);
        login = session().logins.value(server);
    }
    if (!isRefused && !login.name.isEmpty()) {
        authenticator->setUser(login.name);
        authenticator->setPassword(login.password);
        return;
    }
    const auto ask = [&] { login = askLogin(server, login); };
    const bool isGuiThread = QThread::currentThread() == qApp->thread();
    QMetaObject::invokeMethod(qApp, ask,
                              isGuiThread ? Qt::DirectConnection : Qt::BlockingQueuedConnection);
    if (login.name.isEmpty())
        return;
    authenticator->setUser(login.name);
    authenticator->setPassword(login.password);
    const QMutexLocker lock(&session().mutex);
    session().logins.insert(server, login);
}

} // namespace

void THttpClient::SetDefaultHeader(const QByteArray &name, const QByteArray &value)
{
    const QMutexLocker lock(&session().mutex);
    session().headerName = name;
    session().headerValue = value;
}

THttpClient::Answer THttpClient::Get(const QString &url, int timeout)
{
    QNetworkRequest request {QUrl(url)};
    {
        const QMutexLocker lock(&session().mutex);
        if (!session().headerName.isEmpty())
            request.setRawHeader(session().headerName, session().headerValue);
    }
    QNetworkAccessManager network;
    QEventLoop loop;
    QTimer limit;
    int logins = 0;
    QObject::connect(&network, &QNetworkAccessManager::authenticationRequired, &loop,
                     [&](QNetworkReply *reply, QAuthenticator *authenticator) {
                         limit.stop(); // the user takes part now
                         logIn(reply->url().host(), authenticator, logins++ > 0);
                         limit.start();
                     });
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    QObject::connect(reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
    QObject::connect(&limit, &QTimer::timeout, reply.get(), &QNetworkReply::abort);
    limit.setSingleShot(true);
    limit.start(timeout >= 0 ? timeout : LongestSilence);
    if (timeout < 0)
        QObject::connect(reply.get(), &QNetworkReply::downloadProgress, &limit,
                         [&limit] { limit.start(); });
    QTimer end; // a closed viewer does not wait for it
    QObject::connect(&end, &QTimer::timeout, reply.get(), [&reply] {
        if (QThread::currentThread()->isInterruptionRequested())
            reply->abort();
    });
    end.start(200);
    if (!reply->isFinished())
        loop.exec(QEventLoop::ExcludeUserInputEvents);
    if (reply->error() == QNetworkReply::OperationCanceledError)
        return {};
    return {reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll()};
}
