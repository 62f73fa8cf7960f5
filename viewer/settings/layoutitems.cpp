/*
 * Reads and writes the settings that place things: margins of pages and book, sizes, the window,
 * and the stamps for file name and page number. As with the other items, one pair of methods
 * handles the user's line and another the album's entries, and the same parser often serves both.
 * Margins are held as fractions from 0 to 0.25 and window geometry is fitted to the primary screen
 * while it is read. TStampItem does the shared work for both stamps and asks its derived class how
 * visibility is written and stored.
 */
#include "viewer/settings/layoutitems.h"

#include "Kernel/attributetext.h"
#include "viewer/settings/metatable.h"

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <optional>

namespace
{

constexpr int LargestFont = 500; // points: a stamp's picture must fit into memory

// Ties a name in the text to the variable that receives its value. The pointer is borrowed for the
// duration of the call.
struct Fraction {
    const char *name;
    double *value;
};

// Percent and fractions are told apart by their size.
bool setFraction(double &value, const QString &text)
{
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    // A NaN must be stopped here, because clamp would let it through: its comparisons with both
    // limits are false.
    if (!isNumber || std::isnan(number)) // "nan" reads as a number, too
        return false;
    // From 1 upwards the number is a percentage: "3" gives 0.03 and "1" gives 0.01, while "0.2"
    // stays 0.2. "40" becomes 0.4 and is then limited to 0.25; a negative number gives 0.
    value = std::clamp(number >= 1 ? number / 100 : number, 0.0, 0.25);
    return true;
}

// A list such as "top: 3 bottom: 5". What it does not name or what is no number stays.
void readFractions(QString text, std::initializer_list<Fraction> fractions)
{
    // The colon ends a name and the following word is its value. An empty name means that the text
    // is used up.
    for (QString name = NextToken(text, u':').trimmed(); !name.isEmpty();
         name = NextToken(text, u':').trimmed()) {
        for (const Fraction &fraction : fractions) {
            if (name == QLatin1String(fraction.name)) {
                // The result is ignored on purpose of keeping the old value: the word is taken off
                // the text either way, so the next name is still found.
                setFraction(*fraction.value, NextToken(text));
                break;
            }
        }
    }
}

// Gives 800 by 600 when there is no primary screen, so callers can calculate without a check for
// null.
QSize screenSize()
{
    const QScreen *const screen = QGuiApplication::primaryScreen();
    return screen ? screen->size() : QSize(800, 600);
}

} // namespace

// Expects fractions, not percentages: unlike setFraction it does not divide, so 3 becomes 0.25 and
// not 0.03.
void TPageInset::SetValues(bool isCenterfold, double newTop, double newBottom, double newInner,
                           double newOuter)
{
    centerfold = isCenterfold;
    top = std::clamp(newTop, 0.0, 0.25);
    bottom = std::clamp(newBottom, 0.0, 0.25);
    inner = std::clamp(newInner, 0.0, 0.25);
    outer = std::clamp(newOuter, 0.0, 0.25);
}

// Margins are written as percentages with two significant digits, padded to three characters. A
// margin of 0.123 is written as 12 and comes back as 0.12.
QString TPageInset::ToString() const
{
    return QString::asprintf("PageInset %-3.2g %-3.2g %-3.2g %-3.2g ", 100 * top, 100 * bottom,
                             100 * inner, 100 * outer)
        + trueFalse(centerfold);
}

bool TPageInset::FromString(const QString &text)
{
    QString rest = text;
    // The values go into a separate item that replaces this one only at the end, so a margin that
    // is no number leaves everything as it was.
    TPageInset read;
    if (NextToken(rest) != u"PageInset")
        return false;
    for (double *value : {&read.top, &read.bottom, &read.inner, &read.outer}) {
        if (!setFraction(*value, NextToken(rest)))
            return false;
    }
    // Anything but "TRUE" turns the centerfold off; it does not reject the text.
    read.centerfold = NextToken(rest) == u"TRUE";
    *this = read;
    return true;
}

