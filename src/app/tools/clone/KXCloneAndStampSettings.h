#pragma once

#include "tools/KXBaseSettings.h"

inline constexpr char KXCloneAndStampBrushRadiusDidChange[] = "KXCloneAndStampBrushRadiusDidChange";
inline constexpr char KXCloneAndStampSoftnessDidChange[] = "KXCloneAndStampSoftnessDidChange";
inline constexpr char KXCloneAndStampOpacityDidChange[] = "KXCloneAndStampOpacityDidChange";
inline constexpr char KXCloneAndStampEraseModeDidChange[] = "KXCloneAndStampEraseModeDidChange";
inline constexpr char KXCloneAndStampSourceKeyDidChange[] = "KXCloneAndStampSourceKeyDidChange";

// The brush that copies one place of the picture to another.
class KXCloneAndStampSettings : public KXBaseSettings {
public:
    bool isEraseMode() const { return m_eraseMode; } // strokes take away what was cloned
    void setEraseMode(bool eraseMode);
    bool isEraseBrush() const override { return m_eraseMode != isEraserUsed(); }

    bool choosesSource() const { return isAltHeld(); } // instead of painting

private:
    void altDidChange() override;
    void brushRadiusDidChange() override;
    void softnessDidChange() override;
    void opacityDidChange() override;

    bool m_eraseMode = false;
};
