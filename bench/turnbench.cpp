// How complete, even and sparing fast leafing is in an album of 2,000 photographs of 24 megapixels,
// and how soon its overview shows them all.
// turnbench [width height [speed [previews]]]; previews 0: photographs without the camera's own.
// QT_SCALE_FACTOR=2 shows it as on a screen of high resolution.

#include "bench/measure.h"
#include "content/ccontent.h"
#include "content/cidxwidget.h"
#include "content/cpagewidget.h"
#include "content/crepmenu.h"
#include "content/cthumbnail.h"
#include "content/generatedpages.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cpagewarp.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "pageeditor/pagetypes.h"
#include "platform/memory.h"
#include "tests/support/cameranotes.h"
#include "tests/support/files.h"

#include <QDir>
#include <QKeyEvent>
#include <QMainWindow>
#include <QPainter>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

#include <algorithm>
#include <cstdio>
#include <vector>

namespace
{

constexpr int Photographs = 12; // different ones
constexpr int Pages = 2000;

// Colourful everywhere, so that paper can be told from it, as hard to unpack as a real one, and
// with a camera's preview.
void writePhotograph(const QString &path, int number, bool hasPreview)
{
    QImage picture(6000, 4000, QImage::Format_RGB32);
    // A fixed seed for each number makes the pictures differ from one another, yet come out the
    // same in every run.
    QRandomGenerator random(number + 1);
    for (int y = 0; y < picture.height(); ++y) {
        auto *const row = reinterpret_cast<QRgb *>(picture.scanLine(y));
        for (int x = 0; x < picture.width(); ++x) {
            const int noise = int(random.generate() & 15);
            // The brightest possible values are 154, 101 and 141, a grey of about 125. That stays
            // well below the 200 from which showsEmptyPaper() takes a pixel for paper; brighter
            // colours here would spoil its count.
            row[x] = qRgb(40 + x / 60 + noise, 20 + number * 6 + noise, 60 + y / 60 + noise);
        }
    }
    picture.save(path, "JPEG", 92);
    if (hasPreview)
        writeFile(path, withCameraNotes(readFile(path), 1, picture.scaled(159, 106)));
}

QStringList makePhotographs(const QString &folder, bool havePreviews)
{
    // Twelve files are really written, and the other paths are links to them in turn: page 14
    // leads to picture 2. The album thus has 2000 different paths without the disc space or the
    // time for as many photographs.
    QStringList paths;
    for (int i = 0; i < Pages; ++i) {
        paths += QString("%1/%2.jpg").arg(folder).arg(i, 4, 10, QChar('0'));
        if (i < Photographs)
            writePhotograph(paths.last(), i, havePreviews);
        else
            QFile::link(paths[i % Photographs], paths.last());
    }
    return paths;
}

void fill(CCustomOpf &album, const QStringList &photographs)
{
    // The content is changed between Guard() and UnGuard(), with the kind of change set before the
    // guard ends.
    album.Guard();
    const auto addCover = [&](int place, const QString &side) {
        album.Guarded_AddContent(nullptr, place, photographs.first())
            ->AsObject()
            ->setPreferredSide(side);
    };
    addCover(0, "right");
    for (int page = 0; page < photographs.size(); ++page)
        album.Guarded_AddContent(album.GetMainContent(), page, photographs[page]);
    addCover(2, "left");
    album.SetStateChanges(CCustomOpf::NewMainContent);
    album.UnGuard();
}

// Highest amount of memory used since the last call, in MB.
long peakMemory()
{
    long peak = 0;
    QFile status("/proc/self/status");
    if (status.open(QIODevice::ReadOnly)) {
        // A line such as "VmHWM:   204800 kB" loses its name and unit, and 204800 / 1024 gives 200
        // MB. Where the system has no such file, the result stays 0.
        for (const QByteArray &line : status.readAll().split('\n')) {
            if (line.startsWith("VmHWM:"))
                peak = line.mid(6).trimmed().split(' ').first().toLong() / 1024;
        }
    }
    // Writing 5 sets the kernel's peak back to the present use. Without this, a later figure could
    // never be lower than an earlier one.
    QFile reset("/proc/self/clear_refs");
    if (reset.open(QIODevice::WriteOnly))
        reset.write("5");
    return peak;
}

// Until that moment or, if it comes sooner, until the condition holds.
template<typename Condition> void waitUntil(double end, const Condition &condition)
{
    QTimer wake; // so that the waiting takes no time from the loading
    wake.start(2);
    // The timer's events end the sleep about every 2 ms; without them a quiet program would miss
    // both the end and the condition.
    while (milliseconds() < end && !condition())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

void wait(int time)
{
    waitUntil(milliseconds() + time, [] { return false; });
}

// Whether the view shows empty paper where a photograph belongs, along a line through the pages.
bool showsEmptyPaper(CCustomFlipview &view)
{
    const CGeometry &book = view.bookGeometry();
    // One row of pixels at half height across both pages is enough, and it is cheap to paint for
    // every frame.
    const QRect line(book.bothPages.x(), book.bothPages.center().y(), book.bothPages.width(), 1);
    QImage picture(line.size(), QImage::Format_RGB32);
    view.render(&picture, {}, line, {});
    const auto *const row = reinterpret_cast<const QRgb *>(picture.constScanLine(0));
    int run = 0;
    for (int x = 0; x < picture.width(); ++x) {
        // Counts bright pixels in a row and starts again at a darker one. With pages 1000 wide,
        // the 251st in a row means empty paper; narrower bright strips, such as an edge, do not
        // count.
        run = qGray(row[x]) > 200 ? run + 1 : 0;
        if (run > book.pageWidth / 4)
            return true;
    }
    return false;
}

bool isComplete(CCustomFlipview &view)
{
    const BookSpread &spread = view.spread();
    // A side without a page, as beside a cover, counts as loaded, or the wait for it would last
    // until its time is up.
    const auto isLoaded = [&](int page) {
        return !spread.isInBook(page) || view.GetFlipdoc()->GetPage(page)->getImageLoaded();
    };
    return isLoaded(spread.left()) && isLoaded(spread.right());
}

void measure(CCustomFlipview &view, const char *name, int clicks, int jumpTo = -1)
{
    // Lets loading from the previous measurement settle. The call after it throws away the peak so
    // far, so that the figure printed below belongs to this run.
    wait(1000);
    peakMemory();
    std::vector<double> shown;
    int empty = 0;
    const auto refresh = view.renderer().onFrameShown;
    // The time is taken before the check for paper, so the cost of that check falls into the gap
    // before the next frame.
    view.renderer().onFrameShown = [&] {
        refresh();
        shown.push_back(milliseconds());
        empty += showsEmptyPaper(view);
    };
    const double start = milliseconds();
    for (int i = 0; i < clicks; ++i) {
        // Clicks are due at fixed times from the start, 0, 150, 300 ms and so on, so a late one
        // does not delay those after it. Eight of them take 1050 ms, less than one leaf's turn at
        // the default speed, and so the turns overlap.
        waitUntil(start + i * 150, [] { return false; });
        view.FlipOnePage(SIDE_Right);
    }
    if (jumpTo >= 0)
        view.FlipToPage(jumpTo);
    while (view.animator().isNavigating())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    const double landed = milliseconds();
    // Put back before the wait for the pages, so that frames shown at rest are not counted as part
    // of the turn.
    view.renderer().onFrameShown = refresh;
    // Gives up after five seconds; a printed time of about 5000 ms therefore means that the pages
    // may still be incomplete.
    waitUntil(landed + 5000, [&] { return isComplete(view); });
    if (shown.empty())
        return;

    double longest = 0;
    int late = 0;
    for (size_t i = 1; i < shown.size(); ++i) {
        longest = std::max(longest, shown[i] - shown[i - 1]);
        // The comparison adds 1 for a gap above 40 ms and 0 otherwise.
        late += shown[i] - shown[i - 1] > 40;
    }
    std::printf("%-14s %3zu frames, empty paper in %3.0f %%, longest gap %3.0f ms (%d over 40), "
                "first frame after %3.0f ms, complete %3.0f ms after landing, peak %ld MB\n",
                name, shown.size(), 100.0 * empty / double(shown.size()), longest, late,
                shown.front() - start, milliseconds() - landed, peakMemory());
    // Shows the line at once, even when the output goes to a pipe or file during this long run.
    std::fflush(stdout);
}

// What it costs to leaf through the album with an arrow key.
void measureHeldKey(CCustomFlipview &view)
{
    constexpr int Time = 25'000;
    view.ResetToPage(0);
    wait(1000);
    peakMemory();
    const double end = milliseconds() + Time;
    // The first press is a fresh one and the later ones are marked as repeats, as a keyboard sends
    // them while a key is held. With 30 ms between them, about 33 arrive in a second.
    for (bool repeats = false; milliseconds() < end; repeats = true) {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_Left, {}, {}, repeats);
        QCoreApplication::sendEvent(&view, &press);
        wait(30);
    }
    // The run began at page 0, so the page reached is also the number of pages passed.
    std::printf("held key       %d pages in %d s, peak %ld MB\n", view.spread().even(), Time / 1000,
                peakMemory());
    std::fflush(stdout);
}

void measureOverview(CCustomFlipview &view, CIndexOpf &album)
{
    // Counts the entries on both open pages: with true those that still need a picture, with false
    // all of them.
    const auto count = [&view](bool missing) {
        CPageWidget *left = nullptr;
        CPageWidget *right = nullptr;
        view.GetFaceWidgets(left, right);
        qsizetype sum = 0;
        for (const CPageWidget *page : {left, right}) {
            const auto *entries = page ? qobject_cast<CIdxWidget *>(page->host()) : nullptr;
            // While a side is not an overview page the answer is 1 for missing pictures, which
            // keeps the wait below from ending too early, and 0 for the total.
            if (!entries)
                return qsizetype(missing);
            for (const auto &entry : entries->entries())
                sum += !missing || static_cast<const CThumbnail *>(entry.get())->needsPicture();
        }
        return sum;
    };
    view.ResetToPage(0);
    wait(1000);
    album.SetThumbnail(true, 1);
    // Handles what the change of the album has set off before the clock starts.
    QCoreApplication::processEvents();
    const double start = milliseconds();
    view.ResetToPage(1);
    waitUntil(start + 60'000, [&] { return count(true) == 0; });
    std::printf("overview       %d pictures complete after %.0f ms\n", int(count(false)),
                milliseconds() - start);
}

} // namespace

int main(int argc, char **argv)
{
    returnDeletedPictures();
    CApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    // Place 0 is the program's own name, so the options start at 1. An absent one takes the
    // default; text that is no number becomes 0.
    const auto number = [&](int i, int other) {
        return arguments.size() > i ? arguments[i].toInt() : other;
    };
    CRepMenu commands;
    CApplication::m_RepMenu = &commands;
    CFlpClipBoard clipboard;
    g_pFlpClipBoard = &clipboard;
    ImageInitialization();
    OverviewInitialization();
    FlpInitialization();
    CApplication::m_app->StartLoadScheduler();
    {
        // Declared first and so destroyed last: the photographs stay on the disc until window and
        // album are gone.
        const QTemporaryDir folder;
        CIndexOpf album {nullptr};
        album.flipdoc()->flippingSpeed = number(3, 50); // a leaf takes 1200 ms
        album.flipdoc()->flippingSound = false;
        fill(album, makePhotographs(folder.path(), number(4, 1) != 0));
        QMainWindow window;
        CApplication::setMainWidget(&window);
        auto *const view = new CCustomFlipview;
        window.setCentralWidget(view);
        view->setFixedSize(number(1, 2560), number(2, 1340));
        window.show();
        wait(300);
        const double start = milliseconds();
        view->SetOpf(&album);
        view->ResetToPage(100);
        // Waits for both pages at the opening place, for a minute at most.
        waitUntil(start + 60'000, [&] { return isComplete(*view); });
        std::printf("opening        two photographs complete after %.0f ms\n",
                    milliseconds() - start);
        wait(2000);
        // Three runs of the same kind show how far the figures scatter.
        for (int i = 0; i < 3; ++i)
            measure(*view, "single turn", 1);
        for (int i = 0; i < 3; ++i)
            measure(*view, "eight clicks", 8);
        for (const int page : {700, 1200, 1700, 1100})
            measure(*view, "jump of 500", 0, page);
        // Page 0 is a real target, which is why measure() takes negative numbers for "no jump".
        measure(*view, "to the cover", 0, 0);
        measureHeldKey(*view);
        // Comes last, because it adds overview pages to the album and the earlier figures should
        // be without them.
        measureOverview(*view, album);
        view->CloseView();
    }
    CApplication::m_app->EndLoadScheduler();
    UnRegisterPageFactory();
}
