/*
 * Draws a bookshelf from the pictures of a style and changes the style's file. Pictures are
 * decoded once, in show, and DrawSelf lays them out in fixed units that paintEvent stretches to
 * the widget. Methods that change the style build a new one and pass it to store, which writes it
 * to the path from SetShelfStyle and shows it only if that worked. So SetShelfStyle has to come
 * first.
 */
#include "cdbuilder/shelf/cshelf.h"

#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QImageReader>
#include <QPainter>

#include <algorithm>

namespace cdbuilder
{

namespace
{

// Larger than any shelf on the screen: a background may be a photograph of many megapixels.
constexpr QSize LargestPicture(1024, 1024);

QImage decoded(const ShelfStyle::Picture &picture)
{
    QByteArray bytes = picture.file;
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    if (NamesOtherFiles(reader))
        return {};
    reader.setAutoTransform(true);
    const QSize size = reader.size();
    // A JPEG of 4096 x 2048 is decoded at 1024 x 512 at once, while a bitmap keeps its upper left
    // corner unscaled. Other formats are read whole and reduced at the end. An unknown size is
    // invalid, with sides of -1, and passes on to read().
    if (size.width() > LargestPicture.width() || size.height() > LargestPicture.height()) {
        if (picture.isBitmap) // it may be tiled: its pixels count
            reader.setClipRect({QPoint(), size.boundedTo(LargestPicture)});
        else if (reader.format() == "jpeg") // others would mix the numbers of a palette
            reader.setScaledSize(size.scaled(LargestPicture, Qt::KeepAspectRatio));
    }
    const QImage image = reader.read();
    return image.isNull() ? image : ScaledPicture(image, fittedSize(image.size(), LargestPicture));
}

// Whether it came with a style rather than from the user.
bool belongsToStyle(const ShelfStyle::Picture &background)
{
    const QDir styles(AppFolder() + "/System");
    const QStringList names = styles.entryList({"Shelf*.tmb"}, QDir::Files);
    return std::any_of(names.begin(), names.end(), [&](const QString &name) {
        const auto style = ExtractShelf(styles.filePath(name));
        // The bytes of the files are compared, so the same picture saved anew counts as the
        // user's.
        return style && style->part(ShelfPart::ShelfBack).file == background.file;
    });
}

} // namespace

void CShelf::init(int booksPerLayer, int layers)
{
    m_booksPerLayer = booksPerLayer;
    m_layers = layers;
    update();
}

void CShelf::SetShelfStyle(const QString &path)
{
    // The path is kept even when no style can be read from it: the old pictures stay in sight, and
    // a later store writes there.
    m_path = path;
    if (const auto style = ExtractShelf(path))
        show(*style);
}

void CShelf::show(const ShelfStyle &style)
{
    m_style = style;
    // A part that is missing or unreadable becomes a null image, which DrawSelf takes as the sign
    // to use another.
    for (size_t i = 0; i < m_pictures.size(); ++i)
        m_pictures[i] = decoded(style.part(ShelfPart(i)));
    update();
}

bool CShelf::store(const ShelfStyle &style)
{
    if (!CompressShelf(style, m_path))
        return false;
    show(style);
    return true;
}

bool CShelf::ChangeShelfStyle(const QString &source)
{
    auto style = ExtractShelf(source);
    if (!style)
        return false;
    // A background of the user's is carried over into the new style, while one that came with a
    // style gives way. ResetShelfStyle drops both.
    if (const auto &back = m_style.part(ShelfPart::ShelfBack);
        !back.file.isEmpty() && !belongsToStyle(back))
        style->setPart(ShelfPart::ShelfBack, back);
    return store(*style);
}

bool CShelf::ResetShelfStyle(const QString &source)
{
    const auto style = ExtractShelf(source);
    return style && store(*style);
}

bool CShelf::SetShelfBackground(const QString &picture)
{
    QFile file(picture);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    const ShelfStyle::Picture back {
        file.readAll(),
        QFileInfo(picture).completeSuffix().compare(u"bmp", Qt::CaseInsensitive) == 0};
    // Decoded only as a test, so that no unreadable picture gets into the style's file.
    if (decoded(back).isNull())
        return false;
    ShelfStyle style = m_style;
    style.setPart(ShelfPart::ShelfBack, back);
    return store(style);
}

QSize CShelf::shelfSize() const
{
    // Units before scaling: 4 books and 5 layers make 116 x 315.
    return {m_booksPerLayer * 25 + 16, m_layers * 60 + 15};
}

void CShelf::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Both directions are scaled on their own, so the shelf fills the widget and its proportions
    // may change.
    painter.scale(double(width()) / shelfSize().width(), double(height()) / shelfSize().height());
    DrawSelf(painter);
}

void CShelf::DrawSelf(QPainter &painter) const
{
    const int width = shelfSize().width();
    const int height = shelfSize().height();
    const QRect right(width - 8, 0, 9, height + 1);

    // A part that is missing is drawn with the one before it.
    QImage picture;
    // On a missing part, picture keeps what was loaded last, and the result lets the caller choose
    // another part or skip the drawing.
    const auto load = [&](ShelfPart part) {
        const QImage &found = m_pictures[size_t(part)];
        if (!found.isNull())
            picture = found;
        return !found.isNull();
    };
    const auto draw = [&](const QRect &place) { painter.drawImage(place, picture); };

    const QRect whole(0, 0, width, height);
    // A bitmap is tiled, any other background stretched over the whole shelf.
    if (!load(ShelfPart::ShelfBack))
        painter.drawImage(whole, ReadPicture(AppFolder() + "/System/PanelBack.bmp"));
    else if (m_style.part(ShelfPart::ShelfBack).isBitmap)
        painter.fillRect(whole, QBrush(picture));
    else
        draw(whole);
    // Otherwise a style without side boards would have them drawn with the background. A null
    // image draws nothing.
    picture = {};

    load(ShelfPart::Vertical);
    draw({0, 0, 9, height + 1});
    if (!load(ShelfPart::Vertical_R))
        load(ShelfPart::Vertical);
    draw(right);
    // The upper left corner decides for all four: without it none is drawn.
    if (load(ShelfPart::TopLeft)) {
        draw({0, 0, 9, 16});
        load(ShelfPart::TopRight);
        draw({right.left(), 0, 9, 16});
        load(ShelfPart::BottomRight);
        draw({right.left(), height - 15, 9, 16});
        load(ShelfPart::BottomLeft);
        draw({0, height - 15, 9, 16});
    }
    if (load(ShelfPart::TopLayer)) {
        draw({8, 0, width - 15, 16});
    } else {
        load(ShelfPart::Layer);
        draw({4, 0, width - 7, 16});
    }
    for (int layer = 1; layer <= m_layers; ++layer) {
        const bool isLowest = layer == m_layers;
        // The lowest board falls back to the common one, and with neither part no board is drawn.
        // Five layers put boards at 60 to 300, the last ending near the height of 315.
        if ((isLowest && load(ShelfPart::BottomLayer)) || load(ShelfPart::Layer))
            draw({8, 60 * layer, width - 15, 16});
    }
}

} // namespace cdbuilder
