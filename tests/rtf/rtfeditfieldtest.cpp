/*
 * Checks what RtfEditField writes as RTF and whether it reads the same back. Both tests build
 * documents with fill() from plain lists of Line and Run. saves() compares the RTF of small
 * documents with texts written by hand, while comesBackUnchanged() sends random ones through
 * saveText(), RichTextFromRtf() and load(). There describe() reduces the documents to what has to
 * survive.
 */
#include "rtf/rtfeditfield.h"
#include "rtf/richtext.h"

#include <QRandomGenerator>
#include <QTest>
#include <QTextBlock>
#include <QTextList>

namespace
{

// An "s" in the format makes the text 31 points instead of 12. The digit is an index into families
// and must come last; an empty format means the first font in plain 12 points.
struct Run {
    QString text;
    QString format = {}; // any of "biur" and a digit for the font
};

struct Line {
    QList<Run> runs;
    Qt::Alignment alignment = Qt::AlignLeft;
    bool isItem = false;
};

// The last name has characters with a meaning in markup, and two of the names contain digits,
// which must not be mixed up with those of RTF commands.
const QStringList families {
    "Helvetica", "Times", "Liberation Sans", "C059", "Noto Sans 2 Mono", "04b_03 (R&D) O'Hara"};

QTextCharFormat charFormat(const QString &format)
{
    QTextCharFormat result;
    // "sr3" ends in 3 and gives "C059". Without a digit at the end the index would be -1.
    result.setFontFamilies({families[format.isEmpty() ? 0 : format.back().digitValue()]});
    result.setFontPointSize(format.contains('s') ? 31 : 12);
    result.setFontWeight(format.contains('b') ? QFont::Bold : QFont::Normal);
    result.setFontItalic(format.contains('i'));
    result.setFontUnderline(format.contains('u'));
    if (format.contains('r'))
        result.setForeground(QColor(255, 0, 85));
    return result;
}

void fill(RtfEditField &field, const QList<Line> &lines)
{
    field.load({});
    QTextCursor cursor(field.document());
    for (const Line &line : lines) {
        // An empty document already has one block, which serves the first line. Later blocks get a
        // fresh format, or they would inherit the list and the alignment of the line before.
        if (&line != &lines.first())
            cursor.insertBlock(QTextBlockFormat(), charFormat({}));
        // Each item starts a list of its own, so two items in a row are two lists of one.
        if (line.isItem)
            cursor.createList(QTextListFormat::ListDisc);
        QTextBlockFormat format;
        format.setAlignment(line.alignment);
        // Membership in a list is part of the block's format; merging keeps it, where setting a
        // new format would drop it.
        cursor.mergeBlockFormat(format);
        for (const Run &run : line.runs)
            cursor.insertText(run.text, charFormat(run.format));
    }
}

// What a reader sees: one line per paragraph with its alignment, bullet and formatted runs.
QString describe(const QTextDocument &document)
{
    QString text;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        // Blank lines count only as line breaks: their alignment, bullet and spaces are not
        // compared.
        const bool isBlank = block.text().trimmed().isEmpty();
        if (!isBlank) {
            // The lower bits tell the horizontal alignment: 1 left, 2 right, 4 centred, 8
            // justified. A centred item with a bold "a" reads "4*[Helvetica 12b #000000]a".
            text += QString::number(block.blockFormat().alignment() & 0xF);
            text += block.textList() ? "*" : "";
        }
        QString last;
        for (auto it = block.begin(); !isBlank && !it.atEnd(); ++it) {
            const QTextCharFormat format = it.fragment().charFormat();
            const QFont font = format.font();
            const QString look =
                QStringLiteral("[%1 %2%3%4%5 %6]")
                    .arg(font.family())
                    .arg(font.pointSize())
                    .arg(font.bold() ? "b" : "", font.italic() ? "i" : "",
                         font.underline() ? "u" : "", format.foreground().color().name());
            // The look is written only where it changes, so it does not matter if one document
            // splits equal text into more fragments than the other.
            text += (look == last ? QString() : look) + it.fragment().text();
            last = look;
        }
        text += '\n';
    }
    return text;
}

QList<Line> randomLines(QRandomGenerator &random)
{
    // Chosen to be mistaken for RTF or HTML, or to be lost: braces, backslashes, tags, entities,
    // runs of blanks, a no-break space and a character that takes two UTF-16 units.
    static const QStringList words {"a",
                                    " b ",
                                    "C:\\new{1}",
                                    "</div>",
                                    "\t",
                                    "&amp; <b>",
                                    u"\u00FC\u20AC"_qs,
                                    u"\U0001F600"_qs,
                                    u"\u00A0x"_qs,
                                    "  two  blanks ",
                                    "\\par"};
    const QStringList formats {"0", "b0", "bi1", "u2", "sr3", "4", "5"};
    // The upper bound is exclusive: one to five lines, and below up to three runs in each, so
    // lines without text occur too.
    QList<Line> lines(random.bounded(1, 6));
    for (Line &line : lines) {
        line.isItem = random.bounded(3) == 0;
        line.alignment = QList<Qt::Alignment> {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight,
                                               Qt::AlignJustify}[random.bounded(4)];
        // The braces around the new run fix the order of the two random calls, word before format,
        // so a seed gives the same lines with each compiler.
        for (int runs = random.bounded(4); runs > 0; --runs)
            line.runs.append(
                {words[random.bounded(words.size())], formats[random.bounded(formats.size())]});
    }
    return lines;
}

} // namespace

