#pragma once

#include "Kernel/iqtinterface.h"

#include <QStringList>

class CItemAttr;

// One page of an album package as the album documents see it.
class IOpfPage : public IQtInterface
{
public:
    bool Supported(const QString &name) const override
    {
        return name == "IOpfPage" || IQtInterface::Supported(name);
    }

    // A null text when the page has no such attribute.
    virtual QString getId() const = 0;
    virtual QString getHref() const = 0;
    virtual QString getMediaType() const = 0;

    virtual const CItemAttr *getAttribute(const QString &name) const = 0; // null when absent
    virtual QStringList attributeNames() const = 0;

    // Files of the page's background picture and music; empty when it has none.
    virtual QString getResourceFile() const = 0;
    virtual QString getMusicFile() const = 0;
};
