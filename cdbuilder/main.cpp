/*
 * Starts the album CD builder with its main window, or leaves at once when a running copy answers
 * and no launch event came along.
 */
#include "cdbuilder/window/ccindral.h"
#include "cdbuilder/window/frmloading.h"
#include "cdbuilder/window/launchrequests.h"
#include "Kernel/startprogram.h"

using namespace cdbuilder;

int main(int argc, char **argv)
{
    g_sCaption = QStringLiteral("Mac Cindral");
    const auto app = startProgram(argc, argv);
    QStringList arguments = app->arguments();
    const auto launched = appevents::takeLaunchEvent(arguments);
    // Two copies would overwrite each other's project.
    if (!launched && showRunningCdBuilder())
        return 0;

    QApplication::setQuitOnLastWindowClosed(false); // a request shows dialogs without the window
    const frmLoading loading;
    // Declared after app and so destroyed before it: widgets need the application object while
    // they exist.
    CCindral window;
    CApplication::setMainWidget(&window);
    const LaunchRequests requests(&window, launched);
    return app->exec();
}
