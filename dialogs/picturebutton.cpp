/*
 * Draws a button from three pictures. A held press with feedback shows Clicked over whatever
 * m_state says, without changing it; the clicks themselves are left to QToolButton.
 */
#include "dialogs/picturebutton.h"

#include "System/pictures.h"

#include <QMouseEvent>
#include <QPainter>

PictureButton::PictureButton(const QString &name, const QString &label, bool feedback,
                             QWidget *parent)
    : QToolButton(parent)
    , m_feedback(feedback)
    , m_pictures {BuiltInPicture(name + "_Inactive"), BuiltInPicture(name + "_Active"),
                  BuiltInPicture(name + "_Clicked")}
{
    setObjectName(name);
    setToolTip(label);
    setStatusTip(label);
    setAccessibleName(label);
    // The Active picture sets the size for all three.
    setFixedSize(m_pictures[Active].size());
    setFocusPolicy(Qt::NoFocus); // the keys belong to the window's content
}

void PictureButton::setToolButton(State state)
{
    // Leaves enabling alone: a button that merely looks Inactive still takes clicks until
    // setAvailable(false) disables it.
    m_state = state;
    update();
}

void PictureButton::setAvailable(bool on)
{
    m_isPressed &= on; // a disabled button hears of no release
    setToolButton(on ? Active : Inactive);
    setEnabled(on);
}

void PictureButton::mousePressEvent(QMouseEvent *event)
{
    if (m_feedback && event->button() == Qt::LeftButton) {
        m_isPressed = true;
        update();
    }
    QToolButton::mousePressEvent(event);
}

void PictureButton::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton) {
        m_isPressed = false;
        update();
    }
    // Runs for each release, since QToolButton sends its clicked signal from here.
    QToolButton::mouseReleaseEvent(event);
}

void PictureButton::paintEvent(QPaintEvent *)
{
    QPainter(this).drawPixmap(0, 0, m_pictures[m_isPressed ? Clicked : m_state]);
}
