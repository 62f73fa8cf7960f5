/*
 * Keeps background pictures and parked thumbnails in memory so that files are not read again.
 * CImageCache fills a cache limited by bytes, while CThumbnailCache works on a short list whose
 * entries move: getImage takes one out, and the caller hands it back with setImage. A FileStamp of
 * change time and size decides whether a thumbnail still fits its file.
 */
#include "content/cimagecache.h"

#include "Kernel/pictures.h"

#include <QCache>
#include <QFileInfo>
#include <QGuiApplication>
#include <QList>
#include <QScreen>

#include <algorithm>

namespace
{

// Room for a dozen pictures as large as the screen, or one photograph of 24 megapixels.
constexpr qsizetype PictureBytes = 100 * 1024 * 1024;

QCache<QString, QImage> &pictures()
{
    static QCache<QString, QImage> cache(PictureBytes);
    return cache;
}

QSize screenPixels()
{
    const QScreen *const screen = QGuiApplication::primaryScreen();
    return screen->size() * screen->devicePixelRatio();
}

struct Thumbnail {
    QString path;
    FileStamp file;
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

QImage CImageCache::getImage(const QString &path, bool tiled)
{
    // The two readings of one file can differ in size, so each has its own entry.
    const QString key = (tiled ? "tiled:" : "stretched:") + path;
    if (const QImage *known = pictures().object(key))
        return *known;
    // boundedTo takes the smaller value for each side: a 6000 x 4000 photo on a 1920 x 1080 screen
    // is asked for at 1920 x 1080.
    const QImage picture = OnWhite(
        tiled ? ReadPicture(path) : ReadPicture(path, PictureSize(path).boundedTo(screenPixels())));
    // Null pictures are not stored, so an unreadable file is tried again next time. The cache owns
    // the new QImage and may delete it at once if it exceeds the limit; the local copy stays
    // valid.
    if (!picture.isNull())
        pictures().insert(key, new QImage(picture), picture.sizeInBytes());
    return picture;
}

void CImageCache::clear()
{
    pictures().clear();
}

FileStamp FileStamp::of(const QString &path)
{
    const QFileInfo file(path);
    return {file.lastModified(), file.size()};
}

void CThumbnailCache::Init(int capacity)
{
    thumbnailCapacity = capacity;
}

QImage CThumbnailCache::getImage(const QString &path, const FileStamp &file)
{
    const auto found = findThumbnail(path);
    if (found == thumbnails.end())
        return {};
    // Copied first, because erase destroys the entry. An outdated thumbnail is thereby dropped as
    // well.
    const Thumbnail thumbnail = *found;
    thumbnails.erase(found);
    return thumbnail.file == file ? thumbnail.picture : QImage();
}

void CThumbnailCache::setImage(const QString &path, const FileStamp &file, const QImage &picture)
{
    // Keeps one entry for each path, which findThumbnail relies on, as it stops at the first
    // match.
    remove(path);
    if (thumbnails.size() > thumbnailCapacity)
        thumbnails.removeLast(); // the newest makes room: the front of the book stays ready
    thumbnails.append({path, file, picture});
}

void CThumbnailCache::remove(const QString &path)
{
    if (const auto found = findThumbnail(path); found != thumbnails.end())
        thumbnails.erase(found);
}

void CThumbnailCache::clear()
{
    thumbnails.clear();
}
