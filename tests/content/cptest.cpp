/*
 * Checks how a page agent, CP, loads, draws, shares and gives up its widget and picture. A real
 * album and document are built for each test, with TestPage in place of a real page. A hold or a
 * listener makes the agent load: the load thread calls ThreadedLoad(), DrawOnTo() paints the
 * picture, and the listener is told. The global behaviour object steers the pages and counts what
 * they do, so a test sets it before it asks for a load. Loading runs beside the test, which
 * therefore waits with the QTRY macros.
 */
#include "content/cp.h"
#include "content/cbatch.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cfullscreen.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/crepmenu.h"
#include "content/ibookview.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/cloadscheduler.h"
#include "Kernel/iimagelistener.h"

#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QSemaphore>
#include <QTemporaryDir>
#include <QTest>

namespace
{

// Differs from the paper colours that the tests set, so one pixel tells page content from paper.
constexpr QRgb PageColour = 0xFF2040A0;

// What the pages of this test do when they load.
struct Behaviour {
    int passes = 1; // 0: cannot be loaded
    QSemaphore *gate = nullptr; // each pass waits for one
    // Atomic because the load thread counts up while the test polls the value.
    std::atomic<int> loads = 0;
    std::atomic<int> alive = 0;
    int drawings = 0;
} behaviour;

// A page without a file: it loads in as many passes as behaviour asks for and draws itself as one
// plain rectangle. The constructor and destructor keep the count of living pages, by which tests
// see when a widget is really gone.
class TestPage final : public CPageWidget
{
public:
    explicit TestPage(CP *agent)
        : CPageWidget(agent)
    {
        ++behaviour.alive;
    }
    ~TestPage() override { --behaviour.alive; }

    _ELoadStatus ThreadedLoad(ILoadThread *) override
    {
        // Counted before the wait, so a test that sees the count rise knows that the load thread
        // is inside this pass.
        ++behaviour.loads;
        if (behaviour.gate)
            behaviour.gate->acquire();
        if (behaviour.passes == 0)
            return LS_Unloaded;
        m_progress = m_read++;
        // With 3 passes, m_read becomes 1, 2 and 3, which gives partial, partial, loaded.
        return m_read < behaviour.passes ? LS_Partial : LS_Loaded;
    }

    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override
    {
        // The base class goes first and can refuse. A page that has not loaded is refused here
        // too, so it adds neither colour nor a count.
        if (!CPageWidget::DrawOnTo(target, origin, painter) || status() == LS_Unloaded)
            return false;
        // The target can be null, in which case there is nothing to fill and the drawing is not
        // counted.
        if (target) {
            ++behaviour.drawings;
            target->SetBrush(PageColour);
            target->FillRect(QRect(origin, QSize(width(), height())));
        }
        return true;
    }

private:
    // Belongs to the widget, so a page whose widget was given up and made again starts over with
    // the first pass.
    int m_read = 0;
};

// Hands over a new page that the test never deletes itself. The wait for zero living pages in
// cleanup() shows that the receiver does.
class TestFactory final : public CPluginPageFactory
{
public:
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new TestPage(agent); }
};

// Counts the changes it is told of. It is registered for its whole life, and each test that adds
// it to a page removes it again before it goes out of scope.
class Listener final : public IImageListener
{
public:
    Listener()
        : m_handle(CApplication::m_app->imageListeningMgr()->RegisterListener(this))
    {
    }
    ~Listener() override { CApplication::m_app->imageListeningMgr()->UnRegisterListener(m_handle); }

    void OnImageChange(ILoadAgent *) override { ++changes; }
    int ImageListenerHandle() const override { return m_handle; }
    bool DoHighPriorityIdleProcessing() override { return false; }

    int changes = 0;

private:
    int m_handle;
};

class Commands final : public CRepMenu
{
public:
    void fillPageMenu(QMenu *menu, const CP &page) override
    {
        menu->addAction("Exit");
        // Kept for comparison and not owned.
        filledFor = &page;
    }
    const CP *filledFor = nullptr;
};

// Gives the document its size.
class View final : public QWidget, public IBookView, public ICustomOpfListener
{
public:
    QWidget *viewWidget() override { return this; }
    CFlipdoc *GetFlipdoc() const override { return document; }
    // Sets just the left widget and leaves the caller's right pointer as it was.
    void GetFaceWidgets(CPageWidget *&left, CPageWidget *&) const override { left = leftPage; }

