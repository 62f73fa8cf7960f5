/*
 * Prints from the album window through a private CUPS scheduler and measures the resulting pages
 * as pixels. initTestCase() starts the scheduler, adds a queue whose device is out.pdf and imports
 * five photographs of known hue. A test first lines up its Answers for the dialogs, then starts
 * the print command, and last turns out.pdf into images with printedSheets(). The window, its
 * album and the queue are shared, so a change such as the centerfold lasts into later tests, and
 * the order of the slots matters.
 */
#include "editorfixture.h"

#include "content/cbatch.h"
#include "content/cpagewidget.h"
#include "editor/cmainframeimp.h"
#include "editor/cphotoprint.h"
#include "editor/cprocmenu.h"
#include "flip/ccustomflipview.h"
#include "printing/printjob.h"

#include <QComboBox>
#include <QLabel>
#include <QMessageBox>
#include <QPrinter>
#include <QProcess>
#include <QSpinBox>

// What comes out of a real print queue. The queue is the test's own; its printer is a file.
class PrintTest : public QObject
{
    Q_OBJECT

    static constexpr int HueStep = 60; // from photograph to photograph

    const QString m_server;
    QProcess m_scheduler;
    QTemporaryDir m_folder;
    std::unique_ptr<CMainFrame> m_window;

    QString path(const QString &name) const { return m_server + u'/' + name; }
    static void run(const QString &program, const QStringList &arguments)
    {
        QCOMPARE(QProcess::execute(program, arguments), 0);
    }

    // The sheets of the next job.
    QList<QImage> printedSheets()
    {
        const QString job = path("out.pdf");
        // The queue writes in the background, so the file may exist while still incomplete; the
        // PDF end marker tells that it is whole. After 20 seconds without it the list is empty,
        // and the callers' checks on the sheets fail.
        if (!QTest::qWaitFor([&] { return readFile(job).trimmed().endsWith("%%EOF"); }, 20000))
            return {};
        QProcess::execute("pdftoppm", {"-r", "300", job, path("sheet")});
        // Removed at once, since the next call would otherwise find the finished old job and not
        // wait for its own.
        QFile::remove(job);
        QList<QImage> sheets;
        // The directory lists by name, which puts pdftoppm's numbered images in page order. They
        // are deleted so that they don't count towards the next job.
        for (const QFileInfo &file : QDir(m_server).entryInfoList({"sheet*"})) {
            sheets += QImage(file.filePath());
            QFile::remove(file.filePath());
        }
        return sheets;
    }

    // Bounding box of the pixels that are not pure opaque white. A blank sheet leaves the
    // rectangle empty, which pages() relies on.
    static QRect inkedArea(const QImage &sheet)
    {
        QRect area;
        for (int y = 0; y < sheet.height(); ++y) {
            for (int x = 0; x < sheet.width(); ++x) {
                if (sheet.pixel(x, y) != 0xFFFFFFFF)
                    area |= QRect(x, y, 1, 1);
            }
        }
        return area;
    }

    IContent *page(const QString &name) const
    {
        return m_window->document()->GetMainContent()->getContent(
            int(pageNames(*m_window).indexOf(name)));
    }

public:
    explicit PrintTest(const QString &server)
        : m_server(server)
    {
    }

private slots:
    void initTestCase()
    {
        QDir().mkpath(path("spool/tmp"));
        for (const char *folder : {"cache", "state", "tmp", "ssl"})
            QDir().mkpath(path(folder));
        // FileDevice Yes is what lets a queue have a file: address as its device; CUPS refuses
        // these by default.
        writeFile(path("files.conf"),
                  QStringLiteral("ServerRoot %1\nRequestRoot %1/spool\nCacheDir %1/cache\n"
                                 "StateDir %1/state\nTempDir %1/tmp\nServerKeychain %1/ssl\n"
                                 "AccessLog %1/access\nErrorLog %1/error\nPageLog %1/page\n"
                                 "FileDevice Yes\n")
                      .arg(m_server)
                      .toUtf8());
        writeFile(path("cupsd.conf"),
                  "Listen " + path("s").toUtf8()
                      + "\nBrowsing Off\n<Policy default>\n<Limit All>\nOrder allow,deny\n"
                        "</Limit>\n</Policy>\n<Location />\nOrder allow,deny\nAllow all\n"
                        "</Location>\n<Location /admin>\nOrder allow,deny\nAllow all\n"
                        "</Location>\n");
        m_scheduler.start("/usr/sbin/cupsd",
                          {"-f", "-c", path("cupsd.conf"), "-s", path("files.conf")});
        // lpadmin can't connect until the socket is there.
        QTRY_VERIFY(QFileInfo::exists(path("s")));
        run("/usr/sbin/lpadmin",
            {"-p", "photo", "-E", "-v", "file://" + path("out.pdf"), "-P",
             TEST_DATA_DIR "photo.ppd"});
        run("/usr/sbin/lpadmin", {"-d", "photo"});

        m_window = std::make_unique<CMainFrame>();
        CApplication::setMainWidget(m_window.get());
        m_window->resize(1000, 700);
        m_window->show();
        // Hues 0, 60, 120, 180 and 240 for A to E, which lets lastPageFirst() name a printed page
        // by its colour.
        for (int i = 0; i < 5; ++i)
            makePicture(m_folder.filePath(QChar('A' + i) + QString(".jpg")), {1600, 1200},
                        QColor::fromHsv(i * HueStep, 150, 220));
        m_window->commands()->impFolderOpen(false, m_folder.path(), false);
    }
    void cleanupTestCase()
    {
        m_window.reset();
        m_scheduler.terminate();
        m_scheduler.waitForFinished();
    }

