/*
 * Checks how the overview, the contents and the index of an album divide their entries among pages
 * and where they put them. Listing feeds page names into a CContent and joins it to the content
 * under test. GetNumPages is asked first, with the size of a page; entries() and headings() then
 * give the places on one page of that layout.
 */
#include "viewer/pages/generatedpages.h"

#include <QTest>

// The layout of the pages that list the album's pages.
class ViewerListTest : public QObject
{
    Q_OBJECT
private:
    // A content that lists pages with these names.
    template<class Content> struct Listing {
        explicit Listing(const QStringList &names, GeneratedTexts texts = {15, 20})
            : source({}, nullptr)
            , content(nullptr, texts)
        {
            for (const QString &name : names)
                source.AddContent(new CContentUrl("/album/" + name, nullptr), false);
            // The listener comes after the pages, so it has to take up what is already there. The
            // source is declared first and therefore outlives it.
            source.AddListener(&content);
        }
        CContent source;
        Content content;
    };

    static QStringList numbered(int count)
    {
        QStringList names;
        for (int i = 0; i < count; ++i)
            names.append(QString("%1.jpg").arg(i, 3, 10, QChar('0')));
        return names;
    }

private slots:
    void overview()
    {
        Listing<TOVPageableContent> pages(numbered(31));
        QCOMPARE(pages.content.GetNumPages(446, 567), 2); // 5 columns of 6
        const auto entries = pages.content.entries(0);
        QCOMPARE(entries.size(), 30);
        // Rows are filled first, in steps of 78 by 93: entry 7 is the third of the second row, at
        // 2 * 78 and 93.
        QCOMPARE(entries[7].place.topLeft(), QPoint(156, 93));
        QCOMPARE(entries[29].place.topLeft(), QPoint(312, 465));
        QCOMPARE(pages.content.entries(1).size(), 1);
        // A page too small for an entry still takes one, so 31 entries need 31 pages.
        QCOMPARE(pages.content.GetNumPages(1, 1), 31);
        QCOMPARE(Listing<TOVPageableContent>({}).content.GetNumPages(446, 567), 0);
    }

    void contents_data()
    {
        QTest::addColumn<int>("entries");
        QTest::addColumn<int>("pages");
        // The first page holds 17 entries and the others 20, as its heading takes the room of
        // three lines. So 37 entries fill two pages and the 38th opens a third.
        for (const auto &[entries, pages] : {std::pair(0, 1), {17, 1}, {18, 2}, {37, 2}, {38, 3}})
            QTest::addRow("%d entries", entries) << entries << pages;
    }
    void contents()
    {
        QFETCH(int, entries);
        QFETCH(int, pages);
        Listing<TTOCPageableContent> listing(numbered(entries));
        QCOMPARE(listing.content.GetNumPages(300, 400), pages); // of 20 lines
        int shown = 0;
        for (int page = 0; page < pages; ++page) {
            for (const auto &entry : listing.content.entries(page)) {
                QVERIFY(QRect(0, page == 0 ? 60 : 0, 300, 400).contains(entry.place));
                // The count runs on over the pages, so an entry left out or repeated would shift
                // the names after it.
                QCOMPARE(entry.content->Name(), numbered(entries).at(shown++));
            }
        }
        QCOMPARE(shown, entries);
    }

    // "é" comes behind all of "e", and capitals make no difference.
    void index()
    {
        Listing<TIndexPageableContent> listing({"Ez.jpg", "banana.jpg",
                                                QString::fromUtf8("\u00e9t\u00e9.jpg"),
                                                "Avocado.jpg", "eb.jpg", "apple.jpg"});
        // This is banana.jpg. Without it there is no heading B either.
        listing.source.getContent(1)->AsObject()->setIndex(false);
        QCOMPARE(listing.content.GetNumPages(300, 160), 2); // 8 lines: 5 and 5, then 8 and 8
        QStringList rows;
        for (int page = 0; page < 2; ++page) {
            QMap<int, QString> ordered;
            const auto add = [&](const QRect &place, const QString &text) {
                // One number sorts by column and then by height: x 152 and y 60 give 152060. This
                // holds while y stays below 1000.
                ordered.insert(place.x() * 1000 + place.y(), text);
            };
            for (const auto &entry : listing.content.entries(page))
                add(entry.place, entry.content->Name().section('.', 0, 0));
            for (const auto &heading : listing.content.headings(page))
                add(heading.place, heading.letter);
            for (auto row = ordered.cbegin(); row != ordered.cend(); ++row)
                rows.append(QString::number(row.key()) + ' ' + row.value());
        }
        // Entries begin two lines of 20 below their heading: A is at 60 and "apple" at 100. The
        // second page has no title above it and starts at 0.
        const QStringList expected {"2060 A",      "2100 apple",        "2120 Avocado",
                                    "152060 E",    "152100 eb",         "152120 Ez",
                                    "2000 \u00c9", "2040 \u00e9t\u00e9"};
        QCOMPARE(rows, expected);
    }
};
QTEST_MAIN(ViewerListTest)
#include "viewerlisttest.moc"
