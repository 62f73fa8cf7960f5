#pragma once

#include <QImage>
#include <QString>

#include <functional>

// Renders a page file (.flp) as a picture of that size, for thumbnails and the full-screen
// view; the folder of the page files sets it at start-up, before the first album is opened.
// An empty size asks for the page's own size. The page is drawn over the background; with a
// null one over white. Called on load threads and on the GUI thread, also at the same time:
// it works on values and pictures of its own. A null picture when nothing can be drawn.
using PageFileRenderer =
    std::function<QImage(const QString &path, const QImage &background, QSize size)>;

inline PageFileRenderer pageFileRenderer;

inline bool isPageFile(const QString &path)
{
    return path.endsWith(QLatin1String(".flp"), Qt::CaseInsensitive);
}
