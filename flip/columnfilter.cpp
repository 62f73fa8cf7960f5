/*
 * Works out once, in the constructor, which picture pixels make up each column of the leaf and
 * with what weights; shrink and mix then apply these tables to one row after another. Each has a
 * plain and a vector way, which read the same tables and round alike. The tables lie in the order
 * of the vector loads, so fractionPlace, weightPlace and the vector loops must be changed
 * together. The vector ways handle eight columns at a time and write paddedCount() pixels, so
 * target rows need that length.
 */
#include "flip/columnfilter.h"

#include "flip/pagecurl.h"

#include <algorithm>
#include <array>
#include <cmath>

#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace
{
constexpr size_t Taps = 4; // neighbours in a group
constexpr int Whole = 64; // sum of the weights
} // namespace

ColumnFilter::ColumnFilter(int pictureWidth, const std::vector<float> &top, bool useVectors)
    : m_width(size_t(pictureWidth))
    , m_count(top.size())
    , m_useVectors(useVectors)
{
    const std::vector<float> map = columnMap(pictureWidth, int(m_count));
    const double step = m_count > 1 ? double(map[1] - map[0]) : 1;
    // A column step pixels wide can touch ceil(step) + 1 pixels, rounded up to whole groups: a
    // step of 2.5 touches 4 and needs one group, 3.5 touches 5 and needs two. The picture's width
    // limits this, and below four pixels there would be no group at all.
    m_groups = std::min((size_t(std::ceil(step)) + 1 + Taps - 1) / Taps, m_width / Taps);
    // The columns that pad the last eight keep start 0 and weights 0, so the vectors read valid
    // pixels for them and write zeros.
    m_start.resize(paddedCount());
    m_weights.resize(paddedCount() * m_groups * Taps * 4);
    m_fractions.resize(paddedCount() * 8);
    for (size_t i = 0; i < m_count; ++i) {
        // The half moves from a pixel's left border to its centre. A column is made of at least
        // one pixel's width, even where the picture is hardly shrunk.
        setWeights(i, double(map[i]) + 0.5, std::max(step, 1.0));
        // A top at 10.25 gives 16: the row above counts 16/64 and the row itself 48/64. Rounding
        // can give the full 64, which still fits a signed byte.
        const auto fraction = int8_t(std::lround(Whole * (top[i] - std::floor(top[i]))));
        int8_t *const place = &m_fractions[fractionPlace(i)];
        for (size_t channel = 0; channel < 4; ++channel) {
            place[2 * channel] = fraction;
            place[2 * channel + 1] = int8_t(Whole - fraction);
        }
    }
}

// Both in the order in which the vectors read them: columns i and i + 4 side by side.
size_t ColumnFilter::fractionPlace(size_t column) const
{
    // Eight bytes for each column. Unpacking the low halves yields columns 0, 1, 4 and 5, the high
    // halves 2, 3, 6 and 7, so column 6 starts at 32 + 16 = 48.
    return column / 8 * 64 + column % 4 / 2 * 32 + column % 8 / 4 * 16 + column % 2 * 8;
}

size_t ColumnFilter::weightPlace(size_t column) const
{
    // Columns i and i + 4 share blocks of 32 bytes, one block for each group, with 16 bytes for
    // either column. With two groups, column 13 starts at 5 * 64 + 16 = 336.
    return (column / 8 * 4 + column % 4) * m_groups * 32 + column % 8 / 4 * 16;
}

void ColumnFilter::setWeights(size_t column, double centre, double width)
{
    const size_t taps = m_groups * Taps;
    const double from = std::max(centre - width / 2, 0.0);
    const double to = std::min(centre + width / 2, double(m_width));
    // Near the right border the start moves left so that the last tap stays inside the picture;
    // the taps before the covered part then get weight 0.
    const int start = std::clamp(int(from), 0, int(m_width - taps));
    m_start[column] = start;
    int given = 0; // so that the weights have the right sum
    for (size_t tap = 0; tap < taps; ++tap) {
        // Rounds the running sum instead of each weight, so errors do not add up. Centre 5 and
        // width 2.5 cover 3.75 to 6.25: the sums 6, 32, 58 and 64 give the weights 6, 26, 26 and
        // 6.
        const double covered = std::clamp(start + double(tap) + 1, from, to) - from;
        const int sum = int(std::lround(Whole * covered / (to - from)));
        int8_t *const place = &m_weights[weightPlace(column) + tap / Taps * 32 + tap % Taps];
        for (size_t channel = 0; channel < 4; ++channel)
            place[channel * Taps] = int8_t(sum - given);
        given = sum;
    }
}

void ColumnFilter::shrink(const QRgb *source, QRgb *target) const
{
    // At equal width there is nothing to average; this copies the real columns and leaves the
    // padding untouched.
    if (m_count == m_width)
        std::copy_n(source, m_count, target);
    else if (m_useVectors)
        shrinkVectors(source, target);
    else
        shrinkSingly(source, target);
}

void ColumnFilter::mix(const QRgb *above, const QRgb *row, QRgb *target) const
{
    if (m_useVectors)
        mixVectors(above, row, target);
    else
        mixSingly(above, row, target);
}

