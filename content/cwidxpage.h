#pragma once

#include "content/ccontent.h"
#include "content/cidxwidget.h"
#include "content/cpagewidget.h"
#include "content/cthumbnail.h"

#include <QFont>

#include <memory>
#include <vector>

// A generated page: one drawing of its titles and entries for the screen, the turning page and the
// paper. The entries belong to its editing widget, a CIdxWidget that the page type makes.
class CwIdxPage : public CPageWidget
{
public:
    using CPageWidget::CPageWidget;

    void BeforeLoading() override { entryWidget(); }
    _ELoadStatus ThreadedLoad(ILoadThread *) override { return LS_Loaded; }
    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override;
    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override;

protected:
    CIdxWidget *entryWidget();
    virtual QFont font() const; // of the entries
    virtual QFont titleFont() const;
    virtual void drawTitles(QPainter &) const { }
    virtual void print(QPainter &painter, double /*scale*/) { draw(painter, DrawnFor::Paper); }
    void draw(QPainter &painter, DrawnFor target);
};

// An overview page, whose entries are thumbnails. Reads them beside each other, and shows after
// each pass of its load what it has.
class CwOverview : public CwIdxPage
{
public:
    using CwIdxPage::CwIdxPage;

    void BeforeLoading() override;
    _ELoadStatus ThreadedLoad(ILoadThread *) override;
    void AfterLoaded() override;
    bool QueueItAgain() const override;
    // While the page was out of sight another program may have changed pictures.
    void OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side) override;

protected:
    void print(QPainter &painter, double scale) override;

private:
    struct Loading {
        CThumbnail *thumbnail; // for the GUI thread only
        ThumbnailSource source;
        QImage picture;
        bool isRead;
    };
    std::vector<Loading> m_loading;
};

// Makes an entry for each content that the page lists. Further arguments go to each of them.
template<class Entry, class... Arguments>
void addEntries(CIdxWidget &widget, const Arguments &...arguments)
{
    const CPageWidget &page = *widget.pageWidget();
    const auto *content = static_cast<const CIdxContent *>(page.Content());
    for (const CIdxContent::Entry &entry : content->entries(page.RelativePageNum()))
        widget.addEntry(std::make_unique<Entry>(&widget, entry.content, entry.place, arguments...));
}
