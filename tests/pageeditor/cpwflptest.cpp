/*
 * Exercises CpwFlp pages without a real main window: the tests write page files and pictures into
 * a temporary folder, show them through contents of an album, edit them and compare item bounds
 * and the text on disk. A page is changed between BeginEdit() and EndEdit() and written by
 * SaveFlpFile(), by SaveAllPages() or by letting go of its CWidgetHold. Bounds are in window
 * pixels, so a page saved from a larger window holds larger numbers. The album path in MainFrame
 * decides where a page goes that has no usable place of its own.
 */
#include "pageeditor/cpwflp.h"
#include "album/keptpages.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cflipimage.h"
#include "content/cp.h"
#include "content/imainframe.h"
#include "flp/cannoitem.h"
#include "flp/cimageitem.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "pageeditor/pagetypes.h"
#include "tests/content/fakealbum.h"

#include <QDir>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

namespace
{

// Answers the page's questions with fixed values and without dialogs. Tests change the album path
// to play an album that was saved under another name.
class MainFrame final : public IMainFrame
{
public:
    QWidget *window() override { return nullptr; }
    QString albumPath() const override { return album; }
    void setMenuToolBarState() override { }
    bool selectObjects() const override { return true; }
    bool keepAspectRatio() const override { return true; }
    void EditAnnotation(CPgWidget *, const QString &, const QRect &, const QString &) override { }
    bool isAnnoEditable() const override { return false; }
    void HideAnnotation() override { }
    void HideAnnotationByEvent() override { }
    void InsertAnnotationInPage(CPgWidget *) override { }
    void InsertMultiMediaObject(CPgWidget *) override { }
    void SelectedFilePreview(const QString &) override { }
    void SelectedFileInformation(const QString &) override { }
    QString SelectedFileMoveTo(const QString &) override { return {}; }
    QString SelectedFileRename(const QString &) override { return {}; }
    std::optional<PictureTurn> askPictureTurn(const QString &) override { return {}; }
    std::optional<PictureSizeChange> askPictureSize(QSize) override { return {}; }
    void SelectedFileSaveAs(const QString &) override { }
    void SelectedImageFilePrint(const QString &) override { }

    QString album;
};

} // namespace

// Pages in the book: edited, saved and printed at any size of the window.
class PageWidgetTest : public QObject
{
    Q_OBJECT

    CpfFlp m_pages;
    std::unique_ptr<QTemporaryDir> m_folder;
    FakeProvider m_provider;
    std::unique_ptr<CCustomOpf> m_album;
    MainFrame m_window;

    QString path(const QString &name) const { return m_folder->filePath(name); }
    QString text(const QString &name) const
    {
        // An unreadable file gives a text that no check looks for, so the check fails and its
        // message can say why.
        return ReadLocalText(path(name)).value_or("(missing)");
    }
    QString makePicture(const QString &name, QSize size, QColor colour = Qt::blue) const
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(colour);
        return image.save(path(name)) ? path(name) : QString();
    }
    CContentUrl *addPage(const QString &url)
    {
        auto *const content = new CContentUrl(url, &m_pages);
        m_album->rootContent()->AddContent(content, false);
        return content;
    }
    // FastLoad() reads the page here and not in the background, so its items are there when it is
    // sized and drawn. Letting go of the returned hold writes an edited page, so a test keeps it
    // as long as it needs the widget.
    CWidgetHold show(CContentUrl *content, QSize size)
    {
        CWidgetHold hold(content->GetPage(m_album->flipdoc(), 1, 0));
        widget(hold)->FastLoad();
        resize(hold, size);
        return hold;
    }
    static CpwFlp *widget(const CWidgetHold &hold)
    {
        return static_cast<CpwFlp *>(hold.agent()->widget());
    }
    static void resize(const CWidgetHold &hold, QSize size)
    {
        widget(hold)->setGeometry(0, 0, size.width(), size.height());
        widget(hold)->DrawPage();
    }
    // A page of 400 by 560 with a picture and an annotation.
    CWidgetHold showSample(QSize size)
    {
        makePicture("a.png", {400, 300});
        // Item 0 is the picture, item 1 the annotation. \fs24 counts half points, so the text has
        // 12 points.
        WriteLocalText(
            path("p.flp"),
            "<HEAD>\n{width:400;height:560}\n</HEAD>\n"
            "<IMG STYLE=\"top:30;left:20;width:200;height:150\" SRC=\"a.png\">\n"
            "<DIV STYLE=\"top:220;left:40;width:300;height:80;background-color:#80ff\">\n"
            "<RTF>{\\rtf1\\ansi\\fs24 Sun}</RTF>\n</DIV>\n");
        return show(addPage(path("P.flp")), size); // as a disk that ignores case has it
    }

