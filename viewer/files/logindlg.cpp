/*
 * Builds a modal dialog, runs it and turns the outcome into a Login, whose empty name stands for
 * cancelling.
 */
#include "viewer/files/logindlg.h"

#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

Login askLogin(const QString &server, const Login &refused)
{
    QDialog dialog(QApplication::activeWindow());
    dialog.setWindowTitle(QObject::tr("Login"));
    auto *const name = new QLineEdit(refused.name);
    auto *const password = new QLineEdit;
    password->setEchoMode(QLineEdit::Password);
    auto *const where = new QLabel(server);
    where->setTextFormat(Qt::PlainText);
    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    // The rows added to this layout make the dialog the parent of the widgets, so it deletes them
    // when it goes out of scope.
    auto *const form = new QFormLayout(&dialog);
    if (!refused.name.isEmpty())
        form->addRow(new QLabel(QObject::tr("The name or the password is wrong.")));
    form->addRow(QObject::tr("Server:"), where);
    form->addRow(QObject::tr("Name:"), name);
    form->addRow(QObject::tr("Password:"), password);
    form->addRow(buttons);
    // The refused name is already filled in, so typing can begin at the password.
    if (!refused.name.isEmpty())
        password->setFocus();

    QApplication::setOverrideCursor(Qt::ArrowCursor); // the user may be waiting for a download
    const bool isAccepted = dialog.exec() == QDialog::Accepted;
    QApplication::restoreOverrideCursor();
    // Accepting with an empty name looks like giving up to a caller that checks the name.
    return isAccepted ? Login {name->text(), password->text()} : Login {};
}
