#pragma once

#include <chrono>

// Time on the wall.
inline double milliseconds()
{
    using namespace std::chrono;
    return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}
