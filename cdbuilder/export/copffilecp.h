#pragma once

#include "album/cbook.h"
#include "album/packagefolder.h"
#include "cdbuilder/export/albumupdate.h"

#include <QCoreApplication>
#include <QImage>

#include <memory>
#include <vector>

class frmFileOperation;

namespace cdbuilder
{

struct CCDAlbum;

// An album that is put on a CD. Made for one album; lives on the GUI thread. What goes wrong is
// kept in error() for the command to show.
class CopfFileCP
{
    Q_DECLARE_TR_FUNCTIONS(cdbuilder::CopfFileCP)
public:
    bool OpenOpfFile(const QString &path); // false: there is no readable album

    int Count() const { return m_book.pageCount(); }
    QString getAlbumGUID() const { return m_identifier; } // of the album on the CD

    // Copies the album with all its files as the sealed package at path, which lies in the CD's
    // folder "Albums", and draws its pictures for shelf and overview. It gets the CD options, which
    // take over what the album itself says, and a watermark as it lies on CDs, or none. An album of
    // that name is replaced at one stroke at the end: so none is ever there without its options.
    // Asks what to do about missing files and shows its progress above the parent. The number of
    // pages; 0: the user stopped, or there are none; -1: it failed. Except for a number of pages
    // all is as it was.
    int SaveOpfFile(const QString &path, CCDAlbum &options, const QByteArray &watermark,
                    QWidget *parent);

    QString error() const { return m_error; }

private:
    struct Page {
        CopfPage *page;
        int file; // places in m_files
        int texture;
        int music;
    };
    struct Survey { // of the files that are there, and those that are not
        int files = 0;
        qint64 bytes = 0;
        QStringList missing;
    };

    int addFile(const QString &reference, const QString &folder);
    Survey survey() const;
    AlbumUpdate copyFiles(const QString &path, const Survey &found, frmFileOperation &window);
    QByteArrayList packageLines(const QString &path);

    QImage paperOfCover() const;
    QImage drawPage(size_t page) const;
    bool savePictures(const QString &path) const;

    std::unique_ptr<PackageLock> m_sourceLock; // from reading the package to the last copied file
    CBook m_book;
    QString m_albumFolder;
    QString m_identifier;
    QStringList m_files; // full paths; first those of the settings
    int m_settingsFiles = 0;
    std::vector<Page> m_pages;
    QString m_folder; // where the album's new files are gathered
    QStringList m_names; // there; empty for what is not there
    std::vector<QImage> m_pictures; // of the pages, for the shelf and the overview
    QString m_error;
};

} // namespace cdbuilder
