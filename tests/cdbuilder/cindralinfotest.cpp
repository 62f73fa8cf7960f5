/*
 * Runs the functions that read and rewrite the option lines of a package over one small sample,
 * held as a list of lines. Each test changes its own copy, so nothing carries over from one to the
 * other. Options that are removed, added and read again must come back unchanged.
 */
#include "cdbuilder/format/cindralinfo.h"

#include <QTest>

using namespace cdbuilder;

class CindralInfoTest : public QObject
{
    Q_OBJECT

    const QByteArrayList m_package {
        "<?xml version = \"1.0\" encoding = \"UTF-8\"?>",
        "<package unique-identifier = \"{A}\">",
        "<x-metadata>",
        "<meta name = \"AutoFlip\" content = \"Yes direction: backward atend: stop interval: "
        "2500ms\"/>",
        "<meta name = \"resize\" content = \"yes\"/>",
        "</x-metadata>",
        "<itemref idref = \"item0\" index = \"no\" pageside = \"right\" />",
        "</package>",
    };

private slots:
    void optionsComeBack()
    {
        QByteArrayList lines = m_package;
        CindralInfo info;
        QVERIFY(GetAutoFlipInfo(lines, info));
        QCOMPARE(info.find("autoflip"), "yes");
        QCOMPARE(info.find("direction"), "backward");
        QCOMPARE(info.find("atend"), "stop");
        QCOMPARE(info.find("interval"), "2500ms");
        QVERIFY(!GetStartOpen(lines));

        CindralInfo options;
        options["openbook"] = "yes";
        // The value holds quotes, angle brackets and a ready-made "&amp;", which must come back as
        // those five characters and not as a bare ampersand.
        options["cindral_company"] = "R&D \"Müller\" &amp; <Яна>";
        // The literal is split because b is a hex digit and would otherwise belong to the escape
        // before it.
        options["cindral_watermark"] = "type: text=a\x03"
                                       "b\x04";
        for (int i = 0; i < 2; ++i) { // a second save leaves one set
            RemoveCindralInfo(lines);
            QVERIFY(AddOpxAttribute(lines, options));
        }
        // 8 lines, less the AutoFlip one, plus one for each of the three options make 10; a second
        // set would make 13.
        QCOMPARE(lines.size(), m_package.size() - 1 + 3);
        QVERIFY(GetStartOpen(lines));
        QVERIFY(!GetAutoFlipInfo(lines, info));
        CindralInfo read;
        GetCindralInfo(lines, read);
        QCOMPARE(read.find("unique-identifier"), "{A}");
        for (const char *name : {"cindral_company", "cindral_watermark"})
            QCOMPARE(read.find(name), options.find(name));
    }

    void firstPageSide()
    {
        QByteArrayList lines = m_package;
        QCOMPARE(GetFirstPagePos(lines), "right");
        SetFirstPagePos(lines, "any");
        // For "any" the attribute is taken out altogether, and the blanks on both sides of it
        // stay.
        QCOMPARE(lines[6], "<itemref idref = \"item0\" index = \"no\"  />");
        QCOMPARE(GetFirstPagePos(lines), "any");
        SetFirstPagePos(lines, "left");
        QCOMPARE(GetFirstPagePos(lines), "left");
        lines.removeAt(6);
        QVERIFY(GetFirstPagePos(lines).isNull());
    }
};
QTEST_APPLESS_MAIN(CindralInfoTest)
#include "cindralinfotest.moc"
