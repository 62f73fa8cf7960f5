// The road of a new user, from the first start to the saved album and back to it, in the program
// itself: real mouse and keys on a display of its own. A thread plays the user. It looks into the
// program only to see when it may go on, and where things lie on the screen.

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "content/ccustomopf.h"
#include "content/cidxeditwidget.h"
#include "content/cpagewidget.h"
#include "editor/cmainframe.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/coverlay.h"
#include "Kernel/capplication.h"
#include "pageeditor/cpwflp.h"
#include "rtf/rtfeditfield.h"

#include <QComboBox>
#include <QDeadlineTimer>
#include <QFileDialog>
#include <QFileInfo>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QProcess>
#include <QPushButton>
#include <QRadioButton>
#include <QScreen>
#include <QTemporaryDir>
#include <QThread>

#include <cstdio>
#include <cstdlib>
#include <functional>

// The visits run it inside this same program, which is how the user's thread gets into the
// editor's process.
int editorMain(int argc, char **argv); // the program's main function

namespace
{

constexpr int Patience = 120000; // ms; only a program that hangs takes so long

// Runs on the GUI thread, also while a dialog is open there.
template<class Function> auto see(Function look)
{
    // The function must return a value of a type that can be made empty; one that returns nothing
    // does not fit.
    decltype(look()) result {};
    // Blocks the calling thread until the GUI thread has run the function, which is why capturing
    // by reference works. A call from the GUI thread itself would wait for ever.
    QMetaObject::invokeMethod(
        qApp, [&] { result = look(); }, Qt::BlockingQueuedConnection);
    return result;
}

// Ends the process from the user's thread, after a picture of the whole screen was stored in the
// current folder.
[[noreturn]] void giveUp(const QString &text)
{
    see([] { return QGuiApplication::primaryScreen()->grabWindow(0).save("firstalbumtest.png"); });
    fprintf(stderr, "%s\nThe screen is in %s\n", qPrintable(text),
            qPrintable(QFileInfo("firstalbumtest.png").absoluteFilePath()));
    // Leaves without running destructors, since the GUI thread is still using the objects. The
    // code 1 makes the visit count as failed.
    std::_Exit(1);
}

// Asks the condition on the GUI thread, with 20 ms between two questions, and runs "meanwhile" on
// the user's thread, where it may move the mouse. It returns only once the condition held;
// otherwise the program ends, so callers need no check.
template<class Condition>
void await(const char *what, Condition condition, const std::function<void()> &meanwhile = {})
{
    for (QDeadlineTimer deadline(Patience); !see([&] { return bool(condition()); });) {
        if (deadline.hasExpired())
            giveUp(QString("Waited in vain: %1").arg(what));
        if (meanwhile)
            meanwhile();
        QThread::msleep(20);
    }
}

void xdotool(const QStringList &arguments)
{
    // Waits for the tool to finish, so that keys and clicks are sent in the order of the calls. A
    // tool that cannot be started gives a negative result and ends the test too.
    if (QProcess::execute("xdotool", arguments) != 0)
        giveUp("xdotool " + arguments.join(' '));
}

void press(const QString &keys)
{
    xdotool({"key", "--clearmodifiers", keys});
}

void moveTo(QPoint point)
{
    xdotool({"mousemove", QString::number(point.x()), QString::number(point.y())});
}

void click(QPoint point)
{
    moveTo(point);
    xdotool({"click", "1"});
}

// Moves in steps, as a hand does, and does not stay quite still until it may let go.
template<class Condition> void drag(QPoint from, QPoint to, const char *what, Condition drop)
{
    moveTo(from);
    xdotool({"mousedown", "1"});
    // Multiplying before dividing brings the tenth step exactly to the goal.
    for (int step = 1; step <= 10; ++step)
        moveTo(from + (to - from) * step / 10);
    // The small move aside and back goes on producing mouse events, without which the program
    // might never notice where the hand is.
    await(what, drop, [to] {
        moveTo(to + QPoint(2, 0));
        moveTo(to);
    });
    xdotool({"mouseup", "1"});
}

// From here on everything that the program is asked on its GUI thread.

CMainFrame *frame()
{
    return static_cast<CMainFrame *>(IMainFrame::mainFrame);
}

CCustomFlipview *book()
{
    return frame()->bookView();
}

// Keys and clicks reach the book only if no dialog or menu is open, the main window is active and
// no leaf is still turning.
bool isAtRest()
{
    return !QApplication::activeModalWidget() && !QApplication::activePopupWidget()
        && QApplication::activeWindow() == frame() && !book()->animator().isNavigating();
}

int shownPage() // the left one
{
    return book()->spread().left();
}

QStringList pages()
{
    QStringList names;
    const IContent *const main = frame()->document()->GetMainContent();
    for (int i = 0; i < main->getContentCount(); ++i)
        names += QFileInfo(contentUrl(main->getContent(i))).fileName();
    return names;
}

CPageWidget *leftPage()
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    book()->GetFaceWidgets(left, right);
    return left;
}

