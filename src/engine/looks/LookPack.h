#pragma once

#include "looks/LookFile.h"

#include <functional>

// What the archive of a pack holds, checked: nothing else of it is ever used.
struct LookPack {
    QString name;
    std::map<QString, Look> looks; // by file name
    FailedLooks failed;
    std::map<QString, QByteArray> pictures; // of the group, by file name
    QVariantMap info; // of the group, as it was read
};
Result<LookPack> readLookPack(const QString& archive, const QString& filesFolder);

// Adds to a group that is already there, and replaces looks of the same name.
Result<> writeLookPack(const LookPack& pack, const QString& folder);
