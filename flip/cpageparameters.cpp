#include "flip/cpageparameters.h"

#include "content/cflipdoc.h"
#include "content/cpageimage.h"

#include <QPainter>

#include <algorithm>

void TakePicture(CPageParameters &page, const QImage &source)
{
    QRect part = source.rect();
    if (page.centerfold) { // the half that lies on the page's side
        const int pageWidth =
            page.agent->FlipdocGeometry().pictureWidth(false) * int(source.devicePixelRatio());
        if (page.agent->document()->liesLeft(page.pageNo))
            part.setWidth(std::min(pageWidth, part.width()));
        else
            part.setLeft(std::min(pageWidth, part.right()));
    }
    if (page.draw && part == source.rect() && part.size() == page.size * page.density) {
        page.source = &source;
        return;
    }
    if (!page.picture)
        page.picture =
            std::make_unique<CFlipImage>(page.size.width(), page.size.height(), page.density);
    CFlipImage &picture = *page.picture;
    picture.Lock();
    if (part.size() == picture.GetImage()->size()) {
        picture.Paste(source, 0, 0, part.x(), part.y(), part.width(), part.height());
    } else { // drawn for another size
        QPainter painter(picture.GetImage());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(QRect({0, 0}, page.size), source, part);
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
