/*
 * Keeps a book's settings as value objects that are copied into one another through setAttribute.
 * Classes with limits clamp in their constructors and setters, and their copies rebuild the object
 * through the constructor, so a field that was written directly out of range is brought back when
 * it is copied. Classes without limits assign the whole object, and some then adjust the result.
 * The source's class is not checked at run time, so callers must pair items of the same class.
 */
#include "album/attributeitems.h"

#include "album/settingsnames.h"

#include <algorithm>

namespace
{

// Sources are items of the target's class: that is the rule of setAttribute.
template<class Item> const Item &as(const CAttributeItem *source)
{
    // An unchecked downcast: an item of another class, or null, would be undefined behaviour here.
    return *static_cast<const Item *>(source);
}

template<class Item, class Value> Value clamped(Value value)
{
    // std::clamp deduces one type from its three arguments, so the value must have the type that
    // MIN() and MAX() return, or this does not compile. It returns a reference, possibly to one of
    // these temporaries, which is why the result leaves by value.
    return std::clamp(value, Item::MIN(), Item::MAX());
}

} // namespace

CBookInset::CBookInset(_EYesNo isSet, double top, double bottom, double side)
    : CAttributeItem(isSet)
    , top(clamped<CBookInset>(top))
    , bottom(clamped<CBookInset>(bottom))
    , side(clamped<CBookInset>(side))
{
}

void CBookInset::setAttribute(const CAttributeItem *source)
{
    // Going through the constructor applies the limits again: a top of 0.3 written straight into
    // the source arrives as 0.2.
    const auto &other = as<CBookInset>(source);
    *this = CBookInset(other.isSet, other.top, other.bottom, other.side);
}

void CBookInset::setTop(double value)
{
    top = clamped<CBookInset>(value);
}

void CBookInset::setBot(double value)
{
    bottom = clamped<CBookInset>(value);
}

void CBookInset::setSide(double value)
{
    side = clamped<CBookInset>(value);
}

CPageInset::CPageInset(_EYesNo isSet, double top, double bottom, double inner, double outer,
                       bool flag)
    : CAttributeItem(isSet)
    , top(clamped<CPageInset>(top))
    , bottom(clamped<CPageInset>(bottom))
    , inner(clamped<CPageInset>(inner))
    , outer(clamped<CPageInset>(outer))
    , flag(flag)
{
}

void CPageInset::setAttribute(const CAttributeItem *source)
{
    // The last argument is this object's own flag, not the source's, so the rebuilt object keeps
    // it.
    const auto &other = as<CPageInset>(source);
    *this = CPageInset(other.isSet, other.top, other.bottom, other.inner, other.outer, flag);
}

void CPageInset::setTop(double value)
{
    top = clamped<CPageInset>(value);
}

void CPageInset::setBot(double value)
{
    bottom = clamped<CPageInset>(value);
}

void CPageInset::setInner(double value)
{
    inner = clamped<CPageInset>(value);
}

void CPageInset::setOuter(double value)
{
    outer = clamped<CPageInset>(value);
}

CResize::CResize(_EYesNo isSet)
    : CAttributeItem(isSet)
{
}

void CResize::setAttribute(const CAttributeItem *source)
{
    const auto &other = as<CResize>(source);
    // Fields are copied one by one because assigning the whole object would also overwrite
    // resizeType. The base call carries isSet.
    CAttributeItem::setAttribute(source);
    aspectWidth = other.aspectWidth;
    aspectHeight = other.aspectHeight;
    mayResize = other.mayResize;
}

void CResize::GetAspectRatio(int &width, int &height) const
{
    width = aspectWidth;
    height = aspectHeight;
}

CMiscellaneous::CMiscellaneous(_EYesNo isSet, bool backgroundMusic, bool flippingSound,
                               bool openBook, bool autoFlip, bool windowFrame, const QString &text)
    : CAttributeItem(isSet)
    , backgroundMusic(backgroundMusic)
    , flippingSound(flippingSound)
    , openBook(openBook)
    , autoFlip(autoFlip)
    , windowFrame(windowFrame)
    , text(text)
{
}

void CMiscellaneous::setAttribute(const CAttributeItem *source)
{
    *this = as<CMiscellaneous>(source);
}

