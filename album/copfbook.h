#pragma once

#include "album/citemattr.h"
#include "album/copfpage.h"

#include <memory>
#include <vector>

// An album package in memory: named attributes, the resources of the pages, and the pages in
// spine order. Pointers to pages and resources are valid until the book is emptied.
class CopfBook
{
public:
    CopfBook() = default;
    virtual ~CopfBook() = default;
    CopfBook(const CopfBook &) = delete;
    CopfBook &operator=(const CopfBook &) = delete;

    void Init(); // empties the book

    // Replaces only the value text of an existing attribute.
    void setAttribute(const QString &name, const QString &value);
    void setAttribute(const QString &name, const CItemAttr *value); // value and sub-items
    CItemAttr *getAttribute(const QString &name); // null when absent
    void AddItemAttr(const QString &name, const QString &text); // ignores an absent name

    CResourceItem *setResource(const QString &id, const QString &href, const QString &mediaType);

    CopfPage *newOpfPage(int index); // appends when there is no such place
    int pageCount() const { return int(pages.size()); }

    std::vector<std::unique_ptr<CResourceItem>> resources;
    std::vector<std::unique_ptr<CopfPage>> pages;
    AttributeMap attributes;
};
