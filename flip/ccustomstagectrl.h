#pragma once

#include <QWidget>

#include <atomic>

class CCustomAnimator;
class QMenu;

// The widget in which an animator moves its actors. Hands mouse presses and moves to the normal
// handlers or, while an interactive animation runs, to the interactive ones. GUI thread only,
// except where said.
class CCustomStageCtrl : public QWidget
{
    Q_OBJECT
public:
    explicit CCustomStageCtrl(QWidget *parent = nullptr);

    void SetCustomAnimator(CCustomAnimator *animator); // borrowed; also tells it its stage
    void OnDestroy(); // ends the animation thread

    QMenu *popupMenu() const { return m_popupMenu; }

    // Called by the animator around every animation: before its first frame, and when all actors
    // have come to rest.
    virtual void OnBeforeNavigation() { }
    virtual void OnAfterNavigation() { }
    void setInteractive(bool on) { m_interactive = on; } // which handlers get the mouse

    bool pointerInside() const { return m_pointerInside; } // any thread

protected:
    virtual void HandleMouseDown(QMouseEvent *) { }
    virtual void HandleMouseMove(QMouseEvent *) { }
    virtual void InteractiveMouseDown(QMouseEvent *) { }
    virtual void InteractiveMouseMove(QMouseEvent *) { }
    virtual void AboutToShow() { } // the pop-up menu
    virtual void AboutToHide() { }

    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    CCustomAnimator *m_animator = nullptr;
    QMenu *m_popupMenu;
    bool m_interactive = false;
    quint64 m_lastPress = 0; // its time stamp
    std::atomic<bool> m_pointerInside = false;
};
