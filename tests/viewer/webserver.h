#pragma once

#include <QHash>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

// Gives its files. Answers other requests with the status that their path names, such as "/404";
// never to "/silence", not wholly to "/200broken", slowly to "/200slow", and only the beginning of
// more than 1 GB to "/200huge".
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
                const QByteArray body = files.value(path, "body");
                const qint64 missing = path == "/200broken" ? 1 : path == "/200huge" ? 1 << 30 : 0;
                socket->write("HTTP/1.1 " + (files.contains(path) ? "200" : path.mid(1, 3))
                              + " X\r\nWWW-Authenticate: Basic realm=\"a\"\r\nContent-Length: "
                              + QByteArray::number(body.size() + missing)
                              + "\r\nConnection: close\r\n\r\n");
                if (path == "/200slow") {
                    for (int i = 0; i < body.size(); ++i)
                        QTimer::singleShot(400 * i, socket, [=] { socket->write(body.mid(i, 1)); });
                    return;
                }
                socket->write(body);
                if (path != "/200huge")
                    socket->disconnectFromHost();
            });
        });
    }
    QString url(const QString &path) const
    {
        return QStringLiteral("http://127.0.0.1:%1/").arg(serverPort()) + path;
    }
    int requests = 0;
    QHash<QByteArray, QByteArray> files; // by path
};
