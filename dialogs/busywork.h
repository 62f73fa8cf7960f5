#pragma once

#include <QEventLoop>

#include <functional>

// Runs slow work on a thread of its own and returns when it is done. Meanwhile the user sees the
// busy cursor and cannot act, but the windows go on drawing. The work handles values and QImage
// only; the caller's widget may be gone afterwards. When the program ends before the work, the
// work's thread is asked to be interrupted. With all events the caller's window, which it has
// disabled, can be closed meanwhile.
void workBehindBusyCursor(
    const std::function<void()> &work,
    QEventLoop::ProcessEventsFlags events = QEventLoop::ExcludeUserInputEvents);

// The same behind a progress window that the caller holds: step moves it on every 50 ms, and finds
// out whether Stop was pressed. stop is called when the program ends before the work.
void workBehindProgress(const std::function<void()> &work, const std::function<void()> &step,
                        const std::function<void()> &stop);
