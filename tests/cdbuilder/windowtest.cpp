/*
 * Works the CD builder's main window and its helpers as a user or another program would: launch
 * requests, dialogs, typing, clicks and drops. Results are read from the album list and from the
 * folders on disk. Dialogs block the call that opens them, so a test queues its replies in an
 * Answers object beforehand, and they are used in order. initTestCase must run first, since it
 * moves the home, settings and program folders into the temporary directory and writes the CD
 * template.
 */
#include "album/copfbook.h"
#include "album/copffile.h"
#include "album/copfpage.h"
#include "cdbuilder/project/cdfolder.h"
#include "cdbuilder/project/cimplcindral.h"
#include "cdbuilder/window/ccindral.h"
#include "cdbuilder/window/directoryview.h"
#include "cdbuilder/window/launchrequests.h"
#include "cdbuilder/window/qtfileiconview.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"
#include "tests/support/answers.h"
#include "tests/support/files.h"

#include <QComboBox>
#include <QDropEvent>
#include <QMimeData>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

// The CD builder as its user sees it. The data folder holds a small CD template.
class WindowTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }

    QString writeAlbum(const QString &name) const
    {
        CopfBook book;
        CopfPage *page = book.newOpfPage(-1);
        page->setAttribute("href", "beach.jpg");
        page->setAttribute("media-type", "application/x-flp");
        CopfFile(&book).SaveToOpf(path(name + ".opf"));
        return path(name + ".opf");
    }
    // Builds the request that the window otherwise gets from outside. The package is the album to
    // add and stays empty when there is none.
    static CdLaunch launch(int mode, const QString &path, const QString &package = {})
    {
        CdLaunch launch;
        launch.mode = mode;
        launch.path = path;
        launch.package = package;
        return launch;
    }
    static QStringList names(const QListWidget *albums)
    {
        QStringList names;
        for (int i = 0; i < albums->count(); ++i)
            names << albums->item(i)->text();
        return names;
    }
    // The text is captured by value, because the answer runs later, when the dialog is open.
    static Answers::Answer enter(const QString &text)
    {
        return [text](QWidget *dialog) {
            dialog->findChild<QLineEdit *>()->setText(text);
            qobject_cast<QDialog *>(dialog)->accept();
        };
    }

