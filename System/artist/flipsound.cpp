/*
 * Synthesises a short mono sound from seeded noise and packs it into a 16-bit WAV held in memory.
 * The same noise sample goes through three band filters, each weighted by its own curve over time,
 * and their sum is smoothed and faded. The loudest value is tracked on the way, so the samples can
 * be written only after the whole sound exists and the scale is known.
 */
#include "flipsound.h"

#include "surface.h"

#include <QDataStream>
#include <QIODevice>

#include <cmath>
#include <numbers>

namespace
{
constexpr int Rate = 44100;
constexpr float Length = 0.42f; // seconds

// Lets through the sounds around one pitch.
class Band
{
public:
    // Carries its state from call to call, so each sound needs a Band of its own, fed once per
    // sample in order. A larger width damps more and widens the band.
    float filtered(float sample, float pitch, float width)
    {
        const float f = 2 * std::sin(std::numbers::pi_v<float> * pitch / float(Rate));
        m_low += f * m_band;
        const float high = sample - m_low - width * m_band;
        m_band += f * high;
        return m_band;
    }

private:
    float m_low = 0;
    float m_band = 0;
};

float bell(float t, float centre, float width)
{
    const float distance = (t - centre) / width;
    return std::exp(-distance * distance);
}
} // namespace

QByteArray flipSound()
{
    Random random(7);
    Band rustle, air, settle;
    float crackle = 0, soft = 0;
    std::vector<float> samples;
    float loudest = 0;
    for (int i = 0; i < int(Length * Rate); ++i) {
        const float t = float(i) / Rate;
        const float noise = random.between(-1, 1);
        if (random.next() < 0.010f) // fibres give way one after the other
            crackle = random.between(0.3f, 1);
        // Falls to half in about 154 samples, or 3.5 ms, so each crack is a short burst.
        crackle *= 0.9955f;
        const float sweep = bell(t, 0.17f, 0.085f);
        // The leaf rustles while it swings over, moves some air, and settles on the others.
        float sample =
            sweep * (0.45f + 0.55f * crackle) * rustle.filtered(noise, 1500 + 1900 * sweep, 0.9f);
        sample += 0.55f * bell(t, 0.19f, 0.10f) * air.filtered(noise, 520, 1.1f);
        sample += 0.9f * (t < 0.3f ? bell(t, 0.3f, 0.012f) : std::exp(-(t - 0.3f) / 0.026f))
            * settle.filtered(noise, 780, 1.2f);
        soft += 0.42f * (sample - soft); // paper does not hiss
        // Fades in over 10 ms and out over the last 40 ms, since a sudden start or stop would
        // click.
        sample = soft * std::min(1.0f, t / 0.01f) * std::min(1.0f, (Length - t) / 0.04f);
        samples.push_back(sample);
        loudest = std::max(loudest, std::abs(sample));
    }

    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    const auto bytes = quint32(samples.size() * 2);
    out.writeRawData("RIFF", 4);
    // The size counts what follows its own field: 36 more header bytes and the samples.
    out << quint32(36 + bytes);
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1) << quint32(Rate) << quint32(Rate * 2)
        << quint16(2) << quint16(16);
    out.writeRawData("data", 4);
    out << bytes;
    for (const float sample : samples)
        out << qint16(sample / loudest * 0.30f * 32767); // quiet: it is heard often
    return file;
}
