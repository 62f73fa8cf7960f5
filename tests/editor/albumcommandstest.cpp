/*
 * Drives the editor's main window through the same commands its menus call, then checks the files
 * on the disk, the pages of the open album and its modified flag. QtTest calls init before a test
 * and cleanup after it, so a test starts with a new temporary folder, a new window and no album
 * left in the documents folder. Dialogs run inside the command that opens them, so a test first
 * puts its replies into an Answers object, then gives the command, then checks with allAnswered
 * that the expected dialogs came. Folder albums lie in the temporary folder, while albums made by
 * name lie in the documents folder with their pictures beside them in a folder ending in
 * _opf_files.
 */
#include "editorfixture.h"

#include "../support/limitedfilesize.h"
#include "album/iopfpage.h"
#include "album/packagefolder.h"
#include "content/cflipdoc.h"
#include "editor/cmainframeimp.h"
#include "flip/ccustomflipview.h"
#include "Kernel/capp.h"
#include "Kernel/files.h"

#include <QComboBox>
#include <QLabel>

// Opening, making and saving albums through the commands of the menus, dialogs included.
class AlbumCommandsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    // Replaced by init and destroyed by cleanup, so nothing taken from it may be kept from one
    // test to the next.
    std::unique_ptr<CMainFrame> m_window;
    // Borrowed from m_window and valid only as long as that window lives.
    CMainFrameImp *m_commands = nullptr;

    // Builds the name and creates nothing, so it also serves for files that must be missing.
    QString path(const QString &name) const { return m_folder->filePath(name); }
    // Asks the album file object itself, which tells whether a failed or refused save has wrongly
    // cleared the flag.
    bool isModified() const { return m_window->provider()->getOpfFile()->IsModified(); }

    // Leaves an open, saved album in the documents folder: "Trip" becomes Trip.opf with its
    // pictures in Trip_opf_files. A QVERIFY that fails in here returns from this helper only, and
    // the calling test goes on.
    void makeAlbum(const QString &name)
    {
        Answers answers({[this, name](QWidget *dialog) {
            dialog->findChild<QLineEdit *>("txtBookName")->setText(name);
            press("OK")(dialog);
        }});
        // Returns after the name dialog is closed, so the answer has to be waiting before this
        // call.
        m_commands->impFileNew();
        QVERIFY(answers.allAnswered());
    }

    // The index counts the pages of the main content from 0.
    void removePage(int index)
    {
        IContent *const main = m_window->document()->GetMainContent();
        m_window->document()->Guarded_RemoveContent(main, main->getContent(index));
        // The page was taken from the document directly, not by a command of the window, so the
        // change is reported by hand.
        m_window->setModified(true);
    }

