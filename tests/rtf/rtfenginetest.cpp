/*
 * Runs small samples through the RTF engine in both directions: RTF is parsed into text and
 * formatting, RtfWriter makes RTF of formatting and text, and RichTextFromRtf() makes HTML of RTF.
 * The reading tests go through read(), which sets a parser on a Listener and returns what it
 * gathered; describe() then turns a state into words that a table row can hold. Rows from the
 * _data methods reach their test by column name. Font entries, written RTF and HTML are compared
 * as exact strings, so the order of control words and attributes counts.
 */
#include "rtf/richtext.h"
#include "rtf/rtfparser.h"
#include "rtf/rtfwriter.h"

#include <QTest>

namespace
{

// Notes what a parser hands over: plain text, and the formatting that applies to it.
class Listener final : public RtfTarget
{
public:
    bool PreProcess() override { return true; }
    bool PostProcess() override { return finished = true; }
    void setState(const RtfState &newState, bool) override { state = newState; }
    void setBullet() override { }
    void write(const QString &part) override
    {
        text += part;
        // The state can still change after the last text, as when a closing group brings back the
        // outer formatting, so a copy is kept with each text.
        textState = state;
    }

    QString text;
    RtfState state;
    RtfState textState; // of the last text
    bool finished = false;
};

Listener read(const QString &rtf)
{
    Listener listener;
    RtfParser().parse(rtf, 0, &listener);
    return listener;
}

// Names only what departs from the default: alignment 1 and bullet -1 add no word, so plain text
// in the default font is "System 12 #000000".
QString describe(const RtfState &state)
{
    QStringList words {state.fontFamily, QString::number(state.fontSize), state.textColor.name()};
    if (state.bold)
        words += "bold";
    if (state.italic)
        words += "italic";
    if (state.underline)
        words += "underline";
    if (state.alignment != 1)
        words += "aligned " + QString::number(state.alignment);
    if (state.bullet != -1)
        words += "bullet";
    return words.join(' ');
}

const QString writerHeader = R"({\rtf1\ansi\ansicpg1252\deff0\deftab720\deflang1033)";

} // namespace

class RtfEngineTest : public QObject
{
    Q_OBJECT
private slots:
    void readsText_data()
    {
        QTest::addColumn<QString>("rtf");
        QTest::addColumn<QString>("text");
        const auto row = [](auto rule, const QString &rtf, const QString &text) {
            QTest::newRow(rule) << rtf << text;
        };
        row("a blank after a word is its delimiter", R"({a\b  b\'20 c})", "a b  c");
        row("line ends of the file are no text", "{a\r\nb\\\nc}", "ab\r\nc");
        row("raw text of any script", u"{\u043F\u0440\u0438}"_qs, u"\u043F\u0440\u0438"_qs);
        row("Windows bytes", R"({\rtf1\ansi caf\'e9 \'93x\'94})", u"café \u201Cx\u201D"_qs);
        row("Mac bytes", R"({\rtf1\mac caf\'8e})", u"café"_qs);
        row("bytes of a code page", R"({\rtf1\ansi\ansicpg1251 \'cf})", u"\u041F"_qs);
        const QString fonts = R"({\rtf1\ansi\deff2{\fonttbl{\f0\fcharset0 A;}{\f1\fcharset204 B;})"
                              R"({\f2\fcharset238 C;}{\f3 D;}{\f4\fcharset128 E;}})";
        // \'b3 is U+0142 in \f2, the font that \deff2 sets at the start, and \'cc is U+041C in
        // \f1. The inner group reads only \'e9 by \f0; behind it \f1 holds again and makes \'ee
        // U+043E.
        row("bytes of a font's alphabet", fonts + R"(\'b3\f1\'cc{\f0\'e9}\'ee\f3\'e9})",
            u"\u0142\u041Cé\u043Eé"_qs);
        // A lead byte takes the next character however it is written: \'83 with a plain A (0x41)
        // is U+30A2, with an escaped backslash (0x5C) U+30BD, and the b behind that is text. \'b1
        // is a character by itself. The last \'82 meets \par instead of a second byte and gives
        // nothing.
        row("characters of two bytes", fonts + R"(\f4 a\'82\'a0\'83A\'83\\b\'b1\'82\par})",
            u"a\u3042\u30A2\u30BDb\uFF71\r\n"_qs);
        row("one fallback character", R"({\u8364?5\u8364\'805})", u"€5€5"_qs);
        row("fallback as long as the group says", R"({\uc2\u8364ab5{\uc0\u8364 5}\u8364ab5})",
            u"€5€5€5"_qs);
        // Five characters are to be skipped, but the group closes after one. The rest of the count
        // must not swallow the b outside.
        row("a fallback ends with its group", R"({{\uc5\u8364 a}b})", u"€b"_qs);
        // The numbers are signed 16-bit values: -10179 + 65536 is 0xD83D and -8704 + 65536 is
        // 0xDE00, two surrogates that form one character once the \'3f between them is skipped.
        row("negative code points", R"({\u-10179\'3f\u-8704\'3f})", u"\U0001F600"_qs);
        row("symbols", R"({a\tab b\line c\~d\emdash\endash\lquote\ldblquote\{\}\\})",
            u"a\tb\r\nc\u00A0d\u2014\u2013'\"{}\\"_qs);
        row("a full stop after a word is text", R"({\u233\'3f.\par.})", u"é.\r\n."_qs);
        row("raw data", R"({\bin3 {{{x})", "x");
        row("raw data of a false length", R"({a\bin-6)", "a");
        row("raw data beyond the end", R"({a\bin99999 b)", "a");
        row("pictures and other destinations",
            R"({a{\pict\pngblip 89504e47}{\header{x}y}{\*\foo x{y}}{\info x}b})", "ab");
        row("links",
            R"(Photos: {\field{\fldinst{HYPERLINK "x"}}{\fldrslt{\ul www.example.org}}}, mail)",
            "Photos: www.example.org, mail");
        row("tables", R"({\trowd\cellx9 a\cell b\cell\row c})", "a\tb\t\r\nc");
        row("braces beyond the outermost group", R"({a}}}b)", "ab");
        row("a group that never ends", R"({a{b)", "ab");
        row("a font table that never ends", R"({a{\fonttbl{\f0 Arial)", "a");
    }
    void readsText()
    {
        QFETCH(QString, rtf);
        const Listener result = read(rtf);
        QTEST(result.text, "text");
        // The end has to be reported even where the input breaks off within a group or a font
        // table.
        QVERIFY(result.finished);
    }