    void photo()
    {
        Answers answers({[](QWidget *dialog) {
            const auto text = [dialog](const char *name) {
                return dialog->findChild<QLabel *>(name)->text();
            };
            QCOMPARE(dialog->findChild<CPrintingImage *>()->geometry(), QRect(42, 49, 275, 390));
            QCOMPARE(text("Printername"), "photo");
            QCOMPARE(text("PageWidth"), "8.27 inch (210 mm)");
            QCOMPARE(text("PageHeight"), "11.70 inch (297 mm)");
            QCOMPARE(text("PicSizeOffset"), "(0.24, 0.24) inch");
            press("Print")(dialog);
        }});
        m_window->SelectedImageFilePrint(m_folder.filePath("A.jpg"));
        QVERIFY(answers.allAnswered());
        const QList<QImage> sheets = printedSheets();
        QCOMPARE(sheets.size(), 1);
        // A quarter of an inch from the edges, as wide as the printer reaches, less what one pixel
        // of the preview stands for.
        const QRect photo = inkedArea(sheets.first());
        // At 300 dots per inch, 75 pixels are a quarter of an inch and 2325 are 7.75 inches. The
        // photograph is 1600 by 1200, so its height is three quarters of its width: 2325 * 3 / 4 =
        // 1743.75, rounded to 1744.
        QVERIFY2(std::abs(photo.x() - 75) < 3 && std::abs(photo.y() - 75) < 3
                     && std::abs(photo.width() - 2325) < 9 && std::abs(photo.height() - 1744) < 9,
                 QTest::toString(photo));
    }

    void pages_data()
    {
        QTest::addColumn<int>("from"); // counted from the centerfold's first half
        QTest::addColumn<int>("to");
        QTest::addColumn<int>("sheets");
        QTest::newRow("both halves are one sheet") << 0 << 1 << 1;
        QTest::newRow("the second half stands for both") << 1 << 1 << 1;
        // Three pages are in the range, the one before the fold and its two halves, but the halves
        // share a sheet, hence 2.
        QTest::newRow("no empty sheet behind the last page") << -1 << 1 << 2;
    }
    void pages()
    {
        QFETCH(int, from);
        QFETCH(int, to);
        // The page is looked up before the command and asked for its number after it, so the range
        // fits the numbering that holds once it is a centerfold.
        IContent *const fold = page("C");
        m_window->pageCommands()->Centerfold(true, 2, 2);
        const int first = fold->getAuxData() + 1; // as the dialog counts
        Answers answers({[=](QWidget *dialog) {
            dialog->findChild<QAbstractButton *>("printRange")->click();
            dialog->findChild<QSpinBox *>("to")->setValue(first + to);
            dialog->findChild<QSpinBox *>("from")->setValue(first + from);
            static_cast<QDialog *>(dialog)->accept();
        }});
        m_window->pageCommands()->PrintAllPages();
        QVERIFY(answers.allAnswered());
        const QList<QImage> sheets = printedSheets();
        QTEST(int(sheets.size()), "sheets");
        // The count alone would also pass if a blank sheet stood in for a printed one.
        for (const QImage &sheet : sheets)
            QVERIFY(!inkedArea(sheet).isEmpty());
    }

