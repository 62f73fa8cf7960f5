#pragma once

#include <QStringList>

// The formats of files as "Save file as" offers them. Extensions come in any case, without a dot.

QString GetFileFilter(const QString &extension); // the entry for files of that kind

// The entries for the formats that a picture can be saved in, its own first; empty when the
// extension is none of a picture that can be converted.
QStringList pictureFilters(const QString &extension);

// What such an entry stands for.
struct PictureFormat {
    const char *name; // for the writer
    const char *extension;
};
PictureFormat pictureFormat(const QString &filter);
