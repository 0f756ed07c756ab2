#pragma once

#include "crop/aspectRatios.h"

#include <QRectF>

#include <optional>

// A crop rectangle while it is dragged. Changes are measured along its own sides and take effect
// together, whatever their order, when it is brought into the picture.
class PSRect {
public:
    // What stays in place while the size changes. A corner lets width and height lead a ratio
    // together, an edge the side that is dragged. The center moves where the picture has no room.
    enum Anchor {
        BottomLeft,
        TopLeft,
        TopRight,
        BottomRight,
        LeftEdge,
        TopEdge,
        RightEdge,
        BottomEdge,
        CenterWidthLeads,
        CenterHeightLeads,
        Moved, // at the start: the whole rectangle moves, and a ratio is cut out of its size
    };

    static PSRect rectWithCGRect(QRectF rect, QSizeF aspectRatio);

    // Radians, counter-clockwise about the center.
    void setRotation(double rotation) { m_rotation = rotation; }
    void setAnchorPoint(int anchor);
    void addTranslation(double dx, double dy) { m_translation += QPointF(dx, dy); }
    void addOffset(double dx, double dy) { m_offset += QSizeF(dx, dy); } // to width and height

    // Afterwards the turned rectangle lies in this one, has its ratio and at least this size.
    void constrainByRect(QRectF rect, QSizeF minSide);

    void getCGRect(QRectF& rect, double& rotation) const;

private:
    bool isHeld() const { return m_anchor < CenterWidthLeads; } // at a corner or an edge
    QPointF centerForSize(QSizeF size) const;
    QSizeF inRatio(QSizeF size, double ratio) const;
    std::optional<QPointF> heldCenter(QRectF bounds, QSizeF size, bool maySlide) const;
    QSizeF heldSize(QRectF bounds, QSizeF wanted, double ratio) const;
    QSizeF largestHeld(QRectF bounds, QSizeF from, QSizeF to, bool maySlide) const;

    QRectF m_rect;
    QSizeF m_aspectRatio;
    double m_rotation = 0;
    int m_anchor = Moved;
    QPointF m_translation;
    QSizeF m_offset{0, 0};
};
