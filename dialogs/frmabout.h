#pragma once

#include <QDialog>

// The About box: a picture and the build number. Any click closes it.
class frmAbout final : public QDialog
{
    Q_OBJECT
public:
    explicit frmAbout(QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;

private:
    QPixmap m_picture;
    QString m_buildLine; // empty when the program does not know its version
};
