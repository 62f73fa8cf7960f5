/*
 * Runs the options dialog for one album, with labels that act as buttons. Each step pairs a CLabel
 * with a method of the dialog. The labels handle only the mouse entering and leaving; the dialog
 * finds the step under a press or release by its position and calls the method on release. The
 * steps share m_album, which a successful rename updates.
 */
#include "cdbuilder/window/frmlaunch.h"

#include "cdbuilder/project/cimplcindral.h"
#include "cdbuilder/window/frmalbumname.h"
#include "dialogs/forms.h"
#include "System/pictures.h"

#include <QMouseEvent>
#include <QPushButton>

#include <algorithm>

namespace cdbuilder
{

namespace
{
constexpr int FrameWidth = 3;
}

CLabel::CLabel(const QString &text, const QString &tip, QLabel *tipsLabel, QWidget *parent)
    : QLabel(text, parent)
    , m_tip(tip)
    , m_tipsLabel(tipsLabel)
{
    setTextSize(this, 16, QFont::Bold);
    setLineWidth(FrameWidth);
    setIndent(3);
    // This clears the text of m_tipsLabel, so the label for the tips has to exist before any
    // CLabel is made.
    setHovered(false);
}

void CLabel::setHovered(bool on)
{
    m_isHovered = on;
    setFrameStyle(on ? int(QFrame::Panel) | int(QFrame::Raised) : int(QFrame::NoFrame));
    // The raised panel takes 3 pixels with a margin of 0, no frame takes 0 with a margin of 3: the
    // sum stays the same.
    setMargin(on ? 0 : FrameWidth); // or the text would jump
    m_tipsLabel->setText(on ? m_tip : QString());
}

void CLabel::setHover(bool on)
{
    m_isHoverOn = on;
    // The mouse may already be over the label when notice is turned on again, and no enter event
    // would follow, so its place is asked for.
    setHovered(on && underMouse());
}

void CLabel::setPressed(bool on)
{
    setFrameShadow(on ? QFrame::Sunken : QFrame::Raised);
}

void CLabel::enterEvent(QEnterEvent *)
{
    if (m_isHoverOn)
        setHovered(true);
}

void CLabel::leaveEvent(QEvent *)
{
    if (m_isHoverOn)
        setHovered(false);
}

frmLaunch::frmLaunch(CImplCindral *shelf, const QString &album, QWidget *parent)
    : QDialog(parent)
    , m_shelf(shelf)
    , m_album(album)
{
    setWindowTitle(tr("Album CD Options"));
    setFixedSize(300, 336);
    CenterForm(this);
    QLabel *tips = makeLabel(this, "lblTips", {20, 220, 261, 60});
    tips->setFrameStyle(int(QFrame::Panel) | int(QFrame::Sunken));
    tips->setWordWrap(true);
    tips->setAutoFillBackground(true);
    QPalette colours = tips->palette();
    colours.setColor(QPalette::Window, QColor(220, 220, 220));
    colours.setColor(QPalette::WindowText, QColor(0, 0, 255));
    tips->setPalette(colours);

    addStep("SetAlbumOptions", 26,
            new CLabel(tr("Set Album Options"),
                       tr("Set basic album options like auto-flipping, splash screen and security "
                          "control options."),
                       tips, this),
            &frmLaunch::setOptions);
    addStep("SetAlbumTitle", 95,
            new CLabel(tr("Set Album Title"),
                       tr("Set the title that will appear on the window title bar of the album "
                          "CD."),
                       tips, this),
            &frmLaunch::setTitle);
    addStep("PreviewAlbum", 165,
            new CLabel(tr("Preview Album"), tr("Preview your album CD before burning to CD."), tips,
                       this),
            &frmLaunch::preview);

    auto *next = makeControl<QPushButton>(this, "btnNext", {90, 290, 90, 33}, tr("Next"));
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {190, 290, 90, 33}, tr("Cancel"));
    next->setDefault(true);
    connect(next, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

void frmLaunch::addStep(const char *picture, int y, CLabel *label, void (frmLaunch::*run)())
{
    label->setGeometry(110, y, 184, 30);
    // The row comes from the number of steps so far, giving 10, 80 and 150, so the step must be
    // appended afterwards.
    makeControl<QLabel>(this, picture, {20, 10 + 70 * int(m_steps.size()), 64, 64})
        ->setPixmap(BuiltInPicture(picture));
    m_steps.append({label, run});
}

const frmLaunch::Step *frmLaunch::stepAt(const QPoint &place) const
{
    const auto step = std::find_if(m_steps.begin(), m_steps.end(), [&](const Step &one) {
        // Each side loses one pixel: a label at 110, 26 of 184 by 30 answers for x 111 to 292 and
        // y 27 to 54.
        return one.label->geometry().adjusted(1, 1, -1, -1).contains(place);
    });
    return step == m_steps.end() ? nullptr : &*step;
}

// The labels leave presses and releases to the dialog.
void frmLaunch::mousePressEvent(QMouseEvent *event)
{
    const Step *step = stepAt(event->pos());
    if (step && step->label->isHovered())
        step->label->setPressed(true);
}

void frmLaunch::mouseReleaseEvent(QMouseEvent *event)
{
    const Step *step = stepAt(event->pos());
    if (!step)
        return;
    // The label stays flat and its tip empty while the step runs, whatever the mouse does;
    // afterwards it takes up the mouse's place again.
    step->label->setHover(false);
    (this->*step->run)();
    step->label->setHover(true);
}

void frmLaunch::setOptions()
{
    m_shelf->OpfOption(m_album);
}

void frmLaunch::setTitle()
{
    frmAlbumName dialog(m_album, this);
    // A change of case alone, such as Trip to TRIP, is not passed on. m_album changes only after
    // OpfRename reports success, or later steps would use a name that the shelf does not have.
    if (dialog.exec() == QDialog::Accepted
        && dialog.name().compare(m_album, Qt::CaseInsensitive) != 0
        && m_shelf->OpfRename(dialog.name(), m_album))
        m_album = dialog.name();
}

void frmLaunch::preview()
{
    m_shelf->OpfPreview();
}

} // namespace cdbuilder
