/*
 * Turns the attribute texts of a package into typed album settings and back. Both constructors
 * fill the settings with defaults first, because several readers only fill in items that exist.
 * Once a package is parsed into the attribute map, ReadAttributes takes the texts through
 * readValue; WriteAttributes puts new texts into the same map through writeValue and has to run
 * before the package is written. RestoreFullPath works on the paths that were read, so it belongs
 * after ReadAttributes. The reader and the writer of a key share one text format and must be
 * changed together.
 */
#include "album/cbook.h"

#include "album/cbooksettings.h"
#include "album/settingsnames.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"

#include <QFileInfo>
#include <QFontInfo>
#include <QHash>
#include <QLocale>
#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <cmath>

namespace
{

constexpr _EYesNo No = _EYesNo::No;

// The readers compare with these lower-case words, so another spelling would not be read back.
QString yesNo(bool on)
{
    return on ? QStringLiteral("yes") : QStringLiteral("no");
}

// Colours stand in packages as red + 256 * green + 65536 * blue.
QString colourNumber(QRgb colour)
{
    // The alpha part is dropped. Red 255, green 128 and blue 0 give 255 + 256 * 128 + 0 = 33023.
    return QString::number(qRed(colour) + 256 * qGreen(colour) + 65536 * qBlue(colour));
}

// Copies the source into an item of the settings, which is made when it is missing.
template<class Item> void install(std::unique_ptr<Item> &target, const Item &source)
{
    // SetAttribute does nothing when the target is null, so a missing item has to be made here. An
    // existing one is filled in place: its address stays the same, and fields that its
    // setAttribute leaves out keep their old values.
    if (!target)
        target = std::make_unique<Item>(source);
    else
        CBookSettings::SetAttribute(target, &source);
}

// Top 5 %, bottom 8 %, inner and outer 3 % of the page. It serves both as the default and as the
// fallback of ReadPageInset, so a package without a usable inset looks like a new book.
CPageInset standardPageInset()
{
    return CPageInset(No, 0.05, 0.08, 0.03, 0.03, false);
}

// The pattern must have at least four capture groups; the first four are converted in order. It is
// all or nothing: no match, a failed conversion or an infinite value gives no result, so callers
// never see a half-filled array.
std::optional<std::array<double, 4>> fourNumbers(const QString &text, const QString &pattern)
{
    const QRegularExpressionMatch match = QRegularExpression(pattern).match(text);
    if (!match.hasMatch())
        return std::nullopt;
    std::array<double, 4> numbers;
    for (int i = 0; i < 4; ++i) {
        bool ok = false;
        // The C locale keeps the decimal point a point, whatever the user's language is.
        numbers[i] = QLocale::c().toDouble(match.captured(i + 1), &ok);
        if (!ok || !std::isfinite(numbers[i]))
            return std::nullopt;
    }
    return numbers;
}

// Anchored at the start only: anything behind the fourth number is ignored.
const QString FourIntegers =
    QStringLiteral(R"(^\s*([+-]?\d+)\s+([+-]?\d+)\s+([+-]?\d+)\s+([+-]?\d+))");

// The value of a field that is written in square brackets, without them.
QString bracketed(const QString &text, const QString &name, const QString &fallback)
{
    // The first and the last character are cut off without a look at what they are: "[Arial]" has
    // 7 characters, and the 5 from index 1 give "Arial". With "[]" or anything shorter nothing
    // would remain, so the fallback is used.
    const QString value = GetAttributeFromString(text, name);
    return value.size() > 2 ? value.sliced(1, value.size() - 2) : fallback;
}

} // namespace

// Overwrites the caller's settings with defaults at once. The pointer must not be null and has to
// stay valid for as long as this object uses it.
CBook::CBook(CBookSettings *settings)
    : m_settings(settings)
{
    installDefaults();
}

// The order of the members in the class matters: m_ownSettings is declared first and so already
// exists when m_settings takes its address.
CBook::CBook()
    : m_ownSettings(std::make_unique<CBookSettings>())
    , m_settings(m_ownSettings.get())
{
    installDefaults();
}

