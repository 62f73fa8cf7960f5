#include "content/cimagecache.h"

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
        QVERIFY(CImageCache::getImage(path).isNull());
        QImage picture(3, 4, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(path));
        QCOMPARE(CImageCache::getImage(path).size(), picture.size());
        CImageCache::clear();
    }

    void fullThumbnailCacheReplacesTheNewest()
    {
        const QImage picture(1, 1, QImage::Format_RGB32);
        CThumbnailCache::Init(2);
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
QTEST_APPLESS_MAIN(ImageCacheTest)
#include "cimagecachetest.moc"
