/*
 * Runs the main window from the opening of an album to the clearing up after it. A posted event
 * leads to open(), which loads the package, takes over its settings, waits a little for papers
 * from the web and then starts a short timer; when that fires, music, automatic flipping or the
 * first turn of the book begin. While an album loads, events are still handled, so the user may
 * close the window in the middle: closeEvent() sets m_isClosing, and open() looks at it after each
 * wait. Failure to open closes the window.
 */
#include "viewer/window/mainform.h"

#include "content/cfullscreen.h"
#include "dialogs/messages.h"
#include "flip/autoflipping.h"
#include "flip/ccache.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "platform/backgroundmusic.h"
#include "viewer/album/opf.h"
#include "viewer/files/albumsound.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/userfolders.h"
#include "viewer/files/util.h"
#include "viewer/pages/errordlg.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/pages/watermark.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/bookitems.h"
#include "viewer/settings/layoutitems.h"
#include "viewer/settings/productinfo.h"
#include "viewer/settings/quorvexregistry.h"
#include "viewer/window/flipview.h"
#include "viewer/window/pagemenu.h"

#include <QCloseEvent>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QMenuBar>
#include <QPointer>
#include <QThread>
#include <QUrl>
#include <QWindow>

#include <algorithm>

namespace
{

constexpr int OpeningPause = 200; // ms before an opened album begins to move
constexpr int LongestWaitForPapers = 5000; // ms

// Copies of files from the web stay for the next time, the latest ones up to the user's limit.
void trimCache()
{
    QStringList files;
    qint64 total = 0;
    TPathUtil::ListFiles(files, GetCacheFolder(), total, true, {});
    const auto timeOf = [](const QString &file) { return file.section(u'*', 0, 0).toLongLong(); };
    std::sort(files.begin(), files.end(),
              [timeOf](const QString &a, const QString &b) { return timeOf(a) < timeOf(b); });
    // The setting counts in units of 1048576 bytes: 50 becomes 52428800. An empty or unreadable
    // value counts as 0, and then every file is removed that can be.
    const qint64 limit = TAttribute::Instance().GetValue("overview").toLongLong() << 20;
    for (const QString &file : std::as_const(files)) {
        // The files with the lowest times go first, until the rest fits. One that cannot be
        // removed still counts, and the next one has to go in its stead.
        if (total <= limit)
            return;
        const QString path = file.section(u'*', 1).section(u'?', 0, -2);
        if (QFile::remove(path))
            total -= file.section(u'?', -1).toLongLong();
        // A folder that still holds something is left alone, because rmdir() removes only empty
        // ones.
        QDir().rmdir(TPathUtil::ExtractDir(path)); // where it was the last one
    }
}

constexpr char PlaceSetting[] = "launch_size_and_position";

// Empty at the first start, and when the window was maximized.
QString storedPlace()
{
    return TQuorvexRegistry::ReadString(TQuorvexRegistry::OptionsKey(), PlaceSetting);
}

template<class Item> const Item &setting(const char *key)
{
    // The key must name an existing item of just this type, as the result is used without a check.
    return *TAttributeSet::Instance().Get<Item>(key);
}

} // namespace

TMainForm::TMainForm()
    : m_commands(std::make_unique<TPageMenu>(*this))
    , m_view(new TFlipView(this))
{
    CApplication::setMainWidget(this);
    // The menu object and the view are made apart and joined here. CApplication only borrows the
    // menu object, so the destructor has to clear that pointer.
    m_commands->m_Flipview = m_view;
    CApplication::m_RepMenu = m_commands.get();
    setWindowTitle(TProductInfo::GetTitle());
    setMinimumSize(320, 240);
    // Set even if the window is then maximized: it is the place to which the window returns when
    // the user restores it.
    place(setting<TGeom>(PlaceSetting).rect);
    if (storedPlace().isEmpty()) // large until the user or the album says otherwise
        setWindowState(Qt::WindowMaximized);
    setCentralWidget(m_view);
    m_view->setFocus();
    // The document takes the view and the view borrows the document, so both must exist before
    // they are joined.
    m_document = std::make_unique<TFlipDoc>(m_view);
    m_view->SetDocument(m_document.get());

    // Filled when they open: what they offer depends on the album.
    const auto addMenu = [this](const QString &title, void (TPageMenu::*fill)(QMenu *)) {
        QMenu *const menu = menuBar()->addMenu(title);
        connect(menu, &QMenu::aboutToShow, this, [this, menu, fill] {
            CRepMenu::emptyMenu(menu);
            (m_commands.get()->*fill)(menu);
        });
    };
    addMenu(tr("&Album"), &TPageMenu::fillAlbumMenu);
    addMenu(tr("&Flip To"), &TPageMenu::fillFlipToMenu);
    m_helpMenu = menuBar()->addMenu(tr("&Help"));
    // Filled at once, unlike the two others, and again when an album is adopted, since only then
    // its maker is known.
    fillHelpMenu();

    m_show.setSingleShot(true);
    m_show.setInterval(OpeningPause);
    connect(&m_show, &QTimer::timeout, this, &TMainForm::beginShow);
}

