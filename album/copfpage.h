#pragma once

#include "album/citemattr.h"
#include "album/iopfpage.h"

// A page of a package in memory: "id", "href", "media-type" and all attributes of its spine
// entry. Owned by the book, as are the resources that it points to.
class CopfPage final : public IOpfPage
{
public:
    QString getId() const override { return value("id"); }
    QString getHref() const override { return value("href"); }
    QString getMediaType() const override { return value("media-type"); }
    const CItemAttr *getAttribute(const QString &name) const override;
    QStringList attributeNames() const override;
    QString getResourceFile() const override { return texture ? texture->href : ""; }
    QString getMusicFile() const override { return music ? music->href : ""; }

    void setAttribute(const QString &name, const QString &text);

    AttributeMap attributes;
    CResourceItem *texture = nullptr; // background picture
    CResourceItem *music = nullptr;

private:
    QString value(const QString &name) const; // null when absent
};
