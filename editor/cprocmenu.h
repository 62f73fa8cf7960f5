#pragma once

#include "content/crepmenu.h"

class CMainFrame;

// Carries out the commands on one page or on the selected pages. One per main window, which owns
// it. Besides m_Flipview and m_ActiveWidget the commands use the book view's m_PopupPageWidget and
// CBatch::m_CurSelectedContent.
class CProcMenu final : public CRepMenu
{
    Q_OBJECT
public:
    explicit CProcMenu(CMainFrame *mainFrame);

    using CRepMenu::Centerfold;
    // For the pages first to last of the main content; -1: to the last one.
    void Centerfold(bool on, int first, int last);

private:
    CMainFrame *m_MainFrame;
};
