/*
 * Lists the makers of material sheets. They take a size in pixels, one or more colours and a seed
 * that selects the variant, and hand back a Surface by value, with colours and relief still
 * separate for further work.
 */
#pragma once

#include "surface.h"

// What papers, covers and table tops are made of. Each gives a seamless sheet.
Surface cloth(int width, int height, const QColor &colour, quint32 seed);
Surface leather(int width, int height, const QColor &colour, quint32 seed);
Surface fur(int width, int height, const QColor &colour, quint32 seed);
Surface metal(int width, int height, const QColor &colour, quint32 seed);
Surface felt(int width, int height, const QColor &colour, quint32 seed);
Surface wood(int width, int height, const QColor &light, const QColor &dark, quint32 seed);
// The list must not be empty; its order is the order of the bands.
Surface marbled(int width, int height, const QList<QColor> &inks, quint32 seed);
Surface flowered(int width, int height, const QColor &ground, quint32 seed);
Surface damask(int width, int height, const QColor &colour, quint32 seed);
Surface circuit(int width, int height, const QColor &colour, const QColor &traces, quint32 seed);
Surface paper(int width, int height, const QColor &colour, quint32 seed);
