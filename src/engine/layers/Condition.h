#pragma once

#include <QString>

#include <functional>
#include <optional>

// Whether a condition such as "GrainType == 0 AND NOT (Size > 10)" holds. The function gives the
// value of a name, none for an unknown one. A condition that can't be read does not hold.
bool conditionHolds(
    const QString& condition, const std::function<std::optional<double>(const QString&)>& valueOf);
