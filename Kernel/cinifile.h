#pragma once

#include <QMap>
#include <QString>
#include <QStringList>

// The editor's small settings files: "[section]" lines, each followed by "key=value" lines. Every
// call reads the file afresh, and writers replace it as a whole or leave it as it was. Readers
// create a missing file. Readers want a section's exact name, writers ignore its case.
class CIniFile
{
public:
    // Sets result to the value, or to the default, and returns its length.
    static int GetPrivateProfileString(const QString &section, const QString &key,
                                       const QString &defaultValue, QString &result,
                                       const QString &fileName);
    // 0 for a value that is no number.
    static int GetPrivateProfileInt(const QString &section, const QString &key, int defaultValue,
                                    const QString &fileName);
    // The keys of a section, joined by ";". Returns their length; 0 leaves keys unchanged.
    static int GetPrivateProfileSection(const QString &section, QString &keys,
                                        const QString &fileName);
    // All values of a section by their whole keys; the first of equal keys counts.
    static QMap<QString, QString> ReadSection(const QString &section, const QString &fileName);
    static int GetPrivateProfileSectionNames(QString &names, const QString &fileName);
    static bool SectionExists(const QString &section, const QString &fileName); // part of a name

    // False when the file could not be read or written.
    static bool WritePrivateProfileString(const QString &section, const QString &key,
                                          const QString &value, const QString &fileName);
    // Merges "key=value" entries, joined by ";", into the section; its other lines stay.
    static bool WritePrivateProfileSection(const QString &section, const QString &entries,
                                           const QString &fileName);
    static void ClearSection(const QString &section, const QString &fileName); // and its header

    static void CreateIniFile(const QString &fileName); // keeps an existing file
    // Appends the lines, trimmed and without the empty ones. False when the file cannot be read.
    static bool ReadProfileToBuffer(const QString &fileName, QStringList &lines);
    static bool WriteBufferToProfile(const QString &fileName, const QStringList &lines);
};

// The user's settings of the editor. Makes its folder when that is missing.
QString GetConfigFile();
