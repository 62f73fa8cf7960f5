/*
 * Runs the editor's commands on page files in a real main window and compares the disk with the
 * pages, marks and messages afterwards. Each test starts with a fresh album of the pictures A, B
 * and C. It marks pages in the static list of CBatch, queues the answers to the dialogs that it
 * expects, and then starts the command. The answers have to be queued first, because the dialogs
 * open while the command runs.
 */
#include "../support/limitedfilesize.h"
#include "editorfixture.h"

#include "content/cbatch.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "editor/filedialogs.h"
#include "editor/picturedialogs.h"
#include "flip/ccustomflipview.h"
#include "flp/cimageitem.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"

#include <QColorSpace>
#include <QImageReader>
#include <QLabel>
#include <QListWidget>

// Commands on the files of pages: people's photographs. A folder Trip with pictures is the album,
// a folder Away lies beside it.
class FileCommandsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    // Declared after the folder, so the window goes first if both are destroyed together.
    std::unique_ptr<CMainFrame> m_window;

    QString trip(const QString &name) const { return m_folder->filePath("Trip/" + name); }
    QString away(const QString &name = {}) const { return m_folder->filePath("Away/" + name); }
    IContent *page(const QString &name) const
    {
        // Looks the page up anew at each call, because commands remove and reorder pages. If two
        // pages have the same name, the first one counts.
        return m_window->document()->GetMainContent()->getContent(
            int(pageNames(*m_window).indexOf(name)));
    }
    QString marked() const
    {
        QStringList names;
        for (const IContent *page : CBatch::m_BatchSelected)
            names += QFileInfo(contentUrl(page)).completeBaseName();
        return names.join(' ');
    }
    // Replaces the marks that were there, in the order of the names given.
    void mark(const QStringList &names)
    {
        CBatch::m_BatchSelected.clear();
        for (const QString &name : names)
            CBatch::m_BatchSelected += page(name);
    }
    // The path ends in a slash because the name is empty; chopped(1) takes the slash off.
    void openTrip() { m_window->commands()->impFolderOpen(false, trip({}).chopped(1), false); }
    // Shows the page and returns the side on which it lies.
    _ESide show(const QString &name)
    {
        // The page may come to lie on either side of the spread, so the left side is checked and
        // the right one is assumed otherwise.
        m_window->bookView()->ResetToContent({}, page(name), 0);
        const CPageWidget *const left = m_window->shownPage(SIDE_Left);
        const _ESide side = left && left->Content() == page(name) ? SIDE_Left : SIDE_Right;
        const CPageWidget *const shown = m_window->shownPage(side);
        // Pages load while events are handled, hence the wait. A failure ends the whole program,
        // since a returned side could not express it.
        if (!shown || !QTest::qWaitFor([shown] { return shown->status() == LS_Loaded; }))
            qFatal("%s is not shown", qPrintable(name));
        return side;
    }
    void writeLayout(const QString &name, const QString &picture)
    {
        // The reference is written just as it is given: a bare file name means a picture beside
        // the page.
        writeFile(trip(name),
                  "<FLP>\r\n<HEAD>\r\n</HEAD>\r\n<BODY>\r\n"
                  "<IMG STYLE=\"top:10;left:20;width:60;height:40\"\r\nSRC=\""
                      + picture.toUtf8() + "\">\r\n</BODY>\r\n</FLP>\r\n");
    }

