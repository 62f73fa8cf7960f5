/*
 * Lets the user lay a picture on the paper, or use it with a label sheet, and prints the result.
 * InitPhotoPrintDlg has to run before the dialog is used, as it supplies the printer and the path
 * that the other methods work with. The preview, PixmapLabel1, holds the paper, the picture's box
 * and the label sheet, and its changed signal makes ResetAllValues refresh the figures and the
 * Print button. Two radio buttons choose between free placing and a template. The preview has a
 * reduced picture, so printing reads the file again in full.
 */
#include "editor/cphotoprint.h"

#include "dialogs/busywork.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "printing/printjob.h"
#include "System/pictures.h"

#include <QComboBox>
#include <QFileInfo>
#include <QGroupBox>
#include <QPainter>
#include <QPrinter>
#include <QPushButton>
#include <QRadioButton>

#include <algorithm>

namespace
{

constexpr int SmallText = 11;
constexpr int PreviewPixels = 800; // of the scaled picture, on its longer side

// A4 is 297 millimetres or 11.7 inches high.
double toInches(double millimetres)
{
    // A width of 210 millimetres gives 210 * 11.7 / 297, about 8.27 inches. An inch is thus about
    // 25.38 millimetres here.
    return millimetres * 11.7 / 297;
}

} // namespace

CPrintingImage::CPrintingImage(QWidget *parent)
    : PaperPreview({.frame = {3, 3, 2, 2}, .handle = {-2, -2, 5, 5}, .smallestSide = 4}, parent)
{
}

// The box turns with the picture and shrinks only where the paper is too narrow for it.
void CPrintingImage::Rotate()
{
    const QRect area = printableArea();
    // Read before the turn, because the new box is derived from the old one.
    const QRect old = pictureBox();
    turn(-1);
    QPoint position = old.topLeft();
    // After the turn the old height is the width. With an area from x 10 to 160 and a box at x 100
    // that was 90 high, the right edge would be at 190, so the box moves to x 10. The next test
    // does the same downwards.
    if (position.x() + old.height() > area.x() + area.width())
        position.setX(area.x());
    if (position.y() + old.width() > area.y() + area.height())
        position.setY(area.y());
    const QSizeF turned = old.size().transposed();
    // In an area of 200 by 280, a box of 180 by 250 becomes 250 by 180. The limit is then 200 by
    // 180, and keeping the proportions gives 200 by 144. A box that fits keeps its size, and the
    // lower limit of 1 stops a very thin one from vanishing when the fractions are cut off.
    const QSizeF size =
        turned.scaled(turned.boundedTo(area.size()), Qt::KeepAspectRatio).expandedTo({1, 1});
    setPictureBox({position, QSize(int(size.width()), int(size.height()))});
}