// Defined here because the header only declares CBookSettings, and deleting m_ownSettings needs
// the complete type.
CBook::~CBook() = default;

// Music gets its full path whether or not the file exists. Pictures are tested: the book and page
// backgrounds fall back to the application's pictures, and so do the first and last page. A page
// in between keeps its reference unchanged when the picture is missing.
void CBook::RestoreFullPath(const QString &basePath)
{
    const auto fullPath = [&basePath](const QString &path) {
        return FindFile(MakeFullPath(path, basePath));
    };
    // Pages share their pictures: look for each only once.
    QHash<QString, QString> found;
    const auto existing = [&](const QString &path) { // or an empty text
        // The key is the path as written. Misses are kept too, as empty texts, so a missing
        // picture used by many pages costs one search.
        if (const auto known = found.constFind(path); known != found.constEnd())
            return *known;
        const QString full = fullPath(path);
        return *found.insert(path, QFileInfo::exists(full) ? full : QString());
    };

    const auto standard = [](const QString &picture) { return MakeFullPath(picture, AppFolder()); };
    if (m_settings->miscellaneous) {
        for (QString &file : m_settings->miscellaneous->musicFiles)
            file = fullPath(file);
    }
    const auto restore = [&](CBackground *background, const QString &standardPicture) {
        // A background without a picture, such as a plain colour, must not be given one.
        if (!background || background->texture.isEmpty())
            return;
        const QString file = existing(background->texture);
        background->texture = file.isEmpty() ? standard(standardPicture) : file;
    };
    restore(m_settings->leftPageBackground.get(), s_asLPageBkgnd);
    restore(m_settings->bookBackground.get(), s_asBookBkgndJpg);
    restore(m_settings->centerfoldPageBackground.get(), s_asCenterPageBkgnd);
    restore(m_settings->rightPageBackground.get(), s_asRPageBkgnd);

    for (const auto &page : pages) {
        if (page->music)
            page->music->href = fullPath(page->music->href);
        if (!page->texture)
            continue;
        // The last page is tested before the first, so an album with a single page gets the back
        // cover. The unique_ptrs are compared by address, which identifies the page.
        if (const QString file = existing(page->texture->href); !file.isEmpty())
            page->texture->href = file;
        else if (page == pages.back())
            page->texture->href = standard(s_asBackCover);
        else if (page == pages.front())
            page->texture->href = standard(s_asFrontCover);
    }
}

// Also makes the items that start as null. ReadBinder, ReadResize and ReadBookMark skip a missing
// item, so without this step their texts would be lost. The two text stamps and the unique
// identifier are not touched here.
void CBook::installDefaults()
{
    install(m_settings->bookInset, CBookInset(No, 0.025, 0.05, 0.03));
    install(m_settings->pageInset, standardPageInset());
    m_settings->centerfold = false;
    install(m_settings->bookBackground, CBackground(No, CBackground::Texture, "", true));
    // The default comes from a virtual method, so a class derived from CBookSettings can supply
    // other papers; the settings must therefore be fully constructed by now.
    const CBackground left = m_settings->defaultPageBackground(false, true);
    const CBackground right = m_settings->defaultPageBackground(false, false);
    const CBackground centerfold = m_settings->defaultPageBackground(true, false);
    // These setters make a missing item and also call pageBackgroundChanged, which install alone
    // would not do.
    m_settings->setPageBackgnd(&left);
    m_settings->setRightPageBackgnd(&right);
    m_settings->setCenterfoldPageBackgnd(&centerfold);
    install(m_settings->miscellaneous, CMiscellaneous(No, true, true, false, false, true, ""));
    install(m_settings->bookBinder, CBookBinder(No, -1, ""));
    install(m_settings->bookmark, CBookmarkItem(No));
    install(m_settings->resize, CResize(No));
    m_settings->resize->resizeType.clear(); // not copied with the item
    m_settings->flippingSound = true;
    m_settings->flippingSpeed = 50;
    m_settings->autoFlipDirection.clear();
    // Without a unit here; WriteMiscellaneous adds the "ms".
    m_settings->autoFlipInterval = QStringLiteral("3000");
    m_settings->autoFlipAtEnd.clear();
    m_settings->windowRect = QRect(10, 10, 800, 600);
}

