#pragma once

#include <QByteArray>
#include <QString>

#include <array>
#include <optional>

namespace cdbuilder
{

// What a bookshelf is drawn from, in the order of the style file.
enum class ShelfPart {
    Vertical, // left post, and the right one when that is missing
    Layer, // board
    ShelfBack, // background
    TopLeft,
    TopLayer,
    TopRight,
    BottomLeft,
    BottomLayer,
    BottomRight,
    Vertical_R
};

// The parts are picture files. A style file (".tmb") holds them one after the other, each after its
// length and its type, two little-endian numbers of 32 bits: 0 for a BMP, 1 for any other.
class ShelfStyle
{
public:
    struct Picture {
        QByteArray file; // empty: there is none
        bool isBitmap = false;
    };

    const Picture &part(ShelfPart part) const { return m_parts[size_t(part)]; }
    void setPart(ShelfPart part, const Picture &picture) { m_parts[size_t(part)] = picture; }

private:
    friend std::optional<ShelfStyle> ExtractShelf(const QString &path);
    friend bool CompressShelf(const ShelfStyle &style, const QString &path);

    std::array<Picture, 10> m_parts;
};

std::optional<ShelfStyle> ExtractShelf(const QString &path); // nothing when it cannot be read
// Replaces the file as a whole, or leaves it as it was and returns false.
bool CompressShelf(const ShelfStyle &style, const QString &path);

} // namespace cdbuilder
