#pragma once

#include <QStringList>

// The kinds of files that pictures are written as. What each can hold tells its WrittenFormat.
class KXBatchProcessing {
public:
    static QStringList saveTypes(); // type identifiers
    static QStringList readableSaveTypesForSaveTypes(const QStringList& types); // in the same order
};
