/*
 * Scans RTF at the lowest level: control words with their numbers, raw data, names and whole
 * groups. Each function takes the position by reference and leaves it at the first character it
 * did not use, so calls can follow one another. The functions that count depth begin at 1, just
 * behind a brace the caller has read, and leave the matching closing brace for the caller. None
 * reports an error; text that ends early ends the scan.
 */
#include "rtf/rtfmodule.h"

#include "rtf/rtfstate.h"

#include <algorithm>
#include <limits>

namespace
{

// Reads an optional number and drops its fraction: "-12.7x" gives -12 and stops at the x, while
// "x" gives 1 and moves nothing.
int readNumber(const QString &text, qsizetype &pos)
{
    const auto isDigitAt = [&text](qsizetype i) { return i < text.size() && text[i].isDigit(); };
    const qsizetype start = pos;
    qsizetype end = pos;
    if (end < text.size() && text[end] == u'-')
        ++end;
    if (!isDigitAt(end))
        return 1; // a minus sign alone is text
    while (isDigitAt(end))
        ++end;
    // A full stop belongs to the number only if a digit follows; otherwise it stays as text.
    if (end < text.size() && text[end] == u'.' && isDigitAt(end + 1)) {
        ++end;
        while (isDigitAt(end))
            ++end;
    }
    pos = end;
    const double number = QStringView(text).mid(start, end - start).toDouble();
    // Converting a double outside the range of int is undefined, so it is clamped first.
    return int(std::clamp(number, double(std::numeric_limits<int>::min()),
                          double(std::numeric_limits<int>::max())));
}

int hexDigit(QChar c)
{
    const char16_t u = c.unicode();
    if (u >= u'0' && u <= u'9')
        return u - u'0';
    // Setting this bit turns A to F into lower case: C, 0x43, becomes c, 0x63, and yields 12.
    const char16_t lower = u | 0x20;
    return lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
}

} // namespace

void RtfModule::RtfParseCommand(const QString &text, qsizetype &pos, QString &word, int &parameter)
{
    word.clear();
    if (pos >= text.size()) {
        parameter = 1;
        return;
    }
    const qsizetype start = pos++;
    if (text[start] == u'\'') {
        word = text[start];
        const int high = pos < text.size() ? hexDigit(text[pos]) : -1;
        const int low = pos + 1 < text.size() ? hexDigit(text[pos + 1]) : -1;
        // "'e9" gives 14 * 16 + 9 = 233. Bad digits give 0, and both places are still passed.
        parameter = high < 0 || low < 0 ? 0 : high * 16 + low;
        pos = std::min(pos + 2, text.size());
        return;
    }
    if (!text[start].isLetter()) {
        word = text[start];
        return;
    }
    while (pos < text.size() && text[pos].isLetter())
        ++pos;
    word = text.mid(start, pos - start);
    // A space behind the word stays unread, because callers treat it differently: before the data
    // of \bin, RtfSkipData takes it.
    parameter = readNumber(text, pos);
}

void RtfModule::RtfSkipData(const QString &text, qsizetype &pos, int count)
{
    if (pos < text.size() && text[pos] == u' ')
        ++pos;
    pos = std::min(pos + std::max(count, 0), text.size());
}

void RtfModule::RtfIgnoreCommand(const QString &text, qsizetype &pos)
{
    // Braces are not counted, so the closing brace of a nested group ends this too.
    const qsizetype brace = text.indexOf(u'}', pos);
    pos = brace < 0 ? text.size() : brace;
}

void RtfModule::RtfIgnoreGroup(const QString &text, qsizetype &pos, Bullets bullets)
{
    int depth = 1;
    while (pos < text.size()) {
        const qsizetype start = pos;
        const QChar c = text[pos++];
        if (c == u'{') {
            ++depth;
        } else if (c == u'}') {
            if (--depth == 0) {
                pos = start;
                return;
            }
        } else if (c == u'\\') {
            QString word;
            int parameter = 1;
            // Parsing the command keeps escaped braces from counting, and \bin data, which may
            // hold braces, is passed as a block.
            RtfParseCommand(text, pos, word, parameter);
            if (word == u"bin") {
                RtfSkipData(text, pos, parameter);
            } else if (word == u"pn" && depth == 1 && bullets == Bullets::Find) {
                pos = start;
                return;
            }
        }
    }
}

void RtfModule::RtfParseBulletCommand(const QString &text, qsizetype &pos, RtfState &state)
{
    int depth = 1;
    while (pos < text.size()) {
        const QChar c = text[pos++];
        if (c == u'{') {
            ++depth;
        } else if (c == u'}') {
            if (--depth == 0) {
                --pos;
                return;
            }
        } else if (c == u'\\') {
            QString word;
            int parameter = 1;
            RtfParseCommand(text, pos, word, parameter);
            // Counts at any depth within the group, and the last one wins.
            if (word == u"pntxtb")
                state.bullet = parameter;
        }
    }
}

QString RtfModule::RtfParseLabel(const QString &text, qsizetype &pos)
{
    const qsizetype start = pos;
    for (; pos < text.size(); ++pos) {
        const QChar c = text[pos];
        // Returns the name without the semicolon but moves past it; the characters below end the
        // name and stay unread.
        if (c == u';')
            return text.mid(start, pos++ - start);
        if (c == u'\\' || c == u'{' || c == u'}')
            break;
    }
    return text.mid(start, pos - start);
}
