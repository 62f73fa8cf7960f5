#include "viewer/window/pagemenu.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/cfullscreen.h"
#include "content/cidxwidget.h"
#include "content/cp.h"
#include "dialogs/messages.h"
#include "viewer/album/util.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/pages/htmlpage.h"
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
    const IContent *const content = page.content();
    if (const auto *const webPage = qobject_cast<THtmlPage *>(page.widget())) {
        webPage->browser()->fillMenu(menu);
        menu->addSeparator();
    }
    bool hasPreview =
        content != m_form.document().frontCover() && content != m_form.document().backCover();
    if (content && content->Supported("CIdxContent")) { // the thumbnail under the pointer
        const auto *const overview = content == m_form.document().overviewContent()
            ? qobject_cast<CIdxWidget *>(m_ActiveWidget)
            : nullptr;
        const CIdxObject *const entry =
            overview ? overview->getObjFromPos(overview->mapFromGlobal(QCursor::pos())) : nullptr;
        CBatch::m_CurSelectedContent = entry ? entry->content() : nullptr;
        hasPreview = entry;
    }
    add(menu, tr("Preview/Play"), &CRepMenu::PreviewPlay, hasPreview);
    fillFlipToMenu(menu->addMenu(tr("Flip To")));
    menu->addSeparator();
    fillShowMenu(menu);
}

void TPageMenu::fillBookMenu(QMenu *menu)
{
    if (isOverEmptyPage()) {
        add(menu, tr("&Information"), &CRepMenu::Information);
        menu->addSeparator();
    }
    fillFlipToMenu(menu);
    menu->addSeparator();
    fillShowMenu(menu);
}

bool TPageMenu::isOverEmptyPage() const
{
    const TFlipView &view = m_form.view();
    const QPoint pointer = view.mapFromGlobal(QCursor::pos());
    const CGeometry &book = view.bookGeometry();
    return (book.leftPage.contains(pointer) && view.InPageRange(view.spread().left()))
        || (book.rightPage.contains(pointer) && view.InPageRange(view.spread().right()));
}

void TPageMenu::Information()
{
    showMessage(&m_form,
                tr("This is a filler page. In order to insert/paste objects,") + u'\n'
                    + tr("please insert a blank page."));
}

void TPageMenu::PreviewPlay()
{
    IContent *const content = CBatch::m_CurSelectedContent;
    if (!content)
        return;
    if (const QString location = contentUrl(content); TUtil::IsMediaFile(location)) {
        m_form.view().PlayMediaFile(location);
        return;
    }
    CFullScreen::setContent(content);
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
