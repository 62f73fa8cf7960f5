#include "Kernel/cinifile.h"

#include "Kernel/files.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

namespace
{

bool isHeader(const QString &line)
{
    return line.startsWith(u'[') && line.endsWith(u']');
}

// The lines of a section lie in [first, last). Not found: first is -1.
struct Range {
    qsizetype first = -1;
    qsizetype last = -1;

    bool isFound() const { return first >= 0; }
};

template<typename Predicate> Range findSection(const QStringList &lines, Predicate isWanted)
{
    const auto header = std::find_if(lines.cbegin(), lines.cend(), [&](const QString &line) {
        return isHeader(line) && isWanted(line);
    });
    if (header == lines.cend())
        return {};
    const auto next = std::find_if(header + 1, lines.cend(), isHeader);
    return {header - lines.cbegin() + 1, next - lines.cbegin()};
}

Range findForReading(const QStringList &lines, const QString &section)
{
    return findSection(lines, [name = section.trimmed()](const QString &line) {
        return line.mid(1, line.size() - 2).trimmed() == name;
    });
}

Range findForWriting(const QStringList &lines, const QString &section)
{
    return findSection(lines, [header = u'[' + section + u']'](const QString &line) {
        return line.contains(header, Qt::CaseInsensitive);
    });
}

// The line's key with its "=", or an empty text for a line without a key.
QString keyPart(const QString &line)
{
    const qsizetype equals = line.indexOf(u'=');
    return equals > 0 ? line.left(equals + 1) : QString();
}

// Lines of a section for the readers. A missing file is created, and has none.
QStringList sectionLines(const QString &section, const QString &fileName)
{
    if (fileName.isEmpty())
        return {};
    CIniFile::CreateIniFile(fileName);
    QStringList lines;
    CIniFile::ReadProfileToBuffer(fileName, lines);
    const Range range = findForReading(lines, section);
    return range.isFound() ? lines.mid(range.first, range.last - range.first) : QStringList();
}

// The lines of a file that is to be changed. False when there is no file name, or when the file
// exists and cannot be read: writing it would lose what it holds.
bool linesToChange(const QString &fileName, QStringList &lines)
{
    if (fileName.isEmpty())
        return false;
    CIniFile::CreateIniFile(fileName);
    return CIniFile::ReadProfileToBuffer(fileName, lines);
}

QStringList splitEntries(const QString &entries)
{
    if (entries.isEmpty())
        return {};
    if (entries.startsWith(u';'))
        return {entries};
    QStringList parts = entries.split(u';');
    for (QString &part : parts)
        part = part.trimmed();
    return parts;
}

} // namespace

int CIniFile::GetPrivateProfileString(const QString &section, const QString &key,
                                      const QString &defaultValue, QString &result,
                                      const QString &fileName)
{
    result = defaultValue;
    const QStringList lines = sectionLines(section, fileName);
    const QString wanted = key + u'=';
    auto hit = std::find_if(lines.cbegin(), lines.cend(),
                            [&](const QString &line) { return line.startsWith(wanted); });
    if (hit == lines.cend()) // old files may hold more before the key
        hit = std::find_if(lines.cbegin(), lines.cend(),
                           [&](const QString &line) { return line.contains(wanted); });
    if (hit != lines.cend())
        result = hit->mid(hit->indexOf(u'=') + 1);
    return int(result.size());
}

int CIniFile::GetPrivateProfileInt(const QString &section, const QString &key, int defaultValue,
                                   const QString &fileName)
{
    QString value;
    GetPrivateProfileString(section, key, {}, value, fileName);
    return value.isEmpty() ? defaultValue : value.toInt();
}

int CIniFile::GetPrivateProfileSection(const QString &section, QString &keys,
                                       const QString &fileName)
{
    const QStringList lines = sectionLines(section, fileName);
    if (lines.isEmpty())
        return 0;
    QStringList names;
    for (const QString &line : lines) {
        if (const QString part = keyPart(line); !part.isEmpty())
            names.append(part.chopped(1));
    }
    keys = names.join(u';');
    return int(keys.size());
}

QMap<QString, QString> CIniFile::ReadSection(const QString &section, const QString &fileName)
{
    QMap<QString, QString> values;
    for (const QString &line : sectionLines(section, fileName)) {
        const QString part = keyPart(line);
        if (!part.isEmpty() && !values.contains(part.chopped(1)))
            values.insert(part.chopped(1), line.mid(part.size()));
    }
    return values;
}

