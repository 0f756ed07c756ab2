#pragma once

#include "time/KXDelayedCall.h"
#include "tools/KXBaseSettings.h"

struct KXMouseEvent;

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
    bool isEraseBrush() const override { return (m_drawState == Erase) != m_tabletEraserActivated; }

    bool showMask() const { return m_showMask; } // over the picture, while masks are edited
    void setShowMask(bool showMask);

    bool isBrushRadiusMin() const override { return int(brushRadius()) == sizeValues.min; }
    bool isBrushRadiusMax() const override { return int(brushRadius()) == sizeValues.max; }

    // Alt and Ctrl turn drawing and erasing round while they are held. Many desktops keep Alt with
    // a click for themselves; Ctrl also begins commands, so it counts only after a while or with a
    // stroke.
    void flagsChanged(Qt::KeyboardModifiers modifiers) override;
    void proximityChanged(QPointingDevice::PointerType pointer, bool isEntering) override;
    // The press tells best which keys are held and which end of the pen paints.
    void strokeWillBegin(const KXMouseEvent& press);

private:
    void setTurnedRound(bool isTurnedRound);
    void brushRadiusDidChange() override;
    void softnessDidChange() override;
    void opacityDidChange() override;

    DrawState m_drawState = Draw;
    bool m_showMask = false;
    bool m_isTurnedRound = false; // by a key
    bool m_tabletEraserActivated = false;
    KXDelayedCall m_control;
};
