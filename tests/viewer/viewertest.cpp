/*
 * Runs the viewer on albums written into a temporary folder and watches what a reader would
 * notice: the open page, messages, and what is handed to other programs. Tests with a window pass
 * the package to openLater() and then wait, because loading goes on in the event loop. One test
 * starts another program instead, which loads the viewer as a library. The tests share the
 * pictures in m_disc; those that use Trip.opx write it anew first. main() registers the kinds of
 * pages and loads the default settings before a test runs.
 */
#include "album/albumcipher.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/cidxwidget.h"
#include "content/cthumbnail.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capplication.h"
#include "Lib/MD5/messagedigests.h"
#include "tests/support/answers.h"
#include "tests/viewer/sealedalbum.h"
#include "tests/viewer/webserver.h"
#include "viewer/album/opf.h"
#include "viewer/files/cndutil.h"
#include "viewer/pages/albumpage.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/pages/flppage.h"
#include "viewer/pages/htmlpage.h"
#include "viewer/pages/pageablecontentfactory.h"
#include "viewer/settings/attributeset.h"
#include "viewer/window/findtext.h"
#include "viewer/window/flipview.h"
#include "viewer/window/mainform.h"

#include <QCheckBox>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QPainter>
#include <QProcess>
#include <QPushButton>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>
#include <QWindow>

// The viewer with whole albums: loaded by another program, and its window's own commands.
class ViewerTest : public QObject
{
    Q_OBJECT
private:
    // Declared before the two paths, as their initial values are made from it.
    QTemporaryDir m_disc;
    const QString m_path = m_disc.filePath("Trip.opx");
    const QString m_folder = m_disc.filePath("Trip_opf_files/");

    // Tells which page lies on the left of the open spread. Tests compare ids because a page put
    // into the book shifts the numbers of those behind it.
    static QString idAt(const TFlipView &view)
    {
        const TFlipDoc *document = static_cast<TFlipDoc *>(view.GetOpf());
        return document->idOf(document->flipdoc()->GetContent(view.spread().left()));
    }

    // Several browsers can exist in the view at once, so the first visible one counts. The result
    // is null while none is shown; tests wait for it before they use it.
    static TCustomWebBrowser *shownBrowser(const TFlipView &view)
    {
        for (auto *browser : view.findChildren<TCustomWebBrowser *>()) {
            if (browser->isVisible())
                return browser;
        }
        return nullptr;
    }

    // The last address given to another program, as caught by openOutside(). Tests clear it, so
    // that an empty one means nothing has been opened since.
    QUrl m_openedOutside;
    // QDesktopServices calls the handler by its name, so it has to be known to the meta-object
    // system.
    Q_INVOKABLE void openOutside(const QUrl &url) { m_openedOutside = url; }

private slots:
    // Made once for all tests. more.png is in none of the packages, so a link to it leads to a
    // page that is not in the book yet.
    void initTestCase()
    {
        for (const char *name : {"front.png", "a.png", "b.png", "back.png", "more.png"})
            makePicture(m_folder + name);
    }

    void showsEncipheredAlbumsTwiceInOneProgram()
    {
        const QString path = m_disc.filePath("Show.opx");
        // The key is made from the text that the package carries as cindral_info3. Both have to
        // agree, or the viewer could not read the pictures.
        const QString key = DoubledMd5(QByteArray("1-2-3"));
        const QByteArrayList pages {"front.png", "a.png", "b.png", "back.png"};
        for (const QByteArray &page : pages) {
            const QString file = m_disc.filePath("Show_opf_files/" + page);
            makePicture(file);
            // Source and target are the same file, so the plain picture is gone afterwards.
            QCOMPARE(CCipher(key).EncryptFile(file, file), CQuorvexCipherMgr::Done);
        }
        // The show turns the pages by itself and closes the window at the end, so the other
        // program needs no clicks.
        writeAlbum(path,
                   metaLine("cindral_allow_autoflip", "yes") + metaLine("cindral_encrypted", "yes")
                       + metaLine("cindral_info3", "1-2-3")
                       + metaLine("autoflip", "yes atend: exit interval: 100ms"),
                   pages);
        // Taken after the album is complete, so that a difference later on can come just from the
        // viewer.
        const auto before = filesBelow(m_disc.path());
        QProcess host;
        // The path is given twice: the library has to start again in the same process after its
        // first window has closed.
        host.start(VIEWER_HOST, {VIEWER_LIBRARY, path, path});
        QVERIFY(host.waitForFinished(60000));
        QCOMPARE(host.exitCode(), 0);
        // The host writes one such line after a window has closed, so two of them mean that both
        // shows came to their end.
        QCOMPARE(host.readAllStandardOutput().count("closed "), 2);
        QCOMPARE(filesBelow(m_disc.path()), before);
        QVERIFY(filesBelow(QDir::homePath() + "/.local").isEmpty()); // no readable copies
    }

