#pragma once

#include <functional>

// Has the function called on the GUI thread, instead of the program being killed, when a session
// ends, when its terminal closes, or on Ctrl+C there. Another such signal while it runs kills.
void onTermination(std::function<void()> end);

// Whether such a signal has come, even when the user went on afterwards.
bool isTerminated();

// For a library that had such a function called in a program of somebody else's: the signal was
// meant for that one, too, and ends it now. Does nothing when none has come.
void passOnTermination();