CPhotoPrint::CPhotoPrint(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("CPicturePrint");
    setWindowTitle(tr("Print Photo"));
    setFixedSize(705, 514);

    auto *title = makeControl<QLabel>(this, "textLabel1", {10, 10, 80, 21}, tr("Preview :"));
    setTextSize(title, 16);
    GroupBox1 = makeControl<QGroupBox>(this, "GroupBox1", {10, 39, 340, 410});
    // The preview is a child of the dialog and not of this group, which is why
    // SetPrinterProperties adds the group's position to the paper's.
    PixmapLabel1 = new CPrintingImage(this);
    PixmapLabel1->setObjectName("PixmapLabel1");

    const auto group = [](QWidget *parent, const char *name, const QRect &place,
                          const QString &text = {}) {
        auto *box = makeControl<QGroupBox>(parent, name, place);
        box->setTitle(text);
        return box;
    };
    const auto label = [](QWidget *parent, const char *name, const QRect &place,
                          const QString &text = {}) {
        QLabel *const made = makeLabel(parent, name, place, text, SmallText);
        // Rows of height 20 stay on one line; only taller labels, such as the two template hints
        // of height 26, may wrap.
        made->setWordWrap(place.height() > 20);
        return made;
    };
    const auto value = [this, label](QWidget *parent, const char *name, const QRect &place) {
        // The object name is also the key by which ResetAllValues finds the label, so a name has
        // to change in both places.
        m_values.insert(name, label(parent, name, place));
    };
    auto *paper = group(this, "GroupBox2", {360, 30, 330, 80});
    label(paper, "TextLabel1", {10, 10, 80, 20}, tr("Printer Name:"));
    label(paper, "TextLabel2", {10, 30, 80, 20}, tr("Page Width:"));
    label(paper, "TextLabel3", {10, 50, 80, 20}, tr("Page Height:"));
    value(paper, "Printername", {91, 10, 230, 20});
    value(paper, "PageWidth", {91, 30, 160, 20});
    value(paper, "PageHeight", {91, 50, 160, 20});

    auto *size = group(this, "GroupBox3", {360, 110, 330, 90}, tr("Picture Size"));
    label(size, "TextLabel4", {5, 20, 45, 20}, tr("Offset:"));
    label(size, "TextLabel5", {5, 40, 45, 20}, tr("Width:"));
    label(size, "TextLabel6", {5, 60, 45, 20}, tr("Height:"));
    label(size, "TextLabel7", {187, 20, 107, 20}, tr("Zoom (Horizontal):"));
    label(size, "TextLabel8", {187, 40, 107, 20}, tr("Zoom (Vertical):"));
    value(size, "PicSizeOffset", {50, 20, 136, 20});
    value(size, "PicSizeWidth", {50, 40, 136, 20});
    value(size, "PicSizeHeight", {50, 60, 136, 20});
    value(size, "PicSizeZoomHorizontal", {295, 20, 33, 20});
    value(size, "PicSizeZoomVertical", {295, 40, 33, 20});

    auto *selection = group(this, "GroupBox4", {360, 200, 330, 250}, tr("Print Selection"));
    RadioButtonSingle = makeControl<QRadioButton>(selection, "RadioButtonSingle", {10, 20, 120, 20},
                                                  tr("Single Picture"));
    auto *single = group(selection, "GroupBox5", {20, 44, 290, 50});
    auto *fit = makeControl<QPushButton>(single, "PushButtonFit", {10, 7, 80, 35}, tr("Fit"));
    auto *center =
        makeControl<QPushButton>(single, "PushButtonCenter", {100, 7, 80, 35}, tr("Center"));
    auto *rotate = makeControl<QPushButton>(single, "PushButtonRotate", {190, 7, 80, 35});
    rotate->setIcon(BuiltInPicture("Rotate"));
    rotate->setToolTip(tr("Rotate left by 90°"));
    m_placeButtons = {fit, center, rotate};

    RadioButtonTemplate = makeControl<QRadioButton>(selection, "RadioButtonTemplate",
                                                    {10, 98, 160, 20}, tr("Use Print Template"));
    auto *templates = group(selection, "GroupBox5_2", {20, 122, 290, 110});
    TextLabel9 = label(templates, "TextLabel9", {15, 6, 255, 26},
                       tr("When Paper Orientation is Portrait, you can select:"));
    ComboBoxPortrait = makeControl<QComboBox>(templates, "ComboBoxPortrait", {15, 33, 255, 20});
    TextLabel10 = label(templates, "TextLabel10", {15, 57, 255, 26},
                        tr("When Paper Orientation is Landscape, You can select:"));
    ComboBoxLandscape = makeControl<QComboBox>(templates, "ComboBoxLandscape", {15, 84, 255, 20});

    PushButtonPrint =
        makeControl<QPushButton>(this, "PushButtonPrint", {335, 470, 105, 35}, tr("Print"));
    PushButtonPrint->setDefault(true);
    auto *cancel =
        makeControl<QPushButton>(this, "PushButtonCancel", {445, 470, 105, 35}, tr("Cancel"));
    auto *setup = makeControl<QPushButton>(this, "PushButtonPPrintSetup", {565, 470, 120, 35},
                                           tr("Printer Setup"));

    connect(PushButtonPrint, &QPushButton::clicked, this, &CPhotoPrint::Print);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(fit, &QPushButton::clicked, this, &CPhotoPrint::Fit);
    connect(center, &QPushButton::clicked, this, &CPhotoPrint::Center);
    connect(rotate, &QPushButton::clicked, this, &CPhotoPrint::Rotate);
    connect(setup, &QPushButton::clicked, this, &CPhotoPrint::PrinterSetup);
    // The two radio buttons have the same parent and so exclude each other. One click makes both
    // send toggled, and each handler returns at once when its own button goes off.
    connect(RadioButtonTemplate, &QRadioButton::toggled, this,
            &CPhotoPrint::RadioButtonTemplateChanged);
    connect(RadioButtonSingle, &QRadioButton::toggled, this,
            &CPhotoPrint::RadioButtonSingleChanged);
    // activated is sent only when the user chooses, so filling the lists in ReadPrintTemplate does
    // not set off these handlers.
    connect(ComboBoxPortrait, &QComboBox::activated, this, &CPhotoPrint::ComboBoxPortaitChanged);
    connect(ComboBoxLandscape, &QComboBox::activated, this, &CPhotoPrint::ComboBoxlandscapeChanged);
    connect(PixmapLabel1, &PaperPreview::changed, this, &CPhotoPrint::ResetAllValues);
}

