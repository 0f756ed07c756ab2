#include "layers/KXImageEffect.h"

#include "layers/Condition.h"
#include "layers/KXLayer.h"
#include "light/whiteBalance.h"

// A camera file has an absolute white balance, as shot by default.
static KXEffectParameter::Range rangeFor(
    const ParameterKind& parameter, const EffectKind& effect, const PictureInfo& picture)
{
    if (picture.isRaw && effect.idForPreset == "VQRLWhiteBalanceEffect") {
        if (parameter.identifier == "Temperature")
            return {2000, 25000, std::clamp(picture.temperature, 2000., 25000.), kelvinOfSlider};
        if (parameter.identifier == "Tint")
            return {parameter.minValue, parameter.maxValue,
                std::clamp(
                    percentsTint(picture.tint, true), parameter.minValue, parameter.maxValue),
                nullptr};
    }
    return {parameter.minValue, parameter.maxValue, parameter.defaultValue, nullptr};
}

KXImageEffect::KXImageEffect(const EffectKind& kind, const PictureInfo& picture)
    : m_kind(kind)
{
    for (const ParameterKind& parameter : kind.parameters)
        m_parameters.push_back(std::make_shared<KXEffectParameter>(
            parameter, rangeFor(parameter, kind, picture), this));
    m_groups = makeGroups(kind.groups);
    m_tabGroups = makeGroups(kind.tabGroups);
    m_popupMenuGroups = makeGroups(kind.popupMenuGroups);
    QStringList groupped;
    for (const auto* groups : {&kind.groups, &kind.tabGroups, &kind.popupMenuGroups})
        for (const ParameterGroupKind& group : *groups)
            groupped << group.parameters;
    for (size_t i = 0; i < m_parameters.size(); ++i)
        if (kind.parameters[i].hasRow && !groupped.contains(kind.parameters[i].identifier))
            m_ungrouppedParameters.push_back(m_parameters[i]);
    for (const PresetKind& preset : kind.presets)
        m_presets.push_back(makePreset(preset));
}

KXImageEffect::~KXImageEffect()
{
    for (const auto& parameter : m_parameters)
        parameter->m_effect = nullptr;
}

std::shared_ptr<const KXEffectPreset> KXImageEffect::makePreset(const PresetKind& kind) const
{
    std::vector<double> values;
    for (size_t i = 0; i < m_parameters.size(); ++i)
        values.push_back(i < kind.values.size() ? m_parameters[i]->valueOfSlider(kind.values[i])
                                                : m_parameters[i]->defaultValue());
    return std::make_shared<KXEffectPreset>(kind.name, std::move(values));
}

KXEffectParametersGroups KXImageEffect::makeGroups(
    const std::vector<ParameterGroupKind>& kinds) const
{
    KXEffectParametersGroups groups;
    for (const ParameterGroupKind& kind : kinds) {
        KXEffectParameters parameters;
        for (const QString& identifier : kind.parameters)
            parameters.push_back(parameterWithIdentifier(identifier));
        groups.push_back(std::make_shared<KXEffectParametersGroup>(
            kind.name, std::move(parameters), kind.isSelectedByDefault));
    }
    return groups;
}

std::shared_ptr<KXLayer> KXImageEffect::parent() const
{
    return m_layer ? m_layer->shared_from_this() : nullptr;
}

std::shared_ptr<KXHistoryManager> KXImageEffect::historyManager() const
{
    return m_layer ? m_layer->historyManager() : nullptr;
}

std::shared_ptr<TextureCache> KXImageEffect::copiedFiles() const
{
    return m_layer ? m_layer->copiedFiles() : nullptr;
}

std::shared_ptr<KXEffectParameter> KXImageEffect::parameterWithIdentifier(
    const QString& identifier) const
{
    const auto found = std::find_if(m_parameters.begin(), m_parameters.end(),
        [&](const auto& parameter) { return parameter->identifier() == identifier; });
    return found == m_parameters.end() ? nullptr : *found;
}

bool KXImageEffect::hasChanges() const
{
    return std::any_of(m_parameters.begin(), m_parameters.end(), [](const auto& parameter) {
        return parameter->hasChanges()
            && parameter->identifier() != "SelectedGroup"; // of the editor, not the picture
    });
}

