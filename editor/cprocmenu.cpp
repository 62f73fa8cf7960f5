#include "editor/cprocmenu.h"

CProcMenu::CProcMenu(CMainFrame *mainFrame)
    : m_MainFrame(mainFrame)
{
}

void CProcMenu::Centerfold(bool, int, int) { }