    void OL_ReleaseContents(CCustomOpf *) override { }
    void OL_NewContents(CCustomOpf *) override { }
    void OL_ResetContents(CCustomOpf *) override { }
    void OL_ViewdocChanged() override { }
    // Fixed, whatever the size of the widget, so page sizes do not depend on the window system.
    QRect GetClientRectangle() const override { return {0, 0, 800, 600}; }

    // Press and release are recorded apart, because the editor test expects one to arrive without
    // the other.
    void mousePressEvent(QMouseEvent *event) override { pressed = event->pos(); }
    void mouseReleaseEvent(QMouseEvent *) override { released = true; }

    CFlipdoc *document = nullptr;
    CPageWidget *leftPage = nullptr;
    QPoint pressed;
    bool released = false;
};

} // namespace

class PageAgentTest : public QObject
{
    Q_OBJECT

    TestFactory m_factory;
    std::unique_ptr<View> m_view;
    std::unique_ptr<CCustomOpf> m_album;
    // Owned by the album once added, so it dangles from cleanup() until the next init().
    CContentUrl *m_content = nullptr; // page 1

    // Looks the agent up anew each time. Tests that flush the pages keep a QPointer instead, since
    // the content lets go of its agent then.
    CP *page() { return m_album->flipdoc()->GetPage(m_content->getAuxData()); }
    static bool isLoading() { return CApplication::m_app->loadScheduler()->IsLoading(); }
    // The middle lies in the page content and the corner on the paper around it, so the two
    // helpers tell which of them was redrawn.
    static QRgb middle(const CPageImage &image)
    {
        return image.GetImage()->pixel(image.width() / 2, image.height() / 2);
    }
    static QRgb corner(const CPageImage &image) { return image.GetImage()->pixel(0, 0); }
    void loadPage(Listener &listener)
    {
        page()->AddImageListener(&listener);
        // Waits for the loader to come to rest as well, so that no late pass disturbs the counts
        // that follow.
        QTRY_VERIFY(page()->getImageLoaded() && !isLoading());
    }

private slots:
    void init()
    {
        // The count of living pages is not reset, as cleanup() has waited for it to reach zero.
        behaviour.passes = 1;
        behaviour.gate = nullptr;
        behaviour.loads = 0;
        behaviour.drawings = 0;
        m_view = std::make_unique<View>();
        m_album = std::make_unique<CCustomOpf>();
        m_content = new CContentUrl("/album/summer.at.sea.jpg", &m_factory);
        m_content->setPreferredSide("left");
        m_album->rootContent()->AddContent(m_content, false);
        m_album->flipdoc()->AddView(m_view.get());
        // page() finds its agent by this number, so the other tests rest on it.
        QCOMPARE(m_content->getAuxData(), 1);
    }
    void cleanup()
    {
        // The document was given a plain pointer to the view, so the album goes first.
        m_album.reset();
        m_view.reset();
        // A load that still runs may hold a page for a moment longer, hence the wait.
        QTRY_COMPARE(behaviour.alive, 0);
    }

    void holdsKeepWidgetAndAgent()
    {
        const QPointer<CP> agent = page();
        CWidgetHold first(agent);
        CWidgetHold second(agent);
        QCOMPARE(behaviour.alive, 1);
        // The hold that first had is released and the one from second moves over, so a single hold
        // is left on the same widget.
        first = std::move(second); // gives one back
        QCOMPARE(behaviour.alive, 1);
        QCOMPARE(agent->Peek(1), "Pg 1: 2, Wid=U,1, Img=nil,   summer.at.sea.jpg");

        m_content->FlushPages();
        // The remaining hold keeps the agent alive, but cut off from its content. When that hold
        // goes, agent and widget are both destroyed and the QPointer turns null.
        QVERIFY(agent);
        QVERIFY(!agent->content());
        first.reset();
        QVERIFY(!agent);
        QCOMPARE(behaviour.alive, 0);
    }

