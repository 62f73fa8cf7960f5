/*
 * Turns a frame description into checked numbers and colours, works out where the picture lies and
 * paints a band around it. setFrame comes first, because the band's width decides how much room
 * CountPicture leaves for the picture. PaintFrame then builds the frame around that rectangle in
 * device pixels and keeps it until its size or the description changes. The middle is transparent,
 * so the frame can go over a picture already drawn.
 */
#include "flp/cframeimage.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <array>
#include <cmath>

namespace
{

// The position of a word is its number in EFrameStyle, so the order must follow the enum.
const std::array<QString, 7> &styleWords()
{
    static const std::array<QString, 7> words = {
        "none",           "gradient",      "flat", "gradient_to_flat", "flat_to_gradient",
        "inner_gradient", "outer_gradient"};
    return words;
}

// The empty word fills place 0, which EFrameCorner does not use; setFrame takes a 0 as Round.
const std::array<QString, 3> &cornerWords()
{
    static const std::array<QString, 3> words = {"", "square", "round"};
    return words;
}

template<size_t Size> int indexOfWord(const std::array<QString, Size> &words, const QString &word)
{
    const auto found = std::find(words.cbegin(), words.cend(), word.trimmed());
    return found == words.cend() ? 0 : int(found - words.cbegin());
}

QColor colorFromText(const QString &text)
{
    return QColor::isValidColor(text) ? QColor(text) : QColor(Qt::black);
}

// From the first colour (t = n) to the second one (t = 0), along a quarter of a circle.
QColor shade(const QColor &from, const QColor &to, double t, double n)
{
    // With n = 4 and t = 2 the part is sqrt(12) / 4 = 0.87, so a channel going from 0 to 200
    // becomes 173. The limit of 0 keeps the root defined if rounding lets t pass n.
    const double part = std::sqrt(std::max(0.0, n * n - t * t)) / n;
    const auto mix = [part](int a, int b) {
        return std::clamp(a + int(part * (b - a) + 0.5), 0, 255);
    };
    return {mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())};
}

} // namespace

QString CFrameImage::IntToFrmStyleStr(int style)
{
    return style >= 0 && style < int(styleWords().size()) ? styleWords()[style] : QString();
}

QString CFrameImage::IntToFrmCornerStr(int corner)
{
    return corner >= 0 && corner < int(cornerWords().size()) ? cornerWords()[corner] : QString();
}

int CFrameImage::StyleStrToInt(const QString &word)
{
    return indexOfWord(styleWords(), word);
}

int CFrameImage::CornerStrToInt(const QString &word)
{
    return indexOfWord(cornerWords(), word);
}

void CFrameImage::setFrame(const _EImgFrame &frame)
{
    m_style = EFrameStyle(std::clamp(frame.style, 0, int(OuterGradient)));
    m_corner = frame.corner == Square ? Square : Round;
    m_width = std::clamp(frame.width, 4, 240);
    m_radius = std::clamp(frame.radius, 0, 90);
    // A radius above four widths is cut to just under them: width 20 turns 90 into 79.
    if (4 * m_width < m_radius)
        m_radius = 4 * m_width - 1;
    m_frameColor = colorFromText(frame.frmcolor);
    m_shadowColor = colorFromText(frame.shwcolor);
    m_highColor = colorFromText(frame.topscolor);
    m_lowColor = colorFromText(frame.bottomscolor);
    // PaintFrame compares sizes only, so without this a new frame of equal size would keep the old
    // look.
    m_drawn = {};
}

// An outer rectangle of 200 x 100 with a band of 8 leaves 184 x 84. A picture of 400 x 300 is
// scaled by min(0.46, 0.28) to 112 x 84 and centred, 44 from the left and 8 from the top. Smaller
// pictures are enlarged likewise.
void CFrameImage::CountPicture(const QRect &outer, QSize picture)
{
    const int inset = m_style == None ? 0 : bandWidth();
    const QRect inner = outer.adjusted(inset, inset, -inset, -inset);
    if (picture.isEmpty() || inner.isEmpty()) {
        m_picture = {};
        return;
    }
    const float scale = std::min(float(inner.width()) / float(picture.width()),
                                 float(inner.height()) / float(picture.height()));
    const auto scaled = [scale](int length) { return int(float(length) * scale + 0.5F); };
    const QSize size(scaled(picture.width()), scaled(picture.height()));
    m_picture = {QPoint(outer.left() + (outer.width() - size.width()) / 2,
                        outer.top() + (outer.height() - size.height()) / 2),
                 size};
}

