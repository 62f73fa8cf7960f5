#pragma once

#include "content/flipenums.h"

#include <QWidget>

class BookSpread;
class CCustomFlipview;
class COverlayHint;

// The strip beside a page in which the edges of the leaves under it show; a thumb index. Paints
// nothing itself: the book picture shows through. A child of the book view.
class COverlayCtrl final : public QWidget
{
    Q_OBJECT
public:
    COverlayCtrl(CCustomFlipview &view, COverlayHint &hint, _ESide side);

    // The leaves lie before the spread (front stack) or behind it; stackPage is the page of the
    // spread on this side.
    void UpdateValues(bool frontStack, int stackPage, int leaves);
    void Activate(bool on); // places and shows the strip when there are leaves under it
    int leaves() const { return m_leaves; }
    int pageUnder(int x) const;

protected:
    void mousePressEvent(QMouseEvent *) override { }
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    CCustomFlipview &m_view;
    COverlayHint &m_hint;
    const _ESide m_side;
    bool m_frontStack = false;
    int m_stackPage = -1;
    int m_leaves = 0;
    int m_target = -1; // under the pointer; -1 until it has moved
};

// The yellow hint that names the page under the pointer.
class COverlayHint final : public QWidget
{
    Q_OBJECT
public:
    explicit COverlayHint(QWidget *view);

    void showAt(QPoint global, const QString &text);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QString m_text;
};

// The edges of the stacked leaves on both sides of the open book. Owned by the book view.
class COverlay
{
public:
    explicit COverlay(CCustomFlipview &view);

    void ChangeSize(int usedWidth); // of the view
    void Draw(const BookSpread &spread); // its stacked edges into the book picture
    void Activate(bool on); // shows the strips of the pages that are in the book

private:
    CCustomFlipview &m_view;
    int m_maxLeaves = 0;
    COverlayHint *m_hint; // children of the view
    COverlayCtrl *m_left;
    COverlayCtrl *m_right;
};
