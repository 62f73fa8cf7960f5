/*
 * Takes packages through CopfFile in both directions: books built in memory are saved and parsed
 * into fresh ones, and handwritten XML is parsed and its pages compared. addPage builds pages for
 * the first kind, package() wraps the bodies of the second. The tests share one temporary folder,
 * and survivesRandomDamage starts from the awkward.opf that awkwardTextsComeBack leaves there. The
 * order of these slots therefore matters; Qt Test runs them as declared.
 */
#include "albumfixture.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

class PackageFileTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QString file(const QString &name) const { return m_folder.filePath(name); }

    static CopfPage *addPage(CopfBook &book, const QString &href, const QString &mediaType,
                             const QMap<QString, QString> &attributes)
    {
        CopfPage *page = book.newOpfPage(-1);
        page->setAttribute("href", href);
        page->setAttribute("media-type", mediaType);
        // QMap hands out its keys sorted, so "index" is set before "pageside" however the caller
        // lists them.
        for (auto attribute = attributes.begin(); attribute != attributes.end(); ++attribute)
            page->setAttribute(attribute.key(), attribute.value());
        return page;
    }

    static QByteArray package(const QByteArray &body)
    {
        return "<?xml version = \"1.0\" encoding = \"UTF-8\"?><package unique-identifier = \"U\">"
            + body + "</package>";
    }

