#pragma once

#include "tools/KXBaseSettings.h"

inline constexpr char KXCloneAndStampBrushRadiusDidChange[] = "KXCloneAndStampBrushRadiusDidChange";
inline constexpr char KXCloneAndStampSoftnessDidChange[] = "KXCloneAndStampSoftnessDidChange";
inline constexpr char KXCloneAndStampOpacityDidChange[] = "KXCloneAndStampOpacityDidChange";
inline constexpr char KXCloneAndStampEraseModeDidChange[] = "KXCloneAndStampEraseModeDidChange";
inline constexpr char KXCloneAndStampHandModeDidChange[] = "KXCloneAndStampHandModeDidChange";
inline constexpr char KXCloneAndStampDidApply[] = "KXCloneAndStampDidApply";

// The brush that copies one place of the picture to another.
class KXCloneAndStampSettings : public KXBaseSettings {
public:
    bool isEraseMode() const { return m_eraseMode; } // strokes take away what was cloned
    void setEraseMode(bool eraseMode);
    bool isEraseBrush() const override { return m_eraseMode; }

    bool isHandMode() const { return m_temporaryHandMode; } // while the space bar moves the picture
    void setTemporaryHandMode(bool temporaryHandMode);

    void apply(); // asks the canvas to keep what was cloned and to leave the tool

private:
    void brushRadiusDidChange() override;
    void softnessDidChange() override;
    void opacityDidChange() override;

    bool m_eraseMode = false;
    bool m_temporaryHandMode = false;
};
