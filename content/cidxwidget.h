#pragma once

#include "content/cidxobject.h"
#include "content/cpgwidget.h"

#include <QRegion>

#include <memory>
#include <optional>
#include <vector>

// The editing widget of a generated page: owns its entries, draws them, hands them the mouse and
// shows where they lead.
class CIdxWidget : public CPgWidget
{
    Q_OBJECT
public:
    explicit CIdxWidget(CPageWidget *pageWidget);
    ~CIdxWidget() override;

    void addEntry(std::unique_ptr<CIdxObject> entry) { m_entries.push_back(std::move(entry)); }
    const std::vector<std::unique_ptr<CIdxObject>> &entries() const { return m_entries; }
    CIdxObject *getObjFromPos(QPoint position) const;
    CIdxObject *getObjFromContent(const IContent *content) const; // also on the facing page
    void FullDraw(QPainter &painter, DrawnFor target) const;

    QRect tip(QPoint position) override;

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

    bool isMenuOpen() const;

    std::optional<QPoint> m_press; // may become a click or a drag

private:
    std::vector<std::unique_ptr<CIdxObject>> m_entries;
    QRegion m_painted; // while it is being painted
    bool m_isClick = false;
};
