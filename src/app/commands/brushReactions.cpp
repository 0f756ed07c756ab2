#include "commands/toolReactions.h"

#include "document/KXDocument.h"
#include "layers/KXBrushSettings.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/erase/KXEraseSettings.h"

namespace {

// The brush of the tool that is in use. What a tool doesn't have, or no tool, changes nothing and
// has no end.
struct ToolBrush {
    std::function<void(double steps)> changeRadius = [](double) {}, changeSoftness = [](double) {};
    std::function<void()> reset = [] {};
    bool isRadiusMin = false, isRadiusMax = false, isSoftnessMin = false, isSoftnessMax = false;
};

template <class Settings> ToolBrush brushWithSoftness(Settings* settings)
{
    return {
        .changeRadius = [=](double steps) { settings->changeBrushRadiusWithStep(steps); },
        .changeSoftness = [=](double steps) { settings->changeSoftnessWithStep(steps); },
        .isRadiusMin = settings->isBrushRadiusMin(),
        .isRadiusMax = settings->isBrushRadiusMax(),
        .isSoftnessMin = settings->isSoftnessMin(),
        .isSoftnessMax = settings->isSoftnessMax(),
    };
}

ToolBrush cloneBrush(KXCloneAndStampSettings* settings)
{
    return {
        .changeRadius = [=](double steps) { settings->changeCloneBrushRadiusWithStep(int(steps)); },
        .changeSoftness = [=](double steps) { settings->changeCloneSoftnessWithStep(int(steps)); },
        .reset = [=] { settings->resetSettings(); },
        .isRadiusMin = settings->isCloneBrushRadiusMin(),
        .isRadiusMax = settings->isCloneBrushRadiusMax(),
        .isSoftnessMin = settings->isCloneSoftnessMin(),
        .isSoftnessMax = settings->isCloneSoftnessMax(),
    };
}

ToolBrush eraseBrush(KXEraseSettings* settings)
{
    return {
        .changeRadius = [=](double steps) { settings->changeEraseBrushRadiusWithStep(int(steps)); },
        .reset = [=] { settings->resetSettings(); },
        .isRadiusMin = settings->isEraseBrushRadiusMin(),
        .isRadiusMax = settings->isEraseBrushRadiusMax(),
    };
}

ToolBrush brushInUse(KXDocument& document)
{
    KXAppStateService& state = *document.appState();
    switch (state.currentMode()) {
    case KXModeBrush: {
        ToolBrush brush = brushWithSoftness(state.settings<KXBrushSettings>());
        brush.reset = [settings = state.settings<KXBrushSettings>()] { settings->resetSettings(); };
        return brush;
    }
    case KXModeClone:
        return cloneBrush(state.settings<KXCloneAndStampSettings>());
    case KXModeErase:
        return eraseBrush(state.settings<KXEraseSettings>());
    case KXModeDodgeBurn: // its three brushes are not reset together
        if (const auto settings = state.effectSettings<KXDodgeBurnSettings>())
            return brushWithSoftness(settings.get());
        return {};
    default:
        return {};
    }
}

} // namespace

Reaction brushSize(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        brushInUse(document).changeRadius(numberOf(object, step));
    };
}

Reaction brushSoftness(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        brushInUse(document).changeSoftness(numberOf(object, step));
    };
}

void resetBrush(KXDocument& document, const QVariant&) { brushInUse(document).reset(); }

bool canEnlargeBrush(KXDocument& document, const QVariant&)
{
    return !brushInUse(document).isRadiusMax;
}

bool canReduceBrush(KXDocument& document, const QVariant&)
{
    return !brushInUse(document).isRadiusMin;
}

bool canSoftenBrush(KXDocument& document, const QVariant&)
{
    return !brushInUse(document).isSoftnessMax;
}

bool canHardenBrush(KXDocument& document, const QVariant&)
{
    return !brushInUse(document).isSoftnessMin;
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
