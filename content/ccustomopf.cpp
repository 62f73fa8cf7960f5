/*
 * Turns the item list of an album into the tree of contents that the book shows, and changes that
 * tree on request. A new provider first has the old pages released; then its items fill the main
 * content, derived classes place covers and generated pages beside it under the root, and items
 * that got no page are handed back to be kept. During such a load m_itemContents links item
 * numbers to contents. Changes are wrapped in Guard and UnGuard, so that the views get one message
 * for a whole group.
 */
#include "content/ccustomopf.h"

#include "album/citemattr.h"
#include "album/iopfpage.h"
#include "album/mediatypes.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"

#include <QCoreApplication>
#include <QResizeEvent>

#include <algorithm>

namespace
{

// Without the dot, in lower case. Empty when the last dot belongs to a folder.
QString GetExtension(const QString &path)
{
    // In "c:/album.x/page" the dot is at 8 and the last separator at 10, so there is no extension;
    // "Page.HTM" gives "htm".
    const qsizetype dot = path.lastIndexOf('.');
    const qsizetype separator =
        std::max({path.lastIndexOf('\\'), path.lastIndexOf('/'), path.lastIndexOf(':')});
    return dot < separator ? QString() : path.mid(dot + 1).toLower();
}

bool isEmptySetting(const CBackground *background)
{
    return !background
        || (background->kindOrColour == CBackground::Texture && background->texture.isEmpty());
}

} // namespace

CCustomOpf::CCustomOpf()
    : m_flipdoc(std::make_unique<CFlipdoc>(this))
    , m_root(new CContent({}, nullptr))
    , m_main(new CContent("MainContent", nullptr))
{
    m_root->_AddRef();
    m_root->AddContent(m_main, true);
}

CCustomOpf::~CCustomOpf()
{
    // Done while the tree and the flipdoc still exist, because releasing the pages tells the
    // views.
    SetContentProvider(nullptr);
    m_root->_Release();
}

void CCustomOpf::SetContentProvider(IContentProvider *provider)
{
    if (provider == m_provider)
        return;
    if (m_provider)
        CPL_ReleasingContents(m_provider);
    // m_provider still has its old value during the load, so the steps of the load take the
    // provider as a parameter. It gets the root only when the tree is complete.
    if (provider)
        CPL_NewContents(provider);
    m_provider = provider;
    if (provider)
        provider->setRootContent(m_root);
}

// One guard around it all: the views hear of the album once, with its final page numbers.
void CCustomOpf::CPL_NewContents(IContentProvider *provider)
{
    Guard();
    buildMainContent(provider);
    addSpecialPages(provider);
    // Has to follow both steps above, which fill m_itemContents: an item without a content there
    // may be one that cannot be shown.
    keepOtherItems(provider);
    m_itemContents.clear();
    // The main pages were added without notice; listeners such as the generated pages now take
    // over the whole list at once.
    m_main->BroadcastRefreshContents();
    adoptPageBackgrounds();
    SetStateChanges(NewMainContent);
    UnGuard();
}

void CCustomOpf::buildMainContent(IContentProvider *provider)
{
    m_main->DiscardContents(true);
    m_overviewItem = m_tocItem = m_indexItem = -1;
    const int count = provider->Count();
    m_itemContents.fill(nullptr, count);
    for (int i = 0; i < count; ++i) {
        const IOpfPage *page = provider->GetItem(i);
        if (!page)
            continue;
        const QString mediaType = page->getMediaType();
        if (mediaType == OverviewMediaType) {
            m_overviewItem = i;
        } else if (mediaType == TocMediaType) {
            m_tocItem = i;
        } else if (mediaType == IndexMediaType) {
            m_indexItem = i;
        } else if (i != 0 && i != count - 1 && !page->getHref().isEmpty()) {
            // The first and the last item do not get here, as they are left for the covers: of 5
            // items, 1 to 3 can become main pages.
            const QString url = fullUrl(provider, page);
            if (IPluginPageFactory *type = pageType(*page, url, false)) {
                IContent *content = type->CreateContent(url);
                SetContentAttribute(content->AsObject(), page, m_flipdoc->centerfold);
                m_main->AddContent(content, false);
                m_itemContents[i] = content;
            }
        }
    }
}

