/*
 * Drives a real book view in a shown window with calls, keys, mouse events and posted messages,
 * and checks which spread it settles on. A test first calls open, which builds album, window and
 * view; then it acts, lets the event loop run until the animator is at rest, and compares the
 * spread. The cleanup that follows takes everything down in a fixed order and requires that no
 * test page is left alive. Because main sets up the application, the page factory and the load
 * scheduler once for the whole run, the tests share these and must leave them as they were.
 */
#include "content/cbatch.h"
#include "content/cpageimage.h"
#include "content/crepmenu.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cflipform.h"
#include "flip/cflipobserver.h"
#include "flip/cpagewarp.h"
#include "flip/cprestreamer.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "testalbum.h"
#include "testclock.h"

#include <QMainWindow>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTest>
#include <QToolBar>
#include <QToolButton>

// Counts how often the main window hears that the leaves have come to rest.
class MainWindow final : public QMainWindow
{
public:
    int turnsEnded = 0;

protected:
    void customEvent(QEvent *event) override
    {
        if (event->type() == QEvent::Type(RefreshStateEvent))
            ++turnsEnded;
    }
};

class BookViewTest final : public QObject
{
    Q_OBJECT
private:
    // The album is filled and the window exposed before SetOpf joins them, so the view gets its
    // album at its final size. The events run at the end let the tests start from a settled view.
    void open(int pages)
    {
        m_album = std::make_unique<CCustomOpf>();
        m_album->flipdoc()->flippingSpeed = 100;
        m_album->flipdoc()->flippingSound = false;
        fillAlbum(*m_album, pages);
        m_window = std::make_unique<MainWindow>();
        m_view = new CCustomFlipview;
        m_window->setCentralWidget(m_view);
        CApplication::setMainWidget(m_window.get());
        m_window->resize(800, 600);
        m_window->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_window.get()));
        m_view->SetOpf(m_album.get());
        QCoreApplication::processEvents();
    }

    // Needs open first. The front cover goes to the left and the back cover to the right, the
    // mirror image of a book read from left to right. The sides are set before the direction
    // changes, and the events that follow are handled before a test looks at the spread.
    void showRightToLeft()
    {
        const IContent *const root = m_album->rootContent();
        root->getContent(0)->AsObject()->setPreferredSide("left"); // the covers
        root->getContent(2)->AsObject()->setPreferredSide("right");
        m_album->flipdoc()->SetStandardDirection(false);
        QCoreApplication::processEvents();
    }

    // A side without a page holds a number just outside the album: -1 before the front cover, or
    // the page count behind the back cover. With 10 pages the covers give (-1, 0) and (9, 10).
    QPair<int, int> spread() const { return {m_view->spread().left(), m_view->spread().right()}; }

    bool isAtRest() const { return !m_view->animator().isNavigating(); }

    std::unique_ptr<CCustomOpf> m_album;
    std::unique_ptr<MainWindow> m_window;
    // Owned by the window once it is the central widget, so it is never deleted here and must be
    // set to null before the window goes.
    CCustomFlipview *m_view = nullptr;

