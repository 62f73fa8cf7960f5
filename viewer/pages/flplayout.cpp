/*
 * Reads the text of a page file into a TLayoutPage. Parse goes through the text line by line,
 * gathers an element up to its end mark and hands it to one of the read methods, which fill
 * m_page. Each item then passes through add, where finish gives it a place on the page and its
 * cost is added to m_load. The head has to come before the items, because their percentages and
 * places are worked out from the page size known at that time. Parse moves m_page out at the end,
 * so an object serves for one text.
 */
#include "viewer/pages/flplayout.h"

#include "flp/cutil.h"
#include "rtf/richtext.h"
#include "viewer/files/util.h"

#include <QRegularExpression>
#include <QTextDocument>

#include <algorithm>
#include <cmath>

namespace
{

constexpr double NewestVersion = 1.1;
constexpr int Missing = -10'000; // a coordinate that is not there or is no number
constexpr double Farthest = 1'000'000; // coordinates beyond it would overflow when they are scaled
constexpr double MostLoad = 50; // pages covered by the items of one, and what each costs besides
constexpr double ItemLoad = 0.05;

bool contains(const QString &text, const char *word)
{
    return text.contains(QLatin1String(word), Qt::CaseInsensitive);
}

bool startsWith(const QString &text, const char *word)
{
    return text.startsWith(QLatin1String(word), Qt::CaseInsensitive);
}

int coordinate(const QString &name, const QString &text, int whole)
{
    QString value = CUtil::GetTag(name, text);
    const bool isPercentage = value.endsWith(u'%');
    if (isPercentage)
        value.chop(1);
    bool isNumber = false;
    // "12.5%" of 800 gives 100, whereas pixels must be whole: "12.5" alone counts as missing. Qt
    // also reads "inf" and "nan" as numbers, which the test for finite values catches.
    const double number = isPercentage ? std::nearbyint(value.toDouble(&isNumber) * whole / 100)
                                       : value.toInt(&isNumber);
    return isNumber && std::isfinite(number) ? int(std::clamp(number, -Farthest, Farthest))
                                             : Missing;
}

// Hexadecimal RGB behind "#", else the other colour.
QString colourOr(const QString &value, const QString &other)
{
    bool isNumber = false;
    // Without a "#", indexOf gives -1 and reading starts at the first letter. The mask drops the
    // bits above the 24 of the colour: "#80FF0000" gives "ff0000", without the "#".
    const uint colour = value.mid(value.indexOf(u'#') + 1).toUInt(&isNumber, 16);
    return isNumber ? QStringLiteral("%1").arg(colour & 0xFFFFFF, 6, 16, QLatin1Char('0')) : other;
}

// The CD builder wrote the sizes of texts for 96 dots per inch, rounded down; a point is a pixel
// here. This gives back what the album's maker saw.
QString withSizesInPixels(const QString &rtf)
{
    static const QRegularExpression size(R"(\\fs([0-9]+(?:\.[0-9]*)?))");
    QString result;
    qsizetype copied = 0;
    for (auto found = size.globalMatch(rtf); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        const auto halfPoints = qint64(std::min(match.captured(1).toDouble(), Farthest) + 0.5);
        result += QStringView(rtf).sliced(copied, match.capturedStart(1) - copied);
        // Four thirds, rounded up, undoes the rounding down: 34 became 25.5 and was written as 25,
        // and (100 + 2) / 3 is 34 again.
        result += QString::number((4 * halfPoints + 2) / 3);
        copied = match.capturedEnd(1);
    }
    return result + rtf.mid(copied);
}

int textHeight(const QString &rtf, int width)
{
    QTextDocument document;
    LoadRichText(&document, RichTextFromRtf(rtf));
    document.setTextWidth(width);
    return int(std::lround(document.size().height()));
}

} // namespace

TFLPLayoutManager::TFLPLayoutManager(QSize pageSize)
{
    m_page.size = pageSize;
}

