#include "cdbuilder/burn/frmburninfo.h"

#include "dialogs/forms.h"
#include "System/pictures.h"

#include <QPushButton>

namespace cdbuilder
{

frmBurnInfo::frmBurnInfo(QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(QStringLiteral("Mac Cindral"));
    setFixedSize(467, 176);
    makeControl<QLabel>(this, "picture", {20, 15, 80, 80})
        ->setPixmap(BuiltInPicture("Application"));
    lblText = makeLabel(this, "lblText", {120, 10, 330, 110}, {}, 14);
    lblText->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    lblText->setWordWrap(true);
    btnOk = makeControl<QPushButton>(this, "btnOk", {240, 130, 90, 33}, tr("OK"));
    btnOk->setDefault(true);
    btnCancel = makeControl<QPushButton>(this, "btnCancel", {350, 130, 90, 33}, tr("Cancel"));
    connect(btnOk, &QPushButton::clicked, this, &QDialog::accept);
    connect(btnCancel, &QPushButton::clicked, this, &QDialog::reject);
}

void frmBurnInfo::showApplication(const QString &name)
{
    lblText->setText(tr("You have chosen to create an Album CD with a third party software. Mac "
                        "Lorvane has detected '%1' in your computer. Please click 'OK' to create "
                        "the CD using %1.")
                         .arg(name));
}

void frmBurnInfo::showCopying(const QString &cdFolder)
{
    lblText->setText(tr("To create the CD manually, copy the contents of the AlbumCD folder "
                        "located at [%1] onto a blank CD-R.")
                         .arg(cdFolder));
    btnOk->move((width() - btnOk->width()) / 2, btnOk->y());
    btnCancel->hide();
}

} // namespace cdbuilder
