#pragma once

#include "flp/picturefiles.h"

#include <QDialog>
#include <QFrame>
#include <QLineEdit>

class QCheckBox;
class QLabel;
class QPushButton;
class QRadioButton;
class QScrollBar;

// A field for digits. Enter does not end its dialog.
class CDigitalLineEdit final : public QLineEdit
{
    Q_OBJECT
public:
    using QLineEdit::QLineEdit;

protected:
    void keyPressEvent(QKeyEvent *event) override;
};

// Shows a picture as large as it fits, on grey.
class CFrameImageRotate final : public QFrame
{
    Q_OBJECT
public:
    using QFrame::QFrame;

    void setImage(const QImage &image);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QImage m_image;
};

// Asks by which angle a picture shall be turned, and shows what comes out.
class CImageRotate final : public QDialog
{
    Q_OBJECT
public:
    CImageRotate(const QString &path, QWidget *parent);

    PictureTurn turn() const; // what the dialog shows

private slots:
    void LineEditValueChange(const QString &text);
    void ScrollBarValueChange(int value);
    void BkColorValueChanged();

private:
    void ResetImage();
    void showColour();

    QImage m_scaledImage;
    PictureTurn m_shown; // in the preview
    CFrameImageRotate *m_preview;
    CDigitalLineEdit *m_angle;
    QScrollBar *m_scrollBar;
    QCheckBox *m_resize;
    QLabel *m_colour;
    QPushButton *m_ok;
};

// How the user wants pictures resized.
struct PictureSizing {
    QSize first; // the size of the picture for which it was chosen
    QSize size;
    bool keepRatio = true; // of the others, which are fitted into that size
    int percentage = 0; // of each one's own size, in place of all that; 0: none
    bool keepOriginal = true; // as ".bak"

    QSize sizeFor(QSize picture) const;
};

// Asks for the new size of one or more pictures.
class CImageResize final : public QDialog
{
    Q_OBJECT
public:
    CImageResize(QSize first, QWidget *parent);

    PictureSizing sizing() const;

private slots:
    void LineEditRatioValueChange(const QString &text);
    void ScrollBarValueChanged(int value);
    void LineEditHeightChanged(const QString &text);
    void LineEditWidthChanged(const QString &text);

private:
    void followChoice();
    void showPercentage(int value);
    void checkFields();

    const QSize m_first;
    int m_percentage = 100; // that the fields stand for
    QCheckBox *m_keepRatio;
    QRadioButton *m_bySize;
    QRadioButton *m_byPercentage;
    CDigitalLineEdit *m_width;
    CDigitalLineEdit *m_height;
    CDigitalLineEdit *m_percent;
    QScrollBar *m_scrollBar;
    QCheckBox *m_keepOriginal;
    QPushButton *m_ok;
};

// Shows the last of several pictures that are being changed, before and after. Nothing else in the
// program takes input meanwhile.
class CImageConverting final : public QDialog
{
    Q_OBJECT
public:
    static constexpr QSize PictureSize {80, 80};

    explicit CImageConverting(QWidget *parent);

    void showPictures(const QImage &before, const QImage &after);
    void reject() override { m_Cancelled = true; } // ends after the present picture

    bool m_Cancelled = false;

private:
    QLabel *m_before;
    QLabel *m_after;
};
