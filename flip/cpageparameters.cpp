/*
 * Gives a page record a picture of exactly the page's size in dots: the source itself where it
 * already fits, otherwise a scaled copy of the part that belongs to the page.
 */
#include "flip/cpageparameters.h"

#include "content/cflipdoc.h"
#include "content/cpageimage.h"

#include <QPainter>

#include <algorithm>

void TakePicture(CPageParameters &page, const QImage &source)
{
    QRect part = source.rect();
    if (page.centerfold) { // the half that lies on the page's side
        // The width of one page in the source's own dots; it is where the two halves meet.
        const int pageWidth =
            page.agent->FlipdocGeometry().pictureWidth(false) * int(source.devicePixelRatio());
        if (page.agent->document()->liesLeft(page.pageNo))
            part.setWidth(std::min(pageWidth, part.width()));
        else
            part.setLeft(std::min(pageWidth, part.right()));
    }
    const QSize size = page.size * page.density;
    if (part == source.rect() && part.size() == size) {
        page.picture = {source, {}};
        return;
    }
    QImage picture = newPagePicture(size);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::SmoothPixmapTransform); // for one drawn for another size
    painter.drawImage(picture.rect(), source, part);
    painter.end();
    page.picture = {std::move(picture), {}};
}

void SnapOrigImage(CPageParameters &page)
{
    CPageImage *image = page.agent->image();
    // The lock spans picture and stamp, so that the stamp belongs to the very image taken. The
    // page must have an agent.
    image->Lock();
    TakePicture(page, *image->GetImage());
    page.stamp = image->copiedRefresh();
    image->UnLock();
}
