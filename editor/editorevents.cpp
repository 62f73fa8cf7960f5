/*
 * Carries requests from outside into the editor and albums from a second start to an editor that
 * is already running. Albums to open, whether from the command line, the start question or another
 * process, end in openPath, which stores the path and posts an event to the main window. The
 * handlers receive nothing but the event, so they reach the editor's callbacks through one shared
 * store. That store is filled before the handlers are installed, and listening begins after both.
 */
#include "editor/editorevents.h"

#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"

#include "platform/appevents.h"

#include <QDir>
#include <QFileInfo>

#include <utility>

namespace
{

EditorCallbacks &callbacks()
{
    // Created on first use and kept until the program ends. Before startEditorEvents fills it, its
    // functions are empty.
    static EditorCallbacks installed;
    return installed;
}

void openPath(const QString &path)
{
    // The path is stored before the event is posted, because the event itself does not carry it.
    // Without a main window the path is stored all the same, but nobody is notified.
    CApplication::m_app->application()->setPathToOpen(path);
    if (QWidget *window = CApplication::mainWidget())
        QCoreApplication::postEvent(window, new CMsgEvent(OpenChosenPathEvent));
}

void DeactivateProgram()
{
    if (QWidget *window = CApplication::mainWidget())
        window->close();
}

void ProcessParameter(const QString &text)
{
    // Other texts are ignored. An empty callback is tested for, since calling it would throw.
    if (text.toLower() == u"showmaximized" && callbacks().slotCindralExit)
        callbacks().slotCindralExit();
}

void answerAppEventHandler(const appevents::Event &event)
{
    for (const appevents::Item &item : event.items) {
        if (item.type == appevents::TextItem)
            ProcessParameter(QString::fromLatin1(appevents::textOf(item)));
    }
}

// Asks how to begin. An album that another start hands over meanwhile is a choice as well.
void openAppEventHandler()
{
    // A path is opened, and an empty text leaves the editor running without an album. No value
    // closes the program, unless an album arrived during the question: CSelectOpen then withdraws
    // with the same result as when the user leaves.
    const std::optional<QString> path = callbacks().chooseStart();
    if (path && !path->isEmpty())
        openPath(*path);
    else if (!path && CApplication::m_app->application()->pathToOpen().isEmpty())
        DeactivateProgram();
}

void openDocEventHandler(const appevents::Event &event)
{
    for (const appevents::Item &item : event.items) {
        if (item.type == appevents::FileItem)
            openPath(appevents::pathOf(item));
    }
    // The user has turned to the album, so its window comes to the front.
    if (QWidget *window = CApplication::mainWidget()) {
        // Only the minimized flag is cleared, so a window that was maximized before returns
        // maximized.
        window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
        window->raise();
        window->activateWindow();
    }
}

// The same event serves the local start and the sending to another process, so both are handled by
// openDocEventHandler.
appevents::Event documentsEvent(const QStringList &documents)
{
    appevents::Event event {appevents::CoreClass, appevents::OpenDocuments, {}};
    for (const QString &document : documents)
        event.items.append(appevents::makeFileItem(document));
    return event;
}

} // namespace

QStringList documentArguments(const QStringList &arguments)
{
    QStringList documents;
    for (const QString &argument : arguments.mid(1)) // the first one names the program
        documents.append(QDir::cleanPath(QFileInfo(argument).absoluteFilePath()));
    return documents;
}

bool openInRunningEditor(const QStringList &documents)
{
    if (documents.isEmpty())
        return false;
    const auto editor = appevents::findRunning(appevents::EditorCode);
    // True only when an editor was found and the sending succeeded as well.
    return editor && appevents::sendEventAndWait(*editor, documentsEvent(documents));
}

void startEditorEvents(EditorCallbacks editorCallbacks, const QStringList &documents)
{
    callbacks() = std::move(editorCallbacks);
    using namespace appevents;
    installHandler(CoreClass, OpenDocuments, openDocEventHandler);
    installHandler(CoreClass, OpenApplication, answerAppEventHandler);
    installHandler(CoreClass, Answer, answerAppEventHandler);
    listen(EditorCode);

    // The documents are copied into the function, since it runs from the event loop after
    // startEditorEvents has returned.
    const auto begin = [documents] {
        if (documents.isEmpty())
            openAppEventHandler();
        else
            openDocEventHandler(documentsEvent(documents));
    };
    QMetaObject::invokeMethod(qApp, begin, Qt::QueuedConnection);
}

void endEditorEvents()
{
    using namespace appevents;
    // Listening stops first, so that no event comes in while the handlers are being removed.
    stopListening();
    removeHandler(CoreClass, Answer);
    removeHandler(CoreClass, OpenDocuments);
    removeHandler(CoreClass, OpenApplication);
}
