/*
 * Turns a text into a painter that fills a rectangle with a colour or a picture. FromText chooses
 * the class, and PaintRect does the drawing. A texture keeps both the name it was given and the
 * full path, one for each of its two text forms, and holds on to the picture it has read until
 * another size is needed.
 */
#include "viewer/settings/painters.h"

#include "Kernel/attributetext.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"

#include <QFileInfo>
#include <QPainter>

std::unique_ptr<TPainter> TPainter::FromText(const QString &text, const QString &baseFolder)
{
    // Takes "tiled:yes texture:a.jpg" apart from the left: "tiled", "yes", "texture", and the rest
    // is the file. Only the colon behind "texture" is used up, so an address keeps its own.
    QString rest = text;
    QString word = NextToken(rest, u':').trimmed();
    if (word == u"color") {
        const auto colour = TUtil::TextToColor(NextToken(rest));
        return colour ? std::make_unique<TColorPainter>(*colour) : nullptr;
    }
    QString tiled;
    if (word == u"tiled") {
        tiled = NextToken(rest);
        word = NextToken(rest, u':').trimmed();
    }
    const QString file = rest.trimmed();
    if (word != u"texture" || file.isEmpty())
        return nullptr;
    // Without a word on tiling the extension decides: "texture:a.bmp" is tiled, "texture:a.jpg" is
    // stretched.
    const bool isTiled =
        tiled == u"yes" || (tiled != u"no" && TPathUtil::HasExtension(file, ".bmp"));
    return std::make_unique<TTexturePainter>(file, baseFolder, isTiled);
}

void TColorPainter::PaintRect(QPainter &painter, const QRect &rect, bool)
{
    painter.fillRect(rect, TUtil::ColorOf(Color));
}

QString TColorPainter::ToString() const
{
    return QStringLiteral("color: ") + QString::number(Color);
}

TTexturePainter::TTexturePainter(const QString &file, const QString &baseFolder, bool tiled)
    : Tiled(tiled)
    , TextureFile(file)
    , DisplayFile(TPathUtil::CombinePath(baseFolder, file))
{
}

QString TTexturePainter::localFile() const
{
    if (!TPathUtil::IsUrl(DisplayFile))
        return FindFile(DisplayFile);
    const QString copy = TPathUtil::GetCacheFileName(DisplayFile);
    return QFileInfo::exists(copy) ? copy : QString();
}

void TTexturePainter::PaintRect(QPainter &painter, const QRect &rect, bool fillWithDefault)
{
    // Tiled pictures use the invalid QSize() as their size, so a changed rectangle does not make
    // them load again. A null picture is tried anew at each paint, which lets one from the web
    // appear once its copy exists.
    const QSize size = Tiled ? QSize() : rect.size();
    if (m_picture.isNull() || m_size != size) {
        m_picture = ReadPicture(localFile(), size);
        m_size = size;
    }
    if (m_picture.isNull()) {
        if (fillWithDefault)
            painter.fillRect(rect, TUtil::ColorOf(DefaultBookColour));
    } else if (Tiled) {
        painter.save();
        // Lets the tiles start at the rectangle's corner; restore gives the caller its own brush
        // origin back.
        painter.setBrushOrigin(rect.topLeft());
        painter.fillRect(rect, QBrush(m_picture));
        painter.restore();
    } else {
        painter.drawImage(rect.topLeft(), m_picture);
    }
}

QString TTexturePainter::ToString() const
{
    return QStringLiteral("tiled:%1 texture:").arg(Tiled ? "yes" : "no") + DisplayFile;
}

QString TTexturePainter::PackageText() const
{
    return QStringLiteral("tiled:%1 texture:").arg(Tiled ? "yes" : "no") + TextureFile;
}

bool TTexturePainter::IsMissing() const
{
    return !TPathUtil::PathExists(DisplayFile);
}

QSize TTexturePainter::PictureSize() const
{
    const QSize size = ::PictureSize(localFile());
    return size.isValid() ? size : QSize(0, 0);
}