private slots:
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_album = std::make_unique<CCustomOpf>();
        m_window.album = path("My.Book.opf");
        // An empty file will do, but the album has to exist: makesNoSecondAlbum() shows that
        // nothing is stored for one that is gone.
        WriteLocalText(m_window.album, {});
        m_album->SetContentProvider(&m_provider);
        // The provider is shared by the tests, and a mark left by the one before would pass for a
        // new one.
        m_provider.getOpfFile()->SetModified(false);
        IMainFrame::mainFrame = &m_window;
    }
    void cleanup()
    {
        // The album goes first, while code run by its end can still reach the main frame.
        m_album.reset();
        IMainFrame::mainFrame = nullptr;
    }

    // The window is twice the page, so everything is written doubled: the picture's left edge is
    // 20 * 2 plus the move of 10, which is 50, and \fs24 becomes \fs48.
    void savesWhatIsShown()
    {
        const CWidgetHold hold = showSample({800, 1120});
        CpwFlp *const page = widget(hold);
        page->BeginEdit();
        page->item(0)->setDisplayBounds(page->item(0)->displayBounds().translated(10, 0));
        page->EndEdit();
        QVERIFY(page->SaveFlpFile());
        const QString saved = text("p.flp");
        for (const char *part : {"{width:800;height:1120}", "top:60;left:50;width:400;height:300",
                                 "top:440;left:80;width:600;height:160", "\\fs48 Sun"})
            QVERIFY2(saved.contains(part), part);
    }

    // The dropped item follows the window: at half the size 500 becomes 250, and at four times
    // that 1000. The pointer from AddItem() is used throughout, so resizing must not create the
    // items anew.
    void editsSurviveResizing()
    {
        const CWidgetHold hold = showSample({800, 1120});
        CpwFlp *const page = widget(hold);
        page->BeginEdit();
        const CItem *const dropped = page->AddItem(std::make_unique<CImageItem>(
            makePicture("b.png", {300, 200}), QRect(500, 500, 300, 200)));
        page->EndEdit();
        resize(hold, {400, 560});
        QCOMPARE(dropped->displayBounds(), QRect(250, 250, 150, 100));
        resize(hold, {1600, 2240});
        QCOMPARE(dropped->displayBounds(), QRect(1000, 1000, 600, 400));
    }

    // The free margin beside a page must not become a part of it.
    void keepsItsSizeInWindowsOfEveryShape()
    {
        CWidgetHold hold = showSample({400, 560});
        auto *const content = static_cast<CContentUrl *>(widget(hold)->Content()->AsObject());
        // Each of these windows shows the page at 400 by 560, with margins at its sides or above
        // and below. Had the margins of the first been saved, the page would be 900 wide, and the
        // next window would show it at 400 / 900, with the picture 89 wide instead of 200.
        for (const QSize window : {QSize(900, 560), QSize(400, 900), QSize(900, 560),
                                   QSize(400, 900), QSize(900, 560), QSize(400, 560)}) {
            resize(hold, window);
            // An edit without a change is enough to have the page written.
            widget(hold)->BeginEdit();
            widget(hold)->EndEdit();
            const QRect seen = widget(hold)->item(1)->displayBounds();
            hold.reset(); // saves
            hold = show(content, window);
            QCOMPARE(widget(hold)->item(1)->displayBounds(), seen);
        }
        const QRect picture = widget(hold)->item(0)->displayBounds();
        QVERIFY2(std::abs(picture.width() - 200) <= 3 && std::abs(picture.left() - 20) <= 3,
                 qPrintable(text("p.flp")));
        QVERIFY2(text("p.flp").contains("\\fs24 Sun"), qPrintable(text("p.flp")));

        // What lies beside it makes it wider, and stays on it.
        resize(hold, {900, 560});
        widget(hold)->BeginEdit();
        // The page is centred, from 250 to 650 of 900 pixels. At 150 the picture sticks out by 100
        // on the left, and the page grows by 100 on both sides to 600, so it stays centred and the
        // picture gets left:0.
        widget(hold)->item(0)->setDisplayBounds({150, 30, 200, 150});
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        QVERIFY2(text("p.flp").contains("{width:600;height:560}"), qPrintable(text("p.flp")));
        QVERIFY(text("p.flp").contains("top:30;left:0;width:200;height:150"));

        // The edit field knows whole points only, and would cut off a half.
        resize(hold, {465, 434});
        widget(hold)->BeginEdit();
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        // 465 / 600 and 434 / 560 are both 0.775. The 24 half points become 18.6, which is 9.3
        // points, and the whole 9 points are \fs18.
        QVERIFY2(text("p.flp").contains("\\fs18 Sun"), qPrintable(text("p.flp")));
    }

    // A page with an empty url takes the window's size as its own. Saving puts it into the folder
    // named after the album, gives the content its url and marks the album as modified, since that
    // has to name the new file.
    void givesNewPagesAFile()
    {
        CContentUrl *const content = addPage({});
        const CWidgetHold hold = show(content, {300, 200});
        widget(hold)->BeginEdit();
        widget(hold)->AddItem(std::make_unique<CAnnoItem>("80ff", "{\\rtf1 x}", QRect(1, 2, 3, 4)));
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        QCOMPARE(content->getUrl(), path("My.Book_opf_files/Page.flp"));
        QVERIFY(text("My.Book_opf_files/Page.flp").contains("{width:300;height:200}"));
        QVERIFY(m_provider.getOpfFile()->IsModified());
        // Page.flp is taken by now, so the next name is numbered.
        QCOMPARE(CpwFlp::SaveEmptyFlpFile(), path("My.Book_opf_files/Page1.flp"));
    }

    // A picture can be a page by itself, without a page file. Its 100 by 50 pixels are centred in
    // 300 by 200 at (300 - 100) / 2 and (200 - 50) / 2, and a window 80 wide shrinks them to 80 by
    // 40. Once edited and saved, the page lies beside the picture and the content points to it.
    void picturePageBecomesPageFile()
    {
        CContentUrl *const content = addPage(makePicture("Beach.jpg", {100, 50}));
        const CWidgetHold hold = show(content, {300, 200});
        CpwFlp *const page = widget(hold);
        QCOMPARE(page->item(0)->displayBounds(), QRect(100, 75, 100, 50)); // not enlarged
        resize(hold, {80, 200});
        QCOMPARE(page->item(0)->displayBounds(), QRect(0, 80, 80, 40));
        page->BeginEdit();
        page->item(0)->setDisplayBounds({0, 0, 80, 40});
        page->EndEdit();
        QVERIFY(page->SaveFlpFile());
        QCOMPARE(content->getUrl(), path("Beach.flp"));
        QVERIFY(text("Beach.flp").contains("SRC=\"Beach.jpg\""));
    }

    // Where the page cannot be stored beside its picture, the album's folder takes it under the
    // picture's name. A bare file name would not find the picture from there, so SRC holds the
    // whole path.
    void pictureOnADiscHasItsPageInTheAlbum()
    {
        CContentUrl *const content = addPage(makePicture("Beach.jpg", {100, 50}));
        const CWidgetHold hold = show(content, {300, 200});
        // Changed after loading, so the item still knows the real path of its picture.
        content->setUrl("/proc/none/Beach.jpg"); // nobody can write there
        widget(hold)->BeginEdit();
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        QCOMPARE(content->getUrl(), path("My.Book_opf_files/Beach.flp"));
        QVERIFY(text("My.Book_opf_files/Beach.flp").contains(path("Beach.jpg")));
    }

    // A page that cannot be written keeps its edits, even when its widget goes, until the album
    // is saved to another place.
    void losesNoEdit()
    {
        CWidgetHold hold = showSample({400, 560});
        auto *const content = static_cast<CContentUrl *>(widget(hold)->Content()->AsObject());
        const auto edit = [&hold](const QRect &bounds) {
            widget(hold)->BeginEdit();
            widget(hold)->item(0)->setDisplayBounds(bounds);
            widget(hold)->EndEdit();
        };
        edit({5, 6, 30, 40});
        hold.reset(); // saves
        QVERIFY(text("p.flp").contains("top:6;left:5;width:30;height:40"));

        hold = show(content, {400, 560});
        content->setUrl("/proc/p.flp"); // nobody can write there
        edit({1, 2, 30, 40});
        QVERIFY(!widget(hold)->SaveFlpFile());
        hold.reset();
        // Cleared, so that the mark checked below can only come from SaveAllPages().
        m_provider.getOpfFile()->SetModified(false);
        // The widget is gone, yet its edit is tried again and the failure reported.
        QVERIFY(!CpwFlp::SaveAllPages());
        QVERIFY(m_provider.getOpfFile()->IsModified());

        QDir().mkpath(path("new"));
        // The page names its picture relative to its own folder, so the picture has to be there as
        // well.
        QVERIFY(QFile::copy(path("a.png"), path("new/a.png")));
        content->setUrl(path("new/p.flp"));
        QVERIFY(CpwFlp::SaveAllPages());
        QVERIFY(text("new/p.flp").contains("top:2;left:1;width:30;height:40"));
        QVERIFY(text("new/p.flp").contains("SRC=\"a.png\""));

        hold = show(content, {400, 560});
        content->setUrl("/proc/p.flp");
        edit({3, 4, 30, 40});
        hold.reset();
        // Keeps the content alive after its removal, so an edit that cannot be written still
        // exists while SaveAllPages() runs and has to be passed over.
        const ContentReference heldByAnOverview = referenceTo(content);
        m_album->rootContent()->RemoveContent(content, false);
        QVERIFY(CpwFlp::SaveAllPages()); // a page that was removed concerns no save
    }

    // Its folder got another name while it was open.
    void makesNoSecondAlbum_data()
    {
        QTest::addColumn<QString>("pageFile");
        QTest::newRow("page in the album's folder") << "Trip/Trip_opf_files/p.flp";
        QTest::newRow("page beside its pictures") << "Trip/p.flp";
        QTest::newRow("new page") << QString();
    }
    // The page and the main frame still say Trip, while the folder is now Voyage. Creating the
    // missing folders would leave a second Trip with just this page in it, so saving has to fail
    // and the page has to stay modified. Once the album has a valid path, the same edit goes into
    // its folder, even if the page had a url elsewhere.
    void makesNoSecondAlbum()
    {
        QFETCH(QString, pageFile);
        m_window.album = path("Trip/Trip.opf");
        QVERIFY(QDir().mkpath(path("Trip/Trip_opf_files")));
        WriteLocalText(m_window.album, {});
        if (!pageFile.isEmpty())
            WriteLocalText(path(pageFile), "<HEAD>\n{width:400;height:560}\n</HEAD>\n");
        CContentUrl *const content = addPage(pageFile.isEmpty() ? QString() : path(pageFile));
        const CWidgetHold hold = show(content, {400, 560});
        QVERIFY(QDir().rename(path("Trip"), path("Voyage")));

        widget(hold)->BeginEdit();
        widget(hold)->AddItem(
            std::make_unique<CAnnoItem>("80ff", "{\\rtf1 typed}", QRect(1, 2, 30, 40)));
        widget(hold)->EndEdit();
        QVERIFY(!widget(hold)->SaveFlpFile());
        QVERIFY(widget(hold)->isModified() && m_provider.getOpfFile()->IsModified());
        QVERIFY(CpwFlp::SaveEmptyFlpFile().isEmpty());
        QVERIFY(!QFileInfo::exists(path("Trip")));

        m_window.album = path("My.Book.opf"); // saved under that name
        QVERIFY(widget(hold)->SaveFlpFile());
        QVERIFY(content->getUrl().startsWith(path("My.Book_opf_files/")));
        QVERIFY(ReadLocalText(content->getUrl()).value_or(QString()).contains("typed"));
    }

    // The user has deleted or renamed it; the album itself is there.
    void pagesShareNoFileAfterTheirFolderWasMissing()
    {
        const QString file = path("My.Book_opf_files/Page.flp");
        QVERIFY(QDir().mkpath(QFileInfo(file).path()));
        WriteLocalText(file, "<HEAD>\n{width:400;height:560}\n</HEAD>\n");
        const CWidgetHold old = show(addPage(file), {400, 560});
        const CWidgetHold added = show(addPage({}), {400, 560});
        QVERIFY(QDir(QFileInfo(file).path()).removeRecursively());
        for (const CWidgetHold *page : {&old, &added}) {
            widget(*page)->BeginEdit();
            widget(*page)->AddItem(std::make_unique<CAnnoItem>(
                "80ff", page == &old ? "{\\rtf1 old}" : "{\\rtf1 new}", QRect(1, 2, 30, 40)));
            widget(*page)->EndEdit();
        }
        // The new page is saved first, while there is no Page.flp on disk. It must still see that
        // the old page goes by that name, and take Page1.flp.
        QVERIFY(widget(added)->SaveFlpFile() && widget(old)->SaveFlpFile());
        QVERIFY(text("My.Book_opf_files/Page.flp").contains("old"));
        QVERIFY(text("My.Book_opf_files/Page1.flp").contains("new"));
    }

    // The steps of loading are called by hand, with an edit and a save between reading and taking
    // over. AfterLoaded() must then drop what was read, or the picture would be back at (20, 30).
    void savedWhileItWasRead()
    {
        const CWidgetHold hold = showSample({400, 560});
        CpwFlp *const page = widget(hold);
        page->BeforeLoading();
        page->ThreadedLoad(nullptr);
        page->BeginEdit();
        page->item(0)->setDisplayBounds({1, 2, 30, 40});
        page->EndEdit();
        QVERIFY(page->SaveFlpFile());
        page->AfterLoaded();
        QCOMPARE(page->item(0)->displayBounds(), QRect(1, 2, 30, 40));
    }

    // FollowMoves() rewrites the file of an open page, and the next save must know this for the
    // program's own change and make no backup. A text from elsewhere is kept as p.flp.bak before
    // the page is written over it. The two calls of takeOne() remove both items of the sample, so
    // the last file has a head but no items.
    void keepsWhatAnotherEditorWrote()
    {
        const CWidgetHold hold = showSample({400, 560});
        const auto takeOne = [&hold] {
            widget(hold)->BeginEdit();
            widget(hold)->TakeItem(widget(hold)->item(0));
            widget(hold)->EndEdit();
            return widget(hold)->SaveFlpFile();
        };
        QTest::qSleep(20); // file systems date changes coarsely
        CpwFlp::FollowMoves({path("P.flp")}, {path("a.png"), path("c.png")});
        QVERIFY(text("p.flp").contains("c.png"));
        QVERIFY(takeOne());
        QVERIFY(!QFile::exists(path("p.flp.bak")));
        QTest::qSleep(20);
        QVERIFY(WriteLocalText(path("p.flp"), "theirs"));
        QVERIFY(takeOne());
        QCOMPARE(text("p.flp.bak"), "theirs");
        QVERIFY(text("p.flp").contains("width:400"));
    }

    // The open page has to learn the new name of its background too, or its next save would write
    // old.png again. Neither picture is made here; the name is what counts.
    void followsItsPaper()
    {
        WriteLocalText(path("t.flp"),
                       "<HEAD>{width:100;height:100;background-image:url<old.png>}</HEAD>\n");
        const CWidgetHold hold = show(addPage(path("t.flp")), {200, 200});
        CpwFlp::FollowMoves({path("t.flp")}, {path("old.png"), path("new.png")});
        QVERIFY(text("t.flp").contains("<new.png>"));
        widget(hold)->BeginEdit();
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        QVERIFY(text("t.flp").contains("<new.png>"));
    }

    // Two contents share one url. An edit of the first reaches the second at once, without a save,
    // so the second cannot write an older state over it.
    void pagesOfOneFileStayEqual()
    {
        const CWidgetHold first = showSample({400, 560});
        const CWidgetHold second = show(addPage(path("P.flp")), {400, 560});
        widget(first)->BeginEdit();
        widget(first)->TakeItem(widget(first)->item(0));
        widget(first)->EndEdit();
        QCOMPARE(widget(second)->itemCount(), 1);
    }

    // The characters > and " would end the tag or the attribute in the page file, so the picture
    // is copied beside the page under a plain name and SRC names the copy.
    void storesPicturesOfAwkwardNames()
    {
        const CWidgetHold hold = showSample({400, 560});
        widget(hold)->BeginEdit();
        widget(hold)->AddItem(
            std::make_unique<CImageItem>(makePicture("a>\"b\".png", {9, 9}), QRect(0, 0, 9, 9)));
        widget(hold)->EndEdit();
        QVERIFY(widget(hold)->SaveFlpFile());
        QVERIFY(text("p.flp").contains("SRC=\"image.png\""));
        QVERIFY(QFileInfo::exists(path("image.png")));
    }

    // Thin lines and tints come onto the paper as they are on the screen.
    void printsWhatIsShown()
    {
        makePicture("grey.png", {100, 100}, QColor(0x808080));
        WriteLocalText(path("t.flp"),
                       "<HEAD>{width:100;height:100}</HEAD>\n"
                       "<IMG STYLE=\"width:100;height:100\" SRC=\"grey.png\">\n"
                       "<DIV STYLE=\"top:0;left:0;width:50;height:100;background-color:#f00fff;"
                       "translucent\">\n<RTF></RTF>\n</DIV>\n");
        const CWidgetHold hold = show(addPage(path("t.flp")), {200, 200});
        QImage paper(1000, 1000, QImage::Format_RGB32);
        paper.setDotsPerMeterX(int(1200 / 0.0254));
        paper.setDotsPerMeterY(int(1200 / 0.0254));
        paper.fill(Qt::white);
        QPainter painter(&paper);
        widget(hold)->PrintOnTo(&painter, {100, 100, 800, 800}, {200, 200, 600, 600});
        // The tint leaves the bits it shares with the grey: 80 and F0 give 80, 80 and 0F give 00,
        // 80 and FF give 80. It covers the left half of the page, so x = 700 stays grey, and x =
        // 50 is outside the page.
        QCOMPARE(paper.pixel(300, 500), 0xFF800080);
        QCOMPARE(paper.pixel(700, 500), 0xFF808080);
        QCOMPARE(paper.pixel(50, 500), 0xFFFFFFFF);
    }

    // For a window 160 wide the picture has pixels enough. Ten times as wide it needs all its 1600
    // columns, which come in the background. It then lies from y = 450 to 549 with its even
    // columns black; enlarged from the small version, 800 and 801 would not be pure black and
    // white.
    void becomesSharpWhenEnlarged()
    {
        QImage lines(1600, 100, QImage::Format_RGB32);
        lines.fill(Qt::white);
        for (int x = 0; x < 1600; x += 2)
            QPainter(&lines).fillRect(x, 0, 1, 100, Qt::black);
        lines.save(path("lines.png"));
        const CWidgetHold hold = show(addPage(path("lines.png")), {160, 100});
        const auto *const picture = static_cast<CImageItem *>(widget(hold)->item(0));
        QVERIFY(picture->missingPixels().isEmpty());
        resize(hold, {1600, 1000});
        QTRY_VERIFY(picture->missingPixels().isEmpty());
        CFlipImage image(1600, 1000);
        QVERIFY(widget(hold)->DrawOnTo(&image, {}, nullptr));
        QCOMPARE(image.GetImage()->pixel(800, 500), 0xFF000000);
        QCOMPARE(image.GetImage()->pixel(801, 500), 0xFFFFFFFF);
    }
};

int main(int argc, char **argv)
{
    // Has to be set before the application is made. At 72 dots per inch a point is a pixel, so
    // text sizes do not depend on the machine's screen.
    qputenv("QT_FONT_DPI", "72");
    CApplication app(argc, argv);
    PageWidgetTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "cpwflptest.moc"