int itemsOnLeftPage()
{
    const auto *page = dynamic_cast<const CpwFlp *>(leftPage());
    // -1 means that there is no editable layout page on the left, which keeps it apart from an
    // empty one with 0 items.
    return page && page->isEditable() ? page->itemCount() : -1;
}

QPoint middleOf(const QWidget *widget)
{
    return widget->mapToGlobal(widget->rect().center());
}

// And from here on what the user does.

void awaitRest()
{
    await("the book to lie still", isAtRest);
}

void clickPage(bool right)
{
    // The place is worked out on the GUI thread, but the click is sent from the user's thread, so
    // the program is free to react to it.
    click(see([=] {
        const CGeometry &place = book()->bookGeometry();
        return book()->mapToGlobal((right ? place.rightPage : place.leftPage).center());
    }));
}

// "File/Save As...", without the marks of the keys.
void choose(const QString &item)
{
    awaitRest();
    // Compares the visible text without the & signs that mark the keys, and returns null if the
    // menu has no such entry.
    const auto find = [](const QWidget *menu, const QString &text) -> QAction * {
        for (QAction *action : menu->actions()) {
            if (QString(action->text()).remove('&') == text)
                return action;
        }
        return nullptr;
    };
    const QStringList texts = item.split('/');
    // The first part has to name a menu of the menu bar.
    click(see([&] {
        QMenuBar *const bar = frame()->menuBar();
        return bar->mapToGlobal(bar->actionGeometry(find(bar, texts.first())).center());
    }));
    for (const QString &text : texts.mid(1)) {
        // Looks through the visible menus only. Entries such as "Left Page" stand in several
        // submenus, and the open one is the one that is meant.
        const auto openMenu = [&]() -> QMenu * {
            for (QWidget *widget : QApplication::topLevelWidgets()) {
                auto *menu = qobject_cast<QMenu *>(widget);
                if (menu && menu->isVisible() && find(menu, text))
                    return menu;
            }
            return nullptr;
        };
        await(qPrintable("the menu with " + text), openMenu);
        const QPoint place = see([&] {
            const QMenu *const menu = openMenu();
            const QAction *const action = find(menu, text);
            // A null point stands for a disabled entry, because only the position is handed back
            // to the user's thread.
            return action->isEnabled()
                ? menu->mapToGlobal(menu->actionGeometry(const_cast<QAction *>(action)).center())
                : QPoint();
        });
        if (place.isNull())
            giveUp(item + " is disabled");
        click(place);
    }
}

void awaitDialog(const QString &name)
{
    await(qPrintable("the dialog " + name), [&] {
        // The dialog must also be the active window, or the keys that follow would go elsewhere.
        // It is known by its object name or by its title.
        const QWidget *const dialog = QApplication::activeModalWidget();
        return dialog && dialog->isActiveWindow()
            && (dialog->objectName() == name || dialog->windowTitle() == name);
    });
}

void pressButton(const QString &text)
{
    // Needs an open modal dialog with a visible button of this text, so callers wait for the
    // dialog first.
    const auto find = [&]() -> QWidget * {
        for (auto *button : QApplication::activeModalWidget()->findChildren<QPushButton *>()) {
            if (button->isVisible() && QString(button->text()).remove('&') == text)
                return button;
        }
        return nullptr;
    };
    click(see([&] { return middleOf(find()); }));
}

