#pragma once

#include "platform/filecopy.h"

#include <QHash>
#include <QMutex>
#include <QSet>
#include <QStringList>

#include <atomic>
#include <functional>

// Copies the files of an album into a new, empty folder, with the pictures that its page files
// name. run() belongs on a worker thread; progress() and stop() may be called meanwhile, the
// results read once it has returned.
class AlbumCopier
{
public:
    enum class Result { Done, Stopped, CannotWrite };

    // An empty text or a web address in the list has no file to copy.
    AlbumCopier(const QString &folder, const QStringList &files);
    virtual ~AlbumCopier() = default;

    Result run();
    void stop() { m_stopped = true; } // after the file that is being copied

    struct Progress {
        int files = 0;
        qint64 bytes = 0;
        QString lastFile;
    };
    Progress progress() const;

    // The name that the i-th file has in the folder; empty when it was not copied.
    QString name(int i) const { return m_names.value(i); }
    const QStringList &missingFiles() const { return m_missing; }

protected:
    // For albums that get other files than they had. Called by run().
    virtual QString newName(const QString &source); // in the folder, or in a new one within it
    virtual FileCopy copyFile(const QString &source, const QString &target);
    using PictureName = std::function<QString(const QString &picture)>;
    // As albumServices().copyPageFile, which it calls.
    virtual bool copyPageFile(const QString &source, const QString &target,
                              const PictureName &pictureName);

    // The wanted name, or with a number before its first dot when it is taken. Now it is.
    QString freeName(const QString &wanted);

private:
    QString copy(const QString &source);
    QString copyPicture(const QString &source);
    bool copyTo(const QString &source, const QString &name);

    const QString m_folder; // ends with "/"
    const QStringList m_files;
    QStringList m_names;
    QStringList m_missing;
    QSet<QString> m_taken; // without case: the album may move to a disk that ignores it
    QHash<QString, int> m_lastNumber; // by taken name
    QHash<QString, QString> m_copies; // source path to name
    bool m_cannotWrite = false;
    std::atomic<bool> m_stopped = false;

    mutable QMutex m_mutex; // guards m_progress
    Progress m_progress;
};