// Pages that the editor cannot show stay in the album, behind the page that they followed.
void CCustomOpf::keepOtherItems(IContentProvider *provider)
{
    // Null for items ahead of the first shown page. With cover, A, X, B, where X has no page type,
    // X is kept behind A.
    IContent *followed = nullptr;
    for (int i = 0; i < m_itemContents.size(); ++i) {
        const IOpfPage *page = provider->GetItem(i);
        if (m_itemContents[i])
            followed = m_itemContents[i];
        else if (page && i != m_overviewItem && i != m_tocItem && i != m_indexItem
                 && !(page->getHref().isEmpty() && page->getMediaType().isEmpty()))
            provider->keepItem(i, followed);
    }
}

void CCustomOpf::adoptPageBackgrounds()
{
    // The left page's setting stands in for a missing one on the other two; the left itself has no
    // substitute.
    if (const CBackground *left = m_flipdoc->leftPageBackground.get()) {
        if (isEmptySetting(m_flipdoc->centerfoldPageBackground.get()))
            m_flipdoc->setCenterfoldPageBackgnd(left);
        if (isEmptySetting(m_flipdoc->rightPageBackground.get()))
            m_flipdoc->setRightPageBackgnd(left);
    }
    CPageBackgroundMgr &backgrounds = m_flipdoc->backgrounds();
    if (const CBackground *setting = m_flipdoc->centerfoldPageBackground.get())
        backgrounds.SetDefaultCenterBackground(setting->texture, setting->tiled,
                                               setting->kindOrColour);
    if (const CBackground *setting = m_flipdoc->leftPageBackground.get())
        backgrounds.SetDefaultLeftBackground(setting->texture, setting->tiled,
                                             setting->kindOrColour);
    if (const CBackground *setting = m_flipdoc->rightPageBackground.get())
        backgrounds.SetDefaultRightBackground(setting->texture, setting->tiled,
                                              setting->kindOrColour);
}

void CCustomOpf::CPL_ReleasingContents(IContentProvider *)
{
    Guard();
    m_root->FlushPages();
    SetStateChanges(ContentsReleased);
    UnGuard();
    m_flipdoc->ResetDefaultBackground();
}

void CCustomOpf::Guard()
{
    ++m_guards;
}

void CCustomOpf::UnGuard()
{
    // Guards nest and each needs its UnGuard: only the outermost one sends. m_changes is cleared
    // before the views are told, so changes that they cause are gathered afresh.
    if (--m_guards == 0)
        m_flipdoc->BroadcastToViews(std::exchange(m_changes, 0));
}

IContent *CCustomOpf::Guarded_AddContent(IContent *parent, int position, const QString &url,
                                         const QString &mediaType)
{
    IPluginPageFactory *type = GetPageFactory(url, mediaType);
    return Guarded_AddContent(parent, position, type ? type->CreateContent(url) : nullptr);
}

IContent *CCustomOpf::Guarded_AddContent(IContent *parent, int position, IContent *content)
{
    Guard();
    if (!parent)
        parent = m_root;
    if (content)
        parent->InsertContent(std::clamp(position, 0, parent->getContentCount()), content, true);
    SetStateChanges(ContentAdded);
    UnGuard();
    return content;
}

int CCustomOpf::Guarded_RemoveContent(IContent *parent, IContent *content)
{
    Guard();
    const int index = parent->RemoveContent(content, true);
    SetStateChanges(ContentRemoved);
    UnGuard();
    return index;
}

int CCustomOpf::Guarded_DiscardContent(IContent *content)
{
    Guard();
    const int index = content->Discard(true);
    SetStateChanges(ContentRemoved);
    UnGuard();
    return index;
}

IPluginPageFactory *CCustomOpf::pageType(const IOpfPage &page, const QString &url,
                                         bool isCover) const
{
    // Only a cover may be chosen by media type, and only as a page file; other items need a known
    // extension.
    const bool isPageFile = isCover && page.getMediaType() == PageMediaType;
    return GetPageFactory(url, isPageFile ? PageMediaType : QString());
}

