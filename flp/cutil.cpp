/*
 * Reads values out of the loosely written markup of page files, loads and saves their lines, and
 * fits rectangles into areas. The readers search plain text instead of parsing it: LocatePostfix
 * gathers an element that spans lines, GetQuote or GetStyle cuts out an attribute, and GetTag
 * takes single values from it. Numbers then pass through bounded, so that later scaling can't
 * overflow. No state is kept between calls.
 */
#include "flp/cutil.h"

#include "flp/cframeimage.h"
#include "Kernel/files.h"
#include "Kernel/pagetext.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>

namespace
{

// Coordinates beyond this are nonsense, and would overflow when they are scaled.
constexpr int FarthestCoordinate = 1'000'000;

qsizetype find(QStringView text, QStringView name, qsizetype from = 0)
{
    return text.indexOf(name, from, Qt::CaseInsensitive);
}

// Only the first colon is the separator. A later one belongs to the value, as in ": C:/paper.jpg".
QString withoutFirstColon(QStringView text)
{
    QString result = text.toString();
    if (const qsizetype colon = result.indexOf(u':'); colon >= 0)
        result.remove(colon, 1);
    return result;
}

// Cuts off the fraction and limits the value to a million either way; infinity and NaN become 0,
// since converting them to int is undefined.
int bounded(double value)
{
    return std::isfinite(value)
        ? int(std::clamp<double>(value, -FarthestCoordinate, FarthestCoordinate))
        : 0;
}

// The text between the first two double quotes, when there is any.
QStringView firstQuoted(QStringView text)
{
    const qsizetype start = text.indexOf(u'"');
    const qsizetype end = start < 0 ? -1 : text.indexOf(u'"', start + 1);
    return end < 0 ? QStringView() : text.sliced(start + 1, end - start - 1);
}

} // namespace

QString CUtil::LocatePostfix(const QStringList &lines, qsizetype &i, const QString &firstLine,
                             QStringView endMark, bool joinWithLineFeed)
{
    QString result = firstLine;
    QStringView line = firstLine;
    // Each line is searched by itself, so an end mark broken over two lines is not found. When the
    // first line already holds the mark, i stays where it is; when the lines run out, i equals
    // their count and the text so far is returned.
    while (!line.contains(endMark, Qt::CaseInsensitive)) {
        if (++i >= lines.size())
            break;
        line = lines[i];
        if (joinWithLineFeed && !result.isEmpty())
            result += u'\n';
        result += line;
    }
    return result;
}

QString CUtil::GetTag(QStringView name, QStringView text)
{
    const qsizetype start = find(text, name);
    if (start < 0)
        return {};
    const QStringView rest = text.sliced(start + name.size());
    const auto isEnd = [](QChar c) { return c == u';' || c == u'}' || c == u'"'; };
    // A value without an end mark runs to the end of the text: TOP in "LEFT:10;TOP:5" gives 5.
    const auto end = std::find_if(rest.cbegin(), rest.cend(), isEnd);
    return withoutFirstColon(rest.first(end - rest.cbegin())).trimmed();
}

QString CUtil::GetQuote(QStringView name, QStringView text)
{
    // Goes on past places where the name is not followed by an equals sign and a quote. For STYLE
    // in <DIV STYLESHEET STYLE="LEFT:1"> the first hit is dropped and the second gives "LEFT:1".
    for (;;) {
        const qsizetype start = find(text, name);
        // A hit at the very start does not count: an attribute has at least the opening of its tag
        // before it.
        if (start <= 0)
            return {};
        text = text.sliced(start + name.size()).trimmed();
        if (text.startsWith(u'=') && text.sliced(1).trimmed().startsWith(u'"'))
            break;
    }
    const QStringView value = firstQuoted(text);
    return value.isEmpty() ? QString() : u'"' + value.toString() + u'"';
}

QString CUtil::GetURL(QStringView text, QStringView name)
{
    const qsizetype start = find(text, name);
    if (start <= 0)
        return {};
    // Steps over the name and the equals sign. The limit keeps sliced within the text when the
    // name is the last thing in it.
    const qsizetype valueStart = std::min(start + name.size() + 1, text.size());
    return firstQuoted(text.sliced(valueStart)).trimmed().toString();
}

QString CUtil::GetLink(QStringView tag)
{
    return tag.startsWith(u'"') ? QString() : firstQuoted(tag).toString();
}

QString CUtil::GetStyle(const QString &tag)
{
    // An empty STYLE also falls back to the whole tag.
    const QString style = GetQuote(u"STYLE", tag);
    return style.isEmpty() ? tag : style;
}

int CUtil::CheckExcept(QStringView value, int reference)
{
    // 50% of a reference of 800 gives 400. Text that is not a number converts to 0, with or
    // without the percent sign.
    if (value.endsWith(u'%'))
        return bounded(value.chopped(1).toFloat() * float(reference) / 100);
    return bounded(value.toInt());
}

QRect CUtil::GetBounds(QStringView text, QSize reference)
{
    const auto value = [text](QStringView name, int whole) {
        return CheckExcept(GetTag(name, text), whole);
    };
    // Left and width are shares of the reference width, top and height of its height. A missing
    // value becomes 0, so a rectangle without a size is empty.
    return {value(u"LEFT", reference.width()), value(u"TOP", reference.height()),
            value(u"WIDTH", reference.width()), value(u"HEIGHT", reference.height())};
}

