#pragma once

#include <QImage>
#include <QPainterPath>

#include <vector>

// One value for every pixel of a picture.
class Field
{
public:
    Field(int width, int height, float value = 0)
        : m_width(width)
        , m_height(height)
        , m_values(size_t(width) * size_t(height), value)
    {
    }

    int width() const { return m_width; }
    int height() const { return m_height; }
    float &at(int x, int y) { return m_values[size_t(y) * size_t(m_width) + size_t(x)]; }
    float at(int x, int y) const { return m_values[size_t(y) * size_t(m_width) + size_t(x)]; }
    float around(int x, int y) const; // beyond an edge it goes on at the opposite one

    Field &add(const Field &other, float factor = 1);
    // Means over a radius; they wrap around the edges.
    void blur(int radius);
    void smear(int radius, Qt::Orientation way);

private:
    int m_width;
    int m_height;
    std::vector<float> m_values;
};

// The same numbers in every build: no generator of the standard library promises that.
class Random
{
public:
    explicit Random(quint32 seed)
        : m_state(seed * 2654435761u + 1)
    {
    }
    float next(); // 0 to 1
    float between(float low, float high) { return low + (high - low) * next(); }

private:
    quint32 m_state;
};

// All noise is seamless, so that any texture can be tiled.
Field grain(int width, int height, quint32 seed); // every pixel for itself, -1 to 1
Field cloud(int width, int height, int cellsAcross, int cellsDown, quint32 seed); // -1 to 1
Field pebbles(int width, int height, int cell, quint32 seed); // 0 in the grooves, 1 on top
Field threads(int width, int height, int length, quint32 seed, Qt::Orientation way); // -1 to 1
Field strands(int length, quint32 seed, const Field &angle); // lying that way at each pixel

// A sheet of material: its colours, and its relief, which the light makes visible.
class Surface
{
public:
    Surface(int width, int height, const QColor &colour);

    int width() const { return colours.width(); }
    int height() const { return colours.height(); }

    // Raises (or lowers) the relief inside a path; a softness of 0 gives a hard edge.
    void emboss(const QPainterPath &path, float height, int softness);
    void flatten(const QPainterPath &path); // as if something thick were glued on
    // Changes the brightness by the field's values: 0.1 is a tenth lighter.
    void tint(const Field &field, float strength);
    // The picture under light from the upper left.
    QImage lit(float depth, float gloss = 0) const;

    QImage colours;
    Field relief;
};
