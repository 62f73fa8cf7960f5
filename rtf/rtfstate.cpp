#include "rtf/rtfstate.h"

#include <QHash>
#include <QMutex>
#include <QStringDecoder>

#include <array>

namespace
{

constexpr int macRoman = 0;
constexpr int windowsLatin1 = 1280;
constexpr int bigFive = 2563;

struct Encoding {
    int codePage; // as \ansicpg names it
    int number; // as RtfState::textEncoding holds it
    const char *name; // null for double-byte sets, whose escaped bytes are dropped
};

constexpr Encoding encodings[] = {
    {860, 1045, "IBM860"},        {862, 1047, "IBM862"},
    {863, 1048, "IBM863"},        {864, 1049, "IBM864"},
    {865, 1050, "IBM865"},        {866, 1051, "IBM866"},
    {874, 1053, "windows-874"},   {932, 1056, nullptr},
    {936, 1057, nullptr},         {949, 1058, nullptr},
    {950, 1059, nullptr},         {1250, 1281, "windows-1250"},
    {1251, 1282, "windows-1251"}, {1252, windowsLatin1, "windows-1252"},
    {1253, 1283, "windows-1253"}, {1254, 1284, "windows-1254"},
    {1255, 1285, "windows-1255"}, {1256, 1286, "windows-1256"},
    {1257, 1287, "windows-1257"}, {1258, 1288, "windows-1258"},
    {1361, 1296, nullptr},
};

using ByteTable = std::array<QString, 256>;

const char *encodingName(int number)
{
    if (number == macRoman)
        return "macintosh";
    const auto entry = std::find_if(std::begin(encodings), std::end(encodings),
                                    [number](const Encoding &e) { return e.number == number; });
    return entry == std::end(encodings) ? nullptr : entry->name;
}

ByteTable byteTable(int number)
{
    ByteTable table;
    const char *name = encodingName(number);
    if (!name)
        return table;
    for (int byte = 0; byte < 256; ++byte) {
        QStringDecoder decoder(name);
        const char source = char(byte);
        const QString text = decoder.isValid() ? QString(decoder(QByteArrayView(&source, 1)))
                                               : QString(QChar(QLatin1Char(source)));
        if (!text.contains(QChar::ReplacementCharacter))
            table[size_t(byte)] = text;
    }
    return table;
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
    if (name == u"mac") {
        textEncoding = macRoman;
    } else if (name == u"ansi" || name == u"pc" || name == u"pca") {
        textEncoding = windowsLatin1;
    } else if (name == u"ansicp") {
        for (const Encoding &encoding : encodings) {
            if (encoding.codePage == number)
                textEncoding = encoding.number;
        }
    } else if (name == u"fcharset") {
        if (number == 0)
            textEncoding = windowsLatin1;
        else if (number == 77)
            textEncoding = macRoman;
        else if (number == 136)
            textEncoding = bigFive;
    }
}

QString RtfState::Decode(int byte) const
{
    static QMutex mutex; // guards tables
    static QHash<int, ByteTable> tables;
    const QMutexLocker lock(&mutex);
    auto table = tables.find(textEncoding);
    if (table == tables.end())
        table = tables.insert(textEncoding, byteTable(textEncoding));
    return (*table)[size_t(byte & 0xFF)];
}

QString RtfState::DecodeUnicode(int number)
{
    return QChar(char16_t(number & 0xFFFF));
}
