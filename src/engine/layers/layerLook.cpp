#include "layers/KXLayer.h"

#include "layers/KXIPEffectsProvider.h"
#include "layers/KXWorkspace.h"
#include "layers/filters.h"

// The look and the workspace that gave a layer its filters.

void KXLayer::applyLook(const Refs& layers, const QString& uuid, double effectsAmount,
    const std::shared_ptr<KXWorkspace>& workspace)
{
    PictureChange change(owner(), step("Look", kKXImageProcessorSelectPreset));
    setWorkspace(nullptr);
    Refs filters = layers;
    const auto others = std::ranges::stable_partition(
        filters, [](const Ref& filter) { return filter->kind().isDevelopment; });
    developByLook(others.begin() == filters.begin() ? nullptr : filters.front());
    replaceFilters({others.begin(), others.end()});
    if (workspace)
        showWorkspace(workspace);
    setEffectsAmount(effectsAmount);
    setPresetUUID(uuid);
}

static EffectValues::Value valueOf(const KXImageEffect& effect, const std::string& identifier)
{
    const auto& values = effect.state()->values.all();
    const auto found = std::ranges::find(values, identifier, &EffectValues::Value::identifier);
    return found == values.end() ? EffectValues::Value() : *found;
}

// Also once they were stored, whatever the copy of their file is called now.
static bool isSame(const EffectValues::Value& a, const EffectValues::Value& b)
{
    return a.value == b.value && a.dataType == b.dataType && a.data == b.data;
}

// What the look names, in place of the present values.
static std::vector<ValueOfLook> takeValues(const KXImageEffect& ofLook, KXImageEffect& effect)
{
    std::vector<EffectValues::Value> values;
    std::vector<ValueOfLook> taken;
    for (const auto& parameter : ofLook.parameters())
        if (parameter->isNamedByLook()) {
            values.push_back(valueOf(ofLook, parameter->identifier().toStdString()));
            taken.push_back(
                {effect.idForPreset(), valueOf(effect, values.back().identifier), values.back()});
        }
    effect.restoreValues(values);
    for (ValueOfLook& value : taken) // within the range of the photograph
        value.given = valueOf(effect, value.given.identifier);
    return taken;
}

// A null filter: the look has no development.
void KXLayer::developByLook(const Ref& filter)
{
    if (!filter && m_state.developedByLook.empty())
        return;
    const Ref development = developLayer();
    if (!development)
        return;
    PictureChange change(owner());
    for (const auto& [identifier, before, given] : m_state.developedByLook)
        if (const auto effect = development->effectWithPresetId(identifier);
            effect && isSame(valueOf(*effect, given.identifier), given)) // else changed since
            effect->restoreValues({before});

    std::vector<ValueOfLook> taken;
    for (const Ref& step : filter ? filter->subLayers() : Refs())
        for (const auto& ofLook : step->effects())
            if (const auto effect = development->effectWithPresetId(ofLook->idForPreset()))
                std::ranges::move(takeValues(*ofLook, *effect), std::back_inserter(taken));
    assign(change, &LayerState::developedByLook, taken);
}

void KXLayer::setPresetUUID(const QString& uuid)
{
    PictureChange change(owner(), PictureChange::Step{{}, {}, {}, false});
    if (assign(change, &LayerState::presetUUID, uuid) && uuid.isEmpty())
        post(change, KXLayerPresetDidReset);
    if (!uuid.isEmpty()) // also to the same: the look was applied again
        post(change, KXLayerPresetDidSet);
}

// Nothing of it is left, so it can be chosen again. Its strength would weaken what comes next.
void KXLayer::forgetLook()
{
    setEffectsAmount(1);
    setPresetUUID({});
}

void KXLayer::setWorkspace(const std::shared_ptr<KXWorkspace>& workspace)
{
    PictureChange change(owner(), step("Workspace", KXLayerDidChangeSublayersNotification));
    assign(
        change, &LayerState::workspaceIdentifier, workspace ? workspace->identifier() : QString());
    if (workspace) {
        replaceFilters(filtersOf(*workspace));
        developByLook(nullptr);
        forgetLook();
    }
    post(change, KXLayerWorkspaceDidChangeNotification);
}

void KXLayer::showWorkspace(const std::shared_ptr<KXWorkspace>& workspace)
{
    PictureChange change(owner(), step("Workspace", KXLayerDidChangeSublayersNotification));
    Refs filters; // at first those that do something: their order is part of the picture
    std::ranges::copy_if(m_subLayers, std::back_inserter(filters), &KXLayer::canReset);
    auto place = filters.begin();
    for (const Ref& filter : filtersOf(*workspace)) {
        const auto placeIn = [&](Refs& layers) {
            return std::ranges::find(layers, filter->identifier(), &KXLayer::identifier);
        };
        const auto present = placeIn(m_subLayers), listed = placeIn(filters);
        if (listed == filters.end())
            place = filters.insert(place, present == m_subLayers.end() ? filter : *present);
        else
            place = listed;
        ++place;
    }
    replaceFilters(filters);
    assign(change, &LayerState::workspaceIdentifier, workspace->identifier());
    post(change, KXLayerWorkspaceDidChangeNotification);
}

KXLayer::Refs KXLayer::filtersOf(const KXWorkspace& workspace)
{
    Refs filters;
    for (const QString& identifier : workspace.filters()) {
        const FilterKind* kind = filterKind(identifier);
        if (!kind || kind->isDevelopment)
            continue;
        filters.push_back(
            KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
                identifier, shared_from_this()));
        if (!kind->isNeutral) // such a filter would change the picture at once
            filters.back()->setEnabled(false);
    }
    return filters;
}
