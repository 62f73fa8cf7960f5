/*
 * Any mouse button opens the stored address, on press, not release.
 */
#include "dialogs/chyperlink.h"

#include "platform/openfile.h"

CHyperLink::CHyperLink(QWidget *parent)
    : QLabel(parent)
{
    setCursor(Qt::PointingHandCursor);
}

void CHyperLink::mousePressEvent(QMouseEvent *)
{
    openUrl(m_url);
}
