#pragma once

#include "crop/aspectRatios.h"

#include <QRectF>
#include <QTransform>
#include <QVariantMap>

// Crop rectangle, angle and ratio of a picture; a plain value. Canvas pixels, y up. The rectangle
// is turned by `rotation` (radians, counter-clockwise) about its center.
class HWNCropDescription {
public:
    HWNCropDescription() = default; // no rectangle, angle 0, ratio Original
    static HWNCropDescription descriptionForImageSize(QSizeF size); // the whole picture

    QRectF cropRect() const { return m_cropRect; }
    void setCropRect(QRectF rect) { m_cropRect = rect; }
    double rotation() const { return m_rotation; }
    void setRotation(double rotation) { m_rotation = rotation; }

    QSizeF imageSize() const { return m_imageSize; }
    void setImageSize(QSizeF size) { m_imageSize = size; }
    QSizeF aspectRatio() const { return m_aspectRatio; }
    void setAspectRatio(QSizeF ratio) { m_aspectRatio = ratio; }
    quint64 guidesType() const { return m_guidesType; } // 0 thirds, 1 golden ratio
    void setGuidesType(quint64 type) { m_guidesType = type; }

    // The angle is being dragged. Copies have it, the dictionary and equality don't.
    bool isAdjustingRotation() const { return m_isAdjustingRotation; }
    void setIsAdjustingRotation(bool isAdjusting) { m_isAdjustingRotation = isAdjusting; }

    void initWithDictionary(const QVariantMap& dictionary); // missing or damaged: as new
    QVariantMap cropDescriptionDictionary() const;
    bool operator==(const HWNCropDescription& other) const;

    bool isIdentity() const; // the whole picture at angle 0, also a new description
    QTransform appropriateAffineTransform() const; // canvas to cropped pixels

    // Compares proportions; 2x3 is 3x2 unless the orientation counts. Marks equal only themselves.
    static bool cropRatio(QSizeF ratio, QSizeF isEqualToRatio, bool respectOrientation = false);

private:
    QRectF m_cropRect;
    double m_rotation = 0;
    QSizeF m_imageSize{0, 0};
    QSizeF m_aspectRatio = KXAspectRatioOriginal;
    quint64 m_guidesType = 0;
    bool m_isAdjustingRotation = false;
};
