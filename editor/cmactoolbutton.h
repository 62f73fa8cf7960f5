#pragma once

#include "dialogs/picturebutton.h"

#include <QToolBar>

class CMainFrame;

// A picture button of the main window's toolbar. While the book turns by itself a click only stops
// it.
class CMacToolButton final : public PictureButton
{
    Q_OBJECT
public:
    CMacToolButton(CMainFrame *owner, const QString &name, const QString &label, bool feedback);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    CMainFrame *m_owner;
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
