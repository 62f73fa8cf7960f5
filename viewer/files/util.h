#pragma once

#include "viewer/files/httpclient.h"

#include <QColor>
#include <QRect>
#include <QString>
#include <QStringList>
#include <QTextDocument>

#include <optional>

// What the viewer's parts share about kinds of files, downloads, the open album's switches, and
// small conversions. Colours as numbers have the form 0x00BBGGRR.
namespace TUtil
{

// What the open album allows. GUI thread only, like all of the next three groups.
inline bool AllowFrame = true;
inline bool AllowPrint = true;
inline bool AllowAutoFlip = true;
inline bool Converted = false;

// The last search for text.
inline QString SearchText;
inline QTextDocument::FindFlags SearchOptions;

// Quarter turns, clockwise, that the user gave to pictures of the open album: 0 to 3.
void ResetImageRotations(); // when an album is opened or closed
int GetImageRotation(const QString &location);
void RotateImage(const QString &location);

// Kinds of files, by extension.
bool IsAudioFile(const QString &location);
bool IsVideoFile(const QString &location);
bool IsMediaFile(const QString &location); // sound or video
bool IsMp3File(const QString &location);
bool IsIconFile(const QString &location);
bool IsImageFile(const QString &location);
QString MediaTypeOfExtension(const QString &extension); // without dot; empty for an unknown one
QString GetMimeType(const QString &href); // of a page; never empty

// Saves what an address gives, or returns false and leaves the target alone. See THttpClient::Get.
// On the GUI thread the user waits behind a busy cursor.
bool DownloadFile(const QString &url, const QString &target,
                  int longestSilence = THttpClient::LongestSilence);
// The name of the address's copy in the user's cache. True when it was fetched just now, false
// when it was there already or cannot be had.
bool GetCachedCopy(const QString &url, QString &localName);
// The file itself, or a readable copy of one that is enciphered or lies behind an address; empty
// when there is none. It waits as DownloadFile does. Any thread.
QString GetDecryptedMediaFile(const QString &location);
// The picture of a page that lies ready on the album's CD.
QString GetOverviewThumbName(const QString &pageFile);

// Ask the user. Enciphered files are saved readable.
void ConfirmSaveAs(QWidget *parent, const QString &question, const QString &location);
void SaveUrlAs(QWidget *parent, const QString &location);

bool CanWriteFile(const QString &location);
bool CanCreateInFolder(const QString &folder);
bool IsWritableFile(const QString &path); // never for sounds and videos

bool SameUrl(const QString &first, const QString &second, bool ignoreCase);
bool IsAmsAdUrl(const QString &url);

QStringList SplitList(const QString &text); // at ";"
QString HtmlColorToColorText(const QString &text); // "#RRGGBB" gives "$BBGGRR"
QString ColorToHtmlColor(int colour);
std::optional<int> TextToColor(const QString &text); // both forms, a number, or a colour's name
QColor ColorOf(int colour);
QString SecondsToTimeText(uint seconds);
qint64 GetFileCreationTime(const QString &path); // as DosDateTime; -1 for a folder or none
bool IsBeyondDragThreshold(QPoint first, QPoint second);

// The rectangle, moved and cut so that it lies within an area and leaves the margin free.
QRect FitRectInto(const QRect &rect, QSize area, int margin);

struct ImageAndCaption {
    QRect picture;
    QRect caption;
};
// Where a page of one picture shows it and the text below it.
ImageAndCaption SplitImageAndCaption(QSize area, QSize picture, int captionLeft, QSize caption);

QString ScaleRtfFontSizes(const QString &text, bool wholeNumbers, double factor);

} // namespace TUtil
