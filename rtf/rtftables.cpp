/*
 * Keeps the font and colour tables of a document, reads them from RTF and writes them back. Both
 * parsers start just after the table's control word, move the caller's position along and stop on
 * the closing brace, so that the caller can end the group itself. Fonts are found by the number
 * they carry, colours by their place in the list. A writer fills the same tables entry by entry
 * through addFont and addColor, then takes the finished text from getString.
 */
#include "rtf/rtftables.h"

#include "rtf/rtfmodule.h"

#include <QFont>
#include <QStringList>

#include <algorithm>

namespace
{

struct FontClass {
    QStringList names; // a font belongs here when its name contains one of them
    QString family;
    int charset;
};

// The first matching row counts, so "HelveticaNeue" is a Helvetica.
const QList<FontClass> &fontClasses()
{
    // The parts are compared with regard to case and may stand anywhere in the name. Moving a row
    // changes the family and charset of names that fit more than one.
    static const QList<FontClass> classes = {
        {{"Arial", "Helvetica", "Optima"}, "fswiss", 77},
        {{"AmericanTypewriter",
          "Baskerville",
          "BigCaslon",
          "Cochin",
          "ComicSansMS",
          "Copperplate",
          "Didot",
          "Futura",
          "Geneva",
          "Georgia",
          "GillSans",
          "HelveticaNeue",
          "Herculanum",
          "LucidaGrande",
          "MarkerFelt",
          "Monaco",
          "Papyrus",
          "Trebuchet",
          "Verdana",
          "Zapfino"},
         "fnil",
         77},
        {{"HiraKakuPro", "HiraMaruPro", "HiraMinPro", "Osaka"}, "fnil", 78},
        {{"DFKaiShu-SB-Estd-BF", "Taipei", "LiGothicMed", "LiSungLight"}, "fnil", 79},
        {{"JCkg", "JCHEadA", "JCsmPC", "JCfg", "Seoul", "AppleGothic", "AppleMyungjo"}, "fnil", 80},
        {{"SIL-FangSong-Reg-Jian", "Beijing", "SIL-Hei-Med-Jian", "SIL-Kai-Reg-Jian",
          "SIL-Song-Reg-Jian", "STFangsong", "STHeiti", "STXihei", "STKaiti", "STSong"},
         "fnil",
         102},
        {{"BrushScriptMT"}, "fscript", 77},
        {{"Courier"}, "fmodern", 77},
        {{"Symbol"}, "ftech", 2},
        {{"Times"}, "froman", 77},
    };
    return classes;
}

// The keys serve a second purpose: RtfFont::parse accepts just these words as families, so a word
// added here is also recognised there.
const QHash<QString, QString> &substitutes()
{
    static const QHash<QString, QString> names = {
        {"froman", "Times"},   {"fswiss", "Helvetica"},     {"fmodern", "Courier"},
        {"fscript", "Script"}, {"fdecor", "Zapf Chancery"}, {"ftech", "Symbol"},
        {"fnil", "Geneva"},
    };
    return names;
}

bool isUsable(const QString &family)
{
    return !family.isEmpty() && QFont(family).family() == family;
}

} // namespace

void RtfFont::append(const Entry &entry)
{
    // Where a number comes twice, the first entry keeps it. The size is taken before the entry is
    // appended, so it is the index the entry is about to get.
    if (!m_firstWithNumber.contains(entry.number))
        m_firstWithNumber.insert(entry.number, m_entries.size());
    m_entries.append(entry);
}

// The pointer leads into the list and holds only until the next append.
const RtfFont::Entry *RtfFont::find(int number) const
{
    const auto place = m_firstWithNumber.constFind(number);
    return place == m_firstWithNumber.cend() ? nullptr : &m_entries[*place];
}

void RtfFont::addFont(const QString &name)
{
    const auto &classes = fontClasses();
    const auto match = std::find_if(classes.cbegin(), classes.cend(), [&name](const FontClass &c) {
        return std::any_of(c.names.cbegin(), c.names.cend(),
                           [&name](const QString &part) { return name.contains(part); });
    });
    const bool found = match != classes.cend();
    // In a new table "Times New Roman" matches the Times row and becomes number 1 with froman and
    // charset 77. A name that fits no row gets fnil and charset 0.
    append({found ? match->charset : 0, found ? match->family : QStringLiteral("fnil"), count() + 1,
            name});
}

int RtfFont::getId(const QString &name) const
{
    const auto entry = std::find_if(m_entries.cbegin(), m_entries.cend(),
                                    [&name](const Entry &e) { return e.name == name; });
    return entry == m_entries.cend() ? -1 : entry->number;
}

int RtfFont::getCharset(int number) const
{
    const Entry *entry = find(number);
    return entry ? entry->charset : -1;
}

