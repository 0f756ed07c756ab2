#include "layers/KXLayer.h"

#include "layers/KXMask.h"

// How a layer gives and takes back snapshots of itself.

LayerState::Ref KXLayer::snapshot() const
{
    LayerState state = m_state;
    state.mask = m_mask->state();
    for (const auto& effect : m_effects)
        state.effects.push_back(effect->state());
    for (const Ref& subLayer : m_subLayers)
        state.subLayers.push_back(subLayer->snapshot());
    if (!m_snapshot || *m_snapshot != state)
        m_snapshot = std::make_shared<LayerState>(std::move(state));
    return m_snapshot;
}

void KXLayer::restore(const LayerState::Ref& state)
{
    if (state == snapshot())
        return;
    PictureChange change(owner());
    assign(change, &LayerState::source, state->source,
        state->source ? KXLayerDidAddTextureNotification : KXLayerDidDeleteTextureNotification);
    const bool wasMaskEnabled = maskEnabled();
    m_mask->restore(state->mask);
    if (maskEnabled() != wasMaskEnabled)
        post(change, KXLayerMaskDidChangeEnabledStateNotification);
    restoreEffects(change, *state);
    restoreSubLayers(change, *state);
    restoreAppearance(change, *state);
    restorePlace(change, *state);
    m_snapshot = state;
}

void KXLayer::restoreAppearance(PictureChange& change, const LayerState& state)
{
    assign(change, &LayerState::name, state.name, kKXLayerDidChangeNameNotification);
    assign(change, &LayerState::isEnabled, state.isEnabled, kKXImageLayerEnableStateDidChange);
    assign(change, &LayerState::amount, state.amount, kKXImageLayerAmountDidChange);
    assign(change, &LayerState::effectsAmount, state.effectsAmount,
        kKXImageLayerEffectsAmountDidChange);
    assign(change, &LayerState::blendMode, state.blendMode, kKXImageLayerBlendModeDidChange);
    assign(change, &LayerState::blendModeModified, state.blendModeModified,
        kKXLayerDidUpdateStateNotification);
    if (assign(change, &LayerState::isHidden, state.isHidden) && m_parent)
        m_parent->postSubLayers(change);
    assign(change, &LayerState::unknown, state.unknown);
    assign(change, &LayerState::presetUUID, state.presetUUID,
        state.presetUUID.isEmpty() ? KXLayerPresetDidReset : KXLayerPresetDidSet);
    assign(change, &LayerState::developedByLook, state.developedByLook);
    assign(change, &LayerState::savedLookAmount, state.savedLookAmount);
    assign(change, &LayerState::openedLens, state.openedLens);
    assign(change, &LayerState::workspaceIdentifier, state.workspaceIdentifier,
        KXLayerWorkspaceDidChangeNotification);
}

void KXLayer::restorePlace(PictureChange& change, const LayerState& state)
{
    assign(change, &LayerState::isAdjustmentLayer, state.isAdjustmentLayer);
    assign(change, &LayerState::worksAtOutputSize, state.worksAtOutputSize);
    assign(change, &LayerState::textureName, state.textureName);
    assign(change, &LayerState::isTextureUpright, state.isTextureUpright);
    assign(change, &LayerState::textureScaleMode, state.textureScaleMode,
        kKXLayerDidChangeScaleTextureNotification);
    assign(change, &LayerState::affineTransform, state.affineTransform,
        kKXLayerDidChangeTransformNotification);
}

void KXLayer::restoreEffects(PictureChange& change, const LayerState& state)
{
    const auto present = std::exchange(m_effects, {});
    for (const auto& effectState : state.effects) {
        const auto found = std::find_if(present.begin(), present.end(), [&](const auto& effect) {
            return effect->identifier() == effectState->kind->identifier;
        });
        if (found == present.end())
            addEffect(*effectState->kind, pictureInfo());
        else
            m_effects.push_back(*found);
        m_effects.back()->restore(effectState);
    }
    if (m_effects != present)
        post(change, KXEffectListDidChangeSublayersNotification);
}

void KXLayer::restoreSubLayers(PictureChange& change, const LayerState& state)
{
    Refs layers;
    for (const LayerState::Ref& subLayer : state.subLayers) {
        const auto found = std::find_if(m_subLayers.begin(), m_subLayers.end(),
            [&](const Ref& layer) { return layer->id() == subLayer->id; });
        if (found == m_subLayers.end())
            layers.push_back(std::make_shared<KXLayer>(subLayer, pictureInfo()));
        else
            layers.push_back(*found);
    }
    if (layers != m_subLayers) {
        setSubLayers(change, layers);
        postSubLayers(change);
    }
    for (size_t i = 0; i < layers.size(); ++i)
        layers[i]->restore(state.subLayers[i]);
}
