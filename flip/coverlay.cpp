/*
 * Has the edges of the leaves beside the open spread painted, and lays over them strips that turn
 * the pointer's place into a page. COverlay::Draw counts the leaves on each side, stores the
 * counts in the strips and lets the renderer paint; Activate places the strips by these counts and
 * so belongs after it. A strip names the page in the hint that both share while the pointer moves,
 * and has the view flip there when the button is released.
 */
#include "flip/coverlay.h"

#include "flip/ccustomflipview.h"
#include "flip/cpagewarp.h"
#include "Kernel/cmaccursor.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include <algorithm>
#include <cmath>

namespace
{
constexpr float LeafThickness = 1.5;
constexpr int CoverOverhang = 0;

int stackWidth(int leaves)
{
    // Rounds the whole stack rather than each leaf: 3 leaves take 4.5 pixels, rounded to 5.
    return int(std::lround(leaves * LeafThickness));
}
}

COverlayCtrl::COverlayCtrl(CCustomFlipview &view, COverlayHint &hint, _ESide side)
    : QWidget(&view)
    , m_view(view)
    , m_hint(hint)
    , m_side(side)
{
    // Without tracking, moves would arrive only while a button is held, and the hint would not
    // follow the pointer.
    setMouseTracking(true);
    hide();
}

void COverlayCtrl::UpdateValues(bool frontStack, int stackPage, int leaves)
{
    // A page worked out for the former stack would be a wrong target; the pointer has to move
    // again before a click flips.
    if (m_stackPage != stackPage || m_leaves != leaves)
        m_target = -1;
    m_frontStack = frontStack;
    m_stackPage = stackPage;
    m_leaves = leaves;
}

void COverlayCtrl::Activate(bool on)
{
    // The hint is a window of its own and would stay on the screen if just the strip were hidden.
    if (!on || m_leaves < 1) {
        m_hint.hide();
        hide();
        return;
    }
    const CGeometry &book = m_view.bookGeometry();
    const int width = stackWidth(m_leaves);
    const int x =
        m_side == SIDE_Left ? book.leftPage.left() - width - 1 : book.rightPage.right() + 1;
    setGeometry(x, book.leftPage.top(), width, book.pageHeight);
    show();
}

int COverlayCtrl::pageUnder(int x) const
{
    // At least 1, as an empty stack would divide by zero.
    const int width = std::max(stackWidth(m_leaves), 1);
    const double fraction = double(m_view.spread().standardDirection() ? x : width - x) / width;
    // The front stack runs from page 0 to the page before the spread: at x = 2 of width 8 with
    // stackPage 20, 0.25 * 20 gives page 5. Books read the other way count x from the right.
    if (m_frontStack)
        return std::clamp(int(std::lround(fraction * m_stackPage)), 0,
                          std::max(m_stackPage - 1, 0));
    const int count = m_view.pageCount();
    // Behind the spread the pages left over are shared out: at the same place, with stackPage 20
    // of 60 pages, 20 + 0.25 * 40 gives page 30. The far edge would give 60 and is held at 59.
    const int page = m_stackPage + int(std::lround(fraction * (count - m_stackPage)));
    return page >= count ? count - 1 : std::max(page, m_stackPage);
}

void COverlayCtrl::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    // While a button is held, moves arrive from outside the strip too.
    if (!rect().contains(position)) {
        m_hint.hide();
        return;
    }
    m_target = pageUnder(position.x());
    QString text = QString::number(m_target);
    if (m_target == 0)
        text = tr("Front Cover");
    else if (m_target == m_view.pageCount() - 1)
        text = tr("Back Cover");
    m_hint.showAt(mapToGlobal(position), text);
}

void COverlayCtrl::mouseReleaseEvent(QMouseEvent *event)
{
    m_hint.hide();
    // Releasing outside the strip cancels the flip, and so does a target still at -1.
    if (m_target >= 0 && rect().contains(event->position().toPoint()))
        m_view.FlipToPage(m_target);
}

void COverlayCtrl::enterEvent(QEnterEvent *)
{
    CMacCursor::SetCursor(m_side == SIDE_Left ? CMacCursor::LeftPageEdge
                                              : CMacCursor::RightPageEdge);
}

