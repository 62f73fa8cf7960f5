#pragma once

#include <QColor>
#include <QImage>
#include <QRect>
#include <QString>

class QPainter;

// A frame as the page file describes it; the colours are kept as text.
struct _EImgFrame {
    int style = 0;
    int corner = 0;
    int width = 0;
    int radius = 0;
    QString frmcolor;
    QString shwcolor;
    QString topscolor;
    QString bottomscolor;
};

// Draws the decorative frame around a picture and places the picture inside it.
class CFrameImage
{
public:
    enum EFrameStyle {
        None,
        Gradient,
        Flat,
        GradientToFlat,
        FlatToGradient,
        InnerGradient,
        OuterGradient
    };
    enum EFrameCorner { Square = 1, Round = 2 };

    // The words of the page file; other words are 0, other numbers an empty text.
    static QString IntToFrmStyleStr(int style);
    static QString IntToFrmCornerStr(int corner);
    static int StyleStrToInt(const QString &word);
    static int CornerStrToInt(const QString &word);

    void setFrame(const _EImgFrame &frame);

    // Places a picture of that size, in its proportions, within the frame's outer rectangle.
    void CountPicture(const QRect &outer, QSize picture);
    QRect pictureRect() const { return m_picture; }

    void PaintFrame(QPainter &painter);

private:
    int bandWidth() const { return (m_width + 1) / 2 * 2; }
    QImage drawFrame(QSize size, double density) const;

    EFrameStyle m_style = Gradient;
    EFrameCorner m_corner = Round;
    int m_width = 8;
    int m_radius = 10;
    QColor m_frameColor;
    QColor m_shadowColor;
    QColor m_highColor;
    QColor m_lowColor;
    QRect m_picture;
    QImage m_drawn; // the frame as last painted
};
