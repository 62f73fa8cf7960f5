#pragma once

#include "printing/paperpreview.h"

#include <QDialog>
#include <QHash>
#include <QPrinter>

#include <functional>

class QComboBox;
class QLabel;
class QPushButton;
class QRadioButton;

// The picture on the preview of the paper. It is never enlarged: one of its pixels takes at most
// one of the preview.
class TPImage final : public PaperPreview
{
    Q_OBJECT
public:
    explicit TPImage(QWidget *parent);

    void Rotate(); // to the left, and fits it again
};

// "Print Photos": one picture or page, placed and sized on the paper, or a picture on a sheet of
// labels. Made for one print.
class TPrintImgDlg final : public QDialog
{
    Q_OBJECT
public:
    explicit TPrintImgDlg(QWidget *parent);

    // Draws the page into that size at the painter's origin.
    using DrawPage = std::function<void(QPainter &painter, QSize size)>;

    // Both answer whether something was printed.
    bool Execute(const QString &file); // a picture
    bool Execute(QSizeF page, const DrawPage &draw); // only its proportions count

private:
    enum Quality { Draft, Normal, Best };

    void addPrinterGroup();
    void addQualityGroup();
    void addSizeGroup();
    void addSelectionGroup();

    bool run();
    void setQuality(Quality quality);
    void showPaper();
    void ShowPictureMetrics();
    void selectSingle();
    void selectTemplate();
    void setUp();
    void print();
    QString printNow(const QImage &picture); // the reason of a failure

    QPrinter m_printer {QPrinter::HighResolution};
    QString m_file;
    DrawPage m_drawPage; // null for a picture
    QList<LabelSheet> m_sheets;

    TPImage *m_picture;
    QHash<QString, QLabel *> m_values; // by object name
    QLabel *LbPrintQuality;
    QHash<Quality, QRadioButton *> m_qualities;
    QRadioButton *rbSingle;
    QRadioButton *rbTemplate;
    QList<QPushButton *> m_placeButtons; // Fit, Center, Rotate
    QComboBox *ComboBox1; // landscape sheets
    QLabel *Label10;
    QComboBox *ComboBox2; // portrait sheets
    QLabel *Label12;
    QPushButton *btnOK;
};
