#pragma once

#include "sliders/SliderValues.h"
#include "tools/ToolBrush.h"

#include <QRectF>

inline constexpr char kKXEraseSettingsModeDidChangeNotification[]
    = "kKXEraseSettingsModeDidChangeNotification";
inline constexpr char kKXEraseSettingsHandModeDidChangeNotification[]
    = "kKXEraseSettingsHandModeDidChangeNotification";

inline constexpr SliderValues kKXEraseBrushSizeValues{20, 200, 20}; // of the diameter

// How the photographer marks what the erase tool shall remove from the picture.
class KXEraseSettings : public ToolBrush {
public:
    enum DrawMode {
        Idle, // the tool is not in use
        Brush,
        EraseBrush, // takes marks away
        Polygon,
    };

    DrawMode drawMode() const { return m_drawMode; }
    void setDrawMode(DrawMode drawMode);
    bool isEraseBrush() const { return (m_drawMode == EraseBrush) != m_tabletEraserActivated; }
    bool isHandMode() const { return m_handMode; } // while the space bar moves the picture
    void setHandMode(bool handMode);

    double brushRadius() const override { return m_brushRadius; }
    void setBrushRadius(double brushRadius);
    void changeBrushRadiusWithStep(double step) override; // 6 points each
    bool isBrushRadiusMin() const override
    {
        return 2 * m_brushRadius == kKXEraseBrushSizeValues.min;
    }
    bool isBrushRadiusMax() const override
    {
        return 2 * m_brushRadius == kKXEraseBrushSizeValues.max;
    }
    void resetSettings() override;

    // The visible part of the picture: its frame on the canvas, and its pixels in the cropped
    // picture. Null until the canvas has shown one.
    QRectF polygonRect() const { return m_polygonRect; }
    void setPolygonRect(QRectF polygonRect) { m_polygonRect = polygonRect; }
    QRectF visibleRegion() const { return m_visibleRegion; }
    void setVisibleRegion(QRectF visibleRegion) { m_visibleRegion = visibleRegion; }

    void flagsChanged(Qt::KeyboardModifiers modifiers) override; // swaps the two brushes
    void proximityChanged(QPointingDevice::PointerType pointer, bool isEntering) override;

private:
    bool hasBrush() const { return m_drawMode == Brush || m_drawMode == EraseBrush; }

    DrawMode m_drawMode = Idle;
    double m_brushRadius = kKXEraseBrushSizeValues.def / 2.0;
    QRectF m_polygonRect, m_visibleRegion;
    bool m_handMode = false;
    bool m_altPressed = false;
    bool m_tabletEraserActivated = false;
};