    void lastPageFirst_data()
    {
        QTest::addColumn<QString>("printer");
        QTest::addColumn<QString>("set");
        QTest::addColumn<QString>("pages");
        QTest::newRow("print queue") << "photo"
                                     << "All Pages"
                                     << "ED";
        // D has an even number in the book but is first in the range D to E. Numbering within the
        // range would make E the even page.
        QTest::newRow("even pages are those of the book") << "photo"
                                                          << "Even Pages"
                                                          << "D";
        QTest::newRow("file") << "Print to File (PDF)"
                              << "All Pages"
                              << "ED";
    }
    void lastPageFirst()
    {
        QFETCH(QString, printer);
        QFETCH(QString, set);
        const int first = page("D")->getAuxData() + 1;
        Answers answers({[=, this](QWidget *dialog) {
            dialog->findChild<QComboBox *>("printers")->setCurrentText(printer);
            dialog->findChild<QLineEdit *>("filename")->setText(path("out.pdf"));
            dialog->findChild<QAbstractButton *>("printRange")->click();
            dialog->findChild<QSpinBox *>("to")->setValue(first + 1);
            dialog->findChild<QSpinBox *>("from")->setValue(first);
            dialog->findChild<QComboBox *>("pageSetCombo")->setCurrentText(set);
            dialog->findChild<QAbstractButton *>("reverse")->click();
            static_cast<QDialog *>(dialog)->accept();
        }});
        m_window->pageCommands()->PrintAllPages();
        QVERIFY(answers.allAnswered());
        QString pages;
        // The photograph covers the middle of the sheet. A hue of 180 gives 180 / 60 = 3, thus D;
        // rounding leaves almost 30 degrees for changes of colour in printing. The order of the
        // letters is the order of the sheets.
        for (const QImage &sheet : printedSheets()) {
            const double hue = sheet.pixelColor(sheet.rect().center()).hue();
            pages += QChar('A' + qRound(hue / HueStep));
        }
        QTEST(pages, "pages");
    }

    // The menu of an entry is about its page, not about the overview.
    void entryOfTheOverview()
    {
        CCustomFlipview *const book = m_window->bookView();
        book->ResetToContent({}, m_window->document()->overviewContent(), 0);
        CPageWidget *overview = nullptr;
        CPageWidget *right = nullptr;
        book->GetFaceWidgets(overview, right);
        // The active widget shows the overview, while the selected content is page D, as when the
        // menu of D's entry is open. PrintPage() has to go by the latter.
        m_window->pageCommands()->m_ActiveWidget = overview->host();
        CBatch::m_CurSelectedContent = page("D");
        Answers answers({press("Print")});
        m_window->pageCommands()->PrintPage();
        QVERIFY(answers.allAnswered());
        const QList<QImage> sheets = printedSheets();
        QCOMPARE(sheets.size(), 1);
        const QColor printed = sheets.first().pixelColor(sheets.first().rect().center());
        const QColor photo = QImage(m_folder.filePath("D.jpg")).pixelColor(0, 0);
        QVERIFY2(std::abs(printed.hue() - photo.hue()) < 5, qPrintable(printed.name()));
    }

    void setupKeepsThePaper()
    {
        // Letter in landscape differs from the A4 that photo() finds for the queue, so a dialog
        // falling back to the queue's paper would show.
        QPrinter printer(QPrinter::HighResolution);
        printer.setPageSize(QPageSize(QPageSize::Letter));
        printer.setPageOrientation(QPageLayout::Landscape);
        Answers answers({press("OK")});
        QVERIFY(askForPrinter(printer, PrinterDialog::Setup, m_window.get()));
        QVERIFY(answers.allAnswered());
        QCOMPARE(printer.pageLayout().pageSize().id(), QPageSize::Letter);
        QCOMPARE(printer.pageLayout().orientation(), QPageLayout::Landscape);
    }

    void refusedJob()
    {
        // The queue refuses jobs from here on and is not set back, so this slot has to stay the
        // last that prints.
        run("/usr/sbin/cupsreject", {"photo"});
        bool isTold = false;
        // The two answers are nested: the message opens while Print is being pressed, and after
        // its OK the first answer goes on to find the print dialog still open.
        Answers answers({[](QWidget *dialog) {
                             press("Print")(dialog);
                             QVERIFY(dialog->isVisible());
                             press("Cancel")(dialog);
                         },
                         [&](QWidget *message) {
                             isTold = qobject_cast<QMessageBox *>(message);
                             press("OK")(message);
                         }});
        m_window->SelectedImageFilePrint(m_folder.filePath("A.jpg"));
        QVERIFY(answers.allAnswered() && isTold);
    }
};

int main(int argc, char **argv)
{
    QTemporaryDir server;
    // Set before the application exists, so that CUPS calls in this process and the tools started
    // from it reach the private socket, not the system's scheduler.
    qputenv("CUPS_SERVER", server.filePath("s").toUtf8());
    EditorApplication app(argc, argv);
    PrintTest test(server.path());
    return QTest::qExec(&test, argc, argv);
}
#include "printtest.moc"
