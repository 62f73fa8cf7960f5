/*
 * Lets the user place one picture or one drawn page on a small image of the paper, then prints it.
 * Either Execute fills the preview and calls run, which restores the quality, shows the paper and
 * opens the dialog modally. Placing is left to TPImage: its changed signal leads to
 * ShowPictureMetrics, which turns preview pixels into inches, millimetres and zoom. On Print, a
 * picture is read again in full, while a page is drawn anew by its callback; m_drawPage tells the
 * two cases apart.
 */
#include "viewer/window/printimgdlg.h"

#include "dialogs/busywork.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "printing/printjob.h"
#include "System/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/pages/albumpage.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/productinfo.h"

#include <QApplication>
#include <QComboBox>
#include <QFileInfo>
#include <QGroupBox>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>

#include <cmath>

namespace
{

// QualityNames and Resolutions are indexed by the Quality enum, so their order must follow it:
// Draft is 150 dpi, Normal 300, Best 600. The names are also what the settings store.
constexpr int SmallText = 11;
constexpr QRect Region(8, 10, 254, 394); // of the paper's preview
constexpr int RegionMargin = 16;
constexpr const char *QualityAttribute = "print_Single_quality";
constexpr const char *QualityNames[] = {"draft", "normal", "best"};
constexpr int Resolutions[] = {150, 300, 600};

QGroupBox *makeGroup(QWidget *parent, const char *name, const QRect &place, const QString &title)
{
    auto *const group = makeControl<QGroupBox>(parent, name, place);
    group->setTitle(title);
    setTextSize(group, SmallText);
    return group;
}

QString inches(double length)
{
    return QString::number(length, 'f', 2);
}

// Inches are rounded to two places but millimetres are cut off: 8.5 inches become "8.50 inch (215
// mm)", though they are 215.9 mm.
QString lengthText(double length) // in inches
{
    constexpr double Rounding = 1e-6; // 210 mm shall not become 209
    return TPrintImgDlg::tr("%1 inch (%2 mm)")
        .arg(inches(length))
        .arg(int(std::floor(length * 25.4 + Rounding)));
}

} // namespace

TPImage::TPImage(QWidget *parent)
    : PaperPreview({.frame = {},
                    .handle = {-4, -4, 4, 4},
                    .smallestSide = 3,
                    .dragDistance = 5,
                    .enlarges = false,
                    .skipsCutLabels = false},
                   parent)
{
}

// A quarter turn exchanges the picture's width and height, so the old box no longer has the right
// proportions and is fitted anew.
void TPImage::Rotate()
{
    turn(-1);
    Fit();
}

TPrintImgDlg::TPrintImgDlg(QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Print Photos"));
    setFixedSize(592, 449);
    auto *const region = makeControl<QFrame>(this, "PRegion", Region);
    region->setFrameStyle(QFrame::Panel | QFrame::Sunken);
    // Must exist before addSelectionGroup, which connects its buttons to it.
    m_picture = new TPImage(region);
    addPrinterGroup();
    addQualityGroup();
    addSizeGroup();
    addSelectionGroup();
    auto *const setup =
        makeControl<QPushButton>(this, "btnSetup", {8, 414, 110, 27}, tr("Printer &Setup"));
    btnOK = makeControl<QPushButton>(this, "btnOK", {404, 414, 86, 27}, tr("&Print"));
    btnOK->setDefault(true);
    auto *const cancel =
        makeControl<QPushButton>(this, "btnCancel", {498, 414, 86, 27}, tr("&Cancel"));
    connect(setup, &QPushButton::clicked, this, &TPrintImgDlg::setUp);
    connect(btnOK, &QPushButton::clicked, this, &TPrintImgDlg::print);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    // Connected last, because ShowPictureMetrics writes to the labels and the Print button made
    // above.
    connect(m_picture, &PaperPreview::changed, this, &TPrintImgDlg::ShowPictureMetrics);
}

