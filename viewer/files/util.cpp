#include "viewer/files/util.h"

#include "album/mediatypes.h"
#include "album/packageseal.h"
#include "dialogs/busywork.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/userfolders.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QHash>
#include <QMessageBox>
#include <QMutex>
#include <QThread>
#include <QUrl>

#include <algorithm>
#include <cstdlib>

namespace
{

// Extensions of pages of the album's own kind: pictures, sounds and videos become one, too.
const QString PageExtensions =
    QStringLiteral("flp;bmp;jpg;jpeg;ico;wmf;pcx;pcd;psd;tif;tiff;png;avi;mid;wav;mp3;");

QHash<QString, int> &imageRotations()
{
    static QHash<QString, int> rotations; // by lower-case location
    return rotations;
}

// On the GUI thread the user waits behind a busy cursor, and the windows go on drawing.
void waitFor(const std::function<void()> &work)
{
    if (QThread::currentThread() == qApp->thread())
        workBehindBusyCursor(work);
    else
        work();
}

// Scheme and host in lower case, with a scheme and a path in any case.
QString commonForm(const QString &url)
{
    if (url.isEmpty())
        return url;
    const QString text = QString(url).replace(u'\\', u'/');
    const qsizetype colon = text.indexOf(QStringLiteral("://"));
    const QString scheme = colon >= 0 ? text.left(colon + 3).toLower()
        : text.startsWith(u'/')       ? QStringLiteral("file://")
                                      : QStringLiteral("http://");
    const QString rest = colon < 0 ? text : text.mid(colon + 3);
    const qsizetype path = rest.indexOf(u'/');
    return path < 0 ? scheme + rest.toLower() + u'/'
                    : scheme + rest.left(path).toLower() + rest.mid(path);
}

} // namespace

void TUtil::ResetImageRotations()
{
    imageRotations().clear();
}

int TUtil::GetImageRotation(const QString &location)
{
    return imageRotations().value(location.toLower());
}

void TUtil::RotateImage(const QString &location)
{
    int &turns = imageRotations()[location.toLower()];
    turns = (turns + 1) % 4;
}

bool TUtil::IsAudioFile(const QString &location)
{
    return TPathUtil::HasExtension(location, ".wav.midi.mid.mp3");
}

bool TUtil::IsVideoFile(const QString &location)
{
    return TPathUtil::HasExtension(location, ".avi.mpg.mpeg");
}

bool TUtil::IsMediaFile(const QString &location)
{
    return IsAudioFile(location) || IsVideoFile(location);
}

bool TUtil::IsMp3File(const QString &location)
{
    return TPathUtil::HasExtension(location, ".mp3");
}

bool TUtil::IsIconFile(const QString &location)
{
    return TPathUtil::HasExtension(location, ".ico");
}

bool TUtil::IsImageFile(const QString &location)
{
    return TPathUtil::HasExtension(location, ".jpg.jpeg.bmp.pcx.wmf.ico.gif.tif.psd.png.pcd.tiff");
}

QString TUtil::MediaTypeOfExtension(const QString &extension)
{
    const QString word = extension.toLower() + u';';
    if (PageExtensions.contains(word))
        return PageMediaType;
    return QStringLiteral("html;htm;").contains(word) ? QStringLiteral("text/html") : QString();
}

QString TUtil::GetMimeType(const QString &href)
{
    const QString extension = TPathUtil::ExtractExt(href.toLower()).mid(1);
    QString type;
    if (extension == u"opf" || extension == u"opx")
        type = QStringLiteral("application/x-opf");
    else if (!extension.isEmpty()
             && href.startsWith(QStringLiteral("mailto:"), Qt::CaseInsensitive))
        type = QStringLiteral("application/x-email");
    else if (!extension.trimmed().isEmpty())
        type = MediaTypeOfExtension(extension);
    if (!type.isEmpty())
        return type;
    return href.trimmed().isEmpty() ? PageMediaType : QStringLiteral("text/html");
}

bool TUtil::DownloadFile(const QString &url, const QString &target, int longestSilence)
{
    bool isSaved = false;
    waitFor([&] {
        const THttpClient::Answer answer =
            THttpClient::Get(TPathUtil::AddressOf(url), longestSilence);
        isSaved = answer.isGood() && QDir().mkpath(QFileInfo(target).path())
            && WriteWholeFile(target, answer.body);
    });
    return isSaved;
}

