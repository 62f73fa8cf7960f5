/*
 * Turns incoming application events into work for the main window, in order of arrival. Each text
 * that can be read as a launch is queued, and carryOut takes them one at a time, trying again by
 * timer while the window is busy. An event without items only asks for the window;
 * showRunningCdBuilder sends such a one to a running program. If no editor has asked by the end of
 * the start delay, the window opens on its own.
 */
#include "cdbuilder/window/launchrequests.h"

#include "cdbuilder/window/ccindral.h"
#include "cdbuilder/window/cdlgnewopen.h"

#include <QApplication>
#include <QThread>

namespace cdbuilder
{

namespace
{
constexpr int StartDelay = 200; // ms in which a first request may still arrive
}

LaunchRequests::LaunchRequests(CCindral *window, const std::optional<appevents::Event> &launched)
    : m_window(window)
{
    using namespace appevents;
    installHandler(CoreClass, OpenApplication,
                   [this](const Event &event) { openAppEventHandler(event); });
    listen(CdBuilderCode);
    m_retry.setSingleShot(true);
    m_retry.setInterval(100);
    connect(&m_retry, &QTimer::timeout, this, &LaunchRequests::carryOut);
    // From the event loop, which a request may end.
    if (launched)
        QMetaObject::invokeMethod(
            this, [event = *launched] { dispatch(event); }, Qt::QueuedConnection);
    // The test is on m_editors and not on m_waiting, since an early request may have left the
    // queue already.
    QTimer::singleShot(StartDelay, this, [this] {
        if (m_editors.isEmpty())
            showWindow();
    });
}

LaunchRequests::~LaunchRequests()
{
    using namespace appevents;
    stopListening();
    removeHandler(CoreClass, OpenApplication);
    for (const ProcessSerialNumber &editor : m_editors)
        sendEvent(editor, {CoreClass, Answer, {*makeTextItem("showmaximized")}});
}

void LaunchRequests::openAppEventHandler(const appevents::Event &event)
{
    for (const appevents::Item &item : event.items) {
        if (item.type != appevents::TextItem)
            continue;
        if (const auto launch = ReadCdLaunchText(appevents::textOf(item))) {
            m_waiting.append(*launch);
            m_editors.append(launch->editor);
        }
    }
    if (event.items.isEmpty() && m_window->isVisible())
        showWindow();
    carryOut();
}

// The progress window of a copy is a child of the main window before it shows.
bool LaunchRequests::isWindowOccupied() const
{
    // The main event loop is level 1; anything deeper means that a nested loop is still running.
    return QThread::currentThread()->loopLevel() > 1 || QApplication::activeModalWidget()
        || m_window->findChild<QDialog *>();
}

void LaunchRequests::carryOut()
{
    if (m_waiting.isEmpty())
        return;
    // If the start dialog runs in a loop of its own, that loop ends only after we return, so the
    // test below still finds the window occupied and the timer comes back for the request.
    if (auto *start = qobject_cast<CDlgNewOpen *>(QApplication::activeModalWidget()))
        start->done(CDlgNewOpen::GaveWay);
    if (isWindowOccupied()) {
        m_retry.start();
        return;
    }
    // Taken out first, so that a nested call of this method cannot carry out the same request
    // twice.
    const CdLaunch launch = m_waiting.takeFirst();
    // When this gives false and the window is hidden, the program ends, unless more requests wait.
    if (m_window->ProcessParameters(launch) || m_window->isVisible())
        showWindow();
    else if (m_waiting.isEmpty())
        QCoreApplication::exit();
    carryOut();
}

void LaunchRequests::showWindow()
{
    m_window->setWindowState(m_window->windowState() & ~Qt::WindowMinimized);
    m_window->show();
    m_window->raise();
    m_window->activateWindow();
    // Left out when another request is next, which then has the window to itself.
    if (m_waiting.isEmpty() && !isWindowOccupied())
        QMetaObject::invokeMethod(m_window, &CCindral::Initialize, Qt::QueuedConnection);
}

bool showRunningCdBuilder()
{
    using namespace appevents;
    const auto running = findRunning(CdBuilderCode);
    return running && sendEventAndWait(*running, {CoreClass, OpenApplication, {}});
}

} // namespace cdbuilder
