/*
 * Keeps the geometry and the link text that pictures and annotations share. Display bounds are
 * derived from the page bounds when the page is shown at another size, and AdoptLayout goes the
 * other way for an edit. linkTag passes its target through relativeReference, which looks on the
 * disk before it settles on a lower-case spelling.
 */
#include "flp/citem.h"

#include "flp/pagelayout.h"

#include "Kernel/files.h"

#include <QColor>
#include <QFileInfo>
#include <QPainter>

#include <cstdlib>

namespace
{

constexpr int HandleReach = 4; // pixels around the bottom-right corner

// Whether a reference still leads to the file, on a disk that tells letter cases apart.
bool leadsTo(const QString &reference, const QString &file)
{
    // A file that does not exist has no canonical path to compare, so every spelling passes for
    // it.
    const QString found = QFileInfo(file).canonicalFilePath();
    return found.isEmpty() || QFileInfo(FindFile(reference)).canonicalFilePath() == found;
}

} // namespace

CItem::CItem(Kind kind, const QRect &bounds)
    : m_displayBounds(bounds)
    , m_pageBounds(bounds)
    , m_kind(kind)
{
}

bool CItem::inResizeArea(QPoint point) const
{
    const QPoint distance = point - m_displayBounds.bottomRight();
    return std::abs(distance.x()) <= HandleReach && std::abs(distance.y()) <= HandleReach;
}

void CItem::setCurrentBound(const QRect &bound)
{
    if (bound.isValid())
        m_displayBounds = bound;
}

void CItem::HandleObjResize(QSize newSize, QSize baseSize)
{
    m_page = newSize;
    // Scales the page bounds, not the last display bounds, so that rounding does not add up over
    // repeated resizes.
    if (newSize != baseSize)
        m_displayBounds = PageScale(newSize, baseSize).map(m_pageBounds);
}

void CItem::drawDottedFrame(QPainter &painter, const QRect &rect, const QColor &color)
{
    painter.save();
    painter.setBrush(Qt::NoBrush);
    // A solid line in the opposite tone goes first and the dots are drawn over it, so the gaps
    // stay visible.
    painter.setPen(qGray(color.rgb()) < 128 ? Qt::white : Qt::black);
    painter.drawRect(rect);
    painter.setPen(QPen(color, 1, Qt::DotLine));
    painter.drawRect(rect);
    painter.restore();
}

QString CItem::relativeReference(const QString &path, const QString &pageFolder,
                                 Qt::CaseSensitivity sensitivity)
{
    QString base = pageFolder;
    // The closing slash keeps /albums/Trip2/a.jpg from counting as inside /albums/Trip.
    if (!base.endsWith(u'/') && !base.endsWith(u'\\'))
        base += u'/';
    const qsizetype nameStart = path.lastIndexOf(u'/') + 1;
    if (pageFolder.isEmpty() || !path.left(nameStart).startsWith(base, sensitivity))
        return path;
    const QString inside = path.mid(base.size());
    if (sensitivity == Qt::CaseSensitive)
        return RelativeReference(inside);
    // Only folders change case: Pictures/A.jpg becomes pictures/A.jpg.
    const QString written =
        path.mid(base.size(), nameStart - base.size()).toLower() + path.mid(nameStart);
    if (leadsTo(base + written, path))
        return RelativeReference(written);
    // The lower-case spelling leads elsewhere, so the path keeps its own case; if even the base
    // differs in case, it stays a full path.
    return path.startsWith(base) ? RelativeReference(inside) : path;
}

QString CItem::linkTag(const QString &pageFolder, Qt::CaseSensitivity sensitivity) const
{
    QString target = link.trimmed();
    if (target.isEmpty())
        return {};
    // Must come first, because relativeReference finds the end of the folder part by forward
    // slashes only.
    target.replace(u'\\', u'/');
    target = relativeReference(target, pageFolder, sensitivity);
    // Either character would end the link where the page is read.
    target.replace(u'"', QStringLiteral("%22")).replace(u'>', QStringLiteral("%3E"));
    return QStringLiteral("<A HREF=\"") + target + QStringLiteral("\">");
}
