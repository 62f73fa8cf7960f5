/*
 * Makes the pages that an album generates from its own list of contents: thumbnails, a table of
 * contents and an alphabetical index. For each kind a content class divides the items among pages
 * and gives each its rectangle, a page class draws titles and headings, and a factory joins these
 * with a widget that holds the entries. GetNumPages() has to run first: it stores the page size,
 * the lines or columns and, for the index, the sorted rows, from which entries() and headings()
 * work. Page numbers count from 0 within the generated section.
 */
#include "viewer/pages/generatedpages.h"

#include "album/mediatypes.h"
#include "content/cbatch.h"
#include "content/crepmenu.h"
#include "content/cthumbnail.h"
#include "content/ctoc.h"
#include "content/cwidxpage.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capplication.h"
#include "System/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/ownpaper.h"
#include "viewer/settings/attribute.h"

#include <QFileInfo>
#include <QFontMetrics>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace
{

// Height of the title, in text lines. The layout leaves these lines free on the first page and
// drawTitle() fills them, so both must use this number.
constexpr int TitleLines = 3;

// The page that an item lies on and its place there, when the first page holds fewer.
struct Position {
    int page;
    int place;
};
// Both results count from 0. With 17 items on the first page and 20 on the others, item 16 gives
// {0, 16}, item 17 gives {1, 0} and item 40 gives {2, 3}. The first page may hold 0, which sends
// every item on to later pages; onOthers must be at least 1, as it divides.
Position positionOf(int item, int onFirstPage, int onOthers)
{
    if (item < onFirstPage)
        return {0, item};
    const int behind = item - onFirstPage;
    return {1 + behind / onOthers, behind % onOthers};
}

// The last item's page tells the count: with 17 and 20, 37 items need two pages and 38 need three.
// An empty list still gets one page, for the title.
int pageCount(qsizetype items, int onFirstPage, int onOthers)
{
    return items == 0 ? 1 : positionOf(int(items) - 1, onFirstPage, onOthers).page + 1;
}

// The picture that the CD builder has made of a page. Without one the page is drawn.
QString readyThumbnail(const IContent *content)
{
    const QString url = contentUrl(content);
    // Media files are answered first, with a fixed sign, so no thumbnail file is looked for.
    if (TUtil::IsMediaFile(url))
        return TUtil::IsAudioFile(url) ? TPathUtil::GetMidiIconPicture()
                                       : TPathUtil::GetVideoPicture();
    const QString picture = TUtil::GetOverviewThumbName(url);
    if (QFileInfo::exists(picture))
        return picture;
    const IPluginPageFactory *const kind = content->GetPageFactory(); // addresses end in anything
    const bool isWebPage = kind && kind->GetSupportedMime().contains(QStringLiteral("text/html"));
    return isWebPage ? BuiltInPicturePath("WebPage") : QString();
}

class TThumbnail final : public CThumbnail
{
public:
    TThumbnail(CIdxWidget *host, IContent *content, const QRect &place, int pictureHeight)
        : CThumbnail(host, content, place, pictureHeight, readyThumbnail(content))
    {
    }

    ThumbnailSource source(CFlipdoc *document) const override
    {
        ThumbnailSource result = CThumbnail::source(document);
        // Address and watermark are copied, so the function needs nothing of this thumbnail when
        // it is called later.
        result.drawPage = [location = getUrl(), watermark = TWatermark::Active](const QImage &paper,
                                                                                QSize wanted) {
            CFlpPage page = ReadAlbumPage(location, wanted, watermark, WebFiles::OnlyCopies).page;
            page.convertAllAnnotation();
            return page.DrawnOn(paper, wanted);
        };
        if (TPathUtil::IsUrl(getUrl()))
            result.file.size = -1; // looks changed: next time more of the page may be there
        return result;
    }

protected:
    void pictureClicked() override
    {
        // PreviewPlay() is not told what was clicked, so the shared selection has to be set before
        // the call.
        CBatch::m_CurSelectedContent = content();
        if (CApplication::m_RepMenu)
            CApplication::m_RepMenu->PreviewPlay();
    }
};

// Entries cannot be selected here: only plain presses count.
class TListWidget final : public CIdxWidget
{
public:
    using CIdxWidget::CIdxWidget;

protected:
    void mousePressEvent(QMouseEvent *event) override
    {
        if (event->modifiers() == Qt::NoModifier)
            CIdxWidget::mousePressEvent(event);
    }
};

// Gives the pages the same fonts that GeneratedTexts::measured() takes its heights from. With
// another text font the lines would no longer fit the rectangles laid out for them.
template<class Page> class ViewerPage : public WithOwnPaper<Page>
{
public:
    using WithOwnPaper<Page>::WithOwnPaper;

protected:
    QFont font() const override { return GeneratedTexts::font(); }
    QFont titleFont() const override { return GeneratedTexts::titleFont(); }
};

class TOVPage final : public ViewerPage<CwOverview>
{
public:
    using ViewerPage::ViewerPage;

protected:
    // As on the screen: the pictures themselves have the album's watermark on paper, too.
    void print(QPainter &painter, double) override
    {
        // Paper gets no second drawing, so pictures still missing are read before draw(). The cast
        // holds because the factory puts only TThumbnail entries into this page's widget.
        for (const auto &entry : entryWidget()->entries()) {
            if (static_cast<const CThumbnail &>(*entry).needsPicture())
                entry->Rotate(); // reads it at once
        }
        draw(painter, DrawnFor::Picture);
    }
};

class TTextPage : public ViewerPage<CwIdxPage>
{
public:
    using ViewerPage::ViewerPage;

protected:
    void drawTitle(QPainter &painter, const QString &title) const
    {
        // The same height that the layout keeps free: with lines of 16 pixels the title is centred
        // in the top 48, and the first entry starts below.
        const int height = TitleLines * GeneratedTexts::measured().lineHeight;
        if (RelativePageNum() == 0)
            painter.drawText(QRect(0, 0, width(), height), Qt::AlignCenter, title);
    }
};

class TTOCPage final : public TTextPage
{
public:
    using TTextPage::TTextPage;

protected:
    void drawTitles(QPainter &painter) const override { drawTitle(painter, "CONTENTS"); }
};

class TIndexPage final : public TTextPage
{
public:
    // The headings are copied once, here, so the index rows must already exist: GetNumPages()
    // comes before the page. The cast relies on TIndexPageType::CreateContent(), which makes no
    // other content.
    explicit TIndexPage(CP *agent)
        : TTextPage(agent)
        , m_headings(
              static_cast<const TIndexPageableContent *>(Content())->headings(RelativePageNum()))
    {
    }

protected:
    void drawTitles(QPainter &painter) const override
    {
        drawTitle(painter, "INDEX");
        for (const TIndexPageableContent::Heading &heading : m_headings)
            painter.drawText(heading.place, Qt::AlignLeft | Qt::AlignVCenter, heading.letter);
    }

private:
    const QList<TIndexPageableContent::Heading> m_headings;
};

class TOVPageType final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return OverviewMediaType; }
    IContent *CreateContent(const QString &) override { return new TOVPageableContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new TOVPage(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new TListWidget(page);
        addEntries<TThumbnail>(*widget, TOVPageableContent::thumbnailSize().height());
        return widget;
    }
};

