#pragma once

#include "propertylists/KXPropertyList.h"
#include "propertylists/geometry.h"

// Writes a tree of plain values and objects as a keyed archive.
class Archiver {
public:
    static QByteArray archive(const QVariant& root)
    {
        Archiver archiver;
        const QVariantMap top{{"root", archiver.add(root)}};
        return KXPropertyList::toData(QVariantMap{{"$top", top}, {"$objects", archiver.m_objects}});
    }

private:
    QVariantMap add(const QVariant& value) // answers the reference to it
    {
        const qsizetype number = m_objects.size();
        m_objects << QVariant();
        m_objects[number] = stored(value);
        return {{"CF$UID", number}};
    }

    QVariant stored(const QVariant& value)
    {
        if (value.typeId() == QMetaType::QVariantMap)
            return object("NSDictionary",
                {{"NS.keys", references(value.toMap().keys())},
                    {"NS.objects", references(value.toMap().values())}});
        if (value.typeId() == QMetaType::QVariantList)
            return object("NSArray", {{"NS.objects", references(value.toList())}});
        if (!value.canConvert<KXArchivedObject>())
            return value;
        const auto archived = value.value<KXArchivedObject>();
        QVariantMap fields = archived.values;
        for (QVariant& field : fields)
            if (field.typeId() == QMetaType::QVariantList || field.typeId() == QMetaType::QString)
                field = add(field);
        return object(archived.className, fields);
    }

    template <class Values> QVariantList references(const Values& values)
    {
        QVariantList references;
        for (const auto& value : values)
            references << QVariant(add(value));
        return references;
    }

    QVariantMap object(const QString& className, QVariantMap fields)
    {
        fields["$class"] = add(QVariant());
        m_objects.last() = QVariantMap{{"$classname", className}};
        return fields;
    }

    QVariantList m_objects{"$null"};
};

inline QVariant lyr2017Parameter(double value, double min = -100, double max = 100)
{
    return QVariant::fromValue(KXArchivedObject{
        "KXParameter", {{"_value", value}, {"_minValue", min}, {"_maxValue", max}}});
}

// Of all channels, each with its points.
inline QVariant lyr2017Curves(const QList<QList<QPointF>>& channels)
{
    QVariantList curves;
    for (const auto& channel : channels) {
        QVariantList points;
        for (const QPointF& point : channel)
            points << QVariant::fromValue(
                KXArchivedObject{"NSValue", {{"NS.pointval", stringFromPoint(point)}}});
        curves << QVariant::fromValue(
            KXArchivedObject{"KXToneCurve", {{"controlPoints", points}, {"power", 0.5}}});
    }
    return QVariant::fromValue(KXArchivedObject{"KXCustomCellParameter", {{"_values", curves}}});
}

// A file of Lyrafen 2017 with these parameters, by effect.
inline QByteArray lyr2017Look(const QVariantMap& effects)
{
    return Archiver::archive(QVariantMap{{"KXPresetParametersKey", effects}});
}
