/*
 * Builds tileable surface pictures from float fields: noise and patterns are computed as a Field,
 * tinted into a Surface's colours or pressed into its relief, and lit() finally turns colours plus
 * relief into an image. Coordinates are mostly treated as a ring, so neighbour lookups and blurs
 * run over one edge and in at the opposite one, which lets the results repeat without a seam.
 * Randomness comes only from the seed passed in, so equal arguments give equal fields. Calls to
 * emboss() and flatten() change the same relief, so their order matters, and both must precede
 * lit().
 */
#include "surface.h"

#include <QPainter>

#include <algorithm>
#include <cmath>

namespace
{
int wrapped(int value, int size)
{
    // The remainder keeps the sign of value in C++, so -1 with size 8 gives -1 here and 7 after
    // the correction. The size must be above zero.
    value %= size;
    return value < 0 ? value + size : value;
}

float smooth(float t)
{
    // Maps 0 to 0 and 1 to 1 with zero slope at both ends, so neighbouring cells join without a
    // visible crease; 0.25 becomes about 0.156.
    return t * t * (3 - 2 * t);
}

// Running mean along one line of values, taken as a ring.
void blurLine(std::vector<float> &line, std::vector<float> &result, int radius)
{
    const int size = int(line.size());
    float sum = 0;
    // The first window is centred on index 0 and so starts with values from the end of the line.
    // Wrapping also covers a radius larger than the line.
    for (int i = -radius; i <= radius; ++i)
        sum += line[size_t(wrapped(i, size))];
    for (int i = 0; i < size; ++i) {
        result[size_t(i)] = sum / float(2 * radius + 1);
        // Moves the window one place by adding the value that enters and dropping the one that
        // leaves, so the cost per value doesn't grow with the radius. Both are read from line,
        // which is why the means go to a separate result.
        sum +=
            line[size_t(wrapped(i + radius + 1, size))] - line[size_t(wrapped(i - radius, size))];
    }
}

int channel(float value)
{
    // Rounds to the nearest whole number and limits it to a colour channel's range: 133.875 gives
    // 134, 300 gives 255.
    return std::clamp(int(value + 0.5f), 0, 255);
}
} // namespace

float Field::around(int x, int y) const
{
    return at(wrapped(x, m_width), wrapped(y, m_height));
}

Field &Field::add(const Field &other, float factor)
{
    // The loop runs over this field's values, so other must have the same dimensions.
    for (size_t i = 0; i < m_values.size(); ++i)
        m_values[i] += factor * other.m_values[i];
    return *this;
}

void Field::blur(int radius)
{
    for (int pass = 0; pass < 2; ++pass) { // twice a mean is nearly a bell curve
        smear(radius, Qt::Horizontal);
        smear(radius, Qt::Vertical);
    }
}

void Field::smear(int radius, Qt::Orientation way)
{
    if (radius < 1)
        return;
    const bool isAcross = way == Qt::Horizontal;
    std::vector<float> line(size_t(isAcross ? m_width : m_height)), result(line.size());
    for (int i = 0; i < (isAcross ? m_height : m_width); ++i) {
        // Values lie row by row, so a row is walked in steps of 1 and a column in steps of the
        // width.
        float *first = isAcross ? &at(0, i) : &at(i, 0);
        const size_t step = isAcross ? 1 : size_t(m_width);
        for (size_t j = 0; j < line.size(); ++j)
            line[j] = first[j * step];
        blurLine(line, result, radius);
        for (size_t j = 0; j < line.size(); ++j)
            first[j * step] = result[j];
    }
}

float Random::next()
{
    // A xorshift generator: a state of zero would stay zero for good, so the state must start as
    // something else.
    m_state ^= m_state << 13;
    m_state ^= m_state >> 17;
    m_state ^= m_state << 5;
    // The upper 24 bits fit a float exactly, so the result can reach 0 but stays below 1.
    return float(m_state >> 8) / float(1 << 24);
}

