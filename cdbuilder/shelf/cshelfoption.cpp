/*
 * Runs the dialog in which a user sets how many levels and albums per level a bookshelf has and
 * picks its look, with a CShelf as live preview. Look changes go straight through the preview,
 * which writes the style file, so Cancel does not take them back. The size stays in m_layers and
 * m_booksPerLayer, which the caller reads after OK. The limits in the spin boxes bound each
 * number, and OK also compares their product with the number of albums.
 */
#include "cdbuilder/shelf/cshelfoption.h"

#include "cdbuilder/shelf/cselectbookshelf.h"
#include "cdbuilder/shelf/cshelf.h"
#include "dialogs/forms.h"
#include "dialogs/messages.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QGroupBox>
#include <QPushButton>
#include <QSpinBox>

#include <algorithm>

namespace cdbuilder
{

CShelfOption::CShelfOption(const QString &styleFile, int albums, QWidget *parent)
    : QDialog(parent)
    , m_albums(albums)
{
    setObjectName("ShelfOption");
    setWindowTitle(tr("Shelf Options"));
    auto *group = makeControl<QGroupBox>(this, "groupBox1", {20, 20, 420, 260});
    group->setTitle(tr("BookShelf"));
    m_shelf = makeControl<CShelf>(group, "Shelf", {20, 30, 180, 210});
    m_shelf->SetShelfStyle(styleFile);

    makeLabel(group, "textLabel1", {230, 30, 120, 20}, tr("Number of Levels:"), 13);
    spinBoxNumofLevel = makeControl<QSpinBox>(group, "spinBoxNumofLevel", {350, 30, 60, 20});
    spinBoxNumofLevel->setRange(1, 6);
    makeLabel(group, "textLabel2", {230, 60, 120, 20}, tr("Albums per Level:"), 13);
    spinBoxNumperLevel = makeControl<QSpinBox>(group, "spinBoxNumperLevel", {350, 60, 60, 20});
    spinBoxNumperLevel->setRange(2, 10);
    auto *background = makeControl<QPushButton>(group, "pushButtonBackground", {280, 100, 125, 35},
                                                tr("Background"));
    auto *style = makeControl<QPushButton>(group, "pushButtonStyle", {280, 150, 125, 35},
                                           tr("Bookshelf Style"));
    auto *standard =
        makeControl<QPushButton>(group, "pushButtonDefault", {280, 200, 125, 35}, tr("Default"));

    auto *line = makeControl<QFrame>(this, "line1", {10, 290, 530, 20});
    line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    makeLabel(this, "textLabel3", {456, 30, 89, 100},
              tr("For full\ncompatibility\nuse up to 4\nlevels and 5\nalbums per\nlevel."));
    auto *ok = makeControl<QPushButton>(this, "pushButtonOK", {290, 314, 100, 35}, tr("OK"));
    auto *cancel =
        makeControl<QPushButton>(this, "pushButtonCancel", {430, 315, 100, 35}, tr("Cancel"));
    ok->setDefault(true);
    setFixedSize(549, 361);
    // Comes before the connections, so these first values reach the preview by the one init call
    // in there and not through the slot as well.
    SetShelfLayerandBooksPerLayer(4, 4);

    connect(spinBoxNumofLevel, &QSpinBox::valueChanged, this,
            &CShelfOption::spinBoxNumofLevel_valueChanged);
    connect(background, &QPushButton::clicked, this, &CShelfOption::pushButtonBackground_clicked);
    connect(style, &QPushButton::clicked, this, &CShelfOption::pushButtonStyle_clicked);
    connect(standard, &QPushButton::clicked, this, &CShelfOption::pushButtonDefault_clicked);
    connect(ok, &QPushButton::clicked, this, &CShelfOption::pushButtonOK_clicked);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

// The values are read back from the boxes because setValue clamps: 9 levels become 6, and 1 album
// per level becomes 2. A -1 leaves its box alone, and the preview is then drawn from whatever both
// boxes hold.
void CShelfOption::SetShelfLayerandBooksPerLayer(int layers, int booksPerLayer)
{
    // The boxes limit what a project file says.
    if (layers != -1)
        spinBoxNumofLevel->setValue(layers);
    if (booksPerLayer != -1)
        spinBoxNumperLevel->setValue(booksPerLayer);
    m_layers = spinBoxNumofLevel->value();
    m_booksPerLayer = spinBoxNumperLevel->value();
    m_shelf->init(m_booksPerLayer, m_layers);
}

// Raises the lower limits so that no place in use falls off the shelf. Places count from 0, so
// position 4 on layer 2 needs at least 5 albums per level and 3 levels. The clamp keeps each new
// minimum within the present range: a position of -1 gives 1, which stays at 2 for the albums per
// level, and 12 gives 13, which stops at 10. Limits never go down here, and a box whose value is
// below its new minimum moves up with it.
void CShelfOption::SetMaxPosLayer(int position, int layer)
{
    const auto setLeast = [](QSpinBox *box, int value) {
        box->setMinimum(std::clamp(value, box->minimum(), box->maximum()));
    };
    setLeast(spinBoxNumperLevel, std::max(position, 0) + 1);
    setLeast(spinBoxNumofLevel, std::max(layer, 0) + 1);
}

void CShelfOption::spinBoxNumofLevel_valueChanged(int layers)
{
    m_layers = layers;
    m_shelf->init(m_booksPerLayer, m_layers);
}

void CShelfOption::pushButtonBackground_clicked()
{
    const QString picture =
        QFileDialog::getOpenFileName(this, tr("Choose a file to open"), QDir::homePath(),
                                     tr("Image File") + " (*.bmp *.jpg *.png *.gif)");
    if (picture.isEmpty())
        return;
    // The suffix is compared in lower case, so "PHOTO.JPG" passes, while "jpeg" is not in the list
    // and is turned down.
    const QStringList known {"bmp", "png", "jpg", "gif"};
    if (!known.contains(QFileInfo(picture).suffix().toLower()))
        showMessage(this, tr("You should open an image file!"));
    else if (!m_shelf->SetShelfBackground(picture))
        showMessage(this, tr("The background could not be changed."));
}

void CShelfOption::tellIfUnchanged(bool isChanged)
{
    if (!isChanged)
        showMessage(this, tr("The bookshelf style could not be changed."));
}

void CShelfOption::pushButtonStyle_clicked()
{
    CSelectBookShelf selector(this);
    // The style file is touched after the selector was accepted, so leaving it otherwise changes
    // nothing and shows no message.
    if (selector.exec() == QDialog::Accepted)
        tellIfUnchanged(m_shelf->ChangeShelfStyle(ShelfStyleFile(selector.selectedStyle())));
}

void CShelfOption::pushButtonDefault_clicked()
{
    // Style 1 serves as the default. Unlike a change of style, the reset also replaces a
    // background that the user chose.
    tellIfUnchanged(m_shelf->ResetShelfStyle(ShelfStyleFile(1)));
}

void CShelfOption::pushButtonOK_clicked()
{
    // Each box can be within its limits and the shelf still be too small: 3 levels of 4 hold 12
    // albums, so with 13 the message appears and the dialog stays open.
    if (spinBoxNumofLevel->value() * spinBoxNumperLevel->value() < m_albums) {
        showMessage(
            this,
            tr("There are %1 albums on the shelf. Make it large enough for them.").arg(m_albums));
        return;
    }
    // Takes over both boxes again, because a change to the albums per level has no slot that would
    // have stored it.
    m_layers = spinBoxNumofLevel->value();
    m_booksPerLayer = spinBoxNumperLevel->value();
    accept();
}

} // namespace cdbuilder
