#include "viewer/pages/htmltext.h"

#include "album/webpage.h"

#include <QColor>
#include <QHash>
#include <QList>
#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <utility>

const QString HtmlText::Command = QStringLiteral("*");

namespace
{

// The browser lays out pages within these limits in about a second at most.
constexpr qsizetype MostText = 256 * 1024;
constexpr int MostElements = 5000;
constexpr double MostWork = 100'000; // an element outside all tables counts 1
constexpr double WorkOfLetter = 0.02;
constexpr double MostStyleWork = 4e6; // each rule looks at each element and all around it
constexpr int MostPictures = 500;
constexpr int LongestWord = 10'000;

// A point is larger than a pixel on web pages only.
QString inPixels(const QString &styles)
{
    static const QRegularExpression points(R"(([0-9.]+)pt\b)",
                                           QRegularExpression::CaseInsensitiveOption);
    QString result;
    qsizetype copied = 0;
    for (auto found = points.globalMatch(styles); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        result += styles.sliced(copied, match.capturedStart() - copied);
        result += QString::number(match.captured(1).toDouble() * 4 / 3) + "px";
        copied = match.capturedEnd();
    }
    return result + styles.sliced(copied);
}

using Attributes = QList<std::pair<QString, QString>>; // names in lower case, values as written

struct Tag {
    QString name; // lower case
    bool isEnd = false;
    Attributes attributes;

    const QString *find(const char *attribute) const
    {
        for (const auto &[key, value] : attributes) {
            if (key == QLatin1StringView(attribute))
                return &value;
        }
        return nullptr;
    }
    int number(const char *attribute) const
    {
        const QString *const value = find(attribute);
        return value ? std::max(1, value->toInt()) : 1;
    }
};

// "FFFFFF" is a colour, too.
QString colourOf(const QString &value)
{
    const QColor named(value);
    const QColor colour = named.isValid() ? named : QColor(u'#' + value);
    return colour.isValid() ? colour.name() : QString();
}

class Filter
{
public:
    explicit Filter(const QString &page)
        : m_page(page)
    {
    }

    HtmlText run()
    {
        while (m_place < m_page.size() && m_textLength < MostText) {
            if (m_page.at(m_place) != u'<')
                takeLetter();
            else if (startsWith(u"<!--"))
                skipBehind(u"-->");
            else if (startsWith(u"<!") || startsWith(u"<?"))
                skipBehind(u">");
            else
                takeTag();
        }
        if (double(m_rules) * m_elements * m_mostOpen <= MostStyleWork)
            m_result.styleSheet += m_styles;
        return std::move(m_result);
    }

private:
    bool startsWith(QStringView text) const
    {
        return QStringView(m_page).sliced(m_place).startsWith(text);
    }

    void skipBehind(QStringView text)
    {
        const qsizetype found = m_page.indexOf(text, m_place);
        m_place = found < 0 ? m_page.size() : found + text.size();
    }

    // A letter written by its name counts, and stays, as one.
    void takeLetter()
    {
        constexpr qsizetype LongestName = 10;
        qsizetype length = 1;
        if (m_page.at(m_place) == u'&') {
            const QStringView rest = QStringView(m_page).sliced(m_place);
            length = std::max(length,
                              rest.first(std::min(rest.size(), LongestName + 1)).indexOf(u';') + 1);
        }
        m_wordLength = m_page.at(m_place).isSpace() ? 0 : m_wordLength + 1;
        m_isBehindParagraph &= m_wordLength == 0;
        if (m_wordLength > LongestWord && !m_page.at(m_place).isLowSurrogate()) {
            m_result.html += u' ';
            m_wordLength = 1;
        }
        m_result.html += QStringView(m_page).sliced(m_place, length);
        m_place += length;
        ++m_textLength;
        canAfford(WorkOfLetter);
    }

    void takeTag()
    {
        const qsizetype start = m_place + 1;
        const bool isEnd = start < m_page.size() && m_page.at(start) == u'/';
        qsizetype end = start + isEnd;
        while (end < m_page.size() && (m_page.at(end).isLetterOrNumber() || m_page.at(end) == u':'))
            ++end;
        Tag tag {m_page.sliced(start + isEnd, end - start - isEnd).toLower(), isEnd, {}};
        if (tag.name.isEmpty() || !tag.name.at(0).isLetter()) {
            m_result.html += QStringLiteral("&lt;");
            ++m_place;
            return;
        }
        m_place = end;
        readAttributes(tag);
        if (!isEnd && skipContent(tag.name))
            return;
        if (tag.name == u"style" && !isEnd)
            takeStyles();
        else if (tag.name != u"style" && isAffordable(tag)
                 && (tag.name != u"img" || ++m_images <= MostPictures))
            write(tag);
    }

    // A page may end anywhere, also within a tag.
    void pass() { m_place = std::min(m_place + 1, m_page.size()); }

    void readAttributes(Tag &tag)
    {
        const auto skip = [this](auto belongs) {
            const qsizetype start = m_place;
            while (m_place < m_page.size() && belongs(m_page.at(m_place)))
                ++m_place;
            return m_page.sliced(start, m_place - start);
        };
        const auto isSpace = [](QChar c) { return c.isSpace(); };
        for (skip(isSpace); m_place < m_page.size() && m_page.at(m_place) != u'>'; skip(isSpace)) {
            const QString name =
                skip([](QChar c) { return !c.isSpace() && c != u'=' && c != u'>' && c != u'/'; });
            skip(isSpace);
            QString value;
            if (m_place < m_page.size() && m_page.at(m_place) == u'=') {
                pass();
                skip(isSpace);
                const QChar quote = m_place < m_page.size() ? m_page.at(m_place) : QChar();
                if (quote == u'"' || quote == u'\'') {
                    pass();
                    value = skip([quote](QChar c) { return c != quote; });
                    pass();
                } else {
                    value = skip([](QChar c) { return !c.isSpace() && c != u'>'; });
                }
            } else if (name.isEmpty()) {
                pass(); // a stray "/"
            }
            if (!name.isEmpty())
                tag.attributes.append({name.toLower(), value});
        }
        pass();
    }

