/*
 * Checks how settings come from the built-in defaults, from text stored for the user and from the
 * metadata of an album's package. A data row feeds in one text and compares what the item writes
 * back, so reading, limits and writing are tested in one go. TAttributeSet and TAttribute are
 * single instances shared by the tests; init() empties the store first and then resets both, so
 * that a test does not see what an earlier one left.
 */
#include "Kernel/files.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/attributeset.h"
#include "viewer/settings/bookitems.h"
#include "viewer/settings/layoutitems.h"
#include "viewer/settings/metatable.h"
#include "viewer/settings/painters.h"
#include "viewer/settings/quorvexregistry.h"

#include <QDir>
#include <QPainter>
#include <QSettings>
#include <QTemporaryDir>
#include <QTest>

// The user's settings, damaged ones too, and what an album's package makes of them.
class SettingsTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    static void store(const QString &name, const QString &text, const QString &group = {})
    {
        TQuorvexRegistry::WriteString(TQuorvexRegistry::OptionsKey(group), name, text);
    }
    static QString itemText(const char *key)
    {
        return TAttributeSet::Instance().GetItem(key)->ToString();
    }

private slots:
    void initTestCase()
    {
        // Moves the user's settings into the temporary folder. It has to come before the first
        // access, or the tests would touch the settings of whoever runs them.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
        TQuorvexRegistry::SetProductKey("LVCD 3");
    }
    void init()
    {
        // This runs before each data row too. The stored texts must be gone before LoadDefaults(),
        // which reads them.
        TQuorvexRegistry::DeleteKey("LVCD 3");
        setAppFolder(m_folder.path()); // without pictures
        TAttribute::Instance().Clear();
        TAttributeSet::Instance().LoadDefaults();
    }

    void defaults()
    {
        QCOMPARE(itemText("PAGE_INSET"), "PageInset 3   5   5   5   FALSE");
        // Red is the lowest byte: 5658156 is 44 + 86 * 256 + 86 * 65536, so red is 44, green and
        // blue are 86.
        QCOMPARE(itemText("book_background"), "color: 5658156");
        QCOMPARE(itemText("right_page_background"), "color: 16777215");
        QCOMPARE(itemText("miscellaneous"), "Miscellaneous FALSE TRUE TRUE FALSE TRUE *");
        QCOMPARE(itemText("bookmark"),
                 "type: 2 autosize: no shape: 0 3deffect: yes gradienteffect: yes slope: 10 "
                 "gap: -8");
        QVERIFY(!TAttributeSet::Instance().Modified);
    }

    void storedText_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto key, auto text, auto expected) {
            QTest::newRow(rule) << key << text << expected;
        };
        // The first word has to be the item's own, otherwise the whole text is dropped, TRUE
        // included.
        row("unknown word", "autoflip", "auto TRUE 0 0 1000", "autoflip FALSE 1 2 3000");
        // Here the numbers fall back to their defaults, but TRUE is kept.
        row("numbers outside", "autoflip", "autoflip TRUE 7 9 50", "autoflip TRUE 1 2 3000");
        // Speeds move to the nearest limit instead: 150 becomes 100 and -5 becomes 0.
        row("speeds outside", "flip_speed", "150 -5 70", "100 0 70");
        row("too many pages", "max_active_pages", "MaxActivePages 12", "MaxActivePages 10");
        row("wide inset", "page_inset", "PageInset 30 5 5 5 TRUE",
            "PageInset 25  5   5   5   TRUE");
        // One unreadable number spoils the line, and the good values before it are dropped as
        // well.
        row("broken inset", "page_inset", "PageInset 9 9 x 9 TRUE",
            "PageInset 3   5   5   5   FALSE");
        row("rings", "book_binder", "numrings: 3 ringtype: Gold Rings",
            "numrings: 3 ringtype: Gold Rings");
        row("one side stays hidden", "file_name", "file_name no", "file_name no");
        row("colour", "page_background", "color: 255", "color: 255");
        row("marker", "marker", "type: heart", "type: heart");
    }
    void storedText()
    {
        QFETCH(QString, text);
        QFETCH(QString, key);
        store(key, text);
        TAttributeSet::Instance().LoadDefaults();
        QTEST(TAttributeSet::Instance().GetItem(key)->ToString(), "expected");
    }

    void albumText_data()
    {
        QTest::addColumn<QString>("meta");
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("expected");
        const auto row = [](auto rule, auto meta, auto value, auto key, auto expected) {
            QTest::newRow(rule) << meta << value << key << expected;
        };
        // The package names the sides; the item writes them in the order top, bottom, inner,
        // outer.
        row("editor's inset", "page_inset", "top: 5 bottom: 8 inner: 3 outer: 3", "page_inset",
            "PageInset 5   8   3   3   FALSE");
        // Top keeps its default 3, inner takes 4, and the two sides that are not named stay at 5.
        row("inset without sense", "page_inset", "top: nan inner: 4", "page_inset",
            "PageInset 3   5   4   5   FALSE");
        row("editor's page number", "page_number",
            "yes transparent:yes border:no backcolor:16777215 position: bottom alignment:center "
            "fontname:[Times] fontsize:12 fontcolor:3426908 fontstyle:[]",
            "page_number",
            "page_number yes transparent:yes border:no backcolor:16777215 position: bottom "
            "alignment:center fontname:[Times] fontsize:12 fontcolor:3426908 fontstyle:[]");
        // %20 becomes a blank before the words are taken apart. "backward" gives 2, "exit" gives
        // 3, and the unit may be in capitals; without a unit, as in the next row, the interval is
        // not taken.
        row("escaped", "autoflip", "yes%20direction: backward atend: exit interval: 5000MS",
            "autoflip", "autoflip TRUE 2 3 5000");
        row("interval without unit", "autoflip", "yes interval:5000", "autoflip",
            "autoflip TRUE 1 2 3000");
        // Music sets the first flag of "miscellaneous", and its list of files goes before the
        // asterisk.
        row("music", "background_music", "yes a.mp3;b.mp3", "miscellaneous",
            "Miscellaneous TRUE TRUE TRUE FALSE TRUE a.mp3;b.mp3*");
        // An album that sets the paper of the pages leaves the right one empty, not white. The
        // default stays if the album names no paper at all, as in the next row.
        row("no side of its own", "page_background", "color: 1", "right_page_background", "");
        row("no papers at all", "openbook", "yes", "right_page_background", "color: 16777215");
        row("missing texture", "page_background", "tiled:no texture:gone.jpg", "page_background",
            "color: 16777215");
        row("window without size", "window", "0 0 0 0", "launch_size_and_position", "0 0 800 600");
        // "rectangle" is shape 2. Slope 23 is accepted, but gap 31 is not and stays at -8.
        row("bookmark", "bookmark", "type: text shape: rectangle slope: 23 gap: 31", "bookmark",
            "type: 2 autosize: no shape: 2 3deffect: yes gradienteffect: yes slope: 23 gap: -8");
    }
    void albumText()
    {
        QFETCH(QString, meta);
        QFETCH(QString, value);
        QFETCH(QString, key);
        TMetaTable package;
        package.SetMeta(meta, value);
        package.SetBaseFolder("/nowhere/");
        // The base folder does not exist, so a texture named by a row cannot be found.
        TAttributeSet::Instance().ReadFromOpf(package);
        QTEST(TAttributeSet::Instance().GetItem(key)->ToString(), "expected");
    }

    void singleSettings()
    {
        TAttribute &attributes = TAttribute::Instance();
        // Group and name make up the attribute: "size" in "grid" is read as grid_size. 500 is
        // brought down to 100, and "maybe" counts as true.
        store("size", "500", "grid");
        store("showtips", "maybe");
        QCOMPARE(attributes.GetValue("grid_size"), 100);
        QCOMPARE(attributes.GetValue("showtips"), true);
        attributes.SetValue("showtips", false);
        attributes.SetValue("thumbnail_size", "MEDIUM");
        // An unknown word changes nothing. The one before it was accepted and put into small
        // letters.
        attributes.SetValue("thumbnail_size", "huge");
        QCOMPARE(attributes.GetValue("thumbnail_size"), "medium");
        QVERIFY(attributes.BookAttributesChanged);
        attributes.SetValue("last_open_dir_music", m_folder.path());

        // The tips and the last folder were stored for the user and come back. The thumbnail size
        // was not and is "large" again.
        attributes.Clear(); // as at the next start
        QCOMPARE(attributes.GetValue("showtips"), false);
        QCOMPARE(attributes.GetValue("thumbnail_size"), "large");
        QCOMPARE(attributes.GetValue("last_open_dir_music"), m_folder.path());

        TMetaTable package;
        package.SetMeta("cover_overhang_size", "4 rings");
        package.SetMeta("book_background_transparent", "no");
        // "4 rings" gives its leading number. standard_direction is not in this package and comes
        // out true.
        attributes.ReadBookAttributes(package);
        QCOMPARE(attributes.GetValue("cover_overhang_size"), 4);
        QCOMPARE(attributes.GetValue("book_background_transparent"), false);
        QCOMPARE(attributes.GetValue("standard_direction"), true);
    }

    void texturesFillTheirRectangle()
    {
        QImage tile(2, 2, QImage::Format_RGB32);
        tile.fill(Qt::red);
        tile.setPixelColor(0, 0, Qt::blue);
        QVERIFY(tile.save(m_folder.filePath("my tile.bmp")));
        const auto paint = [this](const QString &text) {
            QImage page(9, 9, QImage::Format_RGB32);
            page.fill(Qt::white);
            QPainter painter(&page);
            TPainter::FromText(text, m_folder.path() + '/')->PaintRect(painter, {1, 1, 5, 5}, true);
            return page;
        };
        const QImage tiled = paint("texture:my tile.bmp");
        // The rectangle covers 1 to 5 both ways, and tiling starts at its corner, not at the
        // page's. Tiles begin at 1, 3 and 5, so 5 is blue again and 6 lies outside.
        QCOMPARE(tiled.pixelColor(1, 1), QColor(Qt::blue));
        QCOMPARE(tiled.pixelColor(5, 5), QColor(Qt::blue));
        QCOMPARE(tiled.pixelColor(6, 6), QColor(Qt::white));
        const QImage stretched = paint("tiled:no texture:my tile.bmp");
        // Stretched, the blue pixel fills the upper left part, so the far corner is red.
        QCOMPARE(stretched.pixelColor(5, 5), QColor(Qt::red));
        // Without its file the texture gives way to a plain colour, the same that defaults()
        // expects for book_background.
        QCOMPARE(paint("texture:gone.bmp").pixelColor(3, 3), QColor(44, 86, 86));
    }
};
QTEST_MAIN(SettingsTest)
#include "settingstest.moc"