private slots:
    void init()
    {
        // This also deletes the folder of the test before, whose window cleanup() has already
        // closed.
        m_folder = std::make_unique<QTemporaryDir>();
        QDir().mkpath(away());
        for (const char *name : {"A", "B", "C"})
            makePicture(trip(QString(name) + ".jpg"));
        m_window = showMainWindow();
        openTrip();
    }
    void cleanup()
    {
        // Without changes there is nothing to ask about when the window goes; no answer is queued
        // for such a question.
        if (m_window->isOpen())
            m_window->setModified(false);
        m_window.reset();
        // The marks point to pages of the album that went with the window, and the static list
        // would carry them into the next test.
        CBatch::m_BatchSelected.clear();
    }

    void whatCannotBeMovedStays()
    {
        mark({"A", "B", "C"});
        QDir().mkpath(away("B.jpg")); // a folder stands in the way
        const QByteArray photo = readFile(trip("B.jpg"));
        QString message;
        // The dialogs in their order: the target folder, the clash over B.jpg, and the report at
        // the end.
        Answers answers({choose({away()}), press("Replace"), readMessage(message)});
        m_window->commands()->impBatchMoveFiles();
        QVERIFY(answers.allAnswered());
        QVERIFY(message.contains(trip("B.jpg")) && !message.contains(trip("A.jpg")));
        // A page whose file was moved leaves the album and loses its mark. B could not be moved
        // and keeps both.
        QCOMPARE(pageNames(*m_window), QStringList("B"));
        QCOMPARE(marked(), "B");
        QCOMPARE(readFile(trip("B.jpg")), photo);
        QVERIFY(QFile::exists(away("A.jpg")) && !QFile::exists(trip("A.jpg")));
    }

    void askedForEachClash()
    {
        // The album needs a file on disk, so that the test can see it being updated during the
        // move.
        m_window->commands()->impFolderSave();
        mark({"A", "B", "C"});
        for (const char *name : {"A.jpg", "C.jpg"})
            writeFile(away(name), "old");
        QByteArray storedAlbum; // while the question waits, with B moved
        const auto replace = [&](QWidget *dialog) {
            // This step runs in the middle of the command, at the question about C, so it sees
            // what a crash at this moment would leave behind.
            storedAlbum = readFile(trip("lorvaln.opf"));
            press("Replace")(dialog);
        };
        QString message;
        // The first run asks for the folder, then about A and about C; B has no clash and brings
        // no question. The last two steps belong to the second run.
        Answers answers({choose({away()}), press("Don't Replace"), replace, choose({trip({})}),
                         readMessage(message)});
        m_window->commands()->impBatchMoveFiles();
        // The saved album names B at its new place already, although the open album drops the
        // page.
        QVERIFY(storedAlbum.contains(away("B.jpg").toUtf8()));
        QCOMPARE(marked(), "A");
        QCOMPARE(pageNames(*m_window), QStringList("A"));
        QCOMPARE(readFile(away("A.jpg")), "old");
        QVERIFY(readFile(away("C.jpg")) != "old");

        // A is still marked after "Don't Replace", so this run tries to move it into the folder
        // where it already lies.
        m_window->commands()->impBatchMoveFiles();
        QVERIFY(answers.allAnswered());
        QCOMPARE(message,
                 "Cannot move file:" + trip({})
                     + "\nThe source and destination filenames are the same.");
        QVERIFY(QFile::exists(trip("A.jpg")));
    }

    // Photographs from several folders may have the same name. One lies in the chosen folder.
    void markedFilesDoNotReplaceEachOther_data()
    {
        QTest::addColumn<bool>("move");
        QTest::newRow("copy") << false;
        QTest::newRow("move") << true;
    }
    void markedFilesDoNotReplaceEachOther()
    {
        QFETCH(bool, move);
        CIndexOpf *const album = m_window->document();
        // Contents are collected instead of names, because the command has to choose new names for
        // some of the files.
        QSet<QByteArray> photos {readFile(trip("A.jpg"))};
        QList<IContent *> marked {page("A")};
        // One name differs from A.jpg in case only, and the other file already lies in the target
        // folder.
        for (const QString &file : {m_folder->filePath("Other/a.jpg"), away("A.jpg")}) {
            // The sizes make the contents differ: the list holds one page at first and then two,
            // which gives 10x10 and 20x10 beside the 60x40 of Trip's A.jpg.
            makePicture(file, {10 * int(marked.size()), 10});
            photos += readFile(file);
            marked += album->Guarded_AddContent(album->GetMainContent(), 9, file);
        }
        CBatch::m_BatchSelected = marked;
        // Only the choice of the folder is queued, so no question about replacing is expected.
        Answers answers({choose({away()})});
        if (move)
            m_window->commands()->impBatchMoveFiles();
        else
            m_window->commands()->impBatchCopyFiles();
        QVERIFY(answers.allAnswered());
        const QList<QByteArray> files = filesBelow(away()).values();
        // The number shows that no file was lost or doubled, the set that each photograph is still
        // there.
        QCOMPARE(files.size(), 3);
        QCOMPARE(QSet<QByteArray>(files.cbegin(), files.cend()), photos);
    }

    void replacedPictureGoesToTheTrash_data()
    {
        QTest::addColumn<bool>("move");
        QTest::addColumn<bool>("hasTrash");
        QTest::newRow("copy") << false << true;
        QTest::newRow("move") << true << true;
        QTest::newRow("copy, no Trash") << false << false;
        QTest::newRow("move, no Trash") << true << false;
    }
    void replacedPictureGoesToTheTrash()
    {
        QFETCH(bool, move);
        QFETCH(bool, hasTrash);
        const QByteArray photo = readFile(trip("A.jpg"));
        makePicture(away("A.jpg"));
        const QByteArray old = readFile(away("A.jpg"));
        const QString data = m_folder->filePath("data");
        // An empty file where the data folder should be keeps any Trash from being made below it.
        if (!hasTrash)
            writeFile(data, {});
        qputenv("XDG_DATA_HOME", data.toUtf8());
        mark({"A"});
        QString message;
        QList<Answers::Answer> steps {choose({away()}), press("Replace")};
        if (!hasTrash)
            steps += readMessage(message);
        Answers answers(steps);
        if (move)
            m_window->commands()->impBatchMoveFiles();
        else
            m_window->commands()->impBatchCopyFiles();
        // Reset before the checks, because a failed check leaves the function at once and the
        // tests that follow would inherit the variable.
        qunsetenv("XDG_DATA_HOME");
        QVERIFY(answers.allAnswered());
        QCOMPARE(filesBelow(away()).values(), QList<QByteArray> {hasTrash ? photo : old});
        // The source is gone in one of the four cases only: a move with a Trash. Without one the
        // old picture cannot be put away, so nothing is replaced and the photograph stays.
        QCOMPARE(QFile::exists(trip("A.jpg")), !move || !hasTrash);
        QCOMPARE(message.contains(trip("A.jpg")), !hasTrash);
        QCOMPARE(message.contains("no Trash"), !hasTrash);
        if (hasTrash)
            QCOMPARE(readFile(data + "/Trash/files/A.jpg"), old);
    }

    // The page beside the one that gets the copy would go on showing what lies in the Trash.
    void replacedPictureIsShown()
    {
        // The widget is fetched before the copy and checked after it, so the same open page has to
        // take up the new picture.
        const auto *const shown = qobject_cast<CpwFlp *>(m_window->shownPage(show("A")));
        // 10x10 tells the new picture from the old one of 60x40.
        makePicture(away("A.jpg"), {10, 10});
        Answers answers({press("Replace")});
        m_window->commands()->copyToAlbum({away("A.jpg")});
        QVERIFY(answers.allAnswered());
        QCOMPARE(dynamic_cast<const CImageItem *>(shown->item(0))->pictureSize(), QSize(10, 10));
    }

    // The pictures tell in which letters an old page was written.
    void oldPageMovesWithItsPictures()
    {
        makePicture(trip("Лето.jpg"));
        // The name stands here with one byte for each letter, which is not valid UTF-8, while the
        // file on disk has the name in Unicode.
        writeFile(trip("P.flp"), "<FLP>\r\n<IMG SRC=\"\xCB\xE5\xF2\xEE.jpg\">\r\n</FLP>\r\n");
        CIndexOpf *const album = m_window->document();
        for (const char *name : {"Лето.jpg", "P.flp"})
            CBatch::m_BatchSelected +=
                album->Guarded_AddContent(album->GetMainContent(), 9, trip(name));
        Answers answers({choose({away()})});
        m_window->commands()->impBatchMoveFiles();
        QVERIFY(answers.allAnswered());
        // The moved page has to name the moved picture by its full path, now in UTF-8.
        QVERIFY2(readFile(away("P.flp")).contains(away("Лето.jpg").toUtf8()),
                 readFile(away("P.flp")));
    }

    // No page could name the picture there.
    void refusesFoldersThatPagesCannotName()
    {
        // In a page the > would end the tag that names the picture. The folder does exist, so only
        // its name can be the reason for the refusal.
        const QString folder = away("Best > 2024");
        QVERIFY(QDir().mkpath(folder));
        mark({"A"});
        QString message;
        Answers answers({choose({folder}), readMessage(message)});
        m_window->commands()->impBatchMoveFiles();
        QVERIFY(answers.allAnswered());
        QVERIFY(message.contains(folder));
        QVERIFY(QFile::exists(trip("A.jpg")));
    }

    // Also to another disk, and in the album as it was last saved.
    void othersFollowAMovedPicture()
    {
        // This folder usually lies in memory, on a file system of its own, where a plain rename
        // cannot reach. Without it the test falls back to Away.
        const QTemporaryDir disk("/dev/shm/XXXXXX");
        const QString target = disk.isValid() ? disk.path() : away().chopped(1);
        writeLayout("Q.flp", "A.jpg");
        writeLayout("R.flp", "A.jpg");
        openTrip();
        CIndexOpf *const album = m_window->document();
        // Two pages now show the same file: the copy at index 0 and the first A at index 1.
        album->Guarded_AddContent(album->GetMainContent(), 0, trip("A.jpg")); // a pasted copy
        m_window->commands()->impFolderSave();

        // R is open on the screen during the move, so its widget has to learn the new address as
        // well as its file.
        show("R");
        // Taken by index, because page("A") would find the copy.
        CBatch::m_BatchSelected = {album->GetMainContent()->getContent(1), page("R")};
        Answers answers({choose({target})});
        m_window->commands()->impBatchMoveFiles();
        QVERIFY(answers.allAnswered());
        QVERIFY(!QFile::exists(trip("A.jpg")));
        // The marked page has left the album, so page("A") now finds the copy, and its address
        // must have followed the file.
        QCOMPARE(contentUrl(page("A")), target + "/A.jpg");
        // Both layouts named the picture as plain A.jpg. Q stays behind and R moves along, yet
        // both must now hold the full path.
        const QByteArray reference = "SRC=\"" + target.toUtf8() + "/A.jpg\"";
        QVERIFY(readFile(trip("Q.flp")).contains(reference));
        QVERIFY(readFile(target + "/R.flp").contains(reference));
        QVERIFY(readFile(trip("lorvaln.opf")).contains(target.toUtf8() + "/A.jpg"));
    }

    void tellsWhichFilesCouldNotFollow()
    {
        writeLayout("Q.flp", "A.jpg");
        writeLayout("R.flp", "A.jpg");
        openTrip();
        m_window->commands()->impFolderSave();
        show("R");
        mark({"A"});
        QString message;
        Answers answers({choose({away()}), readMessage(message)});
        {
            // The limit lasts until the end of this block, so it covers the move but not the
            // saving further down. Both layouts are longer than 50 bytes.
            const LimitedFileSize fullDisk(50);
            m_window->commands()->impBatchMoveFiles();
        }
        QVERIFY(answers.allAnswered());
        for (const char *file : {"Q.flp", "R.flp", "lorvaln.opf"})
            QVERIFY2(message.contains(trip(file)), file);

        // The open page R took up the new address even though its file could not be written, so
        // saving it now brings the file up to date.
        QVERIFY(m_window->commands()->savePages()); // the page on screen knows better
        QVERIFY(readFile(trip("R.flp")).contains(away("A.jpg").toUtf8()));
    }

    void nothingIsDeletedWithoutATrash_data()
    {
        QTest::addColumn<QString>("obstacle"); // a file in the place of a folder
        // The rows put the obstacle one level deeper each time: the data folder, the Trash in it,
        // and the info folder in the Trash.
        QTest::newRow("no folder for it") << "data";
        QTest::newRow("none can be made") << "data/Trash";
        QTest::newRow("it takes no files") << "data/Trash/info";
    }
    void nothingIsDeletedWithoutATrash()
    {
        QFETCH(QString, obstacle);
        writeFile(m_folder->filePath(obstacle), {});
        qputenv("XDG_DATA_HOME", m_folder->filePath("data").toUtf8());
        mark({"A", "B", "C"});
        QString question;
        QString message;
        const auto answerYes = [&question](QWidget *dialog) {
            // The text has to be read before the button closes the dialog.
            question = qobject_cast<QMessageBox *>(dialog)->text();
            press("Yes")(dialog);
        };
        Answers answers({answerYes, readMessage(message)});
        m_window->commands()->impBatchDeleteFiles();
        qunsetenv("XDG_DATA_HOME");
        QVERIFY(answers.allAnswered());
        QCOMPARE(question, "Are you sure you want to delete these 3 items?");
        QVERIFY(message.contains(trip("A.jpg")) && message.contains(trip("C.jpg")));
        QVERIFY(message.contains("no Trash"));
        // Marks, pages and files must all be as before, so that the user can try again.
        QCOMPARE(marked(), "A B C");
        QCOMPARE(pageNames(*m_window).size(), 3);
        QVERIFY(QFile::exists(trip("B.jpg")));
    }

    // Unsaved edits must not make it again.
    void deletedPageStaysDeleted()
    {
        const _ESide side = show("B");
        auto *const widget = qobject_cast<CpwFlp *>(m_window->shownPage(side));
        // Beginning and ending an edit is enough to make the page count as modified, without any
        // change to it.
        widget->BeginEdit();
        widget->EndEdit();
        QVERIFY(widget->isModified());
        Answers answers({press("Yes")});
        m_window->commands()->impShownPageDelete(side);
        QVERIFY(answers.allAnswered());
        QCOMPARE(pageNames(*m_window).join(' '), "A C");
        // Gives work that was put off until the next events a chance to run, such as a late save.
        QCoreApplication::processEvents();
        // The pattern finds the picture as well as a layout that an edit of the page might have
        // written.
        QCOMPARE(QDir(trip({})).entryList({"B*"}), QStringList());
    }

    void tellsAtEachSaveThatAPageIsNotSaved()
    {
        writeLayout("Q.flp", "B.jpg");
        openTrip();
        auto *const widget = qobject_cast<CpwFlp *>(m_window->shownPage(show("Q")));
        // No file can be created at this place, not even by root, for whom a folder without write
        // permission would be no obstacle.
        dynamic_cast<IContentUrl *>(widget->Content())->setUrl("/proc/Q.flp");
        widget->BeginEdit();
        widget->EndEdit();
        // The second round shows that the page still counts as unsaved after the first failure and
        // that the user is told again.
        for (int i = 0; i < 2; ++i) {
            QString message;
            Answers answers({readMessage(message)});
            m_window->commands()->impFolderSave();
            // The message may come only after the command has returned.
            QTRY_VERIFY(message.contains("could not be saved"));
            QVERIFY(answers.allAnswered());
        }
    }

    void renamedForAllWhoShowIt()
    {
        writeLayout("Q.flp", "B.jpg");
        openTrip();
        m_window->commands()->impFolderSave();
        const _ESide side = show("B");
        // Makes a step that types a name and presses Rename. The name is captured by value because
        // the step is run long after this call.
        const auto type = [](const QString &name) {
            return [name](QWidget *dialog) {
                dialog->findChild<QLineEdit *>("txtNewFile")->setText(name);
                press("Rename")(dialog);
            };
        };
        QString message;
        // The first name, "a", clashes with A.jpg. The message box about it opens while the rename
        // dialog is still there.
        Answers answers({type("a"), [&](QWidget *box) {
                             readMessage(message)(box);
                             auto *const dialog = m_window->findChild<frmRename *>();
                             // The second try waits for the event loop, so that the message box
                             // can close first and the rename dialog is in control again.
                             QTimer::singleShot(0, dialog, [=] { type("Müller")(dialog); });
                         }});
        m_window->commands()->impShownPageRename(side);
        QVERIFY(answers.allAnswered());
        QVERIFY(message.contains("A.jpg")); // it differs in case only
        QVERIFY(QFile::exists(trip("Müller.jpg")) && page("Müller"));
        // The layout that shows the picture follows the new name on disk at once, without another
        // save.
        QVERIFY(readFile(trip("Q.flp")).contains("SRC=\"Müller.jpg\""));
        m_window->document()->flipdoc()->undoRenames(); // as after "Don't Save"
        QVERIFY(QFile::exists(trip("B.jpg")) && page("B"));
        QVERIFY(readFile(trip("Q.flp")).contains("SRC=\"B.jpg\""));
    }

    void savesInOtherFormats_data()
    {
        QTest::addColumn<QString>("source");
        QTest::addColumn<QString>("name"); // empty: the offered one
        QTest::addColumn<QString>("filter");
        QTest::addColumn<QString>("result"); // empty: no new file
        QTest::addColumn<QByteArray>("format");
        // Builds the name of the row from its values. The strings stay plain characters until they
        // are stored, as the format needs them.
        const auto row = [](auto source, auto name, auto filter, auto result, auto format) {
            QTest::addRow("%s as %s, %s", source, name, filter)
                << source << name << filter << result << QByteArray(format);
        };
        // The offered name and format are those of the source, so no second file appears.
        row("photo.jpg", "", "JPEG", "", "");
        row("photo.jpeg", "", "JPEG", "photo.jpg", "jpeg");
        // The typed suffix decides the name and the filter decides the format: a.png holds a JPEG.
        row("photo.jpg", "a.png", "JPEG", "a.png", "jpeg");
        // Only the last suffix is exchanged; the dot within the name stays.
        row("IMG.2004.jpg", "", "PNG", "IMG.2004.png", "png");
        row("clear.png", "", "JPEG", "clear.jpg", "jpeg");
        row("clear.png", "", "BMP", "clear.bmp", "bmp");
    }
    void savesInOtherFormats()
    {
        QFETCH(QString, source);
        QFETCH(QString, name);
        QFETCH(QString, filter);
        QFETCH(QString, result);
        // Transparency and a wide colour space are the two things that a change of format can
        // lose.
        QImage picture(20, 10, QImage::Format_ARGB32);
        picture.fill(Qt::transparent);
        picture.setColorSpace(QColorSpace::DisplayP3);
        QVERIFY(picture.save(away(source)));
        Answers answers({[&](QWidget *widget) {
            auto *const dialog = qobject_cast<QFileDialog *>(widget);
            const QStringList filters = dialog->nameFilters();
            // Finds the filter by a part of its text, such as "PNG" within the full description.
            dialog->selectNameFilter(filters.filter(filter).value(0));
            if (!name.isEmpty())
                dialog->findChild<QLineEdit *>("fileNameEdit")->setText(name);
            // Called by name because accept() is protected in QFileDialog.
            QMetaObject::invokeMethod(dialog, "accept");
        }});
        m_window->commands()->impPageSaveAs(away(source));
        QVERIFY(answers.allAnswered());
        QStringList files = filesBelow(away()).keys();
        // The source stays in the folder in each case, so what is left is the new file or nothing.
        files.removeOne(source);
        QCOMPARE(files.join(' '), result);
        if (result.isEmpty())
            return;
        // The format is read from the contents of the file, so a.png is expected to be "jpeg".
        QTEST(QImageReader::imageFormat(away(result)), "format");
        const QImage saved(away(result));
        // Formats without transparency get a white ground. Only the PNG source is checked, since a
        // JPEG source has lost its transparency already.
        if (source == u"clear.png")
            QCOMPARE(saved.pixelColor(5, 5), QColor(Qt::white));
        if (result != u"clear.bmp") // that format knows no colour spaces
            QCOMPARE(saved.colorSpace().primaries(), QColorSpace::Primaries::DciP3D65);
    }

    void tellsWhatAFileIs()
    {
        const auto text = [](const frmImageFileInfo &dialog, const char *name) {
            return dialog.findChild<QLabel *>(name)->text();
        };
        // 1536 bytes are 1.5 times 1024, shown as 1.5k. The contents are no picture, so size and
        // depth have to come out as zero.
        writeFile(away("x.jpg"), QByteArray(1536, 'x'));
        QFile file(away("x.jpg"));
        QVERIFY(file.open(QIODevice::ReadWrite));
        // Qt can set the time of an open file only, hence the open() before it.
        file.setFileTime(QDateTime({2004, 3, 5}, {14, 7, 9}), QFile::FileModificationTime);
        file.close();
        const frmImageFileInfo unreadable(file.fileName(), nullptr);
        QCOMPARE(text(unreadable, "lblFileSize"), "1.5k");
        // Hours count to twelve and nothing is padded with zeros: 14:07:09 becomes 2:7:9 pm.
        QCOMPARE(text(unreadable, "lblFileDate"), "3/5/2004 2:7:9 pm");
        QCOMPARE(text(unreadable, "lblImageSize"), "0x0");
        QCOMPARE(text(unreadable, "lblBits"), "0");
        QImage grey(30, 20, QImage::Format_Grayscale8);
        grey.fill(99);
        QVERIFY(grey.save(away("grey.jpg")));
        // A grey JPEG has one channel of 8 bits, while the coloured A.jpg is reported with 32.
        QCOMPARE(text(frmImageFileInfo(away("grey.jpg"), nullptr), "lblBits"), "8");
        QCOMPARE(text(frmImageFileInfo(trip("A.jpg"), nullptr), "lblBits"), "32");
    }

    void turnsToAFile()
    {
        page("A")->setCenterfold(true);
        // The centerfold was set after the album was opened, so the page index is computed again
        // before the book turns to a page.
        m_window->document()->flipdoc()->ComputePageIndex();
        Answers answers({[](QWidget *dialog) {
            auto *const name = dialog->findChild<QLineEdit *>("txtFileName");
            auto *const list = dialog->findChild<QListWidget *>("lstFileList");
            // The small letter has to find C.jpg, and the list shrinks to that one entry.
            QTest::keyClicks(name, "c");
            // A failed comparison in here leaves only this lambda, not the test function.
            QCOMPARE(list->count(), 1);
            list->setCurrentRow(0);
            press("Flip To")(dialog);
        }});
        m_window->slotFlipToFileName();
        QVERIFY(answers.allAnswered());
        // C may come to lie on either side, and the book needs some time to get there.
        const auto isShown = [this](_ESide side) {
            return m_window->shownPage(side) && m_window->shownPage(side)->Content() == page("C");
        };
        QTRY_VERIFY(isShown(SIDE_Left) || isShown(SIDE_Right));
    }

    // The pages of one run are asked for once; the second photograph is an upright one.
    void resizesSeveral()
    {
        // One picture is wide and one is upright, so one box of 150x100 has to fit both shapes.
        makePicture(trip("A.jpg"), {300, 200});
        makePicture(trip("B.jpg"), {200, 300});
        mark({"A", "B"});
        Answers answers({[](QWidget *dialog) {
            auto *const width = dialog->findChild<QLineEdit *>("LineEdit1");
            auto *const ok = dialog->findChild<QAbstractButton *>("PushButtonOK");
            width->clear();
            // An empty width cannot be accepted.
            QVERIFY(!ok->isEnabled());
            // The x is not taken, which leaves 150. From 300x200 that gives a height of 100 and 50
            // percent in the other two fields.
            QTest::keyClicks(width, "15x0");
            QCOMPARE(dialog->findChild<QLineEdit *>("LineEdit1_2")->text(), "100");
            QCOMPARE(dialog->findChild<QLineEdit *>("LineEdit1_2_2")->text(), "50");
            ok->click();
        }});
        // With neither a current page nor an active widget, the marked pages are what the command
        // has to work on.
        CBatch::m_CurSelectedContent = nullptr;
        m_window->pageCommands()->m_ActiveWidget = nullptr;
        m_window->pageCommands()->SizeChange();
        QVERIFY(answers.allAnswered());
        QCOMPARE(PictureSize(trip("A.jpg")), QSize(150, 100));
        // Each picture keeps its shape within the box. For 200x300 the height decides: 100/300 is
        // one third, and a third of 200 is 66 after cutting the fraction.
        QCOMPARE(PictureSize(trip("B.jpg")), QSize(66, 100));
        // The original is kept under a second suffix. That suffix names no image format, so the
        // format is given.
        QCOMPARE(QImage(trip("A.jpg.bak"), "JPG").size(), QSize(300, 200));
        QCOMPARE(marked(), "");
    }

    // Only the page that was meant is turned, while others are marked.
    void turnsTheChosenPage()
    {
        const _ESide side = show("B");
        mark({"B", "A"});
        // Brings the actions up to date with the page shown and the marks; trigger() does nothing
        // on a disabled action.
        m_window->setMenuToolBarState();
        m_window
            ->findChild<QAction *>(side == SIDE_Left ? "Edit-Rotate-Left+90"
                                                     : "Edit-Rotate-Right+90")
            ->trigger();
        // A quarter turn makes 40x60 of 60x40, while A, which is marked too, keeps its size.
        QCOMPARE(PictureSize(trip("B.jpg")), QSize(40, 60));
        QCOMPARE(PictureSize(trip("A.jpg")), QSize(60, 40));
        // The marks were set as B, A and are expected back in the order of the album.
        QCOMPARE(marked(), "A B");
        QVERIFY(!QFile::exists(trip("B.flp"))); // it is a picture page still
    }
};

int main(int argc, char **argv)
{
    EditorApplication app(argc, argv);
    FileCommandsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "filecommandstest.moc"
