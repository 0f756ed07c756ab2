#include "layers/KXLayer.h"

#include "layers/KXMask.h"
#include "layers/LayerOwner.h"
#include "layers/filters.h"
#include "picturefiles/Source.h"

#include <QRandomGenerator>

KXLayer::KXLayer(const LayerState::Ref& state, const PictureInfo& picture)
    : m_mask(std::make_shared<KXMask>(state ? *state->mask : MaskState(), this))
{
    if (!state) {
        m_state.id = QRandomGenerator::global()->generate64();
        return;
    }
    m_state = *state;
    m_state.mask = nullptr;
    m_state.effects.clear();
    m_state.subLayers.clear();
    m_mask->restore(state->mask); // the same object
    const PictureInfo& info = state->source ? state->source->info() : picture;
    for (const auto& effect : state->effects) {
        const auto& added = addEffect(*effect->kind, info);
        added->m_layer = nullptr; // an unfinished layer can't tell of changes
        added->restore(effect);
        added->m_layer = this;
    }
    for (const LayerState::Ref& subLayer : state->subLayers) {
        m_subLayers.push_back(std::make_shared<KXLayer>(subLayer, info));
        adopt(m_subLayers.back());
    }
    m_hadChanges = hasChanges();
    m_snapshot = state;
}

// Some effects have forms for certain pictures, with the same values under the same stable name.
static const EffectKind& formOf(
    const QString& effect, const FilterKind& filter, const PictureInfo& picture)
{
    QString form = effect;
    if (picture.isRaw && filter.hasRawEffects)
        form.replace("VQRL", "VQRLRaw");
    const EffectKind* kind
        = picture.isMerged || picture.isToneMapped ? effectKind(form + "HDR") : nullptr;
    if (!kind)
        kind = effectKind(form);
    Q_ASSERT_X(kind, "filters.cpp", qPrintable(form));
    return *kind;
}

KXLayer::KXLayer(const FilterKind& kind, const Refs& subLayers, const PictureInfo& picture)
    : KXLayer()
{
    m_state.identifier = kind.identifier;
    m_state.name = picture.isRaw && !kind.rawName.isEmpty() ? kind.rawName : kind.name;
    m_state.isEnabled = kind.startsEnabled;
    m_state.isAdjustmentLayer = true;
    for (const QString& effect : kind.effects)
        addEffect(formOf(effect, kind, picture), picture);
    m_subLayers = subLayers;
    for (const Ref& subLayer : subLayers)
        adopt(subLayer);
    m_hadChanges = hasChanges();
}

KXLayer::~KXLayer()
{
    m_mask->leaveLayer();
    for (const auto& effect : m_effects)
        if (effect->m_layer == this)
            effect->m_layer = nullptr;
    for (const Ref& subLayer : m_subLayers)
        subLayer->m_parent = nullptr;
}

std::shared_ptr<KXImageEffect> KXLayer::addEffect(
    const EffectKind& kind, const PictureInfo& picture)
{
    m_effects.push_back(std::make_shared<KXImageEffect>(kind, picture));
    m_effects.back()->m_layer = this;
    return m_effects.back();
}

LayerOwner* KXLayer::owner() const { return m_parent ? m_parent->owner() : m_owner.lock().get(); }

void KXLayer::setOwner(LayerOwner* owner)
{
    m_owner = owner ? owner->whileItLives() : std::weak_ptr<LayerOwner>();
}

std::shared_ptr<KXHistoryManager> KXLayer::historyManager() const
{
    return owner() ? owner()->historyManager() : nullptr;
}

std::shared_ptr<TextureCache> KXLayer::copiedFiles() const
{
    return owner() ? owner()->copiedFiles() : nullptr;
}

const PictureInfo& KXLayer::pictureInfo() const
{
    static const PictureInfo displayValues;
    if (m_state.source)
        return m_state.source->info();
    return m_parent ? m_parent->pictureInfo() : displayValues;
}

