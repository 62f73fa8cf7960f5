/*
 * Keeps a text annotation in two forms, RTF for saving and rich text for drawing, and fits it to
 * the size at which the page is shown. Resizing changes the display bounds and a text scale; the
 * stored texts stay as they are, and scaled sizes are worked out at drawing. AdoptLayout makes the
 * scale permanent by rewriting the RTF and converting it again; copying and dragging do this on a
 * duplicate, so that the item on the page keeps its layout. The constructor takes RTF alone, so
 * convertRTFFile or setText has to come before drawing.
 */
#include "flp/cannoitem.h"

#include "flp/cflpclipboard.h"
#include "flp/cutil.h"
#include "flp/pagelayout.h"
#include "rtf/richtext.h"

#include <QApplication>
#include <QClipboard>
#include <QColor>
#include <QDrag>
#include <QMimeData>
#include <QPainter>
#include <QTextStream>
#include <QWidget>

#include <algorithm>
#include <cmath>

namespace
{

constexpr int UsualFontSize = 24; // of RTF that names none, in half points

// Scales the font sizes of RTF, in whole points: the edit field would cut off a half, and a text
// would shrink with every edit in another window.
QString AdjustRtfFontSize(const QString &rtf, double scale)
{
    // Rounds to whole points and doubles them again: 25 half points at scale 1.5 are 18.75 points,
    // so 19, written as \fs38. The result is at least one point.
    const auto sized = [scale](int halfPoints) {
        return QStringLiteral("\\fs%1").arg(
            2 * std::max(1, int(std::lround(halfPoints * scale / 2))));
    };
    QString result;
    bool found = false;
    qsizetype copied = 0;
    qsizetype afterHeader = -1;
    // Goes from one backslash to the next. Text is taken over in pieces: copied is the first
    // character that result does not have yet.
    for (qsizetype i = 0; i + 1 < rtf.size(); ++i) {
        if (rtf[i] != u'\\')
            continue;
        const qsizetype start = i;
        const auto skip = [&](auto matches) {
            while (i + 1 < rtf.size() && matches(rtf[i + 1].unicode()))
                ++i;
        };
        skip([](char16_t c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); });
        const QStringView word = QStringView(rtf).sliced(start + 1, i - start);
        // Stepping over the escaped character keeps the second backslash of a pair from starting a
        // control word, so that a literal "\fs20" in the text stays as it is.
        if (word.isEmpty()) {
            ++i; // an escaped character
            continue;
        }
        const qsizetype number = i + 1;
        skip([](char16_t c) { return c >= u'0' && c <= u'9'; });
        if (word == u"rtf" && afterHeader < 0)
            afterHeader = i + 1;
        // The word is compared as a whole, so longer words that begin with fs do not match. An \fs
        // without digits is left alone.
        if (word != u"fs" || number > i)
            continue;
        found = true;
        result += QStringView(rtf).sliced(copied, start - copied);
        result += sized(QStringView(rtf).sliced(number, i + 1 - number).toInt());
        copied = i + 1;
    }
    result += QStringView(rtf).sliced(copied);
    // Without any size in the text, scaling needs one to be named: at scale 1.5, \fs36 goes in
    // right behind \rtf1. As nothing was replaced, the position found in rtf is still right in
    // result.
    if (!found && afterHeader > 0)
        result.insert(afterHeader, sized(UsualFontSize));
    return result;
}

} // namespace

CAnnoItem::CAnnoItem(const QString &backgroundColor, const QString &rtf, const QRect &bounds)
    : CItem(Annotation, bounds)
    , m_backgroundColor(backgroundColor)
    , m_rtf(rtf)
{
}

void CAnnoItem::setText(const QString &rtf, const QString &richText)
{
    m_rtf = rtf;
    m_richText = richText;
    m_textScale = 1;
    // With the reference gone, WriteObject saves the new RTF itself instead of pointing to the
    // file again.
    m_missingSource.clear();
}

void CAnnoItem::convertRTFFile()
{
    m_richText = RichTextFromRtf(m_rtf);
}

