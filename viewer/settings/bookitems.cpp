/*
 * Turns book-wide settings into text and back. ToString and FromString exchange one line kept for
 * the user, while ToOpf and FromOpf exchange entries of an album's metadata table; items derived
 * from TUserItem have only the first form. Reading works on a copy of the text, from which
 * NextToken takes one word or labelled piece at a time, so the order of the calls is the order of
 * the format. Several items gather values in locals and assign them after the last check, which
 * keeps a rejected text from changing half an item.
 */
#include "viewer/settings/bookitems.h"

#include "Kernel/attributetext.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/settings/metatable.h"

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>
#include <array>

namespace
{

// The next word as a number within limits, or the default.
int nextInt(QString &text, int minimum, int maximum, int standard)
{
    // The word is taken off the text even when it is unusable, so the values after it keep their
    // places. A number outside the limits gives the default and not the nearest limit: 50 within
    // 100 to 60000 with default 3000 gives 3000.
    bool isNumber = false;
    const int value = NextToken(text).toInt(&isNumber);
    return isNumber && value >= minimum && value <= maximum ? value : standard;
}

// Words other than an exact "yes" or "no", and an empty text too, leave the flag as it was, so an
// absent entry keeps the user's default.
void readSwitch(bool &flag, const QString &text)
{
    if (text.trimmed() == u"yes" || text.trimmed() == u"no")
        flag = text.trimmed() == u"yes";
}

// The place of a word is the value of its enumerator: "backward" at index 2 is Backward. A change
// to an enum in the header needs the same change here, because both reading and writing go by the
// index.
constexpr std::array Directions {"manual", "forward", "backward"};
constexpr std::array Ends {"stop", "repeat", "reverse", "exit"};
constexpr std::array Shapes {"roundrect", "triangle", "rectangle"};

// Compares in exact letter case and returns the first match; an unknown word gives the standard
// index.
template<size_t Count>
int indexOf(const std::array<const char *, Count> &words, const QString &word, int standard)
{
    const auto found = std::find_if(words.cbegin(), words.cend(), [&](const char *candidate) {
        return word == QLatin1String(candidate);
    });
    return found == words.cend() ? standard : int(found - words.cbegin());
}

} // namespace

// The switches stand in a fixed order that FromString repeats. The music list comes last and ends
// with an asterisk, because its file names may contain spaces and could not be cut at one.
QString TMiscellaneous::ToString() const
{
    QString text = QStringLiteral("Miscellaneous ");
    for (const bool flag : {backgroundMusic, flippingSound, openBook, autoFlip, windowFrame})
        text += trueFalse(flag) + u' ';
    return text + musicItems + u'*';
}

// Only a wrong first word rejects the text. After that, a switch is on for exactly "TRUE" and off
// for anything else.
bool TMiscellaneous::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"Miscellaneous")
        return false;
    for (bool *flag : {&backgroundMusic, &flippingSound, &openBook, &autoFlip, &windowFrame})
        *flag = NextToken(rest) == u"TRUE";
    musicItems = NextToken(rest, u'*');
    return true;
}

// The autoFlip flag is not written here: TAutoFlip::ToOpf writes the "autoflip" entry from which
// FromOpf below takes it.
void TMiscellaneous::ToOpf(TMetaTable &package) const
{
    package.SetMeta("background_music", yesNo(backgroundMusic) + u' ' + musicItems);
    package.SetMeta("flipping_sound", yesNo(flippingSound));
    package.SetMeta("openbook", yesNo(openBook));
    package.SetMeta("window_frame", yesNo(windowFrame));
}

void TMiscellaneous::FromOpf(const TMetaTable &package)
{
    // The entry holds a switch and then the list: "yes a.mp3;b.mp3" turns the music on and leaves
    // "a.mp3;b.mp3" as the items. An empty entry keeps both.
    QString music = package.GetMeta("background_music").trimmed();
    if (!music.isEmpty()) {
        backgroundMusic = NextToken(music) == u"yes";
        musicItems = music.trimmed();
    }
    readSwitch(flippingSound, package.GetMeta("flipping_sound"));
    readSwitch(openBook, package.GetMeta("openbook"));
    // Unlike the two switches above, these two do not keep their old value when the entry is
    // missing: automatic flipping is then off and the window frame is on.
    autoFlip = package.GetMeta("autoflip").trimmed().startsWith(QStringLiteral("yes"));
    windowFrame = package.GetMeta("window_frame").trimmed() != u"no";
    // Remembered for musicFiles, which needs it to complete the paths. It is not part of ToString
    // and therefore does not count in IsEqualTo.
    m_baseFolder = package.GetBaseFolder();
}

