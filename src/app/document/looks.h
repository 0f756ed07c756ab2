#pragma once

#include "looks/KXPresetService.h"

class KXImageProcessor;

// Null when there is none.
std::shared_ptr<KXPreset> lookNamed(const QString& name, const QString& inGroup);

// Gives the active layer the filters of a look, as one step of the history. Null does nothing.
void applyLook(
    const std::shared_ptr<KXPreset>& look, const std::shared_ptr<KXImageProcessor>& processor);
