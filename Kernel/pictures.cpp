#include "Kernel/pictures.h"

#include "Kernel/files.h"

#include <QBuffer>
#include <QColorSpace>
#include <QDateTime>
#include <QFile>
#include <QImageReader>
#include <QPainter>
#include <QRegularExpression>
#include <QSemaphore>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>

namespace
{

constexpr quint32 Maker = 0x010F; // tags of a camera's notes
constexpr quint32 Model = 0x0110;
constexpr quint32 Orientation = 0x0112;
constexpr quint32 PreviewPlace = 0x0201;
constexpr quint32 PreviewLength = 0x0202;
constexpr quint32 Changed = 0x0132;
constexpr quint32 Details = 0x8769; // the place of a further directory
constexpr quint32 Taken = 0x9003;

// A camera's notes: directories of entries with 12 bytes each. A TIFF file has the same form. What
// lies outside of the bytes reads as 0.
class CameraNotes
{
public:
    explicit CameraNotes(const QByteArray &bytes)
        : m_bytes(bytes)
        , m_isBigEndian(bytes.startsWith("MM"))
    {
    }

    bool isBigEndian() const { return m_isBigEndian; }
    quint32 number(qsizetype place, int bytes) const
    {
        if (place < 0 || place + bytes > m_bytes.size())
            return 0;
        quint32 value = 0;
        for (int i = 0; i < bytes; ++i)
            value = value << 8 | uchar(m_bytes[place + (m_isBigEndian ? i : bytes - 1 - i)]);
        return value;
    }
    qsizetype directory() const { return number(4, 4); }
    qsizetype end(qsizetype directory) const { return directory + 2 + 12 * number(directory, 2); }
    qsizetype next(qsizetype directory) const { return number(end(directory), 4); }
    qsizetype entry(qsizetype directory, quint32 tag) const // -1 when there is none
    {
        for (qsizetype place = directory + 2; place < std::min(end(directory), m_bytes.size());
             place += 12) {
            if (number(place, 2) == tag)
                return place;
        }
        return -1;
    }
    quint32 value(qsizetype directory, quint32 tag) const // 0 when there is none
    {
        const qsizetype place = entry(directory, tag);
        return place < 0 ? 0 : number(place + 8, 4);
    }
    QByteArray part(quint32 place, quint32 length) const { return m_bytes.mid(place, length); }
    QDateTime time(qsizetype directory, quint32 tag) const
    {
        const qsizetype place = entry(directory, tag);
        const QByteArray text = place < 0 ? QByteArray() : m_bytes.mid(number(place + 8, 4), 19);
        return QDateTime::fromString(QString::fromLatin1(text), "yyyy:MM:dd HH:mm:ss");
    }
    QString name(qsizetype directory, quint32 tag) const
    {
        const qsizetype place = entry(directory, tag);
        const quint32 length = place < 0 ? 0 : number(place + 4, 4);
        const qsizetype start = length > 4 ? number(place + 8, 4) : place + 8;
        return QString::fromLatin1(m_bytes.mid(start, std::min(length, 100U)).constData())
            .trimmed();
    }

private:
    const QByteArray m_bytes;
    const bool m_isBigEndian;
};

constexpr qsizetype NotesStart = 10; // behind marker, length and "Exif"

// The camera's notes now stand in a picture that is upright, and whose small preview, which they
// may hold as well, shows the old one. False: they make no sense.
bool adaptExif(QByteArray &segment)
{
    const CameraNotes notes(segment.mid(NotesStart));
    const qsizetype directory = notes.directory();
    const qsizetype end = NotesStart + notes.end(directory);
    if (directory == 0 || end + 4 > segment.size())
        return false;
    if (const qsizetype entry = notes.entry(directory, Orientation); entry >= 0) {
        segment[NotesStart + entry + 8] = notes.isBigEndian() ? 0 : 1;
        segment[NotesStart + entry + 9] = notes.isBigEndian() ? 1 : 0;
    }
    segment.replace(end, 4, QByteArray(4, 0)); // no preview
    return true;
}

bool isExif(const QByteArray &segment)
{
    return segment[1] == '\xE1' && segment.mid(4, 6) == QByteArray("Exif\0", 6);
}

// The next part of a JPEG file, of those ahead of its pixels. Empty when there is none left.
QByteArray nextSegment(QIODevice &file)
{
    if (file.pos() == 0 && file.read(2) != "\xFF\xD8")
        return {};
    QByteArray head = file.read(4);
    while (head.startsWith("\xFF\xFF")) // some are filled up
        head = head.sliced(1) + file.read(1);
    if (head.size() < 4 || head[0] != '\xFF' || head[1] == '\xDA')
        return {};
    const int length = uchar(head[2]) << 8 | uchar(head[3]);
    const QByteArray segment = head + file.read(std::max(length - 2, 0));
    return segment.size() == length + 2 ? segment : QByteArray();
}

// The camera's notes, or nothing.
QByteArray exifOf(QIODevice &file)
{
    QByteArray segment = nextSegment(file);
    while (!segment.isEmpty() && !isExif(segment))
        segment = nextSegment(file);
    return segment;
}

CameraNotes notesOf(QIODevice &file)
{
    const QByteArray start = file.peek(2);
    const bool isTiff = start == "II" || start == "MM";
    return CameraNotes(isTiff ? file.readAll() : exifOf(file).mid(NotesStart));
}

// The picture is upright now: the notes of photo programs (XMP) say so, too.
QByteArray uprightXmp(const QByteArray &segment)
{
    static const QRegularExpression orientation(
        QStringLiteral("tiff:Orientation(?:\\s*=\\s*[\"']|>)\\s*\\K[1-8]"));
    return QString::fromLatin1(segment).replace(orientation, QStringLiteral("1")).toLatin1();
}

// What stands ahead of the pixels of a JPEG file.
struct JpegHead {
    explicit JpegHead(QIODevice &file)
    {
        for (QByteArray part = nextSegment(file); !part.isEmpty(); part = nextSegment(file)) {
            const uchar kind = part[1];
            size += part.size();
            if (kind == 0xE1 || kind == 0xED || kind == 0xFE)
                notes.append(part);
            else if (kind == 0xE2 && part.mid(4, 11) == "ICC_PROFILE")
                profile += part;
            else
                rest += part;
            if (kind >= 0xC0 && kind <= 0xC2)
                channels = part.mid(9, 1);
        }
    }

