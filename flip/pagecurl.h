#pragma once

#include <QImage>
#include <QPoint>
#include <QRect>
#include <QRgb>

#include <array>
#include <vector>

// The page curl itself: how a turning leaf is bent at a position, and how a page's picture is laid
// onto that shape. Plain calculations on pixels, for any thread.

// Where the book lies in the raster that the leaves are drawn into.
struct CurlBook {
    int spineX = 0;
    int pageBottom = 0; // first row below the pages
    int pageWidth = 0;
    int pageHeight = 0;
    int density = 1; // columns and rows of the raster for each pixel of the screen

    int range() const { return 2 * pageWidth; }
    int pageTop() const { return pageBottom - pageHeight; }
};

// A leaf at one position. Its picture fills a column for each entry of top, in which it is shifted
// down to that row; column and row 0 are the raster's.
struct LeafShape {
    QPoint corner; // the free bottom corner
    bool onRight = false; // of the spine
    std::array<QPoint, 3> topEdge; // its control points, from left to right
    int left = 0; // column of the first entry
    std::vector<float> top;

    int right() const { return left + int(top.size()); } // first column behind it
};

QPoint FlipTipPosition(const CurlBook &book, int position);
float FlipCurvHeight(const CurlBook &book, int position); // how far a leaf bulges, 0 to 0.383
LeafShape leafShape(const CurlBook &book, int position);

// The row of a curve through three control points in each column that it crosses.
std::vector<float> curveRows(const std::array<QPoint, 3> &points);

// Which column of a picture each of the leaf's columns shows.
std::vector<float> columnMap(int pictureWidth, int columns);

// A page as a leaf shows it, with 32 bits for a pixel. The page's own picture shares its pixels:
// only the rows that have labels are copies.
struct LeafPicture {
    struct Rows {
        int first;
        QImage pixels;
    };

    QImage page;
    std::vector<Rows> labelled; // in place of the page's own; at its density

    const QRgb *row(int y) const;
};

// Lays the picture onto the leaf, a few bands of rows at once, but for its first row: there the
// edge mixes with what lies behind the leaf. Leaves out what the leaf above hides, if there is one:
// that has to be drawn next. The target has 32 bits for a pixel.
void warpPicture(QImage &target, const LeafPicture &picture, const LeafShape &leaf,
                 const LeafShape *above);

// A smooth line along the rows of a curve, shifted down.
void drawCurve(QImage &target, int left, const std::vector<float> &rows, int shift, QRgb colour,
               int width = 1);