void CPhotoPrint::InitPhotoPrintDlg(QPrinter *printer, const QString &path)
{
    // Stored before the preview is filled, because ResetAllValues, which answers the preview's
    // changed signal, reads the printer.
    m_printer = printer;
    m_path = path;
    const QSize size = PictureSize(path);
    // A picture of 4000 by 3000 is read at 800 by 600, while one of 400 by 300 would be enlarged
    // and is held at its own size. One of 10000 by 4 would come to 800 by 0, so the height is
    // raised to 1. An unknown size is passed on as it is.
    const QImage picture =
        ReadPicture(path,
                    size.isEmpty() ? size
                                   : size.scaled(PreviewPixels, PreviewPixels, Qt::KeepAspectRatio)
                                         .boundedTo(size)
                                         .expandedTo({1, 1}));
    // The second argument is the size in the file, not that of the reduced copy, so that the zoom
    // is worked out from the real pixels. If that size is unknown or the reading failed, the size
    // of what was read has to do.
    PixmapLabel1->setPicture(picture, picture.isNull() || size.isEmpty() ? picture.size() : size);
    SetPrinterProperties();
    ReadPrintTemplate(AppFolder() + "/System/printemplate.ini");
    // This comes last, because the toggled signal it sends runs RadioButtonSingleChanged, which
    // fits the picture and needs both picture and paper in place.
    RadioButtonSingle->setChecked(true);
}

// The paper as large as the group allows, in its middle.
void CPhotoPrint::SetPrinterProperties()
{
    const QSize page = m_printer->pageLayout().fullRectPixels(m_printer->resolution()).size();
    const QSize room = GroupBox1->size() - QSize(20, 20);
    // The group of 340 by 410 leaves room for 320 by 390. An upright A4 page becomes about 275 by
    // 390 there, with its corner at x 10 + 22 + 10 = 42 and y 39 + 0 + 10 = 49 in the dialog.
    const QSizeF scaled = QSizeF(page).scaled(room, Qt::KeepAspectRatio);
    const QSize paper(int(scaled.width()), int(scaled.height()));
    const QPoint corner(GroupBox1->x() + (room.width() - paper.width()) / 2 + 10,
                        GroupBox1->y() + (room.height() - paper.height()) / 2 + 10);
    PixmapLabel1->setPaper(m_printer->pageLayout(), {corner, paper});
}

