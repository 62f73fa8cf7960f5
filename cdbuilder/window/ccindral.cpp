/*
 * Builds the main window of the CD builder and leads the user from choosing a project to burning
 * it. The menus, the tool buttons, the start dialog and the requests of the editor all come down
 * to NewCindral and OpenCindral, which check the folders, hand the project to m_shelf and remember
 * it. The album panel works on the same m_shelf. Burning takes the CD folder from m_shelf, so a
 * project has to be open by then.
 */
#include "cdbuilder/window/ccindral.h"

#include "cdbuilder/burn/burndialogs.h"
#include "cdbuilder/burn/frmcdinformation.h"
#include "cdbuilder/project/cdfolder.h"
#include "cdbuilder/window/cdlgnewopen.h"
#include "cdbuilder/window/cmainimpl.h"
#include "cdbuilder/window/frmlaunch.h"
#include "cdbuilder/window/qtfileiconview.h"
#include "dialogs/busywork.h"
#include "dialogs/forms.h"
#include "dialogs/frmabout.h"
#include "dialogs/messages.h"
#include "dialogs/picturebutton.h"
#include "Kernel/cdlaunchtext.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"

#include <QApplication>
#include <QCheckBox>
#include <QDir>
#include <QFileInfo>
#include <QLayout>
#include <QMenuBar>
#include <QPushButton>
#include <QStatusBar>
#include <QToolBar>

