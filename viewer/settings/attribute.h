#pragma once

#include <QString>
#include <QVariant>

#include <map>

class TMetaTable;
struct AttributeRule;

// The viewer's single settings by name, such as "grid_size": booleans, whole numbers and texts.
// Each comes into being with its default when it is first asked for. The user's are written to the
// settings file at every change; those of the book are read from the open album over the user's
// defaults; some live only in memory. GUI thread only.
class TAttribute
{
public:
    static TAttribute &Instance();

    QVariant GetValue(const QString &name);
    // A value that does not convert or is refused changes nothing.
    void SetValue(const QString &name, const QVariant &value);
    void SaveDefault(const QString &name, const QVariant &value); // for new albums; book's only

    void Clear();
    void ClearBookAttributes();
    void ReadBookAttributes(const TMetaTable &package);

    bool BookAttributesChanged = false;

private:
    struct Attribute {
        QString name; // as it was first written
        const AttributeRule *rule;
        QVariant value;
    };
    Attribute &attribute(const QString &name);

    std::map<QString, Attribute> m_attributes; // by lower-case name
};