void CPhotoPrint::ReadPrintTemplate(const QString &path)
{
    m_templates = readLabelSheets(ReadLocalText(path).value_or(QString()));
    for (int i = 0; i < m_templates.size(); ++i) {
        // Each entry carries the index of its sheet, since its position in the list says nothing
        // about it: the sheets are split over two lists and incomplete ones are left out. If sheet
        // 0 is incomplete and sheet 1 upright, the first portrait entry carries 1.
        if (const LabelSheet &sheet = m_templates[i]; sheet.isComplete)
            (sheet.isLandscape ? ComboBoxLandscape : ComboBoxPortrait)->addItem(sheet.name, i);
    }
}

void CPhotoPrint::ResetAllValues()
{
    const QRectF box = PixmapLabel1->shownBox();
    const QSize picture = PixmapLabel1->fullSize();
    const QSize preview = PixmapLabel1->size();
    const QSizeF paper = m_printer->pageLayout().fullRect(QPageLayout::Millimeter).size();
    const int width = qRound(paper.width());
    const int height = qRound(paper.height());
    // With paper 210 millimetres wide and a preview of 275 pixels, a pixel is about 0.7636
    // millimetres. A box 100 pixels wide is then shown as 3.01 inch (76.3636 mm). The same factor
    // serves for heights, as the preview has the paper's proportions.
    const double scale = double(width) / preview.width(); // millimetres in a pixel
    const auto length = [](double millimetres) {
        return tr("%1 inch (%2 mm)")
            .arg(toInches(millimetres), 0, 'f', 2)
            .arg(QString::number(millimetres, 'g', 6));
    };
    // Output to a PDF file has no printer to name, so the name of the file is shown instead.
    const bool isFile = m_printer->outputFormat() == QPrinter::PdfFormat;
    m_values["Printername"]->setText(isFile ? QFileInfo(m_printer->outputFileName()).fileName()
                                            : m_printer->printerName());
    m_values["PageWidth"]->setText(length(width));
    m_values["PageHeight"]->setText(length(height));
    m_values["PicSizeOffset"]->setText(tr("(%1, %2) inch")
                                           .arg(toInches(box.x() * scale), 0, 'f', 2)
                                           .arg(toInches(box.y() * scale), 0, 'f', 2));
    m_values["PicSizeWidth"]->setText(length(box.width() * scale));
    m_values["PicSizeHeight"]->setText(length(box.height() * scale));
    // Zoom is the number of printer pixels for each pixel of the picture. On a page 4960 pixels
    // wide, with a preview of 275, a box of 100 covers about 1804 pixels; a picture 1200 wide then
    // has a zoom of 1.50. Without a picture there is nothing to divide by, and the old texts stay.
    if (!picture.isEmpty()) {
        const QSize page = m_printer->pageLayout().fullRectPixels(m_printer->resolution()).size();
        const double across = double(box.width()) * page.width() / preview.width();
        const double down = double(box.height()) * page.height() / preview.height();
        m_values["PicSizeZoomHorizontal"]->setText(
            QString::number(across / picture.width(), 'f', 2));
        m_values["PicSizeZoomVertical"]->setText(QString::number(down / picture.height(), 'f', 2));
    }
    PushButtonPrint->setEnabled(PixmapLabel1->hasContent());
}

std::optional<LabelSheet> CPhotoPrint::getSelectedTemplate() const
{
    // The enabled list is the one that counts, so the lists must be switched to the paper's
    // orientation before this is called.
    const QComboBox *const list =
        ComboBoxPortrait->isEnabled() ? ComboBoxPortrait : ComboBoxLandscape;
    // An empty list has no current data, and the result is then empty too.
    const QVariant place = list->currentData();
    return place.isValid() ? std::optional(m_templates[place.toInt()]) : std::nullopt;
}

void CPhotoPrint::showTemplate()
{
    // Without a chosen template an empty sheet is set, which also removes the one shown before.
    PixmapLabel1->setLabelSheet(getSelectedTemplate().value_or(LabelSheet()));
}

