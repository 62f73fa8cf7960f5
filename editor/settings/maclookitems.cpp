/*
 * Converts the default covers, backgrounds and text stamps of an album to text and back, and
 * copies them to and from an open album. Covers go through the album's front and back cover
 * contents, the others through its book settings. A background finds its counterpart by
 * attributeName; a stamp does so by m_stamp, which stays fixed while its other fields are
 * overwritten. FromString parses what ToString writes, so keywords and separators must change in
 * both.
 */
#include "editor/settings/maclookitems.h"

#include "album/settingsnames.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "Kernel/attributetext.h"

#include <QFileInfo>

namespace
{

QString yesNo(bool on)
{
    return on ? QStringLiteral("yes") : QStringLiteral("no");
}

QString nextField(QString &text)
{
    return NextToken(text, u'|').trimmed();
}

CContent *coverOf(IContent *cover)
{
    return cover ? cover->AsObject() : nullptr;
}

QRgb opaque(QRgb colour)
{
    // Texture is a marker and must pass unchanged. A real colour gets full alpha: 0x0000FF00
    // becomes 0xFF00FF00.
    return colour == CBackground::Texture ? colour : colour | 0xFF000000;
}

// In albums one point is one pixel.
int pointSizeOf(const QFont &font)
{
    // QFont reports -1 as the point size of a font that was set in pixels.
    return font.pointSize() > 0 ? font.pointSize() : font.pixelSize();
}

QString styleWords(const QFont &font)
{
    QStringList words;
    if (font.bold())
        words << "bold";
    if (font.italic())
        words << "italic";
    if (font.underline())
        words << "underline";
    if (font.strikeOut())
        words << "strikeout";
    return words.join(u',');
}

} // namespace

CMacBookCover::CMacBookCover(const QString &front, const QString &back, bool frontTiled,
                             bool backTiled, int frontKind, int backKind)
    : CBookCover(_EYesNo::No, front, back, frontTiled, backTiled)
    , frontKind(frontKind)
    , backKind(backKind)
{
}

QString CMacBookCover::ToString() const
{
    return QStringList {front,
                        back,
                        yesNo(frontTiled),
                        yesNo(backTiled),
                        QString::number(frontKind),
                        QString::number(backKind)}
        .join(u'|');
}

void CMacBookCover::FromString(const QString &text)
{
    QString rest = text;
    for (QString *picture : {&front, &back}) {
        const QString file = nextField(rest);
        // A file that no longer exists leaves the old picture in place, while an empty field
        // clears it. Tiling and kinds are read either way.
        if (file.isEmpty() || QFileInfo::exists(file))
            *picture = file;
    }
    frontTiled = nextField(rest) == u"yes";
    backTiled = nextField(rest) == u"yes";
    frontKind = nextField(rest).toInt();
    backKind = rest.trimmed().toInt();
}

void CMacBookCover::ToOpf(CCustomOpf *document) const
{
    const auto *album = dynamic_cast<const CBookCoverOpf *>(document);
    // The cast gives null for no document or one of another type. Without a front cover nothing is
    // written, not even the back.
    if (!album || !album->frontCover())
        return;
    coverOf(album->frontCover())->setBackground(front, frontTiled, frontKind);
    if (CContent *cover = coverOf(album->backCover()))
        cover->setBackground(back, backTiled, backKind);
}

void CMacBookCover::FromOpf(const CCustomOpf *document)
{
    const auto *album = dynamic_cast<const CBookCoverOpf *>(document);
    if (!album || !album->frontCover())
        return;
    const CContent *cover = coverOf(album->frontCover());
    front = cover->getResourceFile();
    frontTiled = cover->backgroundTiled();
    frontKind = cover->backgroundKind();
    cover = coverOf(album->backCover());
    // The front values have been taken by now; without a back cover the item keeps its own back
    // values.
    if (!cover)
        return;
    back = cover->getResourceFile();
    backTiled = cover->backgroundTiled();
    backKind = cover->backgroundKind();
}

bool CMacBookCover::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacBookCover *>(other);
    // The pictures alone decide; other tiling or kinds do not make two covers unequal.
    return item && front == item->front && back == item->back;
}

CMacBackground::CMacBackground(int kindOrColour, const QString &texture, bool tiled)
    : CBackground(_EYesNo::No, kindOrColour, texture, tiled)
{
}

QString CMacBackground::ToString() const
{
    if (kindOrColour != Texture)
        return "color: " + QString::number(kindOrColour);
    // With no texture chosen the text is empty, and FromString changes nothing when it reads that.
    return texture.isEmpty() ? QString() : "tiled:" + yesNo(tiled) + " texture:" + texture;
}