private slots:
    void writesTheFormatByteForByte()
    {
        CopfBook book;
        book.setAttribute("openbook", QString("no"));
        book.setAttribute("background_music", QString("yes"));
        book.AddItemAttr("background_music", "Summer_opf_files/song.mp3");
        addPage(book, "Summer_opf_files/front.flp", "application/x-flp",
                {{"pageside", "right"}, {"index", "no"}});
        // This page has neither href nor media type and does not come back: five pages are added,
        // four are read, and pages[1] is then the beach.
        addPage(book, "", "", {}); // a group of pages
        CopfPage *beach = addPage(book, "Summer_opf_files/beach.jpg", "application/x-flp",
                                  {{"page_background", "tiled:yes texture:"}});
        // The attribute ends in a bare "texture:". The writer puts an id behind it, found at the
        // end of this test as resource1_0_0 and not as "old".
        beach->texture =
            book.setResource("old", "Summer_opf_files/paper.jpg", "application/x-resource");
        addPage(book, "", "application/x-toc", {{"index", "no"}});
        addPage(book, "Summer_opf_files/back.flp", "application/x-flp",
                {{"pageside", "left"}, {"index", "no"}});

        QVERIFY(CopfFile(&book).SaveToOpf(file("Summer.opf")));
        const QByteArray text = readFile(file("Summer.opf"));
        // Size and digest pin down every byte, so a wanted change to the written format needs both
        // values renewed.
        QCOMPARE(text.size(), 1351);
        QCOMPARE(md5(text), "fc257c94cf51ca7d749a567dbb22954f");
        // The same text a second time also shows that saving did not alter what the book writes.
        QCOMPARE(CopfFile(&book).packageText(m_folder.path()), text);

        CopfBook read;
        QVERIFY(CopfFile(&read).Parse(file("Summer.opf")));
        QCOMPARE(read.pageCount(), 4);
        QCOMPARE(read.resources.size(), 1u);
        QCOMPARE(read.attributes.size(), 3u);
        QCOMPARE(read.getAttribute("background_music")->items,
                 QStringList {"Summer_opf_files/song.mp3"});
        QCOMPARE(read.pages[1]->getResourceFile(), "Summer_opf_files/paper.jpg");
        // As read, pages hold the ids of the file: they must not pile up.
        QVERIFY(CopfFile(&read)
                    .packageText(m_folder.path())
                    .contains("page_background = \"tiled:yes texture:resource1_0_0\""));
    }

    void awkwardTextsComeBack()
    {
        // By the XML rules a raw tab in an attribute is read as a blank, so it returns only if it
        // was written as a character reference.
        const QString awkward = "Salt & Pepper <1> \"x\"\t'ä'.jpg";
        CopfBook book;
        book.setAttribute("title", awkward);
        book.AddItemAttr("title", awkward);
        addPage(book, awkward, "application/x-flp", {{"note", awkward}});
        // XML 1.0 forbids the bell character even as a reference, so for this page only the count
        // is checked: the file must stay readable.
        addPage(book, "bell\a.jpg", "application/x-flp", {});
        QVERIFY(CopfFile(&book).SaveToOpf(file("awkward.opf")));

        CopfBook read;
        QVERIFY(CopfFile(&read).Parse(file("awkward.opf")));
        QCOMPARE(read.getAttribute("title")->value, awkward);
        QCOMPARE(read.getAttribute("title")->items, QStringList {awkward});
        QCOMPARE(read.pages[0]->getHref(), awkward);
        QCOMPARE(read.pages[0]->getAttribute("note")->value, awkward);
        QCOMPARE(read.pageCount(), 2);
    }

    void reads_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("expected"); // hrefs and textures of the pages
        const QByteArray metadata = "<metadata><x-metadata><meta name='a' content='b'/>"
                                    "</x-metadata></metadata>";
        const QByteArray manifest = "<manifest><item id='i' href='a\\b.jpg' media-type='m'/>"
                                    "<item id='t' href='t.jpg'/></manifest>";
        const QByteArray spine = "<spine><itemref idref='i'/></spine>";
        const auto row = [](const char *rule, const QByteArray &body, const char *expected) {
            QTest::newRow(rule) << body << expected;
        };
        row("backslashes become slashes", metadata + manifest + spine, "a/b.jpg");
        row("comments are no sections", "<!-- x -->" + metadata + manifest + spine, "a/b.jpg");
        row("sections in another order", manifest + spine + metadata, "a/b.jpg");
        // No section has its usual name here, while the row above has the names in unusual places:
        // the reader can rely on neither names nor places alone.
        row("sections with other tags",
            "<a/><b><item id='i' href='x'/></b><c><itemref idref='i'/></c>", "x");
        row("nothing inside", "", "");
        // An itemref without idref, one with an unknown id and one in capitals are skipped singly.
        // The good one after them still counts, though its item has no media type.
        row("unusable entries",
            metadata + manifest
                + "<spine><itemref/><itemref idref='none'/><ITEMREF idref='i'/><itemref idref='t'/>"
                  "</spine>",
            "t.jpg");
        row("texture with a blank before its id",
            metadata + manifest
                + "<spine><itemref idref='i' page_background='tiled:yes texture: t'/></spine>",
            "a/b.jpg+t.jpg");
        // Textures in other attributes stand on both sides of page_background, so simply taking
        // the first or the last would give 1 instead of 2.
        row("the page's background wins over other textures",
            "<metadata/><manifest><item id='i' href='x'/><item id='1' href='1'/><item id='2' "
            "href='2'/>"
            "</manifest><spine><itemref idref='i' a='texture:1' page_background='texture:2' "
            "z='texture:1'/></spine>",
            "x+2");
        // A lone 0xFC is not valid UTF-8 but is "ü" in Latin-1, so the reader must fall back
        // despite the declaration.
        row("old code page under a UTF-8 declaration",
            "<metadata/><manifest><item id='i' href='M\xFCller.jpg'/></manifest>\n" + spine,
            "Müller.jpg");
    }
    void reads()
    {
        QFETCH(QByteArray, body);
        writeFile(file("a.opf"), package(body));
        CopfBook book;
        QVERIFY(CopfFile(&book).Parse(file("a.opf")));
        QStringList pages;
        for (const auto &page : book.pages)
            pages << page->getHref() + (page->texture ? '+' + page->getResourceFile() : "");
        QTEST(pages.join(' '), "expected");
    }

    void settingWithoutContentCountsForNothing()
    {
        // The meta has a name but no content attribute, and resizing must stay allowed.
        writeFile(file("a.opf"),
                  package("<metadata><x-metadata><meta name='resize'/></x-metadata></metadata>"));
        CBook book;
        QVERIFY(CopfFile(&book).Parse(file("a.opf")));
        book.ReadAttributes();
        QVERIFY(book.settings()->resize->mayResize);
    }

    void refusesDamagedFiles_data()
    {
        QTest::addColumn<QByteArray>("text");
        const QByteArray good = package("<metadata/><manifest/><spine/>");
        QTest::newRow("empty") << QByteArray();
        QTest::newRow("plain text") << QByteArray("Dear diary");
        QTest::newRow("cut off") << good.first(good.size() - 5);
        QTest::newRow("zeros") << QByteArray(4096, '\0');
        // The nesting is well formed, so no syntax error stops the reader early; one that recursed
        // for each level could run out of stack.
        QTest::newRow("very deep")
            << QByteArray("<a>").repeated(1000000) + QByteArray("</a>").repeated(1000000);
        // The ten characters of e0 grow tenfold with each of the eleven further entities, so &e11;
        // would expand to 10^12 characters.
        QByteArray bomb = "<!DOCTYPE a [<!ENTITY e0 \"0123456789\">";
        for (int i = 1; i < 12; ++i) {
            const QByteArray before = "&e" + QByteArray::number(i - 1) + ';';
            bomb += "<!ENTITY e" + QByteArray::number(i) + " \"" + before.repeated(10) + "\">";
        }
        QTest::newRow("entity bomb") << bomb + "]><a>&e11;</a>";
    }
    void refusesDamagedFiles()
    {
        QFETCH(QByteArray, text);
        writeFile(file("bad.opf"), text);
        CopfBook book;
        // A failed Parse must add nothing to the book: this attribute is still the only one
        // afterwards.
        book.setAttribute("kept", QString("yes"));
        CopfFile reader(&book);
        QVERIFY(!reader.Parse(file("bad.opf")));
        QCOMPARE(reader.error(), "Parsing error for file " + file("bad.opf"));
        QCOMPARE(book.attributes.size(), 1u);
    }

    // Random damage to a real package: it opens or it does not, but nothing worse.
    void survivesRandomDamage()
    {
        const QByteArray good = readFile(file("awkward.opf"));
        // The fixed seed yields the same 300 damaged files in each run, so a crash can be
        // repeated.
        QRandomGenerator random(1);
        for (int i = 0; i < 300; ++i) {
            QByteArray damaged = good;
            // The upper bound is excluded, so one to four bytes are overwritten.
            for (int k = random.bounded(1, 5); k > 0; --k)
                damaged[random.bounded(int(damaged.size()))] = char(random.bounded(256));
            writeFile(file("damaged.opf"), damaged);
            CBook book;
            if (CopfFile(&book).Parse(file("damaged.opf")))
                book.ReadAttributes();
        }
    }
};

QTEST_GUILESS_MAIN(PackageFileTest)
#include "packagefiletest.moc"
