/*
 * Ties a rectangle on a generated page to the album content it stands for. Whether it is selected
 * or cut is not stored here but looked up in the lists of CBatch, so entries for the same content
 * agree. The page offers mouse events to its entries in turn; a click can end in flipToPage, which
 * posts the page number to the view.
 */
#include "content/cidxobject.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/cidxwidget.h"
#include "content/imainframe.h"
#include "Kernel/events.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QMouseEvent>

CIdxObject::CIdxObject(CIdxWidget *host, IContent *content, const QRect &place)
    : m_host(host)
    , m_content(content)
    , m_place(place)
{
    // Keeps the content alive as long as the entry; the destructor gives the reference back.
    content->_AddRef();
}

CIdxObject::~CIdxObject()
{
    m_content->_Release();
}

bool CIdxObject::isMouseIn(QPoint position) const
{
    // For a place covering columns 10 to 109 this accepts 11 to 109, while repaint covers 10 to
    // 110 to include the border.
    return m_place.adjusted(1, 1, 0, 0).contains(position);
}

void CIdxObject::repaint()
{
    m_host->update(m_place.adjusted(0, 0, 1, 1));
}

QString CIdxObject::getUrl() const
{
    return contentUrl(m_content);
}

QString CIdxObject::getName() const
{
    // Cuts only the last suffix: "my.trip.jpg" gives "my.trip".
    return QFileInfo(getUrl()).completeBaseName();
}

int CIdxObject::GetPageNo() const
{
    return m_content->getAuxData();
}

bool CIdxObject::getBatchSelected() const
{
    return CBatch::m_BatchSelected.contains(m_content);
}

bool CIdxObject::getCutMode() const
{
    return CBatch::m_CutList.contains(m_content);
}

void CIdxObject::HandleOnBatchClick()
{
    // A second copy in the list would survive removeOne and leave the page selected.
    if (!getBatchSelected())
        CBatch::m_BatchSelected.append(m_content);
    repaint();
}

void CIdxObject::HandleOnDeBatchClick()
{
    CBatch::m_BatchSelected.removeOne(m_content);
    repaint();
}

bool CIdxObject::HandleMouseDown(QMouseEvent *event)
{
    CBatch::m_CurSelectedContent = nullptr;
    // Reported as dealt with wherever it happened, so no further entry is asked.
    if (event->button() != Qt::LeftButton)
        return true;
    if (!isMouseIn(event->position().toPoint()))
        return false;
    CBatch::m_CurSelectedContent = m_content;
    if (event->modifiers() == Qt::ShiftModifier && event->buttons() == Qt::LeftButton) {
        if (getBatchSelected())
            HandleOnDeBatchClick();
        else
            HandleOnBatchClick();
        if (IMainFrame::mainFrame) // whose status bar marks the selected pages on screen
            IMainFrame::mainFrame->setMenuToolBarState();
    }
    return true;
}

void CIdxObject::flipToPage() const
{
    CBatch::m_CurSelectedContent = nullptr;
    if (QWidget *view = m_host->parentWidget())
        QCoreApplication::postEvent(
            view, new CCustomEvent(FlipToPageEvent, QString::number(GetPageNo())));
}
