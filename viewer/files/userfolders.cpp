#include "viewer/files/userfolders.h"

#include "Kernel/files.h"

#include <QDateTime>
#include <QDir>
#include <QFontMetrics>
#include <QLockFile>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>

namespace
{

QString dataFolder(const char *name)
{
    return GetAppDataFolder() + QStringLiteral("/Quorvex/") + QLatin1String(name);
}

const QString TempFolderName = QStringLiteral("CNDV");
const QString LockName = QStringLiteral("/lock");

// In the user's data folder, or in the system's where that cannot be written.
QString parentOfTempFolder()
{
    const QString own = GetTempDataFolder();
    return QDir().mkpath(own) && QFileInfo(own).isWritable() ? own : QDir::tempPath();
}

struct TempFolder {
    QTemporaryDir dir {parentOfTempFolder() + u'/' + TempFolderName};
    QLockFile lock {dir.path() + LockName}; // as long as this process lives
};

std::unique_ptr<TempFolder> &viewerTempFolder()
{
    static std::unique_ptr<TempFolder> folder;
    return folder;
}

// They hold readable copies of enciphered files.
void removeFoldersOfKilledViewers()
{
    const QDir parent(GetTempDataFolder());
    const QStringList names = parent.entryList({TempFolderName + u'*'}, QDir::Dirs);
    for (const QString &name : names) {
        const QString folder = parent.filePath(name);
        QLockFile lock(folder + LockName);
        lock.setStaleLockTime(0); // an album may play for hours
        if (QFile::exists(folder + LockName) && lock.tryLock()) {
            lock.unlock();
            removeFolder(folder);
        }
    }
}

std::array<int, 10> versionNumbers(const QString &version)
{
    std::array<int, 10> numbers {};
    const QStringList fields = version.split(u'.');
    for (qsizetype i = 0; i < std::min<qsizetype>(fields.size(), 10); ++i) {
        bool isNumber = false;
        const int number = fields.at(i).toInt(&isNumber);
        if (!isNumber)
            break;
        numbers.at(size_t(i)) = number;
    }
    return numbers;
}

} // namespace

QString GetAppDataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
}

QString GetBookmarkDataFolder()
{
    return dataFolder("Bookmark");
}

QString GetOverviewDataFolder()
{
    return dataFolder("Overview");
}

QString GetTempDataFolder()
{
    return dataFolder("Temporary");
}

QString GetCacheFolder()
{
    return dataFolder("Cache");
}

QString GetSharedDataFolder()
{
    return dataFolder("Shared");
}

QString GetMyDocumentsFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

QString GetViewerTempFolder()
{
    std::unique_ptr<TempFolder> &folder = viewerTempFolder();
    if (!folder) {
        folder = std::make_unique<TempFolder>();
        folder->lock.setStaleLockTime(0);
        folder->lock.tryLock();
    }
    return folder->dir.isValid() ? folder->dir.path() : QString();
}

void RemoveViewerTempFolder()
{
    viewerTempFolder().reset();
    removeFoldersOfKilledViewers();
}

void ClearFolderFiles(const QString &folder)
{
    const QDir dir(folder);
    const QStringList names = dir.entryList(QDir::Files | QDir::Hidden | QDir::System);
    for (const QString &name : names)
        QFile::remove(dir.filePath(name));
}

void CopyBookmarkFiles(const QString &source, const QString &target, bool overwrite)
{
    const QDir from(source);
    const QDir to(target);
    to.mkpath(QStringLiteral("."));
    const QStringList names = from.entryList({QStringLiteral("*._bm")}, QDir::Files);
    for (const QString &name : names) {
        if (overwrite || !to.exists(name))
            copyfile(from.filePath(name), to.filePath(name));
    }
}

qint64 DosDateTime(const QDateTime &time)
{
    if (!time.isValid())
        return -1;
    const QDate date = time.toLocalTime().date();
    const QTime clock = time.toLocalTime().time();
    return qint64(std::max(date.year() - 1980, 0)) << 25 | date.month() << 21 | date.day() << 16
        | clock.hour() << 11 | clock.minute() << 5 | clock.second() / 2;
}

QSize FitSizeToBox(QSize source, QSize box, bool keepAspect, bool allowEnlarging,
                   double minimumZoom)
{
    if (source.width() == 0 || source.height() == 0)
        return {0, 0};
    double zoomX = double(box.width()) / source.width();
    double zoomY = double(box.height()) / source.height();
    if (keepAspect)
        zoomX = zoomY = std::min(zoomX, zoomY);
    const auto side = [&](int length, double zoom, int room) {
        if (minimumZoom > zoom)
            zoom = minimumZoom;
        else if (!allowEnlarging)
            zoom = std::min(zoom, 1.0);
        const int result = std::max(int(std::nearbyint(length * zoom)), 2);
        return allowEnlarging ? result : std::min(result, room);
    };
    return {side(source.width(), zoomX, box.width()), side(source.height(), zoomY, box.height())};
}

QRgb DarkenColor(QRgb colour, int factor)
{
    return qRgb(qRed(colour) * factor / 256, qGreen(colour) * factor / 256,
                qBlue(colour) * factor / 256);
}

QRgb LightenColor(QRgb colour, int factor)
{
    const auto lighter = [factor](int c) { return 255 - std::min(255, (255 - c) * factor / 256); };
    return qRgb(lighter(qRed(colour)), lighter(qGreen(colour)), lighter(qBlue(colour)));
}

void ShadeBitmapEdges(QImage &picture)
{
    const int width = picture.width();
    const int height = picture.height();
    const auto shade = [&](const QRect &line, QRgb (*shaded)(QRgb, int), int factor) {
        const QRect part = line & picture.rect();
        for (int y = part.top(); y <= part.bottom(); ++y) {
            auto *const pixels = reinterpret_cast<QRgb *>(picture.scanLine(y));
            for (int x = part.left(); x <= part.right(); ++x)
                pixels[x] = shaded(pixels[x], factor);
        }
    };
    const auto factor = [](int distance) { return 30 * distance + 105; };
    for (int k = 1; k <= 5; ++k)
        shade({width - k, 0, 1, height}, DarkenColor, factor(k));
    for (int k = 1; k <= 5; ++k)
        shade({0, height - k, width, 1}, DarkenColor, factor(k));
    for (int k = 0; k <= 5; ++k)
        shade({0, k, width, 1}, LightenColor, factor(k));
    for (int k = 0; k <= 5; ++k)
        shade({k, 0, 1, height}, LightenColor, factor(k));
}

QString ShortenTextToWidth(const QString &text, const QFontMetrics &metrics, int width)
{
    if (metrics.horizontalAdvance(text) <= width)
        return text;
    const QString dots = QStringLiteral("...");
    QString shortened = text.chopped(std::min<qsizetype>(3, text.size()));
    while (!shortened.isEmpty() && metrics.horizontalAdvance(shortened + dots) > width)
        shortened.chop(1);
    return shortened + dots;
}

QString EscapeAmpersands(const QString &text)
{
    return QString(text).replace(u'&', QStringLiteral("&&"));
}

std::strong_ordering CompareVersionText(const QString &first, const QString &second)
{
    return versionNumbers(first) <=> versionNumbers(second);
}
