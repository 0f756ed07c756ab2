#include "looks/bundledLooks.h"

#include "effects/Effect.h"
#include "layers/filters.h"
#include "looks/KXPresetConstants.h"
#include "resources/KXBundle.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

// A list of points is a tone curve.
static QVariantMap parameterEntry(const QVariant& value)
{
    if (value.typeId() != QMetaType::QVariantList)
        return {{"Value", value.toDouble()}};
    QVariantList curve{0.5};
    for (const QVariant& point : value.toList())
        curve << point.toList();
    return {{"Value", 0.}, {"OptionalDataType", int(DataType::ToneCurve)}, {"OptionalData", curve}};
}

static QVariantMap filterEntry(const FilterKind& filter, const QVariantMap* values)
{
    QVariantList effects;
    for (const QString& identifier : values ? filter.effects : QStringList()) {
        const EffectKind& effect = *effectKind(identifier);
        QVariantMap parameters;
        for (const ParameterKind& parameter : effect.parameters)
            if (const auto value = values->find(parameter.identifier); value != values->end())
                parameters[parameter.identifier] = parameterEntry(*value);
        effects << QVariantMap{{"Identifier", effect.idForPreset}, {"Parameters", parameters}};
    }
    return {{"Identifier", filter.identifier}, {"Enabled", values || filter.isNeutral},
        {"Effects", effects}};
}

// A look replaces the filters of a layer, so it has all that the user is to find there.
static QVariantMap layersInfo(const QVariantMap& table)
{
    QVariantList filters;
    for (const FilterKind& filter : defaultFilters()) {
        const auto found = table.find(QString(filter.identifier).remove("AdjustmentLayer"));
        const QVariantMap values = found == table.end() ? QVariantMap() : found->toMap();
        filters << filterEntry(filter, found == table.end() ? nullptr : &values);
    }
    return {{"AdjustmentLayers", filters}};
}

KXPresetGroups bundledLooks()
{
    QFile file(appBundle().pathForResource("Looks", "json"));
    if (!file.open(QIODevice::ReadOnly))
        qWarning("The program's own looks are missing.");
    KXPresetGroups groups;
    for (const QJsonValue& entry : QJsonDocument::fromJson(file.readAll()).array()) {
        const QString group = entry["group"].toString();
        KXPresets looks;
        for (const QJsonValue& look : entry["looks"].toArray()) {
            const QString identifier
                = look["name"].toString() + '.' + KXPresetConstants::presetFileExtension();
            const QVariantMap filters = look["filters"].toVariant().toMap();
            looks.push_back(std::make_shared<KXPreset>(
                Look{uuidOfLook(group, identifier), 1, layersInfo(filters)}, identifier, group));
        }
        groups.push_back(std::make_shared<KXPresetGroup>(group, looks));
    }
    return groups;
}
