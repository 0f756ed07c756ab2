#pragma once

#include "basics/Result.h"

#include <QVariantMap>

#include <optional>

// A dictionary in a file that several copies of the program change at the same time. Each hands
// over only what it changed, so that none undoes the work of another.
class KXSharedPropertyList {
public:
    explicit KXSharedPropertyList(const QString& path);

    // Empty while there is no file and when it is damaged; a failure when it can't be opened.
    Result<QVariantMap> read() const;

    // Null removes its key. Answers what the file holds then; after a failure it is as before. A
    // damaged file is kept under a name of its own, "<name>.damaged-1" and so on.
    Result<QVariantMap> merge(const QVariantMap& changes) const;

private:
    Result<std::optional<QVariantMap>> contents() const; // none when damaged
    Result<> setAside() const;

    QString m_path;
};
