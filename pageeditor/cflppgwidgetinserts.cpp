// The page editor: what is dropped on a page or inserted into it.

#include "pageeditor/cflppgwidget.h"

#include "content/imainframe.h"
#include "dialogs/busywork.h"
#include "flp/cimageitem.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"
#include "rtf/richtext.h"

#include <QDropEvent>
#include <QFileInfo>
#include <QMimeData>
#include <QTimer>

#include <algorithm>
#include <optional>

namespace
{

// An annotation that was dragged out of a book: its look, TAB and CR, then its RTF.
struct DraggedAnnotation {
    QSize size {200, 100};
    QString color;
    bool transparent = true;
    QString rtf;
};

// Returns nothing unless the text has the dragged form. In "width=300;color=80ff", TAB, CR and
// RTF, the TAB is found at 20, the CR must stand at 21, and the RTF begins at 22; the height stays
// 100.
std::optional<DraggedAnnotation> GetDragAnnoText(const QString &text)
{
    const qsizetype tab = text.indexOf('\t');
    // The look must not be empty and at least one character of RTF must follow. The length is
    // tested first, so that reading the character after the TAB stays inside the text.
    if (tab <= 0 || text.size() < tab + 3 || text[tab + 1] != '\r')
        return std::nullopt;
    DraggedAnnotation annotation;
    annotation.rtf = text.mid(tab + 2);
    for (const QString &entry : text.left(tab).split(';')) {
        const QString key = entry.section('=', 0, 0).toLower();
        const QString value = entry.section('=', 1);
        if (key == "width")
            annotation.size.setWidth(value.toInt());
        else if (key == "height")
            annotation.size.setHeight(value.toInt());
        else if (key == "color")
            annotation.color = value;
        else if (key == "transparent")
            annotation.transparent = value.toLower() != "false";
    }
    // toInt() gives 0 for what is not a number, so "width=abc" ends up as a width of 1, and so
    // does a negative one.
    annotation.size = annotation.size.expandedTo({1, 1});
    return annotation;
}

bool isGif(const QString &file)
{
    return QFileInfo(file).suffix().toLower() == "gif";
}

} // namespace

bool CFlpPgWidget::canTake(const QDropEvent &event) const
{
    const QMimeData &data = *event.mimeData();
    // A drag that began in a widget of this application has a source and is refused; only what
    // comes from outside is taken.
    return !event.source() && page()->isEditable()
        && (data.hasImage() || data.hasUrls() || data.hasText());
}

void CFlpPgWidget::DragEnterEvent(QDragEnterEvent *event)
{
    DragMoveEvent(event);
}

void CFlpPgWidget::DragMoveEvent(QDragMoveEvent *event)
{
    if (!canTake(*event)) {
        event->ignore();
        return;
    }
    event->setDropAction(Qt::CopyAction); // the source must not delete what it has given
    event->accept();
    setDropMark(true);
}

void CFlpPgWidget::setDropMark(bool on)
{
    if (m_dropMark == on || !parentWidget())
        return;
    m_dropMark = on;
    update();
    if (on)
        parentWidget()->installEventFilter(this); // only the view hears where the drag goes
    else
        parentWidget()->removeEventFilter(this);
}

// Watches the parent while the mark is on. The drag's position and geometry() both count from the
// parent's corner and can be compared directly. The event itself is left to the base class.
bool CFlpPgWidget::eventFilter(QObject *view, QEvent *event)
{
    const bool isMove = event->type() == QEvent::DragMove;
    if (event->type() == QEvent::DragLeave || event->type() == QEvent::Drop
        || (isMove
            && !geometry().contains(static_cast<QDragMoveEvent *>(event)->position().toPoint())))
        setDropMark(false);
    return CPgWidget::eventFilter(view, event);
}

// The data must be taken out at once, but the source need not wait until pictures are read.
void CFlpPgWidget::DragDropEvent(QDropEvent *event)
{
    if (!canTake(*event)) {
        event->ignore();
        return;
    }
    event->setDropAction(Qt::CopyAction);
    event->accept();
    const QPoint point = mapFromParent(event->position().toPoint());
    const QMimeData &data = *event->mimeData();
    // A picture goes before URLs and URLs before text; an announced picture that turns out null
    // falls through to the other two.
    const auto picture = data.hasImage() ? data.imageData().value<QImage>() : QImage();
    if (!picture.isNull()) {
        // The lambda keeps its own copies, as the mime data need not outlive this event. With this
        // widget as the timer's context, nothing runs once it is destroyed.
        QTimer::singleShot(0, this, [this, picture, point] { addPicture(picture, point); });
    } else if (data.hasUrls()) {
        QTimer::singleShot(0, this, [this, urls = data.urls(), point] { addFiles(urls, point); });
    } else {
        AddAnnotation(data.text(), point);
    }
}

void CFlpPgWidget::addFiles(const QList<QUrl> &urls, QPoint point)
{
    // Reading a picture can end with this widget destroyed; the pointer then turns null and the
    // loop stops before it touches a member.
    const QPointer<CFlpPgWidget> self(this);
    for (const QUrl &url : urls) {
        const QString file = url.toLocalFile();
        if (QFileInfo(file).suffix() == "rtf")
            addTextFile(file, point);
        else
            addPicture(file, point);
        if (!self)
            return;
    }
}