void CFrameImage::PaintFrame(QPainter &painter)
{
    if (m_style == None || m_picture.isEmpty())
        return;
    const int band = bandWidth();
    const QRect frame = m_picture.adjusted(-band, -band, band, band);
    // Device pixels for one unit, taken for both directions: the painter must scale evenly and not
    // be turned.
    const double density = painter.deviceTransform().m11();
    const QSize size = (QSizeF(frame.size()) * density).toSize();
    if (m_drawn.size() != size)
        m_drawn = drawFrame(size, density);
    painter.drawImage(QRectF(frame), m_drawn);
}

// The band is a stack of shapes, each filled over the one outside it, with the picture's place
// cut out at the end: so the round corners come out smooth, without seams between the shades.
QImage CFrameImage::drawFrame(QSize size, double density) const
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull())
        return image;
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.scale(density, density);

    const int band = bandWidth();
    const double half = band / 2.0;
    const QRectF outer(QPointF(), QSizeF(size) / density);
    const bool onlyGradient = m_style == InnerGradient || m_style == OuterGradient;

    // The inner half is round at any corner, when the radius reaches so far.
    const auto shape = [&](double inset) {
        QPainterPath path;
        const QRectF rect = outer.adjusted(inset, inset, -inset, -inset);
        const bool round = m_corner == Round || (!onlyGradient && inset >= half);
        // The radius shrinks with the inset, so the curves share a centre: 10 at the edge is 6 at
        // inset 4.
        const double radius = round ? std::max(0.0, m_radius - inset) : 0;
        path.addRoundedRect(rect, radius, radius);
        return path;
    };
    // With Gradient, a band of 8 and steps of 1, the shade is the shadow colour at inset 0, nearly
    // the frame colour at 3 and 4, and the shadow colour again at 7. Adding the step in toPicture
    // makes the halves mirror each other.
    const auto color = [&](double inset, double step) {
        const bool outside = inset < half;
        // OuterGradient passes the width itself, which can be 1 less than the band: 5 has a band
        // of 6. Insets beyond it count as 0 and stay in the frame colour.
        const auto toOuterEdge = [&](double n) {
            return shade(m_shadowColor, m_frameColor, std::max(0.0, n - inset), n);
        };
        const auto toPicture = [&](double start, double n) {
            return shade(m_shadowColor, m_frameColor, inset - start + step, n);
        };
        switch (m_style) {
        case Gradient:
            return outside ? toOuterEdge(half) : toPicture(half, half);
        case GradientToFlat:
            return outside ? toOuterEdge(half) : m_frameColor;
        case FlatToGradient:
            return outside ? m_frameColor : toPicture(half, half);
        case InnerGradient:
            return toPicture(0, band);
        case OuterGradient:
            return toOuterEdge(m_width);
        case None:
        case Flat:
            break;
        }
        return m_frameColor;
    };
    // A line of light and one of shade make a flat band look raised.
    const auto fillBevel = [&](double inset, const QColor &topLeft, const QColor &bottomRight) {
        painter.fillPath(shape(inset), topLeft);
        const double corner = std::min(outer.width(), outer.height()) / 2;
        QPainterPath lowerRight;
        lowerRight.addPolygon(QPolygonF({outer.topRight(), outer.bottomRight(), outer.bottomLeft(),
                                         outer.bottomLeft() + QPointF(corner, -corner),
                                         outer.topRight() + QPointF(-corner, corner)}));
        painter.save();
        painter.setClipPath(lowerRight);
        painter.fillPath(shape(inset), bottomRight);
        painter.restore();
    };

    const bool flatOutside = m_style == Flat || m_style == FlatToGradient;
    const bool flatInside = m_style == Flat || m_style == GradientToFlat;
    const double step = 1 / std::max(1.0, std::floor(density));
    if (flatOutside)
        fillBevel(0, m_highColor, m_lowColor);
    // Still invalid, so the first ring is filled; later rings of an unchanged colour are already
    // covered by the fill outside them.
    QColor last;
    for (double inset = flatOutside ? 1 : 0; inset < band; inset += step) {
        // The last unit beside the picture is the inner bevel, with light and shade swapped.
        if (flatInside && inset >= band - 1) {
            fillBevel(inset, m_lowColor, m_highColor);
            break;
        }
        const QColor next = color(inset, step);
        if (next != last)
            painter.fillPath(shape(inset), next);
        last = next;
    }
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillPath(shape(band), Qt::black);
    return image;
}
