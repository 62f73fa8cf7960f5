#pragma once

#include "content/ccontent.h"

#include <QFont>

// Fonts of the generated pages, and their measures in pixels.
struct PageTexts {
    int lineHeight = 0;
    int titleHeight = 0; // also of the letters that head the index

    static QFont font();
    static QFont titleFont();
    static PageTexts measured();
};

// The overview: a grid of thumbnails, each under its file name.
class COvContent final : public CIdxContent
{
    Q_OBJECT
public:
    static constexpr QSize ThumbnailSize {72, 70};
    static constexpr int PictureHeight = ThumbnailSize.height() + 3; // within an entry

    explicit COvContent(IPluginPageFactory *factory, PageTexts texts = PageTexts::measured());

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

private:
    QSize cellSize() const;
    int perPage() const { return m_columns * m_rows; }

    PageTexts m_texts;
    int m_columns = 1;
    int m_rows = 1;
};

// The contents: a line for each page, under a title on the first one.
class CTocContent final : public CIdxContent
{
    Q_OBJECT
public:
    explicit CTocContent(IPluginPageFactory *factory, PageTexts texts = PageTexts::measured());

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

private:
    int itemHeight() const { return m_texts.lineHeight + 8; }

    PageTexts m_texts;
    int m_rows = 1;
    int m_firstRows = 0; // on the first page, which has the title
};

// The index: the pages by the first letter of their names, in two columns, a letter over each
// group and a title on the first page.
class CIndexContent final : public CIdxContent
{
    Q_OBJECT
public:
    explicit CIndexContent(IPluginPageFactory *factory, PageTexts texts = PageTexts::measured());

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

    struct Heading {
        QChar letter;
        QRect place;
    };
    QList<Heading> headings(int page) const;

private:
    struct CPageItem {
        int page;
        bool left; // column
        int y;
        IContent *content; // null for a heading
        QChar letter;
    };

    void SortContent();
    QRect place(const CPageItem &item) const;

    PageTexts m_texts;
    QList<CPageItem> m_items;
};
