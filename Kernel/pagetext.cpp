/*
 * Reads a page's text and finds its encoding by trial. Valid UTF-8 is taken at once. Otherwise the
 * names in the raw bytes that are not plain ASCII are decoded in one encoding after another, and
 * one that leads to more files than Windows-1252 does wins. Only when none does better do the look
 * of the text and the user's language decide.
 */
#include "Kernel/pagetext.h"

#include <QFileInfo>
#include <QLocale>
#include <QRegularExpression>
#include <QStringDecoder>

#include <algorithm>

namespace
{

// The names in a page file that are not plain ASCII.
QList<QByteArray> foreignNames(const QByteArray &page)
{
    static const QRegularExpression value(R"re(=\s*"([^">]+)"|url\s*<([^<>]+)>)re",
                                          QRegularExpression::CaseInsensitiveOption);
    // Latin-1 turns each byte into one character and back, so the names keep the bytes of the
    // page.
    QList<QByteArray> names;
    for (const auto &match : value.globalMatch(QString::fromLatin1(page))) {
        const QByteArray name = match.captured(match.lastCapturedIndex()).toLatin1();
        if (std::ranges::any_of(name, [](char c) { return uchar(c) > 0x7F; }))
            names.append(QByteArray(name).replace('\n', "").replace('\r', "").trimmed());
    }
    return names;
}

// Empty when the bytes mean nothing in these letters.
QString decoded(const QByteArray &bytes, const char *letters)
{
    // Stateless makes a character that is cut off at the end an error. The conversion to QString
    // does the decoding, so hasError can be asked only after it.
    QStringDecoder decoder(letters, QStringDecoder::Flag::Stateless);
    const QString text = decoder.isValid() ? QString(decoder(bytes)) : QString();
    return decoder.hasError() ? QString() : text;
}

// The letters of the user's language, if the text, which was read as Windows-1252, has what no
// language of Western Europe writes. Else null.
const char *lettersOfUser(const QString &text)
{
    const auto count = [&text](const QString &pattern) {
        int found = 0;
        for (auto match = QRegularExpression(pattern).globalMatch(text); match.hasNext(); ++found)
            match.next();
        return found;
    };
    const QLocale user;
    if (user.language() == QLocale::Polish) {
        // "był", "już", "też", "Świat" and "Łódź" as they look then. Not "m³", "£m" or "œuvre".
        const int signs = count(QStringLiteral("[a-z][¹³][a-z]|[aeiouyó]³|[a-z][¿Ÿ]|[Œœ][wl]"
                                               "|[£¯][aeiouyó¹]"));
        return signs > 0 ? "windows-1250" : nullptr;
    }
    // Kana in Shift_JIS begin with the bytes 0x82 and 0x83, in Windows-1252 "‚" and "ƒ": "かな"
    // looks like "‚©‚È".
    if (user.language() == QLocale::Japanese)
        return count(QStringLiteral("([‚ƒ]\\S){2}")) > 0 ? "Shift_JIS" : nullptr;
    // Words of accented letters alone: a Danish page may have "æøå" among others, or kisses "×××".
    const int words = count(QStringLiteral("(?<![A-Za-z])(?!(.)\\1\\1)[À-ÿ]{3,}(?![A-Za-z])"));
    // Such words must outnumber the places where accented and plain letters meet: "æøå på" has one
    // of each and stays Western, "ìèð" has one against none.
    if (words == 0 || words <= count(QStringLiteral("[A-Za-z][À-ÿ]|[À-ÿ][A-Za-z]")))
        return nullptr;
    switch (user.script()) {
    case QLocale::CyrillicScript:
        return "windows-1251";
    case QLocale::GreekScript:
        return "windows-1253";
    case QLocale::HebrewScript:
        return "windows-1255";
    case QLocale::ArabicScript:
        return "windows-1256";
    case QLocale::ThaiScript:
        return "windows-874";
    case QLocale::SimplifiedHanScript:
        return "GBK";
    case QLocale::TraditionalHanScript:
        return "Big5";
    case QLocale::KoreanScript:
        return "windows-949";
    default:
        return nullptr;
    }
}

} // namespace

std::optional<QString> ReadPageText(const QString &path, const MovedFiles &moved)
{
    const std::optional<QByteArray> bytes = ReadFileBytes(path);
    if (!bytes)
        return std::nullopt;
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    QString text = utf8(*bytes);
    if (!utf8.hasError())
        return text;

    const QList<QByteArray> names = foreignNames(*bytes);
    const QString folder = QFileInfo(path).absolutePath();
    const auto filesFound = [&](const char *letters) {
        return std::ranges::count_if(names, [&](const QByteArray &name) {
            const QString file = decoded(name, letters);
            const QString full = MakeFullPath(file, folder);
            // A name that does not decode comes back empty and must not count as found.
            return !file.isEmpty() && (moved.find(full) || QFileInfo::exists(FindFile(full)));
        });
    };
    text = DecodeLocalText(*bytes);
    const auto foundAsWestern = filesFound("windows-1252");
    auto most = foundAsWestern;
    for (const char *letters :
         {"windows-1250", "windows-1251", "windows-1253", "windows-1254", "windows-1255",
          "windows-1256", "windows-1257", "windows-1258", "windows-874", "Shift_JIS", "GBK", "Big5",
          "windows-949", "macintosh"}) {
        // Without such names this ends the loop at once, as 0 equals 0.
        if (most == names.size())
            break;
        const auto found = filesFound(letters);
        // Only a higher count replaces the text, so the earlier encoding wins a tie. One that
        // cannot decode the whole page is passed over, whatever it found.
        const QString other = found > most ? decoded(*bytes, letters) : QString();
        if (!other.isEmpty()) {
            most = found;
            text = other;
        }
    }
    if (most > foundAsWestern)
        return text;
    // No name tells.
    const char *const own = lettersOfUser(text);
    // The guess must find as many files as Windows-1252 did: if that found one and the guess none,
    // the text stays Western.
    const QString ownText = own && filesFound(own) == most ? decoded(*bytes, own) : QString();
    return ownText.isEmpty() ? text : ownText;
}
