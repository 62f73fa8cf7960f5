/*
 * Checks the generated pages, which are the overview, the table of contents and the index, from
 * their layout up to mouse, keyboard and dropped files. The layout tests work on lists of names
 * without files. The others build an album of small pictures in a temporary folder and show its
 * overview in a small view that takes the part of the book. Pictures load in the background, so
 * these tests wait for a state before they read pixels. The selection, cut and copy lists are
 * static and shared by all tests.
 */
#include "content/generatedpages.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cidxeditwidget.h"
#include "content/cimagecache.h"
#include "content/cp.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "content/cthumbnail.h"
#include "content/ibookview.h"
#include "content/idxcontents.h"
#include "fakealbum.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/cloadscheduler.h"
#include "Kernel/events.h"
#include "Kernel/iimagelistener.h"
#include "Kernel/pictures.h"

#include <QMessageBox>
#include <QMimeData>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

namespace
{

constexpr PageTexts Texts {14, 28};

// A content that lists pages with these names.
template<class Content> struct Listing {
    explicit Listing(const QStringList &names)
        : source({}, nullptr)
        , content(nullptr, Texts)
    {
        for (const QString &name : names)
            source.AddContent(new CContentUrl("/album/" + name, nullptr), false);
        // The list is complete before the content begins to listen. Layout needs just the names,
        // so no files exist at these addresses.
        source.AddListener(&content);
    }
    // Declared before the content that listens to it, so it is destroyed after it.
    CContent source;
    Content content;
};

QStringList numbered(int count)
{
    QStringList names;
    // Leading zeros make the order of the alphabet the same as the order of the numbers: 0000.jpg,
    // 0001.jpg and so on.
    for (int i = 0; i < count; ++i)
        names.append(QString("%1.jpg").arg(i, 4, 10, QChar('0')));
    return names;
}

// Shows one page and listens to its picture, as the book view does.
class View final : public QWidget, public IBookView, public IImageListener
{
public:
    explicit View(CFlipdoc *document)
        : m_document(document)
        , m_slot(CApplication::m_app->imageListeningMgr()->RegisterListener(this))
    {
        // The same size as the rectangle that FakeView gives.
        resize(800, 600);
        // A Tab out of the rename field needs a widget that can take the focus.
        setFocusPolicy(Qt::StrongFocus);
        show();
    }
    ~View() override
    {
        // The page is given back while the listener slot is still registered.
        hidePage();
        CApplication::m_app->imageListeningMgr()->UnRegisterListener(m_slot);
    }

    CIdxEditWidget *showPage(int number)
    {
        // Lets the page before go first, so one page at a time is held and listened to.
        hidePage();
        m_agent = m_document->GetPage(number);
        // Taken before the widget is used below, and kept until hidePage().
        m_hold = CWidgetHold(m_agent);
        m_agent->AddImageListener(this);
        if (!m_agent->widget()->host())
            m_agent->widget()->BeforeLoading(); // not while a load thread reads the page
        // The cast is right for generated pages that can be edited, such as the overview. Another
        // page number would need another type.
        auto *page = static_cast<CIdxEditWidget *>(m_agent->widget()->host());
        // A new parent hides a widget, so show() has to come after it.
        page->setParent(this);
        page->setGeometry(m_document->geometry().leftContent);
        page->show();
        return page;
    }
    void hidePage()
    {
        if (!m_agent)
            return;
        // The member is null before the call is made, so whatever comes back to this view
        // meanwhile finds no page.
        std::exchange(m_agent, nullptr)->RemoveImageListener(this);
        m_hold.reset();
    }
    CP *agent() const { return m_agent; }

    QWidget *viewWidget() override { return this; }
    CFlipdoc *GetFlipdoc() const override { return m_document; }
    void GetFaceWidgets(CPageWidget *&left, CPageWidget *&right) const override
    {
        left = m_agent ? m_agent->widget() : nullptr;
        right = nullptr;
    }
    void OnImageChange(ILoadAgent *) override { }
    int ImageListenerHandle() const override { return m_slot; }
    bool DoHighPriorityIdleProcessing() override { return false; }

