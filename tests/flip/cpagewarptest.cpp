/*
 * Checks the page-turning renderer by the pixels it leaves, first for a book at rest and then with
 * leaves in the air. The resting book is read from the renderer's own picture, the moving ones
 * from a grab of the window. The tests that draw frames by hand keep the order of a navigation:
 * enable the canvas, swap the back buffer, draw and show frames, restore the canvas, disable it.
 * Their leaves point to a picture that the test itself keeps alive.
 */
#include "tests/flip/teststage.h"

#include <QRandomGenerator>
#include <QScreen>
#include <QTest>
#include <QVBoxLayout>

// A stage below a tool bar, as in the main window.
struct Window : QWidget {
    Window()
    {
        auto *const layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 50, 0, 0);
        layout->addWidget(stage);
        resize(700, 500);
        // Showing the window gives the stage its size and with it the measures of the book, so
        // this has to come before open(), which draws with them.
        show();
        stage->open(7);
        QCoreApplication::processEvents();
    }

    // What has really been painted.
    QImage screenPicture() const
    {
        return screen()->grabWindow(winId()).toImage().convertToFormat(QImage::Format_RGB32);
    }

    TestStage *const stage = new TestStage;
};

class PagewarpTest : public QObject
{
    Q_OBJECT
private slots:
    void restingBook()
    {
        TestStage stage;
        stage.resize(800, 600);
        stage.show();
        stage.open(7);
        const QImage book = stage.renderer.bookPicture();
        const auto isFilled = [&book](QRect area, QRgb colour) {
            for (int y = area.top(); y <= area.bottom(); ++y) {
                for (int x = area.left(); x <= area.right(); ++x) {
                    if (book.pixel(x, y) != colour)
                        return false;
                }
            }
            return true;
        };
        // These rectangles include both of their corners. At 800x600 the pages begin at x 24 and
        // 401, are 377 wide and fill the rows 15 to 569, so the strips are one pixel thick and lie
        // on or right beside the rims of the pages.
        QVERIFY(isFilled({QPoint(25, 15), QPoint(400, 15)}, 0xFF202020));
        QVERIFY(isFilled({QPoint(402, 15), QPoint(777, 15)}, 0xFF202020));
        QVERIFY(isFilled({QPoint(24, 15), QPoint(24, 569)}, 0xFF000000));
        QVERIFY(isFilled({QPoint(778, 15), QPoint(778, 569)}, 0xFF000000));
        QVERIFY(isFilled({QPoint(24, 570), QPoint(777, 570)}, 0xFF000000));
        QVERIFY(isFilled({QPoint(401, 15), QPoint(401, 569)}, 0xFF7D7D7D));

        const QSize page(377, 555);
        // Skips the first row and column of a page, where the border lines lie; the rest must
        // equal the painted page pixel for pixel.
        const QRect inside(1, 1, 376, 554);
        QCOMPARE(book.copy(inside.translated(24, 15)), TestStage::page(7, page).copy(inside));
        QCOMPARE(book.copy(inside.translated(401, 15)), TestStage::page(8, page).copy(inside));
    }

    // Frames restore and paint only what has changed: that must look like drawing everything.
    void framesLeaveNothingBehind()
    {
        Window window;
        Window reference;
        const CurlBook &book = window.stage->renderer.book();
        const LeafPicture page {TestStage::page(3, {book.pageWidth, book.pageHeight}), {}};
        const int range = book.range();
        for (Window *each : {&window, &reference}) {
            each->stage->renderer.EnableFlipCanvas();
            each->stage->renderer.SwapBackBuffer();
            each->stage->renderer.setStopped(true); // no waiting for the screen
        }
        QRandomGenerator random(7);
        for (int frame = 0; frame < 150; ++frame) {
            QList<int> positions;
            // Makes one to four leaves. About a quarter of them get a place within two steps of
            // the middle, where a leaf is at its narrowest.
            for (int i = random.bounded(4); i >= 0; --i)
                positions.append(random.bounded(4) == 0 ? range / 2 + random.bounded(-2, 3)
                                                        : random.bounded(range + 1));
            std::sort(positions.begin(), positions.end());
            const auto middle = std::upper_bound(positions.begin(), positions.end(), range / 2);
            // With a range of 800, sorted places 100, 400, 500, 700 become 100, 400, 700, 500. The
            // middle itself counts to the left side.
            std::reverse(middle, positions.end()); // the lowest leaf of each side first
            std::vector<CPagewarp::Leaf> leaves;
            for (int position : positions)
                leaves.push_back({&page, position, random.bounded(3) == 0 ? random.bounded(9) : 0});

            reference.stage->RedrawBase(); // so that the next frame is drawn whole
            for (Window *each : {&window, &reference}) {
                each->stage->renderer.DrawFrame(leaves);
                each->stage->renderer.ShowFrame();
                // Delivers what has been posted to the renderer, so that the grab below does not
                // come too early.
                QCoreApplication::sendPostedEvents(&each->stage->renderer);
            }
            const QImage shown = window.screenPicture();
            const QImage expected = reference.screenPicture();
            if (shown != expected) {
                shown.save("shown.png");
                expected.save("expected.png");
            }
            QVERIFY2(shown == expected, qPrintable(QString("frame %1").arg(frame)));
        }
        for (Window *each : {&window, &reference}) {
            each->stage->renderer.RestoreCanvas();
            each->stage->renderer.DisableFlipCanvas();
        }
    }

    // A leaf rises above the view, over the tool bar, and leaves it as it was.
    void leafShowsAboveTheView()
    {
        Window window;
        const QImage before = window.screenPicture();
        CPagewarp &renderer = window.stage->renderer;
        const LeafPicture page {
            TestStage::page(3, {renderer.book().pageWidth, renderer.book().pageHeight}), {}};
        renderer.EnableFlipCanvas();
        renderer.SwapBackBuffer();
        renderer.setStopped(true);
        renderer.DrawFrame({{&page, renderer.book().range() * 3 / 5, 0}});
        renderer.ShowFrame();
        QCoreApplication::sendPostedEvents(&renderer);
        const QRect toolBar(0, 0, window.width(), 50);
        // Without this the last comparison would prove little: the leaf must really have covered
        // part of the bar.
        QVERIFY(window.screenPicture().copy(toolBar) != before.copy(toolBar));

        renderer.RestoreCanvas();
        renderer.DisableFlipCanvas();
        window.stage->update();
        QCoreApplication::processEvents();
        QCOMPARE(window.screenPicture(), before);
    }
};
QTEST_MAIN(PagewarpTest)
#include "cpagewarptest.moc"
