#pragma once

#include "printing/paperpreview.h"

#include <QDialog>
#include <QHash>

class QComboBox;
class QGroupBox;
class QLabel;
class QPrinter;
class QPushButton;
class QRadioButton;

// The preview in the photo dialog: a picture may be enlarged to any size.
class CPrintingImage final : public PaperPreview
{
    Q_OBJECT
public:
    explicit CPrintingImage(QWidget *parent);

    void Rotate(); // to the left by 90 degrees
};

// "Print Photo": one picture, placed and sized on the paper or repeated on a sheet of labels.
// Closes as accepted after the printing system took the job. The printer is borrowed.
class CPhotoPrint final : public QDialog
{
    Q_OBJECT
public:
    explicit CPhotoPrint(QWidget *parent);

    void InitPhotoPrintDlg(QPrinter *printer, const QString &path);

public slots:
    void Fit() { PixmapLabel1->Fit(); }
    void Center() { PixmapLabel1->Center(); }
    void Rotate() { PixmapLabel1->Rotate(); }
    void PrinterSetup();
    void Print();
    void RadioButtonSingleChanged(bool on);
    void RadioButtonTemplateChanged(bool on);
    void ComboBoxPortaitChanged() { showTemplate(); }
    void ComboBoxlandscapeChanged() { showTemplate(); }

private:
    void SetPrinterProperties();
    void ReadPrintTemplate(const QString &path);
    void ResetAllValues();
    std::optional<LabelSheet> getSelectedTemplate() const;
    void showTemplate();
    QString printPicture(const QImage &picture); // the reason of a failure

    QPrinter *m_printer = nullptr;
    QString m_path;
    QList<LabelSheet> m_templates;

    CPrintingImage *PixmapLabel1;
    QGroupBox *GroupBox1;
    QHash<QString, QLabel *> m_values; // by object name
    QRadioButton *RadioButtonSingle;
    QRadioButton *RadioButtonTemplate;
    QList<QPushButton *> m_placeButtons; // Fit, Center, Rotate
    QLabel *TextLabel9;
    QLabel *TextLabel10;
    QComboBox *ComboBoxPortrait;
    QComboBox *ComboBoxLandscape;
    QPushButton *PushButtonPrint;
};
