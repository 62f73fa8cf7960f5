/*
 * Keeps one picture of a page: reads it from its file no larger than needed, decorates it, draws
 * it and writes it as page text. Load fixes the widths of edge and shadow and the frame's layout
 * before it reads, because the size to read depends on them. Draw paints picture, frame and shadow
 * in that order and reuses the decorated picture while its pixel size stays the same. Layout for
 * the screen changes the display bounds, while the page bounds are what is written.
 */
#include "flp/cimageitem.h"

#include "flp/cflpclipboard.h"
#include "flp/cutil.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QApplication>
#include <QClipboard>
#include <QDrag>
#include <QFileInfo>
#include <QMimeData>
#include <QPainter>
#include <QTextStream>
#include <QWidget>

#include <algorithm>
#include <cmath>

namespace
{

constexpr double MostPages = 4; // an item larger than so many pages is drawn without decorations

// A factor of 0 gives white, a larger one changes less: 128 with factor 155 gives 255 - (155 * 127
// >> 8) = 179.
int lightened(int channel, int factor)
{
    return 255 - std::min(255, factor * (255 - channel) >> 8);
}

QImage errorPicture()
{
    static const QImage picture(AppFolder() + QStringLiteral("/System/errorimage.bmp"));
    return picture;
}

QImage readPicture(const QString &path, QSize scaled)
{
    QImage image = ReadPicture(path, scaled);
    // The edge, mask and colour code addresses pixels as 32-bit values, so other formats must not
    // get through.
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                            : QImage::Format_RGB32);
    return image;
}

// Lights or shades a band of pixels that begins at the first one that belongs to the picture's
// shape. pixel(i) is the i-th pixel from the border inwards.
template<class Pixel> void shadeEdge(int length, int depth, bool light, Pixel pixel)
{
    int first = 0;
    while (first < length && (pixel(first) | 0xFF000000) == OutsidePicture)
        ++first;
    if (first == length)
        return;
    for (int i = 0; i <= depth && first + i < length; ++i) {
        // The factor runs from 105 at the border to 255 at full depth: a channel of 200 is shaded
        // to 82 first and 199 last, or lighted to 233 first. Premultiplied channels may not exceed
        // their alpha, hence the limit when lighting.
        const int factor = 150 * i / depth + 105;
        QRgb &value = pixel(first + i);
        const int alpha = qAlpha(value);
        const auto shaded = [=](int channel) {
            return light ? std::min(lightened(channel, factor), alpha) : factor * channel >> 8;
        };
        value = qRgba(shaded(qRed(value)), shaded(qGreen(value)), shaded(qBlue(value)), alpha);
    }
}

// The picture looks raised: light from the top left.
void Add3DEffectVariableShape(QImage &image, int depth)
{
    // A depth of 0 would also make shadeEdge divide by zero.
    if (depth < 1)
        return;
    const int width = image.width();
    const int height = image.height();
    auto *const pixels = reinterpret_cast<QRgb *>(image.bits());
    const qsizetype stride = image.bytesPerLine() / qsizetype(sizeof(QRgb));
    const auto at = [=](int x, int y) -> QRgb & { return pixels[y * stride + x]; };

    for (int y = 0; y < height; ++y)
        shadeEdge(width, depth, false, [=](int i) -> QRgb & { return at(width - 1 - i, y); });
    for (int x = 0; x < width; ++x)
        shadeEdge(height, depth, false, [=](int i) -> QRgb & { return at(x, height - 1 - i); });
    for (int x = 0; x < width; ++x)
        shadeEdge(height, depth, true, [=](int i) -> QRgb & { return at(x, i); });
    for (int y = 0; y < height; ++y)
        shadeEdge(width, depth, true, [=](int i) -> QRgb & { return at(i, y); });
}

QImage maskOf(const QImage &picture, QSize size)
{
    return picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_Grayscale8);
}

// Gives the part that is cut away the colour at which the 3D edge ends.
void markOutside(QImage &image, const QImage &mask)
{
    for (int y = 0; y < image.height(); ++y) {
        auto *const line = reinterpret_cast<QRgb *>(image.scanLine(y));
        const uchar *const kept = mask.constScanLine(y);
        for (int x = 0; x < image.width(); ++x) {
            // Only pure black counts: grey pixels on a soft border still belong to the shape and
            // get the edge.
            if (kept[x] == 0)
                line[x] = OutsidePicture;
        }
    }
}

