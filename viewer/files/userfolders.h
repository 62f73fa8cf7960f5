#pragma once

#include <QImage>
#include <QString>

#include <compare>

class QDateTime;
class QFontMetrics;

// The viewer runs from a CD: what it writes goes into these folders of the user. No name ends with
// "/", and whoever writes into a folder makes it first. Any thread.
QString GetAppDataFolder();
QString GetBookmarkDataFolder();
QString GetOverviewDataFolder();
QString GetTempDataFolder();
QString GetCacheFolder(); // copies of files from the web
QString GetSharedDataFolder();
QString GetMyDocumentsFolder();

// This process's own folder for what must be a file while the album is open, such as deciphered
// music. Readable for the user only. Empty when it cannot be made. By one thread at a time.
QString GetViewerTempFolder();
void RemoveViewerTempFolder();

void ClearFolderFiles(const QString &folder); // subfolders stay
void CopyBookmarkFiles(const QString &source, const QString &target, bool overwrite);

// Local time as one number of 32 bits that grows with it, in steps of two seconds. -1 without a
// time.
qint64 DosDateTime(const QDateTime &time);

// The size at which a picture is shown in a box.
QSize FitSizeToBox(QSize source, QSize box, bool keepAspect, bool allowEnlarging,
                   double minimumZoom);

// Each colour byte times factor / 256; the lighter one does the same to what is missing to white.
QRgb DarkenColor(QRgb colour, int factor);
QRgb LightenColor(QRgb colour, int factor);
void ShadeBitmapEdges(QImage &picture); // bevels a picture of 32 bits

QString ShortenTextToWidth(const QString &text, const QFontMetrics &metrics, int width);
QString EscapeAmpersands(const QString &text); // for captions of menus

// By up to ten numbers between dots; the first field that is no number ends a version.
std::strong_ordering CompareVersionText(const QString &first, const QString &second);
