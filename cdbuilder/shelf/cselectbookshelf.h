#pragma once

#include <QDialog>

class QRadioButton;

namespace cdbuilder
{

class CShelf;

// The file of a bookshelf style that comes with the program, from 1.
QString ShelfStyleFile(int style);

// Shows the bookshelf styles, two at a time, and lets one be chosen.
class CSelectBookShelf final : public QDialog
{
    Q_OBJECT
public:
    explicit CSelectBookShelf(QWidget *parent);

    int selectedStyle() const { return m_selected; }

private:
    void scrollBar1_valueChanged(int value);
    void select(int style);

    CShelf *m_left;
    CShelf *m_right;
    QRadioButton *radioButton1;
    QRadioButton *radioButton1_2;
    int m_first = 1; // the style on the left
    int m_selected = 1;
};

} // namespace cdbuilder