    QStringList events;
    // Counts the presses that reach the view itself and not a widget on it.
    int presses = 0;

protected:
    void mousePressEvent(QMouseEvent *) override { ++presses; }
    void customEvent(QEvent *event) override
    {
        // The type goes in as a number, and a flip also has its target: "1105 4" is a flip to page
        // 4. The cast is made for that type alone, since other events need not be a CCustomEvent.
        events.append(QString::number(event->type()));
        if (int(event->type()) == FlipToPageEvent)
            events.last() += ' ' + static_cast<CCustomEvent *>(event)->text;
    }

private:
    CFlipdoc *m_document;
    int m_slot;
    CP *m_agent = nullptr;
    CWidgetHold m_hold;
};

QString names(const IContent *content)
{
    QString text;
    // Cuts each name at its first dot, so a.jpg, b.jpg gives "ab".
    for (int i = 0; i < content->getContentCount(); ++i)
        text += content->getContent(i)->Name().section('.', 0, 0);
    return text;
}

} // namespace

class GeneratedPagesTest : public QObject
{
    Q_OBJECT

    // An album of small pictures behind its overview, which is page 1.
    struct Album {
        explicit Album(const QStringList &names)
        {
            provider.basePath = folder.path();
            provider.add("cover.flp");
            provider.add("", "application/x-tmb");
            QImage picture(600, 400, QImage::Format_RGB32);
            picture.fill(Qt::red);
            // The pictures are written before the document gets the provider, as loading may begin
            // from then on.
            for (const QString &name : names) {
                picture.save(folder.filePath(name));
                provider.add(name);
            }
            provider.add("back.flp");
            document.flipdoc()->AddView(&listener);
            document.SetContentProvider(&provider);
        }
        // The selection is static and would point into an album that is gone.
        ~Album() { CBatch::m_CurSelectedContent = nullptr; }

        // The order counts. Members are destroyed from the last to the first: the view gives its
        // page back while the document exists, and the document goes before the listener, the
        // provider and the files.
        QTemporaryDir folder;
        FakeProvider provider;
        FakeView listener;
        CIndexOpf document {nullptr};
        View view {document.flipdoc()};
    };

    // True when no entry waits for a picture any more, and also for a page without entries. The
    // cast needs a page whose entries are thumbnails.
    static bool isFilled(const CIdxWidget *page)
    {
        return std::ranges::none_of(page->entries(), [](const auto &entry) {
            return static_cast<const CThumbnail *>(entry.get())->needsPicture();
        });
    }

private slots:
    void initTestCase()
    {
        registerPageTypes();
        OverviewInitialization();
        TocInitialization();
        IndexInitialization();
        CThumbnailCache::Init(200);
    }
    void cleanupTestCase()
    {
        CThumbnailCache::clear();
        UnRegisterPageFactory();
    }

    void countsOverviewPages_data()
    {
        QTest::addColumn<int>("listed");
        QTest::addColumn<int>("overview");
        QTest::addColumn<int>("contents");
        QTest::newRow("none") << 0 << 0 << 1;
        QTest::newRow("one page of contents") << 16 << 1 << 1;
        QTest::newRow("a full first page") << 19 << 2 << 1;
        // The contents take 19 names on the first page, so the twentieth opens a second one.
        QTest::newRow("one more") << 20 << 2 << 2;
        // The overview shows 16 to a page, and 2000 / 16 = 125. The contents take 19 on the first
        // page and 21 on each later one: 1981 / 21 rounds up to 95, and the first page makes 96.
        QTest::newRow("many") << 2000 << 125 << 96;
    }
    void countsOverviewPages()
    {
        QFETCH(int, listed);
        Listing<COvContent> overview(numbered(listed));
        QTEST(overview.content.GetNumPages(353, 482), "overview");
        Listing<CTocContent> contents(numbered(listed));
        // This call lays the list out for the given size. entries() reads that layout, so it must
        // come later.
        const int pages = contents.content.GetNumPages(353, 482);
        QTEST(pages, "contents");

        // Added up over all pages, to notice names that get lost or come twice where a page ends.
        qsizetype shown = 0;
        for (int page = 0; page < pages; ++page)
            shown += contents.content.entries(page).size();
        QCOMPARE(shown, listed);
    }

