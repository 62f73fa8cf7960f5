#include "editor/cmainframe.h"

#include "album/copffilecp.h"
#include "content/ccustomopf.h"
#include "content/cfullscreen.h"
#include "content/cpgwidget.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "editor/editorevents.h"
#include "flip/ccustomflipview.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "Kernel/files.h"
#include "pageeditor/cpwflp.h"
#include "platform/termination.h"
#include "rtf/cannotool.h"
#include "rtf/rtfeditfield.h"

#include <QCloseEvent>
#include <QFileInfo>
#include <QScopedValueRollback>
#include <QSessionManager>
#include <QStatusBar>

#include <utility>

namespace
{
const QString ProductTitle = QStringLiteral("Mac Lorvane 3 Pro");
constexpr int HeartbeatInterval = 300; // ms
}

CMainFrame::CMainFrame()
    : m_commands(std::make_unique<CMainFrameImp>(this))
    , m_pageCommands(std::make_unique<CProcMenu>(this))
{
    mainFrame = this;
    CApplication::m_RepMenu = m_pageCommands.get();
    setWindowTitle(ProductTitle);
    setMinimumSize(500, 350);
    setContextMenuPolicy(Qt::NoContextMenu); // Qt's would hide the toolbar

    setupMenus();
    setupToolBar();
    m_statusWidget = new CStatusWidget(this, statusBar());
    statusBar()->addWidget(m_statusWidget, 1);

    m_bookView = new CCustomFlipview(this);
    setCentralWidget(m_bookView);
    m_bookView->setFocus();
    m_document = std::make_unique<CIndexOpf>(m_bookView);
    m_provider = std::make_unique<CopfFileCP>(m_document->flipdoc());
    m_bookView->SetOpf(m_document.get());
    m_pageCommands->m_Flipview = m_bookView;

    m_annoField = new RtfEditField(m_bookView);
    m_annoField->hide();
    m_annoTool = new CAnnoTool(this, this);
    m_annoTool->doConnections(m_annoField);

    setMenuToolBarState();
    connect(qApp, &QGuiApplication::commitDataRequest, this, &CMainFrame::commitSession,
            Qt::DirectConnection);
    connect(&m_heartbeat, &QTimer::timeout, this, &CMainFrame::COK);
    m_heartbeat.start(HeartbeatInterval);
}

CMainFrame::~CMainFrame()
{
    StopAudioPlay();
    m_isClosing = true;
    m_bookView->CloseView();
    CFullScreen::m_FullScreen.reset();
    m_flipToHistory.clear();
    m_document->SetContentProvider(nullptr);
    CApplication::m_RepMenu = nullptr;
    mainFrame = nullptr;
}

bool CMainFrame::isOpen() const
{
    return m_provider && m_provider->getOpfFile();
}

void CMainFrame::setAlbum(const QString &path, bool isFolder)
{
    m_albumPath = path;
    m_isFolderAlbum = isFolder;
    const QString kind = isFolder ? "  Folder : " : "  Book : ";
    setWindowTitle(path.isEmpty() ? ProductTitle : ProductTitle + kind + path);
}

void CMainFrame::setBookLoaded()
{
    m_isBookLoaded = true;
}

void CMainFrame::setModified(bool modified)
{
    if (isOpen())
        m_provider->getOpfFile()->SetModified(modified);
}

void CMainFrame::COK()
{
    if (std::exchange(m_isBookLoaded, false))
        QCoreApplication::postEvent(this, new CMsgEvent(BookLoadedEvent));
    if (isMinimized())
        stopAutoFlip();
    if (std::exchange(m_isPathWaiting, false))
        openChosenPath();
}

void CMainFrame::customEvent(QEvent *event)
{
    if (m_isClosing) // closing lets events through
        return;
    switch (int(event->type())) {
    case OpenChosenPathEvent:
        openChosenPath();
        break;
    case RefreshStateEvent:
        if (QObject *driver = m_commands->autoFlipDriver(); driver && m_isAutoFlipping)
            QCoreApplication::postEvent(driver, new CMsgEvent(RestartAutoFlipEvent));
        setMenuToolBarState();
        break;
    case BookLoadedEvent:
        m_commands->AfterOpenBook();
        break;
    case ToggleAutoFlipEvent:
        ProcessAutoFlipping();
        break;
    }
}

// Commands may let events through. What comes from outside waits until they have ended.
void CMainFrame::runCommand(const std::function<void()> &command)
{
    const QScopedValueRollback<int> guard(m_runningCommands, m_runningCommands + 1);
    command();
}

bool CMainFrame::isBusy() const
{
    return m_runningCommands > 0 || m_provider->isSaving();
}

