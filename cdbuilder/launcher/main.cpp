// Starts an album CD: asks for its password, shows its albums and opens them with the viewer
// library that lies beside this program.
//     LorvaneCD [album | address of an album]

#include "cdbuilder/launcher/albumcd.h"
#include "cdbuilder/launcher/cdshelfwindow.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/startprogram.h"
#include "System/pictures.h"
#include "viewer/window/startmainform.h"

#include <QDir>
#include <QLibrary>
#include <QTimer>

using namespace cdbuilder;

namespace
{

class Launcher
{
public:
    // Without an album the user chooses one, unless there is only one.
    explicit Launcher(const QString &album)
        : m_given(album)
    {
    }

    // Shows what comes before an album. False when none is to be opened.
    bool run(int &argc, char **argv)
    {
        m_album.clear();
        const auto app = startProgram<QApplication>(argc, argv);
        QApplication::setWindowIcon(BuiltInPicture("Application"));
        QApplication::setQuitOnLastWindowClosed(false); // there may be several dialogs
        QTimer::singleShot(0, app.get(), [this] {
            if (!m_cd && !admit())
                QApplication::quit();
            else if (hasShelf())
                showShelf();
            else
                choose(m_given.isEmpty() ? m_cd->albumPath(m_cd->albums.front()) : m_given);
        });
        QApplication::exec();
        m_window.reset();
        return !m_album.isEmpty();
    }

    void openAlbum() const
    {
        m_startMainForm(0, nullptr, "Lorvane", "Pro", "3.0", "", m_album.toUtf8());
    }

    bool hasShelf() const { return m_given.isEmpty() && m_cd->albums.size() != 1; }

private:
    bool admit()
    {
        auto cd = ReadAlbumCd(QDir::cleanPath(AppFolder() + "/../LorvaneCD.mcd"));
        if (!cd) {
            showError(nullptr, QObject::tr("The albums on this CD cannot be read."));
            return false;
        }
        if (!AdmitToAlbumCd(*cd, AppFolder() + "/System/_Splash.bmp"))
            return false;
        m_cd = std::move(cd);
        return true;
    }

    void showShelf()
    {
        m_window = std::make_unique<CdShelfWindow>(*m_cd, AppFolder() + "/System/Shelf1.tmb");
        m_window->restoreGeometry(m_geometry);
        m_window->select(m_lastAlbum);
        QObject::connect(m_window.get(), &CdShelfWindow::albumChosen, [this](int album) {
            m_lastAlbum = album;
            m_geometry = m_window->saveGeometry();
            choose(m_cd->albumPath(m_cd->albums[size_t(album)]));
        });
        m_window->show();
        QApplication::setQuitOnLastWindowClosed(true);
    }

    void choose(const QString &album)
    {
        // The shelf stays in sight meanwhile: a disc takes its time.
        QApplication::setOverrideCursor(Qt::BusyCursor);
        QLibrary viewer(AppFolder() + "/LVCD.so");
        m_startMainForm =
            reinterpret_cast<decltype(m_startMainForm)>(viewer.resolve("StartMainForm"));
        QApplication::restoreOverrideCursor();
        if (m_startMainForm)
            m_album = album;
        else
            showError(m_window.get(), viewer.errorString());
        QApplication::quit();
    }

    const QString m_given;
    QString m_album; // to be opened
    std::optional<AlbumCd> m_cd; // once it may be opened
    decltype(&StartMainForm) m_startMainForm = nullptr;
    std::unique_ptr<CdShelfWindow> m_window;
    QByteArray m_geometry; // of the window before
    int m_lastAlbum = 0;
};

} // namespace

int main(int argc, char *argv[])
{
    g_sCaption = "Lorvane";
    QString given = argc > 1 ? QString(argv[1]) : QString();
    if (!given.isEmpty() && !given.contains("://")) // else it lies on a web server
        given = QDir::current().absoluteFilePath(given);
    // Where printing to a file puts it: not onto the CD that is being made, from its preview.
    QDir::setCurrent(QDir::homePath());
    Launcher launcher(given);
    // The viewer has an application object of its own: they take turns.
    while (launcher.run(argc, argv)) {
        launcher.openAlbum();
        if (!launcher.hasShelf())
            break;
    }
    return 0;
}
