#include "crop/CropFrame.h"

#include "crop/upright.h"

#include <numbers>

static constexpr double lostToRounding = 1e-6; // pixels that rounding may cost

static bool isMark(QSizeF ratio) { return ratio.width() <= 0 || ratio.height() <= 0; }

static bool isMirrored(int orientation) { return uprightTransform(orientation).determinant() < 0; }

CropFrame::CropFrame(const HWNCropDescription& crop, QSizeF photographSize, int orientation)
    : m_crop(crop)
    , m_orientation(orientation)
{
    m_crop.setImageSize(photographSize);
    setTurning(false); // it may have been applied in the middle of a drag
    if (m_crop.cropRect().isEmpty())
        m_crop.setCropRect({{}, photographSize});
    m_drawn = m_crop.cropRect();
}

void CropFrame::reset()
{
    HWNCropDescription whole = HWNCropDescription::descriptionForImageSize(m_crop.imageSize());
    whole.setGuidesType(m_crop.guidesType());
    m_crop = whole;
    m_drawn = m_crop.cropRect();
}

QPointF CropFrame::asStored(QPointF way) const
{
    return uprightTransform(m_orientation).inverted().map(way);
}

// ---- drawn by hand or typed

void CropFrame::setSize(QSizeF size)
{
    const QSizeF change = asSeen(size).boundedTo(m_crop.imageSize()) - m_crop.cropRect().size();
    PSRect rect = rectFrom(m_crop.cropRect(), m_crop.aspectRatio());
    rect.addOffset(change.width(), change.height());
    if (change.height() == 0)
        rect.setAnchorPoint(PSRect::CenterWidthLeads);
    else if (change.width() == 0)
        rect.setAnchorPoint(PSRect::CenterHeightLeads);
    draw(rect);
}

void CropFrame::moveBy(QPointF way)
{
    const QPointF stored = asStored(way);
    PSRect rect = rectFrom(m_crop.cropRect(), PSAspectRatioFreeform);
    rect.addTranslation(stored.x(), stored.y());
    draw(rect);
}

static PSRect::Anchor anchorOpposite(int x, int y)
{
    if (x == 0)
        return y > 0 ? PSRect::BottomEdge : PSRect::TopEdge;
    if (y == 0)
        return x > 0 ? PSRect::LeftEdge : PSRect::RightEdge;
    if (x > 0)
        return y > 0 ? PSRect::BottomLeft : PSRect::TopLeft;
    return y > 0 ? PSRect::BottomRight : PSRect::TopRight;
}

void CropFrame::dragSide(QPoint side, QPointF way)
{
    const QPoint stored = asStored(side).toPoint();
    const QPointF storedWay = asStored(way);
    PSRect rect = rectFrom(m_crop.cropRect(), m_crop.aspectRatio());
    rect.setAnchorPoint(anchorOpposite(stored.x(), stored.y()));
    rect.addOffset(stored.x() * storedWay.x(), stored.y() * storedWay.y());
    draw(rect);
}

void CropFrame::draw(const PSRect& rect)
{
    if (take(rect))
        m_drawn = m_crop.cropRect();
}

// ---- taken out of it

double CropFrame::angle() const
{
    const double angle = std::remainder(m_crop.rotation(), 2 * std::numbers::pi);
    return isMirrored(m_orientation) ? -angle : angle;
}

void CropFrame::setAngle(double angle)
{
    constexpr double limit = std::numbers::pi / 4;
    constexpr double parts = 1e9; // of a radian, so that steps there and back end where they began
    const double wanted = std::round(std::clamp(angle, -limit, limit) * parts) / parts;
    derive(isMirrored(m_orientation) ? -wanted : wanted, m_crop.aspectRatio());
}

QSizeF CropFrame::aspectRatio() const
{
    const QSizeF ratio = m_crop.aspectRatio();
    return isMark(ratio) ? ratio : asSeen(ratio);
}

// A frame of whole pixels is rarely exactly in its ratio.
bool CropFrame::hasProportion(QSizeF size, double proportion)
{
    return std::abs(size.width() - size.height() * proportion) < 1
        || std::abs(size.height() - size.width() / proportion) < 1;
}

void CropFrame::setAspectRatio(QSizeF ratio)
{
    const QSizeF stored = isMark(ratio) ? ratio : asSeen(ratio);
    const double wanted = proportion(stored);
    if (wanted > 0 && !hasProportion(m_crop.cropRect().size(), wanted))
        return derive(m_crop.rotation(), stored);
    m_crop.setAspectRatio(stored);
    if (!hasProportion(m_crop.cropRect().size(), m_drawn.width() / m_drawn.height()))
        m_drawn = m_crop.cropRect(); // else the angle alone made it smaller
}

void CropFrame::setWholeSize()
{
    m_drawn = QRectF({}, m_crop.imageSize());
    derive(m_crop.rotation(), m_crop.aspectRatio());
}

void CropFrame::derive(double rotation, QSizeF ratio)
{
    const HWNCropDescription before = m_crop;
    const double wanted = proportion(ratio);
    const bool hasRatio = wanted > 0 && hasProportion(m_drawn.size(), wanted);
    m_crop.setRotation(rotation);
    m_crop.setAspectRatio(ratio);
    if (!take(rectFrom(m_drawn, hasRatio ? m_drawn.size() : ratio)))
        m_crop = before;
}

// ---- into the photograph

// Width to height; 0 where any will do.
double CropFrame::proportion(QSizeF ratio) const
{
    const QSizeF photograph = m_crop.imageSize();
    if (ratio == KXAspectRatioOriginal)
        return photograph.width() / photograph.height();
    if (ratio == KXAspectRatioTransposed)
        return photograph.height() / photograph.width();
    return isMark(ratio) ? 0 : ratio.width() / ratio.height();
}

PSRect CropFrame::rectFrom(QRectF start, QSizeF ratio) const
{
    const double wanted = proportion(ratio);
    PSRect rect
        = PSRect::rectWithCGRect(start, wanted > 0 ? QSizeF(wanted, 1) : PSAspectRatioFreeform);
    rect.setRotation(m_crop.rotation());
    return rect;
}

// The frame has whole pixels at a whole place. False, with nothing changed, where it has no room.
bool CropFrame::take(PSRect rect)
{
    constexpr QSizeF least(leastSide, leastSide);
    const double rounding = m_crop.rotation() == 0 ? 0 : 0.5; // may push a corner out
    rect.constrainByRect(
        QRectF({}, m_crop.imageSize()).adjusted(rounding, rounding, -rounding, -rounding), least);
    QRectF place;
    double rotation = 0;
    rect.getCGRect(place, rotation);
    const QSizeF size(
        std::floor(place.width() + lostToRounding), std::floor(place.height() + lostToRounding));
    if (size != size.expandedTo(least))
        return false;
    const QPointF corner = place.center() - QPointF(size.width(), size.height()) / 2;
    m_crop.setCropRect(
        {std::round(corner.x()), std::round(corner.y()), size.width(), size.height()});
    return true;
}
