#include "content/generatedpages.h"

#include "album/mediatypes.h"
#include "content/cflipimage.h"
#include "content/cidxeditwidget.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "content/cthumbnail.h"
#include "content/ctoc.h"
#include "content/idxcontents.h"
#include "content/ipluginpagefactory.h"

#include <QDeadlineTimer>
#include <QPainter>
#include <QSemaphore>
#include <QThreadPool>

#include <algorithm>

namespace
{

// Base of the three page widgets: one drawing for the screen, the turning page and the paper.
class CwIdxPage : public CPageWidget
{
public:
    using CPageWidget::CPageWidget;

    void BeforeLoading() override { entryWidget(); }
    _ELoadStatus ThreadedLoad(ILoadThread *) override { return LS_Loaded; }

    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override
    {
        if (!CPageWidget::DrawOnTo(target, origin, painter))
            return false;
        if (painter) {
            draw(*painter, DrawnFor::Screen);
            return true;
        }
        DrawBackground(target, nullptr); // texts must not be drawn over themselves
        QPainter targetPainter(target->GetImage());
        targetPainter.translate(origin);
        draw(targetPainter, DrawnFor::Picture);
        return true;
    }

    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override
    {
        CPageWidget::PrintOnTo(painter, page, content);
        if (!entryWidget() || width() < 1 || height() < 1)
            return;
        painter->save();
        painter->translate(content.topLeft());
        const double scale =
            std::min(double(content.width()) / width(), double(content.height()) / height());
        painter->scale(scale, scale);
        print(*painter, scale);
        painter->restore();
    }

protected:
    CIdxWidget *entryWidget()
    {
        if (!host() && PageFactory())
            PageFactory()->CreatePgWidget(this);
        return static_cast<CIdxWidget *>(host());
    }

    virtual void drawTitles(QPainter &) const { }
    virtual void print(QPainter &painter, double /*scale*/) { draw(painter, DrawnFor::Paper); }

private:
    void draw(QPainter &painter, DrawnFor target)
    {
        painter.setPen(Qt::black);
        painter.setFont(PageTexts::titleFont());
        drawTitles(painter);
        painter.setFont(PageTexts::font());
        if (const CIdxWidget *entries = entryWidget()) // also before the page has been loaded
            entries->FullDraw(painter, target);
    }
};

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

// Reads pictures beside each other, for all pages that load. The global pool may be busy otherwise.
template<typename Item, typename Read> void readBeside(std::vector<Item> &items, const Read &read)
{
    static auto &readers = *new QThreadPool; // never deleted: some may read when the program ends
    QSemaphore done;
    for (Item &item : items) {
        readers.start([&] {
            read(item);
            done.release();
        });
    }
    done.acquire(int(items.size()));
}

// Reads thumbnails beside each other, and shows after each pass of its load what it has.
class CwOverview final : public CwIdxPage
{
public:
    using CwIdxPage::CwIdxPage;

    void BeforeLoading() override
    {
        m_loading.clear();
        CIdxWidget *widget = entryWidget();
        if (!widget)
            return;
        for (const auto &entry : widget->entries()) {
            auto *thumbnail = static_cast<CThumbnail *>(entry.get());
            if (thumbnail->needsPicture())
                m_loading.push_back({thumbnail, thumbnail->source(agent()->document()), {}, false});
        }
    }

    _ELoadStatus ThreadedLoad(ILoadThread *) override
    {
        const QDeadlineTimer end(PassTime);
        readBeside(m_loading, [&](Loading &loading) {
            if (end.hasExpired() && &loading != &m_loading.front())
                return; // in the next pass
            loading.picture = loading.source.thumbnail();
            loading.isRead = true;
        });
        return m_loading.empty() ? LS_Loaded : LS_Partial;
    }

    void AfterLoaded() override
    {
        for (const Loading &loaded : std::exchange(m_loading, {})) {
            if (!loaded.isRead || loaded.thumbnail->getUrl() != loaded.source.path)
                continue; // renamed meanwhile: read again
            loaded.thumbnail->setPicture(loaded.source, loaded.picture);
            ++m_progress;
        }
    }

    // While the page was out of sight another program may have changed pictures.
    void OnPresenting(_ECausedBy, QWidget *, bool, _ESide) override
    {
        const CIdxWidget *widget = entryWidget();
        if (!widget)
            return;
        bool isChanged = false;
        for (const auto &entry : widget->entries()) {
            if (!static_cast<const CThumbnail *>(entry.get())->isFileChanged())
                continue;
            entry->content()->SetContentChange(true);
            isChanged = true;
        }
        if (!isChanged)
            return;
        agent()->Invalidate(true);
        agent()->LoadWhenPossible();
    }

    bool QueueItAgain() const override
    {
        const auto *entries = static_cast<const CIdxWidget *>(host());
        return entries && std::ranges::any_of(entries->entries(), [](const auto &entry) {
                   return entry->content()->GetContentChange();
               });
    }

protected:
    // The pictures are read again for the paper, in all their quality.
    void print(QPainter &painter, double scale) override
    {
        struct Printed {
            const CThumbnail *thumbnail;
            ThumbnailSource source;
            ThumbnailSource::Fitted picture;
        };
        std::vector<Printed> entries;
        for (const auto &entry : entryWidget()->entries()) {
            const auto *thumbnail = static_cast<const CThumbnail *>(entry.get());
            entries.push_back({thumbnail, thumbnail->source(nullptr), {}});
        }
        readBeside(entries,
                   [scale](Printed &entry) { entry.picture = entry.source.fitted(scale); });

        painter.setFont(PageTexts::font());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        for (const Printed &entry : entries)
            entry.thumbnail->PrintToPrinter(painter, entry.picture);
    }

private:
    struct Loading {
        CThumbnail *thumbnail; // for the GUI thread only
        ThumbnailSource source;
        QImage picture;
        bool isRead;
    };
    static constexpr int PassTime = 150; // ms, after which no more pictures are begun

    std::vector<Loading> m_loading;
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
