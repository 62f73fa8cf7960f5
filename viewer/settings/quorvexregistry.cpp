/*
 * Reads and writes the user's settings through QSettings, under paths made of group, slash and
 * name. OptionsKey puts the product key in front, so a key set later leaves earlier values under
 * the old one. The second namespace only reads, from an INI file whose name comes from
 * TProductInfo, which therefore has to be filled first.
 */
#include "viewer/settings/quorvexregistry.h"

#include "Kernel/cinifile.h"
#include "viewer/files/pathutil.h"
#include "viewer/settings/productinfo.h"

#include <QFileInfo>
#include <QSettings>

namespace
{

QString &productKey()
{
    static QString key = QStringLiteral("Unknown");
    return key;
}

QSettings registry()
{
    // QSettings cannot be copied; the returned temporary is built directly in the caller's
    // variable.
    return QSettings(QSettings::IniFormat, QSettings::UserScope, QStringLiteral("Quorvex"));
}

} // namespace

void TQuorvexRegistry::SetProductKey(const QString &key)
{
    productKey() = key;
}

QString TQuorvexRegistry::GetProductKey()
{
    return productKey();
}

QString TQuorvexRegistry::OptionsKey(const QString &group)
{
    const QString options = productKey() + QStringLiteral("/Options");
    return group.isEmpty() ? options : options + u'/' + group;
}

QString TQuorvexRegistry::ReadString(const QString &key, const QString &name)
{
    return registry().value(key + u'/' + name).toString();
}

void TQuorvexRegistry::WriteString(const QString &key, const QString &name, const QString &text)
{
    registry().setValue(key + u'/' + name, text);
}

QStringList TQuorvexRegistry::ReadValues(const QString &key)
{
    QSettings settings = registry();
    settings.beginGroup(key);
    QStringList values;
    // Lists the values directly in this group, not those of groups below.
    const QStringList names = settings.childKeys();
    for (const QString &name : names)
        values << name << settings.value(name).toString();
    return values;
}

bool TQuorvexRegistry::DeleteKey(const QString &key)
{
    QSettings settings = registry();
    settings.beginGroup(key);
    // Counts values in the groups below too, so a group that holds nothing but subgroups is still
    // deleted.
    if (settings.allKeys().isEmpty())
        return false;
    // In an open group, an empty name means the group itself with everything in it.
    settings.remove(QString());
    return true;
}

QString TSystemSettings::ReadSetting(const QString &section, const QString &key,
                                     const QString &defaultValue)
{
    const QString file = TPathUtil::GetSystemPath() + TProductInfo::GetProductName() + ".ini";
    if (!QFileInfo::exists(file)) // the reader would create it
        return defaultValue;
    QString value;
    CIniFile::GetPrivateProfileString(section, key, defaultValue, value, file);
    return value;
}

QString TSystemSettings::GetMoreInfoUrl()
{
    return ReadSetting(QStringLiteral("URL"), QStringLiteral("More_Info_URL"), {});
}