bool KXImageEffect::evaluate(const QString& condition) const
{
    return conditionHolds(condition, [this](const QString& identifier) -> std::optional<double> {
        const auto parameter = parameterWithIdentifier(identifier);
        return parameter ? std::optional(parameter->value()) : std::nullopt;
    });
}

LayerOwner* KXImageEffect::owner() const { return m_layer ? m_layer->owner() : nullptr; }

// Effects that look at near neighbors change fine detail, which a reduced picture doesn't show.
static bool showsOnlyAtFullSize(const EffectKind& kind) { return kind.reach && !kind.readsMap; }

QString KXImageEffect::joinKey(const QString& ofParameter) const
{
    return m_layer ? QString("%1 %2 %3").arg(m_layer->id()).arg(identifier(), ofParameter)
                   : QString();
}

PictureChange::Step KXImageEffect::step(
    const QString& name, const NewContents& contents, bool joins) const
{
    const bool bendsLines = std::ranges::any_of(
        contents, [](const NewContent& content) { return content.parameter->m_kind.bendsLines; });
    StateChange change{.kind = kKXParameterStateInfoType,
        .effectID = identifier(),
        .bendsLines = bendsLines,
        .showsOnlyAtFullSize = !bendsLines && showsOnlyAtFullSize(m_kind)};
    QString key = joins ? joinKey() : QString();
    if (contents.size() == 1) {
        const KXEffectParameter& parameter = *contents.front().parameter;
        change.parameterID = parameter.identifier();
        change.dataType = parameter.m_kind.dataType;
        if (parameter.m_inContinuousChange)
            key = joinKey(parameter.identifier());
    }
    return {name, key, change};
}

bool KXImageEffect::assign(PictureChange& change, const NewContent& newContent, bool isReset)
{
    const auto& [parameter, content] = newContent;
    const bool isOther = parameter->m_content != content;
    const bool isOtherData = parameter->m_content.data != content.data;
    if (!isOther && !isReset)
        return false;
    if (isOther) {
        change.begin();
        parameter->m_content = content;
        m_state = nullptr;
    }

    if (isOtherData)
        change.post({KXEffectPramaDidChangeOptionalData, parameter});
    if (isReset)
        change.post({KXEffectParamResetNotification, parameter});
    change.post({KXEffectParamDidChangeNotification, parameter});
    change.post({kKXEffectParameterDidChange, shared_from_this(), parameter});
    return isOther;
}

void KXImageEffect::change(
    const PictureChange::Step& step, const NewContents& contents, bool isReset)
{
    PictureChange change(owner(), step);
    bool isOther = false;
    for (const NewContent& content : contents)
        isOther |= assign(change, content, isReset);
    if (isOther && m_layer)
        m_layer->effectDidChange(change);
}

void KXImageEffect::setValues(const QMap<QString, double>& values, const QString& stepName)
{
    NewContents contents;
    for (const auto& parameter : m_parameters)
        if (const auto value = values.find(parameter->identifier()); value != values.end())
            contents.push_back({parameter, parameter->contentWithValue(*value)});
    change(step(stepName, contents, true), contents);
}

void KXImageEffect::keepPlace(const Place& before, const Place& after)
{
    if (m_kind.keepPlace && hasChanges())
        setValues(m_kind.keepPlace(state()->values, before, after), {});
}

// A saved value may have come back with a little less precision.
std::shared_ptr<const KXEffectPreset> KXImageEffect::matchingPreset() const
{
    const auto isSame = [](double value, const auto& parameter) {
        const double range = parameter->maxValue() - parameter->minValue();
        return std::abs(value - parameter->value()) < 1e-5 * range;
    };
    const auto found = std::ranges::find_if(m_presets, [&](const auto& preset) {
        return preset->name != "separator"
            && std::ranges::equal(preset->parameters, m_parameters, isSame);
    });
    return found == m_presets.end() ? nullptr : *found;
}

void KXImageEffect::activatePreset(const std::shared_ptr<const KXEffectPreset>& preset)
{
    NewContents contents;
    for (size_t i = 0; i < m_parameters.size(); ++i)
        contents.push_back(
            {m_parameters[i], m_parameters[i]->contentWithValue(preset->parameters[i])});
    const PictureChange::Step step = this->step(preset->name, contents);
    PictureChange change(owner(), step);
    this->change(step, contents);
    selectPreset(change, preset->name);
    change.post({kKXEffectPresetDidChange, shared_from_this()});
}

