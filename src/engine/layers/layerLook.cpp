#include "layers/KXLayer.h"

#include "layers/KXIPEffectsProvider.h"
#include "layers/KXWorkspace.h"
#include "layers/filters.h"

// The look and the workspace that gave a layer its filters.

void KXLayer::applyLook(const Refs& layers, const QString& uuid, LookAmount amount,
    const std::shared_ptr<KXWorkspace>& workspace)
{
    PictureChange change(owner(), step("Look", kKXImageProcessorSelectPreset));
    setWorkspace(nullptr);
    Refs filters = layers;
    const auto others = std::ranges::stable_partition(
        filters, [](const Ref& filter) { return filter->kind().isDevelopment; });
    developByLook(others.begin() == filters.begin() ? nullptr : filters.front());
    assign(change, &LayerState::savedLookAmount, amount.saved);
    replaceFilters({others.begin(), others.end()});
    if (workspace)
        showWorkspace(workspace);
    setEffectsAmount(amount.present);
    setPresetUUID(uuid);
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
    keepDevelopment();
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
