#pragma once

#include "content/cidxobject.h"

// A line of the contents (name, dots, page number) or of the index (name and page number).
// A click leads to the page.
class CToc final : public CIdxObject
{
public:
    CToc(CIdxWidget *host, IContent *content, const QRect &place, bool isInIndex);

    void DrawToCanvas(QPainter &painter, DrawnFor target) const override;
    QRect nameField() const override;
    QRect dropMarker() const override;

    bool HandleMouseMove(QMouseEvent *event) override;
    bool HandleMouseClick(QMouseEvent *event) override;
    void HandleMouseLeave() override;

private:
    void drawIndexLine(QPainter &painter, DrawnFor target) const;
    void drawContentsLine(QPainter &painter) const;
    void setHovered(bool hovered);

    bool m_isInIndex;
    bool m_isHovered = false;
};
