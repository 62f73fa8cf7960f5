/*
 * Turns the escaped bytes of a document into text under the current encoding and keeps the rules
 * of a formatting state. setEncoding translates a control word into the number of a table row;
 * needsSecondByte and Decode later find the row again by that number. Single bytes come from a
 * table filled once per encoding and shared by all states, while pairs are decoded afresh. A byte
 * that has no character gives empty text, not an error.
 */
#include "rtf/rtfstate.h"

#include <QHash>
#include <QMutex>
#include <QStringDecoder>

#include <algorithm>
#include <array>
#include <iterator>

namespace
{

constexpr int macRoman = 0;
constexpr int windowsLatin1 = 1280;

struct Encoding {
    int codePage; // as \ansicpg names it
    int charset; // as \fcharset names it; -1: has none
    int number; // as RtfState::textEncoding holds it
    const char *name;
    bool isDoubleByte = false;
};

constexpr Encoding encodings[] = {
    {860, -1, 1045, "IBM860"},         {862, -1, 1047, "IBM862"},
    {863, -1, 1048, "IBM863"},         {864, -1, 1049, "IBM864"},
    {865, -1, 1050, "IBM865"},         {866, -1, 1051, "IBM866"},
    {874, 222, 1053, "windows-874"},   {932, 128, 1056, "Shift_JIS", true},
    {936, 134, 1057, "GBK", true},     {949, 129, 1058, "windows-949", true},
    {950, 136, 1059, "Big5", true},    {1250, 238, 1281, "windows-1250"},
    {1251, 204, 1282, "windows-1251"}, {1252, 0, windowsLatin1, "windows-1252"},
    {1253, 161, 1283, "windows-1253"}, {1254, 162, 1284, "windows-1254"},
    {1255, 177, 1285, "windows-1255"}, {1256, 178, 1286, "windows-1256"},
    {1257, 186, 1287, "windows-1257"}, {1258, 163, 1288, "windows-1258"},
    {1361, 130, 1296, "JOHAB", true},  {10000, 77, macRoman, "macintosh"},
};

// The key picks the column to search, so one table serves all three numberings. Several rows have
// charset -1, which is why setEncoding deals with negative charsets before it searches.
const Encoding *findEncoding(int Encoding::*key, int value)
{
    const auto entry = std::find_if(std::begin(encodings), std::end(encodings),
                                    [&](const Encoding &e) { return e.*key == value; });
    return entry == std::end(encodings) ? nullptr : entry;
}

QString decoded(const Encoding &encoding, const QByteArray &bytes)
{
    QStringDecoder decoder(encoding.name);
    // Which names are known depends on how Qt was built. Single-byte text then falls back to
    // Latin-1, which keeps its ASCII part; double-byte text is dropped, since Latin-1 would make a
    // character of each half of a pair.
    if (!decoder.isValid()) // this Qt does not have it
        return encoding.isDoubleByte ? QString() : QString::fromLatin1(bytes);
    const QString text = decoder(bytes);
    return text.contains(QChar::ReplacementCharacter) ? QString() : text;
}

using ByteTable = std::array<QString, 256>;

// Any thread.
QString textOfByte(const Encoding &encoding, int byte)
{
    static QMutex mutex; // guards tables
    static QHash<int, ByteTable> tables;
    const QMutexLocker lock(&mutex);
    auto table = tables.find(encoding.number);
    if (table == tables.end()) {
        table = tables.insert(encoding.number, {});
        for (size_t i = 0; i < table->size(); ++i)
            (*table)[i] = decoded(encoding, QByteArray(1, char(i)));
    }
    // Copied while the lock is held, because a later insert may move the tables.
    return (*table)[size_t(byte & 0xFF)];
}

} // namespace

bool RtfState::isEqual(const RtfState &other) const
{
    return fontFamily == other.fontFamily && fontSize == other.fontSize
        && textColor == other.textColor && bold == other.bold && italic == other.italic
        && underline == other.underline && alignment == other.alignment;
}

void RtfState::setPlain()
{
    bold = italic = underline = capitals = smallCapitals = outline = shadow = false;
    expansion = 0;
    textColor = QColor(0, 0, 0);
}

void RtfState::setEncoding(const QString &kind, int number)
{
    const QString name = kind.toLower();
    if (name == u"fcharset") {
        // A charset that has no row leaves the encoding as it was. With a row, 204 finds code page
        // 1251 and stores 1282.
        if (number < 0 || number == 1) // none, or the usual one
            textEncoding = documentEncoding;
        else if (const Encoding *const encoding = findEncoding(&Encoding::charset, number))
            textEncoding = encoding->number;
    } else if (name == u"mac") {
        textEncoding = documentEncoding = macRoman;
    } else if (name == u"ansi" || name == u"pc" || name == u"pca") {
        textEncoding = documentEncoding = windowsLatin1;
    } else if (name == u"ansicp") {
        if (const Encoding *const encoding = findEncoding(&Encoding::codePage, number))
            textEncoding = documentEncoding = encoding->number;
    }
}

// A lead byte alone decodes to nothing, and that marks it: in Shift_JIS 0x82 waits for a partner,
// while 0xB1 is a katakana by itself.
bool RtfState::needsSecondByte(int byte) const
{
    const Encoding *const encoding = findEncoding(&Encoding::number, textEncoding);
    return encoding && encoding->isDoubleByte && (byte & 0x80)
        && textOfByte(*encoding, byte).isEmpty();
}

QString RtfState::Decode(const QByteArray &bytes) const
{
    const Encoding *const encoding = findEncoding(&Encoding::number, textEncoding);
    if (!encoding)
        return {};
    return bytes.size() == 1 ? textOfByte(*encoding, uchar(bytes[0])) : decoded(*encoding, bytes);
}

QString RtfState::DecodeUnicode(int number)
{
    // The mask also takes the negative numbers that RTF uses above 32767: -3913 becomes 0xF0B7.
    return QChar(char16_t(number & 0xFFFF));
}
