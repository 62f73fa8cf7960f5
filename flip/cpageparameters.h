#pragma once

#include "content/cflipimage.h"
#include "content/cp.h"

#include <memory>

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
    // The page at page size. Leaves have one while that side is seen, labels included; the book
    // itself only needs one when the source below cannot be drawn as it is.
    std::unique_ptr<CFlipImage> picture;
    const QImage *source = nullptr; // the page's own picture, or its paper
    std::shared_ptr<CPageBackground> paper; // keeps the source
    int stamp = -1; // copiedRefresh() of the page image that the picture was taken from
};

// Lets the record show a page, or the half of a centerfold that lies on the page's side: with the
// source itself when the book is drawn from it and it fits, else with a copy.
void TakePicture(CPageParameters &page, const QImage &source);

// Lets the record show the page's present image and notes the stamp. GUI thread.
void SnapOrigImage(CPageParameters &page);
