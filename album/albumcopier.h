#pragma once

#include <QHash>
#include <QMutex>
#include <QSet>
#include <QStringList>

#include <atomic>

// Copies the files of an album into a new, empty folder, with the pictures that its page files
// name. run() belongs on a worker thread; progress() and stop() may be called meanwhile, the
// results read once it has returned.
class AlbumCopier
{
public:
    enum class Result { Done, Stopped, CannotWrite };

    // An empty text or a web address in the list has no file to copy.
    AlbumCopier(const QString &folder, const QStringList &files);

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

private:
    QString copy(const QString &source);
    QString copyPicture(const QString &source);
    QString freeName(const QString &source);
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
