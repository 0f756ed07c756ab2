#include "layers/KXLayer.h"

#include "layers/filters.h"

// What concerns all parameters of a layer at once.

void KXLayer::resetEffects()
{
    PictureChange change(owner(), step(stepName("Reset"), kKXParameterStateInfoType));
    for (const auto& effect : m_effects)
        effect->resetParams();
    assign(change, &LayerState::unknown, {});
}

bool KXLayer::changesPicture() const
{
    const auto works = [](const auto& effect) {
        return !effect->state()->kind->isNeutral(effect->state()->values);
    };
    return isEnabled() && !isHidden() && amount() > 0
        && (blendMode() != KXBlendMode() || std::ranges::any_of(m_effects, works)
            || std::ranges::any_of(m_subLayers, &KXLayer::changesPicture));
}

// In a new picture.
static bool isOnAtFirst(const FilterKind& kind) { return kind.startsEnabled && kind.isNeutral; }

static bool hasOtherContents(const KXLayer& filter)
{
    return filter.hasChanges() || filter.hasUnknownEffects() || filter.hasMask()
        || filter.isEnabled() != isOnAtFirst(filter.kind())
        || std::ranges::any_of(filter.subLayers(), [&](const auto& step) {
               return hasOtherContents(*step) || (filter.kind().isPainted && step->amount() != 1);
           });
}

static bool hasSameValues(const KXImageEffect& a, const KXImageEffect& b)
{
    return std::ranges::equal(a.parameters(), b.parameters(), [](const auto& one, const auto& two) {
        return one->value() == two->value() && one->optionalData() == two->optionalData();
    });
}

static bool isDevelopedAs(const KXLayer& a, const KXLayer& b)
{
    const auto areSame = [](const auto& one, const auto& two) { return isDevelopedAs(*one, *two); };
    return a.isEnabled() == b.isEnabled() && a.amount() == b.amount()
        && a.blendMode() == b.blendMode() && a.hasMask() == b.hasMask()
        && std::ranges::equal(a.effects(), b.effects(),
            [](const auto& one, const auto& two) { return hasSameValues(*one, *two); })
        && std::ranges::equal(a.subLayers(), b.subLayers(), areSame);
}

bool KXLayer::canReset() const
{
    if (kind().isDevelopment && m_parent)
        return !isDevelopedAs(*this, *m_parent->openedDevelopment());
    return amount() != 1 || blendMode() != KXBlendMode() || hasOtherContents(*this);
}

void KXLayer::resetAll()
{
    PictureChange change(owner(), PictureChange::Step{stepName("Reset")});
    if (kind().isDevelopment && m_parent) {
        const Ref opened = m_parent->openedDevelopment();
        copyProcessorFromLayer(opened);
        return copyParamsFromLayer(opened);
    }
    setAmount(1);
    setBlendMode({});
    resetContents();
}

// The steps inside a filter belong together and go on mixing as they do. Only of what is painted
// the photographer chooses how much shows.
void KXLayer::resetContents()
{
    resetEffects();
    if (hasMask())
        applyMask(nullptr);
    for (const Ref& subLayer : m_subLayers) {
        if (kind().isPainted)
            subLayer->setAmount(1);
        subLayer->resetContents();
    }
    setEnabled(isOnAtFirst(kind()));
}

void KXLayer::resetAdjustmentLayers()
{
    PictureChange change(owner(), PictureChange::Step{"Reset All Filters"});
    developByLook(nullptr);
    for (const Ref& subLayer : m_subLayers)
        if (!subLayer->kind().isDevelopment || isRaw())
            subLayer->resetAll();
    forgetLook();
}

void KXLayer::copyProcessorFromLayer(const Ref& layer)
{
    if (!layer)
        return;
    PictureChange change(owner(), PictureChange::Step{"Appearance"});
    setEnabled(layer->isEnabled());
    setAmount(layer->amount());
    setBlendMode(layer->blendMode());
    setBlendModeModified(layer->blendModeModified());
    if (layer->hasMask() || hasMask())
        applyMask(layer->mask());
    setMaskEnabled(layer->maskEnabled());
    for (size_t i = 0; i < std::min(m_subLayers.size(), layer->m_subLayers.size()); ++i)
        m_subLayers[i]->copyProcessorFromLayer(layer->m_subLayers[i]);
}

void KXLayer::copyParamsFromLayer(const Ref& layer)
{
    if (!layer)
        return;
    PictureChange change(owner(), PictureChange::Step{"Values"});
    for (const auto& effect : m_effects)
        for (const auto& source : layer->m_effects)
            if (effect->idForPreset() == source->idForPreset())
                effect->copyValuesFrom(*source);
    assign(change, &LayerState::unknown, layer->m_state.unknown);
    for (size_t i = 0; i < std::min(m_subLayers.size(), layer->m_subLayers.size()); ++i)
        m_subLayers[i]->copyParamsFromLayer(layer->m_subLayers[i]);
}

std::shared_ptr<KXImageEffect> KXLayer::effectWithPresetId(const QString& idForPreset) const
{
    for (const auto& effect : m_effects)
        if (effect->idForPreset() == idForPreset)
            return effect;
    for (const Ref& subLayer : m_subLayers)
        if (const auto effect = subLayer->effectWithPresetId(idForPreset))
            return effect;
    return nullptr;
}

// With which the photograph was read.
static WhitePoint originalWhitePoint(const KXImageEffect& effect)
{
    const auto temperature = effect.parameterWithIdentifier("Temperature");
    const double value = temperature->defaultValue();
    return {temperature->valueMapper() ? value : kelvinOfSlider(value, false),
        percentsTint(effect.parameterWithIdentifier("Tint")->defaultValue(), false)};
}

std::optional<WhitePoint> KXLayer::whitePointFor(Color light) const
{
    const auto effect = effectWithPresetId("VQRLWhiteBalanceEffect");
    const WhitePoint present = effect ? originalWhitePoint(*effect) : WhitePoint();
    return whitePointOf(balanceOf(present).inverted() * light);
}

bool KXLayer::getTemperature(float& temperature, float& tint, const QColor& color) const
{
    const Color value{color.redF(), color.greenF(), color.blueF()};
    if (largest(value) > 0.98f)
        return false; // clipped, its hue is lost
    const auto white
        = whitePointFor(eachChannel(workingFromSRGB * decoded(value), shoulderInverted));
    if (!white)
        return false;
    temperature = float(white->temperature);
    tint = float(white->tint);
    return true;
}