// Expects the attribute map to be filled. Absent keys are not treated alike: centerfold, page
// inset, sound and the miscellaneous switches go to a fixed fallback, while flipping speed,
// resizing, bookmark and window keep what the settings held.
void CBook::ReadAttributes()
{
    ReadCenterfold();
    ReadPageInset();
    ReadBookBGColor();
    ReadPageBGColor(m_settings->leftPageBackground.get(), "page_background");
    ReadMiscellaneous();
    ReadPageBGColor(m_settings->rightPageBackground.get(), "right_page_background");
    ReadPageBGColor(m_settings->centerfoldPageBackground.get(), "centerfold_page_background");
    ReadFlipSound();
    ReadBinder();
    ReadFlipSpeed();
    ReadResize();
    ReadBookMark();
    ReadTextType(m_settings->fileNameStamp.get(), "file_name");
    ReadTextType(m_settings->pageNumberStamp.get(), "page_number");
    ReadWindowSize();
    // CopfFile::ReadBook stores the identifier of the package element in the same map under this
    // name.
    if (const CItemAttr *identifier = getAttribute("unique-identifier"))
        m_settings->uniqueIdentifier = identifier->value;
}

// Only changes the map in memory. The window rectangle has no writer here, so a "window" text that
// came from a package stays as it was read. Missing items write nothing.
void CBook::WriteAttributes()
{
    WriteCenterfold();
    WritePageInset();
    WriteBGColor(m_settings->bookBackground.get(), "book_background");
    WriteBGColor(m_settings->leftPageBackground.get(), "page_background");
    WriteBGColor(m_settings->rightPageBackground.get(), "right_page_background");
    WriteBGColor(m_settings->centerfoldPageBackground.get(), "centerfold_page_background");
    WriteMiscellaneous();
    WriteFlipSound();
    WriteBinder();
    WriteFlipSpeed();
    WriteBookMark();
    WriteResize();
    WriteTextType(m_settings->pageNumberStamp.get(), "page_number");
    WriteTextType(m_settings->fileNameStamp.get(), "file_name");
}

// The value of a key as the readers below take it: a null text when the key is absent.
QString CBook::readValue(const QString &key)
{
    // An attribute that was read without content has a null text as well, so isNull covers both
    // cases. An empty text is not null and counts as present.
    const CItemAttr *attribute = getAttribute(key);
    return attribute ? attribute->value : QString();
}

// Replaces the whole attribute, sub-items included: without the third argument, sub-items from an
// earlier read are dropped. The overload of setAttribute that takes a text would keep them.
void CBook::writeValue(const QString &key, const QString &value, const QStringList &items)
{
    CItemAttr attribute;
    attribute.value = value;
    attribute.items = items;
    setAttribute(key, &attribute);
}

void CBook::ReadCenterfold()
{
    // Only the exact word turns it on; an absent key turns it off.
    m_settings->centerfold = readValue("centerfold") == "yes";
}

void CBook::WriteCenterfold()
{
    writeValue("centerfold", yesNo(m_settings->centerfold));
}