    void linksLeadToPagesAndStartNoPrograms()
    {
        writeAlbum(m_path, metaLine("openbook", "no"), {"front.png", "a.png", "b.png", "back.png"});
        TMainForm form;
        form.show();
        form.openLater(m_path);
        QTRY_VERIFY(form.document().package());
        TFlipView &view = form.view();
        // A reference, not a copy: pages that links put into the book appear in it, and items[3]
        // below changes its meaning with them.
        const auto &items = form.document().package()->GetContents();
        QCOMPARE(form.document().flipdoc()->pageCount(), 4);
        QVERIFY(form.windowTitle().startsWith(QFileInfo(m_path).completeBaseName() + " - "));

        view.FollowLink(m_folder + "a.png", {});
        // Turning takes time, so the page is waited for.
        QTRY_COMPARE(idAt(view), items[1]->GetID());
        view.FollowLink(m_folder + "more.png", {}); // not in the book yet
        // The new page goes behind the open spread of a.png and b.png, that is to place 3, and
        // back.png moves on to 4.
        QCOMPARE(items.size(), 5U);
        QCOMPARE(items[3]->GetAbsoluteURL(), m_folder + "more.png");
        QTRY_COMPARE(idAt(view), items[3]->GetID());

        // Opens an address in place of the page at 3. The content is looked up at each call, since
        // the one before may have replaced it.
        const auto openOnLeftPage = [&](const QString &url) {
            view.OpenInPlace(url, form.document().contentOf(items[3]->GetID()));
        };
        openOnLeftPage(m_folder + "b.png"); // and the book stays open there
        QCOMPARE(items[3]->GetAbsoluteURL(), m_folder + "b.png");
        QTRY_COMPARE(idAt(view), items[3]->GetID());

        // From here on such addresses reach this test and start no real program.
        for (const char *scheme : {"file", "mailto"})
            QDesktopServices::setUrlHandler(scheme, this, "openOutside");
        // The page is in the book, but the target "_blank" sends it outside all the same.
        view.FollowLink(m_folder + "a.png", "_blank");
        QCOMPARE(m_openedOutside.fileName(), "a.png");
        openOnLeftPage("mailto:me@example.com"); // the page stays
        QCOMPARE(m_openedOutside.scheme(), "mailto");
        QCOMPARE(items[3]->GetAbsoluteURL(), m_folder + "b.png");
        writeFile(m_folder + "film.avi", "film");
        // Both clicks have to be taken without trouble; the film is handed over a little later,
        // hence the wait below.
        for (int click = 0; click < 2; ++click) // the second one is impatient
            view.FollowLink(m_folder + "film.avi", {});
        QTRY_COMPARE(m_openedOutside.fileName(), "film.avi");
        m_openedOutside.clear();
        writeFile(m_folder + "page.flp", "<FLP>\r\n</FLP>\r\n");
        // A page of the viewer's own kind is not given to another program, even with "_blank".
        view.FollowLink(m_folder + "page.flp", "_blank");
        // The folder now counts as that of an enciphered album. Neither a picture nor a page that
        // shows one may go outside then, as the check after ClearAlbum() confirms.
        TCNDUtil::SetAlbum("key", true, m_folder);
        writeFile(m_folder + "web.html", "<img src='a.png'>");
        for (const char *name : {"a.png", "web.html"}) // others cannot read the picture
            view.FollowLink(m_folder + name, "_blank");
        TCNDUtil::ClearAlbum();
        QCOMPARE(m_openedOutside, QUrl());

        // A program is known by its extension in capitals too, and "run" is refused without having
        // one.
        for (const char *program : {"run.desktop", "setup.MSI", "photos.lnk", "run"}) {
            writeFile(m_folder + program, "[Desktop Entry]\nType=Application\nExec=true\n");
            QString message;
            // The message waits for an answer, so the answer must be prepared before the link is
            // followed.
            const Answers answers({readMessage(message)});
            view.FollowLink(m_folder + program, {});
            QVERIFY(answers.allAnswered());
            QVERIFY(message.startsWith("This link cannot be opened:"));
        }
        QCOMPARE(m_openedOutside, QUrl());
        // The name ends like that of a program, but it is a folder and may be opened.
        QVERIFY(QDir().mkpath(m_folder + "smith.com"));
        view.FollowLink(m_folder + "smith.com", {});
        QCOMPARE(m_openedOutside.fileName(), "smith.com");
        // The handlers belong to the whole process and must not outlast this test.
        for (const char *scheme : {"file", "mailto"})
            QDesktopServices::unsetUrlHandler(scheme);
    }