// The first page type that takes the extension, else the last one that takes the media type.
IPluginPageFactory *CCustomOpf::GetPageFactory(const QString &url, const QString &mediaType)
{
    const QString lower = url.toLower();
    // An address can end in a host name, whose last dot starts no file extension, so it counts as
    // a web page outright. A file address goes by its extension.
    const bool isWebPage = isAddress(lower) && !lower.startsWith("file:");
    const QString extension = isWebPage ? ".htm" : GetExtension(lower);
    IPluginPageFactory *byMediaType = nullptr;
    for (const auto &factory : CContent::PageFactories) {
        // Searches for a piece of text, so "htm" is also found within "html"; when two types
        // match, the one registered first wins.
        if (!extension.isEmpty() && factory->GetSupportedExtensions().toLower().contains(extension))
            return factory.get();
        if (!mediaType.isEmpty() && factory->GetSupportedMime().toLower().contains(mediaType))
            byMediaType = factory.get();
    }
    return byMediaType;
}

QString CCustomOpf::fullUrl(const IContentProvider *provider, const IOpfPage *page) const
{
    const QString href = page->getHref();
    return href.isEmpty() ? QString() : FindFile(MakeFullPath(href, provider->getBasePath()));
}

void CCustomOpf::SetContentAttribute(CContent *content, const IOpfPage *page, bool allCenterfolds)
{
    // The album's setting goes in first, so that the page's own centerfold attribute can overrule
    // it.
    content->setCenterfold(allCenterfolds);
    QMap<QString, QString> others;
    for (const QString &name : page->attributeNames()) {
        const QString value = page->getAttribute(name)->value;
        if (name == "centerfold") {
            content->setCenterfold(value == "yes");
        } else if (name == "index") {
            content->setIndex(value == "yes");
        } else if (name == "page_background") {
            const QString colour = GetAttributeFromString(value, "color");
            const bool hasTexture = !GetAttributeFromString(value, "texture").isEmpty();
            // A colour decides the kind even when there is a texture too. It is kept as an int:
            // opaque red, 0xffff0000, becomes -65536, and getPageBackground reads it back as QRgb.
            content->setBackground(
                hasTexture ? page->getResourceFile() : content->getResourceFile(),
                GetAttributeFromString(value, "tiled") == "yes",
                colour.isEmpty() ? CContent::PictureBackground : int(GetColorFromString(colour)));
        } else if (name == "music") {
            content->setMusic(page->getMusicFile());
        } else if (name == "pageside") {
            content->setPreferredSide(value);
        } else if (name != "id" && name != "idref" && name != "href" && name != "media-type") {
            others.insert(name, value);
        }
    }
    content->setOtherAttributes(others);
}

CBookCoverOpf::CBookCoverOpf(QWidget *view)
    : m_view(view)
{
}

void CBookCoverOpf::addSpecialPages(IContentProvider *provider)
{
    addCover(provider, 0, FrontCover);
    addCover(provider, provider->Count() - 1, BackCover);
}

// A cover is a page file, or any file in that place that has a page type.
void CBookCoverOpf::addCover(IContentProvider *provider, int item, Kind kind)
{
    const IOpfPage *page = provider->GetItem(item);
    if (!page || item == m_overviewItem || item == m_tocItem || item == m_indexItem)
        return;
    const QString url = fullUrl(provider, page);
    IPluginPageFactory *type = pageType(*page, url, true);

    IContent *&cover = kind == FrontCover ? m_frontCover : m_backCover;
    // A cover that exists already is kept and only gets the attributes of this item.
    if (!cover && type) {
        const int position = kind == FrontCover ? 0 : rootContent()->getContentCount();
        cover = Guarded_AddContent(rootContent(), position, type->CreateContent(url));
    }
    if (!cover)
        return;
    // Defaults that the item's own attributes may overrule in the next call, so they have to be
    // set before it.
    cover->AsObject()->setPreferredSide(kind == FrontCover ? "right" : "left");
    cover->AsObject()->setIndex(false);
    SetContentAttribute(cover->AsObject(), page, false);
    m_itemContents[item] = cover;
}

