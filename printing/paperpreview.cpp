/*
 * Shows a picture on a sheet of paper, lets the mouse move and size it, and draws the same
 * arrangement on a printer. Without a label sheet, m_box holds the picture's place in pixels of
 * the widget. With one, the places are worked out in inches whenever they are needed, and the
 * mouse moves nothing. Changes of the box end in showBox(), which drops the scaled picture,
 * repaints and emits changed(). setPaper() has to come first, as it sets the paper size and
 * printable area from which the scales are taken.
 */
#include "printing/paperpreview.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace
{

QImage turned(const QImage &picture, int quarters)
{
    // Negative quarters turn the other way: -1 rotates by -90 degrees.
    return quarters % 4 ? picture.transformed(QTransform().rotate(90 * quarters)) : picture;
}

// The largest size in the picture's proportions.
QSizeF sizeInside(QSizeF picture, QSizeF room)
{
    return picture.isEmpty() ? QSizeF() : picture.scaled(room, Qt::KeepAspectRatio);
}

} // namespace

PaperPreview::PaperPreview(const Handling &handling, QWidget *parent)
    : QWidget(parent)
    , m_handling(handling)
{
    // Without this, moves arrive only while a button is held, and the cursor could not change over
    // the picture.
    setMouseTracking(true);
    // paintEvent() fills the whole widget, so Qt need not clear it before.
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void PaperPreview::setPaper(const QPageLayout &layout, const QRect &place)
{
    // Comes first, because width(), height() and rect() below must be those of the new place.
    setGeometry(place);
    const QSizeF points = layout.fullRect(QPageLayout::Point).size();
    const QMarginsF margins = layout.margins(QPageLayout::Point);
    // An inch has 72 points: paper 595 points wide is about 8.26 inches.
    m_paper = points / 72;
    const double x = width() / points.width();
    const double y = height() / points.height();
    m_printableArea = rect().marginsRemoved({int(margins.left() * x), int(margins.top() * y),
                                             int(margins.right() * x), int(margins.bottom() * y)});
    Fit();
}

void PaperPreview::setPicture(const QImage &picture, QSize fullSize)
{
    m_picture = picture;
    m_fullSize = fullSize;
    // print() turns the full picture by this count, so it must match the turns already in
    // m_picture.
    m_quarterTurns = 0;
    Fit();
}

void PaperPreview::setLabelSheet(const std::optional<LabelSheet> &sheet)
{
    m_sheet = sheet;
    // A drag under way would otherwise go on changing the box behind the labels.
    m_drag = Drag::None;
    unsetCursor();
    showBox(m_box);
}

bool PaperPreview::IsMouseInPhoto(QPoint point) const
{
    return m_box.marginsRemoved(m_handling.frame).contains(point);
}

bool PaperPreview::IsMouseInResize(QPoint point) const
{
    // QRect::bottomRight() would lie one pixel further in: 99 instead of 100 for a box of that
    // width at 0.
    const QPoint corner = m_box.topLeft() + QPoint(m_box.width(), m_box.height());
    return m_handling.handle.translated(corner).contains(point);
}

QSize PaperPreview::fittedSize(QSize room) const
{
    if (m_fullSize.isEmpty())
        return room; // an empty frame
    // A picture of 300 by 200 in a room of 600 by 600 becomes 600 by 400, or stays as it is when
    // nothing is enlarged.
    const QSize most = m_handling.enlarges ? room : room.boundedTo(m_fullSize);
    const QSizeF size = sizeInside(m_fullSize, most);
    // A very long, thin picture could otherwise lose its short side to rounding.
    return QSize(int(size.width()), int(size.height())).expandedTo({1, 1});
}

void PaperPreview::showBox(const QRect &box)
{
    m_box = box;
    m_shownPicture = {};
    update();
    emit changed();
}

void PaperPreview::setPictureBox(const QRect &box)
{
    const QRect &area = m_printableArea;
    // The far edges are applied first and the near ones last, so a box larger than the area starts
    // at its upper left corner.
    const int x = std::min(box.x(), area.x() + area.width() - box.width());
    const int y = std::min(box.y(), area.y() + area.height() - box.height());
    showBox({QPoint(std::max(x, area.x()), std::max(y, area.y())), box.size()});
}

void PaperPreview::Fit()
{
    showBox({m_printableArea.topLeft(), fittedSize(m_printableArea.size())});
}

void PaperPreview::Center()
{
    setPictureBox(
        {QPoint((width() - m_box.width()) / 2, (height() - m_box.height()) / 2), m_box.size()});
}

// Neither repaints nor emits changed(): the caller has to do that, for example through Fit() or
// setPictureBox().
void PaperPreview::turn(int quarters)
{
    m_picture = turned(m_picture, quarters);
    if (quarters % 2)
        m_fullSize.transpose();
    // The 4 keeps the remainder from going negative: one quarter back from 0 gives 3.
    m_quarterTurns = (m_quarterTurns + quarters + 4) % 4;
    m_shownPicture = {};
}

bool PaperPreview::isTurnedOnLabels() const
{
    return m_sheet && m_sheet->isTurned(m_fullSize);
}

QSize PaperPreview::fullSize() const
{
    return isTurnedOnLabels() ? m_fullSize.transposed() : m_fullSize;
}

QList<QRectF> PaperPreview::picturesOnLabels() const
{
    QList<QRectF> places;
    if (!m_sheet || m_fullSize.isEmpty() || m_paper.isEmpty())
        return places;
    // Serves for heights too, so the widget must have the paper's proportions. Paper of 8 inches
    // on 400 pixels gives 0.02.
    const double scale = m_paper.width() / width(); // inches in a pixel of the preview
    const QSizeF picture = fullSize();
    const QList<QRectF> labels = m_sheet->labelsWithPicture();
    for (QRectF label : labels) {
        // A lone label may be as large as the paper. Cut to the printable area, it gives the
        // picture only room that the printer can reach.
        if (!m_handling.skipsCutLabels && labels.size() == 1)
            label &= QRectF(QPointF(m_printableArea.topLeft()) * scale,
                            QSizeF(m_printableArea.size()) * scale);
        // Unless enlarged, a picture 200 pixels wide gets at most 4 inches at a scale of 0.02.
        const QSizeF room =
            m_handling.enlarges ? label.size() : label.size().boundedTo(picture * scale);
        QRectF place(QPointF(), sizeInside(picture, room));
        place.moveCenter(label.center());
        // It is the picture's place that counts, not the label's: a narrow picture may still fit
        // on a label that sticks out. Touching the edge counts as cut.
        const bool isCut = place.right() >= m_paper.width() || place.bottom() >= m_paper.height();
        if (!label.isEmpty() && !(isCut && m_handling.skipsCutLabels))
            places.append(place);
    }
    return places;
}

QRectF PaperPreview::shownBox() const
{
    const QList<QRectF> places = picturesOnLabels();
    if (places.isEmpty())
        return m_box;
    const double scale = width() / m_paper.width();
    return {places.first().topLeft() * scale, places.first().size() * scale};
}

bool PaperPreview::hasContent() const
{
    return m_sheet ? !picturesOnLabels().isEmpty() : !m_fullSize.isEmpty();
}

QRectF PaperPreview::boxOnPrinter(QSize printableArea) const
{
    // The two directions scale separately. A box 50 pixels into an area 400 wide comes to lie at
    // 600 when the printer's area is 4800 wide.
    const double x = double(printableArea.width()) / m_printableArea.width();
    const double y = double(printableArea.height()) / m_printableArea.height();
    const QPoint corner = m_box.topLeft() - m_printableArea.topLeft();
    return {corner.x() * x, corner.y() * y, m_box.width() * x, m_box.height() * y};
}

void PaperPreview::print(QPainter *painter, const QPageLayout &layout, int resolution,
                         const QImage &fullPicture) const
{
    const QImage picture = turned(fullPicture, m_quarterTurns);
    painter->save();
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    const QRect printable = layout.paintRectPixels(resolution);
    if (!m_sheet) {
        const QRectF box = boxOnPrinter(printable.size());
        // The box has whole pixels of the preview and so only nearly the right proportions. The
        // full picture's own are restored within it.
        painter->drawImage(QRectF(box.topLeft(), sizeInside(picture.size(), box.size())), picture);
    } else if (const QList<QRectF> places = picturesOnLabels(); !places.isEmpty()) {
        // Places on labels count from the paper's corner, but the painter's origin is that of the
        // printable area.
        painter->translate(-printable.topLeft());
        // Scaled once: then the printer gets the picture once for all labels.
        const QImage upright = isTurnedOnLabels() ? turned(picture, 1) : picture;
        // The first place speaks for all: the labels are equal in size, and only a lone one is
        // ever cut to the printable area.
        const QSize size = (places.first().size() * resolution).toSize().expandedTo({1, 1});
        const bool isSmaller = size.width() < upright.width();
        const QImage scaled = isSmaller
            ? upright.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            : upright;
        for (const QRectF &place : places)
            painter->drawImage(QRectF(place.topLeft() * resolution, place.size() * resolution),
                               scaled);
    }
    painter->restore();
}

void PaperPreview::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    // The size matters only in the first call after m_shownPicture was dropped. That suffices, as
    // all labels show the picture equally large.
    const auto scaledTo = [this](QSize size) -> const QImage & {
        if (m_shownPicture.isNull()) {
            m_shownPicture = (isTurnedOnLabels() ? turned(m_picture, 1) : m_picture)
                                 .scaled(size * devicePixelRatio(), Qt::IgnoreAspectRatio,
                                         Qt::SmoothTransformation);
        }
        return m_shownPicture;
    };
    if (m_sheet) {
        const double x = width() / m_paper.width();
        const double y = height() / m_paper.height();
        for (const QRectF &place : picturesOnLabels()) {
            const QRect shown(int(place.x() * x), int(place.y() * y),
                              std::max(1, int(place.width() * x)),
                              std::max(1, int(place.height() * y)));
            painter.drawImage(shown, scaledTo(shown.size()));
        }
    } else {
        if (!m_picture.isNull())
            painter.drawImage(m_box, scaledTo(m_box.size()));
        painter.setPen(Qt::DotLine);
        painter.drawRect(m_box);
    }
}

