/*
 * Turns default settings for albums into text and back, and moves them into and out of an open
 * album. ToString and FromString share a format of words in a fixed order, so a change to one
 * needs the same change in the other. Several readers begin with a keyword and leave the item
 * untouched when it is not theirs. The album side goes through settingsOf and does nothing when
 * that gives no settings. IsEqualTo accepts any item but finds one of another class unequal.
 */
#include "editor/settings/macbookitems.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "Kernel/attributetext.h"

#include <algorithm>
#include <cmath>

namespace
{

QString trueFalse(bool on)
{
    // Readers compare with these exact capitals, so "true" in lower case does not switch anything
    // on.
    return on ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
}

// The next word as a number; 0 when it is none.
int nextInt(QString &text)
{
    return NextToken(text).toInt();
}

double toFraction(const QString &word)
{
    const double value = word.toDouble();
    return std::isfinite(value) ? value : 0;
}

// A number out of range is replaced by the last argument, not moved to the nearest end: with 100
// to 60000 and 3000, the word "50" gives 3000.
int nextIntWithin(QString &text, int minimum, int maximum, int otherwise)
{
    const int value = nextInt(text);
    return value >= minimum && value <= maximum ? value : otherwise;
}

// Copies the value into a setting of the album, which is made when it is missing.
template<class Item> void store(std::unique_ptr<Item> &setting, const Item &value)
{
    if (setting)
        setting->setAttribute(&value);
    else
        setting = std::make_unique<Item>(value);
}

} // namespace

CMacAutoFlip::CMacAutoFlip(bool on, int direction, int atEnd, int interval)
    : on(on)
    , direction(direction)
    , atEnd(atEnd)
    , interval(interval)
{
}

QString CMacAutoFlip::ToString() const
{
    // The enums are written as numbers: "autoflip TRUE 1 2 3000" is on, forward, reversing at the
    // end, three seconds for each spread.
    return QStringLiteral("autoflip %1 %2 %3 %4")
        .arg(trueFalse(on))
        .arg(direction)
        .arg(atEnd)
        .arg(interval);
}

void CMacAutoFlip::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"autoflip")
        return;
    on = NextToken(rest) == u"TRUE";
    // A word that is no number counts as 0, which is in range and gives Manual here and Stop
    // below. Forward and Reverse are the fallbacks for numbers such as 7 or -1.
    direction = nextIntWithin(rest, Manual, Backward, Forward);
    atEnd = nextIntWithin(rest, Stop, Reverse, Reverse);
    interval = nextIntWithin(rest, 100, 60000, 3000);
}

void CMacAutoFlip::ToOpf(CCustomOpf *document) const
{
    CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    // A number outside the enum becomes "forward", and an unknown end action becomes "reverse",
    // the same fallbacks as in FromString.
    settings->autoFlipDirection = direction == Manual ? "manual"
        : direction == Backward                       ? "backward"
                                                      : "forward";
    settings->autoFlipAtEnd = atEnd == Stop ? "stop" : atEnd == Repeat ? "repeat" : "reverse";
    settings->autoFlipInterval = QString::number(interval); // the package's writer adds "ms"
}

void CMacAutoFlip::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    // The position in the list is the enum's value, so the order must follow Direction: "backward"
    // is at 2, which is Backward. An unknown word leaves the direction alone.
    const QStringList directions {"manual", "forward", "backward"};
    if (const auto i = directions.indexOf(settings->autoFlipDirection); i >= 0)
        direction = int(i);
    const QStringList atEnds {"stop", "repeat", "reverse"};
    if (const auto i = atEnds.indexOf(settings->autoFlipAtEnd); i >= 0)
        atEnd = int(i);
    const QString intervalText = settings->autoFlipInterval.toLower();
    // "2500MS" is lowered and cut to 2500. Without the unit, or with nothing before it, the
    // interval stays as it was.
    if (const auto unit = intervalText.lastIndexOf("ms"); unit > 0)
        interval = intervalText.left(unit).toInt();
}

bool CMacAutoFlip::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacAutoFlip *>(other);
    return item && on == item->on && direction == item->direction && atEnd == item->atEnd
        && interval == item->interval;
}

