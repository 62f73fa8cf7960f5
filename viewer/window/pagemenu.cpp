#include "viewer/window/pagemenu.h"

#include "album/icontent.h"
#include "content/cfullscreen.h"
#include "content/cp.h"
#include "viewer/album/util.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/settings/attributeset.h"
#include "viewer/window/flipview.h"
#include "viewer/window/mainform.h"

#include <QMenu>

TPageMenu::TPageMenu(TMainForm &form)
    : m_form(form)
{
}

void TPageMenu::fillFlipToMenu(QMenu *menu)
{
    addFlipTargets(menu, true);
}

void TPageMenu::fillShowMenu(QMenu *menu)
{
    const auto addSwitch = [&](const QString &text, bool isOn, auto command) {
        QAction *const action = menu->addAction(text, this, command);
        action->setCheckable(true);
        action->setChecked(isOn);
        return action;
    };
    if (TUtil::AllowAutoFlip)
        addSwitch(tr("Auto Flipping"), m_form.isAutoFlipping(), &TPageMenu::AutoFlipping);
    addSwitch(tr("Background Music"), m_form.isMusicOn(), [this] {
        m_form.toggleMusic();
    })->setEnabled(m_form.hasMusic());
    if (TUtil::AllowFrame)
        addSwitch(tr("Window Frame"), TAttributeSet::GetWindowFrame(), &TPageMenu::WindowFrame);
    menu->addSeparator();
    add(menu, tr("Exit"), &CRepMenu::Exit);
}

void TPageMenu::fillPageMenu(QMenu *menu, const CP &page)
{
    m_page = page.content();
    const bool isGenerated = m_page && m_page->Supported("CIdxContent");
    add(menu, tr("Preview/Play"), &CRepMenu::PreviewPlay, m_page && !isGenerated);
    fillFlipToMenu(menu->addMenu(tr("Flip To")));
    menu->addSeparator();
    fillShowMenu(menu);
}

void TPageMenu::fillBookMenu(QMenu *menu)
{
    fillFlipToMenu(menu);
    menu->addSeparator();
    fillShowMenu(menu);
}

void TPageMenu::PreviewPlay()
{
    CFullScreen::setContent(m_page);
    CFullScreen::LoadAll();
}

void TPageMenu::flipTo(const IContent *content)
{
    if (content)
        m_form.view().FlipToContent({}, content);
}

void TPageMenu::FlipToFrontCover()
{
    flipTo(m_form.document().frontCover());
}

void TPageMenu::FlipToBackCover()
{
    flipTo(m_form.document().backCover());
}

void TPageMenu::FlipToOverview()
{
    flipTo(m_form.document().overviewContent());
}

void TPageMenu::FlipToContent()
{
    flipTo(m_form.document().tocContent());
}

void TPageMenu::FlipToFirstPage()
{
    flipTo(m_form.document().GetMainContent());
}

void TPageMenu::FlipToIndex()
{
    flipTo(m_form.document().indexContent());
}

void TPageMenu::AutoFlipping()
{
    m_form.toggleAutoFlip();
}

void TPageMenu::WindowFrame()
{
    m_form.setWindowFrame(!TAttributeSet::GetWindowFrame());
}

void TPageMenu::Exit()
{
    m_form.close();
}
