// Part of CMoreOptions: covers, papers and what lies behind the book.
#include "editor/settings/cmoreoptions.h"

#include "album/settingsnames.h"
#include "dialogs/choices.h"
#include "Kernel/files.h"
#include "ui_cmoreoptions.h"

namespace
{

// Kind and file change together, because a background counts as a picture only while kindOrColour
// is Texture. The tiled flag keeps its value, so a caller that needs a certain one sets it
// afterwards, as setCoverTheme does.
void setTexture(CBackground &background, const QString &file)
{
    background.kindOrColour = CBackground::Texture;
    background.texture = file;
}

} // namespace

// Wires one set of background controls; covers, papers and the book share it. The function edited
// is called anew at each choice, since the list row that selects the background may have changed
// after the connection was made, and refresh then brings the controls in line with the settings.
void CMoreOptions::connectBackground(const BackgroundControls &controls,
                                     const std::function<CBackground &()> &edited,
                                     const std::function<void()> &refresh)
{
    // Checking a kind only switches what can be used. The settings keep the old background until a
    // colour or a file is really chosen.
    for (const QAbstractButton *kind : {controls.colour, controls.texture})
        connect(kind, &QAbstractButton::clicked, this, [controls] { enable(controls, true); });
    connect(controls.chooseColour, &QAbstractButton::clicked, this, [this, edited, refresh] {
        CBackground &background = edited();
        // kindOrColour holds either the Texture mark or the colour itself, so it can serve as the
        // dialog's starting colour only when it is not that mark.
        const bool isColour = background.kindOrColour != CBackground::Texture;
        if (const auto colour =
                isColour ? chooseColour(this, QRgb(background.kindOrColour)) : chooseColour(this)) {
            background.setBg(int(*colour));
            refresh();
        }
    });
    const auto browse = [this, edited, refresh](const QString &folder) {
        // An empty name stands for no choice and leaves both settings and controls as they are.
        if (const QString file = choosePicture(this, folder); !file.isEmpty()) {
            setTexture(edited(), file);
            refresh();
        }
    };
    connect(controls.browse, &QAbstractButton::clicked, this,
            [browse] { browse(QDir::homePath()); });
    connect(controls.browseToTheme, &QAbstractButton::clicked, this,
            [browse] { browse(MakeFullPath("Template/Theme/", AppFolder())); });
}

// What can be chosen for a colour or for a picture, whichever is checked.
void CMoreOptions::enable(const BackgroundControls &controls, bool on)
{
    const bool isTexture = controls.texture->isChecked();
    // The theme button depends on the on flag alone, so a theme picture can be picked while a
    // colour is still in use; the refresh that follows checks the texture button.
    for (QWidget *control : {controls.colour, controls.texture, controls.browseToTheme})
        control->setEnabled(on);
    controls.chooseColour->setEnabled(on && !isTexture);
    controls.browse->setEnabled(on && isTexture);
    controls.file->setEnabled(on && isTexture);
}

void CMoreOptions::show(const BackgroundControls &controls, const CBackground &background,
                        CPicPreview::Mode mode)
{
    // The kind has to be checked before enable is called, because enable reads it from the button
    // and not from the background. setChecked emits no clicked signal, so showing a background
    // does not start the handlers of connectBackground.
    const bool isTexture = background.kindOrColour == CBackground::Texture;
    (isTexture ? controls.texture : controls.colour)->setChecked(true);
    controls.file->setText(isTexture ? background.texture : QString());
    controls.preview->setPreview(background.texture, background.kindOrColour, mode);
    enable(controls, true);
}

CMoreOptions::BackgroundControls CMoreOptions::coverControls() const
{
    // The widgets are matched to the fields by position. Two buttons swapped here would still
    // compile, but each would do the other's work.
    return {m_ui->frmPreview,   m_ui->RadioButton11, m_ui->RadioButton12, m_ui->PushButton21,
            m_ui->PushButton22, m_ui->PushButton23,  m_ui->txtFile};
}

void CMoreOptions::connectCovers()
{
    m_ui->sclbarCover->setValue(3);
    connect(m_ui->lstCovePage, &QListWidget::currentRowChanged, this,
            &CMoreOptions::RepaintBookCover);
    connect(m_ui->lstFrontBack, &QListWidget::itemSelectionChanged, this,
            &CMoreOptions::setCoverTheme);
    connectBackground(
        coverControls(), [this]() -> CBackground & { return editedCover(); },
        [this] {
            m_ui->lstFrontBack->clearSelection(); // so that the theme can be chosen again
            RepaintBookCover();
        });
}

void CMoreOptions::openCovers()
{
    m_ui->lstCovePage->setCurrentRow(0);
    // Called explicitly, because setCurrentRow emits no signal when the first row is already
    // current.
    RepaintBookCover();
}

