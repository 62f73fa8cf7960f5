// Part of CMoreOptions: margins, display, audio, miscellaneous and advanced.
#include "editor/settings/cmoreoptions.h"

#include "dialogs/choices.h"
#include "ui_cmoreoptions.h"

#include <QFontDialog>

namespace
{

// Sizes of the book view's caches that mean "automatic".
constexpr int StandardPages = 6;
constexpr int StandardImages = 20;

// With several makers of one family Qt names the maker behind it, which albums do not know.
QString familyOf(const QFont &font)
{
    // "Sans [Maker]" becomes "Sans"; a name without a bracket comes back whole.
    return font.family().section(" [", 0, 0);
}

} // namespace

void CMoreOptions::connectMargins()
{
    // The boxes count in percent and the margins are fractions of the page, so 12 reaches the
    // setter as 0.12. The setter is passed as a member pointer, which lets one connection serve
    // all four margins.
    const auto connectMargin = [this](const QSpinBox *margin, void (CPageInset::*set)(double)) {
        connect(margin, &QSpinBox::valueChanged, this, [this, set](int percent) {
            (m_settings.pageInset.*set)(percent / 100.0);
            RepaintPageMargin();
        });
    };
    connectMargin(m_ui->ScrollBar3, &CPageInset::setTop);
    connectMargin(m_ui->ScrollBar4, &CPageInset::setBot);
    connectMargin(m_ui->ScrollBar5, &CPageInset::setInner);
    connectMargin(m_ui->ScrollBar6, &CPageInset::setOuter);
}

void CMoreOptions::showMargins()
{
    const CPageInset &margins = m_settings.pageInset;
    m_ui->ScrollBar3->setValue(int(margins.top * 100));
    m_ui->ScrollBar4->setValue(int(margins.bottom * 100));
    m_ui->ScrollBar5->setValue(int(margins.inner * 100));
    m_ui->ScrollBar6->setValue(int(margins.outer * 100));
    // The boxes emit valueChanged only for a value that differs from the one they hold, so the
    // frames are placed here in any case.
    RepaintPageMargin();
}

void CMoreOptions::RepaintPageMargin()
{
    const CPageInset &margins = m_settings.pageInset;
    const int width = m_ui->Frame14->width();
    const int height = m_ui->Frame14->height();
    // The left page has its outer margin at the left edge. In a frame of 200 by 80 with outer and
    // top 0.125, inner and bottom 0.25, the rectangle starts at 25, 10 and measures 125 by 50.
    const QRect left(int(width * margins.outer), int(height * margins.top),
                     int(width * (1 - (margins.inner + margins.outer))),
                     int(height * (1 - (margins.top + margins.bottom))));
    m_ui->frameLeftMargin->setGeometry(left);
    // The right page mirrors the left: it starts after the inner margin, at 50 in the same
    // example, with equal height and size.
    m_ui->frameRightMargin->setGeometry({{int(width * margins.inner), left.y()}, left.size()});
}

void CMoreOptions::connectDisplay()
{
    connect(m_ui->lstType, &QListWidget::currentRowChanged, this, &CMoreOptions::showDisplay);
    // The flag is given as a member pointer and editedStamp is asked at the click, so one handler
    // serves the file name and the page number, whichever is selected then.
    const auto connectSwitch = [this](const QAbstractButton *button, bool CTextType::*flag) {
        connect(button, &QAbstractButton::clicked, this, [this, flag](bool on) {
            editedStamp().*flag = on;
            // The flags decide which other controls can be used, so these are brought up to date
            // after each click.
            showDisplay();
        });
    };
    connectSwitch(m_ui->chkDisplayFilename, &CTextType::shown);
    connectSwitch(m_ui->chkTransparent, &CTextType::transparent);
    connectSwitch(m_ui->chkBorder, &CTextType::border);
    // toggled also reports the button going off, so false is stored without a handler on the other
    // button.
    connect(m_ui->rbWithExtension, &QAbstractButton::toggled, this,
            [this](bool on) { m_settings.fileName.extension = on; });
    // activated comes from the user's choice and not from setCurrentIndex, so showDisplay can set
    // the row without writing to the settings.
    connect(m_ui->cmbPosition, &QComboBox::activated, this,
            [this](int row) { editedStamp().position = row == 0 ? "top" : "bottom"; });
    connect(m_ui->cmbAlignment, &QComboBox::activated, this, [this](int row) {
        // The order of the rows has to match the one that showDisplay uses for the same words.
        editedStamp().alignment = row == 0 ? "center" : row == 1 ? "inside" : "outside";
    });
    connect(m_ui->btnBackgroundClor, &QPushButton::clicked, this, [this] {
        if (const auto colour = chooseColour(this, editedStamp().backColour))
            editedStamp().backColour = *colour;
    });
    connect(m_ui->btnFont, &QPushButton::clicked, this, &CMoreOptions::chooseFont);
}