// An item of another type makes the cast null and so counts as different. The text covers the five
// switches and the music list.
bool TMiscellaneous::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TMiscellaneous *>(&other);
    return item && item->ToString() == ToString();
}

QStringList TMiscellaneous::musicFiles() const
{
    // Empty parts are skipped, so a doubled or trailing semicolon adds no file.
    QStringList files = musicItems.split(u';', Qt::SkipEmptyParts);
    for (QString &file : files)
        file = TPathUtil::CombinePath(m_baseFolder, file);
    return files;
}

// The enums are kept as numbers, so the defaults give "1 2 3000" after the switch. Renumbering an
// enum would change the meaning of lines already kept.
QString TAutoFlip::ToString() const
{
    return QStringLiteral("autoflip ") + trueFalse(enabled)
        + QString::asprintf(" %d %d %d", direction, atEnd, interval);
}

// Values out of range fall back one by one instead of rejecting the line. "autoflip TRUE 7 0 50"
// gives Forward because 7 is above Backward, Stop for 0, and 3000 because 50 is below 100.
bool TAutoFlip::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"autoflip")
        return false;
    enabled = NextToken(rest) == u"TRUE";
    direction = Direction(nextInt(rest, Manual, Backward, Forward));
    atEnd = AtEnd(nextInt(rest, Stop, Exit, Reverse));
    interval = nextInt(rest, 100, 60000, 3000);
    return true;
}

// Packages get words in place of the enum numbers. When flipping is off, only "no" is written and
// the other three values are not carried.
void TAutoFlip::ToOpf(TMetaTable &package) const
{
    package.SetMeta("autoflip",
                    enabled ? QString::asprintf("yes direction:%s atend:%s interval:%dms",
                                                Directions.at(direction), Ends.at(atEnd), interval)
                            : QStringLiteral("no"));
}

// Reads named values in any order: "yes direction:backward atend:exit interval:2500ms" gives
// Backward, Exit and 2500. A missing entry changes nothing, and after "no" the other values stay
// as they are.
void TAutoFlip::FromOpf(const TMetaTable &package)
{
    QString text = DecodeEscapes(package.GetMeta("autoflip").trimmed());
    if (text.isEmpty())
        return;
    enabled = NextToken(text) == u"yes";
    while (enabled && !text.isEmpty()) {
        const QString name = NextToken(text, u':').trimmed();
        if (name == u"direction") {
            direction = Direction(indexOf(Directions, NextToken(text), Forward));
        } else if (name == u"atend") {
            atEnd = AtEnd(indexOf(Ends, NextToken(text), Reverse));
        } else if (name == u"interval") {
            const QString word = NextToken(text).toLower();
            // The unit is required. "2500ms" leaves "2500", but for a plain "2500" indexOf gives
            // -1, which becomes 0, so the number is empty and nextInt returns 3000.
            QString number = word.left(std::max<qsizetype>(word.indexOf(QStringLiteral("ms")), 0));
            interval = nextInt(number, 100, 60000, 3000);
        }
    }
}

bool TAutoFlip::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TAutoFlip *>(&other);
    return item && item->ToString() == ToString();
}

// Each speed is limited on its own; no order among the three is enforced.
void TFlippingSpeed::SetValues(int newLow, int newMiddle, int newHigh)
{
    low = std::clamp(newLow, 0, 100);
    middle = std::clamp(newMiddle, 0, 100);
    high = std::clamp(newHigh, 0, 100);
}

QString TFlippingSpeed::ToString() const
{
    return QString::asprintf("%d %d %d", low, middle, high);
}

bool TFlippingSpeed::FromString(const QString &text)
{
    QString rest = text;
    // All three words must be numbers before anything is stored, so "20 x 90" fails and keeps the
    // old speeds. Numbers beyond the range are accepted and limited by SetValues: 150 becomes 100.
    std::array<int, 3> speeds {};
    for (int &speed : speeds) {
        bool isNumber = false;
        speed = NextToken(rest).toInt(&isNumber);
        if (!isNumber)
            return false;
    }
    SetValues(speeds[0], speeds[1], speeds[2]);
    return true;
}

