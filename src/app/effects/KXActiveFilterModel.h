#pragma once

#include "basics/KXWeak.h"
#include "layers/KXImageEffect.h"

// The filter whose band across the picture is being placed.
struct KXActiveFilterModel {
    KXWeak<KXImageEffect> topBottomEffect;
};