TLayoutPage TFLPLayoutManager::Parse(const QString &text)
{
    static const QRegularExpression lineEnd("\r\n|\r|\n");
    const QStringList lines = text.split(lineEnd);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = lines[i].trimmed();
        // From this line to the one with the end mark. An element that has no end is nothing.
        const auto element = [&](const char *endMark) {
            // i is captured by reference, so the loop of Parse goes on behind the element's last
            // line. Anything behind the end mark on that line still belongs to the element.
            QString result = line;
            for (bool isEnd = contains(line, endMark); !isEnd;
                 isEnd = contains(lines[i], endMark)) {
                if (++i == lines.size())
                    return QString();
                result += u'\r' + lines[i];
            }
            return result;
        };
        if (contains(line, "<!--")) {
            readVersion(element("-->"));
        } else if (contains(line, "<HEAD>")) {
            readHead(element("</HEAD>"));
        } else if (startsWith(line, "<A")) {
            readLink(element("</A>"));
        } else if (startsWith(line, "<IMG")) {
            readImage(element(">"), {});
        } else if (startsWith(line, "<DIV") && !contains(line, "IDBODY")) {
            QString annotation; // one without an end goes on to that of the page
            for (; i < lines.size(); ++i) {
                annotation += lines[i] + u'\r';
                if (contains(lines[i], "</DIV"))
                    break;
            }
            readAnnotation(annotation, {});
        }
    }
    return std::move(m_page);
}

void TFLPLayoutManager::readVersion(const QString &comment)
{
    const QString word = QStringLiteral("VERSION");
    const qsizetype start = comment.indexOf(word, 0, Qt::CaseInsensitive);
    const qsizetype end = comment.indexOf(QStringLiteral("-->"), start);
    // "VERSION 1.2 -->" is above 1.1 and sets the flag; text that is no number counts as 0. Once
    // set, the flag stays, whatever a later comment says.
    if (start >= 0 && end > start)
        m_page.isNewer |=
            comment.mid(start + word.size(), end - start - word.size()).toDouble() > NewestVersion;
}

void TFLPLayoutManager::readHead(const QString &head)
{
    const QSize size(coordinate("WIDTH", head, m_page.size.width()),
                     coordinate("HEIGHT", head, m_page.size.height()));
    // Both sides are taken or neither. A missing one is negative, so the size is empty and the old
    // one stays: a width of 800 alone changes nothing.
    if (!size.isEmpty())
        m_page.size = size;
    m_page.backgroundColor.clear();
    m_page.backgroundImage.clear();
    const QString background = CUtil::GetBackground(head);
    if (background.isEmpty())
        return;
    if (contains(head, "BACKGROUND-COLOR"))
        m_page.backgroundColor = colourOr(background, "FFFFFF");
    else
        m_page.backgroundImage = background;
}

void TFLPLayoutManager::readLink(const QString &element)
{
    // Without a ">" this is 0: GetLink is then given nothing, and the whole element is taken as
    // the item.
    const qsizetype end = element.indexOf(u'>') + 1;
    const QString link = CUtil::GetLink(QStringView(element).left(end));
    const QString item = element.mid(end);
    if (contains(item, "<IMG"))
        readImage(item, link);
    else if (contains(item, "<DIV"))
        readAnnotation(item, link);
}

// A negative place is mirrored, and a missing one lies far outside: it ends up at the page's edge.
QRect TFLPLayoutManager::itemBounds(const QString &style) const
{
    // A missing width becomes 10,000 and not 0, so the defaults for 0 in finish are for sizes that
    // are written as 0 or come out as 0.
    const auto value = [&](const char *name, int whole) {
        return std::abs(coordinate(QLatin1String(name), style, whole));
    };
    const QSize page = m_page.size;
    return {value("LEFT", page.width()), value("TOP", page.height()), value("WIDTH", page.width()),
            value("HEIGHT", page.height())};
}