void TPageInset::ToOpf(TMetaTable &package) const
{
    package.SetMeta("page_inset",
                    QString::asprintf("top: %-3.2g bottom: %-3.2g inner: %-3.2g outer: %-3.2g",
                                      100 * top, 100 * bottom, 100 * inner, 100 * outer));
    package.SetMeta("centerfold", yesNo(centerfold));
}

// Here each value is taken by itself, not all or none as in FromString: a package that names only
// "top" changes only the top margin. The centerfold has its own entry and keeps its value unless
// that says exactly "yes" or "no".
void TPageInset::FromOpf(const TMetaTable &package)
{
    readFractions(package.GetMeta("page_inset"),
                  {{"top", &top}, {"bottom", &bottom}, {"inner", &inner}, {"outer", &outer}});
    const QString flag = package.GetMeta("centerfold").trimmed();
    if (flag == u"yes" || flag == u"no")
        centerfold = flag == u"yes";
}

// The fractions are compared exactly, without a tolerance, so a margin that was rounded on its way
// through the text can differ from its source.
bool TPageInset::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TPageInset *>(&other);
    return item && item->top == top && item->bottom == bottom && item->inner == inner
        && item->outer == outer && item->centerfold == centerfold;
}

// Inside the parentheses the names mean the parameters, not the members that they initialize.
TBookInset::TBookInset(double top, double bottom, double side)
    : top(std::clamp(top, 0.0, 0.25))
    , bottom(std::clamp(bottom, 0.0, 0.25))
    , side(std::clamp(side, 0.0, 0.25))
{
}

// Written as fractions, not as percentages like the page margins. They read back correctly because
// they are at most 0.25 and setFraction divides only from 1 upwards.
QString TBookInset::ToString() const
{
    return QString::asprintf("BookInset %4.2f %4.2f %4.2f", top, bottom, side);
}

bool TBookInset::FromString(const QString &text)
{
    QString rest = text;
    // A working copy, stored only after all three numbers have been read.
    TBookInset read = *this;
    if (NextToken(rest) != u"BookInset")
        return false;
    for (double *value : {&read.top, &read.bottom, &read.side}) {
        if (!setFraction(*value, NextToken(rest)))
            return false;
    }
    *this = read;
    return true;
}

void TBookInset::ToOpf(TMetaTable &package) const
{
    package.SetMeta("book_inset",
                    QString::asprintf("top: %4.2f bottom: %4.2f side: %4.2f", top, bottom, side));
}

// Takes percentages as well as the fractions that ToOpf writes: "top: 5" and "top: 0.05" both give
// 0.05.
void TBookInset::FromOpf(const TMetaTable &package)
{
    readFractions(package.GetMeta("book_inset"),
                  {{"top", &top}, {"bottom", &bottom}, {"side", &side}});
}

bool TBookInset::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TBookInset *>(&other);
    return item && item->top == top && item->bottom == bottom && item->side == side;
}

QString TPageWidgetSize::ToString() const
{
    return QString::asprintf("%d %d", width, height);
}

// Accepts every text. A word that is not a number gives 0, so an empty package entry sets both
// width and height to 0.
bool TPageWidgetSize::FromString(const QString &text)
{
    QString rest = text;
    width = NextToken(rest).toInt();
    height = NextToken(rest).toInt();
    return true;
}

void TPageWidgetSize::ToOpf(TMetaTable &package) const
{
    // An unset size removes the entry, so that a size written to the package earlier does not stay
    // behind.
    if (isSet())
        package.SetMeta("page_content_size", ToString());
    else
        package.DeleteMeta("page_content_size");
}

void TPageWidgetSize::FromOpf(const TMetaTable &package)
{
    FromString(package.GetMeta("page_content_size"));
}

bool TPageWidgetSize::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TPageWidgetSize *>(&other);
    return item && item->width == width && item->height == height;
}

// Two equal numbers stand for no particular ratio and are left out, so 1 and 1 give just "yes",
// while 4 and 3 give "yes 4 3".
QString TResize::ToString() const
{
    if (!m_isResizable || m_first == m_second)
        return yesNo(m_isResizable);
    return QString::asprintf("yes %d %d", m_first, m_second);
}

