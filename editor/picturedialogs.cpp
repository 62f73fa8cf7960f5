/*
 * Lets the user turn or resize pictures and shows the progress of a conversion. The rotation
 * dialog keeps a small copy of the picture and turns it anew for each preview, while turn()
 * returns the values for the real one. In the resize dialog pixels, percentage and scroll bar
 * follow one another, and sizing() packs them into a rule that sizeFor() applies to any picture.
 * Since the controls update each other, guards and the choice of signals keep a change from
 * running in circles.
 */
#include "editor/picturedialogs.h"

#include "dialogs/choices.h"
#include "dialogs/forms.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QSignalBlocker>

#include <cstdlib>

namespace
{

constexpr int LongestSide = 65500; // of a JPEG file
// At four bytes a pixel. A square of 16384 by 16384 just fits, so two sides that are each allowed
// can still be too much together.
constexpr qint64 MostPixels = qint64(1) << 28; // one gigabyte

bool isWritable(QSize size)
{
    // The product needs 64 bits: 65500 * 65500 is 4290250000, more than an int holds.
    return size.width() >= 1 && size.height() >= 1 && size.width() <= LongestSide
        && size.height() <= LongestSide && qint64(size.width()) * size.height() <= MostPixels;
}

} // namespace

void CDigitalLineEdit::keyPressEvent(QKeyEvent *event)
{
    bool isDigit = false;
    // Filters the keys only. setText() does not pass through here, and the dialogs check the range
    // of the number themselves.
    event->text().toInt(&isDigit);
    switch (event->key()) {
    case Qt::Key_Escape:
        // A key event counts as accepted unless it is ignored, and would then end at this field
        // instead of reaching the dialog.
        event->ignore(); // closes the dialog
        return;
    case Qt::Key_Backspace:
    case Qt::Key_Delete:
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_Left:
    case Qt::Key_Right:
        isDigit = true;
        break;
    }
    if (isDigit)
        QLineEdit::keyPressEvent(event);
}

void CFrameImageRotate::setImage(const QImage &image)
{
    m_image = image;
    update();
}

void CFrameImageRotate::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::gray);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // The picture is fitted into the frame with its proportions kept and starts at the top left
    // corner; the rest stays grey.
    painter.drawImage(QRect({0, 0}, m_image.size().scaled(size(), Qt::KeepAspectRatio)), m_image);
}

CImageRotate::CImageRotate(const QString &path, QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Image rotate"));
    m_preview = makeControl<CFrameImageRotate>(this, "Frame3", {10, 10, 360, 330});
    makeLabel(this, "TextLabel1", {10, 352, 165, 25}, tr("Clockwise Angle (degrees)"));
    m_angle = makeControl<CDigitalLineEdit>(this, "Rotate Angle", {180, 352, 60, 25}, "0");
    m_resize = makeControl<QCheckBox>(this, "Resize", {260, 352, 110, 25}, tr("Resize"));
    m_resize->setChecked(true);
    m_scrollBar = makeControl<QScrollBar>(this, "Angle", {10, 383, 360, 16});
    m_scrollBar->setOrientation(Qt::Horizontal);
    m_scrollBar->setRange(0, 360);
    auto *const colour = makeControl<QPushButton>(this, "BackgroundColor", {10, 403, 165, 30},
                                                  tr("Background Color... "));
    m_colour = makeControl<QLabel>(this, "PixmapLabel2", {185, 403, 30, 30});
    m_colour->setAutoFillBackground(true);
    m_ok = makeControl<QPushButton>(this, "OK", {385, 10, 90, 33}, tr("OK"));
    m_ok->setDefault(true);
    auto *const cancel = makeControl<QPushButton>(this, "Cancel", {385, 50, 90, 33}, tr("Cancel"));
    connect(m_ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_angle, &QLineEdit::textChanged, this, &CImageRotate::LineEditValueChange);
    connect(m_scrollBar, &QScrollBar::valueChanged, this, &CImageRotate::ScrollBarValueChange);
    connect(m_resize, &QCheckBox::toggled, this, &CImageRotate::ResetImage);
    connect(colour, &QPushButton::clicked, this, &CImageRotate::BkColorValueChanged);
    setFixedSize(485, 439);

    const QString file = FindFile(path);
    // Read once, at the size of the preview, so that each new angle costs only the turning of a
    // small image.
    m_scaledImage =
        ReadPicture(file, PictureSize(file).scaled(m_preview->size(), Qt::KeepAspectRatio));
    showColour();
    ResetImage();
    m_angle->selectAll();
    m_angle->setFocus();
}