void TPrintImgDlg::addPrinterGroup()
{
    auto *const group = makeGroup(this, "gbPrinter", {270, 4, 314, 92}, tr("Printer"));
    int y = 18;
    for (const auto &[name, caption] :
         {std::pair("LPrinterName", tr("Printer Name:")),
          std::pair("LPaperWidth", tr("Paper Width:")),
          std::pair("LPaperHeight", tr("Paper Height:")), std::pair("LQuality", tr("Quality:"))}) {
        makeLabel(group, "", {8, y, 84, 16}, caption, SmallText);
        // ShowPictureMetrics finds the label by this same name, so a name changed here must be
        // changed there.
        m_values.insert(name, makeLabel(group, name, {94, y, 192, 16}, {}, SmallText));
        y += 17;
    }
}

void TPrintImgDlg::addQualityGroup()
{
    auto *const group = makeGroup(this, "gbPrintQuality", {270, 100, 314, 62}, tr("Print Quality"));
    int x = 8;
    for (const auto &[quality, name, text] :
         {std::tuple(Best, "rbBest", tr("Best")), std::tuple(Normal, "rbNormal", tr("Normal")),
          std::tuple(Draft, "rbDraft", tr("Draft"))}) {
        auto *const button = makeControl<QRadioButton>(group, name, {x, 18, 80, 18}, text);
        m_qualities.insert(quality, button);
        // clicked comes only from the user, not from setChecked, which is why run calls setQuality
        // itself.
        connect(button, &QRadioButton::clicked, this,
                [this, quality = quality] { setQuality(quality); });
        x += 90;
    }
    LbPrintQuality = makeLabel(group, "LbPrintQuality", {8, 40, 280, 16}, {}, SmallText);
}

void TPrintImgDlg::addSizeGroup()
{
    auto *const group = makeGroup(this, "GroupBox1", {270, 166, 314, 74}, tr("Picture Size"));
    // The value's width depends on its column: on the left 116 from x = 54 ends at 170, just
    // before the right captions at 172; on the right 32 from 280 ends at 312, within the group's
    // 314.
    const auto add = [&](const char *name, const QRect &place, const QString &caption, int x) {
        makeLabel(group, "", place, caption, SmallText);
        m_values.insert(
            name,
            makeLabel(group, name, {x, place.y(), place.x() < 100 ? 116 : 32, 16}, {}, SmallText));
    };
    add("LOffset", {8, 18, 46, 16}, tr("Offset:"), 54);
    add("LPicWidth", {8, 35, 46, 16}, tr("Width:"), 54);
    add("LPicHeight", {8, 52, 46, 16}, tr("Height:"), 54);
    add("LRatioH", {172, 18, 106, 16}, tr("Zoom (Horizontal):"), 280);
    add("LRatioV", {172, 35, 106, 16}, tr("Zoom (Vertical):"), 280);
}

