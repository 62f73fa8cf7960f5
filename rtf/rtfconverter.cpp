/*
 * Writes runs of text as HTML paragraphs and lists of one item each, with a styled span for each
 * run. write only gathers text; setState writes it out in the old format before taking the new
 * one, and PostProcess writes the rest and wraps the body around it. Flags kept between calls tell
 * WriteBuffer whether a paragraph, an item or an end tag is still open, since one paragraph may
 * come in several runs.
 */
#include "rtf/rtfconverter.h"

#include <QRegularExpression>

#include <algorithm>
#include <iterator>
#include <utility>

namespace
{

constexpr int largestSize = 1638; // points, as in other programs; a glyph has to fit into memory

QString alignmentAttribute(int alignment)
{
    switch (alignment) {
    case 2:
        return QStringLiteral(" align=\"right\"");
    case 4:
        return QStringLiteral(" align=\"center\"");
    case 8:
        return QStringLiteral(" align=\"justify\"");
    default:
        return {};
    }
}

// A font name as a style value: in quotation marks where a plain word would be misread.
QString familyValue(QString name)
{
    // "Times New Roman" passes as it is; a name that begins with a digit or holds a comma is
    // quoted.
    static const QRegularExpression plainName(
        QStringLiteral("^\\p{L}[\\p{L}\\d_-]*( [\\p{L}\\d_-]+)*$"));
    if (plainName.match(name).hasMatch())
        return name;
    // Backslashes first, or those put before the quotation marks would be doubled.
    name.replace(u'\\', QStringLiteral("\\\\")).replace(u'\'', QStringLiteral("\\'"));
    return u'\'' + name.toHtmlEscaped() + u'\'';
}

QString span(const RtfState &state, const QString &text)
{
    // Size 0 becomes 1, size 2000 becomes 1638.
    const int size = std::clamp(int(state.fontSize), 1, largestSize);
    QString span = QStringLiteral("<span style=\"font-size:") + QString::number(size)
        + QStringLiteral("pt;font-family:") + familyValue(state.fontFamily);
    if (state.bold)
        span += QStringLiteral(";font-weight:600");
    if (state.italic)
        span += QStringLiteral(";font-style:italic");
    // Empty text stands for an empty paragraph; its blank below must not show a line.
    if (state.underline && !text.isEmpty())
        span += QStringLiteral(";text-decoration:underline");
    if (state.textColor != QColor(0, 0, 0))
        span += QStringLiteral(";color:") + state.textColor.name();
    span += QStringLiteral("\">");
    for (const QChar c : text.isEmpty() ? QStringLiteral(" ") : text) {
        if (c == u'&')
            span += QStringLiteral("&amp;");
        else if (c == u'<')
            span += QStringLiteral("&lt;");
        else if (c == u'>')
            span += QStringLiteral("&gt;");
        else
            span += c;
    }
    return span + QStringLiteral("</span>");
}

// Control characters, and those that QTextDocument keeps for its own structure.
bool isReserved(QChar c)
{
    // CR and LF stay, as WriteBuffer knows the end of a paragraph by them.
    return (c < u' ' && c != u'\t' && c != u'\r' && c != u'\n') || c == QChar::ParagraphSeparator
        || c == QChar::ObjectReplacementCharacter || (c >= QChar(0xFDD0) && c <= QChar(0xFDEF));
}

} // namespace

bool RtfConverter::PreProcess()
{
    m_state = RtfState();
    return true;
}

bool RtfConverter::PostProcess()
{
    WriteBuffer();
    m_output = QStringLiteral("<html><head><meta name=\"qrichtext\" content=\"1\"/></head>"
                              "<body style=\"font-size:13pt;font-family:MS Shell Dlg\">")
        + m_output + QStringLiteral("</body></html>");
    return true;
}

void RtfConverter::write(const QString &text)
{
    std::remove_copy_if(text.cbegin(), text.cend(), std::back_inserter(m_buffer), isReserved);
}

void RtfConverter::setState(const RtfState &state, bool)
{
    WriteBuffer();
    m_state = state;
}

void RtfConverter::WriteBuffer()
{
    QString text = std::exchange(m_buffer, {});
    if (text.isEmpty())
        return;
    const bool bulleted = m_state.bullet != -1;
    const bool ends = text.endsWith(QStringLiteral("\r\n"));
    if (ends)
        text.chop(2);

    const bool opens = !m_paragraphOpen;
    // A bulleted paragraph that is empty gets no item and becomes a plain one holding a blank.
    const bool opensItem = bulleted && !text.isEmpty() && !m_listItemOpen;
    m_paragraphOpen = !ends;
    const QString alignment = alignmentAttribute(m_state.alignment);
    if (opensItem) {
        if (m_endTagMissing) // a list within a paragraph would take over its alignment
            m_output += QStringLiteral("</p>");
        m_output += QStringLiteral("<ul type=\"disc\"><li") + alignment + u'>';
        m_endTagMissing = false;
    } else if (opens) {
        m_output += QStringLiteral("<p") + alignment + u'>';
        // With the runs "a" and "b\r\n" the end tag stays unwritten, as the second run opens
        // nothing. HTML lets the next paragraph close this one, but before a list the tag is
        // written above.
        m_endTagMissing = !ends;
    }
    m_listItemOpen |= opensItem;
    if (opens || !text.isEmpty()) // else a paragraph mark on its own
        m_output += span(m_state, text);
    if (!ends)
        return;
    if (m_listItemOpen)
        m_output += QStringLiteral("</li></ul>");
    else if (opens)
        m_output += QStringLiteral("</p>\r\n");
    m_listItemOpen = false;
}
