/*
 * Runs the dialog that settles what to do with an album CD and where. CNDLanuch() fills the
 * project list, shows the dialog and returns the choice that slotOK() has stored. slotOK() turns
 * the buttons into a CdMode and closes only if CNDLanuchFunc() agrees, which for a new CD also
 * asks for the folder. The buttons' states come from a settings file in the constructor and go
 * back to it after acceptance.
 */
#include "editor/frmcreatealbumcd.h"

#include "dialogs/messages.h"
#include "Kernel/cinifile.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"
#include "System/pictures.h"
#include "ui_frmcreatealbumcd.h"

#include <QFileDialog>
#include <QScreen>

#include <array>
#include <utility>

namespace
{

// The dialog's width and the place of its controls both change by this amount when the tips come
// or go.
constexpr int TipsWidth = 190;
const QString OptionsSection = QStringLiteral("Options");

QString settingsFile()
{
    return AppFolder() + "/System/CindralConfig.ini";
}

// The choices in the order in which the settings file holds them.
std::array<std::pair<QString, QAbstractButton *>, 5> storedButtons(const Ui::frmCreateAlbumCD &ui)
{
    // Initialize() and storeChoices() both go through this table, so a key cannot differ between
    // reading and writing. Of each pair of radio buttons one is stored; the other follows from it.
    return {{{"showtips", ui.chkShowTips},
             {"CreateNew", ui.rbNewAlbum},
             {"NewCDSingle", ui.rbSingleAlbum},
             {"NewCDExport", ui.chkCurrentAlbum},
             {"OpenCDExport", ui.chkCurrentAlbum_2}}};
}

} // namespace

bool FolderCreateCD(QWidget *parent, const QString &start, QString &chosen)
{
    // An empty answer means that the user cancelled, and chosen then keeps its old value.
    const QString folder = QFileDialog::getExistingDirectory(
        parent, frmCreateAlbumCD::tr("Select a New Album CD Folder"),
        start.isEmpty() ? DocumentsFolder() : start);
    if (folder.isEmpty())
        return false;
    chosen = folder;
    return true;
}

frmCreateAlbumCD::frmCreateAlbumCD(QWidget *parent, bool hasAlbum)
    : QDialog(parent)
    , m_ui(std::make_unique<Ui::frmCreateAlbumCD>())
    , m_hasAlbum(hasAlbum)
{
    m_ui->setupUi(this);
    m_ui->pixNewAlbum->setPixmap(BuiltInPicture("NewDisc"));
    m_ui->pixExistingAlbum->setPixmap(BuiltInPicture("ExistingDisc"));
    m_ui->txtTips->setPlainText(
        ReadLocalText(AppFolder() + "/System/CreateCDTips.txt").value_or(QString()));
    // The stored states are set before the signals are connected. Otherwise slotShowTips() would
    // move the dialog, and slotSingleAlbum() could tick a box before its own stored value is read.
    Initialize();
    layOut(m_ui->chkShowTips->isChecked());
    const QRect desktop = screen()->geometry();
    // Needs the fixed size from layOut(): rect() must already be that of the dialog as it will be
    // shown.
    move(desktop.center() - rect().center());

    connect(m_ui->rbNewAlbum, &QAbstractButton::toggled, this, &frmCreateAlbumCD::enableControls);
    connect(m_ui->rbSingleAlbum, &QAbstractButton::toggled, this,
            &frmCreateAlbumCD::slotSingleAlbum);
    connect(m_ui->btnMoreTips, &QPushButton::clicked, this, &frmCreateAlbumCD::slotMoreTips);
    connect(m_ui->btnOk, &QPushButton::clicked, this, &frmCreateAlbumCD::slotOK);
    connect(m_ui->btnClose, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_ui->chkShowTips, &QAbstractButton::toggled, this, &frmCreateAlbumCD::slotShowTips);
    connect(m_ui->btnBrowse, &QPushButton::clicked, this, &frmCreateAlbumCD::slotBrowse);
}

frmCreateAlbumCD::~frmCreateAlbumCD() = default;