void TFLPLayoutManager::readImage(const QString &element, const QString &link)
{
    TImageItem item;
    item.source = CUtil::GetURL(element, u"SRC");
    if (item.source.isEmpty())
        return;
    const QString style = CUtil::GetStyle(element);
    item.rect = itemBounds(style);
    item.link = link;
    if (const QString colour = CUtil::GetTag(u"TRANSPARENT-COLOR", style); !colour.isEmpty())
        item.transparentColor = QColor(u'#' + colourOr(colour, "FFFFFF"));
    const auto width = [&element](const QString &name) {
        // A name that is present with an unreadable value gives 0, not nullopt, so the effect is
        // on with no width.
        return element.contains(name) ? std::optional(CUtil::GetURL(element, name).toInt())
                                      : std::nullopt;
    };
    item.edgeWidth = width("3D-WIDTH");
    item.shadowWidth = width("SHADOW-WIDTH");
    item.cropFile = CUtil::GetURL(element, u"CROP-FILE");
    item.frame = CUtil::GetFrame(element);
    if (item.frame.corner != CFrameImage::Round)
        item.frame.corner = CFrameImage::Square;
    add(std::move(item));
}

void TFLPLayoutManager::readAnnotation(const QString &element, const QString &link)
{
    const qsizetype end = element.indexOf(u'>') + 1;
    if (end == 0)
        return;
    const QString tag = element.left(end);
    TAnnoItem item;
    const QString style = CUtil::GetStyle(tag);
    item.rect = itemBounds(style);
    item.link = link;
    if (const QString colour = CUtil::GetTag(u"BACKGROUND-COLOR", style); !colour.isEmpty())
        item.backColor = colourOr(colour, item.backColor);
    item.transparent = contains(tag, "TRANSPARENT");
    item.translucent = contains(tag, "TRANSLUCENT");
    if (contains(element, "<RTF>")) {
        const QString rtf = CUtil::GetAnnoContent(element.mid(end));
        // Anything before the RTF's opening is cut off. When that is not found, start is -1 and
        // the whole text is kept.
        const qsizetype start = rtf.indexOf(QStringLiteral("{\\rtf"));
        item.rtf = withSizesInPixels(rtf.mid(std::max<qsizetype>(start, 0)));
    } else {
        item.rtfFile = CUtil::GetURL(tag, u"RTFSRC");
    }
    add(std::move(item));
}

template<class Item> void TFLPLayoutManager::add(Item item)
{
    finish(item);
    const QSize page = m_page.size.expandedTo({1, 1});
    // A picture that fills the page costs 1.05: 47 of them make 49.35, and the 48th passes 50 and
    // is dropped. The dropped item stays in the sum, so those after it are dropped, too.
    m_load +=
        double(item.rect.width()) / page.width() * item.rect.height() / page.height() + ItemLoad;
    if (m_load < MostLoad)
        m_page.items.emplace_back(std::move(item));
}

void TFLPLayoutManager::finish(TImageItem &item) const
{
    const QSize page = m_page.size;
    // Tested before the sides one by one, which would shrink it to a third of the page.
    if (item.rect == QRect(0, 0, 0, 0)) // it fills the page
        item.rect = QRect(QPoint(), page);
    if (item.rect.width() == 0)
        item.rect.setWidth(page.width() / 3);
    if (item.rect.height() == 0)
        item.rect.setHeight(page.height() / 3);
    item.rect = TUtil::FitRectInto(item.rect, page, 0);
}

void TFLPLayoutManager::finish(TAnnoItem &item) const
{
    const QSize page = m_page.size;
    // Unlike a picture, a text with all four values 0 is left as it is and not fitted into the
    // page.
    if (item.rect == QRect(0, 0, 0, 0))
        return;
    // The width comes first, since the height of the text depends on it.
    if (item.rect.width() == 0)
        item.rect.setWidth(page.width());
    // A text in a file of its own is not read here, so a third of the page stands in for its
    // height.
    if (item.rect.height() == 0 && !item.rtf.isEmpty())
        item.rect.setHeight(textHeight(item.rtf, item.rect.width()));
    else if (item.rect.height() == 0 && !item.rtfFile.isEmpty())
        item.rect.setHeight(page.height() / 3);
    item.rect = TUtil::FitRectInto(item.rect, page, 0);
}
