#include "looks/filterValues.h"

#include "effects/Effect.h"
#include "layers/filters.h"

static QVariantMap parameterEntry(const QVariant& value)
{
    if (value.typeId() != QMetaType::QVariantList)
        return {{"Value", value.toDouble()}};
    return {{"Value", 0.}, {"OptionalDataType", int(DataType::ToneCurve)}, {"OptionalData", value}};
}

// None for a filter that stays as it comes.
static QVariantList effectEntries(const FilterKind& filter, const FilterValues& values)
{
    const auto found = values.find(filter.identifier);
    QVariantList effects;
    for (const QString& identifier : found == values.end() ? QStringList() : filter.effects) {
        const EffectKind& effect = *effectKind(identifier);
        QVariantMap parameters;
        for (const ParameterKind& parameter : effect.parameters)
            if (const auto value = found->find(parameter.identifier); value != found->end())
                parameters[parameter.identifier] = parameterEntry(*value);
        effects << QVariantMap{{"Identifier", effect.idForPreset}, {"Parameters", parameters}};
    }
    return effects;
}

QVariantMap layersInfoWithValues(const FilterValues& values)
{
    QVariantList filters;
    for (const FilterKind& filter : defaultFilters())
        filters << QVariantMap{{"Identifier", filter.identifier},
            {"Enabled", values.contains(filter.identifier) || filter.isNeutral},
            {"Effects", effectEntries(filter, values)}};
    return {{"AdjustmentLayers", filters}};
}
