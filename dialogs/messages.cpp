/*
 * Builds message boxes on one class, MessageBox, so that they all win back the keyboard and show
 * plain text. showBox and askYesNo wait in exec for the answer, while openWarning makes a box that
 * lives on after the call and deletes itself when closed. The longer messages, such as file lists
 * and refused characters, are put together here and go through showMessage.
 */
#include "dialogs/messages.h"

#include "Kernel/files.h"
#include "platform/openfile.h"

#include <QApplication>
#include <QEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>

#include <algorithm>

namespace
{

constexpr int AfterWindowManager = 100; // ms; what comes before its own choice is lost

// Takes the keyboard back when a dialog over it has closed. Some window managers give it to the
// main window then, which the message blocks: it could only be closed with the mouse.
class MessageBox final : public QMessageBox
{
public:
    using QMessageBox::QMessageBox;

protected:
    bool event(QEvent *event) override
    {
        // A progress window may close while the user writes in another program.
        if (event->type() == QEvent::WindowUnblocked && QApplication::focusWindow()) {
            // With this box as its context, the timer's call is dropped if the box is gone by
            // then.
            QTimer::singleShot(AfterWindowManager, this, [this] {
                // In the meantime another dialog may have opened above; the keyboard then belongs
                // to that one.
                if (QApplication::activeModalWidget() == this)
                    activateWindow();
            });
        }
        return QMessageBox::event(event);
    }
};

void showBox(QMessageBox::Icon icon, QWidget *parent, const QString &text, const QString &title)
{
    MessageBox box(icon, title, text, QMessageBox::Ok, parent);
    box.setTextFormat(Qt::PlainText);
    box.exec();
}

} // namespace

void showMessage(QWidget *parent, const QString &text, const QString &title)
{
    showBox(QMessageBox::Information, parent, text, title);
}

void showWarning(QWidget *parent, const QString &text, const QString &title)
{
    showBox(QMessageBox::Warning, parent, text, title);
}

void showError(QWidget *parent, const QString &text)
{
    showBox(QMessageBox::Critical, parent, text,
            QCoreApplication::translate("messages", "Critical Error"));
}

void showFileList(QWidget *parent, const QString &text, const QStringList &files,
                  const QString &end)
{
    // With 15 files all are listed; with 16 the first 15 and a line of dots.
    constexpr int Shown = 15;
    showMessage(parent,
                text + "\n\n" + files.mid(0, Shown).join('\n')
                    + (files.size() > Shown ? "\n..." : "") + end);
}

void showHelpPage(QWidget *parent, const QString &page)
{
    const QString path = AppFolder() + '/' + page;
    if (!openFile(path))
        showMessage(parent,
                    QCoreApplication::translate(
                        "messages", "The help page cannot be shown. It is this file:\n%1")
                        .arg(path));
}

void openWarning(QWidget *parent, const QString &text)
{
    // Two beside each other would block the keyboard. A progress window would take it along.
    QWidget *const above = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
    // The cast gives null when the top modal window is no message box or there is none; the given
    // parent is used then.
    auto *const box = new MessageBox(QMessageBox::Warning, g_sCaption, text, QMessageBox::Ok,
                                     above ? above : parent);
    box->setTextFormat(Qt::PlainText);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->open();
}

bool askYesNo(QWidget *parent, const QString &caption, const QString &text, bool isYesDefault)
{
    MessageBox box(QMessageBox::Warning, caption, text, QMessageBox::NoButton, parent);
    box.setTextFormat(Qt::PlainText);
    QPushButton *const yes =
        box.addButton(QCoreApplication::translate("messages", "Yes"), QMessageBox::YesRole);
    QPushButton *const no =
        box.addButton(QCoreApplication::translate("messages", "No"), QMessageBox::NoRole);
    box.setDefaultButton(isYesDefault ? yes : no);
    // Esc and the close box count as a click on this button, so the comparison below gives false
    // for them.
    box.setEscapeButton(no);
    box.exec();
    return box.clickedButton() == yes;
}

bool CUtil::CheckLegalFilename(QWidget *parent, const QString &name)
{
    const auto isRefused = [](QChar c) { return RefusedInFileNames.contains(c); };
    // An empty name passes here; callers that need a name must test for that themselves.
    if (std::none_of(name.cbegin(), name.cend(), isRefused))
        return true;
    QStringList refused;
    // Lists every refused character, not only those found in the name.
    for (const QChar c : RefusedInFileNames)
        refused += c;
    showMessage(parent,
                QCoreApplication::translate(
                    "messages", "A filename cannot contain any of the following characters:")
                    + u'\n' + QString(19, u' ') + refused.join(u' '));
    return false;
}
