#pragma once

#include "cdbuilder/format/ccdalbum.h"
#include "cdbuilder/format/cshelfinfo.h"

#include <QDialog>
#include <QHash>

class QButtonGroup;
class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;
class QScrollBar;
class QSpinBox;

namespace cdbuilder
{

// Edits the options of one album and those of the whole CD. It works on copies: the caller stores
// them after OK.
class CCindralOption final : public QDialog
{
    Q_OBJECT
public:
    CCindralOption(const CCDAlbum &album, const CShelfInfo &settings, QWidget *parent);

    const CCDAlbum &album() const { return m_album; }
    const CShelfInfo &settings() const { return m_settings; }
    // What is to be written into the album's folder, by file names: the enciphered watermark.
    const QHash<QString, QByteArray> &changedFiles() const { return m_changedFiles; }

private:
    QWidget *createGeneralTab();
    QWidget *createSettingsTab();
    QWidget *createSecurityTab();
    void Init();
    void initFlipping();
    void initSecurity();
    void connectControls();

    void pshPicture_Clicked();
    void chkAllowAutoFlip_stateChanged(bool on);
    void chkStartAutoFlip_stateChanged(bool on);
    void scrollBarValueChanged(int value);
    void ccheckBoxPasswordProtectCD_stateChanged(bool on);
    void checkBoxEncryptAllAlbums_stateChanged(bool on);
    void checkBoxEncryptCurrentAlbum_stateChanged(bool on);
    void checkBoxEmbedWatermark_stateChanged(bool on);
    void expiryChanged();
    void limitDay();
    void pushButtonOK_clicked();

    void lockPrinting(bool isEnciphered);
    bool editWatermark(); // false: cancelled
    void SetCDID();
    QDate chosenDate() const;

    CCDAlbum m_album;
    CShelfInfo m_settings;
    QHash<QString, QByteArray> m_changedFiles;

    QCheckBox *chkStartSplash;
    QSpinBox *spinSplashTime;
    QPushButton *pshPicture;
    QLineEdit *editCompany;
    QLineEdit *editWebURL;
    QCheckBox *checkBoxUseSetting;

    QCheckBox *chkAllowAutoFlip;
    QCheckBox *chkStartAutoFlip;
    QCheckBox *checkBoxStartOpen;
    QButtonGroup *m_direction; // the ids are places in the lists of values
    QButtonGroup *m_firstPageSide;
    QButtonGroup *m_atEnd;
    QScrollBar *srcAutoFlipInterval;
    QLabel *textLabel3; // the interval
    QWidgetList m_flippingControls; // in use while the album starts flipping

    QCheckBox *checkBoxEmbedWatermark;
    QPushButton *pushButtonSetWatermark;
    QCheckBox *checkBoxEncryptCurrentAlbum;
    QCheckBox *checkBoxAllowPrintSave;
    QCheckBox *checkBoxPasswordProtectCD;
    QLineEdit *editPassword;
    QCheckBox *checkBoxExpirationCD;
    QRadioButton *radioButtonAbsoluteDate;
    QRadioButton *radioButtonNoDays;
    QSpinBox *spinBoxYear;
    QSpinBox *spinBoxMonth;
    QSpinBox *spinBoxDay;
    QSpinBox *spinBoxDays;
    QWidgetList m_dateControls;
    QCheckBox *checkBoxEncryptAllAlbums;
};

} // namespace cdbuilder
