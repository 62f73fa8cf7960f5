#pragma once

#include <QImage>
#include <QWidget>

// A part of a picture with 32 bits for a pixel, without sharing it: a shared picture would be
// copied whole when it is next drawn into. It also paints several times faster than a painter's own
// cutting.
QImage borrowedPixels(const QImage &picture, const QRect &part);

// Lies over the strip of the window above the book view while leaves turn, and shows what of them
// rises higher than the view. Hands the mouse on to the view.
class CFlipForm final : public QWidget
{
    Q_OBJECT
public:
    explicit CFlipForm(QWidget *view);

    // Covers that many rows above the view, or fewer where the window ends. Returns what the strip
    // shows at present; a null picture when there is no room.
    QImage open(int rows);
    void setPicture(const QImage &picture) { m_picture = picture; } // its size; borrows the pixels

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QWidget *m_view;
    QImage m_picture;
};
