#include "viewer/pages/pageablecontentfactory.h"

#include "album/iopfpage.h"
#include "album/mediatypes.h"
#include "content/ccontent.h"
#include "content/ipluginpagefactory.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/flppage.h"
#include "viewer/pages/generatedpages.h"
#include "viewer/pages/htmlpage.h"

namespace
{

IPluginPageFactory *kindFor(const QString &mediaType)
{
    for (const auto &kind : CContent::PageFactories) {
        if (!mediaType.isEmpty() && kind->GetSupportedMime().contains(mediaType))
            return kind.get();
    }
    return nullptr;
}

} // namespace

void TPageableContentFactory::RegisterPageKinds()
{
    RegisterFactory(std::make_unique<TFlpPageType>());
    RegisterFactory(std::make_unique<THtmlPageType>());
    RegisterGeneratedPages();
}

IPluginPageFactory *TPageableContentFactory::KindOfPage(const IOpfPage &item)
{
    const QString webPage = QStringLiteral("text/html");
    const QString mediaType = item.getMediaType().toLower();
    IPluginPageFactory *const kind = kindFor(mediaType);
    // Some pictures, such as GIF, have no type of their own and count as web pages elsewhere.
    if (TUtil::IsImageFile(item.getHref()) && (!kind || mediaType == webPage))
        return kindFor(PageMediaType);
    if (kind)
        return kind;
    const QString extension = TPathUtil::ExtractExt(item.getHref()).mid(1);
    const QString usualType = TUtil::MediaTypeOfExtension(extension);
    return kindFor(usualType.isEmpty() && mediaType.isEmpty() ? webPage : usualType);
}
