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

template<class Entry, class... Arguments> class EntryWidget final : public CIdxEditWidget
{
public:
    EntryWidget(CPageWidget *page, bool acceptsDrops, Arguments... arguments)
        : CIdxEditWidget(page, acceptsDrops)
    {
        const auto *content = static_cast<const CIdxContent *>(page->Content());
        for (const CIdxContent::Entry &entry : content->entries(page->RelativePageNum()))
            addEntry(std::make_unique<Entry>(this, entry.content, entry.place, arguments...));
    }
};

class CwToc final : public CwIdxPage
{
public:
    using CwIdxPage::CwIdxPage;

protected:
    void drawTitles(QPainter &painter) const override
    {
        if (RelativePageNum() == 0)
            painter.drawText(QRect(0, 8, width(), height()), Qt::AlignHCenter, "CONTENTS");
    }
};

class CwIndex final : public CwIdxPage
{
public:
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
    IContent *CreateContent(const QString &) override { return new COvContent(this); }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new CwOverview(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override
    {
        return new EntryWidget<CThumbnail, int>(page, true, COvContent::PictureHeight);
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
        return new EntryWidget<CToc, bool>(page, true, false);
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
        return new EntryWidget<CToc, bool>(page, false, true);
    }
};

} // namespace

void OverviewInitialization()
{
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