bool TFlippingSpeed::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TFlippingSpeed *>(&other);
    return item && item->ToString() == ToString();
}

// The word is kept as a pointer and not copied, so it must outlive the item; the derived classes
// pass string literals. The item starts out automatic with the standard value.
TLimitItem::TLimitItem(const char *word, int standard, int minimum, int maximum)
    : m_word(word)
    , m_standard(standard)
    , m_minimum(minimum)
    , m_maximum(maximum)
    , m_value(standard)
{
}

// In the automatic case the given value is ignored and the standard one is used. Otherwise it is
// moved to the nearest limit: with limits 6 and 10, a value of 12 becomes 10.
void TLimitItem::SetValue(bool isAutomatic, int value)
{
    m_isAutomatic = isAutomatic;
    m_value = isAutomatic ? m_standard : std::clamp(value, m_minimum, m_maximum);
}

QString TLimitItem::ToString() const
{
    return m_isAutomatic ? QStringLiteral("Automatic")
                         : QString::asprintf("%s %d", m_word, m_value);
}

// Any first word other than the item's own, not just "Automatic", makes the item automatic. The
// item's own word needs a number after it; without one the text is rejected and the item stays as
// it was.
bool TLimitItem::FromString(const QString &text)
{
    QString rest = text;
    if (text.isEmpty())
        return false;
    if (NextToken(rest) != QLatin1String(m_word)) {
        SetValue(true, 0);
        return true;
    }
    bool isNumber = false;
    const int value = NextToken(rest).toInt(&isNumber);
    if (isNumber)
        SetValue(false, value);
    return isNumber;
}

bool TLimitItem::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TLimitItem *>(&other);
    // The words are compared by address, not by their letters. When this item is automatic, the
    // numbers are not looked at.
    return item && item->m_word == m_word
        && (m_isAutomatic ? item->m_isAutomatic : item->m_value == m_value);
}

// Only -1 is translated; other numbers are stored without a check.
void TBookBinder::SetValues(int newRings, const QString &newType)
{
    rings = newRings == -1 ? 1 : newRings;
    ringType = newType;
}

// The defaults give "numrings: 0 ringtype: None". The type is appended after arg has run, so a
// percent sign in it is not taken for a place marker.
QString TBookBinder::ToString() const
{
    return QStringLiteral("numrings: %1 ringtype: ").arg(rings) + ringType;
}

// Both labels and the number must be present before SetValues is called, so a rejected text
// changes nothing. What follows the second label is the type as a whole and may contain spaces.
bool TBookBinder::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest, u':').trimmed() != u"numrings")
        return false;
    bool isNumber = false;
    const int number = NextToken(rest).toInt(&isNumber);
    if (!isNumber || NextToken(rest, u':').trimmed() != u"ringtype")
        return false;
    SetValues(number, rest.trimmed());
    return true;
}

void TBookBinder::ToOpf(TMetaTable &package) const
{
    package.SetMeta("book_binder", ToString());
}

void TBookBinder::FromOpf(const TMetaTable &package)
{
    // The result can be ignored: an empty entry fails at the first label and keeps the current
    // values.
    FromString(package.GetMeta("book_binder"));
}

bool TBookBinder::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TBookBinder *>(&other);
    return item && item->rings == rings && item->ringType == ringType;
}

TBookCover::TBookCover()
    : front {TPathUtil::GetSystemPath() + "FCover.jpg"}
    , back {TPathUtil::GetSystemPath() + "BCover.jpg"}
{
}

// The fields come in pairs, front before back: pictures, tiling, colours. FromString relies on
// this when it reads cover i from fields i, 2 + i and 4 + i.
QString TBookCover::ToString() const
{
    return QStringList {TPathUtil::CanonicalizePath(front.picture),
                        TPathUtil::CanonicalizePath(back.picture),
                        yesNo(front.tiled),
                        yesNo(back.tiled),
                        TUtil::ColorToHtmlColor(front.colour),
                        TUtil::ColorToHtmlColor(back.colour)}
        .join(u'|');
}

