/*
 * Joins an album's package with its reader and writer, and holds the program's single
 * AlbumServices object.
 */
#include "album/albumfile.h"

#include "album/albumservices.h"

COpfFile::COpfFile(CBookSettings *settings)
    : book(settings)
    , file(&book)
{
    if (albumServices().applyDefaultSettings)
        albumServices().applyDefaultSettings(settings);
}

AlbumServices &albumServices()
{
    static AlbumServices services;
    return services;
}
