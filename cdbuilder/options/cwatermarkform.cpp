/*
 * Lets the user put together a watermark, previews it and hands back its set text with the picture
 * as BMP bytes. The controls write into m_set and m_font; createMark turns these into m_mark, and
 * WaterMarkRepaint lays m_mark over a copy of the sample page. A change of content goes through
 * both steps, a change of position or depth only through the second. The new set text is made in
 * OK, so a cancelled dialog still returns the text it was opened with.
 */
#include "cdbuilder/options/cwatermarkform.h"

#include "cdbuilder/options/crendertext.h"
#include "dialogs/choices.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "Kernel/programsettings.h"

#include <QBuffer>
#include <QButtonGroup>
#include <QDir>
#include <QFileInfo>
#include <QFontDialog>
#include <QGridLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QSpinBox>

namespace cdbuilder
{

namespace
{

// Bounds for a picture mark; a text mark is as large as its font makes it.
constexpr QSize LargestMark(72, 72);
const QString Defaults = QStringLiteral("Cindral/Watermark");

// Bits that are added up in the one setting FontStyle: bold and underlined is 1 + 4 = 5.
enum FontStyle { Bold = 1, Italic = 2, Underline = 4, StrikeOut = 8 };

} // namespace

CWaterMarkForm::CWaterMarkForm(const QString &set, QWidget *parent)
    : QDialog(parent)
    , m_page(AppFolder() + "/res/Portrait.jpg")
    , m_result(set)
{
    setObjectName("Watermark");
    setWindowTitle(tr("Set Watermark"));
    setFixedSize(581, 458);
    pixmapLabel2 = makeControl<QLabel>(this, "pixmapLabel2", {10, 10, 240, 320});
    pixmapLabel2->setAlignment(Qt::AlignLeft | Qt::AlignTop);

    auto *kind = makeControl<QGroupBox>(this, "groupBox12", {260, 0, 310, 180});
    kind->setTitle(tr("Select Type"));
    radioButtonPicture =
        makeControl<QRadioButton>(kind, "radioButtonPicture", {20, 20, 90, 20}, tr("Picture"));
    lineEdit = makeControl<QLineEdit>(kind, "lineEdit", {40, 40, 160, 20});
    lineEdit->setReadOnly(true);
    pushButtonBrowse =
        makeControl<QPushButton>(kind, "pushButtonBrowse", {210, 32, 90, 35}, tr("Browse"));
    radioButtonText =
        makeControl<QRadioButton>(kind, "radioButtonText", {20, 64, 60, 20}, tr("Text"));
    makeLabel(kind, "textLabel3", {39, 84, 190, 16}, tr("Enter watermark text below:"));
    lineEdit5 = makeControl<QLineEdit>(kind, "lineEdit5", {40, 108, 160, 20});
    pushButtonFont =
        makeControl<QPushButton>(kind, "pushButtonFont", {210, 100, 90, 35}, tr("Font"));
    textLabel1 = makeLabel(kind, "textLabel1", {40, 140, 90, 20}, tr("Rotate Angle :"));
    spinBoxRotateAngle = makeControl<QSpinBox>(kind, "spinBoxRotateAngle", {130, 140, 70, 20});
    spinBoxRotateAngle->setRange(0, 360);

    auto *place = makeControl<QGroupBox>(this, "groupBox13", {260, 180, 310, 190});
    place->setTitle(tr("Select Position"));
    auto *places = makeControl<QWidget>(place, "positions", {30, 20, 270, 160});
    auto *grid = new QGridLayout(places);
    grid->setContentsMargins(11, 11, 11, 11);
    grid->setSpacing(6);
    auto *positions = new QButtonGroup(this);
    const std::pair<const char *, QString> names[] = {
        {"topLeft", tr("Top Left")},
        {"topCenter", tr("Top Center")},
        {"topRight", tr("Top Right")},
        {"centerLeft", tr("Center Left")},
        {"center", tr("Center")},
        {"centerRight", tr("Center Right")},
        {"bottomLeft", tr("Bottom Left")},
        {"bottomCenter", tr("Bottom Center")},
        {"bottomRight", tr("Bottom Right")},
        {"tiled", tr("Tiled")},
    };
    // The id of a button is its _MarkPos value, so the names above must keep the order of the
    // enum. Five rows fill one column after the other: CenterRight, 5, lands in row 0 of column 1.
    for (int i = 0; i <= Tiled; ++i) {
        auto *button = new QRadioButton(names[i].second);
        button->setObjectName(QLatin1StringView(names[i].first));
        grid->addWidget(button, i % 5, i / 5);
        positions->addButton(button, i);
    }

    makeLabel(this, "textLabel6", {10, 350, 48, 20}, tr("Depth: "));
    scrollBarDepth = makeControl<QScrollBar>(this, "scrollBarDepth", {60, 350, 130, 20});
    scrollBarDepth->setOrientation(Qt::Horizontal);
    scrollBarDepth->setRange(1, 100);
    lineEditDepth = makeControl<QLineEdit>(this, "lineEditDepth", {200, 349, 40, 22});
    lineEditDepth->setReadOnly(true);
    auto *line = makeControl<QFrame>(this, "line1", {0, 390, 580, 20});
    line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    auto *setDefault = makeControl<QPushButton>(this, "pushButtonSetDefault", {20, 410, 160, 35},
                                                tr("Set as Default"));
    auto *ok = makeControl<QPushButton>(this, "pushButtonOK", {340, 410, 100, 35}, tr("OK"));
    auto *cancel =
        makeControl<QPushButton>(this, "pushButtonCancel", {460, 410, 100, 35}, tr("Cancel"));
    ok->setDefault(true);

    // The controls are filled before they are connected; otherwise the values set here would run
    // the handlers and rebuild the mark again and again.
    InitWaterMark();
    // Both readers of the position let only 0 to 9 through, so a button with this id exists.
    positions->button(m_set.position)->setChecked(true);

    // The two radio buttons exclude each other, so choosing the picture toggles this one off and
    // one connection covers both ways.
    connect(radioButtonText, &QRadioButton::toggled, this, &CWaterMarkForm::TextSelected);
    connect(pushButtonBrowse, &QPushButton::clicked, this, &CWaterMarkForm::BrowsePicture);
    connect(pushButtonFont, &QPushButton::clicked, this, &CWaterMarkForm::FontText);
    connect(lineEdit5, &QLineEdit::textChanged, this, [this](const QString &text) {
        m_set.text = text;
        createMark();
    });
    connect(spinBoxRotateAngle, &QSpinBox::valueChanged, this, [this](int angle) {
        m_set.angle = angle;
        createMark();
    });
    // The mark itself depends on neither position nor depth, so for these two only the preview is
    // drawn again.
    connect(positions, &QButtonGroup::idClicked, this, [this](int position) {
        m_set.position = _MarkPos(position);
        WaterMarkRepaint();
    });
    connect(scrollBarDepth, &QScrollBar::valueChanged, this, [this](int depth) {
        m_set.depth = depth;
        lineEditDepth->setText(QString::number(depth));
        WaterMarkRepaint();
    });
    connect(setDefault, &QPushButton::clicked, this, &CWaterMarkForm::SetAsDefault);
    connect(ok, &QPushButton::clicked, this, &CWaterMarkForm::OK);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

// The defaults have to come first, since reading the album's set text overwrites only what that
// text names.
void CWaterMarkForm::InitWaterMark()
{
    GetDefault();
    m_set.ReadWatermarkSet(m_result);
    lineEdit5->setText(m_set.text);
    lineEdit->setText(m_set.pictureFile);
    scrollBarDepth->setValue(m_set.depth);
    lineEditDepth->setText(QString::number(m_set.depth));
    spinBoxRotateAngle->setValue(m_set.angle);
    (m_set.isText ? radioButtonText : radioButtonPicture)->setChecked(true);
    // Called directly because the toggled signal is not connected yet; this also makes the first
    // mark and preview.
    TextSelected(m_set.isText);
}

// Missing entries fall back to built-in values, and font properties that are not stored stay as
// they are in the default-constructed m_font.
void CWaterMarkForm::GetDefault()
{
    QSettings settings = ProgramSettings();
    settings.beginGroup(Defaults);
    // Accepts whole numbers from 0 to the highest one and otherwise gives the fallback: a Position
    // of 12 becomes TopLeft.
    const auto number = [&settings](const QString &key, int highest, int otherwise) {
        bool isNumber = false;
        const int value = settings.value(key, otherwise).toInt(&isNumber);
        return isNumber && value >= 0 && value <= highest ? value : otherwise;
    };
    m_set.isText = number("Type", 1, 0) == 1;
    m_set.text = settings.value("Text").toString();
    if (m_set.text.isEmpty())
        m_set.text = QStringLiteral("©");
    m_set.pictureFile = settings.value("FileName", DefaultImgWMFile).toString();
    m_set.position = _MarkPos(number("Position", Tiled, TopLeft));
    m_set.depth = number("Depth", 99, 50);
    m_set.angle = settings.value("Angle").toInt();
    if (const QString family = settings.value("FontName").toString(); !family.isEmpty())
        m_font.setFamily(family);
    // pointSize() is -1 for a font measured in pixels, and SetAsDefault stores that as it is; such
    // a size is passed over here.
    if (const int size = settings.value("FontSize").toInt(); size > 0)
        m_font.setPointSize(size);
    const int style = settings.value("FontStyle").toInt();
    if (style & Bold)
        m_font.setBold(true);
    if (style & Italic)
        m_font.setItalic(true);
    if (style & Underline)
        m_font.setUnderline(true);
    if (style & StrikeOut)
        m_font.setStrikeOut(true);
}

// Stores the current choice at once, however the dialog is closed later. The set text has no field
// for the font, so a text mark that is opened again is drawn in the font kept here.
void CWaterMarkForm::SetAsDefault()
{
    QSettings settings = ProgramSettings();
    settings.beginGroup(Defaults);
    const auto write = [&settings](const QString &key, int value) {
        settings.setValue(key, QString::number(value));
    };
    write("Type", m_set.isText ? 1 : 0);
    settings.setValue("Text", m_set.text);
    settings.setValue("FileName", m_set.pictureFile);
    write("Position", m_set.position);
    write("Depth", m_set.depth);
    settings.setValue("FontName", m_font.family());
    write("FontSize", m_font.pointSize());
    // Weights above Normal, Medium included, are stored as bold. Italic and struck out gives 2 + 8
    // = 10.
    write("FontStyle",
          (m_font.weight() > QFont::Normal ? Bold : 0) | (m_font.italic() ? Italic : 0)
              | (m_font.underline() ? Underline : 0) | (m_font.strikeOut() ? StrikeOut : 0));
    write("Angle", m_set.angle);
}

// Enables the controls of one kind and disables those of the other. The kind must be recorded
// before the mark is rebuilt, as createMark decides by m_set.isText.
void CWaterMarkForm::TextSelected(bool on)
{
    for (QWidget *control : QWidgetList {lineEdit, pushButtonBrowse})
        control->setEnabled(!on);
    for (QWidget *control : QWidgetList {lineEdit5, pushButtonFont, textLabel1, spinBoxRotateAngle})
        control->setEnabled(on);
    m_set.isText = on;
    createMark();
}

void CWaterMarkForm::BrowsePicture()
{
    const QString file = choosePicture(this, QDir::homePath(), tr("Choose a file"));
    // Cancelled: the former picture and its mark stay.
    if (file.isEmpty())
        return;
    lineEdit->setText(file);
    // An absolute path can stand here as well as a relative one, because picturePath returns
    // absolute paths unchanged.
    m_set.pictureFile = file;
    createMark();
}

void CWaterMarkForm::FontText()
{
    bool isChosen = false;
    // getFont returns a font even when the user cancels, so only isChosen tells whether to take
    // it.
    const QFont font = QFontDialog::getFont(&isChosen, QFont("Helvetica", 12), this);
    if (!isChosen)
        return;
    m_font = font;
    createMark();
}

// Works from m_set and m_font alone, so the handlers store the new value before they call it.
void CWaterMarkForm::createMark()
{
    if (m_set.isText) {
        m_mark = CRenderText::GenerateTextPixmap(m_set.text, m_font);
        // A null image has no pixel (0, 0) to read. In a real one that pixel has the paper colour,
        // the one Mark leaves out.
        if (!m_mark.isNull())
            m_mark = rotateimage(m_mark, m_set.angle, true, m_mark.pixel(0, 0));
    } else {
        const QString file = m_set.picturePath();
        m_mark = OnWhite(ReadPicture(file, fittedSize(PictureSize(file), LargestMark)));
    }
    WaterMarkRepaint();
}

void CWaterMarkForm::WaterMarkRepaint()
{
    // Mark draws into the image it is given, so each repaint starts from a new copy; on m_page
    // itself the marks would pile up.
    QImage page = m_page;
    // m_set.depth is the strength of the mark, while CWatermark takes the share of the page: 70
    // leaves the page 30 of 128 and gives the mark 98. With a null mark the page is shown as it
    // is.
    CWatermark {m_mark, m_set.position, 100 - m_set.depth, true}.Mark(page);
    pixmapLabel2->setPixmap(QPixmap::fromImage(page));
}

// Closes the dialog only if the mark could be turned into file content; on failure it stays open
// and m_result is unchanged.
void CWaterMarkForm::OK()
{
    // setText emits textChanged at once, so m_set.text and m_mark are both renewed before the mark
    // is saved below.
    if (m_set.isText && m_set.text.isEmpty())
        lineEdit5->setText("@");
    // Nothing of an earlier attempt may remain in front of or behind the new content.
    m_markFile.clear();
    QBuffer buffer(&m_markFile);
    buffer.open(QIODevice::WriteOnly);
    if (!m_mark.save(&buffer, "BMP")) {
        showWarning(this,
                    m_set.isText ? tr("This text is too long for a watermark.")
                                 : tr("The picture %1 cannot be read.").arg(m_set.pictureFile));
        return;
    }
    // Has to follow the saving, because the set text states the number of bytes.
    m_result = m_set.WriteWatermarkSet(m_markFile.size());
    accept();
}

} // namespace cdbuilder