    void laysOutTheOverview()
    {
        Listing<COvContent> overview(numbered(20));
        overview.content.GetNumPages(353, 482);
        // Sixteen entries form four rows of four, so entry 5 is the second in the second row.
        QCOMPARE(overview.content.entries(0).at(5).place.topLeft(), QPoint(78, 99));
        // Twenty less the sixteen of the first page.
        QCOMPARE(overview.content.entries(1).size(), 4);
        // A page takes at least one entry, however small it is, so twenty entries need twenty
        // pages.
        QCOMPARE(overview.content.GetNumPages(75, 74), 20); // not one cell fits
    }

    void laysOutTheIndex()
    {
        Listing<CIndexContent> index(
            {"pear.jpg", "ant.jpg", "Fig.jpg", "apple.jpg", "2004.jpg", "fox.jpg"});
        // Writes the headings as "letter y" and then the entries as "name x y". It reads the
        // layout anew at each call, since the test changes it half-way.
        const auto rows = [&] {
            QStringList rows;
            for (const auto &heading : index.content.headings(0))
                rows.append(QString("%1 %2").arg(heading.letter).arg(heading.place.y()));
            for (const auto &entry : index.content.entries(0))
                rows.append(QString("%1 %2 %3")
                                .arg(entry.content->Name().section('.', 0, 0))
                                .arg(entry.place.x())
                                .arg(entry.place.y()));
            return rows;
        };
        QCOMPARE(index.content.GetNumPages(200, 200), 1);
        // The first entry stands 28 below its heading and the next row 26 further down: 2 at 40,
        // 2004 at 68, A at 94, ant at 122, apple at 148. Then the second column begins at x = 100,
        // again at 40. Case does not count, so Fig comes before fox.
        QCOMPARE(rows(),
                 (QStringList {"2 40", "A 94", "F 40", "P 120", "2004 0 68", "ant 0 122",
                               "apple 0 148", "Fig 100 68", "fox 100 94", "pear 100 148"}));

        // Content 5 is fox.jpg. Without it the group F is one row shorter, and P moves up from 120
        // to 94.
        index.source.getContent(5)->AsObject()->setIndex(false);
        QCOMPARE(index.content.GetNumPages(200, 200), 1);
        QVERIFY(rows().contains("P 94"));
        QVERIFY(!rows().contains("fox 100 94"));
    }

    void fitsThumbnails_data()
    {
        QTest::addColumn<QSize>("picture");
        QTest::addColumn<QRect>("expected"); // in an area of 71 by 73
        QTest::newRow("wide") << QSize(6000, 4000) << QRect(0, 13, 70, 47);
        // The height fills the area, the width follows as 73 * 2 / 3 = 48, and the rest is shared
        // out: (71 - 48) / 2 = 11.
        QTest::newRow("high") << QSize(4000, 6000) << QRect(11, 0, 48, 73);
        // A small picture is centred but not enlarged: (71 - 40) / 2 = 15 and (73 - 30) / 2 = 21.
        QTest::newRow("small") << QSize(40, 30) << QRect(15, 21, 40, 30);
    }
    void fitsThumbnails()
    {
        QFETCH(QSize, picture);
        QTemporaryDir folder;
        const QString path = folder.filePath("p.jpg");
        QImage red(picture, QImage::Format_RGB32);
        red.fill(Qt::red);
        QVERIFY(red.save(path));
        // The paper is blue, so whatever is red in the thumbnail comes from the picture.
        QImage paper(10, 10, QImage::Format_RGB32);
        paper.fill(Qt::blue);

        const QImage thumbnail = ThumbnailSource {path, paper, {71, 73}, {}, {}}.thumbnail();
        QRegion drawn;
        for (int y = 0; y < thumbnail.height(); ++y) {
            for (int x = 0; x < thumbnail.width(); ++x) {
                // Scaling and JPEG blur the edge, so a pixel counts as picture when it is more
                // than half red.
                if (qRed(thumbnail.pixel(x, y)) > 128)
                    drawn += QRect(x, y, 1, 1);
            }
        }
        QTEST(drawn.boundingRect(), "expected");
    }