// Two pictures, or also whether each is tiled, or the colours of covers without one as well.
bool TBookCover::FromString(const QString &text)
{
    // Empty fields are kept, because a cover without a picture must not shift the fields after it.
    const QStringList fields = text.split(u'|');
    if (fields.size() < 2)
        return false;
    // Both covers are changed as copies and stored at the end, so a bad colour for the back cover
    // does not leave a new front one.
    Cover covers[] = {front, back};
    for (int i = 0; i < 2; ++i) {
        Cover &cover = covers[i];
        const QString &picture = fields.at(i);
        // A blank field means no picture. A picture that is not found is passed over and the
        // previous one stays.
        if (picture.trimmed().isEmpty() || TPathUtil::PathExists(picture))
            cover.picture = picture;
        // A text with two fields says nothing about tiling, so bitmaps are tiled and other
        // pictures are not. With more fields, value() yields an empty text for an absent one,
        // which reads as not tiled.
        cover.tiled = fields.size() > 2 ? fields.value(2 + i) == u"yes"
                                        : TPathUtil::HasExtension(cover.picture, ".bmp");
        if (fields.size() <= 4)
            continue;
        const auto colour = TUtil::TextToColor(fields.value(4 + i));
        if (!colour)
            return false;
        // The colour counts only for a cover without a picture; with one it goes back to the
        // default.
        cover.colour = cover.picture.trimmed().isEmpty() ? *colour : DefaultColour;
    }
    front = covers[0];
    back = covers[1];
    return true;
}

// Only the pictures decide; a change of tiling or colour alone still counts as equal.
bool TBookCover::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TBookCover *>(&other);
    return item && item->front.picture == front.picture && item->back.picture == back.picture;
}

TAnnotation::TAnnotation()
{
    // There may be no primary screen, and then 800 by 600 is assumed, which gives left 121 and top
    // 457. A screen of 1920 by 1080 gives 681 and 937.
    const QScreen *const screen = QGuiApplication::primaryScreen();
    const QSize size = screen ? screen->size() : QSize(800, 600);
    left = (size.width() - 558) / 2;
    top = size.height() - 143;
}

// The labels and their order must match the list in FromString. Of the style, only the four words
// below are kept, in this order.
QString TAnnotation::ToString() const
{
    QString styles;
    for (const char *word : {"bold", "italic", "underline", "none"}) {
        if (style.contains(QLatin1String(word)))
            styles += u' ' + QLatin1String(word);
    }
    return trueFalse(leadingSwitch) + u' ' + colour + " AnnoLeft: " + QString::number(left)
        + " AnnoTop: " + QString::number(top) + " LastFontType: " + fontName
        + " LastFontSize: " + QString::number(fontSize) + " LastFontColor: " + fontColour.trimmed()
        + " LastFontAlignment: " + alignment + " LastFontStyle: " + styles
        + " Translucent: " + trueFalse(translucent);
}

bool TAnnotation::FromString(const QString &text)
{
    // The labels separate the values, not the spaces, so a font name such as "Times New Roman"
    // stays whole. Each value is the text between its label and the next.
    constexpr std::array Labels {
        " AnnoLeft: ",      " AnnoTop: ",           " LastFontType: ",  " LastFontSize: ",
        " LastFontColor: ", " LastFontAlignment: ", " LastFontStyle: ", " Translucent: "};
    std::array<QString, Labels.size()> values;
    QString rest = text;
    const QString flag = NextToken(rest);
    const QString newColour = NextToken(rest);
    if (newColour.isEmpty())
        return false;
    // The first label begins with a space, which reading the colour may have taken off, so one is
    // put back.
    rest = u' ' + rest;
    for (size_t i = 0; i < Labels.size(); ++i) {
        // Text before the label, including the previous value, is dropped with it, so the labels
        // must come in the listed order.
        const qsizetype start = rest.indexOf(QLatin1String(Labels[i]));
        if (start < 0)
            return false;
        rest.remove(0, start + qsizetype(qstrlen(Labels[i])));
        // With -1, left() returns the whole remaining text. That is right for the last label; if a
        // middle one is missing, the next pass rejects the text.
        const qsizetype end =
            i + 1 < Labels.size() ? rest.indexOf(QLatin1String(Labels[i + 1])) : -1;
        values[i] = rest.left(end);
    }
    std::array<int, 3> numbers {};
    for (size_t i = 0; i < 3; ++i) {
        bool isNumber = false;
        // The numbers are values 0, 1 and 3: left, top and the font size. Value 2 is the font
        // name, hence the jump.
        numbers[i] = values[i == 2 ? 3 : i].trimmed().toInt(&isNumber);
        if (!isNumber)
            return false;
    }
    // From here on nothing can fail, so the members change together. A first word that is neither
    // TRUE nor FALSE keeps the switch.
    leadingSwitch = flag == u"TRUE" || (flag != u"FALSE" && leadingSwitch);
    colour = newColour;
    left = numbers[0];
    top = numbers[1];
    fontName = values[2];
    fontSize = numbers[2];
    fontColour = values[4];
    alignment = values[5];
    style = values[6];
    translucent = values[7].trimmed() == u"TRUE";
    return true;
}

