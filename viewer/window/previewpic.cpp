/*
 * Covers the screen with a frameless dialog that shows one picture in the middle of a given
 * background. ShowPicture finds the local file and measures it, then layOut decodes it at the size
 * needed or starts it as an animation; the dialog opens only if both succeed. While it is open,
 * the context menu switches between own size and fitted through setNormal, which stores the choice
 * as a setting and runs layOut again.
 */
#include "viewer/window/previewpic.h"

#include "dialogs/busywork.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/pages/albumpage.h"
#include "viewer/pages/watermark.h"
#include "viewer/settings/attribute.h"
#include "viewer/window/infobox.h"

#include <QBuffer>
#include <QContextMenuEvent>
#include <QLabel>
#include <QMenu>
#include <QMovie>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>

TPreviewPic_Fm::TPreviewPic_Fm(const QImage &background, QWidget *parent)
    : QDialog(parent, Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
    , m_background(background)
    , m_isNormal(TAttribute::Instance().GetValue("preview_as_normal").toBool())
    , m_area(new QScrollArea(this))
    , m_picture(new QLabel)
{
    setWindowTitle(tr("Preview"));
    // The parent decides the screen, so it must not be null.
    setGeometry(parent->screen()->geometry());
    m_area->setFrameShape(QFrame::NoFrame);
    // Without focus in the scroll area, keys go to the dialog's keyPressEvent and can close it.
    m_area->setFocusPolicy(Qt::NoFocus);
    m_area->setWidget(m_picture);
    for (QWidget *const widget : {static_cast<QWidget *>(m_area), m_area->viewport()})
        widget->setAutoFillBackground(false); // the page's background shows through
}

// An empty size stops here, before layOut, which divides by the picture's width. The message
// belongs to the parent because this dialog has not been shown yet.
void TPreviewPic_Fm::ShowPicture(const QString &location)
{
    m_location = location;
    workBehindBusyCursor([this] { m_file = LocalFileOf(m_location); });
    m_size = m_file.isEmpty() ? QSize() : PictureSize(m_file);
    if (m_size.isEmpty() || !layOut())
        showMessage(parentWidget(), tr("File Load Error:") + u'\n' + location);
    else
        exec();
}

bool TPreviewPic_Fm::isOversize() const
{
    return width() < m_size.width() || height() < m_size.height();
}

bool TPreviewPic_Fm::layOut()
{
    const QSize shown = m_isNormal ? m_size : fittedSize(m_size, size());
    if (!playAnimation(shown)) {
        QImage picture;
        // Counts real screen dots. At a pixel ratio of 2, a picture of 3840x2160 shown at
        // 1920x1080 is read with 3840x2160 dots and stays sharp. That is its own size, so no
        // scaled size is asked for.
        const QSize dots = fittedSize(m_size, (QSizeF(shown) * devicePixelRatio()).toSize());
        workBehindBusyCursor(
            [&] { picture = ReadPicture(m_file, dots == m_size ? QSize() : dots); });
        if (picture.isNull())
            return false;
        if (TWatermark::Active) {
            picture.convertTo(picture.hasAlphaChannel() ? QImage::Format_ARGB32
                                                        : QImage::Format_RGB32);
            // The mark is applied after scaling and is told the scale: 1920 dots read from a width
            // of 3840 give 0.5.
            TWatermark::Active->ApplyToBitmap(picture, double(picture.width()) / m_size.width(), 0);
        }
        // Makes the pixmap take up exactly the shown width: 3840 dots over 1920 give a ratio of 2.
        picture.setDevicePixelRatio(double(picture.width()) / shown.width());
        m_picture->setPixmap(QPixmap::fromImage(picture));
    }
    m_picture->resize(shown);
    // A picture too wide needs a horizontal bar, which costs height, and one too high needs width.
    // With a bar of 16, a picture of 3000x500 on a 1920x1080 screen gets a box of 3000x516, cut to
    // 1920x516 and placed at y = 282.
    QSize box = shown;
    const int bar = m_area->verticalScrollBar()->sizeHint().width();
    if (shown.width() > width())
        box.rheight() += bar;
    if (shown.height() > height())
        box.rwidth() += bar;
    box = box.boundedTo(size());
    m_area->setGeometry(
        QRect(QPoint((width() - box.width()) / 2, (height() - box.height()) / 2), box));
    return true;
}

// False sends layOut on to show a still picture; this also covers a GIF with a single frame or one
// that could not be read.
bool TPreviewPic_Fm::playAnimation(QSize shown)
{
    if (!TPathUtil::HasExtension(m_file, ".gif"))
        return false;
    // The movie of an earlier layout would otherwise stay with the label until the dialog is
    // destroyed.
    delete m_picture->movie();
    auto *const movie = new QMovie(m_picture);
    // The movie reads from the buffer while it plays, so the buffer is its child and lives exactly
    // as long.
    auto *const bytes = new QBuffer(movie);
    bytes->setData(ReadFileBytes(m_file).value_or(QByteArray()));
    movie->setDevice(bytes);
    if (movie->frameCount() < 2) {
        delete movie;
        return false;
    }
    movie->setScaledSize(shown);
    m_picture->setMovie(movie);
    movie->start();
    return true;
}

void TPreviewPic_Fm::setNormal(bool on)
{
    if (on == m_isNormal)
        return;
    m_isNormal = on;
    TAttribute::Instance().SetValue("preview_as_normal", on);
    layOut();
}

void TPreviewPic_Fm::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (m_background.isNull())
        painter.fillRect(rect(), Qt::black);
    else
        painter.drawImage(0, 0, m_background);
}

void TPreviewPic_Fm::mousePressEvent(QMouseEvent *event)
{
    // Qt's default handling of a double click calls this method again with the double-click event,
    // which must not close the preview just opened.
    const bool isSecondPress = event->type() == QEvent::MouseButtonDblClick; // the first opened it
    if (event->button() == Qt::LeftButton && !isSecondPress)
        accept();
}

void TPreviewPic_Fm::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space)
        accept();
    else
        QDialog::keyPressEvent(event); // Esc closes it, too
}

void TPreviewPic_Fm::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu menu;
    const auto addMode = [&](const QString &text, bool isNormal, bool isOn) {
        QAction *const action =
            menu.addAction(text, this, [this, isNormal] { setNormal(isNormal); });
        action->setCheckable(true);
        action->setChecked(isOn);
        return action;
    };
    // A picture that fits the screen looks the same either way, so "Normal" is checked whatever
    // the setting says, and "Fit" is disabled.
    addMode(tr("Pre&view (Normal)"), true, !isOversize() || m_isNormal);
    addMode(tr("Preview (&Fit to Screen)"), false, isOversize() && !m_isNormal)
        ->setEnabled(isOversize());
    menu.addAction(tr("&Information"), this, [this] { ShowPictureInfo(m_location, this); });
    menu.exec(event->globalPos());
}