    void missingPictureShowsASign_data()
    {
        QTest::addColumn<QString>("file");
        QTest::newRow("picture") << "gone.jpg";
        QTest::newRow("page") << "gone.flp";
    }
    void missingPictureShowsASign()
    {
        QFETCH(QString, file);
        QImage paper(10, 10, QImage::Format_RGB32);
        paper.fill(Qt::white);
        const QImage thumbnail = ThumbnailSource {file, paper, {75, 75}, {}, {}}.thumbnail();
        // The left edge, half-way down, must stay plain paper: the sign does not fill the whole
        // area.
        QCOMPARE(thumbnail.pixelColor(2, 37), QColor(Qt::white));
        int inked = 0;
        // Counts what is darker than the paper in one row, including the soft edges of the
        // drawing. More than 20 of the 75 pixels must be.
        for (int x = 0; x < thumbnail.width(); ++x)
            inked += thumbnail.pixelColor(x, 50).lightness() < 250;
        QVERIFY(inked > 20);
    }

    void paperShowsThroughPrebuiltThumbnails()
    {
        QTemporaryDir folder;
        QImage ready(72, 70, QImage::Format_RGB32);
        // This colour marks what does not belong to the picture. It is replaced by the paper, so
        // (5, 5) turns blue, while (30, 30) lies in the red square and stays.
        ready.fill(OutsidePicture);
        QPainter(&ready).fillRect(10, 10, 40, 40, Qt::red);
        // A bitmap keeps colours exactly. A lossy format would blur the marking colour, and it
        // would no longer match.
        const QString path = folder.filePath("ready.bmp");
        QVERIFY(ready.save(path));
        QImage paper(10, 10, QImage::Format_RGB32);
        paper.fill(Qt::blue);
        // The picture itself does not exist, so the red can come from the prepared file alone.
        // Both have 72 by 70 pixels, so nothing is scaled.
        const QImage thumbnail =
            ThumbnailSource {"gone.jpg", paper, {72, 70}, {}, path}.thumbnail();
        QCOMPARE(thumbnail.pixelColor(5, 5), QColor(Qt::blue));
        QCOMPARE(thumbnail.pixelColor(30, 30), QColor(Qt::red));
    }

    void fillsTheOverview()
    {
        // Sixteen pictures fill one overview page, and entry 15 is the last of them.
        Album album(numbered(16));
        CIdxEditWidget *page = album.view.showPage(1);
        QCOMPARE(page->entries().size(), size_t(16));
        QTRY_VERIFY(isFilled(page));
        // The entries can have their pictures before the page has finished, so the page image is
        // read after both.
        QTRY_COMPARE(album.view.agent()->widget()->status(), LS_Loaded);
        // Places of entries count from the corner of the content, but the image holds the whole
        // page. The origin makes up the difference.
        const QPoint middle = album.document.flipdoc()->geometry().leftContentOrigin
            + page->entries()[15]->place().center();
        const QColor shown(album.view.agent()->image()->GetImage()->pixel(middle));
        // JPEG does not give back pure red, hence the limits.
        QVERIFY(shown.red() > 200 && shown.green() < 50);
    }