// Multiplies the picture by the mask's grey: 255 keeps a pixel, 128 leaves it about half
// transparent, 0 removes it together with the mark from markOutside. RGB32 has no alpha to receive
// this, so the format changes first.
void cutOut(QImage &image, const QImage &mask)
{
    QImage kept(mask.size(), QImage::Format_ARGB32_Premultiplied);
    kept.fill(Qt::black);
    kept.setAlphaChannel(mask);
    image.convertTo(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, kept);
}

// Only opaque pixels of exactly this colour go. Therefore pictures with a transparent colour are
// scaled without smoothing, which would mix it with its neighbours.
void makeTransparent(QImage &image, QRgb colour)
{
    image.convertTo(QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto *const line = reinterpret_cast<QRgb *>(image.scanLine(y));
        std::replace(line, line + image.width(), colour | 0xFF000000, QRgb(0));
    }
}

} // namespace

// The size returned is the file's own; the image may be smaller. An empty wanted size reads the
// whole picture, otherwise each side is limited by the file, so nothing is enlarged: 500 x 800
// wanted from 640 x 480 gives 500 x 480. A missing file yields the error picture, an unreadable
// one a null image. An exact picture is read whole and then reduced without smoothing, which keeps
// its colours.
PagePicture LoadPagePicture(const QString &file, QSize wanted, bool exact)
{
    const QString path = FindFile(file);
    if (!QFileInfo(path).isFile())
        return {errorPicture().size(), errorPicture()};

    PagePicture picture;
    picture.size = PictureSize(path);
    const bool reduce = !wanted.isEmpty();
    const bool scale = reduce && !exact && picture.size.isValid();
    picture.image = readPicture(path, scale ? wanted.boundedTo(picture.size) : QSize());
    if (picture.image.isNull())
        return {};
    if (!picture.size.isValid())
        picture.size = picture.image.size();
    const QSize size = wanted.boundedTo(picture.size);
    if (reduce && picture.image.size() != size)
        picture.image = picture.image.scaled(
            size, Qt::IgnoreAspectRatio, exact ? Qt::FastTransformation : Qt::SmoothTransformation);
    return picture;
}

CImageItem::CImageItem(const QString &file, const QRect &bounds)
    : CItem(Picture, bounds)
    , m_file(file)
{
}

void CImageItem::setImgURL(const QString &file)
{
    if (file == m_file)
        return;
    m_file = file;
    Reload();
}

void CImageItem::moveFiles(const std::function<QString(const QString &file)> &newPath)
{
    // Reads the picture at once if its path changes, so the file must already lie at the new
    // place.
    setImgURL(newPath(m_file));
    if (!maskFile.isEmpty())
        maskFile = newPath(maskFile);
}

// A file that cannot be decoded leaves the previous picture in place; a missing one brings the
// error picture.
void CImageItem::Reload()
{
    const PagePicture picture =
        LoadPagePicture(m_file, pictureRect().size(), m_transparentColor.isValid());
    if (!picture.image.isNull())
        setPicture(picture);
}

void CImageItem::Load(double density)
{
    m_edge.setUp(m_displayBounds.width());
    m_shadow.setUp(m_displayBounds.width());
    if (framed())
        layOutFrame();
    const QSize wanted = (QSizeF(pictureRect().size()) * density).toSize();
    // At least 1 x 1, since LoadPagePicture takes an empty size as a wish for the whole file: a
    // width of 10 at density 0.04 would round to 0.
    setPicture(LoadPagePicture(m_file, wanted.expandedTo({1, 1}), m_transparentColor.isValid()));
}

void CImageItem::setPicture(const PagePicture &picture)
{
    m_picture = picture;
    if (picture.image.isNull())
        m_picture.image = errorPicture();
    // drawPicture rebuilds this image only for another pixel size, so a new picture must drop it.
    m_shown = {};
}

// An empty size means that nothing is to be read. 300 x 200 shown at density 2 wants 600 x 400; a
// file of 500 x 1000 can give 500 x 400, which is returned if the image in memory is smaller in
// either direction.
QSize CImageItem::missingPixels(int density) const
{
    const QSize wanted = (pictureRect().size() * density).boundedTo(m_picture.size);
    const QSize present = m_picture.image.size();
    const bool enough = wanted.width() <= present.width() && wanted.height() <= present.height();
    return enough || present.isEmpty() ? QSize() : wanted;
}