void CFlpPgWidget::addItem(std::unique_ptr<CItem> item, bool selected)
{
    m_wasModified |= item.get() != m_newAnnotation; // by what has come beside that one
    page()->BeginEdit();
    CItem *const added = page()->AddItem(std::move(item));
    ReleaseSelection(true);
    if (selected)
        select(added);
    EndEdit();
    page()->RefreshImage(false);
}

// Shifts what would pass the page's right or bottom edge. What is larger than the page stays at
// the point and is cut, but never to less than can be seen and taken hold of.
QRect CFlpPgWidget::placeFor(QSize size, QPoint point) const
{
    // In a room of 800, a length of 300 at 600 moves to 500. A length of 1000 at 750 cannot fit:
    // it starts at 700 and is cut to 100.
    const auto fit = [](int &start, int &length, int room) {
        if (start + length <= room)
            return;
        if (length <= room) {
            start = room - length;
        } else {
            start = std::clamp(start, 0, std::max(room - 100, 0));
            length = room - start;
        }
    };
    int x = point.x();
    int y = point.y();
    int w = size.width();
    int h = size.height();
    fit(x, w, width());
    fit(y, h, height());
    return {x, y, w, h};
}

void CFlpPgWidget::addPicture(const QString &file, QPoint point)
{
    if (file.isEmpty() || isGif(file) || !QFileInfo(file).isFile() || !page()->isEditable())
        return;
    const QPointer<CFlpPgWidget> self(this);
    PagePicture picture;
    const QSize shown = size() * devicePixelRatio();
    workBehindBusyCursor([&] { picture = LoadPagePicture(file, shown); });
    // Widget and page are examined once more, since either may have changed while the picture was
    // read.
    if (!self || picture.size.isEmpty() || picture.image.isNull() || !page()->isEditable())
        return;
    QRect place = placeFor(picture.size, point);
    // placeFor() cuts width and height independently, so the proportions are restored inside its
    // result. 1000 x 500 dropped at the top left corner of a page of 800 x 600 is cut to 800 x 500
    // and ends as 800 x 400. No side falls below 2.
    place.setSize(picture.size.scaled(place.size(), Qt::KeepAspectRatio).expandedTo({2, 2}));
    auto item = std::make_unique<CImageItem>(file, place);
    item->setPicture(picture);
    addItem(std::move(item), IMainFrame::mainFrame && IMainFrame::mainFrame->selectObjects());
}

// Becomes a picture file of the page first.
void CFlpPgWidget::addPicture(const QImage &picture, QPoint point)
{
    const QPointer<CFlpPgWidget> self(this);
    const QString file = page()->GetNonExistingImageFile();
    bool written = false;
    workBehindBusyCursor([&] { written = WritePicture(file, OnWhite(picture), "JPEG"); });
    if (!self)
        return;
    if (written)
        addPicture(file, point);
    else
        showFailure(tr("The picture cannot be saved beside the page."));
}

void CFlpPgWidget::InsertMultiMediaObject(const QString &file)
{
    addPicture(file, {1, 1});
}

void CFlpPgWidget::addTextFile(const QString &file, QPoint point)
{
    const std::optional<QString> rtf = ReadLocalText(file);
    if (!rtf)
        return;
    // Fills the page from the point on, less a margin of 5: at (700, 100) on 800 x 600 it is 95 x
    // 495. Near or beyond the edge each side is still 5.
    const QSize place(std::max(width() - point.x() - 5, 5), std::max(height() - point.y() - 5, 5));
    InsertAnnotation(*rtf, RichTextFromRtf(*rtf), {point, place});
}

void CFlpPgWidget::InsertAnnotation(const QString &rtf, const QString &richText,
                                    const QRect &bounds)
{
    if (!page()->isEditable())
        return;
    auto item = std::make_unique<CAnnoItem>(QStringLiteral("80ff"), rtf, bounds);
    item->setText(rtf, richText);
    // Empty RTF marks an annotation that is still to be written. Both members are set before
    // addItem(), which compares the item with the first; the page's modified state is noted before
    // that edit can change it.
    if (rtf.isEmpty()) {
        m_newAnnotation = item.get();
        m_wasModified = page()->isModified();
    }
    addItem(std::move(item), true);
}

void CFlpPgWidget::AddAnnotation(const QString &dragText, QPoint point)
{
    const std::optional<DraggedAnnotation> annotation = GetDragAnnoText(dragText);
    // Text in any other form is dropped without a message.
    if (!annotation)
        return;
    auto item = std::make_unique<CAnnoItem>(annotation->color, annotation->rtf,
                                            placeFor(annotation->size, point));
    item->transparent = annotation->transparent;
    item->convertRTFFile();
    addItem(std::move(item), true);
}

void CFlpPgWidget::Annotate()
{
    if (IMainFrame::mainFrame)
        IMainFrame::mainFrame->InsertAnnotationInPage(this);
}

void CFlpPgWidget::MultiMediaObject()
{
    if (IMainFrame::mainFrame)
        IMainFrame::mainFrame->InsertMultiMediaObject(this);
}
