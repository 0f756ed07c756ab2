#include "commands/toolReactions.h"

#include "commands/KXUIReaction.h"
#include "commands/editReactions.h"
#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "effects/KXActiveFilterModel.h"
#include "notifications/KXNotification.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

double numberOf(const QVariant& object, double otherwise)
{
    const bool isNumber = object.typeId() != QMetaType::QString && object.canConvert<double>();
    const double number = isNumber ? object.toDouble() : otherwise;
    return std::isnan(number) ? otherwise : std::clamp(number, -1e6, 1e6); // tools count in int
}

// ---- the end of a tool

static const QList<quint64> maskModes{KXModeBrush, KXModeGradient, KXModeRadial};

// Back to the latest tool; where it can't edit the mask, to the hand.
static void leaveEffect(KXDocument& document, bool canEditMask)
{
    const quint64 tool = document.appState()->modeService().navigationMode();
    document.appState()->transitStartWithRelease(
        maskModes.contains(tool) && !canEditMask ? quint64(KXModeHand) : tool);
}

void applyTool(KXDocument& document, const QVariant&)
{
    document.appState()->onSubbarApplyOrCancel(true);
}

// The hand has nothing to end, so that its keys are free for the focused control.
bool isToolInUse(KXDocument& document, const QVariant&)
{
    return document.appState()->currentMode() != KXModeHand;
}

void enterReaction(KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    switch (document.appState()->currentMode()) {
    case KXModeBiColor:
    case KXModeDodgeBurn:
    case KXModeAdjGradient:
        return leaveEffect(
            document, processor && processor->activeLayer() != processor->initialLayer());
    case KXModeFilterLensCorrection:
    case KXModeFilterTransform:
    case KXModeGradient:
    case KXModeRadial:
        document.appState()->transitRevert();
        return;
    case KXModeHDRMerge:
        return postNotificationName(kKXCreateHDRNotification, &document);
    case KXModeBrush:
        document.reaction()->reactionMark(KXUIIdBrushApply);
        return;
    default:
        applyTool(document, object);
    }
}

void escReaction(KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    switch (document.appState()->currentMode()) {
    case KXModeVingette:
    case KXModePipette:
    case KXModeSunLightRays:
        return leaveEffect(
            document, processor && processor->canEditLayer(processor->activeLayer()));
    case KXModeHDRMerge:
        document.reaction()->reactionMark(KXUIIdCancelHDR);
        return;
    case KXModeDenoise:
        return;
    default:
        enterReaction(document, object);
    }
}

void backspaceReaction(KXDocument& document, const QVariant& object)
{
    if (document.appState()->isCurrentMode(maskModes
            + QList<quint64>{KXModeBiColor, KXModeDodgeBurn, KXModeAdjGradient,
                KXModeFilterLensCorrection, KXModeFilterTransform}))
        resetReaction(document, object);
}

void doneReaction(KXDocument& document, const QVariant& object)
{
    const auto state = document.appState();
    if (state->isCurrentMode({KXModeGradient, KXModeRadial})) // Return gives a gradient up
        applyTool(document, object);
    else if (state->isCurrentMode({KXModeBrush, KXModeBiColor, KXModeDodgeBurn, KXModeAdjGradient,
                 KXModeFilterLensCorrection, KXModeFilterTransform}))
        enterReaction(document, object);
}

// Perspective is the last group of the develop filter, lens correction the first.
static void resetGeometry(const std::shared_ptr<KXImageProcessor>& processor, bool isPerspective)
{
    const auto layer = processor ? processor->activeLayer() : nullptr;
    if (!layer || !layer->isLayerWithLens())
        return;
    const auto groups = layer->developLayer()->effects().front()->groups();
    if (groups.empty())
        return;
    for (const auto& parameter : (isPerspective ? groups.back() : groups.front())->parameters)
        parameter->reset();
}

void resetReaction(KXDocument& document, const QVariant&)
{
    const auto state = document.appState();
    const auto resetFilterOf = [&](const auto& part) {
        if (const auto layer = part ? part->parent() : nullptr)
            resetFilter(document, QVariant::fromValue(layer));
    };
    switch (state->currentMode()) {
    case KXModeBrush:
    case KXModeGradient:
    case KXModeRadial:
        return postNotificationName(kKXResetToInitialMaskNotification, state);
    case KXModeCrop:
        return postNotificationName(kKXCropResetNotification, state);
    case KXModeBiColor:
    case KXModeAdjGradient:
        return resetFilterOf(state->settings<KXActiveFilterModel>()->topBottomEffect.lock());
    case KXModeDodgeBurn:
        if (const auto settings = state->effectSettings<KXDodgeBurnSettings>())
            resetFilterOf(settings->dodgeBurnLayer.lock());
        return;
    case KXModeFilterLensCorrection:
    case KXModeFilterTransform:
        return resetGeometry(
            document.imageProcessor(), state->currentMode() == KXModeFilterTransform);
    default:
        return;
    }
}