    void showsPagesOnTheirOwnPaper()
    {
        Album album(numbered(1));
        CContent *const content = album.document.GetMainContent()->getContent(0)->AsObject();
        content->setBackground({}, false, int(0xFF0000FF)); // no other page has it
        CIdxEditWidget *page = album.view.showPage(1);
        QTRY_VERIFY(isFilled(page));
        QTRY_COMPARE(album.view.agent()->widget()->status(), LS_Loaded);
        // A picture of 600 by 400 leaves a strip of paper above and below it. Four pixels in from
        // the lower left corner lies in that strip.
        const QPoint corner = album.document.flipdoc()->geometry().leftContentOrigin
            + page->entries()[0]->place().bottomLeft() + QPoint(4, -4);
        QCOMPARE(album.view.agent()->image()->GetImage()->pixelColor(corner), QColor(Qt::blue));
    }

    // The leaf that brings the page shows all but the pictures.
    void drawsEntriesBeforeTheLoad()
    {
        Album album(numbered(1));
        const CImageHold hold(album.document.flipdoc()->GetPage(1));
        const QPoint corner = album.document.flipdoc()->geometry().leftContentOrigin;
        // Nothing waits for a load here, so this corner of the first entry must have been drawn
        // along with the page image.
        QCOMPARE(hold.agent()->image()->GetImage()->pixelColor(corner), QColor(Qt::black));
    }

    // A load that has been left half-way keeps its page, but not an old list.
    void showsPagesAddedWhileLoading()
    {
        Album album(numbered(16));
        CIdxEditWidget *page = album.view.showPage(1);
        // One picture is there, so the load is under way when the page is left.
        QTRY_VERIFY(!static_cast<CThumbnail *>(page->entries()[0].get())->needsPicture());
        album.view.hidePage();
        const QString added = album.folder.filePath("0000.jpg");
        // One page comes in and one goes out, so the count stays at 16 and cannot give an old list
        // away. The names can: 0000 twice, then 0002, because 0001 had moved to place 2 and was
        // removed.
        album.document.Guarded_AddContent(album.document.GetMainContent(), 0, added);
        album.document.Guarded_RemoveContent(album.document.GetMainContent(),
                                             album.document.GetMainContent()->getContent(2));
        page = album.view.showPage(1);
        QCOMPARE(page->entries()[1]->getUrl(), added);
        QCOMPARE(page->entries()[2]->getName(), "0002");
    }

    // One missing file must not keep the load going for ever.
    void givesUpOnMissingPictures()
    {
        Album album(numbered(4));
        // Removed after the album was built, so the document still lists the page.
        QFile::remove(album.folder.filePath("0001.jpg"));
        for (int i = 0; i < 4; ++i)
            album.document.GetMainContent()->getContent(i)->SetContentChange(true);
        album.view.showPage(1);
        QTRY_COMPARE(album.view.agent()->widget()->status(), LS_Loaded);
        // Loaded is not enough: the page must also refuse another round, and the queue must run
        // empty.
        QVERIFY(!album.view.agent()->widget()->QueueItAgain());
        QTRY_COMPARE(CApplication::m_app->loadScheduler()->queuedCount(), 0);
    }

    // An edited picture becomes a page file; the overview that knew it lives on.
    void readsPagesThatGotAnotherFile()
    {
        Album album(numbered(4));
        album.view.showPage(1);
        // The overview has to know the old file before it is exchanged.
        QTRY_COMPARE(album.view.agent()->widget()->status(), LS_Loaded);
        IContent *const edited = album.document.GetMainContent()->getContent(1);
        // The address belongs to another interface than IContent, so the cast must be dynamic. Any
        // second picture that exists will do.
        dynamic_cast<IContentUrl *>(edited)->setUrl(album.folder.filePath("0003.jpg"));
        edited->SetContentChange(true);
        // Asks for the page image again. The mark disappears once the new file has been read.
        const CImageHold hold(album.view.agent());
        QTRY_VERIFY(!edited->GetContentChange());
    }

