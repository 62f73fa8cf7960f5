/*
 * Drives a real main window through Qt Test, with a new window for each test function and data
 * row. Most tests fill it with an album of made-up paths, bring a page on screen, and then read
 * the enabled state of menu items and buttons or call a slot and look at what changed. Those
 * states depend on the shown page, the marks, the cut list and the page history, so a test sets
 * these first and has the states worked out again before it checks them. The marks and the cut
 * list are static and outlive the window, which is why they are emptied after each test.
 */
#include "editorfixture.h"

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "editor/cmainframeimp.h"
#include "flip/ccustomflipview.h"
#include "Kernel/capp.h"
#include "Kernel/events.h"

#include <QMenu>
#include <QMenuBar>
#include <QRegularExpression>
#include <QSet>
#include <QSignalSpy>

// The main window over a real album: what its menus and buttons offer, and what they do.
class MainWindowTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<CMainFrame> m_window;
    QList<IContent *> m_pages; // page file, picture, page file, picture

    // Finds an action by its object name, a path such as Edit-Cut-Left, and not by the text the
    // user sees. An unknown name ends the whole test program, so callers may use the result
    // without a null check.
    QAction *item(const QString &key) const
    {
        auto *action = m_window->findChild<QAction *>(key);
        if (!action)
            qFatal("no menu item %s", qPrintable(key));
        return action;
    }

    // Even indexes get the page file and odd ones the picture, so m_pages[0] and m_pages[2] are
    // page files. The test is left on the front cover until it calls showPage itself.
    void openAlbum(int pages)
    {
        CIndexOpf *const album = m_window->document();
        album->SetContentProvider(nullptr);
        m_window->provider()->CreateOpfFile(QDir::tempPath() + "/Trip.opf");
        album->SetContentProvider(m_window->provider());
        // Without the generated pages, book page 0 is the front cover and book page 1 shows
        // m_pages[0] on the left and m_pages[1] on the right. The tests count on these numbers.
        album->SetThumbnail(false, -1);
        album->SetTocContent(false, -1);
        album->SetIndexContent(false, -1);
        for (int i = 0; i < pages; ++i) {
            m_pages.append(album->Guarded_AddContent(album->GetMainContent(), i,
                                                     i % 2 ? "/none/b.jpg" : "/none/a.flp"));
        }
        showPage(0);
    }

    // Call this after changing marks, cut list or history: it also works out the menu and button
    // states anew, and a check made before that would see the old ones.
    void showPage(int page)
    {
        m_window->bookView()->ResetToPage(page);
        m_window->setMenuToolBarState();
    }

