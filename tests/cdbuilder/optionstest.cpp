/*
 * Checks the option dialogs and the watermark drawing behind them. The dialogs are never shown by
 * the tests: boxes and buttons are found by object name and clicked, and the outcome is read from
 * the dialog's getters. OK can therefore be clicked several times on one dialog, each click taking
 * over the current entries. Further dialogs that a click opens are served by Answers, which must
 * exist before that click. Settings go to a temporary folder, which all tests of the class share.
 */
#include "album/albumcipher.h"
#include "cdbuilder/options/ccindraloption.h"
#include "cdbuilder/options/crendertext.h"
#include "cdbuilder/options/cwatermarkform.h"
#include "tests/support/answers.h"
#include "tests/support/files.h"

#include <QAbstractButton>
#include <QLineEdit>
#include <QScrollBar>
#include <QSettings>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

class OptionsTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    static QAbstractButton *button(QWidget *dialog, const char *name)
    {
        return dialog->findChild<QAbstractButton *>(name);
    }
    // "x": checked, "-": locked
    static QString state(QWidget *dialog, const char *name)
    {
        const auto *box = button(dialog, name);
        return QString(box->isChecked() ? "x" : "") + (box->isEnabled() ? "" : "-");
    }
    // Encrypt all, encrypt current, print, watermark
    static QString security(QWidget *dialog)
    {
        // The parts are joined by single blanks, and an unlocked box without a tick gives an empty
        // part. So "   -" means three such boxes and a locked, unticked watermark.
        return QStringList {
            state(dialog, "checkBoxEncryptAllAlbums"), state(dialog, "checkBoxEncryptCurrentAlbum"),
            state(dialog, "checkBoxAllowPrintSave"), state(dialog, "checkBoxEmbedWatermark")}
            .join(' ');
    }

