/*
 * Feeds broken and oversized RTF to the reader. One test puts random fragments into an empty or a
 * well-formed text and sends the result through RichTextFromRtf() and an RtfEditField twice, where
 * the second trip must change nothing. The other builds long inputs from one repeated part, in
 * which deep nesting or slow lookups would show as a crash or a test that does not come to an end.
 */
#include "rtf/richtext.h"
#include "rtf/rtfeditfield.h"

#include <QRandomGenerator>
#include <QTest>

// Whatever stands in a page file or is dropped on a page, reading it ends, and what it gives can be
// edited and saved. RTF_FUZZ_ROUNDS asks for more rounds, best under the sanitizers.
class RtfFuzzTest : public QObject
{
    Q_OBJECT
private slots:
    void readsAnything()
    {
        // Braces stand in the list twice and are drawn twice as often as the other words, which
        // gives more nesting. Some entries are cut short, like \' without digits, or carry numbers
        // out of range, like a \bin length that does not fit into 32 bits. The three characters
        // before the markup have a meaning of their own in Qt's text documents.
        const QStringList words {"{",
                                 "}",
                                 "{",
                                 "}",
                                 "\\",
                                 " ",
                                 ";",
                                 "-",
                                 "7",
                                 "text",
                                 "\n",
                                 "\\'e9",
                                 "\\'",
                                 "\\*",
                                 "\\b",
                                 "\\i0",
                                 "\\f1",
                                 "\\fs40",
                                 "\\cf2",
                                 "\\par",
                                 "\\pard",
                                 "\\qc",
                                 "\\plain",
                                 "\\s1",
                                 "\\S1",
                                 "\\sbasedon2",
                                 "\\stylesheet",
                                 "\\fonttbl",
                                 "\\fcharset2",
                                 "\\fswiss",
                                 "\\colortbl",
                                 "\\red300",
                                 "\\blue-1",
                                 "\\info",
                                 "\\pict",
                                 "\\pn",
                                 "\\pntext",
                                 "\\pntxtb",
                                 "\\bin4",
                                 "\\bin-6",
                                 "\\bin99999999999",
                                 "\\u8364",
                                 "\\u-99999",
                                 "\\u0",
                                 "\\uc3",
                                 "\\uc-1",
                                 "\\deff1",
                                 "\\ansicpg1251",
                                 "\\mac",
                                 "\\fs-9",
                                 "\\fs2147483647",
                                 "\\expnd-5",
                                 "\\line",
                                 "\\chdate",
                                 u"\uFFFC\u2029\uFDD0"_qs,
                                 "<p>&",
                                 "\\\\"};
        // Well-formed but awkward: a bulleted paragraph, empty ones, and two styles that name each
        // other as base.
        const QString stored =
            R"({\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f1\fcharset2\ftech Symbol;})"
            R"({\f2\fcharset77\fswiss Helvetica;}}{\colortbl\red0\green0\blue0;\red9\green9\blue0;})"
            R"({\stylesheet{\s1\sbasedon2\qc\b A;}{\s2\sbasedon1\i B;}})"
            R"(\pard{\pntext\f1\'B7\tab}{\*\pn\pnlvlblt\pnf1\pnindent200{\pntxtb\'B7}}\fi-200\li200)"
            R"(\ql\f2\fs24\cf0\b0\i0\ulnone\expnd0 one\par\pard\s1 af\cf1 ter\u8364\'3f\pard\par next})";
        // An unset or unreadable variable counts as 0, so it can raise the number of rounds but
        // not lower it below 3000.
        const int rounds = std::max(qEnvironmentVariableIntValue("RTF_FUZZ_ROUNDS"), 3000);
        // The fixed seed gives the same inputs on each run, so a failing round can be repeated.
        QRandomGenerator random(1208);
        RtfEditField field;
        for (int round = 0; round < rounds; ++round) {
            QString rtf = round % 2 ? stored : QString();
            // The upper bound is exclusive: the stored text gets 1 to 5 changes and stays mostly
            // intact, an empty one is built from 1 to 59.
            for (int changes = random.bounded(1, round % 2 ? 6 : 60); changes > 0; --changes) {
                const auto place = random.bounded(rtf.size() + 1);
                // The first factor is 0 or 1, so about half of the changes only insert; the others
                // first remove up to 19 characters.
                rtf.remove(place, random.bounded(2) * random.bounded(20));
                rtf.insert(place, words[random.bounded(words.size())]);
            }
            field.load(RichTextFromRtf(rtf));
            const QString saved = field.saveText();
            field.load(RichTextFromRtf(saved));
            // Printed before the comparison, which leaves the function on failure and would show
            // only the two saved texts, not the input behind them.
            if (field.saveText() != saved)
                qInfo().noquote() << round << rtf;
            QCOMPARE(field.saveText(), saved);
        }
    }

    void endsSoon_data()
    {
        QTest::addColumn<QString>("start");
        QTest::addColumn<QString>("part");
        QTest::newRow("groups") << ""
                                << "{";
        QTest::newRow("groups within an ignored group") << "{\\*"
                                                        << "{\\pn";
        QTest::newRow("fonts") << "{\\fonttbl"
                               << "{\\f%1 A;}\\f%1";
        QTest::newRow("colours") << "{\\colortbl"
                                 << "\\red%1;";
        // Style 1 rests on an undefined style 0 and style 50000 on a chain of all the others, too
        // long to follow by careless recursion.
        QTest::newRow("a chain of styles") << "{{\\stylesheet"
                                           << "{\\s%1\\sbasedon%2\\b;}";
    }
    void endsSoon()
    {
        QFETCH(QString, start);
        QFETCH(QString, part);
        QString rtf = start;
        for (int i = 1; i <= 50000; ++i)
            rtf += QString(part)
                       .replace("%1", QString::number(i))
                       .replace("%2", QString::number(i - 1));
        // The brace closes just one group, so the unclosed ones stay open. Then the last style and
        // font are asked for 50000 times; a search through 50000 entries at each use would take
        // 2.5 billion steps.
        rtf += "}" + QString("\\s50000\\f50000 x").repeated(50000);
        QVERIFY(RichTextFromRtf(rtf).endsWith("</html>"));
    }
};
QTEST_MAIN(RtfFuzzTest)
#include "rtffuzztest.moc"