    void loadReachesPictureAndListener()
    {
        Listener listener;
        loadPage(listener);
        QCOMPARE(listener.changes, 1);
        QCOMPARE(middle(*page()->image()), PageColour);
        QVERIFY(corner(*page()->image()) != PageColour);
        QVERIFY(!page()->widget()); // nobody holds it any more

        // The picture is still current, so holding it again must cause neither a load nor a
        // drawing, even though the widget is gone.
        page()->HoldImage(UC_Flip);
        page()->ReleaseImage();
        QCOMPARE(behaviour.loads, 1);
        QCOMPARE(behaviour.drawings, 1); // nothing has changed
        page()->RemoveImageListener(&listener);
        // The listener was the last to need the picture, so it goes too.
        QVERIFY(!page()->image());
    }

    void loadInPasses()
    {
        behaviour.passes = 3;
        Listener listener;
        page()->AddImageListener(&listener);
        // Each pass, partial or final, brings the listener one change.
        QTRY_COMPARE(listener.changes, 3);
        QCOMPARE(page()->image()->state(), LS_Loaded);
        page()->RemoveImageListener(&listener);
    }

    void failedLoadIsNotRepeated()
    {
        behaviour.passes = 0;
        Listener listener;
        page()->AddImageListener(&listener);
        QTRY_VERIFY(page()->unloadable() && !isLoading());
        // Asks again after the failure. The agent has to remember that the page is unloadable and
        // start nothing.
        page()->HoldImage(UC_Normal);
        page()->ReleaseImage();
        // Time for an unwanted second load to show itself before the count is checked.
        QTest::qWait(250);
        QCOMPARE(behaviour.loads, 1);
        QCOMPARE(listener.changes, 0);
        page()->RemoveImageListener(&listener);
    }

    // The content goes while the load thread works on the page, and between two passes.
    void contentGoesUnderLoad_data()
    {
        QTest::addColumn<int>("passes");
        QTest::newRow("in its only pass") << 1;
        QTest::newRow("in the first of many") << 9;
    }
    void contentGoesUnderLoad()
    {
        QFETCH(int, passes);
        QSemaphore gate;
        behaviour.passes = passes;
        behaviour.gate = &gate;
        Listener listener;
        const QPointer<CP> agent = page();
        agent->AddImageListener(&listener);
        // From here the load thread is stuck at the gate, so the content goes in the middle of a
        // pass.
        QTRY_COMPARE(behaviour.loads, 1);
        m_content->FlushPages();
        QVERIFY(agent);
        QCOMPARE(behaviour.alive, 1); // the load holds it
        // More than the 9 passes of the longest case, so no pass can block again.
        gate.release(20);
        QTRY_COMPARE(behaviour.alive, 0);
        // The load has ended, but its result has no content to belong to and is not announced.
        QCOMPARE(listener.changes, 0);
        // The listener was the last thing that kept the agent.
        agent->RemoveImageListener(&listener);
        QVERIFY(!agent);
        // The gate is a local variable, so the loader must be at rest before this function
        // returns.
        QTRY_VERIFY(!isLoading());
    }

    void backgroundFollowsTheContent()
    {
        Listener listener;
        loadPage(listener);
        // Holding the picture makes the agent compare it with the current background. The widget
        // has gone, so a change needs another load, and the corner may show the old colour at
        // first. That is why the comparisons below call this again and again.
        const auto refreshed = [this] {
            page()->HoldImage(UC_Normal);
            page()->ReleaseImage();
            return corner(*page()->image());
        };
        const QRgb standard = refreshed();
        page()->SetBackground({}, false, int(0xFF00FF00));
        QTRY_COMPARE(refreshed(), 0xFF00FF00);
        m_content->setBackground({}, false, int(0xFF112233)); // as the page properties do
        QTRY_COMPARE(refreshed(), 0xFF112233);
        // Takes back the colour set on the content, so the page falls through to the document's
        // standard.
        m_content->setBackground({}, false, CContent::PictureBackground);
        QTRY_COMPARE(refreshed(), standard);
        // Page 1 is a left page without a colour of its own now, so the left default reaches it.
        m_album->flipdoc()->backgrounds().SetDefaultLeftBackground({}, false, int(0xFF445566));
        QTRY_COMPARE(refreshed(), 0xFF445566);
        QTRY_VERIFY(!isLoading());
        page()->RemoveImageListener(&listener);
    }

