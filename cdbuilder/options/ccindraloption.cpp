/*
 * Lets the user edit the options of one album and of the whole CD, working on copies of both. The
 * constructor builds the three tabs, Init fills their controls from the copies, and only then does
 * connectControls let the controls act on each other. While the dialog is open, the handlers keep
 * the choices for encryption, password, printing and watermark consistent. A new splash picture or
 * watermark goes into the copies at once; the other choices are read from the controls when OK is
 * pressed.
 */
#include "cdbuilder/options/ccindraloption.h"

#include "album/albumcipher.h"
#include "album/packageseal.h"
#include "cdbuilder/options/cwatermarkform.h"
#include "dialogs/choices.h"
#include "dialogs/messages.h"
#include "Kernel/pictures.h"
#include "Kernel/programsettings.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QSpinBox>
#include <QTabWidget>

namespace cdbuilder
{

namespace
{

// Stands in the album's watermark field when there is none. initSecurity takes every text that
// begins with it as no watermark.
const QString NoWatermark = QStringLiteral("no");
const QString CompanyKey = QStringLiteral("Cindral/GeneralInformation/Company");
const QString UrlKey = QStringLiteral("Cindral/GeneralInformation/Url");

// In the order of their buttons.
const QStringList Directions {"manual", "forward", "backward"};
// A value's place in its list is the id of its button, so a new button needs its value at the same
// place. "right" is 1 here, as chkFirstPageRight is the second button of its group.
const QStringList FirstPageSides {"left", "right", "any"};
const QStringList EndActions {"stop", "repeat", "reverse", "exit"};

// The control has no parent yet. It gets one, and with it an owner that deletes it, when the
// layout it is put into is set on a group, a tab or the dialog.
template<class Control> Control *make(const char *name, const QString &text)
{
    auto *control = new Control(text);
    control->setObjectName(QLatin1StringView(name));
    return control;
}

template<class Control> Control *make(const char *name)
{
    auto *control = new Control;
    control->setObjectName(QLatin1StringView(name));
    return control;
}

QSpinBox *makeSpinBox(const char *name, int lowest, int highest)
{
    auto *box = make<QSpinBox>(name);
    box->setRange(lowest, highest);
    return box;
}

// The text becomes part of rich text, so a translation that contains < or & would be read as
// markup.
QLabel *makeLargeLabel(const QString &text)
{
    return new QLabel("<font size=\"+1\">" + text + "</font>");
}

QGroupBox *makeGroup(const QString &title, QLayout *content)
{
    auto *group = new QGroupBox(title);
    group->setLayout(content);
    return group;
}

// What is hidden leaves its place free.
void keepPlace(QWidget *control)
{
    QSizePolicy policy = control->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    control->setSizePolicy(policy);
}

// Checks the button whose id is the value's place in the list. A value that is not listed, such as
// an empty one, gives way to the other, which must itself be listed: else the place is -1, and the
// group has no button for it.
void select(const QButtonGroup *group, const QStringList &values, const QString &value,
            const QString &otherwise)
{
    const auto place = values.indexOf(values.contains(value) ? value : otherwise);
    group->button(int(place))->setChecked(true);
}

} // namespace

CCindralOption::CCindralOption(const CCDAlbum &album, const CShelfInfo &settings, QWidget *parent)
    : QDialog(parent)
    , m_album(album)
    , m_settings(settings)
{
    setObjectName("CindralOption");
    setWindowTitle(tr("Options"));
    auto *tabs = new QTabWidget;
    tabs->addTab(createGeneralTab(), tr("General"));
    tabs->addTab(createSettingsTab(), tr("Settings"));
    tabs->addTab(createSecurityTab(), tr("Security"));
    auto *ok = make<QPushButton>("pushButtonOK", tr("OK"));
    auto *cancel = make<QPushButton>("pushButtonCancel", tr("Cancel"));
    ok->setDefault(true);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton *button : {ok, cancel}) {
        button->setFixedSize(100, 32);
        buttons->addWidget(button);
    }
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(tabs);
    rows->addLayout(buttons);
    setFixedSize(560, 456);

