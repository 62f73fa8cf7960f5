/*
 * Reads RTF in one pass and replays it on a target as text and changes of state. readNext takes
 * one piece at a time: braces push and pop copies of the state in m_groups, commands go to
 * DoCommand, other characters are written. DoCommand offers a word to applyFormat, runFormat,
 * readDestination and writeSymbol in that order, and the target is told the state once one
 * accepts. Fonts, colours and styles are looked up when a word names them, so their tables must
 * come before the text that uses them.
 */
#include "rtf/rtfparser.h"

#include "rtf/rtfmodule.h"
#include "rtf/rtftarget.h"

#include <QDate>
#include <QSet>
#include <QTime>

#include <algorithm>

using RtfModule::Bullets;

namespace
{

using FormatAction = void (*)(RtfState &state, int parameter);

// The words that change nothing but the current state.
const QHash<QString, FormatAction> &formatActions()
{
    // A word without a number arrives with 1, so \b switches bold on and \b0 switches it off.
    // Sizes come in half points: \fs25 gives 12.5. Keys must be lower case, as words are lowered
    // before the lookup.
    static const QHash<QString, FormatAction> actions = {
        {"pard",
         [](RtfState &s, int) {
             // The alignments are the values of Qt's flags, as in the export. A bullet of -1 means
             // none, which closeGroup relies on.
             s.alignment = 1;
             s.bullet = -1;
         }},
        {"ql", [](RtfState &s, int) { s.alignment = 1; }},
        {"qr", [](RtfState &s, int) { s.alignment = 2; }},
        {"qc", [](RtfState &s, int) { s.alignment = 4; }},
        {"qj", [](RtfState &s, int) { s.alignment = 8; }},
        {"plain", [](RtfState &s, int) { s.setPlain(); }},
        {"b", [](RtfState &s, int n) { s.bold = n == 1; }},
        {"i", [](RtfState &s, int n) { s.italic = n == 1; }},
        {"ul", [](RtfState &s, int n) { s.underline = n == 1; }},
        {"uld", [](RtfState &s, int) { s.underline = true; }},
        {"uldb", [](RtfState &s, int) { s.underline = true; }},
        {"ulw", [](RtfState &s, int) { s.underline = true; }},
        {"ulnone", [](RtfState &s, int) { s.underline = false; }},
        {"caps", [](RtfState &s, int n) { s.capitals = n == 1; }},
        {"smcaps", [](RtfState &s, int n) { s.smallCapitals = n == 1; }},
        {"outl", [](RtfState &s, int n) { s.outline = n == 1; }},
        {"shad", [](RtfState &s, int n) { s.shadow = n == 1; }},
        {"fs", [](RtfState &s, int n) { s.fontSize = n * 0.5; }},
        {"expnd", [](RtfState &s, int n) { s.expansion = n / 4; }},
    };
    return actions;
}

// Groups whose content is not text.
const QSet<QString> &skippedGroups()
{
    static const QSet<QString> words = {
        "macpict", "pmmetafile", "wmetafile", "dibitmap", "wbitmap", "pict",
        "header",  "headerl",    "headerr",   "headerf",  "footer",  "footerl",
        "footerr", "footerf",    "fldinst",   "xe",       "tc",      "object",
    };
    return words;
}

// No entry may be empty, because writeSymbol takes an empty text for an unknown word. A backslash
// before a line break counts as a paragraph mark, unlike a bare line break.
const QHash<QString, QString> &symbols()
{
    static const QHash<QString, QString> texts = {
        {"par", "\r\n"},
        {"line", "\r\n"},
        {"\n", "\r\n"},
        {"\r", "\r\n"},
        {"row", "\r\n"},
        {"tab", "\t"},
        {"cell", "\t"},
        {"nestcell", "\t"},
        {"~", u"\u00A0"_qs},
        {"_", u"\u2011"_qs},
        {"emspace", u"\u2003"_qs},
        {"enspace", u"\u2002"_qs},
        {"emdash", u"\u2014"_qs},
        {"endash", u"\u2013"_qs},
        {"bullet", u"\u2022"_qs},
        {"lquote", "'"},
        {"rquote", "'"},
        {"ldblquote", "\""},
        {"rdblquote", "\""},
        {"{", "{"},
        {"}", "}"},
        {"\\", "\\"},
    };
    return texts;
}

// Line breaks in the file are not text. readNext has no branch for those or the control characters
// here, so it passes over them one by one.
bool isPlainText(QChar c)
{
    switch (c.unicode()) {
    case u'\0':
    case u'\3':
    case u'\n':
    case u'\r':
    case u'{':
    case u'}':
    case u'\\':
        return false;
    default:
        return true;
    }
}

// One space ends a word made of letters and belongs to it. Behind a symbol or an escape such as
// \'e9 a space is text and must stay.
void skipDelimiter(const QString &text, qsizetype &pos, const QString &word)
{
    if (!word.isEmpty() && word[0].isLetter() && pos < text.size() && text[pos] == u' ')
        ++pos;
}

} // namespace

