#pragma once

#include "basics/Result.h"

#include <QVariant>

// Dictionary, array, string, integer, real, bool, data and date are QVariantMap, QVariantList,
// QString, qlonglong, double, bool, QByteArray and QDateTime. Readers check the type of every
// entry.
namespace KXPropertyList {

Result<QVariant> read(const QString& path); // XML or binary
Result<QVariant> fromData(const QByteArray& data);
Result<> write(const QVariant& list, const QString& path); // XML; replaces the file at once
QByteArray toData(const QVariant& list);

// The same tree, with a KXArchivedObject for every object that is no plain value.
Result<QVariant> unarchive(const QByteArray& data);

}

struct KXArchivedObject {
    QString className;
    QVariantMap values;
};
Q_DECLARE_METATYPE(KXArchivedObject)
