#pragma once

#include "album/icontentprovider.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QWidget>

#include <memory>

class CContent;
class CFlipdoc;
class IContent;
class IOpfPage;
class IPluginPageFactory;

// The open album: owns the content tree and the flipping-view document, builds the tree from
// the pages of the provider that it is bound to, and tells the views about changes in one
// notice for each outermost guard. GUI thread only.
class CCustomOpf : public QObject, public IContentProviderListener
{
    Q_OBJECT
public:
    enum Change {
        ViewChanged = 1,
        ContentAdded = 2,
        ContentRemoved = 4,
        NewMainContent = 8,
        ContentsReleased = 16
    };

    CCustomOpf();
    ~CCustomOpf() override;

    CFlipdoc *flipdoc() const { return m_flipdoc.get(); }
    IContent *rootContent() const { return m_root; }
    IContentProvider *contentProvider() const { return m_provider; } // null without an album
    IContent *GetMainContent() const { return m_main; } // its children are the album's pages

    // Binds to a provider or, with null, to none. A provider's package is read when it is
    // bound: after a new album was opened, bind to null and to the provider again.
    void SetContentProvider(IContentProvider *provider);
    void CPL_NewContents(IContentProvider *provider) override;
    void CPL_ReleasingContents(IContentProvider *provider) override;

    void Guard();
    void UnGuard(); // the outermost one sends the notice
    bool IsGuarded() const { return m_guards > 0; }
    void SetStateChanges(int changes) { m_changes |= changes; }

    // Null when no page type takes the file. A null parent is the root content; a position
    // behind the last child appends.
    IContent *Guarded_AddContent(IContent *parent, int position, const QString &url,
                                 const QString &mediaType = {});
    IContent *Guarded_AddContent(IContent *parent, int position, IContent *content);
    int Guarded_RemoveContent(IContent *parent, IContent *content);
    int Guarded_DiscardContent(IContent *content);

    // By the extension, else by the media type; null when no page type takes the file.
    static IPluginPageFactory *GetPageFactory(const QString &url, const QString &mediaType);

protected:
    // The page type of a page or cover in the package; null: it is not shown. The base goes by the
    // extension alone, but takes a cover of the page files' media type under any name.
    virtual IPluginPageFactory *pageType(const IOpfPage &page, const QString &url,
                                         bool isCover) const;
    // Adds what stands around the main content, as a part of CPL_NewContents.
    virtual void addSpecialPages(IContentProvider *) { }

    // A page without an attribute of its own becomes a centerfold when allCenterfolds is set.
    void SetContentAttribute(CContent *content, const IOpfPage *page, bool allCenterfolds);
    QString fullUrl(const IContentProvider *provider, const IOpfPage *page) const;
    void adoptPageBackgrounds(); // of the flipping-view document's settings

    // Places of the generated pages among the provider's items, -1 without one.
    int m_overviewItem = -1;
    int m_tocItem = -1;
    int m_indexItem = -1;
    QList<IContent *> m_itemContents; // while building: the page or cover made for each item

private:
    void buildMainContent(IContentProvider *provider);
    void keepOtherItems(IContentProvider *provider);

    IContentProvider *m_provider = nullptr;
    std::unique_ptr<CFlipdoc> m_flipdoc;
    IContent *m_root = nullptr; // one reference
    IContent *m_main = nullptr; // a child of the root
    int m_guards = 0;
    int m_changes = 0;
};

// Adds the covers: the first and the last page of the package, around the main content.
class CBookCoverOpf : public CCustomOpf
{
    Q_OBJECT
public:
    // What UnInit removes.
    enum Kind { All = -1, Overview, Toc, Index, FrontCover, BackCover };

    explicit CBookCoverOpf(QWidget *view);

    IContent *frontCover() const { return m_frontCover; }
    IContent *backCover() const { return m_backCover; }
    virtual void UnInit(Kind kind);

protected:
    void addSpecialPages(IContentProvider *provider) override;

private:
    void addCover(IContentProvider *provider, int item, Kind kind);

    QPointer<QWidget> m_view; // laid out again when a page went
    IContent *m_frontCover = nullptr;
    IContent *m_backCover = nullptr;
};

// Adds the generated pages: overview, contents and index. The editor's document.
class CIndexOpf : public CBookCoverOpf
{
    Q_OBJECT
public:
    using CBookCoverOpf::CBookCoverOpf;

    IContent *overviewContent() const { return m_overview; }
    IContent *tocContent() const { return m_toc; }
    IContent *indexContent() const { return m_index; }

    // Adds the page at that position of the root content, or removes it.
    void SetThumbnail(bool on, int position);
    void SetTocContent(bool on, int position);
    void SetIndexContent(bool on, int position);

    void UnInit(Kind kind) override;

protected:
    void addSpecialPages(IContentProvider *provider) override;

private:
    struct GeneratedPage {
        IContent *CIndexOpf::*content;
        QString mediaType;
        Kind kind;
    };
    static const GeneratedPage OverviewPage;
    static const GeneratedPage TocPage;
    static const GeneratedPage IndexPage;

    void setGeneratedPage(const GeneratedPage &page, bool on, int position);
    void addGeneratedPage(const GeneratedPage &page, int item, int position,
                          IContentProvider *provider);

    IContent *m_overview = nullptr;
    IContent *m_toc = nullptr;
    IContent *m_index = nullptr;
};
