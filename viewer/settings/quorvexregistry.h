#pragma once

#include <QString>
#include <QStringList>

// The viewer's settings: texts by name in groups, in one file of the user's for all products. The
// groups of a product begin with its key. GUI thread only.
namespace TQuorvexRegistry
{

void SetProductKey(const QString &key); // once, before there are settings
QString GetProductKey(); // "Unknown" until it is set
QString OptionsKey(const QString &group = {}); // the product's options, or a group of them

QString ReadString(const QString &key, const QString &name); // empty when there is none
void WriteString(const QString &key, const QString &name, const QString &text);
QStringList ReadValues(const QString &key); // name, text, name, text ...
bool DeleteKey(const QString &key); // with all groups below; false when there is none

} // namespace TQuorvexRegistry

// What the maker of the disc says in "System/<product name>.ini" beside the program.
namespace TSystemSettings
{

QString ReadSetting(const QString &section, const QString &key, const QString &defaultValue);
QString GetMoreInfoUrl();

} // namespace TSystemSettings
