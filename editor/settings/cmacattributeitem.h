#pragma once

#include <QString>

class CBookSettings;
class CCustomOpf;

inline const QString OptionsSection = QStringLiteral("Options"); // of the settings file

// One of the user's default settings for new albums: a value that travels as one line of the
// editor's settings file and as a setting of the open album. Owned by CMacAttributeSet. GUI thread
// only.
class CMacAttributeItem
{
public:
    CMacAttributeItem() = default;
    virtual ~CMacAttributeItem() = default;

    virtual QString ToString() const = 0;
    virtual void FromString(const QString &text) = 0; // keeps what the text does not tell
    virtual void ToOpf(CCustomOpf *document) const = 0; // null: nothing happens
    virtual void FromOpf(const CCustomOpf *document) = 0;
    virtual bool IsEqualTo(const CMacAttributeItem *other) const = 0;

    // Stores the item as a user's default. False when the file cannot be written.
    bool SaveToIniFile(const QString &section, const QString &key) const;

protected:
    static CBookSettings *settingsOf(const CCustomOpf *document); // null without a document

    CMacAttributeItem(const CMacAttributeItem &) = default;
    CMacAttributeItem &operator=(const CMacAttributeItem &) = default;
};
