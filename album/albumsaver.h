#pragma once

#include "album/albumcopier.h"
#include "album/copfbook.h"
#include "album/keptpages.h"

#include <QCoreApplication>
#include <QStringList>

class CBook;
class IContent;
class ISaveProgress;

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
        Complete // all files are copied into the package's folder; under another name only
    };

    // References that a missing file has kept are relative to basePath.
    AlbumSaver(CBook *book, IContent *root, const KeptPages &keptPages, const QString &basePath);
    ~AlbumSaver();

    // Under another name the open album becomes one of its own: the album that has that name goes
    // to the Trash, and a save with links copies the page files, which two albums must not share.
    // On false the albums on disk are unchanged.
    bool save(const QString &path, Mode mode, bool isOtherName);

    // Why the save failed, or which files a successful one could not copy. Empty when there is
    // nothing to tell, as after Stop.
    QString error() const { return m_error; }

    // The open album becomes what was saved: its contents and settings name the copies.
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

    bool holdsLostFiles() const; // the album that has the name now
    bool replaceAlbum();
    bool linkAlbum(bool isOtherName);
    bool copyFiles();
    bool copyPageFiles();
    AlbumCopier::Result runCopier(ISaveProgress *window);
    QString filesFolder() const; // of the saved album, with "/" at its end
    void tellMissingFiles();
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
    std::unique_ptr<AlbumCopier> m_copier; // null: the album keeps its files
    CopfBook m_package;
    QString m_error;
};
