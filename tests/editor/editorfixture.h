/*
 * Gives the editor's tests an application with its page types registered, a main window on the
 * screen and a way to read the order of the pages. An EditorApplication must exist before
 * showMainWindow() is called and outlive the window.
 */
#pragma once

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "content/ccustomopf.h"
#include "content/generatedpages.h"
#include "content/ipluginpagefactory.h"
#include "editor/cmainframe.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capplication.h"
#include "pageeditor/pagetypes.h"

#include "../support/answers.h"
#include "../support/files.h"

#include <QTemporaryDir>
#include <QTest>

#include <memory>

// The editor's application for a test, with settings of its own.
class EditorApplication
{
public:
    // The comma expression changes the environment before CApplication is built and then yields
    // argc. It needs m_home, which therefore has to be declared before m_app.
    EditorApplication(int &argc, char **argv)
        : m_app((qputenv("HOME", m_home.path().toUtf8()), qunsetenv("XDG_CONFIG_HOME"), argc), argv)
    {
        g_sCaption = "Lorvane Pro";
        ImageInitialization();
        OverviewInitialization();
        FlpInitialization();
        TocInitialization();
        IndexInitialization();
        g_pFlpClipBoard = &m_clipboard;
    }
    // The body runs before the members are destroyed, so the application still exists here.
    ~EditorApplication() { UnRegisterPageFactory(); }

private:
    QTemporaryDir m_home;
    CApplication m_app;
    CFlpClipBoard m_clipboard;
};

inline std::unique_ptr<CMainFrame> showMainWindow()
{
    auto window = std::make_unique<CMainFrame>();
    CApplication::setMainWidget(window.get());
    window->resize(1000, 700);
    window->show();
    if (!QTest::qWaitForWindowExposed(window.get()))
        qFatal("the main window does not show");
    return window;
}

// File names of the album's pages, in order.
inline QStringList pageNames(const CMainFrame &window)
{
    QStringList names;
    const IContent *const main = window.document()->GetMainContent();
    // Only the last suffix is cut off: IMG.2004.jpg becomes IMG.2004.
    for (int i = 0; i < main->getContentCount(); ++i)
        names += QFileInfo(contentUrl(main->getContent(i))).completeBaseName();
    return names;
}