    QByteArrayList notes; // of the camera, captions, keywords, rights and comments
    QByteArray profile; // what the colours mean
    QByteArray rest;
    QByteArray channels; // how many numbers make a colour
    qsizetype size = 2;
};

// A JPEG file with the notes and the profile of the one whose new state it is. Qt would garble
// comments, and knows few profiles.
QByteArray withNotes(QByteArray jpeg, QIODevice &old)
{
    QBuffer buffer(&jpeg);
    buffer.open(QIODevice::ReadOnly);
    const JpegHead present(buffer);
    const JpegHead former(old);
    QByteArray text = jpeg.first(2);
    for (QByteArray part : former.notes) {
        if (!isExif(part))
            text += part[1] == '\xE1' ? uprightXmp(part) : part;
        else if (adaptExif(part))
            text += part;
    }
    if (present.channels == former.channels)
        text += former.profile;
    return text + present.rest + jpeg.sliced(present.size);
}

// The bytes of a picture file; none when it cannot be read.
std::unique_ptr<QIODevice> openPicture(const QString &path)
{
    auto file = std::make_unique<QFile>(path);
    if (!hasDecipherHook() && openToRead(*file))
        return file;
    auto bytes = std::make_unique<QBuffer>(); // one that may be enciphered is read as a whole
    if (hasDecipherHook())
        bytes->setData(ReadFileBytes(path).value_or(QByteArray()));
    bytes->open(QIODevice::ReadOnly);
    return bytes;
}

// In MB, with four bytes for each pixel.
qint64 memoryOf(QSize picture)
{
    return qint64(picture.width()) * picture.height() * 4 / (1024 * 1024);
}

// Reads a picture file by its content.
class PictureReader : public QImageReader
{
public:
    explicit PictureReader(const QString &path)
        : m_device(openPicture(path))
    {
        setDecideFormatFromContent(true);
        setDevice(m_device.get());
        if (NamesOtherFiles(*this))
            setDevice(nullptr);
    }

