/*
 * Lays out the start dialog by hand at a fixed size and turns the chosen radio button into a text
 * that the caller fetches after exec. The three make functions run first in the constructor,
 * because the rest of it uses the radio buttons and the combo box that they create. OK stores the
 * selection and accepts, while the other ways out meet in a question that m_Answered can switch
 * off. When an album reaches the parent window, the dialog withdraws without asking. Hiding the
 * tips moves the remaining widgets by the places recorded during construction.
 */
#include "editor/cselectopen.h"

#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "Kernel/files.h"
#include "System/pictures.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QTextEdit>

namespace
{

constexpr int Height = 441;
// This width holds only until the tips are switched for the first time; from then on the two
// widths below alternate.
constexpr int FirstWidth = 628;
constexpr int WidthWithTips = 624;
constexpr int WidthWithoutTips = 388;
// How far the widgets beside the tips move left when these are hidden: a box at x = 260 goes to
// 20.
constexpr int TipsShift = 240;

void addPicture(QWidget *parent, const char *name, QPoint place, const QString &picture)
{
    auto *label = makeControl<QLabel>(parent, name, {place, QSize(40, 40)});
    // The label is always 40 by 40 and scales its contents, so a picture of another size is
    // stretched to fill it.
    label->setPixmap(BuiltInPicture(picture));
    label->setScaledContents(true);
}

} // namespace

CSelectOpen::CSelectOpen(const QStringList &recentFiles, QWidget *parent)
    : QDialog(parent)
{
    // The filter lets the dialog notice events meant for the parent. Qt removes it when the dialog
    // is destroyed, so nothing has to undo this.
    if (parent)
        parent->installEventFilter(this);
    setObjectName("Lorvane");
    setWindowTitle(g_sCaption);
    makeTips();
    makeNewChoices();
    makeExistingChoices();
    auto *showTips =
        makeControl<QCheckBox>(this, "checkBox1", {260, 407, 100, 20}, tr("Show tips"));
    showTips->setChecked(true);
    auto *ok = makeControl<QPushButton>(this, "okButton", {400, 400, 105, 33}, tr("OK"));
    auto *close = makeControl<QPushButton>(this, "closeButton", {515, 400, 105, 33}, tr("Close"));
    // The two group boxes were recorded where they were made. A widget added to the right of the
    // tips has to be recorded as well, or it stays behind when the tips are hidden.
    for (QWidget *widget : std::initializer_list<QWidget *> {showTips, ok, close})
        m_places.append({widget, widget->pos()});
    setFixedSize(FirstWidth, Height);

    // They lie in two boxes, yet exactly one of them is chosen.
    auto *choices = new QButtonGroup(this);
    for (QRadioButton *choice : {radioButton1, radioButton2, radioButton3, radioButton4})
        choices->addButton(choice);
    comboBox2->addItems(recentFiles);
    // The button was created in makeExistingChoices and is not kept in a field, so it is found by
    // its object name. Changing the name there alone would give null here.
    auto *browse = findChild<QPushButton *>("browseButton");
    (recentFiles.isEmpty() ? radioButton4 : radioButton3)->setChecked(true);
    (recentFiles.isEmpty() ? browse : ok)->setDefault(true);
    (recentFiles.isEmpty() ? radioButton4 : radioButton3)->setFocus();

    connect(ok, &QPushButton::clicked, this, &CSelectOpen::btnOK);
    connect(close, &QPushButton::clicked, this, &CSelectOpen::btnClose);
    connect(browse, &QPushButton::clicked, this, &CSelectOpen::btnBrowse);
    // Browse is the default only until something else has been chosen.
    connect(choices, &QButtonGroup::buttonToggled, ok, [ok] { ok->setDefault(true); });
    connect(showTips, &QCheckBox::toggled, this, &CSelectOpen::chkShowTips);
    // Who names an album means to open it.
    connect(comboBox2, &QComboBox::editTextChanged, radioButton3,
            [this] { radioButton3->setChecked(true); });
}

void CSelectOpen::makeTips()
{
    auto *tips = makeControl<QTextEdit>(this, "textEdit1", {10, 10, 220, 380});
    tips->setFocusPolicy(Qt::NoFocus);
    tips->setReadOnly(true);
    tips->document()->setDocumentMargin(8);
    // If the tips cannot be read, the field stays empty and the dialog works all the same.
    tips->setPlainText(ReadLocalText(AppFolder() + "/System/tips.txt").value_or(QString()));
    auto *line = makeControl<QFrame>(this, "line1", {235, 10, 20, 423});
    line->setFrameStyle(QFrame::VLine | QFrame::Sunken);
    auto *more = makeControl<QPushButton>(this, "moreTips", {125, 400, 105, 33}, tr("More Tips"));
    connect(more, &QPushButton::clicked, this, &CSelectOpen::btnMoreTips);
    // This list is what chkShowTips hides and shows; a new widget in the tips column belongs in
    // it.
    m_tips = {tips, line, more};
}

void CSelectOpen::makeNewChoices()
{
    auto *group = makeControl<QGroupBox>(this, "buttonGroup1", {260, 10, 360, 170});
    group->setTitle(tr("Create a new Tessaly"));
    m_places.append({group, group->pos()});
    addPicture(group, "pixmapLabel1", {15, 35}, "PictureFolder");
    radioButton1 =
        makeControl<QRadioButton>(group, "radioButton1", {70, 33, 280, 20}, tr("From a Folder"));
    makeLabel(group, "textLabel1", {90, 54, 260, 28},
              tr("(This will import image files from\n the folder into the Tessaly)"), 11);
    addPicture(group, "pixmapLabel2", {15, 102}, "Album");
    radioButton2 =
        makeControl<QRadioButton>(group, "radioButton2", {70, 100, 280, 20}, tr("Blank Tessaly"));
    makeLabel(group, "textLabel2_2", {90, 121, 260, 28},
              tr("(This will create a blank Tessaly. \nYou can insert image files later)"), 11);
}

