#include "viewer/pages/watermark.h"

#include "album/albumcipher.h"
#include "album/binamp.h"
#include "Kernel/attributetext.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/cndutil.h"

#include <QBuffer>
#include <QImageReader>

#include <algorithm>
#include <vector>

namespace
{

constexpr int Centre = 4; // positions of the mark
constexpr int Tiled = 9;
constexpr int UsualDeepness = 50;

int numberUpTo(int largest, const QString &text, int usual)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber && number >= 0 && number <= largest ? number : usual;
}

} // namespace

TWatermark::TWatermark(const QImage &mark, int position, int deepness, bool transparent)
    : m_mark(mark.convertToFormat(QImage::Format_RGB32))
    , m_position(position)
    , m_transparent(transparent)
{
    const int weight = 100 - deepness; // of 128: the mark shows at a deepness of 0, too
    for (int value = 0; value < 256; ++value) {
        m_pageValues[value] = uchar(binAmp(value, weight));
        m_markValues[value] = uchar(binAmp(value, 128 - weight));
    }
}

// "type:picture=a.bmp position:4 deepness:50 angle:0 transparent:yes size:1234 filename:/b.bmp".
// The names of the files may hold blanks.
std::shared_ptr<const TWatermark> TWatermark::FromSpec(const QString &spec)
{
    if (spec.isEmpty() || spec.startsWith(QStringLiteral("no"), Qt::CaseInsensitive))
        return nullptr;
    QString rest = spec;
    int position = Centre;
    int deepness = UsualDeepness;
    bool isTransparent = false;
    while (!rest.trimmed().isEmpty()) {
        const QString key = NextToken(rest, u':').section(u' ', -1);
        if (key.isEmpty() || key == u"filename")
            break;
        const QString value = NextToken(rest);
        if (key == u"position")
            position = numberUpTo(Tiled, value, Centre);
        else if (key == u"deepness")
            deepness = numberUpTo(100, value, UsualDeepness);
        else if (key == u"transparent")
            isTransparent = value == u"yes";
    }
    const QString file = FindFile(rest.trimmed());
    std::optional<QByteArray> bytes = ReadFileBytes(file);
    if (!bytes)
        return nullptr;
    if (!TCNDUtil::IsEnciphered(file)) // the mark always is, also in other albums
        CCipher(TCNDUtil::GetAlbumKey()).DecryptBuffer(*bytes);
    QBuffer buffer(&*bytes);
    QImageReader reader(&buffer);
    const QImage mark = NamesOtherFiles(reader) ? QImage() : reader.read();
    if (mark.isNull())
        return nullptr;
    return std::make_shared<const TWatermark>(mark, position, deepness, isTransparent);
}

QRect TWatermark::GetPlacement(QSize picture, QSize mark) const
{
    if (m_position == Tiled)
        return {QPoint(), picture};
    const auto place = [](int part, int room) { return std::max(0, room * part / 2); };
    const QSize room = picture - mark;
    return {QPoint(place(m_position % 3, room.width()), place(m_position / 3, room.height())),
            mark.boundedTo(picture)};
}

void TWatermark::ApplyToBitmap(QImage &picture, double scale, QRgb seeThrough) const
{
    const QRgb key = m_mark.pixel(0, m_mark.height() - 1);
    const QSize size = (QSizeF(m_mark.size()) * scale).toSize().expandedTo({1, 1});
    const QRect place = GetPlacement(picture.size(), size);
    // Without a scaled copy, which could be huge on paper, and without mixed colours.
    const auto inMark = [](int distance, int shown, int own) {
        return int(qint64(distance % shown) * own / shown);
    };
    std::vector<int> columns(size_t(place.width()));
    for (int i = 0; i < place.width(); ++i)
        columns[size_t(i)] = inMark(i, size.width(), m_mark.width());
    for (int y = place.top(); y <= place.bottom(); ++y) {
        auto *const line = reinterpret_cast<QRgb *>(picture.scanLine(y));
        const auto *const marks = reinterpret_cast<const QRgb *>(
            m_mark.constScanLine(inMark(y - place.top(), size.height(), m_mark.height())));
        for (int x = place.left(); x <= place.right(); ++x) {
            const QRgb ink = marks[columns[size_t(x - place.left())]];
            const QRgb page = line[x];
            if ((m_transparent && ink == key) || page == seeThrough)
                continue;
            const int alpha = qAlpha(page); // colours are premultiplied
            const auto blend = [&](int part, int inkPart) {
                return std::min(alpha, m_pageValues[part] + m_markValues[inkPart] * alpha / 255);
            };
            line[x] = qRgba(blend(qRed(page), qRed(ink)), blend(qGreen(page), qGreen(ink)),
                            blend(qBlue(page), qBlue(ink)), alpha);
        }
    }
}
