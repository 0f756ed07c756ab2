#pragma once

#include "basics/KXWeak.h"
#include "document/KXFilterSettingsProtocol.h"
#include "layers/KXLayer.h"

// Base for filters whose controls on the canvas move the filter's own parameters.
class KXFilterSettings : public KXFilterSettingsProtocol {
public:
    KXWeak<KXImageEffect> effect;
    KXWeak<KXLayer> layer; // the filter that holds the effect
};
