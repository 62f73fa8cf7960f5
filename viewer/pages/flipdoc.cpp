/*
 * Keeps the book in step with the album's package. AttachPackage copies the settings, marks the
 * covers and then hands over m_pages, through which the items are read; addSpecialPages notes in
 * m_contents which page belongs to which item id. Later changes to single items look up their
 * pages in that table and alter only the main content where they can; moves, sorting and changes
 * to covers detach the package and attach it again. The table holds plain pointers to the book's
 * contents, so it is cleared when they are discarded.
 */
#include "viewer/pages/flipdoc.h"

#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/ipluginpagefactory.h"
#include "viewer/album/opf.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/pageablecontentfactory.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/attributeset.h"
#include "viewer/settings/bookitems.h"
#include "viewer/settings/layoutitems.h"
#include "viewer/settings/painters.h"

#include <algorithm>
#include <optional>

namespace
{

// papersOnWeb looks through these; adoptSettings names the same four keys again, so a new paper
// has to go into both.
constexpr const char *Papers[] = {"book_background", "page_background", "right_page_background",
                                  "centerfold_page_background"};
const QRgb EmptyPageColour = qRgb(0xDF, 0xDF, 0xDF);

// The album's painter as the book draws it; nothing for a side without one.
std::optional<CBackground> background(const char *key)
{
    const auto *const item = TAttributeSet::Instance().Get<TPageBkgndItem>(key);
    const TPainter *const painter = item->painter();
    if (const auto *colour = dynamic_cast<const TColorPainter *>(painter))
        return CBackground(_EYesNo::Yes, int(TUtil::ColorOf(colour->Color).rgb()), {}, false);
    if (const auto *texture = dynamic_cast<const TTexturePainter *>(painter))
        return CBackground(_EYesNo::Yes, CBackground::Texture, texture->localFile(),
                           texture->Tiled);
    return std::nullopt;
}

void adoptStamp(CTextType &stamp, const TStampItem &item, bool isShown)
{
    // item.alignment is the index into this, so the order here must follow the values of that
    // setting.
    constexpr const char *Alignments[] = {"center", "inside", "outside"};
    stamp.shown = isShown;
    stamp.transparent = item.transparent;
    stamp.border = item.border;
    stamp.backColour = TUtil::ColorOf(item.backColor).rgb();
    stamp.fontColour = TUtil::ColorOf(item.fontColor).rgb();
    stamp.position = item.position == TStampItem::Top ? "top" : "bottom";
    stamp.alignment = Alignments[item.alignment];
    stamp.setFont(&item.font);
}

} // namespace

int TFlipDoc::Pages::Count() const
{
    return package ? int(package->GetContents().size()) : 0;
}

IOpfPage *TFlipDoc::Pages::GetItem(int index) const
{
    return index >= 0 && index < Count() ? package->GetContents()[size_t(index)].get() : nullptr;
}

QString TFlipDoc::Pages::getBasePath() const
{
    return package ? package->GetBaseFolder() : QString();
}

// m_pages is destroyed before the base class is, so the provider has to be let go here.
TFlipDoc::~TFlipDoc()
{
    SetContentProvider(nullptr); // while the pages still exist
}

IContent *TFlipDoc::contentOf(const QString &id) const
{
    return m_contents.value(id);
}

QString TFlipDoc::idOf(const IContent *content) const
{
    // Searches the values one by one, so it is slower than contentOf. The cast only fits the type
    // of the table; nothing is changed.
    return m_contents.key(const_cast<IContent *>(content));
}

QStringList TFlipDoc::papersOnWeb()
{
    QStringList addresses;
    for (const char *key : Papers) {
        const auto *const item = TAttributeSet::Instance().Get<TPageBkgndItem>(key);
        if (const auto *paper = dynamic_cast<const TTexturePainter *>(item->painter());
            paper && TPathUtil::IsUrl(paper->DisplayFile))
            addresses.append(paper->DisplayFile);
    }
    return addresses;
}

