#include "cdbuilder/export/cdcopier.h"

#include "album/packageseal.h"
#include "flp/flpcopying.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QRegularExpression>
#include <QUrl>

namespace cdbuilder
{

namespace
{

FileCopy copyAsJpeg(const QString &source, const QString &target)
{
    const QImage picture = ReadPicture(source);
    if (picture.isNull()) // damaged: the viewer tells, like for any other picture
        return copyFileFast(source, target);
    QImage page(picture.size(), QImage::Format_RGB32);
    page.fill(Qt::white); // where the picture can be seen through
    QPainter(&page).drawImage(0, 0, picture);
    return WritePicture(target, page, "jpeg") ? FileCopy::Done : FileCopy::CannotWrite;
}

// The files that a web page shows, as paths below its folder.
QStringList shownFiles(const QString &page)
{
    static const QRegularExpression attribute(
        R"re(\b(?:src|background)\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"']+)))re",
        QRegularExpression::CaseInsensitiveOption);
    QStringList files;
    const QString text = ReadLocalText(page).value_or(QString());
    for (auto found = attribute.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        const QUrl url(match.captured(match.lastCapturedIndex()).trimmed().replace('\\', '/'));
        const QString path = QDir::cleanPath(url.path());
        if (url.isRelative() && url.host().isEmpty() && !path.isEmpty() && !path.startsWith('/')
            && !path.startsWith("..") && !files.contains(path))
            files.append(path);
    }
    return files;
}

FileCopy copyWebPage(const QString &source, const QString &target)
{
    const QString from = QFileInfo(source).absolutePath() + '/';
    const QString to = QFileInfo(target).absolutePath() + '/';
    if (!QDir().mkpath(to))
        return FileCopy::CannotWrite;
    for (const QString &file : shownFiles(source)) {
        const QString shown = FindFile(from + file);
        if (!QFileInfo(shown).isFile())
            continue;
        if (!QDir().mkpath(QFileInfo(to + file).path()))
            return FileCopy::CannotWrite;
        const FileCopy copied = copyFileFast(shown, to + file);
        if (copied == FileCopy::CannotWrite || copied == FileCopy::DiskFails)
            return copied;
    }
    return copyFileFast(source, target);
}

} // namespace

CdCopier::CdCopier(const QString &folder, const QStringList &files)
    : AlbumCopier(folder, files)
{
    freeName(CoverPicture); // drawn for the shelf
}

QString CdCopier::newName(const QString &source)
{
    const QFileInfo file(source);
    QString name = becomesJpeg(source) ? file.completeBaseName() + ".jpg" : file.fileName();
    if (name.startsWith('.')) // hidden files are not burned
        name[0] = '_';
    const QString folder =
        isWebPage(source) ? freeName("page" + QString::number(++m_webPages)) + '/' : QString();
    return folder + freeName(name);
}

FileCopy CdCopier::copyFile(const QString &source, const QString &target)
{
    count(source);
    return becomesJpeg(source) ? copyAsJpeg(source, target)
        : isWebPage(source)    ? copyWebPage(source, target)
                               : AlbumCopier::copyFile(source, target);
}

bool CdCopier::copyPageFile(const QString &source, const QString &target,
                            const PictureName &pictureName)
{
    count(source);
    for (const QString &mask : MasksOfPage(source))
        m_masks.insert(FindFile(mask));
    return CopyPageText(source, target, pictureName, AdjustRtfFontSize);
}

bool CdCopier::becomesJpeg(const QString &source) const
{
    return source.endsWith(".gif", Qt::CaseInsensitive) && !m_masks.contains(source);
}

void CdCopier::count(const QString &source)
{
    ++m_filesDone;
    m_bytesDone += QFileInfo(source).size();
}

bool isWebPage(const QString &path)
{
    return path.endsWith(".htm", Qt::CaseInsensitive)
        || path.endsWith(".html", Qt::CaseInsensitive);
}

void AdjustRtfFontSize(QStringList &pageLines)
{
    static const QRegularExpression fontSize(R"(\\fs([0-9]+))");
    const auto rescale = [](QString &line) {
        QString result;
        qsizetype copied = 0;
        for (auto found = fontSize.globalMatch(line); found.hasNext();) {
            const QRegularExpressionMatch match = found.next();
            const qint64 size = match.captured(1).toLongLong();
            if (size < 1)
                continue;
            result += line.sliced(copied, match.capturedStart(1) - copied);
            result += QString::number(qint64(double(size) * 0.5 / 1.333 * 2));
            copied = match.capturedEnd(1);
        }
        if (copied > 0)
            line = result + line.sliced(copied);
    };
    // A text may begin on a line with its link: then that line, or one before it, is the first.
    qsizetype first = 0;
    for (qsizetype i = 0; i < pageLines.size(); ++i) {
        if (pageLines[i].startsWith("<DIV", Qt::CaseInsensitive))
            first = i;
        if (!pageLines[i].startsWith("</DIV", Qt::CaseInsensitive))
            continue;
        for (; first <= i; ++first)
            rescale(pageLines[first]);
    }
}

int copydir(const QString &source, const QString &targetFolder)
{
    const QFileInfo from(QDir::cleanPath(source));
    const QFileInfo to(targetFolder);
    if (!from.exists() || !to.isDir())
        return -1;
    const QString target = to.absoluteFilePath() + '/' + from.fileName();
    if (!from.isDir()) {
        if (copyfile(source, target) != 0)
            return -1;
        constexpr auto Execute =
            QFile::ExeOwner | QFile::ExeUser | QFile::ExeGroup | QFile::ExeOther;
        const QFile::Permissions permissions =
            QFile::permissions(target) | (from.permissions() & Execute);
        QFile::setPermissions(target, permissions); // sticks and camera cards keep none
        return 0;
    }
    if ((to.canonicalFilePath() + '/').startsWith(from.canonicalFilePath() + '/')
        || !QDir().mkpath(target))
        return -1;
    int result = 0;
    const QDir folder(source);
    for (const QString &name :
         folder.entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name | QDir::IgnoreCase)) {
        if (copydir(folder.filePath(name), target) != 0)
            result = -1;
    }
    return result;
}

} // namespace cdbuilder
