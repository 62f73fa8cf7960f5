#pragma once

#include "viewer/album/content.h"

class TOpf;

// Hears of the open album's items, of all but a deletion afterwards. Not owned by the package.
class IOpfView
{
public:
    virtual ~IOpfView() = default;

    virtual void AttachPackage(TOpf *package) = 0;
    virtual void DetachPackage() = 0;

    // An empty id in place of the next item means the end.
    virtual void ContentInserted(TContent *content, const QString &nextId) = 0;
    virtual void ContentDeleted(const QString &id) = 0; // it still exists
    virtual void ContentMoved(const QString &id, const QString &nextId) = 0;
    virtual void ContentsSorted(TContent::SortKind kind, bool ascending) = 0;
    virtual void ContentHrefChanged(TContent *content, const QString &oldUrl) = 0;
    virtual void ContentReplaced(TContent *content, const QString &oldId) = 0;
};
