#include "album/citemattr.h"

void CItemAttr::setItem(int index, const QString &text)
{
    if (index >= 0 && index < items.size())
        items[index] = text;
    else
        items.append(text);
}

void CItemAttr::setAttribute(const CAttributeItem *source)
{
    *this = *static_cast<const CItemAttr *>(source);
}

void CResourceItem::setAttribute(const CAttributeItem *source)
{
    *this = *static_cast<const CResourceItem *>(source);
}
