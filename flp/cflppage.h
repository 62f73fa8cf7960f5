#pragma once

#include "flp/citem.h"

#include <QDateTime>
#include <QImage>
#include <QSize>
#include <QString>
#include <QStringList>

#include <memory>
#include <vector>

class QPainter;

inline bool isPageFile(const QString &path)
{
    return path.endsWith(QLatin1String(".flp"), Qt::CaseInsensitive);
}

// An album page in memory, as read from its file: a value that a load thread fills and hands on.
// Files of another kind, or missing ones, make an unreadable page.
class CFlpPage
{
public:
    // Renders a page file as a picture of that size; an empty one asks for the page's own. It is
    // drawn over the background, or over white. A null picture when nothing can be drawn.
    static QImage GetFlpImage(const QString &path, const QImage &background, QSize size);

    // Reads the file and its pictures for a page shown at that size, with so many dots for a pixel.
    void OpenFlpFile(const QString &path, QSize shown, int density = 1);
    // Reads the file alone, which is all that DrawScaled needs. A page that names no size keeps the
    // one it was given before.
    void readFile(const QString &path);
    // Takes items that were read elsewhere, in place of a file.
    void adopt(QSize pageSize, std::vector<std::unique_ptr<CItem>> newItems);
    void SetStandAloneImage(const QString &path); // one picture, in its own size, is the page
    // Lays the items out for a page shown at that size and reads their pictures.
    void loadItems(QSize shown, int density = 1);

    // An unreadable page shows a sign in place of items.
    void setUnreadable(const QImage &sign);
    bool isUnreadable() const { return m_unreadable; }
    void HandleObjectResize(QSize shown); // lays the items out anew
    QSize shownSize() const { return m_shown; }

    // Between these two the page is as large as the place where it is shown, and the items lie
    // where they are seen. Then it gets its own proportions back, or it would shrink a little in
    // every window of another shape. It only grows as far as items now lie beside it, on both sides
    // alike: pages are shown in the middle.
    void beginEdit();
    void endEdit();

    // A picture of that size; an empty one asks for the page's own. See GetFlpImage.
    QImage DrawnOn(const QImage &background, QSize wanted) const;
    // Draws the items at the shown size, or the sign of an unreadable page.
    void Draw(QPainter &painter);
    // Draws the page as large as it fits into the target, with frames and texts in proportion,
    // and pictures as sharp as their files are.
    void DrawScaled(QPainter &painter, const QRectF &target) const;

    // The page folder's path for a name in it, any other path unchanged.
    QString fullPath(const QString &reference) const;

    void convertAllAnnotation();
    QString toText() const; // of its file

    QSize size; // its own; empty: the shown one
    QString backgroundColor; // kept for saving only
    QString backgroundPicture;
    QString folder; // of the page file, without a separator at its end
    bool picturePage = false; // a picture file shown as a page of one item
    QDateTime fileTime; // when the file was last changed, as far as this page knows
    std::vector<std::unique_ptr<CItem>> items; // bottom-most first

private:
    void FillUpObjList(const QStringList &lines);
    void SetPageProperties(const QString &head);
    void SetLinkObjects(const QString &element);
    void SetImage(const QString &element, const QString &link);
    void SetAnnotation(const QString &element, const QString &link);

    QSize m_shown;
    QPoint m_margin; // while it is edited: what its own proportions leave free on each side
    bool m_isInEdit = false;
    bool m_wasEdited = false;
    bool m_unreadable = false;
    QImage m_sign;
};
