#pragma once

#include "effects/EffectValues.h"

#include <functional>

// For isNeutral of an effect that does nothing while all of these values are 0.
inline std::function<bool(const EffectValues&)> whileZero(std::vector<std::string> identifiers)
{
    return [identifiers = std::move(identifiers)](const EffectValues& values) {
        return std::all_of(identifiers.begin(), identifiers.end(),
            [&](const std::string& identifier) { return values[identifier] == 0; });
    };
}
