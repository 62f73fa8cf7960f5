/*
 * Passes events between running programs over local sockets. A listening program puts a socket
 * named by process id and creator code into a common folder, where senders find it by either part.
 * An event travels as its length and its bytes, is answered with one mark byte, and reaches its
 * handler through the event loop. When no running program takes it, launch() starts one with the
 * event as an argument, which takeLaunchEvent() picks out there.
 */
#include "platform/appevents.h"

#include <QCoreApplication>
#include <QDataStream>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QLocalServer>
#include <QLocalSocket>
#include <QMap>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>
#include <QStringList>
#include <QThread>
#include <QTimer>

#include <cerrno>
#include <csignal>
#include <utility>

namespace appevents
{
namespace
{

// Text items have this fixed size, with at least one zero at the end, so a text has at most 1023
// bytes.
constexpr qsizetype TextSize = 1024;
constexpr quint32 MaxMessage = 1 << 20; // far above any list of documents
constexpr int MostConnections = 16;
constexpr int MostSilence = 5000; // ms until a program that has connected must have sent its event
constexpr char ReceivedMark = '\x06';
constexpr auto LaunchOption = "--launch-event=";

QDataStream &operator<<(QDataStream &stream, const Item &item)
{
    return stream << item.type << item.data;
}

QDataStream &operator>>(QDataStream &stream, Item &item)
{
    return stream >> item.type >> item.data;
}

QByteArray toBytes(const Event &event)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    // The version is fixed so that programs built with different Qt versions agree on the layout.
    // fromBytes() must use the same one.
    stream.setVersion(QDataStream::Qt_6_0);
    stream << event.eventClass << event.id << quint32(event.items.size());
    for (const Item &item : event.items)
        stream << item;
    return bytes;
}

std::optional<Event> fromBytes(const QByteArray &bytes)
{
    QDataStream stream(bytes);
    stream.setVersion(QDataStream::Qt_6_0);
    Event event;
    quint32 count = 0;
    stream >> event.eventClass >> event.id >> count;
    // Ends at the first failed read, so a count larger than the data does not keep the loop going.
    // Bytes left over after the last item make the event invalid as well.
    while (count-- > 0 && stream.status() == QDataStream::Ok) {
        Item item;
        stream >> item;
        event.items.append(item);
    }
    if (stream.status() != QDataStream::Ok || !stream.atEnd())
        return std::nullopt;
    return event;
}

QMap<std::pair<quint32, quint32>, Handler> &handlers()
{
    static QMap<std::pair<quint32, quint32>, Handler> installed;
    return installed;
}

QDir socketFolder()
{
    return QDir(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation)
                + QStringLiteral("/lorvane"));
}

// "<process id>-<creator code>": both lookups, by process and by program, are name filters.
QString socketName(quint32 creatorCode, qint64 pid)
{
    // Process 4711 with code 0x1a2b gives "4711-00001a2b". The filters in write() and
    // findRunning() depend on this form, including the eight digits.
    return QStringLiteral("%1-%2").arg(pid).arg(creatorCode, 8, 16, QLatin1Char('0'));
}

quint32 pidOf(const QString &socketName)
{
    return socketName.section(QLatin1Char('-'), 0, 0).toUInt();
}

// Reads one event from a program that has connected, then tells it that the event has arrived.
void receive(QLocalSocket *socket)
{
    // Runs again whenever bytes arrive. The size is only peeked at until the whole event is there:
    // one of 100 bytes waits for 104.
    const auto readEvent = [socket] {
        quint32 size = 0;
        if (socket->bytesAvailable() < qint64(sizeof size))
            return;
        QDataStream stream(socket->peek(sizeof size));
        stream >> size;
        if (size > MaxMessage) {
            socket->abort();
            return;
        }
        if (socket->bytesAvailable() < qint64(sizeof size) + size)
            return;
        socket->skip(sizeof size);
        const std::optional<Event> event = fromBytes(socket->read(size));
        // Sent even if the event could not be read: the mark confirms arrival, not that somebody
        // handled it. Closing waits until the byte is written.
        socket->write(&ReceivedMark, 1);
        socket->disconnectFromServer();
        // From the event loop: a handler may run dialogs, and the socket is gone by then.
        if (event)
            QMetaObject::invokeMethod(
                qApp, [event = *event] { dispatch(event); }, Qt::QueuedConnection);
    };
    QObject::connect(socket, &QLocalSocket::readyRead, socket, readEvent);
    QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    // Counts from the connection and is not extended by arriving data. If the socket is deleted
    // earlier, the timer does nothing.
    QTimer::singleShot(MostSilence, socket, &QLocalSocket::abort);
    // The bytes may have come before readyRead was connected, and no further signal need follow.
    readEvent();
}

