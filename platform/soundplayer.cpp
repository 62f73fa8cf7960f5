#include "platform/soundplayer.h"

#include <QAudioDevice>
#include <QAudioSink>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QMediaDevices>
#include <QPointer>
#include <QSoundEffect>
#include <QStandardPaths>
#include <QUrl>

#include <sndfile.h>

#include <algorithm>

namespace
{

constexpr int BufferedTime = 500'000; // microseconds: loading an album must not interrupt music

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

// The samples of a sound file, for the sound device to fetch.
class SoundFile final : public QIODevice
{
public:
    explicit SoundFile(const QString &path)
    {
        const QFileInfo file(path); // opening a pipe would hang
        if (file.isFile())
            m_file = sf_open(QFile::encodeName(file.filePath()).constData(), SFM_READ, &m_info);
        if (m_file)
            QIODevice::open(ReadOnly);
    }
    ~SoundFile() override { sf_close(m_file); }
    Q_DISABLE_COPY_MOVE(SoundFile)

    QAudioFormat format() const
    {
        QAudioFormat format;
        format.setSampleFormat(QAudioFormat::Int16);
        format.setSampleRate(m_info.samplerate);
        format.setChannelCount(m_info.channels);
        return format;
    }
    qint64 duration() const { return m_info.frames * 1000 / std::max(m_info.samplerate, 1); } // ms

    void rewind()
    {
        sf_seek(m_file, 0, SEEK_SET);
        m_atEnd = false;
    }

    bool isSequential() const override { return true; }
    bool atEnd() const override { return m_atEnd; } // the announced length may be wrong
    qint64 bytesAvailable() const override { return m_atEnd ? 0 : 65536; }

protected:
    qint64 readData(char *data, qint64 size) override
    {
        const qint64 frame = m_info.channels * qint64(sizeof(short));
        const qint64 frames = sf_readf_short(m_file, reinterpret_cast<short *>(data), size / frame);
        m_atEnd = frames <= 0 && size >= frame;
        return frames * frame;
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    SF_INFO m_info {};
    SNDFILE *m_file = nullptr;
    bool m_atEnd = false;
};

// Without a sound device only the time passes.
class FilePlayer final : public SoundPlayer
{
public:
    bool open(const QString &path) override
    {
        stop();
        m_file = std::make_unique<SoundFile>(path);
        if (!m_file->isOpen())
            m_file.reset();
        return m_file != nullptr;
    }

    void playFromStart() override
    {
        stop();
        if (!m_file)
            return;
        m_file->rewind();
        m_sinceStart.start();
        if (!hasDevice())
            return;
        m_sink = std::make_unique<QAudioSink>(m_file->format());
        m_sink->setBufferSize(m_file->format().bytesForDuration(BufferedTime));
        m_sink->start(m_file.get());
    }

    bool isFinished() const override
    {
        if (!m_file || !m_sinceStart.isValid())
            return true;
        if (!m_sink)
            return m_sinceStart.hasExpired(m_file->duration());
        return m_sink->state() == QAudio::StoppedState
            || (m_file->atEnd() && m_sink->state() == QAudio::IdleState);
    }

    void stop() override
    {
        m_sink.reset();
        m_sinceStart.invalidate();
    }

private:
    std::unique_ptr<SoundFile> m_file;
    std::unique_ptr<QAudioSink> m_sink; // while it plays; reads the file
    QElapsedTimer m_sinceStart;
};

} // namespace

std::unique_ptr<SoundPlayer> SoundPlayer::create()
{
    return std::make_unique<FilePlayer>();
}

void playSoundEffect(const QString &path)
{
    if (!hasDevice() || !QFileInfo(path).isFile())
        return;
    static QPointer<QSoundEffect> effect; // the viewer makes an application for each album
    if (!effect)
        effect = new QSoundEffect(qApp);
    const QUrl source = QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath());
    if (effect->source() != source)
        effect->setSource(source);
    effect->play();
}