    // Two pages on one paper must not make each other redraw for ever.
    void sharedBackgroundComesToRest()
    {
        auto *const other = new CContentUrl("/album/b.jpg", &m_factory);
        m_album->rootContent()->AddContent(other, false);
        // Gives the added content its page number, without which page 2 could not be found.
        m_album->flipdoc()->ComputePageIndex();
        CP *const second = m_album->flipdoc()->GetPage(2);
        page()->SetBackground({}, false, int(0xFF00FF00));
        second->SetBackground({}, false, int(0xFF00FF00));
        Listener listener;
        loadPage(listener);
        second->AddImageListener(&listener);
        QTRY_VERIFY(second->getImageLoaded() && !isLoading());
        // Equal settings must lead to one shared background object, not to two alike.
        QCOMPARE(page()->GetBackground(), second->GetBackground());
        const int drawings = behaviour.drawings;
        // Turns between the two pages. If preparing the paper for one made the other look
        // outdated, the count of drawings would rise with each round.
        for (int i = 0; i < 3; ++i) {
            for (CP *agent : {page(), second}) {
                agent->HoldImage(UC_Normal);
                agent->ReleaseImage();
            }
        }
        QCOMPARE(behaviour.drawings, drawings);
        page()->RemoveImageListener(&listener);
        second->RemoveImageListener(&listener);
    }

    void resizeRebuildsThePicture()
    {
        Listener listener;
        loadPage(listener);
        // Another size than the 800 by 600 the view reports, so the old picture no longer fits.
        m_album->flipdoc()->OnViewResize(m_view.get(), 1000, 700);
        const QSize expected(m_album->flipdoc()->geometry().pageWidth,
                             m_album->flipdoc()->geometry().pageHeight);
        page()->HoldImage(UC_Normal); // its widget has gone, so it loads again
        page()->ReleaseImage();
        QTRY_COMPARE(page()->image()->GetImage()->size(), expected);
        // The size alone could come from fresh paper, so this checks that the content was drawn
        // again too.
        QCOMPARE(middle(*page()->image()), PageColour);
        page()->RemoveImageListener(&listener);
        QTRY_VERIFY(!isLoading());
    }

    void printingLeavesTheScreenAlone()
    {
        const CImageHold image(page());
        const CWidgetHold widget(page());
        QImage paper(300, 400, QImage::Format_RGB32);
        // Declared after the picture it paints on, so it is destroyed first, as Qt requires.
        QPainter painter(&paper);
        m_album->flipdoc()->printing = true;
        page()->PrintThisPage(&painter, paper.rect(), paper.rect());
        m_album->flipdoc()->printing = false;
        // Printing must not pass its own load off as that of the screen: the held widget stays
        // unloaded and the picture is not marked as loaded.
        QCOMPARE(page()->widget()->status(), LS_Unloaded);
        QVERIFY(!page()->getImageLoaded());
    }

    void labels()
    {
        CFlipdoc &document = *m_album->flipdoc();
        const CImageHold image(page());
        // Raises both change counters before it draws, as after a change of style, so that labels
        // from an earlier call do not count as current.
        const auto draw = [&] {
            ++document.pageNumberChanges;
            ++document.fileNameChanges;
            page()->DrawPageNumber();
            page()->DrawPageFileName();
        };
        document.pageNumberStamp.reset();
        document.fileNameStamp.reset();
        // Without stamps there is no style to draw with, and the labels must stay empty.
        draw();
        QVERIFY(page()->image()->pageNoLabel.isNull());
        QVERIFY(page()->image()->fileNameLabel.isNull());

        document.pageNumberStamp = std::make_unique<CTextType>(_EYesNo::Yes);
        document.pageNumberStamp->shown = true;
        document.pageNumberStamp->fontColour = 0xFFFFFFFF;
        // A reference to the pointer itself, so it also sees the object assigned on the next line.
        auto &style = document.fileNameStamp;
        style = std::make_unique<CTextType>(_EYesNo::Yes);
        style->shown = true;
        draw();
        const int shortName = page()->image()->fileNameLabel.width();
        const QImage white = page()->image()->pageNoLabel;
        QVERIFY(shortName > white.width());
        QVERIFY(page()->image()->pageNoLabel2.isNull());
        // A copy of the same size and format, filled with white. The label equals it if white text
        // was put on a white ground.
        QImage blank = white;
        blank.fill(Qt::white);
        QVERIFY(white != blank); // white text on a see-through ground can be seen

        // The file name gets wider by its extension, and a page folded in the middle gets a second
        // number.
        style->extension = true;
        m_content->setCenterfold(true);
        draw();
        QVERIFY(page()->image()->fileNameLabel.width() > shortName);
        QVERIFY(!page()->image()->pageNoLabel2.isNull());
    }

