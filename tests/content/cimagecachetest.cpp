/*
 * Checks the two static caches: one for pictures read from files, one for thumbnails. Both keep
 * their contents between calls, so the tests depend on the order of their steps, and the first one
 * empties its cache at the end.
 */
#include "content/cimagecache.h"

#include <QScreen>
#include <QTemporaryDir>
#include <QTest>

class ImageCacheTest : public QObject
{
    Q_OBJECT
private slots:
    void missingPictureIsTriedAgain()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("paper.png");
        QVERIFY(CImageCache::getImage(path, true).isNull());
        QImage picture(3, 4, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(path));
        // The failed attempt above must not be remembered, or the new file would stay invisible.
        QCOMPARE(CImageCache::getImage(path, true).size(), picture.size());
        picture = picture.scaled(QGuiApplication::primaryScreen()->size() + QSize(10, -5));
        QVERIFY(picture.save(path));
        // Too wide by 10 and 5 short in height: on a screen of 800 by 600 the file is 810 by 595
        // and comes back as 800 by 595. Each side is limited by itself, without keeping the
        // proportions.
        QCOMPARE(CImageCache::getImage(path, false).size(),
                 QGuiApplication::primaryScreen()->size() - QSize(0, 5));
        CImageCache::clear();
    }

    void fullThumbnailCacheReplacesTheNewest()
    {
        const QImage picture(1, 1, QImage::Format_RGB32);
        CThumbnailCache::Init(2);
        // The second "a" is a duplicate. Later "d" pushes out "c", while the older "a" and "b"
        // stay.
        for (const char *path : {"a", "b", "a", "c", "d"})
            CThumbnailCache::setImage(path, {{}, 1}, picture);
        QVERIFY(CThumbnailCache::getImage("c", {{}, 1}).isNull());
        for (const char *path : {"a", "b"}) {
            QVERIFY(!CThumbnailCache::getImage(path, {{}, 1}).isNull());
            QVERIFY(CThumbnailCache::getImage(path, {{}, 1}).isNull()); // it was taken out
        }
        QVERIFY(CThumbnailCache::getImage("d", {{}, 2}).isNull()); // the file has changed
    }
};
QTEST_MAIN(ImageCacheTest)
#include "cimagecachetest.moc"
