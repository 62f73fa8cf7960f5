#pragma once

#include "content/cidxobject.h"
#include "content/cimagecache.h"

#include <functional>

class CFlipdoc;

// What a thumbnail is made of. Values only: any thread may work on it.
struct ThumbnailSource {
    QString path;
    QImage paper; // the background of the page
    QSize area; // of the finished picture, in dots
    FileStamp file; // as it is before it is read
    QString prebuilt; // a thumbnail that another program has made; used when it can be read
    // Draws a page file on its paper, on any thread; empty: as the editor reads it.
    std::function<QImage(const QImage &paper, QSize wanted)> drawPage = {};

    // The page or picture on its paper, centred and never enlarged; null when it cannot be read.
    QImage thumbnail() const;

    // The page or picture alone, with the dots that its size has at that scale or more. What is
    // scaled down afterwards looks better with some to spare.
    struct Fitted {
        QImage picture;
        QSize size;
    };
    Fitted fitted(double scale, int spare = 1) const;
};

// An entry of the overview: the file name over a small picture of the page. A click on the name
// leads to the page, one on the picture shows it on the whole screen.
class CThumbnail : public CIdxObject
{
public:
    // The picture takes the lower part of the place.
    CThumbnail(CIdxWidget *host, IContent *content, const QRect &place, int pictureHeight,
               const QString &prebuilt = {});
    ~CThumbnail() override; // leaves its picture in the thumbnail cache

    // Its picture is missing or no longer true.
    bool needsPicture() const;
    bool isFileChanged() const; // since it was read, also by other programs
    virtual ThumbnailSource source(CFlipdoc *document) const; // null: without the page's paper
    // The picture made from that source; a null one: the file cannot be read.
    void setPicture(const ThumbnailSource &source, const QImage &picture);

    // Draws the picture on paper in its full quality.
    void PrintToPrinter(QPainter &painter, const ThumbnailSource::Fitted &fitted) const;

    void DrawToCanvas(QPainter &painter, DrawnFor target) const override;
    QRect nameField() const override;
    QRect dropMarker() const override;
    void Rename() override { repaint(); }
    void Rotate() override;

    bool HandleMouseMove(QMouseEvent *event) override;
    bool HandleMouseClick(QMouseEvent *event) override;
    void HandleMouseLeave() override;

protected:
    virtual void pictureClicked();

private:
    enum Zone { Outside, OverName, OverPicture };

    QRect nameBox() const;
    QRect pictureArea() const;
    Zone zoneAt(QPoint position) const;
    void setZone(Zone zone);
    void drawName(QPainter &painter, DrawnFor target) const;
    void drawFrame(QPainter &painter, DrawnFor target) const;

    QString m_prebuilt;
    FileStamp m_file; // of which the picture was made
    QImage m_picture;
    bool m_isUnreadable = false;
    Zone m_zone = Outside;
    int m_textHeight;
};
