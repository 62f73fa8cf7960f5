#pragma once

#include <QDialog>
#include <QToolButton>

#include <array>

class CCustomFlipview;
class QLabel;
class QScrollBar;

// A small window that leafs through the open book while it stays there. The buttons that lead
// nowhere are grey but can be pressed.
class frmFlippingControl final : public QDialog
{
    Q_OBJECT
public:
    frmFlippingControl(CCustomFlipview *book, QWidget *parent);

    void open(int page, int lastPage); // shows itself at that page of the book

private:
    void turnTo(int page);
    void showPage(int page);
    void SetToolButtons();

    CCustomFlipview *m_book;
    std::array<QToolButton *, 4> m_buttons; // Last, Next, First, Previous
    QLabel *lblPageNum;
    QScrollBar *sclbarControl;
};