// Only "no", in any letter case, forbids resizing; an empty text allows it. After "no" the ratio
// is left untouched.
bool TResize::FromString(const QString &text)
{
    QString rest = text.toLower();
    m_isResizable = NextToken(rest) != u"no";
    if (!m_isResizable)
        return true;
    // Equal numbers are the fallback for a missing ratio. It is replaced only when both words are
    // numbers and neither is negative, so "yes 4 x" ends as 1 and 1.
    m_first = m_second = 1;
    bool isFirst = false;
    bool isSecond = false;
    const int first = NextToken(rest).toInt(&isFirst);
    const int second = NextToken(rest).toInt(&isSecond);
    if (isFirst && isSecond && first >= 0 && second >= 0) {
        m_first = first;
        m_second = second;
    }
    return true;
}

void TResize::ToOpf(TMetaTable &package) const
{
    package.SetMeta("resize", ToString());
}

void TResize::FromOpf(const TMetaTable &package)
{
    FromString(package.GetMeta("resize"));
}

bool TResize::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TResize *>(&other);
    if (!item || item->m_isResizable != m_isResizable)
        return false;
    // Without a ratio of its own, or with a zero in it, this item matches whatever ratio the other
    // has.
    if (m_first == m_second || m_first == 0 || m_second == 0)
        return true;
    if (item->m_first == item->m_second)
        return false;
    // Multiplying crosswise compares ratios without division: 4 to 3 equals 8 to 6 because 4 * 6
    // and 8 * 3 are both 24. The 64-bit type keeps large numbers from overflowing.
    return item->m_first == 0 || item->m_second == 0
        || qint64(m_first) * item->m_second == qint64(item->m_first) * m_second;
}

QString TGeom::ToString() const
{
    return QString::asprintf("%d %d %d %d", rect.x(), rect.y(), rect.width(), rect.height());
}

bool TGeom::FromString(const QString &text)
{
    return read(text, 25);
}

// The margin stays free around a window that is as large as the screen.
bool TGeom::read(QString text, int margin)
{
    if (text.isEmpty())
        return false;
    // The current left edge stays when the first word is not a number; a top edge that is not a
    // number becomes 0.
    int left = rect.x();
    int top = 0;
    bool isNumber = false;
    const QString first = NextToken(text);
    const int number = first.toInt(&isNumber);
    if (isNumber)
        left = number;
    top = NextToken(text).toInt();
    // In this form the top comes before the left: "LaunchSizeAndPos 10 20 800 600" gives top 10
    // and left 20. The keyword itself was taken as the first word above.
    if (first == u"LaunchSizeAndPos") // an old form, with the place the other way round
        left = NextToken(text).toInt();
    // Takes the next word on each call, so the width must be asked for before the height. No
    // number gives the standard length and a negative one the whole screen. Zero passes through
    // and makes read fail below.
    const auto length = [&text](int standard, int whole) {
        bool isNumber = false;
        const int value = NextToken(text).toInt(&isNumber);
        return !isNumber ? standard : value < 0 ? whole : value;
    };
    const QSize screen = screenSize();
    int width = length(800, screen.width());
    int height = length(600, screen.height());
    if (width == 0 || height == 0)
        return false;

    // On a screen 1920 wide with margin 25, at most 1870 fit: a width of 1900 becomes 1870 and
    // starts at 25. A width of 800 starting at 1500 fits, but is moved back to 1120 so that it
    // ends at the edge.
    const auto fit = [margin](int &start, int &size, int whole) {
        start = std::max(start, 0);
        if (whole - 2 * margin < size) {
            size = whole - 2 * margin;
            start = margin;
        } else if (start > whole - size) {
            start = whole - size;
        }
    };
    fit(left, width, screen.width());
    fit(top, height, screen.height());
    // The only place that changes the rectangle, so each rejected text leaves it alone.
    rect = {left, top, width, height};
    return true;
}

void TGeom::ToOpf(TMetaTable &package) const
{
    // Only a window that came from the package is written back, so the user's own window does not
    // get into the album.
    if (m_isFromPackage)
        package.SetMeta("window", ToString());
}