bool TUtil::GetCachedCopy(const QString &url, QString &localName)
{
    localName = TPathUtil::GetCacheFileName(url);
    return !QFileInfo::exists(localName) && DownloadFile(url, localName);
}

QString TUtil::GetDecryptedMediaFile(const QString &location)
{
    QString path;
    if (!TPathUtil::IsUrl(location))
        path = FindFile(TPathUtil::NormalizePath(location));
    else if (!GetCachedCopy(location, path) && !QFileInfo::exists(path))
        return {};
    if (!TCNDUtil::IsEnciphered(path))
        return path;
    QString copy;
    waitFor([&] {
        static QMutex mutex; // a copy that is there is whole
        const QMutexLocker lock(&mutex);
        const QString folder = GetViewerTempFolder();
        const QString file =
            folder + u'/' + TPathUtil::GetMD5Text(path) + TPathUtil::ExtractExt(path);
        if (!folder.isEmpty()
            && (QFileInfo::exists(file)
                || TCNDUtil::CryptFile(path, file, TCNDUtil::GetAlbumKey())))
            copy = file;
    });
    return copy;
}

QString TUtil::GetOverviewThumbName(const QString &pageFile)
{
    const QString path = TPathUtil::NormalizePath(pageFile);
    return TPathUtil::CombinePath(AppFolder() + u'/', QStringLiteral("../Overview/"))
        + path.section(u'/', -2, -2) + u'/' + OverviewPictureName(path);
}

void TUtil::ConfirmSaveAs(QWidget *parent, const QString &question, const QString &location)
{
    QMessageBox box(QMessageBox::Question, {}, question, QMessageBox::Ok | QMessageBox::Cancel,
                    parent);
    box.setTextFormat(Qt::PlainText);
    if (box.exec() == QMessageBox::Ok)
        SaveUrlAs(parent, location);
}