void TPrintImgDlg::addSelectionGroup()
{
    auto *const group = makeGroup(this, "gbSelection", {270, 244, 314, 160}, tr("Print Selection"));
    rbSingle = makeControl<QRadioButton>(group, "rbSingle", {8, 20, 104, 18}, tr("Single Picture"));
    auto *const fit = makeControl<QPushButton>(group, "Button1", {116, 17, 54, 24}, tr("Fit"));
    auto *const center =
        makeControl<QPushButton>(group, "Button2", {174, 17, 60, 24}, tr("Center"));
    auto *const rotate = makeControl<QPushButton>(group, "RotateBtn", {238, 17, 40, 24});
    rotate->setIcon(BuiltInPicture("Rotate"));
    rotate->setToolTip(tr("Rotate Picture Left"));
    // Kept together because they work only for a single picture: selectSingle enables them and
    // selectTemplate disables them.
    m_placeButtons = {fit, center, rotate};
    rbTemplate =
        makeControl<QRadioButton>(group, "rbTemplate", {8, 46, 180, 18}, tr("Use Print Template"));
    Label12 = makeLabel(group, "Label12", {22, 66, 288, 16},
                        tr("When Paper Orientation is Portrait, You can select:"), 10);
    ComboBox2 = makeControl<QComboBox>(group, "ComboBox2", {22, 83, 276, 22});
    Label10 = makeLabel(group, "Label10", {22, 108, 288, 16},
                        tr("When Paper Orientation is Landscape, You can select:"), 10);
    ComboBox1 = makeControl<QComboBox>(group, "ComboBox1", {22, 125, 276, 22});

    connect(fit, &QPushButton::clicked, m_picture, &TPImage::Fit);
    connect(center, &QPushButton::clicked, m_picture, &TPImage::Center);
    connect(rotate, &QPushButton::clicked, m_picture, &TPImage::Rotate);
    connect(rbSingle, &QRadioButton::clicked, this, &TPrintImgDlg::selectSingle);
    connect(rbTemplate, &QRadioButton::clicked, this, &TPrintImgDlg::selectTemplate);
    // activated is sent only when the user picks an entry, so filling the lists in Execute does
    // not switch to a template.
    for (QComboBox *const list : {ComboBox1, ComboBox2})
        connect(list, &QComboBox::activated, this, &TPrintImgDlg::selectTemplate);
}

// Only a reduced picture is read for the preview, but its full size goes along, since the zoom is
// reckoned from it. An unreadable file still opens the dialog, with a null picture and an empty
// size.
bool TPrintImgDlg::Execute(const QString &file)
{
    workBehindBusyCursor([&] { m_file = LocalFileOf(file); });
    const QSize size = m_file.isEmpty() ? QSize() : PictureSize(m_file);
    const QSize preview = fittedSize(size, Region.size());
    const QImage picture = size.isEmpty() ? QImage() : ReadPicture(m_file, preview);
    m_picture->setPicture(picture, picture.isNull() ? QSize() : size);
    m_sheets = readLabelSheets(
        ReadLocalText(TPathUtil::GetSystemPath() + "PrtTpl.ini").value_or(QString()));
    // The sheets are split over two lists, so each entry carries its index in m_sheets. If the
    // sheets are portrait, landscape, portrait, ComboBox2 holds 0 and 2 and ComboBox1 holds 1.
    for (int i = 0; i < m_sheets.size(); ++i)
        (m_sheets[i].isLandscape ? ComboBox1 : ComboBox2)->addItem(m_sheets[i].name, i);
    return run();
}

bool TPrintImgDlg::Execute(QSizeF page, const DrawPage &draw)
{
    setWindowTitle(tr("Print Page"));
    // Sheets of labels are offered for pictures only; their lists stay empty here.
    rbTemplate->setEnabled(false);
    m_drawPage = draw;
    // Only proportions matter: a page of 400x600 in the region of 254x394 is limited by its width
    // and becomes 254x381.
    const QSize size = page.scaled(Region.size(), Qt::KeepAspectRatio).toSize();
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::white);
    {
        // The painter lives in a block of its own so that it has finished before the image is
        // handed on.
        QPainter painter(&picture);
        draw(painter, size);
    }
    // A page has no pixels of its own, so the preview's size stands for its full size and the zoom
    // figures relate to that.
    m_picture->setPicture(picture, size);
    return run();
}

bool TPrintImgDlg::run()
{
    const QString name = TAttribute::Instance().GetValue(QualityAttribute).toString();
    // A missing or unknown name counts as Best, and setQuality then stores that name.
    const Quality quality = name == QualityNames[Draft] ? Draft
        : name == QualityNames[Normal]                  ? Normal
                                                        : Best;
    m_qualities[quality]->setChecked(true);
    setQuality(quality);
    // The paper must be set before selectSingle, which fits the picture to it.
    showPaper();
    rbSingle->setChecked(true);
    selectSingle();
    return exec() == Accepted;
}