// Type and shape are written as numbers, which is the form that read expects when isPackage is
// false.
QString TBookmarkItem::ToString() const
{
    return QStringLiteral("type: %1 autosize: %2 shape: %3 3deffect: %4 gradienteffect: %5 "
                          "slope: %6 gap: %7")
        .arg(type)
        .arg(autosize)
        .arg(shape)
        .arg(effect3D, gradient)
        .arg(slope)
        .arg(gap);
}

bool TBookmarkItem::FromString(const QString &text)
{
    return read(text, false);
}

// Packages have words for the type and the shape, and a slope more.
bool TBookmarkItem::read(QString text, bool isPackage)
{
    // A text without the word "type" is not taken apart: the type becomes 2 and the other values
    // stay.
    if (!text.contains(QStringLiteral("type"))) {
        type = 2;
        return !text.isEmpty();
    }
    while (!text.isEmpty()) {
        const QString name = NextToken(text, u':').trimmed();
        if (name == u"type") {
            // A package normally has the word "text" here, which is no number and gives 2. In the
            // user's line an unusable type keeps the current one.
            type = nextInt(text, 2, 3, isPackage ? 2 : type);
        } else if (name == u"autosize") {
            autosize = NextToken(text);
        } else if (name == u"shape") {
            shape = isPackage ? indexOf(Shapes, NextToken(text), RoundRect)
                              : nextInt(text, RoundRect, Triangle, RoundRect);
        } else if (name == u"3deffect") {
            effect3D = NextToken(text);
        } else if (name == u"gradienteffect") {
            gradient = NextToken(text);
        } else if (name == u"slope") {
            // A slope of 23 is accepted from a package, but in the user's line it falls back to
            // 10.
            slope = nextInt(text, 10, isPackage ? 23 : 22, 10);
        } else if (name == u"gap") {
            gap = nextInt(text, -30, 30, -8);
        }
    }
    return true;
}

// The type is written as the word "text" whatever its number. The shape is a plain int, so it is
// limited before it serves as an index; at() would throw beyond the last word.
void TBookmarkItem::ToOpf(TMetaTable &package) const
{
    package.SetMeta("bookmark",
                    QStringLiteral("type: text autosize: %1 shape: %2 3deffect: %3 "
                                   "gradienteffect: %4 slope: %5 gap: %6")
                        .arg(autosize, QLatin1String(Shapes.at(size_t(std::clamp(shape, 0, 2)))))
                        .arg(effect3D, gradient)
                        .arg(slope)
                        .arg(gap));
}

void TBookmarkItem::FromOpf(const TMetaTable &package)
{
    // The check for an empty entry is needed because read would set the type to 2 for it.
    if (const QString text = package.GetMeta("bookmark"); !text.isEmpty())
        read(text, true);
}

QString TMarkerItem::ToString() const
{
    return QStringLiteral("type: ") + pattern;
}

// The label and a pattern that is not blank are both required, so an album without a marker entry
// keeps the current pattern through FromOpf.
bool TMarkerItem::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest, u':').trimmed() != u"type" || rest.trimmed().isEmpty())
        return false;
    pattern = rest.trimmed();
    return true;
}

void TMarkerItem::ToOpf(TMetaTable &package) const
{
    package.SetMeta("marker", ToString());
}

void TMarkerItem::FromOpf(const TMetaTable &package)
{
    FromString(package.GetMeta("marker"));
}
