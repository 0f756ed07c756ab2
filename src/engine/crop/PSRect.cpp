#include "crop/PSRect.h"

#include "crop/turning.h"

#include <algorithm>
#include <limits>

static constexpr double slack = 1e-6; // pixels that rounding may cost

// Width to height; 0 where any will do. "Original" takes the proportion of the picture.
static double proportion(QSizeF ratio, QSizeF picture)
{
    if (ratio == PSAspectRatioOriginal)
        return picture.width() / picture.height();
    if (ratio == PSAspectRatioTransposed)
        return picture.height() / picture.width();
    return ratio.width() > 0 && ratio.height() > 0 ? ratio.width() / ratio.height() : 0;
}

static QSizeF atLeast(QSizeF size, QSizeF minSide, double ratio)
{
    const QSizeF grown = size.expandedTo(minSide);
    if (ratio == 0)
        return grown;
    const double height = std::max(grown.height(), grown.width() / ratio);
    return grown == size ? size : QSizeF(height * ratio, height);
}

// The nearest size on the way from a smaller one that has room in the bounds when turned.
static QSizeF fitted(QSizeF size, QSizeF bounds, double angle, QSizeF from = {0, 0})
{
    const QSizeF least = sizeWhenTurned(from, angle), wanted = sizeWhenTurned(size, angle);
    double way = 1;
    if (wanted.width() > bounds.width())
        way = (bounds.width() - least.width()) / (wanted.width() - least.width());
    if (wanted.height() > bounds.height())
        way = std::min(
            way, (bounds.height() - least.height()) / (wanted.height() - least.height()));
    return from + (size - from) * std::max(way, 0.0);
}

PSRect PSRect::rectWithCGRect(QRectF rect, QSizeF aspectRatio)
{
    PSRect made;
    made.m_rect = rect;
    made.m_aspectRatio = aspectRatio;
    return made;
}

void PSRect::setAnchorPoint(int anchor) { m_anchor = std::clamp<int>(anchor, BottomLeft, Moved); }

void PSRect::getCGRect(QRectF& rect, double& rotation) const
{
    const QSizeF size = m_rect.size() + m_offset;
    rect = QRectF({}, size);
    rect.moveCenter(centerForSize(size));
    rotation = m_rotation;
}

// The corner or edge that stays, from the center, in shares of the size.
static QPointF heldPlace(int anchor)
{
    static constexpr QPointF places[] = {{-0.5, -0.5}, {-0.5, 0.5}, {0.5, 0.5}, {0.5, -0.5},
        {-0.5, 0}, {0, 0.5}, {0.5, 0}, {0, -0.5}, {}, {}, {}};
    return places[anchor];
}

QPointF PSRect::centerForSize(QSizeF size) const
{
    const QPointF place = heldPlace(m_anchor);
    const QSizeF lost = m_rect.size() - size;
    const QPointF shift(place.x() * lost.width(), place.y() * lost.height());
    return m_rect.center() + turned(m_translation + shift, m_rotation);
}

QSizeF PSRect::inRatio(QSizeF size, double ratio) const
{
    const double width = size.width(), height = size.height();
    switch (m_anchor) {
    case LeftEdge:
    case RightEdge:
    case CenterWidthLeads:
        return {width, width / ratio};
    case TopEdge:
    case BottomEdge:
    case CenterHeightLeads:
        return {height * ratio, height};
    case Moved: {
        const double fitted = std::min(height, width / ratio);
        return {fitted * ratio, fitted};
    }
    default: { // the nearest size, so that the corner follows the pointer
        const double nearest = (width * ratio + height) / (ratio * ratio + 1);
        return {nearest * ratio, nearest};
    }
    }
}

// The center of a rectangle of this size that lies in the picture while its corner or edge stays.
// The rectangle may slide along its edge.
std::optional<QPointF> PSRect::heldCenter(QRectF bounds, QSizeF size, bool maySlide) const
{
    const QPointF center = centerForSize(size);
    const QSizeF box = sizeWhenTurned(size, m_rotation) / 2;
    const QPointF place = heldPlace(m_anchor);
    const QPointF along
        = maySlide ? turned(QPointF(place.x() == 0, place.y() == 0), m_rotation) : QPointF();

    const struct {
        double room; // beside the rectangle
        double gain; // of room for each pixel that it slides
    } sides[] = {{center.x() - box.width() - bounds.left(), along.x()},
        {bounds.right() - center.x() - box.width(), -along.x()},
        {center.y() - box.height() - bounds.top(), along.y()},
        {bounds.bottom() - center.y() - box.height(), -along.y()}};
    double least = -std::numeric_limits<double>::max(), most = -least;
    for (const auto& [room, gain] : sides) {
        if (gain > slack)
            least = std::max(least, -room / gain);
        else if (gain < -slack)
            most = std::min(most, -room / gain);
        else if (room < -slack)
            return {};
    }
    if (least > most + slack)
        return {};
    return center + along * std::clamp(0.0, least, std::max(least, most));
}

QSizeF PSRect::largestHeld(QRectF bounds, QSizeF from, QSizeF to, bool maySlide) const
{
    if (heldCenter(bounds, to, maySlide))
        return to;
    double inside = 0, outside = 1;
    while (outside - inside > 1e-9) {
        const double middle = (inside + outside) / 2;
        (heldCenter(bounds, from + (to - from) * middle, maySlide) ? inside : outside) = middle;
    }
    return from + (to - from) * inside;
}

// Brings the corner that is dragged as near to its place as the picture allows.
QSizeF PSRect::heldSize(QRectF bounds, QSizeF wanted, double ratio) const
{
    if (ratio > 0)
        return largestHeld(bounds, {0, 0}, wanted, true);
    const QSizeF size = largestHeld(bounds, m_rect.size(), wanted, false);
    const QSizeF wider = largestHeld(bounds, size, {wanted.width(), size.height()}, false);
    return largestHeld(bounds, wider, {wider.width(), wanted.height()}, false);
}

void PSRect::constrainByRect(QRectF rect, QSizeF minSide)
{
    if (rect.isEmpty())
        return;
    const double ratio = proportion(m_aspectRatio, rect.size());
    QSizeF size = (m_rect.size() + m_offset).expandedTo({1, 1});
    if (ratio > 0)
        size = inRatio(size, ratio);
    size = atLeast(size, minSide, ratio);
    QPointF center = centerForSize(size);

    if (isHeld()) {
        // The part that stays must lie inside; after a turn it may stand out a little.
        const QSizeF inside = fitted(m_rect.size(), rect.size(), m_rotation);
        m_rect = movedInside(rect, m_rect.center(), inside, m_rotation);
        size = atLeast(heldSize(rect, size, ratio), minSide, ratio);
        center = heldCenter(rect, size, ratio > 0).value_or(centerForSize(size));
    }
    if (ratio == 0 && (m_anchor == CenterWidthLeads || m_anchor == CenterHeightLeads)) {
        QSizeF least = size; // only the side that leads gives way
        if (m_anchor == CenterWidthLeads)
            least.setWidth(minSide.width());
        else
            least.setHeight(minSide.height());
        size = fitted(size, rect.size(), m_rotation, least);
    }
    const QSizeF inside = fitted(size, rect.size(), m_rotation);
    if (ratio == 0 && inside != inside.expandedTo(minSide))
        size = fitted(size, rect.size(), m_rotation, minSide); // only the longer side gives way
    m_rect = movedInside(rect, center, fitted(size, rect.size(), m_rotation), m_rotation);
    m_translation = {};
    m_offset = {0, 0};
}
