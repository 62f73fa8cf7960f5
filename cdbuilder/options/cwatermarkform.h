#pragma once

#include "cdbuilder/options/watermarkset.h"

#include <QDialog>
#include <QFont>

class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;
class QScrollBar;
class QSpinBox;

namespace cdbuilder
{

// Edits the watermark of an album and shows it on a sample picture.
class CWaterMarkForm final : public QDialog
{
    Q_OBJECT
public:
    // With the album's watermark set text; without one the dialog opens on the user's defaults.
    CWaterMarkForm(const QString &set, QWidget *parent);

    // After OK: the set text, and the content of the picture file that belongs to it.
    QString getResult() const { return m_result; }
    QByteArray getWatermarkImage() const { return m_markFile; }

private:
    void InitWaterMark();
    void GetDefault();
    void SetAsDefault();

    void TextSelected(bool on); // or else a picture
    void BrowsePicture();
    void FontText();
    void OK();

    void createMark();
    void WaterMarkRepaint();

    WatermarkSet m_set;
    QFont m_font;
    QImage m_mark; // null: the picture cannot be read
    QImage m_page;
    QString m_result;
    QByteArray m_markFile;

    QLabel *pixmapLabel2;
    QRadioButton *radioButtonPicture;
    QLineEdit *lineEdit; // the picture's file
    QPushButton *pushButtonBrowse;
    QRadioButton *radioButtonText;
    QLineEdit *lineEdit5; // the text
    QPushButton *pushButtonFont;
    QLabel *textLabel1; // of the angle
    QSpinBox *spinBoxRotateAngle;
    QScrollBar *scrollBarDepth;
    QLineEdit *lineEditDepth;
};

} // namespace cdbuilder