QString RtfFont::getFont(int number) const
{
    // The entry's own name comes first, then the substitute for its family word. An entry that was
    // never given a name or family holds single spaces: the trimmed name is empty, the family has
    // no substitute, and the result is System.
    if (const Entry *entry = find(number)) {
        const QString name = entry->name.trimmed();
        if (isUsable(name))
            return name;
        const QString substitute = substitutes().value(entry->family);
        if (isUsable(substitute))
            return substitute;
    }
    return QStringLiteral("System");
}

QString RtfFont::getString() const
{
    // A table with just Times gives {\fonttbl{\f1\fcharset77\froman Times;}}. Charset 0 is left
    // out like -1, so it reads back as -1.
    QString text = QStringLiteral("{\\fonttbl");
    for (const Entry &entry : m_entries) {
        text += QStringLiteral("{\\f") + QString::number(entry.number);
        if (entry.charset > 0)
            text += QStringLiteral("\\fcharset") + QString::number(entry.charset);
        if (!entry.family.isEmpty())
            text += u'\\' + entry.family;
        text += u' ' + entry.name + QStringLiteral(";}");
    }
    return text + u'}';
}

// Appends to the entries already there. An entry starts at \f and not at a brace, so a table that
// lists its fonts without inner groups is read as well; the words and the name that follow go to
// the last entry, and are passed over while there is none.
bool RtfFont::parse(const QString &text, qsizetype &pos)
{
    int depth = 1;
    while (pos < text.size()) {
        const QChar c = text[pos++];
        if (c == u'\n' || c == u'\r')
            continue;
        if (c == u'\\') {
            QString word;
            int number = 0;
            RtfModule::RtfParseCommand(text, pos, word, number);
            word = word.toLower();
            if (word == u"f") {
                Entry entry;
                entry.number = number;
                append(entry);
            } else if (!m_entries.isEmpty() && word == u"fcharset") {
                m_entries.last().charset = number;
            } else if (!m_entries.isEmpty() && substitutes().contains(word)) {
                m_entries.last().family = word;
            }
        } else if (c == u'{') {
            // Depth 1 is the table and depth 2 one font, so anything deeper is no part of the
            // name.
            if (++depth > 2) // a panose or an alternative name
                RtfModule::RtfIgnoreGroup(text, pos, RtfModule::Bullets::Skip);
        } else if (c == u'}') {
            if (--depth == 0) {
                // The brace is given back, because it closes the group that the caller opened.
                --pos;
                return true;
            }
        } else {
            // The character just read is the first of the name, so it goes back before the label
            // is read.
            --pos;
            const QString name = RtfModule::RtfParseLabel(text, pos).trimmed();
            if (!m_entries.isEmpty())
                m_entries.last().name = name;
        }
    }
    return false;
}

QColor RtfColor::getColor(int number) const
{
    return m_colors.value(number, QColor(0, 0, 0));
}

QString RtfColor::getString() const
{
    QString text = QStringLiteral("{\\colortbl");
    for (const QColor &color : m_colors) {
        text += QStringLiteral("\\red%1\\green%2\\blue%3;")
                    .arg(color.red())
                    .arg(color.green())
                    .arg(color.blue());
    }
    return text + u'}';
}

void RtfColor::parse(const QString &text, qsizetype &pos)
{
    m_colors.clear();
    int red = 0;
    int green = 0;
    int blue = 0;
    while (pos < text.size()) {
        const QChar c = text[pos++];
        // The components keep their values after the semicolon; the check at the closing brace
        // relies on that. A semicolon before any component adds black, so a table that opens with
        // an empty entry has black as number 0.
        if (c == u';') {
            addColor(QColor(red, green, blue));
        } else if (c == u'\\') {
            QString word;
            int number = 0;
            RtfModule::RtfParseCommand(text, pos, word, number);
            word = word.toLower();
            number = std::clamp(number, 0, 255);
            if (word == u"red")
                red = number;
            else if (word == u"green")
                green = number;
            else if (word == u"blue")
                blue = number;
        } else if (c == u'{') {
            RtfModule::RtfIgnoreGroup(text, pos, RtfModule::Bullets::Skip);
            // No depth is counted here, so the brace that ends the skipped group must be passed at
            // once, or it would end the table. The limit keeps the position inside a text that
            // breaks off.
            pos = std::min(pos + 1, text.size());
        } else if (c == u'}') {
            // Takes in a last colour that lacks its semicolon. After \red255\green0\blue0; the
            // components still equal the last entry and nothing is added twice.
            const QColor last(red, green, blue);
            if (m_colors.isEmpty() || m_colors.last() != last)
                addColor(last);
            --pos;
            return;
        }
    }
}
