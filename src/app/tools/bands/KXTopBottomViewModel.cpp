#include "tools/bands/KXTopBottomViewModel.h"

#include "effects/KXActiveFilterModel.h"

KXTopBottomViewModel::KXTopBottomViewModel(const std::shared_ptr<KXDocument>& document)
    : m_effect(document->appState()->settings<KXActiveFilterModel>()->topBottomEffect)
{
    m_observers.add(kKXEffectParameterDidChange, m_effect.lock(), [this] {
        if (didChange)
            didChange();
    });
}

QString KXTopBottomViewModel::title() const
{
    static const QHash<QString, QString> titles{
        {"VQRLAdjustableGraduatedEffect", "Adjustable Gradient"},
        {"VQRLToolGraduatedNaturalDensityEffect", "Top & Bottom Lighting"},
        {"VQRLBiColorEffect", "Bi-Color Toning"}};
    return m_effect ? titles.value(m_effect->idForPreset()) : QString();
}

std::shared_ptr<KXLayer> KXTopBottomViewModel::filter() const
{
    return m_effect ? m_effect->parent() : nullptr;
}

double KXTopBottomViewModel::get(const Value& value) const
{
    const auto parameter = m_effect ? m_effect->parameterWithIdentifier(value.identifier) : nullptr;
    return parameter ? parameter->value() : 0;
}

void KXTopBottomViewModel::set(
    const QList<std::pair<const Value&, double>>& values, const QString& stepName)
{
    const auto effect = m_effect.lock();
    if (!effect)
        return;
    QMap<QString, double> changed;
    for (const auto& [value, number] : values)
        if (value.values.clamped(number) != get(value))
            changed[value.identifier] = number;
    if (changed.isEmpty())
        return;
    m_gesture.willChange(effect->historyManager(), stepName, true);
    effect->setValues(changed, stepName);
}
