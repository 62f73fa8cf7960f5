#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <functional>
#include <optional>

// Messages between the programs: what one program asks of another, or answers.
// Each program listens on a local socket in the user's runtime folder, open to that user only.
// GUI thread only; handlers run from the event loop.
namespace appevents
{

// Four characters as one number, such as fourCC("odoc").
constexpr quint32 fourCC(const char (&text)[5])
{
    const auto byte = [&text](int i) { return quint32(static_cast<unsigned char>(text[i])); };
    return byte(0) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3);
}

inline constexpr quint32 CoreClass = fourCC("aevt");
inline constexpr quint32 OpenApplication = fourCC("oapp");
inline constexpr quint32 OpenDocuments = fourCC("odoc");
inline constexpr quint32 Answer = fourCC("ansr");

inline constexpr quint32 TextItem = fourCC("TEXT"); // Latin-1 in 1024 bytes, ends at its first NUL
inline constexpr quint32 FileItem = fourCC("fsrf"); // a path in the file system's encoding

inline constexpr quint32 EditorCode = fourCC("LVPr");
inline constexpr quint32 CdBuilderCode = fourCC("CNDO");

struct Item {
    quint32 type = 0;
    QByteArray data;
};

struct Event {
    quint32 eventClass = CoreClass;
    quint32 id = 0;
    QList<Item> items;
};

// Names a running program. The high word is always 0, the low word the process id.
struct ProcessSerialNumber {
    quint32 high = 0;
    quint32 low = 0;
};

using Handler = std::function<void(const Event &)>;

// A text that does not fit into 1023 bytes has no item.
std::optional<Item> makeTextItem(const QByteArray &latin1);
QByteArray textOf(const Item &item); // up to the first NUL, at most 1024 bytes
Item makeFileItem(const QString &path);
QString pathOf(const Item &item);

// Starts to receive events as the program with this creator code. False when no socket can be
// made: the program then works, but nobody can reach it.
bool listen(quint32 creatorCode);
void stopListening();

void installHandler(quint32 eventClass, quint32 id, Handler handler);
void removeHandler(quint32 eventClass, quint32 id);
void dispatch(const Event &event); // calls the installed handler, if there is one

ProcessSerialNumber currentProcess();
bool isRunning(ProcessSerialNumber process);
std::optional<ProcessSerialNumber> start(const QString &program); // a file, in its own folder
// Asks a program to close, and waits until it has. One that takes long is killed. Any thread.
void end(ProcessSerialNumber process);
// The copy of a program that started last and still listens, never this process.
std::optional<ProcessSerialNumber> findRunning(quint32 creatorCode);

// False when the receiver could not be reached.
bool sendEvent(ProcessSerialNumber receiver, const Event &event);
// Also false when the receiver has ended before it took the event. A receiver that is too busy to
// answer within two seconds takes it later.
bool sendEventAndWait(ProcessSerialNumber receiver, const Event &event);

// Where the program with this code is installed; empty when it is not.
QString findApplication(quint32 creatorCode);
// A running copy gets the event, else the program is started with it. False when neither works.
bool launch(quint32 creatorCode, const Event &event);
// Takes the event that launch() gave to a new program out of its command line.
std::optional<Event> takeLaunchEvent(QStringList &arguments);

} // namespace appevents
