#pragma once

#include "printing/labelsheet.h"

#include <QImage>
#include <QPageLayout>
#include <QWidget>

#include <optional>

// A sheet of paper on the screen, as large as the widget. On its printable area lies a picture that
// the user moves and sizes, or a label sheet shows the picture on its labels. Draws the same on the
// printer. The picture here may be a scaled copy; the full one is needed only for printing.
class PaperPreview : public QWidget
{
    Q_OBJECT
public:
    struct Handling {
        QMargins frame; // of the picture, where it cannot be taken hold of for moving
        QRect handle; // that sizes the picture, relative to its lower right corner
        int smallestSide = 1;
        int dragDistance = 0; // by which the mouse must move before anything happens
        bool enlarges = true; // else a pixel of the picture takes at most one of the preview
        bool skipsCutLabels = true; // that reach the paper's edge; else they get what they can hold
    };
    PaperPreview(const Handling &handling, QWidget *parent);

    // Takes the proportions and margins from the layout. The picture is fitted anew.
    void setPaper(const QPageLayout &layout, const QRect &place);
    void setPicture(const QImage &picture, QSize fullSize);
    void setLabelSheet(const std::optional<LabelSheet> &sheet); // none: the single picture

    QRect printableArea() const { return m_printableArea; }
    QRect pictureBox() const { return m_box; }
    // The picture as it is shown: alone, or the first one on the label sheet.
    QRectF shownBox() const;
    QSize fullSize() const; // as it is turned now
    int quarterTurns() const { return m_quarterTurns; } // clockwise, 0 to 3

    bool IsMouseInPhoto(QPoint point) const;
    bool IsMouseInResize(QPoint point) const;

    void Fit(); // as large as possible, at the upper left
    void Center(); // on the paper, as far as the printable area allows
    void setPictureBox(const QRect &box); // is put into the printable area

    // Whether anything would come onto the paper.
    bool hasContent() const;
    // The painter's origin is the corner of the printable area, as QPrinter has it.
    void print(QPainter *painter, const QPageLayout &layout, int resolution,
               const QImage &fullPicture) const;
    // Where the picture comes to lie: in pixels of a printable area of that size.
    QRectF boxOnPrinter(QSize printableArea) const;

signals:
    void changed(); // the picture's place, size or direction, or the paper

protected:
    void turn(int quarters); // clockwise; the picture's box stays
    QSize fittedSize(QSize room) const; // of the picture, in its own proportions

    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    enum class Drag { None, Move, Size };

    void showBox(const QRect &box);
    QList<QRectF> picturesOnLabels() const; // inches on the whole paper
    bool isTurnedOnLabels() const;

    const Handling m_handling;
    QSizeF m_paper; // inches
    QRect m_printableArea;
    QImage m_picture; // turned as the user wants it
    QSize m_fullSize;
    int m_quarterTurns = 0;
    QRect m_box;
    std::optional<LabelSheet> m_sheet;
    QImage m_shownPicture; // scaled to its place; null when that has changed

    Drag m_drag = Drag::None;
    bool m_isDragging = false; // far enough from the press
    QPoint m_lastMouse;
};
