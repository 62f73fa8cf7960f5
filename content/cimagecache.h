#pragma once

#include <QDateTime>
#include <QImage>
#include <QString>

// Pictures of page and book backgrounds, each read once; bounded by their size in memory.
class CImageCache
{
public:
    // Null when the file cannot be read. Tiled ones are whole, stretched ones as large as the
    // screen needs: a few photographs would fill the cache.
    static QImage getImage(const QString &path, bool tiled);
    static void clear();
};

// Tells whether a file is still the one that was read.
struct FileStamp {
    QDateTime changed;
    qint64 size = -1;

    static FileStamp of(const QString &path);
    bool operator==(const FileStamp &) const = default;
};

// Thumbnails that no overview page shows at the moment, each for its file as it was then.
class CThumbnailCache
{
public:
    static void Init(int capacity);
    // Takes it out; null when there is none for this state of the file.
    static QImage getImage(const QString &path, const FileStamp &file);
    static void setImage(const QString &path, const FileStamp &file, const QImage &picture);
    static void remove(const QString &path);
    static void clear();
};