Field grain(int width, int height, quint32 seed)
{
    Random random(seed);
    Field field(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            field.at(x, y) = random.between(-1, 1);
    return field;
}

Field cloud(int width, int height, int cellsAcross, int cellsDown, quint32 seed)
{
    const Field corners = grain(cellsAcross, cellsDown, seed);
    Field field(width, height);
    for (int y = 0; y < height; ++y) {
        // Position measured in cells: with 4 cells over 256 rows, y = 100 gives 1.5625, thus row 1
        // and 0.5625 of the way to the next corner. In the last cell the next corner wraps to the
        // first, which closes the tile.
        const float v = float(y) * float(cellsDown) / float(height);
        const int row = int(v);
        const float fy = smooth(v - float(row));
        for (int x = 0; x < width; ++x) {
            const float u = float(x) * float(cellsAcross) / float(width);
            const int column = int(u);
            const float fx = smooth(u - float(column));
            const float top =
                corners.around(column, row) * (1 - fx) + corners.around(column + 1, row) * fx;
            const float bottom = corners.around(column, row + 1) * (1 - fx)
                + corners.around(column + 1, row + 1) * fx;
            field.at(x, y) = top * (1 - fy) + bottom * fy;
        }
    }
    return field;
}

Field pebbles(int width, int height, int cell, quint32 seed)
{
    // Only whole cells fit, and they are then stretched to fill the tile: width 100 with cell 30
    // gives 3 columns of about 33.3 pixels. The cell must be at least 1 and no larger than width
    // or height, or there would be no columns or rows.
    const int columns = width / cell;
    const int rows = height / cell;
    const Field across = grain(columns, rows, seed);
    const Field down = grain(columns, rows, seed + 1);
    const float cellWidth = float(width) / float(columns);
    const float cellHeight = float(height) / float(rows);

    Field field(width, height);
    for (int y = 0; y < height; ++y) {
        const int row = int(float(y) / cellHeight);
        for (int x = 0; x < width; ++x) {
            const int column = int(float(x) / cellWidth);
            float nearest = 1e9f, second = 1e9f;
            for (int j = row - 1; j <= row + 1; ++j) {
                for (int i = column - 1; i <= column + 1; ++i) {
                    // Each cell holds one point, shifted by at most 0.45 of a cell from the
                    // middle, so it stays inside its cell. The shift is looked up wrapped, but the
                    // position uses the unwrapped i, so distances stay right across the tile's
                    // edge.
                    const float dx =
                        (float(i) + 0.5f + 0.45f * across.around(i, j)) * cellWidth - float(x);
                    const float dy =
                        (float(j) + 0.5f + 0.45f * down.around(i, j)) * cellHeight - float(y);
                    const float distance = std::sqrt(dx * dx + dy * dy);
                    if (distance < nearest) {
                        second = nearest;
                        nearest = distance;
                    } else if (distance < second) {
                        second = distance;
                    }
                }
            }
            // Zero where two points are equally near, which draws the gaps between pebbles, rising
            // to 1 once the difference reaches 0.55 of a cell, for example 11 pixels for a cell of
            // 20.
            field.at(x, y) = smooth(std::min(1.0f, (second - nearest) / (0.55f * float(cell))));
        }
    }
    return field;
}

Field threads(int width, int height, int length, quint32 seed, Qt::Orientation way)
{
    Field field = grain(width, height, seed);
    field.smear(length, way);
    Field scaled(width, height); // back to the strength that the mean took away
    // Averaging about 2 * length independent values shrinks noise by the square root of that
    // count; a length of 8 gives a factor of 3.2. A length of 0 gives a factor of 0.
    scaled.add(field, 0.8f * std::sqrt(2.0f * float(length)));
    return scaled;
}

Field strands(int length, quint32 seed, const Field &angle)
{
    // Noise smeared along the direction at each pixel looks like hair lying that way.
    const int width = angle.width(), height = angle.height();
    const Field noise = grain(width, height, seed);
    Field alongX(width, height), alongY(width, height), field(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // The directions are stored once because the walk below reads them up to 2 * length
            // times per pixel.
            alongX.at(x, y) = std::cos(angle.at(x, y));
            alongY.at(x, y) = std::sin(angle.at(x, y));
        }
    }
    const auto ringed = [](float value, int size) {
        // One correction is enough, since a step moves at most one pixel along either axis.
        return value < 0 ? value + float(size) : value >= float(size) ? value - float(size) : value;
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            float sum = 0;
            // Walks both ways from the pixel's centre, taking the direction anew at each pixel
            // reached, so the strand bends with the angle field.
            for (const float way : {-1.0f, 1.0f}) {
                int px = x, py = y;
                float fx = float(x) + 0.5f, fy = float(y) + 0.5f;
                for (int step = 0; step < length; ++step) {
                    fx = ringed(fx + way * alongX.at(px, py), width);
                    fy = ringed(fy + way * alongY.at(px, py), height);
                    // Adding the size to a tiny negative value can round to the size itself, which
                    // would index past the last pixel.
                    px = std::min(int(fx), width - 1);
                    py = std::min(int(fy), height - 1);
                    sum += noise.at(px, py);
                }
            }
            // Dividing by the root of the sample count, not the count, keeps the contrast
            // independent of length, which must be at least 1.
            field.at(x, y) = sum / std::sqrt(2.0f * float(length)) * 0.8f;
        }
    }
    return field;
}

