#include "Kernel/attributetext.h"

#include <QFileInfo>

#include <algorithm>

namespace
{

// Where the value at the start of the text ends: at the first blank when another "name:" with a
// value follows, else at the end of the text. The text has no double blanks.
qsizetype valueEnd(const QString &text)
{
    const auto startsName = [](QChar c) { return c.isLetter() || c == u'_'; };
    const auto startsValue = [](QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'['; };

    qsizetype blank = -1;
    bool inName = false;
    bool afterColon = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text.at(i);
        if (afterColon) {
            if (c == u' ')
                continue;
            if (startsValue(c))
                return blank;
            blank = -1;
            inName = afterColon = false;
        } else if (inName) {
            afterColon = c == u':';
        } else if (blank >= 0) {
            inName = startsName(c);
        } else if (c == u' ') {
            blank = i;
        }
    }
    return text.size();
}

bool isSeparator(QChar c)
{
    return c == u'\r' || c == u'\n' || c == u' ' || c == u'\t';
}

} // namespace

QString GetAttributeFromString(const QString &text, const QString &name)
{
    const qsizetype start = text.indexOf(name);
    if (text.isEmpty() || start < 0 || start + name.size() + 1 >= text.size())
        return {};
    QString rest = text.mid(start + name.size() + 1).simplified();
    if (rest.startsWith(u':'))
        rest = rest.mid(1).simplified();
    if (rest.startsWith(u'[')) {
        const qsizetype end = rest.indexOf(u']');
        return end < 0 ? rest : rest.left(end + 1);
    }
    return rest.left(valueEnd(rest)).simplified();
}

QString DecodeEscapes(QString text)
{
    for (int code = 0x20; code < 0x7F; ++code) {
        const QChar c(code);
        if (!c.isLetterOrNumber())
            text.replace(u'%' + QString::number(code, 16).toUpper(), c);
    }
    return text;
}

QString NextToken(QString &text, QChar delimiter)
{
    const auto first = std::find_if_not(text.cbegin(), text.cend(), isSeparator);
    const auto last = std::find_if(first, text.cend(), [delimiter](QChar c) {
        return c.isNull() || (delimiter.isNull() ? isSeparator(c) : c == delimiter);
    });
    const QString token(first, last - first);
    const bool isEnd = last == text.cend() || last->isNull();
    text.remove(0, last - text.cbegin() + (isEnd ? 0 : 1));
    return token;
}

QString BackgroundToUse(const QString &stored, const QString &defaultPicture)
{
    const QString marker = QStringLiteral("texture:");
    const bool isPicture = stored.contains(marker, Qt::CaseInsensitive)
        || stored.contains("tiled:", Qt::CaseInsensitive);
    const bool isColour = !isPicture && stored.contains("color:", Qt::CaseInsensitive);
    const auto place = stored.indexOf(marker);
    const QString picture = place < 0 ? QString() : stored.mid(place + marker.size()).trimmed();
    if (isColour || (isPicture && QFileInfo::exists(picture)))
        return stored;
    if (QFileInfo::exists(defaultPicture))
        return marker + defaultPicture;
    return isPicture ? stored : QString();
}

bool isDigit(const QString &text)
{
    return std::all_of(text.cbegin(), text.cend(), [](QChar c) { return c.isDigit(); });
}

QRgb GetColorFromString(const QString &text)
{
    const bool isWebOrder = text.startsWith(u'#');
    const bool isHex = isWebOrder || text.startsWith(u'$') || !isDigit(text);
    const QString number = isWebOrder || text.startsWith(u'$') ? text.mid(1) : text;
    const uint value = number.toUInt(nullptr, isHex ? 16 : 10);
    const QString digits = QString::number(value, 16).rightJustified(6, u'0');
    const auto byteAt = [&digits](qsizetype i) { return digits.mid(i, 2).toInt(nullptr, 16); };
    const int first = byteAt(0);
    const int middle = byteAt(2);
    const int last = byteAt(digits.size() - 2);
    return isWebOrder ? qRgb(first, middle, last) : qRgb(last, middle, first);
}
