#include "viewer/pages/cropmask.h"

#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QBuffer>
#include <QImageReader>
#include <QLibrary>
#include <QLineF>
#include <QtEndian>
#include <QTransform>
#include <QXmlStreamReader>

#include <algorithm>
#include <cstdlib>

namespace
{

// libemf2svg, version 1.
struct GeneratorOptions {
    char *nameSpace;
    bool verbose;
    bool emfplus;
    bool svgDelimiter;
    double imgHeight;
    double imgWidth;
};
using Emf2Svg = int (*)(char *contents, size_t length, char **out, size_t *outLength,
                        GeneratorOptions *options);

bool isMetafile(const QByteArray &bytes)
{
    return bytes.startsWith(QByteArray("\1\0\0\0", 4)) && bytes.mid(40, 4) == " EMF";
}

quint32 numberAt(const QByteArray &bytes, qsizetype place)
{
    return qFromLittleEndian<quint32>(bytes.constData() + place);
}

// Pictures, pens that draw with one, and texts.
bool isNoShape(const QByteArray &record)
{
    constexpr quint32 ExtCreatePen = 95;
    const quint32 type = numberAt(record, 0);
    if (type == ExtCreatePen)
        return record.size() < 28 || numberAt(record, 16) > 0 || numberAt(record, 24) > 0;
    const bool isText = type == 83 || type == 84 || type == 96 || type == 97 || type == 108;
    return isText || (type >= 76 && type <= 81) || type == 93 || type == 94 || type == 114
        || type == 116;
}

// The metafile without its pictures and texts: they are no part of a shape. Damaged pictures keep
// the library busy without end, and for a text it ends the font service that Qt uses, which can end
// the program. Empty when the file is damaged, or too large to be a shape.
QByteArray shapeOf(const QByteArray &metafile)
{
    constexpr qsizetype MostBytes = 1 << 20;
    constexpr qsizetype LengthPlace = 48;
    constexpr qsizetype CountPlace = 52;
    constexpr quint32 EndOfFile = 14;
    QByteArray shape;
    quint32 count = 0;
    quint32 type = 0;
    for (qsizetype place = 0; type != EndOfFile && place + 8 <= metafile.size();) {
        const quint32 size = numberAt(metafile, place + 4);
        if (size < 8 || size % 4 != 0 || size > metafile.size() - place)
            return {};
        const QByteArray record = metafile.mid(place, size);
        place += size;
        type = numberAt(record, 0);
        if (isNoShape(record))
            continue;
        shape += record;
        ++count;
        if (shape.size() > MostBytes)
            return {};
    }
    if (shape.size() < CountPlace + 4)
        return {};
    qToLittleEndian(quint32(shape.size()), shape.data() + LengthPlace);
    qToLittleEndian(count, shape.data() + CountPlace);
    return shape;
}

QList<double> numbersIn(QStringView text)
{
    const auto isInNumber = [](QChar c) { return c.isDigit() || c == u'.' || c == u'-'; };
    QList<double> numbers;
    for (auto start = text.cbegin(); start != text.cend();) {
        start = std::find_if(start, text.cend(), isInNumber);
        const auto end = std::find_if_not(start, text.cend(), isInNumber);
        if (start != end)
            numbers.append(QStringView(start, end).toDouble());
        start = end;
    }
    return numbers;
}

// How far the drawing's lines lead, in pixels: the longer, the more time it takes.
double lengthOfLines(const QByteArray &svg)
{
    double length = 0;
    QList<QTransform> transforms {QTransform()};
    QXmlStreamReader xml(svg);
    while (!xml.atEnd()) {
        const QXmlStreamReader::TokenType token = xml.readNext();
        if (token == QXmlStreamReader::EndElement)
            transforms.removeLast();
        if (token != QXmlStreamReader::StartElement)
            continue;
        const QXmlStreamAttributes attributes = xml.attributes();
        const QList<double> m = numbersIn(attributes.value(QLatin1String("transform")));
        const QTransform own =
            m.size() == 6 ? QTransform(m[0], m[1], m[2], m[3], m[4], m[5]) : QTransform();
        const QTransform transform = own * transforms.last();
        transforms.append(transform);

        const QList<double> path = numbersIn(attributes.value(QLatin1String("d")));
        for (qsizetype i = 3; i < path.size(); i += 2)
            length +=
                transform.map(QLineF(path[i - 3], path[i - 2], path[i - 1], path[i])).length();
        for (const char *name :
             {"x", "y", "width", "height", "cx", "cy", "rx", "ry", "font-size", "stroke-width"}) {
            const double value = attributes.value(QLatin1String(name)).toDouble();
            length += transform.map(QLineF(0, 0, value, value)).length();
        }
    }
    return length;
}

// The drawing on a see-through ground.
QImage readMetafile(const QByteArray &metafile)
{
    constexpr double LongestLines = 300'000; // drawn in about a second, if they all cross
    constexpr int Side = 1024; // the shape is drawn this large, then stretched over its picture
    static const auto convert =
        reinterpret_cast<Emf2Svg>(QLibrary::resolve("emf2svg", 1, "emf2svg"));
    QByteArray bytes = shapeOf(metafile);
    if (!convert || bytes.isEmpty())
        return {};
    GeneratorOptions options {nullptr, false, true, true, Side, Side};
    char *text = nullptr;
    size_t length = 0;
    const bool isConverted =
        convert(bytes.data(), size_t(bytes.size()), &text, &length, &options) == 1;
    QByteArray svg = isConverted && text ? QByteArray(text, qsizetype(length)) : QByteArray();
    std::free(text);
    if (!(lengthOfLines(svg) <= LongestLines)) // nor when it is no number
        return {};
    svg.replace("stroke-dasharray", "dashes"); // they would cost far more
    QBuffer buffer(&svg);
    QImageReader reader(&buffer, "svg");
    reader.setScaledSize({Side, Side});
    return reader.read();
}

} // namespace

QImage ReadCropMask(const QString &path)
{
    const QByteArray bytes = ReadFileBytes(path).value_or(QByteArray());
    const QImage drawing = isMetafile(bytes) ? readMetafile(bytes) : ReadPicture(path);
    if (drawing.isNull())
        return {};
    QImage shape;
    if (drawing.hasAlphaChannel()) {
        shape = drawing.convertToFormat(QImage::Format_Alpha8);
        shape.reinterpretAsFormat(QImage::Format_Grayscale8);
    } else {
        shape = drawing.convertToFormat(QImage::Format_Grayscale8); // dark on a white ground
        shape.invertPixels();
    }
    QImage nothing(shape.size(), shape.format());
    nothing.fill(0);
    return shape == nothing ? QImage() : shape; // it would hide the whole picture
}