PictureTurn CImageRotate::turn() const
{
    // The angle comes from the field and not from m_shown, which may lag behind by a degree: after
    // 90, typing 91 leaves the preview at 90, but 91 is returned.
    return {double(m_angle->text().toInt()), m_resize->isChecked(), m_shown.background};
}

void CImageRotate::ResetImage()
{
    m_shown.enlarge = m_resize->isChecked();
    // Starts from m_scaledImage each time. Turning the last result further would add up the
    // losses.
    m_preview->setImage(
        rotateimage(m_scaledImage, m_shown.degrees, m_shown.enlarge, m_shown.background));
}

// The preview does not follow single degrees.
void CImageRotate::LineEditValueChange(const QString &text)
{
    bool isNumber = false;
    const int value = text.toInt(&isNumber);
    const bool isAngle = isNumber && value >= 0 && value <= 360;
    // Set before the early return, so an empty field or 361 blocks OK, and a valid angle frees it
    // even when the preview stays as it is.
    m_ok->setEnabled(isAngle);
    if (!isAngle || std::abs(m_shown.degrees - value) <= 1)
        return;
    // Must come before setValue(): that calls ScrollBarValueChange(), which then finds no
    // difference and returns. Otherwise the two controls would call each other and draw the
    // preview twice.
    m_shown.degrees = value;
    m_scrollBar->setValue(value);
    ResetImage();
}

void CImageRotate::ScrollBarValueChange(int value)
{
    // Ends the echo from the field's handler. It also holds back a step of a single degree: from 0
    // to 1 nothing follows, at 2 the field and the preview do.
    if (std::abs(m_shown.degrees - value) <= 1)
        return;
    m_shown.degrees = value;
    m_angle->setText(QString::number(value));
    ResetImage();
}

void CImageRotate::BkColorValueChanged()
{
    const std::optional<QRgb> colour = chooseColour(this, m_shown.background);
    // No colour means that the choice was cancelled; the old background stays.
    if (!colour)
        return;
    m_shown.background = *colour;
    showColour();
    ResetImage();
}

void CImageRotate::showColour()
{
    QPalette palette = m_colour->palette();
    palette.setColor(QPalette::Window, QColor(m_shown.background));
    m_colour->setPalette(palette);
}