void TUtil::SaveUrlAs(QWidget *parent, const QString &location)
{
    const QString extension = TPathUtil::ExtractExt(location).toLower();
    const QString filter = extension == u".jpg" ? QObject::tr("JPEG Files (*.jpg)")
        : extension == u".gif"                  ? QObject::tr("GIF Files (*.gif)")
        : extension == u".png"                  ? QObject::tr("PNG Files (*.png)")
                                                : QString();
    QFileDialog dialog(parent, {}, GetMyDocumentsFolder(), filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix(extension.mid(1));
    dialog.selectFile(TPathUtil::ExtractName(location));
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QString target = dialog.selectedFiles().constFirst();
    const bool isFileUrl = location.startsWith(QStringLiteral("file:"), Qt::CaseInsensitive);
    QString source;
    if (TPathUtil::IsUrl(location))
        GetCachedCopy(location, source);
    else
        source =
            FindFile(isFileUrl ? QUrl(location).toLocalFile() : TPathUtil::NormalizePath(location));
    if (isSameFile(source, target))
        return;
    const std::optional<QByteArray> bytes = ReadFileBytes(source);
    if (!bytes || !WriteWholeFile(target, *bytes))
        showMessage(parent, QObject::tr("The file could not be saved."));
}

bool TUtil::CanWriteFile(const QString &location)
{
    return !TPathUtil::IsUrl(location) && CanCreateInFolder(TPathUtil::ExtractPath(location))
        && IsWritableFile(location);
}

bool TUtil::CanCreateInFolder(const QString &folder)
{
    const QFileInfo info(FindFile(folder));
    return info.isDir() && info.isWritable();
}

bool TUtil::IsWritableFile(const QString &path)
{
    return !IsMediaFile(path) && !TPathUtil::IsReadOnly(path);
}

bool TUtil::SameUrl(const QString &first, const QString &second, bool ignoreCase)
{
    return commonForm(first).compare(commonForm(second),
                                     ignoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive)
        == 0;
}

bool TUtil::IsAmsAdUrl(const QString &url)
{
    return url.contains(QStringLiteral("ams/flipadpg"), Qt::CaseInsensitive);
}

QStringList TUtil::SplitList(const QString &text)
{
    QStringList pieces = text.split(u';');
    if (pieces.last().isEmpty())
        pieces.removeLast();
    return pieces;
}

QString TUtil::HtmlColorToColorText(const QString &text)
{
    if (!text.startsWith(u'#'))
        return text;
    const QString digits = text.mid(1).rightJustified(6, u'0').right(6);
    return u'$' + digits.mid(4, 2) + digits.mid(2, 2) + digits.mid(0, 2);
}

QString TUtil::ColorToHtmlColor(int colour)
{
    return ColorOf(colour).name().toUpper();
}

std::optional<int> TUtil::TextToColor(const QString &text)
{
    const QString word = HtmlColorToColorText(text.trimmed());
    bool isNumber = false;
    const int number =
        word.startsWith(u'$') ? int(word.mid(1).toUInt(&isNumber, 16)) : word.toInt(&isNumber);
    if (isNumber)
        return number;
    const QColor named(word);
    return named.isValid() ? std::optional(named.blue() << 16 | named.green() << 8 | named.red())
                           : std::nullopt;
}

QColor TUtil::ColorOf(int colour)
{
    return {colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF};
}

QString TUtil::SecondsToTimeText(uint seconds)
{
    return QString::asprintf("%.2u:%.2u:%.2u", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

qint64 TUtil::GetFileCreationTime(const QString &path)
{
    const QFileInfo file(FindFile(path));
    if (!file.isFile())
        return -1;
    const QDateTime born = file.birthTime();
    return DosDateTime(born.isValid() ? born : file.lastModified()); // not every disk knows it
}

bool TUtil::IsBeyondDragThreshold(QPoint first, QPoint second)
{
    const QPoint way = second - first;
    return std::abs(way.x()) > 5 || std::abs(way.y()) > 5;
}

QRect TUtil::FitRectInto(const QRect &rect, QSize area, int margin)
{
    const auto fit = [margin](int start, int length, int room) {
        // The length of a rectangle counts its last pixel.
        const int size = length - 1 > room ? room - margin : length - margin;
        const int place = std::max(start, 0);
        return std::pair(place + size + margin > room ? room - size - margin : place, size);
    };
    const auto [left, width] = fit(rect.left(), rect.width(), area.width());
    const auto [top, height] = fit(rect.top(), rect.height(), area.height());
    return {left, top, width, height};
}

TUtil::ImageAndCaption TUtil::SplitImageAndCaption(QSize area, QSize picture, int captionLeft,
                                                   QSize caption)
{
    const auto fitted = [&](int room) {
        return FitSizeToBox(picture, {area.width(), room}, true, false, 0.001);
    };
    const int room = area.height() - caption.height() - 5;
    QSize size = fitted(room);
    int top = 0;
    int captionHeight = caption.height();
    int gap = 4;
    if (size.height() < room) {
        top = (room - size.height()) / 2;
    } else if (caption.height() > area.height() / 3) {
        size = fitted(area.height() * 2 / 3 - 5);
        captionHeight = area.height() - size.height() - gap;
    }
    return {{{(area.width() - size.width()) / 2, top}, size},
            {captionLeft, top + size.height() + gap, caption.width(), captionHeight}};
}

QString TUtil::ScaleRtfFontSizes(const QString &text, bool wholeNumbers, double factor)
{
    const QString keyword = QStringLiteral("\\fs");
    QString result;
    for (qsizetype place = 0; place < text.size();) {
        const qsizetype found = text.indexOf(keyword, place);
        if (found < 0)
            return result + text.mid(place);
        const qsizetype start = found + keyword.size();
        qsizetype end = start;
        while (end < text.size()
               && (text.at(end) == u'.' || (text.at(end) >= u'0' && text.at(end) <= u'9')))
            ++end;
        result += text.mid(place, start - place);
        bool isNumber = false;
        const double size = text.mid(start, end - start).toDouble(&isNumber) * factor;
        if (isNumber)
            result += wholeNumbers ? QString::number(qint64(size)) : QString::number(size, 'f', 6);
        else
            result += text.mid(start, end - start);
        place = end;
    }
    return result;
}
