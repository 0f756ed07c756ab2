#include "tools/dodgeburn/KXDodgeBurnSettings.h"

#include "layers/KXMask.h"
#include "notifications/KXNotification.h"
#include "notifications/names.h"

// ---- the brushes

KXDodgeBurnSettings::KXDodgeBurnSettings()
    : KXBaseSettings(kKXDodgeBurnBrushRadiusValues, kKXDodgeBurnStrengthValues)
{
    use({});
}

void KXDodgeBurnSettings::use(const Brush& brush)
{
    setStrength(brush.strength);
    setBrushRadius(brush.radius);
    setSoftness(brush.softness);
}

void KXDodgeBurnSettings::setState(State state)
{
    if (m_state != state) {
        m_brushes[m_state] = brush();
        m_brushes[Erase].strength = 100; // erasing begins at full strength each time
        m_state = state;
        use(m_brushes[state]);
    }
    postNotificationName(KXDodgeBurnStateDidChangeNotification, this);
    postNotificationName(KXCursorDidChangeNotification, this);
}

void KXDodgeBurnSettings::resetSettings()
{
    use({.strength = m_state == Erase ? 100. : Brush().strength});
}

void KXDodgeBurnSettings::changeStrengthWithStep(double step)
{
    if (m_state != Erase)
        setStrength(kKXDodgeBurnStrengthValues.clamped(strength() + 5 * step));
}

bool KXDodgeBurnSettings::isMinWithShift() const
{
    return m_state == Erase || strength() == kKXDodgeBurnStrengthValues.min;
}

bool KXDodgeBurnSettings::isMaxWithShift() const
{
    return m_state == Erase || strength() == kKXDodgeBurnStrengthValues.max;
}

BrushCursorType KXDodgeBurnSettings::cursorType() const
{
    static constexpr BrushCursorType types[]{
        BrushCursorType::Plain, BrushCursorType::Paint, BrushCursorType::Erase};
    return types[m_state];
}

void KXDodgeBurnSettings::brushRadiusDidChange()
{
    postNotificationName(KXCursorDidChangeNotification, this);
}

void KXDodgeBurnSettings::opacityDidChange()
{
    postNotificationName(KXDodgeBurnStrengthDidChangeNotification, this);
}

// ---- the layers

KXLayer::Ref KXDodgeBurnSettings::dodgeBurnLayer() const
{
    const auto group = layer.lock();
    return group && !group->subLayers().empty() ? group->subLayers().back() : nullptr;
}

static void setColor(const KXLayer& layer, double gray)
{
    for (const auto& effect : layer.effects()) // none where a later version has other steps
        for (const auto& parameter : effect->parameters())
            parameter->setValue(parameter->identifier() == "A" ? 1 : gray);
}

void KXDodgeBurnSettings::prepareDodgeLayer()
{
    const auto group = layer.lock();
    const auto painted = dodgeBurnLayer();
    if (!painted)
        return;
    PictureChange change(group->owner(), PictureChange::Step{"Dodge & Burn"});
    if (const auto filter = group->parent())
        filter->setEnabled(true); // who paints wants to see it
    if (group->isEnabled() && painted->hasMask())
        return;
    setColor(*group->subLayers().front(), 1);
    setColor(*painted, 0);
    group->setBlendMode(KXBlendMode::blendModeWithIdentifier("Overlay"));
    painted->createMaskAndFillWith(0.5, true);
    painted->setMaskEnabled(true);
    group->setEnabled(true);
}
