/*
 * Paints parts of a picture straight from its memory, and runs a strip above the book view in
 * which leaves can rise past the view's upper edge. open lays the strip over the window and
 * returns what was there, setPicture hands it the pixels and paintEvent draws them. Mouse moves
 * over the strip are sent on to the view, while a filter on the window makes the strip let the
 * mouse through as long as a button is down.
 */
#include "flip/cflipform.h"

#include "content/cflipimage.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QWindow>

#include <algorithm>

QImage borrowedPixels(const QImage &picture, const QRect &part)
{
    const QRect inside = inDots(part, int(picture.devicePixelRatio())) & picture.rect();
    if (inside.isEmpty())
        return {};
    // A left of 10 starts 40 bytes into the row, and the line length stays that of the whole
    // picture. The result points into the picture's memory, so the picture must outlive it and
    // keep its buffer.
    QImage pixels(picture.constScanLine(inside.top()) + inside.left() * qsizetype(sizeof(QRgb)),
                  inside.width(), inside.height(), picture.bytesPerLine(), picture.format());
    pixels.setDevicePixelRatio(picture.devicePixelRatio());
    return pixels;
}

void paintPicture(QWidget &widget, const QPaintEvent &event, const QImage &picture, int firstRow)
{
    QPainter painter(&widget);
    if (qFuzzyCompare(widget.devicePixelRatioF(), picture.devicePixelRatio())) {
        for (const QRect &rect : event.region())
            painter.drawImage(rect.topLeft(),
                              borrowedPixels(picture, rect.translated(0, firstRow)));
        return;
    }
    // One and a half dots for a pixel, say. In one go, or the parts would not fit together.
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QPoint(), borrowedPixels(picture, widget.rect().translated(0, firstRow)));
}

CFlipForm::CFlipForm(QWidget *view)
    : m_view(view)
{
    // Qt erases nothing under this widget, so whatever paintEvent leaves out keeps its old pixels.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_NoSystemBackground);
    setMouseTracking(true);
    hide();
}

QImage CFlipForm::open(int rows, int density)
{
    QWidget *const window = m_view->window();
    if (window == m_view || !window->isVisible())
        return {};
    const QPoint corner = m_view->mapTo(window, QPoint(0, 0));
    // With 120 rows asked for and the view 80 pixels below the window's top, the strip gets 80.
    const int height = std::min(rows, corner.y());
    if (height <= 0 || m_view->width() <= 0)
        return {};

    const QRect strip(corner.x(), corner.y() - height, m_view->width(), height);
    // Grabbed before the strip becomes a child of the window, so the first picture cannot contain
    // the strip itself.
    QImage present = window->grab(strip).toImage();
    // At a ratio of 1.5 a strip of 1000 by 80 comes as 1500 by 120; for a density of 2 it is
    // scaled to 2000 by 160.
    if (present.size() != strip.size() * density) // a screen with one and a half dots for a pixel
        present =
            present.scaled(strip.size() * density, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    present.setDevicePixelRatio(density);

    if (parentWidget() != window)
        setParent(window);
    setGeometry(strip);
    setCursor(m_view->cursor());
    window->windowHandle()->installEventFilter(this); // once, however often it is asked for
    return present.convertToFormat(QImage::Format_RGB32);
}

bool CFlipForm::event(QEvent *event)
{
    if (event->type() != QEvent::MouseMove)
        return QWidget::event(event);
    const auto *const mouse = static_cast<QMouseEvent *>(event);
    // The strip lies above the view, so the y handed on is negative there.
    QMouseEvent relayed(mouse->type(), m_view->mapFromGlobal(mouse->globalPosition()),
                        mouse->globalPosition(), mouse->button(), mouse->buttons(),
                        mouse->modifiers(), mouse->pointingDevice());
    QCoreApplication::sendEvent(m_view, &relayed);
    event->accept();
    return true;
}

// Sees the mouse before Qt looks for the widget under it. While a button is down the strip is none.
bool CFlipForm::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove: {
        const auto *const mouse = static_cast<QMouseEvent *>(event);
        // On a release buttons() holds those still down, so the strip takes the mouse again when
        // the last one goes up.
        setAttribute(Qt::WA_TransparentForMouseEvents, mouse->buttons() != Qt::NoButton);
        const bool isPress =
            event->type() != QEvent::MouseButtonRelease && event->type() != QEvent::MouseMove;
        if (isPress && isVisible() && geometry().contains(mouse->position().toPoint()))
            emit pressed();
        return false;
    }
    default:
        return false;
    }
}

void CFlipForm::paintEvent(QPaintEvent *event)
{
    paintPicture(*this, *event, m_picture, 0);
}