class TTOCPageType final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return TocMediaType; }
    IContent *CreateContent(const QString &) override { return new TTOCPageableContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new TTOCPage(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new TListWidget(page);
        addEntries<CToc>(*widget, false);
        return widget;
    }
};

class TIndexPageType final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return IndexMediaType; }
    IContent *CreateContent(const QString &) override { return new TIndexPageableContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new TIndexPage(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new TListWidget(page);
        addEntries<CToc>(*widget, true);
        return widget;
    }
};

} // namespace

QFont GeneratedTexts::font()
{
    QFont font;
    // Pixels, not points: the layout counts in pixels, and a point size would change with the
    // screen's resolution.
    font.setPixelSize(11);
    return font;
}

QFont GeneratedTexts::titleFont()
{
    QFont font;
    font.setPixelSize(15);
    font.setBold(true);
    return font;
}

GeneratedTexts GeneratedTexts::measured()
{
    // Heights follow the font the system really gives: a font height of 14 yields 16 and 19.
    const int height = QFontMetrics(font()).height();
    return {height + 2, height + 5};
}

TIdxPageableContent::TIdxPageableContent(IPluginPageFactory *factory, GeneratedTexts texts)
    : CIdxContent({}, factory)
    , m_texts(texts)
{
}

QList<IContent *> TIdxPageableContent::indexed() const
{
    QList<IContent *> result;
    // Keeps the order of the list and reads every pointer in it, so none may be null. The result
    // is made anew at each call and can differ from what GetNumPages() counted.
    std::ranges::copy_if(m_listed, std::back_inserter(result), &IContent::getIndex);
    return result;
}

