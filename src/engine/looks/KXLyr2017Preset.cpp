#include "looks/KXLyr2017Preset.h"

#include "effects/KXToneCurve.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QFile>

static constexpr char effectsKey[] = "KXPresetParametersKey";
static constexpr char curvesKey[] = "KXToneCurveCell_ToneCurve";

static constexpr qint64 largestPreset = 16 << 20; // bytes

using Parameters = QMap<QString, KXLyr2017Parameter>;

// One object holds the curves of all channels. A straight one is as good as none, and so is a
// damaged one without points.
static void addCurves(const KXArchivedObject& cell, Parameters& parameters)
{
    const QVariantList curves = cell.values["_values"].toList();
    const QStringList channels{"RGB", "R", "G", "B"};
    for (qsizetype i = 0; i < std::min(curves.size(), channels.size()); ++i) {
        const auto curve = KXToneCurve::initWithCoder(curves[i].value<KXArchivedObject>().values);
        if (curve.controlPoints.size() > 1 && curve.controlPoints != QList<QPointF>{{0, 0}, {1, 1}})
            parameters[channels[i]].curve = curve.optionalData().toList();
    }
}

static Parameters parametersFrom(const QVariantMap& archived)
{
    Parameters parameters;
    for (const QString& name : archived.keys()) {
        const auto object = archived[name].value<KXArchivedObject>();
        if (name == curvesKey && object.className == "KXCustomCellParameter")
            addCurves(object, parameters);
        else
            parameters[name] = {object.values["_value"].toDouble(),
                object.values["_minValue"].toDouble(), object.values["_maxValue"].toDouble(), {}};
    }
    return parameters;
}

Result<KXLyr2017Preset> KXLyr2017Preset::read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure{file.errorString()};
    const Result<QVariant> archive = KXPropertyList::unarchive(file.read(largestPreset));
    if (!archive)
        return archive.error();
    const QVariant effects = archive->toMap()[effectsKey];
    if (effects.typeId() != QMetaType::QVariantMap)
        return Failure{localized("The file is damaged or of another kind.")};

    KXLyr2017Preset preset;
    for (const auto& [name, parameters] : effects.toMap().toStdMap())
        preset.effects[name] = parametersFrom(parameters.toMap());
    return preset;
}