void CMoreOptions::openDisplay()
{
    m_ui->lstType->setCurrentRow(0);
    showDisplay();
}

CTextType &CMoreOptions::editedStamp()
{
    // Any row but 1 means the file name, also when no row is current.
    return m_ui->lstType->currentRow() == 1 ? m_settings.pageNumber : m_settings.fileName;
}

void CMoreOptions::chooseFont()
{
    // A stamp without a font of its own starts from the application's default font.
    const QFont present = editedStamp().font.value_or(QFont());
    QFontDialog dialog(present, this);
    // The dialog may show a substitute for a family that is not installed. What it shows at the
    // start is remembered, so that an untouched family can be told from a chosen one.
    const QString shownFamily = familyOf(dialog.currentFont());
    if (dialog.exec() != QDialog::Accepted)
        return;
    QFont chosen = dialog.selectedFont();
    // A font that is not installed here may be known where the album is shown.
    const bool isFamilyKept = familyOf(chosen) == shownFamily;
    // Suppose the album names "Foo" and the dialog shows "Bar" for it. Changing just the size
    // leaves "Bar" shown, so "Foo" is kept with the new size; picking "Baz" stores "Baz".
    chosen.setFamily(isFamilyKept ? present.family() : familyOf(chosen));
    editedStamp().setFont(&chosen);
}

void CMoreOptions::showDisplay()
{
    const CTextType &stamp = editedStamp();
    // Compared by address, since both stamps may hold equal values.
    const bool isFileName = &stamp == &m_settings.fileName;
    m_ui->chkDisplayFilename->setText(isFileName ? tr("Display file name")
                                                 : tr("Display page number"));
    m_ui->chkDisplayFilename->setChecked(stamp.shown);
    // The file name extension has no meaning for a page number, so this group needs both a shown
    // stamp and the file name.
    m_ui->GroupBox5->setEnabled(stamp.shown && isFileName);
    m_ui->GroupBox6->setEnabled(stamp.shown);
    (m_settings.fileName.extension ? m_ui->rbWithExtension : m_ui->rbWithoutExt)->setChecked(true);
    m_ui->chkBorder->setVisible(isFileName);
    m_ui->chkBorder->setChecked(stamp.border);
    m_ui->chkTransparent->setChecked(stamp.transparent);
    m_ui->btnBackgroundClor->setEnabled(!stamp.transparent);
    // Case does not matter, and a word other than "bottom" is shown as the top position. In the
    // same way an unknown alignment falls back to the first row, center.
    m_ui->cmbPosition->setCurrentIndex(stamp.position.toLower() == u"bottom" ? 1 : 0);
    const QString alignment = stamp.alignment.toLower();
    m_ui->cmbAlignment->setCurrentIndex(alignment == u"outside"      ? 2
                                            : alignment == u"inside" ? 1
                                                                     : 0);
}

void CMoreOptions::connectAudio()
{
    connect(m_ui->chkFlippingSound, &QCheckBox::clicked, this,
            [this](bool on) { m_settings.miscellaneous.flippingSound = on; });
    connect(m_ui->chkAudio, &QCheckBox::clicked, this,
            [this](bool on) { m_settings.miscellaneous.backgroundMusic = on; });
    connect(m_ui->btnAddMusic, &QPushButton::clicked, this, &CMoreOptions::addMusic);
    connect(m_ui->btnRemoveMusic, &QPushButton::clicked, this, &CMoreOptions::removeMusic);
    // Row -1 means that nothing is current. Disabling the button then keeps removeMusic from using
    // a current item that does not exist.
    connect(m_ui->lstMusicList, &QListWidget::currentRowChanged, this,
            [this](int row) { m_ui->btnRemoveMusic->setEnabled(row >= 0); });
}