TMainForm::~TMainForm()
{
    // The view is a child widget, deleted by QWidget only after the members of this class are
    // gone. So whatever works with the view ends first, then the view is closed, and the document
    // is parted from the package while both still exist.
    m_autoFlip.reset();
    endSlowWork();
    m_view->CloseView();
    CFullScreen::m_FullScreen.reset();
    if (m_package)
        m_package->RemoveView(m_document.get());
    m_document->SetContentProvider(nullptr);
    CApplication::m_RepMenu = nullptr;
    TUtil::ResetImageRotations();
    TWatermark::Active.reset();
    RemoveViewerTempFolder();
}

// The place includes the border, the size does not.
void TMainForm::place(const QRect &rect)
{
    move(rect.topLeft());
    resize(rect.size());
}

void TMainForm::openLater(const QString &album)
{
    // Returns at once; the album is opened when the event loop delivers the event. The path waits
    // in the application object, so a second call before that replaces it.
    CApplication::m_app->application()->setPathToOpen(album);
    QCoreApplication::postEvent(this, new CMsgEvent(OpenAlbumEvent));
}

void TMainForm::customEvent(QEvent *event)
{
    // Events posted before the window was closed may still arrive; they must not open an album any
    // more.
    if (m_isClosing)
        return;
    if (int(event->type()) == OpenAlbumEvent)
        open(CApplication::m_app->application()->pathToOpen());
    else if (int(event->type()) == RefreshStateEvent && m_autoFlip)
        QCoreApplication::postEvent(m_autoFlip.get(), new CMsgEvent(RestartAutoFlipEvent));
}

void TMainForm::open(const QString &album)
{
    // Errors noted for an earlier album must not be counted against this one.
    ResetFileErrors();
    const auto showFailure = [&](const QString &reason) {
        if (!m_isClosing) // else the user has ended it
            showMessage(this, tr("Unable to load ") + album + QStringLiteral("\n\n") + reason);
    };
    try {
        m_package = std::make_unique<TOpf>();
        setEnabled(false); // a server may be silent: the user can only close the window
        m_package->Open(album);
        // The user closed the window while the package was loading. Nothing more may be set up,
        // and there is no failure to report.
        if (m_isClosing) // meanwhile
            return;
        // May throw as well, for a watermark that cannot be read; that ends in the same handlers
        // as a failure of Open().
        adoptAlbum();
        fetchPapers();
        if (m_isClosing)
            return;
        setEnabled(true);
        m_view->setFocus();
        // For an address only the path counts, so what follows a question mark stays out of the
        // title: "/a/Trip.opx?id=5" gives "Trip".
        const QString path = TPathUtil::IsUrl(album) ? QUrl(album).path() : album;
        setWindowTitle(QFileInfo(path).completeBaseName() + " - " + TProductInfo::GetTitle());
        if (m_package->IsNewerVersion())
            showMessage(this,
                        tr("Currently opened Tessaly is of a newer version than your software. "
                           "Certain features in the Tessaly may not be visible."));
        m_package->AddView(m_document.get());
        m_view->DoResize(); // for the album's margins and background
        m_show.start();
        return;
    } catch (const EOpfOpenException &error) {
        showFailure(error.IsCorrupted
                        ? error.Message
                        : tr("The book may be not available or your internet connection "
                             "is disconnected."));
    } catch (const EOpfException &error) {
        showFailure(error.Message);
    }
    // Reached only after an exception. If the window is already closing, close() finds m_isClosing
    // set and does nothing more.
    m_package.reset();
    close();
}

