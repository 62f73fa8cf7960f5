#pragma once

#include "album/albumservices.h"
#include "platform/filecopy.h"

#include <QHash>
#include <QMutex>
#include <QSet>
#include <QStringList>

#include <atomic>
#include <vector>

// Copies the files of an album into a new, empty folder, with the pictures that its page files name
// and what its pages link to: all lie side by side there, and the copies of page files and web
// pages name them by their new names. run() belongs on a worker thread; progress() and stop() may
// be called meanwhile, the results read once it has returned.
class AlbumCopier
{
public:
    enum class Result { Done, Stopped, CannotWrite };

    // An empty text or a web address in the list has no file to copy. What pages only link to, and
    // what web pages show, comes from the album's folder, or from that of the album whose pages
    // they are: a page from somebody else may name any file of the user's.
    AlbumCopier(const QString &folder, const QStringList &files, const QString &albumFolder);
    virtual ~AlbumCopier() = default;

    // Files that lie in this folder choose their names first: other albums may show them there.
    void keepNamesIn(const QString &folder) { m_ownFolder = folder; }
    // Pages are called like their files, on the screen too: these entries of the list choose before
    // papers and sounds.
    void setPages(const QSet<int> &places) { m_pages = places; }

    Result run();
    void stop() { m_stopped = true; } // after the file that is being copied

    struct Progress {
        int files = 0; // of the list
        qint64 bytes = 0;
        int pictures = 0; // on page files
        qint64 pictureBytes = 0;
        QString lastFile; // of the list
    };
    Progress progress() const;

    // The name that the i-th file has in the folder; empty when it was not copied.
    QString name(int i) const { return m_names.value(i); }
    const QStringList &missingFiles() const { return m_missing; }
    void removeCopies() const; // when the folder has held other files before

protected:
    enum class Use {
        Listed,
        Picture, // on a page file
        Mask, // that crops a picture
        Linked // or shown by a web page
    };

    // For albums that get other files than they had. Called by run(): first all names are chosen.
    virtual QString newName(const QString &source, Use use);
    virtual FileCopy copyFile(const QString &source, const QString &target);
    // As albumServices() has them, which they call.
    virtual std::optional<PageFiles> filesOfPage(const QString &page);
    virtual bool copyPageFile(const QString &source, const QString &target,
                              const NewReference &newName, const NewReference &newLink);

    // The wanted name, or with a number before its last dot when it is taken. Now it is.
    QString freeName(const QString &wanted);

private:
    struct Copy {
        QString source;
        QString given; // path, as the list or the page has it
        Use use;
        int place; // in the list
        QString name;
        PageFiles files; // of a page
    };

    void chooseNames();
    void add(const QString &path, Use use, int place = -1);
    bool comesAlong(const QString &file);
    QString albumFolderOf(const QString &page);
    QString nameOf(const QString &file) const;
    bool copyTo(const QString &source, const QString &target);
    void showProgress(const Copy &copy);

    const QString m_folder; // ends with "/"
    const QStringList m_files;
    QString m_ownFolder; // ends with "/"
    QSet<int> m_pages; // places in m_files
    QSet<QString> m_albumFolders; // canonical paths
    QHash<QString, QString> m_foldersOfPages; // the album's folder, by that of the page
    QStringList m_names;
    QStringList m_missing;
    QStringList m_written; // full paths
    QSet<QString> m_taken; // without case: the album may move to a disk that ignores it
    QHash<QString, int> m_lastNumber; // by taken name
    std::vector<Copy> m_copies;
    QHash<QString, QString> m_nameOf; // by canonical path; empty: it is missing
    QHash<QString, QString> m_nameOfAbsent; // by what a link leads to, where its name is taken
    bool m_cannotWrite = false;
    std::atomic<bool> m_stopped = false;

    mutable QMutex m_mutex; // guards m_progress
    Progress m_progress;
};