private slots:
    void init() { m_window = showMainWindow(); }

    // An entry left in the static lists would still count as marked or cut in the next test, whose
    // album has other contents.
    void cleanup()
    {
        m_window.reset();
        m_pages.clear();
        CBatch::m_BatchSelected.clear();
        CBatch::m_CutList.clear();
    }

    // The marked column is an index into m_pages, not a page of the book: with page 1 shown,
    // marked 0 means the left page. Without an album the shown column is not used.
    void states_data()
    {
        QTest::addColumn<int>("pages"); // -1: no album
        QTest::addColumn<int>("shown");
        QTest::addColumn<int>("marked"); // -1: none
        QTest::addColumn<QStringList>("enabled");
        QTest::addColumn<QStringList>("disabled");
        // Values are matched to the columns by position and type, so this order must stay that of
        // the addColumn calls above.
        const auto row = [](auto name, int pages, int shown, int marked, const QStringList &enabled,
                            const QStringList &disabled) {
            QTest::newRow(name) << pages << shown << marked << enabled << disabled;
        };
        row("no album", -1, 0, -1, {"New", "Open", "Folder", "Options-Clear", "View-Toolbar"},
            {"File-Save",
             "File-Save As",
             "Folder-Copy From",
             "Edit-Paste",
             "Edit-Batch",
             "Edit-Cut",
             "Edit-Insert Page-Index",
             "View-Refresh",
             "Flip To-First",
             "Flip To-Undo",
             "Tools-Auto",
             "Options-Background-Music",
             "CopyFrom",
             "CopyL",
             "Paste",
             "InsertR",
             "Overview",
             "Audio",
             "Autoflip",
             "Select"});
        // The cover has no left side, so the left-hand commands are off. It can be annotated and
        // previewed, but not copied, cut, deleted or marked like an ordinary page.
        row("front cover on the right", 4, 0, -1,
            {"File-Save", "Edit-Insert Annotation", "Edit-Insert Annotation-Right",
             "Edit-Insert Image-Right", "View-Preview-Right", "InsertR", "AnnotateR", "Overview",
             "Audio", "Autoflip", "Select", "CopyFrom"},
            {"Edit-Copy", "Edit-Cut", "Edit-Insert Page", "Edit-Delete Page",
             "Edit-Insert Annotation-Left", "Edit-Batch-Select-Right", "View-Preview-Left", "CopyR",
             "CopyL", "InsertL", "Paste"});
        // Both sides hold a page here, but nothing is marked or cut yet, so there is nothing to
        // deselect or paste.
        row("page file and picture", 4, 1, -1,
            {"Edit-Copy", "Edit-Cut-Left", "Edit-Cut-Right", "Edit-Batch-Select-Left",
             "Edit-Batch-Select-Right", "Edit-Delete Page-Left", "Edit-Insert Page-Left", "CopyL",
             "CopyR", "AnnotateL", "AnnotateR"},
            {"Edit-Batch-Deselect-Left", "Edit-Batch-Deselect-Right", "Edit-Batch-Deselect-All",
             "Edit-Paste"});
        // A mark swaps Select and Deselect for its own side only; the right side stays as it was
        // in the row before.
        row("left page marked", 4, 1, 0,
            {"Edit-Batch-Select-Right", "Edit-Batch-Deselect-Left", "Edit-Batch-Deselect-All"},
            {"Edit-Batch-Select-Left", "Edit-Batch-Deselect-Right"});
        // The left page is m_pages[0], a page file, and can be renamed and resized but not turned.
        // The right one is m_pages[1], a picture, so its rotation is on.
        row("only pictures are turned", 4, 1, 0,
            {"Folder-Rename-Left", "Edit-Rotate-Right-90", "Edit-Size Change-Left",
             "Edit-Batch-Delete", "Flip To-Page"},
            {"Edit-Rotate-Left-90"});
    }
    void states()
    {
        QFETCH(int, pages);
        QFETCH(int, shown);
        QFETCH(int, marked);
        // The mark is set after openAlbum, which fills m_pages, and before showPage, which derives
        // the states from it. A marked value must be smaller than the number of pages.
        if (pages >= 0) {
            openAlbum(pages);
            if (marked >= 0)
                CBatch::m_BatchSelected.append(m_pages[marked]);
            showPage(shown);
        }
        // Tool buttons are looked up first, and any other name is taken for a menu item. As item()
        // aborts on unknown names, a misspelt entry in a disabled list cannot pass as switched
        // off.
        const auto isEnabled = [this](const QString &name) {
            const auto *button = m_window->findChild<CMacToolButton *>(name);
            if (!button)
                return item(name)->isEnabled();
            const bool isOn = button->state() != CMacToolButton::Inactive;
            return isOn == button->isEnabled() ? isOn : !isOn;
        };
        QFETCH(QStringList, enabled);
        for (const QString &name : enabled)
            QVERIFY2(isEnabled(name), qPrintable(name + " is off"));
        QFETCH(QStringList, disabled);
        for (const QString &name : disabled)
            QVERIFY2(!isEnabled(name), qPrintable(name + " is on"));
    }

    // Collects the items of all menus and strikes out those that are enabled in at least one of
    // several situations. What remains could not be chosen in any of them and must be exactly the
    // two titles at the end.
    void everyItemHasItsCommand()
    {
        openAlbum(4);
        // Turns the left page into a picture, so that the commands for pictures can be enabled on
        // both sides. The cast to a reference throws if the content has no such interface.
        dynamic_cast<IContentUrl &>(*m_pages[0]).setUrl("/none/a.jpg");
        // Gives Paste something to paste, and the loop below gives the history pages to go back
        // to.
        CBatch::m_CutList = {m_pages.first()};
        for (const int page : {0, 1, 2})
            m_window->setFlipToList(m_pages[page], false);
        QSet<const QAction *> dead;
        // The search goes down through all levels, so submenus are included. The set keeps an
        // action once even if several menus show it.
        for (const QMenu *menu : m_window->findChildren<QMenu *>()) {
            for (const QAction *item : menu->actions()) {
                if (!item->isSeparator())
                    dead += item;
            }
        }
        const auto isAlive = [](const QAction *item) { return item->isEnabled(); };
        // Select and Deselect of one side exclude each other. Marking first the left and then the
        // right page enables each of the four once, and items struck out in one round stay out.
        for (const int marked : {0, 1}) {
            CBatch::m_BatchSelected = {m_pages[marked]};
            showPage(1);
            dead.removeIf(isAlive);
        }
        // Redo has a target only after a step back, so it is checked in a round of its own.
        m_window->slotFlipToUndo();
        dead.removeIf(isAlive);
        QStringList titles;
        for (const QAction *item : dead)
            titles += item->text();
        // Removing a title that is not in the list does nothing, so the comparison holds with and
        // without the CD builder.
        titles.removeOne("Create Album CD"); // the CD builder may not be installed
        // A set has no fixed order, so the titles are sorted before they are compared as one
        // string.
        titles.sort();
        QCOMPARE(titles.join(", "), "More Information, User Forum");
    }

    // Help must not send the user to a command that was renamed or does not work yet.
    void helpNamesCommandsThatWork()
    {
        openAlbum(4);
        showPage(1);
        // Commands such as Paste and Undo are enabled only if there is something to paste or to go
        // back to. The history therefore gets two pages, and the states are worked out again
        // afterwards.
        CBatch::m_CutList = {m_pages.first()};
        m_window->setFlipToList(m_pages.first(), false);
        m_window->setFlipToList(m_pages.last(), false);
        m_window->setMenuToolBarState();

        const QDir help(QCoreApplication::applicationDirPath() + "/System/Help");
        // Matches bold text with at least one escaped greater-than sign between titles. Since the
        // parts may contain further separators, deeper paths are caught whole and split later.
        static const QRegularExpression command("<b>([^<]+ &gt; [^<]+)</b>");
        int commands = 0;
        for (const QFileInfo &page : help.entryInfoList({"*.htm"})) {
            QFile file(page.filePath());
            QVERIFY(file.open(QIODevice::ReadOnly));
            const QString text = QString::fromUtf8(file.readAll());
            for (auto it = command.globalMatch(text); it.hasNext(); ++commands) {
                const QString path = it.next().captured(1);
                QList<QAction *> items = m_window->menuBar()->actions();
                // Walks down from the menu bar, one title per level, and each level must be
                // enabled. An item without a submenu leaves an empty list, so a path that goes on
                // beyond it fails.
                for (const QString &title : path.split(" &gt; ")) {
                    const auto found =
                        std::find_if(items.cbegin(), items.cend(), [&](const QAction *item) {
                            // The text is a copy, so taking out the mnemonic signs does not change
                            // the menu.
                            return item->text().remove('&') == title && item->isEnabled();
                        });
                    QVERIFY2(found != items.cend(), qPrintable(page.fileName() + ": " + path));
                    items = (*found)->menu() ? (*found)->menu()->actions() : QList<QAction *>();
                }
            }
        }
        // If the help folder were missing or the pattern matched nothing, the loops would check
        // nothing and the test would pass without this.
        QVERIFY(commands > 0);
    }

    // A disabled action does not react to its shortcut. The menu may therefore grey out items only
    // while it is open, and has to enable them again when it closes.
    void keysWorkAfterALookAtTheMenu()
    {
        openAlbum(4);
        showPage(1);
        QMenu *const menu = item("Edit-Cut")->menu();
        // Unlike exec, popup returns at once, so the open menu can be looked at.
        menu->popup({});
        QVERIFY(!item("Edit-Cut-Selection")->isEnabled()); // nothing is selected
        menu->close();
        QVERIFY(item("Edit-Cut-Selection")->isEnabled()); // something may be, next time
    }

    // The parent item is off on the cover, yet its Selection entry must still answer Ctrl+C,
    // exactly once. The window has to be active first, because Qt gives window shortcuts to the
    // active window only.
    void keysReachItemsOfTheCover()
    {
        openAlbum(4);
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        QVERIFY(!item("Edit-Copy")->isEnabled()); // which is also about pages
        QSignalSpy copied(item("Edit-Copy-Selection"), &QAction::triggered);
        QTest::keyClick(m_window.get(), Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(copied.count(), 1);
    }

    // Records the shown page and then m_pages[2], and goes one step back, so that m_pages[2] lies
    // ahead as the target of Redo. Removing that page from the album must take it out of the
    // history too.
    void historyForgetsDeletedPages()
    {
        openAlbum(4);
        showPage(1);
        m_window->setCurrentContentToList();
        m_window->setFlipToList(m_pages[2], false);
        m_window->InitializeMenuState();
        QVERIFY(item("Flip To-Undo")->isEnabled());
        m_window->slotFlipToUndo();
        QVERIFY(item("Flip To-Redo")->isEnabled());

        CIndexOpf *const album = m_window->document();
        album->Guarded_RemoveContent(album->GetMainContent(), m_pages[2]);
        m_window->InitializeMenuState();
        QVERIFY(!item("Flip To-Redo")->isEnabled());
        // With nothing ahead the slot must simply return; the test passes if it survives the call.
        m_window->slotFlipToRedo();
    }

    // Works on a history of its own and uses the album only for its contents. The list 0, 1, 2 is
    // walked back to 0; inserting 3 there drops 1 and 2 and leaves 0, 3, so one step back leads to
    // 0 again.
    void jumpAfterUndoDropsLaterPages()
    {
        openAlbum(4);
        FlipToHistory history;
        for (IContent *page : {m_pages[0], m_pages[1], m_pages[2]})
            history.insert(page, false);
        QCOMPARE(history.goBack(), m_pages[1]);
        QCOMPARE(history.goBack(), m_pages[0]);
        history.insert(m_pages[3], false);
        QCOMPARE(history.current(), m_pages[3]);
        QVERIFY(!history.canGoForward());
        QCOMPARE(history.goBack(), m_pages[0]);
    }

    void recentFiles()
    {
        // A recent entry is told from the other items of the File menu by the full stop and space
        // after its number.
        const auto entries = [this] {
            QStringList texts;
            const auto actions = item("File")->menu()->actions();
            for (const QAction *action : actions) {
                if (action->text().contains(". "))
                    texts.append(action->text());
            }
            return texts;
        };
        // Counts separators as well, so the last comparison notices anything that the entries
        // brought along and left behind.
        const auto count = [this] { return item("File")->menu()->actions().size(); };
        m_window->commands()->recentFiles().clear();
        m_window->clearRecentFileEntries();
        const auto withoutEntries = count();
        // One file more than the list holds: the newest comes first, so 11 is at the top, 2 is in
        // tenth place and 1 has dropped out. The ampersand is doubled because a single one would
        // mark a mnemonic.
        for (int i = 1; i <= 11; ++i)
            m_window->AddFileToMenuFileList(QString("/T/%1 & co.opf").arg(i));
        QCOMPARE(m_window->commands()->recentFiles().paths().size(), 10);
        QCOMPARE(entries().size(), 10);
        QCOMPARE(entries().first(), "1. /T/11 && co.opf");
        QCOMPARE(entries().last(), "10. /T/2 && co.opf");

        // A file that is already listed moves to the top instead of appearing twice: 11, 10, 9, 8
        // becomes 9, 11, 10, 8.
        m_window->AddFileToMenuFileList("/T/9 & co.opf");
        QCOMPARE(entries().mid(0, 4),
                 QStringList({"1. /T/9 && co.opf", "2. /T/11 && co.opf", "3. /T/10 && co.opf",
                              "4. /T/8 && co.opf"}));

        m_window->commands()->recentFiles().clear();
        m_window->clearRecentFileEntries();
        QCOMPARE(count(), withoutEntries);
        // The list is empty by now, so the index lies beyond its end and the call has to cope with
        // that.
        m_window->OpenExistedFile(3); // an entry that was being chosen
    }

    // The mode is switched on while there is no album. Opening one sets all the button states
    // anew, which must keep the mode and show its button as pressed.
    void modeOutlivesTheAlbum()
    {
        m_window->slotEditSelectObjects();
        openAlbum(4);
        QVERIFY(m_window->selectObjects());
        QCOMPARE(m_window->toolButton(CMainFrame::SelectTool)->state(), CMacToolButton::Clicked);
    }

    // During a run a click on a tool button is used up by stopping it. The click on the Select
    // button must therefore not switch off the selection mode that was on before.
    void toolButtonOnlyStopsAutoFlipping()
    {
        openAlbum(4);
        showPage(1);
        m_window->slotEditSelectObjects(); // whose button keeps its picture
        m_window->slotToolsAutoFlipping();
        QVERIFY(m_window->isAutoFlipping());
        QTest::mouseClick(m_window->toolButton(CMainFrame::SelectTool), Qt::LeftButton);
        QVERIFY(!m_window->isAutoFlipping());
        QVERIFY(m_window->selectObjects());
        QCOMPARE(m_window->toolButton(CMainFrame::AutoflipTool)->state(), CMacToolButton::Active);
        QCOMPARE(m_window->toolButton(CMainFrame::SelectTool)->state(), CMacToolButton::Clicked);
    }

    void menuStopsAutoFlippingAndStartsItAgain()
    {
        openAlbum(4);
        showPage(1);
        QMenu *const tools = item("Tools")->menu();
        // Opens the menu and picks the item by keyboard, so that whatever the opening menu does to
        // the run happens before the command, as it does for a user.
        const auto choose = [&] {
            tools->popup({});
            tools->setActiveAction(item("Tools-Auto"));
            QTest::keyClick(tools, Qt::Key_Return);
        };
        m_window->slotToolsAutoFlipping();
        // Opening a menu can itself end the run, but choosing the item must still count as
        // stopping and not start a new one.
        choose();
        QVERIFY(!m_window->isAutoFlipping());
        choose();
        QVERIFY(m_window->isAutoFlipping());
        item("View")->menu()->popup({}); // only a look, which ends the run
        item("View")->menu()->close();
        QCoreApplication::processEvents();
        // The run had ended before this menu was opened, so the same choice now has to start one.
        choose();
        QVERIFY(m_window->isAutoFlipping());
        m_window->stopAutoFlip();
    }

    void musicSwitchIsToBeSaved()
    {
        openAlbum(4);
        m_window->document()->flipdoc()->miscellaneous->musicFiles = {"/none/a.mp3"};
        // Clears the mark that building the album may have left, so that only slotAudio can
        // account for the one found below.
        m_window->setModified(false);
        m_window->slotAudio();
        QVERIFY(m_window->provider()->getOpfFile()->IsModified());
    }

    // An album that another program hands over must not replace the one that a command works on.
    void openingWaitsForTheRunningCommand()
    {
        auto *app = CApplication::m_app->application();
        bool waited = false;
        // The timer fires once an event loop runs, which is the one of the dialog that
        // slotHelpAbout opens. The code thus runs in the middle of a command.
        QTimer::singleShot(0, m_window.get(), [&] {
            app->setPathToOpen(QDir::tempPath() + "/missing.opf");
            // The event is delivered before sendEvent returns. A path that is still set afterwards
            // was left waiting by the handler.
            CMsgEvent open(OpenChosenPathEvent);
            QCoreApplication::sendEvent(m_window.get(), &open);
            waited = !app->pathToOpen().isEmpty();
            app->setPathToOpen({}); // so that no message opens
            QVERIFY(QApplication::activeModalWidget());
            // slotHelpAbout returns only when its dialog is closed, and the result is read after
            // that.
            QApplication::activeModalWidget()->close();
        });
        m_window->slotHelpAbout();
        QVERIFY(waited);
    }

    // Draws the status bar with and without marks and gathers the pixel columns that differ. Each
    // column becomes a rectangle one pixel high, so the region describes horizontal positions
    // only.
    void marksOfTheShownPages()
    {
        openAlbum(4);
        CBatch::m_BatchSelected = {m_pages[0], m_pages[1]};
        showPage(1);
        auto *marks = m_window->findChild<CStatusWidget *>();
        // The expected positions of the marks hold for this size.
        marks->resize(800, 20);
        const QImage with = marks->grab().toImage();
        CBatch::m_BatchSelected.clear();
        m_window->DrawBatchSelectImage();
        const QImage without = marks->grab().toImage();
        QRegion changed;
        for (int x = 0; x < with.width(); ++x) {
            if (with.copy(x, 0, 1, 20) != without.copy(x, 0, 1, 20))
                changed += QRect(x, 0, 1, 1);
        }
        QVERIFY(!changed.isEmpty());
        // Nothing may differ outside columns 200 to 215 and 580 to 595, and the next two checks
        // want a difference in each of them, one for each shown page.
        QVERIFY((changed - QRect(200, 0, 16, 1) - QRect(580, 0, 16, 1)).isEmpty());
        QVERIFY(changed.intersects(QRect(200, 0, 16, 1)));
        QVERIFY(changed.intersects(QRect(580, 0, 16, 1)));
    }
};

int main(int argc, char **argv)
{
    // Widgets need an application object, so it is created first and destroyed last. The number of
    // failed tests becomes the exit code.
    EditorApplication app(argc, argv);
    MainWindowTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "mainwindowtest.moc"
