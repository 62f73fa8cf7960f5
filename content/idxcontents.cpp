/*
 * Computes where the listed contents stand on overview, contents and index pages. GetNumPages()
 * takes the page size, works out rows and columns and returns the page count; entries() relies on
 * those stored values, so it must come later. Overview and contents compute places on demand from
 * m_listed, while the index keeps a finished layout in m_items, which SortContent() rebuilds.
 */
#include "content/idxcontents.h"

#include <QFontInfo>
#include <QFontMetrics>

#include <algorithm>

namespace
{

QFont sizedFont(double factor)
{
    QFont font;
    // QFontInfo gives the real pixel size even for a font set in points, where QFont::pixelSize()
    // is -1. The product is cut: 17 * 1.5 = 25.5 becomes 25.
    font.setPixelSize(int(QFontInfo(font).pixelSize() * factor));
    return font;
}

} // namespace

QFont PageTexts::font()
{
    return sizedFont(1);
}

QFont PageTexts::titleFont()
{
    QFont font = sizedFont(1.5);
    font.setWeight(QFont::DemiBold);
    return font;
}

PageTexts PageTexts::measured()
{
    return {QFontMetrics(font()).height(), QFontMetrics(titleFont()).height()};
}

COvContent::COvContent(IPluginPageFactory *factory, PageTexts texts)
    : CIdxContent({}, factory)
    , m_texts(texts)
{
}

QSize COvContent::cellSize() const
{
    // With a line height of 16 a cell is 78 x 101 and its entry 72 x 93, which leaves gaps of 6
    // and 8 pixels.
    return ThumbnailSize + QSize(6, m_texts.lineHeight + 15);
}

int COvContent::GetNumPages(int width, int height)
{
    if (setPageSize(width, height)) {
        // At least one column and row, or perPage() would be 0 and divide by zero below.
        m_columns = std::max(1, width / cellSize().width());
        m_rows = std::max(1, height / cellSize().height());
    }
    // Rounds up: 25 contents at 12 per page give 36 / 12 = 3. An empty list gives 0 pages.
    return int(m_listed.size() + perPage() - 1) / perPage();
}

QList<CIdxContent::Entry> COvContent::entries(int page) const
{
    const QSize size = ThumbnailSize + QSize(0, m_texts.lineHeight + 7);
    QList<Entry> entries;
    for (IContent *content : m_listed.mid(qsizetype(page) * perPage(), perPage())) {
        const int cell = int(entries.size());
        // Fills row by row: with 4 columns, cell 5 is in column 1 of row 1.
        const QPoint position(cell % m_columns * cellSize().width(),
                              cell / m_columns * cellSize().height());
        entries.append({content, QRect(position, size)});
    }
    return entries;
}

CTocContent::CTocContent(IPluginPageFactory *factory, PageTexts texts)
    : CIdxContent({}, factory)
    , m_texts(texts)
{
}

int CTocContent::GetNumPages(int width, int height)
{
    constexpr int TitleSpace = 56;
    if (setPageSize(width, height)) {
        m_rows = std::max(1, height / itemHeight());
        // At height 600 and item height 24 this gives 544 / 24 = 22 lines, against 25 on later
        // pages. 60 contents then leave 38 others and need 1 + 62 / 25 = 3 pages. It can be 0, and
        // the first page then has only its title.
        m_firstRows = std::max(0, (height - TitleSpace) / itemHeight());
    }
    const int others = std::max(0, int(m_listed.size()) - m_firstRows);
    return 1 + (others + m_rows - 1) / m_rows;
}

QList<CIdxContent::Entry> CTocContent::entries(int page) const
{
    constexpr int FirstLine = 46;
    // With 22 and 25 lines, page 2 begins at content 22 + 25 = 47.
    const int first = page == 0 ? 0 : m_firstRows + (page - 1) * m_rows;
    int y = page == 0 ? FirstLine : 0;
    QList<Entry> entries;
    for (IContent *content : m_listed.mid(first, page == 0 ? m_firstRows : m_rows)) {
        entries.append({content, QRect(0, y, m_pageWidth - 2, itemHeight())});
        y += itemHeight();
    }
    return entries;
}

CIndexContent::CIndexContent(IPluginPageFactory *factory, PageTexts texts)
    : CIdxContent({}, factory)
    , m_texts(texts)
{
}

int CIndexContent::GetNumPages(int width, int height)
{
    setPageSize(width, height);
    // Laid out anew even at the same size, because names and getIndex() count too.
    SortContent();
    return m_items.isEmpty() ? 1 : m_items.last().page + 1;
}

void CIndexContent::SortContent()
{
    struct Listed {
        QChar letter;
        QString name;
        IContent *content;
    };
    QList<Listed> sorted;
    for (IContent *content : std::as_const(m_listed)) {
        const QString name = content->Name();
        if (content->getIndex())
            sorted.append({name.isEmpty() ? QChar() : name[0].toUpper(), name.toLower(), content});
    }
    // Equal names keep their order in the album. An empty name has a null letter and sorts first.
    std::ranges::stable_sort(
        sorted, {}, [](const Listed &listed) { return std::pair(listed.letter, listed.name); });

    const int titleSpace = m_texts.titleHeight + 12;
    const int entryHeight = m_texts.lineHeight + 12;
    m_items.clear();
    CPageItem next {0, true, titleSpace, nullptr, QChar()};
    bool isFirstColumn = true;
    const auto add = [&](int needed, int height) {
        // Moves on at most once per item, so one too tall for any column is still placed and the
        // loop ends.
        if (needed + next.y >= m_pageHeight) {
            if (!next.left)
                ++next.page;
            next.left = !next.left;
            // The title spans both columns of page 0, so the first break, into its right column,
            // leaves room for it again. Later columns start at 24.
            next.y = isFirstColumn ? titleSpace : 24;
            isFirstColumn = false;
        }
        m_items.append(next);
        next.y += height;
    };
    QChar previous;
    for (const Listed &listed : std::as_const(sorted)) {
        // Starts out null, so entries without a name get no heading.
        if (listed.letter != previous) {
            next.content = nullptr;
            // Letters from code 256 on get a blank heading.
            next.letter = listed.letter.unicode() < 256 ? listed.letter : QChar();
            add(titleSpace, m_texts.titleHeight);
        }
        next.content = listed.content;
        add(entryHeight, entryHeight);
        previous = listed.letter;
    }
}

QRect CIndexContent::place(const CPageItem &item) const
{
    // A page 400 wide has columns of 199, at 0 and 200.
    const int width = m_pageWidth / 2 - 1;
    const int height = item.content ? m_texts.lineHeight + 12 : m_texts.titleHeight;
    return {item.left ? 0 : width + 1, item.y, width, height};
}

// Looking up a content compares pointers only, so one that has been deleted is not followed.
QList<CIdxContent::Entry> CIndexContent::entries(int page) const
{
    QList<Entry> entries;
    for (const CPageItem &item : m_items) {
        // A page may have gone since the index was laid out.
        if (item.page == page && item.content && m_listed.contains(item.content))
            entries.append({item.content, place(item)});
    }
    return entries;
}

QList<CIndexContent::Heading> CIndexContent::headings(int page) const
{
    QList<Heading> headings;
    for (const CPageItem &item : m_items) {
        if (item.page == page && !item.content)
            headings.append({item.letter, place(item)});
    }
    return headings;
}
