#include "platform/soundplayer.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QSoundEffect>
#include <QStandardPaths>
#include <QUrl>

namespace
{

// Qt's default backend can crash without its plugins. Must run before the first player is made.
void chooseBackend()
{
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND"))
        qputenv("QT_MEDIA_BACKEND", "ffmpeg");
}

// Asking for devices where there is neither a sound card nor a sound server writes complaints
// to the terminal.
bool mayHaveDevice()
{
    const QString runtimeDir = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    return qEnvironmentVariableIsSet("PULSE_SERVER") || QFileInfo::exists("/dev/snd")
        || QFileInfo::exists(runtimeDir + "/pulse/native");
}

bool hasDevice()
{
    return mayHaveDevice() && !QMediaDevices::defaultAudioOutput().isNull();
}

// Without a sound device the player may not play, as that crashes it: only the time then passes.
class MediaSoundPlayer final : public SoundPlayer
{
public:
    bool open(const QString &path) override
    {
        m_sinceStart.invalidate();
        m_player = std::make_unique<QMediaPlayer>(); // the old one would keep an error
        const QFileInfo file(path);
        if (file.isFile())
            m_player->setSource(QUrl::fromLocalFile(file.absoluteFilePath()));
        return file.isFile();
    }

    void playFromStart() override
    {
        m_sinceStart.start();
        if (!m_player || !hasDevice() || m_player->source().isEmpty())
            return;
        if (!m_output)
            m_output = std::make_unique<QAudioOutput>();
        m_player->setAudioOutput(m_output.get());
        m_player->setPosition(0);
        m_player->play();
    }

    bool isFinished() const override
    {
        if (!m_player || !m_sinceStart.isValid() || m_player->error() != QMediaPlayer::NoError)
            return true;
        switch (m_player->mediaStatus()) {
        case QMediaPlayer::NoMedia:
        case QMediaPlayer::EndOfMedia:
        case QMediaPlayer::InvalidMedia:
            return true;
        case QMediaPlayer::LoadingMedia:
            return false;
        default: // a device that was unplugged never reports the end
            return !m_player->hasAudio()
                || m_sinceStart.elapsed() > m_player->duration() + (m_output ? 3000 : 0);
        }
    }

    void stop() override
    {
        if (m_player)
            m_player->stop();
        m_sinceStart.invalidate();
    }

private:
    std::unique_ptr<QAudioOutput> m_output;
    std::unique_ptr<QMediaPlayer> m_player; // for the open file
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
    if (!hasDevice() || !QFileInfo(path).isFile())
        return;
    static QSoundEffect *const effect = new QSoundEffect(qApp);
    const QUrl source = QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath());
    if (effect->source() != source)
        effect->setSource(source);
    effect->play();
}