void KXImageEffect::setSelectedPresetId(const QString& name)
{
    PictureChange change(owner(), PictureChange::Step{.name = {}, .isVisible = false});
    if (selectPreset(change, name))
        change.post({kKXEffectPresetDidChange, shared_from_this()});
}

bool KXImageEffect::selectPreset(PictureChange& change, const QString& name)
{
    if (m_selectedPresetId == name)
        return false;
    change.begin();
    m_selectedPresetId = name;
    m_state = nullptr;
    return true;
}

void KXImageEffect::resetParams()
{
    QStringList identifiers;
    for (const auto& parameter : m_parameters)
        identifiers << parameter->identifier();
    resetParamsWithIdentifiers(identifiers);
}

void KXImageEffect::resetParamsWithIdentifiers(const QStringList& identifiers)
{
    NewContents contents;
    for (const auto& parameter : m_parameters)
        if (identifiers.contains(parameter->identifier()))
            contents.push_back({parameter, parameter->defaultContent()});
    const PictureChange::Step step
        = this->step(m_layer ? m_layer->stepName("Reset") : QString("Reset"), contents);
    PictureChange change(owner(), step);
    if (contents.size() == m_parameters.size())
        replaceUnknown(change, {});
    this->change(step, contents, true);
    if (!hasChanges())
        setSelectedPresetId({});
    change.post({kKXEffectResetParams, shared_from_this()});
}

std::shared_ptr<const EffectState> KXImageEffect::state() const
{
    if (m_state)
        return m_state;
    std::vector<EffectValues::Value> values;
    for (const auto& parameter : m_parameters) {
        const KXEffectParameter::Content& content = parameter->m_content;
        values.push_back({parameter->identifier().toStdString(), content.value,
            parameter->defaultValue(), content.dataType, content.data, content.file});
    }
    m_state = std::make_shared<EffectState>(
        &m_kind, EffectValues(std::move(values)), m_selectedPresetId, m_unknown);
    return m_state;
}

void KXImageEffect::restoreValues(const std::vector<EffectValues::Value>& values)
{
    NewContents contents;
    for (const EffectValues::Value& value : values)
        if (const auto parameter
            = parameterWithIdentifier(QString::fromStdString(value.identifier)))
            contents.push_back({parameter,
                parameter->checked({value.value, value.dataType, value.data, value.file})});
    PictureChange change(owner());
    replaceValues(change, contents);
}

void KXImageEffect::restore(const std::shared_ptr<const EffectState>& state)
{
    if (state == m_state)
        return;
    PictureChange change(owner());
    restoreValues(state->values.all());
    replaceUnknown(change, state->unknown);
    setSelectedPresetId(state->selectedPresetId);
    if (this->state()->values.key() == state->values.key())
        m_state = state; // so that the next snapshot is the one that came back
}

void KXImageEffect::copyValuesFrom(const KXImageEffect& effect)
{
    NewContents contents;
    for (const auto& source : effect.parameters()) {
        const auto parameter = parameterWithIdentifier(source->identifier());
        if (!parameter)
            continue;
        KXEffectParameter::Content content = source->m_content;
        content.value = parameter->valueOfSlider(source->sliderValue());
        contents.push_back({parameter,
            source->hasChanges() ? parameter->checked(content) : parameter->defaultContent()});
    }
    PictureChange change(owner(), step(idForPreset(), contents));
    replaceValues(change, contents);
    replaceUnknown(change, effect.m_unknown);
    setSelectedPresetId(effect.selectedPresetId());
}

void KXImageEffect::replaceUnknown(PictureChange& change, const QVariantMap& unknown)
{
    if (m_unknown == unknown)
        return;
    change.begin();
    m_unknown = unknown;
    m_state = nullptr;
}

void KXImageEffect::replaceValues(PictureChange& change, const NewContents& contents)
{
    bool isOther = false;
    for (const NewContent& content : contents)
        isOther |= assign(change, content);
    if (!isOther)
        return;
    change.post({KXEffectListDidChangeSublayersNotification, shared_from_this()});
    if (m_layer)
        m_layer->effectDidChange(change);
}
