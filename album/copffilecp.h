#pragma once

#include "album/albumfile.h"
#include "album/albumsaver.h"
#include "album/icontentprovider.h"
#include "album/keptpages.h"

#include <QStringList>

class QDomDocument;

// The editor's content provider: makes, opens and saves the album that the document shows.
// One for the whole program; a new album replaces the package that it owns. The commands
// unbind the document before they create or open an album and bind it again afterwards.
class CopfFileCP final : public IContentProvider
{
public:
    explicit CopfFileCP(CBookSettings *document); // not owned
    ~CopfFileCP() override;

    // What the user must hear of the last opening or saving: why it failed, or which files a
    // complete save could not copy. Empty when there is nothing to tell.
    QString error() const { return m_error; }

    // Whether a package can be opened. For commands that must know before they let go of the open
    // album. A missing file gives false without an error.
    bool CanOpen(const QString &path); // an .opf file or a picture folder

    // A new album in memory: covers, overview, contents and index.
    void CreateOpfFile(const QString &path);
    // On false the open album is still there, unchanged.
    bool OpenOpfFile(const QString &path);
    bool OpenFolder(const QString &folder);
    bool OpenCombinedFolder(const QStringList &folders);
    static QStringList folderAlbumFiles(const QString &folder); // names of what becomes a page
    void CheckFileListInOpenFolder(const QString &folder); // adds the folder's new pictures

    // All saves leave the old album or the new one, never a mixture, and return false when the
    // album on disk is still the old one.
    bool Save(const QString &path); // in place; leaves the modified flag alone
    // complete: with copies of all files in the package's folder. Another album of that name goes
    // to the Trash; onto the open album's own name it is a save in place. Without adopt the open
    // album stays what it is: the file is only handed on.
    bool SaveOpfFile(const QString &path, bool complete, bool adopt = true);
    bool isOpenAlbum(const QString &path) const; // the package, in whatever spelling
    // Another program has written the album since it was opened or saved, or it is not there now.
    bool isChangedByOthers() const;
    bool isSaving() const { return m_saving; } // commands must wait

    // Makes the file references of the settings and pages full paths.
    void RestoreFullPath();

    int Count() const override;
    IOpfPage *GetItem(int index) const override;
    QString getBasePath() const override { return m_basePath; }
    IOpfFile *getOpfFile() const override { return m_package.get(); }
    IContent *getRootContent() const override { return m_root; }
    void setRootContent(IContent *root) override; // not referenced
    void keepItem(int index, IContent *followed) override;
    QStringList filesMoved(const MovedFiles &files) override;

private:
    void replacePackage();
    CopfPage *addPage(const QString &href, const QString &mediaType);
    void addCover(const QString &href, bool front, const QString &resourceId);
    bool read(const QString &path, QDomDocument &document);
    bool save(const QString &path, AlbumSaver::Mode mode, bool adopt);
    void setPackagePath(const QString &path);

    CBookSettings *m_document;
    QString m_packagePath; // of the open album; it may have no file yet
    QByteArray m_packageState; // the file's, as the open album knows it
    QString m_basePath;
    std::unique_ptr<COpfFile> m_package;
    IContent *m_root = nullptr;
    KeptPages m_keptPages;
    bool m_saving = false;
    QString m_error;
};
