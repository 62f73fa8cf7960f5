#include "album/packageseal.h"

#include "album/albumcipher.h"
#include "album/packagefolder.h"
#include "album/packagexml.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>

namespace
{

const QByteArray DigestLine = "<meta name = \"opf_key\" content = \"";
const QByteArray ValueMark = " ^key^ ";

QByteArray withoutBlanks(QByteArray text)
{
    return text.replace(' ', "");
}

// The text between the first two quotes behind a place; to the end without a second one.
std::optional<OptionLine> quoted(const QByteArray &text, qsizetype from)
{
    const qsizetype quote = text.indexOf('"', from);
    if (quote < 0)
        return std::nullopt;
    const qsizetype end = text.indexOf('"', quote + 1);
    return OptionLine {{}, quote + 1, (end < 0 ? text.size() : end) - quote - 1};
}

qint64 fileSize(const QString &path)
{
    const QFileInfo file(FindFile(path));
    return file.isFile() ? file.size() : -1;
}

// A path below the folder; empty for one that lies elsewhere.
QString below(const QString &folder, QString path)
{
    path.replace('\\', '/');
    const QString full = MakeFullPath(path, folder);
    return full == path ? QString() : full;
}

QByteArray valueDigest(const QByteArray &value)
{
    return DoubledMd5(value + IntegritySalt);
}

// The stored digest, and the text that it covers.
struct PackageDigest {
    QByteArray stored;
    QByteArray covered;
};

PackageDigest packageDigest(const QByteArray &text)
{
    PackageDigest result;
    const QByteArrayList lines = TextLines(text);
    for (qsizetype i = 1; i < lines.size(); ++i) {
        const qsizetype place = lines[i].toLower().indexOf(DigestLine);
        if (place < 0) {
            result.covered += lines[i];
            continue;
        }
        const qsizetype begin = place + DigestLine.size();
        const qsizetype end = lines[i].indexOf('"', begin);
        result.stored = lines[i].sliced(begin, (end < 0 ? lines[i].size() : end) - begin);
    }
    return result;
}

} // namespace

QByteArrayList TextLines(const QByteArray &text)
{
    QByteArrayList lines;
    for (qsizetype begin = 0; begin < text.size();) {
        qsizetype end = begin;
        while (end < text.size() && text[end] != '\n' && text[end] != '\r')
            ++end;
        lines.append(text.sliced(begin, end - begin));
        begin = end + (QByteArrayView(text).sliced(end).startsWith("\r\n") ? 2 : 1);
    }
    return lines;
}

QString DecodeURL(QString text)
{
    return text.replace("&amp;", "&")
        .replace("&lt;", "<")
        .replace("&gt;", ">")
        .replace("&quote;", "\"");
}

std::optional<SealedHref> GetURL(const QByteArray &text)
{
    const qsizetype place = text.toLower().indexOf("href");
    if (place < 0 || !withoutBlanks(text.sliced(place)).toLower().startsWith("href=\""))
        return std::nullopt;
    const auto value = quoted(text, place);
    const QByteArray raw = text.sliced(value->place, value->length);
    return SealedHref {raw, DecodeURL(DecodeLocalText(raw)),
                       std::min(value->place + value->length + 1, text.size())};
}

QStringList ReadFlp(const QByteArray &pageText)
{
    QStringList pictures;
    const QByteArrayList lines = TextLines(pageText);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        QByteArray tag = lines[i];
        if (!tag.toLower().contains("<img"))
            continue;
        if (!tag.toLower().contains("src="))
            tag += lines.value(++i);
        const qsizetype place = tag.toLower().indexOf("src=");
        if (place < 0)
            continue;
        const auto name = quoted(tag, place);
        pictures.append(DecodeLocalText(name ? tag.sliced(name->place, name->length) : tag));
    }
    return pictures;
}

qint64 SealedSize(const QString &path, const QString &packageFolder)
{
    const QString file = below(packageFolder, path);
    qint64 size = file.isEmpty() ? -1 : fileSize(file);
    if (size < 0 || QFileInfo(file).suffix().compare("flp", Qt::CaseInsensitive) != 0)
        return size;
    QFile page(FindFile(file));
    if (!page.open(QIODevice::ReadOnly))
        return size;
    for (const QString &picture : ReadFlp(page.readAll())) {
        const QString pictureFile = below(QFileInfo(file).path(), picture);
        size += pictureFile.isEmpty() ? -1 : fileSize(pictureFile);
    }
    return size;
}

QByteArray HrefKey(const QByteArray &rawHref, qint64 size)
{
    return DoubledMd5(rawHref + QByteArray::number(size) + IntegritySalt);
}

bool HasIntactText(const QByteArray &packageText)
{
    const PackageDigest digest = packageDigest(packageText);
    return digest.stored == DoubledMd5(digest.covered);
}

std::optional<QString> FindChangedFile(const QByteArray &packageText, const QString &packageFolder)
{
    const QByteArray text = packageDigest(packageText).covered;
    const auto isIntact = [&](const SealedHref &href, const QByteArray &tag) {
        const QByteArray rest = withoutBlanks(tag.sliced(href.end));
        if (!rest.toLower().startsWith("key=\""))
            return false;
        const auto key = quoted(rest, 0);
        return rest.sliced(key->place, key->length)
            == HrefKey(href.raw, SealedSize(href.path, packageFolder));
    };
    for (const QByteArray &tag : text.split('>')) {
        if (withoutBlanks(tag).startsWith("<!--"))
            continue;
        const auto href = GetURL(tag);
        if (href && !href->path.isEmpty() && !isIntact(*href, tag))
            return href->path;
    }
    return std::nullopt;
}