    // Has to come before connectControls. With the signals connected, ticking the watermark box
    // would open the watermark dialog, and ticking the encryption boxes would take away the
    // permission to print that the album has stored.
    Init();
    connectControls();
    connect(ok, &QPushButton::clicked, this, &CCindralOption::pushButtonOK_clicked);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

QWidget *CCindralOption::createGeneralTab()
{
    chkStartSplash = make<QCheckBox>("chkStartSplash", tr("Start with splash screen for "));
    spinSplashTime = makeSpinBox("spinSplashTime", 1, 10);
    pshPicture = make<QPushButton>("pshPicture", tr("Picture"));
    auto *splash = new QHBoxLayout;
    splash->addWidget(chkStartSplash);
    splash->addWidget(spinSplashTime);
    splash->addWidget(makeLargeLabel(tr("sec.")));
    splash->addStretch();
    splash->addWidget(pshPicture);

    editCompany = make<QLineEdit>("editCompany");
    editWebURL = make<QLineEdit>("editWebURL");
    checkBoxUseSetting =
        make<QCheckBox>("checkBoxUseSetting", tr("Use these settings in future Album CD"));
    auto *owner = new QGridLayout;
    owner->addWidget(makeLargeLabel(tr("Company :")), 0, 0);
    owner->addWidget(editCompany, 0, 1);
    owner->addWidget(makeLargeLabel(tr("Web URL :")), 1, 0);
    owner->addWidget(editWebURL, 1, 1);
    owner->addWidget(checkBoxUseSetting, 2, 1);

    auto *tab = new QWidget;
    auto *rows = new QVBoxLayout(tab);
    rows->addWidget(makeGroup(tr("Apply to Whole CD"), splash));
    rows->addWidget(makeGroup(tr("Apply to This Album"), owner));
    rows->addStretch();
    return tab;
}

QWidget *CCindralOption::createSettingsTab()
{
    const auto makeButtons =
        [this](QButtonGroup *&group,
               std::initializer_list<std::pair<const char *, QString>> captions) {
            group = new QButtonGroup(this);
            auto *column = new QVBoxLayout;
            for (const auto &[name, text] : captions) {
                auto *button = make<QRadioButton>(name, text);
                // The count before the button is added serves as its id, so ids run 0, 1, 2 as the
                // value lists need them. Left to itself, the group would give out negative ids.
                group->addButton(button, int(group->buttons().size()));
                column->addWidget(button);
            }
            column->addStretch();
            return column;
        };
    chkAllowAutoFlip =
        make<QCheckBox>("chkAllowAutoFlip", tr("Users will be allowed to Auto Flip"));
    chkStartAutoFlip = make<QCheckBox>("chkStartAutoFlip", tr("Start with Auto Flip"));
    checkBoxStartOpen = make<QCheckBox>("checkBoxStartOpen", tr("Start with Album Opened"));
    auto *album = new QVBoxLayout;
    for (QCheckBox *box : {chkAllowAutoFlip, chkStartAutoFlip, checkBoxStartOpen})
        album->addWidget(box);
    album->addStretch();
    auto *direction = makeButtons(m_direction,
                                  {{"rdoFlipthMouse", tr("Controlled by mouse cursor position")},
                                   {"rdoFrontBack", tr("From front to back")},
                                   {"rdoBackFront", tr("From back to front")}});
    auto *firstPage = makeButtons(m_firstPageSide,
                                  {{"chkFirstPageLeft", tr("Left")},
                                   {"chkFirstPageRight", tr("Right")},
                                   {"chkFirstPageAny", tr("Any")}});
    auto *atEnd = makeButtons(m_atEnd,
                              {{"rdoStop", tr("Stop")},
                               {"rdoRepeat", tr("Repeat")},
                               {"rdoReverse", tr("Reverse")},
                               {"rdoExit", tr("Exit")}});

    srcAutoFlipInterval = make<QScrollBar>("srcAutoFlipInterval");
    srcAutoFlipInterval->setOrientation(Qt::Horizontal);
    srcAutoFlipInterval->setRange(1, 60);
    auto *shortest = new QLabel(tr("Min 1 Sec"));
    auto *longest = new QLabel(tr("Max 60 sec"));
    textLabel3 = make<QLabel>("textLabel3");
    auto *interval = new QGridLayout;
    interval->addWidget(srcAutoFlipInterval, 0, 0, 1, 3);
    interval->addWidget(shortest, 1, 0);
    interval->addWidget(textLabel3, 1, 1, Qt::AlignCenter);
    interval->addWidget(longest, 1, 2, Qt::AlignRight);

    // Everything that matters only when the album starts flipping by itself, gathered so that
    // chkStartAutoFlip_stateChanged can switch it in one go. The side of the first page is left
    // out, as it applies in either case.
    m_flippingControls = {srcAutoFlipInterval, shortest, longest, textLabel3};
    for (QAbstractButton *button : m_direction->buttons() + m_atEnd->buttons())
        m_flippingControls += button;

    auto *tab = new QWidget;
    auto *grid = new QGridLayout(tab);
    grid->addWidget(makeGroup(tr("Album"), album), 0, 0);
    grid->addWidget(makeGroup(tr("Direction of flipping"), direction), 0, 1);
    grid->addWidget(makeGroup(tr("First Page On"), firstPage), 1, 0);
    grid->addWidget(makeGroup(tr("Action at end of flipping"), atEnd), 1, 1);
    grid->addWidget(makeGroup(tr("Autoflip interval"), interval), 2, 0, 1, 2);
    return tab;
}

QWidget *CCindralOption::createSecurityTab()
{
    checkBoxEmbedWatermark = make<QCheckBox>("checkBoxEmbedWatermark", tr("Embedded Watermark"));
    pushButtonSetWatermark = make<QPushButton>("pushButtonSetWatermark", tr("Set Watermark..."));
    auto *watermark = new QHBoxLayout;
    watermark->addWidget(checkBoxEmbedWatermark);
    watermark->addStretch();
    watermark->addWidget(pushButtonSetWatermark);

    checkBoxEncryptCurrentAlbum =
        make<QCheckBox>("checkBoxEncryptCurrentAlbum", tr("Encrypt current Album"));
    checkBoxAllowPrintSave = make<QCheckBox>("checkBoxAllowPrintSave",
                                             tr("User will be allowed to Print && Save Pictures"));
    auto *album = new QVBoxLayout;
    album->addWidget(checkBoxEncryptCurrentAlbum);
    album->addWidget(checkBoxAllowPrintSave);

    checkBoxPasswordProtectCD =
        make<QCheckBox>("checkBoxPasswordProtectCD", tr("Password protect the CD"));
    editPassword = make<QLineEdit>("editPassword");
    checkBoxExpirationCD = make<QCheckBox>("checkBoxExpirationCD", tr("Expiration of CD by"));
    radioButtonAbsoluteDate = make<QRadioButton>("radioButtonAbsoluteDate", tr("Absolute Date"));
    radioButtonNoDays =
        make<QRadioButton>("radioButtonNoDays", tr("No. of Days (referenced to first play)"));
    spinBoxYear = makeSpinBox("spinBoxYear", 2003, 9999);
    spinBoxMonth = makeSpinBox("spinBoxMonth", 1, 12);
    spinBoxDay = makeSpinBox("spinBoxDay", 1, 31);
    spinBoxDays = makeSpinBox("spinBoxDays", 1, 360);
    checkBoxEncryptAllAlbums =
        make<QCheckBox>("checkBoxEncryptAllAlbums", tr("Encrypt all Albums on CD"));
    // The captions are in the list too, so that expiryChanged shows and hides them together with
    // their spin boxes.
    m_dateControls = {new QLabel(tr("Year")), spinBoxYear,           new QLabel(tr("Month")),
                      spinBoxMonth,           new QLabel(tr("Day")), spinBoxDay};
    auto *date = new QHBoxLayout;
    date->addStretch();
    for (QWidget *control : m_dateControls)
        date->addWidget(control);
    auto *cd = new QGridLayout;
    cd->setColumnMinimumWidth(0, 20);
    cd->setColumnStretch(2, 1);
    cd->addWidget(checkBoxPasswordProtectCD, 0, 0, 1, 2);
    cd->addWidget(editPassword, 0, 2);
    cd->addWidget(checkBoxExpirationCD, 1, 0, 1, 2);
    cd->addWidget(radioButtonAbsoluteDate, 2, 1);
    cd->addLayout(date, 2, 2);
    cd->addWidget(radioButtonNoDays, 3, 1);
    cd->addWidget(spinBoxDays, 3, 2, Qt::AlignRight);
    cd->addWidget(checkBoxEncryptAllAlbums, 4, 0, 1, 3);
    // These come and go while the dialog is open; without this the rows around them would shift
    // each time.
    for (QWidget *control : m_dateControls + QWidgetList {editPassword, spinBoxDays})
        keepPlace(control);

    auto *tab = new QWidget;
    auto *rows = new QVBoxLayout(tab);
    rows->addWidget(makeGroup(tr("Watermark"), watermark));
    rows->addWidget(makeGroup(tr("Apply to this Album"), album));
    rows->addWidget(makeGroup(tr("Apply to whole CD"), cd));
    rows->addStretch();
    return tab;
}

// Runs before the controls are connected: no handler but those called here.
void CCindralOption::Init()
{
    chkStartSplash->setChecked(m_settings.m_bSplashScreen);
    if (m_settings.m_bSplashScreen) {
        // A reference, so the correction reaches the copy of the settings as well. Outside 0 to 15
        // the time becomes 3 seconds; what remains is then held to the 1 to 10 of the spin box: 20
        // shows as 3, 12 as 10 and 0 as 1.
        int &seconds = m_settings.m_nSplashInterval;
        if (seconds > 15 || seconds < 0)
            seconds = 3;
        spinSplashTime->setValue(seconds);
    }
    spinSplashTime->setEnabled(m_settings.m_bSplashScreen);
    pshPicture->setEnabled(m_settings.m_bSplashScreen);

    editCompany->setText(m_album.company);
    editWebURL->setText(m_album.url);
    const QSettings preferences = ProgramSettings();
    // No flag of its own is stored for this box: it counts as ticked when either default is not
    // empty, which is why OK empties both when it is unticked.
    checkBoxUseSetting->setChecked(!preferences.value(CompanyKey).toString().isEmpty()
                                   || !preferences.value(UrlKey).toString().isEmpty());
    initFlipping();
    initSecurity();
}

void CCindralOption::initFlipping()
{
    // Starting by itself counts only where flipping is allowed, whatever the album says.
    const bool isStarted = m_album.allowAutoFlip && m_album.autoFlip;
    chkAllowAutoFlip->setChecked(m_album.allowAutoFlip);
    chkStartAutoFlip->setEnabled(m_album.allowAutoFlip);
    chkStartAutoFlip->setChecked(isStarted);
    chkStartAutoFlip_stateChanged(isStarted);
    // An album that does not start flipping shows forward and repeat, whatever it has stored: the
    // empty direction is not listed and so gives way to "forward". One that does start shows its
    // own values, with "stop" for an end action that is not known.
    select(m_direction, Directions, isStarted ? m_album.direction : "", "forward");
    select(m_atEnd, EndActions, isStarted ? m_album.atEnd : "repeat", "stop");
    checkBoxStartOpen->setChecked(m_album.openBook);
    select(m_firstPageSide, FirstPageSides, m_album.firstPageSide, "left");
    const int interval = m_album.interval < 0 ? 4 : m_album.interval;
    srcAutoFlipInterval->setValue(interval);
    // The label needs this call, since valueChanged is not connected yet.
    scrollBarValueChanged(interval);
}

void CCindralOption::initSecurity()
{
    const CCDInfo &cd = m_settings.m_CDInfo;
    checkBoxPasswordProtectCD->setChecked(cd.m_bPassword);
    editPassword->setText(cd.m_strPassword);
    editPassword->setVisible(cd.m_bPassword);

    const QDate today = QDate::currentDate();
    // The stored date counts only when the CD expires on a date; otherwise the boxes begin with
    // today.
    const QDate date = cd.m_nExpiryType == 1 && cd.m_dateExpiry.isValid() ? cd.m_dateExpiry : today;
    spinBoxYear->setValue(date.year());
    spinBoxMonth->setValue(date.month());
    // Year and month have to be set by now, and the day comes after. Without this call, a date in
    // February would offer day 31 until the user changed the month or year.
    limitDay();
    spinBoxDay->setValue(date.day());
    // For a CD that does not expire by days SetCDID stores 0, which the spin box raises to its
    // lowest, 1.
    spinBoxDays->setValue(cd.m_nExpiryDays);
    checkBoxExpirationCD->setChecked(cd.m_nExpiryType != 0);
    (cd.m_nExpiryType == 2 ? radioButtonNoDays : radioButtonAbsoluteDate)->setChecked(true);
    expiryChanged();

    // Encrypting the whole CD includes this album, even if its own flag is off.
    const bool isEnciphered = m_album.encrypted || cd.m_bEncryptAll;
    checkBoxEncryptAllAlbums->setChecked(cd.m_bEncryptAll);
    // A password requires that all albums are encrypted, so the box is locked while there is one,
    // as in ccheckBoxPasswordProtectCD_stateChanged.
    checkBoxEncryptAllAlbums->setEnabled(!cd.m_bPassword);
    checkBoxEncryptCurrentAlbum->setChecked(isEnciphered);
    checkBoxEncryptCurrentAlbum->setEnabled(!cd.m_bEncryptAll);
    checkBoxEmbedWatermark->setChecked(!m_album.watermark.startsWith(NoWatermark));
    checkBoxEmbedWatermark->setEnabled(isEnciphered);
    pushButtonSetWatermark->setEnabled(checkBoxEmbedWatermark->isChecked());
    // Printing is ruled out only for an encrypted album on a CD without password. There the box is
    // shown unticked and locked, even if the album has the permission stored.
    const bool canBeAllowed = !isEnciphered || cd.m_bPassword;
    checkBoxAllowPrintSave->setEnabled(canBeAllowed);
    checkBoxAllowPrintSave->setChecked(canBeAllowed && m_album.allowPrint);
}

void CCindralOption::connectControls()
{
    // This signal also comes when code calls setChecked, but only if the state really changes. The
    // handlers below rely on the first to set each other off, and have to allow for the second.
    const auto toggled = &QAbstractButton::toggled;
    connect(chkStartSplash, toggled, spinSplashTime, &QWidget::setEnabled);
    connect(chkStartSplash, toggled, pshPicture, &QWidget::setEnabled);
    connect(pshPicture, &QPushButton::clicked, this, &CCindralOption::pshPicture_Clicked);
    connect(chkAllowAutoFlip, toggled, this, &CCindralOption::chkAllowAutoFlip_stateChanged);
    connect(chkStartAutoFlip, toggled, this, &CCindralOption::chkStartAutoFlip_stateChanged);
    connect(srcAutoFlipInterval, &QScrollBar::valueChanged, this,
            &CCindralOption::scrollBarValueChanged);
    connect(checkBoxPasswordProtectCD, toggled, this,
            &CCindralOption::ccheckBoxPasswordProtectCD_stateChanged);
    connect(checkBoxEncryptAllAlbums, toggled, this,
            &CCindralOption::checkBoxEncryptAllAlbums_stateChanged);
    connect(checkBoxEncryptCurrentAlbum, toggled, this,
            &CCindralOption::checkBoxEncryptCurrentAlbum_stateChanged);
    connect(checkBoxEmbedWatermark, toggled, this,
            &CCindralOption::checkBoxEmbedWatermark_stateChanged);
    connect(pushButtonSetWatermark, &QPushButton::clicked, this, &CCindralOption::editWatermark);
    connect(checkBoxExpirationCD, toggled, this, &CCindralOption::expiryChanged);
    // One of the two radio buttons is enough: they lie in the same group box and exclude each
    // other, so choosing the number of days toggles this one as well.
    connect(radioButtonAbsoluteDate, toggled, this, &CCindralOption::expiryChanged);
    connect(spinBoxYear, &QSpinBox::valueChanged, this, &CCindralOption::limitDay);
    connect(spinBoxMonth, &QSpinBox::valueChanged, this, &CCindralOption::limitDay);
}

// Reads the picture only to find out whether it can be shown; what is kept is its path.
// Cancelling, or choosing a file that is no picture, leaves the earlier choice in place.
void CCindralOption::pshPicture_Clicked()
{
    const QString file = choosePicture(this);
    if (file.isEmpty())
        return;
    if (ReadPicture(file).isNull())
        showMessage(this, tr("You should selecct a picture file!"), {});
    else
        m_settings.m_strSplashPicture = file;
}

// Leaves the start box unticked both ways: flipping that has just been allowed still has to be
// started by the user's own choice. If the box was ticked, unticking it also disables the flipping
// controls through its own handler.
void CCindralOption::chkAllowAutoFlip_stateChanged(bool on)
{
    chkStartAutoFlip->setChecked(false);
    chkStartAutoFlip->setEnabled(on);
}

void CCindralOption::chkStartAutoFlip_stateChanged(bool on)
{
    for (QWidget *control : m_flippingControls)
        control->setEnabled(on);
}

void CCindralOption::scrollBarValueChanged(int value)
{
    textLabel3->setText(QString::number(value) + tr(" sec"));
}

// With a password, printing may be allowed in an enciphered album too.
void CCindralOption::ccheckBoxPasswordProtectCD_stateChanged(bool on)
{
    editPassword->setVisible(on);
    if (on)
        editPassword->setFocus();
    // Ticked even when the password is taken away: the CD stays encrypted, but the user may now
    // untick it. If this changes the box, its handlers run at once and lock printing through
    // lockPrinting.
    checkBoxEncryptAllAlbums->setChecked(true);
    checkBoxEncryptAllAlbums->setEnabled(!on);
    if (!on)
        checkBoxAllowPrintSave->setChecked(false);
    // Has to be last. When the password has just caused the encryption, lockPrinting has disabled
    // this box a moment ago, and here it becomes available again, though unticked.
    checkBoxAllowPrintSave->setEnabled(on);
}

// Ticking takes this album along and locks its own box. Unticking frees that box but leaves it
// ticked, so the album stays encrypted until the user decides otherwise.
void CCindralOption::checkBoxEncryptAllAlbums_stateChanged(bool on)
{
    if (on)
        checkBoxEncryptCurrentAlbum->setChecked(true);
    checkBoxEncryptCurrentAlbum->setEnabled(!on);
    // Called directly because the album's box sends no signal if it was ticked already. If it did
    // send one, this runs a second time with the same result.
    lockPrinting(checkBoxEncryptCurrentAlbum->isChecked());
}

void CCindralOption::checkBoxEncryptCurrentAlbum_stateChanged(bool on)
{
    lockPrinting(on);
}

// Keeps the two boxes that depend on encryption opposed: an encrypted album may have a watermark
// but no printing, and a plain one the reverse. Unticking the watermark also discards it, through
// its own handler. A password is not considered here; its handler makes the exception afterwards.
void CCindralOption::lockPrinting(bool isEnciphered)
{
    if (isEnciphered)
        checkBoxAllowPrintSave->setChecked(false);
    else
        checkBoxEmbedWatermark->setChecked(false);
    checkBoxAllowPrintSave->setEnabled(!isEnciphered);
    checkBoxEmbedWatermark->setEnabled(isEnciphered);
}

void CCindralOption::checkBoxEmbedWatermark_stateChanged(bool on)
{
    pushButtonSetWatermark->setEnabled(on);
    if (!on) {
        m_album.watermark = NoWatermark;
        // Drops the picture that editWatermark may have prepared, as the album no longer refers to
        // it.
        m_changedFiles.clear();
    } else if (!editWatermark()) {
        // Cancelling the dialog unticks the box, which enters this handler again with false: that
        // call stores "no" and disables the button.
        checkBoxEmbedWatermark->setChecked(false);
    }
}

// Returns false, with the album unchanged, when the dialog is cancelled. Only the handler of the
// box needs the answer; the button leaves the earlier watermark as it was.
bool CCindralOption::editWatermark()
{
    CWaterMarkForm dialog(m_album.watermark, this);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    m_album.watermark = dialog.getResult();
    QByteArray picture = dialog.getWatermarkImage();
    // Enciphers the picture in place with the album's key, so it has to happen before the bytes
    // are put into m_changedFiles.
    CCipher(m_album.key()).EncryptBuffer(picture);
    // Replaces the list instead of adding to it: after several edits only the latest picture is
    // left. It is held in memory under its file name, and nothing is written to disk here.
    m_changedFiles = {{WatermarkFileName(m_album.uniqueId), picture}};
    return true;
}

// Shows the date, the number of days or, without expiry, neither. The radio buttons stay visible
// and are only disabled, so the user's choice between them survives unticking the box.
void CCindralOption::expiryChanged()
{
    const bool expires = checkBoxExpirationCD->isChecked();
    const bool isDate = radioButtonAbsoluteDate->isChecked();
    radioButtonAbsoluteDate->setEnabled(expires);
    radioButtonNoDays->setEnabled(expires);
    for (QWidget *control : m_dateControls)
        control->setVisible(expires && isDate);
    spinBoxDays->setVisible(expires && !isDate);
}

// Fits the highest day to the month, leap years included. The spin box lowers a day that is now
// too high: from 31 January 2024, choosing February gives 29, and going back to January leaves it
// at 29. So chosenDate gets a day that exists.
void CCindralOption::limitDay()
{
    spinBoxDay->setMaximum(QDate(spinBoxYear->value(), spinBoxMonth->value(), 1).daysInMonth());
}

QDate CCindralOption::chosenDate() const
{
    return {spinBoxYear->value(), spinBoxMonth->value(), spinBoxDay->value()};
}

void CCindralOption::pushButtonOK_clicked()
{
    const bool endsOnDate =
        checkBoxExpirationCD->isChecked() && radioButtonAbsoluteDate->isChecked();
    // Asked before anything is stored, so that declining returns to the dialog with the copies
    // untouched. Today does not count as passed, and a past date that the CD already had is
    // accepted without asking again.
    if (endsOnDate && chosenDate() < QDate::currentDate()
        && chosenDate() != m_settings.m_CDInfo.m_dateExpiry
        && !askYesNo(this, tr("Options"),
                     tr("The expiration date has passed. Nobody could open this CD.\n"
                        "Keep the date?"),
                     false))
        return;

    m_settings.m_bSplashScreen = chkStartSplash->isChecked();
    // Without a splash screen the stored time stays as it is.
    if (m_settings.m_bSplashScreen)
        m_settings.m_nSplashInterval = spinSplashTime->value();

    m_album.company = editCompany->text();
    m_album.url = editWebURL->text();
    const bool isForAll = checkBoxUseSetting->isChecked();
    QSettings preferences = ProgramSettings();
    // Takes effect in the program's own settings straight away, unlike the album and CD options,
    // which change only in this dialog's copies. Unticked, it empties both defaults.
    preferences.setValue(CompanyKey, isForAll ? m_album.company : "");
    preferences.setValue(UrlKey, isForAll ? m_album.url : "");

    m_album.allowAutoFlip = chkAllowAutoFlip->isChecked();
    m_album.autoFlip = chkStartAutoFlip->isChecked();
    // Three cases: an album that starts flipping stores all its choices; one that merely allows it
    // keeps the interval, direction and end action it had; one that does not allow it gets
    // interval 0.
    if (m_album.autoFlip) {
        m_album.interval = srcAutoFlipInterval->value();
        // select has checked one button in each group, so checkedId is a place in the list: 2
        // gives "backward".
        m_album.direction = Directions[m_direction->checkedId()];
        m_album.atEnd = EndActions[m_atEnd->checkedId()];
    } else if (!m_album.allowAutoFlip) {
        m_album.interval = 0;
    }
    m_album.firstPageSide = FirstPageSides[m_firstPageSide->checkedId()];
    m_album.openBook = checkBoxStartOpen->isChecked();
    m_album.allowPrint = checkBoxAllowPrintSave->isChecked();
    m_album.encrypted = checkBoxEncryptCurrentAlbum->isChecked();
    // Everything has to be stored before accept, which closes the dialog.
    SetCDID();
    accept();
}

// Stores what applies to the whole CD and resets what the choices leave unused, so that no old
// password or number of days remains behind an unticked box.
void CCindralOption::SetCDID()
{
    CCDInfo &cd = m_settings.m_CDInfo;
    cd.m_bPassword = checkBoxPasswordProtectCD->isChecked();
    cd.m_strPassword = cd.m_bPassword ? editPassword->text() : "";
    const bool expires = checkBoxExpirationCD->isChecked();
    const bool isDate = radioButtonAbsoluteDate->isChecked();
    // 0 is no expiry, 1 a date and 2 a number of days from the first play. With 30 days chosen,
    // the type is 2, the days are 30 and the date is merely today's; with no expiry, the type and
    // the days are both 0.
    cd.m_nExpiryType = !expires ? 0 : isDate ? 1 : 2;
    cd.m_dateExpiry = expires && isDate ? chosenDate() : QDate::currentDate();
    cd.m_nExpiryDays = cd.m_nExpiryType == 2 ? spinBoxDays->value() : 0;
    cd.m_bEncryptAll = checkBoxEncryptAllAlbums->isChecked();
}

} // namespace cdbuilder
