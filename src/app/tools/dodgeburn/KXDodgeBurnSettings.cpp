#include "tools/dodgeburn/KXDodgeBurnSettings.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"

void KXDodgeBurnSettings::setState(State state)
{
    if (m_state != state) {
        const double formerStrength = strength();
        m_state = state;
        m_brushes[Erase].strength = 100; // erasing begins at full strength each time
        if (strength() != formerStrength)
            postNotificationName(KXDodgeBurnStrengthDidChangeNotification, this);
    }
    postNotificationName(KXDodgeBurnStateDidChangeNotification, this);
    postNotificationName(KXCursorDidChangeNotification, this);
}

void KXDodgeBurnSettings::setBrushRadius(double brushRadius)
{
    if (kKXDodgeBurnBrushRadiusValues.move(m_brushes[m_state].radius, brushRadius))
        postNotificationName(KXCursorDidChangeNotification, this);
}

void KXDodgeBurnSettings::setStrength(double strength)
{
    if (kKXDodgeBurnStrengthValues.move(m_brushes[m_state].strength, strength))
        postNotificationName(KXDodgeBurnStrengthDidChangeNotification, this);
}

void KXDodgeBurnSettings::setSoftness(double softness)
{
    if (kKXDodgeBurnSoftnessValues.move(m_brushes[m_state].softness, softness))
        postNotificationName(KXCursorDidChangeNotification, this);
}

void KXDodgeBurnSettings::changeBrushRadiusWithStep(double step)
{
    setBrushRadius(kKXDodgeBurnBrushRadiusValues.clamped(brushRadius() + 6 * step));
}

void KXDodgeBurnSettings::changeStrengthWithStep(int step)
{
    if (m_state != Erase)
        setStrength(kKXDodgeBurnStrengthValues.clamped(strength() + 5 * step));
}

void KXDodgeBurnSettings::changeSoftnessWithStep(double step)
{
    setSoftness(kKXDodgeBurnSoftnessValues.clamped(softness() + 10 * step));
}
