#pragma once

#include "basics/Result.h"

#include <QByteArray>

class KXFileWrapper;

// All that goes through libzip.
struct ZipModule {
    Result<> (*pack)(const KXFileWrapper& document, const QString& path);
    Result<> (*unpack)(const QString& path, const QString& folder, QStringList* damaged);
    QByteArray (*fileInArchive)(const QString& path, const QString& name);
};
