/*
 * Lets the user set direction, end action and interval of automatic flipping, for one album or as
 * the default for new ones. EditAutoFlipOption translates the album's options into the dialog's
 * numbers, runs the dialog and writes the result to the album. The dialog keeps no values beside
 * its controls: the checked buttons and the scroll bar are the state that setters and getters work
 * on. A button's place in its list is its number, so the order of both lists has to agree with the
 * constants of CMacAutoFlip.
 */
#include "editor/settings/frmautoflippingoption.h"

#include "album/settingsnames.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "editor/settings/cmacattributeset.h"
#include "flip/autoflipping.h"

#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>

#include <algorithm>

namespace
{

// The result is the place in the list, or -1 when no button is checked.
int checkedOf(const QList<QRadioButton *> &buttons)
{
    const auto isChecked = [](const QRadioButton *button) { return button->isChecked(); };
    const auto checked = std::find_if(buttons.begin(), buttons.end(), isChecked);
    return checked == buttons.end() ? -1 : int(checked - buttons.begin());
}

void check(const QList<QRadioButton *> &buttons, int number)
{
    // value gives a null pointer for a number outside the list, so an unknown number leaves the
    // buttons as they are instead of failing.
    if (QRadioButton *button = buttons.value(number))
        button->setChecked(true);
}

QGroupBox *makeGroup(QWidget *parent, const char *name, const QRect &place, const QString &title)
{
    auto *const group = makeControl<QGroupBox>(parent, name, place);
    group->setTitle(title);
    return group;
}

} // namespace

frmAutoFlippingOption::frmAutoFlippingOption(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("frmAutoFlippingOption");
    setWindowTitle(tr("Auto Flipping Options"));
    setFixedSize(483, 230);

    // Rows are 23 pixels apart: 22, 45 and 68 for rows 0, 1 and 2.
    const auto makeChoice = [](QWidget *group, const char *name, int row, const QString &text) {
        return makeControl<QRadioButton>(group, name, {15, 22 + 23 * row, 240, 20}, text);
    };
    QGroupBox *const direction =
        makeGroup(this, "rgDirection", {10, 8, 270, 96}, tr("Direction of flipping"));
    m_directions = {
        makeChoice(direction, "rbControlledByMouse", 0, tr("Controlled by mouse cursor position")),
        makeChoice(direction, "rbFromFront", 1, tr("From front to back")),
        makeChoice(direction, "rbFromBack", 2, tr("From back to front"))};
    rgAction = makeGroup(this, "rgAction", {290, 8, 183, 96}, tr("Action at end of flipping"));
    m_actions = {makeChoice(rgAction, "rbStop", 0, tr("Stop")),
                 makeChoice(rgAction, "rbRepeat", 1, tr("Repeat")),
                 makeChoice(rgAction, "rbReverse", 2, tr("Reverse"))};
    // Who steers with the mouse never comes to an end.
    connect(m_directions.first(), &QAbstractButton::toggled, rgAction, &QWidget::setDisabled);

    QGroupBox *const interval =
        makeGroup(this, "gbInterval", {10, 108, 463, 72}, tr("Flipping interval"));
    makeLabel(interval, "lblMin", {15, 22, 100, 18}, tr("Min 1 Sec"));
    makeLabel(interval, "lblMax", {348, 22, 100, 18}, tr("Max 60 Sec"))
        ->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    lblInterval = makeLabel(interval, "lblInterval", {186, 20, 90, 20});
    lblInterval->setAlignment(Qt::AlignCenter);
    // Without this the label would not paint its background, and the yellow set below would not be
    // seen.
    lblInterval->setAutoFillBackground(true);
    QPalette yellow = lblInterval->palette();
    yellow.setColor(QPalette::Window, QColor(255, 255, 0));
    yellow.setColor(QPalette::WindowText, Qt::black);
    lblInterval->setPalette(yellow);
    scbInterval = makeControl<QScrollBar>(interval, "scbInterval", {15, 46, 433, 16});
    scbInterval->setOrientation(Qt::Horizontal);
    // The bar counts tenths of a second, so its ends are 1 and 60 seconds, as the labels above it
    // say. A page step is one second.
    scbInterval->setRange(10, 600);
    scbInterval->setPageStep(10);
    connect(scbInterval, &QScrollBar::valueChanged, lblInterval,
            [this](int tenths) { lblInterval->setText(GetTimeStr(tenths)); });
    // Comes after the range is set, since a scroll bar limits its value to the range it has at
    // that moment. 5000 ms puts it at 50.
    setInterval(5000);

    const auto makeButton = [this](const char *name, int x, int width, const QString &text) {
        return makeControl<QPushButton>(this, name, {x, 188, width, 33}, text);
    };
    auto *const reset = makeButton("btnResetAll", 10, 140, tr("Reset All Settings"));
    auto *const setDefault = makeButton("btnSetDefault", 156, 120, tr("Set As Default"));
    auto *const ok = makeButton("btnOK", 290, 88, tr("OK"));
    auto *const cancel = makeButton("btnCancel", 385, 88, tr("Cancel"));
    ok->setDefault(true);
    connect(reset, &QPushButton::clicked, this, &frmAutoFlippingOption::slotResetAll);
    connect(setDefault, &QPushButton::clicked, this, &frmAutoFlippingOption::slotSetDefault);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);

    // Each call links one pair, so the former widget has to move along. The chain runs from OK
    // over the other buttons and the actions to the directions, where the mouse choice comes last.
    QWidget *before = ok;
    for (QWidget *next : QWidgetList {cancel, reset, setDefault}
             + QWidgetList(m_actions.begin(), m_actions.end())
             + QWidgetList {m_directions[1], m_directions[2], m_directions[0]}) {
        setTabOrder(before, next);
        before = next;
    }
}