    // Invalid when the file does not tell it in advance.
    QSize pictureSize() const
    {
        const QSize size = this->size();
        // A bitmap whose first line is the top one has a negative height.
        return size.width() > 0 ? QSize(size.width(), std::abs(size.height())) : QSize();
    }
    // Invalid when the file does not tell it in advance.
    QImage::Format pictureFormat() const
    {
        // Qt answers with any number for a JPEG file that ends too early.
        return pictureSize().isEmpty() ? QImage::Format_Invalid : imageFormat();
    }
    // Whether it can scale while it reads, which saves time and memory. It would mix the numbers of
    // the colours in a palette, and the colours of what cannot be seen into what can.
    bool scalesRightly() const
    {
        const QImage::Format format = pictureFormat();
        const QPixelFormat pixel = QImage::toPixelFormat(format);
        return format != QImage::Format_Invalid && pixel.colorModel() != QPixelFormat::Indexed
            && (pixel.alphaUsage() == QPixelFormat::IgnoresAlpha
                || pixel.premultiplied() == QPixelFormat::Premultiplied
                || memoryOf(pictureSize()) > allocationLimit()); // it would not be read at all
    }
    QImage picture()
    {
        QImage picture = read();
        // Colours of printing inks have become those of a screen: their profile would be wrong.
        if (picture.colorSpace().iccProfile().mid(16, 4) == "CMYK")
            picture.setColorSpace({});
        return picture;
    }

private:
    std::unique_ptr<QIODevice> m_device;
};

// What is held of it makes others wait that want more than the rest.
class ReadingMemory
{
public:
    explicit ReadingMemory(QSize picture)
        : m_amount(int(std::clamp(memoryOf(picture), qint64(1), qint64(Most))))
    {
        s_free.acquire(m_amount);
    }
    ~ReadingMemory() { s_free.release(m_amount); }
    Q_DISABLE_COPY_MOVE(ReadingMemory)

private:
    static constexpr int Most = 1024; // MB
    inline static QSemaphore s_free {Most};
    const int m_amount;
};

// Clockwise by right angles: every pixel stays, and all that belongs to the picture.
QImage turnedByQuarters(const QImage &picture, int quarters)
{
    QImage turned = picture.transformed(QTransform().rotate(90 * quarters));
    turned.setColorSpace(picture.colorSpace()); // Qt forgets it
    if (quarters % 2 != 0) {
        turned.setDotsPerMeterX(picture.dotsPerMeterY());
        turned.setDotsPerMeterY(picture.dotsPerMeterX());
    }
    return turned;
}

QImage turned(const QImage &picture, QImageIOHandler::Transformations way)
{
    const QImage mirrored = picture.mirrored(way & QImageIOHandler::TransformationMirror,
                                             way & QImageIOHandler::TransformationFlip);
    return way & QImageIOHandler::TransformationRotate90 ? turnedByQuarters(mirrored, 1) : mirrored;
}

QSize upright(QSize size, const QImageReader &reader)
{
    return reader.transformation() & QImageIOHandler::TransformationRotate90 ? size.transposed()
                                                                             : size;
}

// With colours in place of their numbers in a palette.
QImage withColours(const QImage &picture)
{
    if (picture.colorCount() == 0)
        return picture;
    return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                       : picture.allGray()   ? QImage::Format_Grayscale8
                                                             : QImage::Format_RGB32);
}

} // namespace

bool NamesOtherFiles(const QImageReader &reader)
{
    return reader.format().startsWith("svg");
}

QSize PictureSize(const QString &path)
{
    const PictureReader reader(path);
    return upright(reader.pictureSize(), reader);
}

int PictureDepth(const QString &path)
{
    const QImage::Format format = PictureReader(path).pictureFormat();
    return format == QImage::Format_Invalid ? ReadStoredPicture(path).depth()
                                            : QImage::toPixelFormat(format).bitsPerPixel();
}

QImage ReadPicture(const QString &path, QSize scaled)
{
    PictureReader reader(path);
    const ReadingMemory memory(reader.pictureSize());
    const QSize size = upright(scaled, reader); // it is scaled before it is turned
    if (scaled.isValid() && reader.scalesRightly())
        reader.setScaledSize(size);
    QImage picture = reader.picture();
    if (scaled.isValid() && !picture.isNull())
        picture = ScaledPicture(picture, size);
    if (picture.colorCount() > 0 && memoryOf(picture.size()) > reader.allocationLimit())
        return {}; // as any other picture of that size
    return turned(withColours(picture), reader.transformation());
}

