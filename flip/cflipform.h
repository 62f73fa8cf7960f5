#pragma once

#include <QWidget>

// Lies over the strip of the window above the book view while leaves turn, and shows what of them
// rises higher than the view. Hands the mouse on to the view.
class CFlipForm final : public QWidget
{
    Q_OBJECT
public:
    explicit CFlipForm(QWidget *view);

    // Covers up to that many rows above the view; fewer where the window ends. Returns the strip's
    // present picture, as wide as the view; null when there is no room.
    QImage open(int rows);
};
