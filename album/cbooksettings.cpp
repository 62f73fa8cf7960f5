/*
 * Holds the settings of an open book and keeps their backgrounds in step with whoever shows them.
 * The page paper setters go through one helper that makes, fills or deletes the item, and then
 * report the change through pageBackgroundChanged. files and setFiles hand the book's own file
 * references out and take them back as one flat list, whose order both get from backgrounds().
 */
#include "album/cbooksettings.h"

#include "album/settingsnames.h"
#include "Kernel/files.h"

#include <array>

namespace
{

// A null background deletes the item, and the result is then false. SetAttribute cannot fill a
// null target, hence the item made in advance.
bool setBackground(std::unique_ptr<CBackground> &item, const CBackground *background)
{
    if (!item && background)
        item = std::make_unique<CBackground>(_EYesNo::No, CBackground::Texture, "", true);
    return CBookSettings::SetAttribute(item, background);
}

// This order is the contract between files and setFiles. Missing backgrounds stay in the array as
// null, so the positions never shift.
std::array<CBackground *, 4> backgrounds(const CBookSettings &settings)
{
    return {settings.leftPageBackground.get(), settings.bookBackground.get(),
            settings.centerfoldPageBackground.get(), settings.rightPageBackground.get()};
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
    // Reported after the change, also when the item was deleted, so an override already sees the
    // new state.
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

QStringList CBookSettings::files() const
{
    QStringList files = miscellaneous ? miscellaneous->musicFiles : QStringList();
    // A missing background still adds an empty text, because setFiles counts from the end of the
    // list.
    for (const CBackground *background : backgrounds(*this))
        files.append(background ? background->texture : QString());
    return files;
}

void CBookSettings::setFiles(const QStringList &files)
{
    const auto items = backgrounds(*this);
    // The last four texts belong to the backgrounds, the rest is music: of six texts, two are
    // music files. A list shorter than four would give a negative count.
    const qsizetype musicFiles = files.size() - qsizetype(items.size());
    if (miscellaneous)
        miscellaneous->musicFiles = files.first(musicFiles);
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i])
            items[i]->texture = files[musicFiles + qsizetype(i)];
    }
}
