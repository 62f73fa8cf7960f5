#include "platform/soundplayer.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QSoundEffect>
#include <QUrl>

namespace
{

// Qt's default backend can crash without its plugins. Must run before the first player is made.
void chooseBackend()
{
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND"))
        qputenv("QT_MEDIA_BACKEND", "ffmpeg");
}

class MediaSoundPlayer final : public SoundPlayer
{
public:
    MediaSoundPlayer() { m_player.setAudioOutput(&m_output); }

    bool open(const QString &path) override
    {
        stop();
        m_player.setSource({});
        const QFileInfo file(path);
        if (!file.isFile())
            return false;
        m_player.setSource(QUrl::fromLocalFile(file.absoluteFilePath()));
        return true;
    }

    void playFromStart() override
    {
        if (m_player.source().isEmpty())
            return;
        m_output.setVolume(1);
        m_player.setPosition(0);
        m_player.play();
        m_sinceStart.start();
    }

    bool isFinished() const override
    {
        if (m_player.playbackState() != QMediaPlayer::PlayingState
            || m_player.error() != QMediaPlayer::NoError)
            return true;
        // Without a sound device the end is never reported: the length then tells.
        return m_player.duration() > 0 && m_sinceStart.isValid()
            && m_sinceStart.elapsed() > m_player.duration() + 500;
    }

    void stop() override { m_player.stop(); }

private:
    QAudioOutput m_output;
    QMediaPlayer m_player;
    QElapsedTimer m_sinceStart;
};

} // namespace

std::unique_ptr<SoundPlayer> SoundPlayer::create()
{
    chooseBackend();
    return std::make_unique<MediaSoundPlayer>();
}

void playSoundEffect(const QString &path)
{
    chooseBackend();
    if (QMediaDevices::defaultAudioOutput().isNull() || !QFileInfo(path).isFile())
        return;
    static QSoundEffect *const effect = new QSoundEffect(qApp);
    const QUrl source = QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath());
    if (effect->source() != source)
        effect->setSource(source);
    effect->play();
}
