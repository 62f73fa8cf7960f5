#pragma once

#include <QtGlobal>

// For CFlipAnimator::clock: every frame counts 10 ms, however busy the machine is.
inline qint64 testClock()
{
    static qint64 microseconds = 0;
    return microseconds += 10'000;
}
