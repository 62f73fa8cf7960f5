// An album's road to another computer: onto a CD project, burned, read back, and started there as a
// person would, on a display of its own.

#include "album/copfbook.h"
#include "album/copffile.h"
#include "album/copfpage.h"
#include "cdbuilder/project/cdfolder.h"
#include "cdbuilder/project/cimplcindral.h"
#include "platform/discburner.h"
#include "tests/support/files.h"
#include "tests/support/metafile.h"

#include <QApplication>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QProcess>
#include <QScreen>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

// Both tests run on the display that main() starts. The viewer is a process of its own there, so
// it is judged from outside: by the pixels on the screen, its entries under /proc, its exit code
// and the files it leaves behind.
class DiscTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;

    QString path(const QString &name) const { return m_folder.filePath(name); }

    // Much of the screen has that colour, give or take a shadow.
    static bool isShown(const QColor &colour)
    {
        const QImage screen = QGuiApplication::primaryScreen()->grabWindow(0).toImage();
        // Every eighth pixel both ways gives 160 x 100 samples on the 1280 x 800 display; more
        // than 200 of these 16000 must match.
        int found = 0;
        for (int y = 0; y < screen.height(); y += 8) {
            for (int x = 0; x < screen.width(); x += 8) {
                const QColor pixel = screen.pixelColor(x, y);
                // A grey pixel has the hue -1, which is within 8 of red's 0, so the saturation has
                // to rule it out.
                found += pixel.saturation() > 150 && std::abs(pixel.hue() - colour.hue()) < 8;
            }
        }
        return found > 200;
    }
    static void press(const QString &key) { QProcess::execute("xdotool", {"key", key}); }
    // On a busy computer the window may miss a key.
    static bool turnTo(const QColor &page, const QString &key = "Right")
    {
        // 15 presses with up to 4 seconds each make a minute at most. The key comes before the
        // look at the screen, so even a page already in view is turned away from.
        for (int i = 0; i < 15; ++i) {
            press(key); // one leaf
            if (QTest::qWaitFor([&] { return isShown(page); }, 4000))
                return true;
        }
        QGuiApplication::primaryScreen()->grabWindow(0).save("disctest.png");
        qWarning("The screen is in disctest.png");
        return false;
    }