private slots:
    void initTestCase()
    {
        QVERIFY(m_folder.isValid());
        // Settings, home and trash all lie below the temporary folder, so the real ones of the
        // user are not touched.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, path("settings"));
        qputenv("HOME", path("home").toUtf8());
        qputenv("XDG_DATA_HOME", path("home/.local/share").toUtf8());
        qputenv("XDG_RUNTIME_DIR", path("run").toUtf8());
        setAppFolder(path("program"));
        writeFile(path("program/AlbumCD/LorvaneCD/LorvaneCD/System/Shelf1.tmb"), "shelf");
        writeFile(path("program/AlbumCD/LorvaneCD/LorvaneCD/viewer"), "run me");
        // The permission to execute has to be copied along with the file; cdFolder checks that.
        QFile::setPermissions(path("program/AlbumCD/LorvaneCD/LorvaneCD/viewer"),
                              QFile::ReadOwner | QFile::ExeOwner);
        // The list has Windows line ends and backslashes and names a file that is missing, which
        // must not stop the copying. The viewer is reached by "*.*" alone, so this pattern has to
        // match names without a dot as well.
        writeFile(path("program/System/LVCND.LST"),
                  "LorvaneCD\\LorvaneCD\\System\\Shelf1.tmb\r\nmissing.txt\r\n"
                  "LorvaneCD\\LorvaneCD\\*.*\r\n");
        makePicture(path("beach.jpg"));
    }

    void cdFolder()
    {
        writeFile(path("cds/AlbumCD/photo.jpg"), "mine");
        // An empty text means success. The AlbumCD folder that was there must be moved to the
        // trash with the user's photo and not be mixed with the new files.
        QCOMPARE(MakeCdFolder(path("cds")), "");
        QCOMPARE(filesBelow(path("cds")).keys(),
                 QStringList({"AlbumCD/LorvaneCD/LorvaneCD/System/Shelf1.tmb",
                              "AlbumCD/LorvaneCD/LorvaneCD/viewer"}));
        QVERIFY(QFileInfo(path("cds/AlbumCD/LorvaneCD/LorvaneCD/viewer")).isExecutable());
        QVERIFY(QFileInfo(path("cds/AlbumCD/LorvaneCD/Albums")).isDir());
        QCOMPARE(readFile(path("home/.local/share/Trash/files/AlbumCD/photo.jpg")), "mine");

        // Here the target would be the template's own folder, or a folder inside it. Both calls
        // must return an error and leave the program folder as it was.
        const auto program = filesBelow(path("program"));
        QVERIFY(!MakeCdFolder(path("program")).isEmpty());
        QVERIFY(!MakeCdFolder(path("program/AlbumCD/LorvaneCD")).isEmpty());
        QCOMPARE(filesBelow(path("program")), program);
    }

    void folderTree()
    {
        // Z.opf is a folder despite its name, and .x.opf is hidden. The links added below lead to
        // an album, to nothing and to that folder.
        for (const char *name : {"Trip.opf", "Party.OPF", "notes.txt", ".x.opf", "Z.opf/inside"})
            writeFile(path(QString("tree/") + name), "x");
        QFile::link(path("tree/Trip.opf"), path("tree/Old.opf"));
        QFile::link(path("tree/gone"), path("tree/Dead.opf"));
        QFile::link(path("tree/Z.opf"), path("tree/L.opf"));
        DirectoryView view(nullptr);
        view.showLocation(path("tree"));
        QStringList shown, albums;
        QTreeWidgetItem *root = view.topLevelItem(0);
        for (int i = 0; i < root->childCount(); ++i) {
            shown << root->child(i)->text(0);
            // The selection decides what getSelectedOpf returns. Z.opf is shown but gives an empty
            // path, while the link Old.opf counts as an album; the other two links are not shown.
            view.setCurrentItem(root->child(i));
            if (!view.getSelectedOpf().isEmpty())
                albums << QFileInfo(view.getSelectedOpf()).fileName();
        }
        QCOMPARE(shown, QStringList({"Old.opf", "Party.OPF", "Trip.opf", "Z.opf"}));
        QCOMPARE(albums, QStringList({"Old.opf", "Party.OPF", "Trip.opf"}));
    }

    void locationsOfRecentProjects()
    {
        for (const char *folder : {"1/CD", "2/CD", "3/Home"})
            QDir().mkpath(path(folder + QString("/AlbumCD/LorvaneCD")));
        const QString rest = "/AlbumCD/LorvaneCD/LorvaneCD.mcd";
        QSettings settings = ProgramSettings();
        settings.setValue(RecentCdProjectsKey,
                          QStringList {path("1/CD") + rest, path("2/CD") + rest,
                                       path("3/Home") + rest, path("gone") + rest,
                                       "/LorvaneCD.mcd"});
        // The window reads the settings through an object of its own, so they are written out
        // first.
        settings.sync();
        const CCindral window;
        const auto *locations = window.findChild<QComboBox *>("comboBox1");
        // Index 5 is the last of the 6 entries, so nothing follows 1/CD: 2/CD would show the same
        // name, "gone" has no folder, and the last path is shorter than the ending that the others
        // share.
        QCOMPARE(locations->count(), 6);
        QCOMPARE(locations->itemText(5), "CD");
        QCOMPARE(locations->itemData(5).toString(), path("1/CD"));
    }

    // The folder above it, which would be burned, is the user's own.
    void loneProjectFile()
    {
        writeFile(path("home/Desktop/LorvaneCD.mcd"), "[MultiAlbum]\ncount=0\n");
        QString refused;
        const Answers answers({readMessage(refused)});
        CCindral window;
        // The request counts as handled although the project is refused. The desktop must still
        // hold just the one file, with no Albums folder beside it.
        QVERIFY(window.ProcessParameters(launch(2, path("home/Desktop/LorvaneCD.mcd"))));
        QVERIFY(refused.contains("create a new CD"));
        QVERIFY(answers.allAnswered());
        QCOMPARE(filesBelow(path("home/Desktop")).size(), 1);
        QVERIFY(!QFileInfo::exists(path("home/Desktop/Albums")));
    }

    // The editor has handed over another one meanwhile.
    void lostAlbum()
    {
        QDir().mkpath(path("lost"));
        QString refused;
        const Answers answers({readMessage(refused)});
        CCindral window;
        // The missing package has to be noticed before anything is created, so the chosen folder
        // remains empty.
        QVERIFY(!window.ProcessParameters(launch(7, path("lost"), path("gone.opf"))));
        QVERIFY(refused.contains("gone.opf"));
        QVERIFY(QDir(path("lost")).isEmpty());
    }

    // No drive, no disc, or the burning fails: the user may still choose other software.
    void wizardOffersAnotherWay()
    {
        QDir().mkpath(path("single"));
        const auto close = [](QWidget *dialog) { dialog->close(); };
        // One reply for each dialog in turn: go on, try to burn, close what comes up then, and
        // cancel the last one. If fewer dialogs appear, allAnswered fails.
        const Answers answers({press("Next"), press("Burn"), close, press("Cancel")});
        CCindral window;
        QVERIFY(!window.ProcessParameters(
            launch(int(CdMode::NewSingleAlbum), path("single"), writeAlbum("Single"))));
        QVERIFY(answers.allAnswered());
    }

    void addingAlbums()
    {
        QDir().mkpath(path("add"));
        CCindral window;
        window.show();
        QVERIFY(window.ProcessParameters(launch(7, path("add"), writeAlbum("Trip"))));
        auto *albums = window.findChild<QtFileIconView *>();
        QCOMPARE(names(albums), QStringList("Trip"));

        QString used, refused;
        // The first three replies belong to trip and its overwriting. For Trip.opf the user
        // chooses to rename: "TRIP" is taken, "a:b" is not allowed, and 60 letters are cut to 48.
        // The last two belong to "a?b", which is refused first and then renamed to "c d".
        const Answers answers({press("Cancel"), press("Overwrite"), press("Rename"), enter("TRIP"),
                               readMessage(used), enter("a:b"), readMessage(refused),
                               enter(QString(60, 'n')), readMessage(refused), enter("c d")});
        QCOMPARE(albums->AddOpfFile(writeAlbum("trip")), "");
        QCOMPARE(albums->AddOpfFile(path("trip.opf")), "trip");
        QCOMPARE(albums->AddOpfFile(path("Trip.opf")), QString(48, 'n'));
        QCOMPARE(used, "The Album is already in the bookshelf.");
        QCOMPARE(albums->AddOpfFile(writeAlbum("a?b")), "c d");
        // Overwriting leaves one album in the list, now spelled "trip".
        QCOMPARE(names(albums), QStringList({"trip", QString(48, 'n'), "c d"}));
        QVERIFY(refused.contains("/\\:?*\"<>|"));
        QVERIFY(answers.allAnswered());
        // A folder is no album file. No reply is left at this point, so a dialog here would have
        // nothing to answer it.
        QCOMPARE(albums->AddOpfFile(path("tree")), "");
        QDir().mkpath(path("04. May")); // a picture folder that is an album
        // The album refers to its picture by a relative name, so a copy has to lie in the same
        // folder.
        QVERIFY(QFile::copy(path("beach.jpg"), path("04. May/beach.jpg")));
        // The album is named after its folder and not after the file, and the dot in "04. May"
        // does not cut the name short.
        QCOMPARE(albums->AddOpfFile(writeAlbum("04. May/lorvaln")), "04. May");
    }

    void renameInPlace()
    {
        QDir().mkpath(path("rename"));
        CCindral window;
        window.show();
        QVERIFY(window.ProcessParameters(launch(7, path("rename"), writeAlbum("One"))));
        auto *albums = window.findChild<QtFileIconView *>();
        albums->AddOpfFile(writeAlbum("Two"));
        // The first four rows leave the name as it was: a forbidden character, blanks, the other
        // album's name in capitals, and the album's own name in capitals. The row that really
        // renames stands last, because the others expect to find "One".
        const struct {
            QString text;
            QString message; // how it begins
            QString name; // afterwards
        } cases[] = {
            {"a/b", "A filename cann't", "One"},      {"  ", "", "One"},
            {"TWO", "You can't change", "One"},       {"ONE", "", "One"},
            {QString(60, 'x'), "", QString(48, 'x')},
        };
        for (const auto &one : cases) {
            QString shown;
            const Answers answers(one.message.isEmpty() ? QList<Answers::Answer> {}
                                                        : QList {readMessage(shown)});
            albums->setCurrentRow(0);
            // Return opens the editor in the list, which is then found as a child of the viewport.
            QTest::keyClick(albums, Qt::Key_Return);
            auto *edit = albums->viewport()->findChild<QLineEdit *>();
            QVERIFY(edit);
            edit->selectAll();
            QTest::keyClicks(edit, one.text);
            QTest::keyClick(edit, Qt::Key_Return);
            // The message and the removal of the editor may come after the key press has returned,
            // so both are awaited.
            QTRY_VERIFY(answers.allAnswered() && !albums->viewport()->findChild<QLineEdit *>());
            QCOMPARE(shown.left(one.message.size()), one.message);
            QCOMPARE(shown.isEmpty(), one.message.isEmpty());
            QTRY_COMPARE(names(albums), QStringList({one.name, "Two"}));
        }

        // The limit of 48 applies to names that are typed. An added album keeps its 60 letters,
        // and confirming the editor without a change must not cut them.
        const QString longName(60, 'y');
        QCOMPARE(albums->AddOpfFile(writeAlbum(longName)), longName);
        albums->setCurrentRow(2);
        QTest::keyClick(albums, Qt::Key_Return);
        QTest::keyClick(albums->viewport()->findChild<QLineEdit *>(), Qt::Key_Return);
        QTRY_VERIFY(!albums->viewport()->findChild<QLineEdit *>());
        QCOMPARE(names(albums).last(), longName);

        // A command needs the name that is still being typed.
        QTest::keyClick(albums, Qt::Key_Return);
        albums->viewport()->findChild<QLineEdit *>()->setText("Three");
        // Return was not pressed, so the action itself has to take over the text in the editor
        // before it does its work.
        window.findChild<QAction *>("fileSaveAction")->trigger();
        QCOMPARE(names(albums).last(), "Three");
    }

    void dropIsACopy()
    {
        QDir().mkpath(path("drop"));
        CCindral window;
        window.show();
        QVERIFY(window.ProcessParameters(launch(9, path("drop"))));
        auto *albums = window.findChild<QtFileIconView *>();
        QMimeData data;
        // The file name really contains "%20". The URL encodes the percent sign, so it must be
        // decoded exactly once; twice would give "a b".
        data.setUrls({QUrl::fromLocalFile(writeAlbum("a%20b"))});
        QDragEnterEvent enter({9, 9}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(albums->viewport(), &enter);
        QVERIFY(enter.isAccepted());
        QDropEvent event(QPointF(9, 9), Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        // The other program proposes to move the file. The answer has to be a copy, since after a
        // move the source may delete its original.
        event.setDropAction(Qt::MoveAction);
        QCoreApplication::sendEvent(albums->viewport(), &event);
        QVERIFY(event.isAccepted());
        QCOMPARE(event.dropAction(), Qt::CopyAction);
        QTRY_COMPARE(names(albums), QStringList("a%20b"));
    }

    void removeNeedsASelection()
    {
        QDir().mkpath(path("select"));
        CCindral window;
        window.show();
        QVERIFY(window.ProcessParameters(launch(7, path("select"), writeAlbum("Trip"))));
        auto *albums = window.findChild<QtFileIconView *>();
        auto *remove = window.findChild<QPushButton *>("pushButton2");
        // Focus by the Tab key makes no selection, so there is nothing to remove yet.
        albums->setFocus(Qt::TabFocusReason);
        QVERIFY(!remove->isEnabled());
        const QPoint album = albums->visualItemRect(albums->item(0)).center();
        QTest::mouseClick(albums->viewport(), Qt::LeftButton, {}, album);
        QVERIFY(remove->isEnabled());
        // A click on the empty area clears the selection, and the button has to follow.
        QTest::mouseClick(albums->viewport(), Qt::LeftButton, {}, {280, 280});
        QVERIFY(!remove->isEnabled());
        QTest::mouseClick(albums->viewport(), Qt::LeftButton, {}, album);
        remove->click();
        QCOMPARE(albums->count(), 0);
        QVERIFY(!remove->isEnabled());
        // Removing the last album must leave no files behind, neither its own nor its overview
        // pictures.
        QCOMPARE(filesBelow(path("select/AlbumCD/LorvaneCD/Albums")).size(), 0);
        QCOMPARE(filesBelow(path("select/AlbumCD/LorvaneCD/Overview")).size(), 0);
    }

    // The start dialog makes room for a request; the question about a CD that is there does not.
    void requestsWaitForDialogs()
    {
        QDir().mkpath(path("first"));
        QDir().mkpath(path("second/AlbumCD"));
        // Sends a request in the way another running program would, as an event with the launch
        // text.
        const auto request = [](const QString &folder) {
            const QByteArray text =
                CdLaunchText(appevents::currentProcess(), CdMode::NewMultiWithoutAlbum, folder, {});
            appevents::dispatch({appevents::CoreClass,
                                 appevents::OpenApplication,
                                 {*appevents::makeTextItem(text)}});
        };
        CCindral window;
        // Without a first request the start dialog appears, and the first reply below is given to
        // it.
        const LaunchRequests requests(&window, std::nullopt);
        const QString first = path("first/AlbumCD/LorvaneCD/LorvaneCD.mcd");
        // Starts as true so that the test fails if the second reply is never used.
        bool isFirstThere = true;
        const Answers answers({[&](QWidget *) { request(path("second")); },
                               [&](QWidget *question) {
                                   // The second folder already has an AlbumCD, hence the question.
                                   // A request that arrives meanwhile has to wait: after 300 ms
                                   // the first folder must still have no project.
                                   request(path("first"));
                                   QTest::qWait(300);
                                   isFirstThere = QFileInfo::exists(first);
                                   press("No")(question);
                               }});
        // After "No" the waiting request is carried out. The second folder was declined and must
        // not get a project.
        QTRY_VERIFY(QFileInfo::exists(first));
        QVERIFY(!isFirstThere);
        QVERIFY(answers.allAnswered());
        QVERIFY(!QFileInfo::exists(path("second/AlbumCD/LorvaneCD")));
        QVERIFY(window.isVisible());
    }
};
QTEST_MAIN(WindowTest)
#include "windowtest.moc"
