#pragma once

#include <QString>

#include <memory>

// A table that the effect can work with. While somebody holds it, the effect doesn't read the file
// again.
using LookupTable = std::shared_ptr<const void>;
LookupTable readLookupTable(const QString& path); // null when there is none; takes a while
void shareWithCopy(const LookupTable& table, const QString& path); // it lies in this file, too
