#pragma once

#include "Kernel/iqtinterface.h"

#include <QStringList>

class IContent;
class IContentProvider;
class IOpfFile;
class IOpfPage;
class MovedFiles;

// Hears of a provider's contents; the open-album document implements it.
class IContentProviderListener : public IQtInterface
{
public:
    virtual void CPL_NewContents(IContentProvider *provider) = 0;
    virtual void CPL_ReleasingContents(IContentProvider *provider) = 0;
};

// Where the open-album document takes its pages from. It reads them when it is bound.
class IContentProvider : public IQtInterface
{
public:
    virtual int Count() const = 0; // pages of the spine, covers and generated pages included
    virtual IOpfPage *GetItem(int index) const = 0; // null outside the spine
    virtual QString getBasePath() const = 0; // hrefs are relative to it; ends with "/"
    virtual IOpfFile *getOpfFile() const = 0; // null before the first album
    virtual IContent *getRootContent() const = 0;
    virtual void setRootContent(IContent *root) = 0; // called when the document binds

    // A page of the spine that no page type takes. The provider writes it back behind the
    // content that it followed (null: at the front), or behind the nearest one left.
    virtual void keepItem(int index, IContent *followed) = 0;

    // Files of pages have other names or places now. The album on the disk follows at once, so that
    // it finds its pages whatever happens before the next save. Returns the album's files that
    // could not be written and look for the old ones.
    virtual QStringList filesMoved(const MovedFiles &files) = 0;
};
