#pragma once

#include <QPointF>
#include <QRect>

#include <algorithm>

// How a page of the base size lies on one of another size: as large as it fits, centred.
struct PageScale {
    PageScale(QSizeF newSize, QSizeF baseSize)
        : scale(std::min(newSize.width() / baseSize.width(), newSize.height() / baseSize.height()))
        , offset((newSize.width() - baseSize.width() * scale) / 2,
                 (newSize.height() - baseSize.height() * scale) / 2)
    {
    }

    QRect map(const QRect &rect) const
    {
        return {round(rect.left() * scale + offset.x()), round(rect.top() * scale + offset.y()),
                round(rect.width() * scale), round(rect.height() * scale)};
    }

    double scale;
    QPointF offset;

private:
    static int round(double value)
    {
        constexpr double Limit = 100'000'000; // what a damaged file asks for must not overflow
        return int(std::clamp(value, -Limit, Limit) + 0.5);
    }
};
