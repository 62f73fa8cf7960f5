#include "Kernel/startprogram.h"

#include "Kernel/files.h"
#include "platform/memory.h"
#include "platform/termination.h"

#include <QAbstractItemView>
#include <QAction>
#include <QEvent>
#include <QFileDialog>
#include <QFileInfo>
#include <QFont>
#include <QImageReader>
#include <QShortcut>

namespace
{

// Qt's file dialog deletes files and whole folders for good, not into the Trash, and a click that
// slips moves a picture into the next folder. Here it only chooses and makes folders. Disabling its
// command for deleting is not enough: its menu enables it again.
class HarmlessFileDialogs final : public QObject
{
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() != QEvent::Show || !qobject_cast<QFileDialog *>(object))
            return false;
        if (auto *const command = object->findChild<QAction *>("qt_delete_action"))
            command->setVisible(false);
        for (QShortcut *const shortcut : object->findChildren<QShortcut *>()) {
            if (shortcut->keys().contains(QKeySequence(QKeySequence::Delete)))
                shortcut->setEnabled(false);
        }
        for (const char *const name : {"listView", "treeView"}) {
            if (auto *const files = object->findChild<QAbstractItemView *>(name))
                files->setDragDropMode(QAbstractItemView::NoDragDrop);
        }
        return false;
    }
};

} // namespace

// In albums and in the fixed dialogs one point is one pixel, whatever the screen says.
void beforeApplication()
{
    returnDeletedPictures();
    // On an album CD, which brings its own.
    const QString plugins = QFileInfo("/proc/self/exe").canonicalPath() + "/plugins";
    if (QFileInfo::exists(plugins + "/platforms")) {
        QCoreApplication::setLibraryPaths({plugins});
        qputenv("QT_QPA_PLATFORM", "xcb");
    }
    qputenv("QT_FONT_DPI", "72");
    // The JPEG library's own memory, which Qt does not limit: a damaged file of a few bytes may ask
    // for more than the computer has.
    qputenv("JPEGMEM", "2000m");
}

void afterApplication()
{
    qunsetenv("QT_FONT_DPI"); // Qt has read it; programs that we start shall not see it
    QFont font = QApplication::font();
    font.setPointSize(12);
    QApplication::setFont(font);
    // Albums store "Helvetica" under this name. These are the families that stand for it here.
    QFont::insertSubstitutions("MS Sans Serif", {"Nimbus Sans", "Liberation Sans"});
    QImageReader::setAllocationLimit(1024); // MB: pictures of today's cameras exceed the default
    QCoreApplication::addLibraryPath(AppFolder() + "/plugins");
    qApp->installEventFilter(new HarmlessFileDialogs(qApp));

    onTermination([] {
        QWidget *const window = CApplication::mainWidget();
        if (!window) {
            QCoreApplication::quit();
            return;
        }
        // It closes as soon as a running command has ended, which may wait for its dialog.
        if (QWidget *dialog = QApplication::activeModalWidget(); !window->close() && dialog)
            dialog->close();
    });
}
