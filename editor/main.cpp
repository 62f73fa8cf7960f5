/*
 * Starts the editor, runs its event loop and takes it down in a fixed order. Documents from the
 * command line go to an editor that already runs, if there is one, and this process then ends at
 * once. Otherwise page types, thumbnail cache, clipboard and default settings are set up before
 * the main window. At the end the window goes first, then the page factories and caches.
 */
#include "content/cimagecache.h"
#include "content/generatedpages.h"
#include "content/ipluginpagefactory.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "editor/cselectopen.h"
#include "editor/editorevents.h"
#include "editor/settings/cmacattributeset.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capp.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/startprogram.h"
#include "pageeditor/pagetypes.h"

#include <QScreen>

#include <memory>
#include <optional>

namespace
{

// A full cache comes to about 80 MB.
constexpr int KeptThumbnails = 4000; // 20 KB each

// The order in which a page type is searched for.
void registerPageTypes()
{
    ImageInitialization();
    OverviewInitialization();
    FlpInitialization();
    TocInitialization();
    IndexInitialization();
}

std::optional<QString> chooseStart(CMainFrame &window)
{
    // An empty optional means that the dialog was cancelled; an accepted one returns its
    // selection.
    CSelectOpen dialog(window.commands()->recentFiles().paths(), &window);
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.selection()) : std::nullopt;
}

} // namespace

int main(int argc, char **argv)
{
    g_sCaption = QStringLiteral("Lorvane Pro");
    const auto app = startProgram(argc, argv);
    const QStringList documents = documentArguments(app->arguments());
    if (openInRunningEditor(documents))
        return 0;

    registerPageTypes();
    CThumbnailCache::Init(KeptThumbnails);
    CFlpClipBoard clipboard;
    // Points to a local variable of main(), which outlives the window: that is destroyed by the
    // reset() below.
    g_pFlpClipBoard = &clipboard;
    installDefaultSettings();

    auto window = std::make_unique<CMainFrame>();
    CApplication::setMainWidget(window.get());
    window->resize(window->screen()->availableSize() * 4 / 5); // once it is restored
    window->showMaximized();
    // The callbacks hold a reference to the window pointer and must not run after window.reset().
    startEditorEvents({.chooseStart = [&window] { return chooseStart(*window); },
                       .slotCindralExit = [&window] { window->slotCindralExit(); }},
                      documents);

    const int result = app->exec();

    CApplication::m_app->EndLoadScheduler(); // nothing may load while the window goes
    window.reset();
    UnRegisterPageFactory();
    CThumbnailCache::clear();
    CImageCache::clear();
    CMacCursor::UnsetCursor();
    return result;
}
