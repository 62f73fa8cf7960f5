/*
 * Checks the dialog that asks which kind of CD to make, and the name of the package that is handed
 * over. CNDLanuch() blocks while the dialog is open, so each test first queues a timer that clicks
 * the buttons from inside its event loop. What the user chose comes back as a mode with a path,
 * and is also kept in an ini file in the program folder. The list of recent projects comes from
 * ProgramSettings; init() clears both stores.
 */
#include "../support/answers.h"
#include "editor/cdhandoff.h"
#include "editor/frmcreatealbumcd.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"

#include <QComboBox>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class CreateAlbumCdTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }
    // Gives the raw bytes, so the tests also fix the order of the entries and their line ends. A
    // file that is not there gives the same empty result as an empty one.
    QByteArray choices() const
    {
        QFile file(path("program/System/CindralConfig.ini"));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    // The name must be the object name of a button in the dialog, since the pointer is used
    // without a check.
    static void click(const QDialog &dialog, const char *name)
    {
        dialog.findChild<QAbstractButton *>(name)->click();
    }
    static bool isEnabled(const QDialog &dialog, const char *name)
    {
        return dialog.findChild<QWidget *>(name)->isEnabled();
    }

private slots:
    void initTestCase()
    {
        qputenv("HOME", m_folder.path().toLocal8Bit());
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, path("config"));
        QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
        setAppFolder(path("program"));
        for (const char *folder : {"program/System", "CDs", "Trip.2004", "Trip"})
            QVERIFY(QDir().mkpath(path(folder)));
        QVERIFY(WriteLocalText(path("Trip/Summer Trip.opf"), "x"));
    }
    void init()
    {
        ProgramSettings().clear();
        QFile::remove(path("program/System/CindralConfig.ini"));
    }

    // A folder gives its whole name, so the dot in Trip.2004 does not start a suffix, and an album
    // file gives its name without .opf. A path that does not exist, an empty one and the root have
    // no usable name and share a fixed one.
    void packageIsNamedAfterTheAlbum()
    {
        QCOMPARE(HandedOverPackage("/w", path("Trip.2004/")), "/w/Trip.2004.opf");
        QCOMPARE(HandedOverPackage("/w", path("Trip/Summer Trip.opf")), "/w/Summer Trip.opf");
        QCOMPARE(HandedOverPackage("/w", path("gone.opf")), "/w/Cindral.opf");
        QCOMPARE(HandedOverPackage("/w", ""), "/w/Cindral.opf");
        QCOMPARE(HandedOverPackage("/w", "/"), "/w/Cindral.opf");
    }

    void newCdWithoutTheAlbum()
    {
        frmCreateAlbumCD dialog(nullptr, true);
        // Fires only once CNDLanuch() runs its event loop, when the dialog is open.
        QTimer::singleShot(0, &dialog, [&] {
            QVERIFY(!isEnabled(dialog, "chkCurrentAlbum"));
            QVERIFY(!isEnabled(dialog, "cmbExistingAlbum"));
            // Has to come before the next click: click() does nothing on a disabled button, and
            // the box for the current album is disabled at first.
            click(dialog, "rbMultiAlbum");
            click(dialog, "chkCurrentAlbum");
            // Set up before OK is clicked, because that click opens the folder choice and returns
            // only when it is answered.
            Answers answers({choose({path("CDs")})});
            click(dialog, "btnOk");
        });
        const auto choice = dialog.CNDLanuch();
        QVERIFY(choice);
        QCOMPARE(choice->mode, CdMode::NewMultiWithoutAlbum);
        QCOMPARE(choice->path, path("CDs"));
        QCOMPARE(choices(),
                 "[Options]\r\nshowtips=true\r\nCreateNew=true\r\nNewCDSingle=false\r\n"
                 "NewCDExport=false\r\nOpenCDExport=true\r\n");
    }

    void newestProjectComesFirst()
    {
        // The list is stored with the newest project last, but the dialog offers that one first,
        // so new.mcd is taken without choosing anything.
        ProgramSettings().setValue(RecentCdProjectsKey,
                                   QStringList {path("old.mcd"), path("CDs/new.mcd")});
        frmCreateAlbumCD dialog(nullptr, true);
        QString message;
        QTimer::singleShot(0, &dialog, [&] {
            Answers answers({readMessage(message)});
            // A project that is missing gives a message and leaves the dialog open. The same click
            // succeeds once the file exists, so its presence is looked up at each OK.
            click(dialog, "btnOk"); // the project is not there yet
            QVERIFY(dialog.isVisible());
            QVERIFY(WriteLocalText(path("CDs/new.mcd"), "x"));
            click(dialog, "btnOk");
        });
        const auto choice = dialog.CNDLanuch();
        QCOMPARE(message, path("CDs/new.mcd") + "\ndoes not exist");
        QVERIFY(choice);
        QCOMPARE(choice->mode, CdMode::AddToProject);
        QCOMPARE(choice->path, path("CDs/new.mcd"));
    }

    // Both paths share a long ending, which would make the entries look alike in the list. The
    // text therefore has to end with the folder in which they differ. Holiday stands first as it
    // was stored last.
    void longPathsDifferInTheList()
    {
        const QString end = "/AlbumCD/LorvaneCD/LorvaneCD.mcd";
        ProgramSettings().setValue(
            RecentCdProjectsKey,
            QStringList {path("CDs/For Grandmother") + end, path("CDs/Holiday") + end});
        frmCreateAlbumCD dialog(nullptr, true);
        QTimer::singleShot(0, &dialog, [&] { click(dialog, "btnClose"); });
        QVERIFY(!dialog.CNDLanuch());
        // The widgets can still be read after the dialog has closed, because it lives on the stack
        // until the test ends.
        const auto *projects = dialog.findChild<QComboBox *>();
        QVERIFY(projects->itemText(0).endsWith("/Holiday"));
        QVERIFY(projects->itemText(1).endsWith("/For Grandmother"));
    }

    // Choices are written on OK only. init() has removed the file, and after Close it must still
    // be missing.
    void closingKeepsTheOldChoices()
    {
        frmCreateAlbumCD dialog(nullptr, true);
        QTimer::singleShot(0, &dialog, [&] {
            click(dialog, "rbMultiAlbum");
            click(dialog, "btnClose");
        });
        QVERIFY(!dialog.CNDLanuch());
        QCOMPARE(choices(), "");
    }

    void tipsMakeRoomAroundTheMiddle()
    {
        frmCreateAlbumCD dialog(nullptr, true);
        dialog.show();
        const QPoint place = dialog.pos();
        QCOMPARE(dialog.width(), 565);
        click(dialog, "chkShowTips");
        QCOMPARE(dialog.width(), 375);
        // The width shrinks by 565 - 375 = 190, so the left edge moves right by half of that, 95,
        // and the middle stays in place. The second click has to undo both exactly.
        QCOMPARE(dialog.pos(), place + QPoint(95, 0));
        click(dialog, "chkShowTips");
        QCOMPARE(dialog.width(), 565);
        QCOMPARE(dialog.pos(), place);
    }
};
QTEST_MAIN(CreateAlbumCdTest)
#include "createalbumcdtest.moc"
