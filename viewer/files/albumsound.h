#pragma once

#include "platform/soundplayer.h"

#include <QString>
#include <QThread>

// Plays sounds of the open album. One that is enciphered begins as soon as another thread has made
// it readable: a disc takes its time.
class TAlbumSound final : public SoundPlayer
{
public:
    ~TAlbumSound() override { stop(); }

    // A file of the album; the event loop does not run. Whether an enciphered one can be played
    // shows later: if not, it is finished at once.
    bool open(const QString &path) override;
    void playFromStart() override;
    bool isFinished() const override { return !m_deciphering && m_player->isFinished(); }
    void stop() override;

private:
    const std::unique_ptr<SoundPlayer> m_player = create();
    std::unique_ptr<QThread> m_deciphering;
    QString m_file; // readable; belongs to the thread while there is one
};
