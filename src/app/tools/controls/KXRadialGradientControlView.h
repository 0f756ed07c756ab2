#pragma once

#include "tools/controls/CanvasControl.h"

struct FocusArea {
    double tilt = 0; // counter-clockwise
    double innerRadius = 0.2, outerRadius = 0.4; // along the first axis, in shorter sides
    double aspectRatio = 1; // of the second axis to the first one
    QPointF relativeOrigin{0.5, 0.5};
    bool isInverted = false;
};

// Two ovals between which something fades: it is full inside the inner one, or inverted outside the
// outer one. A drag draws them around the press; then their inside moves them, what lies outside or
// on their axes turns them, and their lines and handles change their size.
class KXRadialGradientControlView : public CanvasControl {
public:
    using CanvasControl::CanvasControl;

    FocusArea area;

    void reset() override;
    void invert(); // told when there is something to invert

    // Steps of keys, in points and radians as seen. Without ovals they begin in the middle.
    void changeSize(double step);
    void changeFeather(double step);
    void changeHeight(double step);
    void changeWidth(double step);
    void turnClockwise(double angle);
    void moveBy(QPointF way);

private:
    enum class Part {
        NewOvals,
        Inside,
        Outside,
        InnerSide, // handles: left and right
        OuterSide,
        InnerEnd, // top and bottom
        OuterEnd,
        InnerLine,
        OuterLine,
    };
    struct Ovals { // in the view
        QPointF center;
        double inner = 0, outer = 0; // radii along the first axis
        double aspectRatio = 1; // of the second axis to the first one
        QPointF axis{1, 0}; // of length 1

        QTransform fromAxes() const; // from the center, along the axes
        double radiusThrough(QPointF place) const; // of such an oval
        void scaleTo(double innerRadius);
        void widenTo(double innerRadius); // and stay as high
    };

    void hold(QPointF press) override;
    bool dragTo(QPointF point) override;
    QCursor cursorOver(QPointF point) const override;
    void paintShape(QPainter& painter) const override;

    Ovals ovals() const;
    void setOvals(const Ovals& ovals);
    void change(const std::function<void(Ovals&)>& change);
    Part partAt(QPointF point) const;
    Ovals resized(QPointF point) const;

    Part m_held = Part::Outside;
    Ovals m_before; // at the press
};
