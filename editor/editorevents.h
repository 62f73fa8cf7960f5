#pragma once

#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

// What reaches the running editor from outside: a start without an album, albums that the user
// opens, and the CD builder's answer when it has ended. The main window hears of an album to open
// by OpenChosenPathEvent. GUI thread only.
struct EditorCallbacks {
    // Asks how to begin; nothing when the user wants to leave. An empty text opens no album.
    std::function<std::optional<QString>()> chooseStart;
    std::function<void()> slotCindralExit; // restores the main window
};

// The albums and folders named on the command line, made absolute.
QStringList documentArguments(const QStringList &arguments);

// Hands the albums to an editor that runs already. False when there is none, or no album.
bool openInRunningEditor(const QStringList &documents);

// Begins to receive, and lets the event loop begin with the albums, or with the question how to
// start when there are none.
void startEditorEvents(EditorCallbacks callbacks, const QStringList &documents);
void endEditorEvents();
