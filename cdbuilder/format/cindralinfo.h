#pragma once

#include <QByteArrayList>
#include <QString>

#include <deque>
#include <optional>
#include <utility>

namespace cdbuilder
{

// Names and values in the order in which they were added. A value keeps its place in memory.
class CindralInfo
{
public:
    QString &operator[](const QString &name); // added when it is missing
    QString find(const QString &name) const; // null when it is missing

    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

private:
    std::deque<std::pair<QString, QString>> m_entries;
};

// The CD options in a package, as lines without seals (see CKeyMaker). They are the metas
// "autoflip", "openbook" and "cindral_...", and the side of the first page.

// Nothing when the package cannot be read as a whole.
std::optional<QByteArrayList> ReadPackageLines(const QString &path);

// Adds the package's "unique-identifier" and all "cindral_..." metas, names in lower case.
void GetCindralInfo(const QByteArrayList &lines, CindralInfo &info);

// Sets "autoflip" to "yes" or "no", and those of "direction", "atend" and "interval" that there
// are. False when the package does not say.
bool GetAutoFlipInfo(const QByteArrayList &lines, CindralInfo &info);

bool GetStartOpen(const QByteArrayList &lines);

// "left", "right" or "any"; null when the package has no first page.
QString GetFirstPagePos(const QByteArrayList &lines);
void SetFirstPagePos(QByteArrayList &lines, const QString &side);

void RemoveCindralInfo(QByteArrayList &lines);
// One meta for each entry. False when the lines are no package.
bool AddOpxAttribute(QByteArrayList &lines, const CindralInfo &info);

QString NewGuid(); // "{...}" in upper case

} // namespace cdbuilder
