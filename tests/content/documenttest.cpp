/*
 * Checks how a document numbers, saves, renames and reports its pages. The document tests fill a
 * provider, either the one in memory or a real package in a temporary folder, hand it over with
 * SetContentProvider(), and read the result back from the flipdoc's pages or the main content.
 * Other tests use contents, page types and backgrounds directly. The page types sit in a global
 * registry that is filled once before the first test, while the page count of generated pages is a
 * static that is set back after each test. Where the provider is declared after the document, the
 * test detaches it at the end, because it would be destroyed first.
 */
#include "album/copffilecp.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cp.h"
#include "fakealbum.h"
#include "Kernel/files.h"

#include <QTemporaryDir>
#include <QTest>

namespace
{

// A generated page that always needs the same number of pages.
class GeneratedPageType final : public FakePageType
{
public:
    using FakePageType::FakePageType;
    IContent *CreateContent(const QString &url) override { return new CIdxContent(url, this); }
    // Ignores the content and the page size, so that a test alone decides how many pages come out.
    int GetNumPages(IContent *, int, int) override { return pages; }

    // Static, because the registry takes the page types over and a test has no pointer to them.
    // One value serves .tmb, .toc and .idx alike.
    inline static int pages = 1;
};

// Joins the names of the direct children without a separator, so that a whole order compares as
// one string, such as "a.jpgb.jpgc.jpg". Children of children are not visited.
QString names(const IContent *content)
{
    QString text;
    for (int i = 0; i < content->getContentCount(); ++i)
        text += content->getContent(i)->Name();
    return text;
}

// An album of files that hold nothing.
QString writeAlbum(const QTemporaryDir &folder, const QStringList &files)
{
    // Both lists grow in the order of the files, so the reading order of the album is the order
    // that the caller gave.
    QString manifest;
    QString spine;
    for (const QString &name : files) {
        QFile file(folder.filePath(name));
        // The caller gets an empty path when a file cannot be made. What has been written until
        // then goes with the temporary folder.
        if (!file.open(QFile::WriteOnly))
            return {};
        // No page type is registered for text/plain, so a .txt file gives an entry that the
        // document must keep but cannot show.
        const QString type = name.endsWith(".txt") ? "text/plain" : "application/x-flp";
        // The name is id and href at once and is not escaped, so names must be unique and free of
        // quotes and markup.
        manifest += QString("<item id='%1' href='%1' media-type='%2'/>").arg(name, type);
        spine += QString("<itemref idref='%1'/>").arg(name);
    }
    // With two arguments, arg() fills both places in one pass, so a "%2" within a file name is not
    // taken for a place.
    const QString package =
        QString("<package><metadata/><manifest>%1</manifest><spine>%2</spine></package>")
            .arg(manifest, spine);
    const QString path = folder.filePath("album.opf");
    return WriteLocalText(path, package) ? path : QString();
}

const CContent *contentOf(CFlipdoc *document, int page)
{
    const CP *agent = document->GetPage(page);
    return agent ? agent->content()->AsObject() : nullptr;
}

// "-" means that there is no content object. Generated pages have an empty name instead, so the
// two stay apart in a list.
QString nameOf(CFlipdoc *document, int page)
{
    const CContent *content = contentOf(document, page);
    return content ? content->Name() : "-";
}

} // namespace