CMacPageInset::CMacPageInset(double top, double bottom, double inner, double outer, bool flag)
    : CPageInset(_EYesNo::No, top, bottom, inner, outer, flag)
{
}

QString CMacPageInset::ToString() const
{
    // Only two decimals are written, so 0.333 is stored as 0.33. The blank at the end separates
    // the flag.
    return QString::asprintf("PageInset %4.2f %4.2f %4.2f %4.2f ", top, bottom, inner, outer)
        + trueFalse(flag);
}

void CMacPageInset::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"PageInset")
        return;
    // Same order as in ToString. A word that is no number reaches its setter as 0 instead of
    // leaving the margin alone.
    setTop(toFraction(NextToken(rest)));
    setBot(toFraction(NextToken(rest)));
    setInner(toFraction(NextToken(rest)));
    setOuter(toFraction(NextToken(rest)));
    flag = NextToken(rest) == u"TRUE";
}

void CMacPageInset::ToOpf(CCustomOpf *document) const
{
    const CBookSettings *settings = settingsOf(document);
    // Unlike the binder and the book inset, a missing page inset is not made here, and the album
    // stays as it is.
    if (!settings || !settings->pageInset)
        return;
    settings->pageInset->setAttribute(this);
    settings->pageInset->flag = flag; // not copied with the margins
}

void CMacPageInset::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings || !settings->pageInset)
        return;
    setAttribute(settings->pageInset.get());
    flag = settings->pageInset->flag;
}

bool CMacPageInset::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacPageInset *>(other);
    return item && top == item->top && bottom == item->bottom && inner == item->inner
        && outer == item->outer && flag == item->flag;
}

CMacMiscellaneous::CMacMiscellaneous(bool music, bool flipSound, bool openBook, bool autoFlip,
                                     bool windowFrame, const QString &text)
    : CMiscellaneous(_EYesNo::No, music, flipSound, openBook, autoFlip, windowFrame, text)
{
}

QString CMacMiscellaneous::ToString() const
{
    QString result = QStringLiteral("Miscellaneous  ");
    // The order of this list is the stored format. FromString lists the same five, so a new flag
    // must go into both at the same place.
    for (bool value : {backgroundMusic, flippingSound, openBook, autoFlip, windowFrame})
        result += trueFalse(value) + u' ';
    return result + text;
}

void CMacMiscellaneous::FromString(const QString &newText)
{
    QString rest = newText;
    if (NextToken(rest) != u"Miscellaneous")
        return;
    for (bool *value : {&backgroundMusic, &flippingSound, &openBook, &autoFlip, &windowFrame})
        *value = NextToken(rest) == u"TRUE";
    // With '*' as the separator, blanks do not cut the text, and one of several words stays whole.
    text = NextToken(rest, u'*');
}

void CMacMiscellaneous::ToOpf(CCustomOpf *document) const
{
    CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    // Stored even when the album has no miscellaneous object; the other values then go nowhere.
    settings->flippingSound = flippingSound; // by this one the book plays
    if (settings->miscellaneous)
        settings->miscellaneous->setAttribute(this);
}

void CMacMiscellaneous::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (settings && settings->miscellaneous)
        setAttribute(settings->miscellaneous.get());
    // Must follow setAttribute, so that the switch the book plays by wins over the copy in the
    // miscellaneous object.
    if (settings)
        flippingSound = settings->flippingSound;
}

bool CMacMiscellaneous::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacMiscellaneous *>(other);
    return item && backgroundMusic == item->backgroundMusic && flippingSound == item->flippingSound
        && openBook == item->openBook && autoFlip == item->autoFlip
        && windowFrame == item->windowFrame && text == item->text;
}

CMacFlippingSpeed::CMacFlippingSpeed(int minimum, int speed, int maximum)
    : CFlippingSpeed(_EYesNo::No, minimum, speed, maximum)
{
}

QString CMacFlippingSpeed::ToString() const
{
    // There is no keyword, so FromString goes by position alone: "200 500 900" is minimum 200,
    // speed 500, maximum 900.
    return QStringLiteral("%1 %2 %3").arg(minimum).arg(standard).arg(maximum);
}

void CMacFlippingSpeed::FromString(const QString &text)
{
    QString rest = text;
    setMinimum(nextInt(rest));
    setDefault(nextInt(rest));
    setMaximum(nextInt(rest));
}

