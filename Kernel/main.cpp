#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/editorevents.h"
#include "Kernel/files.h"

#include <QDir>
#include <QImageReader>
#include <QMainWindow>

#include <memory>

namespace
{

// The programs' own files and plugins are named relative to the folder of the program.
void enterAppFolder()
{
    QDir::setCurrent(AppFolder());
    QCoreApplication::addLibraryPath(QDir::currentPath() + QStringLiteral("/plugins"));
}

std::unique_ptr<QWidget> createMainWindow()
{
    auto window = std::make_unique<QMainWindow>();
    window->setMinimumSize(500, 350);
    window->setWindowTitle(QStringLiteral("Mac Lorvane 3 Pro"));
    return window;
}

} // namespace

int main(int argc, char **argv)
{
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

    std::unique_ptr<QWidget> window = createMainWindow();
    CApplication::setMainWidget(window.get());
    window->showMaximized();
    startEditorEvents({.chooseStart = [] { return QStringLiteral("New Book"); },
                       .slotCindralExit = [&window] { window->showMaximized(); }},
                      documents);

    const int result = app.exec();

    endEditorEvents();
    CApplication::m_app->EndLoadScheduler(); // nothing may load while the window goes
    window.reset();
    CMacCursor::UnsetCursor();
    return result;
}
