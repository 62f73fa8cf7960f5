/*
 * Builds the dialog for the paper, place and music of one page and holds the values while they are
 * edited. The constructor reads them from the page's content, and the three make methods create
 * the controls and connect them to these values. SetComboButtons goes the other way and derives
 * checked buttons, file names and preview from the values. It touches controls of all three
 * groups, so it can run only after all of them are made. The choosers end with it even when
 * nothing was chosen, which undoes the check mark that a click has already moved.
 */
#include "editor/settings/cpageproperties.h"

#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "dialogs/choices.h"
#include "dialogs/forms.h"
#include "editor/settings/cpicpreview.h"

#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

// The page is kept by reference and asked again for the preview, so it has to outlive the dialog.
// It must also have content, which is read here without a test.
CPageProperties::CPageProperties(const CP &page, bool isCover, QWidget *parent)
    : QDialog(parent)
    , m_Agent(page)
    , m_Background(_EYesNo::No, page.content()->AsObject()->backgroundKind(),
                   page.content()->getResourceFile(), page.content()->AsObject()->backgroundTiled())
    , m_Music(page.content()->getMusic())
    , m_Side(page.content()->getPreferredSide())
    , m_Centerfold(page.content()->getCenterfold())
{
    setObjectName("PageProperties");
    setWindowTitle(tr("Set Page Properties"));
    setFixedSize(482, 390);
    makeBackground();
    makePosition(isCover);
    makeAudio();
    auto *const ok = makeControl<QPushButton>(this, "PageOK", {264, 347, 100, 33}, tr("OK"));
    auto *const cancel =
        makeControl<QPushButton>(this, "PageCancel", {372, 347, 100, 33}, tr("Cancel"));
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    SetComboButtons();
}

void CPageProperties::makeBackground()
{
    auto *const group = makeControl<QGroupBox>(this, "GroupBox1", {10, 8, 462, 158});
    group->setTitle(tr("Set Page Background"));
    PageBgDefault =
        makeControl<QRadioButton>(group, "PageBgDefault", {12, 24, 90, 20}, tr("Default"));
    PageBgColor = makeControl<QRadioButton>(group, "PageBgColor", {12, 54, 90, 20}, tr("Color"));
    PageBgTexture =
        makeControl<QRadioButton>(group, "PageBgTexture", {12, 88, 90, 20}, tr("Texture"));
    auto *const choose =
        makeControl<QPushButton>(group, "PageBgCooseColor", {110, 49, 120, 30}, tr("Choose Color"));
    auto *const browse =
        makeControl<QPushButton>(group, "PageBgBrowse", {110, 83, 120, 30}, tr("Browse"));
    PageBgTextureFileName =
        makeControl<QLineEdit>(group, "PageBgTextureFileName", {12, 122, 310, 24});
    // Names come from the chooser alone, so text and value cannot drift apart through typing.
    PageBgTextureFileName->setReadOnly(true);
    PixmapLabel1 = makeControl<CPicPreview>(group, "PixmapLabel1", {340, 22, 106, 126});

    connect(PageBgDefault, &QRadioButton::clicked, this, [this] {
        // The album's paper has no kind of its own: it is expressed as a texture without a file,
        // and SetComboButtons recognises it by that.
        m_Background.kindOrColour = CBackground::Texture;
        m_Background.texture.clear();
        SetComboButtons();
    });
    connect(PageBgColor, &QRadioButton::clicked, this, [this] {
        // A click on a colour that is already in use asks nothing; another one is picked with the
        // button beside it.
        if (m_Background.kindOrColour == CBackground::Texture)
            chooseBackgroundColour();
    });
    connect(PageBgTexture, &QRadioButton::clicked, this, [this] {
        // A file name that is still held is used again without asking. Only when there is none
        // does the chooser open.
        if (m_Background.texture.isEmpty()) {
            chooseTexture();
        } else {
            m_Background.kindOrColour = CBackground::Texture;
            SetComboButtons();
        }
    });
    connect(choose, &QPushButton::clicked, this, &CPageProperties::chooseBackgroundColour);
    connect(browse, &QPushButton::clicked, this, &CPageProperties::chooseTexture);
}

// Cancelled, the choice that was checked before is checked again.
void CPageProperties::chooseBackgroundColour()
{
    if (const auto colour = chooseColour(this))
        m_Background.setBg(int(*colour));
    SetComboButtons();
}

void CPageProperties::chooseTexture()
{
    // The kind is set together with the file, because the browse button can be pressed while a
    // colour or the default is checked.
    if (const QString file = choosePicture(this); !file.isEmpty()) {
        m_Background.kindOrColour = CBackground::Texture;
        m_Background.texture = file;
    }
    SetComboButtons();
}