void COverlayCtrl::leaveEvent(QEvent *)
{
    m_hint.hide();
    CMacCursor::UnsetCursor();
}

COverlayHint::COverlayHint(QWidget *view)
    : QWidget(view, Qt::ToolTip)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    // Near the screen's border the hint can come to lie under the pointer, where it would
    // otherwise take the strip's mouse events.
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

void COverlayHint::showAt(QPoint global, const QString &text)
{
    m_text = text;
    // Wraps the text at 200 pixels and lets the height grow; the addition leaves room for the
    // frame.
    const QSize size =
        fontMetrics().boundingRect(0, 0, 200, 0, Qt::AlignLeft | Qt::TextWordWrap, text).size()
        + QSize(8, 6);
    const QRect screen = parentWidget()->screen()->geometry();
    const int x = std::min(global.x(), screen.right() + 1 - size.width());
    const int y = std::min(global.y() - size.height(), screen.bottom() + 1 - size.height());
    // The left and upper limits are applied last, so a hint larger than the screen still shows its
    // beginning.
    setGeometry(QRect(QPoint(std::max(x, screen.x()), std::max(y, screen.y())), size));
    show();
    update();
}

void COverlayHint::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(230, 230, 0));
    painter.setPen(Qt::black);
    painter.drawRect(0, 0, width() - 1, height() - 1);
    painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, m_text);
}

COverlay::COverlay(CCustomFlipview &view)
    : m_view(view)
    , m_hint(new COverlayHint(&view))
    , m_left(new COverlayCtrl(view, *m_hint, SIDE_Left))
    , m_right(new COverlayCtrl(view, *m_hint, SIDE_Right))
{
}

void COverlay::ChangeSize(int usedWidth)
{
    const CFlipdoc *document = m_view.GetFlipdoc();
    const double side = document->bookInset ? document->bookInset->side : 0;
    // Keeps the stack within nine tenths of the side inset: 0.0625 of a width of 1000 is 62 pixels
    // and allows 37 leaves, 56 pixels wide. Without an inset no leaves are shown.
    m_maxLeaves = int(std::floor(side * 0.6 * usedWidth));
}

void COverlay::Draw(const BookSpread &spread)
{
    const auto update = [&](COverlayCtrl *strip, _ESide side) {
        // A leaf has two pages, and an odd one still needs a leaf: 7 pages make 4.
        const int leaves = (spread.pagesBeyond(side) + 1) / 2;
        strip->UpdateValues(spread.outward(side) < 0, spread.page(side),
                            std::clamp(leaves, 0, m_maxLeaves));
    };
    update(m_left, SIDE_Left);
    update(m_right, SIDE_Right);

    // Read after both updates, since each cover's drawing depends on the stacks of both sides.
    const int leftLeaves = m_left->leaves();
    const int rightLeaves = m_right->leaves();
    CPagewarp &renderer = m_view.renderer();
    if (leftLeaves > 0) {
        const QRect page = m_view.bookGeometry().leftPage;
        renderer.DrawLeftCoverOverhang(leftLeaves, rightLeaves, LeafThickness, CoverOverhang,
                                       page.right(), page.left(), page.top(), page.bottom());
        renderer.DrawOverlay(leftLeaves, LeafThickness, CoverOverhang, page.right(), page.left(),
                             page.bottom(), SIDE_Left);
    }
    if (rightLeaves > 0) {
        const QRect page = m_view.bookGeometry().rightPage;
        renderer.DrawRightCoverOverhang(leftLeaves, rightLeaves, LeafThickness, CoverOverhang,
                                        page.left(), page.right(), page.top(), page.bottom());
        renderer.DrawOverlay(rightLeaves, LeafThickness, CoverOverhang, page.left(), page.right(),
                             page.bottom(), SIDE_Right);
    }
}

void COverlay::Activate(bool on)
{
    // Beside a closed book one side has no page, and so gets no strip.
    const BookSpread &spread = m_view.spread();
    m_left->Activate(on && spread.isInBook(spread.left()));
    m_right->Activate(on && spread.isInBook(spread.right()));
}
