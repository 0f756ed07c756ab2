#pragma once

#include "effects/KXFilterSettings.h"

// While a gradient is dragged over the picture.
class KXAdjustableGradientSettings : public KXFilterSettings { };
