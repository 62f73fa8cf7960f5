/*
 * Turns a watermark set into one line of text and back. Writer and reader share a fixed order of
 * keys, and NextToken cuts keys at colons and values at blanks. Colons and blanks inside a value
 * are therefore replaced by two control characters.
 */
#include "cdbuilder/options/watermarkset.h"

#include "Kernel/files.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

namespace cdbuilder
{

namespace
{

constexpr QChar Colon(3); // stand for themselves within a value
constexpr QChar Blank(4);

bool isBlank(QChar c)
{
    return c == u' ' || c == u'\t' || c == u'\r' || c == u'\n' || c.isNull();
}

// Cuts the next word, or what lies before a colon, off the text.
QString NextToken(QStringView &text, bool endsWithColon)
{
    // Leading blanks are skipped and the separator is dropped. From "type: text=A position: 3" a
    // key call takes "type", then a value call takes "text=A".
    const auto *start = std::find_if_not(text.begin(), text.end(), isBlank);
    const auto *end = std::find_if(start, text.end(),
                                   [=](QChar c) { return endsWithColon ? c == u':' : isBlank(c); });
    const QString token = QStringView(start, end).toString();
    text = QStringView(end == text.end() ? end : end + 1, text.end());
    return token;
}

QString escaped(QString value)
{
    // Tabs and line ends become Blank too, so they are read back as plain spaces.
    std::replace_if(value.begin(), value.end(), isBlank, Blank);
    return value.replace(u':', Colon);
}

} // namespace

// An absolute pictureFile comes back unchanged.
QString WatermarkSet::picturePath() const
{
    return QDir(AppFolder()).filePath(pictureFile);
}

QString WatermarkSet::WriteWatermarkSet(qint64 markSize) const
{
    return "type: " + (isText ? "text=" + escaped(text) : "picture=" + escaped(pictureFile))
        + " position: " + QString::number(position) + " deepness: " + QString::number(depth)
        + " angle: " + QString::number(angle) + " transparent: " + (transparent ? "yes" : "no")
        + " size:" + QString::number(markSize);
}

bool WatermarkSet::ReadWatermarkSet(const QString &set)
{
    // A key is used up even if it does not match. With "no" the first key call takes the whole
    // text and the later ones find nothing.
    QStringView rest = set;
    // The keys come in this order, or their values are left out.
    const auto hasKey = [&rest](QStringView key) { return NextToken(rest, true) == key; };
    const auto value = [&rest] { return NextToken(rest, false); };

    if (hasKey(u"type")) {
        const QString content = value().replace(Colon, u':').replace(Blank, u' ');
        // Only the first equals sign separates: "text=a=b" gives "a=b".
        const QString named = content.section(u'=', 1);
        if (content.startsWith("picture")) {
            isText = false;
            pictureFile = named;
            if (!QFileInfo(picturePath()).isFile())
                pictureFile = DefaultImgWMFile;
        } else if (content.startsWith("text")) {
            isText = true;
            text = named;
        } else {
            return false;
        }
    }
    if (hasKey(u"position")) {
        bool isNumber = false;
        const int place = value().toInt(&isNumber);
        // Keeps the cast within the enum; other values leave the position as it was.
        if (isNumber && place >= TopLeft && place <= Tiled)
            position = _MarkPos(place);
    }
    if (hasKey(u"deepness"))
        depth = value().toInt();
    if (depth < 0 || depth > 100)
        depth = 50;
    if (hasKey(u"angle")) {
        angle = value().toInt();
        if (angle < 0)
            angle = 50;
    }
    if (hasKey(u"transparent"))
        transparent = value() == u"yes";
    return true;
}

} // namespace cdbuilder
