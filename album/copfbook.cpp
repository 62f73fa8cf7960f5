/*
 * Keeps an album package in memory as named attributes, resources and pages. The book owns the
 * resources and pages, and callers get plain pointers.
 */
#include "album/copfbook.h"

void CopfBook::Init()
{
    resources.clear();
    attributes.clear();
    pages.clear();
}

void CopfBook::setAttribute(const QString &name, const QString &value)
{
    // Makes the attribute when it is missing; existing sub-items stay.
    attributes[name].value = value;
}

void CopfBook::setAttribute(const QString &name, const CItemAttr *value)
{
    attributes[name] = *value;
}

CItemAttr *CopfBook::getAttribute(const QString &name)
{
    const auto found = attributes.find(name);
    return found == attributes.end() ? nullptr : &found->second;
}

void CopfBook::AddItemAttr(const QString &name, const QString &text)
{
    if (CItemAttr *attribute = getAttribute(name))
        attribute->items.append(text);
}

CResourceItem *CopfBook::setResource(const QString &id, const QString &href,
                                     const QString &mediaType)
{
    auto &resource = resources.emplace_back(std::make_unique<CResourceItem>());
    resource->id = id;
    resource->href = href;
    resource->mediaType = mediaType;
    return resource.get();
}

CopfPage *CopfBook::newOpfPage(int index)
{
    // An index equal to the page count appends too. Inserting moves only the owning pointers, so
    // the pages themselves stay where they are.
    const auto place = index < 0 || index > pageCount() ? pages.end() : pages.begin() + index;
    return pages.insert(place, std::make_unique<CopfPage>())->get();
}
