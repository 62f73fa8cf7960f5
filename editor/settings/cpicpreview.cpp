/*
 * Prepares the paper once in setPreview, at the size it will cover, and paints it under the
 * outlines, so that repainting reads no file.
 */
#include "editor/settings/cpicpreview.h"

#include "album/attributeitems.h"
#include "Kernel/pictures.h"

#include <QPainter>

void CPicPreview::setPreview(const QString &file, int kindOrColour, Mode mode)
{
    m_mode = mode;
    const QSize area(mode == Whole ? width() : width() / 2, height());
    if (kindOrColour != CBackground::Texture) {
        m_picture = QPixmap(area);
        m_picture.fill(QColor(QRgb(kindOrColour)));
    } else {
        m_picture = QPixmap::fromImage(ReadPicture(file, area));
    }
    update();
}

void CPicPreview::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const int page = m_mode == Whole ? width() : width() / 2;
    // The picture is half as wide as the frame unless the mode is Whole. In a frame of 200 pixels
    // a right page starts at 100.
    painter.drawPixmap(m_mode == RightPage ? page : 0, 0, m_picture);
    painter.drawRect(0, 0, page - 1, height() - 1);
    if (m_mode != Whole)
        painter.drawRect(page, 0, page - 1, height() - 1);
}
