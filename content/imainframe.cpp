/*
 * Defines the shared pointer to the main window, null at first.
 */
#include "content/imainframe.h"

IMainFrame *IMainFrame::mainFrame = nullptr;
