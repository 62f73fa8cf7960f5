// What turning leaves cost at 2560 x 1440. Prints figures as ratios to a plain copy of the window's
// pixels in the same run, and how evenly the frames of whole turns reach the screen.

#include "tests/flip/teststage.h"

#include <QApplication>
#include <QVBoxLayout>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <vector>

namespace
{

constexpr QSize ViewSize(2560, 1440);
constexpr int ToolBarHeight = 60;
constexpr int Duration = 1200; // ms: the default speed

double milliseconds()
{
    using namespace std::chrono;
    return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}

// Of this thread alone: what else runs on the machine does not count.
double processorTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

double median(std::vector<double> values)
{
    std::nth_element(values.begin(), values.begin() + ptrdiff_t(values.size() / 2), values.end());
    return values[values.size() / 2];
}

void frameCost(TestStage &stage, const char *name, int leaves, int extraLeaves)
{
    CPagewarp &renderer = stage.renderer;
    const int range = renderer.book().range();
    const QImage page = TestStage::page(3, {renderer.book().pageWidth, renderer.book().pageHeight});
    QImage source(ViewSize, QImage::Format_RGB32);
    QImage target(ViewSize, QImage::Format_RGB32);
    source.fill(Qt::red);
    target.fill(Qt::blue);

    renderer.EnableFlipCanvas();
    renderer.setStopped(true); // no waiting for the screen
    std::vector<double> copies;
    std::vector<double> drawings;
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
                const int position = range - range * step / Steps + (i - leaves / 2) * range / 14;
                if (position > 0 && position < range)
                    (position > range / 2 ? right : shown)
                        .push_back({&page, position, extraLeaves});
            }
            shown.insert(shown.end(), right.rbegin(), right.rend());
            const double before = processorTime();
            renderer.DrawFrame(shown);
            drawings.push_back(processorTime() - before);
            renderer.ShowFrame();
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
    std::printf(
        "%-22s copy %.2f ms; frame, in copies: drawing %.2f, with painting %.2f (mean %.2f, "
        "longest %.2f)\n",
        name, copy, median(drawings) / copy, median(frames) / copy,
        sum / double(frames.size()) / copy, *std::max_element(frames.begin(), frames.end()) / copy);
}

void wholeTurn(TestStage &stage, const char *name, int leaves, bool asOne)
{
    std::vector<double> shown;
    const auto refresh = stage.renderer.onFrameShown;
    stage.renderer.onFrameShown = [&] {
        refresh();
        shown.push_back(milliseconds());
    };
    const double click = milliseconds();
    stage.turn(leaves, asOne, Duration);
    while (stage.animator.isNavigating())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    const double end = milliseconds();
    stage.renderer.onFrameShown = refresh;

    double longest = 0;
    for (size_t i = 1; i < shown.size(); ++i)
        longest = std::max(longest, shown[i] - shown[i - 1]);
    std::printf("%-22s %zu frames in %.0f ms, longest gap %.1f ms, first frame after %.1f ms, "
                "at rest %.1f ms after the last\n",
                name, shown.size(), shown.back() - shown.front(), longest, shown.front() - click,
                end - shown.back());
}

} // namespace

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QWidget window;
    auto *const layout = new QVBoxLayout(&window);
    layout->setContentsMargins(0, ToolBarHeight, 0, 0);
    auto *const stage = new TestStage(&window);
    layout->addWidget(stage);
    window.resize(ViewSize + QSize(0, ToolBarHeight));
    window.show();
    stage->open(11);
    QCoreApplication::processEvents();

    frameCost(*stage, "one leaf", 1, 0);
    frameCost(*stage, "three leaves", 3, 0);
    frameCost(*stage, "one thick leaf", 1, 8);
    stage->turn(1, false, 100); // the pages are loaded, as in a book that is being read
    while (stage->animator.isNavigating())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    stage->turn(-1, false, 100);
    while (stage->animator.isNavigating())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    wholeTurn(*stage, "turn forward", 1, false);
    wholeTurn(*stage, "turn back", -1, false);
    wholeTurn(*stage, "jump of three leaves", 3, false);
    wholeTurn(*stage, "jump of eight leaves", 8, true);
}