    void survivesRemovalWhileLoading()
    {
        Album album(numbered(200));
        CIdxEditWidget *page = album.view.showPage(1);
        // From here on the load is running, and the removal below falls into it.
        QTRY_VERIFY(!static_cast<CThumbnail *>(page->entries()[0].get())->needsPicture());

        IContent *main = album.document.GetMainContent();
        // Picks every third page: 0, 3, 6 and so on up to 147.
        for (int i = 0; i < 50; ++i)
            CBatch::m_BatchSelected.append(main->getContent(3 * i));
        album.document.Guard();
        // Works on a copy, because each removal also takes the page out of the static list.
        for (IContent *content : QList(CBatch::m_BatchSelected))
            album.document.Guarded_RemoveContent(main, content);
        main->ContentChange();
        album.document.UnGuard();
        QVERIFY(CBatch::m_BatchSelected.isEmpty());
        // 200 less 50. The first page was among the removed ones, so 0001.jpg leads now, and
        // 0199.jpg is still the last.
        QCOMPARE(main->getContentCount(), 150);
        QCOMPARE(main->getContent(0)->Name(), "0001.jpg");
        QCOMPARE(main->getContent(149)->Name(), "0199.jpg");

        page->repaint(); // the old page is still on the screen
        QTest::qWait(20);
        page = album.view.showPage(1);
        QImage paper(700, 900, QImage::Format_RGB32);
        QPainter painter(&paper);
        // Set just around the call, since the document gives no blank pages while it is on.
        album.document.flipdoc()->printing = true;
        album.view.agent()->PrintThisPage(&painter, paper.rect(), paper.rect());
        album.document.flipdoc()->printing = false;
        painter.end();
        QTRY_VERIFY(isFilled(page));
    }

    void answersTheMouse()
    {
        Album album({"a.jpg", "b.jpg", "c.jpg", "d.jpg"});
        CIdxEditWidget *page = album.view.showPage(1);
        IContent *main = album.document.GetMainContent();
        // A point near the upper left corner of an entry. It is worked out at each call, because a
        // move changes the entries.
        const auto nameOf = [page](int entry) {
            return page->entries()[entry]->place().topLeft() + QPoint(20, 8);
        };

        QTest::mouseClick(page, Qt::LeftButton, {}, nameOf(2));
        // The page posts its events, so they arrive when the event loop runs.
        QCoreApplication::processEvents();
        // The cover is 0, the overview 1 and a.jpg 2, so the third picture is page 4.
        QCOMPARE(album.view.events, QStringList {"1105 4"});
        album.view.events.clear();

        // Two selected pages go behind the last one, in their order in the book.
        QTest::mouseClick(page, Qt::LeftButton, Qt::ShiftModifier, nameOf(1));
        // b.jpg was picked before a.jpg, yet they must arrive as a, b.
        QTest::mouseClick(page, Qt::LeftButton, Qt::ShiftModifier, nameOf(0));
        QCOMPARE(CBatch::m_BatchSelected.size(), 2);
        // QTest::mouseMove() cannot hold a button down, so the event is made by hand.
        const auto moveTo = [page](QPoint position) {
            QMouseEvent move(QEvent::MouseMove, position, page->mapToGlobal(position), Qt::NoButton,
                             Qt::LeftButton, Qt::NoModifier);
            QCoreApplication::sendEvent(page, &move);
        };
        // Filled beforehand to show that a press with a small movement leaves both lists alone.
        CBatch::m_CutList = {main->getContent(2)};
        CBatch::m_CopyList = {main->getContent(3)};
        QTest::mousePress(page, Qt::LeftButton, {}, nameOf(0));
        moveTo(nameOf(0) + QPoint(3, 0)); // with a shaky hand
        QTest::mouseRelease(page, Qt::LeftButton, {}, nameOf(0) + QPoint(3, 0));
        QCoreApplication::processEvents();
        QVERIFY(album.view.events.isEmpty());
        QCOMPARE(CBatch::m_BatchSelected.size(), 2);
        // Checks the list and empties it in one step, so the two entries found after the drag
        // begins come from the drag.
        QCOMPARE(std::exchange(CBatch::m_CutList, {}), {main->getContent(2)}); // can be pasted
        QCOMPARE(CBatch::m_CopyList, {main->getContent(3)});

        QTest::mousePress(page, Qt::LeftButton, {}, nameOf(0));
        moveTo(nameOf(3)); // the drag begins
        // A real drag puts the selected pages on the cut list, and the drop takes them off again.
        QCOMPARE(CBatch::m_CutList.size(), 2);
        moveTo(nameOf(3));
        QVERIFY(page->findChild<CIdxDragEnterWidget *>());
        QTest::mouseRelease(page, Qt::LeftButton, {}, nameOf(3));
        QCoreApplication::processEvents();
        QCOMPARE(names(main), "cdab");
        QVERIFY(!page->findChild<CIdxDragEnterWidget *>());
        QVERIFY(CBatch::m_CutList.isEmpty() && CBatch::m_BatchSelected.isEmpty());
        QCOMPARE(album.view.events, QStringList {"1106"});
    }