// Types into the field that has the focus; what stood there goes.
void chooseFile(const QString &title, const QString &text)
{
    awaitDialog(title);
    const auto field = [] {
        return QApplication::activeModalWidget()->findChild<QLineEdit *>("fileNameEdit");
    };
    see([&] {
        field()->setCompleter(nullptr); // its list would take the keys
        return true;
    });
    click(see([&] { return middleOf(field()); }));
    press("ctrl+a");
    xdotool({"type", "--delay", "2", text});
    // The keys arrive one after the other; Return must not overtake the last of them.
    await("the typed name", [&] { return field()->text() == text; });
    press("Return");
    // Another dialog may follow at once, so a modal dialog with a different title counts as the
    // end too.
    await("the end of the file dialog", [&] {
        return !QApplication::activeModalWidget()
            || QApplication::activeModalWidget()->windowTitle() != title;
    });
}

void leafThroughTheSample()
{
    awaitDialog("Lorvane");
    if (!see([] {
            return QApplication::activeModalWidget()
                ->findChild<QRadioButton *>("radioButton4")
                ->isChecked();
        }))
        giveUp("the sample is not chosen");
    pressButton("OK");
    // The path alone does not tell that the book has finished opening, hence the second condition.
    await("the sample album",
          [] { return frame()->albumPath().endsWith("vaduziride.opf") && isAtRest(); });

    const auto turned = [](int page) {
        return [page] { return shownPage() == page && isAtRest(); };
    };
    // The left page counts up by two with each leaf: the click leads to 1, the key to 3 and the
    // drag to 5.
    clickPage(true);
    await("the book to open", turned(1));
    press("Left"); // the way the leaf turns
    await("the leaf to follow the key", turned(3));
    const auto corner = [](bool right) {
        // Both points lie a few pixels inside the pages, so that the mouse takes hold of the leaf
        // and not of what is around it.
        return see([=] {
            const QRect pages = book()->bookGeometry().bothPages;
            return book()->mapToGlobal(right ? pages.bottomRight() - QPoint(6, 6)
                                             : pages.bottomLeft() - QPoint(9, 6));
        });
    };
    drag(corner(true), corner(false), "the leaf to follow the hand", turned(5));
    // Picks a visible strip to the right of the spine, where the pages still to come lie.
    const QPoint strip = see([] {
        for (const auto *edge : book()->findChildren<COverlayCtrl *>()) {
            if (edge->isVisible() && edge->x() > book()->bookGeometry().spineX)
                return middleOf(edge);
        }
        return QPoint();
    });
    // The mouse comes to rest on the strip before it clicks, so the strip sees it arrive.
    moveTo(strip - QPoint(0, 5));
    click(strip);
    await("the jump", [] { return shownPage() > 7 && isAtRest(); });
}

// New albums open by themselves at their first pages. Meanwhile the mouse belongs to the book.
void awaitOpenBook(const QString &album)
{
    await("the album to open",
          [&] { return frame()->albumPath() == album && shownPage() == 1 && isAtRest(); });
}

void makeAlbum(const QString &folder)
{
    choose("Folder/Open Folder...");
    chooseFile("Open Folder", folder);
    awaitOpenBook(folder);
    // The pages must follow the order of the file names.
    if (see(pages) != QStringList({"a.jpg", "b.jpg", "c.jpg", "d.jpg"}))
        giveUp("the pictures did not become pages");

    choose("Flip To/First Page");
    await("the first page", [] { return shownPage() == 3 && isAtRest(); });
    choose("Edit/Insert Page/Left Page");
    // 0 items mean an empty layout page that can be edited; a picture page would give -1.
    await("the new page", [] { return pages().size() == 5 && itemsOnLeftPage() == 0; });

    choose("Edit/Insert Image Object/Left Page");
    // The quotes let the file dialog take several names at once.
    chooseFile("Insert Image Object", "\"b.jpg\" \"c.jpg\"");
    await("the pictures on the page", [] { return itemsOnLeftPage() == 2; });
    choose("Edit/Insert Annotation/Left Page");
    const auto field = [] { return frame()->findChild<RtfEditField *>(); };
    await("the annotation field", [&] { return field()->isVisible() && field()->hasFocus(); });
    xdotool({"type", "--delay", "2", "By the lake"});
    await("the text", [&] { return field()->toPlainText() == "By the lake"; });
    press("ctrl+s");
    // Reads the file instead of the widget, since only the file proves that the text was saved.
    await("the annotation in the saved page", [&] {
        QFile file(contentUrl(leftPage()->Content()));
        return file.open(QIODevice::ReadOnly) && file.readAll().contains("By the lake");
    });
}

