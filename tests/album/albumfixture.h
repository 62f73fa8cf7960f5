/*
 * Stands in for the content tree of an album, so that tests can run the real provider and settings
 * without a document or pages on screen. TestAlbum opens or creates an album through the provider,
 * and bind then builds TestContent nodes from the provider's items and hands it the root. The
 * nodes store what is set on them and answer most other calls with fixed values. They are counted
 * by reference: a parent holds one reference to each child and gives it up on removal or
 * destruction.
 */
#pragma once

#include "../support/files.h"
#include "album/cbooksettings.h"
#include "album/copffilecp.h"
#include "album/icontent.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"

#include <QCryptographicHash>

// A content without pages on screen.
class TestContent final : public IContent, public IContentUrl
{
public:
    explicit TestContent(const QString &mime = {}, const QString &url = {})
        : mime(mime)
        , url(url)
    {
    }
    ~TestContent() override
    {
        for (TestContent *child : children)
            child->_Release();
    }

    void _AddRef() override { ++references; }
    void _Release() override
    {
        // The count starts at 0, so a node on the heap needs an _AddRef before its first _Release.
        // The release that brings it back to 0 deletes the node.
        if (--references == 0)
            delete this;
    }
    bool Supported(const QString &) const override { return true; }

    int GetComputedPageNo() const override { return 0; }
    void SetComputedPageNo(int) override { }
    int getAuxData() const override { return 0; }
    void setAuxData(int) override { }
    int getPreferredSide() const override { return side; }
    bool getCenterfold() const override { return centerfold; }
    void setCenterfold(bool on) override { centerfold = on; }
    bool getIndex() const override { return index; }
    QString getPageBackground() const override
    {
        // A texture hides the plain background: as long as one is set, the colour cannot be read
        // here.
        return texture.isEmpty() ? background : "texture:";
    }
    QString getResourceFile() const override { return texture; }
    void setResourceFile(const QString &file) override { texture = file; }
    QString getMusic() const override { return music; }
    void setMusic(const QString &file) override { music = file; }
    QMap<QString, QString> otherAttributes() const override { return others; }
    void setOtherAttributes(const QMap<QString, QString> &attributes) override
    {
        others = attributes;
    }
    IPluginPageFactory *GetPageFactory() const override { return nullptr; }
    QString GetSupportedMime() const override { return mime; }
    int GetNumPages(int, int) override { return 1; }
    CP *GetPage(QObject *, int, int) override { return nullptr; }
    // Counted, so that a test can tell whether and how often pages were flushed.
    void FlushPages() override { ++flushed; }
    QString Name() const override { return {}; }
    bool GetContentChange() const override { return false; }
    void SetContentChange(bool) override { }
    void AddListener(IContentListener *) override { }
    void RemoveListener(IContentListener *) override { }
    void BroadcastAddContent(IContent *, int) override { }
    void BroadcastRemoveContent(IContent *) override { }
    void BroadcastRefreshContents() override { }
    IContent *getParentContent() const override { return nullptr; }
    int getContentCount() const override { return int(children.size()); }
    // Null for a place outside the list.
    IContent *getContent(int place) const override { return children.value(place); }
    int ContentIndex(IContent *&) const override { return -1; }
    int AddContent(IContent *child, bool) override
    {
        child->_AddRef();
        // The cast is unchecked, so each child must be a TestContent.
        children.append(static_cast<TestContent *>(child));
        return int(children.size()) - 1;
    }
    void InsertContent(int, IContent *, bool) override { }
    int RemoveContent(IContent *child, bool) override
    {
        // Taken out of the list before the release, which may delete the child. The child must be
        // in the list, since the reference is given up in either case.
        children.removeOne(static_cast<TestContent *>(child));
        child->_Release();
        return 0;
    }
    int Discard(bool) override { return -1; }
    void DiscardContents(bool) override { }
    void MoveContentsTo(QList<IContent *> &, IContent *) override { }
    void ContentChange() override { }
    CContent *AsObject() override { return nullptr; }

