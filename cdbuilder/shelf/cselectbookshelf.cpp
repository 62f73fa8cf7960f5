/*
 * Lets the user scroll through the styles with two neighbours in sight. The scroll bar sets which
 * style is on the left, the radio buttons set the chosen one, and both ways end in select, which
 * brings the buttons in line with the two numbers. The choice outlasts scrolling, even while
 * neither button shows it, and selectedStyle gives it whether the dialog was accepted or not.
 */
#include "cdbuilder/shelf/cselectbookshelf.h"

#include "cdbuilder/shelf/cshelf.h"
#include "dialogs/forms.h"
#include "Kernel/files.h"

#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>

namespace cdbuilder
{

QString ShelfStyleFile(int style)
{
    return AppFolder() + QStringLiteral("/System/Shelf%1.tmb").arg(style);
}

CSelectBookShelf::CSelectBookShelf(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("ShelfStyle");
    setWindowTitle(tr("Select  book shelf style"));
    m_left = makeControl<CShelf>(this, "Shelf", {20, 10, 170, 260});
    m_right = makeControl<CShelf>(this, "Shelf", {210, 10, 170, 260});
    // One of them is always on, unless the chosen style is out of sight: no group does that.
    radioButton1 = makeControl<QRadioButton>(this, "radioButton1", {70, 280, 20, 20});
    radioButton1_2 = makeControl<QRadioButton>(this, "radioButton1_2", {260, 280, 20, 20});
    radioButton1->setAutoExclusive(false);
    radioButton1_2->setAutoExclusive(false);
    auto *scrollBar = makeControl<QScrollBar>(this, "scrollBar1", {10, 300, 370, 20});
    scrollBar->setOrientation(Qt::Horizontal);
    // The right shelf shows one style more than the value, so 1 to 4 covers five styles.
    scrollBar->setRange(1, 4);
    scrollBar->setPageStep(1);
    auto *ok = makeControl<QPushButton>(this, "pushButtonOK", {170, 360, 100, 35}, tr("OK"));
    auto *cancel =
        makeControl<QPushButton>(this, "pushButtonCancel", {280, 360, 100, 35}, tr("Cancel"));
    ok->setDefault(true);
    setFixedSize(395, 405);

    // Called directly: the bar is at 1 already and not yet connected, so no signal would load the
    // first pictures.
    scrollBar1_valueChanged(1);
    m_left->init(4, 5);
    m_right->init(4, 5);
    connect(radioButton1, &QRadioButton::clicked, this, [this] { select(m_first); });
    connect(radioButton1_2, &QRadioButton::clicked, this, [this] { select(m_first + 1); });
    connect(scrollBar, &QScrollBar::valueChanged, this, &CSelectBookShelf::scrollBar1_valueChanged);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

void CSelectBookShelf::scrollBar1_valueChanged(int value)
{
    m_first = value;
    m_left->SetShelfStyle(ShelfStyleFile(value));
    m_left->init(4, 4);
    m_right->SetShelfStyle(ShelfStyleFile(value + 1));
    m_right->init(4, 4);
    select(m_selected);
}

void CSelectBookShelf::select(int style)
{
    m_selected = style;
    // With style 1 chosen and 3 on the left, both buttons are off.
    radioButton1->setChecked(style == m_first);
    radioButton1_2->setChecked(style == m_first + 1);
}

} // namespace cdbuilder
