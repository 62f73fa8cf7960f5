/*
 * Checks how an open album is handed to the CD builder and what happens to window and music until
 * the builder reports back. One main window, made in initTestCase(), serves all tests, and they
 * depend on their order: the first needs the builder to be absent, the last installs it. A shell
 * script plays the builder and writes its argument to a file, from which the test decodes the
 * launch event. The return is played by calling slotCindralExit() directly.
 */
#include "../support/answers.h"
#include "album/copffilecp.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "editor/cmainframe.h"
#include "flip/ccustomflipview.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"
#include "platform/appevents.h"
#include "platform/backgroundmusic.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

// The real main window hands its album to a program that lies beside it as the CD builder. This
// test has a folder of its own, where no real one is.
class CdHandOffTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;
    // Worked out when the test object is constructed, so the application object must exist by
    // then; main() creates it first.
    const QString m_builder = QCoreApplication::applicationDirPath() + "/Cindral";
    std::unique_ptr<CMainFrame> m_window;

    QString path(const QString &name) const { return m_folder.filePath(name); }
    CMiscellaneous *music() const { return m_window->document()->flipdoc()->miscellaneous.get(); }
    // The player object exists only while music is on. This says nothing about sound: song.wav is
    // never created.
    bool isPlaying() const { return m_window->findChild<CAudioPlay *>() != nullptr; }

    // Only notes what it was started with.
    void installBuilder()
    {
        // The script writes to one name and then renames the file within the same folder, so a
        // test that waits for "launched" cannot read half an argument. printf adds no line end,
        // which keeps the argument exact.
        QVERIFY(WriteLocalText(m_builder,
                               "#!/bin/sh\nprintf %s \"$1\" > '" + path("part") + "'\nmv '"
                                   + path("part") + "' '" + path("launched") + "'\n"));
        // The read permission is needed as well, since the shell has to read the script it runs.
        QVERIFY(QFile::setPermissions(m_builder, QFile::ReadOwner | QFile::ExeOwner));
    }

    // "Multiple albums on CD", then the folder.
    QList<Answers::Answer> newCdIn(const QString &folder) const
    {
        // The answers are used in this order: pressing OK in the first dialog brings up the choice
        // of a folder.
        const auto chooseKind = [](QWidget *dialog) {
            dialog->findChild<QAbstractButton *>("rbMultiAlbum")->click();
            dialog->findChild<QAbstractButton *>("btnOk")->click();
        };
        return {chooseKind, choose({folder})};
    }

private slots:
    void initTestCase()
    {
        qputenv("HOME", m_folder.path().toLocal8Bit());
        qputenv("XDG_DATA_HOME", path("share").toLocal8Bit());
        // The script still needs mv from these folders.
        qputenv("PATH", "/usr/bin:/bin");
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, path("config"));
        // The answers work on widgets of Qt's own dialogs, which a native dialog would not offer.
        QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
        for (const char *folder : {"program/System", "CDs", "Trip"})
            QVERIFY(QDir().mkpath(path(folder)));
        setAppFolder(path("program"));
        // The builder lies beside the test program and not in the temporary folder, so one from an
        // interrupted run could still be there and spoil the first test.
        QFile::remove(m_builder);

        m_window = std::make_unique<CMainFrame>();
        CApplication::setMainWidget(m_window.get());
        m_window->show();
        // The album is created, attached to the document and saved before the window is told its
        // path, so the file exists when setAlbum() gets it.
        m_window->provider()->CreateOpfFile(path("Trip/Trip.opf"));
        m_window->document()->SetContentProvider(m_window->provider());
        QVERIFY(m_window->provider()->SaveOpfFile(path("Trip/Trip.opf"), false));
        m_window->setAlbum(path("Trip/Trip.opf"), false);
    }
    void cleanupTestCase()
    {
        m_window.reset();
        QFile::remove(m_builder);
    }

    // With no builder to start, the window must name it in a message and stay open, because
    // nothing would ever bring it back.
    void saysThatThereIsNoBuilder()
    {
        QString message;
        Answers answers({readMessage(message)});
        m_window->slotCreateAlbumCD();
        QVERIFY(message.contains("Cindral"));
        QVERIFY(!m_window->isMinimized());
    }

    // Each slotAudio() turns the setting over, and the player and the button must follow it:
    // Clicked while music is on, Active while it is off.
    void switchesTheMusic()
    {
        music()->musicFiles = QStringList {path("song.wav")};
        music()->backgroundMusic = false;
        const auto buttonState = [this] {
            return m_window->toolButton(CMainFrame::AudioTool)->state();
        };
        m_window->slotAudio();
        QVERIFY(music()->backgroundMusic && isPlaying());
        QCOMPARE(buttonState(), CMacToolButton::Clicked);
        m_window->slotAudio();
        QVERIFY(!music()->backgroundMusic && !isPlaying());
        QCOMPARE(buttonState(), CMacToolButton::Active);
    }

    void launchesTheBuilderAndComesBack()
    {
        installBuilder();
        music()->musicFiles = QStringList {path("song.wav")};
        music()->backgroundMusic = true;
        m_window->StartAudioPlay();
        // Marked as changed so that the check further down can show that handing over neither
        // saves the album nor clears the mark.
        m_window->setModified(true);

        Answers answers(newCdIn(path("CDs")));
        m_window->slotCreateAlbumCD();
        // Keeps the event loop running while it waits, as the script is a process of its own and
        // finishes at some later moment.
        QTRY_VERIFY(QFileInfo::exists(path("launched")));
        QStringList arguments {ReadLocalText(path("launched")).value_or("")};
        const auto event = appevents::takeLaunchEvent(arguments);
        QVERIFY(event);
        QCOMPARE(event->id, appevents::OpenApplication);
        QCOMPARE(event->items.size(), 1);
        QCOMPARE(event->items.first().data.size(), 1024);
        const QString package = path("Tmp/Cindral/Trip.opf");
        const QByteArray process = QByteArray::number(QCoreApplication::applicationPid());
        // Byte 0x9D stands before the first field and after the last, hence the empty strings at
        // both ends. Among the fields are this process's number, the chosen folder and the
        // package, which is a file in a working folder and not Trip.opf itself.
        QCOMPARE(appevents::textOf(event->items.first()).split('\x9D'),
                 QByteArrayList({"", "0:" + process, " ", "7 ", " ", path("CDs").toLatin1(), " ",
                                 package.toLatin1(), ""}));
        QVERIFY(QFileInfo::exists(package));

        // The album itself is as it was, only the music rests.
        QVERIFY(m_window->provider()->getOpfFile()->IsModified());
        QVERIFY(music()->backgroundMusic);
        QVERIFY(!isPlaying());
        QVERIFY(m_window->isMinimized());

        Answers again(newCdIn(path("CDs"))); // another one before the first has come back
        m_window->slotCreateAlbumCD();
        // A single return must be enough after two launches: the window comes back, and the music
        // that rested plays again.
        m_window->slotCindralExit();
        QVERIFY(m_window->isMaximized());
        QCOMPARE(m_window->focusWidget(), m_window->bookView()); // arrow keys turn the pages
        QVERIFY(isPlaying());
        m_window->StopAudioPlay();
        m_window->slotCindralExit(); // a second answer starts nothing
        QVERIFY(!isPlaying());
    }
};

int main(int argc, char **argv)
{
    // Stands before the test object, whose m_builder needs the application's folder. QTEST_MAIN
    // would create a plain QApplication instead of this class.
    CApplication app(argc, argv);
    CdHandOffTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "cdhandofftest.moc"