void arrangePages()
{
    choose("Flip To/Overview");
    // Gives the middle of an entry of the overview on the screen, or a null point while the
    // overview or the entry is not there yet. The same function thus serves for waiting and for
    // aiming.
    const auto place = [](int page) {
        const IContent *const content = frame()->document()->GetMainContent()->getContent(page);
        const auto *overview =
            leftPage() ? qobject_cast<CIdxWidget *>(leftPage()->host()) : nullptr;
        const CIdxObject *const entry = overview ? overview->getObjFromContent(content) : nullptr;
        return entry ? overview->mapToGlobal(entry->place().center()) : QPoint();
    };
    await("the overview", [&] { return isAtRest() && !place(4).isNull(); });
    // The pages are now the new one, a, b, c, d, counted from 0. Dragging d from 4 onto a at 1
    // puts it behind a, at 2.
    drag(see([&] { return place(4); }), see([&] { return place(1); }), "the mark of the new place",
         [] {
             const auto *mark = book()->findChild<CIdxDragEnterWidget *>();
             return mark && mark->isVisible();
         });
    await("the new order", [] { return pages().indexOf("d.jpg") == 2; });

    choose("Flip To/First Page");
    await("the first page", [] { return shownPage() == 3 && isAtRest(); });
    // The new page lies on the left and a.jpg on the right of this spread.
    choose("Edit/Delete Page/Right Page");
    await("the page to go", [] { return !pages().contains("a.jpg"); });
}

void saveAlbum(const QString &album)
{
    awaitRest();
    press("ctrl+shift+s");
    awaitDialog("Save As");
    const auto format = [] {
        return QApplication::activeModalWidget()->findChild<QComboBox *>("fileTypeCombo");
    };
    click(see([&] { return middleOf(format()); }));
    await("the formats", [] { return QApplication::activePopupWidget(); });
    // Home goes to the first format of the list and Return takes it, whichever was chosen before.
    press("Home");
    press("Return");
    await("the complete format",
          [&] { return !QApplication::activePopupWidget() && format()->currentIndex() == 0; });
    chooseFile("Save As", album);
    // The path alone is not enough: the album must also have no unsaved changes left, or leaving
    // would bring a question.
    await("the saved album", [&] {
        return frame()->albumPath() == album && isAtRest()
            && !frame()->provider()->getOpfFile()->IsModified();
    });
}

void leave()
{
    // While a dialog is open the keys would close that instead of the program.
    awaitRest();
    press("alt+F4");
}

void comeBack(const QString &album)
{
    awaitDialog("Lorvane");
    // Return accepts what the start dialog offers, which has to be the album saved on the first
    // visit.
    press("Return");
    awaitOpenBook(album);
    QString order; // the copies may have got new numbers
    for (const QString &name : see(pages))
        order += name.front();
    // The first letters of the new page, d, b and c, in the order that arrangePages() left behind.
    if (order != "Pdbc")
        giveUp("the saved album has other pages: " + order);
    choose("Flip To/First Page");
    // Two pictures and the annotation.
    await("all that was put on the page",
          [] { return shownPage() == 3 && itemsOnLeftPage() == 3; });

    awaitRest();
    click(see([] { return middleOf(frame()->toolButton(CMainFrame::AutoflipTool)); }));
    // From 3 to 7 the book has to turn at least two leaves, so a single turn does not pass as
    // turning by itself.
    await("the book to turn by itself",
          [] { return frame()->isAutoFlipping() && shownPage() >= 7; });
    clickPage(true);
    await("the book to stop", [] { return !frame()->isAutoFlipping(); });
}

// Plays the user on a thread of its own, because the GUI thread is busy in the event loop and in
// the program's dialogs. The environment variable VISIT tells which of the two visits to play.
class User final : public QThread
{
public:
    void run() override
    {
        const QString folder = qEnvironmentVariable("PICTURES");
        const QString album = qEnvironmentVariable("HOME") + "/Lake.opf";
        if (qEnvironmentVariable("VISIT") == "first") {
            leafThroughTheSample();
            makeAlbum(folder);
            arrangePages();
            saveAlbum(album);
        } else {
            comeBack(album);
        }
        leave();
    }
};