    void renamesInPlace()
    {
        Album album({"a.jpg", "b.jpg"});
        CIdxEditWidget *page = album.view.showPage(1);
        // The same entry is used to the end, so a rename has to change it and not build a new one.
        const CIdxObject *entry = page->entries()[1].get();
        auto *field = page->findChild<CLineEdit *>();
        const auto open = [&](const QString &name) {
            // EditRename() is not told which entry is meant. The menu event at this place chooses
            // it.
            const QPoint place = entry->place().topLeft() + QPoint(20, 8);
            QContextMenuEvent menu(QContextMenuEvent::Mouse, place, page->mapToGlobal(place));
            QCoreApplication::sendEvent(page, &menu);
            page->EditRename();
            QVERIFY(field->isVisible());
            field->setText(name);
        };
        open("z");
        // A click away from the field finishes the rename and does nothing else.
        QTest::mouseClick(page, Qt::LeftButton, {}, page->rect().bottomRight());
        QVERIFY(!field->isVisible());
        QCOMPARE(entry->getUrl(), album.folder.filePath("z.jpg"));
        QVERIFY(QFile::exists(album.folder.filePath("z.jpg")));
        QCoreApplication::processEvents();
        QCOMPARE(album.view.events, QStringList {"1106"}); // the click did not turn the page

        open("y");
        // Escape drops the text, so the name is still z.
        QTest::keyClick(field, Qt::Key_Escape);
        QVERIFY(!field->isVisible());
        QCOMPARE(entry->getName(), "z");
        open("x");
        QTest::keyClick(field, Qt::Key_Return);
        QVERIFY(!field->isVisible());
        QCOMPARE(entry->getName(), "x");

        album.view.activateWindow();
        // The focus moves as it should just in an active window, and the next steps depend on
        // that.
        QVERIFY(QTest::qWaitForWindowActive(&album.view));
        open("w");
        QTest::keyClick(field, Qt::Key_Tab);
        QCOMPARE(entry->getName(), "w");
        open("v");
        QTest::mouseClick(&album.view, Qt::LeftButton, {}, {5, 5}); // anywhere in the book
        QCOMPARE(entry->getName(), "v");
        // The view did not get the press: it was used up by ending the rename.
        QCOMPARE(album.view.presses, 0);
        open("u");
        page->Save(); // by a save of the album
        QCOMPARE(entry->getName(), "u");
        open("x");
        page->hide(); // by a turning leaf
        QCOMPARE(entry->getName(), "x");
        page->show();

        open("a"); // the other page
        QTest::keyClick(field, Qt::Key_Return);
        // a.jpg exists, so the name stays. The box does not block, as the test goes on while it is
        // open.
        QCOMPARE(entry->getName(), "x");
        QVERIFY(album.view.findChild<QMessageBox *>());
    }

