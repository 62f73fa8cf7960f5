// What turning leaves cost at 2560 x 1440. Prints figures as ratios to a plain copy of the window's
// pixels in the same run, and how evenly the frames of whole turns reach the screen.

#include "bench/measure.h"
#include "content/crepmenu.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cpagewarp.h"
#include "flip/cprestreamer.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "tests/flip/testalbum.h"

#include <QMainWindow>
#include <QMouseEvent>
#include <QToolBar>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

namespace
{

constexpr QSize ViewSize(2560, 1440);
constexpr int Speed = 50; // a leaf takes 1200 ms

// Of this thread alone: what else runs on the machine does not count.
double processorTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    // Both parts become milliseconds: 2 s and 500,000,000 ns give 2000 + 500 = 2500.
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Takes its own copy, because nth_element reorders the values. They must not be empty. An even
// number gives the upper of the two middle ones: of four values, the third smallest.
double median(std::vector<double> values)
{
    std::nth_element(values.begin(), values.begin() + ptrdiff_t(values.size() / 2), values.end());
    return values[values.size() / 2];
}

// Draws a turn in 71 steps, five times over, which gives 355 samples for each figure. The plain
// copy is timed anew before every frame, so that both sides of the ratio meet the same state of
// the machine. The medians keep single outliers from deciding; mean and longest are printed to
// show them.
void frameCost(CPagewarp &renderer, const char *name, int leaves, int extraLeaves)
{
    const int range = renderer.book().range();
    LeafPicture page;
    page.page = QImage(renderer.book().pageWidth, renderer.book().pageHeight, QImage::Format_RGB32);
    page.page.fill(Qt::yellow);
    QImage source(ViewSize, QImage::Format_RGB32);
    QImage target(ViewSize, QImage::Format_RGB32);
    source.fill(Qt::red);
    target.fill(Qt::blue);

    // The canvas must be set up before the first DrawFrame(); the three calls behind the loops
    // take this back in reverse.
    renderer.EnableFlipCanvas();
    renderer.SwapBackBuffer();
    renderer.setStopped(true); // no waiting for the screen
    std::vector<double> copies;
    std::vector<double> drawings;
    std::vector<double> clock; // helpers draw, too
    std::vector<double> frames;
    constexpr int Steps = 72;
    for (int round = 0; round < 5; ++round) {
        for (int step = 1; step < Steps; ++step) {
            const double start = processorTime();
            std::memcpy(target.bits(), source.constBits(), size_t(source.sizeInBytes()));
            copies.push_back(processorTime() - start);

            std::vector<CPagewarp::Leaf> shown;
            std::vector<CPagewarp::Leaf> right;
            for (int i = 0; i < leaves; ++i) {
                // The leaves move from the right end of the range to the left, a fourteenth apart
                // and centred on the middle one. With a range of 1008, three leaves and step 36,
                // the places are 504 - 72, 504 and 504 + 72. At the start and end of a turn some
                // fall outside and are left out.
                const int position = range - range * step / Steps + (i - leaves / 2) * range / 14;
                if (position > 0 && position < range)
                    (position > range / 2 ? right : shown)
                        .push_back({&page, position, extraLeaves});
            }
            // Within each half the leaf nearest the middle comes last: the left half runs upwards,
            // the right half is appended backwards. Places 432, 504 and 576 of 1008 stay in the
            // order 432, 504, then 576, since exactly half counts as left.
            shown.insert(shown.end(), right.rbegin(), right.rend());
            const double begin = milliseconds();
            const double before = processorTime();
            renderer.DrawFrame(shown);
            clock.push_back(milliseconds() - begin);
            drawings.push_back(processorTime() - before);
            renderer.ShowFrame();
            // Delivers the waiting paint event here and now, so that its cost falls into this
            // frame's figure. That figure starts where the drawing's does and therefore contains
            // it.
            QCoreApplication::sendPostedEvents(&renderer); // paints it
            frames.push_back(processorTime() - before);
        }
    }
    renderer.setStopped(false);
    renderer.RestoreCanvas();
    renderer.DisableFlipCanvas();

    const double copy = median(copies);
    double sum = 0;
    for (double frame : frames)
        sum += frame;
    std::printf("%-22s copy %.2f ms; frame, in copies: drawing %.2f (by the clock %.2f), with "
                "painting %.2f "
                "(mean %.2f, longest %.2f)\n",
                name, copy, median(drawings) / copy, median(clock) / copy, median(frames) / copy,
                sum / double(frames.size()) / copy,
                *std::max_element(frames.begin(), frames.end()) / copy);
}

void waitForRest(CCustomFlipview &view)
{
    // Sleeps until an event arrives, and relies on the running turn to send some.
    while (view.animator().isNavigating())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

void waitForPages(CCustomFlipview &view)
{
    const double end = milliseconds() + 10'000;
    const CCache &next = view.prestreamer().secondaryCache();
    // The count is tested first, so GetPage(9) is asked only when there are ten pages. After ten
    // seconds the run goes on regardless.
    while (milliseconds() < end && (next.count() < 10 || !next.GetPage(9)->getImageLoaded()))
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
}

// Starts with a mouse click on a page, or with a jump.
void wholeTurn(CCustomFlipview &view, const char *name, _ESide side, int jumpTo = -1)
{
    // Loading still under way would otherwise be counted as work of the turn.
    waitForPages(view);
    std::vector<double> shown;
    double work = 0; // until the first frame
    // The view's own handler is kept and called first, since the view depends on it. It must be
    // put back before this function ends, because the replacement refers to local variables.
    const auto refresh = view.renderer().onFrameShown;
    view.renderer().onFrameShown = [&] {
        refresh();
        if (shown.empty())
            work = processorTime() - work;
        shown.push_back(milliseconds());
    };
    const double click = milliseconds();
    work = processorTime();
    // A click lands in the centre of the page on the given side; for a jump the side has no
    // effect.
    if (jumpTo < 0) {
        const CGeometry &book = view.bookGeometry();
        const QPointF point = (side == SIDE_Left ? book.leftPage : book.rightPage).center();
        QMouseEvent press(QEvent::MouseButtonPress, point, view.mapToGlobal(point), Qt::LeftButton,
                          Qt::LeftButton, {});
        QCoreApplication::sendEvent(&view, &press);
    } else {
        view.FlipToPage(jumpTo);
    }
    waitForRest(view);
    const double end = milliseconds();
    view.renderer().onFrameShown = refresh;
    // Without a frame there is no front() or back() to read.
    if (shown.empty())
        return;

    double longest = 0;
    for (size_t i = 1; i < shown.size(); ++i)
        longest = std::max(longest, shown[i] - shown[i - 1]);
    std::printf("%-22s %zu frames in %.0f ms, longest gap %.1f ms, first frame after %.1f ms "
                "(%.1f ms of work), at rest %.1f ms after the last\n",
                name, shown.size(), shown.back() - shown.front(), longest, shown.front() - click,
                work, end - shown.back());
}

} // namespace

int main(int argc, char **argv)
{
    CApplication application(argc, argv);
    CRepMenu commands;
    CApplication::m_RepMenu = &commands;
    RegisterFactory(std::make_unique<TestPageFactory>());
    // Pages are loaded from here on, so the scheduler runs before the album is shown. The inner
    // block makes window and album go before it is ended.
    CApplication::m_app->StartLoadScheduler();
    {
        CCustomOpf album;
        album.flipdoc()->flippingSpeed = Speed;
        album.flipdoc()->flippingSound = false;
        fillAlbum(album, 40);
        QMainWindow window;
        CApplication::setMainWidget(&window);
        // A tool bar gives the window something besides the view, as in normal use.
        window.addToolBar("Tools")->setFixedHeight(60);
        // The window owns the view and is destroyed before the album, which it was declared after.
        auto *const view = new CCustomFlipview;
        window.setCentralWidget(view);
        view->setFixedSize(ViewSize);
        window.show();
        view->SetOpf(&album);
        QCoreApplication::processEvents();
        view->ResetToPage(20);
        waitForPages(*view);

        wholeTurn(*view, "first turn", SIDE_Right);
        frameCost(view->renderer(), "one leaf", 1, 0);
        frameCost(view->renderer(), "three leaves", 3, 0);
        frameCost(view->renderer(), "one thick leaf", 1, 8);
        wholeTurn(*view, "turn forward", SIDE_Right);
        wholeTurn(*view, "turn back", SIDE_Left);
        wholeTurn(*view, "jump of three leaves", SIDE_Right, 26);
        // Starts at 26, where the last jump landed: twelve pages back, two to a leaf, are six
        // leaves.
        wholeTurn(*view, "jump of six leaves", SIDE_Right, 14);
        view->CloseView();
    }
    CApplication::m_app->EndLoadScheduler();
    UnRegisterPageFactory();
}