// Accepts two forms: four whole numbers in pixels, in the order inner, outer, top, bottom, or
// labelled parts in the order top, bottom, inner, outer. Any other text gives the standard inset,
// never the previous one.
void CBook::ReadPageInset()
{
    CPageInset inset = standardPageInset();
    const QString value = readValue("page_inset");
    // One number with optional blanks around it: "5", "5.", ".05" and "5e-2" all fit. The labels
    // must follow one another in the fixed order, with nothing else in between.
    const QString number = QStringLiteral(R"(\s*([+-]?(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?)\s*)");
    if (const auto pixels = fourNumbers(value, FourIntegers)) {
        const auto [inner, outer, top, bottom] = *pixels;
        const QSize window = m_settings->windowRect.size();
        // Pixels become parts of the window. With 800 by 600, "40 40 30 48" gives inner and outer
        // 40 / 800 = 0.05, top 30 / 600 = 0.05 and bottom 48 / 600 = 0.08. An empty window would
        // mean dividing by zero, so the standard inset stays.
        if (!window.isEmpty())
            inset = CPageInset(No, top / window.height(), bottom / window.height(),
                               inner / window.width(), outer / window.width(), false);
    } else if (auto parts = fourNumbers(value,
                                        "^top:" + number + "bottom:" + number + "inner:" + number
                                            + "outer:" + number)) {
        for (double &part : *parts) {
            // Larger numbers are taken as percent: 5 becomes 0.05, while 0.03 and 0.5 itself are
            // already parts of the page. The whole percents that WritePageInset writes, from 1 up,
            // come back this way.
            if (part > 0.5)
                part /= 100;
        }
        const auto [top, bottom, inner, outer] = *parts;
        inset = CPageInset(No, top, bottom, inner, outer, false);
    }
    install(m_settings->pageInset, inset);
}

void CBook::WritePageInset()
{
    const CPageInset *inset = m_settings->pageInset.get();
    if (!inset)
        return;
    // Cuts down to whole percent. The standard inset becomes "top: 5 bottom: 8 inner: 3 outer: 3",
    // which is the labelled form of ReadPageInset.
    const auto hundredths = [](double value) { return QString::number(int(value * 100)); };
    writeValue("page_inset",
               "top: " + hundredths(inset->top) + " bottom: " + hundredths(inset->bottom)
                   + " inner: " + hundredths(inset->inner) + " outer: " + hundredths(inset->outer));
}

// Fills a fresh item and installs it at the end, so nothing of the previous switches or music list
// survives. The open book and the window frame are on unless the text is "no"; automatic flipping
// and music need a "yes".
void CBook::ReadMiscellaneous()
{
    CMiscellaneous item(No, false, false, true, false, true, "");
    item.openBook = readValue("openbook") != "no";
    item.windowFrame = readValue("window_frame") != "no";

    const QString autoFlip = DecodeEscapes(readValue("autoflip"));
    item.autoFlip = autoFlip.contains("yes");
    // While flipping is off, the three texts keep the values that the settings had before.
    if (item.autoFlip) {
        m_settings->autoFlipDirection = GetAttributeFromString(autoFlip, "direction");
        m_settings->autoFlipInterval = GetAttributeFromString(autoFlip, "interval");
        m_settings->autoFlipAtEnd = GetAttributeFromString(autoFlip, "atend");
    }

    // In the old form the files stand behind the first blank, separated by semicolons: "yes
    // a.mid;b.mid" gives a.mid and b.mid. Later blanks belong to the file names.
    const QString music = readValue("background_music").trimmed();
    item.backgroundMusic = music.startsWith("yes");
    // The list stays while the music is off, to be switched on again.
    for (const QString &file : music.section(u' ', 1).split(u';')) { // where old albums have them
        // A plain "yes" or "no" leaves an empty list text, and splitting that still gives one
        // empty part.
        if (!file.trimmed().isEmpty())
            item.musicFiles.append(file.trimmed());
    }
    // The newer form keeps the files as sub-items. They follow those from the text, and
    // WriteMiscellaneous saves them all as sub-items.
    if (const auto *attribute = getAttribute("background_music"))
        item.musicFiles.append(attribute->items);
    install(m_settings->miscellaneous, item);
}