    void rightArrowGoesOnAndFrameStaysOnScreen()
    {
        writeAlbum(m_path, metaLine("openbook", "no"), {"front.png", "a.png", "b.png", "back.png"});
        TMainForm form;
        form.show();
        form.openLater(m_path);
        QTRY_VERIFY(form.document().package());
        // From the closed book one step leads to the spread with a.png on the left, and one step
        // back closes it again.
        QTest::keyClick(&form.view(), Qt::Key_Right);
        QTRY_COMPARE(idAt(form.view()), form.document().package()->GetContents()[1]->GetID());
        QTest::keyClick(&form.view(), Qt::Key_Left);
        QTRY_VERIFY(form.view().IsBookClosed());

        // A window that was hidden may come back in another size.
        const QSignalSpy hidden(form.windowHandle(), &QWindow::visibleChanged);
        // The frame is taken away and given back while the spy counts. A window hidden in between
        // would be recorded twice, for hiding and for showing.
        for (const bool on : {false, true}) {
            form.setWindowFrame(on);
            QCOMPARE(form.windowHandle()->flags().testFlag(Qt::FramelessWindowHint), !on);
        }
        QCOMPARE(hidden.size(), 0);
    }

    // Plain places turn the leaf, links lead on, and commands of the page do nothing.
    void webPagesTakeTheMouse()
    {
        // The page lies in a folder of its own, so its links have to be followed from there and
        // not from the album's folder. One of them writes the blank in a file's name as %20.
        writeFile(m_folder + "page1/index.html",
                  "<p>plain text</p><p><a href='../b%20c.html' target=FLIP_newpage>new</a></p>"
                  "<p><a href=\"javascript:launchwin('../a.png');\">launched</a></p>"
                  "<p onclick='f()'>command</p>"
                  "<p style='background-image:url(-1000000)'>no such picture</p>");
        writeFile(m_folder + "b c.html", "<p>second page</p>");
        // Place 1 makes the web page a left page. "launched" leads to a.png at place 3, which is a
        // left page as well, so idAt() can see both.
        writeAlbum(m_path, metaLine("openbook", "no"),
                   {"front.png", "page1/index.html", "b.png", "a.png", "back.png"});
        TMainForm form;
        form.show();
        form.openLater(m_path);
        QTRY_VERIFY(form.document().package());
        TFlipView &view = form.view();
        const auto &items = form.document().package()->GetContents();
        const QString web = items[1]->GetID();
        // Tells whether the page is open and its browser visible. It is called again and again
        // while the test waits, and asks for the page each time.
        const auto openPage = [&] {
            view.GoToItem(web);
            return idAt(view) == web && shownBrowser(view);
        };
        // Clicks on the first place where the text stands. With a way the button is let go that
        // far off, which makes it a drag.
        const auto click = [&](const QString &text, QPoint way = {}) {
            TCustomWebBrowser &browser = *shownBrowser(view);
            // The search goes on from the cursor, so it has to start at the top again for text
            // above the last find.
            browser.moveCursor(QTextCursor::Start);
            QVERIFY(browser.find(text));
            QTextCursor cursor = browser.textCursor();
            // One character in, so that the click falls inside the text and not on its edge.
            cursor.setPosition(cursor.selectionStart() + 1);
            const QPoint place = browser.cursorRect(cursor).center();
            QTest::mousePress(browser.viewport(), Qt::LeftButton, {}, place);
            QTest::mouseRelease(browser.viewport(), Qt::LeftButton, {}, place + way);
        };

        QTRY_VERIFY(openPage());
        click("command");
        click("plain", {10, 0}); // selects
        // Nothing is supposed to happen, so there is nothing to wait for. The pause gives a
        // wrongly started turn time to show.
        QTest::qWait(50);
        QCOMPARE(idAt(view), web);
        click("plain");
        // A click on a left page turns back, and before this spread there is just the cover.
        QTRY_VERIFY(view.IsBookClosed()); // it was a left page
        QTRY_VERIFY(openPage());
        click("launched");
        QTRY_COMPARE(idAt(view), items[3]->GetID());
        QTRY_VERIFY(openPage());
        click("new");
        // The linked page was not in the book and is put behind the open spread: five pages become
        // six, and the new one is at 3.
        QCOMPARE(items.size(), 6U);
        QCOMPARE(items[3]->GetAbsoluteURL(), m_folder + "b c.html");
        QTRY_COMPARE(idAt(view), items[3]->GetID());
    }

