#pragma once

#include "Kernel/cdlaunchtext.h"

#include <QObject>
#include <QTimer>

namespace cdbuilder
{

class CCindral;

// Shows the main window, or carries out what the album editor asks for, one request after the
// other. A request waits until no dialog is open and no album is being copied; the start dialog
// gives way to it. Every editor that has asked is told when the program ends.
class LaunchRequests final : public QObject
{
    Q_OBJECT
public:
    // launched: what this program was started with.
    LaunchRequests(CCindral *window, const std::optional<appevents::Event> &launched);
    ~LaunchRequests() override;

private:
    void openAppEventHandler(const appevents::Event &event);
    void carryOut();
    bool isWindowOccupied() const;
    void showWindow();

    CCindral *m_window;
    QList<CdLaunch> m_waiting;
    QList<appevents::ProcessSerialNumber> m_editors;
    QTimer m_retry;
};

// Brings the window of a CD builder that runs already to the front. False when there is none.
bool showRunningCdBuilder();

} // namespace cdbuilder