// Only the sizes that the text itself names are scaled, not the body's.
QString CAnnoItem::GetRightSizeString() const
{
    if (m_textScale == 1)
        return m_richText;
    // The search for sizes starts at the end of the body tag, which passes over the body's own.
    // Text without such a tag is returned unscaled.
    qsizetype pos = m_richText.indexOf(QStringLiteral("body style"));
    pos = pos < 0 ? -1 : m_richText.indexOf(u'>', pos);
    if (pos < 0)
        return m_richText;

    QString result = m_richText.left(pos);
    for (;;) {
        const qsizetype name = m_richText.indexOf(QStringLiteral("font-size"), pos);
        const qsizetype colon = name < 0 ? -1 : m_richText.indexOf(u':', name);
        const qsizetype unit = colon < 0 ? -1 : m_richText.indexOf(QStringLiteral("pt"), colon);
        if (unit < 0)
            break;
        const double size =
            QStringView(m_richText).sliced(colon + 1, unit - colon - 1).trimmed().toDouble();
        result += QStringView(m_richText).sliced(pos, colon + 1 - pos);
        // Fractions are cut off, so 12pt at 1.3 becomes 15. Copying goes on from the unit, which
        // brings "pt" along with the next piece.
        result += QString::number(int(std::clamp(size * m_textScale, 4.0, 10'000.0)));
        pos = unit;
    }
    return result + m_richText.mid(pos);
}

void CAnnoItem::AlignText(AnnoAlign align)
{
    // Uses the page size of the last Draw. On a page 800 wide, a text 300 wide leaves room for
    // 500: Center puts it at 250, Right at 500.
    const QSize room = m_page - m_displayBounds.size();
    switch (align) {
    case Left:
        m_displayBounds.moveLeft(0);
        break;
    case Center:
        m_displayBounds.moveLeft(room.width() / 2);
        break;
    case Right:
        m_displayBounds.moveLeft(room.width());
        break;
    case Top:
        m_displayBounds.moveTop(0);
        break;
    case Middle:
        m_displayBounds.moveTop(room.height() / 2);
        break;
    case Bottom:
        m_displayBounds.moveTop(room.height());
        break;
    }
}

void CAnnoItem::HandleObjResize(QSize newSize, QSize baseSize)
{
    CItem::HandleObjResize(newSize, baseSize);
    if (newSize == baseSize || PageScale(newSize, baseSize).scale == 1)
        return;
    m_displayBounds = CUtil::AdjustBounds(m_displayBounds.adjusted(0, 0, 1, 1), newSize, 0);
    const QSize shown = m_displayBounds.size();
    const QSize own = m_pageBounds.size();
    // The smaller ratio is taken, so that the text fits both ways: from 200 by 100 to 300 by 120
    // it is 1.2, not 1.5. An empty own size would mean dividing by zero.
    m_textScale = shown == own || own.isEmpty()
        ? 1
        : std::min(double(shown.width()) / own.width(), double(shown.height()) / own.height());
}

// The text is converted anew, so that it looks as it will when the page is read again.
void CAnnoItem::AdoptLayout()
{
    const bool isScaled = m_textScale != 1;
    // Has to happen before the base class adopts the bounds, or the item would keep the extra
    // pixel after each adoption.
    if (isScaled)
        m_displayBounds.adjust(0, 0, -1, -1); // by which HandleObjResize has enlarged it
    CItem::AdoptLayout();
    if (!isScaled)
        return;
    // The RTF needs the old scale, which must then go back to 1: 12pt at 1.5 is now stored as
    // 18pt, and would otherwise be drawn at 27.
    m_rtf = AdjustRtfFontSize(m_rtf, m_textScale);
    m_textScale = 1;
    convertRTFFile();
}

void CAnnoItem::ResetLayout()
{
    CItem::ResetLayout();
    // Enough to get the original sizes back, since scaling does not touch m_richText.
    m_textScale = 1;
}

void CAnnoItem::Draw(QPainter &painter, QSize page)
{
    m_page = page;
    if (!transparent) {
        // The restore keeps the composition mode from reaching the text. The bitwise AND leaves
        // black below black and gives white the background colour.
        painter.save();
        if (translucent) // only rasters can do this
            painter.setCompositionMode(QPainter::RasterOp_SourceAndDestination);
        painter.fillRect(m_displayBounds, AnnotationColor(m_backgroundColor));
        painter.restore();
    }
    drawText(painter);
}

void CAnnoItem::drawText(QPainter &painter)
{
    const QString text = GetRightSizeString();
    const QSize size = m_displayBounds.size();
    const bool scaled = painter.deviceTransform().isScaling();
    const bool fitsPage = size.width() <= m_page.width() && size.height() <= m_page.height();
    // A prepared picture would be resampled under a scaling painter, and one larger than the page
    // would waste memory, so these cases draw the text directly.
    if (scaled || size.isEmpty() || !fitsPage) {
        DrawRichText(&painter, m_displayBounds, text, QFont());
        return;
    }
    // Size and text decide whether the picture still holds. Moving the item or changing its
    // background reuses it.
    if (m_textPicture.size() != size || m_drawnText != text) {
        m_drawnText = text;
        m_textPicture = QImage(size, QImage::Format_ARGB32_Premultiplied);
        // A new QImage has undefined pixels, so it must be cleared before text is drawn on it.
        m_textPicture.fill(Qt::transparent);
        QPainter textPainter(&m_textPicture);
        DrawRichText(&textPainter, m_textPicture.rect(), text, QFont());
    }
    painter.drawImage(m_displayBounds.topLeft(), m_textPicture);
}

void CAnnoItem::DrawSelectionFrame(QPainter &painter) const
{
    drawDottedFrame(painter, m_displayBounds.adjusted(0, 0, -1, -1), Qt::black);
}

std::unique_ptr<CItem> CAnnoItem::Clone() const
{
    return std::make_unique<CAnnoItem>(*this);
}

void CAnnoItem::Copy() const
{
    if (!g_pFlpClipBoard)
        return;
    // The clone adopts the shown layout and then belongs to the page clipboard. setCopiedItem
    // clears the cut flag, so a caller that cuts has to set it afterwards.
    std::unique_ptr<CItem> clone = Clone();
    clone->AdoptLayout();
    g_pFlpClipBoard->setCopiedItem(std::move(clone));
    QApplication::clipboard()->setText(QStringLiteral("annotate"));
}

void CAnnoItem::DragObject(QWidget *source) const
{
    CAnnoItem shown(*this);
    shown.AdoptLayout();
    auto *const data = new QMimeData;
    data->setText(QStringLiteral("width=%1;height=%2;color=%3;transparent=%4\t\r")
                      .arg(QString::number(shown.m_pageBounds.width()),
                           QString::number(shown.m_pageBounds.height()), m_backgroundColor,
                           transparent ? QStringLiteral("true") : QStringLiteral("false"))
                  + shown.m_rtf);
    // The drag takes over the data, and Qt deletes the drag itself once it has ended.
    auto *const drag = new QDrag(source);
    drag->setMimeData(data);
    drag->exec(Qt::CopyAction);
}

void CAnnoItem::WriteObject(QTextStream &stream, const QString &pageFolder) const
{
    // An item with neither background nor text would be invisible, so it is dropped, unless it
    // still refers to a file that could not be read.
    if (transparent && m_rtf.trimmed().isEmpty() && m_missingSource.isEmpty())
        return;
    const QString linkStart = linkTag(pageFolder, Qt::CaseSensitive);
    stream << linkStart << "<DIV ";
    if (!m_missingSource.isEmpty())
        stream << "RTFSRC=\"" << m_missingSource << "\" ";
    stream << "STYLE=\"top:" << m_pageBounds.top() << ";left:" << m_pageBounds.left()
           << ";width:" << m_pageBounds.width() << ";height:" << m_pageBounds.height();
    if (!m_backgroundColor.isEmpty())
        stream << ";background-color:" << (m_backgroundColor.startsWith(u'#') ? "" : "#")
               << m_backgroundColor;
    stream << (transparent ? ";transparent" : "") << (translucent ? ";translucent" : "")
           << "\">\r\n";
    // With a missing source, the tag carries the reference alone, so the next reading looks for
    // the file again.
    if (m_missingSource.isEmpty()) {
        // An end tag within the text would end the annotation: its "<" is written by number.
        stream << "<RTF>\r\n"
               << QString(m_rtf).replace(QStringLiteral("</"), QStringLiteral("\\u60\\'3c/"))
               << "\r\n</RTF>\r\n";
    }
    stream << "</DIV>\r\n" << (linkStart.isEmpty() ? "" : "</A>\r\n") << "\r\n";
}
