#include "cdbuilder/format/cindralinfo.h"

#include "album/packageseal.h"
#include "album/packagexml.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"

#include <QUuid>

#include <algorithm>

namespace cdbuilder
{

namespace
{

// The value of a meta that is not sealed, in lower case; null without the meta.
QString plainMeta(const QByteArrayList &lines, const char *name)
{
    const QByteArray quoted = '"' + QByteArray(name) + '"';
    for (const QByteArray &line : lines) {
        const QByteArray lower = line.toLower();
        if (!lower.contains(quoted))
            continue;
        const qsizetype content = lower.indexOf("content");
        const qsizetype begin = content < 0 ? -1 : lower.indexOf('"', content);
        const qsizetype end = begin < 0 ? -1 : lower.indexOf('"', begin + 1);
        return end < 0 ? QString() : DecodeLocalText(lower.sliced(begin + 1, end - begin - 1));
    }
    return {};
}

// The spine's line for the first page; null without one.
template<class Lines> auto firstPage(Lines &lines) -> decltype(&lines[0])
{
    for (auto &line : lines) {
        const QByteArray lower = line.toLower();
        if (lower.contains("itemref") && lower.contains("idref") && lower.contains("\"item0\""))
            return &line;
    }
    return nullptr;
}

struct Side {
    qsizetype attribute = -1;
    qsizetype begin = -1; // between its quotes
    qsizetype end = -1; // -1: there is none
};

Side sideIn(const QByteArray &line)
{
    Side side;
    side.attribute = line.toLower().indexOf("pageside");
    if (side.attribute >= 0)
        side.begin = line.indexOf('"', side.attribute) + 1;
    if (side.begin > 0)
        side.end = line.indexOf('"', side.begin);
    return side;
}

} // namespace

QString &CindralInfo::operator[](const QString &name)
{
    for (auto &[known, value] : m_entries) {
        if (known == name)
            return value;
    }
    return m_entries.emplace_back(name, QLatin1String("")).second;
}

QString CindralInfo::find(const QString &name) const
{
    const auto entry = std::find_if(begin(), end(), [&](const auto &e) { return e.first == name; });
    return entry == end() ? QString() : entry->second;
}

std::optional<QByteArrayList> ReadPackageLines(const QString &path)
{
    const auto text = ReadFileBytes(path);
    return text ? std::optional(CKeyMaker::OpenOpx(*text)) : std::nullopt;
}

void GetCindralInfo(const QByteArrayList &lines, CindralInfo &info)
{
    const auto value = [](const QByteArray &written) {
        return DecodeXmlValue(DecodeLocalText(written));
    };
    for (const QByteArray &line : lines.mid(1)) {
        if (line.contains("package") && line.contains("unique-identifier"))
            info["unique-identifier"] = value(line.split('"').value(1));
        else if (const auto option = GetCindralInfo(line))
            info[option->name] = value(line.sliced(option->place, option->length));
    }
}

bool GetAutoFlipInfo(const QByteArrayList &lines, CindralInfo &info)
{
    const QString value = plainMeta(lines, "autoflip");
    if (value.isNull())
        return false;
    info["autoflip"] = value == "no" ? "no" : "yes";
    for (const QString key : {"direction", "atend", "interval"}) {
        if (const QString part = GetAttributeFromString(value, key);
            value != "no" && !part.isEmpty())
            info[key] = part;
    }
    return true;
}

bool GetStartOpen(const QByteArrayList &lines)
{
    const QString value = plainMeta(lines, "openbook");
    return !value.isNull() && value != "no";
}

QString GetFirstPagePos(const QByteArrayList &lines)
{
    const QByteArray *line = firstPage(lines);
    if (!line)
        return {};
    const Side side = sideIn(*line);
    return side.end < 0 ? "any"
                        : QString(line->sliced(side.begin, side.end - side.begin).toLower());
}

void SetFirstPagePos(QByteArrayList &lines, const QString &side)
{
    QByteArray *line = firstPage(lines);
    if (!line)
        return;
    const Side old = sideIn(*line);
    if (old.end >= 0 && side == "any")
        line->remove(old.attribute, old.end + 1 - old.attribute);
    else if (old.end >= 0)
        line->replace(old.begin, old.end - old.begin, side.toUtf8());
    else if (side != "any" && line->endsWith("/>"))
        line->replace(line->size() - 2, 2, " pageside = \"" + side.toUtf8() + "\" />");
}

void RemoveCindralInfo(QByteArrayList &lines)
{
    lines.removeIf([](const QByteArray &line) {
        const QByteArray lower = line.toLower();
        return lower.contains("<meta") && lower.contains("content")
            && (lower.contains("\"cindral_") || lower.contains("\"autoflip\"")
                || lower.contains("\"openbook\""));
    });
}

bool AddOpxAttribute(QByteArrayList &lines, const CindralInfo &info)
{
    const auto end = std::find_if(lines.cbegin(), lines.cend(), [](const QByteArray &line) {
        return line.toLower().replace(' ', "").contains("</x-metadata>");
    });
    if (end == lines.cend())
        return false;
    qsizetype place = end - lines.cbegin();
    for (const auto &[name, value] : info) {
        const QString meta =
            "          <meta name = \"" + name + "\" content = \"" + value.toHtmlEscaped() + "\"/>";
        lines.insert(place++, meta.toUtf8());
    }
    return true;
}

QString NewGuid()
{
    return QUuid::createUuid().toString().toUpper();
}

} // namespace cdbuilder