void TFlipDoc::adoptPapers()
{
    adoptSettings();
    adoptPageBackgrounds();
}

// The order matters: markCovers reads the package from m_pages, and the covers must bear their
// attributes before the provider is handed over. The package must not be null.
void TFlipDoc::AttachPackage(TOpf *package)
{
    m_pages.package = package;
    adoptSettings();
    markCovers();
    SetContentProvider(&m_pages);
}

void TFlipDoc::DetachPackage()
{
    // The provider goes first and the package last, so that no step between finds m_pages without
    // its items. The table is cleared once the contents it points to are discarded.
    SetContentProvider(nullptr);
    UnInit(All);
    GetMainContent()->DiscardContents(true);
    m_contents.clear();
    m_pages.package = nullptr;
}

// The first and the last item are the covers, whatever the package says of them.
void TFlipDoc::markCovers()
{
    const auto &items = m_pages.package->GetContents();
    if (items.empty())
        return;
    const bool isStandard = TAttribute::Instance().GetValue("standard_direction").toBool();
    // The back is set first, so an album with a single item ends up with the side of a front
    // cover: right in the standard direction.
    items.back()->SetAttribute("pageside", isStandard ? "left" : "right");
    items.front()->SetAttribute("pageside", isStandard ? "right" : "left");
    for (TContent *cover : {items.front().get(), items.back().get()}) {
        cover->SetAttribute("index", "no");
        cover->RemoveAttribute("centerfold");
    }
}

void TFlipDoc::adoptSettings()
{
    const TAttributeSet &set = TAttributeSet::Instance();
    CFlipdoc &book = *flipdoc();
    book.SetStandardDirection(TAttribute::Instance().GetValue("standard_direction").toBool());
    book.setEmptyPageColour(EmptyPageColour);

    const auto &inset = *set.Get<TPageInset>("page_inset");
    book.pageInset->top = inset.top; // the setters have the editor's limits
    book.pageInset->bottom = inset.bottom;
    book.pageInset->inner = inset.inner;
    book.pageInset->outer = inset.outer;
    book.centerfold = inset.centerfold;

    if (const auto ground = background("book_background"))
        book.bookBackground->setAttribute(&*ground);
    const auto left = background("page_background");
    const auto right = background("right_page_background");
    const auto centre = background("centerfold_page_background");
    book.setPageBackgnd(left ? &*left : nullptr);
    book.setRightPageBackgnd(right ? &*right : nullptr);
    book.setCenterfoldPageBackgnd(centre ? &*centre : nullptr);

    book.flippingSound = set.Get<TMiscellaneous>("miscellaneous")->flippingSound;
    book.flippingSpeed = set.Get<TFlippingSpeed>("flip_speed")->middle;

    const auto &fileName = *set.Get<TFileName>("file_name");
    adoptStamp(*book.fileNameStamp, fileName, fileName.shown != TFileName::Hidden);
    book.fileNameStamp->extension = fileName.shown == TFileName::WithExtension;
    const auto &pageNumber = *set.Get<TPageNumber>("page_number");
    adoptStamp(*book.pageNumberStamp, pageNumber, pageNumber.shown);
    book.pageNumberStamp->kind = 1;
}

IPluginPageFactory *TFlipDoc::pageType(const IOpfPage &page, const QString &, bool) const
{
    // ContentInserted asks the same function, so a page is of the same kind whether the whole book
    // is built or one item is added.
    return TPageableContentFactory::KindOfPage(page);
}

void TFlipDoc::addSpecialPages(IContentProvider *provider)
{
    CIndexOpf::addSpecialPages(provider);
    const QHash<int, IContent *> generated {{m_overviewItem, overviewContent()},
                                            {m_tocItem, tocContent()},
                                            {m_indexItem, indexContent()}};
    m_contents.clear();
    // An item whose place in m_itemContents is null may be one of the generated pages: if place 2
    // is null and m_tocItem is 2, the item gets tocContent(). With neither, it stays out of the
    // table and contentOf gives null for it.
    for (int i = 0; i < m_itemContents.size(); ++i) {
        if (IContent *const content =
                m_itemContents.at(i) ? m_itemContents.at(i) : generated.value(i))
            m_contents.insert(provider->GetItem(i)->getId(), content);
    }
    adoptCover(frontCover(), true);
    adoptCover(backCover(), false);
}

