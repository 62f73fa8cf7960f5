#pragma once

#include <QString>
#include <QStringList>

namespace cdbuilder
{

// The text of a CD project: "[section]" lines, each followed by "key=value" lines. Other lines stay
// as they are. Names match in any case. The file is read once and written by save() alone.
class CIniFile
{
public:
    explicit CIniFile(const QString &path);

    bool FileExisted() const { return m_exists; }
    // False when there is a file whose text is unknown: it must not be replaced.
    bool isReadable() const { return m_isReadable; }

    // False when the key is missing; value then keeps what it holds. So does a text whose key
    // stands there without a value; a number is then 0.
    bool ReadString(const QString &section, const QString &key, QString &value) const;
    bool ReadInt(const QString &section, const QString &key, int &value) const;

    void WriteString(const QString &section, const QString &key, const QString &value);
    void WriteInt(const QString &section, const QString &key, int value);

    QStringList &lines() { return m_lines; }
    const QStringList &lines() const { return m_lines; }

    // Replaces the file as a whole. False when it could not: the file is then as it was.
    bool save() const;

    // Appends the lines of a text file. False when it cannot be read.
    static bool Read(const QString &path, QStringList &lines);

private:
    struct Place {
        bool hasSection = false;
        bool hasKey = false;
        qsizetype line = 0; // of the key, or where it belongs
    };
    Place find(const QString &section, const QString &key) const;

    QString m_path;
    QStringList m_lines;
    bool m_exists;
    bool m_isReadable;
};

} // namespace cdbuilder