    void readsFormatting_data()
    {
        QTest::addColumn<QString>("rtf");
        QTest::addColumn<QString>("state"); // of the last text
        const auto row = [](auto rule, const QString &rtf, const QString &state) {
            QTest::newRow(rule) << rtf << state;
        };
        const QString fonts = R"({\rtf1{\fonttbl{\f0\froman\fcharset0 Times New Roman;})"
                              R"({\f3\fswiss{\*\panose 0203}\fprq2 Arial;}})";
        // The empty entry before the first semicolon is colour 0, so red is \cf1. The last entry
        // sets blue alone and keeps red 255 from the entry before it, which makes \cf2 #ff00ff.
        const QString colors = R"({\rtf1{\colortbl;\red255\green0\blue0;\blue255;})";
        row("defaults", "{x}", "System 12 #000000");
        row("half points", R"({\fs25 x})", "System 12.5 #000000");
        row("only 1 switches on", R"({\b2\i\ul x})", "System 12 #000000 italic underline");
        row("a group ends its formatting", R"({\b{\i\qc x}y})", "System 12 #000000 bold");
        row("font by number", fonts + R"(\f3 x})", "Arial 12 #000000");
        row("unknown font", fonts + R"(\f7 x})", "System 12 #000000");
        row("no font table", R"({\f1 x})", "System 12 #000000");
        row("colour by number", colors + R"(\cf1 x})", "System 12 #ff0000");
        row("components carry over", colors + R"(\cf2 x})", "System 12 #ff00ff");
        row("unknown colour", colors + R"(\cf1\cf9 x})", "System 12 #000000");
        row("plain keeps the paragraph", R"({\qc\b\fs40\plain x})", "System 20 #000000 aligned 4");
        const QString bullet =
            R"({\pard{\pntext\f2\'B7\tab}{\*\pn\pnlvlblt\pnf2{\pntxtb\'B7}}\fi-200)";
        row("bullet", bullet + " x}", "System 12 #000000 bullet");
        row("a new paragraph has none", bullet + R"( x\par\pard y})", "System 12 #000000");
        // \s1 stands before the \s0 it is based on, so its base is not yet known when its entry is
        // read. The size 10 comes from \s0, the rest from \s1.
        row("style upon style",
            R"({{\stylesheet{\s1\sbasedon0\qc\b Heading;}{\s0\fs20 Normal;}}\s1 x})",
            "System 10 #000000 bold aligned 4");
        row("styles based on each other",
            R"({{\stylesheet{\s1\sbasedon2\b A;}{\s2\sbasedon1\i B;}}\s1 x})",
            "System 12 #000000 bold italic");
        row("a style that applies itself", R"({{\stylesheet{\s1\S1\b A;}}\s1 x})",
            "System 12 #000000 bold");
    }
    void readsFormatting()
    {
        QFETCH(QString, rtf);
        const Listener result = read(rtf);
        // Makes sure that textState belongs to the sample letter, and not to text that slipped in
        // behind it.
        QVERIFY(result.text.endsWith('x') || result.text.endsWith('y'));
        QTEST(describe(result.textState), "state");
    }

