// Draws all pictures that the programs need and no photographer took, during the build:
//     artist DATA-FOLDER PICTURES-FOLDER
// The first folder gets the files that the programs read at run time, the second one the
// pictures to be built into them, with a list for the resource compiler.

#include "bookpictures.h"
#include "flipsound.h"
#include "scenes.h"
#include "shelves.h"
#include "signs.h"

#include <QDir>
#include <QFile>
#include <QGuiApplication>

#include <atomic>
#include <cstdio>
#include <functional>
#include <thread>
#include <vector>

namespace
{
// Set from several threads and never cleared, so one failure is enough to make the exit code 1.
std::atomic<bool> hasFailed = false;

// Reports a failure and carries on, so that a single run lists every file that could not be
// written.
void check(bool isWritten, const QString &path)
{
    if (isWritten)
        return;
    std::fprintf(stderr, "artist: cannot write %s\n", qPrintable(path));
    hasFailed = true;
}

void write(const QByteArray &content, const QString &path)
{
    QFile file(path);
    // The write is tried only after a successful open, and a partial write counts as a failure
    // too.
    check(file.open(QIODevice::WriteOnly) && file.write(content) == content.size(), path);
}

// The list names the files without a folder, because it is stored beside them. A picture whose
// saving failed is still listed, but by then hasFailed is set.
void writeBuiltIn(const QDir &folder)
{
    const QMap<QString, QImage> pictures = builtInPictures();
    QByteArray list = "<RCC><qresource prefix=\"/pictures\">\n";
    for (auto it = pictures.cbegin(); it != pictures.cend(); ++it) {
        const QString name = it.key() + ".png";
        check(it.value().save(folder.filePath(name)), name);
        list += "<file>" + name.toUtf8() + "</file>\n";
    }
    write(list + "</qresource></RCC>\n", folder.filePath("pictures.qrc"));
}
} // namespace

int main(int argc, char *argv[])
{
    // Must come before the application object, which chooses its platform when constructed. With
    // it the drawing needs no display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    if (argc != 3) {
        std::fprintf(stderr, "usage: artist DATA-FOLDER PICTURES-FOLDER\n");
        return 2;
    }
    const QDir data(argv[1]), pictures(argv[2]);
    // mkpath also creates missing parents and accepts folders that exist. This has to precede the
    // jobs, as saving a picture does not create its folder.
    for (const char *folder :
         {"res", "System", "Template/Theme", "Vad Uziride/vaduziride_opf_files"})
        check(data.mkpath(folder), folder);
    check(pictures.mkpath("."), pictures.path());

    // Jobs are only collected at first; nothing is drawn until the helpers start. From then on the
    // list must not change, because they read it without a lock.
    std::vector<std::function<void()>> jobs;
    const auto add = [&](const QString &name, const std::function<QImage()> &draw) {
        const QString path = data.filePath(name);
        // Path and function are copied into the job, which runs long after this call has returned.
        // The suffix of the path selects the file format.
        jobs.emplace_back([path, draw] { check(draw().save(path, nullptr, 90), path); });
    };
    add("System/CenterfoldPage.jpg", centerfoldPage);
    add("System/LeftPage.jpg", leftPage);
    add("System/RightPage.jpg", rightPage);
    add("System/AlbumBackground.jpg", tableTop);
    add("System/FrontCover.jpg", [] { return frontCover("Default"); });
    add("System/BackCover.jpg", [] { return backCover("Default"); });
    for (const QString theme :
         {"Default", "Beige", "Flowery", "Fur", "Metallic", "Purple", "Techno", "Wrigger"}) {
        // The theme is captured by value, as the loop variable is gone when the job runs.
        add("Template/cf" + theme + ".jpg", [theme] { return frontCover(theme); });
        add("Template/cb" + theme + ".jpg", [theme] { return backCover(theme); });
    }
    const auto sheets = textures();
    for (auto it = sheets.cbegin(); it != sheets.cend(); ++it)
        add("Template/Theme/" + it.key() + ".jpg", it.value());
    const QString sample = SampleAlbum + "/vaduziride_opf_files/";
    add(sample + "front.jpg", [] { return frontCover(SampleAlbum); });
    add(sample + "back.jpg", [] { return backCover(SampleAlbum); });
    add(sample + "Stamp.png", postageStamp);
    add("System/invpage.bmp", unreadablePage);
    add("System/errorimage.bmp", missingPicture);
    add("System/MacLVPro About.jpg", aboutPicture);
    add("res/Mac Cindral About.jpg", cdBuilderAboutPicture);
    add("res/CDLogo.jpg", cdLogo);
    add("System/PanelBack.bmp", shelfPanel);
    add("res/Splash.bmp", splashPicture);
    add("res/Portrait.jpg", portraitPicture);
    add("System/ImgWM.bmp", watermarkPicture);
    for (int style = 1; style <= ShelfStyles; ++style) {
        const QString path = data.filePath(QString("System/Shelf%1.tmb").arg(style));
        jobs.emplace_back([path, style] { write(shelfStyle(style), path); });
    }

    // Hands out the jobs: the atomic increment gives each index to one helper, and a helper ends
    // once its index is past the list. Slow pictures therefore do not hold up a fixed share of the
    // others.
    std::atomic<size_t> next = 0;
    std::vector<std::thread> helpers;
    for (int i = 0; i < 4; ++i) {
        helpers.emplace_back([&] {
            for (size_t job = next++; job < jobs.size(); job = next++)
                jobs[job]();
        });
    }
    // The main thread does this work itself while the helpers draw.
    writeBuiltIn(pictures);
    write(flipSound(), data.filePath("System/FlipSnd.WAV"));
    // Joining comes before the result is read, since a helper may still report a failure.
    // Destroying a thread that was not joined would also end the program.
    for (std::thread &helper : helpers)
        helper.join();
    return hasFailed ? 1 : 0;
}
