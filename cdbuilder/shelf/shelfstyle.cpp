/*
 * Reads and writes style files, in which each part is a head of 8 bytes followed by its picture.
 * ExtractShelf and CompressShelf must agree on that head and on the order of m_parts, since a part
 * is known by its place alone.
 */
#include "cdbuilder/shelf/shelfstyle.h"

#include "Kernel/files.h"

#include <QFile>
#include <QtEndian>

#include <algorithm>

namespace cdbuilder
{

namespace
{

constexpr qsizetype HeadSize = 8;

} // namespace

std::optional<ShelfStyle> ExtractShelf(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    const QByteArray bytes = file.readAll();
    ShelfStyle style;
    qsizetype place = 0;
    for (ShelfStyle::Picture &part : style.m_parts) {
        // A file that ends early, even inside a picture, keeps the parts read so far, and the
        // others stay empty.
        if (bytes.size() - place < HeadSize)
            break;
        const auto length = qFromLittleEndian<quint32>(bytes.constData() + place);
        const auto type = qFromLittleEndian<quint32>(bytes.constData() + place + 4);
        place += HeadSize;
        if (length > bytes.size() - place)
            break;
        part = {bytes.sliced(place, length), type == 0};
        place += length;
    }
    return style;
}

bool CompressShelf(const ShelfStyle &style, const QString &path)
{
    // Parts that are missing in between keep an empty place.
    const auto end =
        std::find_if(style.m_parts.crbegin(), style.m_parts.crend(), [](const auto &part) {
            // The base of a reverse iterator lies one past its element, so writing stops after the
            // last filled part. With parts 0 and 2 filled, three heads are written, the middle one
            // with length 0.
            return !part.file.isEmpty();
        }).base();
    QByteArray bytes;
    for (auto part = style.m_parts.cbegin(); part != end; ++part) {
        std::array<char, HeadSize> head;
        qToLittleEndian(quint32(part->file.size()), head.data());
        qToLittleEndian(quint32(part->isBitmap ? 0 : 1), head.data() + 4);
        bytes.append(head.data(), HeadSize).append(part->file);
    }
    return ReplaceOwnFile(path, bytes);
}

} // namespace cdbuilder
