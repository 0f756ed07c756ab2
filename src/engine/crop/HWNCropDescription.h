#pragma once

#include <QRectF>
#include <QTransform>
#include <QVariantMap>

#include <memory>

// Crop rectangle, angle and ratio of a picture; a plain value. Canvas pixels, y up. The rectangle
// is turned by `rotation` (radians, counter-clockwise) about its center.
class HWNCropDescription {
public:
    HWNCropDescription() = default; // no rectangle, angle 0, ratio Original
    static HWNCropDescription descriptionForImageSize(QSizeF size); // the whole picture
    static HWNCropDescription originalDescriptionForImageSize(QSizeF size);

    QRectF cropRect() const { return m_cropRect; }
    void setCropRect(QRectF rect) { m_cropRect = rect; }
    double rotation() const { return m_rotation; }
    void setRotation(double rotation) { m_rotation = rotation; }

    bool isIdentity() const; // the whole picture at angle 0, also a new description
    QTransform appropriateAffineTransform() const; // canvas to cropped pixels

private:
    QRectF m_cropRect;
    double m_rotation = 0;
};
