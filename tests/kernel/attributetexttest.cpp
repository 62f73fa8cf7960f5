/*
 * Checks, row by row, how a named value is cut out of a line of "name: value" pairs and how colour
 * texts become opaque ARGB numbers. Each _data function fills the table that the test of the same
 * name runs through, one row at a time.
 */
#include "Kernel/attributetext.h"

#include <QTest>

class AttributeTextTest : public QObject
{
    Q_OBJECT
private slots:
    void value_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto text, auto name, auto expected) {
            QTest::newRow(rule) << text << name << expected;
        };
        row("first of several", "top: 10 bottom: 20 inner: 5 outer: 7", "top", "10");
        row("last of several", "top: 10 bottom: 20 inner: 5 outer: 7", "outer", "7");
        row("brackets keep blanks", "font: [Times New] size: 12", "font", "[Times New]");
        row("brackets without an end", "font: [Times New size: 12", "font", "[Times New size: 12");
        row("blank ends a value", "title: My Album size: 3", "title", "My");
        // The colon in y:/z is followed by a slash, which begins no value, so a's value runs on
        // until b.
        row("colon without a value after it", "a: x y:/z b: 1", "a", "x y:/z");
        row("only some characters begin a value", "a: -5 b: -3 c: 1", "a", "-5 b: -3");
        row("blanks around the colon", "width  :  40", "width", "40");
        // The search takes the first match, even the tail of "stop", so the order of pairs
        // matters.
        row("name inside a word", "stop: 1 top: 2", "top", "1");
        row("missing name", "top: 10", "left", "");
        // Same result as for a missing name; a caller cannot tell them apart.
        row("name without a value", "size: 4 top", "top", "");
    }
    void value()
    {
        QFETCH(QString, text);
        QFETCH(QString, name);
        QTEST(GetAttributeFromString(text, name), "expected");
    }

    void colour_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<uint>("expected");
        QTest::newRow("web order") << "#ff8000" << 0xFFFF8000u;
        QTest::newRow("digits after # are hexadecimal") << "#808080" << 0xFF808080u;
        // Except after #, red is the lowest byte: 255 is 0000FF and gives red, 16711680 is FF0000
        // and gives blue.
        QTest::newRow("blue, green, red") << "$0000ff" << 0xFFFF0000u;
        QTest::newRow("decimal red") << "255" << 0xFFFF0000u;
        QTest::newRow("decimal blue") << "16711680" << 0xFF0000FFu;
        QTest::newRow("bare hexadecimal") << "ff" << 0xFFFF0000u;
        QTest::newRow("empty") << "" << 0xFF000000u;
        QTest::newRow("# alone") << "#" << 0xFF000000u;
    }
    void colour()
    {
        QFETCH(QString, text);
        QTEST(GetColorFromString(text), "expected");
    }
};
QTEST_APPLESS_MAIN(AttributeTextTest)
#include "attributetexttest.moc"
