#pragma once

#include <QSettings>
#include <QStringList>

// What the editor and the CD builder remember together, apart from the editor's own settings file.
inline QSettings ProgramSettings()
{
    return QSettings(QSettings::IniFormat, QSettings::UserScope, QStringLiteral("LorvanePro"),
                     QStringLiteral("Cindral"));
}

// Paths of the CD projects that were opened last, the newest one last. The CD builder writes them.
inline const QString RecentCdProjectsKey = QStringLiteral("Cindral/Cindralrecentfiles");
