#include "dialogs/messages.h"

#include "Kernel/capplication.h"

#include <QCoreApplication>
#include <QMessageBox>
#include <QPushButton>

void showMessage(QWidget *parent, const QString &text)
{
    QMessageBox box(QMessageBox::Information, g_sCaption, text, QMessageBox::Ok, parent);
    box.setTextFormat(Qt::PlainText);
    box.exec();
}

bool askYesNo(QWidget *parent, const QString &caption, const QString &text, bool isYesDefault)
{
    QMessageBox box(QMessageBox::Warning, caption, text, QMessageBox::NoButton, parent);
    box.setTextFormat(Qt::PlainText);
    QPushButton *const yes =
        box.addButton(QCoreApplication::translate("messages", "Yes"), QMessageBox::YesRole);
    QPushButton *const no =
        box.addButton(QCoreApplication::translate("messages", "No"), QMessageBox::NoRole);
    box.setDefaultButton(isYesDefault ? yes : no);
    box.setEscapeButton(no);
    box.exec();
    return box.clickedButton() == yes;
}
