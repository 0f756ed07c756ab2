#pragma once

#include <QPoint>
#include <QSizeF>
#include <QTransform>

#include <optional>

class KXLayer;

// How the picture of a layer lies: a rectangle that is moved, scaled, mirrored and turned. All of
// it means the picture as it is seen, upright and cropped, in its pixels, y up.
class TransformFrame {
public:
    static constexpr double leastSide = 1, largestSide = 99999; // the nearest one counts

    explicit TransformFrame(const KXLayer& layer); // with a picture of its own

    QSizeF size() const; // along its own sides
    double angle() const { return m_place.angle; } // degrees counter-clockwise, -180 to 180

    // Its middle stays where it is.
    void setSide(Qt::Orientation side, double length, bool keepsRatio);
    void setAngle(double degrees);
    void turnLeft() { setAngle(angle() + 90); }
    void flip(Qt::Orientation direction);

    void moveBy(QPointF way);
    // By the side or corner at x and y from -1 to 1. What lies opposite stays where it is; past it,
    // the picture is mirrored.
    void dragSide(QPoint side, QPointF way, bool keepsRatio);

    QTransform toCanvas() const; // from the square between -1 and 1, sides as above
    QTransform seenFromCanvas() const { return m_seenFromCanvas; }

    // For the layer: the very same one as at first when nothing has changed in the end.
    std::optional<QTransform> affineTransform() const;

private:
    struct Place {
        QPointF center;
        QSizeF size; // negative where it is mirrored
        double angle = 0;
        bool operator==(const Place&) const = default;
    };
    void scaleBy(QSizeF factors);

    std::optional<QTransform> m_firstTransform;
    QTransform m_squareFromLayer, m_seenFromCanvas;
    Place m_place, m_firstPlace;
};
