/*
 * Checks that the text of a page is read with the right letters, although its file does not say
 * which code page it was written in. Each row writes a page in a known code page into a temporary
 * folder, next to the picture it names, sets the user's language and expects the same text back.
 * The clues are the picture's name, which fits a file in the folder only if decoded rightly, the
 * text itself and the language. The page is then read again after the picture has been renamed.
 */
#include "Kernel/pagetext.h"

#include <QFile>
#include <QLocale>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <QTest>

class PageTextTest : public QObject
{
    Q_OBJECT

    static QString page(const QString &picture, const QString &text)
    {
        return "<IMG STYLE=\"left:1\" SRC=\"" + picture + "\">\r\n<RTF>\\f1 " + text
            + "\\par</RTF>";
    }

private slots:
    void letters_data()
    {
        QTest::addColumn<QString>("user");
        QTest::addColumn<QString>("letters");
        QTest::addColumn<QString>("picture"); // that is there
        QTest::addColumn<QString>("text");
        const auto row = [](auto rule, auto user, auto letters, auto picture, auto text) {
            QTest::newRow(rule) << user << letters << picture << text;
        };
        // In these rows the user's language points to other letters than those of the page, so the
        // name of the existing picture has to decide.
        row("Russian picture", "de", "windows-1251", "Лето.jpg", "Мы");
        row("Polish picture", "de", "windows-1250", "Łódź.jpg", "Święta");
        row("Greek picture", "ru", "windows-1253", "Πάσχα.jpg", "Και");
        row("Turkish picture", "de", "windows-1254", "Işık.jpg", "Ayşe");
        row("Hebrew picture", "de", "windows-1255", "ילדים.jpg", "גן");
        // The second byte of the first letter is 5C in Shift_JIS, which alone would be a
        // backslash, as used in paths and in the RTF.
        row("Japanese picture", "de", "Shift_JIS", "表紙.jpg", "夏");
        row("Mac picture", "de", "macintosh", "Müller.jpg", "schön");
        row("Western picture", "ru", "windows-1252", "Été.jpg", "À");

        row("Russian text", "ru", "windows-1251", "1.jpg", "Оля");
        row("Greek text", "el", "windows-1253", "1.jpg", "Χριστούγεννα");
        row("Polish text", "pl", "windows-1250", "1.jpg", "To było święto");
        // The ó is F3 in windows-1250 and windows-1252, so the picture is found either way. The
        // text must decide: its ł is B3, which would be ³ in Western letters.
        row("Polish text, picture alike in Western letters", "pl", "windows-1250", "Kraków.jpg",
            "To było");
        // Their special bytes are Western signs too: Ł is A3, the pound sign in windows-1252, and
        // Ś is 8C, there Œ. The next rows hold such signs in Western text, for a Polish user as
        // well.
        for (const char *const text : {"Był lew", "Już", "Źrebię i paź", "Świat", "Łódź", "Żaba"})
            row(QByteArray("Polish word ") + text, "pl", "windows-1250", "1.jpg", text);
        row("Japanese text", "ja", "Shift_JIS", "1.jpg", "なつやすみ");
        for (const char *const user : {"ru", "pl", "el", "ja", "he", "zh"}) {
            const QByteArray in = QByteArray(" text, user ") + user;
            row("German" + in, user, "windows-1252", "1.jpg", "Größe 5 m³, „Übermütig“ ‚Ähre‘");
            row("French" + in, user, "windows-1252", "1.jpg", "«À l’été où œuvrée créée» 1ère");
            row("Danish" + in, user, "windows-1252", "1.jpg", "Lær æøå på »Ø« og blåøjet Å");
            row("English" + in, user, "windows-1252", "1.jpg", "××× Granny, 3 ft³, £9 (£m)");
        }
        // Ä is C4 and ü is FC in windows-1250, 1252 and 1254 alike, so whichever of these is
        // chosen gives the same text.
        row("letters that say nothing", "ru", "windows-1252", "Ärger.jpg", "für");
    }
    void letters()
    {
        QFETCH(QString, user);
        QFETCH(QString, letters);
        QFETCH(QString, picture);
        QFETCH(QString, text);
        const QTemporaryDir folder;
        const QString file = folder.filePath("page.flp");
        QVERIFY(WriteWholeFile(folder.filePath(picture), "picture"));
        QStringEncoder encoder(letters.toLatin1());
        const QByteArray bytes = encoder(page(picture, text));
        // An error means that the row has a letter its code page lacks. The file would then hold a
        // substitute and the comparison below would mislead.
        QVERIFY(!encoder.hasError() && WriteWholeFile(file, bytes));

        // The default holds for the whole process, so each row sets its own.
        QLocale::setDefault(QLocale(user));
        QCOMPARE(ReadPageText(file), page(picture, text));

        // Also when the picture has moved just now.
        const MovedFiles moved(folder.filePath(picture), folder.filePath("new.jpg"));
        QVERIFY(QFile::rename(folder.filePath(picture), folder.filePath("new.jpg")));
        QCOMPARE(ReadPageText(file, moved), page(picture, text));
    }
};
QTEST_APPLESS_MAIN(PageTextTest)
#include "pagetexttest.moc"