    // A link to a place on another page, and a window that is hidden and shown with other borders.
    void webPagesKeepTheirPlaceAndText()
    {
        writeFile(m_folder + "from.html", "<a href='to.html#far%20off'>there</a>");
        // 500 paragraphs push the target far down, so that a page left at its top cannot pass the
        // check of the scroll bar.
        writeFile(m_folder + "to.html",
                  QByteArray("<p>text").repeated(500) + "<p><a name='far off'>far</a><p>end");
        // to.html is at 4 and therefore a right page, with b.png at 3 on its left. That is why the
        // left page is compared with items[3] further on.
        writeAlbum(m_path, metaLine("openbook", "no"),
                   {"front.png", "from.html", "a.png", "b.png", "to.html", "back.png"});
        TMainForm form;
        form.show();
        form.openLater(m_path);
        QTRY_VERIFY(form.document().package());
        TFlipView &view = form.view();
        view.FlipToPage(1, false, true);
        QTRY_VERIFY(shownBrowser(view));
        // The link is the first text on the page, so this point near the corner hits it.
        QTest::mouseClick(shownBrowser(view)->viewport(), Qt::LeftButton, {}, {15, 15});
        const auto &items = form.document().package()->GetContents();
        QTRY_COMPARE(idAt(view), items[3]->GetID());
        // The right page is open, but the browser must also have scrolled to the named place. The
        // name has a blank, which the link writes as %20.
        QTRY_VERIFY(shownBrowser(view) && shownBrowser(view)->verticalScrollBar()->value() > 1000);

        // From here on such a warning makes the test fail.
        QTest::failOnWarning(QRegularExpression("^QPainter")); // drawn within its own drawing
        for (const bool hasFrame : {false, true}) {
            form.setWindowFrame(hasFrame);
            QTRY_VERIFY(shownBrowser(view));
        }
    }

    void findsTextRoundTheWholeBook()
    {
        // Writes the smallest page of this kind that has a text: one box with rich text in it.
        const auto writeText = [this](const char *name, const QByteArray &text) {
            writeFile(m_folder + name,
                      "<FLP>\r\n<DIV STYLE=\"top:9;left:9;width:90;height:90\">\r\n<RTF>\r\n"
                      "{\\rtf1 "
                          + text + "}\r\n</RTF>\r\n</DIV>\r\n</FLP>\r\n");
        };
        writeText("one.flp", "An apple");
        writeText("two.flp", "Pineapple");
        writeText("three.flp", "Apple pie");
        writeFile(m_folder + "far.html", "<p>A cherry");
        // The pages with "apple" are at 1, 3 and 5, all on the left, where idAt() finds them.
        writeAlbum(m_path, metaLine("openbook", "no"),
                   {"front.png", "one.flp", "a.png", "two.flp", "b.png", "three.flp", "far.html",
                    "back.png"});
        TMainForm form;
        form.show();
        form.openLater(m_path);
        QTRY_VERIFY(form.document().package());
        const auto &items = form.document().package()->GetContents();

        TFindText dialog(form.view());
        dialog.findChild<QLineEdit *>()->setText("cherry");
        dialog.findChildren<QPushButton *>().first()->click(); // that page has not been read yet
        // The page is read and shown after the click has returned, so the browser has to be waited
        // for.
        QTRY_VERIFY(shownBrowser(form.view()));
        QCOMPARE(shownBrowser(form.view())->textCursor().selectedText(), "cherry");
        // Back to the cover, so that the next search begins at the front.
        form.view().FlipToPage(0, false, true);

        dialog.findChild<QLineEdit *>()->setText("apple");
        dialog.findChildren<QCheckBox *>().first()->setChecked(true); // whole words
        // "Pineapple" at 3 is passed over as no whole word, while "Apple" at 5 counts in spite of
        // its capital. After the last find the search begins again at 1.
        for (const size_t found : {1U, 5U, 1U}) {
            dialog.findChildren<QPushButton *>().first()->click();
            QCOMPARE(idAt(form.view()), items[found]->GetID());
        }
    }

