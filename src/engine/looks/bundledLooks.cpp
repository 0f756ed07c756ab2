#include "looks/bundledLooks.h"

#include "looks/KXPresetConstants.h"
#include "looks/filterValues.h"
#include "resources/KXBundle.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// The table has short names, and tone curves as lists of points.
static QVariantMap layersInfo(const QJsonObject& table)
{
    FilterValues filters;
    for (const QString& filter : table.keys()) {
        QVariantMap& values = filters[filter + "AdjustmentLayer"];
        values = table[filter].toObject().toVariantMap();
        for (QVariant& value : values) {
            if (value.typeId() != QMetaType::QVariantList)
                continue;
            QVariantList curve{0.5};
            for (const QVariant& point : value.toList())
                curve << point.toList();
            value = curve;
        }
    }
    return layersInfoWithValues(filters);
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
            const Look values{
                uuidOfLook(group, identifier), 1, layersInfo(look["filters"].toObject())};
            looks.push_back(std::make_shared<KXPreset>(values, identifier, group));
        }
        groups.push_back(std::make_shared<KXPresetGroup>(group, looks));
    }
    return groups;
}
