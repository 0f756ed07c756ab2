#include "commands/toolReactions.h"

#include "document/KXDocument.h"
#include "layers/KXBrushSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

Reaction brushSize(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        if (auto* brush = document.appState()->brushInUse())
            brush->changeBrushRadiusWithStep(int(numberOf(object, step)));
    };
}

Reaction brushSoftness(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        if (auto* brush = document.appState()->brushInUse())
            brush->changeSoftnessWithStep(int(numberOf(object, step)));
    };
}

void resetBrush(KXDocument& document, const QVariant&)
{
    if (auto* brush = document.appState()->brushInUse())
        brush->resetSettings();
}

Condition canChangeBrush(bool (ToolBrush::*isAtEnd)() const)
{
    return [=](KXDocument& document, const QVariant&) {
        const auto* brush = document.appState()->brushInUse();
        return brush && !(brush->*isAtEnd)();
    };
}

void changeBrushOpacity(KXDocument& document, const QVariant& step)
{
    document.appState()->settings<KXBrushSettings>()->changeOpacityWithStep(numberOf(step, 1));
}

void applyBrush(KXDocument& document, const QVariant&)
{
    if (const auto processor = document.imageProcessor())
        processor->setEditedLayer(nullptr);
}

Reaction brushState(int drawState)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->settings<KXBrushSettings>()->setDrawState(
            KXBrushSettings::DrawState(drawState));
    };
}

void changeBrushState(KXDocument& document, const QVariant& object)
{
    const bool draws
        = document.appState()->settings<KXBrushSettings>()->drawState() == KXBrushSettings::Draw;
    brushState(draws ? KXBrushSettings::Erase : KXBrushSettings::Draw)(document, object);
}

void dodgeBurnLightenDarken(KXDocument& document, const QVariant&)
{
    const auto settings = document.appState()->effectSettings<KXDodgeBurnSettings>();
    if (settings && settings->state() != KXDodgeBurnSettings::Erase)
        settings->setState(settings->state() == KXDodgeBurnSettings::Dodge
                ? KXDodgeBurnSettings::Burn
                : KXDodgeBurnSettings::Dodge);
}