// Starts behind the opening brace of one style and, unlike the group functions of RtfModule, also
// consumes the closing one. Formatting words are only collected here; ApplyStyle runs them later.
void RtfStyleSheet::parse(const QString &text, qsizetype &pos)
{
    int depth = 1;
    while (pos < text.size() && depth > 0) {
        const QChar c = text[pos++];
        if (c == u'\n' || c == u'\r' || c == u' ')
            continue;
        if (c == u'{') {
            ++depth;
        } else if (c == u'}') {
            --depth;
        } else if (c == u'\\') {
            Command command;
            command.parameter = 1;
            RtfModule::RtfParseCommand(text, pos, command.word, command.parameter);
            if (command.word == u"s")
                number = command.parameter;
            else if (command.word == u"sbasedon")
                basedOn = command.parameter;
            else if (command.word == u"*")
                RtfModule::RtfIgnoreGroup(text, pos, Bullets::Skip);
            else
                commands.append(command);
        } else {
            // The label has to begin with the character just read. It is no brace or backslash, so
            // RtfParseLabel takes at least this one and the loop moves on.
            --pos;
            RtfModule::RtfParseLabel(text, pos); // the style's name
        }
    }
}

// The target must not be null. A negative start counts as 0. PostProcess is called when the end of
// the text is reached, even with groups still open, but not after a refused PreProcess or a failed
// readNext.
void RtfParser::parse(const QString &text, int start, RtfTarget *target)
{
    m_target = target;
    m_text = text;
    m_pos = std::max(start, 0);
    if (!m_target->PreProcess())
        return;
    while (m_pos < m_text.size()) {
        if (!readNext())
            return;
    }
    m_target->PostProcess();
}

// Fails only on a closing brace that comes before any opening one.
bool RtfParser::readNext()
{
    const qsizetype start = m_pos;
    const QChar c = m_text[m_pos++];
    if (c == u'{') {
        // The copy lets a group inherit the formatting around it, and dropping the copy undoes
        // what the group changed.
        m_groups.push_back(m_groups.empty() ? Group() : m_groups.back());
    } else if (c == u'}') {
        if (m_groups.empty())
            return false;
        closeGroup();
    } else if (c == u'\\') {
        QString word;
        int parameter = 1;
        RtfModule::RtfParseCommand(m_text, m_pos, word, parameter);
        word = word.toLower();
        if (word == u"bin") {
            // RtfSkipData takes the space before the data itself; skipping it here as well could
            // swallow a byte of the data.
            RtfModule::RtfSkipData(m_text, m_pos, parameter);
        } else {
            skipDelimiter(m_text, m_pos, word);
            DoCommand(word, parameter);
        }
    } else if (isPlainText(c)) {
        // Collects up to the next special character, so that the target gets the text in one
        // piece.
        while (m_pos < m_text.size() && isPlainText(m_text[m_pos]))
            ++m_pos;
        m_target->write(m_text.mid(start, m_pos - start));
    }
    return true;
}

// Ends a group and returns to the state around it. The outermost group is never popped, so after
// the first opening brace m_groups.back() stays valid and surplus closing braces change nothing.
void RtfParser::closeGroup()
{
    if (m_groups.size() < 2) // the outermost state lasts as long as the document
        return;
    // A bullet is defined in a group of its own within the paragraph that it belongs to.
    const int bullet = m_groups.back().state.bullet;
    m_groups.pop_back();
    // Without this the bullet would be lost with the group that defined it.
    if (bullet != -1)
        m_groups.back().state.bullet = bullet;
    tellState();
}

void RtfParser::tellState()
{
    m_target->setState(m_groups.back().state, true);
}