// The first music of an album shall be heard, and is kept only while it is switched on.
void CMoreOptions::addMusic()
{
    const QStringList files = chooseSoundFiles(this);
    CMiscellaneous &music = m_settings.miscellaneous;
    // Has to come before the files are added, as it asks whether the list was empty. Two files
    // added to an empty list switch the music on; a third one added after the user switched it off
    // leaves it off.
    music.backgroundMusic |= music.musicFiles.isEmpty() && !files.isEmpty();
    music.musicFiles += files;
    showAudio();
}

void CMoreOptions::removeMusic()
{
    // The row is taken first, because showAudio rebuilds the list and loses the current entry.
    const int row = m_ui->lstMusicList->currentRow();
    // Removal goes by name, so a file that was added twice disappears at both places.
    m_settings.miscellaneous.musicFiles.removeAll(m_ui->lstMusicList->currentItem()->text());
    showAudio();
    // The entry that moved up becomes current, or the last one if the end was removed: of three
    // entries, removing row 2 selects row 1. An emptied list gives -1, which selects nothing.
    m_ui->lstMusicList->setCurrentRow(std::min(row, m_ui->lstMusicList->count() - 1));
}

void CMoreOptions::showAudio()
{
    const CMiscellaneous &music = m_settings.miscellaneous;
    m_ui->chkFlippingSound->setChecked(music.flippingSound);
    m_ui->chkAudio->setChecked(music.backgroundMusic);
    m_ui->lstMusicList->clear();
    m_ui->lstMusicList->addItems(music.musicFiles);
    // A newly filled list has no current entry, so there is nothing to remove until one is picked.
    m_ui->btnRemoveMusic->setEnabled(false);
}

void CMoreOptions::connectMiscellaneous()
{
    connect(m_ui->chkAutoFlip, &QCheckBox::clicked, this,
            [this](bool on) { m_settings.miscellaneous.autoFlip = on; });
    connect(m_ui->chkOpenBook, &QCheckBox::clicked, this,
            [this](bool on) { m_settings.miscellaneous.openBook = on; });
    connect(m_ui->Slider1, &QSlider::valueChanged, this,
            [this](int speed) { m_settings.flippingSpeed = speed; });
}

void CMoreOptions::showMiscellaneous()
{
    m_ui->chkAutoFlip->setChecked(m_settings.miscellaneous.autoFlip);
    m_ui->chkOpenBook->setChecked(m_settings.miscellaneous.openBook);
    // A speed of zero or less is replaced in the settings themselves and not just on the slider,
    // so 100 is also what is kept when the user changes nothing.
    if (m_settings.flippingSpeed <= 0)
        m_settings.flippingSpeed = 100;
    m_ui->Slider1->setValue(m_settings.flippingSpeed);
}

// A size that the user's settings file gives can be changed or made automatic here, not chosen.
void CMoreOptions::connectAdvanced()
{
    const auto connectCache = [this](const QRadioButton *automatic, QSpinBox *number,
                                     int PreferredSettings::*size, int standard) {
        connect(number, &QSpinBox::valueChanged, this,
                [this, size](int value) { m_settings.*size = value; });
        connect(automatic, &QRadioButton::clicked, this, [this, number, standard] {
            // setValue stores the standard size through valueChanged before showAdvanced reads it.
            // The other way round, showAdvanced would find the old size and check the custom
            // button again.
            number->setValue(standard);
            showAdvanced();
        });
    };
    connectCache(m_ui->rbPageAuto, m_ui->txtMaxNumber, &PreferredSettings::maxActivePages,
                 StandardPages);
    connectCache(m_ui->rbImageAuto, m_ui->txtPercentage, &PreferredSettings::imageNumber,
                 StandardImages);
}

void CMoreOptions::showAdvanced()
{
    const auto show = [](QRadioButton *automatic, QRadioButton *custom, QLabel *label,
                         QSpinBox *number, int value, int standard) {
        // Automatic is not stored as a state of its own: a size equal to the standard counts as
        // automatic, so 20 images typed in by hand are shown as automatic the next time.
        const bool isAutomatic = value == standard;
        (isAutomatic ? automatic : custom)->setChecked(true);
        number->setValue(value);
        label->setEnabled(!isAutomatic);
        number->setEnabled(!isAutomatic);
    };
    show(m_ui->rbPageAuto, m_ui->rbPageCustom, m_ui->TextLabel6_2, m_ui->txtMaxNumber,
         m_settings.maxActivePages, StandardPages);
    show(m_ui->rbImageAuto, m_ui->rbImageCustom, m_ui->TextLabel7_2, m_ui->txtPercentage,
         m_settings.imageNumber, StandardImages);
}
