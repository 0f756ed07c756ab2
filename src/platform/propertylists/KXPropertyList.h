#pragma once

#include "basics/Result.h"

#include <QVariant>

// Dictionary, array, string, integer, real, bool, data and date are QVariantMap, QVariantList,
// QString, qlonglong, double, bool, QByteArray and QDateTime (UTC, whole seconds). Integers beyond
// qlonglong are qulonglong. Readers check the type of every entry.
namespace KXPropertyList {

Result<QVariant> read(const QString& path); // XML or binary
Result<QVariant> fromData(const QByteArray& data);

// XML; replaces the file at once. A list that holds null or another type is not written.
Result<> write(const QVariant& list, const QString& path);
QByteArray toData(const QVariant& list); // empty when the list can't be written

// The root of a keyed archive as the same tree, with a KXArchivedObject for every object that is no
// plain value, and null where the archive keeps none.
Result<QVariant> unarchive(const QByteArray& data);

}

struct KXArchivedObject {
    QString className;
    QVariantMap values;
};
Q_DECLARE_METATYPE(KXArchivedObject)
