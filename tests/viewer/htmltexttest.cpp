/*
 * Checks the filter that turns a web page into the HTML and style sheet a QTextBrowser is given.
 * The first test compares the filtered text of small pages letter by letter. The second one runs
 * costly pages through the filter and then through a real browser, where the text at the very end
 * has to survive.
 */
#include "viewer/pages/htmltext.h"

#include <QTest>
#include <QTextBrowser>

class HtmlTextTest : public QObject
{
    Q_OBJECT
private slots:
    void filtered_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto page, auto expected) {
            QTest::newRow(rule) << QByteArray(page) << expected;
        };
        // The bracket inside the quoted command does not end the tag. The command itself is
        // dropped and leaves the title "*" as its trace.
        row("scripts", "a<script>if(1<2)</script>b<!-- c --><b onclick=\"f('>')\">d",
            "ab<b title=\"*\">d");
        row("target of a link", "<A HREF='b c.html' Target=X>", //
            "<a href=\"b c.html\" target=\"X\" title=\"X\">");
        // The link gets its target as title, "_self" if it names none. The picture inside it loses
        // its command without a trace.
        row("link within a command", "<p onclick=f()><a href=b><img onclick=g()>",
            "<p title=\"*\"><a href=\"b\" title=\"_self\"><img>");
        // Pictures are numbered in order of appearance and equal names share a number. a&amp;b.png
        // and a&b.png are the same name once decoded, so both are 0.
        row("pictures by number", "<img src='a&amp;b.png'><td background=c.png><img src=a&b.png>",
            "<img src=\"0\"><td background=\"1\"><img src=\"0\">");
        row("other files are not wanted", "<embed src=a.mp3>", "<embed>");
        // The first picture behind a closed paragraph gets a block of its own; the next one, and
        // one that follows text, do not.
        row("picture behind a paragraph", "<p>a</p> <b><img></b> <img><p>b</p>c<img>",
            "<p>a</p> <b><div><img></b> <img><p>b</p>c<img>");
        row("no tag", "1 < 2 &amp; 3", "1 &lt; 2 &amp; 3");
        // A point is 1/72 inch and a pixel 1/96, so 9pt become 12px.
        row("old colours and points", "<td bgcolor=FFFF00 style='margin:9pt'>",
            "<td bgcolor=\"#ffff00\" style=\"margin:12px\">");
        row("Windows letters", "<meta charset=iso-8859-1>\x93so\x94",
            "<meta charset=\"iso-8859-1\">\u201cso\u201d");
        row("end within a tag", "a<style", "a");
        row("end within a value", "a<style x='b", "a");
    }
    void filtered()
    {
        QFETCH(QByteArray, page);
        QTEST(HtmlForBrowser(page).html, "expected");
    }

    // Without limits these take minutes, or the browser crashes.
    void costlyPagesKeepTheirText_data()
    {
        QTest::addColumn<QByteArray>("page");
        const auto row = [](auto rule, const QByteArray &start, const char *repeated) {
            QTest::newRow(rule) << start + QByteArray(repeated).repeated(6000);
        };
        row("tables in tables", {}, "<table><tr><td>x ");
        row("wide cells", "<table>", "<tr><td colspan=20000>x ");
        row("endless word", {}, "xxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxx");
        // For each nested element 1000 rules would search all its ancestors for an i that is not
        // there.
        row("many rules for deep elements",
            "<style>" + QByteArray("i b{color:red}").repeated(1000) + "</style>", "<b>x ");
    }
    void costlyPagesKeepTheirText()
    {
        QFETCH(QByteArray, page);
        const HtmlText text = HtmlForBrowser(page + "<p>the end");
        QTextBrowser browser;
        // A default style sheet affects only HTML that is set after it.
        browser.document()->setDefaultStyleSheet(text.styleSheet);
        browser.setHtml(text.html);
        // Grabbing forces the layout and the painting, which setting the text alone may leave
        // undone.
        browser.grab();
        QVERIFY(browser.toPlainText().endsWith("the end"));
    }
};
QTEST_MAIN(HtmlTextTest)
#include "htmltexttest.moc"
