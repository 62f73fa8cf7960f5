/*
 * Opens an old album and compares what the editor's page class and the viewer's reader make of its
 * first page. describe turns a page into one line of text with places, files and words, so that
 * both readings can be held against the same expected string. The page is then written to another
 * folder and read again, which has to give that string once more.
 */
#include "flp/cannoitem.h"
#include "flp/cflppage.h"
#include "flp/cimageitem.h"
#include "Kernel/capplication.h"
#include "rtf/richtext.h"
#include "tests/album/albumfixture.h"
#include "viewer/pages/albumpage.h"

#include <QTemporaryDir>
#include <QTest>
#include <QTextDocument>

// An album as older programs on other systems made it (data/SUMMER.OPF): both programs show all of
// it, and it outlives an edit.
class OldAlbumTest : public QObject
{
    Q_OBJECT

    static QString fileIn(const QString &path) // that is there, in its true letters
    {
        // The last two parts of the path are enough to show the true letters of folder and file,
        // wherever the test data lies.
        return QFileInfo::exists(path) ? path.section('/', -2) : "missing " + path;
    }

    static QString describe(const CFlpPage &page)
    {
        QStringList items;
        for (const auto &item : page.items) {
            const QRect bounds = item->pageBounds();
            items += QStringLiteral("%1,%2 %3x%4 ")
                         .arg(bounds.x())
                         .arg(bounds.y())
                         .arg(bounds.width())
                         .arg(bounds.height());
            if (const auto *const picture = dynamic_cast<const CImageItem *>(item.get())) {
                items.last() += fileIn(picture->file());
            } else {
                // What is not a picture is taken for a text without a check, so a page with a
                // third kind of item must not come here.
                QTextDocument text;
                text.setHtml(RichTextFromRtf(static_cast<const CAnnoItem &>(*item).rtf()));
                items.last() += text.toPlainText().simplified();
            }
        }
        return items.join('|');
    }

private slots:
    void isShownWhole()
    {
        TestAlbum album;
        QVERIFY(album.open(TEST_DATA_DIR "SUMMER.OPF"));
        // The album may spell a path in other capitals than the disk does. FindFile returns the
        // spelling of the disk, such as Summer_opf_files.
        const auto pageFile = [&album](int page) {
            return FindFile(MakeFullPath(album.provider.GetItem(page)->getHref(),
                                         album.provider.getBasePath()));
        };
        const QString file = pageFile(0);
        QCOMPARE(fileIn(file), "Summer_opf_files/page.flp");
        QCOMPARE(fileIn(pageFile(1)), "Images/beach.png");
        QCOMPARE(album.settings.miscellaneous->musicFiles.size(), 2);
        QVERIFY(album.settings.pageNumberStamp->transparent);

        const QString expected = u"100,20 200x80 Images/beach.png|10,120 300x30 Grüße aus Москва|"
                                 "10,160 300x40 See www.example.org Day Place End"_qs;
        CFlpPage page;
        // The editor's class reads the file here, the viewer's function two lines below.
        page.readFile(file);
        QCOMPARE(describe(page), expected);
        QCOMPARE(describe(ReadAlbumPage(file, {}, nullptr).page), expected);

        const QTemporaryDir folder; // where the pictures are named by their full paths
        // The new folder holds no pictures, so relative names would no longer lead to them.
        page.folder = folder.path();
        const QString edited = folder.filePath("page.flp");
        QVERIFY(WriteLocalText(edited, page.toText()));
        QVERIFY(page.toText().contains("frmstyle:flat;frmcorner:round"));
        // The description does not mention this picture, so its name is looked for in the text.
        // The quote makes sure that the name ends there.
        QVERIFY(page.toText().contains("Images/cut.png\""));
        QCOMPARE(describe(ReadAlbumPage(edited, {}, nullptr).page), expected);
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    // Set before the application exists, so that it finds the temporary folder as its home.
    qputenv("HOME", home.path().toUtf8());
    CApplication app(argc, argv);
    OldAlbumTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "oldalbumtest.moc"
