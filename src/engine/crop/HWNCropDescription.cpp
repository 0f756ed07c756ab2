#include "crop/HWNCropDescription.h"

#include "propertylists/geometry.h"

#include <numbers>

HWNCropDescription HWNCropDescription::descriptionForImageSize(QSizeF size)
{
    HWNCropDescription description;
    description.m_cropRect = QRectF({}, size);
    description.m_imageSize = size;
    return description;
}

void HWNCropDescription::initWithDictionary(const QVariantMap& dictionary)
{
    const double rotation = dictionary["rotation"].toDouble();
    const QString ratio = dictionary["aspectRatio"].toString();
    m_cropRect = rectFromString(dictionary["cropRect"].toString());
    m_rotation = std::isfinite(rotation) ? rotation : 0;
    m_imageSize = sizeFromString(dictionary["imageSize"].toString());
    m_aspectRatio = ratio.isEmpty() ? KXAspectRatioOriginal : sizeFromString(ratio);
    m_guidesType = dictionary["guidesType"].toULongLong();
    m_isAdjustingRotation = false;
}

QVariantMap HWNCropDescription::cropDescriptionDictionary() const
{
    return {{"cropRect", stringFromRect(m_cropRect)}, {"rotation", m_rotation},
        {"imageSize", stringFromSize(m_imageSize)}, {"aspectRatio", stringFromSize(m_aspectRatio)},
        {"guidesType", qlonglong(m_guidesType)}};
}

bool HWNCropDescription::operator==(const HWNCropDescription& other) const
{
    return m_cropRect == other.m_cropRect && m_rotation == other.m_rotation
        && m_imageSize == other.m_imageSize && m_aspectRatio == other.m_aspectRatio
        && m_guidesType == other.m_guidesType;
}

bool HWNCropDescription::isIdentity() const
{
    if (m_cropRect.isEmpty())
        return true;
    const double angle = std::remainder(m_rotation, 2 * std::numbers::pi);
    return std::abs(angle) < 1e-9 && m_cropRect == QRectF({}, m_imageSize);
}

QTransform HWNCropDescription::appropriateAffineTransform() const
{
    if (isIdentity())
        return {};
    const QPointF center = m_cropRect.center();
    return QTransform()
        .translate(m_cropRect.width() / 2, m_cropRect.height() / 2)
        .rotateRadians(-m_rotation)
        .translate(-center.x(), -center.y());
}

static bool isProportion(QSizeF ratio) { return ratio.width() > 0 && ratio.height() > 0; }

static bool isSameProportion(QSizeF a, QSizeF b)
{
    const double first = a.width() * b.height(), second = b.width() * a.height();
    return std::abs(first - second) < 1e-5 * first; // typed ratios may have single precision
}

bool HWNCropDescription::cropRatio(QSizeF ratio, QSizeF isEqualToRatio, bool respectOrientation)
{
    if (!isProportion(ratio) || !isProportion(isEqualToRatio))
        return ratio == isEqualToRatio;
    return isSameProportion(ratio, isEqualToRatio)
        || (!respectOrientation && isSameProportion(ratio, isEqualToRatio.transposed()));
}
