#include "cdbuilder/format/cinifile.h"

#include "album/packageseal.h"
#include "Kernel/files.h"

#include <QFileInfo>

namespace cdbuilder
{

namespace
{

bool isHeader(const QString &line)
{
    const QString text = line.trimmed();
    return text.startsWith(u'[') && text.endsWith(u']');
}

} // namespace

CIniFile::CIniFile(const QString &path)
    : m_path(path)
    , m_exists(QFileInfo::exists(path))
    , m_isReadable(Read(path, m_lines) || !m_exists)
{
}

bool CIniFile::Read(const QString &path, QStringList &lines)
{
    const auto text = ReadFileBytes(path);
    if (!text)
        return false;
    for (const QByteArray &line : TextLines(*text))
        lines << DecodeLocalText(line);
    return true;
}

bool CIniFile::save() const
{
    if (!m_isReadable)
        return false;
    QByteArray bytes;
    for (const QString &line : m_lines)
        bytes += EncodeLocalText(line) + "\r\n";
    return ReplaceOwnFile(m_path, bytes);
}

CIniFile::Place CIniFile::find(const QString &section, const QString &key) const
{
    const QString header = u'[' + section + u']';
    qsizetype i = 0;
    while (i < m_lines.size() && m_lines.at(i).compare(header, Qt::CaseInsensitive) != 0)
        ++i;
    if (i == m_lines.size())
        return {false, false, i};
    for (++i; i < m_lines.size() && !isHeader(m_lines.at(i)); ++i) {
        const QString &line = m_lines.at(i);
        const QString name = line.section(u'=', 0, 0).trimmed();
        if (name.compare(key, Qt::CaseInsensitive) == 0)
            return {true, true, i};
    }
    return {true, false, i};
}

bool CIniFile::ReadString(const QString &section, const QString &key, QString &value) const
{
    const Place place = find(section, key);
    if (!place.hasKey)
        return false;
    const QString &line = m_lines.at(place.line);
    const qsizetype equals = line.indexOf(u'=');
    if (equals >= 0 && equals + 1 < line.size())
        value = line.mid(equals + 1).trimmed();
    return true;
}

bool CIniFile::ReadInt(const QString &section, const QString &key, int &value) const
{
    QString text;
    if (!ReadString(section, key, text))
        return false;
    value = text.toInt();
    return true;
}

void CIniFile::WriteString(const QString &section, const QString &key, const QString &value)
{
    const QString entry = key + u'=' + value;
    const Place place = find(section, key);
    if (place.hasKey)
        m_lines[place.line] = entry;
    else if (place.hasSection)
        m_lines.insert(place.line, entry);
    else
        m_lines << u'[' + section + u']' << entry;
}

void CIniFile::WriteInt(const QString &section, const QString &key, int value)
{
    WriteString(section, key, QString::number(value));
}

} // namespace cdbuilder
