/*
 * Holds the sealing of packages to fixed results, from the smallest part upward. DoubledMd5 makes
 * a key text, CCipher enciphers with it, and CKeyMaker::AddKey turns a package text into a sealed
 * one, which HasIntactText, FindChangedFile and ReadSealedValue then check and OpenOpx turns back.
 * Long results are compared by length and MD5. The tests share one temporary folder, so files left
 * by one are still there for the next.
 */
#include "album/packageseal.h"
#include "album/albumcipher.h"
#include "album/packagexml.h"
#include "albumfixture.h"
#include "Lib/MD5/messagedigests.h"
#include "tests/album/summerpackage.h"

#include <QDomDocument>
#include <QTemporaryDir>
#include <QTest>

// Expected values come from an independent implementation of the formats.
class PackageSealTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QString file(const QString &name) const { return m_folder.filePath(name); }

    // Byte i is i * factor modulo 256: with 7 the bytes run 0, 7 and so on to 252, then go on with
    // 3.
    static QByteArray counting(int size, int factor = 1)
    {
        QByteArray bytes(size, Qt::Uninitialized);
        for (int i = 0; i < size; ++i)
            bytes[i] = char(i * factor);
        return bytes;
    }

private slots:
    void digests()
    {
        QCOMPARE(DoubledMd5(QString("--")), "baea044d32c787353f49b168a215e098");
        // This is the plain MD5 of no bytes, so nothing is mixed in when the input is empty.
        QCOMPARE(DoubledMd5(QByteArray()), "d41d8cd98f00b204e9800998ecf8427e");
        TMD5 digest;
        // A digest can be read only after Complete, and Transform is refused from then on; both
        // mistakes throw.
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, digest.HexDigest());
        digest.UpdateString("abc");
        digest.Complete();
        QCOMPARE(digest.HexDigest(), "900150983cd24fb0d6963f7d28e17f72");
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, digest.Transform("x"));
    }

    void cipher_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QByteArray>("enciphered");
        const auto row = [](const char *name, const QString &key, const char *enciphered) {
            QTest::newRow(name) << key << QByteArray(enciphered);
        };
        row("empty key", "", "d348a46cfb9451da7012505ddaa3a1ed9a8f50d8");
        row("value key", ValueKeyText, "f460c696e475ae2b33f036d1ebd7d84dc548c6bc");
        row("album key", DoubledMd5(QString("--")), "ac0a48ec64a8184d82921989f4289e67284e8ae9");
    }
    void cipher()
    {
        QFETCH(QString, key);
        // 20 bytes are two blocks of 8 and 4 bytes over. The expected texts have 40 hex digits, so
        // the rest is enciphered without padding.
        QByteArray bytes = counting(20);
        CCipher(key).EncryptBuffer(bytes);
        QTEST(bytes.toHex(), "enciphered");

        // The cut at 8 leaves one whole block in front and 12 bytes behind. Deciphered in two
        // calls on one CCipher, they must give what was enciphered in a single call.
        QByteArray end = bytes.sliced(8);
        bytes.truncate(8);
        CCipher cipher(key); // whole blocks follow on each other
        cipher.DecryptBuffer(bytes);
        cipher.DecryptBuffer(end);
        QCOMPARE(bytes + end, counting(20));
    }

    void cipherTexts()
    {
        // Two bytes go in, and the four Base64 characters again stand for two bytes: short texts
        // are not filled up to a block.
        QCOMPARE(CCipher(ValueKeyText).EncryptString("no"), "6XI=");
        QCOMPARE(CCipher(ValueKeyText).EncryptString("abcdefgh"), "I3RJn8J46qY=");
        const QByteArray name = CCipher(ValueKeyText).EncryptString("Яна & Jürgen");
        QCOMPARE(CCipher(ValueKeyText).DecryptString(name), "Яна & Jürgen");
        CCipher(ValueKeyText).DecryptString("a*="); // damaged: any text, but no crash
    }

    void cipherFiles()
    {
        const QString key = DoubledMd5(QString("--"));
        // 8193 bytes are 1024 blocks of 8 and one byte over. The next line names the same file as
        // source and target, so its contents must not be overwritten before they are read.
        writeFile(file("a"), counting(8193, 7));
        QCOMPARE(CCipher(key).EncryptFile(file("a"), file("a")), CQuorvexCipherMgr::Done);
        QCOMPARE(md5(readFile(file("a"))), "53ed985ce3f8e33cf1bfa62e40058c24");
        QCOMPARE(CCipher(key).DecryptFile(file("a"), file("b")), CQuorvexCipherMgr::Done);
        QCOMPARE(readFile(file("b")), counting(8193, 7));
        QCOMPARE(CCipher(key).EncryptFile(file("gone"), file("b")), CQuorvexCipherMgr::CannotRead);
        QCOMPARE(CCipher(key).EncryptFile(file("a"), file("no/b")), CQuorvexCipherMgr::CannotWrite);
        // This file was the target of the call that could not read its source, which must not have
        // emptied it.
        QCOMPARE(readFile(file("b")), counting(8193, 7));
    }

    void sealsByteForByte()
    {
        // No test creates the folder "empty", so the files of the pages are not found there;
        // sealing must succeed all the same.
        const QString path = file("empty/Summer.opf");
        const QByteArray sealed = *CKeyMaker(path).AddKey(SummerPackage({}));
        QCOMPARE(sealed.size(), 1637);
        QCOMPARE(md5(sealed), "e1ef042c6da5278d706ca8d117247220");
        QVERIFY(HasIntactText(sealed));
        QCOMPARE(CKeyMaker::OpenOpx(sealed).join("\r\n") + "\r\n", SummerPackage({}));
    }

    // The owner's name and company, the watermark and the identity "--" are enciphered.
    void sealsOptionsAndFiles()
    {
        QByteArray options;
        const auto add = [&](const QByteArray &name, const QByteArray &value) {
            options += "          <meta name = \"" + name + "\" content = \"" + value + "\"/>\r\n";
        };
        add("autoflip", "no");
        add("openbook", "yes");
        for (const char *name :
             {"cindral_allow_autoflip", "cindral_allow_print", "cindral_allow_frame"})
            add(name, "yes");
        for (const char *name : {"cindral_encrypted", "cindral_watermark", "cindral_converted"})
            add(name, "no");
        add("cindral_company", "Created with Mac Lorvane 3 Pro");
        add("cindral_url", "");
        add("cindral_ver", "3.0 Pro");
        add("cindral_info1", "");
        add("cindral_info2", "");
        add("cindral_info3", "--");
        QByteArray text = SummerPackage(options);
        // The package already sets openbook to "no", which would stand beside the "yes" added
        // above. The text must match to the last blank and line end, as replace does nothing when
        // it finds nothing.
        text.replace("          <meta name = \"openbook\" content = \"no\"/>\r\n", "");
        text.replace("pageside = \"right\"", "");

        const QString folder = m_folder.path();
        writeFile(file("Summer_opf_files/beach.jpg"), "abc");
        writeFile(file("Summer_opf_files/Photo.JPG"), QByteArray(1000, '\0'));
        writeFile(
            file("Summer_opf_files/front.flp"),
            "<FLP>\r\n<IMG STYLE=\"left:0;top:0;width:9;height:9\"\r\nSRC=\"Photo.JPG\">\r\n"
            "<IMG STYLE=\"left:9;top:0;width:9;height:9\"\r\nSRC=\"gone.jpg\">\r\n</FLP>\r\n");
        // The page has 138 bytes and Photo.JPG 1000, together 1138. The size expected is one less,
        // with gone.jpg missing from the disc.
        QCOMPARE(SealedSize("Summer_opf_files/front.flp", folder), 1137);

        const QByteArray sealed = *CKeyMaker(file("Summer.opx")).AddKey(text);
        QCOMPARE(sealed.size(), 2772);
        QCOMPARE(md5(sealed), "4f78495090865c583eb7357a9abdefec");
        QVERIFY(HasIntactText(sealed));
        QCOMPARE(FindChangedFile(sealed, folder), std::nullopt);
        QCOMPARE(CKeyMaker::OpenOpx(sealed).join("\r\n") + "\r\n", text);

        // The files may be sealed before they have their folder's name.
        QVERIFY(QDir(folder).rename("Summer_opf_files", ".new"));
        // The second argument tells where the files lie now. The names in the text stay as they
        // are, so the result must equal the first one byte for byte.
        QCOMPARE(CKeyMaker(file("Summer.opx"), file(".new/")).AddKey(text), sealed);
        // Names with backslashes must lead to the same files, both when sealing and in the check
        // after the folder has its name back.
        text.replace("Summer_opf_files/", "Summer_opf_files\\");
        const QByteArray old = *CKeyMaker(file("Summer.opx"), file(".new/")).AddKey(text);
        QVERIFY(QDir(folder).rename(".new", "Summer_opf_files"));
        QCOMPARE(FindChangedFile(old, folder), std::nullopt);

        // One digit changes but the length does not, so the seal has to cover the contents. The
        // replacement works on a copy because sealed is needed again below.
        QVERIFY(!HasIntactText(QByteArray(sealed).replace("3.0 Pro", "3.1 Pro")));
        // A picture that was missing at sealing now exists. The page that names it is reported,
        // not the picture, since the page's seal takes in its pictures.
        writeFile(file("Summer_opf_files/gone.jpg"), "x");
        QCOMPARE(FindChangedFile(sealed, folder), "Summer_opf_files/front.flp");
    }

    void valuesComeBack_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("value");
        // The value itself contains "&amp;", which is escaped to "&amp;amp;" and must be unescaped
        // exactly once.
        QTest::newRow("plain") << "cindral_company"
                               << "R&D \"Müller\" <1> &amp;";
        QTest::newRow("enciphered") << "cindral_info1"
                                    << "R&D \"Müller\" <1> Яна";
        // XML 1.0 forbids these characters and toHtmlEscaped leaves them as they are, yet the
        // sealed text must be readable as XML.
        QTest::newRow("control characters") << "cindral_watermark"
                                            << "type:\u0003a\u0004b";
    }
    void valuesComeBack()
    {
        QFETCH(QString, name);
        QFETCH(QString, value);
        const QString line =
            "<meta name = \"" + name + "\" content = \"" + value.toHtmlEscaped() + "\"/>\r\n";
        const QByteArray sealed =
            *CKeyMaker(file("empty/Summer.opf")).AddKey(SummerPackage(line.toUtf8()));
        QDomDocument document;
        QCOMPARE(ReadPackageXml(sealed, document), "");
        const QDomNodeList metas = document.elementsByTagName("meta");
        QString content;
        for (int i = 0; i < metas.size(); ++i) {
            if (const QDomElement meta = metas.at(i).toElement(); meta.attribute("name") == name)
                content = meta.attribute("content");
        }
        const SealedValue read = ReadSealedValue(name, content);
        QVERIFY(read.isIntact);
        QCOMPARE(read.value, value);
        // One character too many breaks the seal, and the bare value fails in all three rows, so a
        // sealed content is never just the value.
        QVERIFY(!ReadSealedValue(name, "x" + content).isIntact);
        QVERIFY(!ReadSealedValue(name, value).isIntact);
    }

    void namesOnTheDisc()
    {
        QCOMPARE(
            OverviewPictureName("/home/ann/Albums/Trip/Albums/Sommer in Köln_opf_files/Bild.jpg"),
            "0b7b3fc633d9f8ccf560055b81b21d40.bmp");
        // Capitals in the suffix make no difference, as a.HTM shows.
        for (const char *name : {"a.HTM", "b.html", "c.ini", "mask.emf", "/x/__cover__.bmp"})
            QVERIFY2(StaysPlain(name), name);
        // Only the last suffix counts in a.htm.jpg, and "ini" without a dot is a name, not a
        // suffix.
        for (const char *name : {"a.htm.jpg", "song.mp3", "ini", "page.flp"})
            QVERIFY2(!StaysPlain(name), name);
    }
};
// No application object is created, so the code tested here has to work without one.
QTEST_APPLESS_MAIN(PackageSealTest)
#include "packagesealtest.moc"