private slots:
    // Another file of the same name may have higher lines.
    void fontsKeepTheirLines()
    {
        const auto heights = [] {
            QList<qreal> heights;
            for (const char *family : {"Times", "Helvetica", "Courier", "Arial"}) {
                for (const bool isBold : {false, true}) {
                    QFont font(family, 28);
                    font.setBold(isBold);
                    heights += QFontMetricsF(font).lineSpacing();
                }
            }
            return heights;
        };
        // Measured before the disc's fonts come in, because fonts and substitutions stay for the
        // rest of the process.
        const QList<qreal> expected = heights();
        const QDir fonts(QCoreApplication::applicationDirPath()
                         + "/AlbumCD/LorvaneCD/LorvaneCD/fonts");
        // With an empty folder nothing would change and the comparison below would prove nothing.
        QVERIFY(!fonts.isEmpty());
        for (const QString &file : fonts.entryList(QDir::Files)) {
            const int font = QFontDatabase::addApplicationFont(fonts.filePath(file));
            for (const QString &family : QFontDatabase::applicationFontFamilies(font)) {
                // The part of the file name before the first dash lists the families it stands in
                // for, parted by commas: "A,B-Bold.ttf" would replace both A and B.
                for (const QString &name : file.section('-', 0, 0).split(','))
                    QFont::insertSubstitution(name, family);
            }
        }
        QCOMPARE(heights(), expected);
    }

    void albumOnAnotherComputer()
    {
        const QColor colours[] {Qt::red, Qt::yellow, Qt::green, Qt::blue};
        const QByteArray place = "<IMG STYLE=\"TOP:0;LEFT:0;WIDTH:200;HEIGHT:300\" SRC=";
        // The last page lays the blue picture over the red one and crops it with the mask, so both
        // colours are to be seen there.
        writeFile(path("3.flp"),
                  "<HEAD><STYLE>{WIDTH:200;HEIGHT:300;}</STYLE></HEAD>\n" + place + "\"0.png\">\n"
                      + place + "\"3.png\" CROP-FILE=\"mask.emf\">\n");
        writeFile(path("mask.emf"), makeMetafile());
        CopfBook book;
        for (int i = 0; i < 4; ++i) {
            const QString name = QString::number(i) + (i < 3 ? ".png" : ".flp");
            // 3.png is made as well, although page 3 refers to 3.flp, because that file shows it.
            makePicture(path(QString::number(i) + ".png"), {200, 300}, colours[i]);
            CopfPage *page = book.newOpfPage(-1);
            page->setAttribute("href", name);
            page->setAttribute("media-type", "application/x-flp");
        }
        CopfFile(&book).SaveToOpf(path("Нева.opf"));

        QCOMPARE(MakeCdFolder(m_folder.path()), QString());
        CImplCindral shelf(nullptr);
        QVERIFY(shelf.NewShelf(path("AlbumCD/LorvaneCD"), 4, 4));
        QCOMPARE(shelf.AddAlbumToShelf(path("Нева.opf")), "Нева");
        CShelfInfo settings = shelf.settings();
        // The pictures are to lie enciphered on the disc; the last check of this test looks for
        // plain copies that the viewer might leave.
        settings.m_CDInfo.m_bEncryptAll = true;
        QVERIFY(shelf.changeOptions(*shelf.albums()[0], settings, {}));

        DiscBurner burner;
        QSignalSpy burned(&burner, &DiscBurner::finished);
        burner.start("stdio:" + path("disc.iso"), shelf.cdFolder(), "Albums");
        QVERIFY(burned.wait(120'000));
        QVERIFY(burned[0][0].toBool());
        // From here on the viewer can find the album only in what was burned.
        QDir(path("AlbumCD")).removeRecursively();
        // For xorriso "stdio:" names an ordinary file in place of a drive, and osirrox permits
        // copying out of the image.
        QCOMPARE(QProcess::execute("xorriso",
                                   {"-osirrox", "on", "-indev", "stdio:" + path("disc.iso"),
                                    "-extract", "/", path("disc")}),
                 0);

        QProcess viewer;
        QProcessEnvironment home = QProcessEnvironment::systemEnvironment();
        QDir().mkdir(path("home"));
        home.insert("HOME", path("home"));
        // The cache lies outside the home folder, so its files do not turn up in the list checked
        // at the end.
        home.insert("XDG_CACHE_HOME", path("cache")); // fonts
        // main() set this for the test itself; the viewer has to manage without it.
        home.remove("QT_QPA_PLATFORM");
        // Without this variable, settings go to .config below HOME, where the last check expects
        // them.
        home.remove("XDG_CONFIG_HOME");
        viewer.setProcessEnvironment(home);
        viewer.start(path("disc/Soreth.app"), QStringList());
        // It opens by itself, perhaps before anybody has seen the cover.
        QTRY_VERIFY_WITH_TIMEOUT(isShown(colours[1]) && isShown(colours[2]), 90'000);

        // All but the plainest libraries are the disc's own.
        const auto libraries = [&viewer] {
            // Read anew at each call, since a process can map further libraries while it runs.
            return readFile(QString("/proc/%1/maps").arg(viewer.processId()));
        };
        QVERIFY(libraries().contains("/LorvaneCD/lib/libQt6Core.so.6"));
        // The blank before /usr ties the match to the start of a path in the map.
        for (const char *foreign : {" /usr/lib/x86_64-linux-gnu/libQt6", "/qt6/plugins/"})
            QVERIFY2(!libraries().contains(foreign), foreign);

        // There a page is printed to a file, and not beside the albums.
        QCOMPARE(QFile::symLinkTarget(QString("/proc/%1/cwd").arg(viewer.processId())),
                 QFileInfo(path("home")).canonicalFilePath());

        // The book lies open at pages 1 and 2. One leaf back comes the red page, then two leaves
        // forward the blue one. Red is looked for at the front first, because the last page shows
        // it too.
        QVERIFY(turnTo(colours[0], "Left"));
        QVERIFY(turnTo(colours[1]));
        QVERIFY(turnTo(colours[3]));
        QTRY_VERIFY(isShown(colours[0])); // where the other is cut out
        // Asked only now, after the page with the EMF mask has been drawn.
        QVERIFY(libraries().contains("/LorvaneCD/lib/libemf2svg.so.1"));
        press("alt+F4");
        QVERIFY(viewer.waitForFinished(30'000));
        QCOMPARE(viewer.exitStatus(), QProcess::NormalExit);
        QCOMPARE(viewer.exitCode(), 0);
        // Above all no readable copy of a picture.
        QCOMPARE(filesBelow(path("home")).keys(), QStringList(".config/Quorvex.ini"));
    }
};

// Returns the first line the program prints, without its line end. That line is also the sign that
// the program is up, so what depends on it can start afterwards; without any output the whole test
// run is aborted.
static QByteArray start(QProcess &program, const QString &name, const QStringList &arguments)
{
    program.start(name, arguments);
    if (!program.waitForReadyRead())
        qFatal("%s does not start", qPrintable(name));
    return program.readLine().trimmed();
}

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    qputenv("HOME", home.path().toUtf8());
    qputenv("XDG_RUNTIME_DIR", home.path().toUtf8());
    QProcess display;
    QProcess windowManager;
    // With -displayfd 1 Xvfb picks a free display and prints its number: "5" becomes ":5". It must
    // be in the environment before openbox and the application start, as both read it from there.
    qputenv("DISPLAY",
            ':' + start(display, "Xvfb", {"-displayfd", "1", "-screen", "0", "1280x800x24"}));
    qputenv("QT_QPA_PLATFORM", "xcb");
    start(windowManager, "openbox", {"--startup", "echo ready"});
    int result = 1;
    {
        // The block destroys the application while its display still exists. An X client that
        // loses its server is normally ended on the spot, and the result would be lost.
        const QApplication app(argc, argv);
        DiscTest test;
        result = QTest::qExec(&test, argc, argv);
    }
    for (QProcess *process : {&windowManager, &display}) {
        process->terminate();
        process->waitForFinished();
    }
    return result;
}
#include "disctest.moc"
