/*
 * Turns each block of a QTextDocument into simple paragraph records and replays these as calls on
 * an RtfTarget. The records are normalised first: line breaks split a block, neighbouring runs of
 * equal state are joined, and blank paragraphs lose underline and bullet. The Exporter then works
 * one paragraph behind, because the mark between two paragraphs depends on both; finish writes the
 * mark that the last one may need. m_last and m_alignment mirror what a reader of the output takes
 * to be in force.
 */
#include "rtf/rtfexport.h"

#include "rtf/richtext.h"
#include "rtf/rtfstate.h"
#include "rtf/rtftarget.h"

#include <QTextBlock>
#include <QTextDocument>
#include <QTextList>

#include <algorithm>
#include <optional>

namespace
{

// Equals Qt::AlignLeft, and is what \pard sets in the parser.
constexpr int leftAligned = 1;

struct Run {
    QString text;
    RtfState state;
};

struct Paragraph {
    QList<Run> runs;
    RtfState emptyState; // formatting of a paragraph without characters
    bool isListItem = false;

    // True for a paragraph without runs too. The spaces of a blank paragraph are not written.
    bool isBlank() const
    {
        return std::all_of(runs.cbegin(), runs.cend(),
                           [](const Run &run) { return run.text.trimmed().isEmpty(); });
    }
};

RtfState stateOf(const QTextCharFormat &format, const QFont &defaultFont, int alignment)
{
    // What the format leaves open is filled in from the document's font.
    const QFont font = format.font().resolve(defaultFont);
    RtfState state;
    state.fontFamily = font.family();
    // pointSizeF is -1 for a font whose size is given in pixels.
    state.fontSize = font.pointSizeF() > 0 ? font.pointSizeF() : font.pixelSize();
    state.bold = font.bold();
    state.italic = font.italic();
    state.underline = font.underline();
    // Without a brush the text has no colour of its own, and the state keeps its initial one.
    if (format.foreground().style() != Qt::NoBrush)
        state.textColor = format.foreground().color().toRgb();
    state.alignment = alignment;
    return state;
}

void appendRun(Paragraph &paragraph, const QString &text, const RtfState &state)
{
    if (text.isEmpty())
        return;
    if (!paragraph.runs.isEmpty() && paragraph.runs.last().state.isEqual(state))
        paragraph.runs.last().text += text;
    else
        paragraph.runs.append({text, state});
}

// The paragraphs of one block: a line break within it counts as a paragraph mark.
QList<Paragraph> paragraphsOf(const QTextBlock &block, const QFont &defaultFont)
{
    // Keeps the horizontal flags only: 1 left, 2 right, 4 centre, 8 justified. Qt::AlignCenter,
    // 0x84, becomes 4.
    const int alignment = int(block.blockFormat().alignment() & 0xF);
    Paragraph next;
    next.isListItem = block.textList();
    next.emptyState = stateOf(block.charFormat(), defaultFont, alignment);
    QList<Paragraph> paragraphs {next};
    for (auto it = block.begin(); !it.atEnd(); ++it) {
        const RtfState state = stateOf(it.fragment().charFormat(), defaultFont, alignment);
        QString text = it.fragment().text();
        // Stands in the text for an image or another embedded object.
        text.remove(QChar::ObjectReplacementCharacter);
        const QStringList lines = text.split(QChar::LineSeparator);
        // The first piece continues the current paragraph, each further one opens a new one: "ab",
        // a separator and "cd" give two paragraphs, and a separator at the end gives an empty last
        // one.
        appendRun(paragraphs.last(), lines.first(), state);
        for (const QString &line : lines.mid(1)) {
            paragraphs.append(next);
            appendRun(paragraphs.last(), line, state);
        }
    }
    // Runs after the fragments, as only then is it known which paragraphs stayed blank.
    for (Paragraph &paragraph : paragraphs) {
        if (!paragraph.isBlank())
            continue;
        if (!paragraph.runs.isEmpty())
            paragraph.emptyState = paragraph.runs.first().state;
        paragraph.emptyState.underline = false; // blank lines are shown without
        paragraph.isListItem = false; // and without a bullet
    }
    return paragraphs;
}

// Writes the paragraphs of a document into a target, with their marks as ready RTF.
class Exporter
{
public:
    explicit Exporter(RtfTarget *target)
        : m_target(target)
    {
    }

    void add(const Paragraph &paragraph)
    {
        // Read before m_previous is replaced below.
        const bool afterItem = m_previous && m_previous->isListItem;
        if (m_previous)
            writeMark(paragraph);
        if (!paragraph.isBlank())
            writeText(paragraph);
        else if (afterItem)
            setState(paragraph.emptyState, false);
        // For writeMark this speaks of the paragraph before m_previous, so both change only after
        // mark and text are out.
        m_wasAfterItem = afterItem;
        m_previous = paragraph;
    }

    void finish()
    {
        // Without a mark of its own, a list item would not end and a last blank line not exist.
        if (m_previous && (m_previous->isListItem || (m_previous->isBlank() && !m_isFirst)))
            m_target->write(QStringLiteral("\\par "));
    }

private:
    // Ends m_previous, with the new paragraph deciding how. For an item A and plain paragraphs B
    // and C, A ends with \par\pard, which closes the list. B ends with \pard\par if it is left
    // aligned; otherwise with \par alone, since a \pard ahead of the mark would take B's alignment
    // away.
    void writeMark(const Paragraph &paragraph)
    {
        m_isFirst = false;
        QString mark = QStringLiteral("\\par ");
        if (m_previous->isListItem && !paragraph.isListItem)
            mark = QStringLiteral("\\par\\pard ");
        else if (m_wasAfterItem && !m_previous->isListItem && m_alignment == leftAligned)
            mark = QStringLiteral("\\pard\\par ");
        m_target->write(mark);
        if (mark.contains(QStringLiteral("\\pard")))
            resetAlignment();
    }

    void writeText(const Paragraph &paragraph)
    {
        bool opensItem = paragraph.isListItem;
        if (opensItem) {
            m_target->setBullet();
            resetAlignment();
        }
        for (const Run &run : paragraph.runs) {
            // The first run of an item states its format even if nothing changed, since the bullet
            // came in between.
            if (opensItem || !m_last || !m_last->isEqual(run.state))
                setState(run.state, true);
            opensItem = false;
            m_target->write(EscapeRtfText(run.text));
        }
    }

    // Without the paragraph flag the alignment does not count as told, so m_last keeps the one in
    // force and later comparisons stay true to the reader's view.
    void setState(const RtfState &state, bool paragraph)
    {
        m_target->setState(state, paragraph);
        m_last = state;
        if (paragraph)
            m_alignment = state.alignment;
        else
            m_last->alignment = m_alignment;
    }

    void resetAlignment()
    {
        m_alignment = leftAligned;
        if (m_last)
            m_last->alignment = leftAligned;
    }

    RtfTarget *m_target;
    std::optional<RtfState> m_last; // what the target was told last
    int m_alignment = leftAligned; // what readers take the current paragraph's to be
    std::optional<Paragraph> m_previous;
    bool m_wasAfterItem = false; // the paragraph before the previous one is a list item
    bool m_isFirst = true;
};

} // namespace

void ExportDocument(const QTextDocument &document, RtfTarget *target)
{
    // A target that refuses in PreProcess gets no further call, not even PostProcess.
    if (!target || !target->PreProcess())
        return;
    Exporter exporter(target);
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        for (const Paragraph &paragraph : paragraphsOf(block, document.defaultFont()))
            exporter.add(paragraph);
    }
    exporter.finish();
    target->PostProcess();
}
