/*
 * Turns the main window's book by itself. Each step asks the record for the next page, which moves
 * the record there, and has the view flip to it. The one-shot timer starts again only when
 * RestartAutoFlipEvent arrives; a step that turns no leaf posts that event itself, so the cycle
 * goes on. Once stopped, a driver stays stopped, since nothing clears the flag.
 */
#include "editor/tautoflipproc.h"

#include "album/cbooksettings.h"
#include "editor/cmainframe.h"
#include "flip/ccustomflipview.h"
#include "Kernel/events.h"

#include <QCoreApplication>
#include <QPointer>

#include <algorithm>

int TAutoFlipRecord::advance(bool isMouseRight)
{
    const bool forward = Direction == Forward || (Direction == FollowMouse && isMouseRight);
    const bool canTurn = forward ? CurPage + 1 <= LastPage : CurPage - 2 >= FirstPage;
    if (canTurn) {
        // CurPage moves by a whole spread. With 10 pages, going forward from 8 sets it to 10 and
        // returns 9; going backward from 10 sets it to 8 and returns 8.
        CurPage += forward ? 2 : -2;
        return forward ? CurPage - 1 : CurPage;
    }
    if (EndAction == StopAtEnd)
        return End;
    if (Direction == FollowMouse)
        return Wait;
    return EndAction == Repeat ? startAgain() : turnBack();
}

int TAutoFlipRecord::startAgain()
{
    CurPage = Direction == Forward ? FirstPage : LastPage;
    return Direction == Forward ? FirstPage : LastPage - 1;
}

int TAutoFlipRecord::turnBack()
{
    // At the end of 10 pages CurPage drops from 10 to 8 and page 7 is returned. From 2 the sum
    // would be -1, so it is held at 0.
    if (Direction == Forward) {
        Direction = Backward;
        CurPage -= 2;
        return std::max(CurPage - 1, 0);
    }
    Direction = Forward;
    CurPage = 2;
    return CurPage;
}

AutoFlipOptions AutoFlipOptions::of(const CBookSettings &album)
{
    AutoFlipOptions options;
    if (album.autoFlipDirection == u"manual")
        options.direction = TAutoFlipRecord::FollowMouse;
    else if (album.autoFlipDirection == u"backward")
        options.direction = TAutoFlipRecord::Backward;
    options.endAction = album.autoFlipAtEnd == u"stop" ? TAutoFlipRecord::StopAtEnd
        : album.autoFlipAtEnd == u"reverse"            ? TAutoFlipRecord::Reverse
                                                       : TAutoFlipRecord::Repeat;
    const QString &interval = album.autoFlipInterval; // digits, perhaps with a unit behind them
    const auto unit = std::find_if(interval.begin(), interval.end(),
                                   [](QChar c) { return c < u'0' || c > u'9'; });
    // The unit is cut off, not converted: "3000ms" gives 3000. Text that does not begin with a
    // digit gives 0, not the default.
    options.interval = interval.first(unit - interval.begin()).toInt();
    return options;
}

TAutoFlipProc::TAutoFlipProc(CMainFrame *mainFrame, int bookCenterX, int interval,
                             const TAutoFlipRecord &record)
    : m_Record(record)
    , m_BookCenterX(bookCenterX)
    , m_Frame(mainFrame)
{
    m_Timer.setSingleShot(true);
    m_Timer.setInterval(interval);
    connect(&m_Timer, &QTimer::timeout, this, &TAutoFlipProc::HandleOnTimer);
}

void TAutoFlipProc::Stop()
{
    // Stopping the timer is not enough: a RestartAutoFlipEvent may still be queued, and without
    // the flag customEvent would start the timer again.
    m_isStopped = true;
    m_Timer.stop();
}

void TAutoFlipProc::HandleOnTimer()
{
    if (m_isStopped || m_Frame->CheckAutoFlip())
        return;
    CCustomFlipview *const view = m_Frame->bookView();
    const int page = m_Record.advance(view->lastPointerPosition().x() > m_BookCenterX);
    if (page == TAutoFlipRecord::End) {
        m_Frame->slotToolsAutoFlipping();
        return;
    }
    // Waiting for a page to load lets events through: this driver may have ended meanwhile.
    const QPointer<TAutoFlipProc> self(this);
    // Wait skips the flip. In the next test self must come before m_isStopped, which may not be
    // read once this object is gone.
    const bool turns = page != TAutoFlipRecord::Wait && view->FlipToPage(page);
    if (!turns && self && !m_isStopped)
        QCoreApplication::postEvent(this, new CMsgEvent(RestartAutoFlipEvent));
}

void TAutoFlipProc::customEvent(QEvent *event)
{
    if (int(event->type()) == RestartAutoFlipEvent && !m_isStopped && !m_Frame->CheckAutoFlip())
        m_Timer.start();
}
