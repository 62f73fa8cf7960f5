#include "Kernel/startprogram.h"

#include "Kernel/files.h"
#include "platform/memory.h"
#include "platform/screendpi.h"
#include "platform/termination.h"

#include <QAbstractItemView>
#include <QAction>
#include <QDir>
#include <QEvent>
#include <QFileDialog>
#include <QFileInfo>
#include <QFont>
#include <QFontDatabase>
#include <QImageReader>
#include <QProxyStyle>
#include <QShortcut>

#include <utility>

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

constexpr char PlatformVariable[] = "QT_QPA_PLATFORM";
constexpr char ScaleVariable[] = "QT_SCALE_FACTOR";
constexpr int TextSize = 12;
bool s_setsPlatform = false; // the variable is ours
bool s_setsScale = false;

// Qt ignores the desktop's size of texts where it is told one, and everything would be tiny on very
// sharp screens. Wayland magnifies by itself.
void scaleAsDesktop()
{
    if (!qgetenv(PlatformVariable).startsWith("xcb"))
        return;
    for (const char *choice : {ScaleVariable, "QT_SCREEN_SCALE_FACTORS"}) {
        if (qEnvironmentVariableIsSet(choice)) // by the user or the desktop
            return;
    }
    const double scale = desktopDpi() / 96;
    s_setsScale = scale > 1 && qputenv(ScaleVariable, QByteArray::number(scale));
}

// With some fonts the usual style cuts the longest entry of a menu.
class MenuStyle final : public QProxyStyle
{
public:
    QSize sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &size,
                           const QWidget *widget) const override
    {
        const QSize result = QProxyStyle::sizeFromContents(type, option, size, widget);
        return type == CT_MenuItem ? result + QSize(4, 0) : result;
    }
};

// The family stays as the user chose it.
void setTextSize()
{
    // Not a copy: under Wayland Qt's own is made before it knows a screen, for 100 dots per inch.
    const QFont font = QApplication::font();
    QApplication::setFont(QFont(font.families(), TextSize, font.weight(), font.italic()));
}

// An album CD brings what stood for the usual fonts where it was made: with others texts would take
// more room than they have. Its files are named after the fonts for which they stand.
void loadOwnFonts()
{
    const QDir folder(AppFolder() + QStringLiteral("/fonts"));
    for (const QString &file : folder.entryList(QDir::Files)) {
        const int font = QFontDatabase::addApplicationFont(folder.filePath(file));
        for (const QString &family : QFontDatabase::applicationFontFamilies(font)) {
            for (const QString &name : file.section(u'-', 0, 0).split(u','))
                QFont::insertSubstitution(name, family);
        }
    }
}

} // namespace

// In albums and in the fixed dialogs one point is one pixel, whatever the screen says.
void beforeApplication()
{
    returnDeletedPictures();
    // On an album CD, which brings its own.
    const QString plugins = QFileInfo("/proc/self/exe").canonicalPath() + "/plugins";
    if (QFileInfo::exists(plugins + "/platforms")) {
        QCoreApplication::setLibraryPaths({plugins});
        s_setsPlatform = qputenv(PlatformVariable, "xcb");
    } else if (qEnvironmentVariableIsEmpty(PlatformVariable)
               && !qEnvironmentVariableIsEmpty("DISPLAY")) {
        // Under Wayland no window may choose its place or take the keys back. It still serves
        // where X does not answer.
        s_setsPlatform = qputenv(PlatformVariable, "xcb;wayland");
    }
    scaleAsDesktop();
    qputenv("QT_FONT_DPI", "72");
    // The JPEG library's own memory, which Qt does not limit: a damaged file of a few bytes may ask
    // for more than the computer has. A progressive photograph takes up to 6 bytes for each pixel:
    // this is enough for 500 megapixels.
    qputenv("JPEGMEM", "3200m");
}

void afterApplication()
{
    qunsetenv("QT_FONT_DPI"); // Qt has read them; programs that we start shall not see them
    if (std::exchange(s_setsPlatform, false))
        qunsetenv(PlatformVariable);
    if (std::exchange(s_setsScale, false))
        qunsetenv(ScaleVariable);
    QApplication::setStyle(new MenuStyle);
    setTextSize();
    // Theme tools such as qt6ct set a font of their own once the event loop runs.
    QMetaObject::invokeMethod(
        qApp,
        [] {
            if (QApplication::font().pointSize() != TextSize)
                setTextSize();
        },
        Qt::QueuedConnection);
    // Albums store "Helvetica" under this name. These are the families that stand for it here.
    QFont::insertSubstitutions("MS Sans Serif", {"Nimbus Sans", "Liberation Sans"});
    loadOwnFonts();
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
