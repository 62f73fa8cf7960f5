#pragma once

#include <QList>
#include <QStringList>

class IContent;

// Pages that the user selected, cut or copied; shared by the generated pages, the book view
// and the page commands. GUI thread only. Contents that leave the album's tree are taken out.
class CBatch
{
public:
    static QList<IContent *> m_BatchSelected;
    static QList<IContent *> m_CutList;
    static QList<IContent *> m_CopyList;
    static IContent *m_CurSelectedContent; // under the last press or context menu, or null

    static void forget(IContent *content); // and its descendants, in all four
};

// Files that are to become pages after CBatch::m_CurSelectedContent (event 1107).
class CDragFiles
{
public:
    static QStringList m_FileList;
};
