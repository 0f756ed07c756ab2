#pragma once

#include "crop/HWNCropDescription.h"
#include "crop/PSRect.h"

#include <QPoint>

// The frame of a crop while it is drawn. Sizes, ratios, sides and ways mean the picture as it is
// seen, y up, whatever its orientation.
//
// Each change leaves it in the photograph, in its ratio and with enough pixels on each side.
// What has no room for that changes nothing. Until then a stored crop stays as it is, else applying
// it again would move its pixels. Angle and ratio are taken out of the frame as it was drawn or
// typed last: whoever tries some of them loses nothing of it.
class CropFrame {
public:
    static constexpr int leastSide = 50; // photographs have at least as much

    CropFrame(const HWNCropDescription& crop, QSizeF photographSize, int orientation);

    const HWNCropDescription& crop() const { return m_crop; }
    void setOrientation(int orientation) { m_orientation = orientation; }

    // Pixels of the cropped picture, and of all of it.
    QSizeF size() const { return asSeen(m_crop.cropRect().size()); }
    QSizeF photographSize() const { return asSeen(m_crop.imageSize()); }
    void setSize(QSizeF size); // if only one side is new, the other one follows the ratio
    void setWholeSize(); // as large as angle and ratio allow

    double angle() const; // radians, by which the photograph lies turned clockwise
    void setAngle(double angle); // up to 45° to both sides
    bool isTurning() const { return m_crop.isAdjustingRotation(); }
    void setTurning(bool isTurning) { m_crop.setIsAdjustingRotation(isTurning); }

    QSizeF aspectRatio() const; // may be one of the marks
    void setAspectRatio(QSizeF ratio);
    void setGuidesType(quint64 type) { m_crop.setGuidesType(type); }

    void moveBy(QPointF way); // pixels, over the photograph
    void dragSide(QPoint side, QPointF way); // the side or corner at x and y from -1 to 1
    void reset(); // all of the photograph, upright; the guides stay

private:
    QSizeF asSeen(QSizeF stored) const { return m_orientation > 4 ? stored.transposed() : stored; }
    QPointF asStored(QPointF way) const;
    double proportion(QSizeF ratio) const;
    static bool hasProportion(QSizeF size, double proportion);
    PSRect rectFrom(QRectF start, QSizeF ratio) const;
    void draw(const PSRect& rect);
    void derive(double rotation, QSizeF ratio);
    bool take(PSRect rect);

    HWNCropDescription m_crop;
    QRectF m_drawn; // what angle and ratio are taken out of
    int m_orientation;
};
