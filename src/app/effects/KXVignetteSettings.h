#pragma once

#include "effects/KXFilterSettingsProtocol.h"

// While the photographer clicks the center of a vignette.
class KXVignetteSettings : public KXFilterSettingsProtocol { };