void CMacFlippingSpeed::ToOpf(CCustomOpf *document) const
{
    if (CBookSettings *settings = settingsOf(document))
        settings->flippingSpeed = standard;
}

void CMacFlippingSpeed::FromOpf(const CCustomOpf *document)
{
    if (const CBookSettings *settings = settingsOf(document))
        setDefault(settings->flippingSpeed);
}

bool CMacFlippingSpeed::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacFlippingSpeed *>(other);
    return item && minimum == item->minimum && standard == item->standard
        && maximum == item->maximum;
}

CMacInsertNewPage::CMacInsertNewPage(bool on)
    : on(on)
{
}

QString CMacInsertNewPage::ToString() const
{
    return trueFalse(on);
}

void CMacInsertNewPage::FromString(const QString &text)
{
    QString rest = text;
    const QString word = NextToken(rest);
    // Only the two exact words change the item. Comparing with TRUE alone would switch it off on
    // an empty or unknown text.
    if (word == trueFalse(true) || word == trueFalse(false))
        on = word == trueFalse(true);
}

bool CMacInsertNewPage::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacInsertNewPage *>(other);
    return item && on == item->on;
}

CMacCoverOverhang::CMacCoverOverhang(int size)
    : CCoverOverhang(_EYesNo::No, size)
{
}

QString CMacCoverOverhang::ToString() const
{
    return QString::number(size);
}

void CMacCoverOverhang::FromString(const QString &text)
{
    QString rest = text;
    setSize(nextInt(rest));
}

bool CMacCoverOverhang::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacCoverOverhang *>(other);
    return item && size == item->size;
}

CMacBookBinder::CMacBookBinder(int rings, const QString &ringType)
    : CBookBinder(_EYesNo::No, rings, ringType)
{
}

QString CMacBookBinder::ToString() const
{
    return "numrings: " + QString::number(rings) + " ringtype: " + ringType;
}

void CMacBookBinder::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"numrings:")
        return;
    rings = nextInt(rest);
    // The type is the whole remainder and may contain blanks, so it must stay last. Without its
    // label the old type stays, although the rings have been read.
    if (NextToken(rest) == u"ringtype:")
        ringType = rest;
}

void CMacBookBinder::ToOpf(CCustomOpf *document) const
{
    // store needs the same type on both sides, so a plain CBookBinder is built from this item;
    // passing the item itself would not compile.
    if (CBookSettings *settings = settingsOf(document))
        store(settings->bookBinder, CBookBinder(_EYesNo::No, rings, ringType));
}

void CMacBookBinder::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings || !settings->bookBinder)
        return;
    rings = settings->bookBinder->rings;
    ringType = settings->bookBinder->ringType;
}

bool CMacBookBinder::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacBookBinder *>(other);
    return item && rings == item->rings && ringType == item->ringType;
}

CMacBookInset::CMacBookInset(double top, double bottom, double side)
    : CBookInset(_EYesNo::No, top, bottom, side)
{
}

QString CMacBookInset::ToString() const
{
    return QString::asprintf("BookInset %4.2f %4.2f %4.2f", top, bottom, side);
}

void CMacBookInset::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != u"BookInset")
        return;
    // Goes through the setters in the order of ToString. A missing word ends the reading, and the
    // insets from there on keep their values.
    for (const auto set : {&CBookInset::setTop, &CBookInset::setBot, &CBookInset::setSide}) {
        const QString word = NextToken(rest);
        if (word.isEmpty())
            return;
        // 5 becomes 0.05 while 0.05 stays. Exactly 1 also counts as one per cent and becomes 0.01.
        const double value = toFraction(word);
        (this->*set)(value >= 1 ? value / 100 : value); // also written as a percentage
    }
}

void CMacBookInset::ToOpf(CCustomOpf *document) const
{
    if (CBookSettings *settings = settingsOf(document))
        store(settings->bookInset, CBookInset(_EYesNo::No, top, bottom, side));
}

void CMacBookInset::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings || !settings->bookInset)
        return;
    setTop(settings->bookInset->top);
    setBot(settings->bookInset->bottom);
    setSide(settings->bookInset->side);
}

bool CMacBookInset::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacBookInset *>(other);
    return item && top == item->top && bottom == item->bottom && side == item->side;
}

