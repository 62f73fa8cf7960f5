#pragma once

#include <QDialog>

class QCheckBox;
class QLabel;
class QPushButton;
class QTreeWidget;

namespace cdbuilder
{

// Lists what will go onto the CD and asks who shall burn it.
class frmCDInformation final : public QDialog
{
    Q_OBJECT
public:
    explicit frmCDInformation(QWidget *parent);

    void Initialize(); // for cdFolder

    static QString getFileSizeString(const QString &path); // of a file, or of all in a folder

    QString cdFolder;
    QCheckBox *chkBurnCD; // with other software

public slots:
    void slotOtherSoftware(bool on);

private:
    QLabel *textLabel6;
    QTreeWidget *lstDirectory;
    QPushButton *btnBurn;
};

} // namespace cdbuilder
