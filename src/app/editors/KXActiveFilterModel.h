#pragma once

#include "basics/KXWeak.h"
#include "layers/KXImageEffect.h"

// The filter whose band across the picture is being placed. The controls in the option bar and on
// the canvas take it over when they are made.
struct KXActiveFilterModel {
    KXWeak<KXImageEffect> topBottomEffect;
};
