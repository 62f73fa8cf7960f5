/*
 * Checks how a sealed album package is opened, refused and changed. The tests write packages to
 * one shared path in a temporary folder, replacing the one before, and open them with TOpf;
 * errorOf turns the exception of a failed opening into text. A second group of checks changes a
 * package in memory and compares both the order of its contents and the messages that reach a
 * view. Opening an album also sets state outside the package, such as the attributes and the
 * cipher, which the tests look at too.
 */
#include "viewer/album/opf.h"
#include "album/albumcipher.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "Lib/MD5/messagedigests.h"
#include "tests/viewer/sealedalbum.h"
#include "viewer/album/iopfview.h"
#include "viewer/files/albumsound.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/userfolders.h"
#include "viewer/settings/attributeset.h"

#include <QElapsedTimer>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>

// Writes down what a package tells its views.
class Listener : public IOpfView
{
public:
    void AttachPackage(TOpf *) override { heard += "attach"; }
    void DetachPackage() override { heard += "detach"; }
    void ContentInserted(TContent *content, const QString &nextId) override
    {
        // The second id is that of the item that follows the new one, so a view can find the
        // place.
        heard += "insert " + content->GetID() + " before " + nextId;
    }
    void ContentDeleted(const QString &id) override { heard += "delete " + id; }
    void ContentMoved(const QString &id, const QString &nextId) override
    {
        heard += "move " + id + " before " + nextId;
    }
    void ContentsSorted(TContent::SortKind, bool) override { heard += "sort"; }
    void ContentHrefChanged(TContent *, const QString &) override { heard += "href"; }
    void ContentReplaced(TContent *, const QString &id) override { heard += "replace " + id; }

    QStringList heard;
};

// Albums as the CD builder seals them.
class OpfTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_disc;
    // It is built from m_disc and so has to be declared after it.
    const QString m_path = m_disc.filePath("Trip.opx");

    void write(const QByteArray &text) const { writeSealed(m_path, text); }
    static QString errorOf(const QString &path)
    {
        try {
            TOpf().Open(path);
        } catch (const EOpfException &error) {
            return error.Message;
        }
        return {};
    }
    static QStringList names(const TOpf &opf)
    {
        QStringList names;
        for (const auto &content : opf.GetContents())
            names += content->GetRelativeURL();
        return names;
    }

