#pragma once

#include "content/ccontent.h"

#include <QFont>

// The pages that the viewer makes from the album's list of pages: overview, contents and index.
// They list the pages that the album does not keep out of its index. Sizes are in pixels.

// Texts on them, and how high they are.
struct GeneratedTexts {
    int captionHeight = 0; // over a thumbnail
    int lineHeight = 0; // of contents and index

    static QFont font();
    static QFont titleFont();
    static GeneratedTexts measured();
};

// What the three kinds have in common.
class TIdxPageableContent : public CIdxContent
{
    Q_OBJECT
public:
    explicit TIdxPageableContent(IPluginPageFactory *factory,
                                 GeneratedTexts texts = GeneratedTexts::measured());

protected:
    QList<IContent *> indexed() const; // the pages to list

    const GeneratedTexts m_texts;
};

// A grid of thumbnails, each under its name.
class TOVPageableContent final : public TIdxPageableContent
{
    Q_OBJECT
public:
    using TIdxPageableContent::TIdxPageableContent;

    static QSize thumbnailSize(); // as the user or the album wants it

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

private:
    int perPage() const { return m_columns * m_rows; }

    QSize m_thumbnail = thumbnailSize();
    int m_columns = 1;
    int m_rows = 1;
};

// A line for each page. The first page keeps three lines for the title.
class TTOCPageableContent final : public TIdxPageableContent
{
    Q_OBJECT
public:
    using TIdxPageableContent::TIdxPageableContent;

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

private:
    int m_lines = 1;
};

// The pages by name in two columns, a letter over each group. The first page keeps three lines of
// both columns for the title.
class TIndexPageableContent final : public TIdxPageableContent
{
    Q_OBJECT
public:
    using TIdxPageableContent::TIdxPageableContent;

    int GetNumPages(int width, int height) override;
    QList<Entry> entries(int page) const override;

    struct Heading {
        QString letter;
        QRect place;
    };
    QList<Heading> headings(int page) const;

private:
    struct Row {
        IContent *content = nullptr; // null for a heading or an empty row
        QString letter;
    };
    template<class Visit> void visitRows(int page, Visit visit) const;

    int m_lines = 1; // of a column
    QList<Row> m_rows;
};

void RegisterGeneratedPages(); // their page types
