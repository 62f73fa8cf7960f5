/*
 * Turns one location of the album into a page of items. ReadAlbumPage tells three cases apart: no
 * content, a single picture or media sign, and a page file, whose text TFLPLayoutManager parses
 * and PageBuilder turns into items one by one. Files are found through LocalFileOf, which gives a
 * file on disk, a copy in the cache or a fresh download. The WebFiles value is passed down to
 * these look-ups, so the caller's one choice decides whether reading may wait for a server.
 */
#include "viewer/pages/albumpage.h"

#include "flp/cannoitem.h"
#include "flp/cimageitem.h"
#include "Kernel/files.h"
#include "Kernel/pagetext.h"
#include "viewer/files/httpclient.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/cropmask.h"
#include "viewer/pages/flplayout.h"

#include <QFileInfo>

namespace
{

using Watermark = std::shared_ptr<const TWatermark>;

// The mark counts anywhere in the page's text. A copy that is no page file, or cannot be read,
// counts as unmarked and goes on being used.
bool wantsNoCache(const QString &copy)
{
    return isPageFile(copy)
        && ReadLocalText(copy).value_or(QString()).contains(
            QStringLiteral("<!--pragma: no-cache-->"), Qt::CaseInsensitive);
}

// Pages from the web cannot tell their letters: their pictures lie elsewhere.
std::optional<QString> readText(const QString &location, WebFiles web)
{
    const QString file = LocalFileOf(location, web);
    if (file.isEmpty())
        return std::nullopt;
    return TPathUtil::IsUrl(location) ? ReadLocalText(file) : ReadPageText(file);
}

// What a page shows of a file: sounds and videos have a sign.
QString shownFile(const QString &location, WebFiles web)
{
    // Judged by the name before any look-up, so showing the sign of a sound on the web does not
    // fetch the sound.
    if (TUtil::IsAudioFile(location))
        return TPathUtil::GetMidiIconPicture();
    if (TUtil::IsVideoFile(location))
        return TPathUtil::GetVideoPicture();
    const QString file = LocalFileOf(location, web);
    return file.isEmpty() ? location : file; // a missing one has a sign, too
}

void addWatermark(CImageItem &item, const Watermark &watermark, const QColor &seeThrough)
{
    if (!watermark || item.file().startsWith(u':')) // not on our own signs
        return;
    // Zero stands for no see-through colour. It cannot be mistaken for black, because rgb() sets
    // the alpha byte: black is 0xFF000000.
    const QRgb colour = seeThrough.isValid() ? seeThrough.rgb() : QRgb(0);
    // The function holds its own share of the watermark, which thus lives as long as the item may
    // call it.
    item.setFinish([watermark, colour](QImage &picture, double scale) {
        watermark->ApplyToBitmap(picture, scale, colour);
    });
}

// Makes the items of one page file.
class PageBuilder
{
public:
    // The watermark is kept by reference, so a builder must not outlive the one it is given.
    PageBuilder(const QString &location, const Watermark &watermark, WebFiles web)
        : m_folder(TPathUtil::ExtractPath(location))
        , m_watermark(watermark)
        , m_web(web)
    {
    }

    QString resolve(const QString &reference) const
    {
        return reference.isEmpty() ? QString() : TPathUtil::CombinePath(m_folder, reference);
    }

    std::unique_ptr<CItem> operator()(const TImageItem &image) const
    {
        const QString location = resolve(image.source);
        auto item = std::make_unique<CImageItem>(shownFile(location, m_web), image.rect);
        if (!TUtil::IsMediaFile(location) && !TUtil::IsIconFile(location))
            item->setTransparentColor(image.transparentColor);
        // A width of 0 still turns the effect on; only a missing width turns it off.
        item->setEdge(image.edgeWidth.has_value(), image.edgeWidth.value_or(0));
        item->setShadow(image.shadowWidth.has_value(), image.shadowWidth.value_or(0));
        item->setFrame(image.frame);
        if (!image.cropFile.isEmpty())
            item->setMask(ReadCropMask(LocalFileOf(resolve(image.cropFile), m_web)));
        addWatermark(*item, m_watermark, image.transparentColor);
        // A link in the page wins over playing: a sound with a link leads to the link's target.
        const bool isSign = TUtil::IsMediaFile(location) && image.link.isEmpty();
        item->link = isSign ? location : resolveLink(image.link); // a click on its sign plays it
        return item;
    }

