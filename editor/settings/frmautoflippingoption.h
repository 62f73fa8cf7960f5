#pragma once

#include <QDialog>

class CCustomOpf;
class QGroupBox;
class QLabel;
class QRadioButton;
class QScrollBar;

// How a book turns by itself: where to, what happens at its end, and how long each spread stays.
// Directions and actions are those of CMacAutoFlip. The values can become the user's default for
// new albums; the open album gets them from EditAutoFlipOption.
class frmAutoFlippingOption final : public QDialog
{
    Q_OBJECT
public:
    explicit frmAutoFlippingOption(QWidget *parent);

    void setDirection(int direction);
    int getDirection() const;
    void setActionMode(int action);
    int getActionMode() const;
    void setInterval(int ms); // shown as it is, also beyond the ends of the scroll bar
    int getInterval() const;

    static QString GetTimeStr(int tenths); // of a second

private:
    void slotResetAll();
    void slotSetDefault();

    QList<QRadioButton *> m_directions; // by their numbers
    QGroupBox *rgAction;
    QList<QRadioButton *> m_actions;
    QLabel *lblInterval;
    QScrollBar *scbInterval; // tenths of a second
};

// Lets the user change the album's settings for automatic flipping. True when they have changed.
bool EditAutoFlipOption(QWidget *parent, CCustomOpf *album);