private slots:
    // Runs after each test and data row, and two tests also call it themselves, so a second call
    // has to find null pointers and do no harm. The view is closed while its album and window
    // still exist, and the window, which deletes the view, goes before the album the view was
    // given.
    void cleanup()
    {
        if (m_view)
            m_view->CloseView();
        m_view = nullptr;
        m_window.reset();
        m_album.reset();
        // Pages may still be in the hands of the loader. Counting the living ones before it has
        // finished would give a number that depends on timing.
        CApplication::m_app->waitForLoadThread();
        // Undoes the delay that soak sets, which would otherwise slow down whatever test runs
        // next.
        TestPage::loadTime = 0;
        QCOMPARE(TestPage::alive, 0); // everything held was given back
    }

    void spreadOfPage_data()
    {
        QTest::addColumn<bool>("rightToLeft");
        QTest::addColumn<int>("page");
        QTest::addColumn<QPair<int, int>>("expected");
        const auto row = [](auto rule, bool rightToLeft, int page, int left, int right) {
            QTest::newRow(rule) << rightToLeft << page << qMakePair(left, right);
        };
        row("front cover lies alone on the right", false, 0, -1, 0);
        row("odd page lies left", false, 3, 3, 4);
        row("even page lies right", false, 4, 3, 4);
        row("back cover lies alone on the left", false, 9, 9, 10);
        row("right to left: odd page lies right", true, 3, 4, 3);
        row("right to left: front cover", true, 0, 0, -1);
    }
    void spreadOfPage()
    {
        QFETCH(bool, rightToLeft);
        QFETCH(int, page);
        open(10);
        if (rightToLeft)
            showRightToLeft();
        QCOMPARE(m_view->pageCount(), 10);
        m_view->ResetToPage(page);
        QTEST(spread(), "expected");

        m_window->resize(700, 500); // keeps it
        QCoreApplication::processEvents();
        QTEST(spread(), "expected");
    }

    // The column "turns" is used twice: as the expected result of FlipToPage and as the number of
    // end events. A refused jump must return false and send none.
    void jump_data()
    {
        QTest::addColumn<bool>("rightToLeft");
        QTest::addColumn<int>("from");
        QTest::addColumn<int>("to");
        QTest::addColumn<bool>("turns");
        QTest::addColumn<QPair<int, int>>("expected");
        const auto row = [](auto rule, bool rightToLeft, int from, int to, bool turns, int left,
                            int right) {
            QTest::newRow(rule) << rightToLeft << from << to << turns << qMakePair(left, right);
        };
        row("leaf by leaf", false, 2, 8, true, 7, 8);
        // Page 12 does not exist in an album of 12, yet it is a valid target, being the empty side
        // next to the back cover 11. Page 13 would belong to a spread behind the book and is
        // refused.
        row("many leaves as one", false, 2, 12, true, 11, 12);
        row("backward", false, 8, 2, true, 1, 2);
        row("behind the back cover", false, 2, 13, false, 1, 2);
        row("shown already", false, 2, 1, false, 1, 2);
        row("-1 is the front cover", false, 2, -1, true, -1, 0);
        row("right to left", true, 2, 8, true, 8, 7);
        row("right to left, backward", true, 8, 2, true, 2, 1);
    }
    void jump()
    {
        QFETCH(bool, rightToLeft);
        QFETCH(int, from);
        QFETCH(int, to);
        QFETCH(bool, turns);
        open(12);
        if (rightToLeft)
            showRightToLeft();
        m_view->ResetToPage(from);
        QCoreApplication::processEvents();
        // Opening and resetting may have sent events of their own; only those of the jump are to
        // count.
        m_window->turnsEnded = 0;

        QCOMPARE(m_view->FlipToPage(to), turns);
        QTRY_VERIFY(isAtRest());
        // The end event can still be in the queue when the animator is already at rest. It has to
        // reach the window before turnsEnded is read.
        QCoreApplication::processEvents();
        QTEST(spread(), "expected");
        // One event per jump, not per leaf: from 2 to 8 three leaves turn, and the window still
        // hears of it once.
        QCOMPARE(m_window->turnsEnded, turns ? 1 : 0);
    }

    // Only the side that has changed is drawn anew: that must look like drawing everything.
    void sidesFitTogether()
    {
        open(24);
        // The order mixes single leaves, long jumps in both directions and both ends of the book,
        // so that sometimes one side is empty. Page 24 stands for the back cover 23 with nothing
        // beside it.
        for (const int page : {8, 10, 2, 4, 22, 24, 20, 1, 0, 12}) {
            m_view->FlipToPage(page);
            QTRY_VERIFY(isAtRest());
            // The two grabs can only be compared once the picture is loaded, or the second might
            // show more than the first. Clamping gives an existing inner page to wait for: 22 for
            // target 24, and 1 for target 0.
            QTRY_VERIFY(m_album->flipdoc()->GetPage(std::clamp(page, 1, 22))->getImageLoaded());
            QCoreApplication::processEvents();
            const QImage shown = m_view->grab().toImage();
            m_view->DoResize(); // draws all
            QCOMPARE(m_view->grab().toImage(), shown);
        }
    }

    // The request that came last shows, however the leaves met on their way.
    void lastRequestWins()
    {
        open(20);
        m_view->ResetToPage(8);
        m_view->FlipToPage(14);
        QTest::qWait(40);
        m_view->FlipToPage(4);
        QTest::qWait(40);
        m_view->FlipToPage(10);
        QTRY_VERIFY(isAtRest() && spread() == qMakePair(9, 10));

        // Page 10 is where this pair of requests starts, but a turn to 4 has been asked for in
        // between. The second request must not be dropped as "shown already", as it would be in a
        // book at rest.
        m_view->FlipToPage(4);
        m_view->FlipToPage(10); // back, before the first leaf has landed
        QTRY_VERIFY(isAtRest() && spread() == qMakePair(9, 10));

        m_view->FlipToPage(4);
        m_view->ResetToPage(14); // has to wait for the leaf
        m_view->FlipToPage(2);
        QTRY_VERIFY(isAtRest() && spread() == qMakePair(1, 2));
    }

    // Also while the leaves still turn.
    void arrowKeysCancelEachOther()
    {
        open(24);
        // A key names the way the leaf moves, so Left goes forward in this book. In the last row
        // three Left and one Right leave two leaves forward, two pages each: 8 + 4 = 12.
        for (const auto &[keys, expected] :
             {std::pair(QList {Qt::Key_Left, Qt::Key_Right}, 8),
              std::pair(QList {Qt::Key_Right, Qt::Key_Left}, 8),
              std::pair(QList {Qt::Key_Left, Qt::Key_Left, Qt::Key_Right, Qt::Key_Left}, 12)}) {
            m_view->ResetToPage(8);
            for (const Qt::Key key : keys) {
                QTest::keyClick(m_view, key);
                QTest::qWait(30);
            }
            QTRY_VERIFY(isAtRest() && m_view->spread().isShown(expected));
        }
    }

    // It falls before the key turns the next one.
    void keysWhileALeafHangsOnThePointer()
    {
        open(24);
        for (const auto &[key, expected] :
             {std::pair(Qt::Key_Left, 10), std::pair(Qt::Key_Right, 6),
              std::pair(Qt::Key_Escape, 8)}) {
            m_view->ResetToPage(8);
            m_view->FlipOnePage(SIDE_Right, true);
            // FlipOnePage only asks for the leaf. The pointer and the key must not come before the
            // animator has taken it up, or there would be nothing to drop.
            QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
            // Over the right page the held leaf falls back to where it came from, so the book is
            // at 8 again before the key acts. Left then gives 10, Right gives 6, and Escape turns
            // nothing.
            const QPointF place = m_view->bookGeometry().rightPage.center();
            QMouseEvent move(QEvent::MouseMove, place, m_view->mapToGlobal(place), Qt::NoButton, {},
                             {});
            QCoreApplication::sendEvent(m_view, &move);
            QTest::keyClick(m_view, key);
            QTRY_VERIFY(isAtRest() && m_view->spread().isShown(expected));
        }
    }

    // Its first press was for an entry of a page, which has opened what lies here now.
    void secondPressOfADoubleClick()
    {
        open(24);
        m_view->ResetToPage(8);
        const QPoint place = m_view->bookGeometry().rightPage.center();
        const auto press = [&](QEvent::Type type, quint64 time) {
            QMouseEvent event(type, place, m_view->mapToGlobal(place), Qt::LeftButton,
                              Qt::LeftButton, {});
            event.setTimestamp(time);
            QCoreApplication::sendEvent(m_view, &event);
        };
        // This double click reaches the view without a press before it, so no leaf may start. The
        // later pair, 100 ms apart, belongs to the view as a whole: press and double click turn
        // one leaf each, from 8 to 12.
        press(QEvent::MouseButtonDblClick, 1'000'000);
        QVERIFY(isAtRest());
        press(QEvent::MouseButtonPress, 2'000'000);
        QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
        press(QEvent::MouseButtonDblClick, 2'000'100);
        QTRY_VERIFY(isAtRest() && m_view->spread().isShown(12));
    }

    void reorderedContentsDuringATurn()
    {
        open(24);
        m_view->ResetToPage(8);
        m_view->FlipToPage(14);
        QVERIFY(!isAtRest());
        // sendEvent leaves ownership with the caller, unlike postEvent. The temporary pointer
        // lives until the call is over and then frees the event.
        QCoreApplication::sendEvent(m_view,
                                    std::make_unique<CMsgEvent>(ContentsReorderedEvent).get());
        QTRY_VERIFY(isAtRest() && m_view->spread().isShown(14));
    }

    // A key may be held down through the whole album.
    void turnedPagesAreLetGo()
    {
        open(80);
        const IContent *const pages = m_album->GetMainContent();
        int held = 0; // in the last frame
        // The callback already set is kept and called first, so that the view goes on working as
        // usual while the frames are being counted.
        const auto refresh = m_view->renderer().onFrameShown;
        m_view->renderer().onFrameShown = [&] {
            refresh();
            held = 0;
            for (int i = 0; i < pages->getContentCount(); ++i) {
                // Pages without a page object or without an image are not counted, so held is the
                // number of images in memory when the frame was shown.
                const CP *const page = pages->getContent(i)->AsObject()->existingPage();
                held += page && page->image();
            }
        };
        for (int i = 0; i < 30; ++i) {
            m_view->FlipOnePage(SIDE_Right);
            // Waits until the leaf has been taken up, not until it has landed. Leaves therefore
            // overlap in the air as with a held key, but requests do not pile up.
            QTRY_VERIFY(!m_view->animator().NewActorsWaiting());
        }
        QTRY_VERIFY(isAtRest());
        // Thirty leaves of two pages each lead from the front cover to page 60. A turn that was
        // refused on the way would show here, and the count of images would then mean little.
        QVERIFY(m_view->spread().isShown(60));
        QVERIFY2(held < 40, qPrintable(QString::number(held)));
    }

    // A press on the other page sends a turning leaf back.
    void leafSentBack()
    {
        open(12);
        m_view->animator().clock = testClock;
        m_album->flipdoc()->flippingSpeed = 0;
        m_view->ResetToPage(6);
        m_view->FlipOnePage(SIDE_Right);
        QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
        // The leaf came from the right and is on its way to the left page, where this press lands.
        // It has to return, so the spread ends as it began.
        QTest::mousePress(m_view, Qt::LeftButton, {}, m_view->bookGeometry().leftPage.center());
        QTRY_VERIFY(isAtRest());
        QCoreApplication::processEvents();
        QVERIFY(isAtRest()); // and stays there
        QCOMPARE(spread(), qMakePair(5, 6));
    }

    // Two leaves that are held and laid back do not turn again by themselves.
    void leavesLaidBack()
    {
        open(12);
        m_view->ResetToPage(6);
        QVERIFY(m_view->FlipOnePage(SIDE_Right, true));
        QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
        const QPoint onLeftPage = m_view->bookGeometry().leftPage.center();
        QTest::mouseMove(m_view, onLeftPage);
        QTest::mousePress(m_view, Qt::LeftButton, {}, onLeftPage); // a second one follows
        QTRY_VERIFY(!m_view->animator().NewActorsWaiting());
        // Two pixels beyond the right edge of the book, the side from which both leaves were
        // lifted, so they lie down there and the turn is undone.
        QTest::mouseMove(m_view, m_view->bookGeometry().bothPages.bottomRight() + QPoint(2, 0));
        QTRY_VERIFY(isAtRest());
        // A turn that started again by itself would do so from the event loop. Looking once more
        // after a round of events catches it.
        QCoreApplication::processEvents();
        QVERIFY(isAtRest());
        QCOMPARE(spread(), qMakePair(5, 6));
    }

    void closedBeforeItShowsAPage()
    {
        open(10);
        // The reset is only posted, and the view closes before it is delivered. When it arrives it
        // must not bring up page 4: the closed book stays at its front cover.
        m_view->PostResetPages(4);
        m_view->CloseView();
        QCoreApplication::processEvents();
        QCOMPARE(spread(), qMakePair(-1, 0));
    }

    void closedWhileItsMenuIsOpen()
    {
        open(10);
        m_view->popupMenu()->addAction("Exit");
        // popup returns at once, where exec would block here until the menu closes. The menu has
        // to outlive CloseView, as it is used again right after it.
        m_view->popupMenu()->popup({});
        m_view->CloseView();
        QVERIFY(m_view->popupMenu()->close());
    }

    // The nearest pages come first, so that the next turn finds them ready.
    void preloading()
    {
        open(30);
        m_view->ResetToPage(8);
        const auto pages = [](const CCache &cache) {
            QList<int> numbers;
            for (int i = 0; i < cache.count(); ++i)
                numbers << cache.GetPage(i)->pageNo();
            return numbers;
        };
        // Pages 7 and 8 are on the screen. The primary cache takes the two leaves around them,
        // forward page first: 9, 6, 10, 5. The secondary cache goes on outward in the same way,
        // until page 0 ends the backward half.
        const QList<int> nearest {9, 6, 10, 5};
        const QList<int> next {11, 4, 12, 3, 13, 2, 14, 1, 15, 0};
        QTRY_COMPARE_WITH_TIMEOUT(pages(m_view->prestreamer().secondaryCache()), next, 15000);
        QCOMPARE(pages(m_view->prestreamer().primaryCache()), nearest);
        for (int i = 0; i < nearest.size(); ++i)
            QTRY_VERIFY(m_view->prestreamer().primaryCache().GetPage(i)->getImageLoaded());
    }

    void resizeAndDeletionDuringTurn()
    {
        open(12);
        m_view->animator().clock = testClock;
        m_view->ResetToPage(8);
        QVERIFY(m_view->FlipOnePage(SIDE_Right));
        QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
        m_window->resize(640, 480);
        CBatch::m_CurSelectedContent = m_album->flipdoc()->GetContent(7);
        // Posted, not sent, so that the page is deleted from the event loop while the leaf is in
        // the air and after the window has changed its size. The queue owns the event and deletes
        // it.
        QCoreApplication::postEvent(m_view, new CMsgEvent(RemovePagesEvent));
        QTRY_VERIFY(isAtRest());
        QCoreApplication::processEvents();
        QCOMPARE(m_view->pageCount(), 12); // 11 pages and an empty one
        QVERIFY(m_view->InPageRange(spread().first));
        // The size changed during the turn, so this makes sure that the picture of the book has
        // caught up with the view.
        QCOMPARE(m_view->renderer().bookPicture().size(), m_view->size());
    }

    void pageNumbersLieOutside_data()
    {
        QTest::addColumn<bool>("rightToLeft");
        QTest::newRow("left to right") << false;
        QTest::newRow("right to left") << true;
    }
    void pageNumbersLieOutside()
    {
        QFETCH(bool, rightToLeft);
        open(10);
        CTextType number(_EYesNo::Yes);
        number.shown = true;
        // An opaque red ground makes the number findable by a single pixel, whatever digits are
        // drawn and whatever the page shows.
        number.transparent = false;
        number.backColour = 0xFF0000;
        number.position = "bottom";
        number.alignment = "outside";
        m_album->flipdoc()->pageNumberStamp = std::make_unique<CTextType>(number);
        if (rightToLeft)
            showRightToLeft();
        m_view->ResetToPage(4);
        QTRY_VERIFY(m_album->flipdoc()->GetPage(3)->getImageLoaded());
        QTRY_VERIFY(m_album->flipdoc()->GetPage(4)->getImageLoaded());
        const QImage shown = m_view->grab().toImage();
        const QRect book = m_view->bookGeometry().bothPages;
        // Both outer corners must be red, 9 pixels in from the edge and 6 above the bottom. With a
        // number on the inner side of a page, one of them would show the page itself.
        for (const int x : {book.left() + 9, book.right() - 9})
            QCOMPARE(shown.pixelColor(x, book.bottom() - 6), QColor(Qt::red));
    }

    void centerfoldHasOneMenu_data()
    {
        QTest::addColumn<bool>("rightToLeft");
        QTest::newRow("left to right") << false;
        QTest::newRow("right to left") << true;
    }
    void centerfoldHasOneMenu()
    {
        QFETCH(bool, rightToLeft);
        open(10);
        // Child 2 of the main content is page 3, as page 0 is the cover. The flag is set directly
        // on the content, so the page index has to be computed anew before the view is sent there.
        m_album->GetMainContent()->getContent(2)->setCenterfold(true);
        if (rightToLeft)
            showRightToLeft();
        m_album->flipdoc()->ComputePageIndex();
        m_view->ResetToPage(3);
        const CGeometry &book = m_view->bookGeometry();
        // The centerfold fills the spread 3 and 4, so a right click on either half has to find a
        // page for the menu.
        for (const QRect &page : {book.leftPage, book.rightPage}) {
            QContextMenuEvent event(QContextMenuEvent::Mouse, page.center(), {});
            QCoreApplication::sendEvent(m_view, &event);
            m_view->popupMenu()->hide();
            QVERIFY(m_view->m_PopupPageWidget);
        }
    }

    // In a smaller window the overview needs more pages, and those behind it get new numbers.
    void resizeKeepsTheContent()
    {
        class Overview final : public TestPageFactory
        {
        public:
            int pages = 8;
            // The answer depends on the page width. At 800 pixels for the window a page is wider
            // than 300 and the overview takes 2 pages; at 500 a page cannot be, and it takes the
            // number in pages.
            int GetNumPages(IContent *, int width, int) override { return width > 300 ? 2 : pages; }
        } overviews;
        open(20);
        m_album->Guard();
        m_album->rootContent()->InsertContent(1, new CMultiPageContent({}, &overviews), true);
        m_album->UnGuard();
        m_view->ResetToPage(9);
        const IContent *const next = m_album->flipdoc()->GetContent(11);
        QVERIFY(m_view->FlipOnePage(SIDE_Right));
        QTRY_COMPARE(m_view->animator().GetNumberFlips(), 1);
        m_window->resize(500, 400);
        QTRY_VERIFY(isAtRest());
        QCoreApplication::processEvents();
        // The overview has grown from 2 to 8 pages, so the content that was page 11 is now page
        // 17. The turn under way has to end at the content, not at the old number.
        QCOMPARE(spread(), qMakePair(17, 18));
        QCOMPARE(m_album->flipdoc()->GetContent(17), next);

        overviews.pages = 3; // puts it on the right page, and the next size back on the left one
        // Only the first width sees 3 pages, which moves the content from 17 to 12, a right page.
        // The later ones see 8 again, and the view must return to 17 and not drift to a neighbour.
        for (const int width : {510, 520, 530}) {
            m_window->resize(width, 400);
            QCoreApplication::processEvents();
            overviews.pages = 8;
        }
        QCOMPARE(spread(), qMakePair(17, 18));
        // The album refers to the local factory, which ends with this function, before the regular
        // cleanup would run.
        cleanup(); // before the page type goes
    }

    // The strip above the view, in which leaves rise, lies over menus and tool buttons.
    void buttonsWorkWhileALeafHangs()
    {
        open(12);
        QAction *const action = m_window->addToolBar("")->addAction("Tool");
        QSignalSpy triggered(action, &QAction::triggered);
        QCoreApplication::processEvents();
        m_view->ResetToPage(6);
        QVERIFY(m_view->FlipOnePage(SIDE_Right, true));
        QTRY_VERIFY(m_view->animator().GetNumberFlips() == 1);
        const QWidget *const button = m_window->findChild<QToolButton *>();
        const QPoint point = button->mapTo(m_window.get(), button->rect().center());
        // Makes sure that the strip really covers the button; otherwise the click would reach it
        // directly and prove nothing.
        QVERIFY(qobject_cast<CFlipForm *>(m_window->childAt(point)));
        // The click goes to the native window, so it takes the way of real input through the
        // widget on top. Sending it to the button would bypass the strip.
        QTest::mouseClick(m_window->windowHandle(), Qt::LeftButton, {}, point);
        QCOMPARE(triggered.size(), 1);
        QTRY_VERIFY(isAtRest()); // the leaf was let go
    }

    void heldKeyQueuesNoLeaves()
    {
        open(60);
        m_album->flipdoc()->flippingSpeed = 90;
        for (int i = 0; i < 20; ++i) {
            // The first press is a real one, the other 19 are marked as repeats. Twenty leaves
            // from the cover would lead to left page 39; a limit below 6 leaves room for three at
            // most.
            QKeyEvent key(QEvent::KeyPress, Qt::Key_Left, {}, {}, i > 0);
            QCoreApplication::sendEvent(m_view, &key);
        }
        QVERIFY(spread().first < 6);
    }

    void closeWithHeldLeaf()
    {
        open(12);
        m_view->ResetToPage(6);
        QVERIFY(m_view->FlipOnePage(SIDE_Right, true));
        QTRY_VERIFY(m_view->animator().GetNumberFlips() == 1);
        // Closing does not wait for the held leaf to be dropped: the state is checked at once,
        // with no events handled in between.
        m_view->CloseBook();
        QVERIFY(m_view->IsBookClosed());
        QCOMPARE(spread(), qMakePair(-1, 0));
    }

    void filesBehindSelectedPage()
    {
        open(10);
        IContent *const main = m_album->GetMainContent();
        CBatch::m_CurSelectedContent = main->getContent(4);
        CDragFiles::m_FileList = {"a.tst", "b.tst", "c.tst"};
        CMsgEvent event(AddFilesEvent);
        QCoreApplication::sendEvent(m_view, &event);
        QStringList urls;
        // Child 4 is "5.tst", the selected page. The range covers it, the three new files in the
        // order of the list, and "6.tst", which must follow them unchanged.
        for (int i = 4; i < 9; ++i)
            urls << contentUrl(main->getContent(i));
        QCOMPARE(urls, QStringList({"5.tst", "a.tst", "b.tst", "c.tst", "6.tst"}));
    }

    void deletedPageReturnsToItsNeighbour()
    {
        open(12);
        m_view->ResetToPage(5);
        IContent *const left = m_album->flipdoc()->GetContent(5);
        IContent *const right = m_album->flipdoc()->GetContent(6);
        CBatch::m_CurSelectedContent = left;
        CMsgEvent event(RemovePagesEvent);
        QCoreApplication::sendEvent(m_view, &event);
        int leftPage = 0;
        int rightPage = 0;
        IContent *leftContent = nullptr;
        IContent *rightContent = nullptr;
        m_view->GetFacePages(leftPage, rightPage, leftContent, rightContent);
        // With page 5 gone, the old page 6 moves up to number 5 and so to the left side. The view
        // stays at the place of the deletion.
        QCOMPARE(leftContent, right);
    }

    // Pages that are moved on the third page of an overview leave that page on the screen.
    void reorderedContentsKeepThePage()
    {
        class ManyPages final : public TestPageFactory
        {
            int GetNumPages(IContent *, int, int) override { return 6; }
        } overviews;
        open(4);
        m_album->Guard();
        m_album->rootContent()->InsertContent(1, new CMultiPageContent({}, &overviews), true);
        m_album->UnGuard();
        // The overview takes pages 1 to 6 behind the front cover, so its third page lies left in
        // the spread 3 and 4. Going by content alone, the view could fall back to page 1.
        m_view->ResetToPage(4);
        CMsgEvent event(ContentsReorderedEvent);
        QCoreApplication::sendEvent(m_view, &event);
        QCOMPARE(spread(), qMakePair(3, 4));
        cleanup(); // before the page type goes
    }

    // Random use of a slow album: nothing hangs, and cleanup finds everything given back.
    void soak()
    {
        open(40);
        TestPage::loadTime = 15;
        const int steps = std::max(qEnvironmentVariableIntValue("SOAK_STEPS"), 60);
        // The number of steps is also the seed, so running with the same SOAK_STEPS repeats the
        // same actions. An unset variable reads as 0 and gives 60, which is also the minimum.
        QRandomGenerator random(steps);
        for (int i = 0; i < steps; ++i) {
            const QPoint point(random.bounded(m_view->width()), random.bounded(m_view->height()));
            switch (random.bounded(10)) {
            case 0:
                m_view->FlipToPage(random.bounded(40));
                break;
            case 1:
                m_window->resize(500 + random.bounded(300), 400 + random.bounded(200));
                break;
            case 2:
                CBatch::m_CurSelectedContent = m_album->flipdoc()->GetContent(spread().first);
                // The left side may be empty, as at the front cover, and then there is no content
                // to delete. Deleting stops at 20 pages, so that a long run keeps a book to turn.
                if (CBatch::m_CurSelectedContent && m_view->pageCount() > 20)
                    QCoreApplication::postEvent(m_view, new CMsgEvent(RemovePagesEvent));
                break;
            case 3: {
                QImage paper(300, 400, QImage::Format_RGB32);
                QPainter painter(&paper);
                m_view->PrintPage(&painter, random.bounded(20), paper.rect());
                break;
            }
            case 4:
                // Pressed near the outer corner and not released, so that later steps also meet a
                // button that is still down.
                QTest::mousePress(m_view, Qt::LeftButton, {},
                                  m_view->bookGeometry().bothPages.bottomRight() - QPoint(9, 9));
                break;
            default:
                QTest::mouseMove(m_view, point);
                QTest::mousePress(m_view, Qt::LeftButton, {}, point);
                QTest::mouseRelease(m_view, Qt::LeftButton, {}, point);
            }
            // From 0 to 119 ms, so that the next action falls at different moments of a turn or of
            // loading.
            QTest::qWait(random.bounded(120));
        }
        m_view->CloseBook();
        QVERIFY(m_view->IsBookClosed());
        QCOMPARE(spread(), qMakePair(-1, 0));
    }
};

// A main of its own, as the view needs more than a plain QApplication. The application comes first
// because the menu and the scheduler need it, and the page factory is registered before loading
// starts. The menu is a local whose address is kept in a static pointer, so it has to live until
// the tests are over.
int main(int argc, char **argv)
{
    CApplication app(argc, argv);
    CRepMenu commands;
    CApplication::m_RepMenu = &commands;
    RegisterFactory(std::make_unique<TestPageFactory>());
    CApplication::m_app->StartLoadScheduler();
    BookViewTest test;
    const int result = QTest::qExec(&test, argc, argv);
    UnRegisterPageFactory();
    return result;
}
#include "bookviewtest.moc"
