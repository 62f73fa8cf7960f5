/*
 * Builds the default settings as a map of items and carries them between three places: the
 * settings file, the open album and the Preferences. Reset fills the map from built-in values and
 * the file's texts, and Save then hands the items to an album. The hooks set at start-up do both
 * for an album, so changes in the file count from the next album on. SetAllAsDefault goes the
 * other way, from edited values through the items into the file. Reset replaces the items, so
 * pointers to them do not outlive it.
 */
#include "editor/settings/cmacattributeset.h"

#include "album/albumservices.h"
#include "album/settingsnames.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "flp/cutil.h"
#include "flp/flpcopying.h"
#include "Kernel/attributetext.h"
#include "Kernel/cinifile.h"
#include "Kernel/files.h"

#include <QDir>

CMacAttributeSet *s_DefaultAttributeSet = nullptr;

namespace
{

QString applicationFile(const QString &name)
{
    return MakeFullPath(name, AppFolder());
}

// In the order in which albums take them. The last ones exist only when somebody has set them.
const QStringList &albumKeys()
{
    static const QStringList keys {
        asnPageInsetMeta,    asnBookBkgndMeta, asnPageBkgndMeta,   asnPageBgRight,
        asnPageBgCenter,     attr_Misc,        asnFileName,        asnPageNumber,
        asnAutoflip,         asnInsertNewPage, attr_FlipSpeed,     asnCoverOverhangMeta,
        attr_MaxActivePages, asnBookBinder,    asnBookCover,       asnBookInset,
        asnResize,           attr_Annotation,  attr_ThumbnailSize, asnBookmark,
        asnMarker,           attr_ImagesNumber};
    return keys;
}

// New albums refer to these pictures for as long as they exist, but the album that they come from
// may be moved or deleted. False when there is no room for a copy.
bool keepPicture(QString &picture)
{
    // The copies lie in a folder beside the settings file.
    const QString folder = QFileInfo(GetConfigFile()).absolutePath() + "/Pictures";
    // Nothing needs copying when the picture is missing, belongs to the application or is a copy
    // already. Such paths stay as they are and count as success.
    if (!QFileInfo(picture).isFile() || picture.startsWith(AppFolder() + '/')
        || picture.startsWith(folder + '/'))
        return true;
    const QFileInfo file(picture);
    QString copy = folder + '/' + file.fileName();
    // A picture stored before under this name is used again if the bytes agree. A different
    // picture of the same name gets a new file name, so that albums using the older copy keep
    // their look.
    if (!haveSameBytes(picture, copy)) {
        copy = CUtil::GetNonExistingFile(folder, file.completeBaseName(), file.suffix());
        if (!QDir().mkpath(folder) || copyfile(picture, copy) != 0)
            return false;
    }
    // The path changes only after the copy has succeeded. After a failure it still names the
    // original picture.
    picture = copy;
    return true;
}

} // namespace

CMacAttributeItem *CMacAttributeSet::getValue(const QString &key) const
{
    const auto item = m_items.find(key);
    return item == m_items.end() ? nullptr : item->second.get();
}

void CMacAttributeSet::setValue(const QString &key, std::unique_ptr<CMacAttributeItem> item)
{
    // An item that was under the key is destroyed here, and pointers to it from getValue become
    // invalid.
    m_items[key] = std::move(item);
}

