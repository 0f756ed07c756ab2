#pragma once

#include "pictures/Source.h"

// A photograph at whose pixels nobody looks.
inline const Source::Ref photograph(
    std::make_shared<int>(), reinterpret_cast<const Source*>("photograph"));
