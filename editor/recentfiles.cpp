/*
 * Keeps the list in one section of the settings file, a path to each key. Adding a path reads the
 * section again, changes the list and writes it back, so that the list in memory is never the
 * basis of a change.
 */
#include "editor/recentfiles.h"

#include "Kernel/cinifile.h"
#include "Kernel/files.h"

namespace
{
const QString Section = QStringLiteral("Typed URLs");
}

RecentFiles::RecentFiles()
{
    read();
}

void RecentFiles::read()
{
    m_paths.clear();
    QString keys;
    CIniFile::GetPrivateProfileSection(Section, keys, GetConfigFile());
    for (const QString &key : keys.split(';', Qt::SkipEmptyParts)) {
        QString path;
        CIniFile::GetPrivateProfileString(Section, key, {}, path, GetConfigFile());
        if (!path.isEmpty())
            m_paths.append(path);
    }
}

void RecentFiles::write() const
{
    const QString file = GetConfigFile();
    // This comes before the file is read into the buffer, or the old entries would be written back
    // beside the new ones.
    CIniFile::ClearSection(Section, file);
    QStringList lines;
    CIniFile::ReadProfileToBuffer(file, lines);
    lines.append('[' + Section + ']');
    for (int i = 0; i < m_paths.size(); ++i)
        lines.append(QStringLiteral("url%1=").arg(i + 1) + m_paths[i]);
    CIniFile::WriteBufferToProfile(file, lines);
}

void RecentFiles::add(const QString &path)
{
    read();
    // A path that is listed already only moves up, so a full list of ten gives up its tenth entry
    // just for a new path.
    if (!m_paths.removeOne(path) && m_paths.size() >= MostKept)
        m_paths.removeAt(MostKept - 1);
    m_paths.prepend(path);
    write();
}

void RecentFiles::clear()
{
    CIniFile::ClearSection(Section, GetConfigFile());
    m_paths.clear();
}