    // Covers and single pages have papers of their own; the overview shows a page as soon as it has
    // been fetched and the reader comes back.
    void webAlbumShowsWhatIsFetched()
    {
        // The texture is not a file's name but the id of an item in the manifest. The text also
        // closes the itemref it is put into.
        const QByteArray paper = "page_background=\"tiled:no texture:b\"/>\r\n";
        const QByteArray files = "Trip_opf_files/";
        writeSealed(m_path,
                    packageText(metaLine("openbook", "no"),
                                "<manifest>\r\n" + itemLine("front", files + "front.png")
                                    + itemLine("all", "", "application/x-tmb")
                                    + itemLine("a", files + "a.png")
                                    + itemLine("b", files + "b.png")
                                    + itemLine("back", files + "back.png")
                                    + "</manifest>\r\n<spine>\r\n<itemref idref=\"front\" " + paper
                                    + "<itemref idref=\"all\" " + paper
                                    + "<itemref idref=\"a\"/>\r\n<itemref idref=\"b\"/>\r\n"
                                      "<itemref idref=\"back\"/>\r\n</spine>\r\n"));
        Server server;
        // a.png is left out for now, so the overview has to do without it at first.
        server.files.insert("/Trip.opx", readFile(m_path));
        for (const char *name : {"front.png", "b.png", "back.png"})
            server.files.insert("/Trip_opf_files/" + QByteArray(name), readFile(m_folder + name));
        TMainForm form;
        form.show();
        form.openLater(server.url("Trip.opx"));
        QTRY_VERIFY(form.document().package());
        TFlipView &view = form.view();
        view.FlipToPage(1, false, true);
        // Both papers have to be fetched from the server before they can be compared with the
        // file.
        for (const IContent *page :
             {form.document().frontCover(), form.document().overviewContent()})
            QTRY_COMPARE(readFile(page->getResourceFile()), readFile(m_folder + "b.png"));

        // Looked up at each call, as the overview may not be there yet; the result is null then.
        // The first entry is the one for a.png.
        const auto thumbnail = [&view] {
            const auto *const overview = view.findChild<CIdxWidget *>();
            return overview ? static_cast<CThumbnail *>(overview->entries().at(0).get()) : nullptr;
        };
        // Draws the small picture onto an image of the view's size and takes a point 8 below the
        // middle of its place.
        const auto colour = [&] {
            QImage picture(view.size(), QImage::Format_RGB32);
            QPainter painter(&picture);
            thumbnail()->DrawToCanvas(painter, DrawnFor::Picture);
            return picture.pixelColor(thumbnail()->place().center() + QPoint(0, 8));
        };
        // It no longer waits for a picture although the server had none to give, so its colour
        // cannot be the wanted one yet.
        QTRY_VERIFY(thumbnail() && !thumbnail()->needsPicture());
        const QColor wanted = QImage(m_folder + "a.png").pixelColor(0, 0);
        QVERIFY(colour() != wanted);
        const auto picture = [&view] {
            const CPageWidget *const page = view.GetFlipdoc()->GetPage(2)->widget();
            return static_cast<const TFlpPage *>(page)->pictureAt(
                {page->width() / 2, page->height() / 2});
        };
        // While the picture has not been fetched the page gives its address on the server; at the
        // end of the test it gives a file on the disk.
        QTRY_COMPARE(picture(), server.url("Trip_opf_files/a.png"));
        server.files.insert("/Trip_opf_files/a.png", readFile(m_folder + "a.png"));
        // This fetches the picture, now that the server has it. The overview takes it up once it
        // is left and opened again.
        QVERIFY(!LocalFileOf(thumbnail()->getUrl()).isEmpty());
        view.FlipToPage(3, false, true);
        view.FlipToPage(1, false, true);
        QTRY_COMPARE(colour(), wanted);
        QTRY_VERIFY(QFile::exists(picture()));
    }