    bool skipContent(const QString &name)
    {
        if (name != u"script" && name != u"select" && name != u"textarea" && name != u"title")
            return false;
        const qsizetype end = m_page.indexOf("</" + name, m_place, Qt::CaseInsensitive);
        m_place = end < 0 ? m_page.size() : end;
        skipBehind(u">");
        return true;
    }

    void takeStyles()
    {
        const qsizetype found = m_page.indexOf(u"</style", m_place, Qt::CaseInsensitive);
        const qsizetype end = found < 0 ? m_page.size() : found;
        const QString styles = m_page.sliced(m_place, end - m_place);
        m_rules += styles.count('{') + styles.count(',');
        m_styles += inPixels(styles) + u'\n';
        m_textLength += styles.size();
        m_place = end;
        skipBehind(u">");
    }

    // At least as many elements as the browser has open. Of these tags one ends the other.
    void countOpen(const Tag &tag)
    {
        static const QStringList neverNested {"p",  "li", "dt", "dd", "td",
                                              "th", "tr", "br", "hr", "img"};
        int &open = m_open[tag.name];
        const int change = !tag.isEnd ? 1 : open > 0 ? -1 : 0;
        open += change;
        if (!neverNested.contains(tag.name))
            m_openElements += change;
        m_mostOpen = std::max(m_mostOpen, m_openElements);
    }

    // The browser measures what is in a table again for each table around it. When its time is used
    // up, all tables end, and the text goes on without tags.
    bool canAfford(double work)
    {
        m_work += std::ldexp(work, m_tables);
        if (m_work > MostWork && m_tables > 0) {
            m_result.html += QStringLiteral("</table>").repeated(m_tables);
            m_tables = 0; // no tag follows
        }
        return m_work <= MostWork;
    }

    bool isAffordable(const Tag &tag)
    {
        if (m_work > MostWork || m_elements > MostElements)
            return false;
        countOpen(tag);
        m_tables = m_open.value("table");
        if (tag.isEnd)
            return true;
        ++m_elements;
        const double cells = double(tag.number("colspan")) * tag.number("rowspan");
        return canAfford(cells);
    }

    // The browser puts a picture that follows a paragraph into its last line.
    void beginLine(const Tag &tag)
    {
        static const QRegularExpression paragraph(
            "^(p|div|center|h[1-6]|[uod]l|pre|blockquote|address)$");
        if (paragraph.match(tag.name).hasMatch())
            m_isBehindParagraph = tag.isEnd;
        else if (m_isBehindParagraph && tag.name == u"img")
            m_result.html += "<div>";
        if (tag.name == u"img" || tag.name == u"br")
            m_isBehindParagraph = false;
    }

    void write(const Tag &tag)
    {
        beginLine(tag);
        m_result.html += (tag.isEnd ? "</" : "<") + tag.name;
        const bool isLink = tag.name == u"a" && tag.find("href");
        if (tag.name == u"a")
            m_isInLink = isLink && !tag.isEnd;
        if (tag.name == u"body")
            takeColours(tag);
        for (const auto &[name, value] : tag.attributes) {
            if (name == u"background" || (name == u"src" && tag.name == u"img"))
                writeAttribute(name, addPicture({DecodeHtmlValue(value), name == u"background"}));
            else if (name.endsWith(u"color"))
                writeAttribute(name, colourOf(value));
            else if (name == u"style")
                writeAttribute(name, inPixels(value));
            else if (name != u"title" && name != u"src" && !name.startsWith(u"on"))
                writeAttribute(name, value);
        }
        const QString *const target = tag.find("target");
        if (isLink)
            writeAttribute("title", target && !target->isEmpty() ? *target : "_self");
        else if (tag.find("onclick") && !m_isInLink)
            writeAttribute("title", HtmlText::Command);
        m_result.html += u'>';
    }

    void writeAttribute(const QString &name, QString value)
    {
        m_result.html += ' ' + name + "=\"" + value.replace('"', "&quot;") + '"';
    }

    QString addPicture(const HtmlText::Picture &picture)
    {
        qsizetype place = m_result.pictures.indexOf(picture);
        if (place < 0 && m_result.pictures.size() < MostPictures) {
            place = m_result.pictures.size();
            m_result.pictures.append(picture);
        }
        return place < 0 ? QString() : QString::number(place);
    }

    void takeColours(const Tag &body)
    {
        for (const auto &[attribute, element] :
             {std::pair("text", "body"), std::pair("link", "a:link")}) {
            const QString *const value = body.find(attribute);
            const QString colour = value ? colourOf(*value) : QString();
            if (!colour.isEmpty())
                m_result.styleSheet += element + (" { color: " + colour + " } ");
        }
    }

    const QString &m_page;
    qsizetype m_place = 0;
    HtmlText m_result;
    qsizetype m_textLength = 0;
    QString m_styles;
    qsizetype m_rules = 0;
    int m_wordLength = 0;
    int m_elements = 0;
    int m_images = 0;
    double m_work = 0;
    QHash<QString, int> m_open; // elements by name
    int m_openElements = 0;
    int m_mostOpen = 1;
    int m_tables = 0; // that are open
    bool m_isInLink = false;
    bool m_isBehindParagraph = false; // without a text since
};

} // namespace

HtmlText HtmlForBrowser(const QByteArray &bytes)
{
    const QString page = DecodeWebText(bytes, bytes);
    return Filter(page).run();
}