void CMacAttributeSet::Reset()
{
    // This also drops items that were put in by setValue under keys not listed below.
    Clear();
    const QMap<QString, QString> options = CIniFile::ReadSection(OptionsSection, GetConfigFile());
    // The item arrives with its built-in values, and the stored text is laid over them. A missing
    // or empty text leaves them as they are, and a text that tells only a part changes only that
    // part.
    const auto add = [&]<class Item>(const QString &key, Item item) {
        if (const QString text = options.value(key); !text.isEmpty())
            item.FromString(text);
        setValue(key, std::make_unique<Item>(std::move(item)));
    };
    // Backgrounds take another way than the other items because a stored text may name a picture
    // that is gone, and then the default picture has to step in.
    const auto addBackground = [&](const QString &key, const QString &picture,
                                   const QString &name) {
        SetBackground(options.value(key), applicationFile(picture), CBackground::Texture, name,
                      key);
    };

    add(asnPageInsetMeta, CMacPageInset(0.05, 0.08, 0.03, 0.03, false));
    addBackground(asnBookBkgndMeta, s_asBookBkgndJpg, asnBookBkgnd);
    addBackground(asnPageBkgndMeta, s_asLPageBkgnd, asnPageBkgnd);
    addBackground(asnPageBgRight, s_asRPageBkgnd, asnPageBgRight);
    addBackground(asnPageBgCenter, s_asCenterPageBkgnd, asnPageBgCenter);
    add(attr_Misc, CMacMiscellaneous(false, true, true, false, true, ""));
    add(asnFileName,
        CMacFileName(true, false, 0xFFFFFFFF, c_asFontColor, n_asFileNamePosition,
                     n_asFileNameAlignment));
    add(asnPageNumber,
        CMacPageNumber(true, false, 0xFFFFFFFF, c_asFontColor, n_asPageNumberPosition,
                       n_asPageNumberAlignment));
    add(asnAutoflip, CMacAutoFlip(false, CMacAutoFlip::Forward, CMacAutoFlip::Reverse, 3000));
    add(asnInsertNewPage, CMacInsertNewPage(false));
    add(attr_FlipSpeed, CMacFlippingSpeed(1, 50, 100));
    add(asnCoverOverhangMeta, CMacCoverOverhang(0));
    add(asnBookBinder, CMacBookBinder(0, "None"));
    add(asnBookCover,
        CMacBookCover(applicationFile(s_asFrontCover), applicationFile(s_asBackCover), false, false,
                      CBackground::Texture, CBackground::Texture));
    add(asnBookInset, CMacBookInset(0.025, 0.05, 0.03));
    add(asnResize, CMacResize(true, 1, 1));
    add(attr_MaxActivePages, CMacMaxActivePages(true, 6));
    add(attr_ImagesNumber, CMacImageNumber(true, 20));
}

void CMacAttributeSet::SetBackground(const QString &value, const QString &defaultPicture, int kind,
                                     const QString &name, const QString &key)
{
    auto owned = std::make_unique<CMacBackground>(kind, "", false);
    // The map takes over the pointer, not the object, so this address stays good after the move
    // below.
    CMacBackground *item = owned.get();
    // The name is kept apart from the key because the two differ for the book and for the left
    // page.
    item->attributeName = name;
    setValue(key, std::move(owned));

    const QString text = BackgroundToUse(value, defaultPicture);
    // Without a usable text the item stays as constructed, with an empty picture.
    if (!text.isEmpty())
        item->FromString(text);
}

void CMacAttributeSet::Save(CCustomOpf *document) const
{
    for (const QString &key : albumKeys()) {
        if (const CMacAttributeItem *item = getValue(key))
            item->ToOpf(document);
    }
}

void CMacAttributeSet::ResetFromOPF(const CCustomOpf *document)
{
    for (const QString &key : albumKeys()) {
        if (CMacAttributeItem *item = getValue(key))
            item->FromOpf(document);
    }
}

