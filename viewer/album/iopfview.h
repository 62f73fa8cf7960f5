#pragma once

#include "viewer/album/content.h"

class TOpf;

// Hears of the open album's items. Not owned by the package.
class IOpfView
{
public:
    virtual ~IOpfView() = default;

    virtual void AttachPackage(TOpf *package) = 0;
    virtual void DetachPackage() = 0;

    // An empty id in place of the next item means the end.
    virtual void ContentInserted(TContent *content, const QString &nextId) = 0; // it is there
    virtual void ContentDeleted(const QString &id) = 0; // it is still there
    virtual void ContentMoved(const QString &id, const QString &nextId) = 0; // it will be
    virtual void ContentsSorted(TContent::SortKind kind, bool ascending) = 0; // they are
    virtual void ContentHrefChanged(TContent *content, const QString &oldUrl) = 0; // it has
    virtual void ContentReplaced(TContent *content, const QString &oldId) = 0; // it will be
};