void PaperPreview::mousePressEvent(QMouseEvent *event)
{
    const QPoint mouse = event->position().toPoint();
    m_lastMouse = mouse;
    m_isDragging = false;
    // The handle is asked first, since it may overlap the part of the picture that is held for
    // moving.
    m_drag = m_sheet || event->button() != Qt::LeftButton ? Drag::None
        : IsMouseInResize(mouse)                          ? Drag::Size
        : IsMouseInPhoto(mouse)                           ? Drag::Move
                                                          : Drag::None;
}

void PaperPreview::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint mouse = event->position().toPoint();
    if (!event->buttons()) {
        if (!m_sheet)
            setCursor(IsMouseInResize(mouse)      ? Qt::SizeFDiagCursor
                          : IsMouseInPhoto(mouse) ? Qt::PointingHandCursor
                                                  : Qt::ArrowCursor);
        return;
    }
    const QPoint way = mouse - m_lastMouse;
    // Once the distance is passed, it no longer matters until the next press. With a distance of
    // 3, the fourth pixel starts the drag, and since m_lastMouse is still at the press, the
    // picture catches up at once.
    m_isDragging =
        m_isDragging || std::max(std::abs(way.x()), std::abs(way.y())) > m_handling.dragDistance;
    if (m_drag == Drag::None || !m_isDragging)
        return;
    // Moves on even when the box is stopped at an edge, so the box follows as soon as the mouse
    // turns back.
    m_lastMouse = mouse;
    if (m_drag == Drag::Move) {
        setPictureBox(m_box.translated(way));
        return;
    }
    // The picture keeps no proportions until the button is let go.
    const int least = m_handling.smallestSide;
    // QRect::right() and bottom() are the last pixels inside, hence the 1.
    const QSize most(m_printableArea.right() + 1 - m_box.x(),
                     m_printableArea.bottom() + 1 - m_box.y());
    // The room left is applied last, so near the edge the box may become smaller than the smallest
    // side.
    showBox({m_box.topLeft(),
             QSize(m_box.width() + way.x(), m_box.height() + way.y())
                 .expandedTo({least, least})
                 .boundedTo(most)});
}

void PaperPreview::mouseReleaseEvent(QMouseEvent *)
{
    // Here the proportions return: a box pulled to 150 by 150 becomes 150 by 100 for a picture of
    // 300 by 200.
    if (m_drag == Drag::Size)
        showBox({m_box.topLeft(), fittedSize(m_box.size())});
    m_drag = Drag::None;
}
