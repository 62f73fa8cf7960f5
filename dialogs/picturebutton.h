#pragma once

#include <QPixmap>
#include <QToolButton>

// A toolbar button that is nothing but a picture. Its three pictures are built in, named after the
// button with "_Inactive", "_Active" and "_Clicked".
class PictureButton : public QToolButton
{
    Q_OBJECT
public:
    enum State { Inactive, Active, Clicked };

    // With feedback a press shows the Clicked picture.
    PictureButton(const QString &name, const QString &label, bool feedback,
                  QWidget *parent = nullptr);

    void setToolButton(State state); // the picture only
    void setAvailable(bool on); // Active and enabled, or Inactive and disabled
    State state() const { return m_state; }

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_feedback;
    State m_state = Active;
    bool m_isPressed = false;
    QPixmap m_pictures[3]; // by state
};
