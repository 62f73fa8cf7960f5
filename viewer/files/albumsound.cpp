#include "viewer/files/albumsound.h"

#include "Kernel/files.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"

bool TAlbumSound::open(const QString &path)
{
    stop();
    const QString file = FindFile(TPathUtil::NormalizePath(path));
    if (!TCNDUtil::IsEnciphered(file))
        return m_player->open(file);
    m_deciphering.reset(
        QThread::create([this, file] { m_file = TUtil::GetDecryptedMediaFile(file); }));
    QObject::connect(m_deciphering.get(), &QThread::finished, m_deciphering.get(), [this] {
        m_deciphering.release()->deleteLater();
        if (m_player->open(m_file))
            m_player->playFromStart();
    });
    m_deciphering->start();
    return true;
}

void TAlbumSound::playFromStart()
{
    if (!m_deciphering)
        m_player->playFromStart();
}

void TAlbumSound::stop()
{
    if (m_deciphering) {
        m_deciphering->requestInterruption();
        m_deciphering->wait();
        m_deciphering.reset();
    }
    m_player->stop();
}