namespace cdbuilder
{

namespace
{

constexpr int ShelfLayers = 4;
constexpr int BooksPerLayer = 4;

// The projects that were used last, the newest one last.
void remember(const QString &projectFile)
{
    constexpr int MostKept = 7;
    QSettings settings = ProgramSettings();
    QStringList projects = settings.value(RecentCdProjectsKey).toStringList();
    // Removing the path first moves a project that is used again to the end and keeps it from
    // being listed twice.
    projects.removeAll(projectFile);
    projects.append(projectFile);
    // With 9 projects this is mid(2), which drops the two oldest. With 3 it is mid(-4), for which
    // Qt returns the whole list.
    settings.setValue(RecentCdProjectsKey, projects.mid(projects.size() - MostKept));
}

void tellProgramLost(QWidget *window)
{
    showError(window, CCindral::tr("The Program File lost, you need create a new CD!"));
}

} // namespace

CCindral::CCindral()
    : QMainWindow(nullptr,
                  Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint
                      | Qt::WindowSystemMenuHint | Qt::WindowMinimizeButtonHint
                      | Qt::WindowCloseButtonHint)
{
    setObjectName("Mac Cindral");
    setWindowTitle(tr("Mac Cindral"));
    auto *centre = new QWidget(this);
    centre->setFixedSize(738, 446);
    setCentralWidget(centre);
    // The panel comes before the button, menu and tool bar connections, as these use its album
    // view.
    m_panel = new CMainImpl(&m_shelf, centre);
    m_panel->setGeometry(0, 0, 740, 400);
    makeControl<QFrame>(centre, "line2", {0, 390, 738, 20})
        ->setFrameStyle(int(QFrame::HLine) | int(QFrame::Sunken));
    checkBox1 = makeControl<QCheckBox>(centre, "checkBox1", {10, 410, 270, 20},
                                       tr("Burn CD with Other Software"));
    pushButton3 = makeControl<QPushButton>(centre, "pushButton3", {450, 410, 105, 35}, tr("Burn"));
    pushButton3->setDefault(true);
    auto *quit = makeControl<QPushButton>(centre, "pushButton4", {580, 410, 105, 35}, tr("Quit"));
    // Slots run in the order in which they were connected, so a name that is still being edited is
    // finished before the burning starts. The menus and tool buttons keep the same order.
    connect(pushButton3, &QPushButton::clicked, m_panel->albums(), &QtFileIconView::endRename);
    connect(pushButton3, &QPushButton::clicked, this, &CCindral::actionBurntoCD);
    connect(quit, &QPushButton::clicked, this, &QWidget::close);
    connect(checkBox1, &QCheckBox::toggled, this, &CCindral::slotOtherSoftware);
    // Without a way to burn here, the other software is the sole choice, so the box is ticked and
    // hidden. The toggled connection must exist already, or the button would still say "Burn" and
    // not "OK".
    if (!canBurnDiscs()) {
        checkBox1->setChecked(true);
        checkBox1->hide();
    }

    addMenus();
    addToolButtons();
    statusBar()->setSizeGripEnabled(false);
    // Ties the window to the size its layout asks for, so the user cannot resize it.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    connect(m_panel, &CMainImpl::albumSelected, this, &CCindral::EnableToolBar);
    // Needs the menus and the tool buttons: the three pointers it uses are set in addMenus and
    // addToolButtons and hold nothing valid before.
    EnableToolBar(false);
    adjustSize();
    CenterForm(this);
}

void CCindral::addMenus()
{
    // Makes one menu entry and connects it twice, first to end a rename in the album view and then
    // to its own slot. The action is returned for the entries that are switched on and off later.
    const auto add = [this](QMenu *menu, const char *name, const QString &text, auto *receiver,
                            auto slot, const QKeySequence &keys = {}) {
        QAction *action = menu->addAction(text);
        action->setObjectName(name);
        action->setShortcut(keys);
        connect(action, &QAction::triggered, m_panel->albums(), &QtFileIconView::endRename);
        connect(action, &QAction::triggered, receiver, slot);
        return action;
    };
    QMenu *file = menuBar()->addMenu(tr("&Bookshelf"));
    add(file, "fileNewAction", tr("&New"), this, &CCindral::fileNew, tr("Ctrl+N"));
    add(file, "fileOpenAction", tr("&Open..."), this, &CCindral::fileOpen, tr("Ctrl+O"));
    add(file, "fileSaveAction", tr("&Save"), &m_shelf, &CImplCindral::SaveToShelf, tr("Ctrl+S"));
    file->addSeparator();
    add(file, "fileOption", tr("Sh&elf Options"), &m_shelf, &CImplCindral::ShelfStyleOption,
        tr("Ctrl+E"));
    addRecentProjects(file);
    add(file, "fileExitAction", tr("E&xit"), this, &QWidget::close);

    QMenu *edit = menuBar()->addMenu(tr("&Edit"));
    editDeleteAction = add(edit, "editDeleteAction", tr("&Remove"), m_panel, &CMainImpl::RemoveOpf);
    edit->addSeparator();
    editOptionAction =
        add(edit, "editOptionAction", tr("O&ption"), m_panel, &CMainImpl::OpfOptions);

    QMenu *action = menuBar()->addMenu(tr("&Action"));
    add(action, "actionPreviewAction", tr("Pre&view"), &m_shelf, &CImplCindral::OpfPreview);
    add(action, "actionBurntoCDAction", tr("&Burn to CD"), this, &CCindral::actionBurntoCD,
        tr("Ctrl+B"));

    QMenu *help = menuBar()->addMenu(tr("&Help"));
    add(help, "helpContentsAction", tr("&Contents..."), this, &CCindral::helpContents);
    add(help, "helpMoreOptionAction", tr("&More Information"), this, &CCindral::helpMoreOption);
    help->addSeparator();
    add(help, "helpAboutAction", tr("&About"), this, &CCindral::helpAbout);

    // Or the longest text may touch its keys.
    for (QMenu *menu : {file, action})
        menu->setMinimumWidth(menu->sizeHint().width() + 20);
}

// Lists the remembered projects in their stored order, so number 1 is the oldest. This runs once,
// while the window is built, and a project opened later does not change the menu.
void CCindral::addRecentProjects(QMenu *menu)
{
    const QStringList projects = ProgramSettings().value(RecentCdProjectsKey).toStringList();
    if (!projects.isEmpty())
        menu->addSeparator();
    for (int i = 0; i < projects.size(); ++i) {
        const QString path = projects.at(i);
        // A single & in a menu text would mark a shortcut letter and vanish, so "A&B" is passed as
        // "A&&B". The copy leaves the path itself as it is for the opening.
        const QString text = QStringLiteral("%1.  ").arg(i + 1) + QString(path).replace('&', "&&");
        // The path is captured by value, because the loop's variable is gone when the entry is
        // chosen. The file may have gone by then too, in which case nothing happens.
        connect(menu->addAction(text), &QAction::triggered, this, [this, path] {
            if (QFileInfo::exists(path))
                OpenCindral(path);
        });
    }
}

void CCindral::addToolButtons()
{
    QToolBar *bar = addToolBar(QString());
    bar->setMovable(false);
    bar->setFloatable(false);
    // Otherwise a right click would bring up the main window's own menu, in which the tool bar can
    // be hidden.
    bar->setContextMenuPolicy(Qt::PreventContextMenu);
    const auto add = [this, bar](const QString &name, const QString &tip, auto *receiver,
                                 auto slot) {
        auto *button = new PictureButton(name, tip, true, bar);
        bar->addWidget(button);
        connect(button, &PictureButton::clicked, m_panel->albums(), &QtFileIconView::endRename);
        connect(button, &PictureButton::clicked, receiver, slot);
        return button;
    };
    add("FileNew", tr("Create a new bookshelf"), this, &CCindral::fileNew);
    add("FileOpen", tr("Open a bookshelf"), this, &CCindral::fileOpen);
    add("FileSave", tr("Save the bookshelf"), &m_shelf, &CImplCindral::SaveToShelf);
    add("Bookshelf", tr("Bookshelf Options"), &m_shelf, &CImplCindral::ShelfStyleOption);
    m_AOption = add("Option", tr("Album Options"), m_panel, &CMainImpl::OpfOptions);
    add("View", tr("Bookshelf Preview"), &m_shelf, &CImplCindral::OpfPreview);
    add("Burn", tr("Burn Bookshelf to CD"), this, &CCindral::actionBurntoCD);
}

void CCindral::EnableToolBar(bool isAlbumSelected)
{
    m_AOption->setAvailable(isAlbumSelected);
    editDeleteAction->setEnabled(isAlbumSelected);
    editOptionAction->setEnabled(isAlbumSelected);
}

void CCindral::slotOtherSoftware(bool on)
{
    pushButton3->setText(on ? tr("OK") : tr("Burn"));
}

// Shows the start dialog again as long as no project is open, for example after the user declined
// to overwrite a folder or a project failed to open. An open modal window ends the loop, so that
// the dialog does not come on top of it. GaveWay leaves the window open for the request that takes
// over, while any other way out of the dialog closes it.
void CCindral::Initialize()
{
    // Another call may have come first.
    while (!m_shelf.isOpen() && !QApplication::activeModalWidget()) {
        CDlgNewOpen dialog(this);
        switch (dialog.exec()) {
        case QDialog::Accepted:
            dialog.isNew() ? NewCindral(dialog.path()) : OpenCindral(dialog.path());
            break;
        case CDlgNewOpen::GaveWay:
            return;
        default:
            close();
            return;
        }
    }
}

// Finishes a name that is still being edited while the window and its album view are there.
void CCindral::closeEvent(QCloseEvent *event)
{
    m_panel->albums()->endRename();
    QMainWindow::closeEvent(event);
}

void CCindral::fileNew()
{
    const QString folder = chooseCdFolder(this);
    if (!folder.isEmpty())
        NewCindral(folder);
}

void CCindral::fileOpen()
{
    const QString project = chooseCdProject(this);
    if (!project.isEmpty())
        OpenCindral(project);
}

// Makes the CD folder inside the chosen folder, then an empty shelf of 4 by 4 places in the
// project folder below it. Each step returns false on failure and leaves out the later ones, so a
// project is remembered only once its shelf exists. What was made on disk before a failure is not
// removed here.
bool CCindral::NewCindral(const QString &folder)
{
    const QString cdFolder = QDir::cleanPath(folder + '/' + CdFolderName);
    if (QFileInfo::exists(cdFolder)
        && !askYesNo(this, tr("Overwrite the existing files?"),
                     tr("    The folder you selected has already included a book shelf. \n"
                        "Overwrite it or not?"),
                     false))
        return false;
    QString problem;
    // The text is filled in through a reference and read right afterwards, so this relies on the
    // work being finished when the call returns. An empty text means success.
    workBehindBusyCursor([&problem, folder] { problem = MakeCdFolder(folder); });
    if (!problem.isEmpty()) {
        showError(this, problem);
        return false;
    }
    const QString project = cdFolder + '/' + ProjectFolderName;
    if (!m_shelf.NewShelf(project, BooksPerLayer, ShelfLayers))
        return false;
    remember(project + "/LorvaneCD.mcd");
    return true;
}

// Returns false before the shelf is touched when the program beside the project file is missing. A
// project enters the list of recent ones only after it could be opened.
bool CCindral::OpenCindral(const QString &projectFile)
{
    // The program that shows the albums lies beside the project file. Without it that one is a
    // lone copy, and the folder above it, which is what would be burned, the user's own.
    if (!QFileInfo::exists(FindFile(QFileInfo(projectFile).absolutePath() + "/LorvaneCD"))) {
        tellProgramLost(this);
        return false;
    }
    if (!m_shelf.OpenShelf(projectFile))
        return false;
    // Makes the two folders if the project came without them; mkpath does nothing to a folder that
    // exists. The names are appended directly, so projectFolder() has to end with a slash.
    QDir().mkpath(m_shelf.projectFolder() + "Albums");
    QDir().mkpath(m_shelf.projectFolder() + "Overview");
    remember(projectFile);
    return true;
}

// The result tells whether the window is still needed, not whether the request succeeded: a
// project that fails to open still gives true, as the user can choose another. The path and the
// album are checked before the mode is looked at, so a request with a missing album makes no new
// CD folder.
bool CCindral::ProcessParameters(const CdLaunch &launch)
{
    if (launch.mode == CdLaunch::NoMode)
        return true;
    if (launch.path.isEmpty())
        return false;
    // The editor keeps the last album only that it handed over, and a request may have waited.
    if (!launch.package.isEmpty() && !QFileInfo::exists(launch.package)) {
        showError(this, tr("The album %1 could not be read.").arg(launch.package));
        return false;
    }
    switch (launch.mode) {
    // 3 and 4 are further values for the same two requests, adding to a project and opening one.
    case int(CdMode::AddToProject):
    case 3:
        if (OpenCindral(launch.path))
            m_panel->albums()->AddOpfFile(launch.package);
        return true;
    case int(CdMode::OpenProject):
    case 4:
        OpenCindral(launch.path);
        return true;
    // Returns false in every case. The wizard runs if the album was added and this window is not
    // on screen; with a visible window the album just lands on the new shelf.
    case int(CdMode::NewSingleAlbum): {
        if (!NewCindral(launch.path))
            return false;
        const QString album = m_panel->albums()->AddOpfFile(launch.package);
        if (!album.isEmpty() && !isVisible())
            runWizard(album);
        return false;
    }
    case int(CdMode::NewMultiAlbum):
        if (!NewCindral(launch.path))
            return false;
        m_panel->albums()->AddOpfFile(launch.package);
        return true;
    case int(CdMode::NewMultiWithoutAlbum):
        return NewCindral(launch.path);
    default:
        return false;
    }
}

// Takes the new CD from the wizard to the disc. Cancelling the wizard ends it at once, before
// anything is burned.
void CCindral::runWizard(const QString &album)
{
    if (frmLaunch(&m_shelf, album, this).exec() != QDialog::Accepted)
        return;
    // The program ends behind the wizard: without a disc the user gets another choice before.
    for (bool isDone = false; !isDone;) {
        frmCDInformation information(this);
        CenterForm(&information);
        information.cdFolder = m_shelf.cdFolder();
        information.Initialize();
        // A cancelled dialog ends the loop without burning, since the right side of the || is then
        // not evaluated. If burnCdFolder returns false, a fresh dialog is shown in the next round.
        isDone = information.exec() != QDialog::Accepted
            || burnCdFolder(this, m_shelf.cdFolder(), information.chkBurnCD->isChecked());
    }
}

void CCindral::actionBurntoCD()
{
    // Also where a whole project folder was copied to another place.
    if (!QFileInfo::exists(FindFile(m_shelf.cdFolder() + "/Soreth.app"))) {
        tellProgramLost(this);
        return;
    }
    burnCdFolder(this, m_shelf.cdFolder(), checkBox1->isChecked());
}

void CCindral::helpContents()
{
    showHelpPage(this, "res/Help/Contents.htm");
}

void CCindral::helpMoreOption()
{
    showHelpPage(this, "res/Help/Burning.htm");
}

void CCindral::helpAbout()
{
    frmAbout(this, "res/Mac Cindral About.jpg", "Cindral.app/Contents/Info.plist", {170, 55})
        .exec();
}

} // namespace cdbuilder
