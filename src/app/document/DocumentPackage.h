#pragma once

#include "basics/Result.h"
#include "files/KXFileWrapper.h"

#include <QVariantMap>

#include <memory>
#include <optional>

// A kept document as it was read, before any of it counts.
struct DocumentPackage {
    QVariantMap info; // "KXHistoryDict", "KXOriginalImagePath", …
    std::optional<KXFileWrapper>
        history; // the folder with its files; the single-file form has none
    std::shared_ptr<void> unpacked = {}; // a zipped one's files, removed with the last copy of this
    bool isDamaged = false; // a checksum of its history is wrong; only a zipped one has them

    // A folder, such a folder as one zipped file, or a property list alone. Fails for everything
    // else and for a damaged one. (any thread)
    static Result<DocumentPackage> read(const QString& path);
    static Result<DocumentPackage> fromFileWrapper(const KXFileWrapper& wrapper);

    // Where its photograph was, and what that was called, also on another system.
    QString originalImagePath() const;
    QString originalImageName() const;

    bool isOlderThan(const QString& version) const; // true without a version
};