SealedValue ReadSealedValue(const QString &name, const QString &content)
{
    if (content.isEmpty())
        return {{}, true};
    const qsizetype mark = content.indexOf(QLatin1String(ValueMark), 0, Qt::CaseInsensitive);
    if (mark < 0)
        return {{}, false};
    QByteArray value = content.first(mark).toUtf8();
    if (IsEncipheredMeta(name))
        value = CCipher(ValueKeyText).DecryptBytes(value);
    const QString digest = content.sliced(mark + ValueMark.size());
    return {DecodeLocalText(value), digest == QLatin1String(valueDigest(value))};
}

bool IsEncipheredMeta(const QString &name)
{
    return name.startsWith("cindral_info", Qt::CaseInsensitive)
        || name.startsWith("cindral_watermark", Qt::CaseInsensitive);
}

std::optional<OptionLine> GetCindralInfo(const QByteArray &line)
{
    const QByteArray lower = line.toLower();
    const qsizetype mark = lower.indexOf("\"cindral_");
    if (mark < 0 || !lower.contains("meta") || !lower.contains("name"))
        return std::nullopt;
    const auto name = quoted(lower, mark);
    const qsizetype content = lower.indexOf("content", name->place + name->length);
    const qsizetype equals = content < 0 ? -1 : lower.indexOf('=', content);
    auto value = equals < 0 ? std::nullopt : quoted(line, equals);
    if (!value || value->place + value->length == line.size())
        return std::nullopt;
    value->name = DecodeLocalText(lower.sliced(name->place, name->length));
    return value;
}

CKeyMaker::CKeyMaker(const QString &packagePath, const QString &newFilesFolder)
    : m_folder(QFileInfo(packagePath).absolutePath())
    , m_filesName(PackageFolderName(packagePath) + '/')
    , m_newFilesName(RelativeReference(
          newFilesFolder.isEmpty() ? m_filesName : QDir(newFilesFolder).dirName() + '/'))
{
}

std::optional<QByteArray> CKeyMaker::AddKey(const QByteArray &packageText) const
{
    QByteArrayList lines = TextLines(packageText);
    lines.removeIf([](const QByteArray &line) { return line.toLower().contains(DigestLine); });
    QByteArray covered;
    qsizetype end = -1;
    for (qsizetype i = 1; i < lines.size(); ++i) {
        QByteArray &line = lines[i];
        if (const auto href = GetURL(line); href && !href->path.isEmpty()) {
            QString path = QString(href->path).replace('\\', '/');
            if (path.startsWith("./" + m_filesName))
                path.remove(0, 2);
            if (path.startsWith(m_filesName))
                path.replace(0, m_filesName.size(), m_newFilesName);
            line.insert(href->end,
                        " key = \"" + HrefKey(href->raw, SealedSize(path, m_folder)) + '"');
        }
        if (const auto option = GetCindralInfo(line); option && option->length > 0) {
            const QByteArray written = line.sliced(option->place, option->length);
            const QString value = DecodeXmlValue(DecodeLocalText(written));
            const QByteArray stored = IsEncipheredMeta(option->name)
                ? CCipher(ValueKeyText).EncryptString(value)
                : written;
            line.replace(option->place, option->length,
                         stored + ValueMark + valueDigest(value.toUtf8()));
        }
        covered += line;
        if (line.contains("</x-metadata>"))
            end = i;
    }
    if (end < 0)
        return std::nullopt;
    lines.insert(end, "          " + DigestLine + DoubledMd5(covered) + "\"/>");
    return lines.join("\r\n") + "\r\n";
}

QByteArrayList CKeyMaker::OpenOpx(const QByteArray &sealedText)
{
    QByteArrayList lines = TextLines(sealedText);
    lines.removeIf([](const QByteArray &line) { return line.contains(DigestLine); });
    for (QByteArray &line : lines) {
        const QByteArray keyMark = " key = \"";
        for (qsizetype place = 0; (place = line.indexOf(keyMark, place)) >= 0;) {
            const qsizetype end = line.indexOf('"', place + keyMark.size());
            line.remove(place, (end < 0 ? line.size() : end + 1) - place);
        }
        const auto option = GetCindralInfo(line);
        if (!option)
            continue;
        QByteArray value = line.sliced(option->place, option->length);
        const qsizetype mark = value.indexOf(ValueMark);
        if (mark < 0)
            continue;
        value.truncate(mark);
        if (IsEncipheredMeta(option->name))
            value = CCipher(ValueKeyText).DecryptString(value).toHtmlEscaped().toUtf8();
        line.replace(option->place, option->length, value);
    }
    return lines;
}

bool StaysPlain(const QString &fileName)
{
    static const QStringList suffixes {"htm", "html", "ini", "emf"};
    const QFileInfo file(fileName);
    return suffixes.contains(file.suffix().toLower())
        || file.fileName().compare(CoverPicture, Qt::CaseInsensitive) == 0;
}

QString WatermarkFileName(const QString &identifier)
{
    const auto folder = std::max(identifier.lastIndexOf(u'/'), identifier.lastIndexOf(u'\\'));
    return identifier.sliced(folder + 1) + ".bmp";
}

QString OverviewPictureName(const QString &pagePath)
{
    const QString key = "/albums/" + pagePath.section('/', -2);
    return DoubledMd5(key.toLower()) + ".bmp";
}