Surface::Surface(int width, int height, const QColor &colour)
    : colours(width, height, QImage::Format_RGB32)
    , relief(width, height)
{
    colours.fill(colour);
}

void Surface::emboss(const QPainterPath &path, float height, int softness)
{
    // Two blur passes spread the shape by 2 * softness pixels, so the mask needs that much empty
    // room around it; softness 3 gives 7. Clipping to the surface grown by the same margin bounds
    // the mask, while shape parts just outside still feed the blur at the edge.
    const int margin = 2 * softness + 1;
    const QRect part = path.boundingRect()
                           .toAlignedRect()
                           .adjusted(-margin, -margin, margin, margin)
                           .intersected(colours.rect().adjusted(-margin, -margin, margin, margin));
    if (part.isEmpty())
        return;
    QImage mask(part.size(), QImage::Format_Grayscale8);
    mask.fill(0);
    {
        // The inner block ends the painter before the mask's pixels are read.
        QPainter painter(&mask);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(-part.topLeft());
        painter.fillPath(path, Qt::white);
    }
    Field field(part.width(), part.height());
    for (int y = 0; y < field.height(); ++y) {
        const uchar *line = mask.constScanLine(y);
        for (int x = 0; x < field.width(); ++x)
            field.at(x, y) = float(line[x]) / 255;
    }
    field.blur(softness);
    const QRect inside = part.intersected(colours.rect());
    // Adds to the relief already there, so overlapping shapes pile up; a negative height presses
    // the shape in.
    for (int y = inside.top(); y <= inside.bottom(); ++y)
        for (int x = inside.left(); x <= inside.right(); ++x)
            relief.at(x, y) += height * field.at(x - part.left(), y - part.top());
}

void Surface::flatten(const QPainterPath &path)
{
    QImage mask(colours.size(), QImage::Format_Grayscale8);
    mask.fill(0);
    {
        QPainter painter(&mask);
        painter.fillPath(path, Qt::white);
    }
    for (int y = 0; y < height(); ++y)
        for (int x = 0; x < width(); ++x)
            if (mask.constScanLine(y)[x])
                relief.at(x, y) = 0;
}

void Surface::tint(const Field &field, float strength)
{
    for (int y = 0; y < height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(colours.scanLine(y));
        for (int x = 0; x < width(); ++x) {
            // One factor for the three channels keeps the hue until a channel hits its limit:
            // strength 0.2 and field value 0.5 turn 200 into 220. The field must cover the whole
            // surface.
            const float factor = 1 + strength * field.at(x, y);
            line[x] = qRgb(channel(float(qRed(line[x])) * factor),
                           channel(float(qGreen(line[x])) * factor),
                           channel(float(qBlue(line[x])) * factor));
        }
    }
}

QImage Surface::lit(float depth, float gloss) const
{
    QImage result(colours.size(), QImage::Format_RGB32);
    for (int y = 0; y < height(); ++y) {
        const auto *from = reinterpret_cast<const QRgb *>(colours.constScanLine(y));
        auto *to = reinterpret_cast<QRgb *>(result.scanLine(y));
        // Neighbours wrap at the edges so that the lighting also matches when the picture is
        // tiled.
        const int above = y ? y - 1 : height() - 1, below = y + 1 < height() ? y + 1 : 0;
        for (int x = 0; x < width(); ++x) {
            const int before = x ? x - 1 : width() - 1, behind = x + 1 < width() ? x + 1 : 0;
            // Positive where the relief rises to the right and downwards, so light comes from the
            // upper left, weighted more from above.
            const float slope = relief.at(behind, y) - relief.at(before, y)
                + 1.4f * (relief.at(x, below) - relief.at(x, above));
            // tanh keeps steep slopes within -1 to 1, so light stays between 0.45 and 1.55.
            const float facing = std::tanh(depth * slope); // towards the light: positive
            const float light = 1 + 0.55f * facing;
            // The cube confines the shine to steep lit slopes. With facing 0.5 and gloss 0.2,
            // light is 1.275 and shine 6.375, so a channel of 100 becomes 134.
            const float shine = gloss * 255 * std::max(0.0f, facing * facing * facing);
            to[x] = qRgb(channel(float(qRed(from[x])) * light + shine),
                         channel(float(qGreen(from[x])) * light + shine),
                         channel(float(qBlue(from[x])) * light + shine));
        }
    }
    return result;
}
