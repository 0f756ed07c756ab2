#pragma once

#include "effects/KXFilterSettings.h"

// While the center of the sun rays is placed.
class KXSunLightRaysSettings : public KXFilterSettings { };