void CImageItem::setTransparentColor(const QColor &color)
{
    transparent = color.isValid();
    m_transparentColor = color;
}

void CImageItem::setEdge(bool on, int width)
{
    m_edge = {on, width, 0};
}

void CImageItem::setShadow(bool on, int width)
{
    m_shadow = {on, width, 0};
}

// Decides the width once; later calls keep it whatever the display width. At 400 the most is 8: a
// file width of 20 becomes 8, 6 stays 6, 3 is doubled to 6 and none gives 8. Display widths below
// 25 also give 8.
void CImageItem::Decoration::setUp(int displayWidth)
{
    if (!on || width > 0)
        return;
    const int most = int(0.02 * displayWidth + 0.5);
    if (fileWidth <= 0 || most <= 0)
        width = 8;
    else if (fileWidth > most)
        width = most;
    else
        width = fileWidth > 4 ? fileWidth : 2 * fileWidth;
}

// The description is kept as given for writing, while the painter limits its own copy.
void CImageItem::setFrame(const _EImgFrame &frame)
{
    m_frame = frame;
    m_framePainter.setFrame(frame);
}

// Keeps the framed picture on the page and places the picture inside the frame.
void CImageItem::layOutFrame()
{
    const int frame = frameWidth();
    const int border = 2 * frame + shadowWidth();
    QPoint place = m_displayBounds.topLeft();
    QSize size = m_displayBounds.size();
    QSize room = size + QSize(border, border);
    const auto keepInside = [&](int &start, int length, int page, int &available) {
        // A picture 300 wide at 600 on a page of 800, with a frame of 8 and a shadow of 4, moves
        // to 488. If the farthest start is less than the frame's width, the page is too narrow,
        // and its width becomes the room into which the whole is shrunk below.
        const int farthest = page - length - frame - shadowWidth();
        if (page <= 0 || start <= farthest)
            return;
        start = farthest;
        if (start < frame)
            available = page;
    };
    keepInside(place.rx(), size.width(), m_page.width(), room.rwidth());
    keepInside(place.ry(), size.height(), m_page.height(), room.rheight());
    if (place.x() < frame || place.y() < frame) {
        const QSize whole = size + QSize(border, border);
        size = CUtil::GeneralFitImageSize(whole, room, true) - QSize(border, border);
        // Taking off the border can leave nothing on a tiny page.
        size = size.expandedTo({1, 1});
        place = {std::max(place.x(), frame), std::max(place.y(), frame)};
    }
    m_displayBounds = {place, size};

    const QPoint corner(std::max(0, place.x() - frame), std::max(0, place.y() - frame));
    m_framePainter.CountPicture({corner, size + QSize(border, border)}, size);
}

// The file must already hold the turned picture, since Reload takes the new size from it. Turns by
// 90 or 270 degrees swap the box, 300 x 200 to 200 x 300; 180 keeps it.
void CImageItem::FollowTurn(const PictureTurn &turn)
{
    const QSize box = m_displayBounds.size();
    Reload();
    if (turn.isQuarter())
        FitImage(m_picture.size, std::fmod(turn.degrees, 180) == 0 ? box : box.transposed());
    else
        HandleOtherRotateImage();
}

// About its middle, as far as the page has room: so it comes back when it is turned back.
void CImageItem::FitImage(QSize picture, QSize box)
{
    if (m_page.isEmpty())
        return;
    const int frame = frameWidth();
    const QSize room = m_page - 2 * QSize(frame, frame);
    QSize size = CUtil::GeneralFitImageSize(picture, box, true);
    if (size.boundedTo(room) != size)
        size = CUtil::GeneralFitImageSize(size, room, true);
    QRect bounds(QPoint(), size);
    bounds.moveCenter(m_displayBounds.center());
    const auto inside = [frame](int start, int length, int page) {
        // The left or top limit wins if both cannot hold. On a page of 800 with a frame of 8, a
        // picture of 200 starting at 650 goes to 592.
        return std::max(std::min(start, page - length - frame), frame);
    };
    bounds.moveTo(inside(bounds.left(), size.width(), m_page.width()),
                  inside(bounds.top(), size.height(), m_page.height()));
    m_displayBounds = bounds;
    // Unlike layOutFrame, this changes the page bounds too, so the new place is written with the
    // page.
    m_pageBounds = bounds;
}

