#include "cdbuilder/burn/burndialogs.h"

#include "cdbuilder/burn/burningapplication.h"
#include "cdbuilder/burn/frmburninfo.h"
#include "dialogs/busywork.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "System/pictures.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileInfo>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

namespace cdbuilder
{

namespace
{

constexpr int LargeText = 14;

void tell(QWidget *parent, const QString &text)
{
    showMessage(parent, text, QStringLiteral("Mac Cindral"));
}

QLabel *largeLabel(const QString &text, QWidget *parent)
{
    auto *label = new QLabel(text, parent);
    setTextSize(label, LargeText);
    return label;
}

bool holdsBlankDisc(const QString &device)
{
    bool isBlank = false;
    workBehindBusyCursor(
        [&isBlank, device] { isBlank = isDiscPresent(device) && isDiscBlank(device); });
    return isBlank;
}

} // namespace

bool burnCdFolder(QWidget *parent, const QString &folder, bool withOtherSoftware)
{
    if (!withOtherSoftware)
        return BurnToCDUsingAPI(parent, folder);
    frmBurnInfo dialog(parent);
    const BurningApplication application = findBurningApplication();
    if (application.isInstalled()) {
        dialog.showApplication(application.name);
        if (dialog.exec() == QDialog::Accepted) {
            if (application.open(folder))
                return true;
            tell(parent, frmBurnInfo::tr("%1 cannot be started.").arg(application.name));
        }
    }
    dialog.showCopying(folder);
    dialog.exec();
    return true;
}

bool BurnToCDUsingAPI(QWidget *parent, const QString &folder, const QList<DiscDrive> &drives)
{
    if (!canBurnDiscs()) {
        tell(parent,
             frmBurnCD::tr("There is no direct burning of CDs on this computer.\n Please use "
                           "system burning tool or other burning software."));
        return false;
    }
    if (drives.isEmpty()) {
        tell(parent,
             frmBurnCD::tr("There are no CD/DVD drives. Can not burn CD.\nTo use another program, "
                           "or to copy the files to a stick, choose \"Burn CD with Other "
                           "Software\"."));
        return false;
    }
    frmSelectDevice selection(parent, drives);
    if (selection.exec() != QDialog::Accepted)
        return false;
    const QString device = selection.device();
    if (!holdsBlankDisc(device)) {
        frmBlankCD blank(parent, device);
        blank.Initialize();
        if (blank.exec() != QDialog::Accepted)
            return false;
    }
    const QFileInfo source(folder);
    if (!source.isDir()) {
        tell(parent,
             source.exists() ? frmBurnCD::tr("That's a file, not a directory!  Aborting.")
                             : frmBurnCD::tr("Bad path. Aborting. (%1)").arg(folder));
        return false;
    }
    frmBurnCD burn(parent);
    burn.Initialize(device, source.absoluteFilePath(), selection.label());
    const bool isBurned = burn.exec() == QDialog::Accepted;
    if (isBurned)
        tell(parent, frmBurnCD::tr("CD Burning is Complete."));
    else if (burn.isCancelled())
        tell(parent, frmBurnCD::tr("Burning cancelled by the user."));
    else
        tell(parent, (frmBurnCD::tr("CD Burning unsuccessful.") + '\n' + burn.problem()).trimmed());
    return isBurned;
}

frmSelectDevice::frmSelectDevice(QWidget *parent, const QList<DiscDrive> &drives)
    : QDialog(parent)
    , cmbDevice(new QComboBox(this))
    , txtCDLabel(new QLineEdit(this))
{
    setWindowTitle(tr("Select a device"));
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    for (const DiscDrive &drive : drives)
        cmbDevice->addItem(drive.description, drive.device);

    auto *layout = new QGridLayout(this);
    layout->addWidget(largeLabel(tr("Devices:"), this), 0, 0, 1, 2);
    layout->addWidget(cmbDevice, 1, 0, 1, 2);
    layout->addWidget(largeLabel(tr("CD Label:"), this), 2, 0);
    layout->addWidget(txtCDLabel, 2, 1);
    layout->addWidget(buttons, 4, 0, 1, 2);
    layout->setRowStretch(3, 1);
    txtCDLabel->setFocus();
    setFixedSize(sizeHint().expandedTo({373, 184}));
}

QString frmSelectDevice::device() const
{
    return cmbDevice->currentData().toString();
}

QString frmSelectDevice::label() const
{
    return txtCDLabel->text();
}

frmBlankCD::frmBlankCD(QWidget *parent, const QString &device)
    : QDialog(parent)
    , m_device(device)
{
    setWindowTitle(tr("Blank CD"));
    auto *picture = new QLabel(this);
    picture->setPixmap(
        BuiltInPicture("NewDisc").scaled(54, 51, Qt::KeepAspectRatio, Qt::SmoothTransformation));
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Cancel, this);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *layout = new QGridLayout(this);
    layout->addWidget(picture, 0, 0);
    layout->addWidget(largeLabel(tr("Please insert a blank CD...."), this), 0, 1);
    layout->addWidget(buttons, 1, 0, 1, 2);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    m_timer.setInterval(50);
    connect(&m_timer, &QTimer::timeout, this, &frmBlankCD::HandleOnTimer);
    connect(this, &QDialog::finished, &m_timer, &QTimer::stop);
}