QString CUtil::GetBackground(QStringView head)
{
    QStringView key = u"BACKGROUND-IMAGE";
    // A picture wins over a colour when the head has both.
    const bool picture = find(head, key) >= 0;
    if (!picture)
        key = u"BACKGROUND-COLOR";
    const qsizetype start = find(head, key);
    if (start < 0)
        return {};
    QStringView rest = head.sliced(start + key.size());
    // The brace counts only when no semicolon follows at all; with neither, the value is taken as
    // not found.
    qsizetype length = rest.indexOf(u';');
    if (length < 0)
        length = rest.indexOf(u'}');
    if (length < 0)
        return {};

    QString value = withoutFirstColon(rest.left(length));
    if (picture) {
        // A picture name stands in angle brackets: " <paper.jpg>" gives paper.jpg. Without a
        // proper pair the value is kept whole.
        const qsizetype open = value.indexOf(u'<');
        const qsizetype close = value.indexOf(u'>');
        if (open >= 0 && close > open)
            value = value.mid(open + 1, close - open - 1);
    }
    return value.trimmed();
}

QString CUtil::GetAnnoContent(const QString &text)
{
    constexpr QStringView Open = u"<RTF>";
    const qsizetype start = find(text, Open);
    const qsizetype end = start < 0 ? -1 : find(text, u"</RTF>", start);
    return end < 0 ? QString() : text.mid(start + Open.size(), end - start - Open.size());
}

_EImgFrame CUtil::GetFrame(QStringView element)
{
    // Lower case here means that the style, corner and colour names reach their readers in one
    // spelling. Without a FRAME the text is empty, and width and radius become 0.
    const QString text = GetQuote(u"FRAME", element).toLower();
    _EImgFrame frame;
    frame.style = CFrameImage::StyleStrToInt(GetTag(u"FRMSTYLE", text));
    frame.corner = CFrameImage::CornerStrToInt(GetTag(u"FRMCORNER", text));
    frame.width = bounded(GetTag(u"FRMWIDTH", text).toInt());
    frame.radius = bounded(GetTag(u"FRMRADIUS", text).toInt());
    frame.frmcolor = GetTag(u"FRMCOLOR", text);
    frame.shwcolor = GetTag(u"SHWCOLOR", text);
    frame.topscolor = GetTag(u"TOPSCOLOR", text);
    frame.bottomscolor = GetTag(u"BOTTOMSCOLOR", text);
    return frame;
}

std::optional<QStringList> CUtil::LoadFromFile(const QString &path)
{
    std::optional<QString> text = ReadPageText(path);
    if (!text)
        return std::nullopt;
    // A CR LF pair turns into two line feeds, and the empty part between them is skipped with the
    // other empty lines.
    text->replace(u'\r', u'\n');
    return text->split(u'\n', Qt::SkipEmptyParts);
}

bool CUtil::SaveToFile(const QStringList &lines, const QString &path)
{
    QString text;
    for (const QString &line : lines)
        text += line + QStringLiteral("\r\n");
    return WriteLocalText(path, text);
}

QString CUtil::GetNonExistingFile(const QString &folder, const QString &base,
                                  const QString &extension)
{
    const QString start = folder + u'/' + base;
    const QString end = u'.' + extension;
    QString path = start + end;
    // Writing to a link that leads nowhere would make a file somewhere else.
    const auto isTaken = [](const QString &file) {
        return QFileInfo::exists(FindFile(file)) || QFileInfo(file).isSymLink();
    };
    // Tries base.flp, then base1.flp, base2.flp and so on. The file is not created here, so the
    // name is not reserved.
    for (int number = 1; isTaken(path); ++number)
        path = start + QString::number(number) + end;
    return path;
}

QSize CUtil::GeneralFitImageSize(QSize size, QSize box, bool enlarge)
{
    if (size.width() == 0 || size.height() == 0)
        return {0, 0};
    // The tighter side decides: 400 by 300 in a box of 200 by 200 gets a scale of 0.5 and becomes
    // 200 by 150.
    double scale =
        std::min(double(box.width()) / size.width(), double(box.height()) / size.height());
    // Keeps the scale positive even for an empty or negative box, which AdjustBounds can pass when
    // the margin exceeds the size.
    if (scale < 0.001)
        scale = 0.001;
    else if (!enlarge)
        scale = std::min(scale, 1.0);
    const auto scaled = [scale](int length) {
        const int result = int(length * scale);
        // A very thin picture keeps at least 2 pixels: 1000 by 1 at a scale of 0.1 becomes 100 by
        // 2.
        return result <= 1 ? 2 : result;
    };
    const QSize fitted(scaled(size.width()), scaled(size.height()));
    // The minimum of 2 may exceed a tiny box, so it is cut back unless enlarging is allowed.
    return enlarge ? fitted : fitted.boundedTo(box);
}

QRect CUtil::AdjustBounds(const QRect &rect, QSize area, int margin)
{
    // The margin comes off even when the rectangle fits: 100 by 100 with a margin of 10 becomes 90
    // by 90.
    const QSize box = area.boundedTo(rect.size()) - QSize(margin, margin);
    const QSize size = GeneralFitImageSize(rect.size(), box, true);
    const auto place = [margin](int start, int length, int whole) {
        // The far edge is applied last and wins over the limit at 0.
        return std::min(std::max(start, 0), whole - length - margin);
    };
    return {QPoint(place(rect.left(), size.width(), area.width()),
                   place(rect.top(), size.height(), area.height())),
            size};
}
