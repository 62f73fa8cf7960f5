/*
 * Builds an RTF document from a stream of states and text, writing a control word only where the
 * new state differs from the last. The body grows first while fonts and colours enter their tables
 * at first use, so PostProcess can put the header and the complete tables in front of it.
 * PreProcess must come first: without the tables, setState and setBullet do nothing. A bullet
 * waits until the next setState, which opens its paragraph.
 */
#include "rtf/rtfwriter.h"

namespace
{

constexpr int leftAligned = 1;
constexpr int neverWritten = -1;

QString alignmentWord(int alignment)
{
    switch (alignment) {
    case 0:
    case leftAligned:
        return QStringLiteral("\\ql");
    case 2:
        return QStringLiteral("\\qr");
    case 4:
        return QStringLiteral("\\qc");
    case 8:
        return QStringLiteral("\\qj");
    default:
        return {};
    }
}

} // namespace

bool RtfWriter::PreProcess()
{
    m_output.clear();
    m_body.clear();
    m_fonts.emplace();
    m_colors.emplace();
    return true;
}

bool RtfWriter::PostProcess()
{
    m_output = QStringLiteral("{\\rtf1\\ansi\\ansicpg1252\\deff0\\deftab720\\deflang1033");
    if (m_fonts)
        m_output += m_fonts->getString() + m_colors->getString();
    m_output += m_body + u'}';
    m_fonts.reset();
    m_colors.reset();
    m_last.reset();
    return true;
}

void RtfWriter::setState(const RtfState &state, bool paragraph)
{
    if (!m_fonts)
        return;
    // Thus a centred item after a centred paragraph gets its \qc again, which the \pard has
    // undone. This must run before the pending text is cleared.
    if (m_last && !m_pendingBullet.isEmpty())
        m_last->alignment = leftAligned; // the opening holds a \pard
    QString control = m_pendingBullet;
    m_pendingBullet.clear();

    // Without a last state everything differs, so the first call sets out the whole format.
    const auto differs = [this, &state](auto member) {
        return !m_last || (*m_last).*member != state.*member;
    };
    if (paragraph && differs(&RtfState::alignment))
        control += alignmentWord(state.alignment);
    if (differs(&RtfState::fontFamily))
        control += fontWord(state.fontFamily);
    // RTF counts font sizes in half points: 10.5 becomes \fs21.
    if (differs(&RtfState::fontSize))
        control += QStringLiteral("\\fs") + QString::number(int(state.fontSize * 2));
    if (differs(&RtfState::textColor))
        control += colorWord(state.textColor);
    if (differs(&RtfState::bold))
        control += state.bold ? QStringLiteral("\\b") : QStringLiteral("\\b0");
    if (differs(&RtfState::italic))
        control += state.italic ? QStringLiteral("\\i") : QStringLiteral("\\i0");
    if (differs(&RtfState::underline))
        control += state.underline ? QStringLiteral("\\ul") : QStringLiteral("\\ulnone");
    if (differs(&RtfState::expansion))
        control += QStringLiteral("\\expnd") + QString::number(int(state.expansion * 4));
    if (differs(&RtfState::outline) && state.outline)
        control += QStringLiteral("\\outl");
    if (differs(&RtfState::shadow) && state.shadow)
        control += QStringLiteral("\\shad");
    // The space ends the last control word; without it, text that starts with a letter or digit
    // would become part of that word.
    if (!control.isEmpty())
        m_body += control + u' ';

    const int writtenAlignment = m_last ? m_last->alignment : neverWritten;
    m_last = state;
    // Alignment is written for paragraphs only, so otherwise the last written one is kept. The
    // next paragraph then still sees the difference; -1 differs from any real alignment.
    if (!paragraph)
        m_last->alignment = writtenAlignment;
}

QString RtfWriter::fontWord(const QString &family)
{
    if (m_fonts->getId(family) < 0)
        m_fonts->addFont(family);
    return QStringLiteral("\\f") + QString::number(m_fonts->getId(family));
}

QString RtfWriter::colorWord(const QColor &color)
{
    if (m_colors->getId(color) < 0)
        m_colors->addColor(color);
    return QStringLiteral("\\cf") + QString::number(m_colors->getId(color));
}

void RtfWriter::write(const QString &text)
{
    for (const QChar c : text) {
        // "a\r\nb" becomes "a\par b", one paragraph mark for the pair.
        if (c == u'\r')
            m_body += QStringLiteral("\\par ");
        else if (c != u'\n')
            m_body += c;
    }
    if (m_last && text.contains(QStringLiteral("\\pard")))
        m_last->alignment = leftAligned;
}

void RtfWriter::setBullet()
{
    if (!m_fonts)
        return;
    const QString symbol = fontWord(QStringLiteral("Symbol"));
    // Cuts off the \f: as third font, Symbol gives "\f3", and the bullet needs the bare 3 twice.
    const QString number = symbol.mid(2);
    m_pendingBullet = QStringLiteral("\\pard{\\pntext\\f") + number
        + QStringLiteral("\\'B7\\tab}{\\*\\pn\\pnlvlblt\\pnf") + number
        + QStringLiteral("\\pnindent200{\\pntxtb\\'B7}}\\fi-200\\li200");
}