void CBook::WriteMiscellaneous()
{
    const CMiscellaneous *item = m_settings->miscellaneous.get();
    if (!item)
        return;
    writeValue("openbook", yesNo(item->openBook));

    // Builds a text such as "yes direction: left interval: 3000ms"; empty parts are left out
    // together with their labels. When flipping is off, the text is just "no".
    QString autoFlip = yesNo(item->autoFlip);
    if (item->autoFlip) {
        if (!m_settings->autoFlipDirection.isEmpty())
            autoFlip += " direction: " + m_settings->autoFlipDirection;
        if (!m_settings->autoFlipAtEnd.isEmpty())
            autoFlip += " atend: " + m_settings->autoFlipAtEnd;
        if (!m_settings->autoFlipInterval.isEmpty()) {
            autoFlip += " interval: " + m_settings->autoFlipInterval;
            if (!autoFlip.contains("ms")) // without it the viewer ignores the interval
                autoFlip += "ms";
        }
    }
    writeValue("autoflip", autoFlip);

    writeValue("window_frame", yesNo(item->windowFrame));
    // The files go along even when the music is off, since the reader keeps the list in that case
    // too.
    writeValue("background_music", yesNo(item->backgroundMusic), item->musicFiles);
}

void CBook::ReadFlipSound()
{
    m_settings->flippingSound = readValue("flipping_sound") != "no";
}

void CBook::WriteFlipSound()
{
    writeValue("flipping_sound", yesNo(m_settings->flippingSound));
}

// Without the key the binder becomes -1 rings of type "None". With the key but no "numrings" field
// the number stays -1, and a number that cannot be read becomes 0; WriteBinder leaves out both.
void CBook::ReadBinder()
{
    int rings = -1;
    QString ringType = QStringLiteral("None");
    if (const QString value = readValue("book_binder"); !value.isNull()) {
        if (const QString number = GetAttributeFromString(value, "numrings"); !number.isEmpty())
            rings = number.toInt();
        ringType = GetAttributeFromString(value, "ringtype");
    }
    if (m_settings->bookBinder) {
        m_settings->bookBinder->rings = rings;
        m_settings->bookBinder->ringType = ringType;
    }
}

void CBook::WriteBinder()
{
    const CBookBinder *binder = m_settings->bookBinder.get();
    if (!binder)
        return;
    QString value;
    if (binder->rings > 0)
        value += "numrings: " + QString::number(binder->rings);
    if (!binder->ringType.isEmpty())
        value += " ringtype: " + binder->ringType;
    // With neither rings nor a type there is nothing to say, and the key is not touched.
    if (!value.isEmpty())
        writeValue("book_binder", value);
}

void CBook::ReadFlipSpeed()
{
    CItemAttr *attribute = getAttribute("flipping_speed");
    if (!attribute || attribute->value.isNull())
        return;
    // Tidies the text in the map itself, not just a copy, so a package saved without
    // WriteFlipSpeed having replaced it carries the simplified form.
    attribute->value = attribute->value.simplified();
    QString number = attribute->value;
    // "80 %" loses its sign, then the blank, and gives 80. Text that is no number gives 0, for
    // which WriteFlipSpeed writes nothing.
    if (number.endsWith('%'))
        number.chop(1);
    // Above 100 a leaf would have to turn in no time at all.
    m_settings->flippingSpeed = std::min(number.trimmed().toInt(), 100);
}

void CBook::WriteFlipSpeed()
{
    if (m_settings->flippingSpeed > 0)
        writeValue("flipping_speed", QString::number(m_settings->flippingSpeed) + " %");
}

void CBook::ReadResize()
{
    const QString value = readValue("resize");
    // An absent key leaves the item as it is, unlike a "no", which turns resizing off.
    if (value.isNull() || !m_settings->resize)
        return;
    m_settings->resize->mayResize = value.contains("yes");
    if (m_settings->resize->mayResize)
        m_settings->resize->resizeType = GetAttributeFromString(value, "resizetype");
}

void CBook::WriteResize()
{
    const CResize *resize = m_settings->resize.get();
    if (!resize)
        return;
    // The type is only worth writing with a "yes", because ReadResize does not look for it
    // otherwise.
    QString value = yesNo(resize->mayResize);
    if (resize->mayResize && !resize->resizeType.isEmpty())
        value += " resizetype: " + resize->resizeType;
    writeValue("resize", value);
}