QSize TOVPageableContent::thumbnailSize()
{
    const QString size = TAttribute::Instance().GetValue("thumbnail_size").toString();
    // A missing or unknown setting gives the largest size.
    return size == u"small" ? QSize(38, 36) : size == u"medium" ? QSize(56, 55) : QSize(72, 70);
}

int TOVPageableContent::GetNumPages(int width, int height)
{
    setPageSize(width, height);
    m_thumbnail = thumbnailSize();
    // Gaps are 6 pixels across and 8 down. Medium thumbnails on a page of 400 x 300 with captions
    // of 19 give 400 / 62 = 6 columns and 300 / 82 = 3 rows. At least one of each remains on a
    // tiny page, as entries() divides by the columns.
    m_columns = std::max(1, width / (m_thumbnail.width() + 6));
    m_rows = std::max(1, height / (m_thumbnail.height() + m_texts.captionHeight + 8));
    return int(indexed().size() + perPage() - 1) / perPage();
}

QList<CIdxContent::Entry> TOVPageableContent::entries(int page) const
{
    // The pitches must match the sums in GetNumPages(), or cells would run off the page. The
    // stored thumbnail size is used, not the setting, which may have changed since.
    const int columnPitch = m_thumbnail.width() + 6;
    const int rowPitch = m_thumbnail.height() + m_texts.captionHeight + 8;
    // The frame is drawn around the picture.
    const QSize size = m_thumbnail + QSize(1, m_texts.captionHeight + 2);
    QList<Entry> entries;
    // mid() simply returns fewer items at the end of the list, so the last page is just shorter.
    for (IContent *content : indexed().mid(qsizetype(page) * perPage(), perPage())) {
        const int cell = int(entries.size());
        // Filled row by row: with 6 columns and pitches of 62 and 82, cell 7 lies in column 1 of
        // row 1, at (62, 82).
        const QPoint corner(cell % m_columns * columnPitch, cell / m_columns * rowPitch);
        entries.append({content, QRect(corner, size)});
    }
    return entries;
}

int TTOCPageableContent::GetNumPages(int width, int height)
{
    setPageSize(width, height);
    m_lines = std::max(1, height / m_texts.lineHeight);
    // A page of three lines or fewer has no room beside the title, so its entries begin on the
    // second page.
    return pageCount(indexed().size(), std::max(0, m_lines - TitleLines), m_lines);
}

