/*
 * One table ties an extension to the entry shown for it and, where a picture can be written, to
 * the name of its writer. Control goes from an extension to the entries, and from the chosen entry
 * back to writer and extension. The way back compares the text exactly, so an entry must return
 * unchanged.
 */
#include "editor/pictureformats.h"

#include <array>

namespace
{

struct Kind {
    const char *extension;
    const char *filter;
    const char *writer = nullptr; // only pictures that can be written
};

constexpr std::array Kinds {
    Kind {"bmp", "BMP {Windows Bitmap}(*.bmp)", "BMP"},
    Kind {"jpg", "JPEG {Interchange Format}(*.jpg)", "JPEG"},
    Kind {"gif", "GIF {CompuServe GIF}(*.gif)", "GIF"},
    Kind {"png", "PNG {Portable Network Graphics}(*.png)", "PNG"},
    Kind {"tif", "TIFF {CCITT}(*.tif)"},
    Kind {"wmf", "WMF {Windows Meta File}(*.wmf)"},
    Kind {"ico", "ICO {Windows Icon}(*.ico)"},
    Kind {"pcx", "PCX {ZSoft PCX}(*.pcx)"},
    Kind {"psd", "PSD {Photoshop PSD}(*.psd)"},
    Kind {"pcd", "PCD {Kodak PhotoCD}(*.pcd)"},
    Kind {"flp", "FLP (*.flp)"},
};

const Kind *kindOf(const QString &extension)
{
    const QString lower = extension.toLower();
    // The table has no row for "jpeg", so "JPEG" and "jpg" both end at the row of "jpg".
    const QString known = lower == u"jpeg" ? QStringLiteral("jpg") : lower;
    for (const Kind &kind : Kinds) {
        if (known == QLatin1String(kind.extension))
            return &kind;
    }
    return nullptr;
}

} // namespace

QString GetFileFilter(const QString &extension)
{
    if (const Kind *const kind = kindOf(extension))
        return kind->filter;
    return QStringLiteral("%1 Files (*.%2)").arg(extension.toUpper(), extension.toLower());
}

QStringList pictureFilters(const QString &extension)
{
    const Kind *const own = kindOf(extension);
    if (!own || !own->writer)
        return {};
    // "png" gives PNG, BMP, JPEG. GIF is offered only to a GIF, which gives GIF, BMP, JPEG, PNG.
    QStringList filters {own->filter};
    for (const Kind &kind : Kinds) {
        const bool isOffered = kind.writer && qstrcmp(kind.writer, "GIF") != 0;
        if (isOffered && &kind != own)
            filters.append(kind.filter);
    }
    return filters;
}

PictureFormat pictureFormat(const QString &filter)
{
    for (const Kind &kind : Kinds) {
        if (kind.writer && filter == QLatin1String(kind.filter))
            return {kind.writer, kind.extension};
    }
    // Unknown text, or an entry without a writer such as TIFF, gives empty strings, not null.
    return {"", ""};
}
