#pragma once

#include <functional>

// Runs slow work on a thread of its own and returns when it is done. Meanwhile the user sees the
// busy cursor and cannot act, but the windows go on drawing. The work handles values and QImage
// only; the caller's widget may be gone afterwards.
void workBehindBusyCursor(const std::function<void()> &work);