class RtfEditFieldTest : public QObject
{
    Q_OBJECT
private slots:
    void saves_data()
    {
        QTest::addColumn<QList<Line>>("lines");
        QTest::addColumn<QString>("body");
        const auto row = [](auto rule, const QList<Line> &lines, const QString &body) {
            QTest::newRow(rule) << lines << body;
        };
        // Stands before each list item. Its bullet uses \f1, so the text after it starts with \f2
        // in the rows below.
        const QString bullet =
            R"(\pard{\pntext\f1\'B7\tab}{\*\pn\pnlvlblt\pnf1\pnindent200{\pntxtb\'B7}}\fi-200\li200)";
        // RTF counts font sizes in half points, so 24 is 12 points. Later runs name only what
        // differs, which is why this appears once in a body.
        const QString first = R"(\fs24\cf0\b0\i0\ulnone\expnd0 )";
        row("nothing", {{}}, "");
        row("equal lines name their format once", {{{{"a"}}}, {{{"b"}}}, {{{"c"}}}},
            R"(\ql\f1)" + first + R"(a\par b\par c)");
        row("blanks are only a mark", {{{{"a"}}}, {{{" \t"}}}, {{{"c"}}}},
            R"(\ql\f1)" + first + R"(a\par \par c)");
        row("list, then plain", {{{{"one"}}, Qt::AlignLeft, true}, {{{"after"}}}, {{{"next"}}}},
            bullet + R"(\ql\f2)" + first + R"(one\par\pard after\pard\par next)");
        // The blank line is the first after the list, so the plain text after it needs no reset of
        // its own.
        row("list, blank, plain", {{{{"one"}}, Qt::AlignLeft, true}, {}, {{{"next"}}}},
            bullet + R"(\ql\f2)" + first + R"(one\par\pard \pard\par next)");
        // \pard resets the alignment too, so \qc is repeated for the plain line although both are
        // centred.
        row("centred list, centred plain, plain",
            {{{{"one"}}, Qt::AlignHCenter, true}, {{{"two"}}, Qt::AlignHCenter}, {{{"x"}}}},
            bullet + R"(\qc\f2)" + first + R"(one\par\pard \qc two\par \ql x)");
        row("two items", {{{{"one"}}, Qt::AlignLeft, true}, {{{"two"}}, Qt::AlignLeft, true}},
            bullet + R"(\ql\f2)" + first + R"(one\par )" + bullet + R"( two\par )");
        row("characters that RTF or a page file would read",
            {{{{u"C:\\a{b}</div>\u00FC\u20AC\uFFFD"_qs}}}},
            R"(\ql\f1)" + first
                + R"(C:\u92\'3fa\u123\'3fb\u125\'3f\u60\'3f/div>\u252\'3f\u8364\'3f\u-3\'3f)");
    }
    void saves()
    {
        QFETCH(QList<Line>, lines);
        QFETCH(QString, body);
        RtfEditField field;
        fill(field, lines);
        QString saved = field.saveText();
        const QString colors = R"({\colortbl\red0\green0\blue0;})";
        // Cuts off the header, which ends with the colour table. For an empty body the text after
        // the last closing brace but one is taken, which leaves just the final brace.
        saved = saved.mid(body.isEmpty() ? saved.lastIndexOf('}', -2) + 1
                                         : saved.indexOf(colors) + colors.size());
        QCOMPARE(saved, body + "}");
    }

    void comesBackUnchanged()
    {
        // The fixed seed makes a failure come back in the same round.
        QRandomGenerator random(20261225);
        RtfEditField field;
        // Both fields are used for all the rounds, so anything that load() leaves over from the
        // document before would show up as a difference.
        RtfEditField reloaded;
        for (int i = 0; i < 3000; ++i) {
            fill(field, randomLines(random));
            const QString saved = field.saveText();
            reloaded.load(RichTextFromRtf(saved));
            // A failing QCOMPARE leaves the function at once, so the round and both texts have to
            // be printed before.
            if (describe(*reloaded.document()) != describe(*field.document())
                || reloaded.saveText() != saved)
                qInfo().noquote() << i << saved << '\n' << RichTextFromRtf(saved);
            QCOMPARE(describe(*reloaded.document()), describe(*field.document()));
            // Looking the same is not enough: saving again must give the same RTF, or a file would
            // change with each edit.
            QCOMPARE(reloaded.saveText(), saved);
            QCOMPARE(reloaded.text(), field.text());
        }
    }
};
QTEST_MAIN(RtfEditFieldTest)
#include "rtfeditfieldtest.moc"