void CBook::ReadBookMark()
{
    if (const CItemAttr *bookmark = getAttribute("bookmark"); bookmark && m_settings->bookmark)
        m_settings->bookmark->text = bookmark->value;
}

void CBook::WriteBookMark()
{
    if (m_settings->bookmark)
        writeValue("bookmark", m_settings->bookmark->text);
}

void CBook::ReadWindowSize()
{
    // The order is x, y, width, height, as in "10 10 800 600". Anything that does not start with
    // four whole numbers leaves the rectangle alone.
    if (const auto numbers = fourNumbers(readValue("window"), FourIntegers)) {
        const auto [x, y, width, height] = *numbers;
        m_settings->windowRect = QRectF(x, y, width, height).toRect();
    }
}

// Returns the colour, or CBackground::Texture when the background is a picture or nothing usable
// was found. The texture is only assigned when a path was read, and an absent key leaves tiled
// alone too, so callers must set both beforehand.
int CBook::ReadColor(QString &texture, const QString &key, bool &tiled)
{
    const QString value = readValue(key);
    if (value.isNull())
        return CBackground::Texture;

    // The first label decides: the path of a texture may hold the word "color".
    static const QRegularExpression label(R"((?:^|\s)(color|texture)(?:\s*:|\s|$)\s*)");
    // The tiling may also stand behind the path: "texture: paper.jpg tiled: yes" is split into
    // "paper.jpg" and "yes". Only the very end of the text counts.
    static const QRegularExpression tiledAtEnd(R"(\s+tiled\s*:\s*(yes|no)\s*$)");
    const QRegularExpressionMatch labelMatch = label.match(value);
    // Without a label there is no rest, and the whole text is searched for "tiled" instead. With
    // one, only the part in front of the label is, so words inside a path are not taken for the
    // field.
    QString rest = value.sliced(labelMatch.hasMatch() ? labelMatch.capturedEnd() : value.size());
    QString tiledText = GetAttributeFromString(
        value.first(labelMatch.hasMatch() ? labelMatch.capturedStart() : value.size()), "tiled");
    if (const auto match = tiledAtEnd.match(rest); match.hasMatch()) {
        tiledText = match.captured(1);
        rest.truncate(match.capturedStart());
    }
    tiled = tiledText == "yes";

    rest = rest.trimmed();
    if (labelMatch.captured(1) == "color")
        return int(GetColorFromString(rest));
    if (!rest.isEmpty())
        texture = rest;
    return CBackground::Texture;
}

// Gives texts such as "tiled: yes texture: paper.jpg" or "color: 255". The tiling is named only
// when it is on, as ReadColor takes its absence for off. With neither colour nor picture the key
// is left as it is.
void CBook::WriteColor(int colour, const QString &texture, bool tiled, const QString &key)
{
    if (colour == CBackground::Texture && texture.isEmpty())
        return;
    writeValue(key,
               (tiled ? "tiled: yes " : "")
                   + (colour == CBackground::Texture ? "texture: " + texture
                                                     : "color: " + colourNumber(QRgb(colour))));
}

void CBook::ReadBookBGColor()
{
    // Reads into a local item, so a package that names neither colour nor picture leaves the
    // present book background standing. ReadPageBGColor, in contrast, clears its item first.
    CBackground background(No, CBackground::Texture, "", false);
    // ReadColor fills the texture and the tiling by reference before setBg gets its result.
    background.setBg(ReadColor(background.texture, "book_background", background.tiled));
    if (background.kindOrColour == CBackground::Texture && background.texture.isEmpty())
        return;
    CBookSettings::SetAttribute(m_settings->bookBackground, &background);
}

void CBook::ReadPageBGColor(CBackground *item, const QString &key)
{
    if (!item)
        return;
    // ReadColor leaves these fields alone when the key is absent, so the old paper would otherwise
    // show through.
    item->texture = "";
    item->tiled = false;
    item->setBg(ReadColor(item->texture, key, item->tiled));
}

