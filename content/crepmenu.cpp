/*
 * Builds menu entries that call the slots of this object, and empties menus before they are filled
 * again. Since the slots are virtual, a derived handler receives the commands without connecting
 * anything itself.
 */
#include "content/crepmenu.h"

#include "album/icontent.h"

#include <QMenu>

QString CRepMenu::getUrl(const IContent *content)
{
    return contentUrl(content);
}

CPgWidget *CRepMenu::getIdxWidget() const
{
    // Tested by class name through the meta object, which also accepts derived classes. Renaming
    // the class means changing this string too.
    return m_ActiveWidget && m_ActiveWidget->inherits("CIdxWidget") ? m_ActiveWidget.data()
                                                                    : nullptr;
}

void CRepMenu::emptyMenu(QMenu *menu)
{
    menu->clear();
    // QMenu::clear() removes actions only; submenus are child widgets and would pile up with each
    // refill.
    qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
}

void CRepMenu::add(QMenu *menu, const QString &text, void (CRepMenu::*command)(), bool on)
{
    menu->addAction(text, this, command)->setEnabled(on);
}

void CRepMenu::addFlipTargets(QMenu *menu, bool separated)
{
    add(menu, tr("Front Cover"), &CRepMenu::FlipToFrontCover);
    add(menu, tr("Back Cover"), &CRepMenu::FlipToBackCover);
    if (separated)
        menu->addSeparator();
    add(menu, tr("Overview"), &CRepMenu::FlipToOverview);
    add(menu, tr("Content"), &CRepMenu::FlipToContent);
    add(menu, tr("First Page"), &CRepMenu::FlipToFirstPage);
    add(menu, tr("Index"), &CRepMenu::FlipToIndex);
}
