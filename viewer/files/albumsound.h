#pragma once

#include "platform/soundplayer.h"
#include "viewer/files/slowwork.h"

#include <QString>
#include <QStringList>

// Plays sounds of the open album. One that is enciphered, or lies on a web server, begins as soon
// as another thread has made it ready: a disc takes its time.
class TAlbumSound final : public SoundPlayer
{
public:
    ~TAlbumSound() override { stop(); }

    // A file or an address; the event loop does not run. Whether one that must be made ready can be
    // played shows later: if not, it is finished at once, and does not open again.
    bool open(const QString &path) override;
    void playFromStart() override;
    bool isFinished() const override
    {
        return !m_gettingReady.isRunning() && m_player->isFinished();
    }
    void stop() override;

private:
    const std::unique_ptr<SoundPlayer> m_player = create();
    QString m_file; // readable; belongs to the thread while there is one
    QStringList m_unplayable;
    TSlowWork m_gettingReady;
};