private slots:
    void initTestCase()
    {
        QStandardPaths::setTestModeEnabled(true);
        // The tests write straight into this folder and do not create it themselves.
        QVERIFY(QDir(m_disc.path()).mkpath("Trip_opf_files"));
    }

    void opensEncipheredAlbum()
    {
        const QString folder = m_disc.filePath("Trip_opf_files/");
        QImage picture(8, 6, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(folder + "a&b.png"));
        QVERIFY(WriteWholeFile(folder + "paper.png", "paper"));
        const QString key = DoubledMd5(QByteArray("1-2-3"));
        // The file is enciphered in place: source and target are the same path.
        QCOMPARE(CCipher(key).EncryptFile(folder + "a&b.png", folder + "a&b.png"),
                 CQuorvexCipherMgr::Done);
        // The album names its key source in cindral_info3, the same text that the key above is
        // made from. The paper stands in the manifest but not in the spine, so it is no page; the
        // page refers to it by its id t1.
        write(
            packageText(metaLine("cindral_encrypted", "yes") + metaLine("cindral_info3", "1-2-3")
                            + metaLine("cindral_company", "M&amp;M")
                            + "<meta name = \"background_music\" content = \"no\">\r\n"
                              "<item href = \"a.mp3\"/>\r\n<item href = \"b.mid\"/>\r\n</meta>\r\n"
                            + metaLine("page_background", "color: 255"),
                        "<manifest>\r\n" + itemLine("i1", "Trip_opf_files/a&amp;b.png")
                            + itemLine("t1", "Trip_opf_files/paper.png")
                            + "</manifest>\r\n<spine>\r\n<itemref idref=\"i1\" pageside=\"left\" "
                              "page_background=\"tiled:yes texture: t1\"/>\r\n</spine>\r\n"));

        TOpf opf;
        opf.Open(m_path);
        QCOMPARE(names(opf), QStringList("Trip_opf_files/a&b.png"));
        const TContent &page = *opf.GetContents().front();
        // The name is found although the package writes it in small letters.
        QCOMPARE(page.GetAttribute("PageSide"), "left");
        QCOMPARE(page.getResourceFile(), folder + "paper.png");
        // The items nested in the meta element are joined behind its own value.
        QCOMPARE(opf.GetMeta("background_music"), "no a.mp3;b.mid");
        QString company;
        QVERIFY(opf.GetProtectedMeta("cindral_company", company));
        QCOMPARE(company, "M&M");
        QCOMPARE(TAttributeSet::Instance().GetItem("page_background")->ToString(), "color: 255");
        QCOMPARE(ReadPicture(page.GetAbsoluteURL()), picture);

        // 0.3 seconds of sound
        QByteArray song =
            QByteArray::fromHex("52494646ffffff7f57415645666d742010000000010001001027000"
                                "0204e00000200100064617461701700")
            + QByteArray(2 + 6000, '\0');
        CCipher(key).EncryptBuffer(song);
        QVERIFY(WriteWholeFile(folder + "song.wav", song));
        QElapsedTimer time;
        time.start();
        TAlbumSound sound;
        QVERIFY(sound.open(folder + "song.wav"));
        QTRY_VERIFY(sound.isFinished());
        // A sound that failed to decipher or play could seem finished at once, so the time is
        // checked as well.
        QVERIFY(time.elapsed() >= 300);
        RemoveViewerTempFolder();

        QVERIFY(WriteWholeFile(folder + "paper.png", "other paper"));
        // The seal covers the files of the album too: the changed one is named in the message.
        QVERIFY(errorOf(m_path).endsWith("\r\nError in \"Trip_opf_files/paper.png\""));
        // The cipher state belongs to the program and not to one package. The failed opening
        // leaves it switched off, although the first album still exists.
        QVERIFY(!TCNDUtil::IsEncrypted());
    }

    void refusesDamagedPackages_data()
    {
        QTest::addColumn<QByteArray>("rest");
        QTest::addColumn<QString>("message");
        const QByteArray manifest = "<manifest>\r\n<item id = \"i\"/>\r\n</manifest>\r\n";
        const QByteArray spine = "<spine>\r\n<itemref idref=\"i\"/>\r\n</spine>\r\n";
        const auto row = [](auto rule, const QByteArray &rest, auto message) {
            QTest::newRow(rule) << rest << message;
        };
        row("two spines", manifest + spine + spine, "More than one spine defined.");
        row("spine first", spine + manifest, "Spine encountered b4 manifest.");
        row("unknown item", manifest + "<spine><itemref idref=\"x\"/></spine>",
            "Unreferenced Spine itemref");
        row("no item", manifest + "<spine><itemref/></spine>", "Illegal spine itemref");
        // All elements are closed properly, so the depth of 10,000 is the one thing to complain
        // about.
        row("nested deeply", QByteArray("<a>").repeated(10000) + QByteArray("</a>").repeated(10000),
            "Parse fail: The elements are nested too deeply.");
    }
    void refusesDamagedPackages()
    {
        QFETCH(QByteArray, rest);
        // The package gets a valid seal, so that the message comes from its contents and not from
        // the seal.
        write(packageText({}, rest));
        QTEST(errorOf(m_path), "message");
    }

    void refusesPackagesWithoutSeal()
    {
        QVERIFY(WriteWholeFile(m_path, packageText({}, {})));
        // Here the package itself is named, by its full path.
        QVERIFY(errorOf(m_path).endsWith("\r\nError in \"" + m_path + '"'));
        QVERIFY(errorOf(m_disc.filePath("gone.opx")).startsWith("IO error: "));
    }

    void itemsAndTheirViews()
    {
        TOpf opf;
        Listener view;
        opf.AddView(&view);
        // Adding the same view again has no effect. Otherwise the messages would come twice and
        // the places counted below would shift.
        opf.AddView(&view);
        for (const char *name : {"front.flp", "c.jpg", "B.jpg", "back.flp"})
            opf.InsertContent(name, name, {}, {}, {}, false);
        // Two copies go in behind front.flp. After one attach and four inserts, the first of them
        // is message 5.
        opf.InsertContent("a.jpg", "a", {}, {}, "front.flp", false, {}, 2);
        QCOMPARE(view.heard.value(5), "insert a before c.jpg");
        QCOMPARE(names(opf),
                 QStringList({"front.flp", "a.jpg", "a.jpg", "c.jpg", "B.jpg", "back.flp"}));
        // The copies need different ids, or deleting "a" could not pick one of them.
        QVERIFY(opf.GetContents()[1]->GetID() != opf.GetContents()[2]->GetID());
        opf.SortContents(TContent::ByName, false);
        // The order is descending and ignores capitals: c, B, a. The two layout pages keep their
        // places at the front and the back.
        QCOMPARE(names(opf),
                 QStringList({"front.flp", "c.jpg", "B.jpg", "a.jpg", "a.jpg", "back.flp"}));
        opf.MoveContent("c.jpg", "back.flp");
        QVERIFY(opf.DeleteContent("a"));
        opf.ReplaceContent("B.jpg", "d.jpg");
        QCOMPARE(names(opf), QStringList({"front.flp", "d.jpg", "a.jpg", "c.jpg", "back.flp"}));
        opf.RemoveView(&view);
        // Message 6 belongs to the second copy, so the later changes start at 7.
        QCOMPARE(view.heard.mid(7),
                 QStringList({"sort", "move c.jpg before back.flp", "delete a", "replace B.jpg",
                              "detach"}));
    }
};
QTEST_MAIN(OpfTest)
#include "opftest.moc"