    QString getUrl() const override { return url; }
    void setUrl(const QString &newUrl) override { url = newUrl; }
    void Rename(const QString &) override { }

    // The new node belongs to this one through the reference that AddContent takes; the caller
    // gets a borrowed pointer and must not release it.
    TestContent *add(const QString &childMime, const QString &childUrl)
    {
        auto *child = new TestContent(childMime, childUrl);
        AddContent(child, false);
        return child;
    }

    int references = 0;
    int flushed = 0;
    QList<TestContent *> children;
    int side = 0;
    bool centerfold = false;
    bool index = true;
    QString mime;
    QString url;
    QString background;
    QString texture;
    QString music;
    QMap<QString, QString> others;
};

// An open album: provider and settings, with the content tree that the document would build.
class TestAlbum
{
public:
    // The root is a member and must never be deleted by _Release. This reference keeps its count
    // above 0 as long as others release only what they took.
    TestAlbum() { root._AddRef(); }

    // A failed open skips bind and leaves the earlier tree in place.
    bool open(const QString &path) { return bindAfter(provider.OpenOpfFile(path)); }
    bool openFolder(const QString &path) { return bindAfter(provider.OpenFolder(path)); }
    void create(const QString &path)
    {
        provider.CreateOpfFile(path);
        bind();
    }

    // Call it again after the provider's items change. Nodes from an earlier call lose their
    // parent's reference, so pointers to them may no longer be valid.
    void bind()
    {
        while (!root.children.isEmpty())
            root.RemoveContent(root.children.last(), false);
        TestContent *main = nullptr;
        TestContent *previous = nullptr;
        for (int i = 0; i < provider.Count(); ++i) {
            const IOpfPage *page = provider.GetItem(i);
            const bool cover = i == 0 || i == provider.Count() - 1;
            const QString mime = page->getMediaType();
            const bool generated = !cover && page->getHref().isEmpty();
            // The node for ordinary pages is made at the first of them, whatever its media type,
            // so its place among the root's children follows the item order.
            if (!cover && !generated && !main)
                main = root.add({}, {});
            // Other media types get no node; the provider is told which node they come after, null
            // if there is none yet. With a cover, a flp page, an image, a flp page and a cover,
            // the image is kept after the first flp page, the root has three children and the
            // middle one holds two.
            if (!cover && !generated && mime != "application/x-flp") {
                provider.keepItem(i, previous);
                continue;
            }
            const QString href = page->getHref();
            TestContent *content =
                (main && !cover && !generated ? main : &root)
                    ->add(mime, href.isEmpty() ? href : MakeFullPath(href, provider.getBasePath()));
            content->index = !cover && !generated;
            // 1 for the front cover, -1 for the back cover and 0 for the rest. A single item
            // counts as the front.
            content->side = !cover ? 0 : i == 0 ? 1 : -1;
            content->texture = page->getResourceFile();
            content->music = page->getMusicFile();
            previous = content;
        }
        // Comes last, so that the provider receives the finished tree.
        provider.setRootContent(&root);
    }

    // The pages between covers and generated pages.
    TestContent *pages() const
    {
        for (TestContent *child : root.children) {
            // Recognised by the empty media type that bind gives it, so a cover or generated page
            // without one, standing earlier, would be returned instead. Null when the album has no
            // ordinary pages.
            if (child->mime.isEmpty())
                return child;
        }
        return nullptr;
    }

    CBookSettings settings;
    TestContent root;
    // Declared after the settings and the root, to which it is given pointers: members are
    // destroyed in reverse order, so both outlive it.
    CopfFileCP provider {&settings};

private:
    bool bindAfter(bool opened)
    {
        if (opened)
            bind();
        return opened;
    }
};

inline QString md5(const QByteArray &bytes)
{
    // 32 lower-case hex digits, the form in which expected values must be written.
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
}
