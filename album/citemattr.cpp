/*
 * Copies whole items through the base class; the source must really be of the same class, as
 * static_cast does not check it.
 */
#include "album/citemattr.h"

void CItemAttr::setAttribute(const CAttributeItem *source)
{
    *this = *static_cast<const CItemAttr *>(source);
}

void CResourceItem::setAttribute(const CAttributeItem *source)
{
    *this = *static_cast<const CResourceItem *>(source);
}
