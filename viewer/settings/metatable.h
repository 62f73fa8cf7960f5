#pragma once

#include <QHash>
#include <QString>

// The x-metadata of an album package: texts by exact name. Lies below the package reader, because
// the settings read their values from here.
class TMetaTable
{
public:
    QString GetMeta(const QString &name) const { return m_metas.value(name); } // empty: none
    void SetMeta(const QString &name, const QString &value) { m_metas.insert(name, value); }
    void DeleteMeta(const QString &name) { m_metas.remove(name); }

    // The folder that references in the package start from, with "/" at its end.
    QString GetBaseFolder() const { return m_baseFolder; }
    void SetBaseFolder(const QString &folder) { m_baseFolder = folder; }

private:
    QHash<QString, QString> m_metas;
    QString m_baseFolder;
};