// Connects to the receiver and writes the event.
bool write(QLocalSocket *socket, ProcessSerialNumber receiver, const Event &event)
{
    // QDir::System is needed for sockets to be listed at all; sorted by time, the newest comes
    // first.
    const QStringList filter {QStringLiteral("%1-*").arg(receiver.low)};
    const QStringList names = socketFolder().entryList(filter, QDir::System, QDir::Time);
    if (receiver.high != 0 || names.isEmpty())
        return false;
    socket->connectToServer(socketFolder().filePath(names.first()));
    if (!socket->waitForConnected(1000))
        return false;
    const QByteArray bytes = toBytes(event);
    QDataStream stream(socket);
    stream << quint32(bytes.size());
    stream.writeRawData(bytes.constData(), int(bytes.size()));
    // Gives up once a second passes without progress; whatever is still unsent then makes the
    // result false.
    while (socket->bytesToWrite() > 0 && socket->waitForBytesWritten(1000)) { }
    return socket->bytesToWrite() == 0;
}

// The server is a child of the application and may be deleted with it; the pointer is null then,
// and stopListening() does no harm.
QPointer<QLocalServer> &server()
{
    static QPointer<QLocalServer> listening;
    return listening;
}

} // namespace

std::optional<Item> makeTextItem(const QByteArray &latin1)
{
    if (latin1.size() >= TextSize)
        return std::nullopt;
    return Item {TextItem, latin1.leftJustified(TextSize, '\0')};
}

QByteArray textOf(const Item &item)
{
    // Data from another program may lack the zero or be shorter than the full size; then all of
    // it, up to the limit, is the text.
    const QByteArray text = item.data.left(TextSize);
    const qsizetype end = text.indexOf('\0');
    return end < 0 ? text : text.left(end);
}

Item makeFileItem(const QString &path)
{
    return {FileItem, QFile::encodeName(path)};
}

QString pathOf(const Item &item)
{
    return QFile::decodeName(item.data);
}

bool listen(quint32 creatorCode)
{
    stopListening();
    const QDir folder = socketFolder();
    if (!folder.mkpath(QStringLiteral(".")))
        return false;
    const QString name =
        folder.filePath(socketName(creatorCode, QCoreApplication::applicationPid()));
    QLocalServer::removeServer(name); // left by a crashed program that had the same process id
    auto *fresh = new QLocalServer(qApp);
    fresh->setSocketOptions(QLocalServer::UserAccessOption);
    QObject::connect(fresh, &QLocalServer::newConnection, fresh, [fresh] {
        while (QLocalSocket *socket = fresh->nextPendingConnection())
            receive(socket);
        // Whoever keeps connections open must not shut others out.
        const auto open = fresh->findChildren<QLocalSocket *>();
        // The oldest come first among the children: of 18 open connections the first two are
        // closed. With 16 or fewer the signed difference is not positive and none is.
        for (qsizetype i = 0; i < open.size() - MostConnections; ++i)
            open[i]->abort();
    });
    // Stored before listening, so that a server that fails to listen is still deleted by the next
    // stopListening().
    server() = fresh;
    return fresh->listen(name);
}

void stopListening()
{
    delete server();
}

void installHandler(quint32 eventClass, quint32 id, Handler handler)
{
    // One handler for each pair: a later one replaces the earlier.
    handlers().insert({eventClass, id}, std::move(handler));
}

void removeHandler(quint32 eventClass, quint32 id)
{
    handlers().remove({eventClass, id});
}

void dispatch(const Event &event)
{
    // A copy, so a handler may remove or replace itself while it runs. Events without a handler
    // are dropped.
    const Handler handler = handlers().value({event.eventClass, event.id});
    if (handler)
        handler(event);
}

ProcessSerialNumber currentProcess()
{
    return {0, quint32(QCoreApplication::applicationPid())};
}

