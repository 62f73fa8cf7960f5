/*
 * Checks what CFullScreen puts on the screen for a picture file, a page file and a file that
 * cannot be read. Each test writes its input to a temporary folder, names it with setUrl() and
 * then calls LoadAll(), in that order. The window is a static member that the tests share, so it
 * lives on from one to the next unless a test resets it. shown() finds the red area in a grab of
 * that window, which gives the place and size to compare.
 */
#include "content/cfullscreen.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"

#include <QScreen>
#include <QTemporaryDir>
#include <QTest>

class FullScreenTest : public QObject
{
    Q_OBJECT
    const QTemporaryDir m_folder;

    static QImage red(int width, int height)
    {
        QImage picture(width, height, QImage::Format_RGB32);
        picture.fill(Qt::red);
        return picture;
    }

    // The part of the screen that is red.
    static QRect shown()
    {
        QImage all = CFullScreen::m_FullScreen->grab().toImage();
        // Starts empty and grows to the smallest rectangle around the red pixels. It stays empty
        // if there are none.
        QRect found;
        for (int y = 0; y < all.height(); ++y) {
            for (int x = 0; x < all.width(); ++x) {
                if (all.pixelColor(x, y) == QColor(Qt::red))
                    found |= QRect(x, y, 1, 1);
            }
        }
        return found;
    }

private slots:
    // The static pointer would outlive the application object in main(), and a widget must be
    // destroyed before that.
    void cleanupTestCase() { CFullScreen::m_FullScreen.reset(); }

    void picture_data()
    {
        QTest::addColumn<QSize>("picture");
        QTest::addColumn<QSize>("expected");
        const QSize screen = QApplication::primaryScreen()->size();
        QTest::newRow("small: as it is") << QSize(31, 21) << QSize(31, 21);
        // Four times as wide as the screen, so the width decides the scale: on a screen 800 wide,
        // 3200 by 800 becomes 800 by 200.
        QTest::newRow("wide: fitted") << QSize(screen.width() * 4, screen.width())
                                      << QSize(screen.width(), screen.width() / 4);
    }
    void picture()
    {
        QFETCH(QSize, picture);
        QFETCH(QSize, expected);
        // The last suffix has to decide the kind of file. Taken for a page because of the ".flp",
        // the small picture would be enlarged as in pageFile().
        const QString path = m_folder.filePath("my.flp.png");
        QVERIFY(red(picture.width(), picture.height()).save(path));
        CFullScreen::setUrl(path);
        CFullScreen::LoadAll();
        QVERIFY(CFullScreen::m_FullScreen->isVisible());
        const QSize screen = QApplication::primaryScreen()->size();
        // The picture sits in the middle, with halves rounded down: 31 pixels on a screen 800 wide
        // start at (800 - 31) / 2 = 384.
        QCOMPARE(shown(),
                 QRect(QPoint((screen.width() - expected.width()) / 2,
                              (screen.height() - expected.height()) / 2),
                       expected));
        QTest::mouseClick(CFullScreen::m_FullScreen.get(), Qt::LeftButton);
        QVERIFY(!CFullScreen::m_FullScreen->isVisible());
        // A click hides the window but keeps the object, so the same file can be shown again
        // without another setUrl().
        CFullScreen::LoadAll();
        QVERIFY(CFullScreen::m_FullScreen->isVisible());
        QTest::keyClick(CFullScreen::m_FullScreen.get(), Qt::Key_Escape);
        QVERIFY(!CFullScreen::m_FullScreen->isVisible());
    }

    // Drawn as large as the screen, other than a small picture.
    void pageFile()
    {
        // The suffix is in capitals, so this also needs the file kind to be found whatever the
        // case. The page names its picture by a relative path, so both files go in one folder.
        const QString path = m_folder.filePath("page.FLP");
        QVERIFY(red(40, 30).save(m_folder.filePath("red.png")));
        QVERIFY(WriteWholeFile(path, R"(<FLP>
<HEAD>{width:40;height:30}</HEAD>
<IMG STYLE="left:0;top:0;width:40;height:30" SRC="red.png">
</FLP>
)"));
        CFullScreen::setUrl(path);
        CFullScreen::LoadAll();
        const QSize screen = QApplication::primaryScreen()->size();
        // The page keeps its 4 to 3 shape: on a screen of 1920 by 1080 it becomes 1440 by 1080.
        QCOMPARE(shown().size(), QSize(40, 30).scaled(screen, Qt::KeepAspectRatio));
    }

    void unreadableFileShowsNothing()
    {
        // Drops the window of earlier tests, so LoadAll() has to create one even for a missing
        // file, and leave it hidden.
        CFullScreen::m_FullScreen.reset();
        CFullScreen::setUrl(m_folder.filePath("missing.jpg"));
        CFullScreen::LoadAll();
        QVERIFY(!CFullScreen::m_FullScreen->isVisible());
    }
};

int main(int argc, char **argv)
{
    // Must come before any widget or screen is used, and outlives the test object because it is
    // declared first.
    CApplication application(argc, argv);
    FullScreenTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "cfullscreentest.moc"
