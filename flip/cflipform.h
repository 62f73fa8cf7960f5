#pragma once

#include <QImage>
#include <QWidget>

// A part, in pixels, of a picture with 32 bits for each dot, without sharing it: a shared picture
// would be copied whole when it is next drawn into. It also paints several times faster than a
// painter's own cutting.
QImage borrowedPixels(const QImage &picture, const QRect &part);

// In a paint event: fills the widget with the picture from that row of pixels on.
void paintPicture(QWidget &widget, const QPaintEvent &event, const QImage &picture, int firstRow);

// Lies over the strip of the window above the book view while leaves turn, and shows what of them
// rises higher than the view. Hands moves of the mouse on to the view; presses reach what lies
// under the strip, such as the menu bar.
class CFlipForm final : public QWidget
{
    Q_OBJECT
public:
    explicit CFlipForm(QWidget *view);

    // Covers that many rows above the view, or fewer where the window ends. Returns what the strip
    // shows at present, with so many dots for a pixel; a null picture when there is no room.
    QImage open(int rows, int density);
    void setPicture(const QImage &picture) { m_picture = picture; } // its size; borrows the pixels

signals:
    void pressed();

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *window, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QWidget *m_view;
    QImage m_picture;
};
