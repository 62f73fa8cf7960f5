/*
 * Adapts the general album copier to the CD by overriding its steps. The name chosen in newName
 * decides what copyFile does later: a GIF whose target is no longer a .gif is converted, any other
 * file goes to the base class. Texts of pages pass through AdjustRtfFontSize on their way. The
 * function copydir stands apart from the class and copies plain files and folder trees.
 */
#include "cdbuilder/export/cdcopier.h"

#include "album/packageseal.h"
#include "flp/flpcopying.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

namespace cdbuilder
{

namespace
{

FileCopy copyAsJpeg(const QString &source, const QString &target)
{
    const QImage picture = ReadPicture(source);
    if (picture.isNull()) // damaged: the viewer tells, like for any other picture
        return copyFileFast(source, target);
    // JPEG knows no transparency, so see-through parts are laid on white first.
    return WritePicture(target, OnWhite(picture), "jpeg") ? FileCopy::Done : FileCopy::CannotWrite;
}

bool isGif(const QString &path)
{
    return path.endsWith(".gif", Qt::CaseInsensitive);
}

} // namespace

CdCopier::CdCopier(const QString &folder, const QStringList &files, const QString &albumFolder)
    : AlbumCopier(folder, files, albumFolder)
{
    // The result is dropped: the call only takes the name before a file of the album can ask for
    // it.
    freeName(CoverPicture); // drawn for the shelf
}

// Masks stay as they are, and pictures of web pages see-through.
QString CdCopier::newName(const QString &source, Use use)
{
    const QFileInfo file(source);
    const bool becomesJpeg = isGif(source) && (use == Use::Listed || use == Use::Picture);
    // Only the last suffix is exchanged: "a.b.gif" becomes "a.b.jpg".
    QString name = becomesJpeg ? file.completeBaseName() + ".jpg" : file.fileName();
    name = name.trimmed(); // as the copy will be called
    // Must follow the trimming: " .x.png" shows its leading dot only then, and becomes "_x.png".
    if (name.startsWith('.')) // hidden files are not burned
        name[0] = '_';
    return freeName(name);
}

FileCopy CdCopier::copyFile(const QString &source, const QString &target)
{
    return isGif(source) && !isGif(target) ? copyAsJpeg(source, target)
                                           : AlbumCopier::copyFile(source, target);
}

std::optional<PageFiles> CdCopier::filesOfPage(const QString &page)
{
    return ReadPageFiles(page);
}

bool CdCopier::copyPageFile(const QString &source, const QString &target,
                            const NewReference &newName, const NewReference &newLink)
{
    return CopyPageText(source, target, newName, newLink, AdjustRtfFontSize);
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
            // Zero, or a number too large to convert, stays as written: it is copied along with
            // the text around it.
            if (size < 1)
                continue;
            result += line.sliced(copied, match.capturedStart(1) - copied);
            // RTF counts in half points. The cast cuts off the fraction: 28 gives 21.005 and so
            // 21, 22 gives 16.5 and so 16.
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
        // Leaves first behind the closing line, so no line is made smaller twice. Lines after the
        // last closing tag are not touched.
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
    // The added slashes keep "/a/bc" from counting as a folder inside "/a/b". An existing target
    // folder is no error: the copy is merged into it.
    if ((to.canonicalFilePath() + '/').startsWith(from.canonicalFilePath() + '/')
        || !QDir().mkpath(target))
        return -1;
    int result = 0;
    const QDir folder(source);
    for (const QString &name :
         folder.entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name | QDir::IgnoreCase)) {
        // One failure is remembered, but the other entries are still copied.
        if (copydir(folder.filePath(name), target) != 0)
            result = -1;
    }
    return result;
}

} // namespace cdbuilder