QImage ReadStoredPicture(const QString &path)
{
    PictureReader reader(path);
    const ReadingMemory memory(reader.pictureSize());
    return turned(reader.picture(), reader.transformation());
}

QImage ScaledPicture(const QImage &picture, QSize size)
{
    constexpr qint64 MostPixels = 64'000'000; // whose colours are looked up at a time
    const qint64 pixels = qint64(picture.width()) * picture.height();
    const auto scaledWhole = [](const QImage &part, QSize size) {
        return withColours(part).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    if (picture.colorCount() == 0 || pixels <= MostPixels)
        return scaledWhole(picture, size);
    // The first pixel brings the format, and what else belongs to the picture.
    QImage scaled = withColours(picture.copy(0, 0, 1, 1)).scaled(size);
    QPainter painter(&scaled);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    const int rows = int(std::max(size.height() * MostPixels / pixels, qint64(1)));
    const auto inPicture = [&](int row) {
        return int(qint64(row) * picture.height() / size.height());
    };
    for (int row = 0; row < size.height(); row += rows) {
        const int end = std::min(row + rows, size.height());
        const int first = inPicture(row);
        const QImage part =
            picture.copy(0, first, picture.width(), std::max(inPicture(end) - first, 1));
        painter.drawImage(0, row, scaledWhole(part, {size.width(), end - row}));
    }
    return scaled;
}

QImage ReadPreview(const QString &path, QSize picture, QSize least)
{
    const CameraNotes notes(exifOf(*openPicture(path)).mid(NotesStart));
    const qsizetype directory = notes.next(notes.directory());
    const quint32 length = directory ? notes.value(directory, PreviewLength) : 0;
    if (length == 0)
        return {};
    QByteArray bytes = notes.part(notes.value(directory, PreviewPlace), length);
    QBuffer buffer(&bytes);
    QImageReader preview(&buffer, "jpeg");
    const PictureReader whole(path);
    const QSize size = upright(preview.size(), whole);
    // Some cameras fill it up with black bars.
    const double expected = double(size.width()) * picture.height() / std::max(picture.width(), 1);
    const bool isWhole = !size.isEmpty() && std::abs(size.height() - expected) < 2;
    const bool isLarge = size.width() >= least.width() && size.height() >= least.height();
    return isWhole && isLarge ? turned(preview.read(), whole.transformation()) : QImage();
}

QDateTime PictureTakenTime(const QString &path)
{
    const CameraNotes notes = notesOf(*openPicture(path));
    const qsizetype directory = notes.directory();
    const quint32 details = notes.value(directory, Details);
    const QDateTime taken = details ? notes.time(details, Taken) : QDateTime();
    return taken.isValid() ? taken : notes.time(directory, Changed);
}

QString CameraName(const QString &path)
{
    const CameraNotes notes = notesOf(*openPicture(path));
    const QString maker = notes.name(notes.directory(), Maker);
    const QString model = notes.name(notes.directory(), Model);
    const bool namesMaker = model.startsWith(maker.section(u' ', 0, 0), Qt::CaseInsensitive);
    return namesMaker ? model : (maker + u' ' + model).trimmed();
}

bool WritePicture(const QString &path, const QImage &picture, QByteArray format, int jpegQuality)
{
    const bool isNewState = format.isEmpty();
    if (isNewState)
        format = QImageReader::imageFormat(path);
    format = format.toLower();
    const bool isJpeg = format == "jpeg" || format == "jpg";
    QFile old(path);
    const bool hasOld = isNewState && old.open(QIODevice::ReadOnly);
    int quality = isJpeg || format == "webp" ? jpegQuality : -1;
    if (format == "webp" && hasOld && old.peek(0x10000).contains("VP8L"))
        quality = 100; // it has kept every pixel so far
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    if (format.isEmpty() || !picture.save(&bytes, format.constData(), quality))
        return false;
    return WriteWholeFile(path, isJpeg && hasOld ? withNotes(bytes.data(), old) : bytes.data());
}

QImage rotateimage(const QImage &source, double degrees, bool enlarge, QRgb background)
{
    if (std::fmod(degrees, enlarge ? 90 : 180) == 0)
        return turnedByQuarters(source, int(std::fmod(degrees, 360)) / 90);
    const int halfWidth = source.width() / 2;
    const int halfHeight = source.height() / 2;
    int canvasHalfWidth = halfWidth;
    int canvasHalfHeight = halfHeight;
    if (enlarge) {
        const double radians = degrees * 3.1415926 / 180;
        canvasHalfWidth = canvasHalfHeight = 0;
        const std::array corners {QPoint(halfWidth, halfHeight), QPoint(-halfWidth, halfHeight)};
        for (const QPoint corner : corners) { // the other two are their mirror images
            const double x = corner.x() * std::cos(radians) + corner.y() * std::sin(radians);
            const double y = corner.y() * std::cos(radians) - corner.x() * std::sin(radians);
            canvasHalfWidth = std::max(canvasHalfWidth, int(std::abs(x)));
            canvasHalfHeight = std::max(canvasHalfHeight, int(std::abs(y)));
        }
    }
    // A picture of one pixel's width must not vanish.
    QImage turned(std::max(1, 2 * canvasHalfWidth), std::max(1, 2 * canvasHalfHeight),
                  QImage::Format_RGB32);
    if (turned.isNull())
        return turned;
    turned.setColorSpace(source.colorSpace());
    turned.setDotsPerMeterX(source.dotsPerMeterX());
    turned.setDotsPerMeterY(source.dotsPerMeterY());
    turned.fill(background);
    QPainter painter(&turned);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.translate(canvasHalfWidth, canvasHalfHeight);
    painter.rotate(degrees);
    painter.drawImage(-halfWidth, -halfHeight, source);
    return turned;
}

QImage OnWhite(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture;
    QImage opaque(picture.size(), QImage::Format_RGB32);
    opaque.setColorSpace(picture.colorSpace());
    opaque.setDotsPerMeterX(picture.dotsPerMeterX());
    opaque.setDotsPerMeterY(picture.dotsPerMeterY());
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, picture);
    return opaque;
}

