/*
 * Lays out the body of the main window at fixed positions and connects its two views with the
 * shelf. The combo box picks a folder for the tree, Add hands the tree's selected path to the
 * album list, and Remove and the options go to the shelf under the album's name. After a change
 * the shelf signals albumsChanged, which rebuilds the list. No selection is stored here; both
 * views are asked anew each time.
 */
#include "cdbuilder/window/cmainimpl.h"

#include "cdbuilder/project/cimplcindral.h"
#include "cdbuilder/window/directoryview.h"
#include "cdbuilder/window/qtfileiconview.h"
#include "dialogs/forms.h"
#include "Kernel/programsettings.h"
#include "platform/volumes.h"
#include "System/pictures.h"

#include <QComboBox>
#include <QDir>
#include <QFileInfo>
#include <QPushButton>
#include <QStandardPaths>

namespace cdbuilder
{

CMainImpl::CMainImpl(CImplCindral *shelf, QWidget *parent)
    : QWidget(parent)
    , m_shelf(shelf)
{
    makeControl<QFrame>(this, "line1", {0, 0, 740, 5})
        ->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    comboBox1 = makeControl<QComboBox>(this, "comboBox1", {10, 20, 290, 25});
    m_folders = new DirectoryView(this);
    m_folders->setGeometry(10, 60, 290, 320);
    pushButton1 = makeControl<QPushButton>(this, "pushButton1", {310, 100, 100, 35}, tr("Add"));
    pushButton2 = makeControl<QPushButton>(this, "pushButton2", {310, 150, 100, 35}, tr("Remove"));
    auto *disc = makeControl<QLabel>(this, "pixmapLabel1", {420, 10, 40, 40});
    disc->setPixmap(BuiltInPicture("Disc"));
    makeLabel(this, "textLabel1", {474, 20, 110, 20}, tr("CD Content"));
    Textlabel2 = makeLabel(this, "Textlabel2", {420, 48, 310, 20}, tr("Desktop"), 10);
    m_albums = new QtFileIconView(shelf, this);
    m_albums->setGeometry(420, 70, 310, 310);

    addLocations();
    // The signal activated comes only from the user's choice, also when the same entry is picked
    // again, which is how a location is read anew.
    connect(comboBox1, &QComboBox::activated, this, &CMainImpl::selChanged);
    connect(pushButton1, &QPushButton::clicked, this, &CMainImpl::AddOpf);
    connect(pushButton2, &QPushButton::clicked, this, &CMainImpl::RemoveOpf);
    connect(m_folders, &QTreeWidget::itemSelectionChanged, this, &CMainImpl::updateButtons);
    connect(m_albums, &QListWidget::itemSelectionChanged, this, &CMainImpl::updateButtons);
    connect(m_albums, &QtFileIconView::optionsRequested, this, &CMainImpl::OpfOptions);
    connect(shelf, &CImplCindral::albumsChanged, this, &CMainImpl::RefreshIconView);
    // Filling the box sends no activated, so the first entry, the desktop, has to be shown by
    // hand.
    selChanged(0);
    updateButtons();
}

void CMainImpl::addLocations()
{
    const auto add = [this](const QString &name, const QString &path, const char *picture) {
        comboBox1->addItem(QIcon(BuiltInPicture(picture)), name, path);
    };
    add(tr("Desktop"), QStandardPaths::writableLocation(QStandardPaths::DesktopLocation),
        "Desktop");
    add(tr("Home"), QDir::homePath(), "Home");
    add(tr("Documents"), QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation),
        "Documents");
    add(tr("Volumes"), VolumesFolder(), "SmallFolder");
    add(tr("Hard Disk"), QStringLiteral("/"), "SmallFolder");
    // The folders in which the last CDs were made; of two with one name the older counts.
    for (const QString &project : ProgramSettings().value(RecentCdProjectsKey).toStringList()) {
        // The entry is two levels above the project's folder: for /a/b/c/d.x the path is /a/b/c
        // and the entry becomes /a. A parent that no longer exists makes cdUp fail and is left
        // out, as is the root, which has its own entry above. The name is compared with the fixed
        // entries too.
        QDir folder(QFileInfo(project).absolutePath());
        if (folder.cdUp() && folder.cdUp() && !folder.isRoot()
            && comboBox1->findText(folder.dirName()) < 0)
            add(folder.dirName(), folder.absolutePath(), "SmallFolder");
    }
}

void CMainImpl::selChanged(int location)
{
    m_folders->showLocation(comboBox1->itemData(location).toString());
}

void CMainImpl::RefreshIconView()
{
    m_albums->Refresh();
    setFittedText(Textlabel2, m_shelf->cdFolder());
    updateButtons();
}

void CMainImpl::updateButtons()
{
    const bool isAlbumSelected = !m_albums->getCurrentSelectedItem().isEmpty();
    // The path is empty for a selected folder as well, so only an album enables Add.
    pushButton1->setEnabled(!m_folders->getSelectedOpf().isEmpty());
    pushButton2->setEnabled(isAlbumSelected);
    emit albumSelected(isAlbumSelected);
}

void CMainImpl::AddOpf()
{
    m_albums->AddOpfFile(m_folders->getSelectedOpf());
}

void CMainImpl::RemoveOpf()
{
    m_shelf->OpfDelete(m_albums->getCurrentSelectedItem());
}

void CMainImpl::OpfOptions()
{
    m_shelf->OpfOption(m_albums->getCurrentSelectedItem());
}

} // namespace cdbuilder
