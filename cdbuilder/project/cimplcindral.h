#pragma once

#include "cdbuilder/export/albumupdate.h"
#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cshelfinfo.h"
#include "platform/appevents.h"

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QTimer>

#include <memory>
#include <vector>

class QWidget;

namespace cdbuilder
{

// The open CD project: its folder, its settings and the albums on its shelf. Every change of the
// shelf is saved at once. Operations tell the user what went wrong and return false, and keep what
// there was. GUI thread only.
class CImplCindral final : public QObject
{
    Q_OBJECT
public:
    explicit CImplCindral(QWidget *owner); // the parent of its dialogs

    // Begins a project in an existing folder.
    bool NewShelf(const QString &folder, int bookPerLayer, int layerPerShelf);
    bool OpenShelf(const QString &mcdPath);
    bool SaveToShelf();

    // What an album is called on the shelf when this name is wanted: one that the project file
    // gives back as it was, and that is no hidden file's. Empty when nothing is left.
    static QString albumName(const QString &wanted);

    // Copies an album onto the CD, under its own name unless another is given. It takes the place
    // of the album that has this name in any case, and takes over its CD options: callers ask
    // first. Gives its name on the shelf, empty when there is none.
    QString AddAlbumToShelf(const QString &opfPath, const QString &newName = {});
    // The new name must be free. These take albums by their names on the shelf.
    bool OpfRename(const QString &newName, const QString &oldName);
    bool OpfDelete(const QString &name);

    void OpfOption(const QString &name); // lets the user change the options of album and CD
    // Takes over what the options dialog has made of copies of an album and of the shelf's
    // settings. changedFiles are written into the album's folder (see updateAlbum).
    bool changeOptions(const CCDAlbum &album, const CShelfInfo &settings,
                       const QHash<QString, QByteArray> &changedFiles);
    void ShelfStyleOption();

    // Starts the viewer that lies on the CD, in place of the last preview, and shows it the albums.
    void OpfPreview();

    const std::vector<std::unique_ptr<CCDAlbum>> &albums() const { return m_AlbumList; }
    const CShelfInfo &settings() const { return m_ShelfInfo; }
    bool isOpen() const { return !m_strShelfPath.isEmpty(); }
    QString projectFolder() const { return m_strShelfPath; } // ends with "/"
    QString cdFolder() const; // what is burned
    QString packagePath(const CCDAlbum &album) const { return albumsFolder() + album.name; }

signals:
    void albumsChanged(); // their number, order or names

private:
    using AlbumList = std::vector<std::unique_ptr<CCDAlbum>>;

    QString albumsFolder() const { return m_strShelfPath + "Albums/"; }
    QString systemFolder() const { return m_strShelfPath + "LorvaneCD/System/"; }
    QString splashCopy() const { return systemFolder() + "_Splash.bmp"; }

    AlbumList::iterator find(const QString &name); // in any case
    bool writeProject();
    QString unwrittenProject() const; // what is said then
    AlbumUpdate storeOptions(CCDAlbum &album, const QHash<QString, QByteArray> &changedFiles);
    // How well the CD is protected, for a message that the wanted options were not stored.
    QString protection(const CCDInfo &wanted) const;
    QByteArray readWatermark(const CCDAlbum &album) const; // as it lies there; empty without one
    void copySplashPicture();
    void showAlbumsToViewer();
    void endPreview(); // its pictures are not where it looks for them any more
    bool refuse(const QString &reason) const; // false

    QPointer<QWidget> m_pOwner;
    QString m_strShelfPath;
    CShelfInfo m_ShelfInfo;
    AlbumList m_AlbumList;
    appevents::ProcessSerialNumber m_viewer; // the last preview
    QTimer m_previewTimer;
    int m_previewMessages = 0;
};

} // namespace cdbuilder
