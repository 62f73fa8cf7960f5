#pragma once

#include <QStringList>

// The albums that were used last, newest first, as the settings file keeps them for all editors
// that run. GUI thread only.
class RecentFiles
{
public:
    static constexpr int MostKept = 10;

    RecentFiles();

    const QStringList &paths() const { return m_paths; }
    void add(const QString &path); // or moves it to the top; other editors' additions stay
    void clear();

private:
    void read();
    void write() const;

    QStringList m_paths;
};
