#pragma once

#include <QBuffer>
#include <QImage>

// The bytes of a JPEG file with what a camera notes in it: how it was held, and a small preview.
inline QByteArray withCameraNotes(QByteArray jpeg, int orientation, const QImage &preview)
{
    const auto number = [](qsizetype value, int bytes) {
        QByteArray text;
        for (; bytes > 0; --bytes, value >>= 8)
            text += char(value & 0xFF);
        return text;
    };
    const auto entry = [&](int tag, int type, qsizetype value) {
        return number(tag, 2) + number(type, 2) + number(1, 4) + number(value, 4);
    };
    QBuffer small;
    small.open(QIODevice::WriteOnly);
    preview.save(&small, "JPEG");
    const QByteArray notes = QByteArray("Exif\0\0II*\0", 10) + number(8, 4) //
        + number(1, 2) + entry(0x0112, 3, orientation) + number(26, 4) //
        + number(2, 2) + entry(0x0201, 4, 56) + entry(0x0202, 4, small.size()) + number(0, 4)
        + small.data();
    const qsizetype length = notes.size() + 2;
    return jpeg.insert(2, "\xFF\xE1" + QByteArray(1, char(length >> 8)) + char(length) + notes);
}
