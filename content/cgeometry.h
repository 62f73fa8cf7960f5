#pragma once

#include <QPoint>
#include <QRect>

class CBookInset;
class CPageInset;

// Where the book, its pages and their contents lie, in pixels. The document keeps one; every
// view has a copy moved to where its book lies. A plain value.
//
// Screens of high resolution have more dots than pixels. Pictures of pages are made in dots.
class CGeometry
{
public:
    int changeCount = 0; // grows with every computation
    int density = 1; // dots for each pixel, across and down; rounded up
    int frameWidth = 0;
    int frameHeight = 0;
    int pageWidth = 0;
    int pageHeight = 0;
    int bothPagesSpan = 0; // right minus left edge of bothPages
    int contentWidth = 0;
    int contentHeight = 0;
    int bothContentsSpan = 0;
    int spineX = 0;
    int pagesBottom = 0; // first row below the pages
    QRect leftPage;
    QRect rightPage;
    QRect bothPages;
    QRect leftContent;
    QRect rightContent;
    QRect bothContents;
    QPoint leftContentOrigin; // within its page
    QPoint rightContentOrigin;

    void ComputeByBookFrame(int width, int height, const CBookInset &book, const CPageInset &page);
    void AdjustClientRelativeValues(QPoint offset);

    // Sizes of one page's picture and content; a centerfold covers both pages.
    int pictureWidth(bool centerfold) const;
    int widgetWidth(bool centerfold) const;
    QPoint contentOrigin(bool liesLeft) const; // within the page
};
