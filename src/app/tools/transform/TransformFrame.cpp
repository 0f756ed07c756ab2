#include "tools/transform/TransformFrame.h"

#include "crop/turning.h"
#include "crop/upright.h"
#include "layers/KXLayer.h"
#include "layers/LayerOwner.h"

// In steps that quarter turns and whole ones hit exactly.
static double normalized(double degrees)
{
    constexpr double stepsInDegree = 1 << 30;
    return std::remainder(std::round(degrees * stepsInDegree) / stepsInDegree, 360);
}

static double inRange(double side)
{
    return std::copysign(
        std::clamp(std::abs(side), TransformFrame::leastSide, TransformFrame::largestSide), side);
}

TransformFrame::TransformFrame(const KXLayer& layer)
    : m_firstTransform(layer.snapshot()->affineTransform)
{
    const QSizeF stored = layer.imageSize();
    const QTransform upright = layer.uprightTurn();
    const QSizeF size = upright.mapRect(QRectF({}, stored)).size();
    m_squareFromLayer = QTransform::fromTranslate(-stored.width() / 2, -stored.height() / 2)
        * upright * QTransform::fromScale(2 / size.width(), 2 / size.height());
    if (const auto crop = layer.cropDescription())
        m_seenFromCanvas = crop->appropriateAffineTransform();
    m_seenFromCanvas *= uprightTransform(layer.owner()->orientation());

    const QTransform seen
        = m_squareFromLayer.inverted() * layer.affineTransform() * m_seenFromCanvas;
    double angle = 0;
    obtainScale(seen, m_place.size, angle);
    m_place.size *= 2;
    m_place.center = seen.map(QPointF());
    m_place.angle = normalized(qRadiansToDegrees(angle));
    if (m_place.angle == -180)
        m_place.angle = 180; // where quarter turns come back to
    if (m_place.size.width() < 0 && std::abs(m_place.angle) > 90) { // rather top for bottom
        m_place.size *= -1;
        turnLeft();
        turnLeft();
    }
    m_firstPlace = m_place;
}

QSizeF TransformFrame::size() const
{
    return {std::abs(m_place.size.width()), std::abs(m_place.size.height())};
}

// ---- changes

void TransformFrame::setAngle(double degrees) { m_place.angle = normalized(degrees); }

// The side that lies more in this direction, so that a picture on its side is mirrored as it is
// seen, too.
void TransformFrame::flip(Qt::Orientation direction)
{
    const bool liesOnItsSide = std::abs(std::remainder(angle(), 180)) > 45;
    if ((direction == Qt::Horizontal) != liesOnItsSide)
        m_place.size.rwidth() *= -1;
    else
        m_place.size.rheight() *= -1;
}

void TransformFrame::moveBy(QPointF way) { m_place.center += way; }

void TransformFrame::setSide(Qt::Orientation side, double length, bool keepsRatio)
{
    const bool isWidth = side == Qt::Horizontal;
    const double factor = length / (isWidth ? size().width() : size().height());
    scaleBy({isWidth || keepsRatio ? factor : 1, !isWidth || keepsRatio ? factor : 1});
}

// Equal factors keep the ratio at the ends of the range, too.
void TransformFrame::scaleBy(QSizeF factors)
{
    QSizeF& size = m_place.size;
    const double factor = std::abs(factors.width());
    if (factor != std::abs(factors.height())) {
        size = {inRange(size.width() * factors.width()), inRange(size.height() * factors.height())};
        return;
    }
    const auto [shorter, longer] = std::minmax({std::abs(size.width()), std::abs(size.height())});
    const double possible = std::max(leastSide / shorter, std::min(factor, largestSide / longer));
    size = {size.width() * std::copysign(possible, factors.width()),
        size.height() * std::copysign(possible, factors.height())};
}

void TransformFrame::dragSide(QPoint side, QPointF way, bool keepsRatio)
{
    const QTransform turn = QTransform().rotate(angle());
    const auto handle = [&] { // seen from the middle, along the sides
        return QPointF(side.x() * m_place.size.width(), side.y() * m_place.size.height()) / 2;
    };
    const QPointF fixed = m_place.center - turn.map(handle());
    const QPointF before = 2 * handle(), now = before + turn.inverted().map(way);

    if (keepsRatio) {
        const double factor
            = QPointF::dotProduct(now, before) / QPointF::dotProduct(before, before);
        scaleBy({side.x() ? factor : std::abs(factor), side.y() ? factor : std::abs(factor)});
    } else {
        scaleBy({side.x() ? now.x() / before.x() : 1, side.y() ? now.y() / before.y() : 1});
    }
    m_place.center = fixed + turn.map(handle());
}

// ---- where it lies

QTransform TransformFrame::toCanvas() const
{
    return QTransform::fromScale(m_place.size.width() / 2, m_place.size.height() / 2)
        * QTransform().rotate(angle())
        * QTransform::fromTranslate(m_place.center.x(), m_place.center.y())
        * m_seenFromCanvas.inverted();
}

std::optional<QTransform> TransformFrame::affineTransform() const
{
    return m_place == m_firstPlace ? m_firstTransform : m_squareFromLayer * toCanvas();
}
