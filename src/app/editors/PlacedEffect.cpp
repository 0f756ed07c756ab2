#include "editors/PlacedEffect.h"

PlacedEffect::PlacedEffect(const KXWeak<KXImageEffect>& effect)
    : m_effect(effect)
{
    m_observers.add(kKXEffectParameterDidChange, effect.lock(), [this] {
        if (didChange)
            didChange();
    });
}

double PlacedEffect::operator[](const char* parameter) const
{
    const auto found = m_effect ? m_effect->parameterWithIdentifier(parameter) : nullptr;
    return found ? found->value() : 0;
}

void PlacedEffect::set(const QMap<QString, double>& values, const QString& stepName)
{
    const auto effect = m_effect.lock();
    const auto isSame = [&](const auto& one) {
        const auto parameter = effect->parameterWithIdentifier(one.first);
        return std::clamp(one.second, parameter->minValue(), parameter->maxValue())
            == parameter->value();
    };
    if (!effect || std::ranges::all_of(values.asKeyValueRange(), isSame))
        return;
    m_gesture.willChange(effect->historyManager(), stepName, true);
    effect->setValues(values, stepName);
}
