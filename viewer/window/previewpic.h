#pragma once

#include <QDialog>
#include <QImage>

class QLabel;
class QScrollArea;

// Shows one picture on the whole screen, in its own size or fitted, until a click, Esc or Space.
class TPreviewPic_Fm final : public QDialog
{
    Q_OBJECT
public:
    // The background is that of the page from which the picture comes, as large as the screen.
    TPreviewPic_Fm(const QImage &background, QWidget *parent);

    void ShowPicture(const QString &location); // modally; a message when it cannot be read

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    bool isOversize() const;
    void setNormal(bool on);
    bool layOut(); // reads the picture as large as it is shown
    bool playAnimation(QSize shown);

    const QImage m_background;
    QString m_location;
    QString m_file;
    QSize m_size; // of the picture
    bool m_isNormal; // else fitted
    QScrollArea *m_area;
    QLabel *m_picture;
};
