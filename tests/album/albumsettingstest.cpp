/*
 * Checks how a CBook turns the attribute texts of a package into settings and back. The usual path
 * is setAttribute, ReadAttributes, WriteAttributes and getAttribute, in this order: the second
 * call fills the settings objects and the third writes them out as text. The table in key_data
 * feeds that path one row at a time, while the later tests look into the settings or copy single
 * items without a book.
 */
#include "album/cbook.h"
#include "album/cbooksettings.h"

#include <QTest>

class AlbumSettingsTest : public QObject
{
    Q_OBJECT
private slots:
    // A key as it stands in a package, read into the settings and written again.
    void key_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("expected");
        // Without a fourth argument the value itself is expected, so such a row demands that the
        // text comes back unchanged.
        const auto row = [](const char *rule, const char *key, const char *value,
                            const char *expected = nullptr) {
            QTest::newRow(rule) << key << value << (expected ? expected : value);
        };
        row("insets in pixels", "page_inset", "40 40 30 30", "top: 5 bottom: 5 inner: 5 outer: 5");
        row("insets in fractions", "page_inset", "top: 0.05 bottom: 0.08 inner: 0.03 outer: 0.03",
            "top: 5 bottom: 8 inner: 3 outer: 3");
        // Each side is held between 2 and 25 by itself: 40 falls to 25 and 0 rises to 2, while the
        // two 3s stay.
        row("insets beyond the limits", "page_inset", "top: 40 bottom: 0 inner: 3 outer: 3",
            "top: 25 bottom: 2 inner: 3 outer: 3");
        // One unusable number discards the whole set: the three 9s are lost too, and 5, 8, 3 and 3
        // take their place.
        row("insets that are no numbers", "page_inset", "top: nan bottom: 9 inner: 9 outer: 9",
            "top: 5 bottom: 8 inner: 3 outer: 3");
        row("insets without end", "page_inset", "top: 1e999 bottom: 9 inner: 9 outer: 9",
            "top: 5 bottom: 8 inner: 3 outer: 3");

        row("red", "page_background", "color: 255");
        row("tiled colour", "page_background", "tiled: yes color: 16711680");
        // The path contains "color" and two blanks in a row, so neither a search for that word nor
        // splitting at blanks would keep it whole.
        row("texture with the word color and blanks", "page_background",
            "texture: /x/Watercolor/a  b.jpg");
        row("tiled texture", "right_page_background", "tiled: yes texture: /x/a b.jpg");
        row("tiled at the end", "centerfold_page_background", "texture:/x/a b.jpg tiled: yes",
            "tiled: yes texture: /x/a b.jpg");

        row("speed", "flipping_speed", "70 %");
        row("speed without percent sign", "flipping_speed", "50", "50 %");
        row("speed above the limit", "flipping_speed", "400%", "100 %");
        row("automatic flipping", "autoflip", "yes interval: 4000ms");
        row("interval without unit", "autoflip", "yes direction: back interval: 40 atend: stop",
            "yes direction: back atend: stop interval: 40ms");
        row("binder", "book_binder", "numrings: 3 ringtype: Gold");
        // key() sets no attribute for an empty value, so this row stands for a missing key.
        row("binder without rings", "book_binder", "", " ringtype: None");
        row("resize", "resize", "yes resizetype: keep");
        row("bookmark", "bookmark", "a  text: with everything");
        row("open book", "openbook", "anything", "yes");

