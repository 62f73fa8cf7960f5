/*
 * Burns small folders through the dialogs onto a disc image and reads a finished one back with
 * xorriso. Answers holds one reaction per dialog in the order in which they open, for
 * BurnToCDUsingAPI the choice of the drive, the burn window and the closing message. Each test
 * starts with a new temporary folder from init. Two tests put a script in the place of a burning
 * program by pointing PATH at their own bin folder, and set PATH back afterwards.
 */
#include "../support/answers.h"
#include "../support/files.h"
#include "cdbuilder/burn/burndialogs.h"
#include "cdbuilder/burn/frmcdinformation.h"

#include <QLineEdit>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <sys/stat.h>

using namespace cdbuilder;

// A CD folder on its way to a disc. The drives are disc images.
class BurnTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    QString path(const QString &name) const { return m_folder->filePath(name); }
    // The prefix stdio: makes xorriso treat an ordinary file as a drive.
    QList<DiscDrive> drive() const { return {{"stdio:" + path("disc.iso"), "Image"}}; }

    static Answers::Answer chooseDrive(const QString &label)
    {
        return [label](QWidget *dialog) {
            dialog->findChild<QLineEdit *>()->setText(label);
            press("OK")(dialog);
        };
    }
    // The text is kept by reference, so the string has to outlive the answer. It stays as it was
    // if the dialog is no message box.
    static Answers::Answer message(QString &text)
    {
        return [&text](QWidget *dialog) {
            if (const auto *box = qobject_cast<QMessageBox *>(dialog))
                text = box->text();
            press("OK")(dialog);
        };
    }