void frmCreateAlbumCD::Initialize()
{
    for (const auto &[key, button] : storedButtons(*m_ui)) {
        QString value;
        CIniFile::GetPrivateProfileString(OptionsSection, key, {}, value, settingsFile());
        // Any text but "false", in whatever case, switches the button on, and so does an empty
        // value.
        button->setChecked(value.toLower() != u"false");
    }
    // Of two options one is always on.
    m_ui->rbExistingAlbum->setChecked(!m_ui->rbNewAlbum->isChecked());
    m_ui->rbMultiAlbum->setChecked(!m_ui->rbSingleAlbum->isChecked());
    enableControls();
}

void frmCreateAlbumCD::enableControls()
{
    const bool isNew = m_ui->rbNewAlbum->isChecked();
    m_ui->rbSingleAlbum->setEnabled(isNew);
    m_ui->rbMultiAlbum->setEnabled(isNew);
    // For a single album slotSingleAlbum() ticks this box, and disabling it keeps the user from
    // taking the tick away.
    m_ui->chkCurrentAlbum->setEnabled(isNew && !m_ui->rbSingleAlbum->isChecked());
    m_ui->chkCurrentAlbum_2->setEnabled(!isNew);
    m_ui->cmbExistingAlbum->setEnabled(!isNew);
    m_ui->btnBrowse->setEnabled(!isNew);
}

void frmCreateAlbumCD::SetDefault(const QStringList &projects)
{
    for (const QString &project : projects)
        addProject(project);
    // This overrides the stored choice between a new and an existing album: with a known project
    // the dialog offers to go on with the first in the list. The signals are connected by now, so
    // a change also runs enableControls().
    m_ui->cmbExistingAlbum->setCurrentIndex(projects.isEmpty() ? -1 : 0);
    (projects.isEmpty() ? m_ui->rbNewAlbum : m_ui->rbExistingAlbum)->setChecked(true);
}

// The list is too narrow for most paths. Their ends are the same: what tells them apart is the
// folder that the user chose for the CD.
void frmCreateAlbumCD::addProject(const QString &path)
{
    QComboBox *projects = m_ui->cmbExistingAlbum;
    constexpr int ArrowWidth = 35;
    const int width = projects->width() - ArrowWidth;
    const QFontMetrics metrics = projects->fontMetrics();
    QString text = path;
    if (metrics.horizontalAdvance(text) > width) {
        // The ends come off in one pass, from the outside in: first the project file, then its
        // folder, then the album folder. In another order the inner ones would not yet be at the
        // end of the text and would stay.
        for (const QString end : {"/LorvaneCD.mcd", "/LorvaneCD", "/AlbumCD"}) {
            if (text.endsWith(end))
                text.chop(end.size());
        }
    }
    // The shortened text is for the eye only. The full path goes along as item data, which
    // slotOK() reads and slotBrowse() searches, and as the tooltip.
    projects->addItem(metrics.elidedText(text, Qt::ElideLeft, width), path);
    projects->setItemData(projects->count() - 1, path, Qt::ToolTipRole);
}

std::optional<frmCreateAlbumCD::Choice> frmCreateAlbumCD::CNDLanuch()
{
    QStringList projects = ProgramSettings().value(RecentCdProjectsKey).toStringList();
    // The setting's last entry comes to the top of the list, where SetDefault() selects it.
    std::reverse(projects.begin(), projects.end());
    SetDefault(projects);
    if (exec() != Accepted)
        return std::nullopt;
    // Reached only after OK, so a cancelled dialog leaves the stored choices as they were.
    storeChoices();
    return m_choice;
}

void frmCreateAlbumCD::storeChoices() const
{
    QStringList entries;
    for (const auto &[key, button] : storedButtons(*m_ui))
        entries << key + (button->isChecked() ? "=true" : "=false");
    // Where the program's folder is read-only, the choices are not kept.
    CIniFile::WritePrivateProfileSection(OptionsSection, entries.join(u';'), settingsFile());
}