// The book does not wait long for them: it opens with the usual ones, and theirs come later.
void TMainForm::fetchPapers()
{
    const QStringList addresses = TFlipDoc::papersOnWeb();
    if (addresses.isEmpty())
        return;
    QEventLoop waiting;
    // The first function fetches the copies one after another and asks before each whether it
    // should stop; a failed one does not hold up the rest. What the second one does depends on
    // whether open() is still waiting.
    m_gettingPapers.start(
        [addresses] {
            for (const QString &address : addresses) {
                QString copy;
                if (!QThread::currentThread()->isInterruptionRequested())
                    TUtil::GetCachedCopy(address, copy);
            }
        },
        [this, opening = QPointer(&waiting)] {
            // The pointer turns null when fetchPapers() has returned and its loop is gone. Until
            // then it is enough to end the waiting, as the book is drawn afterwards anyway; later
            // the papers must be adopted and the book drawn again.
            if (opening) {
                opening->quit();
                return;
            }
            m_document->adoptPapers();
            m_view->DoResize(); // draws all anew
        });
    // Bound to the loop, so the timer cannot fire into a loop that no longer exists.
    QTimer::singleShot(LongestWaitForPapers, &waiting, &QEventLoop::quit);
    QApplication::setOverrideCursor(Qt::BusyCursor);
    waiting.exec();
    QApplication::restoreOverrideCursor();
}

void TMainForm::adoptAlbum()
{
    // Only "yes", in any mixture of capitals, allows something; a missing or other value forbids
    // it.
    const auto allows = [this](const char *name) {
        QString value;
        m_package->GetProtectedMeta(name, value);
        return value.compare(u"yes", Qt::CaseInsensitive) == 0;
    };
    TUtil::AllowFrame = allows("cindral_allow_frame");
    TUtil::AllowPrint = allows("cindral_allow_print");
    TUtil::AllowAutoFlip = allows("cindral_allow_autoflip");
    TUtil::Converted = allows("cindral_converted");
    TUtil::ResetImageRotations();
    QString watermark;
    if (!m_package->GetWatermarkSpec("cindral_watermark", watermark))
        throw EOpfOpenException(CorruptedAlbumText("cindral_watermark"), true);
    TWatermark::Active = TWatermark::FromSpec(watermark);

    const auto &window = setting<TGeom>(PlaceSetting);
    // A maximized window has to become a normal one before it can take the album's place. The size
    // is fixed only after that, because setFixedSize() freezes the one it finds.
    if (window.isFromPackage()) {
        setWindowState(Qt::WindowNoState);
        place(window.rect);
    }
    if (!setting<TResize>("resize").IsResizable())
        setFixedSize(size());
    setWindowFrame(setting<TMiscellaneous>("miscellaneous").windowFrame);
    m_view->drawbookCache().setCapacity(setting<TMaxActivePages>("max_active_pages").value());
    fillHelpMenu();
}

void TMainForm::fillHelpMenu()
{
    // Called more than once, so the old entries are removed first.
    m_helpMenu->clear();
    const auto addAddress = [this](const QString &text, const QString &url) {
        QAction *const action = m_helpMenu->addAction(EscapeAmpersands(text));
        action->setEnabled(!url.isEmpty());
        const bool hasScheme = url.contains(QStringLiteral("://"));
        connect(action, &QAction::triggered, this,
                [this, url = hasScheme ? url : "http://" + url] { m_view->FollowLink(url, {}); });
    };
    if (m_package) { // its maker
        QString company;
        QString url;
        m_package->GetProtectedMeta("cindral_company", company);
        m_package->GetProtectedMeta("cindral_url", url);
        if (!company.isEmpty())
            addAddress(company, url);
    }
    if (const QString url = TSystemSettings::GetMoreInfoUrl(); !url.isEmpty())
        addAddress(tr("More Information"), url);
    m_helpMenu->addSeparator();
    m_helpMenu->addAction(
        tr("About %1").arg(EscapeAmpersands(TProductInfo::GetProductName())), this, [this] {
            const QString year = TProductInfo::GetCopyrightText();
            showMessage(this,
                        TProductInfo::GetFullTitle()
                            + (year.isEmpty() ? year : QStringLiteral("\n\u00A9 ") + year));
        });
}

void TMainForm::beginShow()
{
    if (QApplication::activePopupWidget() || QApplication::activeModalWidget()) {
        // Tries again after the same pause, for as long as a menu or a dialog is open.
        m_show.start(); // a turning book would take the mouse from the menu
        return;
    }
    const auto &switches = setting<TMiscellaneous>("miscellaneous");
    if (switches.backgroundMusic)
        toggleMusic();
    if (!m_view->IsBookClosed()) // the user was faster
        return;
    // The album may ask for automatic flipping and yet not allow it; then it can still open at its
    // first page.
    if (switches.autoFlip && TUtil::AllowAutoFlip)
        toggleAutoFlip();
    else if (switches.openBook)
        m_view->FlipToPage(1);
}

