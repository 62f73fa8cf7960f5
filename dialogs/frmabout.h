#pragma once

#include <QDialog>

// The About box: a picture and over it the build number. Any click closes it.
class frmAbout : public QDialog
{
    Q_OBJECT
public:
    // The picture and the property list that holds the build number lie in the data folder.
    // The text's baseline begins at textPlace.
    frmAbout(QWidget *parent, const QString &picture, const QString &propertyList,
             QPoint textPlace);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;

private:
    QPixmap m_picture;
    QString m_buildLine; // empty when the program does not know its version
    QPoint m_textPlace;
};
