#include "effects/Effect.h"

// The light of this filter is painted into the layers below it; the effect only stands for it.
static const bool registered = registerEffect({
    .identifier = "VQRLDodgeBurnEffect",
    .isNeutral = [](const EffectValues&) { return true; },
});