// Besides showing the text, this sets the printer's resolution, which the zoom depends on, and
// remembers the choice even if the dialog is cancelled later.
void TPrintImgDlg::setQuality(Quality quality)
{
    const QString texts[] = {tr("Medium Quality, Text and Graphics Printing"),
                             tr("High Quality, Text and Graphics Printing"),
                             tr("Best Quality, Photographic Printing")};
    LbPrintQuality->setText(texts[quality]);
    m_printer.setResolution(Resolutions[quality]);
    TAttribute::Instance().SetValue(QualityAttribute, QualityNames[quality]);
    ShowPictureMetrics();
}

// As large as the region allows, in its middle.
void TPrintImgDlg::showPaper()
{
    // The margin leaves 222x362 of the region. A4 paper of 595x842 points is limited by the width
    // and becomes 222x314, placed at (16, 40).
    const QSizeF paper = m_printer.pageLayout().fullRect(QPageLayout::Point).size();
    const QSize room = Region.size() - 2 * QSize(RegionMargin, RegionMargin);
    const QSizeF scaled = paper.scaled(room, Qt::KeepAspectRatio);
    const QSize shown(int(scaled.width()), int(scaled.height()));
    m_picture->setPaper(
        m_printer.pageLayout(),
        {QPoint((Region.width() - shown.width()) / 2, (Region.height() - shown.height()) / 2),
         shown});
}

// Brings the figures and the Print button up to date. It runs whenever the preview reports a
// change, and after changes of quality or printer that the preview does not report.
void TPrintImgDlg::ShowPictureMetrics()
{
    const QSizeF paper = m_printer.pageLayout().fullRect(QPageLayout::Millimeter).size() / 25.4;
    const QRectF box = m_picture->shownBox();
    const QSize picture = m_picture->fullSize();
    // Taken for each direction, since showPaper cuts width and height to whole pixels and the two
    // scales can differ slightly.
    const double x = paper.width() / m_picture->width(); // inches in a pixel of the preview
    const double y = paper.height() / m_picture->height();
    const bool isFile = m_printer.outputFormat() == QPrinter::PdfFormat;
    setFittedText(m_values["LPrinterName"],
                  isFile ? QFileInfo(m_printer.outputFileName()).fileName()
                         : m_printer.printerName());
    m_values["LPaperWidth"]->setText(lengthText(paper.width()));
    m_values["LPaperHeight"]->setText(lengthText(paper.height()));
    m_values["LQuality"]->setText(tr("%1 dpi").arg(m_printer.resolution()));
    m_values["LOffset"]->setText(tr("(%1, %2) inch").arg(inches(box.x() * x), inches(box.y() * y)));
    m_values["LPicWidth"]->setText(lengthText(box.width() * x));
    m_values["LPicHeight"]->setText(lengthText(box.height() * y));
    // Zoom is printer dots for each pixel of the picture: 4 inches at 300 dpi for 600 pixels give
    // 2.00. Without a picture there is nothing to divide by, and the labels keep their text.
    if (!picture.isEmpty()) {
        const int dpi = m_printer.resolution();
        m_values["LRatioH"]->setText(inches(box.width() * x * dpi / picture.width()));
        m_values["LRatioV"]->setText(inches(box.height() * y * dpi / picture.height()));
    }
    btnOK->setEnabled(m_picture->hasContent());
}

void TPrintImgDlg::selectSingle()
{
    for (QWidget *const control :
         std::initializer_list<QWidget *> {ComboBox1, ComboBox2, Label10, Label12})
        control->setEnabled(false);
    for (QPushButton *const button : m_placeButtons)
        button->setEnabled(true);
    // The empty sheet ends the use of a template before the picture is fitted to the whole paper.
    m_picture->setLabelSheet({});
    m_picture->Fit();
}

