#pragma once

#include <QStringList>

inline constexpr int smallestBatchEdge = 50, largestBatchEdge = 15000; // pixels

// The kinds of files that pictures are written as.
class KXBatchProcessing {
public:
    static QStringList saveTypes(); // type identifiers
    static QStringList readableSaveTypesForSaveTypes(const QStringList& types); // in the same order
    static QList<int> depthsForSaveType(const QString& type); // bits that its files can hold
};