void TGeom::FromOpf(const TMetaTable &package)
{
    // No margin is kept here, so an album may fill the whole screen. An absent or rejected entry
    // clears the flag and leaves the rectangle as it is.
    m_isFromPackage = read(package.GetMeta("window"), 0);
}

// The position does not count, only the size.
bool TGeom::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TGeom *>(&other);
    return item && item->rect.size() == rect.size();
}

// The key serves twice: as the first word of the user's line and as the name of the package entry.
TStampItem::TStampItem(const QString &key, Position position, Alignment alignment)
    : position(position)
    , alignment(alignment)
    , m_key(key)
{
}

// What follows the key comes from shownText of the derived class, which must return exactly "no"
// for a hidden stamp. A hidden stamp is written without its style.
QString TStampItem::ToString() const
{
    const QString shown = shownText();
    if (shown == u"no")
        return m_key + QStringLiteral(" no");
    QStringList styles;
    if (font.bold())
        styles << QStringLiteral("bold");
    if (font.italic())
        styles << QStringLiteral("italic");
    if (font.underline())
        styles << QStringLiteral("underline");
    if (font.strikeOut())
        styles << QStringLiteral("strikeout");
    // Indexed by the alignment, so the order must be that of the enum.
    const char *const alignments[] = {"center", "inside", "outside"};
    // The font family and the styles stand in brackets because a family name may contain spaces;
    // readValues reads up to the closing one.
    return m_key + u' ' + shown + " transparent:" + yesNo(transparent) + " border:" + yesNo(border)
        + " backcolor:" + QString::number(backColor) + " position: "
        + (position == Top ? "top" : "bottom") + " alignment:" + alignments[alignment]
        + " fontname:[" + font.family() + "] fontsize:" + QString::number(font.pointSize())
        + " fontcolor:" + QString::number(fontColor) + " fontstyle:[" + styles.join(u',') + u']';
}

bool TStampItem::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != m_key)
        return false;
    const bool isShown = NextToken(rest) == u"yes";
    // The values are read before the visibility changes, so a bad colour rejects the line without
    // any effect. A hidden stamp keeps its current style, because the rest is not read.
    if (isShown && !readValues(rest))
        return false;
    setShown(isShown);
    return true;
}

void TStampItem::ToOpf(TMetaTable &package) const
{
    package.SetMeta(m_key, ToString().mid(m_key.size() + 1));
}

void TStampItem::FromOpf(const TMetaTable &package)
{
    QString text = DecodeEscapes(package.GetMeta(m_key).trimmed());
    if (text.isEmpty())
        return;
    const bool isShown = NextToken(text) == u"yes";
    setShown(isShown);
    if (isShown) {
        // Rebuilding the font from family and size drops bold, italic and the other styles. This
        // is needed because readValues only adds styles; without it, those of the user's default
        // would show in an album that does not name them.
        font = QFont(font.family(), font.pointSize());
        border = false;
        // The result is not used: after an unreadable colour the stamp keeps its other values,
        // with the plain font and no border set just before.
        readValues(text);
    }
}

