#include "develop/lensTools.h"
#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "tables/ToolKind.h"

std::shared_ptr<const KXEffectParametersGroup> lensGroup(KXDocument& document, quint64 mode)
{
    if (!belongsTo(mode, ModeFamily::Lens))
        return nullptr;
    const auto picture = document.imageProcessor();
    const auto layer = picture ? picture->activeLayer() : nullptr;
    const auto development = layer ? layer->developLayer() : nullptr;
    if (!development)
        return nullptr;
    const auto& groups = development->effects().front()->groups();
    return mode == KXModeFilterTransform ? groups.back() : groups.front();
}

static void resetGroup(KXDocument& document)
{
    const auto group = lensGroup(document, document.appState()->toMode());
    if (!group || std::ranges::none_of(group->parameters, &KXEffectParameter::hasChanges))
        return;
    QStringList identifiers;
    for (const auto& parameter : group->parameters)
        identifiers << parameter->identifier();
    document.pictureHistory()->registerHistoryWithActionName(group->name + ": Reset");
    group->parameters.front()->parent()->resetParamsWithIdentifiers(identifiers);
}

static Reaction toggleMode(quint64 mode)
{
    return [=](KXDocument& document, const QVariant&) {
        const auto state = document.appState();
        if (state->isToMode({mode}))
            state->transitRevert();
        else
            state->transitStartWithRelease(mode);
    };
}

// Lines of a layer without a picture can't be bent.
static bool hasPicture(KXDocument& document, const QVariant&)
{
    const auto picture = document.imageProcessor();
    const auto layer = picture ? picture->activeLayer() : nullptr;
    return layer && layer->isLayerWithLens();
}

static const bool hasLens = registerTool({
    .mode = KXModeFilterLensCorrection,
    .command = {COMMAND(KXUIIdSpecialFilterLensCorrection), .title = "Lens Correction",
        .reaction = toggleMode(KXModeFilterLensCorrection), .isPossible = hasPicture},
    .onReset = resetGroup,
});

static const bool hasTransform = registerTool({
    .mode = KXModeFilterTransform,
    .command = {COMMAND(KXUIIdSpecialFilterTransform), .title = "Transform",
        .reaction = toggleMode(KXModeFilterTransform), .isPossible = hasPicture},
    .onReset = resetGroup,
});
