/*
 * Reads the Xft.dpi resource over a short-lived X connection, converting the text before the
 * display that owns it is closed.
 */
#include "platform/screendpi.h"

#include <cstdlib>
#include <X11/Xlib.h>

double desktopDpi()
{
    Display *const display = XOpenDisplay(nullptr);
    if (!display)
        return 0;
    const char *const dpi = XGetDefault(display, "Xft", "dpi");
    const double result = dpi ? std::strtod(dpi, nullptr) : 0;
    XCloseDisplay(display);
    return result;
}