    // The server gives the paper, but never a sound.
    void closesWhileSoundsAreFetched()
    {
        // A bare server and not the usual one, because this test needs requests that stay without
        // an answer.
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        const QByteArray address =
            "http://127.0.0.1:" + QByteArray::number(server.serverPort()) + '/';
        const QByteArray paper = readFile(m_folder + "a.png");
        writeAlbum(m_path,
                   metaLine("background_music", "yes " + address + "a.wav")
                       + metaLine("page_background", "texture: " + address + "paper.png"),
                   {"front.png", "a.png", "b.png", "back.png"});
        TMainForm form;
        QByteArray shownPaper;
        QElapsedTimer sinceClosed;
        // Drives the test by the requests that arrive. The paper is sent at once. The music gets
        // no answer but starts a second sound, and the request for that one closes the window,
        // with both still open.
        const auto answer = [&](QTcpSocket *socket) {
            // The request begins like "GET /a.wav HTTP/1.1", so the second word is the path.
            const QByteArray path = socket->readAll().split(' ').value(1);
            if (path == "/paper.png") {
                socket->write("HTTP/1.0 200 OK\r\n\r\n" + paper);
                socket->disconnectFromHost();
            } else if (path == "/a.wav") {
                form.view().PlayMediaFile(address + "clicked.wav");
            } else {
                // Read before closing, while the document still has its paper.
                shownPaper = readFile(form.document().flipdoc()->leftPageBackground->texture);
                sinceClosed.start();
                form.close();
            }
        };
        // The form is the context of both connections, so they end with it and the answers cannot
        // reach a form that is gone.
        connect(&server, &QTcpServer::newConnection, &form, [&] {
            QTcpSocket *const socket = server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, &form, [=] { answer(socket); });
        });
        form.show();
        form.openLater(m_path);
        // Returns when the window has closed, which the third request brings about.
        QApplication::exec();
        // The clock is started just before closing, so it is valid only if the second sound was
        // asked for.
        QVERIFY(sinceClosed.isValid());
        // Closing must not wait until the unanswered requests run out of time.
        QVERIFY(!sinceClosed.hasExpired(20000));
        QVERIFY(!form.isMusicOn());
        QCOMPARE(shownPaper, paper);
    }

    // The last one: with the main window the program's event loops end.
    void damagedAlbumClosesTheWindow()
    {
        writeAlbum(m_path, {}, {"front.png", "back.png"});
        // The seal leaves the text readable, so a name can be changed in the file. The new one is
        // as long as the old one and replaces it in the manifest and the spine alike, so that the
        // text still fits together but no longer its seal.
        writeFile(m_path, readFile(m_path).replace("front", "frond"));
        TMainForm form;
        form.show();
        QString message;
        // Has to exist before the album is opened, because the message appears while the test
        // waits for the window to go.
        const Answers answers({readMessage(message)});
        form.openLater(m_path);
        QTRY_VERIFY(!form.isVisible());
        QVERIFY(answers.allAnswered());
        QVERIFY(
            message.startsWith("Unable to load " + m_path + "\n\nYour album has been corrupted"));
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    // Set before the application is made, so that settings and readable copies go into a folder
    // that is deleted afterwards. The check for copies left below the home folder looks there too.
    qputenv("HOME", home.path().toUtf8());
    CApplication app(argc, argv);
    TPageableContentFactory::RegisterPageKinds();
    TAttributeSet::Instance().LoadDefaults();
    ViewerTest test;
    const int result = QTest::qExec(&test, argc, argv);
    // Comes after the tests but while the application still exists.
    UnRegisterPageFactory();
    return result;
}
#include "viewertest.moc"