int CIniFile::GetPrivateProfileSectionNames(QString &names, const QString &fileName)
{
    if (fileName.isEmpty())
        return 0;
    CreateIniFile(fileName);
    QStringList lines;
    ReadProfileToBuffer(fileName, lines);
    QStringList found;
    for (const QString &line : std::as_const(lines)) {
        if (isHeader(line))
            found.append(line.mid(1, line.size() - 2));
    }
    if (found.isEmpty())
        return 0;
    names = found.join(u';');
    return int(names.size());
}

bool CIniFile::SectionExists(const QString &section, const QString &fileName)
{
    QString names;
    GetPrivateProfileSectionNames(names, fileName);
    return !section.isEmpty() && names.contains(section);
}

bool CIniFile::WritePrivateProfileString(const QString &section, const QString &key,
                                         const QString &value, const QString &fileName)
{
    QStringList lines;
    if (!linesToChange(fileName, lines))
        return false;
    const QString wanted = key + u'=';
    const QString entry = wanted + value;
    const Range range = findForWriting(lines, section);
    if (!range.isFound()) {
        lines << u'[' + section + u']' << entry;
        return WriteBufferToProfile(fileName, lines);
    }
    const auto end = lines.begin() + range.last;
    const auto line = std::find_if(lines.begin() + range.first, end,
                                   [&](const QString &line) { return line.startsWith(wanted); });
    if (line == end)
        lines.insert(range.last, entry);
    else
        *line = entry;
    return WriteBufferToProfile(fileName, lines);
}

bool CIniFile::WritePrivateProfileSection(const QString &section, const QString &entries,
                                          const QString &fileName)
{
    QStringList lines;
    if (!linesToChange(fileName, lines))
        return false;
    QStringList remaining = splitEntries(entries);
    const Range range = findForWriting(lines, section);
    if (!range.isFound()) {
        lines << u'[' + section + u']' << remaining;
        return WriteBufferToProfile(fileName, lines);
    }
    for (qsizetype i = range.first; i < range.last; ++i) {
        const auto entry =
            std::find_if(remaining.cbegin(), remaining.cend(), [&](const QString &e) {
                return !keyPart(e).isEmpty() && keyPart(e) == keyPart(lines.at(i));
            });
        if (entry != remaining.cend())
            lines[i] = remaining.takeAt(entry - remaining.cbegin());
    }
    for (qsizetype i = 0; i < remaining.size(); ++i)
        lines.insert(range.last + i, remaining.at(i));
    return WriteBufferToProfile(fileName, lines);
}

void CIniFile::ClearSection(const QString &section, const QString &fileName)
{
    QStringList lines;
    if (!ReadProfileToBuffer(fileName, lines))
        return;
    const Range range = findForWriting(lines, section);
    if (!range.isFound())
        return;
    lines.remove(range.first - 1, range.last - range.first + 1);
    WriteBufferToProfile(fileName, lines);
}

void CIniFile::CreateIniFile(const QString &fileName)
{
    const QFileInfo file(fileName);
    if (file.exists())
        return;
    const QDir folder = file.absoluteDir();
    if (!folder.exists() && !QDir().mkdir(folder.path()))
        return;
    QFile(fileName).open(QIODevice::WriteOnly | QIODevice::NewOnly);
}

bool CIniFile::ReadProfileToBuffer(const QString &fileName, QStringList &lines)
{
    const std::optional<QString> text = ReadLocalText(fileName);
    if (!text)
        return false;
    for (const QString &line : text->split(u'\n')) {
        // A line of blanks alone is kept, as an empty one.
        if (!line.isEmpty() && line != u"\r")
            lines.append(line.trimmed());
    }
    return true;
}

bool CIniFile::WriteBufferToProfile(const QString &fileName, const QStringList &lines)
{
    QString text;
    for (const QString &line : lines)
        text += line + QStringLiteral("\r\n");
    return WriteLocalText(fileName, text);
}

QString GetConfigFile()
{
    const QDir folder(QDir::homePath() + QStringLiteral("/Library/Preferences/LorvanePro"));
    folder.mkpath(QStringLiteral("."));
    return folder.filePath(QStringLiteral("Config.ini"));
}
