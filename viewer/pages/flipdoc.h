#pragma once

#include "album/icontentprovider.h"
#include "content/ccustomopf.h"
#include "viewer/album/iopfview.h"

#include <QHash>

// The open album as the book view shows it: its pages follow the items of the package, and the
// book's settings those of the album. GUI thread only.
class TFlipDoc final : public CIndexOpf, public IOpfView
{
    Q_OBJECT
public:
    using CIndexOpf::CIndexOpf;
    ~TFlipDoc() override;

    TOpf *package() const { return m_pages.package; } // null without an album
    IContent *contentOf(const QString &id) const; // null for an unknown item
    QString idOf(const IContent *content) const; // of its item; empty when it has none

    static QStringList papersOnWeb(); // addresses of the open album's backgrounds
    void adoptPapers(); // once more, when they have been fetched

    void AttachPackage(TOpf *package) override;
    void DetachPackage() override;
    void ContentInserted(TContent *content, const QString &nextId) override;
    void ContentDeleted(const QString &id) override;
    void ContentMoved(const QString &id, const QString &nextId) override;
    void ContentsSorted(TContent::SortKind kind, bool ascending) override;
    void ContentHrefChanged(TContent *content, const QString &oldUrl) override;
    void ContentReplaced(TContent *content, const QString &oldId) override;

protected:
    IPluginPageFactory *pageType(const IOpfPage &page, const QString &url,
                                 bool isCover) const override;
    void addSpecialPages(IContentProvider *provider) override;

private:
    // The package's items in the order of the spine.
    struct Pages final : IContentProvider {
        int Count() const override;
        IOpfPage *GetItem(int index) const override;
        QString getBasePath() const override;
        IOpfFile *getOpfFile() const override { return nullptr; }
        IContent *getRootContent() const override { return root; }
        void setRootContent(IContent *newRoot) override { root = newRoot; }
        void keepItem(int, IContent *) override { }
        QStringList filesMoved(const MovedFiles &) override { return {}; }

        TOpf *package = nullptr;
        IContent *root = nullptr;
    };

    void markCovers();
    void adoptSettings();
    void adoptCover(IContent *cover, bool isFront);
    void rebuild();

    Pages m_pages;
    QHash<QString, IContent *> m_contents; // by the id of the item
};
