#pragma once

#include "merging/KXHDRSettings.h"

#include <memory>

class KXImageProcessor;

// What a picture starts with that was just made of some photographs.
void giveFirstFilters(const std::shared_ptr<KXImageProcessor>& picture,
    const KXHDRSettings& settings, int photographs);