void ColumnFilter::shrinkSingly(const QRgb *source, QRgb *target) const
{
    for (size_t i = 0; i < m_count; ++i) {
        const QRgb *const from = source + m_start[i];
        // Starting at half of Whole makes the division below round to the nearest value.
        std::array<int, 3> sums {Whole / 2, Whole / 2, Whole / 2};
        for (size_t tap = 0; tap < m_groups * Taps; ++tap) {
            const int weight = m_weights[weightPlace(i) + tap / Taps * 32 + tap % Taps];
            for (size_t channel = 0; channel < sums.size(); ++channel)
                sums[channel] += weight * int(from[tap] >> (8 * channel) & 0xFF);
        }
        target[i] = qRgb(sums[2] / Whole, sums[1] / Whole, sums[0] / Whole);
    }
}

void ColumnFilter::mixSingly(const QRgb *above, const QRgb *row, QRgb *target) const
{
    for (size_t i = 0; i < m_count; ++i) {
        // The table repeats the pair for each channel; the first byte, the share of the row above,
        // is enough here.
        const int part = m_fractions[fractionPlace(i)];
        const auto mixed = [&](int shift) {
            const int upper = int(above[i] >> shift & 0xFF) * part;
            const int lower = int(row[i] >> shift & 0xFF) * (Whole - part);
            return (upper + lower + Whole / 2) / Whole;
        };
        target[i] = qRgb(mixed(16), mixed(8), mixed(0));
    }
}

#ifdef __x86_64__

// Lets single functions use AVX2 while the rest still runs on processors without it. They may be
// reached only where hasVectors() holds.
#define WITH_VECTORS __attribute__((target("avx2")))

namespace
{

WITH_VECTORS inline __m256i load(const void *from)
{
    return _mm256_loadu_si256(static_cast<const __m256i *>(from));
}

// Eight pixels whose channels are sums of weighted ones.
WITH_VECTORS inline void store(QRgb *target, __m256i low, __m256i high)
{
    const __m256i half = _mm256_set1_epi16(Whole / 2);
    // Shifting by 6 divides by 64. A sum is at most 255 * 64 + 32 = 16352, so 16 bits hold it
    // without saturation.
    low = _mm256_srli_epi16(_mm256_add_epi16(low, half), 6);
    high = _mm256_srli_epi16(_mm256_add_epi16(high, half), 6);
    _mm256_storeu_si256(reinterpret_cast<__m256i *>(target), _mm256_packus_epi16(low, high));
}

} // namespace

bool ColumnFilter::hasVectors()
{
    static const bool has = __builtin_cpu_supports("avx2");
    return has;
}

WITH_VECTORS void ColumnFilter::shrinkVectors(const QRgb *source, QRgb *target) const
{
    // Sorts four pixels into four bytes of each channel, so that multiplying and adding pairs
    // joins neighbours of the same channel.
    const __m256i byChannel = _mm256_broadcastsi128_si256(
        _mm_setr_epi8(0, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15));
    const int8_t *weights = m_weights.data();
    for (size_t i = 0; i < m_count; i += 8) {
        __m256i sums[4]; // of columns i + k and i + k + 4
        for (size_t k = 0; k < 4; ++k) {
            const QRgb *first = source + m_start[i + k];
            const QRgb *second = source + m_start[i + k + 4];
            __m256i sum = _mm256_setzero_si256();
            for (size_t group = 0; group < m_groups; ++group) {
                // The first column goes into the low half and the one four further into the high
                // half, as the weights lie.
                const __m256i four = _mm256_loadu2_m128i(reinterpret_cast<const __m128i *>(second),
                                                         reinterpret_cast<const __m128i *>(first));
                const __m256i products =
                    _mm256_maddubs_epi16(_mm256_shuffle_epi8(four, byChannel), load(weights));
                sum = _mm256_add_epi16(sum, products);
                first += Taps;
                second += Taps;
                weights += 32;
            }
            sums[k] = sum;
        }
        // The horizontal addition joins the two partial sums of each channel. Its halves hold
        // columns i, i + 1 and i + 4, i + 5, then i + 2, i + 3 and i + 6, i + 7; packing in store
        // puts them in order.
        store(target + i, _mm256_hadd_epi16(sums[0], sums[1]), _mm256_hadd_epi16(sums[2], sums[3]));
    }
}

WITH_VECTORS void ColumnFilter::mixVectors(const QRgb *above, const QRgb *row, QRgb *target) const
{
    for (size_t i = 0; i < m_count; i += 8) {
        // Both rows are loaded before anything is stored, which is what allows the target to be
        // one of them.
        const __m256i a = load(above + i);
        const __m256i b = load(row + i);
        const int8_t *const fractions = &m_fractions[i * 8];
        store(target + i, _mm256_maddubs_epi16(_mm256_unpacklo_epi8(a, b), load(fractions)),
              _mm256_maddubs_epi16(_mm256_unpackhi_epi8(a, b), load(fractions + 32)));
    }
}

#else

bool ColumnFilter::hasVectors()
{
    // Makes the constructor's default choose the plain way on other processors; the two functions
    // below serve a caller who asks for vectors all the same.
    return false;
}

void ColumnFilter::shrinkVectors(const QRgb *source, QRgb *target) const
{
    shrinkSingly(source, target);
}

void ColumnFilter::mixVectors(const QRgb *above, const QRgb *row, QRgb *target) const
{
    mixSingly(above, row, target);
}

#endif
