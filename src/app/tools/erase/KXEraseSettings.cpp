#include "tools/erase/KXEraseSettings.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"

#include <utility>

static constexpr SliderValues markerRadius{kKXEraseBrushSizeValues.min / 2,
    kKXEraseBrushSizeValues.max / 2, kKXEraseBrushSizeValues.def / 2};

KXEraseSettings::KXEraseSettings()
    : KXBaseSettings(markerRadius)
{
    setSoftness(0);
}

KXEraseSettings::DrawMode KXEraseSettings::drawMode() const
{
    if (!isAltHeld() || m_drawMode == Idle || m_drawMode == Polygon)
        return m_drawMode;
    return m_drawMode == Brush ? EraseBrush : Brush;
}

void KXEraseSettings::setDrawMode(DrawMode drawMode)
{
    if (std::exchange(m_drawMode, drawMode) == drawMode)
        return;
    postNotificationName(kKXEraseSettingsModeDidChangeNotification, this);
    postNotificationName(KXCursorDidChangeNotification);
}

void KXEraseSettings::altDidChange()
{
    postNotificationName(kKXEraseSettingsModeDidChangeNotification, this);
}

void KXEraseSettings::setHandMode(bool handMode)
{
    if (std::exchange(m_handMode, handMode) != handMode)
        postNotificationName(kKXEraseSettingsHandModeDidChangeNotification, this);
}

void KXEraseSettings::brushRadiusDidChange()
{
    postNotificationName(KXCursorDidChangeNotification, this);
}

void KXEraseSettings::erase() { postNotificationName(KXEraseSettingsWantErasing, this); }

void KXEraseSettings::clear() { postNotificationName(KXEraseSettingsWantNoMarks, this); }
