/*
 * Opens a plain local sound directly in the wrapped player, while an enciphered or remote one is
 * first turned into a readable file by background work, whose second step opens and starts it.
 */
#include "viewer/files/albumsound.h"

#include "Kernel/files.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"

bool TAlbumSound::open(const QString &path)
{
    stop();
    const QString file = FindFile(TPathUtil::NormalizePath(path));
    if (!TPathUtil::IsUrl(file) && !TCNDUtil::IsEnciphered(file))
        return m_player->open(file);
    if (m_unplayable.contains(file)) // nobody asks a server for it over and over
        return false;
    m_gettingReady.start([this, file] { m_file = TUtil::GetDecryptedMediaFile(file); },
                         [this, file] {
                             if (m_player->open(m_file))
                                 m_player->playFromStart();
                             else
                                 m_unplayable.append(file);
                         });
    return true;
}

void TAlbumSound::playFromStart()
{
    // While the work runs the request is dropped, because the finished work starts the sound
    // itself.
    if (!m_gettingReady.isRunning())
        m_player->playFromStart();
}

void TAlbumSound::stop()
{
    m_gettingReady.stop();
    m_player->stop();
}
