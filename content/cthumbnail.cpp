/*
 * Makes the small pictures of the overview and handles the entries that show them. source()
 * gathers file, paper and size into a plain value, thumbnail() turns that into a picture without
 * touching the entry, and setPicture() takes the result back together with the file stamp. An
 * entry starts with what the cache has and returns its picture there when it is destroyed. The
 * mouse handlers reduce a position to a zone, which decides highlight, cursor and click.
 */
#include "content/cthumbnail.h"

#include "album/icontent.h"
#include "content/cflipdoc.h"
#include "content/cfullscreen.h"
#include "content/cidxwidget.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "flp/cflppage.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/pictures.h"

#include <QFontMetrics>
#include <QMouseEvent>
#include <QPainter>

namespace
{

constexpr QColor SelectedGround(110, 160, 255); // black text must stay readable on it

} // namespace

ThumbnailSource::Fitted ThumbnailSource::fitted(double scale, int spare) const
{
    QImage picture;
    QSize original;
    if (!isPageFile(path)) {
        original = PictureSize(path);
        // A photo of 4000 by 3000 in an area of 200 by 200 fits as 200 by 150. With scale 1 and
        // spare 2, 400 by 300 dots are needed, fewer than the file has, so a reduced reading will
        // do. A picture with no more dots than needed is read in full.
        const QSize shown = fittedSize(original, area) * scale;
        const QSize needed = shown * spare;
        const bool reduce = !original.isEmpty() && needed.width() < original.width();
        if (reduce)
            picture = ReadPreview(path, original, shown);
        // The preview is tried first, and the file is read only if there is none. A very long,
        // thin picture can shrink to no height at all, so each side is kept at one dot or more.
        if (picture.isNull())
            picture = ReadPicture(path, reduce ? needed.expandedTo({1, 1}) : QSize());
        // The size could not be told beforehand. Nothing was reduced in that case, so the picture
        // just read has the true size.
        if (original.isEmpty())
            original = picture.size();
    }
    // Reached by page files, and by pictures that could not be read. The size of the drawn page
    // then replaces the one found above.
    if (picture.isNull() && !path.isEmpty()) { // the page of a missing picture shows a sign
        const QSize wanted = paper.isNull() ? QSize() : area;
        picture = drawPage ? drawPage(paper, wanted) : CFlpPage::GetFlpImage(path, paper, wanted);
        original = picture.size();
    }
    if (picture.isNull())
        return {};
    // The scale has no part in this size. It affects only how many dots the picture brings along,
    // and callers draw the picture into the size.
    return {picture, fittedSize(original, area)};
}

