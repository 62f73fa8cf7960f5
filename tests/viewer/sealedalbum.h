/*
 * Builds the text of an album's package from its parts and writes it sealed, so that a test can
 * make the album it needs. metaLine and itemLine give single lines, packageText puts them into the
 * frame, and writeSealed adds the key. Nothing is escaped on the way: a quote in a value goes into
 * the file as it is.
 */
#pragma once

#include "album/packageseal.h"
#include "tests/support/files.h"

// Packages as the CD builder seals them.

inline QByteArray metaLine(const QByteArray &name, const QByteArray &value)
{
    return "<meta name = \"" + name + "\" content = \"" + value + "\"/>\r\n";
}

inline QByteArray itemLine(const QByteArray &id, const QByteArray &href,
                           const QByteArray &mediaType = {})
{
    return "<item id = \"" + id + "\" href = \"" + href + "\" media-type = \"" + mediaType
        + "\"/>\r\n";
}

inline QByteArray packageText(const QByteArray &metas, const QByteArray &rest)
{
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
           "<package unique-identifier=\"{1}\">\r\n<metadata>\r\n<x-metadata>\r\n"
        + metas + "</x-metadata>\r\n</metadata>\r\n" + rest + "</package>\r\n";
}

inline void writeSealed(const QString &path, const QByteArray &text)
{
    writeFile(path, *CKeyMaker(path).AddKey(text));
}

// An album whose pages are these files of its folder, in this order.
inline void writeAlbum(const QString &path, const QByteArray &metas, const QByteArrayList &pages)
{
    // For "/x/Trip.opx" this is "Trip_opf_files/", as seen from the package.
    const QByteArray folder = QFileInfo(path).completeBaseName().toUtf8() + "_opf_files/";
    QByteArray manifest;
    QByteArray spine;
    for (const QByteArray &page : pages) {
        // The file's name is also the item's id, by which the spine refers to it.
        manifest += itemLine(page, folder + page);
        spine += "<itemref idref=\"" + page + "\"/>\r\n";
    }
    writeSealed(path,
                packageText(metas,
                            "<manifest>\r\n" + manifest + "</manifest>\r\n<spine>\r\n" + spine
                                + "</spine>\r\n"));
}
