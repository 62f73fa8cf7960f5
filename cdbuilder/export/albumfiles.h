#pragma once

#include "cdbuilder/export/albumupdate.h"
#include "cdbuilder/format/cindralinfo.h"

#include <QStringList>

#include <atomic>

class frmFileOperation;

namespace cdbuilder
{

// Brings an album's files into the hidden folder of its next state, as its CD options want them:
// enciphered, plain again, or as they are. The files may lie in the hidden folder already. run()
// belongs on a worker thread; progress and stop() may be called meanwhile.
class AlbumFiles
{
public:
    // Both folders end with "/". The options are those that the files have and will have.
    // changedFiles, by their names in the folder, are written as they are given.
    AlbumFiles(const QString &source, const QString &target, const CindralInfo &from,
               const CindralInfo &to, const QHash<QString, QByteArray> &changedFiles);

    int files() const { return int(m_files.size()); } // that there is work with
    qint64 bytes() const { return m_bytes; }
    int filesDone() const { return m_filesDone; }
    qint64 bytesDone() const { return m_bytesDone; }

    void stop() { m_isStopped = true; }
    bool isStopped() const { return m_isStopped; }
    bool run(); // false when it was stopped, or a file could not be read or written

    const QString &target() const { return m_target; }

    static bool isEnciphered(const CindralInfo &options);

private:
    bool staysAsItIs(const QString &file) const;
    void gather(const QString &file);
    bool link(const QString &file) const;
    bool translate(const QString &file) const;

    const QString m_source;
    const QString m_target;
    const CindralInfo m_from;
    const CindralInfo m_to;
    const QHash<QString, QByteArray> m_changedFiles;
    QStringList m_files;
    qint64 m_bytes = 0;
    std::atomic<int> m_filesDone = 0;
    std::atomic<qint64> m_bytesDone = 0;
    std::atomic<bool> m_isStopped = false;
    std::atomic<bool> m_hasFailed = false;
};

// Gathers the files behind the progress window, seals the package's lines over them, and puts both
// in place of the album at path at one stroke. Until then Stop ends it. When it is not done, the
// album is as it was, and the hidden folder is to be discarded.
AlbumUpdate replaceAlbum(const QString &path, const QByteArrayList &lines, AlbumFiles &files,
                         frmFileOperation &window);

} // namespace cdbuilder
