#include "album/copfpage.h"

const CItemAttr *CopfPage::getAttribute(const QString &name) const
{
    const auto found = attributes.find(name);
    return found == attributes.end() ? nullptr : &found->second;
}

QStringList CopfPage::attributeNames() const
{
    QStringList names;
    for (const auto &[name, value] : attributes)
        names.append(name);
    return names;
}

void CopfPage::setAttribute(const QString &name, const QString &text)
{
    attributes[name].value = text;
}

QString CopfPage::value(const QString &name) const
{
    const CItemAttr *attribute = getAttribute(name);
    return attribute ? attribute->value : QString();
}
