#include "looks/KXLyr2017EffectsMap.h"

#include "effects/Effect.h"
#include "layers/filters.h"
#include "looks/filterValues.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"

#include <cmath>

const KXLyr2017EffectsMap& KXLyr2017EffectsMap::map()
{
    static const KXLyr2017EffectsMap map(appBundle().dictionaryFromPlistNamed("Lyr2017EffectsMap"));
    return map;
}

KXLyr2017EffectsMap::KXLyr2017EffectsMap(const QVariantMap& table)
    : m_table(table)
{
}

// From the old range to the new one, in the single precision of the old looks.
static float moved(
    const KXLyr2017Parameter& old, const ParameterKind& parameter, const QVariantMap& entry)
{
    const double min = entry.value("newMin", parameter.minValue).toDouble();
    const double max = entry.value("newMax", parameter.maxValue).toDouble();
    const double place = (old.value - old.minValue) / (old.maxValue - old.minValue);
    const double value = min + place * (max - min);
    return std::isfinite(value) ? value : parameter.defaultValue; // the old range may be empty
}

static QVariantMap changedValues(const EffectKind& effect, const QVariantMap& entries,
    const QMap<QString, KXLyr2017Parameter>& oldParameters)
{
    QVariantMap values;
    for (const ParameterKind& parameter : effect.parameters) {
        if (!entries.contains(parameter.identifier))
            continue;
        const QVariantMap entry = entries[parameter.identifier].toMap();
        const KXLyr2017Parameter missing{entry.value("zq4Def", parameter.defaultValue).toDouble(),
            entry.value("zq4Min", parameter.minValue).toDouble(),
            entry.value("zq4Max", parameter.maxValue).toDouble(), {}};
        const auto old = oldParameters.value(entry["lyr2017ParamID"].toString(), missing);
        const float value = moved(old, parameter, entry);
        if (!old.curve.isEmpty())
            values[parameter.identifier] = old.curve;
        else if (value != float(parameter.defaultValue))
            values[parameter.identifier] = value;
    }
    return values;
}

Result<QVariantMap> KXLyr2017EffectsMap::layersInfoOf(const KXLyr2017Preset& preset) const
{
    FilterValues values;
    bool isKnown = false;
    for (const FilterKind& filter : defaultFilters())
        for (const QString& identifier : filter.effects) {
            const QVariantMap entry = m_table[identifier].toMap();
            const QString old = entry["lyr2017EffectID"].toString();
            isKnown |= preset.effects.contains(old);
            const QVariantMap changed = changedValues(
                *effectKind(identifier), entry["parameters"].toMap(), preset.effects.value(old));
            if (!changed.isEmpty())
                values[filter.identifier].insert(changed);
        }
    if (!isKnown)
        return Failure{localized("Its filters are no longer there.")};
    return layersInfoWithValues(values);
}