void TMainForm::toggleAutoFlip()
{
    // The same command starts and stops.
    if (m_autoFlip) {
        stopAutoFlip();
        return;
    }
    if (!m_package)
        return;
    const auto &item = setting<TAutoFlip>("autoflip");
    AutoFlipOptions options;
    // The item's values are translated into those of the flipping object. A direction that is
    // neither manual nor backward means forward, and an end that is not listed means reverse.
    options.interval = item.interval;
    options.direction = item.direction == TAutoFlip::Manual ? TAutoFlipRecord::FollowMouse
        : item.direction == TAutoFlip::Backward             ? TAutoFlipRecord::Backward
                                                            : TAutoFlipRecord::Forward;
    options.endAction = item.atEnd == TAutoFlip::Stop ? TAutoFlipRecord::StopAtEnd
        : item.atEnd == TAutoFlip::Repeat             ? TAutoFlipRecord::Repeat
        : item.atEnd == TAutoFlip::Exit               ? TAutoFlipRecord::Exit
                                                      : TAutoFlipRecord::Reverse;
    m_autoFlip = std::make_unique<TAutoFlipProc>(*m_view, options);
    // Both connections are queued because the slots destroy the sender: they must run only after
    // it has returned from its signal.
    connect(m_autoFlip.get(), &TAutoFlipProc::clicked, this, &TMainForm::stopAutoFlip,
            Qt::QueuedConnection);
    connect(
        m_autoFlip.get(), &TAutoFlipProc::reachedEnd, this,
        [this](int action) {
            stopAutoFlip();
            if (action == TAutoFlipRecord::Exit)
                close();
        },
        Qt::QueuedConnection);
    m_autoFlip->Play();
}

void TMainForm::stopAutoFlip()
{
    // Also called when nothing is flipping, and then changes nothing.
    if (m_autoFlip)
        m_autoFlip->Stop();
    m_autoFlip.reset();
}

bool TMainForm::hasMusic() const
{
    return m_package && !setting<TMiscellaneous>("miscellaneous").musicItems.isEmpty();
}

void TMainForm::toggleMusic()
{
    // Destroying the player is what ends the music; the next call makes a new one, which starts
    // from the list again.
    if (m_music) {
        m_music.reset();
        return;
    }
    const QStringList files = setting<TMiscellaneous>("miscellaneous").musicFiles();
    if (files.isEmpty())
        return;
    m_music = std::make_unique<CAudioPlay>(files, nullptr,
                                           [] { return std::make_unique<TAlbumSound>(); });
    m_music->start();
}

void TMainForm::endSlowWork()
{
    // Called when the window closes and again by the destructor, so each step must bear being
    // repeated.
    m_gettingPapers.stop();
    m_music.reset();
    m_view->EndMedia();
}

void TMainForm::setWindowFrame(bool on)
{
    TAttributeSet::SetWindowFrame(on);
    menuBar()->setVisible(on);
    // Unequal means that nothing has to change: a frame is wanted and the frameless flag is off,
    // or the other way round.
    if (on != windowFlags().testFlag(Qt::FramelessWindowHint))
        return;
    // QWidget::setWindowFlags would hide the window, which then may come back in another size.
    overrideWindowFlags(windowFlags().setFlag(Qt::FramelessWindowHint, !on));
    // overrideWindowFlags() changes only what the widget remembers, so the native window is told
    // here. It must already exist, because windowHandle() is null before.
    windowHandle()->setFlags(windowFlags());
}

void TMainForm::closeEvent(QCloseEvent *)
{
    // A second close, such as the one at the end of open(), must not save and clear up again.
    if (std::exchange(m_isClosing, true))
        return;
    m_show.stop();
    stopAutoFlip();
    if (m_package)
        TAttributeSet::Instance().SaveAnnotationDefault();
    // The normal geometry lies inside the border, while place() moves the window by its outer
    // corner. With the inside at (108, 131) and the border at (100, 100) the difference is (8,
    // 31), and "100 100" is stored; width and height stay those of the inside.
    const QPoint border = geometry().topLeft() - frameGeometry().topLeft();
    const QRect place = normalGeometry().translated(-border);
    // For a maximized window an empty text is stored, which makes the next start maximize it as
    // well.
    TQuorvexRegistry::WriteString(TQuorvexRegistry::OptionsKey(), PlaceSetting,
                                  isMaximized()
                                      ? QString()
                                      : QString::asprintf("%d %d %d %d", place.x(), place.y(),
                                                          place.width(), place.height()));
    hide(); // a large picture may still be loading
    endSlowWork();
    m_view->CloseView();
    CApplication::m_app->EndLoadScheduler();
    // Comes last, when the work that fetches files has been told to stop.
    trimCache();
}