// The program is there, its event loop begins soon.
void beginVisit()
{
    // This function runs for the application object of main() as well, where no user may start.
    if (!qEnvironmentVariableIsSet("VISIT"))
        return;
    // Static, because the thread goes on long after this function has returned. Its first question
    // to the GUI thread simply waits until the event loop runs.
    static User user;
    user.start();
}
Q_COREAPP_STARTUP_FUNCTION(beginVisit)

// Starts a server and returns the first line that it writes.
QByteArray start(QProcess &server, const QString &program, const QStringList &arguments)
{
    server.setStandardErrorFile(QProcess::nullDevice());
    server.start(program, arguments);
    // Output may arrive in pieces, so this goes on until a whole line is there. Each piece has the
    // full time to come.
    while (!server.canReadLine()) {
        if (!server.waitForReadyRead(Patience))
            qFatal("%s does not start", qPrintable(program));
    }
    return server.readLine().trimmed();
}

bool visit(const char *name)
{
    qputenv("VISIT", name);
    QProcess editor;
    // Errors and warnings are read together with the normal output, because any line left over
    // makes the visit fail.
    editor.setProcessChannelMode(QProcess::MergedChannels);
    editor.start(QCoreApplication::applicationFilePath(), QStringList());
    // There is no time limit here; the waits of the user's thread end the editor if it hangs.
    editor.waitForFinished(-1);
    QByteArrayList messages = editor.readAll().split('\n');
    messages.removeIf([](const QByteArray &line) { // of machines without sound
        return line.isEmpty() || line.startsWith("PulseAudioService");
    });
    if (!messages.isEmpty())
        fprintf(stderr, "%s visit:\n%s\n", name, messages.join('\n').constData());
    return messages.isEmpty() && editor.exitStatus() == QProcess::NormalExit
        && editor.exitCode() == 0;
}

} // namespace

int main(int argc, char **argv)
{
    // A visit is this same program started again, and it becomes the editor before anything below
    // is set up a second time.
    if (qEnvironmentVariableIsSet("VISIT"))
        return editorMain(argc, argv);

    qputenv("QT_QPA_PLATFORM", "xcb");
    // Both visits share this home, so the second one finds the settings and the album of the
    // first. It is deleted at the end.
    const QTemporaryDir home;
    const QString pictures = home.filePath("Pictures");
    QDir().mkdir(pictures);
    for (const char *name : {"a", "b", "c", "d"}) {
        QImage picture(300, 200, QImage::Format_RGB32);
        // Each picture gets a hue of its own from the code of its letter: a is 97, and 97 * 50 %
        // 360 is 170; b gives 220, c 270 and d 320.
        picture.fill(QColor::fromHsv(name[0] * 50 % 360, 120, 230));
        picture.save(pictures + '/' + name + ".jpg");
    }
    qputenv("HOME", home.path().toUtf8());
    qputenv("XDG_RUNTIME_DIR", home.path().toUtf8());
    qputenv("PICTURES", pictures.toUtf8());

    const QCoreApplication app(argc, argv);
    QProcess display;
    QProcess windowManager;
    // Xvfb picks a free display and writes its number to the standard output once it is ready, so
    // a line with 99 gives ":99". The variable must be set before the window manager and the
    // editor start.
    qputenv("DISPLAY",
            ':' + start(display, "Xvfb", {"-displayfd", "1", "-screen", "0", "1280x800x24"}));
    // Runs the command once the window manager is up, so the line tells that windows can now
    // become active and get the keys.
    start(windowManager, "openbox", {"--startup", "echo ready"});
    // The second visit needs the album that the first one saved, so it is skipped after a failure.
    const bool isGood = visit("first") && visit("second");
    // The window manager goes first, as it depends on the display. Each wait lets the process end
    // before its QProcess object is destroyed.
    windowManager.kill();
    windowManager.waitForFinished();
    display.terminate();
    display.waitForFinished();
    return isGood ? 0 : 1;
}