QList<CIdxContent::Entry> TTOCPageableContent::entries(int page) const
{
    const QList<IContent *> listed = indexed();
    QList<Entry> entries;
    for (int i = 0; i < listed.size(); ++i) {
        const Position position = positionOf(i, std::max(0, m_lines - TitleLines), m_lines);
        // Only the first page moves its entries down below the title: with 20 lines of 16 pixels
        // item 0 stands at y = 48, while item 17 opens the next page at y = 0.
        const int line = position.place + (page == 0 ? TitleLines : 0);
        if (position.page == page)
            entries.append(
                {listed[i], {5, line * m_texts.lineHeight, m_pageWidth - 10, m_texts.lineHeight}});
    }
    return entries;
}

int TIndexPageableContent::GetNumPages(int width, int height)
{
    setPageSize(width, height);
    m_lines = std::max(1, height / m_texts.lineHeight);

    QList<std::pair<QString, IContent *>> sorted;
    for (IContent *content : indexed()) {
        // Lower case makes "apple" and "Avocado" share a letter. Contents without a name are left
        // out, which also makes name[0] below valid.
        if (const QString name = content->Name().toLower(); !name.isEmpty())
            sorted.append({name, content});
    }
    // Equal names stay in album order. Letters compare by their Unicode values, not by the rules
    // of a language, so accented initials come after "z".
    std::ranges::stable_sort(sorted, {}, &std::pair<QString, IContent *>::first);
    m_rows.clear();
    QString previous;
    for (const auto &[name, content] : std::as_const(sorted)) {
        // A character beyond the first 65536 takes two QChars; one alone would be half a letter.
        const QString letter = name.left(name[0].isHighSurrogate() ? 2 : 1);
        if (letter != previous) {
            // Each letter gets a heading and an empty row, and an empty row before it unless it is
            // the first. Apple, Avocado and Beach thus make 8 rows: A, empty, two names, empty, B,
            // empty, one name.
            if (!m_rows.isEmpty())
                m_rows.append(Row {});
            m_rows.append(Row {nullptr, letter.toUpper()});
            m_rows.append(Row {});
        }
        m_rows.append(Row {content, {}});
        previous = letter;
    }
    // Two columns double the room: 20 lines give 34 rows on the first page and 40 on the others.
    return pageCount(m_rows.size(), 2 * std::max(0, m_lines - TitleLines), 2 * m_lines);
}

// The one place that lays out index rows, so that the letters the page draws and the entries in
// its widget line up.
template<class Visit> void TIndexPageableContent::visitRows(int page, Visit visit) const
{
    const int onFirst = std::max(0, m_lines - TitleLines); // in each column
    const int lines = page == 0 ? onFirst : m_lines;
    for (int i = 0; i < m_rows.size(); ++i) {
        const Position position = positionOf(i, 2 * onFirst, 2 * m_lines);
        if (position.page != page)
            continue;
        const int x = position.place < lines ? 2 : m_pageWidth / 2 + 2;
        const int line = position.place % lines + (page == 0 ? TitleLines : 0);
        visit(m_rows[i],
              QRect(x, line * m_texts.lineHeight, m_pageWidth / 2 - 4, m_texts.lineHeight));
    }
}

QList<CIdxContent::Entry> TIndexPageableContent::entries(int page) const
{
    QList<Entry> entries;
    visitRows(page, [&](const Row &row, const QRect &place) {
        // Compares addresses without following them, so a content that is gone does no harm.
        // Headings and empty rows have a null content and drop out here, too.
        if (m_listed.contains(row.content)) // it may have gone since the rows were made
            entries.append({row.content, place});
    });
    return entries;
}

QList<TIndexPageableContent::Heading> TIndexPageableContent::headings(int page) const
{
    QList<Heading> headings;
    visitRows(page, [&](const Row &row, const QRect &place) {
        if (!row.letter.isEmpty())
            headings.append({row.letter, place});
    });
    return headings;
}

void RegisterGeneratedPages()
{
    // Each call hands its factory over for good; the contents made later keep a pointer to it.
    RegisterFactory(std::make_unique<TOVPageType>());
    RegisterFactory(std::make_unique<TTOCPageType>());
    RegisterFactory(std::make_unique<TIndexPageType>());
}