void CSelectOpen::makeExistingChoices()
{
    auto *group = makeControl<QGroupBox>(this, "groupBox1", {260, 190, 360, 200});
    m_places.append({group, group->pos()});
    addPicture(group, "pixmapLabel2_2", {15, 20}, "Album");
    radioButton3 = makeControl<QRadioButton>(group, "radioButton3", {70, 20, 280, 20},
                                             tr("Open an existing Tessaly"));
    comboBox2 = makeControl<QComboBox>(group, "comboBox2", {90, 47, 255, 25});
    comboBox2->setEditable(true);
    comboBox2->setCompleter(nullptr); // a path counts as it was typed
    // Pressing Enter in the field must not add the typed text to the list of recent files.
    comboBox2->setInsertPolicy(QComboBox::NoInsert);
    makeControl<QPushButton>(group, "browseButton", {240, 80, 105, 33}, tr("Browse"));
    addPicture(group, "pixmapLabel2_2_2", {15, 135}, "Album");
    radioButton4 = makeControl<QRadioButton>(group, "radioButton4", {70, 145, 280, 20},
                                             tr("Open a sample Tessaly"));
}

void CSelectOpen::btnOK()
{
    m_Answered = true;
    if (radioButton1->isChecked()) {
        const QString folder =
            QFileDialog::getExistingDirectory(this, tr("Open Folder"), QDir::homePath());
        // Cancelling the folder dialog returns to this one, with the selection unchanged.
        if (folder.isEmpty())
            return;
        m_Selection = folder;
    } else if (radioButton2->isChecked()) {
        // This text and "Sample Book" stand in for a path. They are not translated, so the caller
        // can compare them in whatever language the dialog is shown.
        m_Selection = "New Book";
    } else if (radioButton3->isChecked()) {
        // The text is passed on as it stands in the field; it may be empty or name a file that
        // does not exist.
        m_Selection = comboBox2->currentText();
    } else {
        m_Selection = "Sample Book";
    }
    accept();
}

void CSelectOpen::btnBrowse()
{
    const QString path = QFileDialog::getOpenFileName(this, tr("Choose a file"), QDir::homePath(),
                                                      tr("Opf(*.opf *.OPF *.Opf)"));
    if (path.isEmpty())
        return;
    comboBox2->addItem(path);
    comboBox2->setCurrentIndex(comboBox2->count() - 1);
    // Choosing a path that already stands in the field changes no text and sends no signal, so the
    // radio button is checked here as well.
    radioButton3->setChecked(true);
    findChild<QPushButton *>("okButton")->setFocus();
}

void CSelectOpen::btnClose()
{
    if (!askYesNo(this, g_sCaption, tr("Do you want to exit Lorvane Pro?"), true))
        return;
    m_Answered = true;
    // Calling the base class directly leaves out the override, which is what sends an unanswered
    // reject here.
    QDialog::reject();
}

void CSelectOpen::reject()
{
    if (m_Answered)
        QDialog::reject();
    else
        btnClose();
}

bool CSelectOpen::eventFilter(QObject *watched, QEvent *event)
{
    // The event is noticed but still passed on to the parent. Queuing the call lets the delivery
    // finish before the dialogs begin to close.
    if (event->type() == QEvent::Type(OpenChosenPathEvent)) // the window opens it after the dialog
        QMetaObject::invokeMethod(this, &CSelectOpen::giveWay, Qt::QueuedConnection);
    return QDialog::eventFilter(watched, event);
}

void CSelectOpen::giveWay()
{
    // Each of these runs an event loop of its own inside a slot of this dialog. Rejected, it
    // returns as if cancelled, so btnOK, btnBrowse or btnClose ends without effect and this dialog
    // can finish.
    for (auto *over : findChildren<QDialog *>()) // a question or a file dialog
        over->reject();
    m_Answered = true;
    // Calling done instead of reject closes without the question. The selection is still empty
    // then, since only btnOK sets it.
    done(Rejected);
}

void CSelectOpen::btnMoreTips()
{
    showHelpPage(this, "System/Help/Creating_A_Tessaly.htm");
}

// The dialog grows and shrinks on both sides, so that its middle stays.
void CSelectOpen::chkShowTips(bool on)
{
    // Half the difference is (624 - 388) / 2 = 118. A dialog at x = 100 with tips has its middle
    // at 412; without them it starts at 218 and the middle is 218 + 194 = 412 again.
    const int shift = (WidthWithTips - WidthWithoutTips) / 2;
    const QPoint position = pos() + QPoint(on ? -shift : shift, 0);
    setFixedSize(on ? WidthWithTips : WidthWithoutTips, Height);
    move(position);
    for (QWidget *widget : std::as_const(m_tips))
        widget->setVisible(on);
    // The new position is counted from the recorded place and not from the current one, so
    // repeated switching does not let the widgets drift.
    for (const auto &[widget, place] : std::as_const(m_places))
        widget->move(place - QPoint(on ? 0 : TipsShift, 0));
}
