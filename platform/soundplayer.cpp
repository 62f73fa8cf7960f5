#include "platform/soundplayer.h"

#include <QAudioDevice>
#include <QAudioSink>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QMediaDevices>
#include <QStandardPaths>
#include <QThreadPool>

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

// The one that the user has chosen; Qt by itself takes the first. Null where there is none.
QAudioDevice soundDevice()
{
    return mayHaveDevice() ? QMediaDevices::defaultAudioOutput() : QAudioDevice();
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
        if (m_file && m_info.samplerate >= 50) // Qt divides by the frames of 20 ms
            QIODevice::open(ReadOnly | Unbuffered); // read ahead, its end would be lost
    }
    ~SoundFile() override { sf_close(m_file); }
    Q_DISABLE_COPY_MOVE(SoundFile)

    QAudioFormat format() const
    {
        QAudioFormat format;
        format.setSampleFormat(QAudioFormat::Float);
        format.setSampleRate(m_info.samplerate);
        format.setChannelCount(m_info.channels);
        return format;
    }
    qint64 duration() const { return m_info.frames * 1000 / std::max(m_info.samplerate, 1); } // ms

    void rewind()
    {
        sf_seek(m_file, 0, SEEK_SET);
        m_silence = format().framesForDuration(BufferedTime);
        m_atEnd = false;
    }

    bool isSequential() const override { return true; }
    bool atEnd() const override { return m_atEnd; } // the announced length may be wrong
    qint64 bytesAvailable() const override { return m_atEnd ? 0 : 65536; }

protected:
    qint64 readData(char *data, qint64 size) override
    {
        const qint64 frame = m_info.channels * qint64(sizeof(float));
        qint64 frames = sf_readf_float(m_file, reinterpret_cast<float *>(data), size / frame);
        if (frames <= 0) {
            frames = std::min(size / frame, m_silence);
            std::fill_n(data, frames * frame, '\0');
            m_silence -= frames;
            m_atEnd = m_silence == 0;
        }
        return frames * frame;
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    SF_INFO m_info {};
    SNDFILE *m_file = nullptr;
    qint64 m_silence = 0; // frames after the sound, which has been heard once they are fetched
    bool m_atEnd = false;
};

// Without a sound device only the time passes.
class FilePlayer final : public SoundPlayer
{
public:
    ~FilePlayer() override { stop(); }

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
        const QAudioDevice device = soundDevice();
        if (device.isNull())
            return;
        m_output = std::make_unique<QObject>();
        m_sink = new QAudioSink(device, m_file->format(), m_output.get());
        m_sink->setBufferSize(m_file->format().bytesForDuration(BufferedTime));
        QObject::connect(m_sink, &QAudioSink::stateChanged, m_sink, [this] {
            if (m_file->atEnd())
                m_sink->stop(); // else the sound card stays awake
        });
        m_sink->start(m_file.get());
    }

    bool isFinished() const override
    {
        if (!m_file || !m_sinceStart.isValid())
            return true;
        if (!m_sink)
            return m_sinceStart.hasExpired(m_file->duration());
        return m_sink->state() == QAudio::StoppedState;
    }

    void stop() override
    {
        if (m_sink) {
            m_sink->stop();
            m_sink = nullptr;
            // Its destructor lets all events through, even a click that has to wait for a save. On
            // another thread there are none.
            m_output->moveToThread(nullptr);
            QThreadPool::globalInstance()->start([output = m_output.release()] { delete output; });
        }
        m_sinceStart.invalidate();
    }

private:
    std::unique_ptr<SoundFile> m_file;
    std::unique_ptr<QObject> m_output; // owns all that the sink consists of
    QAudioSink *m_sink = nullptr; // while it plays; reads the file
    QElapsedTimer m_sinceStart;
};

} // namespace

std::unique_ptr<SoundPlayer> SoundPlayer::create()
{
    return std::make_unique<FilePlayer>();
}