void CBook::WriteBGColor(const CBackground *item, const QString &key)
{
    if (item)
        WriteColor(item->kindOrColour, item->texture, item->tiled, key);
}

void CBook::ReadTextType(CTextType *item, const QString &key)
{
    const CItemAttr *attribute = getAttribute(key);
    // A key that is present without content changes nothing. An absent key goes on and switches
    // the stamp off, because its null text does not start with "yes".
    if (!item || (attribute && attribute->value.isNull()))
        return;
    const QString value = DecodeEscapes(readValue(key)).simplified();
    item->shown = value.startsWith("yes");
    // A stamp that is off keeps its font, colours and position in the settings.
    if (!item->shown)
        return;

    const auto field = [&](const char *name) { return GetAttributeFromString(value, name); };
    item->extension = field("extension") == "yes";
    item->transparent = field("transparent") == "yes";
    item->border = field("border") == "yes";
    if (const QString colour = field("backcolor"); !colour.isEmpty())
        item->backColour = GetColorFromString(colour);
    if (const QString position = field("position"); !position.isEmpty())
        item->position = position;
    if (const QString alignment = field("alignment"); !alignment.isEmpty())
        item->alignment = alignment;

    constexpr int LargestSize = 400; // every page keeps a picture of its text
    const QString size = field("fontsize");
    // Without a name the font is "System", without a size it has 12 points.
    QFont font(bracketed(value, "fontname", "System"),
               size.isEmpty() ? 12 : std::min(size.toInt(), LargestSize));
    const QString style = bracketed(value, "fontstyle", "").toLower();
    font.setBold(style.contains("bold"));
    font.setItalic(style.contains("italic"));
    font.setUnderline(style.contains("underline"));
    font.setStrikeOut(style.contains("strikeout"));
    item->setFont(&font);
    // Without a colour of its own the text gets the Texture constant in place of a colour.
    const QString colour = field("fontcolor");
    item->fontColour = colour.isEmpty() ? QRgb(CBackground::Texture) : GetColorFromString(colour);
}

// A hidden stamp is written as a bare "no", so its details are not saved. Otherwise the fields are
// joined into one line that ReadTextType takes apart by name.
void CBook::WriteTextType(const CTextType *item, const QString &key)
{
    if (!item)
        return;
    if (!item->shown) {
        writeValue(key, "no");
        return;
    }
    QString value = "yes";
    // Only the file name has an extension to show or hide.
    if (key != "page_number")
        value += " extension: " + yesNo(item->extension);
    value += " transparent: " + yesNo(item->transparent) + " border: " + yesNo(item->border)
        + " backcolor: " + colourNumber(item->backColour);
    if (!item->position.isEmpty())
        value += " position: " + item->position;
    if (!item->alignment.isEmpty())
        value += " alignment: " + item->alignment;
    if (item->font) {
        const QFont &font = *item->font;
        const bool sansSerif = font.family() == "SansSerif" || font.family() == "Helvetica";
        // pointSize() is -1 for a font whose size was set in pixels; QFontInfo then gives the
        // points of the font that is really used.
        const int size = font.pointSize() > 0 ? font.pointSize() : QFontInfo(font).pointSize();
        QStringList styles;
        // The format knows only bold or not, so every weight above normal, such as medium, is
        // written as bold.
        if (font.weight() > QFont::Normal)
            styles << "bold";
        if (font.italic())
            styles << "italic";
        if (font.underline())
            styles << "underline";
        if (font.strikeOut())
            styles << "strikeout";
        // The brackets hold names and lists together, as in "fontname: [Times New Roman]";
        // bracketed() removes them. With no style at all, "[]" is written and read back as an
        // empty text.
        value += " fontname: [" + (sansSerif ? QStringLiteral("MS Sans Serif") : font.family())
            + "] fontsize: " + QString::number(size) + " fontcolor: "
            + colourNumber(item->fontColour) + " fontstyle: [" + styles.join(',') + ']';
    }
    writeValue(key, value);
}