class DocumentTest : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase()
    {
        registerPageTypes();
        // Each kind gives an extension and a media type, for instance .toc with application/x-toc.
        for (const char *kind : {"tmb", "toc", "idx"})
            RegisterFactory(std::make_unique<GeneratedPageType>(QString(".") + kind,
                                                                QString("application/x-") + kind));
    }
    void cleanupTestCase() { UnRegisterPageFactory(); }
    // Runs after each test, also after one that failed half-way, so a changed page count cannot
    // reach the next test.
    void cleanup() { GeneratedPageType::pages = 1; }

    // Ten items give twelve pages. The text file has none, the centerfold takes two, and two
    // blanks are put in: page 4, so that the centerfold fills the spread of 5 and 6, and page 10
    // beside the index, so that the back cover stands alone on 11.
    void numbersThePages()
    {
        FakeProvider album;
        album.add("cover.flp");
        // Generated pages have no file, so the media type has to find their page type.
        album.add("", "application/x-tmb");
        album.add("", "application/x-toc");
        album.add("a.jpg");
        album.add("b.jpg", "application/x-flp", {{"centerfold", "yes"}, {"bookmark", "beach"}});
        album.add("n.txt", "text/plain");
        album.add("c.jpg", "application/x-flp", {{"pageside", "left"}});
        album.add("d.JPG", "application/x-flp", {{"pageside", "right"}});
        album.add("", "application/x-idx");
        album.add("back.flp");

        CIndexOpf document(nullptr);
        document.SetContentProvider(&album);
        CFlipdoc *pages = document.flipdoc();

        QStringList shown;
        for (int page = 0; page < pages->pageCount(); ++page)
            shown.append(nameOf(pages, page));
        const QStringList expected {"cover.flp", "",      "",      "a.jpg", "-", "b.jpg",
                                    "b.jpg",     "c.jpg", "d.JPG", "",      "-", "back.flp"};
        QCOMPARE(shown, expected);
        QCOMPARE(pages->GetPage(1)->content(), document.overviewContent());
        QCOMPARE(pages->GetPage(9)->content(), document.indexContent());
        QCOMPARE(nameOf(pages, CFlipdoc::LastPage), "back.flp");
        // The pages run from 0 to 11, so these are the nearest numbers outside at either end.
        QVERIFY(!pages->GetContent(-1) && !pages->GetContent(12));
        // While printing, the two blanks give no page at all.
        pages->printing = true;
        QVERIFY(!pages->GetPage(4) && !pages->GetPage(10));

        // Item 5 is the text file. The document reports it together with the content it came
        // after, b.jpg, so that its place is known when the album is saved.
        QCOMPARE(album.kept, (QList<FakeProvider::Kept> {{5, "b.jpg"}}));
        // Page 5 is the left half of b.jpg. The centerfold attribute has been understood and used,
        // so just the unknown one is left over.
        QCOMPARE(pages->GetContent(5)->otherAttributes(),
                 (QMap<QString, QString> {{"bookmark", "beach"}}));
        // The start value shows that a failed search leaves the number alone. Case counts in this
        // search: C.jpg is not c.jpg.
        int page = -1;
        QVERIFY(!pages->GetContentByUrl("/album/C.jpg", page) && page == -1);
        QVERIFY(pages->GetContentByUrl("/album/c.jpg", page) && page == 7);
    }

    // A page that cannot be shown stays in its place through a save.
    void savesWhatItCannotShow()
    {
        QTemporaryDir folder;
        const QStringList files {"cover.flp", "a.jpg", "b.jpg", "n.txt", "c.jpg", "back.flp"};
        const QString path = writeAlbum(folder, files);

        // The first round reads the package that the test wrote and saves it. The second reads
        // what that save produced and must find the same files in the same order.
        for (int round = 0; round < 2; ++round) {
            CIndexOpf document(nullptr);
            CopfFileCP album(document.flipdoc());
            QVERIFY(album.OpenOpfFile(path));
            document.SetContentProvider(&album);
            // The covers are not part of the main content and n.txt has no page type, so three of
            // the six files remain.
            QCOMPARE(names(document.GetMainContent()), "a.jpgb.jpgc.jpg");
            if (round == 0)
                QVERIFY(album.Save(path));
            // The document must let go of the album here, since the album is declared later and is
            // destroyed first.
            document.SetContentProvider(nullptr);
            QStringList saved;
            for (int i = 0; i < album.Count(); ++i) {
                // Entries without a file are left out, and the folder is cut off, so just names
                // and their order are compared.
                if (const QString href = album.GetItem(i)->getHref(); !href.isEmpty())
                    saved.append(QFileInfo(href).fileName());
            }
            QCOMPARE(saved, files);
        }
    }

    void findsEveryPageOfTheLastContent()
    {
        // The first and last items have neither file nor type and give no cover. So a.jpg is page
        // 0, b.jpg is page 1, the index takes 2, 3 and 4, and page 5 merely makes the count even.
        // Page 4 is therefore number 2 of the index, counted from zero.
        GeneratedPageType::pages = 3;
        FakeProvider album;
        album.add("", "");
        album.add("a.jpg");
        album.add("b.jpg");
        album.add("", "application/x-idx");
        album.add("", "");
        CIndexOpf document(nullptr);
        document.SetContentProvider(&album);
        CFlipdoc *pages = document.flipdoc();
        QCOMPARE(pages->pageCount(), 6);
        QVERIFY(pages->GetPage(4));
        QCOMPARE(pages->GetPage(4)->index(), 2);
        QVERIFY(!pages->GetPage(5));
    }

    void keepsCoversSingle()
    {
        FakeProvider album;
        album.add("cover.jpg", "image/jpeg"); // a foreign type that can be shown all the same
        album.add("a.jpg");
        album.add("back.flp", "application/x-flp", {{"centerfold", "yes"}});
        CIndexOpf document(nullptr);
        // Set before the contents are made, as they take it over. It reaches a.jpg, which says
        // nothing itself, but not the front cover. The back cover asks for a centerfold by its own
        // attribute and keeps that flag.
        document.flipdoc()->centerfold = true;
        document.SetContentProvider(&album);
        QVERIFY(document.frontCover());
        QVERIFY(!document.frontCover()->getCenterfold());
        QVERIFY(document.GetMainContent()->getContent(0)->getCenterfold());
        QVERIFY(document.backCover()->getCenterfold());
        QCOMPARE(document.GetMainContent()->getContent(0)->getAuxData(), 1);
    }

    void tellsTheViewsOnce()
    {
        FakeProvider album;
        album.add("a.jpg", "text/html");
        album.add("b.jpg");
        album.add("", "application/x-toc");
        CIndexOpf document(nullptr);
        FakeView view;
        document.flipdoc()->AddView(&view);
        document.SetContentProvider(&album);
        // Three items were loaded, but the view hears of it once.
        QCOMPARE(view.notices, QStringList {"new"});

        view.notices.clear();
        IContent *main = document.GetMainContent();
        // Guards nest. Changes made between them are held back, and the views hear one "reset"
        // when the last guard is gone, not after the first UnGuard().
        document.Guard();
        document.Guard();
        // A position beyond the end means "at the end". The main content holds b.jpg, so the new
        // one gets place 1.
        IContent *added = document.Guarded_AddContent(main, 99, "/album/c.jpg");
        QCOMPARE(main->getContent(1), added);
        QCOMPARE(document.Guarded_DiscardContent(added), 1);
        document.UnGuard();
        QVERIFY(view.notices.isEmpty());
        document.UnGuard();
        QCOMPARE(view.notices, QStringList {"reset"});

        view.notices.clear();
        document.flipdoc()->SetStandardDirection(false);
        document.SetContentProvider(nullptr);
        QCOMPARE(view.notices, (QStringList {"changed", "released"}));
        // The view is declared after the document and is destroyed before it, so it must be taken
        // out first.
        document.flipdoc()->RemoveView(&view);
    }

    void choosesThePageType_data()
    {
        QTest::addColumn<QString>("url");
        QTest::addColumn<QString>("mediaType");
        QTest::addColumn<QString>("expected"); // its extensions
        const auto row = [](auto rule, auto url, auto mediaType, auto expected) {
            QTest::newRow(rule) << url << mediaType << expected;
        };
        // The extension is asked first, whatever its case. The media type decides when the
        // extension finds nothing, and among types with the same media type the one registered
        // last wins, which is .flp here.
        row("case does not matter", "/a/x.JPG", "", ".bmp,.jpg,.jpeg,.png");
        row("nothing takes it", "/a/n.txt", "", "");
        row("an address", "http://a.org/x.jpg", "", "");
        row("the last by media type", "", "application/x-flp", ".flp");
        row("the extension goes first", "/a/x.jpg", "application/x-toc", ".bmp,.jpg,.jpeg,.png");
        // The dot belongs to the folder. The file x has no extension, so the media type decides.
        row("a dot in a folder", "/a.jpg/x", "application/x-toc", ".toc");
    }
    void choosesThePageType()
    {
        QFETCH(QString, url);
        QFETCH(QString, mediaType);
        const IPluginPageFactory *type = CCustomOpf::GetPageFactory(url, mediaType);
        // No page type compares as an empty string, which is what the rows without a match expect.
        QTEST(type ? type->GetSupportedExtensions() : QString(), "expected");
    }

    void movesContents_data()
    {
        QTest::addColumn<QString>("group");
        QTest::addColumn<QString>("target");
        QTest::addColumn<QString>("expected");
        QTest::addColumn<bool>("told");
        const auto row = [](const char *children, auto group, auto target, auto expected,
                            bool told = true) {
            // The first word of the tag holds the children. The test reads them from there, so
            // they have no column.
            QTest::addRow("%s %s %s", children, group, target)
                << QString(group) << QString(target) << QString(expected) << told;
        };
        // The group goes behind the target: D behind B turns ABCD into ABDC.
        row("ABCD", "D", "B", "ABDC");
        row("ABCD", "BA", "B", "ABCD");
        row("ABC", "AB", "B", "ABC", false);
        // The group keeps the order of the parent, not the order in which it is given: behind D
        // come B and then E.
        row("ABCDE", "EB", "D", "ACDBE");
        // The target may belong to the group. A joins C, and B moves up to the front.
        row("ABCDE", "AC", "C", "BACDE");
        // X is not a child of this parent, so nothing moves, not even A.
        row("ABCD", "AX", "C", "ABCD", false);
    }
    void movesContents()
    {
        class Listener final : public CIdxContent
        {
        public:
            using CIdxContent::CIdxContent;
            // Notes the call and still passes it on, because the base class keeps the list that
            // the last check counts.
            void CL_RefreshContents(IContent *source) override
            {
                told = true;
                CIdxContent::CL_RefreshContents(source);
            }
            bool told = false;
        };
        QFETCH(QString, group);
        QFETCH(QString, target);
        QMap<QString, IContent *> byName;
        CContent parent({}, nullptr);
        for (const QChar name : QString(QTest::currentDataTag()).section(' ', 0, 0))
            parent.AddContent(byName[name] = new CContent(name, nullptr), false);
        CContent stranger("X", nullptr);
        byName["X"] = &stranger;
        Listener listener({}, nullptr);
        // Added after the children, so that nothing but the move can set "told".
        parent.AddListener(&listener);

        QList<IContent *> contents;
        for (const QChar name : group)
            contents.append(byName[name]);
        parent.MoveContentsTo(contents, byName[target]);
        QTEST(names(&parent), "expected");
        QTEST(listener.told, "told");
        QCOMPARE(listener.listedContents().size(), parent.getContentCount());
    }

    void forgetsRemovedContents()
    {
        CContent parent({}, nullptr);
        auto *group = new CContent("group", nullptr);
        auto *page = new CContent("page", nullptr);
        parent.AddContent(group, false);
        group->AddContent(page, false);
        // These lists are global and hold plain pointers. When the group goes, its page goes with
        // it, so both must leave the lists, while the parent stays selected.
        CBatch::m_BatchSelected = {page, &parent};
        CBatch::m_CutList = {group};
        CBatch::m_CurSelectedContent = page;
        parent.RemoveContent(group, true);
        QCOMPARE(CBatch::m_BatchSelected, QList<IContent *> {&parent});
        QVERIFY(CBatch::m_CutList.isEmpty() && !CBatch::m_CurSelectedContent);
        // The parent lives on the stack, so its pointer must not stay in the static list.
        CBatch::m_BatchSelected.clear();
    }

    void renames_data()
    {
        QTest::addColumn<QString>("newName");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto newName, auto expected) {
            QTest::newRow(rule) << newName << expected;
        };
        // The old extension is added to whatever is typed, so ".2004" counts as part of the name.
        row("the extension stays", "x.2004", "x.2004.jpg");
        row("not over another file", "taken", "p.jpg");
        row("not to another folder", "../x", "p.jpg");
        row("not to nothing", "", "p.jpg");
    }
    void renames()
    {
        QFETCH(QString, newName);
        QTemporaryDir folder;
        for (const char *name : {"p.jpg", "taken.jpg"}) {
            QFile file(folder.filePath(name));
            QVERIFY(file.open(QFile::WriteOnly));
        }
        CContentUrl content(folder.filePath("p.jpg"), nullptr);
        content.Rename(newName);
        QTEST(content.Name(), "expected");
        // Whether the rename was done or refused, the content must lead to a file that exists.
        QVERIFY(QFile::exists(content.getUrl()));
        // QDir also counts "." and "..", so two files give 4: none was lost, overwritten or added.
        QCOMPARE(QDir(folder.path()).count(), 4u);
    }

    // The package on disk always finds its pages.
    void takesBackUnsavedRenames()
    {
        QTemporaryDir folder;
        const QString path = writeAlbum(folder, {"cover.flp", "a.jpg", "b.jpg", "back.flp"});
        CIndexOpf document(nullptr);
        CopfFileCP album(document.flipdoc());
        QVERIFY(album.OpenOpfFile(path));
        document.SetContentProvider(&album);
        CFlipdoc *pages = document.flipdoc();
        IContent *main = document.GetMainContent();
        document.Guarded_AddContent(main, 2, folder.filePath("a.jpg")); // shows the same file

        // b.jpg exists, so the name is refused.
        QVERIFY(!pages->RenameFile(folder.filePath("a.jpg"), "b"));
        // This frees the name a.jpg for the next rename. Both contents that show the file follow
        // it, hence c, a, c.
        QVERIFY(pages->RenameFile(folder.filePath("a.jpg"), "c"));
        QVERIFY(pages->RenameFile(folder.filePath("b.jpg"), "a"));
        QCOMPARE(names(main), "c.jpga.jpgc.jpg");
        // The renames must be taken back from the last to the first: a.jpg has to become b.jpg
        // again before c.jpg can get its name back.
        pages->undoRenames();
        QCOMPARE(names(main), "a.jpgb.jpga.jpg");
        QVERIFY(!QFile::exists(folder.filePath("c.jpg")));

        QVERIFY(pages->RenameFile(folder.filePath("a.jpg"), "c"));
        // A save makes the renames final, so the undo after it has nothing to take back.
        QVERIFY(album.Save(path));
        pages->undoRenames();
        QVERIFY(names(main).startsWith("c.jpg"));
        document.SetContentProvider(nullptr);
    }

    void describesThePageBackground()
    {
        CContent page({}, nullptr);
        QCOMPARE(page.getPageBackground(), "");
        // The text holds the colour with red in the lowest byte and without alpha, so pure red
        // reads 255.
        page.setBackground({}, false, int(qRgb(255, 0, 0)));
        QCOMPARE(page.getPageBackground(), "color:255");
        page.setBackground("/p.jpg", true, CContent::PictureBackground);
        QCOMPARE(page.getPageBackground(), "tiled:yes texture:");
    }

    void sharesBackgrounds()
    {
        QTemporaryDir folder;
        QImage red(4, 4, QImage::Format_RGB32);
        red.fill(Qt::red);
        const QString texture = folder.filePath("red.png");
        QVERIFY(red.save(texture));

        auto backgrounds = std::make_unique<CPageBackgroundMgr>();
        backgrounds->sizes = {40, 20, 30};
        auto first = backgrounds->background({texture});
        // Equal keys share one object. The flag in the next line makes another key and so another
        // object.
        QCOMPARE(backgrounds->background({texture}), first);
        QVERIFY(backgrounds->background({texture, true}) != first);
        QCOMPARE(first->PrepareImage()->GetImage()->size(), QSize(20, 30));
        // The last pixel of 20 by 30. The texture is just 4 by 4, so red here means that it covers
        // the whole page.
        QCOMPARE(first->PrepareImage()->GetImage()->pixel(19, 29), qRgb(255, 0, 0));
        const auto missing = backgrounds->background({folder.filePath("none.png")});
        // A texture that cannot be read gives white paper, not a null image.
        QCOMPARE(missing->PrepareImage()->GetImage()->pixel(19, 29), qRgb(255, 255, 255));

        const auto left = backgrounds->DefaultBkgnd(false, true);
        const CPageBackground::Key before = left->key();
        backgrounds->SetDefaultLeftBackground("", true, CPageBackground::PictureKind);
        // The object that is held keeps its key although the default has been set anew.
        QVERIFY(left->key() == before);
        QCOMPARE(left->changeCount, 50001);

        backgrounds.reset(); // the page that still holds one can draw it
        QCOMPARE(first->PrepareImage()->GetImage()->pixel(19, 29), qRgb(255, 0, 0));
    }
};
// Makes main() and runs the private slots as tests. The include below belongs to it, because a
// class with Q_OBJECT sits in this .cpp file.
QTEST_MAIN(DocumentTest)
#include "documenttest.moc"
