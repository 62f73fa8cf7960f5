/*
 * Runs a small modal window that turns the pages of an open book. The scroll bar and the four
 * buttons lead to turnTo, which bounds the page, updates the window and then tells the book. open
 * only sets the window to the given page and leaves the book alone. The scroll bar's value is the
 * current page, so code that changes it blocks its signals.
 */
#include "editor/settings/frmflippingcontrol.h"

#include "dialogs/forms.h"
#include "flip/ccustomflipview.h"
#include "System/pictures.h"

#include <QPushButton>
#include <QScrollBar>
#include <QSignalBlocker>

#include <algorithm>

frmFlippingControl::frmFlippingControl(CCustomFlipview *book, QWidget *parent)
    : QDialog(parent,
              Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint
                  | Qt::WindowCloseButtonHint) // with more buttons its title has no room
    , m_book(book)
{
    setObjectName("frmFlippingControl");
    setWindowTitle(tr("Flipping Control"));
    setFixedSize(200, 70);
    setModal(true);

    auto *const close = makeControl<QPushButton>(this, "btnClose", {125, 26, 70, 33}, tr("Close"));
    close->setDefault(true);
    connect(close, &QPushButton::clicked, this, &QDialog::accept);

    sclbarControl = makeControl<QScrollBar>(this, "sclbarControl", {5, 5, 150, 16});
    sclbarControl->setOrientation(Qt::Horizontal);
    sclbarControl->setSingleStep(2);
    sclbarControl->setPageStep(6);
    sclbarControl->setTracking(false); // the book turns when the handle is let go
    lblPageNum = makeLabel(this, "lblPageNum", {160, 5, 34, 16});
    lblPageNum->setAutoFillBackground(true);
    QPalette yellow = lblPageNum->palette();
    yellow.setColor(QPalette::Window, QColor(255, 255, 127));
    yellow.setColor(QPalette::WindowText, Qt::black);
    lblPageNum->setPalette(yellow);
    // While the handle is dragged only this number follows; valueChanged waits for the release.
    connect(sclbarControl, &QScrollBar::sliderMoved, lblPageNum, qOverload<int>(&QLabel::setNum));
    connect(sclbarControl, &QScrollBar::valueChanged, this, &frmFlippingControl::turnTo);

    const auto makeButton = [this](const char *name, int x, const QString &tip, auto page) {
        auto *const button = makeControl<QToolButton>(this, name, {x, 30, 20, 20});
        button->setIconSize({17, 16});
        button->setToolTip(tip);
        button->setAccessibleName(tip);
        // The target is worked out at the click, so it starts from the page shown then.
        connect(button, &QToolButton::clicked, this, [this, page] { turnTo(page()); });
        return button;
    };
    // The order must match the pictures in SetToolButtons. Next and Previous may ask for a page
    // outside the book: from page 1, Previous asks for -1 and turnTo makes it 0.
    m_buttons = {
        makeButton("btnLast", 10, tr("Last"), [this] { return sclbarControl->maximum(); }),
        makeButton("btnNext", 40, tr("Next"), [this] { return sclbarControl->value() + 2; }),
        makeButton("btnFirst", 70, tr("First"), [] { return 0; }),
        makeButton("btnPrev", 100, tr("Previous"), [this] { return sclbarControl->value() - 2; })};
}

void frmFlippingControl::open(int page, int lastPage)
{
    {
        const QSignalBlocker blocker(sclbarControl); // or the book would turn
        sclbarControl->setMaximum(lastPage);
    }
    showPage(page);
    // Needs a parent. One at x 100 and 800 wide puts this window, 200 wide, at 400.
    const QRect window = parentWidget()->geometry();
    move(window.x() + (window.width() - width()) / 2, window.y());
    show();
}

void frmFlippingControl::turnTo(int page)
{
    // std::clamp needs an upper end that is not below 0, so open must not get a negative last
    // page.
    page = std::clamp(page, 0, sclbarControl->maximum());
    showPage(page);
    m_book->FlipToPage(page);
}

void frmFlippingControl::showPage(int page)
{
    // Without this a button's click would come back through valueChanged and turn the book twice.
    const QSignalBlocker blocker(sclbarControl);
    sclbarControl->setValue(page);
    lblPageNum->setNum(page);
    SetToolButtons();
}

void frmFlippingControl::SetToolButtons()
{
    const int page = sclbarControl->value();
    const bool isFirst = page <= 0;
    // At most one pair is grey: when page 0 is also the last, it counts as the first.
    const bool isLast = !isFirst && page >= sclbarControl->maximum();
    const std::pair<const char *, bool> pictures[] = {{"image_Last", isLast},
                                                      {"image_Next", isLast},
                                                      {"image_First", isFirst},
                                                      {"image_Previous", isFirst}};
    for (size_t i = 0; i < m_buttons.size(); ++i)
        m_buttons[i]->setIcon(
            BuiltInPicture(pictures[i].first + QString(pictures[i].second ? "2" : "")));
}