CImageResize::CImageResize(QSize first, QWidget *parent)
    : QDialog(parent)
    , m_first(first)
{
    setWindowTitle(tr("Resize"));
    auto *const group = makeControl<QGroupBox>(this, "ButtonGroup4", {10, 10, 380, 190});
    m_bySize =
        makeControl<QRadioButton>(group, "RadioButton1", {10, 8, 200, 22}, tr("Set New Size:"));
    m_bySize->setChecked(true);
    m_keepRatio =
        makeControl<QCheckBox>(group, "CheckBox1", {215, 8, 160, 22}, tr("Keep Aspect Ratio"));
    m_keepRatio->setChecked(true);
    makeLabel(group, "TextLabel1", {35, 36, 45, 25}, tr("Width:"));
    m_width = makeControl<CDigitalLineEdit>(group, "LineEdit1", {85, 36, 70, 25},
                                            QString::number(first.width()));
    makeLabel(group, "TextLabel2", {170, 36, 50, 25}, tr("Height:"));
    m_height = makeControl<CDigitalLineEdit>(group, "LineEdit1_2", {225, 36, 70, 25},
                                             QString::number(first.height()));
    makeLabel(group, "TextLabel3", {305, 36, 60, 25}, tr("Pixels"));
    m_byPercentage = makeControl<QRadioButton>(group, "RadioButton2", {10, 74, 300, 22},
                                               tr("Percentage of Original:"));
    makeLabel(group, "TextLabel4", {35, 102, 85, 25}, tr("Width/Height:"));
    m_percent = makeControl<CDigitalLineEdit>(group, "LineEdit1_2_2", {125, 102, 50, 25});
    makeLabel(group, "TextLabel5", {180, 102, 15, 25}, "%");
    m_scrollBar = makeControl<QScrollBar>(group, "ScrollBar1", {200, 106, 165, 16});
    m_scrollBar->setOrientation(Qt::Horizontal);
    m_scrollBar->setRange(1, 199);
    m_keepOriginal =
        makeControl<QCheckBox>(group, "CheckBox2", {10, 150, 365, 22},
                               tr("save original picture as .bak file in the same folder"));
    m_keepOriginal->setChecked(true);
    m_ok = makeControl<QPushButton>(this, "PushButtonOK", {405, 10, 90, 33}, tr("OK"));
    m_ok->setDefault(true);
    auto *const cancel =
        makeControl<QPushButton>(this, "PushButtonCancel", {405, 50, 90, 33}, tr("Cancel"));
    connect(m_ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_bySize, &QRadioButton::toggled, this, &CImageResize::followChoice);
    // textEdited comes only from the user's typing, not from setText(), so the fields can fill
    // each other without calling back. checkFields() hangs on textChanged below because it must
    // see both kinds of change.
    connect(m_percent, &QLineEdit::textEdited, this, &CImageResize::LineEditRatioValueChange);
    connect(m_scrollBar, &QScrollBar::valueChanged, this, &CImageResize::ScrollBarValueChanged);
    connect(m_height, &QLineEdit::textEdited, this, &CImageResize::LineEditHeightChanged);
    connect(m_width, &QLineEdit::textEdited, this, &CImageResize::LineEditWidthChanged);
    for (const QLineEdit *field : {m_width, m_height, m_percent})
        connect(field, &QLineEdit::textChanged, this, &CImageResize::checkFields);
    setFixedSize(505, 210);
    // Brings the enabled states, the percentage and the OK button in line with the choice set
    // above, which was made before the signals were connected.
    followChoice();
    m_width->selectAll();
    m_width->setFocus();
}

QSize PictureSizing::sizeFor(QSize picture) const
{
    // A percentage of 0 stands for a size in pixels. The picture for which the dialog was opened
    // gets that size exactly, as do all others when the ratio is free.
    if (percentage == 0 && (picture == first || !keepRatio))
        return size;
    // Other pictures are fitted into the size: for 800 by 600, one of 1000 by 2000 becomes 300 by
    // 600.
    const QSize sized = percentage == 0 ? picture.scaled(size, Qt::KeepAspectRatio)
                                        : QSize(int(qint64(picture.width()) * percentage / 100),
                                                int(qint64(picture.height()) * percentage / 100));
    // The division rounds down, so 400 by 3 at 10 percent gives 40 by 0, which is raised to 40 by
    // 1.
    return sized.expandedTo({1, 1});
}

PictureSizing CImageResize::sizing() const
{
    // Empty fields count as 0. The percentage is also 0 while the size option is on, whatever its
    // field shows, because sizeFor() tells the two ways apart by it.
    return {m_first,
            {m_width->text().toInt(), m_height->text().toInt()},
            m_keepRatio->isChecked(),
            m_byPercentage->isChecked() ? m_percent->text().toInt() : 0,
            m_keepOriginal->isChecked()};
}

void CImageResize::followChoice()
{
    const bool isBySize = m_bySize->isChecked();
    for (QWidget *control : std::initializer_list<QWidget *> {m_keepRatio, m_width, m_height})
        control->setEnabled(isBySize);
    m_percent->setEnabled(!isBySize);
    m_scrollBar->setEnabled(!isBySize);
    // Typing a width or height changes m_percentage but not the scroll bar, which catches up here.
    if (!isBySize)
        showPercentage(m_percentage);
    checkFields();
}

