#pragma once

// The desktop's size of texts, in dots per inch; 96 is the usual one, 0: it names none. Desktops
// with X that magnify everything tell it in this way alone.
double desktopDpi();
