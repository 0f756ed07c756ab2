#pragma once

#include "basics/Result.h"
#include "files/KXFileWrapper.h"

#include <QVariantMap>

#include <memory>
#include <optional>

class HistoryFolder;

// A kept document as it was read, before any of it counts.
struct DocumentPackage {
    QVariantMap info; // "KXHistoryDict", "KXOriginalImagePath", …
    std::optional<KXFileWrapper>
        history; // the folder with its files; a property list alone has none
    std::shared_ptr<const HistoryFolder> unpacked = {}; // removed with the last copy of this
    QByteArray version = {}; // of its file, before it was read
    bool isDamaged = false; // a checksum of its work is wrong; only a zipped one has them

    // By its content, since the clock of a share may differ. Empty without a document.
    static QByteArray versionOf(const QString& path);

    // A folder, such a folder as one zipped file, or a property list alone. Fails for everything
    // else and for a damaged one. (any thread)
    static Result<DocumentPackage> read(const QString& path);
    static Result<DocumentPackage> fromFileWrapper(const KXFileWrapper& wrapper);

    // Adds its files to those of a history. Once, since an unpacked one gives them away: a disk may
    // not have room for two. (any thread)
    Result<> bringHistoryTo(const QString& folder) const;

    // Where its photograph was, and what that was called, also on another system.
    QString originalImagePath() const;
    QString originalImageName() const;

    bool isOlderThan(const QString& version) const; // true without a version
};
