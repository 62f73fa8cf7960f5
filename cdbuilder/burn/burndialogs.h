#pragma once

#include "platform/discburner.h"

#include <QDialog>
#include <QTimer>

class QComboBox;
class QLabel;
class QLineEdit;
class QProgressBar;
class QPushButton;

namespace cdbuilder
{

// Makes a CD of what lies in the folder: here, or with another program, or by hand. False when
// burning here gave no disc.
bool burnCdFolder(QWidget *parent, const QString &folder, bool withOtherSoftware);

// Burns what lies in the folder, with a dialog for each step, and tells how it ended.
bool BurnToCDUsingAPI(QWidget *parent, const QString &folder,
                      const QList<DiscDrive> &drives = discDrives());

// Asks for the drive and the name of the CD.
class frmSelectDevice final : public QDialog
{
    Q_OBJECT
public:
    frmSelectDevice(QWidget *parent, const QList<DiscDrive> &drives);

    QString device() const;
    QString label() const;

private:
    QComboBox *cmbDevice;
    QLineEdit *txtCDLabel;
};

// Opens the tray and waits until a blank disc lies in the drive.
class frmBlankCD final : public QDialog
{
    Q_OBJECT
public:
    frmBlankCD(QWidget *parent, const QString &device);

    void Initialize();

private:
    void HandleOnTimer();

    QString m_device;
    QTimer m_timer;
    bool m_isOther = false; // the disc that lies there now is not blank
};

// Shows how far the burn is. It ends only with the burn: Cancel stops that first.
class frmBurnCD final : public QDialog
{
    Q_OBJECT
public:
    explicit frmBurnCD(QWidget *parent);

    void Initialize(const QString &device, const QString &folder, const QString &label);
    bool isCancelled() const { return m_isCancelled; }
    QString problem() const { return m_burner.problem(); }

    void reject() override; // Cancel, Esc and the close box

private:
    void showProgress(const QString &phase, int percent);
    void end(bool isDone);

    DiscBurner m_burner;
    bool m_isCancelled = false;
    QTimer m_phaseEnd; // runs while the bar shows the end of a phase
    QString m_phase;
    QLabel *lblDescription;
    QProgressBar *progressBar1;
    QPushButton *m_cancel;
};

} // namespace cdbuilder