CBackground &CMoreOptions::editedCover()
{
    // Every row other than 1, also -1 for no current row, means the front cover, so there is a
    // cover to edit at any time.
    return m_ui->lstCovePage->currentRow() == 1 ? m_settings.backCover : m_settings.frontCover;
}

void CMoreOptions::setCoverTheme()
{
    const QList<QListWidgetItem *> themes = m_ui->lstFrontBack->selectedItems();
    // Clearing the selection after a single picture or colour was chosen also leads here; without
    // this return first() would be called on an empty list.
    if (themes.isEmpty())
        return;
    // One theme dresses both covers, whichever of them is being shown. A theme listed as "Blue"
    // gives Template/cfBlue.jpg for the front and Template/cbBlue.jpg for the back.
    const auto setCover = [&](CBackground &cover, const QString &side) {
        setTexture(cover,
                   MakeFullPath("Template/" + side + themes.first()->text() + ".jpg", AppFolder()));
        cover.tiled = false;
    };
    setCover(m_settings.frontCover, "cf");
    setCover(m_settings.backCover, "cb");
    RepaintBookCover();
}

void CMoreOptions::RepaintBookCover()
{
    show(coverControls(), editedCover());
}

CMoreOptions::BackgroundControls CMoreOptions::paperControls() const
{
    return {m_ui->frameCenter,  m_ui->rbClrBackground,  m_ui->rbTxtBackground,  m_ui->btnChooseClr,
            m_ui->btnClrBrowse, m_ui->btnBrowseToTheme, m_ui->txtBackgroundFile};
}

void CMoreOptions::connectPapers()
{
    connect(m_ui->lstPages, &QListWidget::currentRowChanged, this, &CMoreOptions::RepaintPageBg);
    connect(m_ui->btnResetAllPages, &QPushButton::clicked, this, &CMoreOptions::resetPapers);
    connectBackground(
        paperControls(), [this]() -> CBackground & { return editedPaper(); },
        [this] { RepaintPageBg(); });
    // Taken off, the paper stays as it is until another one is chosen.
    connect(m_ui->CheckBox9, &QCheckBox::clicked, this, [this](bool on) {
        // The paper becomes a copy of the left page, not a link to it. When the left page changes
        // later, RepaintPageBg finds the two different and unchecks the box.
        if (on) {
            editedPaper() = m_settings.leftPage;
            RepaintPageBg();
        } else {
            // RepaintPageBg would not do here: the papers are still equal, so it would check the
            // box again at once.
            enable(paperControls(), true);
        }
    });
}

void CMoreOptions::openPapers()
{
    m_ui->lstPages->setCurrentRow(0);
    RepaintPageBg();
}

CBackground &CMoreOptions::editedPaper()
{
    // Row 0 and no current row both give the left page.
    const int row = m_ui->lstPages->currentRow();
    return row == 1 ? m_settings.rightPage
        : row == 2  ? m_settings.centerfoldPage
                    : m_settings.leftPage;
}

void CMoreOptions::resetPapers()
{
    setTexture(m_settings.leftPage, MakeFullPath(s_asLPageBkgnd, AppFolder()));
    setTexture(m_settings.rightPage, MakeFullPath(s_asRPageBkgnd, AppFolder()));
    setTexture(m_settings.centerfoldPage, MakeFullPath(s_asCenterPageBkgnd, AppFolder()));
    openPapers();
}

void CMoreOptions::RepaintPageBg()
{
    const CBackground &paper = editedPaper();
    // The address tells which paper is being edited. Comparing contents would take a right page
    // that looks like the left one for the left page itself.
    const bool isLeft = &paper == &m_settings.leftPage;
    const bool isSameAsLeft = paper.isSame(m_settings.leftPage);
    show(paperControls(), paper,
         isLeft                                ? CPicPreview::LeftPage
             : &paper == &m_settings.rightPage ? CPicPreview::RightPage
                                               : CPicPreview::Whole);
    // The left page is what the others are compared with, so the box has no use for it.
    m_ui->CheckBox9->setEnabled(!isLeft);
    m_ui->CheckBox9->setChecked(isSameAsLeft);
    // Has to follow show, which enables everything. A right page equal to the left one is locked
    // until the box is taken off; the left page can be edited at any time.
    enable(paperControls(), isLeft || !isSameAsLeft);
}

CMoreOptions::BackgroundControls CMoreOptions::bookControls() const
{
    return {m_ui->frameCenter2,      m_ui->rbClrBackground2, m_ui->rbTxtBackground2,
            m_ui->btnChooseClr2,     m_ui->btnClrBrowse2,    m_ui->btnBrowseToTheme2,
            m_ui->txtBackgroundFile2};
}

void CMoreOptions::connectBookBackground()
{
    // The book has one background, so no list row takes part in finding it.
    connectBackground(
        bookControls(), [this]() -> CBackground & { return m_settings.book; },
        [this] { repaintBookBackground(); });
}

void CMoreOptions::repaintBookBackground()
{
    show(bookControls(), m_settings.book);
}