// Whether the CD builder can take the choice. Asks for the folder of a new CD.
bool frmCreateAlbumCD::CNDLanuchFunc(CdMode mode, QString &path)
{
    // For an existing project path is input and must name something on the disk; an empty path,
    // from a list without a selection, fails as well. For a new CD path is output and receives the
    // chosen folder.
    switch (mode) {
    case CdMode::AddToProject:
    case CdMode::OpenProject:
        if (QFileInfo::exists(path))
            return true;
        showMessage(this, path + u'\n' + tr("does not exist"), tr("Mac Lorvane Suite"));
        return false;
    case CdMode::NewSingleAlbum:
        if (!m_hasAlbum) {
            showMessage(this, tr("Open the album that you want to put on the CD first."),
                        tr("Mac Lorvane Suite"));
            return false;
        }
        // With an album open, a single album CD needs a folder just as the others do.
        [[fallthrough]];
    case CdMode::NewMultiAlbum:
    case CdMode::NewMultiWithoutAlbum:
        return FolderCreateCD(this, DocumentsFolder(), path);
    case CdMode::NewSingleWithoutAlbum:
        return false;
    }
    return false;
}

void frmCreateAlbumCD::slotOK()
{
    Choice choice;
    if (m_ui->rbExistingAlbum->isChecked()) {
        const bool isAdded = m_ui->chkCurrentAlbum_2->isChecked();
        choice = {isAdded ? CdMode::AddToProject : CdMode::OpenProject,
                  m_ui->cmbExistingAlbum->currentData().toString()};
    } else {
        const bool isAdded = m_ui->chkCurrentAlbum->isChecked();
        const bool isSingle = m_ui->rbSingleAlbum->isChecked();
        choice.mode = isSingle ? (isAdded ? CdMode::NewSingleAlbum : CdMode::NewSingleWithoutAlbum)
                               : (isAdded ? CdMode::NewMultiAlbum : CdMode::NewMultiWithoutAlbum);
    }
    // The choice stays local until it has passed. After a refusal or a cancelled folder question
    // the dialog remains open and m_choice is untouched.
    if (!CNDLanuchFunc(choice.mode, choice.path))
        return;
    m_choice = choice;
    accept();
}

// A CD with a single album always holds the present one.
void frmCreateAlbumCD::slotSingleAlbum(bool on)
{
    if (on)
        m_ui->chkCurrentAlbum->setChecked(true);
    enableControls();
}

void frmCreateAlbumCD::slotMoreTips()
{
    showHelpPage(this, "System/Help/Burning_(Mac_OS_10.2.x).htm");
}

// The dialog grows and shrinks around its middle.
void frmCreateAlbumCD::slotShowTips(bool on)
{
    // Read before layOut(), since the shift is counted from the old place. Going from 375 to 565
    // wide, a dialog at x 400 moves to 305, and its middle stays at 587.5.
    const QPoint place = pos();
    layOut(on);
    move(place.x() + (on ? -TipsWidth / 2 : TipsWidth / 2), place.y());
}

void frmCreateAlbumCD::layOut(bool withTips)
{
    for (QWidget *part :
         std::initializer_list<QWidget *> {m_ui->txtTips, m_ui->btnMoreTips, m_ui->line1})
        part->setVisible(withTips);
    const int wanted = withTips ? 210 : 210 - TipsWidth;
    // The shift is measured from where groupBox1 stands now, so a repeated call does no harm:
    // hiding the tips gives 20 - 210 = -190 the first time and 20 - 20 = 0 after that.
    const int shift = wanted - m_ui->groupBox1->x();
    for (QWidget *part : std::initializer_list<QWidget *> {
             m_ui->groupBox1, m_ui->groupBox2, m_ui->chkShowTips, m_ui->btnOk, m_ui->btnClose})
        part->move(part->x() + shift, part->y());
    setFixedSize(withTips ? 565 : 565 - TipsWidth, 351);
}

void frmCreateAlbumCD::slotBrowse()
{
    const QString path = QFileDialog::getOpenFileName(this, tr("Choose a file"), DocumentsFolder(),
                                                      tr("MultiAlbumCD File(s)")
                                                          + QStringLiteral(" (*.mcd *.MCD *.Mcd)"));
    if (path.isEmpty())
        return;
    // A file that is already listed is selected again instead of being added twice.
    if (m_ui->cmbExistingAlbum->findData(path) < 0)
        addProject(path);
    m_ui->cmbExistingAlbum->setCurrentIndex(m_ui->cmbExistingAlbum->findData(path));
}

void frmCreateAlbumCD::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    // SetDefault() has run before exec() shows the dialog, so the list and its enabled state are
    // final here.
    if (m_ui->cmbExistingAlbum->count() > 0 && m_ui->cmbExistingAlbum->isEnabled())
        m_ui->cmbExistingAlbum->setFocus();
}
