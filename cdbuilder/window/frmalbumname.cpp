/*
 * Holds the rules for an album's name and the dialog that asks for one. The dialog is accepted
 * only when its name is not empty and has no refused character, so a caller that gets Accepted can
 * use name() without testing it again. The two free functions apply the same rules to names that
 * are entered elsewhere.
 */
#include "cdbuilder/window/frmalbumname.h"

#include "cdbuilder/project/cimplcindral.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"

#include <QLineEdit>
#include <QPushButton>

#include <algorithm>

namespace cdbuilder
{

// An empty name passes, as it has no character to refuse; callers test for that themselves.
bool checkAlbumName(QWidget *parent, const QString &name)
{
    const QString refused = QStringLiteral("/\\:?*\"<>|");
    if (std::none_of(name.begin(), name.end(), [&](QChar c) { return refused.contains(c); }))
        return true;
    showWarning(parent,
                "A filename cann't contain any of the following characters:\n" + QString(19, u' ')
                    + refused + QString(18, u' '),
                "warning");
    return false;
}

int longestNewName(const QString &oldName)
{
    // An old name of 60 characters keeps a limit of 60, one of 10 may grow to 48. With a lower
    // limit the edit field would cut the old name.
    return std::max(LongestAlbumName, int(oldName.size()));
}

frmAlbumName::frmAlbumName(const QString &name, QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Set Album Name"));
    setFixedSize(262, 110);
    txtAlbumName = makeControl<QLineEdit>(this, "txtAlbumName", {20, 20, 221, 21}, name);
    txtAlbumName->setMaxLength(longestNewName(name));
    txtAlbumName->selectAll();
    txtAlbumName->setFocus();
    auto *ok = makeControl<QPushButton>(this, "btnOk", {50, 60, 80, 31}, tr("OK"));
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {150, 60, 80, 31}, tr("Cancel"));
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, &frmAlbumName::slotOk);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

QString frmAlbumName::name() const
{
    return CImplCindral::albumName(txtAlbumName->text());
}

void frmAlbumName::slotOk()
{
    if (name().isEmpty())
        showMessage(this, tr("Album name should not be empty.\nplease enter an album name."),
                    tr("Mac Cindral"));
    else if (checkAlbumName(this, name()))
        accept();
}

} // namespace cdbuilder