// Commands before the first group have no state to act on and are dropped. The skipping branches
// leave the closing brace unread, so readNext still closes the group, and they do not tell the
// state.
void RtfParser::DoCommand(const QString &word, int parameter)
{
    if (m_groups.empty())
        return;
    if (word == u"*") {
        // If the group holds a \pn of its own, the skip stops there and readNext reads it as the
        // next command, so bullets in optional groups are found.
        RtfModule::RtfIgnoreGroup(m_text, m_pos, Bullets::Find);
    } else if (skippedGroups().contains(word)) {
        RtfModule::RtfIgnoreGroup(m_text, m_pos, Bullets::Skip);
    } else if (word == u"pntext") { // the bullet as text, for readers without bullets
        RtfModule::RtfIgnoreCommand(m_text, m_pos);
    } else if (applyFormat(word, parameter) || runFormat(word, parameter) || readDestination(word)
               || writeSymbol(word, parameter)) {
        // Also after a symbol or a destination, so the target may be told the same state
        // repeatedly.
        tellState();
    }
}

bool RtfParser::applyFormat(const QString &word, int parameter)
{
    RtfState &state = m_groups.back().state;
    // An unknown word yields a null pointer and falls through to the words that need the tables.
    if (const FormatAction action = formatActions().value(word)) {
        action(state, parameter);
        return true;
    }
    if (word == u"cf" || word == u"cb") {
        QColor &color = word == u"cf" ? state.textColor : state.backgroundColor;
        // Without a colour table each number means black.
        color = m_colors ? m_colors->getColor(parameter) : QColor(0, 0, 0);
        return true;
    }
    // Without a font table the word is not accepted and the font stays as it was.
    if ((word == u"f" || word == u"pnf") && m_fonts) {
        state.fontFamily = m_fonts->getFont(parameter);
        // The character set goes with the font, since it decides how escaped bytes are decoded.
        state.setEncoding(QStringLiteral("fcharset"), m_fonts->getCharset(parameter));
        return true;
    }
    return false;
}

bool RtfParser::runFormat(const QString &word, int parameter)
{
    Group &group = m_groups.back();
    if (word == u"s")
        ApplyStyle(parameter);
    else if (word == u"deff")
        m_defaultFont = parameter;
    else if (word == u"ansicpg")
        group.state.setEncoding(QStringLiteral("ansicp"), parameter);
    else if (word == u"ansi" || word == u"mac" || word == u"pc" || word == u"pca")
        group.state.setEncoding(word, 0);
    else if (word == u"uc")
        group.fallbackLength = parameter;
    else
        return word == u"rtf" || word == u"deflang";
    return true;
}

// Each reader goes on from the position behind the word and moves m_pos through its content. A
// second colour table replaces the first.
bool RtfParser::readDestination(const QString &word)
{
    if (word == u"fonttbl")
        readFontTable();
    else if (word == u"colortbl")
        m_colors.emplace().parse(m_text, m_pos);
    else if (word == u"stylesheet")
        ParseStyleSheet();
    else if (word == u"info")
        RtfModule::RtfIgnoreGroup(m_text, m_pos, Bullets::Skip);
    else if (word == u"pn")
        RtfModule::RtfParseBulletCommand(m_text, m_pos, m_groups.back().state);
    else
        return false;
    return true;
}

bool RtfParser::writeSymbol(const QString &word, int parameter)
{
    QString text = symbols().value(word);
    if (word == u"'") {
        text = readEscaped(parameter);
    } else if (word == u"u") {
        // Decoded before the fallback is passed, which is there for readers without Unicode and
        // would show the character twice.
        text = RtfState::DecodeUnicode(parameter);
        skipFallback();
    } else if (word == u"chdate" || word == u"chdpl" || word == u"chdpa") {
        text = QDate::currentDate().toString();
    } else if (word == u"chtime") {
        text = QTime::currentTime().toString();
    } else if (text.isEmpty()) {
        return false;
    }
    // Empty here means a known word without a result, such as a first byte whose partner is
    // missing; it still counts as handled.
    if (!text.isEmpty())
        m_target->write(text);
    return true;
}

