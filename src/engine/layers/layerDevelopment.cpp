#include "layers/KXLayer.h"

#include "layers/KXImageEffectID.h"

// How a look develops the photograph of a layer, or what lies below an adjustment layer.

static EffectValues::Value valueOf(const KXImageEffect& effect, const std::string& identifier)
{
    const auto& values = effect.state()->values.all();
    const auto found = std::ranges::find(values, identifier, &EffectValues::Value::identifier);
    return found == values.end() ? EffectValues::Value() : *found;
}

// Also once it was stored, whatever the copy of its file is called now.
static bool hasValue(const KXEffectParameter& parameter, const EffectValues::Value& value)
{
    return parameter.value() == value.value && parameter.optionalDataType() == value.dataType
        && parameter.optionalData() == value.data;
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
        value.whole = value.given = valueOf(effect, value.given.identifier);
    return taken;
}

// Null when the photographer has changed it since.
std::shared_ptr<KXEffectParameter> KXLayer::parameterWith(const ValueOfLook& value) const
{
    const auto effect
        = containsDevelop() ? m_subLayers.front()->effectWithPresetId(value.effect) : nullptr;
    const auto parameter = effect
        ? effect->parameterWithIdentifier(QString::fromStdString(value.given.identifier))
        : nullptr;
    return parameter && hasValue(*parameter, value.given) ? parameter : nullptr;
}

// A null filter: the look has no development.
void KXLayer::developByLook(const Ref& filter)
{
    if (!filter && m_state.developedByLook.empty())
        return;
    if (!isLayerWithLens() && !isAdjustmentLayer())
        return;
    const Ref development = this->development();
    PictureChange change(owner());
    for (const ValueOfLook& value : m_state.developedByLook)
        if (const auto parameter = parameterWith(value))
            parameter->parent()->restoreValues({value.before});

    std::vector<ValueOfLook> taken;
    for (const Ref& step : filter ? filter->subLayers() : Refs())
        for (const auto& ofLook : step->effects()) {
            const auto effect = development->effectWithPresetId(ofLook->idForPreset());
            const bool isOfLens = ofLook->idForPreset() == KXImageEffectID::lensCorrection();
            if (effect && (isLayerWithLens() || !isOfLens))
                std::ranges::move(takeValues(*ofLook, *effect), std::back_inserter(taken));
        }
    assign(change, &LayerState::developedByLook, taken);
}

static bool isSame(const EffectValues::Value& a, const EffectValues::Value& b)
{
    return std::abs(a.value - b.value) < 0.01 && a.data == b.data; // looks round them
}

// At strength 0. A look that was made of this photograph has the photographer's own values, so it
// would change nothing on the way there: it leads back to how the picture was opened.
static EffectValues::Value valueWithout(const ValueOfLook& look, const KXImageEffect& opened)
{
    return isSame(look.before, look.whole) ? valueOf(opened, look.before.identifier) : look.before;
}

// As far as the strength of the look goes.
void KXLayer::developPartly()
{
    if (m_state.developedByLook.empty())
        return;
    const Ref opened = openedDevelopment();
    const double share
        = effectsAmount() < m_state.savedLookAmount ? effectsAmount() / m_state.savedLookAmount : 1;
    PictureChange change(owner());
    std::vector<ValueOfLook> values = m_state.developedByLook;
    for (ValueOfLook& value : values) {
        const auto parameter = parameterWith(value);
        if (!parameter)
            continue;
        const auto without = valueWithout(value, *opened->effectWithPresetId(value.effect));
        EffectValues::Value part = share > 0 ? value.whole : without;
        part.value = parameter->valueBetween(without.value, value.whole.value, share);
        parameter->parent()->restoreValues({part});
        value.given = valueOf(*parameter->parent(), part.identifier);
    }
    assign(change, &LayerState::developedByLook, values);
}

// As it is now, at whatever strength.
void KXLayer::keepDevelopment()
{
    PictureChange change(owner());
    std::vector<ValueOfLook> values = m_state.developedByLook;
    for (ValueOfLook& value : values)
        value.whole = value.given;
    assign(change, &LayerState::developedByLook, values);
}

// What it names was developed by hand, or by the look before.
void KXLayer::adoptLook(const Refs& layers, const QString& uuid)
{
    PictureChange change(owner(), PictureChange::Step{{}, {}, {}, false});
    keepDevelopment();
    std::vector<ValueOfLook> values = m_state.developedByLook;
    std::erase_if(values, [this](const ValueOfLook& value) { return !parameterWith(value); });
    const auto add = [&](const KXImageEffect& effect, const std::string& identifier) {
        const auto isThis = [&](const ValueOfLook& value) {
            return value.effect == effect.idForPreset() && value.given.identifier == identifier;
        };
        const auto value = valueOf(effect, identifier);
        if (std::ranges::none_of(values, isThis))
            values.push_back({effect.idForPreset(), value, value, value});
    };
    const bool isDeveloped = !layers.empty() && layers.front()->kind().isDevelopment;
    for (const Ref& step : isDeveloped ? layers.front()->subLayers() : Refs())
        for (const auto& ofLook : step->effects())
            for (const auto& parameter : ofLook->parameters())
                if (parameter->isNamedByLook())
                    add(*development()->effectWithPresetId(ofLook->idForPreset()),
                        parameter->identifier().toStdString());
    assign(change, &LayerState::developedByLook, values);
    assign(change, &LayerState::savedLookAmount, effectsAmount());
    setPresetUUID(uuid);
}
