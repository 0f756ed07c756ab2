#pragma once

#include "light/Tile.h"

#include <QString>

#include <functional>
#include <memory>

// Looks colors up in a table that a file holds. (any thread)
using ColorTable = std::function<void(Tile&)>;

struct ColorTableModule {
    std::shared_ptr<const ColorTable> (*read)(const QString& path); // null, and a warning: unusable
};
