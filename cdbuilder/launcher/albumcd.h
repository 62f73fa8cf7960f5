#pragma once

#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cshelfinfo.h"

#include <optional>
#include <vector>

namespace cdbuilder
{

// What lies on an album CD, for the program that starts it.
struct AlbumCd {
    QString albumPath(const CCDAlbum &album) const { return folder + "Albums/" + album.name; }

    QString folder; // of the project; ends with "/"
    CShelfInfo settings;
    std::vector<CCDAlbum> albums;
};

// Nothing when the project file cannot be read, or when what it says about password and expiry
// belongs to none of the CD's albums.
std::optional<AlbumCd> ReadAlbumCd(const QString &projectFile);

// Shows the CD's splash picture, and asks for its password. False: it shall not be opened now. Each
// user's first play is kept in the user's own settings.
bool AdmitToAlbumCd(const AlbumCd &cd, const QString &splashPicture);
void ForgetFirstPlay(const CCDInfo &cd);

} // namespace cdbuilder