        row("page number", "page_number",
            "yes transparent: yes border: no backcolor: 255 position: bottom alignment: center "
            "fontname: [MS Sans Serif] fontsize: 10 fontcolor: 65280 fontstyle: [bold,underline]");
        row("file name", "file_name",
            "yes extension: no transparent: no border: yes backcolor: 16777215 position: top "
            "alignment: inside fontname: [Times New Roman] fontsize: 14 fontcolor: 0 fontstyle: "
            "[]");
        // The size is cut to 400. A missing alignment is filled in as center, but a missing
        // position stays out.
        row("stamp without end", "page_number",
            "yes transparent: yes border: no backcolor: 255 fontname: [Times] fontsize: 99999 "
            "fontcolor: 0 fontstyle: []",
            "yes transparent: yes border: no backcolor: 255 alignment: center fontname: [Times] "
            "fontsize: 400 fontcolor: 0 fontstyle: []");
        row("escaped blanks of old albums", "page_number",
            "yes%20transparent:no%20fontname:%5BTimes%5D%20fontsize:9%20fontcolor:0",
            "yes transparent: no border: no backcolor: 16777215 alignment: center fontname: "
            "[Times] "
            "fontsize: 9 fontcolor: 0 fontstyle: []");
        row("escaped options", "autoflip", "yes%20interval:%204000ms", "yes interval: 4000ms");
        // The text contains "yes" but does not begin with it, which is not enough to switch the
        // stamp on.
        row("stamp switched off", "file_name", "oh yes", "no");
    }
    void key()
    {
        QFETCH(QString, key);
        QFETCH(QString, value);
        CBook book;
        if (!value.isEmpty())
            book.setAttribute(key, value);
        book.ReadAttributes();
        book.WriteAttributes();
        QTEST(book.getAttribute(key)->value, "expected");
    }

    void everyInsetKeepsItsNumber()
    {
        // The settings keep fractions, so each percentage is converted there and back; a rounding
        // slip of one would shift the insets again with every save.
        for (int margin = 2; margin <= 25; ++margin) {
            CBook book;
            const QString value =
                QStringLiteral("top: %1 bottom: %1 inner: %1 outer: %1").arg(margin);
            book.setAttribute("page_inset", value);
            book.ReadAttributes();
            book.WriteAttributes();
            QCOMPARE(book.getAttribute("page_inset")->value, value);
        }
    }

    void coloursInMemory()
    {
        CBook book;
        book.setAttribute("page_background", QString("color: 255"));
        book.ReadAttributes();
        // The package has red in the lowest byte, so 255 is red. QRgb has red in the third byte
        // from below and opaque alpha on top, which gives 0xFFFF0000.
        QCOMPARE(QRgb(book.settings()->leftPageBackground->kindOrColour), 0xFFFF0000);
        // A key that is missing leaves the book's background but clears that of the pages.
        QCOMPARE(book.settings()->bookBackground->tiled, true);
        QCOMPARE(book.settings()->rightPageBackground->texture, "");
    }

    void musicFiles()
    {
        CBook book;
        book.setAttribute("background_music", QString(" yes first.mp3;old one.mid"));
        book.AddItemAttr("background_music", "second.mp3");
        book.ReadAttributes();
        const QStringList files {"first.mp3", "old one.mid", "second.mp3"};
        QCOMPARE(book.settings()->miscellaneous->musicFiles, files);
        // Switched off, the music is written as a bare "no", yet the three names must outlive the
        // round trip. The second read must also replace the list, as appending would give six.
        book.settings()->miscellaneous->backgroundMusic = false;
        book.WriteAttributes();
        QCOMPARE(book.getAttribute("background_music")->value, "no");
        book.ReadAttributes();
        QCOMPARE(book.settings()->miscellaneous->backgroundMusic, false);
        QCOMPARE(book.settings()->miscellaneous->musicFiles, files);
    }

    void limitsHoldInCopies()
    {
        CPageInset inset(_EYesNo::No, 0.01, 0.3, 0.1, 0.1, true);
        QCOMPARE(inset.top, 0.02);
        QCOMPARE(inset.bottom, 0.25);
        CPageInset source(_EYesNo::Yes, 0.1, 0.1, 0.1, 0.1, false);
        // Writing the field directly passes by the limits, so setAttribute has to apply them
        // again: 0.5 arrives as 0.25.
        source.inner = 0.5;
        inset.setAttribute(&source);
        QCOMPARE(inset.inner, 0.25);
        QCOMPARE(inset.flag, true);

        CBookBinder binder(_EYesNo::No, -1, "");
        QCOMPARE(binder.rings, 1);
        // Unlike -1, which becomes 1, -2 is let through as it is.
        const CBookBinder none(_EYesNo::No, -2, "");
        binder.setAttribute(&none);
        QCOMPARE(binder.rings, -2);

        CBackground black(_EYesNo::No, CBackground::Texture, "", false);
        black.setBg(0);
        QCOMPARE(QRgb(black.kindOrColour), 0xFF000000);
    }

    void itemsCanBeCopiedFromThemselves()
    {
        CMiscellaneous music(_EYesNo::No, true, true, false, false, true, "");
        music.musicFiles << "a.mp3";
        // Source and target are one object: emptying the list before copying would lose a.mp3.
        music.setAttribute(&music);
        QCOMPARE(music.musicFiles, QStringList {"a.mp3"});

        CTextType stamp(_EYesNo::No);
        const QFont font("Helvetica", 17);
        stamp.setFont(&font);
        // The pointer leads to the font the stamp already holds, so the old one may be released
        // only after it has been copied.
        stamp.setFont(&*stamp.font);
        stamp.setAttribute(&stamp);
        QCOMPARE(stamp.font->pointSize(), 17);
    }
};

QTEST_GUILESS_MAIN(AlbumSettingsTest)
#include "albumsettingstest.moc"