    void editorHandsPressesToTheView()
    {
        const CWidgetHold hold(page());
        auto *const editor = new CPgWidget(page()->widget());
        QVERIFY(editor->isHidden());
        // The view becomes the owner and deletes the editor in cleanup().
        editor->setParent(m_view.get());
        editor->setGeometry(100, 50, 200, 200);
        m_view->resize(800, 600);
        m_view->show();
        editor->show();
        // Sends a press and a release. The press reaches the view in the view's own coordinates:
        // (100, 50) + (10, 20) = (110, 70). The release stays with the editor.
        QTest::mouseClick(editor, Qt::LeftButton, {}, {10, 20});
        QCOMPARE(m_view->pressed, QPoint(110, 70));
        QVERIFY(!m_view->released);

        // Starts with a value other than the expected one, so isShown() has to write its answer.
        _ESide side = SIDE_Both;
        QVERIFY(!page()->widget()->isShown(side));
        m_view->leftPage = page()->widget();
        QVERIFY(page()->widget()->isShown(side));
        QCOMPARE(side, SIDE_Left);
    }

    void fullScreenShowsThePageOnItsPaper()
    {
        CRepMenu commands;
        commands.m_Flipview = m_view.get();
        // A static pointer to a local object, so it is cleared again at the end of the test.
        CApplication::m_RepMenu = &commands;
        m_view->document = m_album->flipdoc();
        page()->SetBackground({}, false, int(0xFF00FF00));
        const CImageHold image(page());
        // Remembered because full screen needs the same paper in another size. Afterwards the
        // page's own paper must still have this one.
        const QSize pageSize = page()->GetBackground()->PrepareImage()->GetImage()->size();

        const QTemporaryDir folder;
        QImage picture(40, 30, QImage::Format_RGB32);
        picture.fill(Qt::red);
        m_content->setUrl(folder.filePath("a.png"));
        QVERIFY(picture.save(m_content->getUrl()));
        CFullScreen::setContent(m_content);
        CFullScreen::LoadAll();
        const QImage screen = CFullScreen::m_FullScreen->grab().toImage();
        // Green in two opposite corners and red in the middle: the paper fills the whole screen
        // and the picture lies on it.
        QCOMPARE(screen.pixelColor(0, 0), QColor(Qt::green));
        QCOMPARE(screen.pixelColor(screen.rect().bottomRight()), QColor(Qt::green));
        QCOMPARE(screen.pixelColor(screen.rect().center()), QColor(Qt::red));
        QCOMPARE(page()->GetBackground()->PrepareImage()->GetImage()->size(), pageSize);
        CFullScreen::m_FullScreen.reset();
        CApplication::m_RepMenu = nullptr;
    }

    void menuPointsCommandsAtThePage()
    {
        Commands commands;
        CApplication::m_RepMenu = &commands;
        QMenu menu(m_view.get());
        page()->CreatePopupMenu(&menu);
        // Each call adds one entry through fillPageMenu(), so a count of 1 shows that the menu was
        // emptied in between.
        page()->CreatePopupMenu(&menu); // replaces the entries
        QCOMPARE(menu.actions().size(), 1);
        QCOMPARE(commands.filledFor, page());
        // The view has several base classes, so the cast picks the one whose address is compared.
        QCOMPARE(commands.m_Flipview, static_cast<IBookView *>(m_view.get()));
        QCOMPARE(CBatch::m_CurSelectedContent, static_cast<IContent *>(m_content));
        CApplication::m_RepMenu = nullptr;
    }
};

int main(int argc, char **argv)
{
    // Created by hand because the tests reach the loader and the listeners through
    // CApplication::m_app. It must exist before the first test and outlive the last.
    CApplication application(argc, argv);
    PageAgentTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "cptest.moc"