void CPhotoPrint::RadioButtonSingleChanged(bool on)
{
    if (!on)
        return;
    for (QWidget *control : std::initializer_list<QWidget *> {ComboBoxPortrait, ComboBoxLandscape,
                                                              TextLabel9, TextLabel10})
        control->setEnabled(false);
    for (QPushButton *button : m_placeButtons)
        button->setEnabled(true);
    // The sheet goes before Fit is called, so that the picture is fitted to the plain paper.
    PixmapLabel1->setLabelSheet({});
    Fit();
}

void CPhotoPrint::RadioButtonTemplateChanged(bool on)
{
    if (!on)
        return;
    const bool isPortrait = m_printer->pageLayout().orientation() == QPageLayout::Portrait;
    // This has to precede showTemplate, which finds the template through the list that is enabled.
    ComboBoxPortrait->setEnabled(isPortrait);
    TextLabel9->setEnabled(isPortrait);
    ComboBoxLandscape->setEnabled(!isPortrait);
    TextLabel10->setEnabled(!isPortrait);
    for (QPushButton *button : m_placeButtons)
        button->setEnabled(false);
    showTemplate();
}

void CPhotoPrint::PrinterSetup()
{
    if (!askForPrinter(*m_printer, PrinterDialog::Setup, this))
        return;
    // The setup can change size and orientation, so the paper is rebuilt and the current mode
    // applied anew. The handlers are called directly because the radio buttons do not change and
    // so send no signal. For a single picture this fits it again and loses the user's placing.
    SetPrinterProperties();
    if (RadioButtonSingle->isChecked())
        RadioButtonSingleChanged(true);
    else
        RadioButtonTemplateChanged(true);
}

void CPhotoPrint::Print()
{
    if (!hasPrinter(*m_printer)) {
        // Paper and box are noted before the setup, which would fit the picture anew. The box is
        // put back only if the layout is still the same, since its position means nothing on other
        // paper.
        const QPageLayout paper = m_printer->pageLayout();
        const QRect box = PixmapLabel1->pictureBox();
        PrinterSetup();
        if (!hasPrinter(*m_printer) || !PixmapLabel1->hasContent())
            return;
        if (m_printer->pageLayout() == paper) // the picture lies where the user has put it
            PixmapLabel1->setPictureBox(box);
    }
    QImage picture;
    // The picture is captured by reference and read right afterwards, so the work has to be
    // finished when this call returns. No size is given here, unlike for the preview.
    workBehindBusyCursor([&picture, path = m_path] { picture = ReadPicture(path); });
    const QString reason =
        picture.isNull() ? tr("The picture cannot be read.") : printPicture(picture);
    // An empty reason means success and closes the dialog. After a failure it stays open, so the
    // user can try again with the same settings.
    if (reason.isEmpty())
        accept();
    else
        showMessage(this, tr("The picture was not printed.") + u'\n' + reason);
}

QString CPhotoPrint::printPicture(const QImage &picture)
{
    m_printer->setDocName(QFileInfo(m_path).fileName());
    return runPrintJob(*m_printer, [&](QPainter &painter) {
        const QPageLayout layout = m_printer->pageLayout();
        const int dpi = m_printer->resolution();
        // This runs in both modes; the template mode only adds the outlines of the labels below.
        PixmapLabel1->print(&painter, layout, dpi, picture);
        if (!RadioButtonTemplate->isChecked())
            return;
        // Labels are measured from the corner of the paper, but the painter starts at the
        // printable area. If that area begins at 50, 50, the origin moves back by 50 both ways.
        painter.translate(-layout.paintRectPixels(dpi).topLeft());
        for (const QRectF &label : getSelectedTemplate().value_or(LabelSheet()).labels())
            painter.drawRect(QRectF(label.topLeft() * dpi, label.size() * dpi));
    });
}
