#include "flip/cpageparameters.h"

#include "content/cflipdoc.h"
#include "content/cpageimage.h"

#include <QPainter>

#include <algorithm>
#include <array>
#include <vector>

namespace
{

constexpr size_t KeptPictures = 4; // a leaf and the book under it need four

std::vector<std::unique_ptr<CFlipImage>> &keptPictures()
{
    static std::vector<std::unique_ptr<CFlipImage>> pictures;
    return pictures;
}

} // namespace

void KeepPageCopy::operator()(CFlipImage *picture) const
{
    std::unique_ptr<CFlipImage> owned(picture);
    if (keptPictures().size() < KeptPictures)
        keptPictures().push_back(std::move(owned));
}

PageCopy newPageCopy(int width, int height)
{
    auto &kept = keptPictures();
    const auto fits = [width, height](const auto &picture) {
        return picture->width() == width && picture->height() == height;
    };
    if (!std::all_of(kept.begin(), kept.end(), fits)) // of the size before
        kept.clear();
    if (kept.empty())
        return PageCopy(new CFlipImage(width, height));
    PageCopy picture(kept.back().release());
    kept.pop_back();
    return picture;
}

void reservePageCopies(int width, int height)
{
    std::array<PageCopy, KeptPictures> pictures;
    for (PageCopy &picture : pictures)
        picture = newPageCopy(width, height);
}

void TakePicture(CPageParameters &page, const QImage &source)
{
    QRect part = source.rect();
    if (page.centerfold) { // the half that lies on the page's side
        const int pageWidth = page.agent->FlipdocGeometry().pictureWidth(false);
        if (page.agent->document()->liesLeft(page.pageNo))
            part.setWidth(std::min(pageWidth, part.width()));
        else
            part.setLeft(std::min(pageWidth, part.right()));
    }
    CFlipImage &picture = *page.picture;
    picture.Lock();
    if (part.size() == picture.GetImage()->size()) {
        picture.Paste(source, 0, 0, part.x(), part.y(), part.width(), part.height());
    } else { // drawn for another size
        QPainter painter(picture.GetImage());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(picture.GetImage()->rect(), source, part);
    }
    picture.UnLock();
}

void SnapOrigImage(CPageParameters &page)
{
    CPageImage *image = page.agent->image();
    image->Lock();
    TakePicture(page, *image->GetImage());
    page.stamp = image->copiedRefresh();
    image->UnLock();
}
