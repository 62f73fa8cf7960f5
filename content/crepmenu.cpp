#include "content/crepmenu.h"

#include "album/icontent.h"

#include <QMenu>

QString CRepMenu::getUrl(const IContent *content)
{
    return contentUrl(content);
}

CPgWidget *CRepMenu::getIdxWidget() const
{
    return m_ActiveWidget && m_ActiveWidget->inherits("CIdxWidget") ? m_ActiveWidget.data()
                                                                    : nullptr;
}

void CRepMenu::emptyMenu(QMenu *menu)
{
    menu->clear();
    qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
}
