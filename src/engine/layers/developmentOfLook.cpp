#include "layers/developmentOfLook.h"

#include "effects/Effect.h"
#include "layers/KXImageEffectID.h"

static bool belongsToPhotograph(const QString& parameter)
{
    static const auto& groups = effectKind(KXImageEffectID::lensCorrection())->groups;
    static const auto& transform
        = *std::ranges::find(groups, QString("Transform"), &ParameterGroupKind::name);
    return transform.parameters.contains(parameter);
}

// Fringes of photographs are removed from the beginning.
static bool isChosenByOpening(const QString& parameter)
{
    return parameter == "ChromaticAberrationOn";
}

static QVariantList changed(const QVariant& entries, auto change)
{
    QVariantList list;
    for (const QVariant& entry : entries.toList())
        list << change(entry.toMap());
    return list;
}

static QVariantMap withoutPhotograph(QVariantMap filter, bool& saysMore)
{
    filter["Effects"] = changed(filter["Effects"], [&](QVariantMap effect) {
        QVariantMap parameters = effect["Parameters"].toMap();
        parameters.removeIf([](const auto& entry) { return belongsToPhotograph(entry.key()); });
        saysMore |= !std::ranges::all_of(parameters.keys(), isChosenByOpening);
        effect["Parameters"] = parameters;
        return effect;
    });
    if (filter.contains("Sublayers"))
        filter["Sublayers"] = QVariantMap{{"AdjustmentLayers",
            changed(filter["Sublayers"].toMap()["AdjustmentLayers"],
                [&](const QVariantMap& step) { return withoutPhotograph(step, saysMore); })}};
    return filter;
}

QVariantMap developmentOfLook(const QVariantMap& entry)
{
    bool saysMore = false;
    const QVariantMap development = withoutPhotograph(entry, saysMore);
    return saysMore ? development : QVariantMap();
}
