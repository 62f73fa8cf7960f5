/*
 * Turns SIGTERM, SIGHUP and SIGINT into a call from Qt's event loop: the handler writes a byte to
 * a pipe, and a notifier on its read end runs the function. lastSignal is never reset, so it can
 * still be asked for or raised again later.
 */
#include "platform/termination.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace
{

int signalPipe[2]; // a signal handler may do little more than write
volatile std::sig_atomic_t lastSignal = 0;

void catchSignals()
{
    struct sigaction action = {};
    action.sa_handler = [](int signal) {
        lastSignal = signal;
        [[maybe_unused]] const ssize_t size = write(signalPipe[1], "", 1);
    };
    // A signal's first arrival restores its default action, so a second SIGTERM before
    // catchSignals runs again ends the program.
    action.sa_flags = SA_RESTART | int(SA_RESETHAND);
    for (const int signal : {SIGTERM, SIGHUP, SIGINT})
        sigaction(signal, &action, nullptr);
}

} // namespace

void onTermination(std::function<void()> end)
{
    if (pipe2(signalPipe, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    auto *const notifier = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, notifier,
                     [notifier, end = std::move(end)] {
                         char received[16];
                         // Keeps end from being entered twice if it runs an event loop itself.
                         notifier->setEnabled(false);
                         // Empties the non-blocking pipe, so several waiting bytes lead to one
                         // call.
                         while (read(signalPipe[0], received, sizeof received) > 0) { }
                         end();
                         notifier->setEnabled(true);
                         catchSignals();
                     });
    catchSignals();
}

bool isTerminated()
{
    return lastSignal != 0;
}

void passOnTermination()
{
    if (lastSignal == 0)
        return;
    std::signal(lastSignal, SIG_DFL);
    std::raise(lastSignal);
}