// Only -1 is replaced; 0 and other numbers are kept as given.
CBookBinder::CBookBinder(_EYesNo isSet, int rings, const QString &ringType)
    : CAttributeItem(isSet)
    , rings(rings == -1 ? 1 : rings)
    , ringType(ringType)
{
}

void CBookBinder::setAttribute(const CAttributeItem *source)
{
    *this = as<CBookBinder>(source);
}

CFlippingSpeed::CFlippingSpeed(_EYesNo isSet, int minimum, int standard, int maximum)
    : CAttributeItem(isSet)
    , minimum(clamped<CFlippingSpeed>(minimum))
    , standard(clamped<CFlippingSpeed>(standard))
    , maximum(clamped<CFlippingSpeed>(maximum))
{
}

void CFlippingSpeed::setAttribute(const CAttributeItem *source)
{
    // Each speed is limited on its own, so 80, 50, 120 becomes 80, 50, 100 and stays in that
    // order.
    const auto &other = as<CFlippingSpeed>(source);
    *this = CFlippingSpeed(other.isSet, other.minimum, other.standard, other.maximum);
}

void CFlippingSpeed::setMinimum(int value)
{
    minimum = clamped<CFlippingSpeed>(value);
}

void CFlippingSpeed::setDefault(int value)
{
    standard = clamped<CFlippingSpeed>(value);
}

void CFlippingSpeed::setMaximum(int value)
{
    maximum = clamped<CFlippingSpeed>(value);
}

CBookCover::CBookCover(_EYesNo isSet, const QString &front, const QString &back, bool frontTiled,
                       bool backTiled)
    : CAttributeItem(isSet)
    , front(front)
    , back(back)
    , frontTiled(frontTiled)
    , backTiled(backTiled)
{
}

void CBookCover::setAttribute(const CAttributeItem *source)
{
    *this = as<CBookCover>(source);
}

CBookmarkItem::CBookmarkItem(_EYesNo isSet)
    : CAttributeItem(isSet)
    , text(b_anBmkPattern)
{
}

void CBookmarkItem::setAttribute(const CAttributeItem *source)
{
    *this = as<CBookmarkItem>(source);
}

CCoverOverhang::CCoverOverhang(_EYesNo isSet, int size)
    : CAttributeItem(isSet)
    , size(clamped<CCoverOverhang>(size))
{
}

void CCoverOverhang::setAttribute(const CAttributeItem *source)
{
    const auto &other = as<CCoverOverhang>(source);
    *this = CCoverOverhang(other.isSet, other.size);
}

void CCoverOverhang::setSize(int value)
{
    size = clamped<CCoverOverhang>(value);
}

CBackground::CBackground(_EYesNo isSet, int kindOrColour, const QString &texture, bool tiled)
    : CAttributeItem(isSet)
    , kindOrColour(kindOrColour)
    , texture(texture)
    , tiled(tiled)
{
}

void CBackground::setAttribute(const CAttributeItem *source)
{
    *this = as<CBackground>(source);
    // The assignment has taken the source's value as it was; setBg then makes a colour opaque if
    // its alpha was not full.
    setBg(kindOrColour);
}

void CBackground::setBg(int value)
{
    // Setting the alpha bits keeps colours apart from the kind: 0x00112233 becomes 0xFF112233, and
    // 0 becomes opaque black, while 2 stays Texture.
    kindOrColour = value == Texture ? Texture : int(QRgb(value) | 0xFF000000);
}

bool CBackground::isSame(const CBackground &other) const
{
    // The texture counts even when both items show a colour, so equal colours with different
    // picture files are not the same.
    return kindOrColour == other.kindOrColour && texture == other.texture;
}

CTextType::CTextType(_EYesNo isSet)
    : CAttributeItem(isSet)
    , alignment("center")
{
}

void CTextType::setAttribute(const CAttributeItem *source)
{
    *this = as<CTextType>(source);
    // A source without a font leaves the optional empty after the assignment, so a default QFont
    // is put in and font can be read after a copy.
    if (!font)
        font.emplace();
}

void CTextType::setFont(const QFont *newFont)
{
    font = newFont ? *newFont : QFont();
}
