/*
 * Runs the Preferences on a copy of the album's settings, taken once in the constructor. Each
 * category has a row in the list, a page in the stack and a function that refreshes it, all under
 * the same index. Choosing a row by mouse or Return goes through setCurrentCategory, which brings
 * these three together. The album is not written here: after OK the caller fetches the copy, while
 * storeAsDefault passes it to the default set at once. That set must be installed before the
 * dialog is made.
 */
#include "editor/settings/cmoreoptions.h"

#include "album/settingsnames.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/messages.h"
#include "ui_cmoreoptions.h"

#include <QKeyEvent>

namespace
{

// A missing cover becomes a texture with an empty path, so the pages need not deal with null.
CBackground coverOf(const IContent *cover)
{
    const auto *content = static_cast<const CContent *>(cover);
    return content ? CBackground(_EYesNo::No, content->backgroundKind(), content->getResourceFile(),
                                 content->backgroundTiled())
                   : CBackground(_EYesNo::No, CBackground::Texture, {}, false);
}

// The user's default, within its limits.
int cacheSize(const QString &key)
{
    // This is a copy, so applying the limits does not alter the default set. The item must exist,
    // which Reset sees to for both keys used here.
    CMacCacheSize size = *s_DefaultAttributeSet->value<CMacCacheSize>(key);
    // Passing the number to its own setter looks idle, but it brings a value from the settings
    // file within the limits.
    size.setNumber(size.number);
    return size.number;
}

PreferredSettings settingsOf(const CBookCoverOpf &album)
{
    const CBookSettings &book = *album.flipdoc();
    PreferredSettings settings {.frontCover = coverOf(album.frontCover()),
                                .backCover = coverOf(album.backCover()),
                                .leftPage = *book.leftPageBackground,
                                .rightPage = *book.rightPageBackground,
                                .centerfoldPage = *book.centerfoldPageBackground,
                                .book = *book.bookBackground,
                                .pageInset = *book.pageInset,
                                .fileName = *book.fileNameStamp,
                                .pageNumber = *book.pageNumberStamp,
                                .miscellaneous = *book.miscellaneous,
                                .flippingSpeed = book.flippingSpeed,
                                .maxActivePages = cacheSize(attr_MaxActivePages),
                                .imageNumber = cacheSize(attr_ImagesNumber)};
    // The book keeps the sound apart from the miscellaneous settings, while the dialog edits it as
    // one of them.
    settings.miscellaneous.flippingSound = book.flippingSound;
    return settings;
}

// A click beside the entries takes the mark off the current one, which the dialog goes on showing.
void keepMark(QListWidget *list)
{
    QObject::connect(list, &QListWidget::itemSelectionChanged, list, [list] {
        QListWidgetItem *const current = list->currentItem();
        // Marking the entry raises the same signal again. By then the selection is no longer
        // empty, so it ends there.
        if (current && list->selectedItems().isEmpty())
            current->setSelected(true);
    });
}

} // namespace

CMoreOptions::CMoreOptions(const CBookCoverOpf &album, int category, QWidget *parent)
    : QDialog(parent)
    , m_ui(std::make_unique<Ui::CMoreOptions>())
    , m_settings(settingsOf(album))
{
    m_ui->setupUi(this);
    setFixedSize(size());

    connectCovers();
    connectPapers();
    connectBookBackground();
    connectMargins();
    connectDisplay();
    connectAudio();
    connectMiscellaneous();
    connectAdvanced();

    connect(m_ui->lstCategories, &QListWidget::itemPressed, this,
            [this] { setCurrentCategory(m_ui->lstCategories->currentRow()); });
    m_ui->lstCategories->installEventFilter(this);
    // Keys arrive at the list itself but mouse movements at its viewport, so the filter has to
    // watch both.
    m_ui->lstCategories->viewport()->installEventFilter(this);
    for (QListWidget *const list : {m_ui->lstCategories, m_ui->lstCovePage, m_ui->lstPages,
                                    m_ui->lstType, m_ui->lstMusicList})
        keepMark(list);
    connect(m_ui->btnOk, &QPushButton::clicked, this, &QDialog::accept);
    connect(m_ui->btnCancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_ui->btnSetAllAsDefault, &QPushButton::clicked, this, &CMoreOptions::storeAsDefault);
    // This comes last, as it fills the controls of the first page, which must be set up and
    // connected by then.
    setCurrentCategory(category);
}

// It stands here because the unique_ptr needs the complete Ui class to delete it, and the header
// only declares that class.
CMoreOptions::~CMoreOptions() = default;

// The category must be from 0 to 7, as it is used unchecked as an index below. The enum names the
// first six; 6 is Miscellaneous and 7 is Advanced.
void CMoreOptions::setCurrentCategory(int category)
{
    m_ui->lstCategories->setCurrentRow(category);
    m_ui->stack->setCurrentIndex(category);
    setWindowTitle(tr("Preferences") + " - " + m_ui->lstCategories->currentItem()->text());
    using Refresh = void (CMoreOptions::*)();
    // The order must match the rows of the list and the pages of the stack, or a page would open
    // with stale controls.
    static constexpr Refresh refresh[] = {&CMoreOptions::openCovers,
                                          &CMoreOptions::openPapers,
                                          &CMoreOptions::repaintBookBackground,
                                          &CMoreOptions::showMargins,
                                          &CMoreOptions::openDisplay,
                                          &CMoreOptions::showAudio,
                                          &CMoreOptions::showMiscellaneous,
                                          &CMoreOptions::showAdvanced};
    (this->*refresh[category])();
}

// Return in the list opens a category. It shall not press OK as well. A mouse that slips while its
// button is down would mark a category without opening it.
bool CMoreOptions::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::MouseMove)
        return true;
    if (event->type() != QEvent::KeyPress)
        return QDialog::eventFilter(watched, event);
    const int key = static_cast<QKeyEvent *>(event)->key();
    // Other keys go on to the list. The arrows therefore move the mark, while the open page stays
    // until Return is pressed.
    if (key != Qt::Key_Return && key != Qt::Key_Enter)
        return false;
    setCurrentCategory(m_ui->lstCategories->currentRow());
    return true;
}

// Stores the copy as it is now, including changes not yet confirmed by OK. A later Cancel keeps
// them out of the book but does not take the defaults back.
void CMoreOptions::storeAsDefault()
{
    if (!SetAllAsDefault(*s_DefaultAttributeSet, m_settings))
        showWarning(this, tr("The settings for new albums could not be stored."));
}
