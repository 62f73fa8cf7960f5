/*
 * Draws one line of a text list, either as an index entry with the number right after the name or
 * as a contents entry with dots up to the right edge. The colours for cut, selected and hovered
 * entries appear on the screen only. Moves update the hover state, which repaints on a change, and
 * a plain left click leads to the page.
 */
#include "content/ctoc.h"

#include "Kernel/cmaccursor.h"

#include <QFontMetrics>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <utility>

CToc::CToc(CIdxWidget *host, IContent *content, const QRect &place, bool isInIndex)
    : CIdxObject(host, content, place)
    , m_isInIndex(isInIndex)
{
}

void CToc::DrawToCanvas(QPainter &painter, DrawnFor target) const
{
    QColor ink = Qt::black;
    if (target == DrawnFor::Screen && getCutMode())
        ink = Qt::magenta;
    else if (target == DrawnFor::Screen && getBatchSelected())
        ink = Qt::blue;
    painter.setPen(ink);
    if (m_isInIndex)
        drawIndexLine(painter, target);
    else
        drawContentsLine(painter);
    if (target == DrawnFor::Screen && m_isHovered) {
        painter.setPen(Qt::blue);
        // drawRect() draws one pixel further than width and height; taking one off keeps the frame
        // inside the place.
        painter.drawRect(place().adjusted(0, 0, -1, -1));
    }
}

void CToc::drawIndexLine(QPainter &painter, DrawnFor target) const
{
    const QFontMetrics metrics = painter.fontMetrics();
    const QString tail = (target == DrawnFor::Paper ? " , " : ", ") + QString::number(GetPageNo());
    constexpr int ColumnGap = 14;
    // Gap and number are taken off before the name is shortened, so the number stays whole: a
    // place 200 wide with a tail of 20 leaves 166 for the name.
    const int room = place().width() - ColumnGap - metrics.horizontalAdvance(tail);
    painter.drawText(place(), Qt::AlignLeft | Qt::AlignVCenter,
                     metrics.elidedText(getName(), Qt::ElideRight, room) + tail);
}

// Dots lead from the name to the number, which stands at the right edge.
void CToc::drawContentsLine(QPainter &painter) const
{
    constexpr int LeaderSpace = 52; // always left for dots and number
    const QFontMetricsF metrics(painter.font());
    const QString name =
        metrics.elidedText(getName(), Qt::ElideRight, place().width() - LeaderSpace);
    const QString number = QString::number(GetPageNo());
    // In a place 200 wide, a name and number of 80 together leave 118; with dots 4 wide that makes
    // 29. The space measured here keeps the dots off the name, and a long name still gets two.
    const double room = place().width() - 2 - metrics.horizontalAdvance(name + ' ' + number);
    const int dots = std::max(2, int(room / metrics.horizontalAdvance('.')));
    painter.drawText(place(), Qt::AlignLeft | Qt::AlignVCenter, name);
    // Drawn apart from the name and aligned right, so the numbers of all lines end at the same
    // edge and the rounding remainder falls before the dots.
    painter.drawText(place().adjusted(0, 0, -2, 0), Qt::AlignRight | Qt::AlignVCenter,
                     QString(dots, '.') + number);
}

QRect CToc::nameField() const
{
    return QRect(place().topLeft(), QSize(place().width() / 2, place().height()));
}

QRect CToc::dropMarker() const
{
    // A strip 3 high just below the line, as entries here follow each other downwards.
    return {place().x(), place().y() + place().height(), place().width(), 3};
}

void CToc::setHovered(bool hovered)
{
    if (std::exchange(m_isHovered, hovered) != hovered)
        repaint();
}

bool CToc::HandleMouseMove(QMouseEvent *event)
{
    setHovered(isMouseIn(event->position().toPoint()));
    if (m_isHovered)
        CMacCursor::SetCursor(m_isInIndex ? CMacCursor::EntryName : CMacCursor::EntryLine);
    return m_isHovered;
}

void CToc::HandleMouseLeave()
{
    setHovered(false);
}

bool CToc::HandleMouseClick(QMouseEvent *event)
{
    const Qt::KeyboardModifiers modifiers = event->modifiers();
    // Other buttons, and clicks with Ctrl or Meta, are reported as handled before the position is
    // looked at. A Shift click is handled only inside the place, and does not turn to the page.
    if (event->button() != Qt::LeftButton || modifiers & (Qt::ControlModifier | Qt::MetaModifier))
        return true;
    if (!isMouseIn(event->position().toPoint()))
        return false;
    if (!modifiers.testFlag(Qt::ShiftModifier))
        flipToPage();
    return true;
}
