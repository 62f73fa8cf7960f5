/*
 * Drops a content, and whatever lies below it, from the shared lists before it leaves the tree.
 */
#include "content/cbatch.h"

#include "album/icontent.h"

QList<IContent *> CBatch::m_BatchSelected;
QList<IContent *> CBatch::m_CutList;
QList<IContent *> CBatch::m_CopyList;
IContent *CBatch::m_CurSelectedContent = nullptr;

QStringList CDragFiles::m_FileList;

void CBatch::forget(IContent *content)
{
    // Climbs the parent links, so these must still stand; a null entry does not match.
    const auto goes = [content](const IContent *listed) {
        while (listed && listed != content)
            listed = listed->getParentContent();
        return listed != nullptr;
    };
    m_BatchSelected.removeIf(goes);
    m_CutList.removeIf(goes);
    m_CopyList.removeIf(goes);
    if (goes(m_CurSelectedContent))
        m_CurSelectedContent = nullptr;
}