void CMacBackground::FromString(const QString &text)
{
    QString rest = text;
    QString word = NextToken(rest, u':').trimmed();
    if (word == u"color") {
        setBg(NextToken(rest).toInt());
        return;
    }
    // This part is optional: once it is read, word moves on to the next label, so "texture:" is
    // found with or without it. A value other than yes or no keeps the old tiling.
    if (word == u"tiled") {
        const QString value = NextToken(rest);
        if (value == u"yes" || value == u"no")
            tiled = value == u"yes";
        word = NextToken(rest, u':').trimmed();
    }
    // The file name is the whole remainder, so blanks and colons in it survive.
    if (word == u"texture")
        texture = rest.trimmed();
}

void CMacBackground::ToOpf(CCustomOpf *document) const
{
    CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    // FromOpf must know the same names. Under another name nothing is written.
    if (attributeName == asnBookBkgnd) {
        if (!settings->bookBackground)
            settings->bookBackground =
                std::make_unique<CBackground>(_EYesNo::No, Texture, "", true);
        settings->bookBackground->setAttribute(this);
    } else if (attributeName == asnPageBkgnd) {
        settings->setPageBackgnd(this);
    } else if (attributeName == asnPageBgRight) {
        settings->setRightPageBackgnd(this);
    } else if (attributeName == asnPageBgCenter) {
        settings->setCenterfoldPageBackgnd(this);
    }
}

void CMacBackground::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    const CBackground *source = nullptr;
    if (attributeName == asnBookBkgnd)
        source = settings->bookBackground.get();
    else if (attributeName == asnPageBkgnd)
        source = settings->leftPageBackground.get();
    else if (attributeName == asnPageBgRight)
        source = settings->rightPageBackground.get();
    else if (attributeName == asnPageBgCenter)
        source = settings->centerfoldPageBackground.get();
    // Still null when the name is unknown or the album lacks that background; the item then keeps
    // its values.
    if (source)
        setAttribute(source);
}

bool CMacBackground::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacBackground *>(other);
    return item && tiled == item->tiled && texture == item->texture
        && kindOrColour == item->kindOrColour;
}

CMacTextStamp::CMacTextStamp(Kind stampKind, int pointSize, bool isTransparent, bool hasBorder,
                             QRgb back, QRgb text, const QString &place, const QString &side)
    : CTextType(_EYesNo::No)
    , m_stamp(stampKind)
{
    // FromOpf copies the album's stamp over this field and has to restore it, so decisions rest on
    // m_stamp instead.
    kind = stampKind;
    shown = true;
    transparent = isTransparent;
    border = hasBorder;
    backColour = opaque(back);
    fontColour = opaque(text);
    position = place;
    alignment = side;
    font = QFont(QStringLiteral("Helvetica"), pointSize);
}

QString CMacTextStamp::key() const
{
    return m_stamp == FileName ? asnFileName : asnPageNumber;
}

QString CMacTextStamp::ToString() const
{
    // The looks of a hidden stamp are not stored; reading "no" leaves those in the item alone.
    if (!shown)
        return key() + " no";
    QString text = key() + " yes";
    if (m_stamp == FileName)
        text += " extension:" + yesNo(extension);
    text += " transparent:" + yesNo(transparent);
    text += " border:" + yesNo(border);
    // The sign matters: opaque white is written as -1, which toInt reads back. Unsigned it would
    // be 4294967295, beyond the range of int, and toInt would give 0.
    text += " backcolor:" + QString::number(int(backColour));
    text += " position:" + position;
    text += " alignment:" + alignment;
    const QFont shownFont = font.value_or(QFont());
    // The brackets keep a name with blanks together, such as [Times New Roman]; GetParam reads up
    // to the closing one.
    text += " fontname:[" + shownFont.family() + ']';
    text += " fontsize:" + QString::number(pointSizeOf(shownFont));
    text += " fontcolor:" + QString::number(int(fontColour));
    return text + " fontstyle:[" + styleWords(shownFont) + ']';
}

void CMacTextStamp::FromString(const QString &text)
{
    QString rest = text;
    if (NextToken(rest) != key())
        return;
    shown = NextToken(rest) == u"yes";
    if (shown)
        GetParam(rest);
}

