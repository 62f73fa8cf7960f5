#pragma once

#include <QImage>
#include <QString>

// Pictures of page and book backgrounds, each read once; bounded by their size in memory.
class CImageCache
{
public:
    static QImage getImage(const QString &path); // null when the file cannot be read
    static void clear();
};

// Thumbnails that no overview page shows at the moment.
class CThumbnailCache
{
public:
    static void Init(int capacity);
    static QImage getImage(const QString &path); // takes it out; null when there is none
    static void setImage(const QString &path, const QImage &picture); // a null one removes it
    static void clear();
};