private slots:
    void initTestCase()
    {
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
    }

    void markOnPage_data()
    {
        QTest::addColumn<int>("position");
        QTest::addColumn<QSize>("size");
        QTest::addColumn<QRect>("expected");
        // The mark is 60 pixels wider than the page, so it has to cover the full width and nothing
        // beyond.
        QTest::newRow("top right, too wide") << 2 << QSize(300, 10) << QRect(0, 0, 240, 10);
        // Half of what is left over on each side: (240 - 72) / 2 = 84 and (320 - 30) / 2 = 145.
        QTest::newRow("centre") << 4 << QSize(72, 30) << QRect(84, 145, 72, 30);
        // The mark ends at the page's edges: 240 - 72 = 168 and 320 - 54 = 266.
        QTest::newRow("bottom right") << 8 << QSize(72, 54) << QRect(168, 266, 72, 54);
        QTest::newRow("tiled") << 9 << QSize(50, 40) << QRect(0, 0, 240, 320);
    }
    void markOnPage()
    {
        QFETCH(int, position);
        QFETCH(QSize, size);
        QImage mark(size, QImage::Format_RGB32);
        mark.fill(Qt::black);
        QImage page(240, 320, QImage::Format_RGB32);
        page.fill(Qt::white);
        CWatermark {mark, _MarkPos(position), 0, false}.Mark(page);
        QRect marked;
        for (int y = 0; y < page.height(); ++y) {
            for (int x = 0; x < page.width(); ++x) {
                // Joining all pixels that are no longer white gives the smallest rectangle around
                // the mark.
                if (page.pixel(x, y) != qRgb(255, 255, 255))
                    marked |= QRect(x, y, 1, 1);
            }
        }
        QTEST(marked, "expected");
    }

    void blending()
    {
        QImage mark(2, 1, QImage::Format_RGB32);
        mark.setPixel(0, 0, qRgb(9, 9, 9));
        mark.setPixel(1, 0, qRgb(255, 0, 77));
        QImage page(2, 1, QImage::Format_RGB32);
        page.fill(qRgb(200, 10, 128));
        // Unlike in markOnPage(), the mark is blended and may have see-through parts.
        CWatermark {mark, TopLeft, 63, true}.Mark(page);
        QCOMPARE(page.pixel(0, 0), qRgb(200, 10, 128)); // seen through
        // Each channel ends between page and mark: 225 between 200 and 255, 3 between 10 and 0,
        // 101 between 128 and 77.
        QCOMPARE(page.pixel(1, 0), qRgb(225, 3, 101));
    }

    void embossedTextStaysBesideItsLetters()
    {
        const QImage text = CRenderText::GenerateTextPixmap("I", QFont());
        QVERIFY(!text.isNull());
        int dark = 0, light = 0;
        for (int y = 0; y < text.height(); ++y) {
            for (int x = 0; x < text.width(); ++x) {
                // Counts the two shades of the relief, its dark and its light edges; a comparison
                // adds 1 or 0.
                dark += text.pixel(x, y) == qRgb(15, 15, 15);
                light += text.pixel(x, y) == qRgb(240, 240, 240);
            }
        }
        QVERIFY(dark > 5 && light > 5);
        // The shades may cover less than half of the picture. If they spread over the background,
        // the letter would stand in a block.
        QVERIFY(dark + light < text.width() * text.height() / 2);
    }

    void watermarkSet_data()
    {
        QTest::addColumn<QString>("set");
        QTest::addColumn<QString>("expected"); // written again, for a mark of 7 bytes
        const QString end = " position: 8 deepness: 37 angle: 0 transparent: yes size:7";
        const QString place = " position: 8 deepness: 37";
        const auto same = [](const char *rule, const QString &set) {
            QTest::newRow(rule) << set << set;
        };
        // In a set, blanks part the entries and colons end their names, so inside a text \x4
        // stands for a blank and \x3 for a colon.
        same("letters of all scripts, blank, colon", u"type: text=Öл\x4\u65e5\x3z"_qs + end);
        // A picture that no longer exists is replaced by the one supplied under System, while the
        // other entries are kept.
        QTest::newRow("lost picture")
            << "type: picture=/gone.png" + end << "type: picture=System/ImgWM.bmp" + end;
        // With an unknown type the whole set is refused: position 8 and deepness 37 are not taken
        // over either.
        QTest::newRow("neither picture nor text") << "type: sound=x"
                + end << "type: text=old position: 1 deepness: 50 angle: 3 transparent: yes size:7";
        QTest::newRow("no set") << "no"
                                << "type: text=old position: 1 deepness: 50 angle: 3 "
                                   "transparent: yes size:7";
        // Here the set is accepted and only the bad values give way: position 10 and deepness 101
        // leave what was there before, while the angle -5 becomes 50 and not the earlier 3. The
        // size is that of the mark being written, not the one read.
        QTest::newRow("values out of range")
            << "type: text=a position: 10 deepness: 101 angle: -5 transparent: no size:1"
            << "type: text=a position: 1 deepness: 50 angle: 50 transparent: no size:7";
    }
    void watermarkSet()
    {
        QFETCH(QString, set);
        WatermarkSet read;
        // Values unlike those in most rows, so that the result shows which of them outlived the
        // reading.
        read.isText = true;
        read.text = "old";
        read.position = TopCenter;
        read.angle = 3;
        read.ReadWatermarkSet(set);
        QTEST(read.WriteWatermarkSet(7), "expected");
    }

    void watermarkDialog()
    {
        const QString picture = m_folder.filePath("My Pics/logo:1.png");
        makePicture(picture, {640, 480});
        writeFile(m_folder.filePath("broken.png"), "no picture");
        CWaterMarkForm dialog("no", nullptr);
        button(&dialog, "bottomRight")->click();
        dialog.findChild<QScrollBar *>("scrollBarDepth")->setValue(37);
        QString message;
        // The queue serves both rounds: first the broken picture and the message about it, then
        // the good one.
        const Answers answers(
            {choose({m_folder.filePath("broken.png")}), readMessage(message), choose({picture})});
        button(&dialog, "pushButtonBrowse")->click();
        button(&dialog, "pushButtonOK")->click();
        QVERIFY(message.contains("broken.png"));
        // After the broken picture, OK must not have produced a set.
        QCOMPARE(dialog.getResult(), "no");
        button(&dialog, "pushButtonBrowse")->click();
        button(&dialog, "pushButtonOK")->click();
        QVERIFY(answers.allAnswered());
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        // The blank and the colon of the path are written as \x4 and \x3. The second literal
        // starts anew because the 1 after \x3 would be read as part of the escape.
        QVERIFY(dialog.getResult().endsWith(
            u"/My\x4Pics/logo\x3"
            "1.png position: 8 deepness: 37 angle: 0 transparent: yes size:11718"_qs));
        // 640 x 480 is reduced to 72 x 54. At 3 bytes a pixel these are 11664 bytes, and a BMP
        // header of 54 makes 11718.
        QCOMPARE(dialog.getWatermarkImage().size(), 11718);
        QCOMPARE(QImage::fromData(dialog.getWatermarkImage()).size(), QSize(72, 54));
    }

    void enciphermentAndPrinting()
    {
        CCDAlbum album;
        album.allowPrint = false;
        CCindralOption dialog(album, {}, nullptr);
        // Without any encipherment there is no watermark to choose, but printing is free to
        // change.
        QCOMPARE(security(&dialog), "   -");
        auto *password = button(&dialog, "checkBoxPasswordProtectCD");
        password->click();
        // A password ticks both encipherment boxes and locks them; the watermark becomes
        // available.
        QCOMPARE(security(&dialog), "x- x-  ");
        password->click();
        // Taking the password away leaves everything enciphered. "Encrypt all" can be changed
        // again, while it still holds the current album's box; printing is now locked.
        QCOMPARE(security(&dialog), "x x- - ");
        button(&dialog, "checkBoxEncryptAllAlbums")->click();
        // The current album stays enciphered, but its own box is free now.
        QCOMPARE(security(&dialog), " x - ");
        button(&dialog, "checkBoxEncryptCurrentAlbum")->click();
        // With the last encipherment gone the dialog is back where it began.
        QCOMPARE(security(&dialog), "   -");
        button(&dialog, "pushButtonOK")->click();
        QVERIFY(!dialog.album().allowPrint);
        QVERIFY(!dialog.album().encrypted);

        // With a password, what was allowed stays so.
        CShelfInfo settings;
        settings.m_CDInfo.m_bPassword = settings.m_CDInfo.m_bEncryptAll = true;
        album.allowPrint = true;
        QCOMPARE(security(std::make_unique<CCindralOption>(album, settings, nullptr).get()),
                 "x- x- x ");
    }

    void watermarkIsEnciphered()
    {
        CCDAlbum album;
        // The file name is made from the part after the last slash, so this id gives "1}.bmp" and
        // no path out of the folder.
        album.uniqueId = "{../1}";
        album.info3 = "other owner";
        album.encrypted = true;
        CCindralOption dialog(album, {}, nullptr);
        auto *embed = button(&dialog, "checkBoxEmbedWatermark");
        const auto writeText = [](QWidget *form) {
            button(form, "radioButtonText")->click();
            button(form, "pushButtonOK")->click();
        };
        // Cancel serves the first click on the box, the text form the second. The third click
        // takes the tick away and needs no answer.
        const Answers answers({press("Cancel"), writeText});
        embed->click();
        // The click had ticked the box; cancelling the form has to take the tick back.
        QVERIFY(!embed->isChecked());
        QVERIFY(dialog.changedFiles().isEmpty());
        embed->click();
        QVERIFY(embed->isChecked());
        QCOMPARE(dialog.changedFiles().keys(), QStringList("1}.bmp"));
        QByteArray picture = dialog.changedFiles().value("1}.bmp");
        // The size noted in the set is that of the picture as it is stored, enciphered.
        QVERIFY(dialog.album().watermark.endsWith(" size:" + QString::number(picture.size())));
        // Decrypts in place with the album's own key. Only with the right key do the bytes form an
        // image again.
        CCipher(album.key()).DecryptBuffer(picture);
        QVERIFY(!QImage::fromData(picture).isNull());
        embed->click();
        QCOMPARE(dialog.album().watermark, "no");
        QVERIFY(dialog.changedFiles().isEmpty());
    }

    // A web address is not needed for that.
    void companyForFutureAlbums()
    {
        // In the second round nothing is typed, and OK must not wipe out the company kept by the
        // first.
        for (int i = 0; i < 2; ++i) { // the second dialog is only confirmed
            CCindralOption dialog({}, {}, nullptr);
            if (i == 0) {
                dialog.findChild<QLineEdit *>("editCompany")->setText("We");
                button(&dialog, "checkBoxUseSetting")->click();
            }
            button(&dialog, "pushButtonOK")->click();
            // A new album takes its company from the kept setting. That setting stays for the
            // tests that follow.
            QCOMPARE(CCDAlbum().company, "We");
        }
    }

    void expiry()
    {
        CShelfInfo settings;
        settings.m_CDInfo.m_nExpiryType = 1;
        settings.m_CDInfo.m_dateExpiry = QDate(2031, 1, 31);
        CCindralOption dialog({}, settings, nullptr);
        // February 2031 has no 31st, so the day has to fall back to the 28th.
        dialog.findChild<QSpinBox *>("spinBoxMonth")->setValue(2);
        button(&dialog, "pushButtonOK")->click();
        QCOMPARE(dialog.settings().m_CDInfo.m_dateExpiry, QDate(2031, 2, 28));
        QCOMPARE(dialog.settings().m_CDInfo.m_nExpiryType, 1);
        dialog.findChild<QSpinBox *>("spinBoxYear")->setValue(2020); // such a CD would never open
        {
            // "No" to the question about the past date keeps the settings of the last OK, as the
            // comparison below shows.
            const Answers answers({press("No")});
            button(&dialog, "pushButtonOK")->click();
            QVERIFY(answers.allAnswered());
        }
        QCOMPARE(dialog.settings().m_CDInfo.m_dateExpiry, QDate(2031, 2, 28));
        // The spin boxes still hold the past date, but no question may come now: with this type
        // the date does not count.
        button(&dialog, "radioButtonNoDays")->click();
        button(&dialog, "pushButtonOK")->click();
        QCOMPARE(dialog.settings().m_CDInfo.m_nExpiryType, 2);
        QCOMPARE(dialog.settings().m_CDInfo.m_nExpiryDays, 1);
    }

    void flippingKeepsWhatItDoesNotUse()
    {
        CCDAlbum album;
        album.autoFlip = true;
        album.direction = "backward";
        album.atEnd = "exit";
        album.interval = 90;
        album.firstPageSide = "right";
        CCindralOption dialog(album, {}, nullptr);
        auto *ok = button(&dialog, "pushButtonOK");
        ok->click();
        QCOMPARE(dialog.album().direction, "backward");
        QCOMPARE(dialog.album().atEnd, "exit");
        // 90 lies above the longest interval the dialog offers, so it comes back as 60.
        QCOMPARE(dialog.album().interval, 60);
        QCOMPARE(dialog.album().firstPageSide, "right");
        // Forbidding automatic flipping also switches it off, yet the direction is kept for later.
        button(&dialog, "chkAllowAutoFlip")->click();
        ok->click();
        QVERIFY(!dialog.album().allowAutoFlip && !dialog.album().autoFlip);
        QCOMPARE(dialog.album().direction, "backward");
    }
};
QTEST_MAIN(OptionsTest)
#include "optionstest.moc"
