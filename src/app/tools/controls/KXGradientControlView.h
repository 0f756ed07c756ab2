#pragma once

#include "tools/controls/CanvasControl.h"

// Three parallel lines between which something fades: it is full beyond one outer line, gone beyond
// the other. A drag draws them from the full side on; then the middle moves them, the line through
// it turns them, and each outer line can be pulled away from the other one.
class KXGradientControlView : public CanvasControl {
public:
    using CanvasControl::CanvasControl;

    QPointF relativeOrigin{0.5, 0.5}; // of the middle
    double relativeHeight = 0; // from there to an outer line, to the height of the frame
    double tilt = 0; // towards the full side, clockwise from up

    // Steps of keys, in points and radians as seen. Without lines they begin in the middle.
    void changeSize(double step);
    void turnClockwise(double angle);
    void moveBy(QPointF way);

private:
    enum class Part { Nothing, NewLines, Middle, MiddleLine, FullLine, EmptyLine };
    struct Lines { // in the view
        QPointF middle;
        double height = 0; // from there to an outer line
        QPointF towardsFull{0, 1}; // of length 1
    };

    void hold(QPointF press) override;
    bool dragTo(QPointF point) override;
    QCursor cursorOver(QPointF point) const override;
    void paintShape(QPainter& painter) const override;

    Lines lines() const;
    void setLines(const Lines& lines);
    void change(const std::function<void(Lines&)>& change);
    Part partAt(QPointF point) const;
    Lines stretched(double way, double side) const;

    Part m_held = Part::Nothing;
    Lines m_before; // at the press
};
