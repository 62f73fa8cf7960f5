#pragma once

#include "album/copfbook.h"
#include "album/keptpages.h"

#include <QCoreApplication>
#include <QStringList>

class AlbumCopier;
class CBook;
class IContent;

// One save of the open album. It gathers the files that the settings and the content tree name,
// decides how the package refers to each, and builds the new package apart from the open one,
// which adopt() brings up to date once the save has succeeded. GUI thread; copies on a worker.
class AlbumSaver
{
    Q_DECLARE_TR_FUNCTIONS(AlbumSaver)
public:
    enum class Mode {
        InPlace, // files beside or below the package get relative references
        LinksOnly, // full paths
        Complete // all files are copied into the package's folder
    };

    // References that a missing file has kept are relative to basePath.
    AlbumSaver(CBook *book, IContent *root, const KeptPages &keptPages, const QString &basePath);
    ~AlbumSaver();

    // On false the album on disk is unchanged.
    bool save(const QString &path, Mode mode);

    // Why the save failed, or which files a successful one could not copy. Empty when there is
    // nothing to tell, as after Stop.
    QString error() const { return m_error; }

    // The open album becomes what was saved: after a complete save its contents and settings
    // name the copies.
    void adopt();

private:
    // Numbers are places in m_files.
    struct Page {
        ContentReference content; // null for a kept page
        KeptPage *kept = nullptr;
        AttributeMap attributes;
        int file;
        int texture;
        int music;
    };

    int addFile(const QString &path);
    void addContents(IContent *parent, const QHash<IContent *, QList<KeptPage *>> &keptPages,
                     bool isAlbumPage);
    AttributeMap attributesOf(const IContent *content, bool isAlbumPage) const;
    void addKeptPages(const QList<KeptPage *> &pages);

    int fileCount() const; // of those that a complete save copies
    qint64 fileSize() const;
    bool copyFiles();
    void buildPackage(bool keepForeignAttributes);
    QString reference(int file) const;
    QString savedPath(int file) const;

    CBook *m_book;
    const QString m_basePath;
    QString m_path;
    Mode m_mode = Mode::InPlace;
    QStringList m_files; // first those of the settings: music, then the four backgrounds
    int m_settingsFiles = 0;
    std::vector<Page> m_pages;
    std::unique_ptr<AlbumCopier> m_copier;
    CopfBook m_package;
    QString m_error;
};
