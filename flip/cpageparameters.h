#pragma once

#include "content/cp.h"
#include "flip/pagecurl.h"

// One page as the book or a turning leaf shows it: who it is, what is held for it, and the
// picture to draw from. CCustomFlipview::PreparePageParam fills it. Made, filled and destroyed
// on the GUI thread; the animation thread may swap whole records, read numbers and picture, and
// drop the picture.
struct CPageParameters {
    bool draw = false; // prepared for the book itself, not for a turning leaf
    int pageNo = 0;
    bool centerfold = false;
    QSize size; // of the page; empty: no page
    int density = 1; // dots for each pixel
    CP *agent = nullptr; // null for an empty page and beside the closed book
    CImageHold image; // empty when the page has no usable picture yet
    CWidgetHold widget; // leaves only: the page that shows when the leaf has landed
    // The page at page size, or its paper. Leaves have one while that side is seen.
    LeafPicture picture;
    int stamp = -1; // copiedRefresh() of the page image that the picture was taken from
};

// Lets the record show a page, or the half of a centerfold that lies on the page's side.
void TakePicture(CPageParameters &page, const QImage &source);

// Lets the record show the page's present image and notes the stamp. GUI thread.
void SnapOrigImage(CPageParameters &page);
