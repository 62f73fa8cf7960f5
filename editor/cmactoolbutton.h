#pragma once

#include <QPixmap>
#include <QToolBar>
#include <QToolButton>

#include <functional>

class CMainFrame;

// A picture button of the main window's toolbar. While the book turns by itself a click only stops
// it. Its three pictures are built in, named after the button.
class CMacToolButton final : public QToolButton
{
    Q_OBJECT
public:
    enum State { Inactive, Active, Clicked };

    // With feedback a press shows the Clicked picture.
    CMacToolButton(CMainFrame *owner, const QString &name, const QString &label, bool feedback);

    void setToolButton(State state); // the picture only
    void setAvailable(bool on); // Active and enabled, or Inactive and disabled
    State state() const { return m_state; }

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    CMainFrame *m_owner;
    bool m_feedback;
    State m_state = Active;
    State m_stateBeforePress = Active;
    QPixmap m_pictures[3]; // by state
};

// A press beside the buttons stops a book that turns by itself.
class CToolBar final : public QToolBar
{
    Q_OBJECT
public:
    explicit CToolBar(CMainFrame *owner);

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    CMainFrame *m_owner;
};

// Shows in the status bar which of the two pages on screen belong to the batch selection.
class CStatusWidget final : public QWidget
{
    Q_OBJECT
public:
    CStatusWidget(CMainFrame *owner, QWidget *parent);

    void setMarks(bool left, bool right);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    CMainFrame *m_owner;
    QPixmap m_mark;
    bool m_left = false;
    bool m_right = false;
};