// A cover without a picture or colour of its own gets that of the settings.
void TFlipDoc::adoptCover(IContent *cover, bool isFront)
{
    CContent *const page = cover ? cover->AsObject() : nullptr;
    // The cover is left alone when its background is of another kind, such as a colour, or when
    // its picture file exists. An empty or missing file is what lets the settings in.
    if (!page || page->backgroundKind() != CContent::PictureBackground
        || (!page->getResourceFile().isEmpty() && TPathUtil::PathExists(page->getResourceFile())))
        return;
    const auto &covers = *TAttributeSet::Instance().Get<TBookCover>("book_cover");
    const TBookCover::Cover &setting = isFront ? covers.front : covers.back;
    if (!setting.picture.trimmed().isEmpty() && TPathUtil::PathExists(setting.picture))
        page->setBackground(setting.picture, setting.tiled, CContent::PictureBackground);
    else
        page->setBackground({}, false, int(TUtil::ColorOf(setting.colour).rgb()));
}

void TFlipDoc::ContentInserted(TContent *content, const QString &nextId)
{
    IPluginPageFactory *const kind = TPageableContentFactory::KindOfPage(*content);
    if (!kind)
        return;
    IContent *const main = GetMainContent();
    IContent *parent = nullptr;
    IContent *const next = contentOf(nextId);
    const int index = next ? next->ContentIndex(parent) : -1;
    IContent *const page = kind->CreateContent(content->GetAbsoluteURL());
    SetContentAttribute(page->AsObject(), content, flipdoc()->centerfold);
    // The index counts only if the next page lies in the main content. With 8 pages there and the
    // next one at index 3, the new page goes in at 3; before the back cover, or with no next page,
    // it goes to the end, at 8.
    Guarded_AddContent(main, parent == main ? index : main->getContentCount(), page);
    m_contents.insert(content->GetID(), page);
}

void TFlipDoc::ContentDeleted(const QString &id)
{
    // The entry goes even when the page lies outside the main content, where it is not removed
    // from the book.
    IContent *const content = m_contents.take(id);
    if (content && content->getParentContent() == GetMainContent())
        Guarded_RemoveContent(GetMainContent(), content);
}

void TFlipDoc::ContentMoved(const QString &, const QString &)
{
    rebuild();
}

void TFlipDoc::ContentsSorted(TContent::SortKind, bool)
{
    rebuild();
}

void TFlipDoc::ContentHrefChanged(TContent *content, const QString &)
{
    ContentReplaced(content, content->GetID());
}

void TFlipDoc::ContentReplaced(TContent *content, const QString &oldId)
{
    const IContent *const page = contentOf(oldId);
    if (!page || page->getParentContent() != GetMainContent()) { // a cover, or none until now
        rebuild();
        return;
    }
    const auto &items = m_pages.package->GetContents();
    const auto next = std::find_if(items.cbegin(), items.cend(),
                                   [content](const auto &item) { return item.get() == content; })
        + 1;
    Guard();
    // Deleting comes first: ContentHrefChanged passes the same id for old and new, and the other
    // way round the table would lose the new page.
    ContentDeleted(oldId);
    ContentInserted(content, next == items.cend() ? QString() : (*next)->GetID());
    UnGuard();
}

void TFlipDoc::rebuild()
{
    // DetachPackage sets m_pages.package to null, so it is kept here. AttachPackage then marks the
    // covers anew, as other items may be first and last now.
    TOpf *const package = m_pages.package;
    DetachPackage();
    AttachPackage(package);
}