void CPageProperties::makePosition(bool isCover)
{
    auto *const group = makeControl<QGroupBox>(this, "GroupBox2", {10, 172, 462, 78});
    group->setTitle(tr("Set Page Position"));
    // Each button carries a pair of side and centerfold that is stored as a whole, so the two
    // values cannot contradict each other after a click.
    const auto makeChoice = [&](const char *name, QPoint place, const QString &text, int side,
                                bool centerfold) {
        auto *const button = makeControl<QRadioButton>(group, name, {place, QSize(200, 20)}, text);
        // For a cover the buttons still show the place but cannot change it.
        button->setEnabled(!isCover);
        connect(button, &QRadioButton::clicked, this, [this, side, centerfold] {
            m_Side = side;
            m_Centerfold = centerfold;
            // The side also decides which default paper is previewed, so the background part has
            // to follow.
            SetComboButtons();
        });
        return button;
    };
    // A centerfold takes no fixed side. It therefore shares that value with the last button, and
    // the centerfold flag alone tells the two apart.
    PagePosCenterfold =
        makeChoice("PagePosCenterfold", {12, 24}, tr("Centerfold"), NoFixedSide, true);
    PagePosLeft = makeChoice("PagePosLeft", {12, 50}, tr("Always on the  Left"), Left, false);
    PagePosRight = makeChoice("PagePosRight", {240, 50}, tr("Always  on the Right"), Right, false);
    PagePosNoFixedSide =
        makeChoice("PagePosNoFixedSide", {240, 24}, tr("No Fixed Side"), NoFixedSide, false);
}

void CPageProperties::makeAudio()
{
    auto *const group = makeControl<QGroupBox>(this, "GroupBox3", {10, 256, 462, 82});
    group->setTitle(tr("Set Page Audio"));
    PageAudioDefault =
        makeControl<QRadioButton>(group, "PageAudioDefault", {12, 22, 90, 20}, tr("Default"));
    PageAudioFile = makeControl<QRadioButton>(group, "PageAudioFile", {12, 50, 70, 20}, tr("File"));
    PageAudioFileName = makeControl<QLineEdit>(group, "PageAudioFileName", {90, 48, 240, 24});
    PageAudioFileName->setReadOnly(true);
    auto *const browse =
        makeControl<QPushButton>(group, "PageAudioBrowse", {340, 45, 106, 30}, tr("Browse"));

    connect(PageAudioDefault, &QRadioButton::clicked, this, [this] { m_Music.clear(); });
    // Asks for a file only when there is none yet; replacing one is left to the browse button.
    connect(PageAudioFile, &QRadioButton::clicked, this, [this] {
        if (m_Music.isEmpty())
            chooseMusic();
    });
    connect(browse, &QPushButton::clicked, this, &CPageProperties::chooseMusic);
}

void CPageProperties::chooseMusic()
{
    // Without a file the old music stays. If there was none, the call below moves the check back
    // to the default.
    if (const QString file = chooseSoundFile(this); !file.isEmpty())
        m_Music = file;
    SetComboButtons();
}

void CPageProperties::SetComboButtons()
{
    // Two fields give three states: a texture without a name is the default, a texture named
    // "a.jpg" is a picture, and anything other than Texture is a colour. Checking the buttons from
    // here emits no clicked signal, so their handlers do not run again.
    const bool isColour = m_Background.kindOrColour != CBackground::Texture;
    const bool isDefault = !isColour && m_Background.texture.isEmpty();
    (isDefault ? PageBgDefault : isColour ? PageBgColor : PageBgTexture)->setChecked(true);
    PageBgTextureFileName->setText(m_Background.texture);
    if (isDefault) {
        // The album's papers differ by side. A page without a fixed side is previewed with the
        // paper of the side on which it lies now, while a fixed side counts as soon as it is
        // chosen.
        const bool isLeft = m_Side == NoFixedSide ? m_Agent.liesLeft() : m_Side == Left;
        const CPageBackground::Key &paper =
            m_Agent.document()->backgrounds().DefaultBkgnd(m_Centerfold, isLeft)->key();
        PixmapLabel1->setPreview(paper.texture, paper.kindOrColour);
    } else {
        PixmapLabel1->setPreview(m_Background.texture, m_Background.kindOrColour);
    }

    (m_Centerfold          ? PagePosCenterfold
         : m_Side == Left  ? PagePosLeft
         : m_Side == Right ? PagePosRight
                           : PagePosNoFixedSide)
        ->setChecked(true);

    (m_Music.isEmpty() ? PageAudioDefault : PageAudioFile)->setChecked(true);
    if (!m_Music.isEmpty())
        PageAudioFileName->setText(m_Music);
}