QSize fittedSize(QSize picture, QSize room)
{
    if (picture.isEmpty())
        return picture;
    int width = std::min(picture.width(), room.width());
    int height = std::min(picture.height(), room.height());
    const double ratio = double(picture.width()) / picture.height();
    if (height * ratio > width)
        height = int(width / ratio);
    if (width / ratio > height)
        width = int(height * ratio);
    return {std::max(width, 1), std::max(height, 1)};
}

void PrintImageToPrinter(QPoint position, const QImage &image, QPainter *painter, QSize box)
{
    if (image.isNull())
        return;
    const double ratio = double(image.width()) / image.height();
    const int height = box.height() * ratio > box.width() ? int(box.width() / ratio) : box.height();
    const int width = box.width() / ratio > height ? int(height * ratio) : box.width();

    // Piece by piece: a picture scaled to a whole printer page would need very much memory.
    const int columns = width / 1000;
    const int rows = height / 800;
    const QSize piece(width / std::max(1, columns), height / std::max(1, rows));
    const QSize part(image.width() / std::max(1, columns), image.height() / std::max(1, rows));
    for (int column = 0; column <= columns; ++column) {
        for (int row = 0; row <= rows; ++row) {
            QRect from(QPoint(column * part.width(), row * part.height()), part);
            QRect to(QPoint(column * piece.width(), row * piece.height()), piece);
            if (column == columns) {
                from.setRight(image.width() - 1);
                to.setRight(width - 1);
            }
            if (row == rows) {
                from.setBottom(image.height() - 1);
                to.setBottom(height - 1);
            }
            if (from.width() <= 1 || from.height() <= 1 || to.isEmpty())
                continue;
            painter->drawImage(position + to.topLeft(),
                               image.copy(from).scaled(to.size(), Qt::IgnoreAspectRatio,
                                                       Qt::SmoothTransformation));
        }
    }
}

void ProcessTransparentImage(const QImage &drawing, QImage &image)
{
    image = std::move(image).convertToFormat(QImage::Format_ARGB32);
    const QImage mono = drawing.convertToFormat(QImage::Format_Mono);
    const int width = std::min(image.width(), mono.width());
    const int height = std::min(image.height(), mono.height());
    const std::array isWhite {mono.color(0) == 0xFFFFFFFF, mono.color(1) == 0xFFFFFFFF};
    for (int y = 0; y < height; ++y) {
        const uchar *const bits = mono.constScanLine(y);
        auto *const pixels = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < width; ++x) {
            if (isWhite[bits[x / 8] >> (7 - x % 8) & 1])
                pixels[x] = 0x00FFFFFF;
        }
    }
}
