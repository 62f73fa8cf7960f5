/*
 * Defines the page types for overview, contents and index, and registers them. Each factory makes
 * a content that computes the places, a page widget that draws, and an editing widget filled with
 * entries. The editing widget comes last, when the page first asks for it, and addEntries() then
 * takes the places from the content, which must have been laid out for the page size by then.
 */
#include "content/generatedpages.h"

#include "album/mediatypes.h"
#include "content/cidxeditwidget.h"
#include "content/ctoc.h"
#include "content/cwidxpage.h"
#include "content/idxcontents.h"
#include "content/ipluginpagefactory.h"

#include <QPainter>

namespace
{

class CwToc final : public CwIdxPage
{
public:
    using CwIdxPage::CwIdxPage;

protected:
    // The title stands above the first line, which CTocContent puts at 46 pixels on page 0.
    void drawTitles(QPainter &painter) const override
    {
        if (RelativePageNum() == 0)
            painter.drawText(QRect(0, 8, width(), height()), Qt::AlignHCenter, "CONTENTS");
    }
};

class CwIndex final : public CwIdxPage
{
public:
    // Headings are copied once, so a later layout does not reach a page that exists. The content
    // must be a CIndexContent whose GetNumPages() has run, since that fills its items.
    explicit CwIndex(CP *agent)
        : CwIdxPage(agent)
        , m_headings(static_cast<const CIndexContent *>(Content())->headings(RelativePageNum()))
    {
    }

protected:
    void drawTitles(QPainter &painter) const override
    {
        if (RelativePageNum() == 0)
            painter.drawText(QRect(0, 6, width(), height()), Qt::AlignHCenter, "INDEX");
        for (const CIndexContent::Heading &heading : m_headings) {
            // A null letter keeps its space in the column but shows nothing.
            if (!heading.letter.isNull())
                painter.drawText(heading.place, Qt::AlignCenter, heading.letter);
        }
    }

private:
    QList<CIndexContent::Heading> m_headings;
};

class CpfOverview final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return OverviewMediaType; }
    QString GetSupportedExtensions() const override { return ".tmb"; }
    // The path is ignored, as this content has no file. Its default argument measures fonts, which
    // needs a running QGuiApplication.
    IContent *CreateContent(const QString &) override { return new COvContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new CwOverview(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new CIdxEditWidget(page, true);
        // PictureHeight, 70 + 3 = 73, goes on to the constructor of each thumbnail.
        addEntries<CThumbnail>(*widget, COvContent::PictureHeight);
        return widget;
    }
};

class CpfToc final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return TocMediaType; }
    QString GetSupportedExtensions() const override { return ".toc"; }
    IContent *CreateContent(const QString &) override { return new CTocContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new CwToc(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new CIdxEditWidget(page, true);
        // False makes each entry a line of the contents, with dots.
        addEntries<CToc>(*widget, false);
        return widget;
    }
};

// Takes no files: its order follows from the names. Dragged pages move in the album.
class CpfIndex final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override { return IndexMediaType; }
    QString GetSupportedExtensions() const override { return ".idx"; }
    IContent *CreateContent(const QString &) override { return new CIndexContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new CwIndex(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        auto *const widget = new CIdxEditWidget(page, false);
        // True makes each entry a line of the index, without dots.
        addEntries<CToc>(*widget, true);
        return widget;
    }
};

} // namespace

void OverviewInitialization()
{
    // Factories are searched in the order of registration, so the order of these calls can decide
    // between types that claim the same files.
    RegisterFactory(std::make_unique<CpfOverview>());
}

void TocInitialization()
{
    RegisterFactory(std::make_unique<CpfToc>());
}

void IndexInitialization()
{
    RegisterFactory(std::make_unique<CpfIndex>());
}