    // Also the page that is on screen meanwhile keeps the pictures apart.
    void picturesFollowFilesThatSwapNames()
    {
        Album album({"a.jpg", "b.jpg"});
        QImage green(600, 400, QImage::Format_RGB32);
        green.fill(Qt::green);
        QVERIFY(green.save(album.folder.filePath("b.jpg")));
        // Both pictures are shown under their first names before the swap, so a thumbnail kept by
        // name alone would now be wrong.
        QTRY_VERIFY(isFilled(album.view.showPage(1)));
        CFlipdoc *document = album.document.flipdoc();
        const auto rename = [&](const char *from, const char *to) {
            QVERIFY(document->RenameFile(album.folder.filePath(from), to));
        };
        // Two names cannot change places directly, so c serves in between: a to c, b to a, c to b.
        // The red picture is now called b.jpg.
        rename("a.jpg", "c");
        rename("b.jpg", "a");
        rename("c.jpg", "b");
        const CIdxEditWidget *page = album.view.showPage(1);
        QTRY_VERIFY(isFilled(page));
        QTRY_COMPARE(album.view.agent()->widget()->status(), LS_Loaded);
        const QPoint middle =
            document->geometry().leftContentOrigin + page->entries()[0]->place().center();
        // The place in the book has not changed, just the name, and the picture must still be the
        // red one.
        QCOMPARE(page->entries()[0]->getName(), "b");
        const QColor shown(album.view.agent()->image()->GetImage()->pixel(middle));
        QVERIFY(shown.red() > 200 && shown.green() < 50);
    }

    void takesDroppedPictures()
    {
        Album album({"a.jpg"});
        CIdxEditWidget *page = album.view.showPage(1);
        QTemporaryDir folder;
        // The files are empty, so they can be chosen by their extension alone.
        for (const char *name :
             {"B.bmp", "a.jpg", "c.JPG", "2024.08.11 Trip.jpeg", "e.Png", "f.txt"}) {
            QFile file(folder.filePath(name));
            QVERIFY(file.open(QFile::WriteOnly));
        }
        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(folder.path())});
        // The drop is given in the coordinates of the view, not of the page.
        const QPoint position = page->mapToParent(page->entries()[0]->place().center());
        QDropEvent drop(position, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        page->DragDropEvent(&drop);
        QStringList names;
        for (const QString &file : CDragFiles::m_FileList)
            names += QFileInfo(file).fileName();
        // A dropped folder stands for the pictures in it. They are sorted without regard to case,
        // extensions match in any case, more dots in a name do no harm, and the text file is left
        // out.
        QCOMPARE(names, QStringList({"2024.08.11 Trip.jpeg", "a.jpg", "B.bmp", "c.JPG", "e.Png"}));
        QVERIFY(drop.isAccepted());
        // The page under the pointer becomes the selected one.
        QCOMPARE(CBatch::m_CurSelectedContent, album.document.GetMainContent()->getContent(0));
        QCoreApplication::processEvents();
        QCOMPARE(album.view.events, QStringList {"1107"});

        data.setUrls({QUrl::fromLocalFile(folder.filePath("f.txt"))});
        QDropEvent text(position, Qt::CopyAction, &data, Qt::LeftButton, {});
        page->DragDropEvent(&text);
        QVERIFY(!text.isAccepted()); // the other program must not say "copied"
    }
};

// Written out because the view and the loads need a CApplication, which must exist before the
// first test and outlive the last.
int main(int argc, char **argv)
{
    CApplication application(argc, argv);
    GeneratedPagesTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "generatedpagestest.moc"
