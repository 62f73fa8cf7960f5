/*
 * Leads a flip view through its book, with a one-shot timer that starts once a leaf has landed or
 * a step has turned none. Play mutes the album and sets the view to note clicks only; Stop undoes
 * both, so the two belong in pairs. A noted click is looked for before each step and each pause,
 * and stops the run. The end of the book is only reported: the run is not stopped here.
 */
#include "flip/autoflipping.h"

#include "content/cflipdoc.h"
#include "flip/ccustomflipview.h"
#include "Kernel/events.h"

#include <QCoreApplication>
#include <QPointer>

#include <algorithm>
#include <utility>

int TAutoFlipRecord::advance(bool isMouseRight)
{
    const bool forward = Direction == Forward || (Direction == FollowMouse && isMouseRight);
    const bool canTurn = forward ? CurPage + 1 <= LastPage : CurPage - 2 >= FirstPage;
    if (canTurn) {
        CurPage += forward ? 2 : -2;
        return forward ? CurPage - 1 : CurPage;
    }
    // Tested before FollowMouse, so a book led by the pointer ends too: at CurPage 0 with the
    // pointer on the left, 0 - 2 is below FirstPage and the result is End.
    if (EndAction == StopAtEnd || EndAction == Exit)
        return End;
    if (Direction == FollowMouse)
        return Wait;
    return EndAction == Repeat ? startAgain() : turnBack();
}

int TAutoFlipRecord::startAgain()
{
    // Direction stays as it is. Backward through 10 pages, CurPage goes from 0 to 10 and page 9,
    // the back cover, is returned.
    CurPage = Direction == Forward ? FirstPage : LastPage;
    return Direction == Forward ? FirstPage : LastPage - 1;
}

int TAutoFlipRecord::turnBack()
{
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
    // An unknown text means Repeat, although the member's own default is Reverse.
    options.endAction = album.autoFlipAtEnd == u"stop" ? TAutoFlipRecord::StopAtEnd
        : album.autoFlipAtEnd == u"exit"               ? TAutoFlipRecord::Exit
        : album.autoFlipAtEnd == u"reverse"            ? TAutoFlipRecord::Reverse
                                                       : TAutoFlipRecord::Repeat;
    const QString &interval = album.autoFlipInterval; // digits, perhaps with a unit behind them
    const auto unit = std::find_if(interval.begin(), interval.end(),
                                   [](QChar c) { return c < u'0' || c > u'9'; });
    options.interval = interval.first(unit - interval.begin()).toInt();
    return options;
}

TAutoFlipProc::TAutoFlipProc(CCustomFlipview &view, const AutoFlipOptions &options)
    : m_View(view)
{
    const BookSpread &spread = view.spread();
    // A closed book has a page on one side only. With 10 pages read left to right, the front cover
    // has -1 on the left, so 0 on the right is taken; at the back cover 9 on the left gives the
    // even page 10.
    const int shown = spread.isInBook(spread.left()) ? spread.left() : spread.right();
    m_Record = {0, spread.pageCount(), BookSpread::evenPage(shown), options.direction,
                options.endAction};
    m_Timer.setSingleShot(true);
    m_Timer.setInterval(options.interval);
    connect(&m_Timer, &QTimer::timeout, this, &TAutoFlipProc::HandleOnTimer);
}

void TAutoFlipProc::Play()
{
    // Needs an open album. A second Play without Stop would save the muted state as the album's
    // own.
    m_SavedFlipSound = std::exchange(m_View.GetFlipdoc()->flippingSound, false);
    m_View.setNoteClicksOnly(true);
    m_isStopped = false;
    HandleOnTimer();
}

void TAutoFlipProc::Stop()
{
    // The flag starts as true, so a Stop before Play, or a second one, returns here and leaves the
    // album's sound alone.
    if (std::exchange(m_isStopped, true))
        return;
    m_Timer.stop();
    m_View.setNoteClicksOnly(false);
    if (CFlipdoc *const album = m_View.GetFlipdoc())
        album->flippingSound = m_SavedFlipSound;
}

bool TAutoFlipProc::CheckAutoFlip()
{
    if (!m_View.isClickNoted())
        return false;
    // Stops before the signal, so that receivers find the sound and the handling of clicks
    // restored.
    Stop();
    emit clicked();
    return true;
}

void TAutoFlipProc::HandleOnTimer()
{
    if (m_isStopped || CheckAutoFlip())
        return;
    const int page = m_Record.advance(m_View.lastPointerPosition().x() > m_View.width() / 2);
    if (page == TAutoFlipRecord::End) {
        emit reachedEnd(m_Record.EndAction);
        return;
    }
    // Waiting for a page to load lets events through: this driver may have ended meanwhile.
    const QPointer<TAutoFlipProc> self(this);
    const bool turns = page != TAutoFlipRecord::Wait && m_View.FlipToPage(page);
    if (!turns && self && !m_isStopped)
        QCoreApplication::postEvent(this, new CMsgEvent(RestartAutoFlipEvent));
}

void TAutoFlipProc::customEvent(QEvent *event)
{
    if (int(event->type()) == RestartAutoFlipEvent && !m_isStopped && !CheckAutoFlip())
        m_Timer.start();
}
