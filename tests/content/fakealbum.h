/*
 * Gives a document the package, page types and view it needs, all in memory. A test fills the
 * provider with add(), hands it to a document, and then reads in "kept" and "notices" what the
 * document reported. registerPageTypes() must run before that, as contents find their page type in
 * the global registry.
 */
#pragma once

#include "album/copfpage.h"
#include "album/icontentprovider.h"
#include "album/iopffile.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/ipluginpagefactory.h"

#include <vector>

// A package in memory, without files.
class FakeProvider final : public IContentProvider
{
public:
    struct Kept {
        int item;
        QString followed; // name of the content, or null
        // QCOMPARE needs it to compare whole lists.
        bool operator==(const Kept &) const = default;
    };

    void add(const QString &href, const QString &mediaType = "application/x-flp",
             const QMap<QString, QString> &attributes = {})
    {
        // The href and the media type go in first and the other attributes after them.
        auto page = std::make_unique<CopfPage>();
        page->setAttribute("href", href);
        page->setAttribute("media-type", mediaType);
        for (auto it = attributes.begin(); it != attributes.end(); ++it)
            page->setAttribute(it.key(), it.value());
        m_pages.push_back(std::move(page));
    }

    int Count() const override { return int(m_pages.size()); }
    // Gives null outside 0 to Count() - 1. The provider keeps the ownership.
    IOpfPage *GetItem(int index) const override
    {
        return index >= 0 && index < Count() ? m_pages[index].get() : nullptr;
    }
    QString getBasePath() const override { return basePath; }
    IOpfFile *getOpfFile() const override { return &m_file; }
    IContent *getRootContent() const override { return m_root; }
    void setRootContent(IContent *root) override { m_root = root; }
    void keepItem(int index, IContent *followed) override
    {
        // Keeps the name and not the pointer, as the content may be gone when the test looks.
        kept.append({index, followed ? followed->Name() : QString()});
    }
    QStringList filesMoved(const MovedFiles &) override { return {}; }

    QString basePath = "/album/";
    QList<Kept> kept;

private:
    struct File final : IOpfFile {
        bool IsModified() const override { return modified; }
        void SetModified(bool on) override { modified = on; }
        bool modified = false;
    };

    // Mutable, because the const getOpfFile() hands out a pointer through which the modified flag
    // is set.
    mutable File m_file;
    // A page keeps its address while the vector grows, so pointers from GetItem() stay good after
    // add().
    std::vector<std::unique_ptr<CopfPage>> m_pages;
    // Set by the document and not owned here.
    IContent *m_root = nullptr;
};

class FakePageType : public CPluginPageFactory
{
public:
    FakePageType(const QString &extensions, const QString &mediaType)
        : m_extensions(extensions)
        , m_mediaType(mediaType)
    {
    }
    QString GetSupportedExtensions() const override { return m_extensions; }
    QString GetSupportedMime() const override { return m_mediaType; }

private:
    QString m_extensions;
    QString m_mediaType;
};

inline void registerPageTypes()
{
    // The order matters: both have the same media type, and where that decides, the last one
    // registered is taken.
    RegisterFactory(std::make_unique<FakePageType>(".bmp,.jpg,.jpeg,.png", "application/x-flp"));
    RegisterFactory(std::make_unique<FakePageType>(".flp", "application/x-flp"));
}

class FakeView final : public ICustomOpfListener
{
public:
    void OL_ReleaseContents(CCustomOpf *) override { notices.append("released"); }
    void OL_NewContents(CCustomOpf *) override { notices.append("new"); }
    void OL_ResetContents(CCustomOpf *) override { notices.append("reset"); }
    void OL_ViewdocChanged() override { notices.append("changed"); }
    // A fixed size, so that nothing depends on the screen.
    QRect GetClientRectangle() const override { return {0, 0, 800, 600}; }

    // In the order of arrival. A test clears it between its steps.
    QStringList notices;
};