// The item's longer side becomes that of the turned picture: 1000 x 500 in an item of 300 x 200
// gets a box of 300 x 150.
void CImageItem::HandleOtherRotateImage()
{
    const QSize picture = m_picture.size;
    if (picture.isEmpty())
        return;
    const int longest = std::max(m_displayBounds.width(), m_displayBounds.height());
    QSize box(longest, longest);
    if (picture.width() > picture.height())
        box.setHeight(int(double(picture.height()) / picture.width() * longest));
    else
        box.setWidth(int(double(picture.width()) / picture.height() * longest));
    FitImage(picture, box);
}

// The frame counts on all sides, the shadow only right and below. setCurrentBound must take off
// the same amounts, or reading and setting a bound would change the item.
QRect CImageItem::getCurrentBound() const
{
    const int frame = frameWidth();
    const int end = frame + shadowWidth();
    return m_displayBounds.adjusted(-frame, -frame, end, end);
}

void CImageItem::setCurrentBound(const QRect &bound)
{
    const int frame = frameWidth();
    const int end = frame + shadowWidth();
    CItem::setCurrentBound(bound.adjusted(frame, frame, -end, -end));
}

QPoint CImageItem::GetResizObjPos(QPoint point) const
{
    const int end = frameWidth() + shadowWidth();
    return point + QPoint(end, end);
}

void CImageItem::Draw(QPainter &painter, QSize page)
{
    m_page = page;
    if (framed())
        layOutFrame();
    const QRect target = pictureRect();
    if (!m_picture.image.isNull() && !target.isEmpty())
        drawPicture(painter, target);
    if (framed())
        m_framePainter.PaintFrame(painter);
    DrawShadow(painter);
}

void CImageItem::drawPicture(QPainter &painter, const QRect &target)
{
    const double density = painter.deviceTransform().m11();
    const QSizeF size = QSizeF(target.size()) * density;
    // 2000 x 1500 on a page of 800 x 600 makes 6.25 pages, so the picture is stretched directly
    // and no decorated image of that size is built.
    const double pages =
        double(target.width()) / m_page.width() * target.height() / m_page.height();
    if (pages > MostPages) {
        painter.drawImage(target, m_picture.image);
        return;
    }
    const QSize pixels = size.toSize().expandedTo({1, 1});
    if (m_shown.size() != pixels)
        m_shown = decorated(pixels, density);
    painter.drawImage(QRectF(target), m_shown);
}

// The order matters. Scaling comes first, so edge widths count in device pixels. Outside pixels
// are marked before the edge, which finds the shape by them, and cut away after it. m_picture
// keeps its pixels, as the copy shares them only until it is written to.
QImage CImageItem::decorated(QSize size, double density) const
{
    QImage image = m_picture.image;
    if (image.size() != size)
        image = image.scaled(size, Qt::IgnoreAspectRatio,
                             m_transparentColor.isValid() ? Qt::FastTransformation
                                                          : Qt::SmoothTransformation);
    if (m_finish)
        m_finish(image, density);
    const QImage mask = m_mask.isNull() ? QImage() : maskOf(m_mask, size);
    if (!mask.isNull())
        markOutside(image, mask);
    if (m_edge.on)
        Add3DEffectVariableShape(image, int(std::lround(m_edge.width * density)));
    if (!mask.isNull())
        cutOut(image, mask);
    if (transparent)
        makeTransparent(image, m_transparentColor.rgb());
    return image;
}

// A band right of and below the picture that grows lighter outwards.
void CImageItem::DrawShadow(QPainter &painter) const
{
    const int width = shadowWidth();
    if (width <= 0)
        return;
    const QRect &bounds = m_displayBounds;
    // With a width of 4 the greys are 129 at i = 0, 154 at 2 and 179 at 4. Both strips begin one
    // width away from the picture's top or left.
    for (int i = 0; i <= width; ++i) {
        const int grey = lightened(128, 155 + 100 * (width - i) / width);
        const QColor color(grey, grey, grey);
        const QPoint end = bounds.bottomRight() + QPoint(1 + i, 1 + i);
        painter.fillRect(QRect(QPoint(end.x(), bounds.top() + width), end), color);
        painter.fillRect(QRect(QPoint(bounds.left() + width, end.y()), end), color);
    }
}

