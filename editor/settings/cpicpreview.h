#pragma once

#include <QFrame>
#include <QPixmap>

// Shows a colour or a stretched picture as the paper of a page, with the outlines of the open book.
class CPicPreview final : public QFrame
{
    Q_OBJECT
public:
    enum Mode { Whole, LeftPage, RightPage };

    using QFrame::QFrame;

    // A missing or unreadable picture leaves the outlines alone.
    void setPreview(const QString &file, int kindOrColour, Mode mode = Whole);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_picture;
    Mode m_mode = Whole;
};