void frmBlankCD::Initialize()
{
    workBehindBusyCursor([device = m_device] { openTray(device); });
    m_timer.start();
}

// Looking into a disc takes seconds, so each is looked at once.
void frmBlankCD::HandleOnTimer()
{
    if (!isDiscPresent(m_device)) {
        m_isOther = false;
    } else if (!m_isOther) {
        m_timer.stop();
        if (holdsBlankDisc(m_device)) {
            accept();
            return;
        }
        m_isOther = true;
        m_timer.start();
    }
}

frmBurnCD::frmBurnCD(QWidget *parent)
    : QDialog(parent)
    , lblDescription(largeLabel({}, this))
    , progressBar1(new QProgressBar(this))
    , m_cancel(new QPushButton(tr("Cancel"), this))
{
    setWindowTitle(tr("Burning CD"));
    progressBar1->setRange(0, 100);
    progressBar1->setValue(0);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(lblDescription);
    layout->addWidget(progressBar1);
    layout->addWidget(m_cancel, 0, Qt::AlignRight);
    setFixedSize(373, 130);

    m_phaseEnd.setSingleShot(true);
    m_phaseEnd.setInterval(400);
    connect(&m_phaseEnd, &QTimer::timeout, this, [this] { lblDescription->setText(m_phase); });
    connect(m_cancel, &QPushButton::clicked, this, &frmBurnCD::reject);
    connect(&m_burner, &DiscBurner::writing, this,
            [this](int percent) { showProgress(tr("Burning..."), percent); });
    connect(&m_burner, &DiscBurner::finished, this, &frmBurnCD::end);
}

void frmBurnCD::Initialize(const QString &device, const QString &folder, const QString &label)
{
    showProgress(tr("Preparing..."), 0);
    m_burner.start(device, folder, label);
}

// At the end of a phase the bar is full for a moment.
void frmBurnCD::showProgress(const QString &phase, int percent)
{
    if (phase == m_phase) {
        if (!m_phaseEnd.isActive())
            progressBar1->setValue(percent);
        return;
    }
    const bool isFirst = m_phase.isEmpty();
    m_phase = phase;
    if (isFirst) {
        lblDescription->setText(phase);
    } else {
        progressBar1->setValue(progressBar1->maximum());
        m_phaseEnd.start();
    }
}

void frmBurnCD::reject()
{
    m_isCancelled = true;
    m_cancel->setEnabled(false);
    m_burner.stop();
}

// Also after Cancel, if the disc was done by then.
void frmBurnCD::end(bool isDone)
{
    done(isDone ? Accepted : Rejected);
}

} // namespace cdbuilder
