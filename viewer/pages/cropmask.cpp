#include "viewer/pages/cropmask.h"

#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QBuffer>
#include <QImageReader>
#include <QLibrary>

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

// The drawing on a see-through ground.
QImage readMetafile(QByteArray bytes)
{
    constexpr int Side = 1024; // the shape is drawn this large, then stretched over its picture
    static const auto convert =
        reinterpret_cast<Emf2Svg>(QLibrary::resolve("emf2svg", 1, "emf2svg"));
    if (!convert)
        return {};
    GeneratorOptions options {nullptr, false, true, true, Side, Side};
    char *text = nullptr;
    size_t length = 0;
    const bool isConverted =
        convert(bytes.data(), size_t(bytes.size()), &text, &length, &options) == 1;
    QByteArray svg = isConverted && text ? QByteArray(text, qsizetype(length)) : QByteArray();
    std::free(text);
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