CMacResize::CMacResize(bool allowed, int width, int height)
    : CResize(_EYesNo::No)
{
    mayResize = allowed;
    aspectWidth = width;
    aspectHeight = height;
}

QString CMacResize::ToString() const
{
    // The ratio is not written while resizing is off, so it reads back as 1 and 1.
    if (!mayResize)
        return QStringLiteral("no");
    // Equal numbers mean no special ratio: 4 and 4 give "yes", which reads back as 1 and 1, while
    // 4 and 3 give "yes 4 3".
    if (aspectWidth == aspectHeight)
        return QStringLiteral("yes");
    return QStringLiteral("yes %1 %2").arg(aspectWidth).arg(aspectHeight);
}

void CMacResize::FromString(const QString &text)
{
    QString rest = text.toLower();
    mayResize = NextToken(rest) != u"no";
    const QString width = NextToken(rest);
    const QString height = NextToken(rest);
    // Both words must be there and neither may be negative: "yes 4" and "yes -4 3" fall back to 1
    // and 1. A word that is no number counts as 0 and passes.
    const bool isRatio =
        !width.isEmpty() && !height.isEmpty() && width.toInt() >= 0 && height.toInt() >= 0;
    aspectWidth = isRatio ? width.toInt() : 1;
    aspectHeight = isRatio ? height.toInt() : 1;
}

void CMacResize::ToOpf(CCustomOpf *document) const
{
    CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    if (!settings->resize)
        settings->resize = std::make_unique<CResize>(_EYesNo::No);
    settings->resize->setAttribute(this);
}

void CMacResize::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings || !settings->resize)
        return;
    mayResize = settings->resize->mayResize;
    settings->resize->GetAspectRatio(aspectWidth, aspectHeight);
}

bool CMacResize::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacResize *>(other);
    if (!item || mayResize != item->mayResize)
        return false;
    if (aspectWidth == aspectHeight || aspectWidth == 0 || aspectHeight == 0)
        return true;
    if (item->aspectWidth == item->aspectHeight)
        return false;
    if (item->aspectWidth == 0 || item->aspectHeight == 0)
        return true;
    return aspectWidth / aspectHeight == item->aspectWidth / item->aspectHeight;
}

// Keyword, minimum, standard, maximum. Items refer to these two objects and IsEqualTo compares
// their addresses, so a copy with the same numbers would count as another kind.
const CMacCacheSize::Rules CMacCacheSize::ActivePages {"MaxActivePages", 6, 6, 10};
const CMacCacheSize::Rules CMacCacheSize::Images {"ImageNumber", 10, 20, 50};

// number is declared before m_rules and so is set first; it must read the parameter, as the
// reference is not bound yet. A given number is ignored while automatic.
CMacCacheSize::CMacCacheSize(const Rules &rules, bool automatic, int number)
    : automatic(automatic)
    , number(automatic ? rules.standard : number)
    , m_rules(rules)
{
}

QString CMacCacheSize::ToString() const
{
    return automatic ? QStringLiteral("Automatic")
                     : m_rules.keyword + u' ' + QString::number(number);
}

void CMacCacheSize::FromString(const QString &text)
{
    QString rest = text;
    // Whatever is not this kind's keyword means automatic: "Automatic", an empty text, or the
    // keyword of the other cache.
    automatic = NextToken(rest) != m_rules.keyword;
    number = automatic ? m_rules.standard : nextInt(rest);
}

bool CMacCacheSize::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacCacheSize *>(other);
    // The two kinds share this class, so the cast alone does not tell pages from images; the
    // address of the rules does.
    if (!item || &m_rules != &item->m_rules)
        return false;
    return automatic ? item->automatic : number == item->number;
}

void CMacCacheSize::setNumber(int value)
{
    // For the active pages 3 becomes 6 and 99 becomes 10.
    number = std::clamp(value, m_rules.minimum, m_rules.maximum);
}

CMacMaxActivePages::CMacMaxActivePages(bool automatic, int number)
    : CMacCacheSize(ActivePages, automatic, number)
{
}

CMacImageNumber::CMacImageNumber(bool automatic, int number)
    : CMacCacheSize(Images, automatic, number)
{
}
