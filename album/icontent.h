#pragma once

#include "Kernel/iqtinterface.h"

#include <QList>
#include <QMap>

class CContent;
class CP;
class IContent;
class IPluginPageFactory;
class QObject;

// Hears what happens to the children of a content. Not owned by the content.
class IContentListener : public IQtInterface
{
public:
    virtual void CL_AddContent(IContent *source, IContent *child, int index) = 0;
    virtual void CL_RemoveContent(IContent *source, IContent *child) = 0;
    virtual void CL_Listening(IContent *source) = 0;
    virtual void CL_DiscardContents(IContent *source) = 0;
    virtual void CL_RefreshContents(IContent *source) = 0;
    virtual void CL_UnListening(IContent *source) = 0;
};

// One node of the open album: a page, a group of pages or a generated page. Counted by
// references: a parent holds one per child. A new content has none, its maker adds it to a
// parent or references it. GUI thread only.
class IContent : public IQtInterface
{
public:
    // The page walk stores the content's own page count and its first page number.
    virtual int GetComputedPageNo() const = 0;
    virtual void SetComputedPageNo(int count) = 0;
    virtual int getAuxData() const = 0;
    virtual void setAuxData(int firstPage) = 0;

    virtual int getPreferredSide() const = 0; // -1 left, 1 right, 0 either
    virtual bool getCenterfold() const = 0;
    virtual void setCenterfold(bool on) = 0;
    virtual bool getIndex() const = 0; // listed on the index page
    virtual QString getPageBackground() const = 0; // as attribute text, without the file
    virtual QString getResourceFile() const = 0; // the background's picture file
    virtual void setResourceFile(const QString &file) = 0;
    virtual QString getMusic() const = 0;
    virtual void setMusic(const QString &file) = 0;

    // Page attributes of the package that this program does not know; written back as read.
    virtual QMap<QString, QString> otherAttributes() const = 0;
    virtual void setOtherAttributes(const QMap<QString, QString> &attributes) = 0;

    virtual IPluginPageFactory *GetPageFactory() const = 0; // null for a group of pages
    virtual QString GetSupportedMime() const = 0; // the page type's; empty for a group of pages
    virtual int GetNumPages(int width, int height) = 0;
    virtual CP *GetPage(QObject *container, int pageNo, int index) = 0;
    virtual void FlushPages() = 0; // drops the page agents, also those of the children
    virtual QString Name() const = 0;
    virtual bool GetContentChange() const = 0; // its thumbnail is stale
    virtual void SetContentChange(bool changed) = 0;

    virtual void AddListener(IContentListener *listener) = 0;
    virtual void RemoveListener(IContentListener *listener) = 0;
    virtual void BroadcastAddContent(IContent *child, int index) = 0;
    virtual void BroadcastRemoveContent(IContent *child) = 0;
    virtual void BroadcastRefreshContents() = 0;

    virtual IContent *getParentContent() const = 0;
    virtual int getContentCount() const = 0;
    virtual IContent *getContent(int index) const = 0; // null outside the children
    virtual int ContentIndex(IContent *&parent) const = 0; // -1 and a null parent: in no tree
    virtual int AddContent(IContent *child, bool notify) = 0;
    virtual void InsertContent(int index, IContent *child, bool notify) = 0;
    virtual int RemoveContent(IContent *child, bool notify) = 0; // former index, or -1
    virtual int Discard(bool notify) = 0; // may delete this content
    virtual void DiscardContents(bool notify) = 0;
    virtual void MoveContentsTo(QList<IContent *> &group, IContent *target) = 0;
    virtual void ContentChange() = 0;

    virtual CContent *AsObject() = 0;
};

// The file or web address behind a content; reached by dynamic_cast from IContent.
class IContentUrl : public IQtInterface
{
public:
    virtual QString getUrl() const = 0;
    virtual void setUrl(const QString &url) = 0;
    virtual void Rename(const QString &newName) = 0; // renames the file, keeps its extension
};

// The url of a content that has one, else an empty text.
inline QString contentUrl(const IContent *content)
{
    const auto *url = dynamic_cast<const IContentUrl *>(content);
    return url ? url->getUrl() : QString();
}
