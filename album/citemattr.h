#pragma once

#include "album/attributeitems.h"

#include <map>

// The value of one named attribute of a package or of a page: a text and sub-items.
class CItemAttr : public CAttributeItem
{
public:
    explicit CItemAttr(_EYesNo isSet = _EYesNo::No)
        : CAttributeItem(isSet)
    {
    }

    void setAttribute(const CAttributeItem *source) override;

    // Null: the attribute was absent in the file. Empty: it was there without a text.
    QString value = "";
    QStringList items;
};

// Ordered by the code units of the names: the writer relies on it. Pointers to values stay
// valid until the name is removed.
using AttributeMap = std::map<QString, CItemAttr>;

// A file that pages use: a background picture or music.
class CResourceItem : public CAttributeItem
{
public:
    explicit CResourceItem(_EYesNo isSet = _EYesNo::No)
        : CAttributeItem(isSet)
    {
    }

    void setAttribute(const CAttributeItem *source) override;

    QString id = ""; // given by the writer
    QString href = "";
    QString mediaType = "";
};