void CImageResize::showPercentage(int value)
{
    m_percentage = value;
    m_percent->setText(QString::number(value));
    // The bar holds only 1 to 199. Without the blocker a percentage of 250, reached by typing a
    // large width, would come back as 199 through ScrollBarValueChanged() and overwrite the pixel
    // fields.
    const QSignalBlocker blocker(m_scrollBar);
    m_scrollBar->setValue(value);
}

void CImageResize::checkFields()
{
    const int percentage = m_percent->text().toInt();
    // The range must be checked apart from the size: an empty percentage is 0, and sizeFor() would
    // take it for the pixel option and find a valid size.
    const bool isKnown = m_bySize->isChecked() || (percentage >= 1 && percentage <= 199);
    m_ok->setEnabled(isKnown && isWritable(sizing().sizeFor(m_first)));
}

// The other fields do not follow a single percent.
void CImageResize::LineEditRatioValueChange(const QString &text)
{
    const int value = text.toInt();
    // Typing 51 after 50 leaves the pixel fields and the bar at 50, but sizing() reads the field
    // and returns 51.
    if (value >= 1 && value <= 199 && std::abs(m_percentage - value) > 1)
        ScrollBarValueChanged(value);
}

void CImageResize::ScrollBarValueChanged(int value)
{
    showPercentage(value);
    // Counted from the first size and not from the present fields, so rounding does not add up.
    // For 1600 by 1200, 75 gives 1200 by 900.
    m_width->setText(QString::number(qint64(m_first.width()) * value / 100));
    m_height->setText(QString::number(qint64(m_first.height()) * value / 100));
}

void CImageResize::LineEditHeightChanged(const QString &text)
{
    const qint64 value = text.toInt();
    // While the field is empty or 0 the others keep their values; checkFields() blocks OK
    // meanwhile.
    if (value < 1 || !m_keepRatio->isChecked())
        return;
    // For a first size of 1600 by 1200, typing 300 gives a width of 400 and 25 percent. The
    // division needs a first size without a zero side.
    m_width->setText(QString::number(value * m_first.width() / m_first.height()));
    m_percentage = int(value * 100 / m_first.height());
    m_percent->setText(QString::number(m_percentage));
}

void CImageResize::LineEditWidthChanged(const QString &text)
{
    const qint64 value = text.toInt();
    if (value < 1 || !m_keepRatio->isChecked())
        return;
    // The same from the other side: typing 800 gives a height of 600 and 50 percent. The 64-bit
    // value keeps the product from overflowing before it is divided.
    m_height->setText(QString::number(value * m_first.height() / m_first.width()));
    m_percentage = int(value * 100 / m_first.width());
    m_percent->setText(QString::number(m_percentage));
}

CImageConverting::CImageConverting(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("Image Converting");
    setWindowTitle(tr("Image Converting ..."));
    setWindowModality(Qt::ApplicationModal);
    m_before = makeControl<QLabel>(this, "before", {{10, 10}, PictureSize});
    m_after = makeControl<QLabel>(this, "after", {{230, 10}, PictureSize});
    makeLabel(this, "TextLabel1", {100, 35, 120, 25}, "======>")->setAlignment(Qt::AlignCenter);
    auto *const cancel =
        makeControl<QPushButton>(this, "CancelButton", {115, 103, 90, 33}, tr("Cancel"));
    cancel->setDefault(true);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(320, 145);
}

void CImageConverting::showPictures(const QImage &before, const QImage &after)
{
    // Can be called again for each picture: the labels change and show() leaves a visible dialog
    // as it is. Unlike exec(), show() returns at once, so the caller can go on working while the
    // modal dialog blocks the other windows.
    m_before->setPixmap(QPixmap::fromImage(before));
    m_after->setPixmap(QPixmap::fromImage(after));
    show();
}
