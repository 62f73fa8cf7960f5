#pragma once

#include "flp/cframeimage.h"
#include "flp/citem.h"
#include "flp/picturefiles.h"

#include <QColor>
#include <QImage>

#include <functional>

// A picture file as pages hold it: its own size, and its pixels reduced to what is shown.
struct PagePicture {
    QSize size;
    QImage image;
};

// Reads a picture at least as large as wanted, or whole when wanted is empty. With exact its
// colours are not mixed. A file that is missing gives the error picture, one that cannot be read
// an empty picture. Any thread.
PagePicture LoadPagePicture(const QString &file, QSize wanted = {}, bool exact = false);

// A picture on a page, with an optional see-through colour, 3D edge, shadow and frame.
class CImageItem final : public CItem
{
public:
    CImageItem(const QString &file, const QRect &bounds);

    QString file() const { return m_file; } // full path
    void setImgURL(const QString &file); // loads it when it is another one
    // Asks for the new path of each file that belongs to the item.
    void moveFiles(const std::function<QString(const QString &file)> &newPath);
    void Reload(); // after the file has changed
    // Reads the file as large as it is shown; density: pixels drawn for each one of the page.
    void Load(double density = 1);
    void setPicture(const PagePicture &picture);
    QSize pictureSize() const { return m_picture.size; } // of the file; empty: not readable
    // The size to load again for that density; empty: sharp enough.
    QSize missingPixels(int density = 1) const;

    void setTransparentColor(const QColor &color); // an invalid one: none
    void setEdge(bool on, int width); // the 3D edge; the width as the file has it
    void setShadow(bool on, int width);
    void setFrame(const _EImgFrame &frame);

    // Keeps the picture where the mask is white; a null one keeps all of it.
    void setMask(const QImage &mask) { m_mask = mask; }
    // Called with the picture at its drawn size, before edge and mask, and with the pixels drawn
    // for each one of the page; on the thread that draws.
    using Finish = std::function<void(QImage &picture, double density)>;
    void setFinish(Finish finish) { m_finish = std::move(finish); }

    // Reads the picture again after its file was turned, and fits the item to it.
    void FollowTurn(const PictureTurn &turn);

    QRect getCurrentBound() const override;
    void setCurrentBound(const QRect &bound) override;
    QPoint GetResizObjPos(QPoint point) const override;
    void Draw(QPainter &painter, QSize page) override;
    void DrawSelectionFrame(QPainter &painter) const override;
    std::unique_ptr<CItem> Clone() const override;
    void Copy() const override;
    void DragObject(QWidget *source) const override;
    void WriteObject(QTextStream &stream, const QString &pageFolder) const override;
    QString reference(const QString &pageFolder) const; // to the file, as it is written

    // The drawing that cuts the picture's shape on album CDs: full path; empty: none. It is only
    // kept here.
    QString maskFile;

private:
    struct Decoration { // 3D edge or shadow
        bool on = false;
        int fileWidth = 0;
        int width = 0; // as drawn
        void setUp(int displayWidth); // once, when the item is first laid out
    };

    void FitImage(QSize picture, QSize box);
    void HandleOtherRotateImage();
    bool framed() const { return m_frame.style > 0; }
    int shadowWidth() const { return m_shadow.on ? m_shadow.width : 0; }
    int frameWidth() const { return framed() ? m_frame.width : 0; }
    void layOutFrame();
    QRect pictureRect() const { return framed() ? m_framePainter.pictureRect() : m_displayBounds; }
    void DrawShadow(QPainter &painter) const;
    void drawPicture(QPainter &painter, const QRect &target);
    QImage decorated(QSize size, double density) const;

    QString m_file;
    PagePicture m_picture;
    QImage m_shown; // scaled, with edge and see-through colour
    QColor m_transparentColor;
    QImage m_mask;
    Finish m_finish;
    Decoration m_edge;
    Decoration m_shadow;
    _EImgFrame m_frame;
    CFrameImage m_framePainter;
};
