/*
 * Shows a generated page made of entries and passes painting, tool tips and the mouse on to them.
 * A press is remembered in m_press and offered to the entries; the release counts as a click only
 * if that press is still there and the pointer has hardly moved. Leaving the page forgets the
 * press. A derived page can take over by resetting m_press, as CIdxEditWidget does for a drag.
 */
#include "content/cidxwidget.h"

#include "album/icontent.h"
#include "content/cpagewidget.h"
#include "dialogs/forms.h"

#include <QHelpEvent>
#include <QMenu>
#include <QPainter>
#include <QToolTip>

#include <algorithm>

CIdxWidget::CIdxWidget(CPageWidget *pageWidget)
    : CPgWidget(pageWidget)
{
    // Without it, moves would arrive only while a button is down and entries could not react to
    // hovering.
    setMouseTracking(true);
}

CIdxWidget::~CIdxWidget() = default;

CIdxObject *CIdxWidget::getObjFromPos(QPoint position) const
{
    const auto found = std::ranges::find_if(
        m_entries, [position](const auto &entry) { return entry->isMouseIn(position); });
    return found == m_entries.end() ? nullptr : found->get();
}

// Searches both open pages, so the entry found may belong to the facing one. Null when neither
// shows the content.
CIdxObject *CIdxWidget::getObjFromContent(const IContent *content) const
{
    for (const CPageWidget *page :
         {pageWidget()->getLeftWidget(), pageWidget()->getRightWidget()}) {
        const auto *shown = page ? qobject_cast<const CIdxWidget *>(page->host()) : nullptr;
        if (!shown)
            continue;
        for (const auto &entry : shown->m_entries) {
            if (entry->content() == content)
                return entry.get();
        }
    }
    return nullptr;
}

void CIdxWidget::FullDraw(QPainter &painter, DrawnFor target) const
{
    for (const auto &entry : m_entries) {
        // On screen, entries outside the region being painted are skipped; pictures and paper
        // always get them all. The place is widened by a pixel for the border.
        const bool isNeeded = target != DrawnFor::Screen || m_painted.isEmpty()
            || m_painted.intersects(entry->place().adjusted(0, 0, 1, 1));
        if (isNeeded)
            entry->DrawToCanvas(painter, target);
    }
}

void CIdxWidget::paintEvent(QPaintEvent *event)
{
    m_painted = event->region();
    CPgWidget::paintEvent(event);
    // Emptied again, so that FullDraw outside a paint event draws every entry.
    m_painted = {};
}

bool CIdxWidget::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip)
        return CPgWidget::event(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    // The entry is used without a test for null, so tip must give a valid rectangle only where
    // getObjFromPos finds an entry. Qt takes the tip away once the pointer leaves that rectangle.
    if (const QRect place = tip(help->pos()); place.isValid())
        QToolTip::showText(help->globalPos(), plainToolTip(getObjFromPos(help->pos())->getUrl()),
                           this, place);
    else
        QToolTip::hideText();
    return true;
}

QRect CIdxWidget::tip(QPoint position)
{
    const CIdxObject *entry = getObjFromPos(position);
    return entry ? entry->place() : QRect();
}

bool CIdxWidget::isMenuOpen() const
{
    return popupMenu() && popupMenu()->isVisible();
}

void CIdxWidget::mousePressEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    const bool isSecondPress = event->type() == QEvent::MouseButtonDblClick;
    if (isMenuOpen() || (isSecondPress && getObjFromPos(position))) // the first one counts
        return;
    m_press = position;
    m_isClick = !event->modifiers().testFlags(Qt::ControlModifier | Qt::MetaModifier);
    if (m_isClick) {
        for (const auto &entry : m_entries) {
            if (entry->HandleMouseDown(event))
                return;
        }
    }
    CPgWidget::mousePressEvent(event);
}

void CIdxWidget::mouseMoveEvent(QMouseEvent *event)
{
    if (isMenuOpen() || event->modifiers() != Qt::NoModifier)
        return;
    bool isOverEntry = false;
    // No early exit: the entry that the pointer has just left must see the move as well.
    for (const auto &entry : m_entries)
        isOverEntry |= entry->HandleMouseMove(event);
    if (!isOverEntry)
        CPgWidget::mouseMoveEvent(event);
}

void CIdxWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (isMenuOpen())
        return;
    // Taken and cleared in one step, so a press serves for one release only.
    const std::optional<QPoint> press = std::exchange(m_press, {});
    const bool isClick = std::exchange(m_isClick, false);
    const QPoint position = event->position().toPoint();
    constexpr int ClickTolerance = 2;
    const QPoint way = press ? position - *press : QPoint();
    // A way of (2, 2) is still a click, (3, 0) is not.
    if (!press || !isClick || std::abs(way.x()) > ClickTolerance
        || std::abs(way.y()) > ClickTolerance)
        return;
    for (const auto &entry : m_entries) {
        if (entry->HandleMouseClick(event))
            return;
    }
}

void CIdxWidget::leaveEvent(QEvent *event)
{
    m_press.reset();
    for (const auto &entry : m_entries)
        entry->HandleMouseLeave();
    CPgWidget::leaveEvent(event);
}
