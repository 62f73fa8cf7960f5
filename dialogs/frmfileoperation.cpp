/*
 * Shows the progress of a copy, move or delete and asks about files in the way. The code that does
 * the work calls setOperation as it goes, which updates the window and then handles waiting
 * events; a press of Stop only sets m_Cancelled, and that code has to look at it. If no events are
 * handled between the calls, the window neither repaints nor hears the button. The question about
 * replacing is a separate dialog, filled by setProperties before exec.
 */
#include "dialogs/frmfileoperation.h"

#include "dialogs/forms.h"
#include "System/pictures.h"

#include <QCheckBox>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QGuiApplication>
#include <QProgressBar>
#include <QPushButton>

#include <algorithm>

namespace
{
constexpr Qt::WindowFlags NoCloseBox = Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint;

// The dialog that started the operation has just closed, and the focus is on its way back to the
// window below. If a modal window stood in the way, nobody would get it: keys would be dead
// after a short operation.
void awaitFocus()
{
    // Ends as soon as a window of this program has the focus, or after about 300 ms, as when the
    // user is in another program. Clicks and keys are held back, not lost: they are delivered when
    // events are next handled without that flag.
    for (QDeadlineTimer patience(300); !QGuiApplication::focusWindow() && !patience.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
}
}

frmFileOperation::frmFileOperation(OperationType kind, int items, qint64 totalBytes,
                                   const QString &destination, QWidget *parent)
    : QDialog(frmFileOperationParent ? frmFileOperationParent.data() : parent, NoCloseBox)
    , m_Operation(kind)
    , m_Destination(destination)
    , m_TotalSize(sizeText(totalBytes))
{
    setObjectName("frmFileOperation");
    setWindowModality(Qt::ApplicationModal);
    setWindowTitle(kind == OperationCopy       ? tr("Copy")
                       : kind == OperationMove ? tr("Move")
                                               : tr("Delete"));
    lblNumberItems = makeLabel(this, "lblNumberItems", {10, 0, 300, 21}, {}, 11, QFont::Bold);
    progressBar2 = makeControl<QProgressBar>(this, "progressBar2", {10, 25, 300, 16});
    // A range from 0 to 0 would turn the bar into a busy indicator, so an operation without items
    // counts as one.
    progressBar2->setRange(0, std::max(items, 1));
    progressBar2->setValue(0);
    progressBar2->setTextVisible(false);
    btnStop = makeControl<QPushButton>(this, "btnStop", {320, 15, 70, 31}, tr("Stop"));
    setTextSize(btnStop, 12);
    btnStop->setDefault(true);
    connect(btnStop, &QPushButton::clicked, this, &frmFileOperation::CancelPressed);
    makeLabel(this, "textLabel10", {20, 55, 50, 18}, tr("Item:"), 11);
    makeLabel(this, "textLabel12", {20, 85, 50, 18}, tr("Copied:"), 11);
    lblSize = makeLabel(this, "lblSize", {70, 85, 240, 18}, {}, 11);
    lblItem = makeLabel(this, "lblItem", {70, 55, 240, 20}, {}, 11);
    setFixedSize(400, 120);
}

QString frmFileOperation::sizeText(qint64 bytes)
{
    const double megabytes = double(bytes) / (1 << 20);
    const QString text = QString::number(megabytes, 'f', 6);
    // Below 1 MB three decimals stay: 524288 bytes give "0.500". From there on four characters
    // stay, so 1572864 bytes give "1.50", but the whole part is kept in full: 12345.6 MB gives
    // "12345".
    return text.first(megabytes < 1 ? 5 : std::max<qsizetype>(4, text.indexOf('.')));
}

void frmFileOperation::showOperation(int items, qint64 bytesDone)
{
    switch (m_Operation) {
    case OperationCopy:
        setFittedText(lblNumberItems,
                      tr("Copying %1 items to \"%2\"").arg(items).arg(m_Destination));
        break;
    case OperationMove:
        setFittedText(lblNumberItems,
                      tr("Moving %1 items to \"%2\"").arg(items).arg(m_Destination));
        break;
    case OperationDelete:
        lblNumberItems->setText(tr("Deleting %1 items to Trash").arg(items));
        break;
    }
    lblSize->setText(tr("%1 MB of %2 MB").arg(sizeText(bytesDone), m_TotalSize));
    progressBar2->setValue(items);
    // Only the step that shows the window waits for the focus; later ones find it visible.
    if (!isVisible()) {
        awaitFocus();
        show();
    }
}

void frmFileOperation::setOperation(int items, qint64 bytesDone)
{
    showOperation(items, bytesDone);
    QCoreApplication::processEvents();
}

bool frmFileOperation::disableStop()
{
    // A click handled after this finds the button disabled, so the answer stays true for the rest
    // of the work.
    btnStop->setEnabled(false);
    return !m_Cancelled;
}

void frmFileOperation::setItem(const QString &path)
{
    setFittedText(lblItem, QFileInfo(path).completeBaseName());
}

frmCopyReplace::frmCopyReplace(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("frmCopyReplace");
    setWindowTitle(tr("Copy"));
    lblDestination = makeLabel(this, "lblDestination", {20, 10, 290, 20}, {}, 11, QFont::Bold);
    auto *busy = makeControl<QProgressBar>(this, "progressBar1", {20, 40, 270, 12});
    busy->setRange(0, 0);
    busy->setTextVisible(false);
    auto *icon = makeControl<QLabel>(this, "pixIcon", {320, 20, 40, 40});
    icon->setPixmap(BuiltInPicture("ReplacedFile"));
    icon->setScaledContents(true);
    lblDescription = makeLabel(this, "lblDescription", {20, 62, 355, 60}, {}, 11);
    lblDescription->setWordWrap(true);

    chkApplyAll =
        makeControl<QCheckBox>(this, "chkApplyAll", {10, 130, 100, 21}, tr("Apply to all"));
    auto *dontReplace =
        makeControl<QPushButton>(this, "btnDontReplace", {110, 125, 115, 31}, tr("Don't Replace"));
    auto *stop = makeControl<QPushButton>(this, "btnStop", {230, 125, 71, 31}, tr("Stop"));
    auto *replace = makeControl<QPushButton>(this, "btnReplace", {306, 125, 81, 31}, tr("Replace"));
    for (QWidget *control :
         std::initializer_list<QWidget *> {chkApplyAll, dontReplace, stop, replace})
        setTextSize(control, 12);
    replace->setDefault(true);
    // accept gives 1 and reject 0. Esc and closing the window also run reject, so they leave out
    // this one file and do not stop the operation.
    connect(replace, &QPushButton::clicked, this, &QDialog::accept);
    connect(dontReplace, &QPushButton::clicked, this, &QDialog::reject);
    connect(stop, &QPushButton::clicked, this, &frmCopyReplace::slotStop);
    setFixedSize(397, 165);
}

void frmCopyReplace::setProperties(const QString &destination, const QString &name,
                                   const QString &extension, bool showApplyAll)
{
    setFittedText(lblDestination, tr("Preparing copy to \"%1\"").arg(destination));
    // Both values are filled in at once: a name that holds "%2" itself stays as it is.
    lblDescription->setText(tr("An item named \"%1\" with extension \".%2\" already exists in this "
                               "location. Do you want to replace it with the one you are moving?")
                                .arg(name, extension));
    chkApplyAll->setVisible(showApplyAll);
}