// Opens what was chosen at the start, or what another program wants to have opened. Of several
// paths that arrive at once the last one counts.
void CMainFrame::openChosenPath()
{
    if (isBusy() || QApplication::activeModalWidget()) {
        m_isPathWaiting = true;
        return;
    }
    auto *app = CApplication::m_app->application();
    QString path = app->pathToOpen();
    app->setPathToOpen({});
    if (path.isEmpty())
        return;
    setWindowState(windowState() & ~Qt::WindowMinimized);
    runCommand([this, &path] {
        if (path == u"New Book") {
            m_commands->impFileNew();
            return;
        }
        if (path == u"Sample Book")
            path = AppFolder() + "/Vad Uziride/vaduziride.opf";
        if (QFileInfo(path).isDir())
            m_commands->impFolderOpen(false, path, true);
        else
            m_commands->OpenExistedFile(0, path); // says so when there is no such file
        AddFileToMenuFileList(path);
    });
}

void CMainFrame::ToggleAutoFlipButton()
{
    m_isAutoFlipping = !m_isAutoFlipping;
    toolButton(AutoflipTool)
        ->setToolButton(m_isAutoFlipping ? CMacToolButton::Clicked : CMacToolButton::Active);
}

void CMainFrame::ProcessAutoFlipping()
{
    if (m_isAutoFlipping)
        m_commands->impExecAutoFlip();
    else
        m_commands->StopAutoFlip();
}

void CMainFrame::stopAutoFlip()
{
    if (m_isAutoFlipping)
        slotToolsAutoFlipping();
}

void CMainFrame::endAutoFlip()
{
    if (m_isAutoFlipping)
        ToggleAutoFlipButton();
    m_commands->StopAutoFlip(); // its own event may still be on its way
}

void CMainFrame::EditAnnotation(CPgWidget *page, const QString &richText,
                                const QRect &annotationRect, const QString &background)
{
    HideAnnotation();
    m_annoTool->EditAnnotation(page, richText, annotationRect, background);
}

bool CMainFrame::isAnnoEditable() const
{
    return m_annoTool && m_annoTool->isEditing();
}

void CMainFrame::HideAnnotation()
{
    if (isAnnoEditable())
        m_annoTool->HideAnnotation();
}

void CMainFrame::HideAnnotationByEvent()
{
    if (isAnnoEditable())
        QCoreApplication::postEvent(m_annoTool, new CMsgEvent(EndAnnotationEvent));
}

void CMainFrame::setNoteClicksOnly(bool on)
{
    m_bookView->setNoteClicksOnly(on);
}

bool CMainFrame::isClickNoted() const
{
    return m_bookView->isClickNoted();
}

void CMainFrame::mousePressEvent(QMouseEvent *)
{
    stopAutoFlip();
}

void CMainFrame::resizeEvent(QResizeEvent *event)
{
    QMainWindow::resizeEvent(event);
    stopAutoFlip();
}

// False: the user wants to go on, or has not yet answered an earlier call.
bool CMainFrame::saveBeforeEnd()
{
    if (m_isAskingToSave)
        return false;
    const QScopedValueRollback<bool> guard(m_isAskingToSave, true);
    HideAnnotation(); // its text belongs to the album
    m_bookView->SavePgWidget(); // and so does a name that is being typed
    endAutoFlip();
    CpwFlp::SaveAllPages(); // the album counts as modified when that fails
    const bool isModified = isOpen() && m_provider->getOpfFile()->IsModified();
    return !isModified || m_commands->CheckSavingBook();
}

// The desktop is about to end the session, and waits for the answer.
void CMainFrame::commitSession(QSessionManager &session)
{
    if (m_isClosing)
        return;
    if (!session.allowsInteraction()) {
        m_isSessionEnding = true;
        HideAnnotation();
        m_bookView->SavePgWidget();
        CpwFlp::SaveAllPages();
        return;
    }
    m_isSessionEnding = !isBusy() && saveBeforeEnd();
    if (!m_isSessionEnding)
        session.cancel();
    session.release();
}

void CMainFrame::endProgram()
{
    if (isBusy()) {
        QTimer::singleShot(HeartbeatInterval, this, &CMainFrame::endProgram);
    } else if (!m_isClosing && saveBeforeEnd()) {
        // The user may have opened another album instead of answering.
        const QString album = CApplication::m_app->application()->pathToOpen();
        if (!album.isEmpty() && !isTerminated() && !m_isSessionEnding
            && m_provider->CanOpen(album)) {
            openChosenPath();
            return;
        }
        m_mayClose = true;
        close();
    }
}

void CMainFrame::closeEvent(QCloseEvent *event)
{
    if (m_isClosing)
        return;
    // To ask in here would not do: while close() runs, Qt lets the next request end the program.
    if (!m_mayClose) {
        event->ignore();
        QMetaObject::invokeMethod(this, &CMainFrame::endProgram, Qt::QueuedConnection);
        return;
    }

    m_isClosing = true;
    endEditorEvents(); // an album opened from now on needs an editor of its own
    m_heartbeat.stop();
    StopAudioPlay();
    m_bookView->CloseBook(); // writes the edits of its pages
    hide(); // a large picture may still be loading
    m_bookView->CloseView();
    CApplication::m_app->EndLoadScheduler();
    CMsgEvent stopTick(StopTickEvent);
    QCoreApplication::sendEvent(qApp, &stopTick);
}