bool isRunning(ProcessSerialNumber process)
{
    // An id of 0 would make kill() address the caller's own process group.
    if (process.high != 0 || process.low == 0)
        return false;
    // Signal 0 only asks whether the process exists; EPERM means that it does but belongs to
    // another user.
    if (::kill(pid_t(process.low), 0) != 0)
        return errno == EPERM;
    // One that has ended keeps its id until somebody asks how; in a container perhaps nobody does.
    QFile status(QStringLiteral("/proc/%1/stat").arg(process.low));
    if (!status.open(QIODevice::ReadOnly))
        return true;
    const QByteArray text = status.readAll();
    // The state letter follows the name in parentheses, which may itself contain one: in "42 (a)
    // b) Z" only the last leads to the "Z" of an ended process.
    return text.mid(text.lastIndexOf(')') + 2, 1) != "Z";
}

std::optional<ProcessSerialNumber> start(const QString &program)
{
    qint64 pid = 0;
    if (!QProcess::startDetached(program, {}, QFileInfo(program).absolutePath(), &pid))
        return std::nullopt;
    return ProcessSerialNumber {0, quint32(pid)};
}

// Blocks the caller until the process has ended. It is asked to end first and forced to after five
// seconds.
void end(ProcessSerialNumber process)
{
    constexpr int Longest = 5000; // ms
    QElapsedTimer time;
    time.start();
    if (isRunning(process))
        ::kill(pid_t(process.low), SIGTERM);
    while (isRunning(process)) {
        if (time.hasExpired(Longest))
            ::kill(pid_t(process.low), SIGKILL);
        QThread::msleep(20);
    }
}

std::optional<ProcessSerialNumber> findRunning(quint32 creatorCode)
{
    const QStringList filter {QStringLiteral("*-%1").arg(creatorCode, 8, 16, QLatin1Char('0'))};
    const QStringList names = socketFolder().entryList(filter, QDir::System, QDir::Time);
    for (const QString &name : names) {
        const ProcessSerialNumber process {0, pidOf(name)};
        // The program's own socket matches when it looks for its own creator code.
        if (process.low == currentProcess().low)
            continue;
        const QString path = socketFolder().filePath(name);
        QLocalSocket socket; // a process id alone may have passed on to another program
        socket.connectToServer(path);
        if (socket.waitForConnected(1000))
            return process;
        // A program that is merely too busy to answer keeps its socket; only that of an ended
        // process is removed.
        if (!isRunning(process))
            QLocalServer::removeServer(path); // left by a crash
    }
    return std::nullopt;
}

bool sendEvent(ProcessSerialNumber receiver, const Event &event)
{
    QLocalSocket socket;
    // True means that the bytes were handed over, not that the receiver has read them.
    return write(&socket, receiver, event);
}

bool sendEventAndWait(ProcessSerialNumber receiver, const Event &event)
{
    QLocalSocket socket;
    if (!write(&socket, receiver, event))
        return false;
    // A receiver that is still connected after two seconds counts as reached, only slow. Otherwise
    // launch() would start a second program and the event could arrive twice.
    return socket.waitForReadyRead(2000) || socket.state() == QLocalSocket::ConnectedState;
}

QString findApplication(quint32 creatorCode)
{
    if (creatorCode != CdBuilderCode)
        return {};
    const QString name = QStringLiteral("Cindral");
    const QString beside =
        QStandardPaths::findExecutable(name, {QCoreApplication::applicationDirPath()});
    // A program in the same folder is preferred to one from the search path.
    return beside.isEmpty() ? QStandardPaths::findExecutable(name) : beside;
}

bool launch(quint32 creatorCode, const Event &event)
{
    if (const auto running = findRunning(creatorCode); running && sendEventAndWait(*running, event))
        return true;
    const QString program = findApplication(creatorCode);
    // This alphabet has no "+" or "/", and the event stays a single argument.
    const QByteArray text = toBytes(event).toBase64(QByteArray::Base64UrlEncoding);
    return !program.isEmpty()
        && QProcess::startDetached(program, {LaunchOption + QString::fromLatin1(text)});
}

std::optional<Event> takeLaunchEvent(QStringList &arguments)
{
    const QString option = QString::fromLatin1(LaunchOption);
    for (qsizetype i = 0; i < arguments.size(); ++i) {
        if (!arguments.at(i).startsWith(option))
            continue;
        // Taken out of the list even if it cannot be decoded, so the remaining arguments can be
        // read without it.
        const QByteArray text = arguments.takeAt(i).mid(option.size()).toLatin1();
        return fromBytes(QByteArray::fromBase64(text, QByteArray::Base64UrlEncoding));
    }
    return std::nullopt;
}

} // namespace appevents