private slots:
    // Runs again for every row of a test with data, so rows share no files.
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_window = showMainWindow();
        m_commands = m_window->commands();
    }
    void cleanup()
    {
        // The window goes first, because its album may still lie in the folder that is removed
        // next. Removing that folder lets the next test make "Trip" again without being asked
        // about an old one.
        m_window.reset();
        QDir(DocumentsFolder()).removeRecursively();
    }

    // The saved list, not the contents of the folder, decides which pages a folder album has when
    // it is opened again.
    void folderAlbumKeepsWhatWasTakenOut()
    {
        for (const char *name : {"Trip/A.jpg", "Trip/b.jpg", "Trip/sub/c.jpg", "d.jpg"})
            makePicture(path(name));
        m_commands->impFolderOpen(false, path("Trip"), true);
        QCOMPARE(m_commands->recentFiles().paths().first(), path("Trip"));
        CIndexOpf *const album = m_window->document();
        // Opening took A.jpg and b.jpg as pages 0 and 1 but not the picture in the subfolder, so
        // c.jpg goes to place 2 and d.jpg, from outside the folder, to place 3.
        album->Guarded_AddContent(album->GetMainContent(), 2, path("Trip/sub/c.jpg"));
        album->Guarded_AddContent(album->GetMainContent(), 3, path("d.jpg"));
        m_commands->impFolderSave();
        const QString list = path("Trip/lorvaln_opf_files/fileList.lst");
        // Pictures below the folder are listed relative to it and others with their full path, one
        // to a line with CR LF.
        QCOMPARE(readFile(list),
                 "A.jpg\r\nb.jpg\r\nsub/c.jpg\r\n" + path("d.jpg").toUtf8() + "\r\n");

        // Takes out b.jpg, whose file stays in the folder. Opening the folder again must not bring
        // it back as a new picture.
        removePage(1);
        m_commands->impFolderSave();
        m_commands->impFolderOpen(false, path("Trip"), false);
        QCOMPARE(pageNames(*m_window), QStringList({"A", "c", "d"}));
    }

    // With the folder gone, saving must end in a message and must not create anything under the
    // folder's name.
    void lostFolderIsNotReplacedByAFile()
    {
        makePicture(path("Trip/a.jpg"));
        m_commands->impFolderOpen(false, path("Trip"), false);
        QVERIFY(QDir(path("Trip")).removeRecursively());
        Answers answers({press("OK")});
        m_window->slotFileSave();
        QVERIFY(answers.allAnswered());
        QVERIFY(!QFileInfo::exists(path("Trip")));
        // Cleanup destroys the window with no answers waiting, so no unsaved change is left to it.
        m_window->setModified(false);
    }

    void coverShowsTheFolderName()
    {
        // Braces are syntax in RTF and the umlaut is outside ASCII, so this name shows whether the
        // cover escapes its text.
        const QString folder = path(QString::fromUtf8("A {1} Müller"));
        makePicture(folder + "/a.jpg");
        m_commands->impFolderOpen(false, folder, false);
        const QString cover = folder + "/lorvaln_opf_files/_fdname.flp";
        // RTF writes such a character as its decimal code and a substitute for old readers: { is
        // 123, } is 125, ü is 252, and 3f is the question mark.
        QVERIFY(readFile(cover).contains(R"(A \u123\'3f1\u125\'3f M\u252\'3fller)"));
        // A cover that exists may have been edited, so opening the folder again has to leave it as
        // it is.
        writeFile(cover, "kept");
        m_commands->impFolderOpen(false, folder, false);
        QCOMPARE(readFile(cover), "kept");
    }

    // Where nothing can be written, as on a locked memory card.
    void lockedFoldersHaveTheirOwnCovers()
    {
        for (const char *name : {"Sea", "Lake"}) {
            makePicture(path(name) + "/a.jpg");
            // A plain file under this name prevents a folder of the same name from being made,
            // whatever the user's rights are.
            writeFile(path(name) + "/lorvaln_opf_files", "no folder");
        }
        // Opens the folder anew at each call and returns where its front cover lies.
        const auto cover = [this](const QString &name) {
            m_commands->impFolderOpen(false, path(name), false);
            return contentUrl(m_window->document()->frontCover());
        };
        const QString first = cover("Sea");
        QVERIFY(readFile(first).contains("Sea"));
        writeFile(first, "edited");
        QVERIFY(readFile(cover("Lake")).contains("Lake"));
        // Lake was opened in between. With one common place for such covers, its cover would have
        // replaced the edited one of Sea.
        QCOMPARE(cover("Sea"), first);
        QCOMPARE(readFile(first), "edited");
    }

    // Each row holds a path as chosen in the dialog and the path the album is then saved under.
    void savePath_data()
    {
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<QString>("saved");
        QTest::newRow("gets the extension") << "/T/Trip"
                                            << "/T/Trip.opf";
        QTest::newRow("has it") << "/T/Trip.opf"
                                << "/T/Trip.opf";
        // Here the extension is all that follows the first dot of the name. That is "trip.opf" and
        // not "opf", so another .opf is added.
        QTest::newRow("only the whole extension counts") << "/T/my.trip.opf"
                                                         << "/T/my.trip.opf.opf";
        // Case counts, so .OPF is not taken for the extension.
        QTest::newRow("in capitals") << "/T/Trip.OPF"
                                     << "/T/Trip.OPF.opf";
        // Nothing stands before the extension, and the empty result says that there is no name to
        // save under.
        QTest::newRow("without a name") << "/T/.opf"
                                        << "";
    }
    void savePath()
    {
        QFETCH(QString, chosen);
        QTEST(CMainFrameImp::savePath(chosen), "saved");
    }

    // An album opened through a link belongs where its folder of pictures is: beside the target at
    // first, beside the link once the folder has been moved there.
    void linkOpensTheAlbumWhereItsFilesLie()
    {
        makeAlbum("Trip");
        // The canonical path has all links resolved, as the path found by following the link will
        // have.
        const QString album = QFileInfo(m_window->albumPath()).canonicalFilePath();
        const QString link = path("Trip.opf");
        QVERIFY(QFile::link(album, link));
        m_commands->OpenExistedFile(0, link);
        QCOMPARE(m_window->albumPath(), album);
        QVERIFY(QDir().rename(AlbumFilesFolder(album), AlbumFilesFolder(link)));
        m_commands->OpenExistedFile(0, link);
        QCOMPARE(m_window->albumPath(), link);
    }

    // Needs a file system that tells Trip.opf from trip.opf. The two must stay separate in the
    // list of recent files, where the newest comes first, and in later saves.
    void savedAsInOtherCaseIsAnotherAlbum()
    {
        makeAlbum("Trip");
        const QString first = DocumentsFolder() + "/Trip.opf";
        const QString second = DocumentsFolder() + "/trip.opf";
        Answers answers({choose({second})});
        m_commands->impFileSaveAs();
        QVERIFY(answers.allAnswered());
        QCOMPARE(m_window->albumPath(), second);
        QCOMPARE(m_commands->recentFiles().paths().mid(0, 2), QStringList({second, first}));

        const QByteArray firstText = readFile(first);
        const QByteArray secondText = readFile(second);
        // Changes something that is stored in the album, so that the second file must differ after
        // the save while the first keeps its text.
        m_window->document()->SetIndexContent(false, -1);
        m_window->setModified(true);
        m_commands->impFileSave();
        QVERIFY(!isModified());
        QCOMPARE(readFile(first), firstText);
        QVERIFY(readFile(second) != secondText);
    }

    // The chosen file is the one the folder album keeps for itself, so saving there must still
    // list its picture.
    void folderAlbumIsSavedAsItself()
    {
        makePicture(path("Trip/a.jpg"));
        m_commands->impFolderOpen(false, path("Trip"), false);
        Answers answers({choose({path("Trip/lorvaln.opf")})});
        m_commands->impFileSaveAs();
        QVERIFY(answers.allAnswered());
        QVERIFY(readFile(path("Trip/lorvaln.opf")).contains("a.jpg"));
    }

    // Goes through the ways in which opening another album can fail or be refused. The open album
    // has to keep its path, its page and its unsaved state until the user gives it up.
    void albumStaysWhenTheNextCannotBeOpened()
    {
        makeAlbum("Trip");
        const QString album = m_window->albumPath();
        makePicture(path("a.jpg"));
        m_window->document()->Guarded_AddContent(m_window->document()->GetMainContent(), 0,
                                                 path("a.jpg"));
        m_window->setModified(true);
        // Opens the book, so that a failed attempt which resets the view would show as a closed
        // book.
        m_window->bookView()->ResetToPage(1);
        writeFile(path("x.opf"), "Just a text.");
        const auto openOther = [&](const QString &other, const QList<Answers::Answer> &answers) {
            Answers all(answers);
            m_commands->OpenExistedFile(0, other);
            return all.allAnswered();
        };
        // A file that is no album gives one message and no question about unsaved changes, since
        // there is nothing to change over to.
        QVERIFY(openOther(path("x.opf"), {press("OK")}));
        QVERIFY(!m_window->bookView()->IsBookClosed());
        QVERIFY(openOther(path("missing.opf"), {press("OK")}));
        QVERIFY(isModified());

        const QString good = path("good.opf");
        // Copies the album as it is on the disk. The page a.jpg is so far only in memory, which is
        // why good.opf turns out to have no pages at the end.
        QVERIFY(QFile::copy(album, good));
        QVERIFY(openOther(good, {press("Cancel")}));
        QVERIFY(isModified());
        QCOMPARE(pageNames(*m_window), QStringList("a"));
        // A folder in the album's place: it cannot be written.
        QVERIFY(QFile::remove(album) && QDir().mkpath(album + "/x"));
        // The save fails because a folder that is not empty has the album's name. After the
        // message the change to the other album must be dropped, or the unsaved page would be
        // lost.
        QVERIFY(openOther(good, {press("Save"), press("OK")}));
        QVERIFY(isModified());
        QCOMPARE(m_window->albumPath(), album);
        QVERIFY(openOther(good, {press("Don't Save")}));
        QCOMPARE(m_window->albumPath(), good);
        QVERIFY(pageNames(*m_window).isEmpty());
    }

    // Another album is requested while the question on closing is still shown. The answer then
    // leads to that album and must not close the window.
    void albumOpenedInsteadOfAnAnswerStaysOpen()
    {
        makeAlbum("Trip");
        const QString other = path("other.opf");
        QVERIFY(QFile::copy(m_window->albumPath(), other));
        m_window->setModified(true);
        const auto openOther = [&](QWidget *question) {
            // Sets the path before the question is answered, so the request is already there when
            // closing goes on.
            CApplication::m_app->application()->setPathToOpen(other);
            press("Don't Save")(question);
        };
        Answers answers({openOther});
        m_window->close();
        // Waits with the event loop running, as the other album may be opened only after close has
        // returned.
        QTRY_COMPARE(m_window->albumPath(), other);
        QVERIFY(answers.allAnswered());
        QVERIFY(m_window->isVisible());
    }

    // Also for a user who never had a Trash.
    void deletedFolderGoesToTheTrash()
    {
        const QString trash = QDir::homePath() + "/.local/share/Trash/files/Old";
        // Without this variable the XDG rules put the Trash below .local/share in the home folder,
        // where the test looks for it.
        qunsetenv("XDG_DATA_HOME");
        makePicture(path("Old/a.jpg"));
        Answers answers({choose({path("Old")}), press("Yes")});
        m_commands->impFolderDelete();
        QVERIFY(answers.allAnswered());
        QVERIFY(!QFileInfo::exists(path("Old")));
        QVERIFY(QFileInfo::exists(trash + "/a.jpg"));
    }

    // A new album under a used name sends the old album file to the Trash but leaves its pictures
    // in place. If the new one cannot be written, the old one must be back.
    void newBookKeepsThePicturesOfTheOldOne()
    {
        makeAlbum("Trip");
        makePicture(DocumentsFolder() + "/Trip_opf_files/a.jpg");
        // Maps file names to contents, so one comparison finds files that are missing, added or
        // changed.
        const auto before = filesBelow(DocumentsFolder());
        const auto chooseTrip = [](QWidget *dialog) {
            dialog->findChild<QLineEdit *>("txtBookName")->setText("Trip");
            press("OK")(dialog);
        };
        {
            // The replies are for the name, the question whether to replace the old album, and the
            // message that writing failed.
            Answers answers({chooseTrip, press("Yes"), press("OK")});
            // Limited to this block, so the second attempt can write again.
            const LimitedFileSize fullDisk(1000); // the Trash's notes are shorter
            m_commands->impFileNew();
            QVERIFY(answers.allAnswered());
        }
        QCOMPARE(filesBelow(DocumentsFolder()), before);
        QVERIFY(isModified());
        // The next attempt has replies for the name and the replacement only, so the question
        // about unsaved changes must not come first.
        m_window->setModified(false);

        const QString folder = DocumentsFolder() + "/Trip_opf_files";
        const auto pictures = filesBelow(folder);
        Answers answers({chooseTrip, press("Yes")});
        m_commands->impFileNew();
        QVERIFY(answers.allAnswered());
        QCOMPARE(filesBelow(folder), pictures);
        // Looks for the old album by its contents, since the Trash may store it under another
        // name.
        QVERIFY(filesBelow(QDir::homePath() + "/.local/share/Trash/files")
                    .values()
                    .contains(before.value("Trip.opf")));
    }

    void newFolderWhereNoneCanBe()
    {
        QString text;
        // The parent folder "missing" does not exist, so the new folder cannot be made in it.
        Answers answers({choose({path("missing/New")}), readMessage(text)});
        m_commands->impFolderNew();
        QVERIFY(answers.allAnswered());
        QVERIFY(text.contains("could not be made"));
    }

    void copyFromAddsOnlyWhatIsThere()
    {
        makeAlbum("Trip");
        const QString folder = DocumentsFolder() + "/Trip_opf_files/";
        for (const char *name : {"1.jpg", "2.jpg", "3.jpg"})
            makePicture(path(name));
        // Its size of 10 by 10 tells this picture from the one of the same name that is offered
        // for copying.
        makePicture(folder + "2.jpg", {10, 10});
        const QStringList files {path("1.jpg"), path("2.jpg"), path("3.jpg")};
        const auto copyFrom = [this](const QList<Answers::Answer> &answers) {
            Answers all(answers);
            m_commands->impFolderCopyFrom();
            return all.allAnswered();
        };
        // Refusing one file must not stop the others: 1 and 3 become pages, while 2 is neither
        // copied nor added.
        QVERIFY(copyFrom({choose(files), press("Don't Replace")}));
        QCOMPARE(pageNames(*m_window), QStringList({"1", "3"}));
        QCOMPARE(QImage(folder + "2.jpg").size(), QSize(10, 10));
        QVERIFY(isModified());

        // One that lies there already needs no copy.
        QVERIFY(copyFrom({choose({folder + "2.jpg", folder + "3.jpg"})}));
        // 3 is a page already and is not added twice, so only 2 joins at the end.
        QCOMPARE(pageNames(*m_window), QStringList({"1", "3", "2"}));
    }

    // Stopping keeps what is finished: the files copied up to then become pages and the rest are
    // left out.
    void stoppedCopyAddsWhatWasCopied()
    {
        makeAlbum("Trip");
        QStringList files;
        for (const char *name : {"1", "2", "3", "4", "5"}) {
            files += path(QString(name) + ".jpg");
            makePicture(files.last());
        }
        QTimer stop;
        connect(&stop, &QTimer::timeout, this, [] {
            const QWidget *const window = QApplication::activeModalWidget();
            const auto *line = window ? window->findChild<QLabel *>("lblNumberItems") : nullptr;
            // With five files the total holds no 2, so this digit appears when the second file is
            // counted.
            if (line && line->text().contains('2'))
                press("Stop")(QApplication::activeModalWidget());
        });
        // An interval of 0 fires whenever the event loop is idle, also during the copying, so the
        // second file is not missed.
        stop.start(0);
        Answers answers({choose(files)});
        m_commands->impFolderCopyFrom();
        QCOMPARE(pageNames(*m_window), QStringList({"1", "2"}));
    }

    // No copy may replace another file, whether the names differ in case only, come along with a
    // page, or the target folder is missing.
    void copyFromLosesNothing()
    {
        makeAlbum("Trip");
        const auto copyFrom = [this](const QStringList &files,
                                     const QList<Answers::Answer> &answers) {
            Answers all(QList<Answers::Answer> {choose(files)} + answers);
            m_commands->impFolderCopyFrom();
            return all.allAnswered();
        };
        makePicture(path("a.jpg"));
        makePicture(path("A.JPG"), {30, 20});
        // a.jpg and A.JPG would be one file where case does not count, so the second is stored
        // with a number, as A1.
        QVERIFY(copyFrom({path("a.jpg"), path("A.JPG")}, {}));
        QCOMPARE(pageNames(*m_window), QStringList({"a", "A1"}));

        // A page brings its pictures along, beside others of the same name.
        makePicture(path("other/a.jpg"), {50, 50});
        writeFile(path("other/p.flp"), "<BODY>\r\n<IMG SRC=\"a.jpg\">\r\n</BODY>\r\n");
        QVERIFY(copyFrom({path("other/p.flp")}, {}));
        QCOMPARE(pageNames(*m_window), QStringList({"a", "A1", "p"}));
        const QString folder = DocumentsFolder() + "/Trip_opf_files/";
        // a is taken and A1 counts as a1, so the next free name is a2. The copied page must refer
        // to that name, and the size of 50 by 50 proves that it is the right picture.
        QVERIFY(readFile(folder + "p.flp").contains("SRC=\"a2.jpg\""));
        QCOMPARE(QImage(folder + "a2.jpg").size(), QSize(50, 50));

        QVERIFY(QDir(folder).removeRecursively());
        // Without its final slash the path names a plain file where the folder was, so the copying
        // has to fail with a message.
        writeFile(folder.chopped(1), "no folder");
        QVERIFY(copyFrom({path("other/a.jpg")}, {press("OK")}));
        QVERIFY(QFile::remove(folder.chopped(1)));
        m_window->setModified(false);
    }

    void completeSaveAsksBeforeItReplacesAFolder()
    {
        makeAlbum("Trip");
        makePicture(path("New_opf_files/only.jpg"));
        const auto chooseComplete = [this](QWidget *dialog) {
            auto *const name = dialog->findChild<QLineEdit *>("fileNameEdit");
            name->setText("St. Gilgen");
            // Setting the index from code would not send this signal, so it is emitted as if the
            // user had picked the first type.
            emit dialog->findChild<QComboBox *>("fileTypeCombo")->activated(0);
            // The dot in "St. Gilgen" starts no extension, and choosing a type must not cut the
            // name there.
            QCOMPARE(name->text(), "St. Gilgen");
            choose({path("New.opf")})(dialog);
        };
        // Saving as New.opf would use New_opf_files, which already holds a picture. Cancel must
        // leave that picture alone.
        Answers answers({chooseComplete, press("Cancel")});
        m_commands->impFileSaveAs();
        QVERIFY(answers.allAnswered());
        QVERIFY(QFileInfo::exists(path("New_opf_files/only.jpg")));
    }

    // Nothing is copied then, so it must not be taken for a complete album.
    void completeOntoItsOwnNameTellsWhatLiesElsewhere()
    {
        makeAlbum("Trip");
        const QString folder = DocumentsFolder() + "/Trip_opf_files/";
        makePicture(folder + "own.jpg");
        // The first name looks like markup and must appear literally in the message. Its slash
        // also makes it a file in a subfolder.
        for (const char *name : {"<b>a</b>.jpg", "b.jpg"})
            makePicture(path(name));
        writeFile(folder + "p.flp",
                  "<BODY>\r\n<IMG SRC=\"" + path("b.jpg").toUtf8()
                      + "\">\r\n<IMG SRC=\"own.jpg\">\r\n</BODY>\r\n");
        // b.jpg is used twice, as a page and inside p.flp, but is to be named once. own.jpg lies
        // in the album's folder and is not to be named.
        for (const QString &page :
             {path("<b>a</b>.jpg"), path("b.jpg"), folder + "own.jpg", folder + "p.flp"})
            m_window->document()->Guarded_AddContent(m_window->document()->GetMainContent(), 0,
                                                     page);
        const auto before = filesBelow(folder);
        const auto chooseComplete = [this](QWidget *dialog) {
            emit dialog->findChild<QComboBox *>("fileTypeCombo")->activated(0);
            choose({m_window->albumPath()})(dialog);
        };
        QString text;
        Answers answers({chooseComplete, readMessage(text)});
        m_commands->impFileSaveAs();
        QVERIFY(answers.allAnswered());
        QStringList named = text.split('\n').filter(".jpg");
        // Only which files are named matters, not their order.
        named.sort();
        QCOMPARE(named, QStringList({path("<b>a</b>.jpg"), path("b.jpg")}));
        QCOMPARE(filesBelow(folder), before);
        QVERIFY(readFile(m_window->albumPath()).contains("Trip_opf_files/own.jpg"));
    }

    void asksBeforeItOverwritesAnotherEditorsWork_data()
    {
        QTest::addColumn<bool>("isRenamed");
        QTest::newRow("changed") << false;
        QTest::newRow("renamed") << true; // would be there twice
    }
    // A save must notice that the file is no longer as the editor left it. "No" keeps the disk and
    // the unsaved state, "Yes" writes the album.
    void asksBeforeItOverwritesAnotherEditorsWork()
    {
        QFETCH(bool, isRenamed);
        makeAlbum("Trip");
        const QString album = m_window->albumPath();
        m_commands->impFileSave(); // its own saves are no reason to ask
        if (isRenamed)
            QVERIFY(QFile::rename(album, path("Voyage.opf")));
        else
            writeFile(album, readFile(album) + "<!-- theirs -->");
        // After renaming there is no file here, so the comparison after "No" also shows that none
        // was made again.
        const QByteArray changed = readFile(album);
        m_window->setModified(true);
        {
            Answers answers({press("No")});
            m_commands->impFileSave();
            QVERIFY(answers.allAnswered());
            QCOMPARE(readFile(album), changed);
            QVERIFY(isModified());
        }
        Answers answers({press("Yes")});
        m_commands->impFileSave();
        QVERIFY(answers.allAnswered());
        QVERIFY(!isModified() && readFile(album) != changed);
    }

    // Whatever happens before the next save, the album on the disk finds its pictures.
    void renamedPictureIsFoundEverywhere()
    {
        // The accent, the ampersand and the spaces need care in both the page and the album file,
        // which encode names differently.
        const QString picture = path(QString::fromUtf8("Trip/Sée & x.jpg"));
        makePicture(picture);
        writeFile(path("Trip/p.flp"),
                  "<BODY>\r\n\r\n<IMG SRC=\"" + QFileInfo(picture).fileName().toUtf8()
                      + "\">\r\n</BODY>\r\n");
        m_commands->impFolderOpen(false, path("Trip"), false);
        m_commands->impFolderSave();
        const QByteArray page = readFile(path("Trip/p.flp"));

        CFlipdoc *const album = m_window->document()->flipdoc();
        // The new name comes without an extension, and the file keeps its .jpg.
        QVERIFY(album->RenameFile(picture, QString::fromUtf8("Müll & co")));
        QVERIFY(readFile(path("Trip/p.flp")).contains(QByteArray("SRC=\"Müll & co.jpg\"")));
        CBookSettings settings;
        CopfFileCP stored(&settings);
        // Read from the disk with no save in between, so the renaming itself must have updated the
        // stored album.
        QVERIFY(stored.OpenOpfFile(path("Trip/lorvaln.opf")));
        QStringList hrefs;
        for (int i = 0; i < stored.Count(); ++i)
            hrefs += stored.GetItem(i)->getHref();
        QVERIFY(hrefs.contains(QString::fromUtf8("Müll & co.jpg")));

        album->undoRenames();
        // Undoing has to restore the page byte for byte, not merely its reference to the picture.
        QCOMPARE(readFile(path("Trip/p.flp")), page);
        QVERIFY(stored.OpenOpfFile(path("Trip/lorvaln.opf")));
        QVERIFY(stored.GetItem(3)->getHref() == "p.flp" || stored.GetItem(4)->getHref() == "p.flp");
    }

    // A folder from elsewhere, with links in the places of the files that albums keep by
    // themselves.
    void folderAlbumsWriteThroughNoLinks()
    {
        makePicture(path("Trip/a.jpg"));
        writeFile(path("mine"), "mine");
        QVERIFY(QDir().mkpath(path("Trip/lorvaln_opf_files")));
        QVERIFY(QFile::link(path("mine"), path("Trip/lorvaln_opf_files/fileList.lst")));
        // This link and the next lead to a file that does not exist. Writing through either would
        // create it, which the check for "new" would find.
        QVERIFY(QFile::link(path("new"), path("Trip/lorvaln_opf_files/_fdname.flp")));
        QVERIFY(QFile::link(path("new"), path("Trip/lorvaln.opf")));
        m_commands->impFolderOpen(false, path("Trip"), false);
        m_commands->impFolderSave();
        QCOMPARE(readFile(path("mine")), "mine");
        QVERIFY(!QFileInfo::exists(path("new")));
        // The list is written all the same, as a file of the folder's own, while the link's former
        // target keeps its text.
        QVERIFY(readFile(path("Trip/lorvaln_opf_files/fileList.lst")).contains("a.jpg"));
    }

    // Automatic flipping turns the album's sound off while it runs. A save in that time must first
    // end the flipping, or the temporary "no" would be stored as the user's setting.
    void savingEndsSilentFlipping()
    {
        makeAlbum("Trip");
        for (int i = 0; i < 8; ++i) {
            makePicture(path(QString("%1.jpg").arg(i)));
            m_window->document()->Guarded_AddContent(m_window->document()->GetMainContent(), i,
                                                     path(QString("%1.jpg").arg(i)));
        }
        CFlipdoc *const album = m_window->document()->flipdoc();
        album->flippingSound = true;
        m_window->slotToolsAutoFlipping();
        // Waits until the flipping has really begun, since the second call is meant to stop it.
        QTRY_VERIFY(!album->flippingSound);
        m_window->slotToolsAutoFlipping(); // the stop is only on its way
        m_commands->impFileSave();
        QVERIFY(readFile(m_window->albumPath()).contains(R"("flipping_sound" content = "yes")"));
        QVERIFY(album->flippingSound);
        QVERIFY(!m_commands->autoFlipDriver());
    }

    // The last one: the program ends with its window.
    void folderThatCannotBeWrittenCanBeLeft()
    {
        makePicture(path("Trip/a.jpg"));
        m_commands->impFolderOpen(false, path("Trip"), false);
        // A folder with something in it stands where the album file belongs, so each attempt to
        // save on closing fails.
        QVERIFY(QDir().mkpath(path("Trip/lorvaln.opf/x")));
        m_window->setModified(true);
        {
            // An impatient second request neither ends the program nor asks again.
            const auto closeOnceMore = [this](QWidget *question) {
                m_window->close();
                // Lets a close that was put off until later take effect now, while the question is
                // still open.
                QCoreApplication::processEvents();
                QVERIFY(m_window->isVisible());
                press("Cancel")(question);
            };
            // The message about the failed save comes first, then the question whether to leave,
            // which is cancelled here.
            Answers answers({press("OK"), closeOnceMore});
            m_window->close();
            QTRY_VERIFY(answers.allAnswered());
            QVERIFY(m_window->isVisible());
        }
        Answers answers({press("OK"), press("Don't Save")});
        m_window->close();
        QTRY_VERIFY(!m_window->isVisible());
        QVERIFY(answers.allAnswered());
    }
};

int main(int argc, char **argv)
{
    // Widgets need the application object, so it is made before the test and outlives it.
    EditorApplication app(argc, argv);
    AlbumCommandsTest test;
    // Runs the private slots in the order of their declaration, so the test that closes the window
    // for good has to stay last. The result is not 0 if a test failed.
    return QTest::qExec(&test, argc, argv);
}
#include "albumcommandstest.moc"
