#include "content/cimagecache.h"

#include "Kernel/pictures.h"

#include <QCache>
#include <QList>

#include <algorithm>

namespace
{

// Room for a few textures or one photograph of 24 megapixels.
constexpr qsizetype PictureBytes = 100 * 1024 * 1024;

QCache<QString, QImage> &pictures()
{
    static QCache<QString, QImage> cache(PictureBytes);
    return cache;
}

struct Thumbnail {
    QString path;
    QImage picture;
};
QList<Thumbnail> thumbnails; // in the order in which they came
qsizetype thumbnailCapacity = 0;

auto findThumbnail(const QString &path)
{
    return std::find_if(thumbnails.begin(), thumbnails.end(),
                        [&path](const Thumbnail &thumbnail) { return thumbnail.path == path; });
}

} // namespace

QImage CImageCache::getImage(const QString &path)
{
    if (const QImage *known = pictures().object(path))
        return *known;
    const QImage picture = ReadPicture(path);
    if (!picture.isNull())
        pictures().insert(path, new QImage(picture), picture.sizeInBytes());
    return picture;
}

void CImageCache::clear()
{
    pictures().clear();
}

void CThumbnailCache::Init(int capacity)
{
    thumbnailCapacity = capacity;
}

QImage CThumbnailCache::getImage(const QString &path)
{
    const auto found = findThumbnail(path);
    if (found == thumbnails.end())
        return {};
    QImage picture = found->picture;
    thumbnails.erase(found);
    return picture;
}

void CThumbnailCache::setImage(const QString &path, const QImage &picture)
{
    if (const auto found = findThumbnail(path); found != thumbnails.end())
        thumbnails.erase(found);
    if (picture.isNull())
        return;
    if (thumbnails.size() > thumbnailCapacity)
        thumbnails.removeLast(); // the newest makes room: the front of the book stays ready
    thumbnails.append({path, picture});
}

void CThumbnailCache::clear()
{
    thumbnails.clear();
}
