#pragma once

#include <QByteArray>
#include <QDataStream>

// An Enhanced Metafile of 100 by 100 with a black triangle in its left half.
inline QByteArray makeMetafile()
{
    QByteArray metafile;
    QDataStream out(&metafile, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    for (const quint32 value :
         {1U,          88U,      0U,   0U,        99U,         99U, 0U,  0U, 2645U, 2645U,
          0x464D4520U, 0x10000U, 160U, 4U,        1U,          0U,  0U,  0U, 1024U, 768U,
          271U,        203U,     37U,  12U,       0x80000004U, 86U, 40U, 0U, 0U,    50U,
          99U,         3U,       0U,   99U << 16, 50U,         14U, 20U, 0U, 0U,    20U})
        out << value;
    return metafile;
}
