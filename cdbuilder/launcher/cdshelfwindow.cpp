/*
 * Shows a CD's albums as buttons on a drawn shelf and reports the one the user picks. The
 * constructor makes the shelf first and then one button for each album, so the buttons lie above
 * the shelf; an album's place in the CD's list is also its place in m_books and the number that
 * albumChosen carries. A click only notes that number and starts a timer, and the signal goes out
 * when the timer ends. resizeEvent sets every position, since no layout manages the children.
 */
#include "cdbuilder/launcher/cdshelfwindow.h"

#include "cdbuilder/launcher/albumcd.h"
#include "cdbuilder/shelf/cshelf.h"
#include "dialogs/forms.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>

#include <algorithm>

namespace cdbuilder
{

namespace
{

constexpr QSize LargestPlace(150, 200); // of an album, in pixels

// An album's front cover, and its name on the board below.
class Book final : public QAbstractButton
{
public:
    Book(const QString &name, const QImage &cover, QWidget *parent)
        : QAbstractButton(parent)
        , m_cover(cover)
    {
        setText(name);
        setToolTip(plainToolTip(name));
        setCursor(Qt::PointingHandCursor);
        setFocusPolicy(Qt::StrongFocus);
        // Repaints the button when the pointer enters or leaves, which the lit frame in paintEvent
        // depends on.
        setAttribute(Qt::WA_Hover);
    }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            click(); // by itself it knows the space bar only
        else
            QAbstractButton::keyPressEvent(event);
    }
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        // Of the 60 units that an album is high, the lowest 16 are the board. At 150 by 200 pixels
        // the board takes 53, and the cover has 135 by 141 to fit into.
        const int board = height() * 16 / 60;
        const QSize room(width() * 9 / 10, (height() - board) * 24 / 25);
        // A cover that could not be read gets the shape of an upright book: in a room of 135 by
        // 141 it becomes 92 by 141, and only its blue ground is seen.
        const QSize size =
            (m_cover.isNull() ? QSize(155, 237) : m_cover.size()).scaled(room, Qt::KeepAspectRatio);
        const QRect cover(QPoint((width() - size.width()) / 2, height() - board - size.height()),
                          size);
        painter.fillRect(cover.adjusted(3, -2, 3, 0), QColor(0, 0, 0, 70));
        painter.fillRect(cover, QColor("#3f73a8"));
        painter.drawImage(cover, m_cover);
        const bool isLit = underMouse() || hasFocus();
        painter.setPen(QPen(isLit ? QColor("#ffd777") : QColor(0, 0, 0, 110), isLit ? 3 : 1));
        painter.drawRect(cover);

        const QFontMetrics metrics(font());
        const QString name = metrics.elidedText(text(), Qt::ElideRight, width() - 18);
        // The name is cut to the width less 18 and the card adds 12, so the card stays at least 6
        // pixels narrower than the button.
        QRect card(0, 0, metrics.horizontalAdvance(name) + 12, metrics.height() + 4);
        card.moveCenter({width() / 2, height() - board / 2});
        painter.setPen(QPen(QColor("#8a7a5c"), 1));
        painter.setBrush(QColor("#fbf7ee"));
        painter.drawRoundedRect(card, 3, 3);
        painter.setPen(QColor("#2f3a48"));
        painter.drawText(card, Qt::AlignCenter, name);
    }

private:
    QImage m_cover;
};

} // namespace

CdShelfWindow::CdShelfWindow(const AlbumCd &cd, const QString &styleFile)
    : m_booksPerLayer(std::clamp(cd.settings.m_nBookPerLayer, 2, 10))
    , m_layers(std::clamp(cd.settings.m_nLayerPerShelf, 1, 6))
    , m_shelf(new CShelf(this))
{
    setObjectName("CdShelfWindow");
    setWindowTitle(tr("Albums"));
    m_shelf->SetShelfStyle(styleFile);
    m_shelf->init(m_booksPerLayer, m_layers);
    for (const CCDAlbum &album : cd.albums) {
        const QString cover = FindFile(cd.folder + "Albums/" + album.cover);
        const int number = int(m_books.size());
        m_books += new Book(album.baseName(), ReadPicture(cover), this);
        // The second click of a double-click would reach the album and turn its cover.
        connect(m_books.last(), &QAbstractButton::clicked, this, [this, number] {
            m_clicked = number;
            // A second click within the interval restarts the timer at 0 instead of adding
            // another, so a double-click opens one album, and without further delay.
            m_doubleClick.start(m_doubleClick.isActive() ? 0 : QApplication::doubleClickInterval());
        });
    }
    m_doubleClick.setSingleShot(true);
    connect(&m_doubleClick, &QTimer::timeout, this, [this] { emit albumChosen(m_clicked); });
    const QSize room = screen()->availableSize() * 9 / 10;
    // Comes before the move below, which centres the window by its new size.
    resize(QSize(m_booksPerLayer * LargestPlace.width(), m_layers * LargestPlace.height())
               .boundedTo(room));
    move(screen()->availableGeometry().center() - rect().center());
}

void CdShelfWindow::select(int album)
{
    // Out of range is ignored: a CD without albums has no button even for album 0.
    if (album >= 0 && album < m_books.size())
        m_books[album]->setFocus();
}

// The shelf draws itself in units of its own: 25 by 60 for an album, and its frame.
void CdShelfWindow::resizeEvent(QResizeEvent *)
{
    m_shelf->resize(size());
    // Pixels for each unit. With 5 albums on each of 2 layers the shelf is 141 by 135 units, so a
    // window of 705 by 270 gives 5 and 2. Album 7 is then in column 2 of row 1, at unit 58, 76,
    // which is pixel 290, 152.
    const double x = width() / (m_booksPerLayer * 25.0 + 16);
    const double y = height() / (m_layers * 60.0 + 15);
    for (int i = 0; i < m_books.size(); ++i) {
        const QRectF place(8 + i % m_booksPerLayer * 25, 16 + i / m_booksPerLayer * 60, 25, 60);
        m_books[i]->setGeometry(
            QRectF(place.x() * x, place.y() * y, place.width() * x, place.height() * y).toRect());
    }
}

} // namespace cdbuilder
