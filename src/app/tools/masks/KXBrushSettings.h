#pragma once

#include "tools/KXBaseSettings.h"

inline constexpr char kKXBrushSettingsStateDidChangeNotification[]
    = "kKXBrushSettingsStateDidChangeNotification";
inline constexpr char kKXBrushSettingsShowMaskDidChangeNotification[]
    = "kKXBrushSettingsShowMaskDidChangeNotification";
inline constexpr char kKXBrushSettingsDidChangeNotification[]
    = "kKXBrushSettingsDidChangeNotification"; // radius, softness or opacity

// The brush that paints the mask of the edited layer. Observers of the model hear of its radius,
// its draw state and whether the mask shows.
class KXBrushSettings : public KXBaseSettings {
public:
    enum DrawState { Draw, Erase };

    DrawState drawState() const { return m_drawState; }
    void setDrawState(DrawState drawState); // announced each time
    bool isEraseBrush() const override { return (m_drawState == Erase) != isEraserUsed(); }

    bool showMask() const { return m_showMask; } // over the picture, while masks are edited
    void setShowMask(bool showMask);

    bool isBrushRadiusMin() const override { return int(brushRadius()) == sizeValues.min; }
    bool isBrushRadiusMax() const override { return int(brushRadius()) == sizeValues.max; }

private:
    void altDidChange() override; // turns drawing and erasing round while it is held
    void brushRadiusDidChange() override;
    void softnessDidChange() override;
    void opacityDidChange() override;

    DrawState m_drawState = Draw;
    bool m_showMask = false;
};
