#include "album/cbooksettings.h"

#include "album/settingsnames.h"
#include "Kernel/files.h"

namespace
{

bool setBackground(std::unique_ptr<CBackground> &item, const CBackground *background)
{
    if (!item && background)
        item = std::make_unique<CBackground>(_EYesNo::No, CBackground::Texture, "", true);
    return CBookSettings::SetAttribute(item, background);
}

} // namespace

CBookSettings::CBookSettings()
    : bookInset(std::make_unique<CBookInset>(_EYesNo::No, 0.025, 0.05, 0.03))
    , pageInset(std::make_unique<CPageInset>(_EYesNo::No, 0.05, 0.08, 0.03, 0.03, false))
    , bookBackground(std::make_unique<CBackground>(_EYesNo::No, CBackground::Texture, "", true))
    , pageNumberStamp(std::make_unique<CTextType>(_EYesNo::No))
    , fileNameStamp(std::make_unique<CTextType>(_EYesNo::No))
{
    pageNumberStamp->shown = true;
    fileNameStamp->position = n_asFileNamePosition;
}

CBookSettings::~CBookSettings() = default;

bool CBookSettings::setPageBackgnd(const CBackground *background)
{
    const bool exists = setBackground(leftPageBackground, background);
    pageBackgroundChanged(false, true);
    return exists;
}

bool CBookSettings::setRightPageBackgnd(const CBackground *background)
{
    const bool exists = setBackground(rightPageBackground, background);
    pageBackgroundChanged(false, false);
    return exists;
}

bool CBookSettings::setCenterfoldPageBackgnd(const CBackground *background)
{
    const bool exists = setBackground(centerfoldPageBackground, background);
    pageBackgroundChanged(true, false);
    return exists;
}

CBackground CBookSettings::defaultPageBackground(bool centerfold, bool left) const
{
    const QString picture = centerfold ? s_asCenterPageBkgnd
        : left                         ? s_asLPageBkgnd
                                       : s_asRPageBkgnd;
    return CBackground(_EYesNo::No, CBackground::Texture, MakeFullPath(picture, AppFolder()),
                       false);
}
