#include "editors/KXEffectViewModel.h"

using Observer = KXEffectViewModelObservingProtocol;

KXEffectViewModel::KXEffectViewModel(const std::shared_ptr<KXDocument>& mainModel,
    const std::shared_ptr<KXLayer>& layer, const std::shared_ptr<KXImageEffect>& effect)
    : m_mainModel(mainModel)
    , m_layer(layer)
    , m_effect(effect)
{
    if (effect)
        observeEffect();
    if (layer)
        m_observers.add(kKXImageLayerEnableStateDidChange, layer,
            [this] { validateAndNotifyEffectChildsEnabledState(); });
    if (const auto processor = mainModel ? mainModel->imageProcessor() : nullptr)
        m_observers.add(kKXImageProcessorEditedLayerDidChange, processor, [this] {
            notifyObserversWithSelector(&Observer::effectViewModelEditedLayerDidChange);
        });
}

void KXEffectViewModel::observeEffect()
{
    const auto effect = m_effect.lock();
    m_observers.add(kKXEffectParameterDidChange, effect,
        [this](const std::shared_ptr<KXEffectParameter>& changed) {
            notifyObserversWithSelector(
                &Observer::effectViewModelEffectParameterDidChange, changed);
        });
    m_observers.add(kKXEffectPresetDidChange, effect,
        [this] { notifyObserversWithSelector(&Observer::effectViewModelEffectPresetDidChange); });
    m_observers.add(kKXEffectResetParams, effect,
        [this] { notifyObserversWithSelector(&Observer::effectViewModelEffectDidResetParams); });
}

void KXEffectViewModel::validateAndNotifyEffectChildsEnabledState() const
{
    const auto effect = m_effect.lock();
    if (!effect || !m_layer)
        return;
    for (const auto& parameter : effect->parameters()) {
        const QString condition = parameter->hiddenCondition();
        const bool isDisabled
            = !m_layer->isEnabled() || (!condition.isEmpty() && effect->evaluate(condition));
        postNotificationName(KXEffectParamDisableNotificationName, parameter, isDisabled);
    }
}