// The keywords behind "yes". An unknown one swallows the one after it.
void CMacTextStamp::GetParam(QString &text)
{
    // The branches below change the font in place, so there must be one.
    if (!font)
        font.emplace();
    // ToString writes ten keywords for a file name and nine for a page number, so this just
    // suffices; one more keyword needs a higher limit. After a shorter text the remaining rounds
    // match nothing.
    constexpr int MaxKeywords = 10;
    for (int i = 0; i < MaxKeywords; ++i) {
        const QString keyword = NextToken(text, u':');
        if (keyword == u"transparent") {
            // Transparency and the extension are on unless the word is "no"; the border is off
            // unless it is "yes".
            transparent = NextToken(text) != u"no";
        } else if (keyword == u"border") {
            border = NextToken(text) == u"yes";
        } else if (keyword == u"backcolor") {
            backColour = opaque(NextToken(text).toInt());
        } else if (keyword == u"fontcolor") {
            fontColour = opaque(NextToken(text).toInt());
        } else if (keyword == u"position") {
            position = NextToken(text);
        } else if (keyword == u"alignment") {
            alignment = NextToken(text);
        } else if (keyword == u"extension") {
            extension = NextToken(text) != u"no";
        } else if (keyword == u"fontname") {
            QString family = NextToken(text, u']');
            if (const auto bracket = family.indexOf(u'['); bracket >= 0)
                family.remove(bracket, 1);
            font->setFamily(family);
        } else if (keyword == u"fontsize") {
            // A word that is no number gives 0 and keeps the present size, as QFont needs one
            // above 0.
            if (const int size = NextToken(text).toInt(); size > 0)
                font->setPointSize(size);
        } else if (keyword == u"fontstyle") {
            const QString styles = NextToken(text, u']');
            if (styles.contains("bold"))
                font->setBold(true);
            if (styles.contains("italic"))
                font->setItalic(true);
            if (styles.contains("underline"))
                font->setUnderline(true);
            if (styles.contains("strikeout"))
                font->setStrikeOut(true);
        }
    }
}

void CMacTextStamp::ToOpf(CCustomOpf *document) const
{
    CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    // A copy of the base part, so the extension can be cleared for a page number without changing
    // this item.
    CTextType stamp = *this;
    stamp.kind = m_stamp;
    stamp.extension = m_stamp == FileName && extension;
    // A reference to the album's own pointer, so that a stamp made below belongs to the settings.
    auto &target = m_stamp == FileName ? settings->fileNameStamp : settings->pageNumberStamp;
    if (!target)
        target = std::make_unique<CTextType>(_EYesNo::No);
    target->setAttribute(&stamp);
}

void CMacTextStamp::FromOpf(const CCustomOpf *document)
{
    const CBookSettings *settings = settingsOf(document);
    if (!settings)
        return;
    const auto &source = m_stamp == FileName ? settings->fileNameStamp : settings->pageNumberStamp;
    if (!source)
        return;
    // ToOpf writes the extension of a page number as off; taking that back would lose the item's
    // own value.
    const bool ownExtension = extension;
    setAttribute(source.get());
    kind = m_stamp;
    if (m_stamp == PageNumber)
        extension = ownExtension;
    // A colour from the album may lack alpha. Left so, 0x00FFFFFF and 0xFFFFFFFF, the same white,
    // would be unequal in IsEqualTo.
    backColour = opaque(backColour);
    fontColour = opaque(fontColour);
}

bool CMacTextStamp::IsEqualTo(const CMacAttributeItem *other) const
{
    const auto *item = dynamic_cast<const CMacTextStamp *>(other);
    // Two stamps without a font agree here, but one with and one without do not. The extension
    // counts for file names only.
    return item && m_stamp == item->m_stamp && shown == item->shown && font == item->font
        && transparent == item->transparent && border == item->border
        && backColour == item->backColour && position == item->position
        && alignment == item->alignment && fontColour == item->fontColour
        && (m_stamp == PageNumber || extension == item->extension);
}

CMacFileName::CMacFileName(bool transparent, bool border, QRgb backColour, QRgb fontColour,
                           const QString &position, const QString &alignment)
    : CMacTextStamp(FileName, 10, transparent, border, backColour, fontColour, position, alignment)
{
}

// PageNumber fixes the key, the album stamp to use and the leaving out of the extension; 8 is the
// starting size in points.
CMacPageNumber::CMacPageNumber(bool transparent, bool border, QRgb backColour, QRgb fontColour,
                               const QString &position, const QString &alignment)
    : CMacTextStamp(PageNumber, 8, transparent, border, backColour, fontColour, position, alignment)
{
}
