#pragma once

#include <QString>

#include <optional>

// Remembers which kinds of filters are open in the list.
class KXFiltersExpansionService {
public:
    // None when nothing is known. What was opened in an earlier run is forgotten, what was
    // collapsed is not.
    static std::optional<bool> isExpandedForIdentifier(const QString& identifier);
    static void setExpanded(bool isExpanded, const QString& forIdentifier); // kept a turn later
};
