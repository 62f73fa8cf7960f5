#pragma once

#include <QDialog>

class QLabel;
class QPushButton;

namespace cdbuilder
{

// Tells how the CD will be made when this program does not burn it.
class frmBurnInfo final : public QDialog
{
    Q_OBJECT
public:
    explicit frmBurnInfo(QWidget *parent);

    void showApplication(const QString &name); // another program burns it
    void showCopying(const QString &cdFolder); // the user copies the folder by hand

private:
    QLabel *lblText;
    QPushButton *btnOk;
    QPushButton *btnCancel;
};

} // namespace cdbuilder
