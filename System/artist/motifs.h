#pragma once

#include <QPainter>
#include <QPainterPath>

#include <functional>

// What all signs are put together from, so that they stay one family: one set of colours, one
// outline, and the things an album program is about.

inline const QColor Ink("#2f4560");
inline const QColor Cover("#3f73a8");
inline const QColor CoverLight("#6fa0d0");
inline const QColor Leaf("#ffffff");
inline const QColor LeafShade("#dfe5ea");
inline const QColor Gold("#e9a93c");
inline const QColor GoldLight("#f8d489");
inline const QColor Red("#d25b41");
inline const QColor Green("#6da35b");
inline const QColor Sky("#a9d0ec");

QPen line(const QColor &colour, qreal width = 1.5);
void shape(QPainter &p, const QPainterPath &path, const QBrush &fill, qreal width = 1.5);
QLinearGradient fall(const QRectF &rect, const QColor &top, const QColor &bottom);
QPainterPath box(const QRectF &rect, qreal radius = 1.5);

void sheet(QPainter &p, const QRectF &r, qreal fold);
void photo(QPainter &p, const QRectF &r, bool hasBorder = true);
void openBook(QPainter &p, const QRectF &r);
void album(QPainter &p); // an open book with a picture and text, in a square of 40
void closedBook(QPainter &p, const QRectF &r);
void folder(QPainter &p, const QRectF &r, const std::function<void()> &inside = {});
void star(QPainter &p, const QPointF &centre, qreal size);
// The head points the way the curve ends.
void arrow(QPainter &p, const QPainterPath &way, const QColor &colour, qreal width = 3,
           qreal head = 5.5);
void disc(QPainter &p, const QPointF &centre, qreal radius);
void flame(QPainter &p, const QPointF &foot, qreal size);
// Letters as large as the rectangle allows.
void letter(QPainter &p, const QRectF &r, const QString &text, const QColor &colour,
            bool isBold = true, bool isItalic = false);
void notes(QPainter &p);
void clockFace(QPainter &p, const QPointF &centre, qreal radius);
void turningLeaf(QPainter &p, const QRectF &r);
void pointer(QPainter &p, const QPointF &tip, qreal size);
void bookshelf(QPainter &p, const QRectF &r); // two boards with books
// Its jaw at the upper left end.
void spanner(QPainter &p, const QPointF &jaw, qreal size);
void magnifier(QPainter &p, const QPointF &centre, qreal radius);
void pencil(QPainter &p, const QPointF &tip, qreal size); // from the upper right