// False, and nothing changes, when a colour is no number.
bool TStampItem::readValues(QString text)
{
    // Everything is collected in locals first, because a colour may turn out wrong after other
    // values have been read.
    QFont newFont = font;
    int colours[] = {backColor, fontColor};
    bool isTransparent = transparent;
    bool hasBorder = border;
    Position newPosition = position;
    Alignment newAlignment = alignment;
    // Stays empty when the text has no "extension", which is different from "no": only a named one
    // leads to setExtension.
    std::optional<bool> hasExtension;
    const auto readColour = [&text](int &colour) {
        bool isNumber = false;
        colour = NextToken(text).toInt(&isNumber);
        return isNumber;
    };
    for (QString name = NextToken(text, u':'); !name.isEmpty(); name = NextToken(text, u':')) {
        // Trimming comes after the loop's test for an empty name, because a space is left over in
        // front of a name that follows a bracket.
        name = name.trimmed();
        if (name == u"transparent") {
            // The defaults of the two switches differ: an unknown word means transparent here, but
            // no border below.
            isTransparent = NextToken(text) != u"no";
        } else if (name == u"border") {
            hasBorder = NextToken(text) == u"yes";
        } else if (name == u"backcolor") {
            if (!readColour(colours[0]))
                return false;
        } else if (name == u"fontcolor") {
            if (!readColour(colours[1]))
                return false;
        } else if (name == u"fontname") {
            // Reads to the closing bracket and drops the opening one, so "[Times New Roman]"
            // arrives as one name.
            newFont.setFamily(NextToken(text, u']').remove(u'['));
        } else if (name == u"fontsize") {
            // Sizes below 2 and words that are not numbers are passed over; 900 is reduced to 500.
            if (const int size = NextToken(text).toInt(); size > 1)
                newFont.setPointSize(std::min(size, LargestFont));
        } else if (name == u"fontstyle") {
            const QString styles = NextToken(text, u']');
            // A style that the font already has stays on, whether or not the list names it.
            newFont.setBold(newFont.bold() || styles.contains(u"bold"));
            newFont.setItalic(newFont.italic() || styles.contains(u"italic"));
            newFont.setUnderline(newFont.underline() || styles.contains(u"underline"));
            newFont.setStrikeOut(newFont.strikeOut() || styles.contains(u"strikeout"));
        } else if (name == u"position") {
            const QString word = NextToken(text);
            newPosition = word == u"top" ? Top : word == u"bottom" ? Bottom : newPosition;
        } else if (name == u"alignment") {
            const QString word = NextToken(text);
            newAlignment = word == u"center" ? Center
                : word == u"inside"          ? Inside
                : word == u"outside"         ? Outside
                                             : newAlignment;
        } else if (name == u"extension") {
            hasExtension = NextToken(text) != u"no";
        }
    }
    // All colours were readable, so the locals can now be stored together.
    font = newFont;
    backColor = colours[0];
    fontColor = colours[1];
    transparent = isTransparent;
    border = hasBorder;
    position = newPosition;
    alignment = newAlignment;
    if (hasExtension)
        setExtension(*hasExtension);
    return true;
}

// The style is compared even when both stamps are hidden. Font families are compared without
// regard to letter case, and shownText also tells apart file names with and without extension.
bool TStampItem::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TStampItem *>(&other);
    return item && item->m_key == m_key && item->shownText() == shownText()
        && item->font.family().compare(font.family(), Qt::CaseInsensitive) == 0
        && item->font.pointSize() == font.pointSize() && item->font.bold() == font.bold()
        && item->font.italic() == font.italic() && item->font.underline() == font.underline()
        && item->font.strikeOut() == font.strikeOut() && item->fontColor == fontColor
        && item->transparent == transparent && item->border == border
        && item->backColor == backColor && item->position == position
        && item->alignment == alignment;
}

TFileName::TFileName()
    : TStampItem("file_name", Top, Outside)
{
}

// The text doubles as the start of the value list: readValues finds "extension:" in it and
// restores the same state through setExtension.
QString TFileName::shownText() const
{
    return shown == Hidden       ? QStringLiteral("no")
        : shown == WithExtension ? QStringLiteral("yes extension:yes")
                                 : QStringLiteral("yes extension:no");
}

// Only "extension" shows a name.
void TFileName::setShown(bool isShown)
{
    // A plain "yes" does not say which of the two visible forms is meant, so the state stays as it
    // is. This also keeps FromString, which calls this after readValues, from undoing the choice
    // made there.
    if (!isShown)
        shown = Hidden;
}

// Both answers make the name visible; "no" only leaves out the extension.
void TFileName::setExtension(bool isShown)
{
    shown = isShown ? WithExtension : WithoutExtension;
}

TPageNumber::TPageNumber()
    : TStampItem("page_number", Bottom, Center)
{
}

// Must give "no" for a hidden number, as TStampItem::ToString tests for that word.
QString TPageNumber::shownText() const
{
    return yesNo(shown);
}

void TPageNumber::setShown(bool isShown)
{
    shown = isShown;
}