    // Null means that there is no text to show, and readPageFile then leaves the item out. A text
    // file named by the page replaces the text in it, even when it cannot be read.
    std::unique_ptr<CItem> operator()(const TAnnoItem &text) const
    {
        QString rtf = text.rtf;
        if (!text.rtfFile.isEmpty())
            rtf = readText(resolve(text.rtfFile), m_web).value_or(QString());
        if (rtf.isEmpty())
            return nullptr;
        auto item = std::make_unique<CAnnoItem>(text.backColor, rtf, text.rect);
        item->transparent = text.transparent;
        item->translucent = text.translucent;
        item->link = resolveLink(text.link);
        return item;
    }

private:
    // Joined to the page's folder, a mail or FTP address would be spoilt, so it stays as written.
    QString resolveLink(const QString &link) const
    {
        const bool isMailOrFtp = link.contains(QStringLiteral("mailto:"), Qt::CaseInsensitive)
            || link.contains(QStringLiteral("ftp:"), Qt::CaseInsensitive);
        return isMailOrFtp ? link : resolve(link);
    }

    const QString m_folder;
    const Watermark &m_watermark;
    const WebFiles m_web;
};

void readPageFile(AlbumPage &result, const QString &location, const QString &text, QSize pageSize,
                  const Watermark &watermark, WebFiles web)
{
    const TLayoutPage layout = TFLPLayoutManager(pageSize).Parse(text);
    const PageBuilder builder(location, watermark, web);
    std::vector<std::unique_ptr<CItem>> items;
    for (const auto &item : layout.items) {
        if (auto made = std::visit(builder, item))
            items.push_back(std::move(made));
    }
    result.page.adopt(layout.size, std::move(items));
    result.page.backgroundColor = layout.backgroundColor;
    result.page.backgroundPicture = LocalFileOf(builder.resolve(layout.backgroundImage), web);
    result.isNewer = layout.isNewer;
}

} // namespace

QString LocalFileOf(const QString &location, WebFiles web)
{
    if (!TPathUtil::IsUrl(location)) {
        const QString file = FindFile(TPathUtil::NormalizePath(location));
        return QFileInfo(file).isFile() ? file : QString();
    }
    const QString copy = TPathUtil::GetCacheFileName(location);
    // A marked copy is passed over and fetched anew to the same place. When that fails, or may not
    // be tried, the result is empty although the copy exists.
    if (QFileInfo::exists(copy) && !wantsNoCache(copy))
        return copy;
    // An album with many pictures of a silent server would not show any page for minutes.
    const int wait = web == WebFiles::Fetched ? THttpClient::GrantWait(location) : 0;
    return wait > 0 && TUtil::DownloadFile(location, copy, wait) ? copy : QString();
}

AlbumPage ReadAlbumPage(const QString &location, QSize pageSize,
                        const std::shared_ptr<const TWatermark> &watermark, WebFiles web)
{
    AlbumPage result;
    CFlpPage &page = result.page;
    if (location.isEmpty() || location.endsWith(u'/')) // a page without content
        return result;
    if (!TPathUtil::IsPageFile(location)) {
        page.SetStandAloneImage(shownFile(location, web));
        // The cast relies on SetStandAloneImage having put a CImageItem first.
        addWatermark(static_cast<CImageItem &>(*page.items.front()), watermark, {});
        if (TUtil::IsMediaFile(location))
            page.items.front()->link = location; // a click on its sign plays it
        return result;
    }
    const auto text = isPageFile(location) ? readText(location, web) : std::nullopt;
    // Text that is empty still makes a page; only a failed reading gets a sign.
    if (text)
        readPageFile(result, location, *text, pageSize, watermark, web);
    else if (!isPageFile(location) || TPathUtil::PathExists(location)) // it is there, or remote
        page.setUnreadable(QImage(TPathUtil::GetInvalidPagePicture()));
    else
        page.setUnreadable(QImage(TPathUtil::GetPageNotFoundPicture()));
    return result;
}
