#pragma once

#include "content/cflipimage.h"
#include "content/cp.h"

#include <memory>

// The picture of a page that is drawn. Each turn needs some, so a few are kept for the next one:
// new memory of that size takes longer than the drawing. GUI thread.
struct KeepPageCopy {
    void operator()(CFlipImage *picture) const;
};
using PageCopy = std::unique_ptr<CFlipImage, KeepPageCopy>;
PageCopy newPageCopy(int width, int height); // whatever was drawn there before
void reservePageCopies(int width, int height); // for the next turn

// One page as the book or a turning leaf shows it: who it is, what is held for it, and the
// picture to draw from. CCustomFlipview::PreparePageParam fills it. Made, filled and destroyed
// on the GUI thread; the animation thread may swap whole records and read numbers and picture.
struct CPageParameters {
    bool draw = false; // prepared for the book itself, not for a turning leaf
    int pageNo = 0;
    bool centerfold = false;
    CP *agent = nullptr; // null for an empty page and beside the closed book
    CImageHold image; // empty when the page has no usable picture yet
    CWidgetHold widget; // leaves only: the page that shows when the leaf has landed
    PageCopy picture; // the page at page size, without labels; null: no page
    int stamp = -1; // copiedRefresh() of the page image that the picture was taken from
};

// Copies a page, or the half of a centerfold that lies on the page's side, into the record's
// picture.
void TakePicture(CPageParameters &page, const QImage &source);

// Copies the page's present image into the record's picture, which it must have, and notes the
// stamp. GUI thread.
void SnapOrigImage(CPageParameters &page);