// Only the list for the paper's present orientation can be used, and its current entry is applied
// at once. An empty list has no current data, so the preview gets an empty sheet.
void TPrintImgDlg::selectTemplate()
{
    const bool isLandscape = m_printer.pageLayout().orientation() == QPageLayout::Landscape;
    ComboBox1->setEnabled(isLandscape);
    Label10->setEnabled(isLandscape);
    ComboBox2->setEnabled(!isLandscape);
    Label12->setEnabled(!isLandscape);
    for (QPushButton *const button : m_placeButtons)
        button->setEnabled(false);
    const QVariant chosen = (isLandscape ? ComboBox1 : ComboBox2)->currentData();
    m_picture->setLabelSheet(chosen.isValid() ? m_sheets[chosen.toInt()] : LabelSheet());
}

void TPrintImgDlg::setUp()
{
    // A copy taken before the dialog, which may change the printer's layout, to compare with
    // afterwards.
    const QPageLayout paper = m_printer.pageLayout();
    if (!askForPrinter(m_printer, PrinterDialog::Setup, this))
        return;
    if (m_printer.pageLayout() == paper) { // the picture stays where the user has put it
        ShowPictureMetrics();
        return;
    }
    // A new layout needs a new preview of the paper. The orientation may have changed too, so a
    // template is chosen again from the list that now applies.
    showPaper();
    if (rbTemplate->isChecked())
        selectTemplate();
}

void TPrintImgDlg::print()
{
    // Without a printer, the setup is offered once. If there is still none, or the new paper
    // leaves nothing to print, the dialog simply stays open.
    if (!hasPrinter(m_printer)) {
        setUp();
        if (!hasPrinter(m_printer) || !m_picture->hasContent())
            return;
    }
    QImage picture;
    // The preview holds only a reduced picture, so the file is read again in full size here.
    if (!m_drawPage)
        workBehindBusyCursor([&] { picture = ReadPicture(m_file); });
    // A page leaves the picture null by design, so null is a failure only for a file.
    const QString reason =
        !m_drawPage && picture.isNull() ? tr("The picture cannot be read.") : printNow(picture);
    // An empty reason means success: accept() makes run answer true. After a failure the dialog
    // stays open, so the user can change something and try again.
    if (reason.isEmpty())
        accept();
    else
        showMessage(this, tr("An error occured while printing,") + u'\n' + tr("Error: ") + reason,
                    tr("Error"));
}

QString TPrintImgDlg::printNow(const QImage &picture)
{
    m_printer.setDocName(TProductInfo::GetNameAndEdition() + tr(" Print Job"));
    // Override cursors are stacked, so this one needs its restoreOverrideCursor below, whatever
    // the outcome of the job.
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const QString reason = runPrintJob(m_printer, [&](QPainter &painter) {
        const QPageLayout layout = m_printer.pageLayout();
        const int dpi = m_printer.resolution();
        // The preview prints a picture itself, since it knows the placing, the turns and the sheet
        // of labels.
        if (!m_drawPage) {
            m_picture->print(&painter, layout, dpi, picture);
            return;
        }
        // A page is drawn anew, as sharp as its pictures are.
        const QRectF box = m_picture->boxOnPrinter(layout.paintRectPixels(dpi).size());
        const int turns = m_picture->quarterTurns();
        // Moves the origin to the middle of the box, turns there, then goes back by half the size
        // before turning. For a box of 300x200 and one turn to the left, the page is drawn as
        // 200x300 from (-100, -150) and covers the box exactly.
        painter.translate(box.center());
        painter.rotate(90 * turns);
        // Odd turns exchange the sides. For a turn to the left, -1 % 2 is -1, which also counts as
        // true.
        const QSizeF size = turns % 2 ? box.size().transposed() : box.size();
        painter.translate(-size.width() / 2, -size.height() / 2);
        m_drawPage(painter, size.toSize());
    });
    QApplication::restoreOverrideCursor();
    return reason;
}