QImage ThumbnailSource::thumbnail() const
{
    ThumbnailSource source = *this;
    QImage canvas(area, QImage::Format_RGB32);
    canvas.fill(Qt::white);
    if (!paper.isNull()) {
        canvas = paper.scaled(area, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                     .convertToFormat(QImage::Format_RGB32);
        canvas.setDevicePixelRatio(1); // the paper has that of the screen
        // The page is now drawn on paper of the same size as the canvas. Painting on the canvas
        // detaches it from this shared copy, which therefore stays empty paper.
        source.paper = canvas;
    }
    QPainter painter(&canvas);
    if (QImage ready = prebuilt.isEmpty() ? QImage() : ReadPicture(prebuilt); !ready.isNull()) {
        // Dots of that colour become transparent, so the paper shows around the ready-made
        // picture, which is stretched over the whole canvas.
        ready.setAlphaChannel(ready.createMaskFromColor(OutsidePicture, Qt::MaskOutColor));
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(canvas.rect(), ready);
        painter.end();
        return canvas;
    }
    const Fitted page = source.fitted(1, 2);
    if (page.picture.isNull())
        return {};
    const QImage small =
        page.picture.scaled(page.size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    // A picture of 200 by 150 in an area of 200 by 200 is placed at (0, 25).
    painter.drawImage((area.width() - small.width()) / 2, (area.height() - small.height()) / 2,
                      small);
    painter.end();
    return canvas;
}

// Members are initialised in the order of their declaration, and m_file must stay before
// m_picture, which is looked up with it. A place 120 high with a picture of 100 leaves a text
// height of 16.
CThumbnail::CThumbnail(CIdxWidget *host, IContent *content, const QRect &place, int pictureHeight,
                       const QString &prebuilt)
    : CIdxObject(host, content, place)
    , m_prebuilt(prebuilt)
    , m_file(FileStamp::of(getUrl()))
    , m_picture(CThumbnailCache::getImage(getUrl(), m_file))
    , m_textHeight(place.height() - pictureHeight - 4)
{
}

CThumbnail::~CThumbnail()
{
    // A picture made before the content changed is not kept. The content is still asked here, so
    // it has to outlive the entry.
    if (!m_picture.isNull() && !content()->GetContentChange())
        CThumbnailCache::setImage(getUrl(), m_file, m_picture);
}

QRect CThumbnail::nameBox() const
{
    return QRect(place().topLeft(), QSize(place().width(), m_textHeight + 3));
}

QRect CThumbnail::pictureArea() const
{
    // With a text height of 16 the picture starts 20 below the top, one past the dividing line,
    // and so gets exactly the height given to the constructor.
    return place().adjusted(1, m_textHeight + 4, 0, 0);
}

bool CThumbnail::needsPicture() const
{
    // A file that could not be read is not tried again until its content is marked as changed.
    return (m_picture.isNull() && !m_isUnreadable) || content()->GetContentChange();
}

bool CThumbnail::isFileChanged() const
{
    return FileStamp::of(getUrl()) != m_file;
}

ThumbnailSource CThumbnail::source(CFlipdoc *document) const
{
    // The stamp is taken now, before any reading. If the file changes meanwhile, the stored stamp
    // no longer matches and isFileChanged() reports it.
    ThumbnailSource source {
        getUrl(), {}, pictureArea().size(), FileStamp::of(getUrl()), m_prebuilt};
    if (document) { // for the screen
        // Perhaps no other page has this paper: it goes with the last pointer to it.
        const auto background = document->pageBackground(content(), GetPageNo());
        const CFlipImage &paper = *background->PrepareImage();
        source.paper = *paper.GetImage();
        // An area of 100 by 75 at density 2 becomes 200 by 150 dots. setPicture() finds the ratio
        // 2 again from the widths, so the picture is drawn 100 wide.
        source.area *= paper.density();
    }
    return source;
}

void CThumbnail::setPicture(const ThumbnailSource &source, const QImage &picture)
{
    m_file = source.file;
    m_picture = picture;
    m_picture.setDevicePixelRatio(double(picture.width()) / pictureArea().width());
    m_isUnreadable = picture.isNull();
    // Cleared for an unreadable file too, or needsPicture() would go on asking for it.
    content()->SetContentChange(false);
    repaint();
}

void CThumbnail::DrawToCanvas(QPainter &painter, DrawnFor target) const
{
    drawName(painter, target);
    // On paper PrintToPrinter() has already drawn the picture in full quality, and this small one
    // would cover it.
    if (target != DrawnFor::Paper && !m_picture.isNull())
        painter.drawImage(pictureArea().topLeft(), m_picture);
    drawFrame(painter, target);
}

void CThumbnail::drawName(QPainter &painter, DrawnFor target) const
{
    const QRect line(place().x() + 1, place().y() + 2, place().width() - 2, m_textHeight);
    QColor ground;
    QColor ink = Qt::black;
    if (target == DrawnFor::Screen) {
        const bool isHovered = m_zone == OverName;
        // Cut comes before selected, and selected before hovered. For targets other than the
        // screen the ground stays invalid, so nothing is filled and the ink is black.
        if (getCutMode()) {
            ground = Qt::magenta;
        } else if (getBatchSelected()) {
            ground = isHovered ? QColor(Qt::magenta) : SelectedGround;
        } else if (isHovered) {
            ground = Qt::black;
            ink = Qt::white;
        }
    }
    if (ground.isValid())
        painter.fillRect(line, ground);
    painter.setPen(ink);
    const QString name = painter.fontMetrics().elidedText(getName(), Qt::ElideRight, line.width());
    painter.drawText(line, Qt::AlignCenter, name);
}

void CThumbnail::drawFrame(QPainter &painter, DrawnFor target) const
{
    const bool isOnScreen = target == DrawnFor::Screen;
    painter.setPen(isOnScreen && getCutMode() ? Qt::magenta : Qt::black);
    painter.drawRect(nameBox());
    // drawRect() reaches one pixel beyond the rectangle's height, so this top edge falls on the
    // bottom line of the name box and the two share it.
    const QRect picture = place().adjusted(0, m_textHeight + 3, 0, 0);
    if (isOnScreen && m_zone == OverPicture) {
        painter.setPen(QPen(Qt::blue, 2));
        painter.drawRect(picture.adjusted(1, 1, 0, 0));
    } else {
        painter.drawRect(picture);
    }
}

void CThumbnail::PrintToPrinter(QPainter &painter, const ThumbnailSource::Fitted &fitted) const
{
    if (!fitted.picture.isNull()) {
        // The fitted size must be in the units of the place, as from source(nullptr); with a
        // document the area would be multiplied by the density.
        const QSize room = (pictureArea().size() - fitted.size) / 2;
        const QPoint corner = pictureArea().topLeft() + QPoint(room.width(), room.height());
        painter.drawImage(QRect(corner, fitted.size), fitted.picture);
    }
    DrawToCanvas(painter, DrawnFor::Paper);
}

QRect CThumbnail::nameField() const
{
    return QRect(place().topLeft(), QSize(place().width(), m_textHeight + 4));
}

QRect CThumbnail::dropMarker() const
{
    return {place().x() + place().width(), place().y(), 3, place().height()};
}

void CThumbnail::Rotate()
{
    const ThumbnailSource present = source(host()->pageWidget()->agent()->document());
    setPicture(present, present.thumbnail());
}

CThumbnail::Zone CThumbnail::zoneAt(QPoint position) const
{
    if (!isMouseIn(position))
        return Outside;
    return nameBox().contains(position) ? OverName : OverPicture;
}

void CThumbnail::setZone(Zone zone)
{
    // Mouse moves come in quick succession; only a change of zone is worth a repaint.
    if (std::exchange(m_zone, zone) != zone)
        repaint();
}

bool CThumbnail::HandleMouseMove(QMouseEvent *event)
{
    setZone(zoneAt(event->position().toPoint()));
    if (m_zone != Outside)
        CMacCursor::SetCursor(m_zone == OverName ? CMacCursor::EntryLine
                                                 : CMacCursor::EntryPicture);
    return m_zone != Outside;
}

void CThumbnail::HandleMouseLeave()
{
    setZone(Outside);
}

bool CThumbnail::HandleMouseClick(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return true;
    const Zone zone = zoneAt(event->position().toPoint());
    // A name accepts any modifier but Shift, a picture none at all. Ctrl with a click on the
    // picture thus does nothing, yet the click still counts as handled.
    if (zone == OverName && !event->modifiers().testFlag(Qt::ShiftModifier)) {
        flipToPage();
    } else if (zone == OverPicture && event->modifiers() == Qt::NoModifier) {
        pictureClicked();
    }
    return zone != Outside;
}

void CThumbnail::pictureClicked()
{
    CFullScreen::setContent(content());
    CFullScreen::LoadAll();
}
