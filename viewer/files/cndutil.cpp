/*
 * Keeps the open album's key and folder, and installs a hook that deciphers the album's files as
 * they are read. SetAlbum fills the shared record and gives the hook its own copy, so the hook
 * does not look at the record again; ClearAlbum takes both away.
 */
#include "viewer/files/cndutil.h"

#include "album/albumcipher.h"
#include "album/packageseal.h"
#include "Kernel/files.h"
#include "Kernel/guarded.h"

#include <QCache>
#include <QDateTime>
#include <QFileInfo>
#include <QMutex>

#include <memory>

namespace
{

struct Album {
    QString key;
    bool isEncrypted = false;
    QString folder; // canonical, with "/" at its end
};

Guarded<Album> openAlbum; // load threads read files while the GUI thread opens and closes albums

// The files that were read last: a picture is asked for its size, then read. In memory only, and as
// long as the album is open.
class LastFiles
{
public:
    bool find(const QString &path, QByteArray &bytes)
    {
        const QMutexLocker lock(&m_mutex);
        const QByteArray *const known = m_files.object(path);
        if (known)
            bytes = *known;
        return known;
    }
    void keep(const QString &path, const QByteArray &bytes)
    {
        const QMutexLocker lock(&m_mutex);
        // The cache owns the copy and drops the least recently used ones beyond 64 MB. A larger
        // file is not kept at all and is deciphered on each read.
        m_files.insert(path, new QByteArray(bytes), bytes.size());
    }

private:
    QMutex m_mutex;
    QCache<QString, QByteArray> m_files {64 << 20}; // bytes
};

bool isEnciphered(const Album &album, const QString &path)
{
    // The canonical path is empty for a missing file, which therefore never counts as enciphered.
    return album.isEncrypted && !StaysPlain(path)
        && QFileInfo(path).canonicalFilePath().startsWith(album.folder);
}

} // namespace

void TCNDUtil::SetAlbum(const QString &key, bool isEncrypted, const QString &filesFolder)
{
    const QString folder = QFileInfo(FindFile(filesFolder)).canonicalFilePath() + u'/';
    // A missing folder leaves only "/", a prefix that would match files anywhere on a Unix system,
    // so size 1 switches deciphering off.
    const Album album {key, isEncrypted && folder.size() > 1, folder};
    openAlbum.set(album);
    if (!album.isEncrypted) {
        setDecipherHook({});
        return;
    }
    // The cache lives and dies with this hook, so bytes deciphered under one key never reach the
    // next album.
    setDecipherHook(
        [album, last = std::make_shared<LastFiles>()](const QString &path, QByteArray &bytes) {
            if (!isEnciphered(album, path) || last->find(path, bytes))
                return;
            CCipher(album.key).DecryptBuffer(bytes);
            last->keep(path, bytes);
        });
}

void TCNDUtil::ClearAlbum()
{
    setDecipherHook({});
    openAlbum.set({});
}

bool TCNDUtil::IsEncrypted()
{
    return openAlbum.get().isEncrypted;
}

QString TCNDUtil::GetAlbumKey()
{
    return openAlbum.get().key;
}

bool TCNDUtil::IsEnciphered(const QString &path)
{
    return isEnciphered(openAlbum.get(), path);
}

QString TCNDUtil::CryptString(const QString &text, const QString &key)
{
    return CCipher(key).DecryptString(text.toLatin1());
}

bool TCNDUtil::CryptFile(const QString &source, const QString &target, const QString &key)
{
    const QFileInfo file(source);
    if (!file.isFile() || StaysPlain(source))
        return false;
    // Taken beforehand, because deciphering in place changes the date.
    const QDateTime changed = file.lastModified();
    if (CCipher(key).DecryptFile(source, target) != CQuorvexCipherMgr::Done)
        return false;
    QFile written(target);
    if (written.open(QIODevice::ReadWrite))
        written.setFileTime(changed, QFileDevice::FileModificationTime);
    return true;
}