void installDefaultSettings()
{
    // Being static, the set outlives this call, and the functions below can use it without
    // capturing it.
    static CMacAttributeSet set;
    set.Reset(); // the dialogs may ask before there is an album
    s_DefaultAttributeSet = &set;

    albumServices().applyDefaultSettings = [](CBookSettings *settings) {
        // The file is read again for each album, so that defaults stored since the last one take
        // effect.
        set.Reset();
        // Only the settings of a CFlipdoc lead to a document. For others the set is renewed, but
        // nothing is written into them.
        if (const auto *flipdoc = dynamic_cast<CFlipdoc *>(settings))
            set.Save(flipdoc->document());
    };
    // This answers from the set as it stands, without reading the file again.
    albumServices().defaultCovers = []() -> std::optional<DefaultCovers> {
        const auto *covers = set.value<CMacBookCover>(asnBookCover);
        if (!covers)
            return std::nullopt;
        // A colour may still have the picture that it took the place of.
        const auto cover = [](const QString &picture, int kind) {
            // For a colour the picture is left empty and the kind carries the colour.
            return DefaultCovers::Cover {kind == CBackground::Texture ? picture : QString(), kind};
        };
        return DefaultCovers {cover(covers->front, covers->frontKind),
                              cover(covers->back, covers->backKind)};
    };
}

// Works on its own copy of the settings, because the picture paths are changed on the way and the
// caller's must stay. The result is also false when a picture could not be copied. A failure does
// not end the work: the remaining settings are still stored, and an uncopied picture goes in under
// its old path.
bool SetAllAsDefault(CMacAttributeSet &set, PreferredSettings settings)
{
    bool isStored = true;
    // The call stands before the "&&", so that one failure does not keep the later pictures from
    // being copied.
    for (CBackground *background : {&settings.frontCover, &settings.backCover, &settings.leftPage,
                                    &settings.rightPage, &settings.centerfoldPage, &settings.book})
        isStored = keepPicture(background->texture) && isStored;
    // Changes the item in the set first and then writes it, so that set and file agree without a
    // Reset. An item that the set lacks is skipped and does not count as a failure.
    const auto store = [&](const QString &key, auto *item, const auto &change) {
        if (!item)
            return;
        change(*item);
        isStored = item->SaveToIniFile(OptionsSection, key) && isStored;
    };
    const auto copy = [&]<class Item>(const QString &key, Item *item, const CAttributeItem &value) {
        store(key, item, [&](Item &target) { target.setAttribute(&value); });
    };
    store(asnBookCover, set.value<CMacBookCover>(asnBookCover), [&](CMacBookCover &cover) {
        const CBackground &front = settings.frontCover;
        const CBackground &back = settings.backCover;
        cover = {front.texture, back.texture,       front.tiled,
                 back.tiled,    front.kindOrColour, back.kindOrColour};
    });
    copy(asnPageBkgndMeta, set.value<CMacBackground>(asnPageBkgndMeta), settings.leftPage);
    copy(asnPageBgRight, set.value<CMacBackground>(asnPageBgRight), settings.rightPage);
    copy(asnPageBgCenter, set.value<CMacBackground>(asnPageBgCenter), settings.centerfoldPage);
    copy(asnBookBkgndMeta, set.value<CMacBackground>(asnBookBkgndMeta), settings.book);
    copy(asnPageInsetMeta, set.value<CMacPageInset>(asnPageInsetMeta), settings.pageInset);
    copy(asnFileName, set.value<CMacFileName>(asnFileName), settings.fileName);
    copy(asnPageNumber, set.value<CMacPageNumber>(asnPageNumber), settings.pageNumber);
    copy(attr_Misc, set.value<CMacMiscellaneous>(attr_Misc), settings.miscellaneous);
    store(attr_FlipSpeed, set.value<CMacFlippingSpeed>(attr_FlipSpeed),
          [&](CMacFlippingSpeed &speed) { speed.setDefault(settings.flippingSpeed); });
    // Both numbers are reached through their common class CMacCacheSize. A number stored here
    // replaces the automatic choice: 6 pages set in the dialog stay 6.
    const auto storeNumber = [&](const QString &key, int number) {
        store(key, set.value<CMacCacheSize>(key), [&](CMacCacheSize &size) {
            size.automatic = false;
            size.setNumber(number);
        });
    };
    storeNumber(attr_MaxActivePages, settings.maxActivePages);
    storeNumber(attr_ImagesNumber, settings.imageNumber);
    return isStored;
}