void CImageItem::DrawSelectionFrame(QPainter &painter) const
{
    const QImage &image = m_picture.image;
    // The dots take the inverse of a pixel near the corner, so white gives black. A picture
    // without that pixel counts as white.
    const QRgb pixel = image.rect().contains(1, 1) ? image.pixel(1, 1) : qRgb(255, 255, 255);
    const int shadow = shadowWidth();
    QRect rect = m_displayBounds.adjusted(0, 0, shadow - 1, shadow - 1);
    if (framed())
        rect.adjust(2, 2, -2, -2);
    drawDottedFrame(painter, rect, QColor(~pixel & 0xFFFFFF));
}

std::unique_ptr<CItem> CImageItem::Clone() const
{
    return std::make_unique<CImageItem>(*this);
}

void CImageItem::Copy() const
{
    if (!g_pFlpClipBoard)
        return;
    std::unique_ptr<CItem> clone = Clone();
    clone->AdoptLayout();
    // The clipboard object takes over the clone; the system clipboard gets only a text.
    g_pFlpClipBoard->setCopiedItem(std::move(clone));
    QApplication::clipboard()->setText(FlpItemCopied);
}

void CImageItem::DragObject(QWidget *source) const
{
    // Read again in full, because the image in memory may be reduced.
    const QImage whole = LoadPagePicture(m_file).image;
    if (whole.isNull())
        return;
    auto *const data = new QMimeData;
    data->setImageData(whole);
    auto *const drag = new QDrag(source);
    drag->setMimeData(data);
    drag->setPixmap(
        QPixmap::fromImage(whole.scaled(32, 32, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)));
    // A negative hot spot puts the small picture 5 right of and 7 below the pointer.
    drag->setHotSpot({-5, -7});
    drag->exec(Qt::CopyAction);
}

QString CImageItem::reference(const QString &pageFolder) const
{
    return relativeReference(m_file, pageFolder, Qt::CaseInsensitive);
}

void CImageItem::WriteObject(QTextStream &stream, const QString &pageFolder) const
{
    const auto decoration = [&stream](const char *name, const Decoration &edge) {
        // A width from the file goes back unchanged even if setUp chose a narrower one: 20 given
        // and 8 shown writes 20.
        if (edge.on)
            stream << ' ' << name << "=\"" << (edge.fileWidth > 0 ? edge.fileWidth : edge.width)
                   << '"';
    };
    const QString linkStart = linkTag(pageFolder, Qt::CaseInsensitive);
    const QRect &bounds = m_pageBounds;
    stream << linkStart << "<IMG STYLE=\"top:" << bounds.top() << ";left:" << bounds.left()
           << ";width:" << bounds.width() << ";height:" << bounds.height();
    if (transparent)
        stream << ";transparent-color:#"
               << QString::number(m_transparentColor.rgb() & 0xFFFFFF, 16);
    stream << '"';
    decoration("3D-WIDTH", m_edge);
    decoration("SHADOW-WIDTH", m_shadow);
    stream << "\r\n\r\nSRC=\"" << reference(pageFolder) << '"';
    if (!maskFile.isEmpty())
        stream << " CROP-FILE=\"" << relativeReference(maskFile, pageFolder, Qt::CaseInsensitive)
               << '"';
    if (framed()) {
        stream << " \r\nFRAME=\"frmstyle:" << CFrameImage::IntToFrmStyleStr(m_frame.style)
               << ";frmcorner:" << CFrameImage::IntToFrmCornerStr(m_frame.corner)
               << ";frmwidth:" << m_frame.width << ";frmradius:" << m_frame.radius
               << ";frmcolor:" << m_frame.frmcolor << ";shwcolor:" << m_frame.shwcolor
               << ";topscolor:" << m_frame.topscolor << ";bottomscolor:" << m_frame.bottomscolor
               << '"';
    }
    // The end tag is written only if linkTag gave a start.
    stream << '>' << (linkStart.isEmpty() ? "" : "</A>") << "\r\n\r\n";
}