    // The name of a row is also the font name given to addFont(), so it must be spelled as in the
    // entry. Case matters: Helvetica is \fswiss with a charset, helvetica is \fnil without one.
    void classifiesFonts_data()
    {
        QTest::addColumn<QString>("entry");
        QTest::newRow("Helvetica") << R"({\f1\fcharset77\fswiss Helvetica;})";
        QTest::newRow("HelveticaNeue") << R"({\f1\fcharset77\fswiss HelveticaNeue;})";
        QTest::newRow("helvetica") << R"({\f1\fnil helvetica;})";
        QTest::newRow("Osaka") << R"({\f1\fcharset78\fnil Osaka;})";
        QTest::newRow("Times New Roman") << R"({\f1\fcharset77\froman Times New Roman;})";
        QTest::newRow("Courier") << R"({\f1\fcharset77\fmodern Courier;})";
    }
    void classifiesFonts()
    {
        RtfFont fonts;
        fonts.addFont(QTest::currentDataTag());
        QFETCH(QString, entry);
        QCOMPARE(fonts.getString(), "{\\fonttbl" + entry + "}");
    }

    // The copy is taken before PostProcess() adds the closing brace, so it can go on behind
    // "Hello" while the first writer is finished and compared as a whole.
    void writes()
    {
        RtfState state;
        state.fontFamily = "Helvetica";
        RtfWriter writer;
        writer.PreProcess();
        writer.setState(state, true);
        writer.write("Hello");
        RtfWriter sameStart = writer;
        writer.PostProcess();
        QCOMPARE(writer.output(),
                 writerHeader
                     + R"({\fonttbl{\f1\fcharset77\fswiss Helvetica;}})"
                       R"({\colortbl\red0\green0\blue0;})"
                       R"(\ql\f1\fs24\cf0\b0\i0\ulnone\expnd0 Hello})");

        sameStart.setState(state, true); // nothing new, nothing written
        state.bold = true;
        state.textColor = Qt::red;
        // Sizes are written as whole half points and cut off, not rounded: 10.75 * 2 = 21.5
        // becomes \fs21.
        state.fontSize = 10.75;
        sameStart.setState(state, true);
        sameStart.write("a\r\nb");
        state.alignment = 4;
        // With false the alignment must be neither written nor remembered as written, or the next
        // call would find nothing new and leave out \qc.
        sameStart.setState(state, false); // characters only
        sameStart.setState(state, true);
        sameStart.PostProcess();
        QVERIFY2(sameStart.output().endsWith(R"( Hello\fs21\cf1\b a\par b\qc })"),
                 qPrintable(sameStart.output()));
    }

    void makesRichText_data()
    {
        QTest::addColumn<QString>("rtf");
        QTest::addColumn<QString>("body");
        const auto row = [](auto rule, const QString &rtf, const QString &body) {
            QTest::newRow(rule) << rtf << body;
        };
        const auto span = [](const QString &style, const QString &text) {
            return "<span style=\"font-size:" + style + "\">" + text + "</span>";
        };
        const QString plain = "12pt;font-family:System";
        const QString arial = "12pt;font-family:Arial";
        const QString item = "<ul type=\"disc\"><li>";
        // Ends in a brace and not in a control word, so blanks that a row puts right behind it are
        // text.
        const QString bullet = R"({\pard{\*\pn{\pntxtb\'B7}})";
        row("no text", R"({\b})", "");
        row("runs, alignment, escapes",
            R"({\rtf1\ansi{\fonttbl{\f0\fcharset0 Arial;}}{\colortbl;\red255\green0\blue0;})"
            R"(\f0\fs25\qc\cf1\b Hi\b0  you & me\par\pard\plain\fs20 end\par})",
            "<p align=\"center\">" + span(arial + ";font-weight:600;color:#ff0000", "Hi")
                + span(arial + ";color:#ff0000", " you &amp; me") + "<p>"
                + span("10pt;font-family:Arial", "end") + "</p>\r\n");
        row("a blank line is not underlined", R"({a\par\ul\par})",
            "<p>" + span(plain, "a") + "</p>\r\n<p>" + span(plain, " ") + "</p>\r\n");
        row("bullets are lists of their own", bullet + R"(  a\par b\par\pard c})",
            item + span(plain, "  a") + "</li></ul>" + item + span(plain, "b") + "</li></ul><p>"
                + span(plain, "c"));
        // \expnd0 changes no formatting here but ends a run, and the first blank behind it is only
        // its delimiter. That leaves the runs " ", "a " and " b", each with its own span.
        row("blanks before and between the runs of an item stay",
            bullet + R"(\fi0  \expnd0 a \expnd0  b\par})",
            item + span(plain, " ") + span(plain, "a ") + span(plain, " b") + "</li></ul>");
        // The name is quoted and escaped, so that its quotation mark and angle brackets cannot end
        // the style attribute or open a tag.
        row("markup in a font name", "{{\\fonttbl{\\f0 x\"><b>;}}\\f0 a}",
            "<p>" + span("12pt;font-family:'x&quot;&gt;&lt;b&gt;'", "a"));
    }
    void makesRichText()
    {
        QFETCH(QString, rtf);
        QFETCH(QString, body);
        QCOMPARE(RichTextFromRtf(rtf),
                 "<html><head><meta name=\"qrichtext\" content=\"1\"/></head>"
                 "<body style=\"font-size:13pt;font-family:MS Shell Dlg\">"
                     + body + "</body></html>");
    }
};
QTEST_MAIN(RtfEngineTest)
#include "rtfenginetest.moc"