static double share(double amount)
{
    return std::isfinite(amount) ? std::clamp(amount, 0., 1.) : 1;
}

// One change of this layer that goes with a state change of this kind.
PictureChange::Step KXLayer::step(const QString& name, const QString& stateKind, bool joins) const
{
    const QString joinKey = joins ? QString("%1 %2").arg(m_state.id).arg(stateKind) : QString();
    return {name, joinKey, {.kind = stateKind}};
}

void KXLayer::post(PictureChange& change, const char* notice)
{
    change.post({notice, shared_from_this()});
}

void KXLayer::postSubLayers(PictureChange& change, const Ref& removed)
{
    change.post({KXLayerDidChangeSublayersNotification, shared_from_this(), removed});
}

void KXLayer::setName(const QString& name)
{
    PictureChange change(owner(), PictureChange::Step{"Name", {}, {}, false});
    assign(change, &LayerState::name, name, kKXLayerDidChangeNameNotification);
}

QString KXLayer::stepName(const QString& change) const
{
    return m_state.name.isEmpty() ? change : m_state.name + ": " + change;
}

void KXLayer::setIsAdjustmentLayer(bool isAdjustmentLayer)
{
    PictureChange change(owner(), PictureChange::Step{});
    assign(change, &LayerState::isAdjustmentLayer, isAdjustmentLayer);
}

void KXLayer::setEnabled(bool enabled)
{
    PictureChange change(
        owner(), step(stepName(enabled ? "On" : "Off"), kKXImageLayerEnableStateDidChange));
    assign(change, &LayerState::isEnabled, enabled, kKXImageLayerEnableStateDidChange);
}

void KXLayer::setHidden(bool hidden)
{
    PictureChange change(owner(),
        step(hidden ? "Filter: Remove" : "Filter: Add", KXLayerDidChangeSublayersNotification));
    if (assign(change, &LayerState::isHidden, hidden) && m_parent)
        m_parent->postSubLayers(change);
}

void KXLayer::setAmount(double amount)
{
    PictureChange change(owner(), step("Opacity", kKXImageLayerAmountDidChange, true));
    assign(change, &LayerState::amount, share(amount), kKXImageLayerAmountDidChange);
}

void KXLayer::setEffectsAmount(double amount)
{
    PictureChange change(
        owner(), step("Filters Amount", kKXImageLayerEffectsAmountDidChange, true));
    assign(change, &LayerState::effectsAmount, share(amount), kKXImageLayerEffectsAmountDidChange);
    developPartly();
}

void KXLayer::setBlendMode(const KXBlendMode& blendMode)
{
    PictureChange change(owner(), step("Blend Mode", kKXImageLayerBlendModeDidChange));
    assign(change, &LayerState::blendMode, blendMode.identifier(), kKXImageLayerBlendModeDidChange);
}

void KXLayer::setBlendModeModified(bool modified)
{
    PictureChange change(owner(), PictureChange::Step{"Blend Mode", {}, {}, false});
    assign(change, &LayerState::blendModeModified, modified, kKXLayerDidUpdateStateNotification);
}

bool KXLayer::isActive() const
{
    return m_state.isAdjustmentLayer || m_state.source || !m_state.identifier.isEmpty();
}

bool KXLayer::hasChanges() const
{
    return std::any_of(m_effects.begin(), m_effects.end(),
               [](const auto& effect) { return effect->hasChanges(); })
        || std::any_of(m_subLayers.begin(), m_subLayers.end(),
            [](const Ref& subLayer) { return subLayer->hasChanges(); });
}

void KXLayer::effectDidChange(PictureChange& change)
{
    post(change, kKXLayerEffectDidChanged);
    updateState(change);
}

void KXLayer::updateState(PictureChange& change)
{
    for (KXLayer* layer = this; layer; layer = layer->m_parent) {
        const bool hasChanges = layer->hasChanges();
        if (std::exchange(layer->m_hadChanges, hasChanges) != hasChanges)
            layer->post(change, kKXLayerDidUpdateStateNotification);
    }
}