void CBookCoverOpf::UnInit(Kind kind)
{
    if (m_frontCover && (kind == All || kind == FrontCover))
        Guarded_DiscardContent(std::exchange(m_frontCover, nullptr));
    if (m_backCover && (kind == All || kind == BackCover))
        Guarded_DiscardContent(std::exchange(m_backCover, nullptr));
    // The size is unchanged; the event only gives the view's resize handling another run. The
    // event queue owns and deletes it.
    if (m_view)
        QCoreApplication::postEvent(m_view, new QResizeEvent(m_view->size(), m_view->size()));
}

// Ties the member that holds a page to its media type and kind, so that one set of functions
// serves all three pages.
const CIndexOpf::GeneratedPage CIndexOpf::OverviewPage {&CIndexOpf::m_overview, OverviewMediaType,
                                                        Overview};
const CIndexOpf::GeneratedPage CIndexOpf::TocPage {&CIndexOpf::m_toc, TocMediaType, Toc};
const CIndexOpf::GeneratedPage CIndexOpf::IndexPage {&CIndexOpf::m_index, IndexMediaType, Index};

void CIndexOpf::addSpecialPages(IContentProvider *provider)
{
    CBookCoverOpf::addSpecialPages(provider);
    IContent *root = rootContent();
    // Asked anew each time, because a page inserted ahead moves the main content. With every page
    // present the root becomes front cover, overview, contents, main content, index, back cover:
    // the contents goes in at 2, the index at 3 + 1 = 4.
    const auto mainPlace = [&] { return GetMainContent()->ContentIndex(root); };
    addGeneratedPage(OverviewPage, m_overviewItem, frontCover() ? 1 : 0, provider);
    addGeneratedPage(TocPage, m_tocItem, mainPlace(), provider);
    addGeneratedPage(IndexPage, m_indexItem, mainPlace() + 1, provider);
}

void CIndexOpf::addGeneratedPage(const GeneratedPage &page, int item, int position,
                                 IContentProvider *provider)
{
    if (item < 0)
        return;
    setGeneratedPage(page, true, position);
    if (IContent *content = this->*page.content)
        SetContentAttribute(content->AsObject(), provider->GetItem(item), flipdoc()->centerfold);
}

void CIndexOpf::setGeneratedPage(const GeneratedPage &page, bool on, int position)
{
    IContent *&content = this->*page.content;
    Guard();
    if (!on) {
        UnInit(page.kind);
    } else if (!content) {
        // Without a url the media type alone picks the page type. A page that exists already stays
        // where it is, whatever the position.
        content = Guarded_AddContent(rootContent(), position, {}, page.mediaType);
        if (content) {
            content->AsObject()->setIndex(false);
            // AddListener calls the page at once so that it can list the main pages; the page type
            // therefore has to make a content that is also a listener.
            GetMainContent()->AddListener(dynamic_cast<IContentListener *>(content));
        }
    }
    UnGuard();
}

void CIndexOpf::SetThumbnail(bool on, int position)
{
    setGeneratedPage(OverviewPage, on, position);
}

void CIndexOpf::SetTocContent(bool on, int position)
{
    setGeneratedPage(TocPage, on, position);
}

void CIndexOpf::SetIndexContent(bool on, int position)
{
    setGeneratedPage(IndexPage, on, position);
}

void CIndexOpf::UnInit(Kind kind)
{
    Guard();
    for (const GeneratedPage *page : {&OverviewPage, &TocPage, &IndexPage}) {
        if ((kind != All && kind != page->kind) || !(this->*page->content))
            continue;
        IContent *content = std::exchange(this->*page->content, nullptr);
        // Comes before the discard, since the main content holds a bare pointer to the listener
        // and calls it once more here.
        GetMainContent()->RemoveListener(dynamic_cast<IContentListener *>(content));
        Guarded_DiscardContent(content);
    }
    CBookCoverOpf::UnInit(kind);
    UnGuard();
}