// The second byte of a character may be an escaped one or a letter.
QString RtfParser::readEscaped(int firstByte)
{
    // A byte that stands alone is decoded at once. Otherwise the next character or escape is
    // joined to it: for \'83A the pair is 0x83 and the letter A, for \'88\'9f it is 0x88 and 0x9f.
    const RtfState &state = m_groups.back().state;
    QByteArray bytes(1, char(firstByte));
    if (!state.needsSecondByte(firstByte))
        return state.Decode(bytes);
    while (m_pos < m_text.size() && (m_text[m_pos] == u'\n' || m_text[m_pos] == u'\r'))
        ++m_pos; // breaks the lines of the file, not those of the text
    // A brace must stay for readNext, or the groups would no longer match; the first byte then
    // yields nothing.
    if (m_pos == m_text.size() || m_text[m_pos] == u'{' || m_text[m_pos] == u'}')
        return {};
    qsizetype end = m_pos + 1;
    QString second = m_text.mid(m_pos, 1);
    // Stays -1 unless an escape sets it, because RtfParseCommand leaves it alone for a symbol.
    int parameter = -1;
    if (second == u"\\") {
        // Works on a position of its own, so that a control word found here is still unread when
        // the method gives up.
        RtfModule::RtfParseCommand(m_text, end, second, parameter);
        if (second.isEmpty() || second[0].isLetter())
            return {}; // a command follows
    }
    m_pos = end;
    bytes += parameter >= 0 ? char(parameter) : second[0].toLatin1();
    return state.Decode(bytes);
}

void RtfParser::skipFallback()
{
    int left = m_groups.back().fallbackLength;
    while (left > 0 && m_pos < m_text.size()) {
        const QChar c = m_text[m_pos];
        if (c == u'{' || c == u'}')
            return;
        ++m_pos;
        if (c == u'\n' || c == u'\r')
            continue; // breaks the lines of the file, not those of the text
        --left;
        if (c != u'\\')
            continue;
        QString word;
        int parameter = 1;
        RtfModule::RtfParseCommand(m_text, m_pos, word, parameter);
        // The data belongs to the command and does not count on its own.
        if (word == u"bin")
            RtfModule::RtfSkipData(m_text, m_pos, parameter);
        else
            skipDelimiter(m_text, m_pos, word);
    }
}

void RtfParser::readFontTable()
{
    m_fonts.emplace();
    if (!m_fonts->parse(m_text, m_pos)) {
        // A table that could not be read is dropped, so that applyFormat does not look fonts up in
        // it.
        m_fonts.reset();
        return;
    }
    m_groups.back().state.fontFamily = m_fonts->getFont(m_defaultFont);
    // The table sits in a group of its own, whose state is dropped at its end, so the groups
    // around it must learn the character set as well.
    for (Group &group : m_groups) // the text that follows need not choose a font
        group.state.setEncoding(QStringLiteral("fcharset"), m_fonts->getCharset(m_defaultFont));
}

// Reads one style per group and passes over whatever lies between them.
void RtfParser::ParseStyleSheet()
{
    while (m_pos < m_text.size()) {
        const QChar c = m_text[m_pos++];
        if (c == u'{') {
            RtfStyleSheet style;
            style.parse(m_text, m_pos);
            // Of several styles with the same number the first one counts. The map holds positions
            // in m_styles, so it has to be filled before the style is appended.
            if (!m_styleWithNumber.contains(style.number))
                m_styleWithNumber.insert(style.number, m_styles.size());
            m_styles.append(style);
        } else if (c == u'}') {
            // Given back, so that readNext closes the group of the sheet.
            --m_pos;
            return;
        }
    }
}

void RtfParser::ApplyStyle(int number)
{
    // A damaged sheet may base styles on each other in a circle, or in a chain without end.
    constexpr qsizetype longestChain = 32;
    // Runs from the style to its most basic ancestor. An unknown number ends the chain, and if it
    // is the first one nothing is applied.
    QList<qsizetype> chain;
    while (chain.size() < longestChain) {
        const qsizetype index = m_styleWithNumber.value(number, -1);
        if (index < 0 || chain.contains(index))
            break;
        chain.append(index);
        number = m_styles[index].basedOn;
        if (number == RtfStyleSheet::none)
            break;
    }
    // Goes backwards, so the base comes first and the style itself has the last word: if style 2
    // is based on 1, the commands of 1 run and then those of 2 override them.
    for (auto index = chain.crbegin(); index != chain.crend(); ++index) {
        for (const RtfStyleSheet::Command &command : m_styles[*index].commands) {
            // Only formatting: other words would read on in the text or apply styles again.
            if (applyFormat(command.word.toLower(), command.parameter))
                tellState();
        }
    }
}