private slots:
    void init() { m_folder = std::make_unique<QTemporaryDir>(); }

    void everybodyCanReadTheDisc()
    {
        const QMap<QString, QByteArray> files {
            {"LorvaneCD", "#!/bin/sh\n"},
            {"Sommer in Köln.opx", "package"},
            {"Sommer in Köln_opf_files/Bäume & \"Büsche\".jpg", QByteArray(100000, 'x')},
            {"Sommer in Köln_opf_files/Wald.FLP", "<FLP>"}};
        for (auto file = files.begin(); file != files.end(); ++file)
            writeFile(path("cd/" + file.key()), *file);
        writeFile(path("cd/.hidden"), "x");
        // On the disk just the owner may read the launcher or enter the folder. On the disc both
        // have to be 0555, so that everyone can read and execute them.
        QFile::setPermissions(path("cd/LorvaneCD"), QFile::ReadOwner);
        QFile::setPermissions(path("cd"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

        QString text;
        Answers answers({chooseDrive("Köln\\1"), [](QWidget *) { /* burns */ }, message(text)});
        BurnToCDUsingAPI(nullptr, path("cd"), drive());
        QVERIFY(answers.allAnswered());
        QCOMPARE(text, "CD Burning is Complete.");

        QProcess disc;
        disc.start("xorriso",
                   {"-osirrox", "on", "-indev", drive().first().device, "-extract", "/",
                    path("read"), "-pvd_info"});
        disc.waitForFinished();
        // Each character that does not fit the volume name becomes an underscore: Köln\1 gives
        // K_ln_1.
        QVERIFY(disc.readAllStandardOutput().contains("K_ln_1"));
        QCOMPARE(filesBelow(path("read")), files);
        const QByteArray image = readFile(path("disc.iso"));
        QVERIFY(image.indexOf("<FLP>") < image.indexOf(QByteArray(1000, 'x'))); // pages first
        struct stat root {
        }, launcher {};
        QCOMPARE(stat(path("read").toUtf8(), &root), 0);
        QCOMPARE(root.st_mode & 0777, 0555u);
        QCOMPARE(stat(path("read/LorvaneCD").toUtf8(), &launcher), 0);
        QCOMPARE(launcher.st_mode & 0777, 0555u);
    }

    void cancelEndsTheBurn()
    {
        // A gigabyte without written data takes hardly any room on the disk, yet burning it lasts
        // long enough for Escape to arrive.
        QFile big(path("cd/film"));
        QVERIFY(QDir().mkpath(path("cd")) && big.open(QIODevice::WriteOnly) && big.resize(1 << 30));
        QString text;
        Answers answers({chooseDrive({}),
                         [](QWidget *dialog) { QTest::keyClick(dialog, Qt::Key_Escape); },
                         message(text)});
        BurnToCDUsingAPI(nullptr, path("cd"), drive());
        QVERIFY(answers.allAnswered());
        QCOMPARE(text, "Burning cancelled by the user.");
    }

    void tellsHowMuchIsTooMuch()
    {
        // Sectors have 2048 bytes. 409600 of them are exactly 800 MB and are told as 801, while
        // 359844 are 702.8 MB and are told as 702, so the need errs upwards and the room
        // downwards.
        writeFile(path("bin/xorriso"),
                  "#!/bin/sh\necho 'Media status : is blank'\n"
                  "echo 'I:1: xorriso : FAILURE : Image size 409600s exceeds free space on media "
                  "359844s'\n/bin/sleep 0.5\nexit 5\n");
        QFile::setPermissions(path("bin/xorriso"), QFile::ReadOwner | QFile::ExeOwner);
        const QByteArray programs = qgetenv("PATH");
        qputenv("PATH", path("bin").toUtf8());
        QString text;
        Answers answers({chooseDrive({}), [](QWidget *) { /* burns */ }, message(text)});
        BurnToCDUsingAPI(nullptr, path({}), drive());
        qputenv("PATH", programs);
        QCOMPARE(text,
                 "CD Burning unsuccessful.\n"
                 "The files need 801 MB, but the disc has room for 702 MB.");
    }

    void handsEachEntryToAnotherProgram()
    {
        // The arguments go into another file first, which is moved when complete, so the test
        // cannot read half of them. PATH holds just this script's folder, hence the full path of
        // mv.
        writeFile(path("bin/xfburn"),
                  "#!/bin/sh\nprintf '%s\\n' \"$@\" > '" + path("part").toUtf8() + "'\n/bin/mv '"
                      + path("part").toUtf8() + "' '" + path("arguments").toUtf8() + "'\n");
        QFile::setPermissions(path("bin/xfburn"), QFile::ReadOwner | QFile::ExeOwner);
        writeFile(path("cd/a \"b\".opx"), "x");
        writeFile(path("cd/albums/c"), "x");
        writeFile(path("cd/.hidden"), "x");
        const QByteArray programs = qgetenv("PATH");
        qputenv("PATH", path("bin").toUtf8());
        Answers answers({press("OK")});
        burnCdFolder(nullptr, path("cd"), true);
        qputenv("PATH", programs);
        QVERIFY(answers.allAnswered());
        // The program may still be running when burnCdFolder returns.
        QTRY_VERIFY(QFile::exists(path("arguments")));
        // Just the entries at the top are handed over, without the hidden one, and a name with a
        // blank and quotes stays one argument.
        QCOMPARE(QString(readFile(path("arguments"))),
                 "-d\n" + path("cd/a \"b\".opx") + '\n' + path("cd/albums") + '\n');
    }

    void sizes_data()
    {
        QTest::addColumn<qint64>("size");
        QTest::addColumn<QString>("text");
        // 1048576 bytes are still given in KB. The last size is 5120 times as much and does not
        // fit into 32 bits.
        QTest::newRow("bytes") << qint64(1023) << "1023B";
        QTest::newRow("kilobytes") << qint64(1048576) << "1024KB";
        QTest::newRow("more than 2 GB") << qint64(5368709120) << "5120.00MB";
    }
    void sizes()
    {
        QFETCH(qint64, size);
        QFile file(path("file"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.resize(size));
        QTEST(frmCDInformation::getFileSizeString(m_folder->path()), "text");
    }
};

QTEST_MAIN(BurnTest)
#include "burntest.moc"
