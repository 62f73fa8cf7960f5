#include "content/cimagecache.h"
#include "content/generatedpages.h"
#include "content/ipluginpagefactory.h"
#include "editor/cmacattributeset.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "editor/cselectopen.h"
#include "editor/editorevents.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/files.h"
#include "pageeditor/pagetypes.h"
#include "platform/memory.h"
#include "platform/termination.h"

#include <QDir>
#include <QImageReader>

#include <memory>
#include <optional>

namespace
{

constexpr int KeptThumbnails = 4000; // 20 KB each

// The programs' own files and plugins are named relative to the folder of the program.
void enterAppFolder()
{
    QDir::setCurrent(AppFolder());
    QCoreApplication::addLibraryPath(QDir::currentPath() + QStringLiteral("/plugins"));
}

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
    CSelectOpen dialog(window.commands()->m_UrlList, &window);
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.selection()) : std::nullopt;
}

} // namespace

int main(int argc, char **argv)
{
    returnDeletedPictures();
    g_sCaption = QStringLiteral("Lorvane Pro");
    // In albums and in the fixed dialogs one point is one pixel, whatever the screen says. Qt reads
    // this once; programs that we start shall not see it.
    qputenv("QT_FONT_DPI", "72");
    CApplication app(argc, argv);
    qunsetenv("QT_FONT_DPI");
    QFont font = app.font();
    font.setPointSize(12);
    app.setFont(font);
    QImageReader::setAllocationLimit(1024); // MB: pictures of today's cameras exceed the default

    const QStringList documents = documentArguments(app.arguments());
    if (openInRunningEditor(documents))
        return 0;
    enterAppFolder();

    registerPageTypes();
    CThumbnailCache::Init(KeptThumbnails);
    CFlpClipBoard clipboard;
    g_pFlpClipBoard = &clipboard;
    installDefaultSettings();

    auto window = std::make_unique<CMainFrame>();
    CApplication::setMainWidget(window.get());
    window->showMaximized();
    startEditorEvents({.chooseStart = [&window] { return chooseStart(*window); },
                       .slotCindralExit = [&window] { window->slotCindralExit(); }},
                      documents);

    onTermination([&window] {
        // It closes as soon as a running command has ended, which may wait for its dialog.
        if (QWidget *dialog = QApplication::activeModalWidget(); !window->close() && dialog)
            dialog->close();
    });
    const int result = app.exec();

    endEditorEvents();
    CApplication::m_app->EndLoadScheduler(); // nothing may load while the window goes
    window.reset();
    UnRegisterPageFactory();
    CThumbnailCache::clear();
    CImageCache::clear();
    CMacCursor::UnsetCursor();
    return result;
}
