/*
 * Works out, in whole pixels, where the two pages of an open book and their contents lie in a
 * frame. ComputeByBookFrame places spine and pages from fractions of the frame, takes off the
 * margins and leaves the rest to deriveContents. AdjustClientRelativeValues then moves the
 * finished result, so it comes second.
 */
#include "content/cgeometry.h"

#include "album/attributeitems.h"

#include <cmath>

namespace
{

// The margins of a page around its content, in pixels.
struct Margins {
    int inner;
    int outer;
    int top;
    int bottom;

    // Rounded up, so a margin is never narrower than its fraction asks: 0.1 of a page 451 wide is
    // 45.1 and gives 46.
    Margins(const CPageInset &inset, double pageWidth, double pageHeight)
        : inner(int(std::ceil(pageWidth * inset.inner)))
        , outer(int(std::ceil(pageWidth * inset.outer)))
        , top(int(std::ceil(pageHeight * inset.top)))
        , bottom(int(std::ceil(pageHeight * inset.bottom)))
    {
    }
};

// Everything that follows from the two pages, the content size and the margins.
void deriveContents(CGeometry &g, const Margins &margins)
{
    const QSize contentSize(g.contentWidth, g.contentHeight);
    g.leftContentOrigin = {margins.outer, margins.top};
    g.rightContentOrigin = {margins.inner, margins.top};
    g.bothPages = QRect(g.leftPage.topLeft(), g.rightPage.bottomRight());
    g.leftContent = QRect(g.leftPage.topLeft() + g.leftContentOrigin, contentSize);
    g.rightContent = QRect(g.rightPage.topLeft() + g.rightContentOrigin, contentSize);
    g.bothContents = QRect(g.leftContent.topLeft(), g.rightContent.bottomRight());
    // QRect::right() is the last column inside, so a span is one less than the width: columns 50
    // to 951 span 901 but are 902 wide.
    g.bothPagesSpan = g.bothPages.right() - g.bothPages.left();
    g.bothContentsSpan = g.bothContents.right() - g.bothContents.left();
}

} // namespace

void CGeometry::ComputeByBookFrame(int width, int height, const CBookInset &book,
                                   const CPageInset &page)
{
    frameWidth = width;
    frameHeight = height;
    spineX = width / 2 + 1;
    pagesBottom = int(std::floor(height * (1 - book.bottom)));
    const int top = int(std::floor(book.top * height));
    pageHeight = pagesBottom - top;
    // For a width of 1000 and a side of 0.05 the spine is at 501 and a page is 501 - 50 = 451
    // wide.
    pageWidth = int(spineX - std::floor(book.side * width));
    leftPage = QRect(spineX - pageWidth, top, pageWidth, pageHeight);
    rightPage = QRect(spineX, top, pageWidth, pageHeight);

    const Margins margins(page, pageWidth, pageHeight);
    contentWidth = pageWidth - margins.inner - margins.outer;
    contentHeight = pageHeight - margins.top - margins.bottom;
    deriveContents(*this, margins);
    ++changeCount;
}

// Adds to the present place, so a second call moves everything again. The content origins stay, as
// they count from their page.
void CGeometry::AdjustClientRelativeValues(QPoint offset)
{
    spineX += offset.x();
    pagesBottom += offset.y();
    for (QRect *rect :
         {&leftPage, &rightPage, &bothPages, &leftContent, &rightContent, &bothContents})
        rect->translate(offset);
}

int CGeometry::pictureWidth(bool centerfold) const
{
    return centerfold ? bothPages.width() : pageWidth;
}

int CGeometry::widgetWidth(bool centerfold) const
{
    return centerfold ? bothContentsSpan : contentWidth;
}

QPoint CGeometry::contentOrigin(bool liesLeft) const
{
    return liesLeft ? leftContentOrigin : rightContentOrigin;
}