void frmAutoFlippingOption::setDirection(int direction)
{
    check(m_directions, direction);
}

int frmAutoFlippingOption::getDirection() const
{
    return checkedOf(m_directions);
}

void frmAutoFlippingOption::setActionMode(int action)
{
    check(m_actions, action);
}

int frmAutoFlippingOption::getActionMode() const
{
    return checkedOf(m_actions);
}

void frmAutoFlippingOption::setInterval(int ms)
{
    scbInterval->setValue(ms / 100);
    // Written directly as well, because the bar emits no valueChanged when it already stands at
    // this value and the label would then keep its old text.
    lblInterval->setText(GetTimeStr(ms / 100));
}

int frmAutoFlippingOption::getInterval() const
{
    // Turns tenths of a second back into milliseconds: 25 on the bar is 2500.
    return scbInterval->value() * 100;
}

QString frmAutoFlippingOption::GetTimeStr(int tenths)
{
    if (tenths == 600)
        return tr("1 min");
    // Whole seconds are written without a decimal place: 30 gives "3 sec" and 25 gives "2.5 sec".
    // The end of the range, 600, is caught above as a minute.
    return tr("%1 sec").arg(QString::number(tenths / 10.0, 'f', tenths % 10 == 0 ? 0 : 1));
}

void frmAutoFlippingOption::slotResetAll()
{
    // Only the controls change here. Nothing is stored until the user confirms the dialog or makes
    // the values the default.
    setDirection(CMacAutoFlip::Forward);
    setActionMode(CMacAutoFlip::Reverse);
    setInterval(3000);
}

void frmAutoFlippingOption::slotSetDefault()
{
    // The shared defaults are changed first and then written to the settings file. The dialog
    // stays open, and cancelling it afterwards does not take this back.
    auto *const options = s_DefaultAttributeSet->value<CMacAutoFlip>(asnAutoflip);
    options->direction = getDirection();
    options->atEnd = getActionMode();
    options->interval = getInterval();
    if (!options->SaveToIniFile(OptionsSection, asnAutoflip))
        showWarning(this, tr("The settings for new albums could not be stored."));
}

// Returns true only when the album was written to; a cancelled dialog and unchanged values both
// give false.
bool EditAutoFlipOption(QWidget *parent, CCustomOpf *album)
{
    const AutoFlipOptions options = AutoFlipOptions::of(*album->flipdoc());
    // The album's record and the dialog number the directions separately, so they are translated
    // by name. What is neither FollowMouse nor Backward is shown as forward.
    const int direction = options.direction == TAutoFlipRecord::FollowMouse ? CMacAutoFlip::Manual
        : options.direction == TAutoFlipRecord::Backward                    ? CMacAutoFlip::Backward
                                                                            : CMacAutoFlip::Forward;
    // The dialog has no button for Exit, so it is shown as Repeat. The other end actions are
    // passed on with their numbers.
    const int atEnd =
        options.endAction == TAutoFlipRecord::Exit ? CMacAutoFlip::Repeat : options.endAction;
    frmAutoFlippingOption dialog(parent);
    dialog.setDirection(direction);
    dialog.setActionMode(atEnd);
    dialog.setInterval(options.interval);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    // Compared with the translated values and not with the album's own. Otherwise an album that
    // ends with Exit would seem changed to Repeat although the user touched nothing.
    if (dialog.getDirection() == direction && dialog.getActionMode() == atEnd
        && dialog.getInterval() == options.interval)
        return false;
    CMacAutoFlip(false, dialog.getDirection(), dialog.getActionMode(), dialog.getInterval())
        .ToOpf(album);
    return true;
}
