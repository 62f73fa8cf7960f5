#pragma once

#include <functional>

// Has the function called on the GUI thread, instead of the program being killed, when a session
// ends, when its terminal closes, or on Ctrl+C there. Another such signal while it runs kills.
void onTermination(std::function<void()> end);
