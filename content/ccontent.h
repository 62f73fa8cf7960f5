#pragma once

#include "album/icontent.h"

#include <QColor>
#include <QObject>
#include <QRect>

#include <memory>
#include <vector>

class IPluginPageFactory;

// A node of the open album. See IContent for ownership. It makes the page agents of its
// pages on demand and holds them until FlushPages.
class CContent : public QObject, public IContent
{
    Q_OBJECT
public:
    static constexpr int PictureBackground = 2; // any other kind is a colour (QRgb)

    // All page types, in the order of registration.
    static std::vector<std::unique_ptr<IPluginPageFactory>> PageFactories;

    CContent(const QString &name, IPluginPageFactory *factory);
    ~CContent() override;

    void _AddRef() override;
    void _Release() override;
    bool Supported(const QString &name) const override;

    int GetComputedPageNo() const override { return m_computedPages; }
    void SetComputedPageNo(int count) override { m_computedPages = count; }
    int getAuxData() const override { return m_firstPage; }
    void setAuxData(int firstPage) override { m_firstPage = firstPage; }
    int getPreferredSide() const override { return m_preferredSide; }
    void setPreferredSide(const QString &side); // "left", "right", any other text: either
    bool getCenterfold() const override { return m_centerfold; }
    void setCenterfold(bool on) override { m_centerfold = on; }
    bool getIndex() const override { return m_index; }
    void setIndex(bool listed) { m_index = listed; }
    QString getPageBackground() const override;
    QString getResourceFile() const override { return m_resourceFile; }
    void setResourceFile(const QString &file) override { m_resourceFile = file; }
    QString getMusic() const override { return m_music; }
    void setMusic(const QString &file) override { m_music = file; }
    QMap<QString, QString> otherAttributes() const override { return m_otherAttributes; }
    void setOtherAttributes(const QMap<QString, QString> &attributes) override;

    // The page's own background: a picture (kind 2, resource file) or a colour.
    int backgroundKind() const { return m_backgroundKind; }
    bool backgroundTiled() const { return m_tiled; }
    void setBackground(const QString &file, bool tiled, int kindOrColour);

    IPluginPageFactory *GetPageFactory() const override { return m_factory; }
    QString GetSupportedMime() const override;
    int GetNumPages(int width, int height) override;
    int GetNumPhysicalPages(int width, int height); // a centerfold counts twice
    CP *GetPage(QObject *container, int pageNo, int index) override;
    CP *existingPage() const { return m_agent; } // null until the first GetPage
    void FlushPages() override;
    QString Name() const override { return m_name; }
    bool GetContentChange() const override { return m_changed; }
    void SetContentChange(bool changed) override { m_changed = changed; }

    void AddListener(IContentListener *listener) override;
    void RemoveListener(IContentListener *listener) override;
    void BroadcastAddContent(IContent *child, int index) override;
    void BroadcastRemoveContent(IContent *child) override;
    void BroadcastRefreshContents() override;
    void BroadcastDiscardContents();

    IContent *getParentContent() const override { return m_parent; }
    int getContentCount() const override { return m_children.size(); }
    IContent *getContent(int index) const override { return m_children.value(index); }
    int ContentIndex(IContent *&parent) const override;
    int AddContent(IContent *child, bool notify) override;
    void InsertContent(int index, IContent *child, bool notify) override;
    int RemoveContent(IContent *child, bool notify) override;
    int Discard(bool notify) override;
    void DiscardContents(bool notify) override;
    void MoveContentsTo(QList<IContent *> &group, IContent *target) override;
    void ContentChange() override;

    CContent *AsObject() override { return this; }

private:
    int m_references = 0;
    CContent *m_parent = nullptr;
    QList<IContent *> m_children; // one reference each
    QList<IContentListener *> m_listeners; // newest first
    CP *m_agent = nullptr; // held through CP::HoldThruContent
    QString m_name;
    IPluginPageFactory *m_factory;
    bool m_centerfold = false;
    int m_firstPage = 0;
    int m_preferredSide = 0;
    int m_computedPages = 0;
    bool m_index = true;
    QString m_music;
    QString m_resourceFile;
    bool m_tiled = false;
    int m_backgroundKind = PictureBackground;
    bool m_changed = false;
    QMap<QString, QString> m_otherAttributes;
};

// A content made for a file: a picture, a page file or a generated page.
class CContentUrl : public CContent, public IContentUrl
{
    Q_OBJECT
public:
    CContentUrl(const QString &url, IPluginPageFactory *factory);

    bool Supported(const QString &name) const override;
    QString Name() const override; // the file name of the url
    QString getUrl() const override { return m_url; }
    void setUrl(const QString &url) override { m_url = url; }
    // Does nothing when the name is refused or taken.
    void Rename(const QString &newName) override;

    void _AddRef() override { CContent::_AddRef(); }
    void _Release() override { CContent::_Release(); }

private:
    QString m_url;
};

// A content of several pages that keeps one page agent for each.
class CMultiPageContent : public CContentUrl
{
    Q_OBJECT
public:
    using CContentUrl::CContentUrl;
    ~CMultiPageContent() override;

    CP *GetPage(QObject *container, int pageNo, int index) override;
    void FlushPages() override;

private:
    QList<CP *> m_agents; // held through CP::HoldThruContent
};

// Base of the overview, the contents and the index: lists the children of the content that
// it listens to.
class CIdxContent : public CMultiPageContent, public IContentListener
{
    Q_OBJECT
public:
    using CMultiPageContent::CMultiPageContent;

    bool Supported(const QString &name) const override;
    const QList<IContent *> &listedContents() const { return m_listed; }

    struct Entry {
        IContent *content;
        QRect place; // on the page
    };
    // What stands on a page, in drawing order, as the last GetNumPages has laid it out.
    virtual QList<Entry> entries(int /*page*/) const { return {}; }

    void CL_AddContent(IContent *source, IContent *child, int index) override;
    void CL_RemoveContent(IContent *source, IContent *child) override;
    void CL_Listening(IContent *source) override;
    void CL_DiscardContents(IContent *source) override;
    void CL_RefreshContents(IContent *source) override;
    void CL_UnListening(IContent *source) override;
    void ClearAll();

    void _AddRef() override { CContent::_AddRef(); }
    void _Release() override { CContent::_Release(); }

protected:
    bool setPageSize(int width, int height); // false when it is the present one

    QList<IContent *> m_listed; // not referenced: the listener is told before one goes
    int m_pageWidth = 0; // page size of the last GetNumPages
    int m_pageHeight = 0;
};
