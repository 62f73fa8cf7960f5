/*
 * Runs the commands of the page menu on an album of five small pictures, A to E, and checks the
 * order of the pages, the cut list, the menus and the automatic turning of the book. The pictures
 * are real files in a temporary folder that is opened as an album before each test. A test brings
 * a page on screen, sets the popup widget, the active widget and the current content as a page
 * menu would, and then calls the command. The outcome is mostly read back as the list of page
 * names.
 */
#include "editorfixture.h"

#include "content/cbatch.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "pageeditor/cflppgwidget.h"
#include "pageeditor/cpwflp.h"

#include <QClipboard>
#include <QMenu>

// Commands on the pages of an album, and the book that turns by itself.
class PageCommandsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    // Declared after the folder and therefore destroyed before it, so the files are still there
    // while the window closes.
    std::unique_ptr<CMainFrame> m_window;
    // Belongs to the window and is usable only between init and cleanup.
    CCustomFlipview *m_book = nullptr;

    // Looks the page up by its present position, so it must be called again after pages have moved
    // or gone. Of two pages with the same name it finds the first.
    IContent *page(const QString &name) const
    {
        return m_window->document()->GetMainContent()->getContent(
            int(pageNames(*m_window).indexOf(name)));
    }

    // The page may lie on either side of the book. If it is not on the left, the right widget is
    // returned unchecked, so a caller that needs certainty compares its content, as run does.
    CPageWidget *show(const QString &name)
    {
        m_book->ResetToContent({}, page(name), 0);
        CPageWidget *left = nullptr;
        CPageWidget *right = nullptr;
        m_book->GetFaceWidgets(left, right);
        return left && left->Content() == page(name) ? left : right;
    }

    // As from the menu of a page on screen.
    void run(const QString &name, void (CRepMenu::*command)())
    {
        // The page has to be on screen first, because a command takes its target from the widget
        // and the current content set here.
        CPageWidget *const widget = show(name);
        QVERIFY(widget && widget->Content() == page(name));
        m_book->m_PopupPageWidget = widget;
        m_window->pageCommands()->m_ActiveWidget = widget->host();
        CBatch::m_CurSelectedContent = page(name);
        (m_window->pageCommands()->*command)();
        // Lets work that the command has queued finish before the test looks at the result.
        QCoreApplication::processEvents();
    }

private slots:
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_window = showMainWindow();
        m_book = m_window->bookView();
        // The hues are 70 degrees apart, from 0 for A to 280 for E, so they stay within the circle
        // of 360 and no two are alike.
        for (const char name : {'A', 'B', 'C', 'D', 'E'}) // in colours that differ for certain
            makePicture(m_folder->filePath(QString(name) + ".jpg"), {60, 40},
                        QColor::fromHsv((name - 'A') * 70, 150, 220));
        m_window->commands()->impFolderOpen(false, m_folder->path(), false);
    }
    void cleanup() { m_window.reset(); }

    // A tap on a touchpad sends press and release at once.
    void anotherAnnotationStaysOpen()
    {
        // The side on which A lies decides which of the two annotation buttons belongs to it.
        const CPageWidget *const shown = show("A");
        QTRY_COMPARE(shown->status(), LS_Loaded);
        const bool isLeft = shown->agent()->liesLeft();
        m_window->setMenuToolBarState();
        auto *const button =
            m_window->toolButton(isLeft ? CMainFrame::AnnotateLTool : CMainFrame::AnnotateRTool);
        // The second click comes while an annotation is already open and must lead to another one,
        // not end the editing.
        for (int tap = 0; tap < 2; ++tap) {
            QTest::mouseClick(button, Qt::LeftButton);
            QCoreApplication::processEvents();
            QVERIFY(m_window->isAnnoEditable());
        }
    }

    void overviewFollowsThePageBesideIt()
    {
        // Without the table of contents, book page 1 has the overview on the left and A on the
        // right, which the check below confirms.
        m_window->document()->SetTocContent(false, -1);
        m_book->ResetToPage(1);
        const CPageWidget *const overview = m_window->shownPage(SIDE_Left);
        auto *const edited = qobject_cast<CpwFlp *>(m_window->shownPage(SIDE_Right));
        QVERIFY(edited && edited->Content() == page("A"));
        QTRY_VERIFY(edited->isEditable() && overview->status() == LS_Loaded);
        // The first edit makes the picture a page file, the second one changes that.
        for (const char *picture : {"B.jpg", "C.jpg"}) {
            // A deep copy is needed, since the overview draws its image again after the edit and
            // the old state would be lost. That happens later, hence the waiting comparison.
            const QImage before = overview->agent()->image()->GetImage()->copy();
            edited->editor()->InsertMultiMediaObject(m_folder->filePath(picture));
            QTRY_VERIFY(*overview->agent()->image()->GetImage() != before);
        }
    }

    // The question whether to replace it made no sense, and "Don't Replace" left it out.
    void insertsAPictureThatTheAlbumHas()
    {
        const CPageWidget *const shown = show("A");
        QTRY_COMPARE(shown->status(), LS_Loaded);
        const bool isLeft = shown->agent()->liesLeft();

        // The file has the same name and content as one in the album but comes from another
        // folder.
        const QTemporaryDir camera;
        QVERIFY(QFile::copy(m_folder->filePath("B.jpg"), camera.filePath("B.jpg")));
        // Only the choice of the file is answered in advance, as no question about replacing is
        // expected.
        Answers answers({choose({camera.filePath("B.jpg")})});
        isLeft ? m_window->slotLeftPageMultiMediaObject()
               : m_window->slotRightPageMultiMediaObject();
        QVERIFY(answers.allAnswered());
        // The insertion has made the picture page A a page file, and saving writes it to disk,
        // where the name of the picture can be looked for.
        m_window->slotFileSave();
        QVERIFY(readFile(m_folder->filePath("A.flp")).contains("B.jpg"));
    }

    void pagesKeepTheirOrder()
    {
        // Cutting only notes B in the cut list. Pasting at D then moves it from its old place to
        // behind D and empties the list.
        run("B", &CRepMenu::CutPage);
        run("D", &CRepMenu::Paste);
        QCOMPARE(pageNames(*m_window).join(' '), "A C D B E");
        QVERIFY(CBatch::m_CutList.isEmpty());

        run("C", &CRepMenu::InsertPage);
        QStringList names = pageNames(*m_window);
        QCOMPARE(names.size(), 6);
        // The new page stands before C, at index 1. Its name is not known beforehand, so it is
        // taken out and the others must be in the same order as before.
        const QString inserted = names.takeAt(1);
        QCOMPARE(names.join(' '), "A C D B E");

        // A and D are marked, but the command comes from the menu of C and must delete C alone.
        CBatch::m_BatchSelected = {page("A"), page("D")};
        run("C", &CRepMenu::DeletePage);
        QCOMPARE(pageNames(*m_window), QStringList({"A", inserted, "D", "B", "E"}));
        QVERIFY(m_window->provider()->getOpfFile()->IsModified());

        // A copied page stays where it is, so there are two pages named B after pasting.
        run("B", &CRepMenu::CopyPage);
        run("E", &CRepMenu::Paste);
        QCOMPARE(pageNames(*m_window), QStringList({"A", inserted, "D", "B", "B", "E"}));
    }

    void firstPageMayBeACenterfold()
    {
        CIndexOpf *const album = m_window->document();
        album->SetTocContent(false, -1);
        page("A")->setCenterfold(true);
        // The page numbers have to be computed anew after the changes to the table of contents and
        // the centerfold, because the next line looks one up.
        album->flipdoc()->ComputePageIndex();
        m_book->ResetToPage(album->flipdoc()->GetPageNoOfContent(album->GetMainContent()));
        // The book must not show A yet, or the check at the end would prove nothing.
        QVERIFY(album->flipdoc()->GetContent(m_book->spread().left()) != page("A"));
        m_window->pageCommands()->FlipToFirstPage();
        // The book turns with an animation, and the spread is read only when that is over.
        QTRY_VERIFY(!m_book->animator().isNavigating());
        QCOMPARE(album->flipdoc()->GetContent(m_book->spread().left()), page("A"));
    }

    void cutStaysWhereItCannotBePasted()
    {
        run("B", &CRepMenu::CutPage);
        // Clears the mark after the cut, so that only the paste could set it again.
        m_window->setModified(false);
        m_book->ResetToPage(0);
        CPageWidget *left = nullptr;
        CPageWidget *cover = nullptr;
        m_book->GetFaceWidgets(left, cover);
        // The cover is not among the named pages that run can find, so the popup and active
        // widgets are set by hand.
        m_book->m_PopupPageWidget = cover;
        m_window->pageCommands()->m_ActiveWidget = cover->host();
        m_window->pageCommands()->Paste();
        QCOMPARE(CBatch::m_CutList, QList {page("B")});
        QVERIFY(!m_window->provider()->getOpfFile()->IsModified());
    }

    // The table of contents is generated and not one of the album's five pictures. Deleting it
    // switches it off and leaves all five in place.
    void deletedGeneratedPageIsSwitchedOff()
    {
        QVERIFY(m_window->document()->tocContent());
        m_book->ResetToContent({}, m_window->document()->tocContent(), 0);
        CPageWidget *left = nullptr;
        CPageWidget *right = nullptr;
        m_book->GetFaceWidgets(left, right);
        m_book->m_PopupPageWidget =
            left->Content() == m_window->document()->tocContent() ? left : right;
        m_window->pageCommands()->m_ActiveWidget = nullptr;
        m_window->pageCommands()->DeletePage();
        QVERIFY(!m_window->document()->tocContent());
        QCOMPARE(pageNames(*m_window).size(), 5);
    }

    // The expected titles stand in the order of the menu, because the test compares the whole
    // list.
    void menuOffersWhatThePageCanDo_data()
    {
        QTest::addColumn<int>("page"); // of the book, -1: a picture page
        QTest::addColumn<QString>("clipboard");
        QTest::addColumn<QStringList>("disabled");
        const QStringList cover {"Preview/Play", "Cut Page",     "Copy Page",
                                 "Paste",        "Delete Page",  "Page",
                                 "Centerfold",   "Batch Select", "Batch Deselect"};
        const QStringList generated {
            "Preview/Play",          "Cut Page",     "Copy Page",     "Annotation...",
            "Multi-Media Object...", "Batch Select", "Batch Deselect"};
        QTest::newRow("page") << -1 << "" << QStringList {"Paste"};
        // The text for a copied picture is recognised in either spelling: it enables Paste on a
        // picture page and on the generated page, but not on the cover.
        QTest::newRow("page with a copied picture") << -1 << "Copy IMAGE" << QStringList();
        QTest::newRow("front cover") << 0 << "copy image" << cover;
        QTest::newRow("generated page") << 1 << "copy image" << generated;
    }
    void menuOffersWhatThePageCanDo()
    {
        QFETCH(int, page);
        QFETCH(QString, clipboard);
        QFETCH(QStringList, disabled);
        QApplication::clipboard()->setText(clipboard);
        CFlipdoc *const album = m_window->document()->flipdoc();
        // The generated pages in front shift the numbers, so the page of B is looked up. The local
        // variable hides the method of the same name, which is why it is called through this.
        if (page < 0)
            page = album->GetPageNoOfContent(this->page("B"));
        QMenu menu;
        album->GetPage(page)->CreatePopupMenu(&menu);

        QStringList found;
        // A lambda cannot name itself, so it is handed over as an argument to go down into
        // submenus. An item with a submenu is not listed itself, only the disabled items inside
        // it.
        const auto collect = [&](const QMenu *part, const auto &self) -> void {
            for (const QAction *action : part->actions()) {
                if (action->menu())
                    self(action->menu(), self);
                else if (!action->isSeparator() && !action->isEnabled()
                         && action->text() != "Information") // comes with the file commands
                    found += action->text();
            }
        };
        collect(&menu, collect);
        QCOMPARE(found, disabled);
    }

    // A page that the user has turned to already must not end the run.
    void autoFlippingGoesOnAfterAKey()
    {
        CFlipdoc *const album = m_window->document()->flipdoc();
        album->autoFlipDirection = "forward";
        album->autoFlipAtEnd = "stop";
        // The short interval keeps the run quick, and the setting above makes it stop at the last
        // page instead of going on.
        album->autoFlipInterval = "1ms";
        album->flippingSpeed = 100;
        m_window->slotToolsAutoFlipping();
        const auto shown = [this] { return m_book->spread().left(); };
        QTRY_VERIFY(shown() >= 1);
        QVERIFY(m_window->isAutoFlipping());
        // Turns two pages ahead by hand while the run goes on, so that its next step may aim at a
        // page already passed.
        m_book->FlipToPage(shown() + 2);
        // Turning all the pages can take longer than the usual five seconds of waiting. The next
        // check tells a run that reached the last page from one that broke off early.
        QTRY_VERIFY_WITH_TIMEOUT(!m_window->isAutoFlipping(), 60000);
        QCOMPARE(shown(), m_book->pageCount() - 1);
        QTRY_VERIFY(album->flippingSound);
    }
};

int main(int argc, char **argv)
{
    EditorApplication app(argc, argv);
    PageCommandsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "pagecommandstest.moc"
